#pragma once
#include "look/pane.h"
#include "reception/registration/registration.h"

class DateField;
class FieldHelp;
class Form;
class PersonFields;
class QPushButton;
class VisitCalendar;
class frmPersonJoHap;

// Reception's patient form: finds a patient or takes a new one in, and puts him on the waiting list.
//
// Whoever comes to the chart number begins with the next patient: the form empties itself and proposes a
// number.
class frmPerson : public Pane
{
    Q_OBJECT
public:
    frmPerson();

    Registration onForm(); // as it stands there now
    bool hasPatient();     // somebody with a name, stored or not
    QDate day() const { return registration_.day; }
    QString age() const; // "34.2(남)"
    // Before another one comes. False when the receptionist goes back to what another pane still holds of
    // this one.
    std::function<bool()> mayLeave = [] { return true; };

    // The department is the one where he waits; none: none in particular.
    bool open(const QString &chtNo, const QDate &day = {}, Department department = {});
    void next();                           // to the chart number of the next patient
    void typeNumber(const QString &first); // the same, with its first digit
    void toName();                         // where the next patient's number may be typed, too
    void typeOn();                         // where something else has interrupted the user
    // Before a list or a card brings another one: what is typed may be lost. His own card asks nothing, and
    // what is typed of him stays.
    bool mayGoOn(const QString &card = {});

    void saveAndReceive();
    void save();
    bool keep(); // the same, but he stays on the form
    void remove();
    void showHistory(); // of his insurance, or hides it
    bool hideHistory(); // false when it wasn't shown

    void setDepartment(Department department);
    void showDebt(); // of a known patient, as it is now
    void keepBookedNumber() { registration_.keepBookedNumber(); }

signals:
    void patientChanged();             // another one is on the form, or none
    void dayChanged(const QDate &day); // of the visit
    void received(const QString &chtNo);
    void departmentChosen(Department department); // by the user
    void left();                                  // by the patient, before the next one comes

protected:
    bool eventFilter(QObject *field, QEvent *event) override;

private:
    Form *makeForm();
    bool isEmpty();
    bool isChanged() const;
    bool begin(); // with a new patient
    void propose();
    void clear(const QDate &day);
    bool find(const QString &chtNo);
    void show();
    void setDay(const QDate &day);
    void followToday();

    bool findByNumber();
    bool findByName();
    bool checkResidentNumber();
    void finish(const Registration::Result &result, bool isDone);

    Registration registration_;
    QStringList shown_; // what stood in the fields before the user typed
    QDate today_ = registration_.day;
    PersonFields *fields_;
    DateField *day_;
    QPushButton *receive_;
    VisitCalendar *calendar_;
    FieldHelp *help_;
    frmPersonJoHap *history_;
    Form *form_;
};
