#include "fee/month/review.h"

#include "fee/month/errorlog.h"
#include "fee/month/runpace.h"
#include "fee/month/workingcopies.h"
#include "fee/slip.h"
#include "fee/visitfacts.h"
#include "foundation/records/insurance.h"
#include "foundation/records/masters.h"
#include "foundation/telling.h"
#include "platform/bytetext.h"
#include "platform/prompts.h"

#include <map>

using namespace InsuranceClass;

// ---- what is wrong with one slip

// The length of an insurer's code tells what he is: 4 the federation, 5 or 7 medical aid, 8 the corporation,
// whose members may also have a card number alone.
static QStringList insurerErrors(const SlipRow &slip)
{
    const int insurance = slip.Rec_Gb(SlipRow::Insurance), kind = slip.Rec_JoHap_Bun;
    if (insurance > Aid2DisabledSecondIn) return {};
    const QString &insurer = slip.Rec_JoHap;
    const bool hasCard = !slip.Rec_BoHo_Sung->isEmpty();
    if (insurer.isEmpty() && !hasCard) return {"조합기호 또는 보험증번호 누락."};
    if (insurer.isEmpty())
        return kind == InsurerKind::Corporation ? QStringList() : QStringList{"조합분류 착오."};

    const int length = int(insurer.size());
    const bool isAid = length == 5 || length == 7;
    if (!isAid && length != 4 && length != 8) return {QString("조합 '%1'의 조합기호 착오.").arg(insurer)};
    QStringList errors;
    if (length == 4 && !hasCard) errors += "보험증번호 누락.";
    if (length != 4 && kind != (isAid ? InsurerKind::MedicalAid : InsurerKind::Corporation))
        errors += QString("조합 '%1'의 조합분류 착오.").arg(insurer);
    if (isAid == isOneOf(insurance, {InsuredOut, InsuredIn})) errors += "진료구분 착오";
    return errors;
}

static QStringList headErrors(const SlipRow &slip)
{
    QStringList errors = insurerErrors(slip);
    if (slip.Rec_JuMin->size() < 7) errors += QString("주민번호(%1) 착오.").arg(slip.Rec_JuMin.text());
    if (slip.Rec_Gb(SlipRow::Insurance) == InsuredOut && slip.Rec_Cho <= 0 &&
        slip.Rec_Gb(SlipRow::Special) != SpecialCase::Sterilisation)
        errors += QString("청구액이(%1) 입니다.").arg(double(slip.Rec_Cho), 0, 'g', 7);
    if (slip.Rec_Pnm->isEmpty()) errors += "피보험자 성명이 없습니다.";
    return errors;
}

QList<RecordDifference> differencesFrom(const Class_Person &patient, const InsuredAs &visit)
{
    QList<RecordDifference> found;
    const auto compare = [&](const Text &own, const QString &recorded, const char *what) {
        if (own.text() != cutBytes(recorded, own.width())) found += {what, own, recorded};
    };
    compare(visit.name, patient.Rec_Name, "수진자성명이");
    compare(visit.residentNumber, patient.Rec_Id, "주민번호가");
    if (patient.isInsuredOnlyAfter(visit.ymd)) return found;
    const int slot = patient.insuranceSlot(visit.ymd);
    const Entitlement insurance = slot ? Entitlement::of(patient, slot) : Entitlement();
    compare(visit.insurer, insurance.insurer, "조합기호가");
    compare(visit.card, insurance.card, "증번호가");
    compare(visit.insured, insurance.insured, "피보험자성명이");
    return found;
}

// Neither notes for the insurer nor what the patient pays himself.
static bool isClaimedOrder(const SlipLine &line)
{
    using namespace ItemClass;
    if (line.Rec_Codes.isEmpty() || line.Rec_Sw == 1 || line.Rec_Codes.endsWith('+')) return false;
    return !isOneOf(line.Rec_Bun, {None, General, AnaesthetistLicence, AnaesthetistId, AnaesthetistName,
                                   SpecialCode, CarOrAccidentOther, StatementMemo}) &&
           !(line.Rec_Bun >= Caution && line.Rec_Bun <= DispensingNote);
}

// The item is that of the visit's day.
static QStringList orderErrors(const SlipLine &line, const Class_Medi &item)
{
    const int modifier = item.Rec_Br(Class_Medi::Modifier);
    if (modifier == FeeModifier::ProcedureFeeOnly) return {};
    QStringList errors;
    const auto add = [&](const char *what) { errors += "수가,약품 코드 '" + line.Rec_Codes + "'의 " + what; };
    if (item.YCode_Ok.size() < 4)
        errors += QString("'%1'의 연합코드(%2) 산정 착오.").arg(line.Rec_Codes, item.YCode_Ok);
    if (modifier < FeeModifier::EpidemicPrevention && item.Price1_Ok == 0 && item.Price2_Ok == 0)
        add("단가가 없습니다.");
    if (line.Rec_Dos <= 0) add("Dos가 '0'입니다.");
    if (line.Rec_Day <= 0) add("Day가 '0'입니다.");
    return errors;
}

