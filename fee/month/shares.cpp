#include "fee/month/claimrecord.h"

#include "fee/visitfacts.h"
#include "platform/rounding.h"

using namespace InsuranceClass;

namespace
{
// What a month's claim costs whom, by the rates of its last day. A percentage is taken of the whole claim,
// and flat shares stay what the visits collected.
class ClaimSharing
{
public:
    ClaimSharing(ClaimRecord &claim, const Class_Setup &setup)
        : claim(claim), setup(setup), last(claim.visits.back()), day(last.Rec_Ymd->toInt()),
          insurance(last.Rec_NaeWon_Bun), special(last.Rec_TukYe_Bun),
          institution(setup.optionNumber(Setting::InstitutionKind))
    {
    }
    void share();

private:
    struct Shares {
        double patient = 0, fund = 0;
    };

    double rate(int item) const { return setup.SetupZx1(item, day); }
    double percent(int item) const { return rate(item) / 100; }
    static double tens(double share) { return cutTo(wholeWon(share), 10); }
    int surcharge() const;
    Shares sharesOf(double total) const;
    Shares collected() const;
    double insuredOutpatientShare(double total) const;
    bool psychiatric() const;

    ClaimRecord &claim;
    const Class_Setup &setup;
    const Class_Asks &last;
    const int day, insurance, special, institution;
};

void ClaimSharing::share()
{
    if (insurance < GeneralOut || insurance > DutyIn) return;
    claim.Ga = surcharge();
    claim.PGa = isOneOf(insurance, {AccidentOut, AccidentIn})
                    ? qint64(roundHalfEven(double(claim.So2 * claim.Ga) / 100))
                    : (claim.So2 * claim.Ga + 50) / 100;
    ClaimAmounts &amounts = claim.amounts;
    amounts.Tot = cutTo(claim.So1 + claim.So2 + claim.PGa, 10);
    if (insurance == GeneralOut || insurance == GeneralIn) return;

    // Nobody pays more than the claim costs.
    const Shares shares = sharesOf(amounts.Tot);
    amounts.Bu = std::max(0., std::min(shares.patient, amounts.Tot));
    amounts.Jang = std::max(0., std::min(shares.fund, amounts.Tot - amounts.Bu));
    amounts.Cho = amounts.Tot - amounts.Bu - amounts.Jang;
}

int ClaimSharing::surcharge() const
{
    if (insurance == GeneralOut || insurance == GeneralIn) return last.Rec_Ga;
    if (special == SpecialCase::Sterilisation && insurance < GeneralIn) return 0;
    const int item = isOneOf(insurance, {InsuredOut, InsuredIn, DutyOut, DutyIn}) ? Surcharge
                     : isOneOf(insurance, {CarOut, CarIn})                        ? CarSurcharge
                     : isOneOf(insurance, {AccidentOut, AccidentIn})              ? AccidentSurcharge
                                                                                  : AidSurcharge;
    return int(roundHalfEven(rate(item)));
}

ClaimSharing::Shares ClaimSharing::sharesOf(double total) const
{
    const bool smallClinic = isOneOf(institution, {InstitutionKind::Clinic, InstitutionKind::Unset});
    const double aidPart =
        day < reform::aidShare && rate(AidPercentShare) == 0 ? 0.2 : percent(AidPercentShare);
    const ClaimRecord::Category &scan = claim.categories[StatementCategory::Ct],
                                &meal = claim.categories[StatementCategory::Meal];

    switch (insurance) {
    case InsuredOut: return {insuredOutpatientShare(total)};
    case Aid1Out: return {rate(AidFlatShare) * claim.visits.size()};
    case Aid2Out: return {smallClinic ? collected().patient : tens(total * percent(AidPercentShare))};
    case Aid2DisabledOut: return collected();
    case Aid2DisabledSecondOut:
        return smallClinic ? collected() : Shares{0, tens(total * percent(AidPercentShare))};
    case InsuredIn: {
        const double scanned = scan.I + scan.II * (1 + percent(Surcharge)); // shared as an outpatient's
        return {tens(scanned * percent(PercentShare) + (total - scanned) * percent(InpatientShare))};
    }
    case Aid2In: return {tens(total * aidPart)};
    case Aid2DisabledIn:
    case Aid2DisabledSecondIn:
        if (day >= reform::mealShare && !psychiatric() && special != SpecialCase::Vagrant)
            total -= meal.I + meal.II;
        return {0, tens(total * aidPart)};
    default: return {}; // the insurer pays all
    }
}

// By the visits whose share was no percentage.
ClaimSharing::Shares ClaimSharing::collected() const
{
    Shares sum;
    for (const Class_Asks &visit : claim.visits) {
        if (visit.Rec_YulYek == ShareKind::Percentage) continue;
        sum.patient += visit.Rec_Bu;
        sum.fund += visit.Rec_Jang;
    }
    return sum;
}

double ClaimSharing::insuredOutpatientShare(double total) const
{
    if (special == SpecialCase::Dialysis || special == SpecialCase::RareDisease)
        return tens(total * percent(InpatientShare));
    const bool hospital = institution == InstitutionKind::Hospital;
    const auto byPercentage = [](const Class_Asks &visit) {
        return visit.Rec_YulYek == ShareKind::Percentage;
    };
    if (!hospital && std::ranges::none_of(claim.visits, byPercentage)) return collected().patient;

    double consultations = 0; // hospital patients paid them in full
    if (hospital && day < reform::departments)
        for (int category : StatementCategory::consultations) consultations += claim.categories[category].I;
    return tens(consultations + (total - consultations) * percent(PercentShare));
}

// By the first diagnosis of any of its months.
bool ClaimSharing::psychiatric() const
{
    return std::ranges::any_of(claim.visits,
                               [this](const Class_Asks &visit) { return visit.isPsychiatric(setup); });
}
} // namespace

void shareClaim(ClaimRecord &claim, const Class_Setup &setup) { ClaimSharing(claim, setup).share(); }
