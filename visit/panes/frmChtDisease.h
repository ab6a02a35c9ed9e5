#pragma once
#include "look/pane.h"
#include "look/sheetview.h"

class Diagnoses;
class QKeyEvent;
class QMenu;
class VisitOnScreen;

// The diagnoses of the visit on screen. Enter in the first column looks up what was typed there, "?"
// searches, and so does a name typed in place of a code or into an empty row.
class frmChtDisease : public Pane
{
    Q_OBJECT
public:
    explicit frmChtDisease(VisitOnScreen &screen);

    void fillMenu(QMenu &menu); // the commands on the current row

private:
    enum Column {
        Code = 1,
        Name,
        Started,
        Surgery,
        Department,
        Outcome,
        SpecialCode,
        Cause,
        Kind,
        Arrival,
        Admission,
    };
    static QList<Sheet::Column> columns();

    void fill();
    void show(int row);
    void change(const std::function<void(Diagnoses &)> &step);
    void take(int row, int column);
    void search(int row, const QString &name);
    void enter(int row, const QString &typed);
    bool takesCode(const QString &name);
    void refuse(const QString &why, SheetView::Refusal how = SheetView::Marked);
    void pressed(int row, int column, QKeyEvent *key);
    void showMenu(int row, const QPoint &at);
    void walk(int row, int column, bool back);
    bool beginTyping();

    VisitOnScreen &screen_;
    Sheet sheet_;
    SheetView *view_;
};
