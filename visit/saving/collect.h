#pragma once
#include "fee/price.h"

// The rules of Setting::Rounding: 1 to 9 go down, up and to the nearest 100, 10 and 500 won. Any other leaves
// the amount as it is.
enum { DownToHundreds = 1, FixedAmounts = 10 };
double roundedByRule(double amount, int rule);

// What the patient is to pay for a priced visit: to the won, as a correction books it, and rounded as the
// clinic rounds.
int amountOwed(const FeeTotals &totals, const Class_Asks &claim);
int amountToCollect(const FeeTotals &totals, const Class_Asks &claim);

// What was collected at the patient's visits, the last one first: in the year of this day, and when those are
// few also in the year before. Throws DbError.
struct CollectedVisit {
    QString ymd;
    int amount = 0;
};
QList<CollectedVisit> collectedVisits(const QString &chtNo, const QString &ymd);
