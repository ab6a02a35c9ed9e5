#include "inpatient/bill.h"

#include "fee/claimcodes.h"
#include "fee/schedule.h"
#include "foundation/codes.h"
#include "foundation/texts.h"
#include "visit/saving/collect.h"

#include <cmath>
#include <map>

using namespace InsuranceClass;

// A half goes up, also where binary fractions have left it a hair short.
static qint64 inWon(double amount) { return std::llround(amount + std::copysign(1e-6, amount)); }
static qint64 cutToTens(double amount) { return inWon(amount) / 10 * 10; }
// Doses are stored in single precision, and meant to four decimals.
static double asTyped(float dose) { return std::round(double(dose) * 10000) / 10000; }

static bool isAccidentClass(int insurance) { return insurance == AccidentOut || insurance == AccidentIn; }
static bool isAidClass(int insurance) { return insurance >= Aid1In && insurance <= Aid2DisabledSecondIn; }

bool InpatientBill::isAccident() const { return isAccidentClass(insuranceClass); }
bool InpatientBill::hasMeals() const
{
    return covered[BillRow::Meals] || isAccident() || isAidClass(insuranceClass) || insuranceClass == CarIn;
}

QString InpatientBill::notice() const
{
    QStringList notes;
    if (unclaimed) notes += QString("항 J. 의 %1원은 계산서에 넣지 않았습니다.").arg(amountText(unclaimed));
    if (!otherDays.isEmpty())
        notes += QString("보험구분이 다른 입원 %1일은 계산하지 않았습니다.").arg(otherDays.size());
    if (!sharedDay.isEmpty())
        notes += dashedYmd(sharedDay) + " 은 앞 입원의 퇴원일이어서 그 계산서에 있습니다.";
    if (stayBefore)
        notes += QString("입원정보번호 %1 은 입원구분이 달라서 계산서와 중간수납이 따로 있습니다.")
                     .arg(stayBefore);
    if (takenAtDesk)
        notes +=
            QString("수납창구에서 받은 %1원은 중간수납에 적은 만큼만 빠집니다.").arg(amountText(takenAtDesk));
    if (daysWithoutFee) notes += QString("입원료가 없는 날이 %1일 있습니다.").arg(daysWithoutFee);
    if (!outdatedDays.isEmpty()) {
        QStringList days;
        for (const QString &ymd : outdatedDays) days += dashedYmd(ymd);
        notes += days.join(", ") + " 진료비가 퇴원일자와 맞지 않습니다. 챠트를 다시 저장하세요.";
    }
    return notes.join("  ");
}

double stayDays(const BilledDay &day)
{
    double days = 0;
    for (const AskLine &line : day.lines)
        if (line.Rec_NaeBun1 >= ItemClass::Ward && line.Rec_NaeBun1 <= ItemClass::OtherStay)
            days += line.Rec_NaeDay;
    return days;
}

// ---- lines and categories

static int categoryOf(const AskLine &line, int insurance)
{
    if (isAccidentClass(insurance)) return CategoryToColumn(line.Rec_NaeHang, line.Rec_NaeMok);
    const bool car = insurance == CarOut || insurance == CarIn;
    return (car ? HangMokToRowAlt : HangMokToRow)(line.Rec_NaeHang, line.Rec_NaeMok, insurance);
}

static std::vector<BillLine> mergedLines(const QList<const BilledDay *> &days, int insurance)
{
    // In the order of the statement.
    using Likeness = std::tuple<QString, QString, QString, QString, qint64, float, int>;
    std::map<Likeness, BillLine> merged;
    for (const BilledDay *day : days)
        for (const AskLine &line : day->lines) {
            const QString claimCode = line.Rec_NaeYCode->toUpper();
            const qint64 price = inWon(line.Rec_NaeDanGa);
            const Likeness likeness{line.Rec_NaeHang,
                                    line.Rec_NaeMok,
                                    claimCode,
                                    claimCode.isEmpty() ? line.Rec_NaeMCode->toUpper() : QString(),
                                    price,
                                    line.Rec_NaeDay,
                                    line.Rec_NaeIII};
            auto like = merged.find(likeness);
            if (like == merged.end())
                like = merged.emplace(likeness, BillLine{line, categoryOf(line, insurance), price}).first;
            like->second.quantity += asTyped(line.Rec_NaeTot);
        }
    std::vector<BillLine> lines;
    for (auto &[likeness, line] : merged) {
        line.quantity = std::round(line.quantity * 10000) / 10000;
        line.amount = inWon(double(line.unitPrice) * asTyped(line.first.Rec_NaeDay) * line.quantity);
        lines.push_back(line);
    }
    return lines;
}

