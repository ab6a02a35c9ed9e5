#pragma once
#include "claims/review/reviewlist.h"
#include "fee/month/storedstatement.h"
#include "visit/panes/visitonscreen.h"

#include <QWidget>

class ClaimListView;
class ClaimTotalsView;
class CodeCombo;
class MonthChoice;
class DayStrip;
class ErrorList;
class FormPreview;
class InpatientStrip;
class PastVisitList;
class PatientPane;
class Progress;
class QBoxLayout;
class QButtonGroup;
class QMenu;
class QTabWidget;
class StatementPage;
class frmChtDisease;
class frmChtSlip;
class frmSumPrice;

// "화면심사": the clerk goes through a month's claims. A claim opens with its stored statement and its first
// visit, which she corrects in the doctor's own panes. The statement stays as it was read until its row is
// opened again. While the screen is in front, its menus stand in the main window's menu bar.
class frmAskSimsa : public QWidget
{
    Q_OBJECT
public:
    frmAskSimsa();
    ~frmAskSimsa() override;

protected:
    bool eventFilter(QObject *field, QEvent *event) override;
    void keyPressEvent(QKeyEvent *key) override;
    void showEvent(QShowEvent *event) override;
    void hideEvent(QHideEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private:
    enum Page { Slip, Ask, Myu };
    enum ListPage { Claims, Totals, Inpatients, LeftOut };

    QBoxLayout *makeCommandLine();
    QWidget *makeLists();
    QWidget *makeTotals();
    QWidget *makePages();
    QWidget *makeSide();
    void makeMenus();
    void fillFileMenu(QMenu &menu);
    QMenu *addMenu(const QString &title);
    QAction *addCommand(const QString &text, const QKeySequence &key, const std::function<void()> &work);
    void turnTo(Page page);
    void toList();
    void toErrors();
    void goOn();
    void walkPanes(int step);
    void fitSide();

    ReviewList chosenList() const;
    void readList();
    bool loadSaved(ReviewList &list);
    bool build(ReviewList &list);
    void showSums(const ClaimTotals &totals, const QStringList &leftOut);
    void readInpatients();
    void saveList();
    void printList();

    bool turnToDepartment(int setup);
    void showDepartment();
    StoredStatement storedStatement(const ClaimRow &claim) const;
    void openClaim(int row);
    void openError(int setup, const QString &chtNo, const QDate &day);
    void openPatient(const QString &chtNo);
    void openDay(const QDate &day);
    void showOpened();
    void showPatient();
    void showStatement(const std::optional<StoredStatement> &stored);
    QString claimMonth() const;

    void save(bool rewritesPrescription);
    void remove();
    bool enterAdmission(const Visit &visit);
    void showPrice();
    void printStatement();
    void leave();

    VisitOnScreen screen_;
    ReviewList list_;
    QString claimMonth_;        // of the statement on screen
    bool isFromErrors_ = false; // where the visit on screen was chosen
    Sheet leftOut_;

    QWidget *content_, *side_, *history_;
    MonthChoice *month_;
    CodeCombo *KwaCombo, *BunCombo;
    Progress *progress_;
    PatientPane *patient_;
    frmChtDisease *diagnoses_;
    frmChtSlip *slip_;
    QTabWidget *AskListTab, *SumTab, *SelectTab;
    ClaimListView *AskListSpread;
    ClaimTotalsView *AskHapSp;
    QButtonGroup *AskHapRibbon;
    InpatientStrip *Sp_Inf_List;
    DayStrip *DaySp;
    StatementPage *statement_;
    FormPreview *form_;
    PastVisitList *past_;
    ErrorList *errors_;
    frmSumPrice *price_;

    QList<QAction *> menus_; // for the menu bar
    QMenu *Menu_Kwa;
    QAction *Menu_Age;
    QString programTitle_;
};
