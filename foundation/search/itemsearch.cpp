#include "foundation/search/itemsearch.h"

#include "foundation/search/mastercopy.h"
#include "foundation/settings.h"

#include <QStringMatcher>

static ItemSearch::Item read(const Rows &row)
{
    return {row.trimmed(0),     row.trimmed(1),     row.trimmed(2),     row.trimmed(3),    int(row.number(4)),
            int(row.number(5)), row.number(6) == 1, int(row.number(7)), int(row.number(8))};
}

ItemSearch::ItemSearch(Master master)
{
    static MasterCopy<Item> copies[2];
    const QString &path = master == Full ? Settings::current().Path_TotMedi : Settings::current().Path_Medi;
    if (path.trimmed().isEmpty())
        throw DbError(DbError::Missing, "약,수가 자료가 없거나 네트웍을 확인 하세요");
    // The clinic's dated rates stand in the same table without an item class.
    items_ = copies[master].of(path,
                               "select Code, ycode5, nme5, nmk5, br1, br4, tn1, br2, br3 from {medi} "
                               "where br1 is not -1 order by Code",
                               read);
}

QList<ItemSearch::Item> ItemSearch::find(const Conditions &wanted) const
{
    const QStringMatcher name(wanted.name, Qt::CaseInsensitive), english(wanted.english, Qt::CaseInsensitive);
    const auto fits = [&](const Item &item) {
        return (!wanted.itemClass || item.itemClass == wanted.itemClass) &&
               (!wanted.priceType || item.priceType == wanted.priceType) &&
               (!wanted.modifier || item.modifier == wanted.modifier) &&
               (!wanted.receiptGroup || item.receiptGroup == wanted.receiptGroup) &&
               (!wanted.ownCodes || item.isOwn) && item.code.startsWith(wanted.code, Qt::CaseInsensitive) &&
               item.claimCode.startsWith(wanted.claimCode, Qt::CaseInsensitive) &&
               (name.indexIn(item.korean) >= 0 || (!wanted.koreanNames && name.indexIn(item.english) >= 0)) &&
               (wanted.english.isEmpty() || english.indexIn(item.english) >= 0) &&
               item.claimCode.compare(wanted.claimCodeFrom, Qt::CaseInsensitive) >= 0;
    };
    QList<Item> found;
    for (const Item &item : items_) {
        if (found.size() == wanted.most) break;
        if (fits(item)) found += item;
    }
    return found;
}
