#pragma once
#include "foundation/record.h"

class Class_Setup;

// An ordered item's or a diagnosis' code without the mark that may follow it, as its master knows it.
QString masterCode(const QString &code);

// An insurer.
class Class_JoHap : public Record
{
public:
    Class_JoHap();
    Text Rec_Code{this, "Code", 15};
    Text Rec_Name{this, "Nm", 30};
    Number Rec_Gb{this, "Gb"}; // insurer kind
    Family<Number, 2> Rec_Tn{this, "tn"};
    Family<Text, 2> Rec_Tt{this, "tt", 10};
};

// The months of a year in which a patient has a stored chart.
class Class_Month : public Record
{
public:
    Class_Month();
    Text Rec_Code{this, "Code", 15};
    Text Rec_YY{this, "YY", 4};
    Family<Flag, 12> Rec_Month{this, "month"};
    Family<Number, 2> Rec_Tn{this, "tn"};
    Family<Text, 2> Rec_Tt{this, "tt", 10};

    bool Delete() = delete; // FindItem names no row here

protected:
    Values findKey() const override { return writeKey(); }
};

// A diagnosis of the classification from which doctors pick.
class Class_Disease : public Record
{
public:
    Class_Disease();
    Text Rec_Code{this, "Code", 10}; // with a dot after its third character
    Text Rec_Nmk{this, "Nmk", 60};
    Text Rec_Nme{this, "Nme", 60};
    Text Rec_MyCode{this, "Mycode", 10};
    Number Rec_Kwa{this, "Kwa"};
    enum Tn { AlwaysReturn = 1 }; // visits for it are always return visits
    Family<Number, 2, Tn> Rec_Tn{this, "tn"};
    Family<Text, 2> Rec_Tt{this, "tt", 10};

    // As a visit has it stored, without its mark: by the classification's code or by the clinic's own.
    bool loadStored(const Database &master, const QString &code);
};
// A visit's diagnosis as the classification names it, for rules and for papers that others read. Only where
// the clinic types codes of its own this looks into the master. Throws DbError.
QString classifiedCode(const QString &stored, const Class_Setup &setup);
QString classifiedCode(const QString &stored); // of the department at work

// An appointment. One for each patient and day.
class Class_Reserve : public Record
{
public:
    Class_Reserve();
    Text Rec_Key{this, "Key", 30}; // date and chart number
    Text Rec_Code{this, "Code", 15};
    Text Rec_Ymd{this, "Ymd", 8};
    Text Rec_Nm{this, "Nm", 12};
    Text Rec_Mem{this, "Mem", 50}; // what the appointment is for
    Text Rec_No{this, "no", 2};
    Text Rec_Tme{this, "Tme", 10}; // HHMMSS; older rows HH:MM:SS
    enum Gb { Dept = 1, Room, SupportRoom };
    enum Tn { State = 1 };                 // 1 booked, 0 taken off, 9 visited
    enum Tt { IdBirthDate = 1, IdSerial }; // the resident number's two parts
    Family<Number, 5, Gb> Rec_Gb{this, "gb"};
    Family<Number, 2, Tn> Rec_Tn{this, "tn"};
    Family<Text, 2, Tt> Rec_Tt{this, "tt", 10};

protected:
    Values findKey() const override;
    Values writeKey() const override;
};

// A fee item, drug or material, with its dated prices. Find answers which dose, price, name and claim code
// hold on the day ChkYmd for a patient of this age or weight: the _Ok members.
class Class_Medi : public Record
{
public:
    Class_Medi();
    Text Rec_Code{this, "Code", 8};
    Text Rec_Unit{this, "Unit", 20}; // ">", ">=" or "=" and a number: a rule for the dose
    Number Rec_Nc{this, "Nc"};
    Number Rec_Fixs{this, "fixs"};
    enum Br { Class = 1, Modifier, Receipt, Type }; // ItemClass, FeeModifier, ReceiptGroup, PriceType
    Family<Number, 7, Br> Rec_Br{this, "br"};
    Family<Text, 5> Rec_PCode{this, "pcode", 8}; // items that come with this one
    Family<Text, 5> Rec_DCode{this, "dcode", 8}; // diagnoses that come with it
    Family<Text, 5> Rec_Age{this, "age", 10};    // slots by age or weight: up to this one
    Family<Text, 5> Rec_Dos{this, "dos", 10};
    Family<Text, 5> Rec_Day{this, "day", 10};
    Family<Text, 5> Rec_Jg{this, "jg", 10};
    Family<Text, 5> Rec_Jk{this, "jk", 8};        // price revisions: from this day on
    Family<Single, 5> Rec_Price1{this, "price1"}; // material
    Family<Single, 5> Rec_Price2{this, "price2"}; // procedure
    Family<Single, 5> Rec_Price3{this, "price3"}; // general, for the uninsured
    Family<Single, 5> Rec_Price4{this, "price4"}; // industrial accident
    Family<Single, 5> Rec_Price5{this, "price5"}; // car insurance
    Family<Text, 5> Rec_Nmk{this, "nmk", 50};
    Family<Text, 5> Rec_Nme{this, "nme", 50};
    Family<Text, 5> Rec_YCode{this, "ycode", 15}; // claim code
    enum Tt {
        ValidUntil = 1, // these three are the insurer's conditions
        PerWeek,
        PerMonth,
        PercentAdjust = 5, // added to the price of a scored fee
    };
    enum Tn { OwnCode = 1, Customary }; // a code of the clinic's own; priced by custom
    Family<Text, 5, Tt> Rec_Tt{this, "tt", 10};
    Family<Number, 2, Tn> Rec_Tn{this, "tn"};

    float Age_Or_Wt = 0; // in months when isByAge; then a slot up to "0.10" ends with ten months
    bool isByAge = false;
    QString ChkYmd;

    float Age_Ok = 0, Dos_Ok = 0, Day_Ok = 0;
    float Price1_Ok = 0, Price2_Ok = 0, Price3_Ok = 0, Price4_Ok = 0, Price5_Ok = 0;
    QString Jk_Ok, Jg_Ok, Nmk_Ok, Nme_Ok, YCode_Ok;
    void ChkYmd_In();
    // The newest price revision that began by ChkYmd; before all of them the first dated one, 0 without any.
    int revision() const;

    void Clear() override;

protected:
    void afterLoad() override { ChkYmd_In(); }
};
