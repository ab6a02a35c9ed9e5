#include "boards/boardchoice.h"

#include "platform/sametext.h"
#include "visit/claimlines.h"

BoardChoice::BoardChoice(Board board, const Visit &visit)
    : Sheet({{"", 28, Check, true},
             {"지시할 항목", 150, Text, false, true},
             {"용법", board == Board::Xray ? 48 : 0}}),
      board_(board), before_(visit.orders), draft_(visit)
{
    for (const BoardItem &item : BoardItems::current().all())
        if (item.board == board) items_ += item;

    Visit shorthand = visit;
    QList<OrderLine> lines = visit.orders.lines();
    lines.removeIf([](const OrderLine &line) { return !line.isRoutine() && !line.isRepeat(); });
    shorthand.orders.setLines(lines);
    for (const OrderLine &line : expandOrders(shorthand).boards)
        for (const BoardItem *item : itemsOf(line)) fixed_[item->code()] = line.usage;

    setRows(int(items_.size()));
    for (int row = 1; row <= rows(); ++row) {
        setText(row, Name, item(row).name);
        if (item(row).isHead) setFill(row, Fill::Head);
        if (fixed_.contains(item(row).code())) setTone(row, Tone::Quiet);
        // Each X-ray has a method of its own.
        if (item(row).isHead && board == Board::Xray) setKind(row, Tick, Text);
        setEditable(row, Tick, kind(row, Tick) == Check && !fixed_.contains(item(row).code()));
    }
    showTicks();
}

// The rows that a returned choice replaces: also an item that was typed by its fee code.
bool BoardChoice::isOwn(const OrderLine &line) const
{
    return line.board() == board_ || BoardItems::current().isFeeOf(board_, line.code);
}

QList<const BoardItem *> BoardChoice::itemsOf(const OrderLine &line) const
{
    if (line.board() == board_) return BoardItems::current().billed(line.code);
    for (const BoardItem &item : items_)
        if (isOwn(line) && sameText(item.fee, masterCode(line.code))) return {&item};
    return {};
}

// A laboratory's panel, a head with a fee, is ordered as one.
QList<int> BoardChoice::rowsUnder(int row) const
{
    if (!item(row).isHead || (board_ == Board::Lab && !item(row).fee.isEmpty())) return {row};
    QList<int> members;
    for (int next = row + 1; next <= rows() && item(next).group == item(row).group; ++next) members += next;
    return members;
}

void BoardChoice::showTicks()
{
    ticked_ = fixed_;
    for (const OrderLine &line : draft_.orders.lines())
        for (const BoardItem *item : itemsOf(line)) ticked_[item->code()] = line.usage;
    for (int row = 1; row <= rows(); ++row) {
        const QList<int> members = rowsUnder(row);
        const auto isTicked = [this](int member) { return ticked_.contains(item(member).code()); };
        setChecked(row, Tick,
                   kind(row, Tick) == Check && !members.isEmpty() && std::ranges::all_of(members, isTicked));
        setText(row, Usage, ticked_.value(item(row).code()));
    }
}

void BoardChoice::order(int row, const QString &usage)
{
    for (const int member : rowsUnder(row))
        if (!ticked_.contains(item(member).code()) && draft_.orders.nextFree() <= Orders::last)
            OrderEntry(draft_).enter(draft_.orders.nextFree(), OrderColumn::Code, item(member).code(),
                                     {usage, {}, {}});
    showTicks();
}

// A group that loses an item goes on as its other items, billed as it was.
void BoardChoice::withdraw(int row)
{
    QStringList gone;
    for (const int member : rowsUnder(row)) gone += item(member).code();
    const auto isGone = [&](const BoardItem *item) { return gone.contains(item->code()); };
    QList<OrderLine> lines;
    for (const OrderLine &line : draft_.orders.lines()) {
        QList<const BoardItem *> items = itemsOf(line);
        if (items.removeIf(isGone) == 0) {
            lines += line;
            continue;
        }
        for (const BoardItem *item : std::as_const(items)) {
            lines += line;
            lines.last().code = item->code() + line.code.mid(masterCode(line.code).size());
            lines.last().name = item->name;
        }
    }
    draft_.orders.setLines(lines);
    showTicks();
}

BoardPassList BoardChoice::passList() const
{
    BoardPassList list{draft_.chtNo(), draft_.ymd};
    if (!isChanged()) return list;
    const auto text = [](float value) { return value > 0 ? QString::number(value) : QString(); };
    for (const OrderLine &line : draft_.orders.lines()) {
        if (!isOwn(line)) continue;
        const BoardItem *item = BoardItems::current().find(line.code); // the slip adds the side to its name
        list.items += {line.code,
                       item ? item->name : line.name,
                       {line.usage, text(line.dose), text(line.days)},
                       line.notClaimed};
    }
    return list;
}
