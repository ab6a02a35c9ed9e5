#pragma once
#include <QPainter>

// Plain line drawings for the command bar, named by their subject ("search", "calendar"). An unknown name
// draws nothing.
void drawLineDrawing(QPainter &painter, const QString &name, const QRect &where, const QColor &colour);
QStringList lineDrawings();
