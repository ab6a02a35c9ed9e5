#include "visit/records/phrases.h"

#include "foundation/settings.h"
#include "platform/database.h"
#include "platform/latinkeys.h"

QString ExpandAbbreviations(const QString &text)
{
    const Reading reading;
    QStringList phrases;
    try {
        const Database library(Settings::current().Path_Select);
        for (const QString &word : text.split(' ', Qt::SkipEmptyParts)) {
            // The keyboard stays in Hangul.
            Rows row = library.rows("select Nm from {phrase} where Code in (?, ?)", {word, latinKeys(word)});
            if (!row.next()) return text;
            phrases += row.trimmed(0);
        }
    } catch (const DbError &) {
        return text; // a doctor can write without the library
    }
    return phrases.join(',');
}
