#pragma once
#include "chart/close/chartclose.h"
#include "foundation/dialogs/mainwindow.h"
#include "visit/panes/visitonscreen.h"
#include "waiting/waitinglist.h"

class ExamScreens;
class PaneColours;
class SheetView;
class frmChtCalender;
class frmChtDeGi;
class frmChtPadientPic;
class frmChtPerson;
class frmChtSelect;
class frmChtSlip;
class frmPersonFamily;
class frmSumPrice;

// The doctor's main window: who waits, the visit on screen, and the commands that open every other screen.
//
// A pane gets the visit on screen and is added in makePanes(); firstArrangement() has its place. A command's
// screen puts itself behind it by on().
class MdiChart : public MainWindow
{
    Q_OBJECT
public:
    MdiChart();
    ~MdiChart() override;

    void start(); // what is asked and read once a day

    VisitOnScreen &onScreen() { return screen_; }
    void ApplyWaitMessage(const WaitPayMessage &message);

protected:
    void turnToDepartment(int setup) override;
    void beginNumber(const QString &first) override;
    void beginCode(const QString &first) override;
    void closeEvent(QCloseEvent *event) override;

private:
    void makePanes();
    void makeNotebook();
    void addClaimList();
    void makeCommands();
    void restorePlace();
    void savePlace() const;

    VisitOnScreen::Opening openIn(int setup, const QString &chtNo, const QDate &day);
    VisitOnScreen::Opening open(const QString &chtNo, const QDate &day);
    int setupOf(Department department) const;
    int setupFor(const QString &chtNo, const QDate &day) const;
    void call(const QString &chtNo, Department department);
    void closeFinished();
    void search();
    void openAppointments();
    void openPayments();
    void openReview();
    void openPresets();
    void showOpened();
    void showPatient();
    void turnToVisit();
    void tellOthers(const WaitPayMessage &message);

    void save(const SaveRequest &request);
    void remove();
    void showPrice();
    QString calculate(); // into the statement window; what failed, if anything
    void openWard();
    void openBoard(Board board);
    void openCertificates();
    void leave();

    VisitOnScreen screen_;
    ChartClose close_{this};
    WaitingList waiting_{WaitingRules::chart};
    bool hasNewResults_ = false; // the patient on screen, since his visit was about to be saved
    frmChtPerson *person_;
    frmChtDeGi *waitingPane_;
    frmChtCalender *calendar_;
    frmChtSlip *slip_;
    frmChtSelect *notebook_;
    frmPersonFamily *family_;
    frmChtPadientPic *photo_;
    ExamScreens *exams_;
    frmSumPrice *price_;
    PaneColours *colours_;
};
