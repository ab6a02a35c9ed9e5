#include "fee/sumprice.h"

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

PricedStatement price(const Class_Asks &orders, const FeeContext &context)
{
    return Class_SumPrice(orders, context).SumPrice();
}

PricedStatement Class_SumPrice::SumPrice()
{
    if (isSterilisation()) {
        PriceSterilisation();
    } else {
        AddConsultationFee();
        for (const AskLine &order : orders.Lines) PriceOrder(order);
        if (SpecialCase == SpecialCase::AdultCheckup) AddMemo(day().toString(Qt::ISODate) + "(성인병검진)");
        AddDispensingFees();
        AddDrugManagementFee();
        if (!accident()) He(layout.counts.oral) = priced.HapToYak; // its count is the days of dispensing
        AddIvTechniqueFee();
        priced.YouYangilSu = std::max({1, priced.WonNe.TotTooYakCnt, otherInjectionDays});
    }
    if (!outpatient()) priced.StayDays = std::max(1, stayDays());
    priced.Prescribed = reached(Setting::SeparationFrom) && !SpecialCase::isDispensedInHouse(SpecialCase) &&
                        (priced.WonYe.JusaCnt > 0 || priced.WonYe.NeBokCnt > 0 || priced.WonYe.WeYongCnt > 0);
    priced.Totals = SumPriceHap(priced, customary, orders, context);
    return std::move(priced);
}

Class_SumPrice::Class_SumPrice(const Class_Asks &orders, const FeeContext &context)
    : VisitFacts(orders, context), layout(accident() ? accidentForm : ordinaryForm),
      ownPrices(carInsurance() ? settings.optionNumber(Setting::CarPrices)
                : accident()   ? settings.optionNumber(Setting::AccidentPrices)
                : publicDuty() ? settings.optionNumber(Setting::DutyPrices)
                               : 0),
      noNight(isSaturdayAfternoon())
{
    SetClassMultipliers();
}

// Clinics may do without the night surcharge on procedures then.
bool Class_SumPrice::isSaturdayAfternoon() const
{
    using namespace VisitKind;
    return isOn(Setting::SaturdayIsDay) && outpatient() && day().dayOfWeek() == Qt::Saturday &&
           isOneOf(VisitKind, {FirstNight, ReturnNight, FirstNightAndReturnNight, ReturnNightAndReturnNight});
}

// ---- orders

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
    if (!line.place.category || line.costsGeneral || !line.isPaidHere()) return;
    if (line.GeneralPrice > unitPrice) {
        CategoryTotal &uncovered = priced.Categories[StatementCategory::Uncovered];
        uncovered.I = float(uncovered.I + line.amount() * (line.GeneralPrice - unitPrice));
        add(uncovered.He, line.amount());
        return;
    }
    const double surcharge = line.kind == Material ? 0 : percent(Surcharge);
    customary.KanHengTot = roundHalfEven(customary.KanHengTot + line.GeneralPrice);
    // Single: 650 won and 15 percent are 747.5, and not a trace less.
    customary.KanHengM = roundHalfEven(float(customary.KanHengM + unitPrice * (1 + surcharge)));
}

void Class_SumPrice::CountByQuantity(CurrentLine &line) { add(He(line), line.amount()); }

// ---- sterilisations

static bool isSterilisationLine(const AskLine &order)
{
    return order.Rec_NaeBun1 == ItemClass::Surgery && order.Rec_NaeBun2 == FeeModifier::Sterilisation;
}

bool Class_SumPrice::isSterilisation() const
{
    return SpecialCase == SpecialCase::Sterilisation ||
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
        if (order.Rec_NaeBun1 == ItemClass::StatementMemo ||
            (order.Rec_NaeBun1 >= ItemClass::EdiReviewRound && order.Rec_NaeBun1 <= ItemClass::EdiReason))
            MergeStatementLine(PriceLine(order));
}
