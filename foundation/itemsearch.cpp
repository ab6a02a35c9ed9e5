#include "foundation/itemsearch.h"

#include "foundation/mastercopy.h"
#include "foundation/settings.h"

#include <QStringMatcher>

QString ItemSearch::Item::name() const { return isOn(Setting::KoreanItemNames) ? korean : english; }

static ItemSearch::Item read(const Rows &row)
{
    return {row.text(0).trimmed(), row.text(1).trimmed(), row.text(2).trimmed(), row.text(3).trimmed(),
            int(row.number(4)),    int(row.number(5)),    row.number(6) == 1};
}

ItemSearch::ItemSearch()
{
    static MasterCopy<Item> master;
    // The clinic's dated rates stand in the same table without an item class.
    items_ = master.of(Settings::current().Path_Medi,
                       "select Code, ycode5, nme5, nmk5, br1, br4, tn1 from {medi} where br1 is not -1 "
                       "order by Code",
                       read);
}

QList<ItemSearch::Item> ItemSearch::find(const Conditions &wanted) const
{
    const QStringMatcher name(wanted.name, Qt::CaseInsensitive);
    const auto fits = [&](const Item &item) {
        return (!wanted.itemClass || item.itemClass == wanted.itemClass) &&
               (!wanted.priceType || item.priceType == wanted.priceType) &&
               (!wanted.ownCodes || item.isOwn) && item.code.startsWith(wanted.code, Qt::CaseInsensitive) &&
               item.claimCode.startsWith(wanted.claimCode, Qt::CaseInsensitive) &&
               (name.indexIn(item.korean) >= 0 || (!wanted.koreanNames && name.indexIn(item.english) >= 0));
    };
    QList<Item> found;
    for (const Item &item : items_) {
        if (found.size() == most) break;
        if (fits(item)) found += item;
    }
    return found;
}
