#include "waiting/daylistview.h"

#include "waiting/daylist.h"

#include <QKeyEvent>
#include <QScrollBar>

static const int millisecondsToLook = 500;

DayListView::DayListView(DayList &list, Mark mark) : SheetView(&list.sheet), list_(list)
{
    viewport()->setMouseTracking(true);
    connect(&list, &DayList::changing, this, [this] {
        seen_ = list_.handRests() ? underMouse() : QString();
        place_ = verticalScrollBar()->value();
        if (!row()) return;
        chtNo_ = list_.row(row()).chartNo;
        isPassed_ = false;
        row_ = row();
        column_ = column();
    });
    connect(&list, &DayList::reported, this, [this, mark] {
        keepMark(mark);
        if (!seen_.isEmpty() && underMouse() != seen_) surprise_.start();
    });
}

void DayListView::keepMark(Mark mark)
{
    if (chtNo_.isEmpty()) return;
    const int his = list_.find(chtNo_);
    int next = std::min(row_, list_.sheet.rows() - (his > 0)); // where he isn't counted
    if (his && his <= next) ++next;
    goTo((his && !isPassed_) || mark == GoesOut ? his : next, column_);
    verticalScrollBar()->setValue(place_); // whoever has paid goes to the end, and the others still wait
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
    if (!row()) list_.moveOn(); // the next one is wanted, whoever that is by now
    // Nobody pays, or gets back what he paid, out of sight.
    if (key->key() == Qt::Key_Space && !viewport()->rect().intersects(visualRect(currentIndex())))
        return scrollTo(currentIndex());
    const int before = row();
    SheetView::keyPressEvent(key);
    if (row() && row() != before) emit walkedTo(row());
}

QString DayListView::underMouse() const
{
    const QModelIndex index = indexAt(mouse_);
    return index.isValid() ? list_.row(index.row() + 1).chartNo : QString();
}

// The rows hold still for a hand that moves. Under one that has rested another patient may have come, for
// whom a press isn't meant that was decided on before.
bool DayListView::viewportEvent(QEvent *event)
{
    switch (event->type()) {
    case QEvent::Leave: mouse_ = {-1, -1}; break;
    case QEvent::Wheel:
    case QEvent::MouseButtonPress:
        isTooLate_ = event->type() != QEvent::Wheel && surprise_.isValid() &&
                     !surprise_.hasExpired(millisecondsToLook);
        [[fallthrough]];
    case QEvent::MouseMove:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick:
        mouse_ = static_cast<QSinglePointEvent *>(event)->position().toPoint();
        if (!underMouse().isEmpty()) list_.holdStill();
        if (isTooLate_) return true;
        break;
    default: break;
    }
    return SheetView::viewportEvent(event);
}

// A mouse that moves between press and release marks without a click.
void DayListView::mouseReleaseEvent(QMouseEvent *event)
{
    SheetView::mouseReleaseEvent(event);
    if (row()) emit walkedTo(row());
}
