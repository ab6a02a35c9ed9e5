#pragma once
#include "claims/diskette/disklayouts.h"
#include "claims/files/edistatement.h"

// A statement's records in the layouts of the diskette or of the old EDI file, chained in their order. The
// other serial is that of the patient's second statement of the month, or 0. Names what they have no place
// for.
QList<FileRecord> BuildDiskStatement(const LoadedStatement &statement, int otherSerial, const EdiClaim &claim,
                                     const StatementLayouts &layouts, LongRun &run);

// A group's header. Its sums count the statements as they were written.
struct DiskTotals {
    int count = 0;
    ClaimAmounts won = {};
};
FileRecord BuildDiskHeader(int insurer, const DiskTotals &inpatients, const DiskTotals &outpatients,
                           const EdiClaim &claim, const RecordLayout &layout);
