#include "fee/sumprice.h"

#include "platform/rounding.h"

// An injection costs its drug, paid line by line, and its technique, paid by the rules at the end of this
// file. Where the patient brought the drug, the technique is all there is (FeeModifier::ProcedureFeeOnly).

void Class_SumPrice::PriceIntramuscularInjection(CurrentLine &line)
{
    CountInjection(line);
    if (line.FeeModifier == FeeModifier::NoProcedureFee) return;
    if (line.InHouse || paysPrescribedTechnique()) CountIntramuscular(line);
    if (line.FeeModifier == FeeModifier::ProcedureFeeOnly)
        AddTechnique(techniqueOf(line, layout.intramuscular, IntramuscularTechnique));
    else if (!line.InHouse && !VisitInHouse)
        AddIncentive(line);
}

void Class_SumPrice::PriceIntravenousInjection(CurrentLine &line)
{
    CountInjection(line);
    if (line.InHouse) {
        if (line.FeeModifier == FeeModifier::NoProcedureFee) return;
        if (outpatient() && !carInsurance())
            He(line) = 1;
        else
            add(He(line), line.Days);
    }
    if (line.FeeModifier == FeeModifier::ProcedureFeeOnly)
        AddTechnique(techniqueOf(line, layout.intravenous, IntravenousTechnique));
    else if (!line.InHouse && !VisitInHouse)
        AddIncentive(line);
}

void Class_SumPrice::PriceInfusion(CurrentLine &line)
{
    CountInjection(line);
    if (!line.InHouse) {
        CurrentLine incentive = line;
        if (accident()) incentive.place.category = layout.counts.lastDrug; // whatever its volume
        if (!VisitInHouse) AddIncentive(incentive);
    } else if (line.FeeModifier != FeeModifier::NoProcedureFee) {
        add(He(line), line.amount());
        CurrentLine fee = techniqueOf(line, layout.infusion,
                                      InfusionTechnique + line.ItemClass - ItemClass::InfusionTo100ml);
        fee.OrderCode.clear();
        AddAmount(fee, MergeStatementLine(fee));
    }
}

void Class_SumPrice::PriceOtherInjection(CurrentLine &line)
{
    if (line.PriceType != PriceType::Fee) {
        CountInjection(line);
        const bool counted = line.FeeModifier != FeeModifier::NotInMedicationDays &&
                             line.FeeModifier != FeeModifier::AlwaysOutside;
        if (line.InHouse && counted) raise(otherInjectionDays, line.Days);
    }
    add(He(line), line.Days);
    if (Age < 8 && line.ProcedurePrice > 0 && line.InHouse) {
        line.UnitPrice = float(line.ProcedurePrice * (1 + percent(ChildInjection)));
        line.ClaimCode = line.stem() + "300";
    }
    if (line.FeeModifier != FeeModifier::NotInMedicationDays) raise(MaxDrugDays, line.Days);
}

void Class_SumPrice::CountInjectionMaterial(CurrentLine &line)
{
    CountInjection(line);
    add(He(line), line.amount());
}

void Class_SumPrice::CountInjection(const CurrentLine &line)
{
    if (!line.InHouse) {
        ++priced.WonYe.JusaCnt;
        return;
    }
    raise(priced.WonNe.TotTooYakCnt, 1);
    if (line.FeeModifier == FeeModifier::TestOrSurgeryInjection) return;
    if (line.FeeModifier == FeeModifier::ProcedureFeeOnly && line.ItemClass <= ItemClass::InfusionAbove500ml)
        return;
    ++priced.WonNe.JusaCnt;
    if (line.ItemClass == ItemClass::Injection) ++intramuscularLines;
}

// A patient who fetches the drug from the pharmacy comes back for the injection.
bool Class_SumPrice::paysPrescribedTechnique() const
{
    return priced.WonYe.JusaCnt > 0 && !isOn(Setting::PrescribedWithoutTechnique);
}

// For how many intramuscular injections each insurer pays: one a visit, two a day in the ward, or each.
void Class_SumPrice::CountIntramuscular(const CurrentLine &line)
{
    const bool several = line.Qty > 1;
    const double times = several ? std::floor(line.Qty) : 1;
    int &given = He(line);
    double prescribed = 0;
    if (outpatient() && !uninsured() && !carInsurance()) {
        given = 1;
        prescribed = several ? 0 : 1;
    } else if (!outpatient() && !uninsured() && isOn(Setting::WardDays)) {
        const double daily = carInsurance() && several ? std::ceil(line.Qty) : times;
        add(given, daily * line.Days);
    } else if (!outpatient() && !uninsured() && !carInsurance()) {
        const double wanted = several ? times + 1 : line.Days;
        if (given < wanted) given = wanted > 1 ? 2 : 1;
    } else {
        const double wanted = times * line.Days;
        if (given < wanted)
            prescribed = several ? (times + 1) * line.Days : line.Days;
        else
            prescribed = several ? 0 : 1;
        raise(given, wanted);
    }
    if (prescribed > 0 && paysPrescribedTechnique())
        He(layout.counts.intramuscular) = int(roundHalfEven(prescribed));
}

// ---- technique fees

Fee Class_SumPrice::technique(int rateItem) const
{
    static const struct {
        const char *code, *name;
        int child; // surcharge under 8, none for intramuscular injections
    } techniques[] = {
        {"KK010", "피하,근육내주사", 0},
        {"KK020", "정맥내주사", ChildInjection},
        {"KK051", "수액제 100ml미만", ChildInfusion},
        {"KK052", "수액제100~500ml", ChildInfusion},
        {"KK053", "수액제501~1000ml", ChildInfusion},
    };
    const auto &technique = techniques[rateItem - IntramuscularTechnique];
    Fee fee{QString(technique.code) + "000", technique.name, rate(rateItem) * ProcedureMultiplier};
    if (Age < 8 && technique.child) {
        fee.code = QString(technique.code) + "300";
        fee.name += " 만8세미만";
        fee.price *= 1 + percent(technique.child);
    }
    return fee;
}

// For one order, with its code, quantity and days.
CurrentLine Class_SumPrice::techniqueOf(const CurrentLine &injection, const Place &place, int rateItem) const
{
    const Fee fee = technique(rateItem);
    CurrentLine line = injection;
    line.place = place;
    line.ClaimCode = fee.code;
    line.ItemName = fee.name;
    line.UnitPrice = float(fee.price);
    line.kind = Procedure;
    line.ScoreType = line.PriceType = PriceType::Fee;
    if (line.FeeModifier == FeeModifier::ProcedureFeeOnly) line.FeeModifier = 0;
    return line;
}

// An injection's technique is summed with its fraction of a won, as an order is.
void Class_SumPrice::AddTechnique(const CurrentLine &line)
{
    AddAmount(line, inWon(line));
    MergeStatementLine(line);
}

// Intravenous injections are paid one technique a visit; car insurance pays each, and wards each day.
void Class_SumPrice::AddIvTechniqueFee()
{
    const int given = He(layout.counts.intravenous);
    if (priced.WonNe.JusaCnt == 0 || given == 0) return;
    Fee fee = technique(IntravenousTechnique);
    if (!isOn(Setting::WardDays)) {
        if (carInsurance()) fee.qty = given;
    } else if (!dischargeDay() && (!outpatient() || carInsurance())) {
        fee.days = std::max(1, std::min(given, stayDays()));
    }
    AddTechnique(lineOf(layout.intravenous, fee));
}
