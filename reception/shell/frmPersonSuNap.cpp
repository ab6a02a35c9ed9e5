#include "reception/shell/frmPersonSuNap.h"

#include "foundation/messages/waitmessage.h"
#include "look/fields.h"
#include "look/sheetview.h"

#include <QKeyEvent>
#include <QMenu>

frmPersonSuNap::frmPersonSuNap(PaymentList &list)
    : DayListPane("수납확인", list, "수납할 환자가 없습니다.", DayListView::GoesOut), list_(list)
{
    view()->setRowHeads(true);
    connect(&list.sheet, &Sheet::edited, this, [this](int row) { // by mouse
        store(row);
        emit keysFree();
    });
    connect(view(), &SheetView::keyPressed, this, [this](int row, int, QKeyEvent *key) { useKey(row, key); });
}

void frmPersonSuNap::store(int row)
{
    if (const auto message = list_.storeTick(row)) emit changed(*message);
}

// The whole row answers: space ticks it, Enter opens the patient.
void frmPersonSuNap::useKey(int row, QKeyEvent *key)
{
    if (row < 1 || (key->key() != Qt::Key_Space && !isEnter(key))) return;
    key->accept();
    if (isEnter(key)) return emit view()->cellChosen(row, PaymentList::Name);
    if (isHeld(key)) return; // a held key would take the payment back
    list_.holdStill();
    list_.sheet.setChecked(row, PaymentList::Paid, !list_.sheet.checked(row, PaymentList::Paid));
    store(row);
}

void frmPersonSuNap::fillMenu(QMenu &menu, int)
{
    addDepartments(menu, "진료과   선택");
    addRooms(menu, "진료실   선택");
    menu.addSeparator();
    menu.addAction("다시 읽어오기", this, &DayListPane::read);
}
