#pragma once
#include <QList>
#include <QString>

// A line of a patient's past: the chart, reception and claims programs list them, newest visit first.
struct PastLine {
    enum Kind : char { Diagnosis = 'A', Visit = 'B', Text = 'D', Order = 'E' }; // in this order within a day
    Kind kind = Visit;
    QString ymd;  // of a month's diagnoses: the month and "99", so that they stand above its visits
    QString code; // of a visit "(department,room)"
    QString name; // of a visit its date and mark
    float dose = 0, days = 0;
    QString usage;
    bool notClaimed = false;
    int itemClass = 0;
};

struct PastFilter {
    enum Period { TwoMonths, OneYear, TwoYears, Everything, OneMonth }; // months with a visit are counted
    enum Content { All, Diagnoses, Texts, Orders, DiagnosesAndTexts, DiagnosesAndOrders, TextsAndOrders };
    int period = TwoMonths;
    int content = All;
    int orders = 0;             // place in orderKinds()
    bool everybodySees = false; // screen protection: no protected visits, no hidden orders
    QString month;              // YYYYMM: only this one

    static QStringList periods(); // as the menus word them
    static QStringList contents();
    static QStringList orderKinds();
};

// Reads the department's databases, up to the month of the day. Throws DbError only when the list of months
// can't be read; a month whose database fails is left out.
QList<PastLine> pastVisits(const QString &chtNo, const QString &ymd, const PastFilter &filter = {});

// The months in which the patient has a stored chart, YYYYMM, newest first.
QStringList visitedMonths(const QString &chtNo);
