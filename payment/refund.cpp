#include "payment/refund.h"

#include "fee/month/errorlog.h"
#include "fee/price.h"
#include "fee/schedule.h"
#include "fee/slip.h"
#include "foundation/codes.h"
#include "foundation/messages/station.h"
#include "foundation/records/list.h"
#include "foundation/records/unpaid.h"
#include "platform/clock.h"
#include "platform/rounding.h"
#include "visit/saving/collect.h"
#include "visit/saving/visitrow.h"
#include "waiting/paymentlist.h"

#include <algorithm>

bool isRefundable(const PaymentRow &row) { return row.isGeneral() && row.isVisit() && !row.isRefunded; }

bool isRefundClass(int insuranceClass)
{
    return insuranceClass >= InsuranceClass::InsuredOut &&
           insuranceClass <= InsuranceClass::Aid2DisabledSecondOut;
}

QString refundDay(const ListingFilter &listed) { return std::min(listed.to, Clock::ymd()); }

// ---- the shares

namespace
{
// The rates of a visit's day and department.
class DayRates
{
public:
    explicit DayRates(const PaymentRow &visit) : visit_(visit), setup_(Settings::at(visit.setup)) {}

    RefundShares shares(int insuranceClass, float age) const;
    void makeReturnVisit(SlipRow &slip) const;

private:
    double rate(int item, int price = 1) const { return setup_.SetupZx(item, visit_.ymd.toInt(), price); }
    double percentOf(double total, int item) const { return total * rate(item) / 100; }
    bool since(int day) const { return visit_.ymd.toInt() >= day; }
    bool isHospital() const
    {
        return setup_.optionNumber(Setting::InstitutionKind) == InstitutionKind::Hospital;
    }
    bool isSmallClinic() const;
    bool isSeparated() const; // pharmacies give out the medicine
    int flatPrice() const { return isSeparated() && visit_.isPrescribed ? 2 : 1; }
    double consultation(int visitKind) const;
    double insuredShare(float age) const;

    const PaymentRow &visit_;
    const Class_Setup &setup_;
};
} // namespace

bool DayRates::isSmallClinic() const
{
    const int kind = setup_.optionNumber(Setting::InstitutionKind);
    return kind == InstitutionKind::Clinic || kind == InstitutionKind::Unset;
}

bool DayRates::isSeparated() const
{
    const QString &from = setup_.Setup(Setting::SeparationFrom);
    return from.size() == 8 && visit_.ymd >= from;
}

// In won: the price of an adult's visit without any order.
double DayRates::consultation(int visitKind) const
{
    if (visitKind > VisitKind::ReturnHolidayAndReturnHoliday) return 0;
    Class_Asks bare;
    bare.Rec_Ymd = visit_.ymd;
    bare.Rec_NaeWon_Bun = InsuranceClass::InsuredOut;
    bare.Rec_ChoJe_Bun = visitKind;
    bare.Rec_Kwa_Bun = visit_.department.place();
    bare.Age = 30;
    return price(bare, {setup_}).Totals.So1;
}

double DayRates::insuredShare(float age) const
{
    const double total = visit_.totalFee;
    if (!isHospital() && total < rate(FlatShareLimit)) {
        const int elderly = isSeparated() || since(reform::elderly) ? 65 : 70;
        return rate(age >= float(elderly) ? ElderlyFlatShare : FlatShare, flatPrice());
    }
    if (visit_.specialCase == SpecialCase::Dialysis) return percentOf(total, InpatientShare);
    const double paidInFull =
        isHospital() && !since(reform::departments) ? consultation(visit_.visitKind) : 0;
    return paidInFull + percentOf(total - paidInFull, PercentShare);
}

