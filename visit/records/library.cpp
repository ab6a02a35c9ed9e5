#include "visit/records/library.h"

#include "foundation/record.h"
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

namespace
{
struct AbbreviationRow : TableRow {
    AbbreviationRow(const Table &table, const Library::Layout &layout)
        : TableRow(table), code{this, "Code", layout.codeBytes}, name{this, "Nm", layout.nameBytes}
    {
    }
    Text code, name;
};

struct GroupedRow : TableRow {
    GroupedRow(const Table &table, const Library::Layout &layout)
        : TableRow(table), key{this, "key", 2 * layout.codeBytes}, code{this, "Code", layout.codeBytes},
          group{this, "gp", layout.codeBytes}, name{this, "Nm", layout.nameBytes}
    {
    }
    Text key; // group and code
    Text code, group, name;
    Number department{this, "Kwa"};
    Family<Number, 2> spareNumbers{this, "tn"};
    Family<Text, 2> spareTexts{this, "tt", 10};
};
} // namespace

void Library::createTables(const Database &database)
{
    for (const Kind kind : kinds) {
        const Layout &its = layout(kind);
        const Table grouped{its.table, {{"key", {"key"}}}}, plain{its.table, {{"code", {"Code"}}}};
        if (its.hasGroups)
            GroupedRow(grouped, its).createTable(database);
        else
            AbbreviationRow(plain, its).createTable(database);
    }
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
