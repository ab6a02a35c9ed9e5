#pragma once
#include "fee/price.h"
#include "fee/schedule.h"

#include <QDate>
#include <algorithm>

// Inside the fee engine: the calculation of one visit. Callers use price.h.

enum PriceKind { NoPrice, Material, Procedure, Both };

enum FeeModifier {
    NoTechniqueFee = 1,
    FirstOutsourced = 2, // to 5, by grade of the laboratory
    LastOutsourced = 5,
    FirstCastKind = 8, // to 12: splints, repair, removal
    LastCastKind = 12,
    Sterilisation = 13,
    NoNightSurcharge = 14,
    NotInSupplyDays = 15,
    FirstInHouseCase = 16, // to 28: medicine that the clinic may still supply itself
    LastInHouseCase = 28,
    ForExamination = 26,
    TechniqueOnly = 28, // the patient brought the drug
    PrescribedOutside = 29,
    AlwaysOutside = 30,
    OwnFilmCount = 31, // the code already says how many films
};

enum SpecialVisit {
    SterilisationVisit = 2,
    Vagrant = 3,
    Dialysis = 5,
    AdultCheckup = 7,
    FirstExempt =
        9, // to 18: emergencies, infections, veterans, ...: the clinic may supply their medicine itself
    PsychiatricPatient = 10,
    LastExempt = 18,
    InpatientPrescription = 19,
    RareDisease = 20,
};

// Settings that the rules read.
enum Option {
    Institution = 13,
    CarPrices = 201, // then industrial accident and public duty
    RepeatsApart = 247,
    SaturdayIsDay = 279,
    RoundAtDesk = 289,
    WardDays = 300, // an inpatient's orders cover several days
    FirstRadiologist = 360,
    LastRadiologist = 363,
    SeparationFrom = 369, // of prescribing and dispensing
    PrescribedWithoutTechnique = 370,
    InjectionsBackFrom = 386, // the clinic supplies them again
    NoSupplyFee = 450,
};

// Where a line stands in the claim statement: its item (항) and sub-item (목), and the category that sums it.
// Category 0 counts nothing.
struct Place {
    QString item, subItem;
    int category = 0;
};

// An order on its way to a statement line.
struct CurrentLine {
    const AskLine *order = nullptr; // none behind a fee that follows from the visit
    Place place;
    QString OrderCode, ClaimCode, ItemName;
    float Dose = 1, Qty = 1, Days = 1; // Qty is the dose after the unit rule
    float UnitPrice = 0;               // won, or points when ScoreType is 1
    float MaterialPrice = 0, ProcedurePrice = 0, GeneralPrice = 0;
    PriceKind kind = NoPrice;
    int ScoreType = 0;
    int ItemClass = 0, FeeModifier = 0, ReceiptGroup = 0, PriceType = 0;
    int NonCoveredFlag = 0;    // 1 marked by its order code, 2 by its switch, 3 both
    bool costsGeneral = false; // the price for the uninsured, which is always in won
    bool InHouse = true;

    double amount() const { return double(Qty) * Days; }
    bool isMedicine() const { return ItemClass >= 12 && ItemClass <= 15; }
    bool isInjection() const { return ItemClass >= 16 && ItemClass <= 22; }
    bool isOutsourced() const { return FeeModifier >= FirstOutsourced && FeeModifier <= LastOutsourced; }
    // The pharmacy is paid for what it sells, and a drug that the patient brought costs only its technique.
    bool isPaidHere() const { return InHouse && FeeModifier != TechniqueOnly; }

    // A claim code names the item with 5 characters and its circumstances with 3.
    QString stem() const { return ClaimCode.left(5); }
    QString suffix() const { return ClaimCode.mid(5).trimmed().rightJustified(3, '0').right(3); }
    // Night or holiday mark and two order modifiers of two digits.
    QString usageCode() const;
    int nonCoveredGroup() const; // 1 to 17
};

// A fee that no order names: it follows from the visit or from what was supplied.
struct Fee {
    QString code, name;
    double price = 0; // points, or won before there were points
    float qty = 1, days = 1;
};

