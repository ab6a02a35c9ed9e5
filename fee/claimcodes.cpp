#include "fee/claimcodes.h"

#include "foundation/records/age.h"
#include "platform/bytetext.h"
#include "platform/clock.h"

#include <QHash>

enum { firstUncovered = 35 }; // "NO" has a sub-item for each group of uncovered items

int CategoryToColumn(const QString &hang, const QString &mok)
{
    static const QHash<QString, int> columns{
        {"15", 1},  {"16", 2},  {"17", 3},  {"19", 4},  {"20", 13}, {"21", 14}, {"22", 15}, {"23", 16},
        {"24", 17}, {"25", 18}, {"26", 19}, {"27", 20}, {"30", 21}, {"31", 22}, {"32", 23}, {"33", 24},
        {"34", 25}, {"35", 26}, {"36", 27}, {"37", 28}, {"38", 29}, {"39", 30}, {"40", 31},
    };
    const QString item = hang.trimmed();
    return item == "NO" ? firstUncovered + int(leadingNumber(mok)) : columns.value(item);
}

static int rowOf(const QString &item, const QString &mok, int insuranceClass, const QList<int> &treatments)
{
    static const QHash<QString, QList<int>> rows{
        {"01", {2, 3, 4, 5, 6}}, {"02", {7, 8, 9, 10, 13, 13, 33}},
        {"03", {14, 15, 16}},    {"04", {17, 18, 19, 20, 21, 21}},
        {"09", {29, 30}},        {"10", {31, 32, 34}},
        {"11", {35, 60}},        {"12", {33}},
    };
    static const QHash<QString, int> whateverSubItem{{"01", 4},  {"02", 13}, {"05", 22},
                                                     {"06", 23}, {"07", 24}, {"C", 34},
                                                     {"C.", 34}, {"M", 35},  {"M.", 35}};
    if (item == "NO") return firstUncovered + int(leadingNumber(mok));
    const bool car = insuranceClass == 12 || insuranceClass == 13;
    if (car && item == "02" && mok == "05") return 12;
    if (car && item == "04" && mok == "05") return 20;

    const bool numbered = mok.size() == 2 && mok[0] == '0' && mok[1].isDigit();
    const int row =
        numbered ? (item == "08" ? treatments : rows.value(item)).value(mok[1].digitValue() - 1) : 0;
    return row ? row : whateverSubItem.value(item);
}

int HangMokToRow(const QString &hang, const QString &mok, int insuranceClass)
{
    return rowOf(hang.trimmed(), mok, insuranceClass, {25, 27, 28, 28});
}

int HangMokToRowAlt(const QString &hang, const QString &mok, int insuranceClass)
{
    return rowOf(hang.trimmed(), mok, insuranceClass, {25, 26, 27, 28});
}

float AgeAtDate(const QString &date, const QString &residentNumber)
{
    QDate day = QDate::fromString(QString(date).remove('-'), "yyyyMMdd");
    if (!day.isValid()) day = Clock::today();
    const QString id = residentNumber.trimmed();
    const QDate born = QDate::fromString(birthYmd(id, day.toString("yyyyMMdd")), "yyyyMMdd");
    if (id.size() > 13 || !born.isValid() || born > day) return -1;
    const int months =
        12 * (day.year() - born.year()) + day.month() - born.month() - (day.day() < born.day());
    return Age{months / 12, months % 12}.value();
}
