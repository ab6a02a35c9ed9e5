#include "capture/drawing.h"

#include <QFontMetricsF>
#include <QPainter>
#include <array>

// ---- effects

// Each pixel becomes the weighted sum of itself and its eight neighbours, row by row from the upper left.
static QImage filtered(const QImage &picture, const std::array<int, 9> &weights, int offset)
{
    const QImage from = picture.convertToFormat(QImage::Format_RGB32);
    QImage to(from.size(), QImage::Format_RGB32);
    const int right = from.width() - 1, bottom = from.height() - 1;
    for (int y = 0; y <= bottom; ++y) {
        const auto line = [&](int at) {
            return reinterpret_cast<const QRgb *>(from.scanLine(qBound(0, at, bottom)));
        };
        const QRgb *lines[] = {line(y - 1), line(y), line(y + 1)};
        auto *result = reinterpret_cast<QRgb *>(to.scanLine(y));
        for (int x = 0; x <= right; ++x) {
            const int columns[] = {qMax(x - 1, 0), x, qMin(x + 1, right)};
            int red = offset, green = offset, blue = offset;
            for (int n = 0; n < 9; ++n) {
                if (!weights[n]) continue;
                const QRgb pixel = lines[n / 3][columns[n % 3]];
                red += weights[n] * qRed(pixel);
                green += weights[n] * qGreen(pixel);
                blue += weights[n] * qBlue(pixel);
            }
            result[x] = qRgb(qBound(0, red, 255), qBound(0, green, 255), qBound(0, blue, 255));
        }
    }
    return to;
}

QImage withEffect(const QImage &picture, Effect effect)
{
    switch (effect) {
    case Effect::FlipUpDown: return picture.mirrored(false, true);
    case Effect::FlipLeftRight: return picture.mirrored(true, false);
    case Effect::Grey: return picture.convertToFormat(QImage::Format_Grayscale8);
    case Effect::Sharpen: return filtered(picture, {0, -1, 0, -1, 5, -1, 0, -1, 0}, 0);
    case Effect::Emboss:
        return filtered(withEffect(picture, Effect::Grey), {0, -1, -1, 1, 0, -1, 1, 1, 0}, 128);
    case Effect::Negative: break;
    }
    QImage negative = picture.convertToFormat(QImage::Format_RGB32);
    negative.invertPixels();
    return negative;
}

// ---- strokes

QRect Stroke::bounds() const
{
    if (points.isEmpty()) return {};
    QRectF box = points.boundingRect();
    double margin = width + 2;
    if (shape == Text) {
        const QFontMetricsF metrics(font);
        box.setSize({metrics.horizontalAdvance(text), metrics.height()});
        margin = metrics.height(); // italics lean out
    }
    return box.adjusted(-margin, -margin, margin, margin).toAlignedRect();
}

void Stroke::paint(QPainter &painter) const
{
    if (points.isEmpty()) return;
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(colour, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    const QRectF spanned = QRectF(points.first(), points.last()).normalized();
    switch (shape) {
    case Freehand: painter.drawPolyline(points); break;
    case Line: painter.drawLine(points.first(), points.last()); break;
    case Rectangle: painter.drawRect(spanned); break;
    case Ellipse: painter.drawEllipse(spanned); break;
    case Text:
        painter.setFont(font);
        painter.drawText(points.first() + QPointF(0, QFontMetricsF(font).ascent()), text);
        break;
    }
}

void Drawing::setPicture(const QImage &picture)
{
    picture_ = picture;
    covered_.clear();
}

void Drawing::draw(const Stroke &stroke)
{
    if (picture_.isNull()) return;
    picture_.convertTo(QImage::Format_RGB32); // a red pen stays red on a grey picture
    const QRect covered = stroke.bounds() & picture_.rect();
    covered_ += Patch{covered.topLeft(), covered.isEmpty() ? QImage() : picture_.copy(covered)};
    QPainter painter(&picture_);
    painter.setClipRect(covered);
    stroke.paint(painter);
}

void Drawing::undo()
{
    if (covered_.isEmpty()) return;
    const Patch patch = covered_.takeLast();
    QPainter(&picture_).drawImage(patch.corner, patch.pixels);
}

bool Drawing::isChanged() const
{
    return std::ranges::any_of(covered_, [this](const Patch &patch) {
        return picture_.copy({patch.corner, patch.pixels.size()}) != patch.pixels;
    });
}
