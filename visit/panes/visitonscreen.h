#pragma once
#include "visit/visit.h"

#include <QDate>
#include <QObject>

// The visit that the doctor or the clerk has on screen. It is read as a whole, whichever panes are open; each
// pane shows a part of it, and is told when another one changes that.
//
//     connect(&screen, &VisitOnScreen::opened, this, &frmChtDisease::show);
//     screen.change([&](Visit &visit) { visit.diagnoses.makeMain(row); });
class VisitOnScreen : public QObject
{
    Q_OBJECT
public:
    const Visit &visit = held_; // without a patient nothing in it counts: visit.isOpen()
    VisitPolicy policy;         // set before the panes are made
    bool isProtected = false;   // patients see the screen
    Visit::Screens screens() const { return isProtected ? Visit::Screens::Protected : Visit::Screens::Open; }

    // The only way to change it. Afterwards the panes are told what is another one than before.
    void change(const std::function<void(Visit &)> &step);

    enum Opening { Opened, Unknown, Refused };
    // Unknown: nobody has this chart number. In that case, when it can't be read, and when the user goes back
    // to what he hasn't saved yet, the screen stays as it is.
    Opening open(const QString &chtNo, const QDate &day);
    Opening openPatient(const QString &chtNo) { return open(chtNo, {}); } // the slip then waits for a day
    bool close();                                                         // false when the user goes back
    // Asked before a new visit without orders is stored: it may come from a click beside the right day.
    bool isVisitMeant() const;
    // Asked before the visit is deleted, since nobody can go back to it then. Its own changes don't count.
    bool mayDelete();
    void drop(); // without asking: the visit was deleted
    // What would be lost with this visit: "챠트", "신상", "기록".
    QStringList unsaved();
    // Of a code that nobody knows: tells whose chart number it is, since what follows would go to the one on
    // screen. False when it is nobody's.
    bool namesPatient(const QString &code) const;
    void takePatient(const Class_Person &stored); // the patient was corrected

    // A note is stored at once, apart from the visit; without a text it is removed. False when that failed,
    // and the user knows it.
    bool store(HistoryNote note);
    bool addNote(const QString &text) { return store({visit.chtNo(), visit.ymd, 0, text}); }

signals:
    void opened(); // another visit, or none
    void patientChanged();
    void diagnosesChanged();
    void notesChanged();
    void ordersChanged(); // or anything else of VisitContent
    // Before the visit is left. A pane that holds something that isn't stored adds its word for it.
    void unsavedWanted(QStringList &what);

private:
    bool mayLeave(const QStringList &unsaved);
    Visit held_;
    bool opening_ = false;
};
