#pragma once
#include "fee/price.h"

// What the patient is to pay for a priced visit, rounded as the clinic rounds.
int amountToCollect(const FeeTotals &totals, const Class_Asks &claim);

// What was collected at the patient's visits, the last one first: in the year of this day, and when those are
// few also in the year before. Throws DbError.
struct CollectedVisit {
    QString ymd;
    int amount = 0;
};
QList<CollectedVisit> collectedVisits(const QString &chtNo, const QString &ymd);
