#include "visit/visit.h"

#include "foundation/codes.h"
#include "foundation/settings.h"
#include "foundation/texts.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/prompts.h"
#include "visit/classify.h"
#include "visit/entry.h"
#include "visit/gather.h"
#include "visit/itemlookup.h"
#include "visit/pastvisits.h"
#include "visit/records/measurement.h"
#include "visit/records/preexam.h"

#include <algorithm>

static Database chartOf(const QString &ymd)
{
    return Database(monthPath(Settings::current().Path_Chart, ymd));
}

// ---- reading

static void readHead(VisitContent &visit, const SlipRow &head)
{
    visit.headText = head.Rec_DefDay->isEmpty() ? dashedYmd(head.Rec_Ymd) : head.Rec_DefDay.text();
    visit.insuranceClass = head.Rec_Gb(SlipRow::Insurance);
    visit.kind = head.Rec_Gb(SlipRow::Kind);
    visit.specialCase = head.Rec_Gb(SlipRow::Special);
    visit.department = Department(head.Rec_Gb(SlipRow::Dept));
    visit.isProtected = head.Rec_Tn(SlipRow::Protected) == 1;
}

static float claimedDaysOfTheDay(const Visit &visit)
{
    Class_Asks claim;
    claim.TableRow::load(Database(monthPath(Settings::current().Path_DayAsk, visit.ymd)),
                         {visit.chtNo(), visit.ymd});
    return float(leadingNumber(claim.Rec_Tt(Class_Asks::DaysOfTheDay)));
}

static void readSlip(Visit &visit, const Class_Slip &slip, Visit::Screens screens)
{
    readHead(visit, slip.Head);
    visit.kindByRule = InsuranceClass::isInpatient(visit.insuranceClass) ? int(VisitKind::None) : visit.kind;
    visit.takeStored(slip);
    visit.isHidden = visit.isProtected && screens == Visit::Screens::Protected;
    if (visit.isHidden) return;

    ItemLookup lookup(visit);
    QList<OrderLine> lines;
    for (const SlipLine &stored : slip.Lines) {
        lookup.complete(lines.emplace_back(stored));
        lines.last().writer = OrderLine::Unknown;
    }
    visit.orders.setLines(lines);
    if (visit.orders.hasReferences()) visit.storedDays = claimedDaysOfTheDay(visit);
}

// What the patient answered before the doctor sees him. Since the day of PreExamApartFrom the answers go into
// the slip, so they may be in it already.
bool Visit::takesPreExam() const
{
    const QString &moved = Setup(Setting::PreExamApartFrom);
    return !isHidden && (!isStored || (!moved.isEmpty() && moved <= ymd));
}

static void writeAnswer(OrderLine &line, const QString &answer)
{
    line = {};
    line.name = answer;
    line.writer = answer.isEmpty() ? OrderLine::Doctor : OrderLine::Patient;
}

// A corrected answer stays where it stood. A long one comes back from a save in several rows. False when the
// doctor has deleted or reworded it.
static bool correctAnswer(Orders &orders, const QString &former, QString answer)
{
    const QStringList pieces = textInRows(former) << former;
    bool stood = false;
    for (int row = Orders::first; row < orders.nextFree() && !former.isEmpty(); ++row) {
        if (!orders.at(row).isText() || !pieces.contains(orders.at(row).name)) continue;
        writeAnswer(orders[row], std::exchange(answer, {}));
        stood = true;
    }
    return stood;
}

// False when it stands there already, or has no room.
static bool addAnswer(Orders &orders, const QString &answer)
{
    const QString begin = textInRows(answer).first();
    const int free = orders.nextFree();
    for (const OrderLine &line : orders.lines())
        if (line.isText() && (line.name == answer || line.name == begin)) return false;
    if (answer.isEmpty() || free > Orders::last) return false;
    writeAnswer(orders[free], answer);
    return true;
}

