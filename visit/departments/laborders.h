#pragma once
#include "visit/departments/labrecord.h"

// The rows of a visit in the departments' databases, brought up to date inside the transaction that saves or
// deletes it. A result is never touched: an order that is gone loses its row, or with a result stays as
// withdrawn. Throws DbError.
//
//     const LabOrders orders(visit, expanded.boards, visit.isStored);
//     const QList<Database> databases = Database::together(paths + orders.paths());
//     Transaction step(databases[0]);
//     orders.store(databases);
class LabOrders
{
public:
    LabOrders() = default; // leaves all as it is
    LabOrders(const Visit &visit, const QList<OrderLine> &orders, bool mayHaveRows);

    // Only of the departments that it concerns: one that is away doesn't stop everybody's visits.
    QStringList paths() const;
    void store(const QList<Database> &databases) const; // those of paths() are the last

private:
    void store(const Database &database, const QList<LabRecord> &wanted) const;
    QList<LabRecord> ownRows(const Database &database) const;

    QString chtNo_, ymd_;
    QMap<Board, QList<LabRecord>> wanted_;
};
