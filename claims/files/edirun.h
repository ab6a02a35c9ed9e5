#pragma once
#include "claims/files/edistatement.h"
#include "claims/master/difffee.h"
#include "claims/master/filedvisits.h"

// The number that follows the highest one that the institution has used for a month YYYYMM: "0001" at first.
// Throws Failure.
QString ProposeEdiClaimNo(const Class_Setup &setup, const QString &month);
// So many numbers are used from now on, by files that hold these visits.
void RecordEdiClaimNo(const EdiClaim &first, int count, const FiledVisits &visits = {});

// Throws the Failure that would keep a run from being of any use, before the clerk is asked for its number.
void checkEdiRun(const Class_Setup &setup, const QString &month, int kind);

// Writes a file for each insurer and care form, "re03050008.B01" and so on, and hands them to the EDI client.
// The first group takes the claim's number and each further one the next. A run that is stopped does the same
// for the claims before. Whatever is not in the files is named.
//
// Answers the names of the files. Throws Failure; nothing is touched before every statement is composed.
QStringList RunEdiClaims(const EdiClaim &claim, const QList<ClaimRow> &claims,
                         const std::optional<DiffFeeFigures> &diffFee, LongRun &run);
