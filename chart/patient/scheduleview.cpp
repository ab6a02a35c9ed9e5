#include "chart/patient/scheduleview.h"

#include "foundation/records/holidays.h"
#include "foundation/settings.h"
#include "foundation/typedtext.h"
#include "look/fields.h"
#include "look/monthcalendar.h"
#include "look/sheetview.h"
#include "platform/database.h"
#include "platform/prompts.h"

#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>

static const int firstSlotInView = 9; // 04시 00분
static const int yearsAround = 10;

ScheduleView::ScheduleView(QWidget *parent)
    : QWidget(parent), doctor_(new QLineEdit(Setup(Setting::DoctorName))), YYCombo(new CodeCombo),
      MMCombo(new CodeCombo), calendar_(new MonthCalendar),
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
    whose->addWidget(YYCombo);
    whose->addWidget(MMCombo);
    whose->addStretch();
    doctor_->setFixedWidth(120);
    calendar_->setWithLines(true);
    calendar_->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    dayView_->setFixedWidth(300);
    dayView_->setContinued(2); // a stray key adds to a memo and doesn't replace it
    setFocusProxy(calendar_);
    makeMonths();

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
        if (doctor_->text().trimmed() != schedule_.doctor) turnToDoctor();
    });
    connect(calendar_, &MonthCalendar::monthShown, this, [this] {
        if (leavesDay()) read();
    });
    connect(calendar_, &MonthCalendar::dateShown, this, [this] {
        if (leavesDay()) showDay();
    });
    connect(calendar_, &MonthCalendar::chosen, dayView_, [this] { dayView_->setFocus(); });
    connect(&day_, &Sheet::edited, this, &ScheduleView::store);
    connect(dayView_, &SheetView::keyPressed, this, [this](int slot, int, QKeyEvent *key) {
        if (key->key() == Qt::Key_Tab || key->key() == Qt::Key_Backtab) {
            key->accept();
            dayView_->finishEditing();
            calendar_->setFocus();
        } else if (key->key() == Qt::Key_Delete && !dayView_->isEditing()) {
            key->accept();
            remove(slot);
        }
    });
}

void ScheduleView::makeMonths()
{
    const int now = calendar_->date().year();
    for (int year = now - yearsAround; year <= now + yearsAround; ++year)
        YYCombo->addItem(QString("%1 년").arg(year), year);
    for (int month = 1; month <= 12; ++month) MMCombo->addItem(QDate(now, month, 1).toString("MM 월"));
    connect(YYCombo, &QComboBox::activated, this, [this] {
        const QDate shown = calendar_->date();
        calendar_->setDate(shown.addYears(YYCombo->currentData().toInt() - shown.year()));
    });
    connect(MMCombo, &QComboBox::activated, this, [this](int place) {
        const QDate shown = calendar_->date();
        calendar_->setDate(shown.addMonths(place + 1 - shown.month()));
    });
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
    YYCombo->setCurrentIndex(YYCombo->findData(calendar_->date().year()));
    MMCombo->setCurrentIndex(calendar_->date().month() - 1);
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
    shownDay_ = calendar_->date();
    const Schedule::Day memos = month_.value(shownDay_);
    for (int slot = 1; slot <= Schedule::halfHours; ++slot)
        if (!isUnsaved(slot)) day_.setText(slot, 2, memos.value(slot));
}

// ---- memos that couldn't be stored: they stay in red until they are, or until the user gives them up

bool ScheduleView::isUnsaved(int slot) const { return day_.tone(slot, 2) == Tone::Warning; }

bool ScheduleView::givesUpUnsaved()
{
    QStringList memos;
    for (int slot = 1; slot <= Schedule::halfHours; ++slot)
        if (isUnsaved(slot)) memos += Schedule::label(slot) + "  " + day_.text(slot, 2);
    if (memos.isEmpty()) return true;
    if (!ask(memos.join('\n') + "\n\n저장하지 못한 일정입니다. 지우고 넘어갈까요?", "일정")) return false;
    for (int slot = 1; slot <= Schedule::halfHours; ++slot) day_.setTone(slot, 2, Tone::Plain);
    return true;
}

bool ScheduleView::leavesDay()
{
    if (calendar_->date() == shownDay_ || givesUpUnsaved()) return true;
    calendar_->setDate(shownDay_);
    return false;
}

// Memos that only lacked a name are his.
void ScheduleView::turnToDoctor()
{
    const bool wasNamed = !schedule_.doctor.isEmpty();
    if (wasNamed && !givesUpUnsaved()) return doctor_->setText(schedule_.doctor);
    schedule_.doctor = doctor_->text().trimmed();
    for (int slot = 1; slot <= Schedule::halfHours; ++slot) {
        if (!isUnsaved(slot)) continue;
        month_.clear(); // nobody has seen what stands in his schedule, so it isn't replaced unasked
        store(slot);
    }
    read();
}

void ScheduleView::store(int slot)
{
    const QDate day = calendar_->date();
    const QString typed = day_.text(slot, 2).trimmed();
    const bool isStored = typed == month_.value(day).value(slot);
    day_.setTone(slot, 2, isStored ? Tone::Plain : Tone::Warning); // red while it is only on screen
    if (isStored) return;
    if (schedule_.doctor.isEmpty()) return tell("의사 이름을 넣으세요.");
    try {
        storeOver(month_[day][slot], typed,
                  [&](const QString &shown) { return schedule_.store(day, slot, shown, typed); });
        day_.setTone(slot, 2, Tone::Plain);
        read();
    } catch (const DbError &error) {
        tell(error.text + "\n\n일정을 저장하지 못하였습니다.", "저장에러", Sign::Warning);
    }
}

void ScheduleView::remove(int slot)
{
    const QString memo = day_.text(slot, 2);
    if (memo.isEmpty() || !ask(memo + "\n\n이 일정을 삭제합니다.", "삭제")) return;
    day_.setText(slot, 2, {});
    store(slot);
}
