#pragma once
#include "look/monthcalendar.h"

// The month calendar of the patient forms: his visits, and the holidays.
class VisitCalendar : public MonthCalendar
{
    Q_OBJECT
public:
    explicit VisitCalendar(QWidget *parent = nullptr);
    void setPatient(const QString &chtNo, const QDate &day); // empty: nobody's

private:
    void mark(const QDate &month);
    QString chtNo_;
};
