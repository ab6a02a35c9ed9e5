#include "fee/sumprice.h"

#include "platform/bytetext.h"
#include "platform/rounding.h"

QString CurrentLine::usageCode() const
{
    return order ? order->Rec_NaeYb->leftJustified(5, '0', true) : "00000";
}

// The 17 sums of what the patient pays alone, by receipt group.
int CurrentLine::nonCoveredGroup() const
{
    static const int groups[] = {17, 1, 1, 2, 2, 2, 2,  3,  3,  4,  4,  4,  4,  5,  5,
                                 6,  6, 6, 7, 8, 9, 10, 11, 12, 13, 14, 14, 15, 16, 17};
    return groups[ReceiptGroup < 30 ? ReceiptGroup : 0];
}

// The unit rule: ">10" is sold in packs of 10, ">=10" is counted in tens, "=10" is given in tenths.
static float quantity(const AskLine &order)
{
    const QString &rule = order.Rec_NaeUnit;
    const QString sign = rule.startsWith(">=") ? ">=" : rule.left(1);
    const float unit = float(leadingNumber(rule.mid(sign.size())));
    const float dose = order.Rec_NaeDos, units = dose / unit;
    if (unit <= 0) return dose;
    if (sign == "=") return float(roundHalfEven(units * 100) / 100);
    const float whole = std::max(1.f, std::ceil(units));
    return sign == ">" ? whole * unit : sign == ">=" ? whole : dose;
}

// Insurers without a price list of their own pay the ordinary prices with an increase, which the clinic
// enters as a percentage (15) or a factor (1.15).
void Class_SumPrice::SetClassMultipliers()
{
    if (!(carInsurance() || publicDuty()) || ownPrices != 0) return;
    const double materials = rate(CarMaterials), procedures = rate(CarProcedures);
    const bool percentages = (materials > 0 ? materials : procedures) >= 10;
    const auto factor = [&](double rate) { return rate == 0 ? 1 : percentages ? 1 + rate / 100 : rate; };
    MaterialMultiplier = factor(materials);
    ProcedureMultiplier = factor(procedures);
}

CurrentLine Class_SumPrice::PriceLine(const AskLine &order) const
{
    CurrentLine line;
    line.order = &order;
    line.OrderCode = order.Rec_NaeMCode;
    line.ClaimCode = order.Rec_NaeYCode->toUpper();
    line.ItemName = order.Rec_NaeMem;
    line.Dose = order.Rec_NaeDos;
    line.Qty = quantity(order);
    line.Days = order.Rec_NaeDay;
    line.ItemClass = std::max(0, int(order.Rec_NaeBun1));
    line.FeeModifier = std::max(0, int(order.Rec_NaeBun2));
    line.ReceiptGroup = std::max(0, int(order.Rec_NaeBun3));
    line.PriceType = line.ScoreType = std::max(0, int(order.Rec_NaeBun4));

    const bool marked = line.OrderCode.endsWith('+') || line.OrderCode.endsWith('-');
    const bool switched = order.Rec_NaeTn2 == 1;
    line.NonCoveredFlag = (marked ? 1 : 0) + (switched ? 2 : 0);
    if (switched) line.ClaimCode += '^';

    line.InHouse = !isPrescribed(line);
    ChoosePrice(line);
    line.place = ClassifyLine(line);
    return line;
}

// Since prescriptions were separated from dispensing, the pharmacy supplies most medicine and the clinic most
// injections.
bool Class_SumPrice::isPrescribed(const CurrentLine &line) const
{
    if (VisitInHouse)
        return (line.isMedicine() || line.isInjection()) && line.FeeModifier == FeeModifier::Outside;

    // A ward that issues a prescription means the opposite by this modifier.
    if (SpecialCase == SpecialCase::InpatientPrescription && line.FeeModifier == FeeModifier::Outside)
        return false;
    if (line.ItemClass <= ItemClass::General)
        return line.ReceiptGroup == ReceiptGroup::OralDrug || line.ReceiptGroup == ReceiptGroup::ExternalDrug;
    if (!line.isMedicine() && !line.isInjection()) return false;
    if (reached(Setting::InjectionsBackFrom)) {
        if (line.FeeModifier == FeeModifier::AlwaysOutside) return true;
        if (line.isInjection()) return false;
    }
    if (line.PriceType <= PriceType::Fee) return false;
    if (line.isMedicine())
        return line.FeeModifier < FeeModifier::EpidemicPrevention ||
               line.FeeModifier > FeeModifier::ProcedureFeeOnly;
    return line.FeeModifier == FeeModifier::Outside || line.FeeModifier == FeeModifier::AlwaysOutside;
}

