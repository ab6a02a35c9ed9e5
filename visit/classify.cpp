#include "visit/classify.h"

#include "foundation/codes.h"
#include "foundation/records/holidays.h"
#include "foundation/records/list.h"
#include "foundation/settings.h"
#include "foundation/texts.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/prompts.h"
#include "visit/gather.h"

#include <algorithm>

// ---- night and holiday

// The kind that each kind of visit becomes by day, at night and on a holiday.
static const int kindWith[3][VisitKind::FirstNightAndReturn + 1] = {
    {0, 1, 1, 1, 4, 4, 4, 7, 7, 9, 9, 7, 9, 7, 9, 1, 4, 17, 18, 19},
    {0, 2, 2, 2, 5, 5, 5, 8, 8, 10, 10, 11, 12, 8, 10, 15, 16, 17, 18, 19},
    {0, 3, 3, 3, 6, 6, 6, 13, 13, 14, 14, 13, 14, 13, 14, 15, 16, 17, 18, 19},
};

Surcharge surchargeOf(int visitKind)
{
    if (visitKind <= VisitKind::None || visitKind > VisitKind::AdmittedReturnNight) return Surcharge::None;
    for (const Surcharge surcharge : {Surcharge::Night, Surcharge::Holiday})
        if (kindWith[int(surcharge)][visitKind] == visitKind && kindWith[0][visitKind] != visitKind)
            return surcharge;
    return Surcharge::None;
}

void setSurcharge(VisitContent &visit, Surcharge surcharge, const QString &time)
{
    visit.headText.truncate(10);
    if (surcharge == Surcharge::Holiday) visit.headText += "(공휴)";
    if (surcharge == Surcharge::Night) visit.headText += '(' + time + " 심야진료)";
    if (visit.kind >= 0 && visit.kind < int(std::size(kindWith[0])))
        visit.kind = kindWith[int(surcharge)][visit.kind];
}

QString nightTime(const VisitContent &visit)
{
    const qsizetype open = visit.headText.indexOf('(');
    return visit.headText.contains("심야") && open >= 0 ? visit.headText.mid(open + 1, 5)
                                                        : Clock::time().left(5);
}

// When the patient came, as the visit list has it.
static QString listedTime(const Visit &visit)
{
    Class_List row;
    row.load(Database(Settings::current().Path_List + visit.ymd.left(4)), {visit.ymd + visit.chtNo()});
    return row.Rec_Tme->left(5);
}

// The clock tells it only of today.
static QString clockTime(const Visit &visit)
{
    return visit.ymd == Clock::ymd() ? Clock::time().left(5) : QString();
}

static Surcharge surchargeOn(const QDate &day, const QString &time)
{
    if (day.dayOfWeek() == Qt::Sunday || IsHoliday(day.toString("yyyyMMdd"))) return Surcharge::Holiday;
    if (time.isEmpty()) return Surcharge::None;
    const QString &closing =
        Setup(day.dayOfWeek() == Qt::Saturday ? Setting::SaturdayClosingTime : Setting::ClosingTime);
    const auto clock = [](const QString &text) {
        return leadingNumber(text.left(2)) * 100 + leadingNumber(text.mid(3, 2));
    };
    // Without a closing time the whole day would be charged as night.
    const bool isLate = !closing.isEmpty() && clock(time) > clock(closing);
    const bool night = clock(time) < clock(Setup(Setting::OpeningTime)) || isLate;
    return night ? Surcharge::Night : Surcharge::None;
}

// ---- first or return visit

// Uninsured visits count only while they are recent.
static bool counts(const Visit &visit, int paidClass, bool recent)
{
    const bool uninsured = paidClass == InsuranceClass::GeneralOut || paidClass == InsuranceClass::GeneralIn;
    if (visit.policy.looksFarBack) return recent || !uninsured;
    return recent && !InsuranceClass::isInpatient(paidClass) &&
           (!uninsured || visit.insuranceClass == InsuranceClass::GeneralOut);
}

PaidVisit lastPaidVisit(const Visit &visit)
{
    const QDate day = QDate::fromString(visit.ymd, "yyyyMMdd");
    const QString lastMonth = QDate(day.year(), day.month(), 1).addMonths(-1).toString("yyyyMMdd");
    for (int year = day.year(); year >= day.year() - 1; --year) {
        const Database list(Settings::current().Path_List + QString::number(year));
        for (Rows row =
                 list.rows("select Ymd, gb1, nw from {list} where Code = ? and Ymd < ? and TotPrice > 0"
                           " order by Ymd desc",
                           {visit.chtNo(), visit.ymd});
             row.next();) {
            const QDate paid = QDate::fromString(row.text("Ymd"), "yyyyMMdd");
            const bool recent = row.text("Ymd") >= lastMonth;
            const int paidClass = int(row.number("gb1")), medicine = int(row.number("nw"));
            if (!paid.isValid() || !counts(visit, paidClass, recent)) continue;
            return {paid, recent ? std::max(0, medicine - 1) : medicine, paidClass};
        }
    }
    return {};
}

