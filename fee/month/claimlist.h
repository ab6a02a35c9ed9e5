#pragma once
#include "fee/month/claimrow.h"
#include "foundation/settings.h"
#include "platform/longrun.h"

// The claims of a month YYYYMM for an InsurerFilter: each stay that is claimed in it, with the visits of its
// whole period, and each outpatient's visits under one insurer. Brings the working copies up to date first,
// and reads those.
//
// Insured visits that nobody would claim are named to the run, with their amount. Nothing when the run was
// stopped. Throws Failure.
std::optional<ClaimList> LoadClaimList(const Class_Setup &setup, const QString &month, int filter,
                                       LongRun &run);

// What that list would have of one patient by now, from the months themselves. Throws Failure.
QList<ClaimRow> claimsNow(const Class_Setup &setup, const QString &month, int filter, const QString &chtNo);

QString workingClaimsStem(const Class_Setup &setup); // of those copies; monthPath adds the month

// A patient with visits that are claimed by the stay, once for each of his insurance classes.
struct MonthInpatient {
    QString chtNo, name;
    QString insuranceClass; // "07.보험입원"
    ClaimStay stay = {};    // his first whose period doesn't end before the month; empty without one
    QString claimMonth = {};
};
QList<MonthInpatient> FillInpatientList(const Class_Setup &setup,
                                        const QString &month); // by name; throws DbError