void Class_SumPrice::ChoosePrice(CurrentLine &line) const
{
    const AskLine &order = *line.order;
    // Consultations, stays and transfusions cost every insurer the same.
    const bool basic = line.isBetween(ItemClass::EmergencyCare, ItemClass::OtherStay) ||
                       line.ItemClass == ItemClass::Transfusion;
    const bool radiology = line.isBetween(ItemClass::XrayWithReading, ItemClass::XrayMaterial) ||
                           line.ItemClass == ItemClass::SpecialXray;
    const double procedures = basic ? 1 : ProcedureMultiplier;
    const double materials = basic || radiology ? procedures : MaterialMultiplier;
    line.MaterialPrice = float(std::max(0.f, order.Calc_JeRouGa) * materials);
    line.ProcedurePrice = float(std::max(0.f, order.Calc_HengYeeGa) * procedures);
    line.GeneralPrice = float(order.Calc_ilBanGa * ProcedureMultiplier);
    line.UnitPrice = line.MaterialPrice + line.ProcedurePrice;
    if (line.ProcedurePrice > 0)
        line.kind = basic ? Material : line.MaterialPrice > 0 ? Both : Procedure;
    else if (line.MaterialPrice > 0)
        line.kind = Material;

    if (carInsurance() || accident() || publicDuty()) {
        const float own = accident() ? order.Calc_SanJeGa : order.Calc_JaBoGa;
        if (ownPrices == 1 && own > 0) line.UnitPrice = own;
        if (line.kind == NoPrice && own > 0 && (ownPrices == 1 || !publicDuty())) {
            line.MaterialPrice = own;
            line.kind = Material;
        }
    }
    if (carInsurance() && !since(reform::points))
        for (float *price : {&line.UnitPrice, &line.MaterialPrice, &line.ProcedurePrice, &line.GeneralPrice})
            *price = float(roundHalfUp(*price));

    line.costsGeneral =
        (line.NonCoveredFlag || line.ItemClass <= ItemClass::General) && line.GeneralPrice > 0;
    if (line.costsGeneral) {
        line.UnitPrice = line.GeneralPrice;
        line.kind = Material;
    } else if (!line.InHouse) {
        line.UnitPrice = 0;
    }
    if (line.isBetween(ItemClass::OralDrug, ItemClass::InfusionAbove500ml) && !line.NonCoveredFlag) {
        if (line.kind == Both) line.kind = Material; // a drug's procedure price is its incentive
        if (line.InHouse) line.UnitPrice = line.MaterialPrice > 0 ? line.MaterialPrice : line.ProcedurePrice;
    }

    const double more = leadingNumber(order.Rec_NaeTt2) / 100;
    if (more > 0 && line.PriceType == PriceType::Fee && line.ItemClass > ItemClass::General &&
        since(reform::points))
        for (float *price : {&line.UnitPrice, &line.MaterialPrice, &line.ProcedurePrice})
            *price = float(RoundScore(*price * (1 + more)));
}

double Class_SumPrice::RoundScore(double points) const
{
    return VisitDate > reform::points ? roundHalfUp(points, 2) : points;
}

// Points times their value lose the fraction of a won, then go to the next ten won.
double Class_SumPrice::inWon(const CurrentLine &line) const
{
    if (line.costsGeneral) return line.GeneralPrice;
    if (line.ScoreType != PriceType::Fee || !since(reform::points)) return line.UnitPrice;
    const float won = float(RoundScore(line.UnitPrice) * rate(PointValue)); // single: 25 x 53.8 is 1,345
    return 10 * roundHalfUp(std::trunc(won) / 10);
}
