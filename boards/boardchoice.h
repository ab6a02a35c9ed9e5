#pragma once
#include "visit/boards.h"
#include "visit/entry.h"

// What a board hands back to the slip: all of that visit's orders for the department. Without any, the slip
// stays as it is.
struct BoardPassList {
    QString chtNo = {}, ymd = {};
    QList<OrderEntry::Returned> items = {};
};

// A department's items to tick for the visit that the doctor has open. It starts from what the slip holds;
// what stands inside a routine or a repeated visit is ticked for good. Throws DbError.
class BoardChoice : public Sheet
{
public:
    enum Column { Tick = 1, Name, Usage };

    BoardChoice(Board board, const Visit &visit);

    const Visit &visit() const { return draft_; }
    const BoardItem &item(int row) const { return items_[row - 1]; }
    void order(int row, const QString &usage = {}); // a group by its head
    void withdraw(int row);
    bool isChanged() const { return !(draft_.orders == before_); }
    BoardPassList passList() const; // no items unless the choice was changed

private:
    bool isOwn(const OrderLine &line) const;
    QList<const BoardItem *> itemsOf(const OrderLine &line) const;
    QList<int> rowsUnder(int row) const;
    void showTicks();

    const Board board_;
    QList<BoardItem> items_;
    const Orders before_;
    Visit draft_;
    QMap<QString, QString> fixed_, ticked_; // usages by the item's code
};
