#pragma once
#include "waiting/daylist.h"

class Class_List;

// The payment desk's list: visits that the doctor has finished. The receptionist ticks whoever has paid.
class PaymentList : public DayList
{
    Q_OBJECT
public:
    enum Column { Name = 1, DepartmentNo, RoomNo, Paid, Amount, Outstanding, ChartNo, ResidentNumber };

    PaymentList();

    QString report() const override;

    // Stores the tick of a row, as it now stands in the sheet, with the visit. Answers what the other
    // workstations are to be told; when it could not be stored, or amount or tick are no longer those shown,
    // the list shows what is.
    std::optional<WaitPayMessage> storeTick(int row);

protected:
    QList<DayRow> query(const Database &visits, const QString &chartNo) const override;
    bool before(const DayRow &a, const DayRow &b) const override;
    void show(int row, const DayRow &line) override;

private:
    QString ticked_; // the last one here, who keeps his place: down the column by keys, the next one is below
};

// Whether the list holds this visit, so that a tick can follow.
bool isAtPaymentDesk(const Class_List &visit);

// Whether payments are ticked there: a clinic may take its money without.
bool hasTicks(const Database &visits, const QString &ymd);

// The bills of a day that no desk has ticked, of all departments. Who lies in the ward pays by its bill.
QList<Class_List> openBills(const QString &ymd);

// Those of a patient on earlier days, this year and last: only of days on which a desk has ticked somebody.
QList<Class_List> forgottenBills(const QString &chtNo);

// For the other desks, after the tick or the amount of a visit was stored.
WaitPayMessage deskMessage(const Class_List &visit);
