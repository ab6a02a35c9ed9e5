#include "look/panearea.h"

#include "look/pane.h"
#include "look/theme.h"

#include <QApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>

static const int halfGap = 2, snapDistance = 8;
static const QSize least(112, 28);

// An invisible ring around the active pane, by which its edges are drawn.
class PaneGrip : public QWidget
{
public:
    explicit PaneGrip(PaneArea *area) : QWidget(area), area_(area) { setMouseTracking(true); }

    void surround(const Pane *pane)
    {
        setVisible(pane && !area_->isLocked() && !area_->maximised_);
        if (isHidden()) return;
        setGeometry(pane->geometry().adjusted(-4, -4, 4, 4));
        setMask(QRegion(rect()) - QRegion(rect().adjusted(5, 5, -5, -5)));
        raise();
    }

protected:
    void mouseMoveEvent(QMouseEvent *event) override
    {
        if (!(event->buttons() & Qt::LeftButton)) {
            edges_ = edgesAt(event->pos());
            setCursor(shape());
            return;
        }
        const QPoint at = mapToParent(event->pos());
        const QRect all = area_->space();
        area_->moveLine(upright_, qBound(all.left(), at.x(), all.right() + 1));
        area_->moveLine(level_, qBound(all.top(), at.y(), all.bottom() + 1));
    }
    void mousePressEvent(QMouseEvent *event) override
    {
        edges_ = edgesAt(event->pos());
        upright_ = area_->lineOf(edges_, Qt::LeftEdge, Qt::RightEdge);
        level_ = area_->lineOf(edges_, Qt::TopEdge, Qt::BottomEdge);
    }

private:
    Qt::Edges edgesAt(const QPoint &point) const
    {
        const int corner = 12;
        Qt::Edges edges;
        if (point.x() < corner) edges |= Qt::LeftEdge;
        if (point.x() >= width() - corner) edges |= Qt::RightEdge;
        if (point.y() < corner) edges |= Qt::TopEdge;
        if (point.y() >= height() - corner) edges |= Qt::BottomEdge;
        return edges;
    }
    Qt::CursorShape shape() const
    {
        const bool across = edges_ & (Qt::LeftEdge | Qt::RightEdge),
                   up = edges_ & (Qt::TopEdge | Qt::BottomEdge);
        if (!up) return Qt::SizeHorCursor;
        if (!across) return Qt::SizeVerCursor;
        const bool falling =
            edges_ == (Qt::LeftEdge | Qt::TopEdge) || edges_ == (Qt::RightEdge | Qt::BottomEdge);
        return falling ? Qt::SizeFDiagCursor : Qt::SizeBDiagCursor;
    }

    PaneArea *area_;
    Qt::Edges edges_;
    PaneArea::Line upright_, level_; // what the hand took hold of; edges that it passes stay
};

PaneArea::PaneArea(QWidget *parent) : QWidget(parent), grip_(new PaneGrip(this)) { grip_->hide(); }

void PaneArea::add(Pane *pane)
{
    pane->setParent(this);
    pane->hide();
    pane->head()->installEventFilter(this);
    order_ += pane;
    connect(pane, &Pane::activated, this, [this, pane] {
        active_ = pane;
        if (maximised_ && maximised_ != pane) setMaximised(nullptr);
        pane->raise();
        grip_->surround(pane);
    });
}

Pane *PaneArea::pane(const QString &name) const
{
    for (Pane *pane : order_)
        if (pane->name().compare(name, Qt::CaseInsensitive) == 0) return pane;
    return nullptr;
}

void PaneArea::arrange(const Arrangement &arrangement)
{
    QList<Pane *> closed;
    const qreal width = arrangement.area.width(), height = arrangement.area.height();
    for (const Arrangement::Place &given : arrangement.panes) {
        Pane *pane = this->pane(given.name);
        if (!pane) continue;
        const QRectF &at = given.place;
        if (!at.isEmpty())
            places_[pane] = {at.x() / width, at.y() / height, at.width() / width, at.height() / height};
        given.shown ? pane->show() : closed.append(pane);
    }
    putAway(closed);
}

