#pragma once
#include "fee/month/storedstatement.h"
#include "look/pane.h"

#include <QDate>

class ClaimListView;
class ClaimTotalsView;
class Progress;
class QMenu;
class QSplitter;

// A month's claims and their totals in the doctor's chart. A right click on a claim opens its first visit, a
// double click also its statement.
class frmChtAskList : public Pane
{
    Q_OBJECT
public:
    frmChtAskList();
    ~frmChtAskList() override;

    void fillListMenu(QMenu &menu);
    void read();
    void goToPatient(const QString &chtNo); // the keys stay where they are

    // The main window opens a visit in the department of these settings. False when the doctor stays with
    // what she has on screen, or may not see it.
    std::function<bool(int setup, const QString &chtNo, const QDate &day)> openVisit;
    std::function<bool()> isProtected; // patients see the screen: no statement with a protected visit

signals:
    void statementRead(const ShownStatement &statement);

protected:
    bool event(QEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void popUp(void (frmChtAskList::*fill)(QMenu &), const QPoint &at);
    void fillTotalsMenu(QMenu &menu);
    void restoreSplit();
    QString choiceText() const; // "2026-02 [01.내과]"
    bool openClaim(int row);
    void ShowStoredStatement(int row);

    QSplitter *splitter_;
    ClaimListView *AskListSpread;
    ClaimTotalsView *AskHapSp;
    Progress *progress_;
    bool wasShown_ = false;

    // What the next reading takes.
    int year_, month_;
    int Kwa = 0; // place in the menu of departments
    int Bun;     // InsurerFilter
    // What the list was read from.
    int listSetup_ = 1;
    QString listReport_;
};
