#pragma once
#include "claims/master/difffee.h"
#include "fee/month/claimlistview.h"
#include "look/pane.h"
#include "platform/longrun.h"

class CodeCombo;
class Progress;
class QBoxLayout;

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
class ClaimScreen : public Pane
{
    Q_OBJECT
public:
    ClaimChoice choice() const; // as the combos stand
    void read();                // "Open(F3)"
    void build();               // the main button

protected:
    ClaimScreen(const QString &title, const QString &buildText, ClaimListView::Source source);

    // Both may throw a Failure, which the clerk is told. A read that was stopped answers nothing.
    virtual std::optional<ClaimList> readList(const ClaimChoice &choice, LongRun &run) = 0;
    virtual void buildFrom(const ClaimChoice &choice, LongRun &run) = 0;

    // For the menus of the two lists.
    void moveAll(const std::function<bool(int ClaimClassCode)> &wanted); // replaces the second list
    void move(const QList<ClaimRow> &rows);                              // adds those that it lacks

    // Works the differential fee out, shows it and keeps the typed days for the month.
    std::optional<DiffFeeFigures> updateDiffFee(const ClaimChoice &choice);

    ClaimListView *AskListSp[2]; // candidates and selected claims
    DiffFeeView *ChadungSp;
    QBoxLayout *ownPart_; // beside totals and differential fee, for what only one screen has

private:
    QWidget *choices();
    QWidget *buttons(const QString &buildText);
    void inRun(const std::function<void(LongRun &)> &work);
    bool isReadFor(const ClaimChoice &choice) const;

    CodeCombo *YYCombo, *MMCombo, *KwaCombo, *BunCombo, *AskBunCombo;
    ClaimTotalsView *AskHapSp;
    Progress *progress_;
    const ClaimListView::Source source_;
    ClaimChoice readFor_;
};
