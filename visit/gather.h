#pragma once
#include "fee/price.h"
#include "visit/claimlines.h"

// A visit as the records that price and store it. Made from the visit alone; it asks nothing
// and changes nothing.
struct GatheredVisit {
    Class_Slip slip;
    Class_ChtDisease diseases;
    Class_Asks claim; // head, diagnoses, and as lines the orders with their working prices
    ExpandedOrders orders;
    bool hasWardFee = false;
    bool needsStay = false; // a ward fee is paid by the days since admission; see also VisitPolicy

    void setHeads(const Visit &visit); // whose visit it is, in both records
    void setDiagnoses(Diagnoses diagnoses);
};
GatheredVisit gather(const Visit &visit); // throws DbError

// A text longer than a row of the slip goes on in further rows, each with its mark.
QStringList textInRows(const QString &text);

// The last admission until the visit's day, also when it has ended, and the ward days claimed since; empty
// when there was none, and for the outpatients of the health insurance and medical aid.
Stay wardStay(const Visit &visit); // throws DbError

// Prices a gathered visit. Whatever breaks off a calculation is thrown.
PricedStatement priceOf(const GatheredVisit &gathered, const Stay &stay);

// The total of the visit in won as it stands. Shown while orders are typed: asks nothing and stores
// nothing. Throws DbError.
int previewPrice(const Visit &visit);
