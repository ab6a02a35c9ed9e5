#pragma once
#include "foundation/tests/sampleclinic.h"
#include "visit/entry.h"
#include "visit/tests/plainclose.h"

// The sample clinic at the doctor's, with visits that are written and stored in a line.
class VisitClinic : public SampleClinic
{
public:
    VisitClinic() : SampleClinic("chart") {}

    // Codes with the master's dose and days, and texts, which have several words.
    static void write(Visit &visit, const QStringList &orders)
    {
        for (const QString &order : orders)
            OrderEntry(visit).enter(visit.orders.nextFree(),
                                    order.contains(' ') ? OrderColumn::Name : OrderColumn::Code, order);
    }

    static void visit(const QString &chtNo, const QString &ymd, const QStringList &diagnoses,
                      const QStringList &orders)
    {
        Visit visit = Visit::open(chtNo, ymd);
        visit.diagnoses.clear();
        for (const QString &code : diagnoses) visit.diagnoses.add(code, ymd);
        write(visit, orders);
        PlainClose close;
        const SaveResult result = saveVisit(visit, close, {SaveRequest::Again});
        if (!result.stored) qFatal("%s", qPrintable(chtNo + ": " + result.trouble));
    }
};
