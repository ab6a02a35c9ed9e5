#pragma once
#include <QHeaderView>

// The heads of a SheetView: column titles, up to two lines, and the marks of the rows.
class SheetHead : public QHeaderView
{
public:
    SheetHead(Qt::Orientation orientation, QWidget *parent);
    QSize sizeHint() const override;

protected:
    void paintEvent(QPaintEvent *event) override;
    void paintSection(QPainter *painter, const QRect &rect, int section) const override;

private:
    QVariant value(int section, int role) const;
    QRect textRect(const QRect &rect) const;
    bool needsTwoLines() const;
};
