#include "fee/sumprice.h"

#include "platform/bytetext.h"
#include "platform/rounding.h"

// ---- where an order stands, and its rule

struct Class_SumPrice::ItemRow {
    Rule rule = nullptr; // none: nothing to count, only the price
    Place place;
    Place accident;              // on the claim form for industrial accidents
    Place car = {};              // empty where car insurance has no place of its own
    Place accidentMaterial = {}; // likewise for what has a material price
};

const Class_SumPrice::ItemRow &Class_SumPrice::itemRow(int itemClass)
{
    using C = Class_SumPrice;
    static const Place uncovered, same, supplies{"22", "01", 15};
    static const ItemRow rows[] = {
        // clang-format off
        /* 00.구분없음             */ {&C::CountByQuantity,              uncovered,         uncovered},
        /* 01.일반적용             */ {&C::CountByQuantity,              uncovered,         uncovered},
        /* 02.응급의료관리료       */ {&C::CountByQuantity,              {"01", "03", 4},   {"27", "01", 20}},
        /* 03.회송료               */ {&C::CountByQuantity,              {"01", "03", 4},   {"27", "01", 20},  {"01", "04", 5}},
        /* 04.진찰료기타           */ {&C::ConsultationLineRule,         {"J.", "12", 6},   {"27", "01", 20},  {"01", "05", 6}},
        /* 05.일반입원료           */ {&C::InpatientFeeRule,             {"02", "01", 7},   {"17", "01", 3}},
        /* 06.내,소,정신과 입원료  */ {&C::InpatientFeeRule,             {"02", "02", 8},   {"17", "01", 3}},
        /* 07.집중치료실료         */ {&C::CountByQuantity,              {"02", "03", 9},   {"17", "01", 3}},
        /* 08.격리병실 입원료      */ {&C::InpatientFeeRule,             {"02", "04", 10},  {"17", "01", 3}},
        /* 09.분만관련 관리료      */ {&C::CountByQuantity,              {"02", "05", 11},  {"17", "01", 3},   {"02", "06", 13}},
        /* 10.무균치료             */ {&C::CountByQuantity,              {"J.", "01", 12},  {"17", "01", 3},   {"02", "05", 12}},
        /* 11.입원료기타           */ {&C::CountByQuantity,              {"02", "99", 13},  {"17", "01", 3},   {"02", "06", 13}},
        /* 12.내복약               */ {&C::PriceOralMedicine,            {"03", "01", 14},  {"19", "01", 4}},
        /* 13.외용약               */ {&C::PriceExternalMedicine,        {"03", "02", 15},  {"19", "01", 5}},
        /* 14.처방전 내복약        */ {&C::PriceOralMedicine,            {"03", "01", 14},  {"19", "01", 4}},
        /* 15.처방전 외용약        */ {&C::CountPrescriptionExternal,    {"03", "02", 15},  {"19", "01", 5}},
        /* 16.피하근육내 주사      */ {&C::PriceIntramuscularInjection,  {"04", "01", 17},  {"19", "01", 6}},
        /* 17.정맥내 주사          */ {&C::PriceIntravenousInjection,    {"04", "02", 18},  {"19", "01", 7}},
        /* 18.수액제 100ml 이하    */ {&C::PriceInfusion,                {"04", "03", 19},  {"19", "01", 8}},
        /* 19.수액제 101~500ml     */ {&C::PriceInfusion,                {"04", "03", 19},  {"19", "01", 9}},
        /* 20.수액제 501ml 이상    */ {&C::PriceInfusion,                {"04", "03", 19},  {"19", "01", 10}},
        /* 21.기타 주사            */ {&C::PriceOtherInjection,          {"04", "04", 20},  {"33", "01", 24},  same,              {"19", "01", 11}},
        /* 22.주사 특정재료        */ {&C::CountInjectionMaterial,       {"04", "05", 21},  {"19", "01", 12},  {"04", "06", 21}},
        /* 23.마취                 */ {&C::PriceAnaesthesia,             {"05", "01", 22},  {"34", "01", 25},  same,              supplies},
        /* 24.이학요법,물리치료    */ {&C::CountTherapyDays,             {"06", "01", 23},  {"35", "01", 26},  same,              supplies},
        /* 25.정신요법             */ {&C::CountTherapyDays,             {"07", "01", 24},  {"36", "01", 27},  same,              supplies},
        /* 26.처치                 */ {&C::PriceProcedure,               {"08", "01", 25},  {"37", "01", 28},  same,              supplies},
        /* 27.수술                 */ {&C::PriceProcedure,               {"08", "01", 26},  {"37", "01", 28},  {"08", "02", 26},  supplies},
        /* 28.수혈                 */ {&C::CountByQuantity,              {"08", "02", 27},  {"24", "01", 17},  {"08", "03", 27}},
        /* 29.캐스트               */ {&C::PriceCast,                    {"08", "03", 28},  {"37", "01", 28},  {"08", "04", 28},  supplies},
        /* 30.기능검사             */ {&C::PriceLabTest,                 {"09", "01", 29},  {"30", "01", 21},  same,              supplies},
        /* 31.기타검사             */ {&C::PriceLabTest,                 {"09", "01", 29},  {"30", "01", 21},  {"09", "02", 30},  supplies},
        /* 32.방사선촬영,판독 동시 */ {&C::PriceRadiographyWithReading,  {"10", "01", 31},  {"31", "01", 22},  same,              supplies},
        /* 33.방사선 촬영          */ {&C::PriceRadiography,             {"10", "01", 31},  {"31", "01", 22},  same,              supplies},
        /* 34.방사선 판독          */ {&C::PriceRadiologyReading,        {"10", "01", 31},  {"31", "01", 22},  same,              supplies},
        /* 35.방사선 재료          */ {&C::CountRadiologyMaterial,       {"10", "01", 31},  {"22", "01", 15}},
        /* 36.방사선 치료          */ {&C::CountByQuantity,              {"10", "02", 32},  {"31", "01", 22},  same,              supplies},
        /* 37.방사선 특수 촬영     */ {&C::PriceSpecialRadiography,      {"10", "01", 31},  {"31", "01", 22},  same,              supplies},
        /* 38.CT                   */ {&C::CountByQuantity,              {"C", "01", 34},   {"25", "01", 18},  {"10", "03", 34}},
        /* 39.MRI                  */ {&C::CountByQuantity,              {"M", "01", 35},   {"25", "01", 18},  {"11", "01", 35}},
        /* 40.급여식대             */ {&C::MealChargeRule,               {"J.", "02", 33},  {"20", "01", 13},  {"12", "01", 33}},
        /* 41.안치료               */ {&C::CountByQuantity,              {"J.", "09", 43},  {"27", "01", 20},  {"02", "06", 13}},
        /* 42.보조기 장착료        */ {&C::CountByQuantity,              {"J.", "03", 37},  {"21", "01", 14},  {"11", "02", 60}},
        /* 43.마취전문의번호       */ {nullptr,                          {"MA", "01"},      {"MA", "01"}},
        /* 44.마취전문의주민번호   */ {nullptr,                          {"MA", "02"},      {"MA", "02"}},
        /* 45.마취전문의 성명      */ {nullptr,                          {"MA", "03"},      {"MA", "03"}},
        /* 46.지정진료료           */ {&C::CountByQuantity,              {"J.", "10", 44},  {"27", "03", 20},  {"01", "05", 6}},
        /* 47.보열,교정료          */ {&C::CountByQuantity,              {"J.", "08", 42},  {"39", "01", 30},  {"11", "02", 60}},
        /* 48.확인수수료           */ {&C::CountByQuantity,              {"J.", "05", 39},  {"26", "01", 19},  {"11", "02", 60}},
        /* 49.이송료               */ {&C::CountByQuantity,              {"J.", "11", 45},  {"23", "01", 16},  {"01", "04", 5}},
        /* 50.특정기호             */ {nullptr,                          uncovered,         uncovered},
        /* 51.퇴원후조제료         */ {nullptr,                          {"03", "01", 14},  {"32", "01", 23}},
        /* 52.자보,산재 기타       */ {&C::CountByQuantity,              {"J.", "99", 60},  {"40", "01", 31},  {"11", "02", 60},  {"27", "01", 20}},
        /* 53.명세서 메모          */ {nullptr,                          {"MO", "01"},      {"MO", "01"}},
        /* 54.캐스트재료(석고)     */ {&C::CountByQuantity,              uncovered,         uncovered},
        /* 55.캐스트재료(합성수지) */ {&C::CountByQuantity,              uncovered,         uncovered},
        /* 56.주의사항             */ {nullptr,                          uncovered,         uncovered},
        /* 57.EDI심사차수          */ {nullptr,                          {"ME", "01"},      {"ME", "01"}},
        /* 58.EDI묶음번호          */ {nullptr,                          {"ME", "02"},      {"ME", "02"}},
        /* 59.EDI접수번호          */ {nullptr,                          {"ME", "03"},      {"ME", "03"}},
        /* 60.EDI명세서일련번호    */ {nullptr,                          {"ME", "04"},      {"ME", "04"}},
        /* 61.EDI사유코드          */ {nullptr,                          {"ME", "05"},      {"ME", "05"}},
        /* 62.용법추가사항         */ {nullptr,                          {"MY", "01"},      {"MY", "01"}},
        /* 63.조제시참고사항       */ {nullptr,                          {"MY", "02"},      {"MY", "02"}},
        /* any other               */ {&C::CountByQuantity,              uncovered,         uncovered},
        // clang-format on
    };
    static_assert(std::size(rows) == 65);
    return rows[std::min(itemClass, 64)];
}

