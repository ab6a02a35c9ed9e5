#pragma once
#include "foundation/record.h"

#include <array>
#include <vector>

class Class_Setup;

// The 60 categories of a claim statement. A line counts in one of them and adds its price to amount I
// (materials, medicine, consultations, stays) or II (procedures, on which the institution's surcharge is
// paid).
//
// An industrial accident has 31 of its own, by the items of its form: 1 first visits, 2 return visits, 3
// stays, 4 and 5 medicine, 6 to 12 injections, 13 meals, 14 braces, 15 materials, 16 transport, 17 blood, 18
// CT and MRI, 19 confirmations, 20 other; then procedures: 21 tests, 22 X-rays, 23 dispensing, 24 injecting,
// 25 anaesthesia, 26 physiotherapy, 27 psychotherapy, 28 treatment and surgery, 29 teeth, 30 dentures, 31
// other.
namespace StatementCategory
{
enum {
    FirstVisit = 2, // of consultations amount II is no money: it counts those at night and on holidays
    ReturnVisit,
    EmergencyCare, // and drug management
    SendingBack,
    OtherConsultation,
    Ward,
    SpecialWard,
    IntensiveCare,
    IsolationWard,
    DeliveryCare,
    SterileCare,
    OtherStay,
    OralDrug, // its count is the days of dispensing
    ExternalDrug,
    Prescription,
    Injection,
    IvInjection,
    Infusion,
    OtherInjection,
    InjectionMaterial,
    Anaesthesia,
    Physiotherapy,
    Psychotherapy,
    Treatment,
    Surgery,
    Transfusion,
    Cast,
    Test,
    OutsourcedTest,
    Xray,
    Radiotherapy,
    Meal,
    Ct,
    Mri,
    Uncovered, // merged over days, 36 to 52 are instead the 17 groups of what patients pay alone
    Brace,
    ConfirmationFee = 39,
    Orthodontics = 42,
    EyeTreatment,
    ChosenDoctor,
    Transport,
    Other = 60,
};
inline constexpr int consultations[] = {FirstVisit, ReturnVisit, SendingBack, OtherConsultation};
} // namespace StatementCategory

// One line of a claim statement. Before pricing the lines are the visit's orders with their working prices;
// the priced statement then takes their place.
class AskLine : public TableRow
{
public:
    AskLine();

    Text Rec_Code{this, "Code", 15};
    Text Rec_Ymd{this, "Ymd", 8};
    Number Rec_No{this, "no"};
    Text Rec_NaeHang{this, "Hang", 2};
    Text Rec_NaeMok{this, "Mok", 2};
    Number Rec_NaeGu{this, "Gu"};         // score type: 1 a scored fee
    Number Rec_NaeIII{this, "iii"};       // price kind: 1 material, 2 procedure
    Text Rec_NaeYCode{this, "YCode", 10}; // claim code
    Text Rec_NaeMCode{this, "MCode", 10}; // order code; the "+" that makes it uncovered must not be cut off
    Text Rec_NaeMem{this, "Mem", 30};
    Text Rec_NaeHCode{this, "hcode", 70};
    Single Rec_NaeDanGa{this, "danga"}; // unit price
    Single Rec_NaeDos{this, "Dos"};
    Single Rec_NaeDay{this, "Day"};
    Single Rec_NaeTot{this, "Tot"}; // dose after the unit rule
    Single Rec_NaePrice{this, "Price"};
    Number Rec_NaeSuTak{this, "SuTak"}; // grade of an outsourced test
    Text Rec_NaeYb{this, "Yb", 10};
    Number Rec_NaeBun1{this, "bun1"}; // ItemClass
    Number Rec_NaeBun2{this, "bun2"}; // FeeModifier
    Number Rec_NaeBun3{this, "bun3"}; // ReceiptGroup
    Number Rec_NaeBun4{this, "bun4"}; // PriceType
    Text Rec_NaeUnit{this, "Unit", 10};
    Number Rec_NaeTn2{this, "tn2"}; // not covered
    Number Rec_NaeTn1{this, "tn1"};
    Text Rec_NaeTt1{this, "Tt1", 10}; // "1" prescribed outside, "2" given in house
    Text Rec_NaeTt2{this, "Tt2", 10}; // percent added to a scored fee

    // Working prices of an order, read by the fee rules and never stored.
    float Calc_JeRouGa = 0;   // material
    float Calc_HengYeeGa = 0; // procedure
    float Calc_ilBanGa = 0;   // general
    float Calc_SanJeGa = 0;   // industrial accident
    float Calc_JaBoGa = 0;    // car insurance
    float Calc_JoKun1 = 0, Calc_JoKun2 = 0, Calc_JoKun3 = 0;
    int Calc_KwanHengSw = 0; // priced by custom
};

// One diagnosis of a claim statement.
class AskDisease : public TableRow
{
public:
    AskDisease();

