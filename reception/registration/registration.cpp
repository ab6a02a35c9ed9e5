#include "reception/registration/registration.h"

#include "foundation/codes.h"
#include "foundation/messages/station.h"
#include "foundation/records/list.h"
#include "foundation/records/masters.h"
#include "foundation/records/personchanges.h"
#include "foundation/settings.h"
#include "foundation/telling.h"
#include "foundation/texts.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/prompts.h"
#include "reception/registration/chartnumbers.h"
#include "reception/registration/residentnumber.h"

static const QString emptyLine = "\r\n\r\n";

void Registration::clear()
{
    patient.Clear();
    if (screen_ == Screen::Reception) {
        patient.Rec_Gb(Class_Person::Insurance) = InsuranceClass::InsuredOut;
        patient.Rec_Gb(Class_Person::Dept) = Settings::current().Dept().place();
    }
    day = Clock::today();
    patient.CurDate = day;
    patient.Rec_JoHap_Ymd(5) = Clock::ymd();
    history = {};
    read_.Clear();
    proposed_.clear();
    namesake_.clear();
    firstVisit_ = false;
}

QString Registration::proposeNumber()
{
    try {
        const auto proposal = ChartNumbers::propose();
        if (!proposal) return {};
        patient.Rec_ChtNo = proposed_ = proposal->number;
        return proposal->last;
    } catch (const DbError &error) {
        tell(error.text);
        return {};
    }
}

void Registration::keepBookedNumber()
{
    telling([this] {
        if (ChartNumbers::isBooked(proposed_)) proposed_.clear();
    });
}

bool Registration::open(const QString &chtNo)
{
    if (chtNo.trimmed().isEmpty()) return false;
    patient.DbPath = Settings::current().Path_Person;
    patient.FindItem = chtNo.trimmed();
    patient.CurDate = day;
    if (!patient.Find() || !patient.Finded) return false;
    firstVisit_ = false;
    open(patient);
    return true;
}

void Registration::open(const Class_Person &found)
{
    if (patient.Rec_ChtNo != found.Rec_ChtNo) firstVisit_ = false;
    patient.take(found);
    read_ = patient;
    history = InsuranceSlots(patient);
    if (!QDate::fromString(patient.Rec_JoHap_Ymd(5), "yyyyMMdd").isValid())
        patient.Rec_JoHap_Ymd(5) = Clock::ymd();
}

Selection Registration::selection(const QString &ageText) const
{
    Selection selection;
    if (!patient.Finded) return selection;
    selection.ChtNo = patient.Rec_ChtNo;
    selection.Name = read_.Rec_Name; // whatever is being typed over it
    selection.JuMin = patient.Rec_Id;
    selection.Age = float(leadingNumber(ageText));
    selection.Insurance = patient.Rec_Gb(Class_Person::Insurance);
    selection.JoHap = patient.Rec_JoHap_Code(5);
    selection.BoHo_Sung = patient.Rec_JoHap_Id(5);
    selection.JoHap_Bun = patient.Rec_JoHap_Br(5);
    selection.KwanGe = patient.Rec_JoHap_Fm(5);
    selection.Pnm = patient.Rec_JoHap_PNm(5);
    return selection;
}

QString Registration::offerSameResident()
{
    Class_Person other;
    other.DbPath = Settings::current().Path_Person;
    other.IndexName = "id";
    other.FindItem = patient.Rec_Id;
    if (patient.Finded || patient.Rec_Id->isEmpty() || !other.Find() || !other.Finded) return {};
    if (other.Rec_ChtNo == namesake_) return {};
    const QString text = "같은 주민등록번호로 등록된 챠트가 있습니다." + emptyLine +
                         "챠트번호 : " + other.Rec_ChtNo + "  " + other.Rec_Name + emptyLine +
                         "이 챠트번호로 전환 할까요?";
    // Newborns of one day and sex share seven digits until they have a number of their own.
    const Answer likely = patient.Rec_Id->size() < 13 ? Answer::No : Answer::Yes;
    if (ask(text, "같은 주민등록번호 챠트가 존재", likely)) return other.Rec_ChtNo;
    namesake_ = other.Rec_ChtNo;
    return {};
}

// ---- saving

// Foreigners' numbers, and all since October 2020, have no check digit: one that is stored was accepted. The
// doctor isn't asked for what the desk left out, either.
bool Registration::acceptsResidentNumber() const
{
    if ((screen_ == Screen::Chart || patient.Finded) && !patient.Rec_Id.changed) return true;
    return CheckResidentNumber(patient.Rec_Id) != NotValid ||
           ask("주민번호가 정확하지 않습니다." + emptyLine + "그래도 저장 할까요?", "주민번호 확인");
}