QStringList Visit::readPreExam() { return takesPreExam() ? readPreExam(chartOf(ymd)) : QStringList(); }

QStringList Visit::readPreExam(const Database &chart)
{
    if (!takesPreExam()) return {};
    const QStringList now = PreExam::answers(chart, chtNo(), ymd), before = std::exchange(preExam_, now);
    const bool wasChanged = changed();
    QStringList news;
    for (qsizetype i = 0; i < now.size(); ++i) {
        // One may have moved to another line.
        const QString was = now.contains(before.value(i)) ? QString() : before.value(i),
                      is = before.contains(now[i]) ? QString() : now[i];
        if (correctAnswer(orders, was, is) || addAnswer(orders, is))
            news += QString("예진 : '%1' → '%2'").arg(PreExam::withoutMark(was), PreExam::withoutMark(is));
    }
    if (!wasChanged && !isStored) setUnchanged(); // they come again whenever it is opened
    return news;
}

void Visit::readWeight()
{
    weight = 0;
    if (OrderOptions::read().defaults != OrderOptions::ByWeight) return;
    for (const Measurement &day : Measurement::all(chtNo()))
        if (weight == 0 && day.Rec_Ymd.text() <= ymd) weight = day.Rec_Weight;
}

static std::optional<Diagnoses> storedDiagnoses(const Visit &visit, const Database &chart)
{
    Class_ChtDisease stored;
    const QString claimClass = AskClassCode(visit.insuranceClass, visit.specialCase);
    if (!stored.load(chart, {visit.chtNo() + "^" + claimClass})) return {};
    Diagnoses diagnoses;
    diagnoses.load(stored);
    return diagnoses;
}

// Behind a month that can't be read only older ones are left, and those may be over.
static QList<PastLine> carriedDiagnoses(const Visit &visit)
{
    try {
        return latestDiagnoses(visit.chtNo(), visit.ymd);
    } catch (const DbError &error) {
        tell(error.text, "Disease", Sign::Warning);
        return {};
    }
}

static void readDiagnoses(Visit &visit, const Database &chart)
{
    const std::optional<Diagnoses> stored = storedDiagnoses(visit, chart);
    visit.diagnoses = stored.value_or(Diagnoses());
    visit.hadDiagnoses = stored.has_value();
    if (!stored && visit.policy.carriesDiagnoses && !isOn(Setting::NoCarriedDiagnoses)) {
        // The month's first visit goes on with the diagnoses of the last one.
        for (const PastLine &past : carriedDiagnoses(visit)) {
            const int row = visit.diagnoses.firstFree();
            if (!row || visit.diagnoses.contains(past.code)) continue;
            DiagnosisLine &line = visit.diagnoses[row];
            line.code = past.code.toUpper();
            line.name = past.name;
        }
    }
}

// No save writes the notes, so a visit can go on without them once the user knows.
static QList<HistoryNote> notesOf(const QString &chtNo)
{
    try {
        return HistoryNote::all(chtNo);
    } catch (const DbError &error) {
        tell(error.text, "History", Sign::Warning);
        return {};
    }
}

static int physiotherapiesOn(const Database &chart, const QString &ymd)
{
    // By the key, which begins with the day: the month's other slips needn't cross the network.
    Rows row = chart.rows(
        "select count(distinct Code) from {slip} where key > ? and key < ? and gb1 = 1 and tt2 = '1'",
        {ymd, QString::number(ymd.toInt() + 1)});
    return row.next() ? int(row.number(0)) : 0;
}