// Industrial accidents have a claim form of their own. This is where each form keeps the fees that follow
// from a visit, and the counts from which they follow.
struct Layout {
    Place firstVisit, returnVisit;
    Place care; // emergency care and drug management
    Place oral, external, prescription;
    Place intramuscular, intravenous, infusion;
    struct {
        int oral, external, intramuscular, intravenous;
        int firstStay, lastStay;
        int firstDrug, lastDrug; // supplies that are worth a drug management fee
    } counts;
};

inline bool isOneOf(int code, std::initializer_list<int> codes)
{
    return std::find(codes.begin(), codes.end(), code) != codes.end();
}

class Class_SumPrice
{
public:
    enum Mark { Day, Night, Holiday };

    Class_SumPrice(const Class_Asks &orders, const FeeContext &context);
    PricedVisit SumPrice();

private:
    using Rule = void (Class_SumPrice::*)(CurrentLine &);
    struct ItemRow;
    static const ItemRow &itemRow(int itemClass);
    static Rule ruleFor(int itemClass);

    // ---- the visit (sumprice.cpp)
    bool since(int day) const { return VisitDate >= day; }
    QDate day() const { return QDate::fromString(orders.Rec_Ymd, "yyyyMMdd"); }
    double rate(int item, int price = 1) const { return settings.SetupZx(item, VisitDate, price); }
    double percent(int item, int price = 1) const { return rate(item, price) / 100; }
    int code(int option) const; // "04.의원" is 4
    bool isOn(int option) const { return settings.Setup(option) == "YES"; }
    bool reached(int option) const; // a date
    bool insured(std::initializer_list<int> classes) const { return isOneOf(InsuranceClass, classes); }
    bool outpatient() const { return insured({0, 1, 2, 3, 4, 5, 12, 14, 16}); }
    bool aidOutpatient() const { return insured({2, 3, 4, 5}); }
    bool aidInpatient() const { return insured({8, 9, 10, 11}); }
    bool carInsurance() const { return insured({12, 13}); }
    bool accident() const { return insured({14, 15}); }
    bool dischargeDay() const { return orders.Rec_Ymd == context.stay.DischargeYmd; }
    bool separationExempt() const;
    bool psychiatric() const;
    void SetClassMultipliers();

    // ---- its orders (sumprice.cpp)
    void PriceOrder(const AskLine &order);
    void AddNonCovered(const CurrentLine &line);
    void CompareCustomary(const CurrentLine &line, double unitPrice);
    bool isSterilisation() const;
    void PriceSterilisation();

    // ---- the price of a line (line.cpp)
    CurrentLine PriceLine(const AskLine &order) const;
    bool isPrescribed(const CurrentLine &line) const;
    void ChoosePrice(CurrentLine &line) const;
    double RoundScore(double points) const;
    double inWon(const CurrentLine &line) const; // one unit, not yet in whole won

    // ---- the statement (statement.cpp)
    Place ClassifyLine(const CurrentLine &line) const;
    double MergeStatementLine(const CurrentLine &line); // answers the unit price in whole won
    AskLine *AppendStatementLine();
    void AddMemo(const QString &text);
    void AddFee(const Place &place, const Fee &fee, PriceKind kind = Procedure);
    void AddAmount(const CurrentLine &line, double unitPrice);
    int &He(int category) { return priced.Categories[category].He; }
    int &He(const CurrentLine &line) { return He(line.place.category); }
    int stayDays();

