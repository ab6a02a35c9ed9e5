#pragma once
#include "foundation/records/admission.h"
#include "payment/receipts/billeddays.h"
#include "payment/receipts/receipt.h"

// Like lines of a stay as one: of one section and item, with the same code, unit price and days.
struct BillLine {
    AskLine first;
    int category = 0; // 0: in none, and not on the bill
    qint64 unitPrice = 0;
    double quantity = 0;
    qint64 amount = 0;
};

// The items of the bill sheet, numbered by their rows.
namespace BillRow
{
enum {
    Consultation = 14,
    Stay,
    Tests,
    Imaging,
    Drugs,
    Injections,
    Anaesthesia,
    Physiotherapy,
    Psychotherapy,
    Treatment,
    Materials,
    Transfusion,
    Ct,
    Meals,
    Other,
    First = Consultation,
    Last = Other,
};
} // namespace BillRow

// What a stay costs, in whole won. Statement, bill sheet, receipt and prints are all filled from this.
//
// Insured, with 53,054 of consultation, ward and drugs and a CT of 90,000 at a surcharge of 15 percent: the
// total is 156,550. The patient pays 30 percent of the CT and 20 of the rest, 41,660, and with 35,005 that
// nobody covers 76,665. A clinic that rounds up to 100 won collects 76,700, and 35 stand under "기타".
struct InpatientBill {
    enum Group { ChosenDoctor = 11, OtherGroup = 17 };

    int insuranceClass = 0; // of its last day
    std::vector<BillLine> lines;
    Charges charges;
    std::array<double, Charges::Categories + 1> counts{};
    int firstAtNight = 0, returnsAtNight = 0; // consultations, also on holidays

    std::array<qint64, BillRow::Last + 1> covered{};
    qint64 materials = 0, procedures = 0, surcharge = 0; // their sum, cut to tens, is the total
    qint64 total = 0, patientShare = 0, insurerShare = 0;
    std::array<qint64, Charges::Groups + 1> uncovered{}; // by group, from 1
    qint64 toCollect = 0;

    // What stays off the bill. Days are YYYYMMDD.
    qint64 unclaimed = 0;  // lines of section "J."
    QStringList otherDays; // in the ward under another insurance
    QString sharedDay;     // on which the stay before ended, whose bill has it
    int daysWithoutFee = 0;
    int stayBefore = 0; // the number of the one that this one follows under another insurance

    qint64 takenAtDesk = 0; // on its days, as of a visit before the admission: that is no deposit

    // What is wrong on it: days that were stored before the day of discharge was known, at another price.
    QStringList outdatedDays;

    bool isAccident() const;
    bool hasMeals() const;  // as an item of their own
    QString notice() const; // of all this; empty when there is nothing
};

double stayDays(const BilledDay &day); // that its ward fees are for, of whatever kind of ward

// From the days of a period, by the rates and the rounding of these settings.
InpatientBill InpatientBillCalc(const QList<BilledDay> &days, const Admission &admission,
                                const Class_Setup &department);
