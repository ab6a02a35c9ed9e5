#pragma once
#include <QLocale>
#include <QString>

// Dates, resident numbers and amounts as people read them; the tables hold them without dashes and commas.

inline QString dashedYmd(const QString &ymd) // "2026-01-12"
{
    return ymd.size() == 8 ? ymd.left(4) + '-' + ymd.mid(4, 2) + '-' + ymd.mid(6) : ymd;
}

inline QString dashedId(const QString &residentNumber) // "800101-1000008"
{
    return residentNumber.size() == 13 ? residentNumber.left(6) + '-' + residentNumber.mid(6)
                                       : residentNumber;
}

inline QString withoutDashes(QString text) { return text.remove('-').trimmed(); }

inline QString amountText(qint64 won) { return QLocale(QLocale::Korean).toString(won); } // "12,345"
