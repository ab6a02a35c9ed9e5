#include "reception/registration/visitcalendar.h"

#include "foundation/records/holidays.h"
#include "reception/registration/visitdays.h"

VisitCalendar::VisitCalendar(QWidget *parent) : MonthCalendar(parent)
{
    connect(this, &MonthCalendar::monthShown, this, &VisitCalendar::mark);
}

void VisitCalendar::setPatient(const QString &chtNo, const QDate &day)
{
    chtNo_ = chtNo;
    const QSignalBlocker once(this);
    setDate(day);
    mark(day);
}

void VisitCalendar::mark(const QDate &month)
{
    QMap<QDate, Day> days;
    for (QDate day(month.year(), month.month(), 1); day.month() == month.month(); day = day.addDays(1))
        if (IsHoliday(day.toString("yyyyMMdd"))) days[day].holiday = true;
    if (!chtNo_.isEmpty())
        for (const auto &[day, visit] : visitDays(chtNo_, month).asKeyValueRange())
            days[day] = {visit.fill, visit.framed, days[day].holiday, visit.mark, visit.tip};
    setDays(days);
}
