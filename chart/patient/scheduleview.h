#pragma once
#include "chart/patient/schedule.h"
#include "platform/sheet.h"

#include <QWidget>

class CodeCombo;
class MonthCalendar;
class QLineEdit;
class SheetView;

// A doctor's memos: the month at a glance, and beside it the half hours of one day to write into. Each memo
// is stored as soon as it is typed. Enter leads from the month to the day, Tab back.
class ScheduleView : public QWidget
{
    Q_OBJECT
public:
    explicit ScheduleView(QWidget *parent = nullptr);

protected:
    void showEvent(QShowEvent *event) override;

private:
    void makeMonths();
    void read();
    void showDay();
    bool isUnsaved(int slot) const;
    bool givesUpUnsaved();
    bool leavesDay();
    void turnToDoctor();
    void store(int slot);
    void remove(int slot);

    Schedule schedule_;
    QMap<QDate, Schedule::Day> month_;
    QDate shownDay_;
    QLineEdit *doctor_;
    CodeCombo *YYCombo, *MMCombo;
    MonthCalendar *calendar_;
    Sheet day_;
    SheetView *dayView_;
};
