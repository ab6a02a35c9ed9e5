#include "visit/panes/pastvisitlist.h"

#include "foundation/codes.h"
#include "foundation/dialogs/frmPicShow.h"
#include "foundation/records/usage.h"
#include "foundation/settings.h"
#include "foundation/telling.h"
#include "foundation/texts.h"
#include "look/choices.h"
#include "look/pane.h"
#include "look/sheetview.h"
#include "platform/clock.h"
#include "platform/pictures.h"
#include "platform/prompts.h"
#include "visit/panes/visitonscreen.h"
#include "visit/panes/yearbar.h"

#include <QApplication>
#include <QLabel>
#include <QMenu>
#include <QMetaMethod>
#include <QPushButton>
#include <QVBoxLayout>

namespace
{
enum MenuPlace { Period, OrderKinds, Departments, Contents };
enum Column { Code = 1, Name, Dose, Days, Usage, NotClaimed };
} // namespace

// Those with data of their own. A clinic may want them apart.
static QMap<int, QString> departments()
{
    const QStringList texts = Department::texts("00. 조건없음");
    QMap<int, QString> choices;
    if (!isOn(Setting::PastVisitsOwnDepartment)) choices[0] = texts.first();
    for (int k = 1; k <= Settings::count(); ++k)
        if (const Department department = Settings::at(k).Dept())
            choices[k] = texts.value(department.place());
    return choices;
}

PastVisitList::PastVisitList(Pictures pictures)
    : pictures_(pictures), years_(new YearBar(this)), note_(new QLabel),
      sheet_({{"Code", 68},
              {"증상,증세,처치명", 150, Sheet::Text, false, true},
              {"Dos", 38, Sheet::Number},
              {"Day", 38, Sheet::Number},
              {"용법", 54},
              {"C", 22}}),
      view_(new SheetView(&sheet_))
{
    filter_.period = std::clamp(optionNumber(Setting::PastVisitsPeriod), 0, int(PastFilter::OneMonth));
    filter_.withPictures = filter_.withArchives =
        pictures == WithPictures && isOn(Setting::PastVisitsWithPictures);
    menus_ = {{"색인 기간", numbered(PastFilter::periods()), &filter_.period},
              {"처방 종류", numbered(PastFilter::orderKinds()), &filter_.orders},
              {"진  료  과", departments(), &filter_.setup},
              {"색인 종류", numbered(PastFilter::contents()), &filter_.content}};

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(years_);
    layout->addWidget(note_);
    layout->addWidget(view_, 1);
    note_->setContentsMargins(6, 2, 6, 2);
    note_->setWordWrap(true);
    note_->hide();
    setFocusProxy(view_);

    connect(years_, &YearBar::monthChosen, this, [this](const QString &month) {
        filter_.month = month;
        read();
    });
    connect(view_, &SheetView::cellClicked, this, [this](int row) { choose(row, false); });
    connect(view_, &SheetView::cellChosen, this, [this](int row) { choose(row, false); });
    connect(view_, &SheetView::menuWanted, this, [this](int row, int, const QPoint &at) {
        const bool isTakenOver = isSignalConnected(QMetaMethod::fromSignal(&PastVisitList::chosen));
        if (isTakenOver && row >= 1 && lines_[row - 1].kind == PastLine::Visit) return choose(row, true);
        QMenu *menu = newMenu();
        fillMenu(*menu);
        menu->popup(at);
    });
}

void PastVisitList::markProtectionOf(VisitOnScreen &screen)
{
    const auto show = [this, &visit = screen.visit] {
        years_->setProtected(visit.isOpen() ? std::optional(visit.isProtected) : std::nullopt);
    };
    connect(&screen, &VisitOnScreen::opened, this, show);
    connect(&screen, &VisitOnScreen::ordersChanged, this, show);
    connect(years_, &YearBar::protectionWanted, &screen,
            [&screen](bool on) { screen.change([on](Visit &visit) { visit.isProtected = on; }); });
}

// ---- menus

QString PastVisitList::Menu::caption() const { return QString("%1 [%2]").arg(title, choices.value(*chosen)); }

// Nothing waits for it: the window may be closed while it is open.
QMenu *PastVisitList::newMenu()
{
    auto *menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    return menu;
}

void PastVisitList::fill(QMenu &menu, const Menu &filter)
{
    addChoices(menu, filter.choices, *filter.chosen, [this, chosen = filter.chosen](int value) {
        *chosen = value;
        readFromMenu();
    });
}

void PastVisitList::addMenus(Pane *pane)
{
    for (int i : {Period, OrderKinds}) {
        QPushButton *button = menus_[i].button = pane->addCommand(menus_[i].caption());
        connect(button, &QPushButton::clicked, this, [this, i, button] {
            QMenu *menu = newMenu();
            fill(*menu, menus_[i]);
            menu->popup(button->mapToGlobal(QPoint(0, button->height())));
        });
    }
}