static void beginNew(Visit &visit, const Database &chart)
{
    visit.insuranceClass = classAtBeginning(visit);
    // With more settings than one it is the department at work, wherever the patient was last.
    visit.department = Settings::count() > 1 ? Settings::current().Dept()
                                             : Department(visit.patient.Rec_Gb(Class_Person::Dept));
    visit.specialCase = visit.usualSpecialCase();
    readDiagnoses(visit, chart);
    const int specialCase = visit.specialCase;
    classify(visit);
    if (visit.specialCase != specialCase) readDiagnoses(visit, chart);

    const QString order = OrderOptions::read().admissionOrder;
    if (visit.policy.ordersAdmission && !order.isEmpty() && InsuranceClass::isInpatient(visit.insuranceClass))
        OrderEntry(visit).enter(Orders::first, OrderColumn::Code, order);
    if (visit.orders.at(Orders::first).isUnknown) visit.orders.clear(); // the doctor hasn't typed it
}

Visit Visit::open(const QString &chtNo, const QString &ymd, Screens screens, const VisitPolicy &policy)
{
    const Reading reading;
    Visit visit;
    visit.policy = policy;
    visit.ymd = ymd;
    visit.openedAt = Clock::ymd() + Clock::time();
    visit.patient.CurDate = ymd.isEmpty() ? Clock::today() : QDate::fromString(ymd, "yyyyMMdd");
    visit.patient.load(Database(Settings::current().Path_Person), {chtNo.trimmed()}, "code");
    visit.storedPatient = visit.patient;
    if (!visit.patient.Finded) return visit;
    if (policy.isOnScreen) visit.notes = notesOf(visit.chtNo());
    if (ymd.isEmpty()) return visit;

    visit.readWeight();
    const Database chart = chartOf(ymd);
    Class_Slip slip;
    if (slip.load(chart, ymd, visit.chtNo())) {
        readSlip(visit, slip, screens);
        readDiagnoses(visit, chart);
    } else if (policy.isOnScreen) {
        beginNew(visit, chart);
    } else {
        return visit;
    }
    visit.readPreExam();
    if (policy.isOnScreen && isOn(Setting::CountPhysiotherapy))
        visit.physiotherapies = physiotherapiesOn(chart, ymd);
    visit.setUnchanged();
    return visit;
}

// ---- what others have stored meanwhile

Visit Visit::beforeChanges() const
{
    Visit before = *this;
    static_cast<VisitContent &>(before) = stored_;
    return before;
}

static QString claimClass(const VisitContent &visit)
{
    return AskClassCode(visit.insuranceClass, visit.specialCase);
}

static int usualSpecialCaseOf(const Class_Person &patient)
{
    const int own = SpecialCase::codeOfPlace(patient.Rec_Gb(Class_Person::Special));
    return own == SpecialCase::Veteran ? own : int(SpecialCase::None);
}

static QString changeText(const QString &what, const QString &was, const QString &is)
{
    return QString("%1 : '%2' → '%3'").arg(what, was, is);
}

// Until a visit is stored, its class and special case are the patient's unless others were chosen in the slip
// or came with a diagnosis. Answers what that changes.
QStringList Visit::followClass(const Class_Person &before)
{
    const int insurance = before.Rec_Gb(Class_Person::Insurance), special = usualSpecialCaseOf(before),
              insuranceNow = storedPatient.Rec_Gb(Class_Person::Insurance),
              specialNow = usualSpecialCaseOf(storedPatient);
    const bool followsInsurance = insuranceNow != insurance && insuranceClass == insurance,
               followsSpecial = specialNow != special && specialCase == special;
    if (isStored || !isOpen() || (!followsInsurance && !followsSpecial)) return {};

    const bool wasChanged = changed();
    const QString wasClaimedAs = claimClass(*this);
    QStringList changes;
    if (followsInsurance) {
        changeClass(*this, insuranceNow);
        const QStringList texts = InsuranceClass::texts(policy.wording);
        changes += changeText("보험구분", texts.value(insurance), texts.value(insuranceNow));
    }
    if (followsSpecial) {
        specialCase = specialNow;
        const QStringList texts = SpecialCase::texts();
        changes += changeText("진료구분", texts.value(special), texts.value(specialNow));
    }
    if (wasChanged) return changes;
    if (claimClass(*this) != wasClaimedAs) hadDiagnoses = false; // those on screen are the other class's
    setUnchanged();
    return changes;
}

