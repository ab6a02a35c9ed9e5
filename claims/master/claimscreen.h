#pragma once
#include "claims/master/difffee.h"
#include "fee/month/claimlistview.h"
#include "platform/longrun.h"

class CodeCombo;
class MonthChoice;
class Pane;
class Progress;
class QBoxLayout;
class QMenu;

// What the clerk has chosen to work on.
struct ClaimChoice {
    const Class_Setup *setup = nullptr; // the department's
    QString month = {};                 // YYYYMM
    int filter = 0;                     // InsurerFilter
    int kind = 0;                       // ClaimKind
};

// The rows of the differential fee: two that the clerk types, and what follows from them.
class DiffFeeView : public SheetView
{
    Q_OBJECT
public:
    DiffFeeView();
    WorkingDays days();
    void showDays(const WorkingDays &days); // without figures
    void showFigures(const std::optional<DiffFeeFigures> &figures);

private:
    Sheet sheet_;
};

// What the screens for master, EDI, diskette and paper have in common. The clerk chooses month, department,
// insurers and kind, reads the candidates with their totals, moves claims into the second list and has
// something built from them. Both lists belong to the choice that they were read for.
class ClaimScreen : public QWidget
{
    Q_OBJECT
public:
    ClaimChoice choice() const;           // as the combos stand
    void read();                          // "Open(F3)"
    void build();                         // the main button
    void shareChoice(ClaimScreen *other); // month, department and kind are chosen once for both

signals:
    void departmentChosen();

protected:
    ClaimScreen(const QString &title, const QString &buildText, ClaimListView::Source source);

    // Both may throw a Failure, which the clerk is told. A read that was stopped answers nothing.
    virtual std::optional<ClaimList> readList(const ClaimChoice &choice, LongRun &run) = 0;
    virtual void buildFrom(const ClaimChoice &choice, LongRun &run) = 0;
    virtual bool hasWork() const { return true; } // without any the main button does nothing

    // For the menus of the two lists. Only claims of a master are moved.
    void moveAll(const std::function<bool(int ClaimClassCode)> &wanted = {}); // replaces the second list
    void move(const QList<ClaimRow> &rows);                                   // adds those that it lacks
    void takeOut(const QList<int> &rows); // of the second list, from the top

    // Works the differential fee out, shows it and keeps the typed days for the month.
    std::optional<DiffFeeFigures> updateDiffFee(const ClaimChoice &choice);

    // For diskette and paper, which know neither the differential fee nor omitted claims.
    void keepToOlderClaims();
    void addControl(QWidget *control); // before the main button

    enum List { Candidates, Selected };
    ClaimListView *AskListSp[2];
    QMenu *menus_[2]; // of a right click on each; empty at first
    DiffFeeView *ChadungSp;
    QBoxLayout *ownPart_; // what only one screen has goes here, beside totals and differential fee
    ClaimChoice readFor_; // of both lists

private:
    class Run;
    void addChoices(QBoxLayout *line);
    void addButtons(QBoxLayout *line, const QString &buildText);
    Pane *listPane(List which, const QString &name, const QString &emptyText);
    Pane *totalsPane();
    Pane *leftOutPane();
    void addLeftOut(const QString &note);
    void inRun(const std::function<void(LongRun &)> &work);
    bool isReadFor(const ClaimChoice &choice) const;

    MonthChoice *month_;
    CodeCombo *KwaCombo, *BunCombo, *AskBunCombo;
    ClaimTotalsView *AskHapSp;
    Progress *progress_;
    const ClaimListView::Source source_;
    Sheet leftOut_;
    QStringList leftOutOfList_;
    Pane *leftOutPane_, *diffFeePane_;
    QBoxLayout *controls_, *sums_;
};
