#include "capture/station/drawingview.h"

#include "look/theme.h"

#include <QLineEdit>
#include <QMouseEvent>
#include <QPainter>

using Theme::Hue;

DrawingView::DrawingView(QWidget *parent) : PictureBox(parent), textBox_(new QLineEdit(this))
{
    textBox_->hide();
    textBox_->installEventFilter(this);
    connect(textBox_, &QLineEdit::textChanged, this, [this](const QString &text) {
        const int needed = textBox_->fontMetrics().horizontalAdvance(text + "0000000000");
        textBox_->resize(qMax(textBox_->width(), needed), textBox_->height());
    });
}

void DrawingView::load(const QImage &picture)
{
    drawing_.setPicture(picture);
    setPicture(picture);
    setRegion({});
    setTool(tool_);
}

void DrawingView::setTool(Tool tool)
{
    tool_ = tool;
    hideTextBox();
    stroke_.reset();
    held_.reset();
    lens_ = {0, 0, 240, 180};
    lensFactor_ = magnification / 100.0;
    setRegion({});
    const bool isArrow = tool == Pointer || tool == Magnifier || tool == None;
    setCursor(isArrow ? Qt::ArrowCursor : tool == Text ? Qt::IBeamCursor : Qt::CrossCursor);
}

void DrawingView::undo()
{
    setPicture({}); // a picture that two hold is copied whole before it changes
    drawing_.undo();
    setPicture(drawing_.picture());
}

bool DrawingView::holdsDrawing() const
{
    const bool isTyping =
        !textBox_->isHidden() && textBox_->isModified() && !textBox_->text().trimmed().isEmpty();
    return isTyping || (picture().cacheKey() != settled_ && drawing_.isChanged());
}

void DrawingView::settle()
{
    hideTextBox();
    settled_ = picture().cacheKey();
}

// ---- the mouse

void DrawingView::mousePressEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton) return;
    if (tool_ == None || picture().isNull()) return PictureBox::mousePressEvent(event);
    const QPoint point = event->pos();
    if (tool_ == Text) return openTextBox(point);
    held_ = point;
    switch (tool_) {
    case Pointer: return setCursor(Qt::DragCopyCursor);
    case Freehand: return begin(Stroke::Freehand, point);
    case Line: return begin(Stroke::Line, point);
    case Ellipse: return begin(Stroke::Ellipse, point);
    case Magnifier: sizesLens_ = lens_.contains(point); return;
    default: return begin(Stroke::Rectangle, point);
    }
}

void DrawingView::mouseMoveEvent(QMouseEvent *event)
{
    if (!held_) return;
    if (tool_ == Magnifier) moveLens(event->pos() - *held_);
    if (stroke_) extend(event->pos());
    held_ = event->pos();
}

void DrawingView::mouseReleaseEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton || !held_) return;
    mouseMoveEvent(event);
    held_.reset();
    if (tool_ == Pointer) {
        unsetCursor();
        emit dropped(mapToGlobal(event->pos()));
    } else if (tool_ == RegionZoom) {
        const QRect region = stroke_->points.boundingRect().toRect() & picture().rect();
        stroke_.reset();
        if (region.width() > 2 && region.height() > 2) setRegion(region);
        update();
    } else if (stroke_) {
        burn();
    }
}

// ---- strokes

void DrawingView::begin(Stroke::Shape shape, const QPoint &point)
{
    stroke_ = Stroke{shape, QPolygonF() << inPicture(point), penColour, penWidth * shrinking()};
    if (tool_ != RegionZoom) return;
    stroke_->colour = Theme::colour(Hue::Accent);
    stroke_->width = 2 / toScreen().m11();
}

void DrawingView::extend(const QPoint &point)
{
    if (stroke_->shape != Stroke::Freehand) stroke_->points.resize(1);
    stroke_->points += inPicture(point);
    update();
}

void DrawingView::burn()
{
    setPicture({});
    drawing_.draw(*stroke_);
    stroke_.reset();
    setPicture(drawing_.picture());
}

// ---- text

void DrawingView::openTextBox(const QPoint &point)
{
    textBox_->setFont(textFont);
    textBox_->ensurePolished();
    const QFontMetrics metrics(textFont);
    textBox_->setFixedHeight(metrics.height() + 6);
    textBox_->setGeometry(point.x(), point.y(), metrics.horizontalAdvance(textBox_->text() + "0000000000"),
                          0);
    textBox_->setModified(false);
    textBox_->show();
    textBox_->setFocus();
    textBox_->selectAll();
}

// Also a text that was given up is a step to take back.
void DrawingView::closeTextBox(bool write)
{
    begin(Stroke::Text, textBox_->pos() + QPoint(6, 3)); // where the letters stand in the box
    stroke_->text = write ? textBox_->text().trimmed() : QString();
    stroke_->font = textFont;
    stroke_->font.setPixelSize(qMax(1, qRound(textFont.pointSizeF() * 96 / 72 * shrinking())));
    burn();
    hideTextBox();
}

// By itself a hidden box keeps the keys when nothing else in the window takes them.
void DrawingView::hideTextBox()
{
    textBox_->clearFocus();
    textBox_->hide();
}

bool DrawingView::eventFilter(QObject *, QEvent *event)
{
    if (event->type() != QEvent::KeyPress && event->type() != QEvent::ShortcutOverride) return false;
    const int key = static_cast<QKeyEvent *>(event)->key();
    if (key != Qt::Key_Return && key != Qt::Key_Enter && key != Qt::Key_Escape) return false;
    event->accept();
    if (event->type() == QEvent::KeyPress) closeTextBox(key != Qt::Key_Escape);
    return true;
}

// ---- the lens: dragged inside it grows, dragged beside it moves

void DrawingView::moveLens(const QPoint &by)
{
    const QRect moved = sizesLens_ ? lens_.adjusted(0, 0, by.x(), by.y()) : lens_.translated(by);
    if (qMin(moved.width(), moved.height()) / lensFactor_ > 10) lens_ = moved;
    update();
}

void DrawingView::paintLens(QPainter &painter) const
{
    const QPointF middle = QRectF(lens_).center();
    painter.fillRect(lens_, Theme::colour(Hue::Head));
    painter.save();
    painter.setClipRect(lens_);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.translate(middle);
    painter.scale(lensFactor_, lensFactor_);
    painter.translate(-middle);
    painter.setTransform(toScreen(), true);
    painter.drawImage(0, 0, picture());
    painter.restore();
    Theme::drawFrame(painter, lens_, 2, Theme::colour(Hue::Accent));
}

void DrawingView::paintEvent(QPaintEvent *event)
{
    PictureBox::paintEvent(event);
    if (picture().isNull()) return;
    QPainter painter(this);
    if (tool_ == Magnifier) paintLens(painter);
    if (!stroke_) return;
    painter.setTransform(toScreen());
    painter.setClipRect(picture().rect());
    stroke_->paint(painter);
}
