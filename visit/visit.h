#pragma once
#include "foundation/codes.h"
#include "foundation/records/insurance.h"
#include "visit/diagnoses.h"
#include "visit/orders.h"
#include "visit/records/notes.h"

#include <optional>

// What a visit consists of once it is stored, apart from its prices.
struct VisitContent {
    int insuranceClass = 0;
    int kind = 0; // VisitKind: first or return, by day, at night, on a holiday
    int specialCase = 0;
    Department department;
    // "2026-01-12", with "(공휴)" or "(20:15심야진료)" behind it. Empty: no visit is open.
    QString headText;
    bool isProtected = false; // left out of lists while screens are protected
    Diagnoses diagnoses;
    Orders orders;

    bool operator==(const VisitContent &) const = default;
};

// Where correcting a visit for its claim differs from writing it. The defaults are the doctor's.
struct VisitPolicy {
    bool linksDiagnoses = true;   // an item brings its diagnoses along
    bool inheritsValues = true;   // a typed order is proposed a usage, and may take values from the row above
    bool looksFarBack = true;     // a first visit is told by all visits of two years, not only by the insured
                                  // outpatient ones of two months
    bool carriesDiagnoses = true; // a month without diagnoses goes on with those of the last visit
    bool movesToRoom = true;      // a stored visit is saved as one of this workstation's room
    bool followsInsurance = true; // a stored visit is saved with what the patient's record says by now
    bool ordersAdmission = true;  // a new inpatient visit begins with the clinic's order for that
    bool reachesBoards = true;    // saving and deleting bring the departments' orders up to date
    // Every class but the outpatients of insurance and aid needs an admission of its own kind. Otherwise only
    // a ward fee needs one, and any that holds a bed will do.
    bool needsOwnAdmission = false;
    // A single order of the past is entered like a typed one: its linked items follow, and a department's
    // item gets the values that it had.
    bool typesPastOrders = false;
    bool asksForRetake = false; // in the slip's X-ray dialog; the doctor orders a retake from the order panel
    bool repeatsHidden = true;  // a protected visit can be repeated, and hidden orders come along
    // Notes, abbreviations and lists of codes in the name, picking and filling down in the usage, counting up
    // with the mouse, and the keypad.
    bool hasShortcuts = true;
    Screen wording = Screen::Slip; // of the classes and kinds
    // Otherwise it is one of many in a run: it comes without its notes, a day without a slip gives no visit,
    // and a question says whom it is about.
    bool isOnScreen = true;

    static VisitPolicy claims()
    {
        return {.linksDiagnoses = false,
                .inheritsValues = false,
                .looksFarBack = false,
                .carriesDiagnoses = false,
                .movesToRoom = false,
                .ordersAdmission = false,
                .reachesBoards = false,
                .needsOwnAdmission = true,
                .typesPastOrders = true,
                .asksForRetake = true,
                .repeatsHidden = false,
                .hasShortcuts = false,
                .wording = Screen::Claims};
    }
    static VisitPolicy batch()
    {
        return {
            .carriesDiagnoses = false, .movesToRoom = false, .followsInsurance = false, .isOnScreen = false};
    }
};

// A patient's visit of one day, as one object. A program has one on screen: its panes are views of it and
// write into it, and it is whole whichever of them are open. Opened by the patient header, the waiting
// list and the date box, changed by the panes and by OrderEntry, stored by saveVisit().
class Visit : public VisitContent
{
public:
    // Protected: while the screens are turned to the patient, a protected visit keeps its
    // orders to itself.
    enum class Screens { Open, Protected };

    Visit() = default;
    // Reads everything anew. A day without a slip gives a new visit, classified, with the patient's last
    // diagnoses; that may ask one question. Without a day there is only the patient. Throws DbError: then
    // there is no visit, not a new one.
    static Visit open(const QString &chtNo, const QString &ymd, Screens screens = Screens::Open,
                      const VisitPolicy &policy = {});

