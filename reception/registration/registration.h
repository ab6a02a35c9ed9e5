#pragma once
#include "foundation/codes.h"
#include "foundation/records/insurance.h"
#include "foundation/selection.h"

// The patient on a registration form and what is done with him. Reception's button, menu, toolbar and family
// tree and the chart's patient header all work through this class, and only fill it and show it.
//
// Each step follows only when the one before it succeeded, and other workstations hear of a visit only after
// it was written.
class Registration
{
public:
    explicit Registration(Screen screen = Screen::Reception) : screen_(screen) { clear(); }

    Class_Person patient; // Finded: he is registered, and saving edits him. A new one never replaces another.
    InsuranceSlots history; // as stored; slot 5 of the patient is what the form shows and joins it when saved
    QDate day;              // of the visit

    void clear(); // a new patient, today
    // The next chart number, when the program gives them. Answers after which one it comes, else "".
    QString proposeNumber();
    // Not one that was typed, or that he has already: it may still go to somebody else.
    bool hasProposedNumber() const
    {
        return !patient.Finded && !proposed_.isEmpty() && patient.Rec_ChtNo == proposed_;
    }
    void keepBookedNumber();         // an appointment may have been made under the one that was proposed
    bool open(const QString &chtNo); // false: nobody was found, and the form stays as it is
    void open(const Class_Person &found);
    // Such a visit is on no waiting list: checkups stand apart, in one file for all years.
    bool isCheckup() const { return patient.Rec_Gb(Class_Person::Exam) > 10; }
    // The one that the claims go on with, when the entered one is older and says something else.
    std::optional<Entitlement> newerInsurance() const;
    const Class_Person &asRead() const { return read_; } // before the user changed anything
    // For the payment window. A new patient isn't handed on: his number may still go to somebody else.
    Selection selection(const QString &ageText) const;

    struct Result {
        bool saved = false;
        bool listed = false;
        QString openInstead;    // number or resident number is another patient's, whom the user wants to see
        QString movedFrom = {}; // the proposed number, which another desk gave away meanwhile
    };
    Result save();           // the patient alone
    Result saveAndReceive(); // then puts him on the waiting list and calls him on the displays
    bool enterVisit();       // the waiting list alone, for a patient who is stored

    // When a new patient's resident number is another's already, the same: it may be the same man. A "no"
    // holds until the form is cleared.
    QString offerSameResident();
    // Shows whose a chart number is; answers it when the user wants to go there.
    static QString offerOwner(const Class_Person &owner);

private:
    void store(Result &result);
    bool add();
    void refuseNumber(Result &result) const;
    bool acceptsResidentNumber() const;
    bool acceptsOlderInsurance() const;
    QDate dayOfVisit() const;

    Screen screen_;
    Class_Person read_;
    QString proposed_;        // his number unless the user typed another: it moves on when somebody took it
    QString namesake_;        // whom the user said he isn't, in spite of the same resident number
    bool firstVisit_ = false; // he was new, and no visit tells it yet
};
