#include "fee/sumprice.h"

#include "platform/bytetext.h"

// The fees that follow from what was supplied: for dispensing or for the prescription by days of medicine,
// for guidance in the ward, and for the technique of intramuscular injections.

void Class_SumPrice::AddDispensingFees()
{
    if (outpatient())
        AddOutpatientSupply();
    else if (isOn(Setting::WardDays))
        AddWardSupply();
    else
        AddInpatientSupply();
}

void Class_SumPrice::AddOutpatientSupply()
{
    priced.HapToYak = std::max(1, MaxDrugDays);
    const int days = VisitInHouse ? He(layout.counts.oral) : priced.WonYe.TotTooYakCnt;
    const bool hospital = isOneOf(institution, {InstitutionKind::Hospital, InstitutionKind::OtherHospital});
    if (!since(reform::departments) || (VisitInHouse && !accident() && !since(reform::managementDays))) {
        AddSupply(days, "내복약", Age < 6);
        AddExternalSupply();
    } else if (since(reform::managementDays) && !accident() && VisitInHouse && hospital &&
               !isOn(Setting::NoSupplyFee)) {
        AddHospitalSupply(days);
    }
    AddInjections(carInsurance() ? std::max(1, He(layout.counts.intramuscular)) : 1);
}

// Day by day a ward is paid for guidance. Medicine to take home is paid on the last day, one day less than it
// lasts.
void Class_SumPrice::AddInpatientSupply()
{
    const int given = He(layout.counts.intramuscular);
    if (SpecialCase == SpecialCase::InpatientPrescription && !accident()) {
        if (!since(reform::departments)) {
            AddSupply(priced.WonYe.TotTooYakCnt, "", Age < 6);
            AddExternalSupply();
        }
    } else {
        priced.HapToYak = std::max(1, MaxDrugDays);
        AddGuidanceAndTakeHome();
    }
    const int lines = accident() ? priced.WonNe.JusaCnt : intramuscularLines;
    AddInjections(carInsurance() ? std::max(1, given) : std::min(2, std::max(given, lines)));
}

// A ward whose orders cover several days.
void Class_SumPrice::AddWardSupply()
{
    priced.HapToYak = MaxDrugDays;
    const int given = He(layout.counts.intramuscular), days = He(layout.counts.oral), stay = stayDays();
    if (dischargeDay()) {
        AddGuidanceAndTakeHome();
        AddInjections(std::min(2, given));
        return;
    }
    if (stay > 0 || days > 0) {
        Fee fee = guidance();
        fee.days = stay > 0 ? std::min(days, stay) : days;
        AddFee(layout.oral, fee);
    }
    if (stay == 0) return;
    if (carInsurance()) return AddInjections(given);
    // Two injections a day at most.
    Fee fee = technique(IntramuscularTechnique);
    fee.qty = 2;
    fee.days = std::min(given / 2, stay);
    if (fee.days > 0) AddFee(layout.intramuscular, fee);
    fee.qty = fee.days = 1;
    if (given % 2 == 1 && given < 2 * stay) AddFee(layout.intramuscular, fee);
}

Fee Class_SumPrice::guidance() const
{
    const int item =
        isOn(Setting::WardDays) || since(reform::institutions) ? SupplyGuidance : OldSupplyDay + 1;
    return {"J2000000", "처방조제복약지도료", rate(item) * ProcedureMultiplier};
}

void Class_SumPrice::AddGuidanceAndTakeHome()
{
    const int days = He(layout.counts.oral);
    if (days > 0 || He(layout.counts.external) > 0) AddFee(layout.oral, guidance());
    if (dischargeDay()) AddSupply(days - 1, "퇴원후 내복약", false);
}

// ---- medicine by days

namespace
{
// Up to 15 days are paid day by day, longer supplies by steps. The code has two digits for it.
struct SupplyStep {
    int item;
    QString part, name;
};
} // namespace

static constexpr int longestSupply = 365; // days; no fee covers more

static SupplyStep supplyStep(int days)
{
    if (days <= 15) return {SupplyDays + days, zeroPadded(days, 2), QString("  %1일분").arg(days)};
    if (days <= 30) return {Supply16, "16", " 16일분이상 30일분까지"};
    if (days <= 60) return {Supply31, "18", " 31일분이상 60일분까지"};
    return {Supply61, "19", " 61일분이상"};
}

void Class_SumPrice::AddSupply(int days, const QString &medicine, bool child)
{
    if (days < 1) return;
    if (since(reform::supplyDays) && !VisitInHouse) return AddPrescribedSupply(days, medicine);
    if (days > longestSupply) return;
    if (!since(reform::supplyDays)) return AddOldSupply(days, medicine, child);
    const SupplyStep step = supplyStep(days);
    AddDispensing(step.part, medicine + step.name, rate(step.item), child);
}

