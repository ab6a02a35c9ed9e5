#include "waiting/daylistview.h"

#include "waiting/daylist.h"

#include <QKeyEvent>

DayListView::DayListView(DayList &list, Mark mark) : SheetView(&list.sheet), list_(list)
{
    connect(&list, &DayList::changing, this, [this] {
        if (!row()) return;
        chtNo_ = list_.row(row()).chartNo;
        row_ = row();
        column_ = column();
    });
    connect(&list, &DayList::reported, this, [this, mark] {
        if (chtNo_.isEmpty()) return;
        const int now = list_.find(chtNo_);
        goTo(now || mark == GoesOut ? now : std::min(row_, list_.sheet.rows()), column_);
    });
}

void DayListView::mark(const QString &chtNo)
{
    chtNo_ = chtNo;
    goTo(list_.find(chtNo), column_);
}

void DayListView::keyPressEvent(QKeyEvent *key)
{
    const bool isPlain = !(key->modifiers() & ~Qt::KeypadModifier);
    if (isPlain && key->key() >= Qt::Key_0 && key->key() <= Qt::Key_9) return emit numberTyped(key->text());
    const int before = row();
    SheetView::keyPressEvent(key);
    if (row() && row() != before) emit walkedTo(row());
}

// A mouse that moves between press and release marks without a click.
void DayListView::mouseReleaseEvent(QMouseEvent *event)
{
    SheetView::mouseReleaseEvent(event);
    if (row()) emit walkedTo(row());
}
