#pragma once
#include "visit/orders.h"
#include "waiting/daylist.h"

// The day's visits at a department's board: those with orders, then those that are done.
class BoardList : public DayList
{
    Q_OBJECT
public:
    enum Column { Name = 1, State, Time, ChartNo };

    explicit BoardList(Board board);
    QString report() const override; // "대기 3 명, 완료 5 명"
    bool waits(int row) const;       // false also when there is no such row

protected:
    QStringList databases() const override;
    QList<DayRow> query(const Database &visits, const QString &chartNo) const override;
    bool before(const DayRow &a, const DayRow &b) const override;
    void show(int row, const DayRow &line) override;

private:
    const Board board_;
};
