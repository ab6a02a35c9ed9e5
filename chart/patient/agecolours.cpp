#include "chart/patient/agecolours.h"

#include "foundation/records/age.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/linefile.h"

static const char file[] = "List_Color.ini";

QString colourNumber(const QColor &colour)
{
    return QString::number(colour.red() | colour.green() << 8 | colour.blue() << 16);
}

QColor colourOfNumber(const QString &number)
{
    const int value = int(leadingNumber(number));
    return QColor(value & 255, value >> 8 & 255, value >> 16 & 255);
}

AgeColours AgeColours::load()
{
    AgeColours colours;
    for (const QString &line : readLines(file))
        if (const qsizetype comma = line.indexOf(','); comma > 0)
            colours.upTo[int(leadingNumber(line))] = colourOfNumber(line.mid(comma + 1));
    return colours;
}

bool AgeColours::save() const
{
    QStringList lines;
    for (const auto &[months, colour] : upTo.asKeyValueRange())
        lines += QString::number(months) + ',' + colourNumber(colour);
    return writeLines(file, lines);
}

QColor AgeColours::of(const QString &residentNumber) const
{
    const int months = residentNumber.size() > 6 ? AgeMonths(residentNumber.left(7), Clock::ymd()) : -1;
    const auto colour = upTo.lowerBound(months);
    return months < 0 || colour == upTo.end() ? QColor() : *colour;
}
