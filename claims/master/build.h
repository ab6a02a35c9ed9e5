#pragma once
#include "fee/month/claimrow.h"
#include "foundation/settings.h"
#include "platform/longrun.h"

// Writes the working master of a month YYYYMM and a ClaimKind from the working copies that the list was read
// from. A claim is written whole, or named to the run; so is what a claim leaves unclaimed.
//
// The earlier master stays until the new one takes its place. A build that is stopped answers false: its
// working master has the claims up to there, and only a complete one is also copied to finishedMasterPath.
// Throws Failure.
bool buildMaster(const Class_Setup &setup, const QString &month, int kind, const QList<ClaimRow> &claims,
                 LongRun &run);
