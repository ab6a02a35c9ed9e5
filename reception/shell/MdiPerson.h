#pragma once
#include "foundation/waitmessage.h"
#include "waiting/paymentlist.h"
#include "waiting/waitinglist.h"

#include <QMainWindow>

class Commands;
class Layouts;
class PaneArea;
class frmPerson;
class frmPersonDeGi;
class frmPersonFamily;
class frmPersonSuNap;

// Reception's main window: the patient form with the family tree, the waiting list and the payment desk's
// list, and the commands that open every other screen.
class MdiPerson : public QMainWindow
{
    Q_OBJECT
public:
    MdiPerson();
    ~MdiPerson() override;

    // A screen puts itself behind its command here. The patient on the form is in SelectionContext when it
    // opens.
    void on(const QString &command, std::function<void()> opener);

    frmPerson *person() const { return person_; }
    void open(const QString &chtNo, const QDate &day = {});
    void ApplyWaitPayMessage(const WaitPayMessage &message);

private:
    void makeMenus();
    void makePanes();
    void makeCommands();
    void showTime();
    QMenu *menu(const QString &title) const;

    void SnapshotPatient();
    void openFromList(const QString &chtNo, int department);
    void chooseDepartment(int setup);
    void tellOthers(const WaitPayMessage &message);
    void countPatients();
    void leave();

    Commands *commands_;
    PaneArea *area_;
    Layouts *layouts_;
    QAction *time_;
    QMenu *department_ = nullptr; // with several settings databases

    WaitingList waiting_{WaitingRules::reception};
    PaymentList payment_;
    frmPerson *person_;
    frmPersonFamily *family_;
    frmPersonDeGi *waitingPane_;
    frmPersonSuNap *paymentPane_;
};
