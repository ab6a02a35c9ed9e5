#include "fee/sumprice.h"

#include "platform/rounding.h"

// ---- the ward

// The longer a stay, the less is paid of a day's procedure part. Band 0 is the full fee.
void Class_SumPrice::PriceStay(CurrentLine &line, int band) const
{
    static const struct Band {
        int rateItem;
        const char *name;
    } bands[] = {{Stay16, "(16~30)"}, {Stay31, "(30일초과)"}},
      longerBands[] = {{LongStay51, "(51~150)"}, {LongStay151, "(150일초과)"}};
    double care = line.ProcedurePrice;
    if (band > 0) {
        const Band &reduced = (paysLongStays() ? longerBands : bands)[band - 1];
        care *= percent(reduced.rateItem);
        if (!since(reform::points)) care = roundHalfEven(care);
        line.ClaimCode = line.stem() + (band == 1 ? '8' : '9') + line.suffix().right(2);
        line.ItemName += reduced.name;
    }
    line.UnitPrice = float(line.MaterialPrice + care);
}

void Class_SumPrice::InpatientFeeRule(CurrentLine &line)
{
    // Last days of the full fee and of the first band.
    const int first = paysLongStays() ? 50 : 15, second = paysLongStays() ? 150 : 30;
    const int claimed = context.stay.DaysClaimed;
    add(He(line), line.Days);
    if (!isOn(Setting::WardDays)) return PriceStay(line, claimed < first ? 0 : claimed < second ? 1 : 2);

    // A line of several days is split where a band begins.
    const double until = claimed + line.Days;
    const int band = until <= first ? 0 : until <= second ? 1 : 2;
    const int before = (band == 1 ? first : second) - claimed;
    if (band > 0 && before > 0) {
        CurrentLine earlier = line;
        earlier.Days = before;
        PriceStay(earlier, band - 1);
        if (band == 1) earlier.ClaimCode = line.stem();
        AddAmount(earlier, MergeStatementLine(earlier));
        line.Days -= before;
    }
    PriceStay(line, band);
}

// Inpatients of medical aid pay a part of their meals themselves.
void Class_SumPrice::MealChargeRule(CurrentLine &line)
{
    add(He(line), line.amount());
    if (!since(reform::mealShare) || !aidInpatient() || SpecialCase == SpecialCase::Vagrant || psychiatric())
        return;
    line.UnitPrice = line.MaterialPrice;
    if (InsuranceClass != InsuranceClass::Aid1In || SpecialCase == SpecialCase::MentalIllness) return;

    if (line.ClaimCode.size() > 4) line.ClaimCode[4] = '1';
    const double share = percent(InpatientShare);
    CurrentLine patient = line;
    patient.place = {"NO", "07", 36};
    patient.UnitPrice = float(line.MaterialPrice / (1 - share) * share);
    const double unitPrice = MergeStatementLine(patient);
    add(He(patient), patient.amount());
    priced.Rec_NaeBiKubYou[7] = float(priced.Rec_NaeBiKubYou[7] + patient.amount() * unitPrice);
}