// Some diagnoses are treated for life.
static bool alwaysReturns(const DiagnosisLine &diagnosis)
{
    Class_Disease disease;
    return !diagnosis.isBlank() &&
           disease.loadStored(Database(Settings::current().Path_Dis), masterCode(diagnosis.code)) &&
           disease.Rec_Tn(Class_Disease::AlwaysReturn) == 1;
}

static bool isFirstVisit(const Visit &visit, const PaidVisit &last)
{
    int gap = int(last.day.daysTo(QDate::fromString(visit.ymd, "yyyyMMdd")));
    if (isOn(Setting::GapFromEndOfMedicine)) gap -= last.medicineDays;
    const int own = int(leadingNumber(Setup(Setting::FirstVisitAfterDays)));
    const int limit = own > 0 ? own : 30;
    if (!visit.policy.looksFarBack) return gap > limit;
    if (gap <= 30 || gap > 90) return gap > 90;
    if (gap <= limit || !isOn(Setting::AskFirstVisit)) return gap > limit;
    const QString question =
        QString("마지막 진료 후 %1일을 초과하여 초진으로 산정합니다. (%2일)").arg(limit).arg(gap);
    return Prompts::current().show(
               {question, "초재진 산정", {Answer::Ok, Answer::Cancel}, Answer::Ok, Sign::Question}) ==
           Answer::Ok;
}

// Of who was taken over from another program. With Setting::GapFromEndOfMedicine it is the last day of his
// medicine, which may lie ahead.
static QDate lastDayBefore(const Class_Person &patient)
{
    const int department = Settings::atWork();
    if (department > patient.Rec_LastBefore.count) return {};
    return QDate::fromString(QString::number(patient.Rec_LastBefore(department)), "yyyyMMdd");
}

static void findKind(Visit &visit, const QString &time)
{
    visit.headText = dashedYmd(visit.ymd);
    visit.kind = visit.kindByRule = VisitKind::None;
    if (InsuranceClass::isInpatient(visit.insuranceClass)) return;

    const Surcharge surcharge = surchargeOn(QDate::fromString(visit.ymd, "yyyyMMdd"), time);
    if (surcharge == Surcharge::Holiday) visit.headText += "(공휴)";
    if (surcharge == Surcharge::Night) visit.headText += '(' + time + "심야진료)";

    const bool returns =
        visit.policy.looksFarBack && alwaysReturns(visit.diagnoses.at(visit.diagnoses.mainRow()));
    PaidVisit last = returns ? PaidVisit() : lastPaidVisit(visit);
    if (!last.day.isValid()) {
        visit.specialCase = SpecialCase::codeOfPlace(visit.patient.Rec_Gb(Class_Person::Special));
        last.day = lastDayBefore(visit.patient);
    }
    const bool first = !returns && (!last.day.isValid() || isFirstVisit(visit, last));
    visit.kind = visit.kindByRule = kindWith[int(surcharge)][first ? VisitKind::First : VisitKind::Return];
}

// Where the ward's class is chosen in the slip, the patient's own stays an outpatient's. Who came by the desk
// may have been home since.
int classAtBeginning(const Visit &visit)
{
    const int own = visit.patient.Rec_Gb(Class_Person::Insurance);
    if (InsuranceClass::isInpatient(own)) return own;
    const PaidVisit last = lastPaidVisit(visit);
    if (!InsuranceClass::isInpatient(last.insuranceClass) ||
        last.day.daysTo(QDate::fromString(visit.ymd, "yyyyMMdd")) > 3 || !listedTime(visit).isEmpty())
        return own;
    Visit wardDay = visit;
    wardDay.insuranceClass = last.insuranceClass;
    const Stay stay = wardStay(wardDay);
    const bool isThere =
        !stay.AdmitYmd.isEmpty() && (stay.DischargeYmd.isEmpty() || stay.DischargeYmd >= visit.ymd);
    return isThere ? last.insuranceClass : own;
}

void classify(Visit &visit)
{
    const Reading reading;
    const QString now = clockTime(visit);
    findKind(visit, now.isEmpty() ? listedTime(visit) : now);
}

void changeClass(Visit &visit, int insuranceClass)
{
    using namespace InsuranceClass;
    const int was = std::exchange(visit.insuranceClass, insuranceClass);
    // A visit for vaccinations alone has no kind either.
    const bool hadNone = isInpatient(was) || (was == GeneralOut && visit.kind == VisitKind::None);
    if (was == insuranceClass || hadNone == isInpatient(insuranceClass) || visit.kind != visit.kindByRule)
        return;
    const Reading reading;
    const int specialCase = visit.specialCase;
    const QString listed = listedTime(visit);
    findKind(visit, listed.isEmpty() ? clockTime(visit) : listed);
    visit.specialCase = specialCase;
}
