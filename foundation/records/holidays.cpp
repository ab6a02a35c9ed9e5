#include "foundation/records/holidays.h"

#include "foundation/settings.h"
#include "foundation/texts.h"
#include "platform/database.h"
#include "platform/prompts.h"

#include <QSet>

static QSet<QString> holidays;

void LoadHolidays()
{
    holidays.clear();
    try {
        const Database database(Settings::current().Path_Holiday);
        for (Rows row = database.rows("select Key from {holiday}"); row.next();)
            holidays += row.text(0).trimmed();
    } catch (const DbError &error) {
        if (error.number != DbError::Missing) tell(error.text, {}, Sign::None);
    }
}

bool IsHoliday(const QString &ymd) { return holidays.contains(withoutDashes(ymd)); }
