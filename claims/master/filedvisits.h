#pragma once
#include "foundation/settings.h"
#include "platform/database.h"

#include <QHash>

// Which visits have gone into a claim file. A department keeps them with the numbers of its files, as rows of
// a visit list. A file that was written counts as sent.

// Date and chart number, as Class_List::Rec_Key. Stays and public duty are claimed by a period, whose days
// may be another month's: their ShareKind, from 40 on, stands in place of the day.
QString filedVisit(const QString &month, int day, const QString &chtNo);

// A file as one number: 320005 is the omitted claim 0005 to the corporation.
int claimFile(int kind, int insurer, int number); // ClaimKind, ClaimClass::Insurer
int kindOfFile(int file);

using FiledVisits = QHash<QString, int>; // the last file of each

FiledVisits filedVisits(const Class_Setup &setup, const QString &month); // YYYYMM; throws DbError
void noteFiledVisits(const Database &numbers, const QString &month, const FiledVisits &visits);
