#include "visit/routines.h"

#include "foundation/settings.h"

static Routine headOf(const Rows &row)
{
    return {row.text("key").trimmed(), row.text("DefDay").trimmed(), row.text("tt1").trimmed(), {}, {}};
}

QList<Routine> Routine::list()
{
    QList<Routine> routines;
    const Database database(Settings::current().Path_Routine);
    for (Rows row = database.rows("select key, DefDay, tt1 from {slip} order by tt1, key"); row.next();)
        if (routines.isEmpty() || routines.last().key != row.text("key").trimmed()) routines += headOf(row);
    return routines;
}

Routine Routine::load(const QString &key)
{
    const Reading reading;
    const Database database(Settings::current().Path_Routine);
    Routine routine;
    for (Rows row = database.rows("select * from {present} where key = ?", {key}); row.next();)
        for (int i = 1; i <= 30; ++i) {
            const QString text = row.text(("pre" + QByteArray::number(i)).constData()).trimmed();
            if (!text.isEmpty()) routine.lines.emplaceBack().Rec_Nms = text;
        }
    for (Rows row = database.rows("select * from {slip} where key = ? order by no", {key}); row.next();) {
        SlipRow slip;
        slip.load(row);
        if (routine.key.isEmpty()) {
            const Routine head = headOf(row);
            routine.key = head.key, routine.title = head.title, routine.group = head.group;
        }
        for (int l = 1; l <= SlipRow::lines; ++l)
            if (const SlipLine line = slip.line(l); !line.isBlank()) routine.lines += line;
    }
    Class_ChtDisease diseases;
    if (diseases.load(database, {key}))
        for (int i = 1; i <= 6; ++i)
            if (!diseases.Rec_Codes(i)->isEmpty()) routine.diagnoses += diseases.Rec_Codes(i);
    return routine;
}
