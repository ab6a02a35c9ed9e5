#pragma once
#include <QMap>
#include <QString>

// What patients still owe, by chart number: left unpaid at their visits, less what they paid in later and
// what was let off. Over all visit lists since the clinic began. Throws DbError.
QMap<QString, qint64> unpaidAmounts(const QStringList &chtNos);

// More paid in than the patient owed before is mostly a slip of the finger. True when the user means it.
bool meansPaidIn(qint64 paidIn, qint64 owed);

// What one patient owes; nothing when he paid in more. Throws DbError.
qint64 debtOf(const QString &chtNo);
