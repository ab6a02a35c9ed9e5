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
        if (!isRecent(changed_)) seen_ = patientsInView(); // one visit may bring several messages
        place_ = verticalScrollBar()->value();
        if (!row()) return;
        chtNo_ = list_.row(row()).chartNo;
        hasPaid_ = list_.row(row()).paid;
        column_ = column();
        wasInView_ = isInView();
    });
    connect(&list, &DayList::reported, this, [this] {
        keepMark();
        if (!list_.handRests()) return;
        if (patientsInView() != seen_) changed_.start();
        const bool isHis = row() && list_.row(row()).chartNo == chtNo_;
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
    const QStringList now = patientsInView();
    for (int y = 0; y < seen_.size(); ++y) // a press where he stood is meant for whoever stands there now
        if (seen_[y].section(' ', 0, 0) == chtNo) seen_[y] = now.value(y);
    if (row() && !wentByItself_ && list_.row(row()).chartNo != chtNo) return;
    chtNo_.clear(); // where nobody else waits, the mark is for who comes next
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
    const bool isTick = key->key() == Qt::Key_Space;
    if (isTick && !isInView()) return scrollTo(currentIndex());
    if (isTick && (isTooLate_ || isRecent(tickedElsewhere_))) return;
    isTooLate_ = false;
    const int before = row();
    SheetView::keyPressEvent(key);
    if (!row() || row() == before) return;
    if (!isEnter(key) && typedText(key).isEmpty()) wentByItself_ = false; // these open a patient
    emit walkedTo(row());
}

QStringList DayListView::patientsInView() const
{
    QStringList patients;
    for (int y = 0; y < viewport()->height(); ++y) {
        const int row = rowAt(y) + 1;
        patients += row ? list_.row(row).chartNo + (list_.row(row).paid ? " paid" : "") : QString();
    }
    return patients;
}

// The rows hold still for a hand that moves here. Where another patient has come, or his payment, while it
// was on its way, the press isn't meant for him.
bool DayListView::viewportEvent(QEvent *event)
{
    const bool isPress = event->type() == QEvent::MouseButtonPress;
    setAutoScroll(!isPress); // or behind one on the last row, half in view, the next would hit its neighbour
    switch (event->type()) {
    case QEvent::Wheel:
    case QEvent::MouseMove:
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick: {
        const int y = int(static_cast<QSinglePointEvent *>(event)->position().y());
        const QString meant = isRecent(changed_) ? seen_.value(y) : QString();
        if (isPress) isTooLate_ = !meant.isEmpty() && meant != patientsInView().value(y);
        if (rowAt(y) >= 0) list_.holdStill();
        if (isTooLate_ && event->type() != QEvent::Wheel) return true;
        break;
    }
    default: break;
    }
    return SheetView::viewportEvent(event);
}

// A mouse that moves between press and release marks without a click.
void DayListView::mouseReleaseEvent(QMouseEvent *event)
{
    SheetView::mouseReleaseEvent(event);
    if (rowAt(int(event->position().y())) >= 0) wentByItself_ = false;
    if (row()) emit walkedTo(row());
}
