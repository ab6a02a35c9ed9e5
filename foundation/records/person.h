#pragma once
#include "foundation/record.h"

#include <QDate>

// A patient. The five insurance slots are ordered by date: slot 5 is the entitlement in force.
class Class_Person : public Record
{
public:
    Class_Person();

    Text Rec_ChtNo{this, "Code", 15};
    Text Rec_Ymd{this, "Ymd", 8}; // first registration
    Text Rec_Name{this, "Nm", 12};
    Text Rec_Id{this, "Id", 15}; // resident number, 13 digits
    Text Rec_Tel{this, "Tel", 20};
    Text Rec_Post{this, "Post", 6};
    Text Rec_Addr1{this, "Addr1", 50};
    Text Rec_Addr2{this, "Addr2", 50};
    Text Rec_Mv{this, "Mv", 60};   // message; "%10%..." gives a discount
    Text Rec_Mm{this, "MM", 60};   // memo
    Text Rec_Pid{this, "Pid", 15}; // patients with the same one are a family
    enum Gb {
        Insurance = 1, // InsuranceClass
        Dept,          // its place in the list of departments
        Special,       // its place in the list of special cases
        Exam,          // ExamKind
        Room,
    };
    Family<Number, 5, Gb> Rec_Gb{this, "gb"};
    Family<Text, 5> Rec_JoHap_Ymd{this, "jk", 8};
    Family<Text, 5> Rec_JoHap_Code{this, "jh", 15};
    Family<Text, 5> Rec_JoHap_Name{this, "jhnm", 20};
    Family<Text, 5> Rec_JoHap_Id{this, "jhid", 15};
    Family<Text, 5> Rec_JoHap_PNm{this, "pnm", 12};
    Family<Number, 5> Rec_JoHap_Fm{this, "fm"};
    Family<Number, 5> Rec_JoHap_Br{this, "jhbr"};
    // The day YYYYMMDD on which each department saw him last before it kept its visits here.
    Family<Number, 5> Rec_LastBefore{this, "tn"};
    enum Tt {
        CardChecked = 1, // when the insurance card was last seen
        MutualAidCode,
        MutualAidName,
        SecondTel,
        SortNumber, // the chart number set to the right, by which lists sort patients
    };
    Family<Text, 5, Tt> Rec_Tt{this, "tt", 10};

    // Set before Find, which computes the age on this day.
    QDate CurDate;
    QString Age; // years.months, or "계산불능"
    QString Sex; // "남", "여"
    float Discount = 0;
    void Age_Calc();

    int insuranceSlot(const QString &ymd) const;       // the one in force on that day, 0 when none is
    bool isInsuredOnlyAfter(const QString &ymd) const; // the record can't tell what he had on that day

    void Clear() override;
    // Becomes a copy of a patient as he is stored, so that a save writes only what changes from now on.
    void take(const Class_Person &patient);

protected:
    void afterLoad() override;
    bool mayStore() const override { return !Rec_Name->isEmpty(); }
    Database::Mode writeMode() const override { return Database::Exclusive; }
};
