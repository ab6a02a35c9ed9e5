#include "visit/records/library.h"

#include "foundation/settings.h"
#include "platform/database.h"

Library Library::read(Kind kind)
{
    Library library;
    const Database database(Settings::current().Path_Select);
    const QString sql =
        QString("select Code, Nm, gp from {%1} order by gp, Code").arg(kind == Diagnoses ? "dis" : "medi");
    for (Rows row = database.rows(sql); row.next();) {
        const Entry entry{row.text(0).trimmed(), row.text(1).trimmed(), row.text(2).trimmed()};
        (entry.group == "*" ? library.groups : library.entries) += entry;
    }
    return library;
}
