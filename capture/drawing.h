#pragma once
#include <QColor>
#include <QFont>
#include <QImage>
#include <QPolygonF>

class QPainter;

enum class Effect { FlipUpDown, FlipLeftRight, Grey, Negative, Sharpen, Emboss };
QImage withEffect(const QImage &picture, Effect effect);

// What one press of the mouse draws or writes. Everything is measured in the picture's own pixels.
struct Stroke {
    enum Shape { Freehand, Line, Rectangle, Ellipse, Text };

    Shape shape = Freehand;
    QPolygonF points = {}; // from the first to the last; a text has its upper left corner at the first
    QColor colour = {};
    double width = 2;
    QString text = {};
    QFont font = {};

    QRect bounds() const;
    void paint(QPainter &painter) const;
};

// A picture that strokes are burnt into, and taken back one by one. Of each only what it covered is kept: a
// scanned page is too large to copy for every stroke.
class Drawing
{
public:
    const QImage &picture() const { return picture_; }
    void setPicture(const QImage &picture); // nothing can be taken back
    void draw(const Stroke &stroke);
    void undo();
    bool isChanged() const; // a text that was given up changes nothing

private:
    struct Patch {
        QPoint corner;
        QImage pixels;
    };
    QImage picture_;
    QList<Patch> covered_;
};