void Visit::take(const Class_Person &stored)
{
    const Class_Person before = storedPatient;
    patient.take(stored);
    storedPatient = patient;
    followClass(before);
}

// Answers what that changes of the visit.
QStringList Visit::follow(const Class_Person &corrected)
{
    const auto facts = [this](const Class_Person &patient) {
        const int slot = patient.insuranceSlot(ymd);
        const Entitlement insurance = slot ? Entitlement::of(patient, slot) : Entitlement();
        return QStringList{patient.Rec_Name, patient.Rec_Id, insurance.insurer, insurance.card};
    };
    static const char *labels[] = {"수진자명", "주민번호", "조합기호", "보험증번호"};
    const QStringList was = facts(patient), is = facts(corrected);
    QStringList changes;
    for (qsizetype i = 0; i < is.size(); ++i)
        if (is[i] != was[i]) changes += changeText(labels[i], was[i], is[i]);
    patient = corrected;
    return changes;
}

std::optional<QStringList> Visit::followPatient()
{
    Class_Person now;
    now.CurDate = patient.CurDate;
    const InsuranceSlots known(storedPatient), typed(patient);
    if (!now.load(Database(Settings::current().Path_Person), {chtNo()}, "code"))
        throw Failure(QString("다른 컴퓨터에서 '%1' 환자(%2)의 신상을 삭제하였습니다.")
                          .arg(storedPatient.Rec_Name, chtNo()));
    const auto isSame = [&](Class_Person::Gb gb) { return int(now.Rec_Gb(gb)) == storedPatient.Rec_Gb(gb); };
    if (now.Rec_Name == storedPatient.Rec_Name && now.Rec_Id == storedPatient.Rec_Id &&
        isSame(Class_Person::Insurance) && isSame(Class_Person::Special) && InsuranceSlots(now) == known)
        return {};
    const Class_Person read = std::exchange(storedPatient, now);
    for (Text Class_Person::*text : {&Class_Person::Rec_Name, &Class_Person::Rec_Id, &Class_Person::Rec_Tel})
        if (patient.*text != read.*text) now.*text = patient.*text;
    if (typed != known) {
        InsuranceSlots insurances(now);
        insurances.follow(known, typed);
        insurances.into(now);
    }
    now.Age_Calc();
    return follow(now) + followClass(read);
}

static Entitlement insuranceOn(const SlipRow &slip)
{
    return {{}, slip.Rec_JoHap, {}, slip.Rec_BoHo_Sung, slip.Rec_Pnm, slip.Rec_KwanGe, slip.Rec_JoHap_Bun};
}

QStringList Visit::followSlip(const Class_Slip &now)
{
    const int slot = patient.insuranceSlot(ymd);
    Entitlement insurance = insuranceOn(now.Head);
    if (!slot || !isStored || !now.Head.Finded || insurance == storedInsurance_ ||
        InsuranceSlots(patient) != InsuranceSlots(storedPatient))
        return {};
    const Entitlement known = Entitlement::of(patient, slot);
    insurance.from = known.from, insurance.insurerName = known.insurerName;
    if (insurance.kind > InsurerKind::Other) insurance.kind = known.kind; // of a car or an accident
    Class_Person corrected = patient;
    insurance.into(corrected, slot);
    return follow(corrected);
}

Entitlement Visit::insurance() const
{
    const bool keepsOwn = !policy.followsInsurance && !storedInsurance_.insurer.isEmpty();
    if (isStored && (keepsOwn || patient.isInsuredOnlyAfter(ymd))) return storedInsurance_;
    const int slot = patient.insuranceSlot(ymd);
    return slot ? Entitlement::of(patient, slot) : Entitlement();
}

bool Visit::hasNewInsurer() const { return isStored && insurance().insurer != storedInsurance_.insurer; }