static void sumCategories(InpatientBill &bill)
{
    for (const BillLine &line : bill.lines) {
        if (line.first.Rec_NaeHang == "J.") bill.unclaimed += line.amount;
        if (line.category < 1 || line.category > Charges::Categories) continue;
        bill.counts[line.category] += line.quantity;
        bill.charges.add(line.category, line.first.Rec_NaeIII == 1, double(line.amount));
    }
}

static void countAtNight(InpatientBill &bill, int visitKind)
{
    using namespace VisitKind;
    static const QHash<int, std::pair<int, int>> firstAndReturns{{FirstNight, {1, 0}},
                                                                 {FirstHoliday, {1, 0}},
                                                                 {ReturnNight, {0, 1}},
                                                                 {ReturnHoliday, {0, 1}},
                                                                 {FirstAndReturnNight, {0, 1}},
                                                                 {ReturnAndReturnNight, {0, 1}},
                                                                 {AdmittedReturnNight, {0, 1}},
                                                                 {FirstNightAndReturnNight, {1, 1}},
                                                                 {ReturnNightAndReturnNight, {0, 2}}};
    const auto [first, returns] = firstAndReturns.value(visitKind);
    bill.firstAtNight += first;
    bill.returnsAtNight += returns;
}

// ---- total and shares

static int surchargeOf(const BilledDay &last, const Class_Setup &department)
{
    const int insurance = last.insuranceClass;
    if (insurance == GeneralIn) return last.surcharge;
    const Rate item = isAidClass(insurance)                       ? AidSurcharge
                      : isAccidentClass(insurance)                ? AccidentSurcharge
                      : insurance == CarOut || insurance == CarIn ? CarSurcharge
                                                                  : Surcharge;
    return int(inWon(department.SetupZx1(item, last.ymd.toInt())));
}

static double surcharged(const Charges &charges, int category)
{
    return charges.II[category] * (100 + charges.surcharge) / 100;
}

static void sumTotal(InpatientBill &bill)
{
    for (int category = 1; category <= Charges::Categories; ++category) {
        if (!Charges::isCovered(category)) continue;
        bill.materials += inWon(bill.charges.I[category]);
        bill.procedures += inWon(bill.charges.II[category]);
    }
    bill.surcharge = inWon(double(bill.procedures * bill.charges.surcharge) / 100);
    bill.total = cutToTens(double(bill.materials + bill.procedures + bill.surcharge));
}

static qint64 patientShareOf(const InpatientBill &bill, int ymd, const Class_Setup &department)
{
    const auto part = [&](double amount, Rate item) {
        return amount * asTyped(department.SetupZx1(item, ymd)) / 100;
    };
    const auto total = double(bill.total);
    switch (bill.insuranceClass) {
    case GeneralIn: return bill.total;
    case InsuredIn: { // a CT costs the patient what it would as an outpatient
        using StatementCategory::Ct;
        const double ct = std::max(0., bill.charges.I[Ct] + surcharged(bill.charges, Ct));
        return cutToTens(part(ct, PercentShare) + part(total - ct, InpatientShare));
    }
    case Aid2In: {
        const bool isAFifth = ymd < reform::aidShare && department.SetupZx1(AidPercentShare, ymd) == 0;
        return cutToTens(isAFifth ? total / 5 : part(total, AidPercentShare));
    }
    default: return 0;
    }
}

// ---- the items of the bill sheet

namespace
{
struct Item {
    enum Part { Both, MaterialsOnly, ProceduresOnly, NoSurcharge };
    int row, first, last; // categories
    Part part = Both;
};
} // namespace

