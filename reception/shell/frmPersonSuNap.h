#pragma once
#include "waiting/daylistpane.h"
#include "waiting/paymentlist.h"

// The payment desk's list: a tick, by mouse or space bar, says that a visit is paid.
class frmPersonSuNap : public DayListPane
{
    Q_OBJECT
public:
    explicit frmPersonSuNap(PaymentList &list);

protected:
    void fillMenu(QMenu &menu, int row) override;

private:
    void store(int row);
    void useKey(int row, QKeyEvent *key);

    PaymentList &list_;
};
