#pragma once
#include "fee/asks.h"
#include "foundation/settings.h"

#include <functional>

// What a visit costs, by the rules of its day: its orders become the lines of a claim statement, with their
// prices and the fees that follow from them, sorted into 60 categories, and the total is shared between
// patient, fund and insurer.
//
//     const PricedStatement priced = price(asks, {Settings::current()});
//     tell(QString("%1원").arg(priced.Totals.BuWon + priced.Totals.GrandTot));
//     priced.storeIn(asks);
//
// Pure calculation: it changes nothing, and what it can't read it throws.

// A visit day on which the patient got drugs, and for how many days at most.
struct SupplyDay {
    QString ymd;
    int days = 0;
};

// An inpatient's stay; dates YYYYMMDD, the discharge empty while the patient is in the ward. Who is back on
// the day of a discharge counts from the next day.
struct Stay {
    QString AdmitYmd = {}, DischargeYmd = {};
    int DaysClaimed = 0; // before this visit
};

struct FeeContext {
    const Class_Setup &settings;

    Stay stay = {};
    int visitDays = 1; // that the statement covers; a flat co-payment is paid for each

    // Reads the patient's stored claims between two days, both included. Only inpatients need it; see
    // supplies.h.
    std::function<QList<SupplyDay>(const Class_Asks &patient, const QString &from, const QString &until)>
        suppliedDays = {};
};

// A column of the claim statement.
struct CategoryTotal {
    int He = 0;   // count
    float I = 0;  // materials and consultations
    float II = 0; // procedures, on which the institution's surcharge is paid; of consultations those at night
};

struct FeeTotals {
    float So1 = 0, So2 = 0;  // covered amounts I and II
    float BiI = 0, BiII = 0; // not covered
    float Ga = 0;            // surcharge, 0.15 for 15 percent
    float PGa = 0;           // its amount
    float Tot = 0;           // Bu + Jang + Cho
    float Bu = 0;            // the patient's share
    float Jang = 0;          // the disabled persons' fund's
    float Cho = 0;           // claimed from the insurer
    int YulYek = 0;          // the patient's share is 1 a percentage, 2 flat; 0 outside health insurance
    int BuWon = 0;           // what the patient pays of covered items, and
    int GrandTot = 0;        // of the others
    bool Flag = false;       // where others pay a fixed amount, this one is not cut to 100 won

    double accidentSurcharge() const; // the surcharge of industrial accidents, in whole won
};

// Orders by how they are supplied.
struct SupplyCount {
    int NeBokCnt = 0;     // oral medicine
    int WeYongCnt = 0;    // external medicine
    int JusaCnt = 0;      // injections
    int TotTooYakCnt = 0; // longest supply in days
};

struct PricedStatement {
    std::vector<AskLine> Lines;
    bool TooManyLines = false; // more than a statement holds: the amounts are right, but it can't be stored
    std::array<CategoryTotal, Class_Asks::categories + 1> Categories; // from 1
    std::array<float, 18> Rec_NaeBiKubYou{};                          // uncovered items by group 1 to 17
    FeeTotals Totals;
    SupplyCount WonNe, WonYe; // in house, and prescribed for the pharmacy
    int YouYangilSu = 1;      // care days
    int HapToYak = 0;         // dispensing days
    int StayDays = 0;         // of an inpatient, at least 1
    bool Prescribed = false;  // the patient goes to a pharmacy, which takes a share of its own

    // Replaces the orders of a statement by its priced lines, with all counts, sums and shares.
    void storeIn(Class_Asks &statement) const;
};

PricedStatement price(const Class_Asks &orders, const FeeContext &context);