RefundShares DayRates::shares(int insuranceClass, float age) const
{
    const int total = visit_.totalFee;
    double patient = 0, fund = 0;
    switch (insuranceClass) {
    case InsuranceClass::InsuredOut: patient = insuredShare(age); break;
    case InsuranceClass::Aid1Out: patient = rate(AidFlatShare); break;
    case InsuranceClass::Aid2Out:
        patient = isSmallClinic() ? rate(AidSecondShare, flatPrice()) : percentOf(total, AidPercentShare);
        break;
    default: // the disabled, for whom a fund pays
        fund = roundHalfEven(isSmallClinic() ? rate(AidFundShare) : percentOf(total, AidPercentShare));
        if (isSmallClinic())
            patient = isSeparated() && !visit_.isPrescribed ? fund : rate(AidSecondShare, flatPrice()) - fund;
    }
    const auto atMost = [](double won, int most) {
        return std::max(0, std::min(int(roundHalfEven(won)), most));
    };
    const int own = atMost(patient, total), funded = atMost(fund, total - own);
    return {own, funded, total - own - funded};
}

void DayRates::makeReturnVisit(SlipRow &slip) const
{
    using namespace VisitKind;
    static const QHash<int, int> asReturn{{First, Return},
                                          {FirstNight, ReturnNight},
                                          {FirstHoliday, ReturnHoliday},
                                          {FirstAndReturn, ReturnAndReturn},
                                          {FirstAndReturnNight, ReturnAndReturnNight},
                                          {FirstNightAndReturnNight, ReturnNightAndReturnNight},
                                          {FirstHolidayAndReturnHoliday, ReturnHolidayAndReturnHoliday}};
    const int kind = slip.Rec_Gb(SlipRow::Kind);
    if (!asReturn.contains(kind)) return;
    const float less = float(consultation(kind) - consultation(asReturn[kind]));
    slip.Rec_Gb(SlipRow::Kind) = asReturn[kind];
    slip.Rec_Tot += -less;
    slip.Rec_So(1) += -less;

    const int insuranceClass = slip.Rec_Gb(SlipRow::Insurance);
    if (!isRefundClass(insuranceClass)) return;
    const double total = slip.Rec_Tot;
    double patient = slip.Rec_Bu, fund = slip.Rec_Jang;
    if (insuranceClass == InsuranceClass::InsuredOut && isHospital()) {
        patient -= less;
    } else if (insuranceClass == InsuranceClass::InsuredOut) {
        const bool isFlat = total < rate(FlatShareLimit);
        slip.Rec_YulYek = isFlat ? 2 : 1;
        patient = isFlat ? rate(FlatShare) : percentOf(total, PercentShare);
    } else if (insuranceClass != InsuranceClass::Aid1Out && !isSmallClinic()) {
        (insuranceClass == InsuranceClass::Aid2Out ? patient : fund) = percentOf(total, AidPercentShare);
    }
    slip.Rec_Bu = float(std::max(0., std::min(patient, total)));
    slip.Rec_Jang = float(std::max(0., std::min(fund, total - slip.Rec_Bu)));
    slip.Rec_Cho = slip.Rec_Tot - slip.Rec_Bu - slip.Rec_Jang;
}

// ---- the calculation

static qint64 toTens(qint64 won) { return qint64(roundHalfEven(double(won) / 10)) * 10; }
static int newClass(const Selection &patient) { return patient.Insurance; }

int Refund::Visit::owed() const { return int(toTens(shares.patient)) + row.uncovered; }

static qint64 paidFor(const QList<Refund::Visit> &visits)
{
    qint64 sum = 0;
    for (const Refund::Visit &visit : visits) sum += visit.taken;
    return sum;
}

static qint64 owedFor(const QList<Refund::Visit> &visits)
{
    qint64 shares = 0, uncovered = 0;
    for (const Refund::Visit &visit : visits) {
        shares += visit.shares.patient;
        uncovered += visit.row.uncovered;
    }
    return toTens(shares) + uncovered;
}

qint64 Refund::paid() const { return paidFor(visits); }
qint64 Refund::owed() const { return owedFor(visits); }

qint64 Refund::due() const
{
    QList<Visit> paidBack;
    std::ranges::copy_if(visits, std::back_inserter(paidBack), &Visit::isPaidBack);
    return paidFor(paidBack) - owedFor(paidBack);
}

