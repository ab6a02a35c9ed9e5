#include "fee/month/claimlist.h"

#include "fee/month/errorlog.h"
#include "fee/month/workingcopies.h"
#include "fee/slip.h"
#include "fee/visitfacts.h"
#include "foundation/records/admission.h"
#include "platform/prompts.h"

#include <map>

using namespace InsuranceClass;

QString workingClaimsStem(const Class_Setup &setup) { return workingPath(setup, "dayask"); }

namespace
{
// The head of a stored statement, as far as the list needs it.
struct ListedVisit {
    QString chtNo, ymd, name, residentNumber, insurer, card;
    int insuranceClass, specialCase, insurerKind, aidType, YulYek;
    ClaimAmounts amounts;
    std::optional<QString> diagnosis = {}; // the first of the patient's month

    bool belongsToStay() const { return insuranceClass > GeneralIn; }
    bool isPercentage() const { return YulYek == ShareKind::Percentage; }
    int specialValue() const
    {
        if (specialCase == SpecialCase::RareDisease) return SpecialCase::Dialysis;
        return isOneOf(specialCase, {SpecialCase::Sterilisation, SpecialCase::Dialysis}) ? specialCase : 0;
    }
};
using ListedVisits = QList<const ListedVisit *>; // in date order

struct ListedAdmission {
    QString chtNo, claimMonth;
    Admission record;
    ClaimStay stay;

    // An admission that names no insurance takes any.
    bool takes(const ListedVisit &visit) const
    {
        if (!visit.belongsToStay() || stay.ChoStartil.size() != 8 || visit.ymd < stay.ChoStartil ||
            visit.ymd > stay.ChoEndil)
            return false;
        return record.Rec_Bun == Admission::General || record.covers(visit.insuranceClass);
    }
};

// The beginning of a condition that finds one patient's rows; by default everybody's.
struct Whose {
    QString sql = {};
    Values values = {};
    bool isEverybody() const { return values.isEmpty(); }
};
} // namespace

// ---- reading

static QList<ListedAdmission> admissions(const Database &ward, const Whose &whose, const QString &condition,
                                         const Values &values)
{
    QList<ListedAdmission> found;
    for (const Admission &row : admissionsWhere(ward, whose.sql + condition, whose.values + values)) {
        const bool car = row.covers(CarOut) || row.covers(CarIn);
        found += {row.Rec_Code,
                  row.Rec_ClaimMonth,
                  row,
                  {row.Rec_ChoStartil, row.Rec_ChoEndil, row.Rec_Inil, row.Rec_Outil,
                   car ? row.Rec_Jinkulga : row.Rec_Chirokulga, row.Rec_Startil, row.Rec_Sungil,
                   row.Rec_Balil, row.Rec_Officenm, row.Rec_Dispart}};
    }
    return found;
}

static bool passes(const ListedVisit &visit, int filter)
{
    const int insurance = visit.insuranceClass;
    const bool insured = insurance == InsuredOut || insurance == InsuredIn;
    const bool duty = insurance == DutyOut || insurance == DutyIn;
    const bool aid = !insured && insurance < CarOut;
    switch (filter) {
    case InsurerFilter::Federation: return insured && visit.insurerKind == InsurerKind::Federation;
    case InsurerFilter::MedicalAid: return aid && visit.insurerKind == InsurerKind::MedicalAid;
    case InsurerFilter::Corporation:
        return (insured || duty) && visit.insurerKind == InsurerKind::Corporation;
    case InsurerFilter::HealthInsurance: return insured || aid || duty;
    case InsurerFilter::Car: return insurance == CarOut || insurance == CarIn;
    case InsurerFilter::Accident: return insurance == AccidentOut || insurance == AccidentIn;
    case InsurerFilter::Inpatients: return insurance == InsuredIn;
    case InsurerFilter::Veterans: return visit.specialCase == SpecialCase::Veteran;
    default: return true;
    }
}

