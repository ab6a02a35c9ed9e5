#pragma once
#include "foundation/settings.h"
#include "platform/database.h"

// What a patient answered on a day before the doctor sees him, in the month's chart database. Both throw
// DbError.
namespace PreExam
{
constexpr int most = 30, mostBytes = 100;
constexpr QChar mark = u'~'; // before each answer: the slip shows it as one

QStringList answers(const Database &chart, const QString &chtNo, const QString &ymd); // all, also the empty
// One answer, from 1, without its mark. The others stay, whoever wrote them.
void store(const Class_Setup &department, const QString &chtNo, const QString &ymd, int number,
           const QString &text);
} // namespace PreExam
