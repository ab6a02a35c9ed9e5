#include "foundation/records/age.h"

#include "foundation/texts.h"
#include "platform/bytetext.h"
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
        if (2000 + year <= reference.left(4).toInt()) return "20";
        [[fallthrough]];
    case 5:
    case 6: return year < 11 ? "20" : "19";
    }
    const QDate young = date("20" + id.left(6));
    return young.isValid() && young <= date(reference) ? "20" : "19";
}

QString birthYmd(const QString &residentNumber, const QString &reference)
{
    const QString id = withoutDashes(residentNumber);
    if (id.size() < 6) return {};
    const QString birth = century(id, reference) + id.left(6);
    return date(birth).isValid() ? birth : QString();
}

std::optional<Age> ageAt(const QString &birth, const QString &ymd)
{
    const QDate born = date(birth), day = date(ymd);
    if (!born.isValid() || !day.isValid() || day < born) return {};
    const int months = 12 * (day.year() - born.year()) + day.month() - born.month();
    const int years = (ymd.toInt() - birth.toInt()) / 10000;
    // Before the birthday in its month the months already count as twelve.
    return months / 12 == years ? Age{years, months % 12} : Age{years, 11};
}

QString sexOf(const QString &residentNumber)
{
    const QString id = withoutDashes(residentNumber);
    if (id.size() < 7 || !id[6].isDigit()) return {};
    const int seventh = id[6].digitValue();
    return seventh == 0 || (seventh % 2 == 1 && seventh != 9) ? "남" : "여";
}

QString AgeText(const QString &ymd, const QString &who)
{
    QString day = withoutDashes(ymd);
    if (day.size() != 8) day = Clock::ymd();
    const QString id = who.trimmed();
    const auto age = ageAt(id.size() == 8 ? id : birthYmd(id, day), day);
    if (!age) return "계산불능";
    return age->text(id.size() == 8 || id.size() == 6 ? ',' : '.');
}

int monthsIn(const QString &age)
{
    return 12 * int(leadingNumber(age.section('.', 0, 0))) + int(leadingNumber(age.section('.', 1, 1)));
}

int AgeMonths(const QString &residentNumber, const QString &ymd)
{
    const auto age = ageAt(birthYmd(residentNumber, ymd), ymd);
    return age ? age->years * 12 + age->months : -1;
}