// A month's insured visits by chart number, in date order. Stays that are paid as a whole (DRG) are not
// claimed here.
using MonthOfVisits = std::map<QString, QList<ListedVisit>>;
static MonthOfVisits visitsIn(const QString &path, int leastClass, int filter, const Whose &whose)
{
    MonthOfVisits visits;
    if (whose.isEverybody() && !databaseExists(path)) return visits; // a copy
    const Reading reading;
    const Database claims(path);
    QHash<std::pair<QString, int>, QString> diagnoses;
    for (Rows row =
             claims.rows("select Code, Sw, Dcode from {dis} where " + whose.sql + "no = 1", whose.values);
         row.next();)
        diagnoses[{row.text(0).trimmed().toUpper(), int(row.number(1))}] = row.text(2).trimmed().toUpper();

    for (Rows row = claims.rows("select Code, Ymd, Nm, Jumin, JoHapCode, Boho_Sung, Nae_Bun, tukye_bun, "
                                "JoHap_Bun, Jong, YulYek, Tot, bu, Cho, Jang, Dae from {ask_head} where " +
                                    whose.sql +
                                    "Nae_Bun >= ? and Nae_Bun <> ? and tukye_bun <> ? order by Code, Ymd",
                                whose.values + Values{leastClass, GeneralIn, SpecialCase::Drg});
         row.next();) {
        const auto text = [&](int column) { return row.text(column).trimmed(); };
        const auto number = [&](int column) { return int(row.number(column)); };
        ListedVisit visit{
            text(0),   text(1),    text(2),
            text(3),   text(4),    text(5),
            number(6), number(7),  number(8),
            number(9), number(10), {row.real(11), row.real(12), row.real(13), row.real(14), row.real(15)}};
        if (!passes(visit, filter)) continue;
        const QString chart = visit.chtNo.toUpper();
        const auto diagnosis =
            diagnoses.constFind({chart, AskClassCode(visit.insuranceClass, visit.specialCase).toInt()});
        if (diagnosis != diagnoses.cend()) visit.diagnosis = *diagnosis;
        visits[chart] += visit;
    }
    return visits;
}

// ---- the class of a claim

static int insurerDigit(int insurerKind)
{
    switch (insurerKind) {
    case InsurerKind::Federation: return ClaimClass::Federation;
    case InsurerKind::MedicalAid: return ClaimClass::MedicalAid;
    case InsurerKind::Corporation: return ClaimClass::Corporation;
    }
    if (isOneOf(insurerKind, {InsurerKind::Car, 71, 72})) return ClaimClass::Car;
    return isOneOf(insurerKind, {InsurerKind::Accident, 81, 82}) ? ClaimClass::Accident : ClaimClass::Unknown;
}

static int kindDigit(const ListedVisit &visit)
{
    static const QHash<int, int> ofStay{{Aid2In, 1}, {Aid2DisabledIn, 1}, {Aid2DisabledSecondIn, 1},
                                        {CarOut, 7}, {AccidentOut, 7},    {DutyOut, 4},
                                        {DutyIn, 1}};
    // Medical aid of type 1, of type 2, other insurers.
    static const QHash<int, std::array<int, 3>> ofOutpatient{
        {SpecialCase::Sterilisation, {4, 5, 3}}, {SpecialCase::Dialysis, {2, 3, 2}}, {0, {6, 7, 7}}};
    if (visit.belongsToStay()) return ofStay.value(visit.insuranceClass);
    const int insurer = visit.insurerKind != InsurerKind::MedicalAid ? 2 : visit.aidType == 1 ? 0 : 1;
    return ofOutpatient[visit.specialValue()][insurer];
}

