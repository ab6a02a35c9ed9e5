#pragma once
#include <QString>

// Where a stored statement line is counted: the category 1 to 60 of its item (항) and sub-item (목), 0 for
// none.

// On the claim form for industrial accidents.
int CategoryToColumn(const QString &hang, const QString &mok);
inline constexpr int accidentOthers = 20, accidentTests = 21;
// On the ordinary one. The sub-item is compared as it stands, blanks and all.
int HangMokToRow(const QString &hang, const QString &mok, int insuranceClass);
// As the inpatient bill has it, which keeps surgery apart.
int HangMokToRowAlt(const QString &hang, const QString &mok, int insuranceClass);

// Years and full months as 35.2 or 35.11, -1 when the resident number (6 to 13 digits) tells no birth date. A
// text that is no date means today.
float AgeAtDate(const QString &date, const QString &residentNumber);
