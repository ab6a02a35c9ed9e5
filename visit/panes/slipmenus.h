#pragma once
#include "visit/orders.h"

#include <QObject>

class QMenu;
class QPoint;
class SheetView;
class VisitOnScreen;

// The commands on the slip's current row: how it is billed, for how many days, what is deleted.
class SlipMenus : public QObject
{
    Q_OBJECT
public:
    SlipMenus(VisitOnScreen &screen, SheetView *view);

    void openForCode(const QPoint &at);
    void openForDays(const QPoint &at, PlacedRows placed);
    void fillForCode(QMenu &menu); // the same, for a menu bar
    void fillForKeypad(QMenu &menu);

    void insertRow();
    void change(const std::function<void(Orders &orders, int row)> &change);

signals:
    void keypadWanted();

private:
    enum Place { Slip, Keypad };
    void addDeletions(QMenu &menu, Place place);
    void clearOrders(const std::function<void(Orders &orders, int row)> &clear);
    void clearClass();
    void clearAll();
    void goTo(int row, int column);

    VisitOnScreen &screen_;
    SheetView *view_;
};
