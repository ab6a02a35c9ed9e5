#include "fee/sumprice.h"

#include "platform/bytetext.h"
#include "platform/rounding.h"

static const Layout ordinaryForm{
    .firstVisit = {"01", "01", 2},
    .returnVisit = {"01", "02", 3},
    .care = {"01", "03", 4},
    .oral = {"03", "01", 14},
    .external = {"03", "02", 15},
    .prescription = {"03", "03", 16},
    .intramuscular = {"04", "01", 17},
    .intravenous = {"04", "02", 18},
    .infusion = {"04", "03", 19},
    .counts = {.oral = 14,
               .external = 15,
               .intramuscular = 17,
               .intravenous = 18,
               .firstStay = 7,
               .lastStay = 10,
               .firstDrug = 14,
               .lastDrug = 20},
};

static const Layout accidentForm{
    .firstVisit = {"15", "01", 1},
    .returnVisit = {"16", "01", 2},
    .care = {"27", "01", 20},
    .oral = {"32", "01", 23},
    .external = {"32", "01", 23},
    .prescription = {"32", "01", 23},
    .intramuscular = {"33", "01", 24},
    .intravenous = {"33", "01", 24},
    .infusion = {"33", "01", 24},
    .counts = {.oral = 4,
               .external = 5,
               .intramuscular = 6,
               .intravenous = 7,
               .firstStay = 3,
               .lastStay = 3,
               .firstDrug = 4,
               .lastDrug = 10},
};

PricedVisit price(const Class_Asks &orders, const FeeContext &context)
{
    return Class_SumPrice(orders, context).SumPrice();
}

PricedVisit Class_SumPrice::SumPrice()
{
    if (isSterilisation()) {
        PriceSterilisation();
    } else {
        AddConsultationFee();
        for (const AskLine &order : orders.Lines) PriceOrder(order);
        if (SpecialCase == AdultCheckup) AddMemo(day().toString(Qt::ISODate) + "(성인병검진)");
        AddDispensingFees();
        AddDrugManagementFee();
        if (!accident()) He(layout.counts.oral) = priced.HapToYak;
        AddIvTechniqueFee();
        priced.YouYangilSu = std::max({1, priced.WonNe.TotTooYakCnt, otherInjectionDays});
    }
    if (!outpatient()) priced.StayDays = std::max(1, stayDays());
    SumPriceHap();
    return std::move(priced);
}

// ---- the visit

Class_SumPrice::Class_SumPrice(const Class_Asks &orders, const FeeContext &context)
    : orders(orders), context(context), settings(context.settings), VisitDate(orders.Rec_Ymd->toInt()),
      InsuranceClass(orders.Rec_NaeWon_Bun), SpecialCase(orders.Rec_TukYe_Bun),
      VisitKind(orders.Rec_ChoJe_Bun), institution(code(Institution)),
      OwnPrices(InsuranceClass < 12 ? 0 : code(CarPrices + (InsuranceClass - 12) / 2)),
      layout(accident() ? accidentForm : ordinaryForm),
      Age(SpecialCase == Vagrant ? orders.Age + 30 : orders.Age),
      VisitInHouse(!reached(SeparationFrom) ||
                   (outpatient() ? separationExempt() : SpecialCase != InpatientPrescription)),
      NoNightVisit(isOn(SaturdayIsDay) && outpatient() && isOneOf(VisitKind, {2, 5, 11, 12}) &&
                   day().dayOfWeek() == Qt::Saturday)
{
    SetClassMultipliers();
}

int Class_SumPrice::code(int option) const { return int(leadingNumber(settings.Setup(option).left(2))); }

bool Class_SumPrice::reached(int option) const
{
    const QString &from = settings.Setup(option);
    return from.size() == 8 && orders.Rec_Ymd >= from;
}

bool Class_SumPrice::separationExempt() const
{
    return SpecialCase == Dialysis || (SpecialCase >= FirstExempt && SpecialCase <= LastExempt);
}

