#include "chart/patient/scheduleview.h"

#include "foundation/holidays.h"
#include "foundation/settings.h"
#include "look/monthcalendar.h"
#include "look/sheetview.h"
#include "platform/database.h"
#include "platform/prompts.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>

static const int firstSlotInView = 9; // 04시 00분

ScheduleView::ScheduleView(QWidget *parent)
    : QWidget(parent), doctor_(new QLineEdit(Setup(11))), calendar_(new MonthCalendar),
      day_({{"시간", 86}, {"일정", 160, Sheet::Text, true, true}}), dayView_(new SheetView(&day_))
{
    for (int slot = 1; slot <= Schedule::halfHours; ++slot) {
        day_.setRows(slot);
        day_.setText(slot, 1, Schedule::label(slot));
    }
    auto *whose = new QHBoxLayout;
    auto *label = new QLabel("의사");
    label->setProperty("role", "quiet");
    whose->setSpacing(12);
    whose->addWidget(label);
    whose->addWidget(doctor_);
    whose->addStretch();
    doctor_->setFixedWidth(120);
    calendar_->setWithLines(true);
    calendar_->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    dayView_->setFixedWidth(300);

    auto *left = new QVBoxLayout;
    left->setContentsMargins(12, 4, 12, 4);
    left->addLayout(whose);
    left->addWidget(calendar_, 1);
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addLayout(left, 1);
    layout->addWidget(dayView_);

    connect(doctor_, &QLineEdit::editingFinished, this, [this] {
        if (doctor_->text().trimmed() != schedule_.doctor) read();
    });
    connect(calendar_, &MonthCalendar::monthShown, this, &ScheduleView::read);
    connect(calendar_, &MonthCalendar::dateShown, this, &ScheduleView::showDay);
    connect(calendar_, &MonthCalendar::chosen, dayView_, [this] { dayView_->setFocus(); });
    connect(&day_, &Sheet::edited, this, &ScheduleView::store);
}

void ScheduleView::showEvent(QShowEvent *event)
{
    QWidget::showEvent(event);
    read();
    dayView_->goTo(firstSlotInView, 2);
    dayView_->scrollTo(dayView_->currentIndex(), QAbstractItemView::PositionAtTop);
}

void ScheduleView::read()
{
    schedule_.doctor = doctor_->text().trimmed();
    try {
        month_ = schedule_.month(calendar_->date());
    } catch (const DbError &error) {
        month_.clear();
        tell(error.text, {}, Sign::Warning);
    }
    QMap<QDate, MonthCalendar::Day> days;
    for (int d = 1; d <= calendar_->date().daysInMonth(); ++d) {
        const QDate day(calendar_->date().year(), calendar_->date().month(), d);
        const QStringList lines = memoLines(month_.value(day));
        days[day].holiday = IsHoliday(day.toString("yyyyMMdd"));
        days[day].lines = lines;
        days[day].tip = lines.join('\n');
    }
    calendar_->setDays(days);
    showDay();
}

void ScheduleView::showDay()
{
    const Schedule::Day memos = month_.value(calendar_->date());
    for (int slot = 1; slot <= Schedule::halfHours; ++slot) {
        day_.setText(slot, 2, memos.value(slot));
        day_.setTone(slot, 2, Tone::Plain);
    }
}

void ScheduleView::store(int slot)
{
    if (schedule_.doctor.isEmpty()) return tell("의사 이름을 넣으세요.");
    try {
        schedule_.store(calendar_->date(), slot, day_.text(slot, 2));
        read();
    } catch (const DbError &error) {
        tell(error.text + "\n\n일정을 저장하지 못하였습니다.", "저장에러", Sign::Warning);
        day_.setTone(slot, 2, Tone::Warning); // red: only on screen
    }
}