static ClaimTotals::Group groupOf(const ListedVisit &visit)
{
    switch (visit.insuranceClass) {
    case InsuredOut:
    case InsuredIn:
        return visit.insurerKind == InsurerKind::Federation ? ClaimTotals::Federation
                                                            : ClaimTotals::Corporation;
    case CarOut:
    case CarIn: return ClaimTotals::Car;
    case AccidentOut:
    case AccidentIn: return ClaimTotals::Accident;
    case DutyOut:
    case DutyIn: return ClaimTotals::PublicDuty;
    default: return ClaimTotals::MedicalAid;
    }
}

// ---- the list

namespace
{
// Everybody's claims from the working copies, one patient's from the months themselves.
class ClaimLister
{
public:
    ClaimLister(const Class_Setup &setup, const QString &month, int filter, LongRun &run,
                const Whose &whose = {})
        : setup(setup), month(month), filter(filter), run(run), whose(whose),
          stem(whose.isEverybody() ? workingClaimsStem(setup) : setup.Path_DayAsk)
    {
    }
    std::optional<ClaimList> load();

private:
    void copyMonth(const QString &yymm);
    void copyDatabases();
    const MonthOfVisits &visitsOf(const QString &path);
    void listStays();
    void listOutpatient(const QList<ListedVisit> &visits);
    ClaimRow &addRow(const ListedVisits &visits, int YulYek);
    ListedVisits withDiagnosis(const ListedVisits &visits);
    bool claims(const ListedAdmission &admission, const ListedVisit &visit) const;
    ListedVisits notClaimedBefore(const ListedAdmission &admission, ListedVisits visits);
    void nameVisitsWithoutStay(const QList<ListedVisit> &visits);
    void nameRefunded();
    void name(const ListedVisits &visits, const QString &reason);
    void finish();

    const Class_Setup &setup;
    const QString month;
    const int filter;
    LongRun &run;
    const Whose whose;
    const QString stem;

