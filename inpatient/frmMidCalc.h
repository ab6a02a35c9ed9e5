#pragma once
#include "inpatient/billpapers.h"
#include "inpatient/wardboard.h"
#include "look/dialog.h"
#include "visit/panes/frmPersonSelect.h"

class DateField;
class Pane;
class PaperView;
class QCheckBox;
class QLabel;
class QStackedWidget;
class SheetView;
class SpinField;

// The ward's one window, in all three programs: who lies in which bed, a patient's admissions, his deposits,
// and his bill with its receipt. Everything but a layout of beds and a receipt is stored as it is typed.
//
//     const QString picked = frmMidCalc::open(this, {.patient = {chtNo, name}});
class frmMidCalc : public Dialog
{
    Q_OBJECT
public:
    struct Call {
        WardPatient patient = {}; // none: the board alone
        bool turnsToChart = true; // not while a visit is being saved
        frmPersonSelect::First pastVisits = frmPersonSelect::Everything;
        std::function<bool()> isProtected = [] { return false; };
    };
    // Modal. Answers the chart number that "챠트로 전환" picked, if any.
    static QString open(QWidget *over, const Call &call);

    frmMidCalc(QWidget *over, const Call &call);
    ~frmMidCalc() override;

private:
    QWidget *makeBoard();
    QWidget *makeAdmissions();
    QWidget *makePeriod();
    QWidget *makeLedger();
    QWidget *makeReceiptList();
    QWidget *makePapers();
    void makeFoot();
    void enlarge(QWidget *pane); // over the whole window, or back

    void changeBoard(const std::function<void()> &change);
    void showBoardMenu(const QPoint &at);
    void openPastVisits();

    void turnToPatient(const WardPatient &patient);
    void turnToAdmission(int number);
    // False when it was refused, and told.
    bool changeAdmission(int row, int number, const std::function<void()> &change);
    void showAdmissionMenu(int row, int number, const QPoint &at);
    bool loadLedger();
    void keepTypedDeposits();
    void storeDeposit(int row, int column);

    void calculate();
    void showPapers(const BillPapers &papers);
    void showSums();
    void chooseSheet();
    void storeReceipt();
    void print();

    void listReceipts();
    void reopenReceipt(int row);
    void deleteReceipt(int row);

    const Call call_;
    QString picked_;
    WardBoard board_;
    AdmissionSheet admissions_;
    int copied_ = 0; // an admission's number
    DepositLedger ledger_;
    BillPapers papers_;
    StatementSheet statement_;
    Sheet receiptList_;
    QList<ReceiptHead> receipts_;

    QWidget *content_, *statementView_, *enlarged_ = nullptr;
    Pane *boardPane_, *admissionPane_;
    QStackedWidget *boardOrStatement_, *sheets_;
    SheetView *boardView_, *admissionView_, *ledgerView_, *lineView_;
    PaperView *receiptView_, *billView_, *simpleView_;
    QPushButton *zoom_;
    DateField *from_, *to_, *listFrom_, *listTo_;
    SpinField *number_;
    QCheckBox *newForm_, *simple_, *forSupplier_, *hisOwn_;
    QLabel *notice_, *toCollect_, *deposits_, *balance_;
};