Class_SumPrice::Rule Class_SumPrice::ruleFor(int itemClass) { return itemRow(itemClass).rule; }

Place Class_SumPrice::ClassifyLine(const CurrentLine &line) const
{
    const ItemRow &row = itemRow(line.ItemClass);
    if (line.NonCoveredFlag || row.place.item.isEmpty())
        return {"NO", zeroPadded(line.nonCoveredGroup(), 2), StatementCategory::Uncovered};
    if (accident())
        return line.MaterialPrice > 0 && row.accidentMaterial.category ? row.accidentMaterial : row.accident;

    const bool injection = line.isBetween(ItemClass::Injection, ItemClass::InfusionAbove500ml);
    if (!line.InHouse && (line.isMedicine() || (injection && !VisitInHouse))) return layout.prescription;
    if (line.isOutsourced() && line.isBetween(ItemClass::FunctionTest, ItemClass::OtherTest))
        return {"09", "02", 30};
    if (carInsurance() && row.car.category) return row.car;
    if (line.ItemClass == ItemClass::Meal && (aidInpatient() || publicDuty())) return {"02", "07", 33};
    if (line.ItemClass == ItemClass::EyeTreatment && aidInpatient()) return {"02", "08", 43};
    return row.place;
}

// ---- lines

// Equal lines become one. Their days must agree too: 3 for 7 days and 3 for one day are 24, not 6 for 7 days.
double Class_SumPrice::MergeStatementLine(const CurrentLine &line)
{
    const double unitPrice = roundHalfUp(inWon(line));
    if (line.FeeModifier == FeeModifier::ProcedureFeeOnly) return unitPrice;
    if (line.place.item == "MO") return AddMemo(line.ItemName), unitPrice;

    const char *const mark = line.InHouse ? "2" : "1";
    for (AskLine &merged : priced.Lines) {
        if (merged.Rec_NaeTot != line.Qty || merged.Rec_NaeDay != line.Days ||
            merged.Rec_NaeDanGa != float(unitPrice) || merged.Rec_NaeYCode != line.ClaimCode ||
            merged.Rec_NaeHang != line.place.item || merged.Rec_NaeMok != line.place.subItem ||
            merged.Rec_NaeTt1 != mark)
            continue;
        if (merged.Rec_NaeYCode->isEmpty() && merged.Rec_NaeMCode != line.OrderCode) continue;
        merged.Rec_NaeTot += line.Qty;
        merged.Rec_NaePrice = float(double(merged.Rec_NaeTot) * merged.Rec_NaeDay * unitPrice);
        return unitPrice;
    }

    AskLine *added = AppendStatementLine();
    if (!added) return unitPrice;
    added->Rec_NaeHang = line.place.item;
    added->Rec_NaeMok = line.place.subItem;
    added->Rec_NaeGu = line.ScoreType;
    added->Rec_NaeIII = line.kind == Both ? Procedure : line.kind;
    added->Rec_NaeYCode = line.ClaimCode;
    added->Rec_NaeMCode = line.OrderCode;
    added->Rec_NaeMem = line.ItemName;
    added->Rec_NaeDanGa = float(unitPrice);
    added->Rec_NaeDos = line.Dose;
    added->Rec_NaeTot = line.Qty;
    added->Rec_NaeDay = line.Days;
    added->Rec_NaePrice = float(line.amount() * unitPrice);
    added->Rec_NaeSuTak = line.isOutsourced() ? line.FeeModifier - 1 : 0;
    added->Rec_NaeTn2 = line.NonCoveredFlag;
    added->Rec_NaeBun1 = line.ItemClass;
    added->Rec_NaeBun2 = line.FeeModifier;
    added->Rec_NaeBun3 = line.ReceiptGroup;
    added->Rec_NaeBun4 = line.PriceType;
    added->Rec_NaeTt1 = mark;
    if (line.order) {
        added->Rec_NaeYb = line.order->Rec_NaeYb;
        added->Rec_NaeUnit = line.order->Rec_NaeUnit;
        added->Rec_NaeTn1 = line.order->Rec_NaeTn1;
    }
    return unitPrice;
}