    QList<ListedAdmission> stays;            // claimed in this month
    QList<ListedAdmission> otherStays;       // that reach into it or its stays, and are claimed in another
    std::map<QString, MonthOfVisits> months; // by path
    QSet<const ListedVisit *> inStays;
    QSet<QString> persons;
    ClaimList list;
};

std::optional<ClaimList> ClaimLister::load()
{
    {
        const Reading reading;
        const Database ward(setup.Path_IpInf);
        stays = admissions(ward, whose, "ascode = ? order by Code, trim(outil) = '', outil, no", {month});
        QString since = month;
        for (const ListedAdmission &admission : std::as_const(stays))
            if (admission.stay.ChoStartil.size() == 8) since = std::min(since, admission.stay.ChoStartil);
        otherStays = admissions(ward, whose, "ascode <> ? and ChoEndil >= ?", {month, since});
        // The claim month is typed freely, and no list will ever ask for "2003-05".
        otherStays.removeIf([](const ListedAdmission &other) {
            return !QDate::fromString(other.claimMonth + "01", "yyyyMMdd").isValid();
        });
    }
    if (whose.isEverybody()) copyDatabases();
    listStays();
    const MonthOfVisits &patients = visitsOf(monthPath(stem, month));
    qsizetype done = 0;
    for (const auto &[chart, visits] : patients) {
        const qsizetype all = patients.size();
        if (!run.step(done, all, QString("%1% loading.....").arg(100 * done / all))) return {};
        listOutpatient(visits);
        nameVisitsWithoutStay(visits);
        ++done;
    }
    if (whose.isEverybody()) nameRefunded();
    finish();
    run.step(list.rows.size(), list.rows.size(), "100% loading.....");
    return list;
}

void ClaimLister::copyMonth(const QString &yymm)
{
    refreshMonthCopy(setup.Path_DayAsk + yymm, workingClaimsStem(setup) + yymm, run);
    if (const QString prescriptions = setup.Setup(Setting::PsDb); !prescriptions.isEmpty())
        refreshMonthCopy(prescriptions + yymm, workingPath(setup, "ps" + yymm), run);
}

void ClaimLister::copyDatabases()
{
    QStringList copied{month.mid(2)};
    copyMonth(copied.first());
    refreshCopy(setup.Path_Medi, workingPath(setup, "medi"), run);
    const QString before = QDate::fromString(month + "01", "yyyyMMdd").addMonths(-1).toString("yyyyMM");
    refreshMonthCopy(monthPath(setup.Path_DayAsk, before), monthPath(workingClaimsStem(setup), before), run);
    for (const ListedAdmission &admission : std::as_const(stays))
        for (const QString &yymm : monthPaths({}, admission.stay.ChoStartil, admission.stay.ChoEndil))
            if (!copied.contains(yymm)) {
                copyMonth(yymm);
                copied += yymm;
            }
}

// Of other months only stays matter.
const MonthOfVisits &ClaimLister::visitsOf(const QString &path)
{
    if (!months.contains(path))
        months[path] = visitsIn(path, path.endsWith(month.mid(2)) ? InsuredOut : InsuredIn, filter, whose);
    return months[path];
}

void ClaimLister::listStays()
{
    int serial = ShareKind::FirstStay;
    for (const ListedAdmission &admission : std::as_const(stays)) {
        const ClaimStay &stay = admission.stay;
        const bool again = !list.rows.isEmpty() && list.rows.last().chtNo == admission.chtNo;
        serial = again ? serial + 1 : ShareKind::FirstStay;
        if (stay.ChoStartil.size() != 8) continue;
        if (stay.ChoEndil.size() != 8) {
            if (whose.isEverybody())
                tell(QString("챠트번호 '%1'의 환자의 입원정보가 불확실 합니다.").arg(admission.chtNo), {},
                     Sign::Warning);
            continue;
        }

        ListedVisits visits;
        for (const QString &path : monthPaths(stem, stay.ChoStartil, stay.ChoEndil)) {
            const MonthOfVisits &patients = visitsOf(path);
            const auto his = patients.find(admission.chtNo.toUpper());
            if (his == patients.end()) continue;
            // A day on which one stay ends and the next begins is claimed once.
            for (const ListedVisit &visit : his->second)
                if (claims(admission, visit) && !inStays.contains(&visit)) {
                    visits += &visit;
                    inStays += &visit;
                }
        }
        visits = withDiagnosis(notClaimedBefore(admission, visits));
        if (!visits.isEmpty()) addRow(visits, serial).stay = stay;
    }
}

void ClaimLister::listOutpatient(const QList<ListedVisit> &visits)
{
    ListedVisits outpatient;
    for (const ListedVisit &visit : visits)
        if (!visit.belongsToStay()) outpatient += &visit;

    std::map<std::tuple<QString, int, int>, ListedVisits> claims;
    for (const ListedVisit *visit : withDiagnosis(outpatient)) {
        const QString insurer = visit->insurer.isEmpty() ? visit->card : visit->insurer;
        claims[{insurer.toUpper(), -visit->specialValue(), visit->aidType}] += visit;
    }
    for (const auto &[key, claim] : claims) {
        ListedVisits percentage, others;
        for (const ListedVisit *visit : claim) (visit->isPercentage() ? percentage : others) += visit;
        const ListedVisit &first = *claim.first();
        if (percentage.isEmpty()) {
            addRow(claim, first.YulYek == 2 ? ShareKind::Flat : ShareKind::None);
        } else if (others.isEmpty() || first.specialValue() || first.insurerKind == InsurerKind::MedicalAid) {
            addRow(claim, ShareKind::Percentage);
        } else {
            addRow(percentage, ShareKind::PercentagePart);
            addRow(others, ShareKind::FlatPart);
        }
    }
}

ClaimRow &ClaimLister::addRow(const ListedVisits &visits, int YulYek)
{
    const ListedVisit &first = *visits.first();
    ClaimRow row{.ClaimClassCode = 10 * insurerDigit(first.insurerKind) + kindDigit(first),
                 .YulYek = YulYek,
                 .chtNo = first.chtNo,
                 .name = first.name,
                 .residentNumber = first.residentNumber,
                 .insurer = first.insurer};
    if (!first.belongsToStay()) row.mainDiagnosis = *first.diagnosis;

    QStringList days;
    for (const ListedVisit *visit : visits) {
        row.visits += visit->ymd;
        days += visit->belongsToStay() ? visit->ymd : visit->ymd.right(2);
        row.amounts += visit->amounts;

        const ClaimTotals::Group group = groupOf(*visit);
        const auto part =
            isInpatient(visit->insuranceClass) ? ClaimTotals::Inpatients : ClaimTotals::Outpatients;
        ClaimTotals::Sum sum{.amounts = visit->amounts};
        if (visit == &first) {
            const QString person = QString("%1 %2 %3").arg(group).arg(part).arg(row.chtNo);
            sum.claims = 1;
            sum.persons = !persons.contains(person);
            persons += person;
        }
        list.totals.add(group, part, sum);
    }
    row.days = days.join(',');

    const bool ownForm = groupOf(first) == ClaimTotals::Car || groupOf(first) == ClaimTotals::Accident;
    if (!ownForm && !ClaimClass::goesIntoMaster(row.ClaimClassCode)) name(visits, "조합구분 없음");
    return list.rows.emplace_back(row);
}

// The insurer takes no claim without a diagnosis.
ListedVisits ClaimLister::withDiagnosis(const ListedVisits &visits)
{
    ListedVisits with, without;
    for (const ListedVisit *visit : visits) (visit->diagnosis ? with : without) += visit;
    name(without, "상병 없음");
    return with;
}

// A period to claim is often longer than the stay became. The days of one who is back within it are those of
// his next stay.
bool ClaimLister::claims(const ListedAdmission &admission, const ListedVisit &visit) const
{
    const QString &left = admission.stay.outil;
    const auto isBack = [&](const ListedAdmission &next) {
        return next.chtNo == admission.chtNo && next.record.Rec_Key != admission.record.Rec_Key &&
               next.stay.inil >= left && next.stay.inil <= visit.ymd &&
               next.record.covers(visit.insuranceClass);
    };
    return admission.takes(visit) &&
           (left.isEmpty() || visit.ymd <= left ||
            (std::ranges::none_of(stays, isBack) && std::ranges::none_of(otherStays, isBack)));
}

// Where the periods of two months' claims overlap, the days belong to the earlier claim.
ListedVisits ClaimLister::notClaimedBefore(const ListedAdmission &admission, ListedVisits visits)
{
    for (const ListedAdmission &other : std::as_const(otherStays)) {
        if (other.chtNo != admission.chtNo || other.claimMonth > month) continue;
        ListedVisits claimed, left;
        for (const ListedVisit *visit : std::as_const(visits))
            (claims(other, *visit) ? claimed : left) += visit;
        name(claimed,
             QString("%1년 %2월분과 청구기간 겹침").arg(other.claimMonth.left(4), other.claimMonth.mid(4)));
        visits = left;
    }
    return visits;
}

void ClaimLister::nameVisitsWithoutStay(const QList<ListedVisit> &visits)
{
    ListedVisits left;
    for (const ListedVisit &visit : visits) {
        const auto claimsIt = [&](const ListedAdmission &other) {
            return other.chtNo == visit.chtNo && other.takes(visit);
        };
        if (visit.belongsToStay() && !inStays.contains(&visit) && std::ranges::none_of(otherStays, claimsIt))
            left += &visit;
    }
    name(left, "청구기간 없음");
}

// A refund makes a visit insured, and the next one a return visit. Their statements follow when they are
// priced again.
void ClaimLister::nameRefunded()
{
    const QString notices = refundLogPath(setup, month);
    if (!hasBegun(notices)) return;
    const Reading reading;
    const Database slips(monthPath(setup.Path_Chart, month)), claims(monthPath(stem, month));
    for (Rows row = Database(notices).rows("select distinct Code, Ymd from {simsa_err} order by Code, Ymd");
         row.next();) {
        SlipRow slip;
        Class_Asks claim;
        if (!slip.load(slips, {Class_Slip::key(row.text(1), row.text(0), 1)}) ||
            !claim.TableRow::load(claims, {slip.Rec_Code.text(), slip.Rec_Ymd.text()}))
            continue;
        ListedVisit visit{};
        visit.insuranceClass = slip.Rec_Gb(SlipRow::Insurance);
        visit.specialCase = slip.Rec_Gb(SlipRow::Special);
        visit.insurerKind = slip.Rec_JoHap_Bun;
        const bool isPricedAgain =
            claim.Rec_NaeWon_Bun == visit.insuranceClass && claim.Rec_ChoJe_Bun == slip.Rec_Gb(SlipRow::Kind);
        if (isPricedAgain || !passes(visit, filter)) continue;
        const double claimed = claim.Rec_NaeWon_Bun == GeneralOut ? 0 : claim.Rec_Cho + claim.Rec_Jang;
        run.skip(unclaimedNote(slip.Rec_Code.text() + ' ' + slip.Rec_Nm, "환불 뒤 다시 계산 안 됨",
                               slip.Rec_Cho + slip.Rec_Jang - claimed));
    }
}

void ClaimLister::name(const ListedVisits &visits, const QString &reason)
{
    if (visits.isEmpty()) return;
    double claimed = 0;
    for (const ListedVisit *visit : visits) claimed += visit->amounts.Cho + visit->amounts.Jang;
    const ListedVisit &first = *visits.first();
    run.skip(unclaimedNote(first.chtNo + ' ' + first.name, reason, claimed));
}

void ClaimLister::finish()
{
    sortClaims(list.rows);
    QSet<QString> keys;
    int number = 0, insurer = -1;
    for (ClaimRow &row : list.rows) {
        if (insurer != ClaimClass::insurer(row.ClaimClassCode)) number = 0;
        insurer = ClaimClass::insurer(row.ClaimClassCode);
        row.number = ++number;
        if (keys.contains(row.key())) run.skip(row.twinNote());
        keys += row.key();
    }
}
} // namespace

