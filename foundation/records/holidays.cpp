#include "foundation/records/holidays.h"

#include "foundation/settings.h"
#include "foundation/texts.h"
#include "platform/database.h"
#include "platform/prompts.h"

#include <QSet>

static QSet<QString> holidays;

bool LoadHolidays()
{
    holidays.clear();
    if (Settings::current().Path_Holiday.isEmpty()) return true;
    try {
        const Database database(Settings::current().Path_Holiday);
        for (Rows row = database.rows("select Key from {holiday}"); row.next();)
            holidays += row.text(0).trimmed();
        return true;
    } catch (const DbError &error) {
        tell(error.text, {}, Sign::None);
        return false;
    }
}

bool IsHoliday(const QString &ymd) { return holidays.contains(withoutDashes(ymd)); }
