#include "capture/categories.h"

#include "capture/store.h"
#include "platform/clock.h"

static QChar signOf(Class_Capture::Kind kind)
{
    return kind == Class_Capture::LargeCategory ? '+' : kind == Class_Capture::SmallCategory ? '-' : '/';
}

static Class_Capture rowOf(Class_Capture::Kind kind, const QString &name)
{
    Class_Capture row;
    row.Rec_Key = signOf(kind) + name.trimmed();
    row.Rec_Kind = kind;
    row.Rec_Ymd = Clock::ymd();
    return row;
}

// Other rows name a category by as much of its name as their column holds.
static QString asCode(const QString &name)
{
    Class_Capture row;
    return row.Rec_Code = name;
}

namespace
{
struct Entry {
    QString name, parent;
};
} // namespace

// By the range of their keys, so that the pictures of years aren't read for it.
static QList<Entry> entries(const Database &captures, Class_Capture::Kind kind)
{
    const QChar sign = signOf(kind);
    QList<Entry> found;
    for (Rows row = captures.rows(
             "select Key, code from {capture} where Key > ? and Key < ? and tn1 = ? order by Key",
             {QString(sign), QString(QChar(sign.unicode() + 1)), kind});
         row.next();)
        found += Entry{row.text(0).mid(1).trimmed(), row.text(1).trimmed()};
    return found;
}

QList<Category> categoryTree()
{
    QList<Category> tree;
    readCaptures([&](const Database &captures) {
        QHash<QString, qsizetype> parents;
        for (const Entry &large : entries(captures, Class_Capture::LargeCategory)) {
            const QString code = asCode(large.name).toUpper();
            if (!parents.contains(code)) parents[code] = tree.size();
            tree += Category{large.name, true};
        }
        for (const Entry &small : entries(captures, Class_Capture::SmallCategory))
            if (const qsizetype parent = parents.value(small.parent.toUpper(), -1); parent >= 0)
                tree[parent].children += small.name;
            else
                tree += Category{small.name};
    });
    return tree;
}

QStringList categoryNames(Class_Capture::Kind kind)
{
    QStringList names;
    readCaptures([&](const Database &captures) {
        for (const Entry &entry : entries(captures, kind)) names += entry.name;
    });
    return names;
}

static bool write(Class_Capture row, TableRow::Write how = TableRow::AddOrEdit)
{
    return row.Rec_Key->size() > 1 && row.Insert(how);
}

bool saveLargeCategory(const QString &name) { return write(rowOf(Class_Capture::LargeCategory, name)); }

bool addSmallCategory(const QString &name)
{
    return write(rowOf(Class_Capture::SmallCategory, name), TableRow::AddOnly);
}

bool saveSmallCategory(const QString &name, const QString &large)
{
    Class_Capture row = rowOf(Class_Capture::SmallCategory, name);
    row.Rec_Code = large;
    return write(row);
}

bool deleteCategory(Class_Capture::Kind kind, const QString &name, const QStringList &children)
{
    QList<Class_Capture> rows{rowOf(kind, name)};
    for (const QString &child : children) rows += rowOf(Class_Capture::SmallCategory, child);
    return !name.trimmed().isEmpty() && deleteRows(rows);
}

QStringList categoryPictures(const QString &small)
{
    const char sql[] = "select Key, picnm, tn3 from {capture} "
                       "where code = ? and tn1 = 0 and not (tn3 = 9 and picno > 0)";
    QStringList files;
    readCaptures([&](const Database &captures) {
        Class_Capture link;
        for (Rows row = captures.rows(sql, {asCode(small)}); row.next();) {
            link.load(row);
            if (link.isLink() || !link.Rec_PicNm->isEmpty()) files += link.fileName();
        }
    });
    return files;
}

QString stockText(const QString &small)
{
    Class_Capture row = rowOf(Class_Capture::StockText, small);
    row.FindItem = row.Rec_Key;
    return row.Find() ? row.Rec_PicMm.text() : QString();
}

bool saveStockText(const QString &small, const QString &text)
{
    Class_Capture row = rowOf(Class_Capture::StockText, small);
    row.Rec_PicMm = text;
    return write(row);
}
