#pragma once
#include "platform/clock.h"
#include "platform/failure.h"

#include <QDate>

// No stay lasts that long. A mistyped century would bill other months too, since their files are named by two
// digits of the year.
inline bool isOfOurTime(const QDate &date)
{
    const QDate today = Clock::today();
    return date > today.addYears(-50) && date < today.addYears(50);
}

// A date typed into a cell as 20040503 or 2004-5-3, as the tables hold it. Nothing stays nothing, and all
// else is a Failure.
inline QString typedYmd(const QString &typed)
{
    const QString text = typed.trimmed().replace('.', '-').replace('/', '-');
    if (text.isEmpty()) return {};
    const QDate date = QDate::fromString(text, text.contains('-') ? "yyyy-M-d" : "yyyyMMdd");
    if (!date.isValid()) throw Failure("날짜는 2004-05-03 처럼 입력하세요.");
    if (!isOfOurTime(date)) throw Failure(typed + ": 연도를 확인하세요.");
    return date.toString("yyyyMMdd");
}