static bool chargesFirstVisit(const SlipRow &slip)
{
    using namespace VisitKind;
    return isOneOf(slip.Rec_Gb(SlipRow::Kind),
                   {First, FirstNight, FirstHoliday, FirstAndReturn, FirstAndReturnNight,
                    FirstNightAndReturnNight, FirstHolidayAndReturnHoliday});
}

static Class_Person patientOf(const SlipRow &slip)
{
    Class_Person patient;
    patient.Rec_Tt(Class_Person::SortNumber) = patient.Rec_ChtNo = slip.Rec_Code;
    patient.Rec_JoHap_Ymd(5) = patient.Rec_Ymd = slip.Rec_Ymd;
    patient.Rec_Name = slip.Rec_Nm;
    patient.Rec_Id = slip.Rec_JuMin;
    patient.Rec_Gb(Class_Person::Insurance) = slip.Rec_Gb(SlipRow::Insurance);
    patient.Rec_Gb(Class_Person::Dept) = slip.Rec_Gb(SlipRow::Dept);
    patient.Rec_Gb(Class_Person::Special) = SpecialCase::placeOfCode(slip.Rec_Gb(SlipRow::Special));
    patient.Rec_Gb(Class_Person::Room) = slip.Rec_Gb(SlipRow::Room);
    patient.Rec_JoHap_Code(5) = slip.Rec_JoHap;
    patient.Rec_JoHap_Id(5) = slip.Rec_BoHo_Sung;
    patient.Rec_JoHap_PNm(5) = slip.Rec_Pnm;
    patient.Rec_JoHap_Fm(5) = slip.Rec_KwanGe;
    patient.Rec_JoHap_Br(5) = slip.Rec_JoHap_Bun;
    return patient;
}

// ---- the run

namespace
{
class GeneralReview
{
public:
    GeneralReview(const Class_Setup &setup, const QString &fromYmd, const QString &toYmd, LongRun &run)
        : setup(setup), fromYmd(fromYmd), toYmd(toYmd), run(run)
    {
    }
    bool check(); // false when it was stopped
    void log() const;

private:
    // What a patient's earlier slips have shown.
    struct Patient {
        QString chtNo = {};
        Class_Person record = {};
        QStringList diagnosisKinds = {};
        bool wasInWard = false, hadFirstVisit = false;
    };
    struct SlipKey {
        QString chtNo, ymd;
    };

    void copyDatabases();
    QList<SlipKey> slipsToCheck() const;
    QStringList errorsOf(const Class_Slip &slip);
    QStringList monthErrors(const SlipRow &slip);
    bool hasDiagnosis(const QString &kind) const;
    bool hasAdmission() const;
    void addPatient(const SlipRow &slip);
    const Class_Medi *item(const QString &code, const QString &ymd);

