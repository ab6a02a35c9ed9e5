#pragma once
#include "waiting/daylist.h"

#include <array>

// Where the waiting lists of reception and chart differ.
struct WaitingRules {
    // The visits that each choice of "대기구분 선택" shows.
    std::array<const char *, 5> states;
    // The letters under which the orders in tt1, tt2, ... stand: "L->" is ordered, "L<-" done.
    const char *orders;
    // ListsOwnDepartment also holds where all departments share one settings database.
    bool alwaysOwnDepartment;
    bool callsBack; // whoever comes from an examination has a turn of his own

    static const WaitingRules reception, chart;
};

// Who waits for the doctor, and who has an appointment today.
class WaitingList : public DayList
{
    Q_OBJECT
public:
    enum Column { Name = 1, Mark, DepartmentNo, RoomNo, Kind, Time, ResidentNumber, ChartNo };

    explicit WaitingList(const WaitingRules &rules);

    int state; // choice of "대기구분 선택"

    void startFilters() override;
    QString report() const override; // appointments don't count

    // Takes a patient off the list, or his appointment off the day, when the user agrees. Answers what the
    // other workstations are to be told.
    std::optional<WaitPayMessage> takeOff(DayRow line);

protected:
    QList<DayRow> query(const Database &visits, const QString &chartNo) const override;
    QList<DayRow> further(const QString &chartNo) const override;
    bool before(const DayRow &a, const DayRow &b) const override;
    Turn turnOf(const DayRow &line) const override;
    void show(int row, const DayRow &line) override;

private:
    QString markOf(const Rows &visit) const;

    const WaitingRules &rules_;
    mutable QString tickedDay_; // on which a desk has ticked payments
};
