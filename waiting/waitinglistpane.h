#pragma once
#include "waiting/daylistpane.h"
#include "waiting/waitinglist.h"

// The waiting list of reception and chart.
class WaitingListPane : public DayListPane
{
    Q_OBJECT
public:
    // Where the pane has room for it, its head shows which patients are listed and changes it.
    enum Head { Narrow, WithState };
    explicit WaitingListPane(WaitingList &list, Head head = WithState);

protected:
    void fillMenu(QMenu &menu, int row) override;

private:
    void addStates(QMenu &menu);

    WaitingList &list_;
};
