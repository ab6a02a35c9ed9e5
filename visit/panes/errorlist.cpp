#include "visit/panes/errorlist.h"

#include "fee/month/review.h"
#include "foundation/settings.h"
#include "foundation/telling.h"
#include "foundation/texts.h"
#include "look/choices.h"
#include "look/progress.h"
#include "look/sheetview.h"
#include "platform/clock.h"
#include "platform/prompts.h"
#include "visit/panes/visitonscreen.h"

#include <QLabel>
#include <QMenu>
#include <QScrollArea>
#include <QVBoxLayout>

ErrorList::ErrorList(VisitOnScreen &screen, const AdmissionEntry &enterAdmission)
    : screen_(screen), enterAdmission_(enterAdmission), year_(Clock::today().year()),
      month_(Clock::today().month()), head_(new QLabel), sheet_({{"챠트번호", 64},
                                                                 {"에러", 220, Sheet::Text, false, true},
                                                                 {"진료일자", 84},
                                                                 {"환자성명", 74},
                                                                 {"심사일자", 84}}),
      view_(new SheetView(&sheet_)), progress_(new Progress), reviewProgress_(new Progress)
{
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(head_);
    layout->addWidget(view_, 1);
    head_->setContentsMargins(6, 4, 6, 4);
    layout->addWidget(makeRuns());
    head_->hide();
    setFocusProxy(view_);
    view_->setEmptyText("오른쪽 클릭으로 청구 월을 고르면 에러가 나옵니다.");

    connect(view_, &SheetView::cellChosen, this, &ErrorList::choose);
    connect(view_, &SheetView::menuWanted, this, [this](int, int, const QPoint &at) {
        QMenu menu;
        fillMenu(menu);
        menu.exec(at);
    });
}

// However many names a run has skipped, the list keeps its room.
QWidget *ErrorList::makeRuns()
{
    auto *content = new QWidget;
    auto *layout = new QVBoxLayout(content);
    layout->setContentsMargins(6, 4, 6, 4);
    layout->addWidget(reviewProgress_);
    layout->addWidget(progress_);
    layout->addStretch();
    runs_ = new QScrollArea;
    runs_->setWidgetResizable(true);
    runs_->setWidget(content);
    runs_->setFixedHeight(84);
    forgetRuns();
    return runs_;
}

// The one at work, and those that have skipped something.
void ErrorList::showRuns(const Progress *atWork)
{
    for (Progress *run : {progress_, reviewProgress_})
        run->setVisible(run == atWork || (!run->isHidden() && !run->skipped().isEmpty()));
    runs_->setHidden(progress_->isHidden() && reviewProgress_->isHidden());
    runs_->ensureVisible(0, 0);
}

void ErrorList::forgetRuns()
{
    for (QWidget *widget : QWidgetList{progress_, reviewProgress_, runs_}) widget->hide();
}

QString ErrorList::firstDay() const { return QDate(year_, month_, 1).toString("yyyyMMdd"); }

// ---- the menu

void ErrorList::fillMenu(QMenu &menu)
{
    Choices departments, years, months;
    for (int k = 1; k <= Settings::count(); ++k) departments[k] = Settings::at(k).Setup(Setting::Department);
    const int thisYear = Clock::today().year();
    for (int year = thisYear - 4; year <= thisYear + 6; ++year) years[year] = QString("%1 년").arg(year);
    for (int month = 1; month <= 12; ++month) months[month] = QString("%1월").arg(month, 2, 10, QChar('0'));

    const auto again = [this] { read(); };
    if (departments.size() > 1) addChoiceMenu(menu, "진  료  과", departments, setup_, again);
    addChoiceMenu(menu, "청구 년", years, year_, again);
    addChoiceMenu(menu, "청구 월", months, month_, again);
    menu.addSeparator();
    menu.addAction("청구에어리스트 읽기", this, &ErrorList::read);
    menu.addSeparator();
    menu.addAction(isNamedForReview ? "일반심사" : "에러 자동 수정하기", this, &ErrorList::correct);
}

// ---- the list

void ErrorList::read()
{
    forgetRuns();
    emit wanted();
    list();
}

void ErrorList::list()
{
    const Class_Setup &setup = Settings::at(setup_);
    QStringList unread;
    const auto errors = loggedErrors(setup, firstDay(), unread);
    errors_ = errors.value_or(QList<LoggedError>());

    sheet_.beginFill();
    sheet_.clear();
    sheet_.setRows(int(errors_.size()));
    for (int row = 1; row <= sheet_.rows(); ++row) {
        const LoggedError &error = errors_.at(row - 1);
        const QString day = error.ymd.size() == 8 ? dashedYmd(error.ymd) : QString();
        const QStringList texts{error.chtNo, error.text, day, error.name, dashedYmd(error.foundOn)};
        for (int column = 1; column <= texts.size(); ++column) {
            sheet_.setText(row, column, texts[column - 1]);
            sheet_.setTip(row, column, (error.name + "  " + day).trimmed());
        }
    }
    sheet_.endFill();
    if (sheet_.rows()) view_->goTo(1, 1);
    view_->setEmptyText(unread.isEmpty() ? "에러가 없습니다." : "읽지 못했습니다.");
    head_->setText(QString("%1  %2  %3 건")
                       .arg(setup.Setup(Setting::Department), dashedYmd(firstDay()).left(7))
                       .arg(errors_.size()));
    head_->show();

    if (!errors) tell(reviewLogPath(setup, firstDay()) + " 화일 찾을수가 없거나 Err가 없습니다.");
    if (!unread.isEmpty()) tell(unread.join('\n'), "청구에러", Sign::Warning);
}

void ErrorList::choose(int row)
{
    const LoggedError error = errors_.value(row - 1);
    if (error.namesVisit()) emit chosen(setup_, error.chtNo, QDate::fromString(error.ymd, "yyyyMMdd"));
}

// ---- the correction

void ErrorList::correct()
{
    if (errors_.isEmpty() ? !isNamedForReview : !screen_.close()) return;
    emit wanted();
    Corrected corrected;
    {
        const AtWork atWork(setup_);
        forgetRuns();
        showRuns(progress_);
        Progress::Run run(progress_, 0);
        corrected = correctVisits(errors_, enterAdmission_, run);
    }
    showRuns();
    if (ask("일반심사를 할까요?", "일반심사")) reviewAgain(corrected.settled);
    if (corrected.lastSaved && setup_ == Settings::atWork())
        screen_.open(corrected.lastSaved->chtNo, QDate::fromString(corrected.lastSaved->ymd, "yyyyMMdd"));
    emit wanted();
    view_->setFocus(); // the stop button handed the keys to whatever follows it
}

void ErrorList::reviewAgain(const QList<LoggedError> &settled)
{
    const AtWork atWork(setup_);
    telling([&] { removeRefundNotices(Settings::current(), firstDay(), settled); }, "일반심사");
    showRuns(reviewProgress_);
    {
        Progress::Run run(reviewProgress_, 0);
        ReviewClaims(Settings::current(), firstDay(), firstDay().left(6) + "31", run);
    }
    showRuns();
    list();
}
