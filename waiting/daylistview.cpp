#include "waiting/daylistview.h"

#include "waiting/daylist.h"

#include <QKeyEvent>
#include <QScrollBar>

DayListView::DayListView(DayList &list, Mark mark) : SheetView(&list.sheet), list_(list)
{
    connect(&list, &DayList::changing, this, [this] {
        place_ = verticalScrollBar()->value();
        if (!row()) return;
        chtNo_ = list_.row(row()).chartNo;
        isPassed_ = false;
        row_ = row();
        column_ = column();
    });
    connect(&list, &DayList::reported, this, [this, mark] {
        if (chtNo_.isEmpty()) return;
        const int his = list_.find(chtNo_);
        int next = std::min(row_, list_.sheet.rows() - (his > 0)); // where he isn't counted
        if (his && his <= next) ++next;
        goTo((his && !isPassed_) || mark == GoesOut ? his : next, column_);
        verticalScrollBar()->setValue(place_); // whoever has paid goes to the end, and the others still wait
    });
}

void DayListView::mark(const QString &chtNo)
{
    chtNo_ = chtNo;
    isPassed_ = false;
    goTo(list_.find(chtNo), column_);
}

void DayListView::pass(const QString &chtNo)
{
    if (!row() || list_.row(row()).chartNo != chtNo) return;
    chtNo_ = chtNo;
    isPassed_ = true;
    row_ = row();
    column_ = column();
    goTo(0, column_); // else the mark would stay with him
}

void DayListView::keyPressEvent(QKeyEvent *key)
{
    const bool isPlain = !(key->modifiers() & ~Qt::KeypadModifier);
    if (isPlain && key->key() >= Qt::Key_0 && key->key() <= Qt::Key_9) return emit numberTyped(key->text());
    // Nobody pays, or gets back what he paid, out of sight.
    if (key->key() == Qt::Key_Space && !viewport()->rect().intersects(visualRect(currentIndex())))
        return scrollTo(currentIndex());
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
