#include "visit/departments/laborders.h"

#include "foundation/settings.h"
#include "visit/visit.h"

LabOrders::LabOrders(const Visit &visit, const QList<OrderLine> &orders, bool mayHaveRows)
    : chtNo_(visit.chtNo()), ymd_(visit.ymd)
{
    const Reading reading;
    for (const OrderLine &order : orders)
        for (const LabRecord &record : LabRecord::askedBy(order, visit)) wanted_[record.board] += record;
    for (const Board board : allBoards)
        if (mayHaveRows && !wanted_.contains(board) && !boardPath(board).isEmpty() &&
            !ownRows(Database(boardPath(board))).isEmpty())
            wanted_.insert(board, {});
}

// The patient may see the dentist on the same day, whose chart knows nothing of these orders.
QList<LabRecord> LabOrders::ownRows(const Database &database) const
{
    QList<LabRecord> rows = LabRecord::ofVisit(database, chtNo_, ymd_);
    rows.removeIf([](const LabRecord &row) {
        const int orderedBy = row.Rec_Tn(LabRecord::OrderedBy);
        return orderedBy != 0 && orderedBy != Settings::current().Dept();
    });
    return rows;
}

QStringList LabOrders::paths() const
{
    QStringList paths;
    for (const Board board : wanted_.keys()) paths += boardPath(board);
    return paths;
}

void LabOrders::store(const QList<Database> &databases) const
{
    qsizetype next = databases.size() - wanted_.size();
    for (const QList<LabRecord> &wanted : wanted_) store(databases[next++], wanted);
}

void LabOrders::store(const Database &database, const QList<LabRecord> &wanted) const
{
    for (LabRecord &row : ownRows(database)) {
        if (std::ranges::any_of(wanted, [&](const LabRecord &order) { return order.Rec_Key == row.Rec_Key; }))
            continue;
        row.Rec_Tn(LabRecord::State) = LabRecord::Withdrawn;
        if (row.Rec_Result->isEmpty())
            database.run("delete from {lab_list} where key = ?", {row.Rec_Key.value()});
        else
            row.store(database);
    }
    for (LabRecord order : wanted) {
        if (LabRecord stored; stored.load(database, {order.Rec_Key.value()}))
            order.Rec_Result = stored.Rec_Result;
        order.Rec_Tn(LabRecord::OrderedBy) = Settings::current().Dept();
        order.store(database);
    }
}
