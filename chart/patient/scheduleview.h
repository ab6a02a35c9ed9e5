#pragma once
#include "chart/patient/schedule.h"
#include "platform/sheet.h"

#include <QWidget>

class MonthCalendar;
class QLineEdit;
class SheetView;

// A doctor's memos: the month at a glance, and beside it the half hours of one day to write into. Each memo
// is stored as soon as it is typed.
class ScheduleView : public QWidget
{
    Q_OBJECT
public:
    explicit ScheduleView(QWidget *parent = nullptr);

protected:
    void showEvent(QShowEvent *event) override;

private:
    void read();
    void showDay();
    void store(int slot);

    Schedule schedule_;
    QMap<QDate, Schedule::Day> month_;
    QLineEdit *doctor_;
    MonthCalendar *calendar_;
    Sheet day_;
    SheetView *dayView_;
};
