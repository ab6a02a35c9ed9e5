#pragma once
#include <QDate>
#include <QMap>
#include <QString>

// A doctor's memos, by half hours from midnight on.
class Schedule
{
public:
    static constexpr int halfHours = 48;
    static QString label(int slot); // "09시 30분"

    QString doctor;

    using Day = QMap<int, QString>;                 // by slot
    QMap<QDate, Day> month(const QDate &any) const; // throws DbError, like store()
    // Puts a memo in place of the one that was shown; an empty one is removed. Where another stands by now
    // nothing is written, and that one comes back. One that is too long is a DbError too.
    std::optional<QString> store(const QDate &day, int slot, const QString &shown, const QString &memo) const;
};

// The memos of a day, one a line: "9:30 원장 회의".
QStringList memoLines(const Schedule::Day &day);
