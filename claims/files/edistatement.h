#pragma once
#include "claims/files/filerecord.h"
#include "claims/files/statement.h"

// The claim that a file stands for.
struct EdiClaim {
    const Class_Setup &setup;
    QString month;           // YYYYMM
    int kind;                // ClaimKind
    int number;              // 1 to 9999, counted for each month
    bool isProposed = false; // nobody typed the number: another claim may not have it too

    QString numberText() const { return QString::asprintf("%04d", number); }
};

// A statement's records, chained in their order: the general one, its lines, its prescribed drugs, its memos.
// Names what they have no place for.
QList<FileRecord> BuildEdiStatement(const LoadedStatement &statement, const EdiClaim &claim, LongRun &run);
