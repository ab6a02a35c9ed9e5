#pragma once
#include "waiting/daylistpane.h"
#include "waiting/waitinglist.h"

// Reception's waiting list.
class frmPersonDeGi : public DayListPane
{
    Q_OBJECT
public:
    explicit frmPersonDeGi(WaitingList &list);

protected:
    void fillMenu(QMenu &menu, int row) override;

private:
    void addStates(QMenu &menu);

    WaitingList &list_;
};