static void sumItems(InpatientBill &bill)
{
    using namespace BillRow;
    static const QList<Item> ordinary{
        {Consultation, 1, 6, Item::MaterialsOnly},
        {BillRow::Stay, 7, 13, Item::NoSurcharge},
        {Drugs, 14, 16},
        {Injections, 17, 21},
        {Anaesthesia, 22, 22},
        {Physiotherapy, 23, 23},
        {Psychotherapy, 24, 24},
        {Treatment, 25, 26, Item::ProceduresOnly},
        {Materials, 25, 26, Item::MaterialsOnly},
        {Transfusion, 27, 27},
        {Treatment, 28, 28, Item::ProceduresOnly},
        {Materials, 28, 28, Item::MaterialsOnly},
        {Tests, 29, 30},
        {Imaging, 31, 32},
        {Meals, 33, 33},
        {Ct, 34, 35},
        {Other, Charges::CarOthers, Charges::CarOthers},
    };
    static const QList<Item> accident{
        {Consultation, 1, 2, Item::MaterialsOnly},
        {BillRow::Stay, 3, 3, Item::MaterialsOnly},
        {Drugs, 4, 5},
        {Injections, 6, 12},
        {Meals, 13, 13},
        {Other, 14, 14, Item::MaterialsOnly},
        {Materials, 15, 15},
        {Other, 16, 16, Item::MaterialsOnly},
        {Transfusion, 17, 17},
        {Ct, 18, 18},
        {Other, 19, 20, Item::MaterialsOnly},
        {Tests, 21, 21},
        {Imaging, 22, 22},
        {Drugs, 23, 23},
        {Injections, 24, 24},
        {Anaesthesia, 25, 25},
        {Physiotherapy, 26, 26},
        {Psychotherapy, 27, 27},
        {Treatment, 28, 28, Item::ProceduresOnly},
        {Materials, 28, 28, Item::MaterialsOnly},
        {Other, 29, 31},
    };
    const Charges &charges = bill.charges;
    std::array<double, Last + 1> sums{};
    for (const Item &item : bill.isAccident() ? accident : ordinary)
        for (int category = item.first; category <= item.last; ++category) {
            if (item.part != Item::ProceduresOnly) sums[item.row] += charges.I[category];
            if (item.part == Item::MaterialsOnly) continue;
            sums[item.row] +=
                item.part == Item::NoSurcharge ? charges.II[category] : surcharged(charges, category);
        }
    for (int row = First; row <= Last; ++row) bill.covered[row] = inWon(sums[row]);
}

// ---- what is collected

static void collect(InpatientBill &bill, const Class_Setup &department)
{
    qint64 owed = bill.patientShare;
    for (int group = 1; group <= Charges::Groups; ++group) {
        const int category = Charges::LastCovered + group;
        bill.uncovered[group] = inWon(std::max(0., bill.charges.I[category] + bill.charges.II[category]));
        owed += bill.uncovered[group];
    }
    // The fixed amounts of outpatients don't hold in the ward.
    const int rule = department.optionNumber(Setting::Rounding);
    bill.toCollect = qint64(roundedByRule(double(owed), rule == FixedAmounts ? DownToHundreds : rule));
    bill.uncovered[InpatientBill::OtherGroup] += bill.toCollect - owed;
}

InpatientBill InpatientBillCalc(const QList<BilledDay> &days, const Admission &admission,
                                const Class_Setup &department)
{
    InpatientBill bill;
    QList<const BilledDay *> own;
    for (const BilledDay &day : days)
        if (admission.covers(day.insuranceClass))
            own += &day;
        else if (isInpatient(day.insuranceClass) || stayDays(day) > 0)
            bill.otherDays += day.ymd;
    if (own.isEmpty()) return bill;

    const BilledDay &last = *own.last();
    bill.insuranceClass = last.insuranceClass;
    bill.lines = mergedLines(own, bill.insuranceClass);
    sumCategories(bill);
    for (const BilledDay *day : std::as_const(own)) countAtNight(bill, day->visitKind);
    bill.charges.surcharge = surchargeOf(last, department);
    sumTotal(bill);
    bill.patientShare = patientShareOf(bill, last.ymd.toInt(), department);
    bill.insurerShare = bill.total - bill.patientShare;
    sumItems(bill);
    collect(bill, department);
    return bill;
}
