#pragma once
#include "look/pane.h"
#include "reception/registration/registration.h"
#include "visit/panes/visitonscreen.h"

class DateField;
class FieldHelp;
class Form;
class PersonFields;
class frmPersonJoHap;

// The patient of the visit on screen: who he is and how he is insured, to read and to correct. A new patient
// is taken in here too.
//
// Whoever comes to the chart number begins with the next patient.
class frmChtPerson : public Pane
{
    Q_OBJECT
public:
    explicit frmChtPerson(VisitOnScreen &screen);

    // Whoever is typed or picked here: the main window knows in which department.
    std::function<VisitOnScreen::Opening(const QString &chtNo, const QDate &day)> open =
        [this](const QString &chtNo, const QDate &day) { return screen_.open(chtNo, day); };
    void setDepartment(Department department);

    Registration onForm();  // as it stands there now
    Registration asShown(); // without a checkup or a room that only the desk's lists know
    QString age() const;    // "34.2(남)"
    QDate day() const;
    // The open patient's visit of that day; without one, the next patient's day.
    void turnTo(const QDate &day);
    void next();
    void begin(const QString &last);       // after that patient, whom Enter opens again
    void typeNumber(const QString &first); // the next patient's, from its first digit
    void toName();                         // the keys
    bool hideHistory();                    // of his insurance; false when it isn't shown

    void save();
    bool keep();           // the same without a word, when something was changed
    void saveAndReceive(); // puts him on the waiting list
    // A chart is stored with the patient as he is stored, so corrections on the form are offered for saving
    // first. False when the user goes back to them.
    bool settle();

signals:
    void begun();                     // with the next patient
    void visitWanted();               // the keys go back to the one that stays open
    void dayChosen(const QDate &day); // by the user, or because a new one has begun
    void received(const QString &chtNo);

protected:
    bool eventFilter(QObject *field, QEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    Form *makeForm();
    void makeHelp();
    void fill();
    void showPatient();
    void setDay(const QDate &day);
    void followToday();
    bool findByNumber();
    bool findByName();
    bool completeId();
    bool isChanged() const;
    bool store(bool receive);
    bool storeAndGoOn(bool receive);

    VisitOnScreen &screen_;
    Registration registration_{Screen::Chart};
    QStringList shown_;     // the details as they were filled in
    bool isCalled_ = false; // by a double click whose button is still down
    QDate today_;
    PersonFields *fields_;
    DateField *day_;
    frmPersonJoHap *history_;
    FieldHelp *help_;
    Form *form_;
};
