#pragma once
#include <QLocale>
#include <QString>

// Dates, times, resident numbers and amounts as people read them; the tables hold the bare digits.

inline QString dashedYmd(const QString &ymd) // "2026-01-12"
{
    return ymd.size() == 8 ? ymd.left(4) + '-' + ymd.mid(4, 2) + '-' + ymd.mid(6) : ymd;
}

inline QString dashedId(const QString &residentNumber) // "800101-1000008"
{
    return residentNumber.size() > 6 ? residentNumber.left(6) + '-' + residentNumber.mid(6) : residentNumber;
}

inline QString colonTime(const QString &time) // "08:30:00"; most appointments are stored as 083000
{
    return time.size() == 6 ? time.left(2) + ':' + time.mid(2, 2) + ':' + time.mid(4) : time;
}

inline QString withoutDashes(QString text) { return text.remove('-').trimmed(); }

inline QString amountText(qint64 won) { return QLocale(QLocale::Korean).toString(won); } // "12,345"
