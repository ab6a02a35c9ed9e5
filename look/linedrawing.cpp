#include "look/linedrawing.h"

#include <QMap>
#include <QPainterPath>

// Drawn on 16 by 16: M moves and L draws to x y, R is a rectangle x y width height, C a circle x y radius,
// A an arc of the circle x y radius from an angle over an angle.
static const QMap<QString, QString> drawings = {
    {"save",
     "M 3 3 L 11 3 L 13 5 L 13 13 L 3 13 L 3 3 M 5 3 L 5 6 L 10 6 L 10 3 M 5 13 L 5 9 L 11 9 L 11 13"},
    {"menu", "M 3 4 L 13 4 M 3 8 L 13 8 M 3 12 L 13 12"},
    {"search", "C 7 7 4 M 10 10 L 14 14"},
    {"calendar", "R 2 4 12 10 M 2 7 L 14 7 M 5 2 L 5 5 M 11 2 L 11 5"},
    {"payment", "R 2 4 12 8 C 8 8 2"},
    {"growth", "M 2 2 L 2 14 L 14 14 M 4 11 L 7 8 L 9 9 L 13 4"},
    {"calculator",
     "R 3 2 10 12 R 5 4 6 2 M 5 9 L 6 9 M 8 9 L 9 9 M 11 9 L 11 9 M 5 12 L 6 12 M 8 12 L 11 12"},
    {"syringe", "M 3 13 L 6 10 M 5 7 L 9 11 M 6 8 L 11 3 L 13 5 L 8 10 M 10 2 L 14 6"},
    {"bed", "M 2 4 L 2 13 M 2 11 L 14 11 L 14 13 M 14 11 L 14 8 L 6 8 L 6 11 C 4 7 1"},
    {"family", "R 6 2 4 3 R 2 11 4 3 R 10 11 4 3 M 8 5 L 8 8 M 4 11 L 4 8 L 12 8 L 12 11"},
    {"pause", "C 8 8 6 M 6 6 L 6 10 M 10 6 L 10 10"},
    {"lab", "M 6 2 L 10 2 M 7 2 L 7 6 L 3 13 L 13 13 L 9 6 L 9 2 M 5 10 L 11 10"},
    {"xray", "R 3 2 10 12 M 8 4 L 8 12 M 5 6 L 11 6 M 5 8 L 11 8 M 6 10 L 10 10"},
    {"therapy", "M 3 14 L 3 11 A 8 11 5 180 -180 M 13 11 L 13 14 M 5 4 L 5 2 M 8 3 L 8 1 M 11 4 L 11 2"},
    {"ear", "A 8 6 4 200 -230 M 11 8 L 9 11 A 7 11 2 0 -180 A 8 6 2 180 -180"},
    {"images", "R 2 5 9 9 M 5 5 L 5 2 L 14 2 L 14 11 L 11 11"},
    {"checkup", "R 3 3 10 11 M 6 2 L 10 2 L 10 4 L 6 4 L 6 2 M 5 9 L 7 11 L 11 7"},
    {"heart", "M 8 13 L 2 7 A 5 6 3 190 -190 A 11 6 3 180 -190 M 14 7 L 8 13"},
    {"desk", "C 8 4 2 A 8 11 4 180 -180 M 2 11 L 14 11 L 14 14 M 2 11 L 2 14"},
    {"eye", "A 8 12 7 145 -110 A 8 4 7 215 110 C 8 8 2"},
    {"folder", "M 2 13 L 2 3 L 6 3 L 8 5 L 14 5 L 14 13 L 2 13"},
    {"review", "M 7 14 L 3 14 L 3 2 L 12 2 L 12 6 M 5 5 L 10 5 M 5 8 L 7 8 C 10 10 2 M 12 12 L 14 14"},
    {"write", "M 12 8 L 12 14 L 3 14 L 3 2 L 8 2 M 6 10 L 7 7 L 12 2 L 14 4 L 9 9 L 6 10"},
    {"statistics", "M 2 14 L 14 14 R 3 9 2 5 R 7 5 2 9 R 11 2 2 12"},
    {"picture", "R 2 3 12 10 M 2 11 L 6 7 L 9 10 L 11 8 L 14 11 C 11 6 1"},
    {"child", "C 8 5 3 M 8 8 L 8 12 M 4 9 L 12 9 M 8 12 L 6 15 M 8 12 L 10 15"},
    {"question", "C 8 8 6 A 8 6.5 1.8 180 -230 M 8 8.5 L 8 9.5 M 8 11.5 L 8 11.6"},
    {"message", "M 2 3 L 14 3 L 14 11 L 7 11 L 4 14 L 4 11 L 2 11 L 2 3 M 5 6 L 11 6 M 5 8 L 9 8"},
    {"certificate", "R 3 2 10 12 M 5 5 L 11 5 M 5 7 L 11 7 C 10 11 1"},
    {"receipt", "M 4 14 L 4 2 L 12 2 L 12 14 L 10 12 L 8 14 L 6 12 L 4 14 M 6 5 L 10 5 M 6 8 L 10 8"},
    {"refund", "A 8 8 5 150 -300 M 2 3 L 4 6 L 7 4"},
    {"card", "R 2 4 12 9 M 2 7 L 14 7 M 4 10 L 7 10"},
    {"chart",
     "M 5 2 L 3 2 L 3 14 L 13 14 L 13 2 L 11 2 M 5 1 L 11 1 L 11 4 L 5 4 L 5 1 M 5 7 L 11 7 M 5 10 L 11 10"},
};

static QPainterPath pathOf(const QString &drawing)
{
    QPainterPath path;
    const QStringList words = drawing.split(' ', Qt::SkipEmptyParts);
    for (int i = 0; i < words.size();) {
        const QChar what = words[i++][0];
        const auto number = [&] { return words[i++].toDouble(); };
        const qreal x = number(), y = number();
        if (what == 'M') path.moveTo(x, y);
        if (what == 'L') path.lineTo(x, y);
        if (what == 'R') {
            const qreal width = number();
            path.addRect(x, y, width, number());
        }
        if (what == 'C') {
            const qreal radius = number();
            path.addEllipse(QPointF(x, y), radius, radius);
        }
        if (what == 'A') {
            const qreal radius = number(), from = number();
            const QRectF circle(x - radius, y - radius, 2 * radius, 2 * radius);
            path.arcMoveTo(circle, from);
            path.arcTo(circle, from, number());
        }
    }
    return path;
}

void drawLineDrawing(QPainter &painter, const QString &name, const QRect &where, const QColor &colour)
{
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(where.topLeft());
    painter.scale(where.width() / 16.0, where.height() / 16.0);
    painter.setPen(QPen(colour, 1.2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPath(pathOf(drawings.value(name)));
    painter.restore();
}

QStringList lineDrawings() { return drawings.keys(); }
