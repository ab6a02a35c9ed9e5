#include "visit/records/library.h"

#include "foundation/settings.h"
#include "platform/database.h"

const Library::Layout &Library::layout(Kind kind)
{
    static const Layout layouts[] = {{"History 모음", "historyline", false, 6, 100},
                                     {"P/I 모음", "phrase", false, 6, 100},
                                     {"병명모음", "dis", true, 10, 60},
                                     {"수가모음", "medi", true, 10, 60}};
    return layouts[kind];
}

Library Library::read(Kind kind)
{
    Library library;
    const Database database(Settings::current().Path_Select);
    const QString sql = QString("select Code, Nm, %2 from {%1} order by 3, Code")
                            .arg(layout(kind).table, layout(kind).hasGroups ? "gp" : "''");
    for (Rows row = database.rows(sql); row.next();) {
        const Entry entry{row.text(0).trimmed(), row.text(1).trimmed(), row.text(2).trimmed()};
        (entry.isGroup() ? library.groups : library.entries) += entry;
    }
    return library;
}