    // ---- rules for orders, by item class
    void CountByQuantity(CurrentLine &line);
    void ConsultationLineRule(CurrentLine &line); // consultation.cpp
    void InpatientFeeRule(CurrentLine &line);     // stay.cpp
    void MealChargeRule(CurrentLine &line);
    void PriceStay(CurrentLine &line, int band) const;
    bool paysLongStays() const { return insured({13, 15}); }
    void PriceOralMedicine(CurrentLine &line); // medicine.cpp
    void PriceExternalMedicine(CurrentLine &line);
    void CountPrescriptionExternal(CurrentLine &line);
    float earlierDays(const CurrentLine &line) const;
    void AddIncentive(const CurrentLine &line);
    void PriceIntramuscularInjection(CurrentLine &line); // injections.cpp
    void PriceIntravenousInjection(CurrentLine &line);
    void PriceInfusion(CurrentLine &line);
    void PriceOtherInjection(CurrentLine &line);
    void CountInjectionMaterial(CurrentLine &line);
    void CountInjection(const CurrentLine &line);
    void CountIntramuscular(const CurrentLine &line);
    bool paysPrescribedTechnique() const;
    void PriceProcedure(CurrentLine &line); // procedures.cpp
    void PriceAnaesthesia(CurrentLine &line);
    void PriceCast(CurrentLine &line);
    void CountTherapyDays(CurrentLine &line);
    Mark markOf(const CurrentLine &line) const;
    void PriceLabTest(CurrentLine &line); // exams.cpp
    int outsourcing(const CurrentLine &line) const;
    void PriceRadiographyWithReading(CurrentLine &line);
    void PriceRadiography(CurrentLine &line);
    void PriceRadiologyReading(CurrentLine &line);
    void CountRadiologyMaterial(CurrentLine &line);
    void PriceSpecialRadiography(CurrentLine &line);
    double filmFactor(const CurrentLine &line) const;
    bool hasRadiologist() const;

    // ---- fees that follow from the visit
    void AddConsultationFee(); // consultation.cpp
    Fee consultationFee(bool first, Mark mark) const;
    Fee visitWithoutExamination(bool family) const;
    QString consultationCode(bool first) const;
    int departmentGroup() const;
    bool clinic() const { return institution == 4 || institution == 5; }
    void AddDispensingFees(); // dispensing.cpp
    void AddOutpatientSupply();
    void AddInpatientSupply();
    void AddWardSupply();
    void AddGuidanceAndTakeHome();
    Fee guidance() const;
    void AddSupply(int days, const QString &medicine, bool child);
    void AddOldSupply(int days, const QString &medicine, bool child);
    void AddHospitalSupply(int days);
    void AddExternalSupply();
    void AddDispensing(const QString &part, const QString &name, double points, bool child, int qty = 1);
    void AddPrescription(const QString &code, const QString &name, double points);
    void AddInjections(int qty);
    void AddDrugManagementFee(); // management.cpp
    bool suppliedInHouse() const;
    void AddOldManagement();
    void AddOldManagement(bool ward, const QString &name, int days);
    void AddManagementByDays();
    void AddManagementDays(int days, bool ward);
    void AddManagement(const Fee &fee);
    int CountDispensingDays(bool byVisit) const;
    void AddIvTechniqueFee(); // injections.cpp
    void AddTechnique(const CurrentLine &injection, const Place &place, int rateItem);
    Fee technique(int rateItem) const;

    // ---- totals (totals.cpp)
    struct Shares {
        double patient = 0, fund = 0;
    };
    void SumPriceHap();
    bool isCovered(int category) const;
    void SumCategories();
    void ShareAccident();
    void ShareVisit();
    int uncoveredWon(double categories) const;
    Shares sharesOf(double total);
    double healthInsuranceShare(double total, double days);
    bool hasPrescription() const;
    double customaryShare() const;

    const Class_Asks &orders;
    const FeeContext &context;
    const Class_Setup &settings;
    const int VisitDate, InsuranceClass, SpecialCase, VisitKind;
    const int institution; // 3 hospital, 4 clinic
    const int OwnPrices;   // 1: car insurance and accidents have a price list of their own
    const Layout &layout;
    const float Age;
    const bool VisitInHouse; // the clinic supplies all medicine itself
    const bool NoNightVisit; // procedures are paid as by day
    double MaterialMultiplier = 1, ProcedureMultiplier = 1;

    int MaxDrugDays = 0, otherInjectionDays = 0;
    int intramuscularLines = 0;
    int memos = 0;
    float KanHengTot = 0, KanHengM = 0; // items with a customary price: that and the insured one
    PricedVisit priced;
};

// Counts are whole after each addition.
void add(int &count, double n);
void raise(int &count, double n); // to at least n
