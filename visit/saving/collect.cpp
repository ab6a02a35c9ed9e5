#include "visit/saving/collect.h"

#include "fee/schedule.h"
#include "foundation/codes.h"
#include "platform/bytetext.h"
#include "platform/rounding.h"

#include <algorithm>
#include <optional>

enum Rounding { AsItIs, Down, Up, Nearest };

static double roundTo(double amount, int step, Rounding way)
{
    const double steps = amount / step;
    switch (way) {
    case Down: return std::trunc(steps) * step;
    case Up: return std::ceil(steps) * step;
    case Nearest: return roundHalfEven(steps) * step;
    case AsItIs: break;
    }
    return amount;
}

double roundedByRule(double amount, int rule)
{
    static const struct {
        int step;
        Rounding way;
    } rules[] = {{1, AsItIs}, {100, Down},   {100, Up},   {100, Nearest}, {10, Down},
                 {10, Up},    {10, Nearest}, {500, Down}, {500, Up},      {500, Nearest}};
    return rule > 0 && rule < FixedAmounts ? roundTo(amount, rules[rule].step, rules[rule].way) : amount;
}

// Some clinics take the same from every insured patient, by the days of his medicine.
static double fixedAmount(double amount, const FeeTotals &totals, const Class_Asks &claim)
{
    if (claim.Rec_NaeWon_Bun != InsuranceClass::InsuredOut)
        return totals.Flag ? amount : roundTo(amount, 100, Down);
    const int days = claim.Rec_He(StatementCategory::OralDrug);
    const int band = days >= 0 && days <= 3 ? std::max(0, days - 1) : 3;
    const double fixed = leadingNumber(Setup(Setting::FirstFixedAmount + band));
    return fixed == 0 ? amount : fixed;
}

// The patient's own part of the bill.
static double ownPart(const FeeTotals &totals, const Class_Asks &claim)
{
    const int special = claim.Rec_TukYe_Bun;
    if (special == SpecialCase::Veteran) return totals.GrandTot;
    if (special == SpecialCase::CatholicMutual && claim.Rec_NaeWon_Bun == InsuranceClass::InsuredOut &&
        !Setup(Setting::DeductionCode).isEmpty())
        return roundHalfEven(Settings::current().SetupZx1(CatholicMutualShare, claim.Rec_Ymd->toInt()) +
                             totals.GrandTot);
    return totals.BuWon + totals.GrandTot;
}

// What the uninsured pay of it, where the clinic lets them off a part.
static std::optional<double> reduced(double amount, const Class_Asks &claim)
{
    const double percent = leadingNumber(Setup(Setting::UninsuredPercent));
    if (percent <= 0 || claim.Rec_NaeWon_Bun != InsuranceClass::GeneralOut) return {};
    return std::trunc(amount * percent / 100);
}

int amountOwed(const FeeTotals &totals, const Class_Asks &claim)
{
    const double amount = ownPart(totals, claim);
    return int(reduced(amount, claim).value_or(amount));
}

int amountToCollect(const FeeTotals &totals, const Class_Asks &claim)
{
    double amount = ownPart(totals, claim);
    const int rule = optionNumber(Setting::Rounding);
    amount = rule == FixedAmounts ? fixedAmount(amount, totals, claim) : roundedByRule(amount, rule);
    const std::optional<double> part = reduced(amount, claim);
    return int(part ? roundTo(*part, 100, Down) : amount);
}

QList<CollectedVisit> collectedVisits(const QString &chtNo, const QString &ymd)
{
    const Reading reading;
    const int few = 10;
    QList<CollectedVisit> visits;
    for (const int year : {ymd.left(4).toInt(), ymd.left(4).toInt() - 1}) {
        if (visits.size() > few) break;
        const Database list(Settings::current().Path_List + QString::number(year));
        for (Rows row =
                 list.rows("select Ymd, sprice from {list} where Code = ? and (sprice > 0 or TotPrice > 0"
                           " or MPrice > 0 or HPrice <> 0 or IPrice > 0) order by Ymd desc",
                           {chtNo});
             row.next();)
            visits += {row.text(0), int(row.number(1))};
    }
    return visits;
}