// The keys go back to the pane that had them before. Left to themselves they would tab on into some field,
// and coming to a field can mean something: the chart number begins with the next patient.
void PaneArea::putAway(const QList<Pane *> &panes)
{
    if (panes.contains(maximised_)) maximised_ = nullptr;
    if (panes.contains(active_)) {
        active_ = nullptr;
        QList<Pane *> backToFront = findChildren<Pane *>(Qt::FindDirectChildrenOnly);
        backToFront.removeIf([&](Pane *pane) { return !isShown(pane) || panes.contains(pane); });
        if (!backToFront.isEmpty()) backToFront.last()->activate();
    }
    for (Pane *pane : panes) pane->hide();
    standInPlace();
}

Arrangement PaneArea::arrangement() const
{
    Arrangement now{space().size(), {}};
    for (const Pane *pane : order_)
        now.panes += {pane->name(), QRectF(place(pane).translated(-space().topLeft())), isShown(pane)};
    return now;
}

bool PaneArea::isShown(const Pane *pane) const { return !pane->isHidden(); }

void PaneArea::setShown(Pane *pane, bool shown)
{
    if (!shown) return putAway({pane});
    // While it is put away, a pane may stand below the window's edge, and be stored there.
    if (QRectF at = places_.value(pane); !QRectF(0, 0, 1, 1).contains(at.center())) {
        at.moveTo(qMax(0.0, qMin(at.x(), 1 - at.width())), qMax(0.0, qMin(at.y(), 1 - at.height())));
        places_[pane] = at;
    }
    pane->activate();
    standInPlace();
}

void PaneArea::setLocked(bool locked)
{
    locked_ = locked;
    grip_->surround(active_);
}

void PaneArea::setMaximised(Pane *pane)
{
    maximised_ = pane;
    if (pane) pane->raise();
    standInPlace();
}

QRect PaneArea::space() const { return rect().adjusted(halfGap, halfGap, -halfGap, -halfGap); }

// Edges are rounded, not widths: neighbours that share an edge in fractions share it in pixels.
QRect PaneArea::place(const Pane *pane) const
{
    const QRectF part = places_.value(pane, {0.25, 0.25, 0.5, 0.5});
    const QRect all = space();
    const QPoint from(qRound(part.left() * all.width()), qRound(part.top() * all.height()));
    const QPoint to(qRound(part.right() * all.width()), qRound(part.bottom() * all.height()));
    return QRect(from, to - QPoint(1, 1)).translated(all.topLeft());
}

void PaneArea::setPlace(Pane *pane, const QRect &place)
{
    const QRectF all = space(), at = place;
    places_[pane] = {(at.x() - all.x()) / all.width(), (at.y() - all.y()) / all.height(),
                     at.width() / all.width(), at.height() / all.height()};
    standInPlace();
    emit rearranged();
}

void PaneArea::standInPlace()
{
    for (Pane *pane : order_) {
        const QRect at = pane == maximised_ ? space() : place(pane);
        pane->setGeometry(at.adjusted(halfGap, halfGap, -halfGap, -halfGap));
    }
    grip_->surround(active_);
}

static int edgeOf(const QRect &place, Qt::Edge edge)
{
    switch (edge) {
    case Qt::LeftEdge: return place.left();
    case Qt::RightEdge: return place.right() + 1;
    case Qt::TopEdge: return place.top();
    default: return place.bottom() + 1;
    }
}

static QRect withEdge(QRect place, Qt::Edge edge, int at)
{
    switch (edge) {
    case Qt::LeftEdge: place.setLeft(qMin(at, place.right() + 1 - least.width())); break;
    case Qt::RightEdge: place.setRight(qMax(at, place.left() + least.width()) - 1); break;
    case Qt::TopEdge: place.setTop(qMin(at, place.bottom() + 1 - least.height())); break;
    default: place.setBottom(qMax(at, place.top() + least.height()) - 1);
    }
    return place;
}