void PastVisitList::fillMenu(QMenu &menu)
{
    for (int i : {Period, OrderKinds, Departments, Contents}) {
        QMenu &choices = *menu.addMenu(menus_[i].caption());
        fill(choices, menus_[i]);
        if (i == Contents) choices.actions().at(PastFilter::Pictures)->setEnabled(pictures_ == WithPictures);
    }
    menu.addSeparator();
    const auto addSwitch = [this, &menu](const QString &text, bool *on) { // counts from the next reading
        QAction *action = menu.addAction(text, this, [on] { *on = !*on; });
        action->setCheckable(true);
        action->setChecked(*on);
        action->setEnabled(pictures_ == WithPictures);
    };
    addSwitch("작은그림 항상 불러오기", &filter_.withPictures);
    addSwitch("P A C S  항상 불러오기", &filter_.withArchives);
    menu.addSeparator();
    menu.addAction("다시 읽어오기", this, &PastVisitList::readFromMenu);
    if (furtherMenu) furtherMenu(menu);
}

// ---- reading

void PastVisitList::open(const QString &chtNo, const QString &ymd)
{
    chtNo_ = chtNo;
    ymd_ = ymd;
    const int atWork = isOn(Setting::PastVisitsOwnDepartment) ? Settings::atWork() : 0;
    if (atWork != ownSetup_) filter_.setup = ownSetup_ = atWork;
    filter_.month.clear();
    readMonths();
    read();
}

void PastVisitList::readFromMenu()
{
    filter_.month.clear();
    readMonths();
    filter_.isProtected = !menusShowAll && isProtected();
    list();
}

void PastVisitList::read()
{
    filter_.isProtected = isProtected();
    list();
}

// Also those after the day: an old visit may be on screen.
void PastVisitList::readMonths()
{
    QStringList months;
    telling([&] {
        if (!chtNo_.isEmpty()) months = visitedMonths(chtNo_, ymd_.left(4) + "1231", filter_.setup);
    });
    years_->setMonths((ymd_.isEmpty() ? Clock::ymd() : ymd_).left(4).toInt(), months);
    view_->setEmptyText(chtNo_.isEmpty()   ? ""
                        : months.isEmpty() ? "내원기록이 없습니다."
                                           : "색인 조건에 맞는 기록이 없습니다.");
}

void PastVisitList::list()
{
    lines_.clear();
    QStringList unread;
    try {
        if (!chtNo_.isEmpty()) lines_ = pastVisits(chtNo_, ymd_, filter_, &unread);
    } catch (const DbError &) {
        // The user heard of it when the months were read.
    }
    years_->setChosen(filter_.month);
    showNote(unread);
    for (const Menu &filter : std::as_const(menus_))
        if (filter.button) filter.button->setText(filter.caption());

    const auto amount = [](float value) { return value > 0 ? QString::number(value) : QString(); };
    sheet_.beginFill();
    sheet_.clear();
    sheet_.setRows(int(lines_.size()));
    for (int row = 1; row <= sheet_.rows(); ++row) {
        const PastLine &line = lines_[row - 1];
        sheet_.setText(row, Code, line.code);
        sheet_.setText(row, Name, line.name);
        sheet_.setText(row, Dose, amount(line.dose));
        sheet_.setText(row, Days, amount(line.days));
        sheet_.setText(row, Usage, line.usage);
        sheet_.setText(row, NotClaimed, line.notClaimed ? "V" : "");
        sheet_.setTip(row, Usage, ExpandOrderModifier(line.usage, line.itemClass, 0));
        sheet_.setTone(row, line.tone());
        if (line.kind == PastLine::Visit) sheet_.setFill(row, Fill::Head);
        if (line.kind == PastLine::Picture) listPicture(row, line);
    }
    sheet_.endFill();
    view_->scrollToTop();
}

// With its date: it may be from a day without a visit, or listed without the visits.
void PastVisitList::listPicture(int row, const PastLine &picture)
{
    sheet_.join(row, Dose, Usage - Dose + 1);
    sheet_.setKind(row, Dose, Sheet::Text);
    sheet_.setText(row, Dose, dashedYmd(picture.ymd));
    sheet_.setTip(row, Name, picture.name);
    if (isOn(Setting::PicturesAsCaptions) || isOn(Setting::LowPictureRows)) return;
    sheet_.setKind(row, Name, Sheet::Picture);
    sheet_.setText(row, Name, picture.path);
}

// What the list leaves out must be in view: a choice that has no button, a month that couldn't be read.
void PastVisitList::showNote(const QStringList &unread)
{
    QStringList notes;
    if (filter_.setup != ownSetup_) notes += menus_[Departments].caption();
    if (filter_.content != PastFilter::All) notes += menus_[Contents].caption();
    if (!unread.isEmpty()) notes += unread.mid(0, 6).join(", ") + ": 읽지 못했습니다.";
    note_->setText(notes.join("   "));
    note_->setVisible(!notes.isEmpty());
}

// A click takes a line over, and who is used to double clicks doesn't get it twice.
void PastVisitList::choose(int row, bool asOneRow)
{
    const bool again = row == clickedRow_ && !lastClick_.hasExpired(QApplication::doubleClickInterval());
    if (row < 1 || row > lines_.size() || (again && !asOneRow)) return;
    clickedRow_ = asOneRow ? 0 : row;
    lastClick_.start();
    const PastLine &line = lines_.at(row - 1);
    if (line.kind == PastLine::Picture) return showPicture(line);
    emit chosen(line, asOneRow);
}

void PastVisitList::showPicture(const PastLine &picture)
{
    if (picture.isArchived && !isOn(Setting::PicturesAsCaptions)) return;
    const QImage image = readPicture(picture.path);
    if (image.isNull()) return tell("화상을 읽을 수 없습니다.\n" + picture.path, picture.name, Sign::Warning);
    frmPicShow({image}, this, {picture.name}).exec();
}
