#pragma once
#include "visit/visit.h"

// The orders of a visit with repeated visits, routines and the items of departments spelt out. A row in
// shorthand hands its days on to its oral drugs, and its mark and its switch to all that it stands for.
struct ExpandedOrders {
    QList<OrderLine> lines;     // one item a line, as claim and prescription have them; no texts
    QList<OrderLine> boards;    // what departments are to do
    QList<OrderLine> asOrdered; // both, with a department's item in place of the fees that it is billed as
    QStringList gone;           // codes of the rows whose visit or routine isn't there any more
    QStringList notInMaster;    // and of the items, as ordered or as billed, that cost nothing without it
};
// Called for each price, claim and prescription. Throws DbError.
ExpandedOrders expandOrders(const Visit &visit);

// The rows of the slip, with its orders in place of each row that leads to a wanted repeat or routine,
// directly or through others. Codes are asked for in capitals. A department's item stays one. Throws DbError.
QList<OrderLine> spelledOut(const Visit &visit, const std::function<bool(const QString &code)> &isWanted);