void Class_SumPrice::AddMemo(const QString &text)
{
    ++memos;
    if (AskLine *memo = AppendStatementLine()) {
        memo->Rec_NaeHang = "MO";
        memo->Rec_NaeMok = zeroPadded(memos, 2);
        memo->Rec_NaeMem = text;
    }
}

// Nothing when the statement is full.
AskLine *Class_SumPrice::AppendStatementLine()
{
    priced.TooManyLines |= priced.Lines.size() == Class_Asks::mostLines;
    return priced.TooManyLines ? nullptr : &priced.Lines.emplace_back();
}

CurrentLine Class_SumPrice::lineOf(const Place &place, const Fee &fee, PriceKind kind)
{
    CurrentLine line;
    line.place = place;
    line.ClaimCode = fee.code;
    line.ItemName = fee.name;
    line.UnitPrice = float(fee.price);
    line.Qty = fee.qty;
    line.Days = fee.days;
    line.kind = kind;
    line.ItemClass = ItemClass::EmergencyCare; // which all generated lines carry
    line.ScoreType = PriceType::Fee;
    line.PriceType = fee.priceType;
    return line;
}

// A fee's amount is what its line shows.
void Class_SumPrice::AddFee(const Place &place, const Fee &fee, PriceKind kind)
{
    const CurrentLine line = lineOf(place, fee, kind);
    AddAmount(line, MergeStatementLine(line));
}

// ---- counts and sums of the categories

// In single precision, where five times 0.7 are 3.5.
void add(int &count, double n) { count = int(roundHalfEven(float(count + n))); }

void raise(int &count, double n)
{
    if (n > count) count = int(roundHalfEven(float(n)));
}

void Class_SumPrice::AddAmount(const CurrentLine &line, double unitPrice)
{
    if (!line.place.category || line.kind == NoPrice || !line.isPaidHere()) return;
    CategoryTotal &total = priced.Categories[line.place.category];
    float &sum = line.kind == Material ? total.I : total.II;
    sum = float(sum + line.amount() * unitPrice);
}

int Class_SumPrice::stayDays()
{
    int days = 0;
    for (int category = layout.counts.firstStay; category <= layout.counts.lastStay; ++category)
        days += He(category);
    return days;
}