    Text Rec_Code{this, "Code", 15};
    Number Rec_DisSw{this, "Sw"};
    Number Rec_No{this, "no"};
    Text Rec_DisCode{this, "Dcode", 10};
    Text Rec_DisNm{this, "dnm", 50};
    Text Rec_DisTukCode{this, "tukcode", 8};
    Number Rec_DisSangHe{this, "sanghe"};
    Number Rec_DisGb{this, "Gb"};
    Number Rec_DisSuSul{this, "SuSul"};
    Number Rec_DisKwa{this, "Kwa"};
    Text Rec_DisDay{this, "dday", 8};
    Number Rec_DisWay{this, "way"};
    Number Rec_DisWayy{this, "wayy"};
    Number Rec_DisKulKa{this, "kulka"};
    Number Rec_DisYulYek{this, "YulYek"};
    Number Rec_DisTn1{this, "tn1"};
    Number Rec_DisTn2{this, "tn2"};
    Text Rec_DisTt1{this, "Tt1", 10};
    Text Rec_DisTt2{this, "Tt2", 10};
};

// The claim statement of one visit: this head, its lines and its diagnoses, in three tables of the month.
class Class_Asks : public TableRow
{
public:
    Class_Asks();
    static constexpr int mostLines = 260;
    static constexpr int mostDiseases = 12;
    static constexpr int categories = 60;

    Text Rec_Code{this, "Code", 15};
    Text Rec_Ymd{this, "Ymd", 8};
    Number Rec_JoHap_Bun{this, "JoHap_Bun"};
    Number Rec_NaeWon_Bun{this, "Nae_Bun"}; // InsuranceClass
    Text Rec_JoHap_Code{this, "JoHapCode", 15};
    Number Rec_Jong{this, "Jong"};           // medical aid type 1 or 2
    Number Rec_ChoJe_Bun{this, "choje_bun"}; // VisitKind
    Number Rec_TukYe_Bun{this, "tukye_bun"}; // SpecialCase
    Text Rec_BoHo_Sung{this, "Boho_Sung", 15};
    Text Rec_JuMin{this, "Jumin", 15};
    Number Rec_YulYek{this, "YulYek"}; // co-payment: 1 a percentage, 2 flat
    Number Rec_Ga{this, "Ga"};         // surcharge of the institution in percent
    Single Rec_PGa{this, "PGa"};
    Single Rec_Tot{this, "Tot"};
    Single Rec_Bu{this, "bu"};
    Single Rec_Jang{this, "Jang"};
    Single Rec_Dae{this, "Dae"};
    Single Rec_Cho{this, "Cho"};
    Text Rec_Nm{this, "Nm", 10};
    Text Rec_Pnm{this, "Pnm", 10};
    Number Rec_Kwa_Bun{this, "kwa_bun"};
    Number Rec_TuYakil{this, "TuYakil"}; // medication days
    Number Rec_JinRouSil{this, "JinRouSil"};
    Text Rec_DefMemo{this, "defmemo", 30};
    Family<Single, 2> Rec_So{this, "So"};
    Family<Number, categories> Rec_He{this, "he"}; // count of a StatementCategory
    Family<Single, categories> Rec_I{this, "i"};   // its amount I
    Family<Single, categories> Rec_II{this, "ii"}; // and II, to which the surcharge is still to be added
    enum Tn {
        Relation = 1, // to the insured person
        Outsourced,   // 9 with an outsourced test
        Surgery,      // 9 with one
        PrescriptionNumber,
        StayDays,
    };
    enum Tt {
        CareDays = 1,
        PrescriptionDay, // when that is not the visit's
        DaysOfTheDay,    // the doctor's, where a row in shorthand may have been billed with them
        ClassOfItsOwn,   // "1" when the patient's record had another one at the last save
    };
    Family<Number, 5, Tn> Rec_Tn{this, "tn"};
    Family<Text, 5, Tt> Rec_Tt{this, "tt", 10};

    std::vector<AskLine> Lines;
    std::vector<AskDisease>
        Diseases;  // of the patient's month and visit class: the last saved visit's are all
    float Age = 0; // years.months at the visit

    void Clear() override;
    bool isPsychiatric(const Class_Setup &setup) const; // by the first diagnosis

    // Inside a save: replaces head, lines and diagnoses.
    void store(const Database &claims) const;
    void storeDiseases(const Database &claims) const; // these alone, of the month and class
    bool isStoredIn(const Database &claims) const;    // storing it would change nothing
    // False when the visit has no statement.
    bool load(const Database &claims, const QString &ymd, const QString &chtNo);
    static void remove(const Database &claims, const QString &ymd, const QString &chtNo);

private:
    int diagnosisClass() const; // AskClassCode
    std::vector<AskLine> linesToStore() const;
    std::vector<AskDisease> diseasesToStore() const;
    Rows storedLines(const Database &claims) const;
    Rows storedDiseases(const Database &claims) const;
};
