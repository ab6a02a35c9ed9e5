#pragma once
#include <QMap>
#include <QString>

// What patients still owe, by chart number: left unpaid at their visits, less what they paid in later and
// what was let off. Over all visit lists since the clinic began. Throws DbError.
QMap<QString, qint64> unpaidAmounts(const QStringList &chtNos);

// What one patient owes; nothing when he paid in more. Throws DbError.
qint64 debtOf(const QString &chtNo);
