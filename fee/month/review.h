#pragma once
#include "foundation/records/person.h"
#include "foundation/settings.h"
#include "platform/longrun.h"

// The general review: logs what the insurer would refuse in the slips of health insurance, medical aid and
// public duty between two days of one month, both included. It reads working copies, so the doctors go on
// saving. A patient whose record is gone gets a new one from his slip.
//
// What it found replaces those days in the month's log, also when it was stopped. It tells the user how it
// ended, and throws nothing.
void ReviewClaims(const Class_Setup &setup, const QString &fromYmd, const QString &toYmd, LongRun &run);

// What is claimed of a visit's patient, and where that isn't what his record says of the visit's day.
struct InsuredAs {
    const Text &ymd, &name, &residentNumber, &insurer, &card, &insured;
};
struct RecordDifference {
    QString what; // "증번호가"
    QString claimed, recorded;
};
QList<RecordDifference> differencesFrom(const Class_Person &patient, const InsuredAs &visit);
