#pragma once
#include "platform/sheet.h"
#include "reception/registration/registration.h"

// The family of the patient on a form: everybody with the same insured person. Relatives who aren't patients
// yet are typed into its last row, and take over his address, telephones, classes and insurance.
class FamilyTree
{
public:
    enum Column { Relation = 1, ChartNo, Name, ResidentNumber, Message, Memo, StoredNo };

    // Answers the patient as the form has him now.
    explicit FamilyTree(std::function<Registration()> onForm);

    Sheet sheet;
    void setEditable(bool on);                 // otherwise rows are only chosen
    QString search();                          // what failed, if anything
    qint64 owed() const;                       // by the whole family
    qint64 owedBy(const QString &chtNo) const; // nothing when he paid in more

    void typed(int row, int column); // a Failure when it can't be taken
    bool isStored(int row) const { return !sheet.text(row, StoredNo).isEmpty(); }
    bool isPatientOnForm(int row) const;
    QStringList unsaved() const; // the names of typed relatives

    // As Registration::save(); the row then holds him as he is stored.
    Registration::Result save(int row);
    bool takeOut(int row);
    Registration::Result receive(int row); // on today's waiting list; a typed relative is saved first

private:
    Registration nobodyYet() const;
    Registration::Result save(int row, Registration &relative);
    void chartNoTyped(int row);
    void show(int row, const Class_Person &member);

    std::function<Registration()> onForm_;
    QHash<QString, Class_Person> members_; // as they are shown, by chart number
    QMap<QString, qint64> unpaid_;
};
