#pragma once
#include "claims/files/statement.h"

// A claim's statement on the insurer's continuous form, of which there is one for inpatients and one for
// outpatients. The first page has the categories at the left, 33 places for the lines at the right, and the
// totals; further pages repeat the head and go on with the lines.

struct PaperClaim {
    const Class_Setup &setup;
    QString month;            // YYYYMM
    bool isDeduction = false; // "공제 출력": an outpatient's has the clinic's other code, and no insurer
};

QByteArray composePaperStatement(const LoadedStatement &statement, const QString &insurerName,
                                 const PaperClaim &claim);

// Inpatients' statements go to the printer, outpatients' into one text file. Answers how many there were.
// Throws Failure; for a printer that failed only at the end, when the statements that it didn't get are
// named.
int RunPaperClaims(const PaperClaim &claim, int kind, const QList<ClaimRow> &claims, LongRun &run);
