#pragma once
#include "reception/registration/registration.h"
#include "visit/tests/visitclinic.h"

// A morning at the sample clinic with something to do: visits that are stored, patients who wait.
class WorkDay : public VisitClinic
{
public:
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
