#pragma once
#include "foundation/record.h"
#include "platform/bytetext.h"
#include "platform/prompts.h"

#include <functional>
#include <optional>

// A record cuts a text to its column, so one without room there is refused while it is typed.
inline void needRoom(const QString &typed, const Text &column)
{
    if (ByteLen(typed.trimmed()) > column.width())
        throw Failure(QString("한글 %1자까지 쓸 수 있습니다.").arg(column.width() / 2));
}

// Stores a text that the user typed in place of the one that was `shown`, which is then the one that stands
// there. `store` writes nothing and answers the text of another computer where it finds one, and the user is
// asked whose it shall be.
inline void storeOver(QString &shown, const QString &typed,
                      const std::function<std::optional<QString>(const QString &shown)> &store)
{
    while (const std::optional<QString> now = store(shown)) {
        shown = *now;
        if (!ask(QString("그 사이에 다른 컴퓨터에서 고쳤습니다.\n\n'%1' → '%2'\n\n이렇게 바꿀까요?")
                     .arg(*now, typed),
                 "저장"))
            return;
    }
    shown = typed;
}
