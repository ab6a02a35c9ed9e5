#pragma once
#include "foundation/dialogs/mainwindow.h"
#include "foundation/messages/waitmessage.h"
#include "payment/panes/frmSuNapSearch.h"
#include "waiting/paymentlist.h"
#include "waiting/waitinglist.h"

#include <QPointer>

class ExamScreens;
class WaitingListPane;
class frmCaptureOnly;
class frmChtPadientPic;
class frmPerson;
class frmPersonFamily;
class frmPersonSuNap;

// Reception's main window: the patient form with the family tree, the waiting list and the payment desk's
// list, and the commands that open every other screen.
class MdiPerson : public MainWindow
{
    Q_OBJECT
public:
    MdiPerson();
    ~MdiPerson() override;

    frmPerson *person() const { return person_; }
    void open(const QString &chtNo, const QDate &day = {}, Department department = {});
    void ApplyWaitPayMessage(const WaitPayMessage &message);

protected:
    void turnToDepartment(int setup) override;
    void beginNumber(const QString &first) override;
    void closeEvent(QCloseEvent *event) override;

private:
    void makePanes();
    void makeCardPane();
    void makeCommands();

    void openFromList(const QString &chtNo, Department department);
    void tellOthers(const WaitPayMessage &message);
    void openAppointments();
    void showExams();
    void openPastVisits();
    void openPayments(frmSuNapSearch::Panel first);
    void openCaptureStation();
    void openWard();
    void countPatients();
    QString openBillsText() const;
    void leave();

    WaitingList waiting_{WaitingRules::reception};
    PaymentList payment_;
    bool takesPayments_ = false; // somebody was ticked here since the start
    frmPerson *person_;
    frmPersonFamily *family_;
    frmChtPadientPic *photo_;
    QPointer<frmCaptureOnly> capture_;
    ExamScreens *exams_;
    WaitingListPane *waitingPane_;
    frmPersonSuNap *paymentPane_;
};
