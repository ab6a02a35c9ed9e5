#include "waiting/daylistpane.h"

#include "foundation/codes.h"
#include "foundation/settings.h"
#include "look/choices.h"
#include "platform/prompts.h"

#include <QMenu>
#include <QTabBar>
#include <QVBoxLayout>

DayListPane::DayListPane(const QString &name, DayList &list, const QString &emptyText, DayListView::Mark mark)
    : Pane(name), allDepartments_(Department::texts().first()), list_(list),
      view_(new DayListView(list, mark)), tabs_(new QTabBar)
{
    view_->setEmptyText(emptyText);
    for (const QString &text : DayList::tabTexts()) tabs_->addTab(text);
    tabs_->setVisible(DayList::hasTabs());

    auto *content = new QWidget;
    auto *layout = new QVBoxLayout(content);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(tabs_);
    layout->addWidget(view_, 1);
    content->setFocusProxy(view_); // not the tabs
    setContent(content);

    list.startFilters();
    connect(&list, &DayList::reported, this, [this] { setReport(list_.report()); });
    connect(tabs_, &QTabBar::currentChanged, this, [this](int tab) {
        list_.tab = tab + 1;
        read();
        view_->setFocus();
    });
    connect(view_, &SheetView::cellChosen, this, &DayListPane::choose);
    connect(view_, &SheetView::menuWanted, this, [this](int row, int, const QPoint &at) {
        QMenu menu;
        fillMenu(menu, row);
        menu.exec(at);
        emit keysFree();
    });
}

void DayListPane::setDay(const QDate &day)
{
    list_.day = day.toString("yyyyMMdd");
    read();
}

void DayListPane::read()
{
    const QStringList failures = list_.read();
    if (!failures.isEmpty()) tell(failures.join('\n'), name(), Sign::Warning);
}

void DayListPane::choose(int row)
{
    if (row < 1 || row > list_.sheet.rows()) return;
    const QString chtNo = list_.row(row).chartNo; // opening the patient may read the list again
    emit patientChosen(chtNo, departmentOf(row));
}

Department DayListPane::departmentOf(int row) const
{
    return DayList::hasTabs() ? Settings::at(list_.tab).Dept() : list_.row(row).department;
}

void DayListPane::turnTo(int setup)
{
    list_.tab = setup;
    if (DayList::hasTabs()) {
        const QSignalBlocker keysStay(tabs_);
        tabs_->setCurrentIndex(setup - 1);
    } else if (list_.department) {
        list_.department = Settings::at(setup).Dept();
    }
    read();
}

// ---- filters

void DayListPane::addFilter(QMenu &menu, const QString &title, const QMap<int, QString> &choices, int chosen,
                            const std::function<void(int)> &choose)
{
    QMenu *filter = menu.addMenu(QString("%1(%2)").arg(title, choices.value(chosen)));
    addChoices(*filter, choices, chosen, [this, choose](int value) {
        choose(value);
        read();
    });
}

void DayListPane::addDepartments(QMenu &menu, const QString &title)
{
    if (DayList::hasTabs()) return;
    QMap<int, QString> choices;
    for (const Department each : DayList::departments())
        choices[each.place()] = Department::texts().value(each.place());
    choices[0] = allDepartments_;
    addFilter(menu, title, choices, list_.department.place(),
              [this](int place) { list_.department = Department(place); });
}

void DayListPane::addRooms(QMenu &menu, const QString &title)
{
    QMap<int, QString> choices{{0, "00. 구분없음."}};
    for (int room = 1; room <= 10; ++room)
        choices[room] = QString("%1. 제%2진료실").arg(room, 2, 10, QChar('0')).arg(room, 2);
    addFilter(menu, title, choices, list_.room, [this](int room) { list_.room = room; });
}