static Class_List rowOf(const PaymentRow &visit)
{
    Class_List row;
    row.load(Database(Settings::at(visit.setup).Path_List + visit.ymd.left(4)), {visit.ymd + visit.chtNo});
    return row;
}

Refund RefundCalc(const Listing &listing, const QList<int> &marked, const Selection &patient)
{
    const Reading reading;
    Refund refund{patient, listing.filter};
    qint64 debt = debtOf(patient.ChtNo);
    for (int place = 0; place < listing.rows.size(); ++place) {
        const PaymentRow &row = listing.rows[place];
        if (marked.contains(place) && isRefundable(row)) {
            const Class_List stored = rowOf(row);
            const int unpaid = int(std::min<qint64>(debt, stored.Rec_MPrice));
            const int paidLater = stored.Rec_MPrice - unpaid;
            debt -= unpaid;
            refund.visits +=
                {row, DayRates(row).shares(newClass(patient), patient.Age), paidLater,
                 stored.takenForBill() + paidLater, !stored.Rec_Sw(Class_List::Paid) && stored.toTake() > 0};
            refund.later.clear();
        } else if (row.isVisit() && !row.isGeneral()) {
            refund.later += row;
        }
    }
    return refund;
}

// ---- posting

// Every row of a slip repeats its head. False without a slip.
static bool changeSlip(const Database &chart, const PaymentRow &visit,
                       const std::function<void(SlipRow &)> &change)
{
    int number = 1;
    for (SlipRow row; row.load(chart, {Class_Slip::key(visit.ymd, visit.chtNo, number)}); ++number) {
        change(row);
        row.store(chart);
    }
    return number > 1;
}

static void askToPriceAgain(const Database &log, const PaymentRow &visit, const Selection &patient)
{
    const ReviewErrorRecord notice(visit.ymd, visit.chtNo, patient.Name, "다시 계산을 하셔야합니다.");
    if (!ReviewErrorRecord().load(log, {notice.Rec_Key.text()})) notice.add(log);
}

static void payOut(const Database &list, const Refund &refund, const QString &chtNo, qint64 amount)
{
    const Class_Setup &setup = Settings::at(refund.listed.department.setup());
    const QString day = refundDay(refund.listed);
    Class_List row;
    if (!row.load(list, {day + chtNo})) {
        if (amount == 0) return;
        row.Rec_Key = day + chtNo;
        row.Rec_Code = chtNo;
        row.Rec_Ymd = day;
        row.Rec_Name = refund.patient.Name;
        row.Rec_Gb(Class_List::Dept) =
            (refund.listed.department ? refund.listed.department : setup.Dept()).code();
        row.Rec_Gb(Class_List::Room) =
            refund.listed.room ? refund.listed.room : setup.optionNumber(Setting::Room);
    } else if (row.Rec_Sw(Class_List::State) != ListState::Removed && row.Rec_TotPrice == 0 &&
               row.Rec_SPrice == 0) {
        row.Rec_Gb(Class_List::Insurance) = newClass(refund.patient); // the patient is waiting for the doctor
    }
    row.Rec_HPrice += int(amount);
    row.Rec_Dc = 0;
    row.store(list);
}

