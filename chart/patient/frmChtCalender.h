#pragma once
#include "look/pane.h"

class ScheduleView;
class VisitCalendar;
class VisitOnScreen;

// The patient's visits by month; a double click or Enter opens that day. Where the pane is wide the doctor's
// own schedule stands beside them.
class frmChtCalender : public Pane
{
    Q_OBJECT
public:
    explicit frmChtCalender(VisitOnScreen &screen);

    void read(); // the month of the visit on screen

signals:
    void visitWanted(const QDate &day);
    void roomWanted(); // for the schedule, and back

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    VisitOnScreen &screen_;
    VisitCalendar *calendar_;
    ScheduleView *schedule_;
};
