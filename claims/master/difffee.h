#pragma once
#include "foundation/settings.h"

#include <optional>

// The differential fee (차등수가): when a doctor sees more than 75 patients a day, the insurer pays less for
// the month's consultations. One doctor, 20 days and 1,800 consultations are 90 a day, of which 15 are paid
// at 90 percent: the index is (75 + 15 x 0.9) / 90 = 0.9833333.

// What the clerk types. It counts only where there is more than one doctor.
struct WorkingDays {
    QString worked = {}; // summed over the doctors
    QString open = {};   // of the clinic; the month's length when empty

    // They are kept for each month YYYYMM, whatever the kind of claim.
    static WorkingDays read(const Class_Setup &setup, const QString &month);
    void keep(const Class_Setup &setup, const QString &month) const; // when there are any; throws Failure
};

struct DiffFeeFigures {
    int openDays = 0;      // 0 when they didn't count
    int treatmentDays = 0; // with an outpatient
    int consultations = 0;
    int perDay = 0; // and doctor
    double index = 1;
    double doctors = 0; // on an average day
    qint64 claimed = 0; // for outpatients of health insurance and public duty, after the reduction
};

// From the working masters of a month YYYYMM. Nothing where it doesn't apply: in hospitals, before its first
// day, without a doctor or without a master. Throws DbError.
std::optional<DiffFeeFigures> DiffFee(const Class_Setup &setup, const QString &month, int kind,
                                      const WorkingDays &days);

// Half up: position 1 to tens, -1 to a whole number, -3 to two decimals.
double RoundAtPosition(double value, int position);