// Edges that stand on one line move together, so panes that fill the area go on filling it.
PaneArea::Line PaneArea::lineOf(Qt::Edges held, Qt::Edge first, Qt::Edge second) const
{
    Line line;
    if (!active_ || !(held & (first | second))) return line;
    const int at = edgeOf(place(active_), held & first ? first : second);
    for (Pane *pane : order_)
        for (const Qt::Edge edge : {first, second})
            if (edgeOf(place(pane), edge) == at) line.emplace_back(pane, edge);
    return line;
}

// The line stops where one of its panes would become too small.
void PaneArea::moveLine(const Line &line, int to)
{
    for (const auto &[pane, edge] : line)
        if (isShown(pane)) to = edgeOf(withEdge(place(pane), edge, to), edge);
    for (const auto &[pane, edge] : line) setPlace(pane, withEdge(place(pane), edge, to));
}

// Near an edge of another pane or of the area, the pane lays itself against it.
void PaneArea::moveTo(Pane *pane, QPoint corner)
{
    const QRect all = space();
    QRect at = place(pane);
    at.moveTopLeft({qBound(all.left(), corner.x(), qMax(all.left(), all.right() + 1 - at.width())),
                    qBound(all.top(), corner.y(), qMax(all.top(), all.bottom() + 1 - at.height()))});
    QList<QRect> others;
    for (const Pane *other : order_)
        if (other != pane && isShown(other)) others += place(other);
    const auto snap = [&](Qt::Edge first, Qt::Edge second) {
        for (const QRect &other : others)
            for (const Qt::Edge mine : {first, second})
                for (const Qt::Edge its : {first, second}) {
                    const int distance = edgeOf(other, its) - edgeOf(at, mine);
                    if (qAbs(distance) <= snapDistance) return distance;
                }
        return 0;
    };
    at.translate(snap(Qt::LeftEdge, Qt::RightEdge), 0);
    at.translate(0, snap(Qt::TopEdge, Qt::BottomEdge));
    setPlace(pane, at);
}

bool PaneArea::eventFilter(QObject *head, QEvent *event)
{
    auto *pane = static_cast<Pane *>(head->parent());
    const auto at = [&] {
        return mapFromGlobal(static_cast<QMouseEvent *>(event)->globalPosition().toPoint());
    };
    switch (event->type()) {
    case QEvent::MouseButtonPress:
        pane->activate();
        grabbed_ = at() - place(pane).topLeft();
        dragging_ = false;
        return true;
    case QEvent::MouseMove: // a hand that trembles while it clicks moves nothing
        dragging_ |=
            (at() - grabbed_ - place(pane).topLeft()).manhattanLength() >= QApplication::startDragDistance();
        if (dragging_ && !locked_ && !maximised_) moveTo(pane, at() - grabbed_);
        return true;
    case QEvent::MouseButtonDblClick: setMaximised(maximised_ ? nullptr : pane); return true;
    default: return false;
    }
}

// Keys arrive here when nothing in the pane had a use for them.
void PaneArea::keyPressEvent(QKeyEvent *key)
{
    static const QMap<int, QPoint> steps = {
        {Qt::Key_Left, {-1, 0}}, {Qt::Key_Right, {1, 0}}, {Qt::Key_Up, {0, -1}}, {Qt::Key_Down, {0, 1}}};
    const QPoint step = steps.value(key->key());
    const bool moves = key->modifiers() == Qt::ControlModifier, sizes = key->modifiers() == Qt::ShiftModifier;
    if (locked_ || maximised_ || !active_ || step.isNull() || !(moves || sizes))
        return QWidget::keyPressEvent(key);
    QRect at = place(active_);
    if (moves)
        at.translate(step);
    else
        at.setSize((at.size() + QSize(step.x(), step.y())).expandedTo(least));
    setPlace(active_, at);
}

void PaneArea::resizeEvent(QResizeEvent *) { standInPlace(); }

void PaneArea::paintEvent(QPaintEvent *event)
{
    QPainter(this).fillRect(event->rect(), Theme::colour(Theme::Hue::Ground));
}
