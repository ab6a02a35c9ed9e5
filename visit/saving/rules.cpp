#include "visit/saving/rules.h"

#include "foundation/codes.h"
#include "foundation/texts.h"
#include "platform/clock.h"
#include "platform/prompts.h"
#include "visit/classify.h"
#include "visit/saving/visitrow.h"

#include <QRegularExpression>

// In a run nobody sees the visit that a question is about.
QString aboutVisit(const Visit &visit, const QString &text)
{
    if (visit.policy.isOnScreen) return text;
    return QString("%1 %2 (%3)\n").arg(visit.chtNo(), visit.patient.Rec_Name.text(), dashedYmd(visit.ymd)) +
           text;
}

enum class Cover { NoOrders, Uninsured, Insured };
static Cover coverOf(const Orders &orders)
{
    Cover cover = Cover::NoOrders;
    for (const OrderLine &line : orders.lines()) {
        if (line.code.isEmpty()) continue;
        const bool general = line.isUncovered() || line.item.itemClass <= ItemClass::General;
        if (line.isShorthand() || !general) return Cover::Insured;
        cover = Cover::Uninsured;
    }
    return cover;
}

static bool isOutpatient(int insuranceClass)
{
    return insuranceClass <= InsuranceClass::Aid2DisabledSecondOut;
}

// It was billed before a certificate was added, or the doctor has chosen since to bill one. Of who is on hold
// nothing is settled yet.
static bool hasConsultation(const Visit &visit)
{
    if (!visit.isStored) return false;
    const Class_List row = storedRow(Database(listPathOf(visit)), visit);
    if (row.Rec_Sw(Class_List::State) == ListState::Held) return false;
    const Visit before = visit.beforeChanges();
    const bool isInsured = visit.insuranceClass != InsuranceClass::GeneralOut,
               wasInsured = before.insuranceClass != InsuranceClass::GeneralOut;
    if (isInsured != wasInsured) return isInsured;
    const Cover cover = coverOf(before.orders);
    const bool wasEmpty = cover == Cover::NoOrders && before.diagnoses.lines().isEmpty(); // closed by mistake
    return row.Rec_TotPrice > 0 && cover != Cover::Insured && !wasEmpty;
}

// A visit for nothing but vaccinations and other uninsured items is no insured visit. A ward day belongs to
// its stay, whatever was done.
static void makeUninsured(Visit &visit)
{
    if (!isOutpatient(visit.insuranceClass) || coverOf(visit.orders) != Cover::Uninsured ||
        hasConsultation(visit))
        return;
    visit.insuranceClass = InsuranceClass::GeneralOut;
    visit.kind = visit.kindByRule = VisitKind::None;
}

// Who came for a vaccination may be treated for something later that day.
static void offerInsurance(Visit &visit)
{
    const int insurance = visit.patient.Rec_Gb(Class_Person::Insurance);
    const bool isInsured = insurance != InsuranceClass::GeneralOut && isOutpatient(insurance);
    if (!isInsured || !visit.isStored || visit.insuranceClass != InsuranceClass::GeneralOut ||
        visit.kind != VisitKind::None || coverOf(visit.beforeChanges().orders) != Cover::Uninsured ||
        coverOf(visit.orders) != Cover::Insured)
        return;
    const QString question = QString("비급여로 저장한 챠트에 보험 처방이 더해졌습니다.\n\n'%1'로 계산할까요?")
                                 .arg(InsuranceClass::texts(Screen::Slip).value(insurance));
    if (ask(question, "챠트저장", Answer::Yes)) changeClass(visit, insurance);
}

static bool hadOwnClass(const Visit &visit)
{
    Class_Asks claim;
    claim.TableRow::load(Database(monthPath(Settings::current().Path_DayAsk, visit.ymd)),
                         {visit.chtNo(), visit.ymd});
    return !claim.Rec_Tt(Class_Asks::ClassOfItsOwn)->isEmpty();
}

// The desk may have corrected it after the first bill. A ward day's class stays, and so does one that the
// doctor chose, unless the insurer is another.
static void offerCorrectedInsurance(Visit &visit)
{
    const int was = visit.insuranceClass, now = visit.patient.Rec_Gb(Class_Person::Insurance);
    const bool isVaccination = was == InsuranceClass::GeneralOut && visit.kind == VisitKind::None,
               isChosen = was != visit.beforeChanges().insuranceClass;
    if (isChosen) visit.policy.followsInsurance = true; // whatever was answered at the save before
    if (visit.ymd != Clock::ymd() || !visit.isStored || now == was || isVaccination || isChosen ||
        InsuranceClass::isInpatient(was) || InsuranceClass::isInpatient(now) ||
        (!visit.hasNewInsurer() && hadOwnClass(visit)))
        return;
    const QStringList texts = InsuranceClass::texts(Screen::Slip);
    const QString question = QString("오늘 첫 수납 뒤에 신상의 보험이 바뀌었습니다.\n\n"
                                     "'%1'을(를) '%2'(으)로 바꾸어 오늘 진료를 모두 계산할까요?")
                                 .arg(texts.value(was), texts.value(now));
    if (ask(question, "챠트저장", Answer::Yes))
        changeClass(visit, now);
    else
        visit.policy.followsInsurance = false; // or nobody could claim it
}

