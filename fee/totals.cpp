#include "fee/sumprice.h"

#include "platform/rounding.h"

// Sums the categories and shares the total between patient, fund and insurer.

enum Category { meals = 33, scans = 34, uncovered = 36, eyeCare = 43, lastOfAccident = 31 };

void Class_SumPrice::SumPriceHap()
{
    priced.Totals.Flag = settings.Setup(RoundAtDesk).toUpper() == "YES";
    SumCategories();
    if (accident())
        ShareAccident();
    else
        ShareVisit();
}

// Car insurance, public duty, uninsured patients and inpatients of health insurance have all but category 36
// covered.
bool Class_SumPrice::isCovered(int category) const
{
    if (accident()) return category <= lastOfAccident;
    if (category < uncovered) return true;
    if (category == uncovered) return false;
    return insured({0, 7, 12, 13, 16, 17}) || (category == eyeCare && aidInpatient());
}

void Class_SumPrice::SumCategories()
{
    FeeTotals &totals = priced.Totals;
    for (int i = 1; i <= Class_Asks::categories; ++i) {
        const CategoryTotal &category = priced.Categories[i];
        if (accident() && !isCovered(i) && i != uncovered) continue; // not on their form
        // Amount II of a consultation counts visits at night. Industrial accidents add it all the same.
        const float procedures = i <= 6 && !accident() ? 0 : category.II;
        (isCovered(i) ? totals.So1 : totals.BiI) += category.I;
        (isCovered(i) ? totals.So2 : totals.BiII) += procedures;
    }
}

// Paid whole by the insurer, in tens of won. The desk collects what isn't covered as the patient's share.
void Class_SumPrice::ShareAccident()
{
    FeeTotals &totals = priced.Totals;
    totals.Ga = float(percent(AccidentSurcharge));
    const double surcharge = roundHalfEven(double(totals.So2) * totals.Ga);
    totals.Tot = totals.Cho = float(cutTo(double(totals.So1) + totals.So2 + surcharge, 10));
    totals.BuWon = uncoveredWon(double(totals.BiI) + totals.BiII);
}

void Class_SumPrice::ShareVisit()
{
    FeeTotals &totals = priced.Totals;
    const bool free = SpecialCase == SterilisationVisit && InsuranceClass >= 1 && InsuranceClass <= 5;
    const bool aid = aidOutpatient() || aidInpatient();
    totals.Ga = free ? 0 : float(percent(carInsurance() ? CarSurcharge : aid ? AidSurcharge : Surcharge));
    const double surcharge = double(totals.So2) * totals.Ga;
    totals.PGa = float(surcharge);
    totals.Tot = float(double(totals.So1) + totals.So2 + surcharge);

    // Nobody pays more than the visit costs.
    const Shares shares = sharesOf(totals.Tot);
    totals.Bu = float(std::clamp<double>(shares.patient, 0, totals.Tot));
    totals.Jang = float(std::clamp<double>(shares.fund, 0, totals.Tot - totals.Bu));
    totals.Cho = totals.Tot - totals.Bu - totals.Jang;
    if (InsuranceClass <= 1) totals.YulYek = institution == 3 || totals.Tot >= rate(FlatShareLimit) ? 1 : 2;

    const bool customary = InsuranceClass == 1 && KanHengM >= 1;
    totals.BuWon = int(roundHalfEven(customary ? customaryShare() : totals.Bu));
    totals.GrandTot = uncoveredWon(double(totals.BiI) + totals.BiII + (customary ? KanHengTot : 0));
}

// With the items that the patient alone pays, group by group in whole won.
int Class_SumPrice::uncoveredWon(double categories) const
{
    double won = roundHalfEven(categories);
    for (const float group : priced.Rec_NaeBiKubYou) won = roundHalfEven(won + group);
    return int(won);
}

// ---- the shares of each insurance class

Class_SumPrice::Shares Class_SumPrice::sharesOf(double total)
{
    // CT scans are shared by their own percentage.
    const CategoryTotal &scan = priced.Categories[scans], &meal = priced.Categories[meals];
    const double scanned = scan.I + scan.II * (1.0 + priced.Totals.Ga);
    const bool withoutRate = !since(reform::aidShare) && rate(AidPercentShare) == 0;
    const double aidPart = withoutRate ? 0.2 : percent(AidPercentShare);
    const double scanPart = scanned * percent(AidPercentShare);

    const bool smallClinic = institution == 4 || institution == 0;
    const double days = std::max(1, context.visitDays);
    const double flat = rate(AidSecondShare, hasPrescription() ? 2 : 1) * days,
                 fund = rate(AidFundShare) * days;

    switch (InsuranceClass) {
    case 0:
    case 6: return {total};
    case 1: return {healthInsuranceShare(total, days)};
    case 2: return {rate(AidFlatShare) * days};
    case 3: return {smallClinic ? flat + scanPart : total * percent(AidPercentShare)};
    case 5:
        if (!smallClinic) return {0, total * percent(AidPercentShare)};
        [[fallthrough]];
    case 4: return {(hasPrescription() ? flat - fund : fund) + scanPart, fund};
    case 7: return {scanned * percent(PercentShare) + (total - scanned) * percent(InpatientShare)};
    case 9: return {total * aidPart};
    case 10:
    case 11:
        if (since(reform::mealShare) && !psychiatric() && SpecialCase != Vagrant)
            total -= double(meal.I) + meal.II;
        return {0, total * aidPart};
    default: return {}; // the insurer pays all
    }
}

// The pharmacy takes a share of its own, so the clinic's is another one.
bool Class_SumPrice::hasPrescription() const
{
    const SupplyCount &prescribed = priced.WonYe;
    return reached(SeparationFrom) && !separationExempt() &&
           (prescribed.JusaCnt > 0 || prescribed.NeBokCnt > 0 || prescribed.WeYongCnt > 0);
}

// A percentage for dear visits, a flat amount for the others. Hospitals always take the percentage.
double Class_SumPrice::healthInsuranceShare(double total, double days)
{
    enum { hospital = 3, withoutElderly = 6 };
    const bool rare = SpecialCase == Dialysis || SpecialCase == RareDisease;
    if (rare || institution == hospital || total >= rate(FlatShareLimit)) {
        priced.Totals.Flag = true;
        if (rare) return total * percent(InpatientShare);
        double consultation = 0; // hospital patients paid it in full
        if (institution == hospital && !since(reform::departments))
            for (int category : {2, 3, 5, 6}) consultation += priced.Categories[category].I;
        return consultation + (total - consultation) * percent(PercentShare);
    }
    const bool newPrice = since(reform::points) || hasPrescription();
    const bool elderly = Age >= (since(reform::elderly) || reached(SeparationFrom) ? 65 : 70);
    return rate(elderly && institution != withoutElderly ? ElderlyFlatShare : FlatShare, newPrice ? 2 : 1) *
           days;
}

// Without the items for which a customary price replaced the insured one.
double Class_SumPrice::customaryShare() const
{
    const double total = std::max(0.f, priced.Totals.Tot - KanHengM);
    if (total >= rate(FlatShareLimit)) return total * percent(PercentShare);
    return std::min(total, rate(Age >= 70 ? ElderlyFlatShare : FlatShare));
}

// ---- what a caller stores

void PricedVisit::storeIn(Class_Asks &statement) const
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
    statement.Rec_Tt(1) = QString::number(YouYangilSu);
    if (StayDays > 0) statement.Rec_Tn(5) = StayDays;
    statement.Lines = Lines;
}
