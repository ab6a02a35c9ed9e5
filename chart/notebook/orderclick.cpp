#include "chart/notebook/orderclick.h"

#include "boards/boardchoice.h"
#include "foundation/dialogs/frmXrayYbSel.h"
#include "foundation/telling.h"
#include "visit/claimlines.h"
#include "visit/panes/visitonscreen.h"

namespace
{
// The rows of the choice that a click is about. A laboratory's panel, a head with a fee, is one order.
QList<int> rowsOf(const BoardChoice &choice, const BoardItem &clicked)
{
    const bool isGroup = clicked.isHead && (clicked.board != Board::Lab || clicked.fee.isEmpty());
    QList<int> rows;
    for (int row = 1; row <= choice.rows(); ++row) {
        const BoardItem &item = choice.item(row);
        if (isGroup ? !item.isHead && item.group == clicked.group : item.code() == clicked.code())
            rows += row;
    }
    return rows;
}

void order(BoardChoice &choice, const QList<int> &rows, QWidget *panel)
{
    for (const int row : rows) {
        if (choice.visit().orders.nextFree() > Orders::last)
            return tell("처방이 가득 찼습니다.", "검사의뢰", Sign::Warning);
        const BoardItem &item = choice.item(row);
        QString usage;
        if (item.board == Board::Xray) {
            frmXrayYbSel how({.group = item.group, .no = item.no, .age = choice.visit().age()}, panel, true);
            if (how.exec() != QDialog::Accepted) return;
            usage = how.order().usage();
        }
        choice.order(row, usage);
    }
}

// Only what the panel marks: a fee that was typed by its own code is no order to the department.
void withdraw(BoardChoice &choice, QList<int> rows)
{
    QStringList marked;
    for (const OrderLine &line : expandOrders(choice.visit()).boards)
        for (const BoardItem *item : BoardItems::current().billed(line.code)) marked += item->code();
    rows.removeIf([&](int row) { return !marked.contains(choice.item(row).code()); });
    if (rows.isEmpty()) return tell("Slip에 수가 코드로 이미 들어 있습니다.", "검사의뢰");
    rows.removeIf([&](int row) { return !choice.isEditable(row, BoardChoice::Tick); });
    if (rows.isEmpty())
        return tell("약속처방(**)이나 지난 처방(++)에 들어 있습니다. Slip에서 그 줄을 고치세요.", "검사의뢰");
    for (const int row : std::as_const(rows)) choice.withdraw(row);
}
} // namespace

bool LabSpread_Click_Public(VisitOnScreen &screen, const BoardItem &item, QWidget *panel)
{
    const Visit &visit = screen.visit;
    if (!visit.isOpen() || visit.isHidden) return false;
    Orders after = visit.orders;
    telling([&] {
        BoardChoice choice(item.board, visit);
        const QList<int> rows = rowsOf(choice, item);
        QList<int> missing = rows;
        missing.removeIf([&](int row) { return choice.checked(row, BoardChoice::Tick); });
        if (!missing.isEmpty())
            order(choice, missing, panel);
        else if (!rows.isEmpty())
            withdraw(choice, rows);
        after = choice.visit().orders;
    });
    if (after == visit.orders) return false;
    screen.change([&](Visit &visit) { visit.orders = after; });
    return true;
}