void Visit::takeStored(const Class_Slip &slip)
{
    isStored = true;
    storedLines = slip.Lines;
    storedRoom = slip.Head.Rec_Gb(SlipRow::Room);
    storedFor_ = {slip.Head.Rec_Nm, slip.Head.Rec_JuMin};
    storedInsurance_ = insuranceOn(slip.Head);
}

bool Visit::changedElsewhere(const Class_Slip &slip) const
{
    if (!slip.Head.Finded) return isStored;
    VisitContent now = stored_;
    readHead(now, slip.Head);
    const QStringList named{slip.Head.Rec_Nm, slip.Head.Rec_JuMin},
        own{cutBytes(patient.Rec_Name, slip.Head.Rec_Nm.width()), patient.Rec_Id};
    return !isStored || now != stored_ || slip.Lines != storedLines || (named != storedFor_ && named != own);
}

bool Visit::changedElsewhere(const Database &chart) const
{
    Class_Slip now;
    now.load(chart, ymd, chtNo());
    return changedElsewhere(now);
}

static QString mainCode(const Diagnoses &diagnoses) { return diagnoses.at(diagnoses.mainRow()).code; }

Visit::MonthDiagnoses Visit::diagnosesOfTheMonth(const Database &chart) const
{
    const Diagnoses now = storedDiagnoses(*this, chart).value_or(Diagnoses()), &shown = stored_.diagnoses;
    // What was carried over from the last month, or belongs to another class, the doctor never saw here.
    const bool sawThem = hadDiagnoses && claimClass(*this) == claimClass(stored_);
    if (sawThem && now == shown) return {diagnoses.lines()};

    const bool choseMain = mainCode(diagnoses) != mainCode(shown);
    MonthDiagnoses merged;
    merged.clash =
        sawThem && choseMain && mainCode(now) != mainCode(shown) && mainCode(now) != mainCode(diagnoses);
    for (const DiagnosisLine &line :
         choseMain ? diagnoses.lines() + now.lines() : now.lines() + diagnoses.lines()) {
        if (std::ranges::count(merged.lines, line.code, &DiagnosisLine::code)) continue;
        const DiagnosisLine &own = diagnoses.of(line.code), &was = shown.of(line.code),
                            &stored = now.of(line.code);
        const bool isHers = own != was;
        merged.clash |= sawThem && isHers && !was.isBlank() && stored != was && stored != own;
        const DiagnosisLine &kept = isHers || (!sawThem && stored.isBlank()) ? own : stored;
        if (!kept.isBlank()) merged.lines += kept;
    }
    return merged;
}

// ---- what follows from the patient

float Visit::age() const
{
    return !patient.Age.isEmpty() && patient.Age[0].isDigit() ? float(leadingNumber(patient.Age)) : -1;
}

int Visit::usualSpecialCase() const { return usualSpecialCaseOf(patient); }

float Visit::daysOfTheDay() const
{
    if (storedDays || !policy.inheritsValues) return storedDays.value_or(0);
    return isOn(Setting::AskDaysAtStart) ? OrderOptions::daysToday : 0;
}

// ---- elsewhere

QString otherDepartments(const QString &chtNo, const QString &ymd)
{
    const Reading reading;
    QString found;
    for (int k = 1; k <= Settings::count() && !chtNo.isEmpty() && !ymd.isEmpty(); ++k) {
        if (k == Settings::atWork()) continue;
        const Class_Setup &setup = Settings::at(k);
        SlipRow slip;
        if (!slip.load(Database(monthPath(setup.Path_Chart, ymd)), {Class_Slip::key(ymd, chtNo, 1)}))
            continue;
        const Department department(slip.Rec_Gb(SlipRow::Dept));
        const int room = slip.Rec_Gb(SlipRow::Room);
        found += " <";
        if (department) found += Department::texts().value(department.place());
        if (room >= 1 && room <= 5) found += '-' + setup.Setup(Setting::FirstRoomName + (room - 1));
        found += '>';
    }
    return found;
}
