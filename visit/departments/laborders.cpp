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

static QList<Department> departmentsOf(const LabRecord &row)
{
    QList<Department> departments;
    for (int column = LabRecord::OrderedBy; column <= LabRecord::LastOrderedBy; ++column)
        if (row.Rec_Tn(column) != 0) departments += Department(row.Rec_Tn(column));
    return departments;
}

static void setDepartments(LabRecord &row, const QList<Department> &departments)
{
    for (int column = LabRecord::OrderedBy; column <= LabRecord::LastOrderedBy; ++column)
        row.Rec_Tn(column) = departments.value(column - LabRecord::OrderedBy).code();
}

static QList<Department> othersThan(Department department, QList<Department> departments)
{
    departments.removeAll(department);
    return departments;
}

// The patient may see the dentist on the same day, whose chart knows nothing of these orders.
QList<LabRecord> LabOrders::ownRows(const Database &database) const
{
    QList<LabRecord> rows = LabRecord::ofVisit(database, chtNo_, ymd_);
    rows.removeIf([](const LabRecord &row) {
        const QList<Department> departments = departmentsOf(row);
        return !departments.isEmpty() && !departments.contains(Settings::current().Dept());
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
    const Department own = Settings::current().Dept();
    for (LabRecord &row : ownRows(database)) {
        if (std::ranges::any_of(wanted, [&](const LabRecord &order) { return order.Rec_Key == row.Rec_Key; }))
            continue;
        const QList<Department> others = othersThan(own, departmentsOf(row));
        if (!others.isEmpty()) {
            setDepartments(row, others);
        } else if (!row.Rec_Result->isEmpty()) {
            row.Rec_Tn(LabRecord::State) = LabRecord::Withdrawn;
        } else {
            database.run("delete from {lab_list} where key = ?", {row.Rec_Key.value()});
            continue;
        }
        row.store(database);
    }
    for (LabRecord order : wanted) {
        LabRecord stored;
        if (stored.load(database, {order.Rec_Key.value()})) order.Rec_Result = stored.Rec_Result;
        const bool isOrdered = stored.Rec_Tn(LabRecord::State) == LabRecord::Ordered;
        setDepartments(order, othersThan(own, isOrdered ? departmentsOf(stored) : QList<Department>())
                                  << own);
        order.store(database);
    }
}