// Patients with these diseases pay a reduced share since March 2002.
static const char *rareDiseaseCode(const DiagnosisLine &diagnosis)
{
    static const struct {
        const char *diagnosis, *specialCode;
    } diseases[] = {{"Q96", "V021"}, {"G35", "V022"}, {"D60", "V023"},
                    {"D61", "V023"}, {"E76", "V024"}, {"E71.3", "V025"}};
    const QString code = classifiedCode(diagnosis.code);
    for (const auto &disease : diseases)
        if (code == disease.diagnosis) return disease.specialCode;
    return nullptr;
}

static void markRareDisease(Visit &visit)
{
    if (visit.insuranceClass != InsuranceClass::InsuredOut || visit.ymd < "20020301") return;
    const auto mainDiagnosis = [](const Visit &visit) {
        return visit.diagnoses.at(visit.diagnoses.mainRow());
    };
    const Visit before = visit.beforeChanges();
    if (const char *specialCode = rareDiseaseCode(mainDiagnosis(visit))) {
        visit.diagnoses[visit.diagnoses.mainRow()].specialCode = specialCode;
        visit.specialCase = SpecialCase::RareDisease;
    } else if (visit.specialCase == SpecialCase::RareDisease && before.specialCase == visit.specialCase &&
               rareDiseaseCode(mainDiagnosis(before))) {
        visit.specialCase = visit.usualSpecialCase(); // it had come with a diagnosis that was corrected
    }
}

static bool isSpecialCode(const QString &text)
{
    static const QRegularExpression form("^[A-Za-z]\\d{3}$");
    return form.match(text).hasMatch();
}

// The share of a dialysis patient depends on why he is treated. False when the question was cancelled.
static bool askDialysisCode(Visit &visit)
{
    static const struct {
        const char *code, *reason;
    } reasons[] = {{"V001", "인공신장투석시"},
                   {"V002", "계속적 복막관류술"},
                   {"V005", "신이식술후 조직이식 거부반응 억제제 투여시"},
                   {"V009", "혈우병 치료목적으로 항응고인자 및 동결침전 제제투여시"},
                   {"V073", "골수공여자"},
                   {"V074", "신장공여자"},
                   {"V083", "골수이식환자"},
                   {"V084", "신장이식환자"}};
    const int row = visit.diagnoses.mainRow();
    if (visit.specialCase != SpecialCase::Dialysis || visit.diagnoses.at(row).isBlank()) return true;
    if (visit.diagnoses.at(row).specialCode.size() >= 4) return true;

    QString prompt = "투석환자의 특정기호를 입력하세요.\n\n0: 없음.";
    for (int i = 0; i < int(std::size(reasons)); ++i)
        prompt += QString("\n%1: %2 (%3)").arg(i + 1).arg(reasons[i].code, reasons[i].reason);
    std::optional<QString> typed;
    QString answer;
    while (true) {
        typed = askCode(aboutVisit(visit, prompt), "투석환자 특정기호 선택");
        answer = typed.value_or(QString()).trimmed();
        if (answer.size() < 4 || isSpecialCode(answer)) break;
        // Typed on for the next patient. The warning takes what follows: a dose would be an answer.
        tell(answer + ": 없는 특정기호입니다.", "투석환자 특정기호 선택", Sign::Warning);
    }
    const int number = answer.size() == 1 ? answer.toInt() : 0;
    const bool listed = number >= 1 && number <= int(std::size(reasons));
    visit.diagnoses[row].specialCode = listed               ? reasons[number - 1].code
                                       : answer.size() >= 4 ? answer
                                                            : QString();
    return typed.has_value();
}

bool applyRules(Visit &visit, const SaveRequest &request)
{
    if (!request.onlyReprices()) {
        offerInsurance(visit);
        offerCorrectedInsurance(visit);
        if (!request.hold && isOn(Setting::VaccinationsAreUninsured)) makeUninsured(visit);
    }
    if (!request.batch) markRareDisease(visit);
    return askDialysisCode(visit) || !request.correction || visit.policy.isOnScreen;
}