bool Class_SumPrice::psychiatric() const
{
    const QString code = orders.Diseases.empty() ? QString() : orders.Diseases.front().Rec_DisCode->toUpper();
    return code.startsWith('F') || code.startsWith("G40") || code.startsWith("G41");
}

// Insurers without a price list of their own pay the ordinary prices with an increase, which the clinic
// enters as a percentage (15) or a factor (1.15).
void Class_SumPrice::SetClassMultipliers()
{
    if (!(carInsurance() || insured({16, 17})) || OwnPrices != 0) return;
    const double materials = rate(CarMaterials), procedures = rate(CarProcedures);
    const bool percentages = (materials > 0 ? materials : procedures) >= 10;
    const auto factor = [&](double rate) { return rate == 0 ? 1 : percentages ? 1 + rate / 100 : rate; };
    MaterialMultiplier = factor(materials);
    ProcedureMultiplier = factor(procedures);
}

// ---- its orders

void Class_SumPrice::PriceOrder(const AskLine &order)
{
    if (order.Rec_NaeMCode->isEmpty()) return;
    CurrentLine line = PriceLine(order);
    if (line.NonCoveredFlag) return AddNonCovered(line);

    if (const Rule rule = ruleFor(line.ItemClass)) (this->*rule)(line);
    AddAmount(line, inWon(line));
    const double unitPrice = MergeStatementLine(line);
    if (order.Calc_KwanHengSw > 0) CompareCustomary(line, unitPrice);
}

// Items marked "+" or "-" are paid by the patient alone. Those that the order's switch takes out of the claim
// are only shown.
void Class_SumPrice::AddNonCovered(const CurrentLine &line)
{
    MergeStatementLine(line);
    if (line.NonCoveredFlag != 1) return;
    add(He(line), line.amount());
    float &sum = priced.Rec_NaeBiKubYou[line.nonCoveredGroup()];
    if (line.isPaidHere()) sum = float(sum + line.amount() * inWon(line));
}

// Items with a customary price: where it is higher the patient pays the difference, where it is lower it
// replaces the insured price. Quantities play no part in these two sums.
void Class_SumPrice::CompareCustomary(const CurrentLine &line, double unitPrice)
{
    if (line.costsGeneral || !line.isPaidHere()) return;
    if (line.GeneralPrice > unitPrice) {
        CategoryTotal &uncovered = priced.Categories[36];
        uncovered.I = float(uncovered.I + line.amount() * (line.GeneralPrice - unitPrice));
        add(uncovered.He, line.amount());
        return;
    }
    const double surcharge = line.kind == Material ? 0 : percent(Surcharge);
    KanHengTot = roundHalfEven(KanHengTot + line.GeneralPrice);
    KanHengM = roundHalfEven(KanHengM + unitPrice * (1 + surcharge));
}

void Class_SumPrice::CountByQuantity(CurrentLine &line) { add(He(line), line.amount()); }

// ---- sterilisations

enum { surgery = 27, statementMemo = 53, firstEdiMemo = 57, lastEdiMemo = 61 };

static bool isSterilisationLine(const AskLine &order)
{
    return order.Rec_NaeBun1 == surgery && order.Rec_NaeBun2 == Sterilisation;
}

bool Class_SumPrice::isSterilisation() const
{
    return SpecialCase == SterilisationVisit ||
           std::any_of(orders.Lines.begin(), orders.Lines.end(), isSterilisationLine);
}

// They are claimed alone, with nothing but memos beside them.
void Class_SumPrice::PriceSterilisation()
{
    for (const AskLine &order : orders.Lines) {
        if (!isSterilisationLine(order)) continue;
        const CurrentLine line = PriceLine(order);
        add(He(line), line.amount());
        AddAmount(line, MergeStatementLine(line));
    }
    for (const AskLine &order : orders.Lines)
        if (order.Rec_NaeBun1 == statementMemo ||
            (order.Rec_NaeBun1 >= firstEdiMemo && order.Rec_NaeBun1 <= lastEdiMemo))
            MergeStatementLine(PriceLine(order));
}
