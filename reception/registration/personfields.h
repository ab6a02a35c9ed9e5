#pragma once
#include "foundation/codes.h"
#include "look/fields.h"

class Class_Person;
class Form;
class QLabel;
class Registration;
class Text;

// One of the patient's five classes. A stored value that the list doesn't know stays until the user chooses.
class ClassCombo : public CodeCombo
{
    Q_OBJECT
public:
    explicit ClassCombo(const QStringList &texts, QWidget *parent = nullptr);
    int value() const { return isChosen_ ? currentIndex() : stored_; }
    void setValue(int stored, int place);
    void takeShown() { isChosen_ = true; } // as if the user had chosen it
    bool isChosen() const { return isChosen_; }

private:
    int stored_ = 0;
    bool isChosen_ = false;
};

// The fields of a patient and what Enter does in them. Reception and chart place them in forms of their own:
//
//     form->add("수진자명", fields->name);
//     ...
//     fields->attach(form);
//
// show() fills them from a registration, into() writes what they hold back into it.
class PersonFields : public QObject
{
    Q_OBJECT
public:
    PersonFields(Screen screen, QWidget *parent);
    void attach(Form *form);
    // Before a save: as into(), with the day and the code that were typed last. False when the user has
    // something to mend first.
    bool isComplete(Registration &registration, DateField *day);
    void takeLists(); // rooms and exam kinds, when another department's settings are in use

    void show(const Registration &patient);
    void into(Registration &patient);
    // The next patient's number, where the keys are in that field. A question that came before may have taken
    // more keys than `taken`, the rest of the number: then it is typed once more, from its first digit on.
    void beginNumber(const QString &first, int taken);
    // What stands in the fields after number and name, to tell whether it changed.
    QStringList details() const;
    QStringList texts() const;      // without the classes, which are chosen for the next visit alone
    void showAge(const QDate &day); // from the resident number as it is typed

    DashedField *chtNo, *post;
    QLineEdit *name, *tel, *tel2, *addr1, *addr2;
    MaskField *id, *insuredId;
    ClassCombo *insuranceClass, *specialCase, *examKind, *department, *room;
    DateField *insuredFrom;
    QLineEdit *insurer, *insurerName, *card, *insured, *insurerKind, *relation, *mutualNo, *mutualName;
    NoteField *message, *memo;
    QLabel *age, *status; // computed, and the text of tt1

signals:
    // The keys came to the chart number by key or mouse. When a window or a list above the form closes, the
    // user is where he was.
    void nextWanted();

protected:
    bool eventFilter(QObject *field, QEvent *event) override;

private:
    struct Column {
        QLineEdit *field;
        Text &(*of)(Class_Person &patient);
        QString known = {}; // what both hold
    };
    bool takeAddress();
    bool leaveAddress();
    bool searchAddress();
    void takeInsurer();
    bool guessKind();
    bool copyInsured();
    void correctInsured();

    const Screen screen_;
    Form *form_ = nullptr;
    QList<Column> columns_;
    int shownClass_ = 0; // before an insurer was typed
    bool isInsurerTyped_ = false;
    QString ownName_, ownId_; // what the insured person has of the patient
};
