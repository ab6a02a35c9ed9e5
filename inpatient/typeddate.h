#pragma once
#include "platform/failure.h"

#include <QDate>

// A date typed into a cell as 20040503 or 2004-5-3, as the tables hold it. Nothing stays nothing, and all
// else is a Failure.
inline QString typedYmd(const QString &typed)
{
    const QString text = typed.trimmed().replace('.', '-').replace('/', '-');
    if (text.isEmpty()) return {};
    const QDate date = QDate::fromString(text, text.contains('-') ? "yyyy-M-d" : "yyyyMMdd");
    if (!date.isValid() || date.year() < 1900) throw Failure("날짜는 2004-05-03 처럼 입력하세요.");
    return date.toString("yyyyMMdd");
}