void Class_SumPrice::AddPrescribedSupply(int days, const QString &medicine)
{
    const SupplyStep step = supplyStep(days);
    if (days <= longestSupply)
        AddPrescription("J3" + step.part + "0000", medicine + step.name, rate(step.item, 2));
    prescribedTogether =
        since(reform::doublePrescription) && (priced.WonYe.JusaCnt > 0 || priced.WonYe.WeYongCnt > 0);
    if (prescribedTogether)
        AddPrescription("J3501000", "내복과 외용or주사 동시처방전", rate(ExternalSupply, 2) / 2);
    if (!accident()) He(layout.prescription.category) = 1; // also where no fee covers its days
}

void Class_SumPrice::AddOldSupply(int days, const QString &medicine, bool child)
{
    if (days <= 15) {
        const double price =
            rate(OldSupplyDay + std::min(days, 3)) + rate(OldSupplyMore) * std::max(0, days - 3);
        AddDispensing(zeroPadded(days, 2), medicine + QString(days <= 3 ? " %1일분" : "  %1일분").arg(days),
                      price, child);
        return;
    }
    AddDispensing("16", medicine + " 16일분이상", rate(OldSupply16), child);
    if (days > 30)
        AddDispensing("17", medicine + " 30일초과", rate(OldSupply31), child, std::min(5, (days - 1) / 30));
}

void Class_SumPrice::AddDispensing(const QString &part, const QString &name, double points, bool child,
                                   int qty)
{
    const double surcharge = child ? percent(ChildSupply) : 0;
    AddFee(layout.oral, {"J1" + part + (child ? "0600" : "0000"), name + (child ? " 만6세미만" : ""),
                         points * ProcedureMultiplier * (1 + surcharge), float(qty)});
}

void Class_SumPrice::AddPrescription(const QString &code, const QString &name, double points)
{
    AddFee(layout.prescription, {code, name, points * ProcedureMultiplier});
    if (!accident()) He(layout.prescription.category) = 1;
}

// What a hospital still dispenses since prescriptions are part of the consultation.
void Class_SumPrice::AddHospitalSupply(int days)
{
    const bool oral = priced.WonNe.NeBokCnt > 0;
    if (oral) {
        SupplyStep step{Supply31, "17", " 31일분이상"};
        if (days >= 1 && days <= 30) step = supplyStep(days);
        if (days >= 1 && days <= 15) step.name = QString(" %1일분").arg(days);
        AddFee(layout.oral,
               {"J5" + step.part + "0000", "내복약" + step.name, rate(step.item, 3) * ProcedureMultiplier});
    }
    if (priced.WonNe.WeYongCnt > 0)
        AddFee(layout.external, {oral ? "J5600000" : "J5500000", oral ? "외용약 내복약 동시" : "외용약",
                                 rate(oral ? ExternalWithOral : ExternalSupply, 3) * ProcedureMultiplier});
}

// ---- external medicine and injections

void Class_SumPrice::AddExternalSupply()
{
    const int given = priced.WonNe.WeYongCnt, prescribed = priced.WonYe.WeYongCnt;
    if (given == 0 && prescribed == 0) return;
    if (VisitInHouse || prescribed == 0) {
        const bool oral = VisitInHouse ? He(layout.counts.oral) > 0 : priced.WonNe.NeBokCnt > 0;
        AddFee(layout.external, {oral ? "J1600000" : "J1500000", oral ? "외용 내복 동시투약" : "외용약 단독",
                                 rate(oral ? ExternalWithOral : ExternalSupply) * ProcedureMultiplier});
    } else if (given == 0 && priced.WonYe.NeBokCnt == 0 && !prescribedTogether) {
        AddPrescription("J3500000", "외용약 단독 처방전", rate(ExternalSupply, 2));
    }
}

void Class_SumPrice::AddInjections(int qty)
{
    if (qty < 1) return;
    if (He(layout.counts.intramuscular) > 0 && (priced.WonNe.JusaCnt > 0 || paysPrescribedTechnique())) {
        Fee fee = technique(IntramuscularTechnique);
        fee.qty = float(qty);
        AddFee(layout.intramuscular, fee);
    }
    if (!since(reform::departments) && !VisitInHouse && priced.WonYe.JusaCnt > 0 &&
        priced.WonYe.NeBokCnt == 0 && !prescribedTogether)
        AddPrescription("J3500000", "주사제 단독 처방전", rate(ExternalSupply, 2));
}
