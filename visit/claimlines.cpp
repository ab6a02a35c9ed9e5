#include "visit/claimlines.h"

#include "foundation/settings.h"
#include "visit/boards.h"
#include "visit/itemlookup.h"
#include "visit/routines.h"

#include <algorithm>
#include <map>

namespace
{
// What a row in shorthand says about all the orders it stands for.
struct HandedDown {
    float days = 0;
    QString mark;
    bool notClaimed = false;

    HandedDown with(const OrderLine &line) const
    {
        const QString own = line.code.mid(masterCode(line.code).size());
        return {days > 0 ? days : line.days, mark.isEmpty() ? own : mark, notClaimed || line.notClaimed};
    }
};

class Expansion
{
public:
    explicit Expansion(const Visit &visit) : visit_(visit), lookup_(visit) { inside_ += "++" + visit.ymd; }

    ExpandedOrders run()
    {
        for (const OrderLine &line : visit_.orders.lines()) add(line, {});
        for (const auto &[mark, tests] : uaTests_) addLabFee(mark, tests);
        return {lines_, boards_, asOrdered_, gone_, notInMaster_};
    }

    QList<OrderLine> spelledOut(const std::function<bool(const QString &)> &isWanted)
    {
        billsBoards_ = false;
        QList<OrderLine> rows;
        for (const OrderLine &line : visit_.orders.lines()) {
            const qsizetype firstLine = lines_.size(), firstSeen = seen_.size();
            add(line, {});
            const bool leadsToOne = std::any_of(seen_.cbegin() + firstSeen, seen_.cend(), isWanted);
            rows += leadsToOne ? lines_.mid(firstLine) : QList{line};
        }
        return rows;
    }

private:
    void add(OrderLine line, const HandedDown &given)
    {
        if (line.code.isEmpty() || line.isUnknown) return;
        seen_ += line.code.toUpper();
        if (line.isRepeat() || line.isRoutine()) {
            // A visit that repeats itself, by whatever detour, would never end.
            const QString what = masterCode(line.code).toUpper();
            if (inside_.contains(what)) return;
            inside_ += what;
            line.isRepeat() ? addVisit(what.mid(2), given.with(line))
                            : addRoutine(what.mid(2), given.with(line));
            inside_.removeLast();
        } else if (line.board() != Board::None && billsBoards_) {
            addBoardItems(line, given.with(line));
        } else {
            if (given.days > 0 && line.item.isOralDrug()) line.days = given.days;
            if (!given.mark.isEmpty()) line.code = masterCode(line.code) + given.mark;
            line.notClaimed |= given.notClaimed;
            if (line.item == OrderItem()) miss(line.code);
            lines_ += line;
            asOrdered_ += line;
        }
    }

    void addVisit(const QString &ymd, const HandedDown &given)
    {
        Class_Slip slip;
        if (!slip.load(Database(monthPath(Settings::current().Path_Chart, ymd)), ymd, visit_.chtNo()))
            gone_ += "++" + ymd;
        for (const SlipLine &stored : std::as_const(slip.Lines)) {
            OrderLine line(stored);
            lookup_.complete(line);
            add(line, given);
        }
    }

    void addRoutine(const QString &key, const HandedDown &given)
    {
        const Routine routine = Routine::load(key);
        if (routine.key.isEmpty()) gone_ += "**" + key;
        const QStringList before = seen_; // a drug that the routine itself gives in steps stays
        for (const SlipLine &stored : routine.lines) {
            if (lookup_.options.routineOnce && before.contains(stored.Rec_Codes.toUpper())) continue;
            const OrderLine line(stored);
            const OrderLine order =
                line.isShorthand() ? line : lookup_.order(stored, lines_.value(lines_.size() - 1));
            if (order.code.isEmpty()) miss(line.code);
            add(order, given);
        }
    }

    void addBoardItems(const OrderLine &line, const HandedDown &given)
    {
        boards_ += line;
        asOrdered_ += line;
        if (given.notClaimed) return;
        const GivenValues values{{},
                                 line.dose > 0 ? QString::number(line.dose) : QString(),
                                 line.days > 0 ? QString::number(line.days) : QString()};
        const auto items = BoardItems::current().billed(line.code);
        const bool oneXray = line.board() == Board::Xray && masterCode(line.code).size() > 4;
        if (!BoardItems::current().find(line.code)) miss(line.code);
        for (const BoardItem *item : items) {
            if (oneXray) {
                addXray(*item, line.usage, given.mark);
            } else if (auto fee = feeOf(item->fee, values)) {
                fee->code += given.mark;
                lines_ += *fee;
                if (item->board == Board::Lab && item->fee.startsWith("UA", Qt::CaseInsensitive))
                    ++uaTests_[given.mark];
            }
        }
    }

    // An X-ray costs its exposures and its films.
    void addXray(const BoardItem &item, const QString &usage, const QString &mark)
    {
        const auto use = BoardItems::current().xrayUse(item, usage, visit_.age());
        const bool joined =
            addFilms(item.fee + mark, use ? use->exposures : 0, use, usage, lookup_.options.joinXrays);
        if (!use) return;
        for (const XrayUse::Film &film : use->films)
            addFilms(film.fee + mark, film.count, use, usage, joined);
    }

    // True when the count went to an equal line.
    bool addFilms(const QString &code, int count, const std::optional<XrayUse> &use, const QString &usage,
                  bool join)
    {
        const auto equal = std::find_if(lines_.begin(), lines_.end(), [&](const OrderLine &line) {
            return line.code.compare(code, Qt::CaseInsensitive) == 0;
        });
        if (join && equal != lines_.end()) {
            equal->dose += count; // none without a method
            return true;
        }
        auto line = feeOf(code);
        if (!line) return false;
        if (use) {
            line->dose = count;
            line->days = use->retake ? 2 : 1;
            line->usage = usage.trimmed().toUpper();
        }
        lines_ += *line;
        return false;
    }

    // The "UA" tests of a visit are paid a further fee, by how many there are, and by who pays the tests.
    void addLabFee(const QString &mark, int tests)
    {
        const int step = tests <= 4 ? 0 : tests <= 7 ? 1 : 2;
        if (const auto fee = feeOf(lookup_.options.labFee[step] + mark)) lines_ += *fee;
    }

    std::optional<OrderLine> feeOf(const QString &code, const GivenValues &given = {})
    {
        auto fee = lookup_.order(code, given);
        if (!fee) miss(code);
        return fee;
    }

    void miss(const QString &code)
    {
        const QString item = masterCode(code);
        if (!item.isEmpty() && !notInMaster_.contains(item)) notInMaster_ += item;
    }

    const Visit &visit_;
    ItemLookup lookup_;
    QList<OrderLine> lines_, boards_, asOrdered_;
    QStringList seen_, inside_, gone_, notInMaster_;
    bool billsBoards_ = true;
    std::map<QString, int> uaTests_; // by their mark
};
} // namespace

ExpandedOrders expandOrders(const Visit &visit) { return Expansion(visit).run(); }

QList<OrderLine> spelledOut(const Visit &visit, const std::function<bool(const QString &code)> &isWanted)
{
    return Expansion(visit).spelledOut(isWanted);
}
