#pragma once
#include "fee/month/claimrow.h"
#include "look/sheetview.h"

#include <QElapsedTimer>

class CodeCombo;

CodeCombo *departmentCombo(); // the clinic's departments; hidden when it has only one

// A list of claims on screen, in the claims program and in the chart. Several rows can be marked at once.
//
// What is typed is a whole chart number. Until it is one of the list's no row is marked, so that Enter never
// opens a neighbour. An empty list leaves it to the window.
class ClaimListView : public SheetView
{
    Q_OBJECT
public:
    enum Source { Visits, Master }; // a list from the master also has the sums of its statements
    enum Column {
        Start = 1, // two check marks, in lists from the master
        End,
        Class,
        ChtNo,
        Name,
        Share,
        Total,
        Insurer,
        Patient,
        Department,
        Days,
        So1,
        So2,
        Ga,
        PGa,
        Claimed,
        VisitCount,
        Fund,
        Substitute,
    };
    explicit ClaimListView(Source source = Visits, QWidget *parent = nullptr);

    void setClaims(const QList<ClaimRow> &claims);
    const QList<ClaimRow> &claims() const { return claims_; } // row n is claims()[n - 1]
    QList<int> markedRows() const;                            // from the top
    QList<ClaimRow> markedClaims() const;

    // A cell's tip. Without it the class column shows the class's name, and the others their title.
    std::function<QString(const ClaimRow &claim, int column)> tip;

    QString tipAt(int row, int column) const;

    bool goToPatient(const QString &chtNo); // his first claim; false when he has none
    void FindCodeInList();                  // asks for a patient and goes to his first claim

protected:
    bool viewportEvent(QEvent *event) override;
    void keyPressEvent(QKeyEvent *key) override;

private:
    Sheet sheet_;
    QList<ClaimRow> claims_;
    QString number_; // as far as it is typed
    QElapsedTimer sinceDigit_;
};

// The totals of one group of insurers: both parts, inpatients and outpatients.
class ClaimTotalsView : public SheetView
{
    Q_OBJECT
public:
    enum Shape { Wide, Tall }; // the three parts are its rows, or its columns
    explicit ClaimTotalsView(Shape shape = Wide, QWidget *parent = nullptr);
    static QStringList groupNames(); // "보험 총 합계", by ClaimTotals::Group

    void setTotals(const ClaimTotals &totals); // stays with its group
    void showGroup(int group);

private:
    const Shape shape_;
    Sheet sheet_;
    ClaimTotals totals_;
    int group_ = ClaimTotals::Insurance;
};
