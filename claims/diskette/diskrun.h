#pragma once
#include "fee/month/claimrow.h"
#include "foundation/settings.h"
#include "platform/longrun.h"

// The older ways to claim a month from its master.
//
// Diskette: each insurer gets "0305.B_0" with its header and first statements, "0305.B_1" and so on for
// further diskettes, and "0305.B_I", which counts them. They replace the month's files of that kind of claim.
// Old EDI: each insurer gets "03050007.B00", the next one the next number; copies go to the send folder.
struct DiskPaperClaim {
    enum Mode { Paper = 1, Diskette, OldEdi };
    Mode mode;
    const Class_Setup &setup;
    QString month;            // YYYYMM
    int kind;                 // ClaimKind
    bool isDeduction = false; // on paper
    int number = 1;           // of the first old EDI file
};

// A run that is stopped finishes its files with the claims before. Whatever is not in them is named. Throws
// Failure, also when there was nothing to claim; no file is touched before every statement is composed.
void DiskPaperClaimRun(const DiskPaperClaim &claim, const QList<ClaimRow> &claims, LongRun &run);
