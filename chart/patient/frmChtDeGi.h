#pragma once
#include "chart/patient/agecolours.h"
#include "waiting/waitinglistpane.h"

// The doctor's waiting list: a double click or Enter calls the patient. Names may have a colour by age.
class frmChtDeGi : public WaitingListPane
{
    Q_OBJECT
public:
    explicit frmChtDeGi(WaitingList &list);

signals:
    void nobodyCalled(); // by Enter: nobody is marked

protected:
    void fillMenu(QMenu &menu, int row) override;

private:
    void colour();
    void editColours();

    WaitingList &list_;
    AgeColours colours_ = AgeColours::load();
};
