#pragma once
#include "visit/prints/portchoice.h"

#include <QImage>

class Class_Asks;
class Class_Person;
class Class_Setup;
struct Prescription;

// A prescription as it is printed: by the chart when it is issued, and again by the reception from the
// tables.
struct PrescriptionPaper {
    struct Line {
        QString code, name;
        double dose = 0, times = 0, days = 0;
        QString usage = {};
        bool injection = false, outside = true, maySubstitute = false;
    };
    // The two word a few things differently: the date, the insurance on the text, a line of the form.
    enum Wording { Chart, Reception } wording = Chart;

    QString ymd, visitYmd; // of issue; and the day in the text's title
    QString number;        // "00012"
    int insuranceKind = 5; // as PrescriptionHead::Rec_Ins
    QString institutionCode, institution, telephone, fax, email, doctor, licence;
    QString department; // with the room, where it is to follow the institution
    QString patient, residentNumber;
    QStringList diagnoses; // the first two codes; none when they aren't shown
    int validDays = 1;
    QString notes;     // for the pharmacist, in lines
    QList<Line> lines; // of the drugs only those from outside are printed
    bool showsSubstitution = true;
    QList<QImage> barcodes; // one to a page

    static PrescriptionPaper ofClinic(const Class_Setup &clinic); // with its institution and doctor
    static PrescriptionPaper of(const Prescription &prescription, const Class_Asks &claim,
                                const Class_Person &patient); // the chart's

    QString issueDate() const;
    QString displayNumber() const { return issueDate() + '-' + number; } // "2003/03/15-00012"
    QString insuranceText() const;                                       // "(1)의료보험   "
    QString note() const; // trimmed; the words that stand in an empty box are none
    QList<Line> drugs() const;
    QList<Line> injections() const;
};

// The patient's own name where the stored one, cut to its table's width, begins it.
QString nameOnPaper(const Class_Person &patient, const QString &stored);

// A line that is too long for a cell goes on in the next, after a whole word where there is one.
QStringList inCells(const QString &text, int cellBytes);

// For a receipt printer: every copy with its cut, then so many empty lines.
QByteArray prescriptionText(const PrescriptionPaper &paper, int copies, int feed);

// As text on a receipt printer, or on the clinic's form with the ordinary one. What fails is a Failure.
void printPrescription(const PrescriptionPaper &paper, PortChoice printer, int copies, int feed);

QString diagnosisCode(const Class_Asks &claim, int number); // from 1; empty when it has fewer. Throws DbError