std::optional<Entitlement> Registration::newerInsurance() const
{
    Entitlement entered = Entitlement::of(patient, 5);
    InsuranceSlots all = history;
    all.enter(entered);
    entered.from = all(5).from;
    return entered == all(5) ? std::nullopt : std::optional(all(5));
}

// A new card on which the day of issue was left or mistyped would never be claimed from.
bool Registration::acceptsOlderInsurance() const
{
    const auto newer = screen_ == Screen::Reception ? newerInsurance() : std::nullopt;
    return !newer || ask(QString("증 발행일 %1이(가) 지금 보험의 %2보다 빠릅니다. 청구는 계속 '%3'(으)로 "
                                 "합니다. 새 보험이면 바뀐 날을 넣으세요. 이렇게 저장 할까요?")
                             .arg(dashedYmd(patient.Rec_JoHap_Ymd(5)), dashedYmd(newer->from),
                                  QString(newer->insurer + ' ' + newer->insurerName).trimmed()),
                         "증 발행일 확인");
}

Registration::Result Registration::save()
{
    Result result;
    const bool isComplete = !patient.Rec_ChtNo->isEmpty() && !patient.Rec_Name->isEmpty();
    if (!isComplete) return result;
    if (patient.Finded && patient.Rec_ChtNo != read_.Rec_ChtNo) {
        refuseNumber(result);
        return result;
    }
    result.openInstead = offerSameResident();
    if (result.openInstead.isEmpty() && acceptsName(patient, read_) && acceptsResidentNumber() &&
        acceptsOlderInsurance())
        store(result);
    return result;
}

Registration::Result Registration::saveAndReceive()
{
    Result result = save();
    if (result.saved) result.listed = enterVisit();
    if (result.listed)
        Station::current().SndCall(1, patient.Rec_Gb(Class_Person::Exam), Clock::ymd(),
                                   Clock::now().toString("HHmmss"), patient.Rec_ChtNo, patient.Rec_Name);
    return result;
}

// ---- the patient

static bool isTaken(const Database &people, const QString &chtNo)
{
    return people.rows("select 1 from {person} where Code = ?", {chtNo}).next();
}

// Another desk may have given the number away since it was proposed, so it is taken where it is used.
bool Registration::add()
{
    const bool isFree = telling([this] { // it may also have booked its own new patient under it
        if (patient.Rec_ChtNo == proposed_ && ChartNumbers::isKnown(proposed_))
            patient.Rec_ChtNo = proposed_ = ChartNumbers::next(proposed_);
    });
    return isFree && patient.Save([this](const Database &people) {
        while (patient.Rec_ChtNo == proposed_ && isTaken(people, proposed_))
            patient.Rec_ChtNo = proposed_ = ChartNumbers::next(proposed_);
        patient.Rec_Tt(Class_Person::SortNumber) = patient.Rec_ChtNo;
        patient.store(people, TableRow::AddOnly);
    });
}

// Insurers that the clinic meets for the first time are known from then on; without a name nothing is known.
static void keepInsurer(const Entitlement &entitlement)
{
    if (entitlement.insurer.isEmpty() || entitlement.insurerName.isEmpty()) return;
    Class_JoHap insurer;
    insurer.DbPath = Settings::current().Path_JoHap;
    insurer.FindItem = entitlement.insurer;
    if (!insurer.Find() || insurer.Finded) return;
    insurer.Rec_Code = entitlement.insurer;
    insurer.Rec_Name = entitlement.insurerName;
    insurer.Rec_Gb = entitlement.kind;
    insurer.Insert(TableRow::AddOnly);
}

QString Registration::offerOwner(const Class_Person &owner)
{
    const QString chtNo = owner.Rec_ChtNo;
    const QString text = "같은 챠트번호로 등록된 환자가 있습니다." + emptyLine + "챠트번호 : " + chtNo +
                         emptyLine + "수진자명 : " + owner.Rec_Name + "  " + dashedId(owner.Rec_Id) +
                         emptyLine + "이 챠트번호로 전환 할까요?";
    return ask(text, "같은 챠트번호가 존재") ? chtNo : QString();
}

void Registration::refuseNumber(Result &result) const
{
    Class_Person owner;
    owner.DbPath = Settings::current().Path_Person;
    owner.FindItem = patient.Rec_ChtNo;
    if (!owner.Find()) return;
    if (owner.Finded)
        result.openInstead = offerOwner(owner);
    else if (patient.Finded)
        tell("등록된 환자의 챠트번호는 바꿀 수 없습니다.");
}

