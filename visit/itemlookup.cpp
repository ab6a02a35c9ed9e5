#include "visit/itemlookup.h"

#include "foundation/records/age.h"
#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "visit/boards.h"

#include <utility>

ItemLookup::ItemLookup(const Visit &visit, Purpose purpose)
    : options(OrderOptions::read()), isPlain_(purpose == Typing && !visit.policy.inheritsValues),
      daysOfTheDay_(purpose == Billing                  ? visit.daysOfTheDay()
                    : isPlain_ || !options.daysOfTheDay ? 0
                                                        : OrderOptions::daysToday),
      master_(Settings::current().Path_Medi)
{
    medi_.ChkYmd = visit.ymd.isEmpty() ? Clock::ymd() : visit.ymd; // a routine is looked at without a patient
    medi_.isByAge = options.defaults != OrderOptions::ByWeight;
    medi_.Age_Or_Wt = medi_.isByAge ? float(monthsIn(visit.patient.Age)) : isPlain_ ? 0 : visit.weight;
}

const Class_Medi *ItemLookup::find(const QString &code)
{
    const QString key = masterCode(code);
    return !key.isEmpty() && medi_.load(master_, {key}) ? &medi_ : nullptr;
}

// A slip has room only for the beginning of a long name, and older ones cut it anywhere. A note goes on in
// the next row.
static QString wholeName(const OrderLine &line, const QString &masters)
{
    static const int width = SlipRow().Rec_Nms(1).width();
    const bool isCut = line.name == slipName(masters) || line.name == cutBytes(masters, width);
    return isCut && !line.item.isNote() ? masters : line.name;
}

void ItemLookup::complete(OrderLine &line)
{
    const bool isBoards = line.board() != Board::None;
    const BoardItem *ordered = isBoards ? BoardItems::current().find(line.code) : nullptr;
    const Class_Medi *item = ordered ? find(ordered->fee) : line.isShorthand() ? nullptr : find(line.code);
    line.item = item ? OrderItem(*item) : OrderItem();
    if (item && !isBoards) line.name = wholeName(line, item->Nme_Ok);
    if (isBoards) line.item.itemClass = line.item.modifier = line.item.receiptGroup = line.item.priceType = 0;
}

static float number(const QString &text) { return float(leadingNumber(text)); }

std::optional<OrderLine> ItemLookup::order(const QString &code, const GivenValues &given,
                                           const OrderLine &above, const OrderLine &before)
{
    const Class_Medi *medi = find(code);
    if (!medi) return std::nullopt;

    OrderLine line = before;
    line.code = code.trimmed();
    line.isUnknown = false;
    line.name = medi->Nme_Ok;
    line.item = OrderItem(*medi);
    const bool oral = line.item.isOralDrug();
    const bool fromAbove = options.defaults == OrderOptions::FromRowAbove;

    const float masterDose = given.dose.isEmpty() ? medi->Dos_Ok : number(given.dose);
    const float masterDays = given.days.isEmpty() ? medi->Day_Ok : number(given.days);
    if (isPlain_) {
        line.dose = masterDose;
        line.days = masterDays > 0 ? masterDays : 1;
        line.usage = given.usage;
        return line;
    }

    if (!options.keepTypedDose || before.dose <= 0) {
        const bool inherits =
            oral && fromAbove && given.dose.isEmpty() && given.days.isEmpty() && above.dose > 0;
        line.dose = inherits ? above.dose : masterDose;
    }

    if (options.keepTypedDose && before.days > 0)
        line.days = 1;
    else if (options.daysOfTheDay)
        line.days = oral && daysOfTheDay_ > 0 ? daysOfTheDay_ : masterDays;
    else if (oral)
        line.days = fromAbove && given.days.isEmpty() && above.days > 0 ? above.days : masterDays;
    else
        line.days = fromAbove || !given.days.isEmpty() ? masterDays : 1;
    if (line.days <= 0) line.days = 1;

    if (masterCode(before.code).compare(masterCode(code), Qt::CaseInsensitive) != 0) line.usage.clear();
    const OrderItem &item = line.item, &last = above.item;
    const bool sameClass = !above.usage.isEmpty() && item.itemClass == last.itemClass;
    const bool sameGroup = !above.usage.isEmpty() && item.receiptGroup == last.receiptGroup;
    if (!given.usage.isEmpty())
        line.usage = given.usage;
    else if (fromAbove && !above.usage.isEmpty())
        line.usage = sameClass || sameGroup ? above.usage : line.usage;
    else if (!medi->Jg_Ok.isEmpty())
        line.usage = medi->Jg_Ok;
    else if (sameClass || (sameGroup && item.receiptGroup != 0))
        line.usage = above.usage;
    return line;
}

OrderLine ItemLookup::order(const SlipLine &routineLine, const OrderLine &above)
{
    std::optional<OrderLine> line = order(routineLine.Rec_Codes, {}, above);
    if (!line) {
        line = OrderLine(routineLine);
        line->code.clear();
        return *line;
    }
    if (!options.routineMasterValues) {
        line->dose = routineLine.Rec_Dos;
        line->days = routineLine.Rec_Day;
        line->usage = routineLine.Rec_Yb;
    }
    if (daysOfTheDay_ > 0 && line->item.isOralDrug()) line->days = daysOfTheDay_;
    if (!options.routineMasterNames) {
        const QString masters = std::exchange(line->name, routineLine.Rec_Nms);
        line->name = wholeName(*line, masters);
    }
    return *line;
}
