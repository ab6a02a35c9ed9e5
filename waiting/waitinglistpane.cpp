#include "waiting/waitinglistpane.h"

#include "foundation/codes.h"
#include "foundation/messages/waitmessage.h"

#include <QMenu>
#include <QPushButton>

static QString stateTitle(int state)
{
    return QString("대기구분 선택(%1)").arg(ListState::filters().value(state));
}

WaitingListPane::WaitingListPane(WaitingList &list, Head head)
    : DayListPane("대기자", list, "기다리는 환자가 없습니다."), list_(list)
{
    if (head == Narrow) return;
    QPushButton *state = addCommand(stateTitle(list.state));
    connect(state, &QPushButton::clicked, this, [this, state] {
        QMenu menu;
        addStates(menu);
        menu.actions().first()->menu()->exec(state->mapToGlobal(QPoint(0, state->height())));
    });
    connect(&list, &DayList::reported, state, [this, state] { state->setText(stateTitle(list_.state)); });
}

void WaitingListPane::addStates(QMenu &menu)
{
    QMap<int, QString> states;
    for (const QString &text : ListState::filters()) states[int(states.size())] = text;
    addFilter(menu, "대기구분 선택", states, list_.state, [this](int state) { list_.state = state; });
}

void WaitingListPane::fillMenu(QMenu &menu, int row)
{
    addDepartments(menu, "진료과   선택");
    addRooms(menu, "진료실   선택");
    addStates(menu);
    menu.addSeparator();
    menu.addAction("대기자 다시 읽어오기", this, &DayListPane::read);
    menu.addSeparator();
    const DayRow line = row ? list_.row(row) : DayRow(); // the list may move while the menu is open
    menu.addAction(row ? QString("'%1'을(를) 대기자에서 삭제").arg(line.name) : "대기자 삭제", this,
                   [this, line] {
                       if (const auto message = list_.takeOff(line)) emit changed(*message);
                   })
        ->setEnabled(row > 0);
}
