#pragma once
#include "waiting/daylist.h"

// The visits of a day, to pick the patient from whom pictures are saved for.
class CaptureList : public DayList
{
    Q_OBJECT
public:
    enum Column { Name = 1, DepartmentNo, RoomNo, ExamKindNo, Time, ResidentNumber, ChartNo };

    CaptureList();

    int state = 0; // ListState; 0 all
    QString report() const override;

protected:
    QStringList databases() const override;
    QList<DayRow> query(const Database &visits, const QString &chartNo) const override;
    bool before(const DayRow &a, const DayRow &b) const override;
    void show(int row, const DayRow &line) override;
};
