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
inline QString withoutMark(const QString &answer) { return answer.mid(answer.startsWith(mark)); }
// One answer, from 1, in place of the one that was shown, both without their mark. The others stay, whoever
// wrote them. Where another stands by now nothing is written, and that one comes back.
std::optional<QString> store(const Class_Setup &department, const QString &chtNo, const QString &ymd,
                             int number, const QString &shown, const QString &typed);
} // namespace PreExam
