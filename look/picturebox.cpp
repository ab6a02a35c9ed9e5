#include "look/picturebox.h"

#include "look/theme.h"

#include <QMouseEvent>
#include <QPainter>

using Theme::Hue;

PictureBox::PictureBox(QWidget *parent) : QWidget(parent)
{
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    setAttribute(Qt::WA_OpaquePaintEvent);
}

void PictureBox::setPicture(const QImage &picture)
{
    if (picture.cacheKey() == picture_.cacheKey()) return;
    picture_ = picture;
    setRegion(region_ & picture.rect());
}

void PictureBox::setRegion(const QRect &region)
{
    region_ = region;
    scaled_ = {};
    update();
}

void PictureBox::setEmptyText(const QString &text) { emptyText_ = text, update(); }
void PictureBox::setLabel(const QString &label) { label_ = label, update(); }
void PictureBox::setSelected(bool selected) { isSelected_ = selected, update(); }

QRect PictureBox::place() const
{
    const QSize fitted = shown().size().scaled(size() - QSize(2, 2), Qt::KeepAspectRatio).expandedTo({1, 1});
    return {QPoint((width() - fitted.width()) / 2, (height() - fitted.height()) / 2), fitted};
}

QTransform PictureBox::toScreen() const
{
    if (picture_.isNull()) return {};
    const QRectF from = shown(), to = place();
    return QTransform::fromTranslate(to.x(), to.y())
        .scale(to.width() / from.width(), to.height() / from.height())
        .translate(-from.x(), -from.y());
}

void PictureBox::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), Theme::colour(Hue::Head));
    painter.setFont(Theme::font(12));
    painter.setPen(Theme::colour(Hue::Quiet));
    if (picture_.isNull()) {
        painter.drawText(rect(), Qt::AlignCenter | Qt::TextWordWrap, emptyText_);
    } else {
        const QSize dots = place().size() * devicePixelRatioF();
        if (scaled_.size() != dots)
            scaled_ = (region_.isEmpty() ? picture_ : picture_.copy(region_))
                          .scaled(dots, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
        painter.drawImage(place(), scaled_);
    }
    if (const QString label = (isSelected_ ? "✓ " : "") + label_; !label.isEmpty()) {
        const QRect strip(0, height() - 20, width(), 20);
        painter.fillRect(strip, Theme::colour(isSelected_ ? Hue::Accent : Hue::Surface));
        painter.setPen(Theme::colour(isSelected_ ? Hue::Surface : Hue::Ink));
        painter.drawText(strip.adjusted(6, 0, -4, -2), Qt::AlignVCenter,
                         painter.fontMetrics().elidedText(label, Qt::ElideRight, width() - 10));
    }
    Theme::drawFrame(painter, rect(), isSelected_ ? 3 : 1,
                     Theme::colour(isSelected_ ? Hue::Accent : Hue::Edge));
}

void PictureBox::mousePressEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton) emit pressed();
}

void PictureBox::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton) emit doubleClicked();
}

void PictureBox::contextMenuEvent(QContextMenuEvent *) { emit rightClicked(); }
