#pragma once
#include "look/pane.h"
#include "visit/pastvisits.h"
#include "visit/records/library.h"
#include "visit/saving/correction.h"

class LabPanel;
class PastVisitList;
class PickList;
class QStackedWidget;
class QTabBar;
class SheetView;
class VisitOnScreen;
class frmSelectInsert;

// The doctor's notebook: ten pages to look things up in and to pick from. What is picked goes into the slip
// as if it had been typed there. It opens at the past visits with each patient.
class frmChtSelect : public Pane
{
    Q_OBJECT
public:
    enum Page {
        Past,
        HistoryLines,
        Phrases,
        Diagnoses,
        Items,
        Routines,
        Errors,
        Order,
        Results,
        Capture,
        Pages
    };

    explicit frmChtSelect(VisitOnScreen &screen, const AdmissionEntry &enterAdmission = {});

    void SelectTab_Click_Public(Page page, bool noFocus = false);
    Page page() const;
    QWidget *pageWidget(Page page) const;

    void read();           // the patient's past and results, after a visit was stored or deleted
    void LabAll_Search();  // his results alone
    void Routine_Search(); // after a routine was stored or deleted
    void Form_Clear();     // of all that belongs to the department that was at work
    void openEditor();     // of the libraries, at the one in front

    // Where the user drew the lists apart, and the order panel's section: this workstation's own.
    void readOptions();
    void writeOptions() const;

    std::function<bool()> mayOrder = [] { return true; }; // asked before a click in the order panel counts

signals:
    void chosen(const PastLine &line, bool asOneRow);
    void picked(const QString &code);
    void written(const QString &text); // for the name of an empty row
    void boardsChanged();              // by the order panel, which keeps the keys
    void visitWanted(int setup, const QString &chtNo, const QDate &day);

private:
    void addPage(QWidget *page);
    void addLibraries();
    void addErrors(const AdmissionEntry &enterAdmission);
    void addOrderPanel();
    void readPast();
    QString elsewhere() const;

    VisitOnScreen &screen_;
    QTabBar *SelectTab;
    QStackedWidget *stack_;
    PastVisitList *list_;
    QMap<Page, PickList *> picks_;
    QMap<Page, int> shares_; // of the first list of a split page, in percent
    LabPanel *lab_;
    QMultiMap<Page, QPushButton *> commands_; // in the head while their page is in front
    frmSelectInsert *editor_ = nullptr;
};
