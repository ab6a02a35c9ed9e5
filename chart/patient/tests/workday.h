#pragma once
#include "foundation/tests/sampleclinic.h"
#include "reception/registration/registration.h"
#include "visit/entry.h"
#include "visit/tests/plainclose.h"

// A morning at the sample clinic with something to do: visits that are stored, patients who wait.
class WorkDay : public SampleClinic
{
public:
    WorkDay() : SampleClinic("chart") {}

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

    static void receive(const QString &chtNo, const QTime &at, int examKind = 0)
    {
        Clock::setNow(QDateTime(QDate(2026, 3, 16), at));
        Registration patient;
        if (!patient.open(chtNo)) qFatal("%s", qPrintable(chtNo));
        patient.patient.Rec_Gb(4) = examKind;
        patient.patient.Rec_Gb(5) = 1;
        if (!patient.enterVisit()) qFatal("%s", qPrintable(chtNo));
        Clock::setNow(QDateTime(QDate(2026, 3, 16), QTime(10, 0)));
    }
};
