#pragma once
#include "foundation/record.h"

// The ward's one table (Path_IpInf) holds two kinds of rows: the patients' admissions, and the beds, which
// keep their notes in an admission's columns. Dates are YYYYMMDD.
class WardRow : public TableRow
{
public:
    WardRow();
    static constexpr char bedCode[] = "roomsetup"; // in place of a chart number

    Text Rec_Key{this, "Key", 30};
    Text Rec_Code{this, "Code", 15};
    Text Rec_Nm{this, "Nm", 12};
    Text Rec_No{this, "no", 5};
    Number Rec_Bun{this, "Bun"}; // Admission::Kind
    Text Rec_Inil{this, "inil", 8};
    Text Rec_Outil{this, "outil", 8};
    Number Rec_Jinkulga{this, "Jinkulga"};     // outcome, for car insurance
    Number Rec_Chirokulga{this, "Chirokulga"}; // and of an industrial accident, as are the next five
    Text Rec_Startil{this, "Startil", 8};      // first treatment
    Text Rec_Sungil{this, "Sungil", 8};        // approval
    Text Rec_Balil{this, "Balil", 8};          // the accident
    Text Rec_Officenm{this, "Officenm", 60};   // employer
    Text Rec_Dispart{this, "dispart", 12};     // injured part
    Text Rec_Room{this, "IpBil", 10};
    Text Rec_Bed{this, "Iproom", 10};
    Text Rec_ChoStartil{this, "ChoStartil", 8}; // the period that is claimed
    Text Rec_ChoEndil{this, "ChoEndil", 8};
    Text Rec_ClaimMonth{this, "ascode", 15}; // YYYYMM
    Number Rec_InsurerKind{this, "AsCodeBun"};
    Text Rec_Nursenm{this, "Nursenm", 12};
    Text Rec_Drnm{this, "Drnm", 12};
    Number Rec_Discharged{this, "tn1"}; // 1: confirmed, the bed is free
    Number Rec_Department{this, "tn2"}; // its place in the list of departments
    Number Rec_Tn3{this, "tn3"}, Rec_Tn4{this, "tn4"}, Rec_Tn5{this, "tn5"};
    Family<Text, 5> Rec_Tt{this, "tt", 10};
};

// One stay of a patient, or a course of outpatient treatment that is claimed as one. His are numbered from 1.
class Admission : public WardRow
{
public:
    enum Kind { General, Insured, CarOut, CarIn, AccidentOut, AccidentIn, DutyOut, DutyIn, Aid1, Aid2 };

    Admission() = default;
    Admission(const QString &chtNo, int number); // empty but for its key

    int number() const { return Rec_No->toInt(); }
    bool holdsBed() const;
    bool covers(int insuranceClass) const; // a visit of this class is billed under its kind
};

// "Code = ? order by no"; beds are left out. Throws DbError.
QList<Admission> admissionsWhere(const Database &ward, const QString &condition, const Values &values = {});

// One bed of the ward. Its texts are in capitals.
class Bed : public WardRow
{
public:
    enum Note { Guardian, Contact, Diagnosis, Operation, Memo, Notes };

    Bed() = default;
    Bed(const QString &room, const QString &bed);

    Text &note(int which);
};