std::optional<ClaimList> LoadClaimList(const Class_Setup &setup, const QString &month, int filter,
                                       LongRun &run)
{
    return ClaimLister(setup, month, filter, run).load();
}

QList<ClaimRow> claimsNow(const Class_Setup &setup, const QString &month, int filter, const QString &chtNo)
{
    LongRun unseen;
    return ClaimLister(setup, month, filter, unseen, {"Code = ? and ", {chtNo}}).load()->rows;
}

QList<MonthInpatient> FillInpatientList(const Class_Setup &setup, const QString &month)
{
    QList<MonthInpatient> patients;
    const QStringList classes = InsuranceClass::texts(Screen::Claims);
    for (Rows row =
             Database(monthPath(setup.Path_DayAsk, month))
                 .rows("select distinct Code, Nm, Nae_Bun from {ask_head} where Nae_Bun > ? order by Nm",
                       {GeneralIn});
         row.next();)
        patients += {row.text(0).trimmed(), row.text(1).trimmed(), classes.value(row.number(2))};
    if (patients.isEmpty()) return patients;

    const auto stays = admissions(Database(setup.Path_IpInf), {}, "ChoEndil >= ? order by ChoEndil", {month});
    for (MonthInpatient &patient : patients) {
        const auto his = std::ranges::find(stays, patient.chtNo, &ListedAdmission::chtNo);
        if (his == stays.end()) continue;
        patient.stay = his->stay;
        patient.claimMonth = his->claimMonth;
    }
    return patients;
}
