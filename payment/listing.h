#pragma once
#include "foundation/department.h"

#include <QList>
#include <optional>

// What was billed, left unpaid, refunded and paid in over a period. The money of a day stands in its visit
// row alone, ticked at the desk or not; the ward's stands in its deposits.

struct ListingFilter {
    QString from = {}, to = {}; // YYYYMMDD
    Department department = {};
    int room = 0;
    std::optional<int> insuranceClass = {}, examKind = {};
    QString chtNo = {}, name = {};
    bool outpatientsOnly = false; // without the ward's days, but with its deposits
    bool isFull = false;          // whole bills; a normal listing shows the patients' shares

    bool operator==(const ListingFilter &) const = default;
};

struct Takings {
    qint64 received = 0, discount = 0;
    qint64 unpaid = 0, refunded = 0, paidIn = 0; // the last on older debts
    qint64 total = 0, share = 0;                 // of what is covered, in tens of won
    qint64 uncovered = 0;                        // in a full listing

    qint64 claim() const { return total - share; }
    qint64 debts() const { return paidIn - unpaid; }
    qint64 income() const { return received + debts() - refunded; }
    Takings &operator+=(const Takings &other);
};

// A row of a visit list, or a deposit.
struct PaymentRow {
    QString ymd, chtNo, name, time, insurer;
    bool isDeposit = false;
    int setup = 1; // the settings whose charts and claims hold the visit
    Department department;
    int room = 0, insuranceClass = 0, specialCase = 0, visitKind = 0;
    int dailyNumber = 0, medicationDays = 0;
    bool isPrescribed = false;
    bool isRefunded = false;                     // its bill is the old one, its share the new
    int billed = 0, totalFee = 0, uncovered = 0; // as the row holds them
    int paid = 0;                                // in all on that day, for papers
    Takings takings;

    bool isVisit() const { return !isDeposit && (billed > 0 || totalFee > 0); } // else only money moved
    bool isGeneral() const { return !isDeposit && insuranceClass == 0; }
    bool isInpatient() const;
};
Q_DECLARE_TYPEINFO(PaymentRow, Q_RELOCATABLE_TYPE); // a year has 100,000, whose list then grows in place

struct Listing {
    struct Subtotal {
        int visits = 0;
        Takings sums;
    };

    ListingFilter filter;
    QList<PaymentRow> rows = {}; // by day and time
    Takings sums = {};
    QList<Subtotal> departments = {}; // of all settings in their order, when several are listed together
    QStringList troubles = {};        // why databases are missing from it

    QString onlyPatient() const; // his chart number; empty with nobody or several
};

Listing PaymentStatusList(const ListingFilter &filter);
