#include "waiting/daylistview.h"

#include "look/fields.h"
#include "waiting/daylist.h"

#include <QKeyEvent>
#include <QScrollBar>

// Too short a time ago to have been seen before the press.
static bool isRecent(const QElapsedTimer &event) { return event.isValid() && !event.hasExpired(500); }

DayListView::DayListView(DayList &list, Mark mark) : SheetView(&list.sheet), list_(list), mark_(mark)
{
    viewport()->setMouseTracking(true);
    connect(&list, &DayList::changing, this, [this] {
        seen_ = list_.handRests() ? underMouse() : QString();
        place_ = verticalScrollBar()->value();
        if (!row()) return;
        chtNo_ = list_.row(row()).chartNo;
        hasPaid_ = list_.row(row()).paid;
        column_ = column();
        wasInView_ = isInView();
    });
    connect(&list, &DayList::reported, this, [this] {
        keepMark();
        if (!seen_.isEmpty() && underMouse() != seen_) surprise_.start();
        const bool isHis = list_.handRests() && row() && list_.row(row()).chartNo == chtNo_;
        if (isHis && list_.row(row()).paid != hasPaid_) tickedElsewhere_.start();
    });
}

void DayListView::keepMark()
{
    const int his = list_.find(chtNo_);
    const bool stays = his && (!wentByItself_ || list_.turn(his) < DayList::Last);
    if (mark_ == MovesOn && !stays) return moveOn();
    goTo(his, column_);
    verticalScrollBar()->setValue(place_); // whoever has paid goes to the end, and the others still wait
    if (!his || !wasInView_ || his > rowAt(0)) return;
    scrollToTop(); // so many went there from above him that nobody would see who waits
    scrollTo(currentIndex());
}

bool DayListView::isInView() const { return viewport()->rect().intersects(visualRect(currentIndex())); }

void DayListView::mark(const QString &chtNo)
{
    chtNo_ = chtNo;
    goTo(list_.find(chtNo), column_);
}

void DayListView::pass(const QString &chtNo)
{
    list_.pass(chtNo);
    if (row() && !wentByItself_ && list_.row(row()).chartNo != chtNo) return;
    moveOn();
}

void DayListView::moveOn()
{
    goTo(list_.firstWaiting(), column_);
    wentByItself_ = true;
}

// A list without a mark would begin with its first row, and that may be an appointment. So may be where the
// mark was left before the last visit.
void DayListView::focusInEvent(QFocusEvent *event)
{
    const Qt::FocusReason reason = event->reason();
    const bool isAimedAt = reason == Qt::MouseFocusReason || reason == Qt::ActiveWindowFocusReason ||
                           reason == Qt::PopupFocusReason;
    const bool isMarked = row() && (isAimedAt || !list_.row(row()).appointment);
    SheetView::focusInEvent(event);
    if (!isMarked && mark_ == MovesOn) moveOn();
}

void DayListView::keyPressEvent(QKeyEvent *key)
{
    if (!row()) list_.moveOn(); // the next one is wanted, whoever that is by now
    // Nobody pays, or gets back what he paid, out of sight.
    if (key->key() == Qt::Key_Space && !isInView()) return scrollTo(currentIndex());
    if (key->key() == Qt::Key_Space && isRecent(tickedElsewhere_)) return;
    const int before = row();
    SheetView::keyPressEvent(key);
    if (!row() || row() == before) return;
    if (!isEnter(key) && typedText(key).isEmpty()) wentByItself_ = false; // these open a patient
    emit walkedTo(row());
}

QString DayListView::underMouse() const
{
    const QModelIndex index = indexAt(mouse_);
    if (!index.isValid()) return {};
    const DayRow &line = list_.row(index.row() + 1);
    return line.chartNo + (line.paid ? " paid" : "");
}

// The rows hold still for a hand that moves. Under one that has rested another patient may have come, or his
// payment, for whom a press isn't meant that was decided on before.
bool DayListView::viewportEvent(QEvent *event)
{
    switch (event->type()) {
    case QEvent::Leave: mouse_ = {-1, -1}; break;
    case QEvent::Wheel:
    case QEvent::MouseButtonPress:
        isTooLate_ = event->type() != QEvent::Wheel && isRecent(surprise_);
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
    if (!underMouse().isEmpty()) wentByItself_ = false;
    if (row()) emit walkedTo(row());
}
