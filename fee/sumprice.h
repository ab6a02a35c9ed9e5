#pragma once
#include "fee/visitfacts.h"

// Inside the fee engine: the calculation of one visit. Callers use price.h.

enum PriceKind { NoPrice, Material, Procedure, Both };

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
    bool isBetween(int first, int last) const { return ItemClass >= first && ItemClass <= last; }
    bool isMedicine() const { return isBetween(ItemClass::OralDrug, ItemClass::PrescribedExternalDrug); }
    bool isInjection() const { return isBetween(ItemClass::Injection, ItemClass::InjectionMaterial); }
    bool isOutsourced() const
    {
        return FeeModifier >= FeeModifier::Outsourced30 && FeeModifier <= FeeModifier::Outsourced10;
    }
    // The pharmacy is paid for what it sells, and a drug that the patient brought costs only its technique.
    bool isPaidHere() const
    {
        return InHouse && !(FeeModifier == FeeModifier::ProcedureFeeOnly && (isMedicine() || isInjection()));
    }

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
    int priceType = PriceType::Fee;
};

// Sums of the items whose customary price is lower than the insured one: of either price.
struct CustomaryPrices {
    float KanHengTot = 0, KanHengM = 0;
};

// Sums the categories of a priced statement and shares the total.
FeeTotals SumPriceHap(const PricedStatement &priced, const CustomaryPrices &customary,
                      const Class_Asks &orders, const FeeContext &context);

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

// Turns the orders of a visit into its priced statement.
class Class_SumPrice : VisitFacts
{
public:
    enum Mark { Day, Night, Holiday };

    Class_SumPrice(const Class_Asks &orders, const FeeContext &context);
    PricedStatement SumPrice();

private:
    // ---- orders (sumprice.cpp)
    bool isSaturdayAfternoon() const;
    void PriceOrder(const AskLine &order);
    void AddNonCovered(const CurrentLine &line);
    void CompareCustomary(const CurrentLine &line, double unitPrice);
    bool isSterilisation() const;
    void PriceSterilisation();
    void CountByQuantity(CurrentLine &line);

    // ---- the price of a line (line.cpp)
    void SetClassMultipliers();
    CurrentLine PriceLine(const AskLine &order) const;
    bool isPrescribed(const CurrentLine &line) const;
    void ChoosePrice(CurrentLine &line) const;
    double RoundScore(double points) const;
    double inWon(const CurrentLine &line) const; // one unit, not yet in whole won

    // ---- item classes, lines and categories of the statement (statement.cpp)
    using Rule = void (Class_SumPrice::*)(CurrentLine &);
    struct ItemRow;
    static const ItemRow &itemRow(int itemClass);
    static Rule ruleFor(int itemClass);
    Place ClassifyLine(const CurrentLine &line) const;
    double MergeStatementLine(const CurrentLine &line); // answers the unit price in whole won
    AskLine *AppendStatementLine();
    void AddMemo(const QString &text);
    static CurrentLine lineOf(const Place &place, const Fee &fee, PriceKind kind = Procedure);
    void AddFee(const Place &place, const Fee &fee, PriceKind kind = Procedure);
    void AddAmount(const CurrentLine &line, double unitPrice);
    int &He(int category) { return priced.Categories[category].He; }
    int &He(const CurrentLine &line) { return He(line.place.category); }
    int stayDays();

    // ---- consultation.cpp
    void AddConsultationFee();
    void ConsultationLineRule(CurrentLine &line);
    Fee consultationFee(bool first, Mark mark) const;
    Fee visitWithoutExamination(bool family) const;
    QString consultationCode(bool first) const;
    int departmentGroup() const;
    bool clinic() const
    {
        return isOneOf(institution, {InstitutionKind::Clinic, InstitutionKind::OtherClinic});
    }

    // ---- medicine.cpp
    void PriceOralMedicine(CurrentLine &line);
    void PriceExternalMedicine(CurrentLine &line);
    void CountPrescriptionExternal(CurrentLine &line);
    void AddIncentive(const CurrentLine &line);
    float earlierDays(const CurrentLine &line) const;

    // ---- injections.cpp
    void PriceIntramuscularInjection(CurrentLine &line);
    void PriceIntravenousInjection(CurrentLine &line);
    void PriceInfusion(CurrentLine &line);
    void PriceOtherInjection(CurrentLine &line);
    void CountInjectionMaterial(CurrentLine &line);
    void CountInjection(const CurrentLine &line);
    void CountIntramuscular(const CurrentLine &line);
    bool paysPrescribedTechnique() const;
    Fee technique(int rateItem) const;
    CurrentLine techniqueOf(const CurrentLine &injection, const Place &place, int rateItem) const;
    void AddTechnique(const CurrentLine &line);
    void AddIvTechniqueFee();

    // ---- procedures.cpp
    void PriceProcedure(CurrentLine &line);
    void PriceAnaesthesia(CurrentLine &line);
    void PriceCast(CurrentLine &line);
    void CountTherapyDays(CurrentLine &line);
    Mark markOf(const CurrentLine &line) const;
    Mark visitMark(const CurrentLine &line) const;

    // ---- exams.cpp
    void PriceLabTest(CurrentLine &line);
    void PriceRadiographyWithReading(CurrentLine &line);
    void PriceRadiography(CurrentLine &line);
    void PriceRadiologyReading(CurrentLine &line);
    void CountRadiologyMaterial(CurrentLine &line);
    void PriceSpecialRadiography(CurrentLine &line);
    int outsourcing(const CurrentLine &line) const;
    double filmFactor(const CurrentLine &line) const;
    bool hasRadiologist() const;

    // ---- stay.cpp
    void InpatientFeeRule(CurrentLine &line);
    void MealChargeRule(CurrentLine &line);
    void PriceStay(CurrentLine &line, int band) const;
    bool paysLongStays() const { return !outpatient() && (carInsurance() || accident()); }

    // ---- dispensing.cpp
    void AddDispensingFees();
    void AddOutpatientSupply();
    void AddInpatientSupply();
    void AddWardSupply();
    void AddGuidanceAndTakeHome();
    Fee guidance() const;
    void AddSupply(int days, const QString &medicine, bool child);
    void AddPrescribedSupply(int days, const QString &medicine);
    void AddOldSupply(int days, const QString &medicine, bool child);
    void AddHospitalSupply(int days);
    void AddExternalSupply();
    void AddDispensing(const QString &part, const QString &name, double points, bool child, int qty = 1);
    void AddPrescription(const QString &code, const QString &name, double points);
    void AddInjections(int qty);

    // ---- management.cpp
    void AddDrugManagementFee();
    void AddManagementByVisit();
    void AddManagementByDays();
    void AddManagementDays(int days, bool ward);
    void AddManagement(const Fee &fee);
    bool suppliedInHouse() const;
    int CountDispensingDays(bool byVisit) const;

    const Layout &layout;
    const int ownPrices; // 1: car insurance and accidents have a price list of their own
    const bool noNight;  // procedures are paid as by day
    double MaterialMultiplier = 1, ProcedureMultiplier = 1;

    int MaxDrugDays = 0, otherInjectionDays = 0;
    int intramuscularLines = 0;
    bool externalSupplied = false;   // in house, for however many days
    bool prescribedTogether = false; // oral medicine with an injection or external one, under one fee
    int memos = 0;
    CustomaryPrices customary;
    PricedStatement priced;
};

// Counts are whole after each addition.
void add(int &count, double n);
void raise(int &count, double n); // to at least n
