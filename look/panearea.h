#pragma once
#include <QMap>
#include <QWidget>

class Pane;
class PaneGrip;

// Where the panes of a main window stand, as plain data to store. Places are measured in an area of the given
// size, and follow the real one: {1, 1} for fractions, or the pixels in which an arrangement was stored.
struct Arrangement {
    struct Place {
        QString name;
        QRectF place = {};
        bool shown = true;
    };
    QSizeF area = {1, 1};
    QList<Place> panes = {};
};

// The middle of a main window. Panes stand 4 pixels apart; each place includes half of the gap around it, so
// neighbours share an edge.
//
//     area->add(new frmChtDeGi);
//     area->arrange({{1, 1}, {{"대기자", {0, 0, 0.17, 0.65}}, {"Slip", {0.17, 0.2, 0.53, 0.8}}}});
//
// Until it is locked, the user moves a pane by its head and draws the edges of the active one; panes that
// share the edge give way. Ctrl and Shift with the arrow keys do the same. A double click on a head gives the
// pane the whole area until the next one, or until the user turns to another pane.
class PaneArea : public QWidget
{
    Q_OBJECT
public:
    explicit PaneArea(QWidget *parent = nullptr);

    void add(Pane *pane); // hidden until an arrangement or setShown shows it
    Pane *pane(const QString &name) const;
    QList<Pane *> panes() const { return order_; }
    Pane *activePane() const { return active_; }

    void arrange(const Arrangement &arrangement); // panes that it doesn't name stay as they are
    Arrangement arrangement() const;              // in pixels

    bool isShown(const Pane *pane) const;
    void setShown(Pane *pane, bool shown); // shown: in front, with the keys
    void setLocked(bool locked);
    bool isLocked() const { return locked_; }
    void setMaximised(Pane *pane); // none: everything back in its place
    Pane *maximised() const { return maximised_; }

signals:
    void rearranged(); // by the user

protected:
    bool eventFilter(QObject *head, QEvent *event) override;
    void keyPressEvent(QKeyEvent *key) override;
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    friend class PaneGrip;
    QRect space() const;
    QRect place(const Pane *pane) const;
    void setPlace(Pane *pane, const QRect &place);
    void moveTo(Pane *pane, QPoint corner);
    using Line = QList<std::pair<Pane *, Qt::Edge>>;
    Line lineOf(Qt::Edges held, Qt::Edge first, Qt::Edge second) const;
    void moveLine(const Line &line, int to);
    void putAway(const QList<Pane *> &panes);
    void standInPlace();

    QList<Pane *> order_;
    QMap<const Pane *, QRectF> places_; // in fractions
    Pane *active_ = nullptr;
    Pane *maximised_ = nullptr;
    PaneGrip *grip_;
    QPoint grabbed_;
    bool dragging_ = false;
    bool locked_ = false;
};
