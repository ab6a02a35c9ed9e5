#pragma once
#include "fee/month/claimrow.h"
#include "foundation/settings.h"
#include "platform/longrun.h"

// The claims of one insurer and care form share a file, and are numbered within it. Groups count in the order
// of the classes.
int fileGroup(int ClaimClassCode);

QString stoppedBuildNote(int unbuilt); // for the clerk, of a master that lacks so many claims

// The claims of the working master of a month YYYYMM, in the order of the files and numbered as there. Brings
// the copies up to date from which their statements will be loaded. Nothing when the clerk stopped it; throws
// Failure.
std::optional<ClaimList> LoadClaimCandidates(const Class_Setup &setup, const QString &month, int filter,
                                             int kind, LongRun &run);

// Throws Failure when the month's charts or prescriptions are no longer those that it copied.
void requireCurrentCopies(const Class_Setup &setup, const QString &month);
