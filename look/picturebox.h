#pragma once
#include <QImage>
#include <QWidget>

// A picture, as large as the box allows with its proportions kept.
class PictureBox : public QWidget
{
    Q_OBJECT
public:
    explicit PictureBox(QWidget *parent = nullptr);

    const QImage &picture() const { return picture_; }
    void setPicture(const QImage &picture);
    void setEmptyText(const QString &text);
    void setLabel(const QString &label); // over its lower edge, and never a part of it
    void setSelected(bool selected);

    QSize sizeHint() const override { return {320, 240}; }
    QSize minimumSizeHint() const override { return {80, 60}; }

signals:
    void pressed();
    void doubleClicked();
    void rightClicked();

protected:
    void setRegion(const QRect &region); // only this part, in the picture's pixels; an empty one: all of it
    QTransform toScreen() const;         // from the picture's pixels to the box's

    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;

private:
    QRect shown() const { return region_.isEmpty() ? picture_.rect() : region_; }
    QRect place() const;

    QImage picture_;
    QImage scaled_; // as it is on screen, so that painting a large scan again costs nothing
    QRect region_;
    QString emptyText_, label_;
    bool isSelected_ = false;
};
