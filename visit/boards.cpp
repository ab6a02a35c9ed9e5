#include "visit/boards.h"

#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/sametext.h"

#include <algorithm>
#include <map>

QString BoardItem::codeOf(Board board, const QString &group, const QString &no)
{
    static const char letters[] = {' ', 'L', 'X', 'P'};
    return QString("-%1%2%3").arg(QChar(letters[int(board)]), group, no);
}

// ---- reading

QString boardPath(Board board, const Class_Setup &setup)
{
    return board == Board::Lab ? setup.Path_Lab : board == Board::Xray ? setup.Path_XRAY : setup.Path_Physic;
}

static void readItems(QList<BoardItem> &items, Board board)
{
    if (boardPath(board).isEmpty()) return;
    const Database database(boardPath(board));
    for (Rows row = database.rows("select * from {lab_setup} order by g, h desc, no"); row.next();)
        items += {board,
                  row.trimmed("g"),
                  row.trimmed("no"),
                  row.number("h") != 0,
                  row.trimmed("code"),
                  row.trimmed("nm"),
                  row.trimmed("unit"),
                  row.trimmed("j1"),
                  row.trimmed("j2")};
}

const BoardItems &BoardItems::current()
{
    // By their paths: a clinic's departments may have boards of their own.
    static std::map<QStringList, BoardItems> known;
    const Class_Setup &setup = Settings::current();
    const QStringList paths{setup.Path_Lab, setup.Path_XRAY, setup.Path_Physic, setup.Path_XRayYb};
    const auto found = known.find(paths);
    if (found != known.end()) return found->second;

    BoardItems items;
    for (const Board board : allBoards) readItems(items.items_, board);
    items.methods_ = xrayMethods();
    return known[paths] = items;
}

// ---- looking up

namespace
{
struct Key {
    Board board;
    QString group, no;
    explicit Key(const QString &orderCode)
        : board(boardOf(orderCode)), group(masterCode(orderCode).mid(2, 2).trimmed()),
          no(masterCode(orderCode).mid(4, 2).trimmed())
    {
    }
    bool isGroup() const { return no.isEmpty(); }
    bool matches(const BoardItem &item) const
    {
        return item.board == board && sameText(item.group, group) && (isGroup() || sameText(item.no, no));
    }
};
} // namespace

const BoardItem *BoardItems::find(const QString &orderCode) const
{
    const Key key(orderCode);
    for (const BoardItem &item : items_)
        if (key.matches(item)) return &item;
    return nullptr;
}

QList<const BoardItem *> BoardItems::billed(const QString &orderCode) const
{
    const Key key(orderCode);
    QList<const BoardItem *> found;
    for (const BoardItem &item : items_) {
        const bool isPanel = item.board == Board::Lab && !key.isGroup();
        if (!key.matches(item) || (item.isHead && !isPanel)) continue;
        found += &item;
        if (!key.isGroup()) break;
    }
    return found;
}

bool BoardItems::isFeeOf(Board board, const QString &fee) const
{
    return !fee.isEmpty() && std::any_of(items_.begin(), items_.end(), [&](const BoardItem &item) {
        return item.board == board && sameText(item.fee, masterCode(fee));
    });
}

bool BoardItems::has(Board board) const
{
    return std::any_of(items_.begin(), items_.end(),
                       [board](const BoardItem &item) { return item.board == board; });
}

static int sideDigit(const QString &usage)
{
    const int digit = usage.left(1).toInt();
    return digit <= 7 ? digit : 0;
}

const XrayMethod *BoardItems::method(const QString &group, const QString &no, const QString &usage) const
{
    for (const XrayMethod &method : methods_)
        if (sameText(method.group, group) && sameText(method.no, no) && sameText(method.code, usage.mid(1)))
            return &method;
    return nullptr;
}

std::optional<XrayUse> BoardItems::xrayUse(const BoardItem &item, const QString &usage, float age) const
{
    const QString use = usage.trimmed();
    const XrayMethod *method = this->method(item.group, item.no, use);
    if (use.isEmpty() || !method) return std::nullopt;

    const int digit = sideDigit(use), side = digit & 3;
    const auto count = [](const QString &text) { return std::max(1, int(leadingNumber(text))); };
    const XrayMethod::Films first = method->films(side, age), second = method->secondFilms(side, age);
    XrayUse taken{count(first.exposures), digit >= 4, {}};
    if (!first.film.isEmpty()) taken.films += {first.film, count(first.count)};
    if (second.exposures.isEmpty() && !second.film.isEmpty())
        taken.films += {second.film, count(second.count)};
    return taken;
}

QString BoardItems::filmText(const QString &orderCode, const QString &usage, float age) const
{
    static const char *const sides[] = {"Non", "Left", "Right", "Both"};
    const BoardItem *named = find(orderCode);
    std::optional<XrayUse> taken;
    // Several items may be billed as one fee: the method tells which is meant.
    for (const BoardItem &item : items_)
        if (!taken && item.board == Board::Xray &&
            (&item == named || sameText(item.fee, masterCode(orderCode))))
            taken = xrayUse(item, usage, age);
    if (!taken) return {};
    int films = 0;
    for (const XrayUse::Film &film : taken->films) films += film.count;
    return QString("%1 %2매%3")
        .arg(sides[sideDigit(usage.trimmed()) & 3])
        .arg(films)
        .arg(taken->retake ? "[ 재촬영 ]" : "");
}