    bool hasPatient() const { return !patient.Rec_Name->isEmpty(); }
    bool isOpen() const { return hasPatient() && !headText.isEmpty(); }
    void take(const Class_Person &stored); // the patient was corrected. Throws DbError once he is taken.
    bool changed() const { return static_cast<const VisitContent &>(*this) != stored_; }
    void setUnchanged() { stored_ = *this; } // after a save
    Visit beforeChanges() const;

    // Both are read when the visit opens, and again after they were entered. Throw DbError.
    void readWeight();
    // Takes over the answers that came or changed since they were last read, and names them:
    // "예진 : '기침' → '기침 3일'". One that the doctor deleted or reworded meanwhile stays so.
    QStringList readPreExam();
    QStringList readPreExam(const Database &chart);
    bool takesPreExam() const;

    // Before a save: what another workstation has changed of the patient holds, except where something else
    // was typed into this visit. Nothing when he is as he was; else what this visit gets by it, perhaps
    // nothing: "보험증번호 : '1' → '2'". Throws Failure, also when he was deleted.
    std::optional<QStringList> followPatient();
    // The same of the insurance that another workstation has typed for this visit alone.
    QStringList followSlip(const Class_Slip &now);
    void takeStored(const Class_Slip &slip); // as it was read or written

    // Has another workstation stored or deleted this visit since? A save asks inside its transaction.
    bool changedElsewhere(const Class_Slip &now) const;
    bool changedElsewhere(const Database &chart) const;
    // All visits of a month and claim class share their diagnoses, so a save writes only what its doctor
    // decided. Where she left one as it was, what is stored by now holds, and so does its order unless she
    // chose another main diagnosis. May be more than fit.
    struct MonthDiagnoses {
        QList<DiagnosisLine> lines;
        bool clash = false; // the doctor changed what another workstation has changed meanwhile
    };
    MonthDiagnoses diagnosesOfTheMonth(const Database &chart) const;

    Class_Person patient;       // with the insurance slots; what a clerk types here is for this visit alone
    Class_Person storedPatient; // as he was read
    QString ymd;
    QString openedAt; // YYYYMMDDHH:MM:SS
    VisitPolicy policy;
    QList<HistoryNote> notes;
    bool isStored = false;       // there is a slip of this day
    bool isHidden = false;       // its orders were not read, so it can't be saved
    float weight = 0;            // the latest until this day, where doses go by it; 0 when unknown
    QList<SlipLine> storedLines; // the slip as it was read: another workstation may store another since
    int storedRoom = 0;
    int kindByRule = 0;              // any other was chosen by hand
    std::optional<float> storedDays; // see daysOfTheDay()
    bool hadDiagnoses = false; // the month had its own; otherwise they were carried over from the last one
    QString pastUntil;       // the day from which the patient's past is listed, when that is not the visit's
    int physiotherapies = 0; // of all patients this day, when the clinic counts them

    const QString &chtNo() const { return patient.Rec_ChtNo; }
    // By which it is claimed: of the record on this day. A stored visit keeps its own where the record
    // doesn't reach back to it, and where the policy leaves a clerk's corrections alone.
    Entitlement insurance() const;
    bool hasNewInsurer() const; // since it was stored

    float age() const; // years.months, -1 when it can't be told
    int usualSpecialCase() const;
    // For how long its routines give oral drugs, where the doctor chooses that each day; else 0. A visit that
    // was stored with one goes by what its claim remembers, whoever saves it on whatever day.
    float daysOfTheDay() const;

private:
    QStringList follow(const Class_Person &corrected);
    QStringList followClass(const Class_Person &before);

    VisitContent stored_;
    QStringList preExam_;         // the answers as they were last read
    QStringList storedFor_;       // name and resident number on the slip
    Entitlement storedInsurance_; // and what it says of the insurance
};

inline const QString changedElsewhereText = "이 챠트를 읽은 다음에 다른 컴퓨터에서 저장하거나 지웠습니다.";

// Where else the patient was on this day: " <05.정형외과-제2진료실>" for each other department with a slip.
QString otherDepartments(const QString &chtNo, const QString &ymd);
