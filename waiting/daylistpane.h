#pragma once
#include "look/pane.h"
#include "waiting/daylist.h"
#include "waiting/daylistview.h"

class QMenu;
class QTabBar;

// A pane over a day's list: the tabs of the departments, the menu that filters it, and reading it.
class DayListPane : public Pane
{
    Q_OBJECT
public:
    DayListPane(const QString &name, DayList &list, const QString &emptyText,
                DayListView::Mark mark = DayListView::MovesOn);

    void setDay(const QDate &day); // and reads it
    void read();                   // what can't be read is told
    void choose(int row);          // as a double click does
    void pass(const QString &chtNo) { view_->pass(chtNo); }

    // Where he waits: the row's, or its tab's. None: an appointment with any.
    Department departmentOf(int row) const;
    void turnTo(int setup); // to the list of that department, unless it shows all

signals:
    // Double click or Enter. The department is departmentOf() the row.
    void patientChosen(const QString &chtNo, Department department);
    void changed(const WaitPayMessage &message); // by the user; the other workstations are to hear it
    void keysFree(); // after a tick by mouse or a menu, which may have interrupted something else

protected:
    SheetView *view() const { return view_; }
    virtual void fillMenu(QMenu &menu, int row) = 0; // row 0: none
    void addDepartments(QMenu &menu, const QString &title);
    void addRooms(QMenu &menu, const QString &title);
    void addFilter(QMenu &menu, const QString &title, const QMap<int, QString> &choices, int chosen,
                   const std::function<void(int)> &choose);

    QString allDepartments_; // the first choice among the departments

private:
    DayList &list_;
    DayListView *view_;
    QTabBar *tabs_;
};
