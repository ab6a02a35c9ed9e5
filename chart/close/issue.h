#pragma once
#include "chart/close/printplan.h"

// A visit that was just stored, with all that its printouts show.
struct IssuedVisit {
    const ClosingVisit &closing;
    const ExpandedOrders &orders;
    PrintChoices choices = {};
    std::optional<Prescription> prescription = {}; // under the number that it was stored with
    qint64 owed = 0;                               // before this close
};

// Prints one after the other. One that fails doesn't stop the others, and a port is not tried again once it
// has failed. Answers what went wrong, a line each: "처방전: 'LPT1.' 프린터를 확인하세요."
QStringList printAll(const IssuedVisit &visit, const QList<PrintJob> &jobs);

// The receipt sheet of a visit that isn't closed yet, stored like any other.
QStringList printReceiptSheet(const ClosingVisit &visit, const Class_List &paid, bool supplierCopy);