void Registration::store(Result &result)
{
    const Entitlement entered = Entitlement::of(patient, 5);
    InsuranceSlots all = history;
    all.enter(entered);
    all.into(patient);
    if (patient.Rec_Ymd->isEmpty()) patient.Rec_Ymd = entered.from;
    patient.DbPath = Settings::current().Path_Person;

    patient.Rec_Tt(Class_Person::SortNumber) = patient.Rec_ChtNo;
    const bool isNew = !patient.Finded;
    const QString shownNumber = patient.Rec_ChtNo;
    result.saved = isNew ? add() : saveChanges(patient, read_);
    if (!result.saved) {
        entered.into(patient, 5); // as the form has it
        if (patient.ErrCode == DbError::KeyTaken) refuseNumber(result);
        return;
    }
    if (patient.Rec_ChtNo != shownNumber) result.movedFrom = shownNumber;
    patient.Finded = true;
    read_ = patient;
    history = InsuranceSlots(patient);
    if (isNew) firstVisit_ = true;
    ChartNumbers::remember(patient.Rec_ChtNo);
    keepInsurer(entered);
}

// ---- the visit

// With more settings a visit at the desk belongs to the department at work. The doctor sends the patient to
// the one on her form.
static Department departmentOfVisit(const Class_Person &patient, Screen screen)
{
    return screen == Screen::Reception && Settings::count() > 1
               ? Settings::current().Dept()
               : Department(patient.Rec_Gb(Class_Person::Dept));
}

// An earlier day stands on the form for the bill of that day. Whoever stays for another visit would be called
// by nobody there.
QDate Registration::dayOfVisit() const
{
    bool wasTreated = false;
    if (day < Clock::today())
        telling([&] {
            for (const QString &path : YearListPaths(day.year()))
                wasTreated |= Database(path)
                                  .rows("select 1 from {list} where Key = ? and tprice > 0",
                                        {day.toString("yyyyMMdd") + patient.Rec_ChtNo})
                                  .next();
        });
    return wasTreated ? Clock::today() : day;
}

bool Registration::enterVisit()
{
    const QDate day = dayOfVisit();
    const QString ymd = day.toString("yyyyMMdd");
    const int examKind = patient.Rec_Gb(Class_Person::Exam);
    const bool isCheckup = this->isCheckup();
    const Department department = departmentOfVisit(patient, screen_);
    Class_List visit;
    visit.DbPath = isCheckup                  ? Settings::current().Path_PLab
                   : screen_ == Screen::Chart ? YearListPath(day.year(), department)
                                              : Settings::current().Path_List + ymd.left(4) + ".mdb";

    const bool written = visit.Save([&](const Database &visits) {
        // Whoever comes twice a day keeps his row with its amounts and orders, and waits again.
        visit.Clear();
        visit.load(visits, {ymd + patient.Rec_ChtNo});
        visit.Rec_Key = ymd + patient.Rec_ChtNo;
        visit.Rec_Code = patient.Rec_ChtNo;
        visit.Rec_Ymd = ymd;
        visit.Rec_Name = patient.Rec_Name;
        visit.Rec_Id = patient.Rec_Id;
        visit.Rec_Tme = Clock::time();
        if (firstVisit_) visit.Rec_Nw = -1;
        // A bill goes by the insurance that it was priced with, until it is priced again or paid back.
        if (visit.Rec_TotPrice == 0 && visit.Rec_SPrice == 0) {
            visit.Rec_AsCode = patient.Rec_JoHap_Code(5);
            visit.Rec_Gb(Class_List::Insurance) = patient.Rec_Gb(Class_Person::Insurance);
            visit.Rec_Gb(Class_List::Special) = patient.Rec_Gb(Class_Person::Special);
        }
        visit.Rec_Gb(Class_List::Exam) = examKind;
        visit.Rec_Gb(Class_List::Room) = patient.Rec_Gb(Class_Person::Room);
        visit.Rec_Gb(Class_List::Dept) = department.place();
        visit.Rec_Sw(Class_List::State) = ListState::Waiting;
        visit.store(visits);
    });
    if (!written) return false;
    firstVisit_ = false;

    Station::current().send(
        {.Dept = visit.Rec_Gb(Class_List::Dept),
         .Room = visit.Rec_Gb(Class_List::Room),
         .Kind = examKind,
         .Tme = visit.Rec_Tme,
         .Id = visit.Rec_Id,
         .ChtNo = visit.Rec_Code,
         .Ymd = ymd,
         .ListDbPath = isCheckup ? visit.DbPath : visit.DbPath.toUpper(),
         .State = isCheckup ? WaitState::RegisteredForCheckup + examKind - 11 : int(WaitState::Registered),
         .Name = visit.Rec_Name});
    return true;
}
