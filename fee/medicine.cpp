#include "fee/sumprice.h"

// A drug ordered twice in one visit is taken one after the other: the days of its first order count with the
// second.
float Class_SumPrice::earlierDays(const CurrentLine &line) const
{
    if (isOn(Setting::RepeatsApart) || line.OrderCode.endsWith('*')) return 0;
    for (const AskLine &order : orders.Lines) {
        if (&order == line.order) break;
        if (order.Rec_NaeMCode == line.OrderCode && order.Rec_NaeTn2 == 0)
            return std::trunc(order.Rec_NaeDay);
    }
    return 0;
}

void Class_SumPrice::PriceOralMedicine(CurrentLine &line)
{
    SupplyCount &supply = line.InHouse ? priced.WonNe : priced.WonYe;
    if (!line.InHouse || line.FeeModifier != FeeModifier::TestOrSurgeryInjection) ++supply.NeBokCnt;
    if (line.InHouse) raise(supply.TotTooYakCnt, line.Days);
    if (line.FeeModifier == FeeModifier::NoProcedureFee) return;

    const double days = line.Days + earlierDays(line);
    raise(supply.TotTooYakCnt, days);
    if (line.InHouse) {
        raise(He(line), days);
        if (line.FeeModifier != FeeModifier::NotInMedicationDays) raise(MaxDrugDays, days);
    } else {
        AddIncentive(line);
    }
}

void Class_SumPrice::PriceExternalMedicine(CurrentLine &line)
{
    CountPrescriptionExternal(line);
    if (line.FeeModifier == FeeModifier::NoProcedureFee) return;
    if (!line.InHouse) return AddIncentive(line);
    if (line.FeeModifier != FeeModifier::TestOrSurgeryInjection) ++priced.WonNe.WeYongCnt;
    if (line.FeeModifier != FeeModifier::NotInMedicationDays) raise(MaxDrugDays, line.Days);
}

void Class_SumPrice::CountPrescriptionExternal(CurrentLine &line)
{
    raise(He(line), line.Days);
    if (line.FeeModifier == FeeModifier::NoProcedureFee) return;
    if (line.InHouse) {
        externalSupplied |= line.FeeModifier != FeeModifier::TestOrSurgeryInjection;
        raise(priced.WonNe.TotTooYakCnt, line.Days);
    } else {
        ++priced.WonYe.WeYongCnt;
    }
}

// Cheap essential drugs earn whoever prescribes them an incentive, which is a drug's procedure price.
void Class_SumPrice::AddIncentive(const CurrentLine &line)
{
    if (line.ProcedurePrice <= 0) return;
    CurrentLine incentive = line;
    incentive.ItemName = "퇴치의약품장려금-" + line.ItemName;
    incentive.UnitPrice = line.ProcedurePrice;
    incentive.kind = Material;
    incentive.InHouse = true;
    AddAmount(incentive, inWon(incentive));
    MergeStatementLine(incentive);
}