    const Class_Setup &setup;
    const QString fromYmd, toYmd;
    LongRun &run;
    QString charts, master, ward; // the working copies
    Patient patient;
    std::map<QString, Class_Medi> items;
    std::vector<ReviewErrorRecord> found;
};

bool GeneralReview::check()
{
    copyDatabases();
    const Reading reading;
    const QList<SlipKey> keys = slipsToCheck();
    RunPace pace(keys.size());
    Class_Slip slip;
    for (qsizetype done = 0; done < keys.size(); ++done) {
        if (!run.step(done, keys.size(), pace.after(done))) return false;
        const auto &[chtNo, ymd] = keys[done];
        if (!slip.load(Database(charts), ymd, chtNo)) continue;
        for (const QString &text : errorsOf(slip)) found.emplace_back(ymd, chtNo, slip.Head.Rec_Nm, text);
    }
    run.step(keys.size(), keys.size(), pace.after(keys.size()));
    return true;
}

void GeneralReview::log() const
{
    try {
        replaceReviewErrors(setup, fromYmd, toYmd, found);
    } catch (const DbError &error) {
        throw Failure(reviewLogPath(setup, fromYmd) + " 데이타베이스 확인\n\n" + error.text);
    }
}

void GeneralReview::copyDatabases()
{
    const auto copy = [this](auto refresh, const QString &source, const QString &name, const char *what) {
        try {
            const QString path = workingPath(setup, name);
            refresh(source, path, run);
            return path;
        } catch (const Failure &failure) {
            throw Failure(QString("청구전용 디렉토리가 없거나 청구용 %1화일이 없습니다.\n\n%2")
                              .arg(what, failure.text));
        }
    };
    charts = copy(refreshMonthCopy, monthPath(setup.Path_Chart, fromYmd), monthPath("ch", fromYmd), "마스터");
    master = copy(refreshCopy, setup.Path_Medi, "medi", "수가자료");
    ward = copy(refreshCopy, setup.Path_IpInf, "ipinf", "입원정보");
}

QList<GeneralReview::SlipKey> GeneralReview::slipsToCheck() const
{
    QList<SlipKey> keys;
    if (!databaseExists(charts)) return keys;
    for (Rows row = Database(charts).rows(
             "select distinct Code, Ymd from {slip} where Ymd between ? and ? and gb1 not in (?, ?) "
             "and gb1 not between ? and ? order by Code, Ymd",
             {fromYmd, toYmd, GeneralOut, GeneralIn, CarOut, AccidentIn});
         row.next();)
        keys += {row.text(0).trimmed(), row.text(1).trimmed()};
    return keys;
}

QStringList GeneralReview::errorsOf(const Class_Slip &slip)
{
    const SlipRow &head = slip.Head;
    if (patient.chtNo.compare(head.Rec_Code, Qt::CaseInsensitive) != 0) {
        patient = {head.Rec_Code};
        if (!patient.record.load(Database(setup.Path_Person), {patient.chtNo})) addPatient(head);
    }
    QStringList errors = monthErrors(head) + headErrors(head);
    if (patient.record.Finded)
        for (const RecordDifference &difference :
             differencesFrom(patient.record, {head.Rec_Ymd, head.Rec_Nm, head.Rec_JuMin, head.Rec_JoHap,
                                              head.Rec_BoHo_Sung, head.Rec_Pnm}))
            errors += QString("(%1)%2 신상자료의 것과 틀립니다.").arg(difference.claimed, difference.what);
    for (const SlipLine &line : slip.Lines)
        if (const Class_Medi *ordered = isClaimedOrder(line) ? item(line.Rec_Codes, head.Rec_Ymd) : nullptr)
            errors += orderErrors(line, *ordered);
    return errors;
}

// What a patient's month lacks is said once, at the first slip that needs it.
QStringList GeneralReview::monthErrors(const SlipRow &slip)
{
    QStringList errors;
    const int insurance = slip.Rec_Gb(SlipRow::Insurance);
    if (const QString kind = AskClassCode(insurance, slip.Rec_Gb(SlipRow::Special));
        !patient.diagnosisKinds.contains(kind)) {
        patient.diagnosisKinds += kind;
        if (!hasDiagnosis(kind)) errors += "병명이 없습니다.";
    }
    if (isInpatient(insurance) && !std::exchange(patient.wasInWard, true) && !hasAdmission())
        errors += "입원중이거나 입원정보가 올바르지 않습니다.";
    if (chargesFirstVisit(slip) && std::exchange(patient.hadFirstVisit, true))
        errors += "초진이 두번이상 산정 되었습니다.";
    return errors;
}

bool GeneralReview::hasDiagnosis(const QString &kind) const
{
    Class_ChtDisease stored;
    stored.load(Database(charts), {patient.chtNo + '^' + kind});
    for (int i = 1; i <= Class_ChtDisease::most; ++i)
        if (!stored.Rec_Codes(i)->isEmpty()) return true;
    return false;
}

// One that is claimed in this month or later.
bool GeneralReview::hasAdmission() const
{
    return Database(ward)
        .rows("select 1 from {ipinf} where Code = ? and cast(ascode as integer) >= ?",
              {patient.chtNo, fromYmd.left(6).toInt()})
        .next();
}

void GeneralReview::addPatient(const SlipRow &slip)
{
    try {
        const Database people(setup.Path_Person, Database::Shared);
        Transaction step(people);
        if (!patient.record.load(people, {patient.chtNo})) { // a desk may have been quicker
            patientOf(slip).store(people, TableRow::AddOnly);
            patient.record.load(people, {patient.chtNo});
        }
        step.commit();
    } catch (const DbError &error) {
        run.skip(QString("%1 %2 (신상 추가: %3)").arg(patient.chtNo, slip.Rec_Nm.text(), error.text));
    }
}

const Class_Medi *GeneralReview::item(const QString &code, const QString &ymd)
{
    const auto [place, isNew] = items.try_emplace(code);
    Class_Medi &medi = place->second;
    if (isNew) medi.load(Database(master), {code});
    if (!medi.Finded) return nullptr;
    if (std::exchange(medi.ChkYmd, ymd) != ymd) medi.ChkYmd_In();
    return &medi;
}
} // namespace

void ReviewClaims(const Class_Setup &setup, const QString &fromYmd, const QString &toYmd, LongRun &run)
{
    telling([&] {
        GeneralReview review(setup, fromYmd, toYmd, run);
        const bool isComplete = review.check();
        review.log();
        tell(isComplete ? "일반심사 완료" : "일반 심사를 사용자가 중단 하였습니다.");
    });
}
