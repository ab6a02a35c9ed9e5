#include "chart/patient/frmChtCalender.h"

#include "chart/patient/scheduleview.h"
#include "platform/clock.h"
#include "reception/registration/visitcalendar.h"
#include "visit/panes/visitonscreen.h"

#include <QHBoxLayout>
#include <QPushButton>

static const int calendarWidth = 260, roomForSchedule = 800;

frmChtCalender::frmChtCalender(VisitOnScreen &screen)
    : Pane("내원달력"), screen_(screen), calendar_(new VisitCalendar), schedule_(new ScheduleView)
{
    auto *content = new QWidget;
    auto *layout = new QHBoxLayout(content);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(calendar_);
    layout->addWidget(schedule_, 1);
    schedule_->hide();
    setContent(content);

    connect(addCommand("일 정", Qt::ALT | Qt::Key_I), &QPushButton::clicked, this, [this] {
        emit roomWanted();
        if (schedule_->isVisible()) schedule_->setFocus();
    });
    connect(calendar_, &MonthCalendar::chosen, this, &frmChtCalender::visitWanted);
    connect(&screen, &VisitOnScreen::opened, this, &frmChtCalender::read);
    read();
}

void frmChtCalender::read()
{
    const Visit &visit = screen_.visit;
    calendar_->setPatient(visit.chtNo(),
                          visit.isOpen() ? QDate::fromString(visit.ymd, "yyyyMMdd") : Clock::today());
}

void frmChtCalender::resizeEvent(QResizeEvent *event)
{
    const bool isWide = width() >= roomForSchedule;
    calendar_->setMaximumWidth(isWide ? calendarWidth : QWIDGETSIZE_MAX);
    if (!isWide && isActive()) calendar_->setFocus(); // else the keys fall to some other pane
    schedule_->setVisible(isWide);
    Pane::resizeEvent(event);
}
