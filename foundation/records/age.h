#pragma once
#include <QString>
#include <optional>

// Ages as the clinic counts them: whole years, and the months that began since the last birthday's month.

// Birth date YYYYMMDD of a resident number (13 digits, or its first 6 or 7), empty when it names no date.
// The seventh digit tells the century; reference, YYYYMMDD, decides where it leaves a choice.
QString birthYmd(const QString &residentNumber, const QString &reference);

struct Age {
    int years = 0;
    int months = 0;
    QString text(QChar point = '.') const { return QString("%1%2%3").arg(years).arg(point).arg(months); }
    float value() const { return float(years + months / (months > 9 ? 100.0 : 10.0)); } // 35.2, 35.11
};
std::optional<Age> ageAt(const QString &birth, const QString &ymd); // both YYYYMMDD; nothing before the birth

// "35.2" for a resident number, "35,2" for a birth date of 8 or 6 digits, else "계산불능". The day may have
// dashes; today when there is none.
QString AgeText(const QString &ymd, const QString &who);
int monthsIn(const QString &age);                                 // "1.10" is 22
int AgeMonths(const QString &residentNumber, const QString &ymd); // -1 when it can't be told

QString sexOf(const QString &residentNumber); // "남" or "여"; empty without a seventh digit
