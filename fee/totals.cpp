#include "fee/sumprice.h"

#include "platform/rounding.h"

namespace
{
// Sums the categories and shares the total between patient, fund and insurer.
class Sharing : VisitFacts
{
public:
    Sharing(const PricedStatement &priced, const CustomaryPrices &replaced, const Class_Asks &orders,
            const FeeContext &context)
        : VisitFacts(orders, context), priced(priced), replaced(replaced)
    {
    }
    FeeTotals totalsOf();

private:
    struct Shares {
        double patient = 0, fund = 0;
    };
    bool isCovered(int category) const;
    void SumCategories();
    void ShareAccident();
    void ShareVisit();
    int uncoveredWon(double categories) const;
    Shares sharesOf(double total);
    double healthInsuranceShare(double total, double days);
    double customaryShare() const;

    const PricedStatement &priced;
    const CustomaryPrices &replaced;
    FeeTotals totals;
};
} // namespace

FeeTotals SumPriceHap(const PricedStatement &priced, const CustomaryPrices &replaced,
                      const Class_Asks &orders, const FeeContext &context)
{
    return Sharing(priced, replaced, orders, context).totalsOf();
}

FeeTotals Sharing::totalsOf()
{
    totals.Flag = settings.Setup(Setting::RoundAtDesk).toUpper() == "YES";
    SumCategories();
    if (accident())
        ShareAccident();
    else
        ShareVisit();
    return totals;
}

// Car insurance, public duty, uninsured patients and inpatients of health insurance have all but one category
// covered.
bool Sharing::isCovered(int category) const
{
    using namespace StatementCategory;
    const int lastOfAccident = 31;
    if (accident()) return category <= lastOfAccident;
    if (category < Uncovered) return true;
    if (category == Uncovered) return false;
    return InsuranceClass == InsuranceClass::GeneralOut || InsuranceClass == InsuranceClass::InsuredIn ||
           carInsurance() || publicDuty() || (category == EyeTreatment && aidInpatient());
}

void Sharing::SumCategories()
{
    for (int i = 1; i <= Class_Asks::categories; ++i) {
        const CategoryTotal &category = priced.Categories[i];
        if (accident() && !isCovered(i) && i != StatementCategory::Uncovered) continue; // not on their form
        // Amount II of a consultation counts visits at night. Industrial accidents add it all the same.
        const float procedures = i <= StatementCategory::OtherConsultation && !accident() ? 0 : category.II;
        (isCovered(i) ? totals.So1 : totals.BiI) += category.I;
        (isCovered(i) ? totals.So2 : totals.BiII) += procedures;
    }
}

// Paid whole by the insurer, in tens of won. The desk collects what isn't covered as the patient's share.
void Sharing::ShareAccident()
{
    totals.Ga = float(percent(AccidentSurcharge));
    totals.Tot = totals.Cho = float(cutTo(double(totals.So1) + totals.So2 + totals.accidentSurcharge(), 10));
    totals.BuWon = uncoveredWon(double(totals.BiI) + totals.BiII);
}

void Sharing::ShareVisit()
{
    const bool insured = InsuranceClass == InsuranceClass::InsuredOut;
    const bool free = SpecialCase == SpecialCase::Sterilisation && (insured || aidOutpatient());
    const bool aid = aidOutpatient() || aidInpatient();
    totals.Ga = free ? 0 : float(percent(carInsurance() ? CarSurcharge : aid ? AidSurcharge : Surcharge));
    const double surcharge = double(totals.So2) * totals.Ga;
    totals.PGa = float(surcharge);
    totals.Tot = float(double(totals.So1) + totals.So2 + surcharge);

    // Nobody pays more than the visit costs.
    const Shares shares = sharesOf(totals.Tot);
    totals.Bu = float(std::max(0., std::min<double>(shares.patient, totals.Tot)));
    totals.Jang = float(std::max(0., std::min<double>(shares.fund, totals.Tot - totals.Bu)));
    totals.Cho = totals.Tot - totals.Bu - totals.Jang;
    if (insured || InsuranceClass == InsuranceClass::GeneralOut)
        totals.YulYek =
            institution == InstitutionKind::Hospital || totals.Tot >= rate(FlatShareLimit) ? 1 : 2;

    const bool customary = insured && replaced.KanHengM >= 1;
    totals.BuWon = int(roundHalfEven(customary ? float(customaryShare()) : totals.Bu));
    totals.GrandTot = uncoveredWon(double(totals.BiI) + totals.BiII + (customary ? replaced.KanHengTot : 0));
}

// By the rate as it is written: 0.13 is a little less in single precision, and 19.5 won no half any more.
double FeeTotals::accidentSurcharge() const { return roundHalfEven(So2 * roundHalfUp(Ga, 6)); }

// With the items that the patient alone pays, group by group in whole won.
int Sharing::uncoveredWon(double categories) const
{
    double won = roundHalfEven(categories);
    for (const float group : priced.Rec_NaeBiKubYou) won = roundHalfEven(won + group);
    return int(won);
}

