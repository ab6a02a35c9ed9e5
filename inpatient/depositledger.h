#pragma once
#include "inpatient/admissionsheet.h"
#include "payment/deposit.h"

// What was paid and let off during a stay.
struct Payments {
    qint64 paid = 0, discount = 0;

    qint64 both() const { return paid + discount; }
};

// The place in the settings of the department that bills a stay: the one that it names, else the first of
// those that share its ward and have charted a day of it, else the first of them. Throws DbError.
int billingSetup(const Admission &stay);

// The deposits of one stay by date, whichever department took them, with empty lines below them. A stay that
// is claimed in several months has an admission for each, and a new entry goes to the one on screen. A
// patient has one entry a day. A line is stored once it has a date, moves with its date, and is deleted by
// emptying it.
class DepositLedger
{
public:
    enum Column { Day = 1, Paid, Discount };

    DepositLedger();

    void clear(); // of no admission
    void load(const WardPatient &patient, const Admission &stay);
    bool isLoaded() const { return !admissions_.isEmpty(); }
    const WardPatient &patient() const { return patient_; }
    Payments payments() const;
    QList<int> typedRows() const; // amounts that aren't stored yet

    // Takes what was typed into this cell, reads the ledger again and answers the row in which the line now
    // stands. What is refused is a Failure, and the cell shows what is stored.
    int store(int row, int column);

    Sheet sheet;

private:
    struct Line {
        QString ymd;
        int paid = 0, discount = 0;
    };
    Line typedLine(int row) const;
    struct Entry {
        Deposit deposit;
        QString ledger; // the database that holds it
    };
    void show(int row, int column); // what is stored
    void loadAgain(int storedRow = 0);
    QString ledgerFor(const QString &ymd) const;
    bool write(const Line &line, const Entry *shown, bool mayJoin) const;
    int rowOf(const QString &ymd) const; // 0: none

    WardPatient patient_;
    Admission stay_;
    QList<int> admissions_; // the numbers of this stay's
    QList<Entry> entries_;
};
