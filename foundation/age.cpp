#include "foundation/age.h"

#include "platform/clock.h"

#include <QDate>

static QDate date(const QString &ymd) { return QDate::fromString(ymd, "yyyyMMdd"); }

// 1 and 2 are Koreans born in 19xx, 3 and 4 in 20xx, 9 and 0 in 18xx. 5 to 8 are foreign residents, whose
// digits were given out in both centuries.
static QString century(const QString &id, const QString &reference)
{
    const int year = id.left(2).toInt();
    const int seventh = id.size() > 6 && id[6].isDigit() ? id[6].digitValue() : -1;
    switch (seventh) {
    case 0:
    case 9: return "18";
    case 1:
    case 2: return "19";
    case 3:
    case 4: return "20";
    case 7:
    case 8:
        if (year <= reference.mid(2, 2).toInt()) return "20";
        [[fallthrough]];
    case 5:
    case 6: return year < 11 ? "20" : "19";
    }
    const QDate young = date("20" + id.left(6));
    return young.isValid() && young <= date(reference) ? "20" : "19";
}

QString birthYmd(const QString &residentNumber, const QString &reference)
{
    const QString id = residentNumber.trimmed().remove('-');
    if (id.size() < 6) return {};
    const QString birth = century(id, reference) + id.left(6);
    return date(birth).isValid() ? birth : QString();
}

std::optional<Age> ageAt(const QString &birth, const QString &ymd)
{
    const QDate born = date(birth), day = date(ymd);
    if (!born.isValid() || !day.isValid()) return {};
    const int months = 12 * (day.year() - born.year()) + day.month() - born.month();
    const int years = (ymd.toInt() - birth.toInt()) / 10000;
    // Before the birthday in its month the months already count as twelve.
    return months / 12 == years ? Age{years, months % 12} : Age{years, 11};
}

QString sexOf(const QString &residentNumber)
{
    const QString id = residentNumber.trimmed().remove('-');
    if (id.size() < 7 || !id[6].isDigit()) return {};
    const int seventh = id[6].digitValue();
    return seventh == 0 || (seventh % 2 == 1 && seventh != 9) ? "남" : "여";
}

QString AgeText(const QString &ymd, const QString &who, QString &sex)
{
    QString day = Clock::ymd();
    if (ymd.size() == 8) day = ymd;
    if (ymd.size() == 10) day = QString(ymd).remove('-');

    const QString id = who.trimmed();
    const bool plainDate = id.size() == 8 || id.size() == 6;
    const bool number = id.size() == 7 || (id.size() >= 9 && id.size() <= 13);
    if (!plainDate && !number) {
        sex.clear();
        return "계산불능";
    }
    const auto age = ageAt(id.size() == 8 ? id : birthYmd(id, day), day);
    if (!age) {
        if (id.size() == 6) sex.clear();
        return "계산불능";
    }
    sex = plainDate ? QString() : sexOf(id);
    return QString("%1%2%3").arg(age->years).arg(plainDate ? ',' : '.').arg(age->months);
}

int AgeMonths(const QString &residentNumber, const QString &ymd)
{
    const auto age = ageAt(birthYmd(residentNumber, ymd), ymd);
    return age ? age->years * 12 + age->months : -1;
}