// ---- the shares of each insurance class

Sharing::Shares Sharing::sharesOf(double total)
{
    // CT scans are shared by their own percentage.
    const CategoryTotal &scan = priced.Categories[StatementCategory::Ct],
                        &meal = priced.Categories[StatementCategory::Meal];
    const double scanned = scan.I + scan.II * (1.0 + totals.Ga);
    const bool withoutRate = !since(reform::aidShare) && rate(AidPercentShare) == 0;
    const double aidPart = withoutRate ? 0.2 : percent(AidPercentShare);
    const double scanPart = scanned * percent(AidPercentShare);

    const bool smallClinic = isOneOf(institution, {InstitutionKind::Clinic, InstitutionKind::Unset});
    const double days = std::max(1, context.visitDays);
    const double flat = rate(AidSecondShare, priced.Prescribed ? 2 : 1) * days,
                 fund = rate(AidFundShare) * days;

    switch (InsuranceClass) {
    case InsuranceClass::GeneralOut:
    case InsuranceClass::GeneralIn: return {total};
    case InsuranceClass::InsuredOut: return {healthInsuranceShare(total, days)};
    case InsuranceClass::Aid1Out: return {rate(AidFlatShare) * days};
    case InsuranceClass::Aid2Out: return {smallClinic ? flat + scanPart : total * percent(AidPercentShare)};
    case InsuranceClass::Aid2DisabledSecondOut:
        if (!smallClinic) return {0, total * percent(AidPercentShare)};
        [[fallthrough]];
    case InsuranceClass::Aid2DisabledOut: return {(priced.Prescribed ? flat - fund : fund) + scanPart, fund};
    case InsuranceClass::InsuredIn:
        return {scanned * percent(PercentShare) + (total - scanned) * percent(InpatientShare)};
    case InsuranceClass::Aid2In: return {total * aidPart};
    case InsuranceClass::Aid2DisabledIn:
    case InsuranceClass::Aid2DisabledSecondIn:
        if (since(reform::mealShare) && !psychiatric() && SpecialCase != SpecialCase::Vagrant)
            total -= double(meal.I) + meal.II;
        return {0, total * aidPart};
    default: return {}; // the insurer pays all
    }
}

// A percentage for dear visits, a flat amount for the others. Hospitals always take the percentage.
double Sharing::healthInsuranceShare(double total, double days)
{
    const bool hospital = institution == InstitutionKind::Hospital;
    const bool rare = SpecialCase == SpecialCase::Dialysis || SpecialCase == SpecialCase::RareDisease;
    if (rare || hospital || total >= rate(FlatShareLimit)) {
        totals.Flag = true;
        if (rare) return total * percent(InpatientShare);
        double consultation = 0; // hospital patients paid it in full
        if (hospital && !since(reform::departments))
            for (int category : StatementCategory::consultations)
                consultation += priced.Categories[category].I;
        return consultation + (total - consultation) * percent(PercentShare);
    }
    const bool newPrice = since(reform::points) || priced.Prescribed;
    const bool elderly = Age >= (since(reform::elderly) || reached(Setting::SeparationFrom) ? 65 : 70);
    return rate(elderly && institution != InstitutionKind::OtherHospital ? ElderlyFlatShare : FlatShare,
                newPrice ? 2 : 1) *
           days;
}

// Without the items for which a customary price replaced the insured one.
double Sharing::customaryShare() const
{
    const double total = std::max(0.f, totals.Tot - replaced.KanHengM);
    if (total >= rate(FlatShareLimit)) return total * percent(PercentShare);
    return std::min(total, rate(Age >= 70 ? ElderlyFlatShare : FlatShare));
}

// ---- what a caller stores

void PricedStatement::storeIn(Class_Asks &statement) const
{
    for (int i = 1; i <= Class_Asks::categories; ++i) {
        statement.Rec_He(i) = Categories[i].He;
        statement.Rec_I(i) = Categories[i].I;
        statement.Rec_II(i) = Categories[i].II;
    }
    statement.Rec_So(1) = Totals.So1;
    statement.Rec_So(2) = Totals.So2;
    statement.Rec_Ga = int(roundHalfEven(Totals.Ga * 100.0));
    statement.Rec_PGa = Totals.PGa;
    statement.Rec_Tot = Totals.Tot;
    statement.Rec_Bu = Totals.Bu;
    statement.Rec_Jang = Totals.Jang;
    statement.Rec_Dae = 0;
    statement.Rec_Cho = Totals.Cho;
    statement.Rec_YulYek = Totals.YulYek;
    statement.Rec_TuYakil = std::max(HapToYak, WonYe.TotTooYakCnt);
    statement.Rec_Tt(Class_Asks::CareDays) = QString::number(YouYangilSu);
    if (StayDays > 0) statement.Rec_Tn(Class_Asks::StayDays) = StayDays;
    statement.Lines = Lines;
}
