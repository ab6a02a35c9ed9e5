#pragma once
#include "look/pane.h"
#include "reception/registration/registration.h"

class DateField;
class Form;
class PersonFields;
class VisitOnScreen;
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

    Registration onForm(); // as it stands there now
    QString age() const;   // "34.2(남)"
    QDate day() const;
    void setDay(const QDate &day);
    void next();
    void toName();      // the keys
    bool hideHistory(); // of his insurance; false when it isn't shown

    void save();
    void saveAndReceive(); // puts him on the waiting list

signals:
    void begun();                     // with the next patient
    void dayChosen(const QDate &day); // by the user
    void received(const QString &chtNo);

protected:
    bool eventFilter(QObject *field, QEvent *event) override;

private:
    Form *makeForm();
    void fill();
    bool findByNumber();
    bool findByName();
    bool completeId();
    bool isComplete();
    bool store(bool receive);

    VisitOnScreen &screen_;
    Registration registration_;
    PersonFields *fields_;
    DateField *day_;
    frmPersonJoHap *history_;
    Form *form_;
};
