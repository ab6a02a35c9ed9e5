#pragma once
#include "fee/asks.h"
#include "fee/month/claimrow.h"
#include "foundation/settings.h"

// A claim's visits become one statement: equal lines add their days up, and total and shares are worked out
// afresh. A drug of 78 won, 3 a day for 3 days on two visits, is one line of 6 days and 1,404 won.
//
//     const ClaimRecord claim = readClaim(list.rows[0], setup, setup.Path_DayAsk, MergePolicy::review());

// Where the statement that is sent and those that are looked at differ.
struct MergePolicy {
    // Only what the clinic itself supplied, in the insurer's order. Lines that could be taken for one another
    // are kept apart by name and dated, and consultations are counted by their dose.
    bool isSent = false;
    bool comparesMarks = false; // of drugs that the clinic may dispense by exception
    bool datesMemos = false;    // a memo has its day for a claim code

    static MergePolicy master() { return {.isSent = true, .comparesMarks = true}; }
    static MergePolicy review() { return {.comparesMarks = true, .datesMemos = true}; }
    static MergePolicy chart() { return {}; }
};

struct ClaimLine {
    QString hang, mok;
    int gu = 0, iii = 0; // score type; 1 material, 2 procedure
    QString claimCode = {}, orderCode = {}, name = {};
    qint64 unitPrice = 0;
    QString dose = {}; // of a day, cut to 5 characters: "0.333"
    double days = 0;
    qint64 amount = 0;
    int suTak = 0;             // grade of an outsourced test
    QString mark = {};         // why the clinic dispensed it
    bool isPrescribed = false; // for a pharmacy
    QString firstDay = {}, lastDay = {};
    QString dateText =
        {}; // for the insurer: the day of a line that resembles another, "L/030517" when outsourced
};

struct ClaimRecord {
    struct Category {
        int He = 0;
        qint64 I = 0, II = 0;
    };

    // With their diagnoses, in date order. The last one's insurance counts for the claim.
    std::vector<Class_Asks> visits;
    QList<ClaimLine> lines;
    std::array<Category, Class_Asks::categories + 1> categories{}; // from 1
    qint64 So1 = 0, So2 = 0;
    int Ga = 0; // surcharge in percent
    qint64 PGa = 0;
    ClaimAmounts amounts;

    qint64 unclaimed =
        0; // priced as covered, but in a section that the insurer's form lacks: meals, sterile room
    QStringList unread;     // what is missing, because a month or a visit could not be read
    QStringList absentDays; // of those, the visits that their month doesn't hold
};

// From the monthly claim databases of a stem: Path_DayAsk, or workingClaimsStem.
ClaimRecord readClaim(const ClaimRow &row, const Class_Setup &setup, const QString &stem,
                      const MergePolicy &policy);

// Surcharge, total and shares of a claim whose categories are summed.
void shareClaim(ClaimRecord &claim, const Class_Setup &setup);

qint64 wholeWon(double amount); // half up
// A whole number with all its digits, a fraction with at most seven. That many are true of single precision
// too, so a 0.29 that is held as 0.28999999 doesn't reach a file as 0.28.
QString decimalText(double value);
