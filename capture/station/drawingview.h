#pragma once
#include "capture/drawing.h"
#include "look/picturebox.h"

#include <optional>

class QLineEdit;

// The large picture that is drawn on and looked at closely. Pen and letters are as large as they look: on a
// scan that is shown small they take more of its pixels.
class DrawingView : public PictureBox
{
    Q_OBJECT
public:
    enum Tool { Pointer, Freehand, Line, Rectangle, Ellipse, Text, RegionZoom, Magnifier, None };

    explicit DrawingView(QWidget *parent = nullptr);

    QColor penColour;
    int penWidth = 2;
    int magnification = 150; // percent; counts when the magnifier is chosen next
    QFont textFont{"굴림체", 10, QFont::Bold};

    void load(const QImage &picture);
    void setTool(Tool tool);
    void undo();
    bool holdsDrawing() const; // since the picture was loaded or settled; also a text that is being typed
    void settle();             // what is drawn was taken over, or may go

signals:
    void dropped(const QPoint &screen); // the picture was dragged there with the pointer

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override { mousePressEvent(event); }
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    bool eventFilter(QObject *box, QEvent *event) override;

private:
    QPointF inPicture(const QPointF &point) const { return toScreen().inverted().map(point); }
    double shrinking() const { return qMax(1.0, 1 / toScreen().m11()); }
    void begin(Stroke::Shape shape, const QPoint &point);
    void extend(const QPoint &point);
    void burn();
    void openTextBox(const QPoint &point);
    void closeTextBox(bool write);
    void hideTextBox();
    void moveLens(const QPoint &by);
    void paintLens(QPainter &painter) const;

    Drawing drawing_;
    qint64 settled_ = 0; // the picture as it was then
    Tool tool_ = None;
    std::optional<Stroke> stroke_; // only on screen until the button is let go
    std::optional<QPoint> held_;   // where the mouse was last, while its button is down
    QRect lens_;
    double lensFactor_ = 1;
    bool sizesLens_ = false;
    QLineEdit *textBox_;
};