// False when it is no longer the visit that was priced.
static bool postVisit(const Refund &refund, const Refund::Visit &priced, qint64 amount)
{
    const PaymentRow &visit = priced.row;
    const Selection &patient = refund.patient;
    const Class_Setup &setup = Settings::at(visit.setup);
    const QList<Database> databases = Database::together(
        {monthPath(setup.Path_Chart, visit.ymd), refundLogPath(setup, visit.ymd),
         setup.Path_List + visit.ymd.left(4),
         YearListPath(refundDay(refund.listed).left(4).toInt(), refund.listed.department)});
    const Database &chart = databases[0], &log = databases[1], &list = databases[2],
                   &payingList = databases[3];

    Transaction step(chart);
    Class_List row;
    if (!row.load(list, {visit.ymd + visit.chtNo}) || row.isRefunded() ||
        row.Rec_Gb(Class_List::Insurance) != InsuranceClass::GeneralOut || row.Rec_SPrice != visit.billed ||
        row.Rec_TotPrice != visit.totalFee || row.Rec_BiPrice != visit.uncovered ||
        row.takenForBill() + priced.paidLater != priced.taken)
        return false;
    const int asked = int(roundedByRule(priced.owed(), setup.optionNumber(Setting::Rounding)));
    row = withNewBill(row, priced.isPaidBack() ? priced.taken : asked);
    row.Rec_Gb(Class_List::Insurance) = newClass(patient);
    row.Rec_AsCode = patient.JoHap;
    row.Rec_BPrice = priced.shares.patient;
    row.Rec_CPrice = priced.shares.claim;
    if (priced.isPaidBack()) row.Rec_Tt(Class_List::RefundMark) = Class_List::refundedMark;
    row.store(list);

    changeSlip(chart, visit, [&](SlipRow &slip) {
        slip.Rec_Gb(SlipRow::Insurance) = newClass(patient);
        slip.Rec_JoHap_Bun = patient.JoHap_Bun;
        slip.Rec_JoHap = patient.JoHap;
        slip.Rec_KwanGe = patient.KwanGe;
        slip.Rec_BoHo_Sung = patient.BoHo_Sung;
        slip.Rec_JuMin = patient.JuMin;
        slip.Rec_Pnm =
            patient.Pnm.isEmpty() && patient.KwanGe == Relationship::Self ? patient.Name : patient.Pnm;
        slip.Rec_Bu = float(priced.shares.patient);
        slip.Rec_Jang = float(priced.shares.fund);
        slip.Rec_Cho = float(priced.shares.claim);
    });
    askToPriceAgain(log, visit, patient);
    payOut(payingList, refund, visit.chtNo, amount);
    step.commit();
    row.DbPath = list.path();
    Station::current().send(deskMessage(row)); // which may now ask for less
    return true;
}

static bool followsClosely(const PaymentRow &visit, const QString &earlierYmd)
{
    qint64 gap = QDate::fromString(earlierYmd, "yyyyMMdd").daysTo(QDate::fromString(visit.ymd, "yyyyMMdd"));
    if (Settings::at(visit.setup).isOn(Setting::GapFromEndOfMedicine) && visit.medicationDays > 0)
        gap -= visit.medicationDays - 1;
    return gap <= 30;
}

static void postLaterVisit(const PaymentRow &visit, const Selection &patient)
{
    const Class_Setup &setup = Settings::at(visit.setup);
    const QList<Database> databases =
        Database::together({monthPath(setup.Path_Chart, visit.ymd), refundLogPath(setup, visit.ymd)});
    Transaction step(databases[0]);
    if (changeSlip(databases[0], visit, [&](SlipRow &slip) { DayRates(visit).makeReturnVisit(slip); }))
        askToPriceAgain(databases[1], visit, patient);
    step.commit();
}

RefundPosting PostRefund(const Refund &refund, qint64 amount)
{
    RefundPosting posting;
    try {
        qint64 rest = amount;
        for (const Refund::Visit &visit : refund.visits) {
            const qint64 own = visit.isPaidBack() ? visit.taken - visit.owed() : 0;
            const qint64 part =
                &visit == &refund.visits.last() ? rest : own; // with what rounding or typing changed
            rest -= part;
            if (postVisit(refund, visit, part)) {
                posting.posted += visit.row.ymd;
                posting.amount += part;
            } else {
                posting.skipped += visit.row.ymd;
            }
        }
        for (const PaymentRow &visit : refund.later)
            if (!posting.posted.isEmpty() && followsClosely(visit, posting.posted.last()))
                postLaterVisit(visit, refund.patient);
    } catch (const DbError &error) {
        posting.trouble = error.text;
    }
    return posting;
}
