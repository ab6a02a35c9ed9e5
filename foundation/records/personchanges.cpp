#include "foundation/records/personchanges.h"

#include "foundation/codes.h"
#include "foundation/records/insurance.h"
#include "platform/prompts.h"

using P = Class_Person;
using Cells = QList<Cell *>;

// What is changed as one thing: half of an address is none. The insurance goes by its entitlements.
static const struct Part {
    const char *label;
    Cells (*cells)(P &patient);
    QStringList (*codes)() = nullptr; // the texts of a number
} parts[] = {
    {"챠트번호", [](P &p) { return Cells{&p.Rec_ChtNo}; }},
    {"수진자명", [](P &p) { return Cells{&p.Rec_Name}; }},
    {"주민번호", [](P &p) { return Cells{&p.Rec_Id}; }},
    {"전화번호", [](P &p) { return Cells{&p.Rec_Tel}; }},
    {"직장전화", [](P &p) { return Cells{&p.Rec_Tt(P::SecondTel)}; }},
    {"주소",
     [](P &p) {
         return Cells{&p.Rec_Post, &p.Rec_Addr1, &p.Rec_Addr2};
     }},
    {"보험구분", [](P &p) { return Cells{&p.Rec_Gb(P::Insurance)}; },
     [] { return InsuranceClass::texts(Screen::Reception); }},
    {"진료구분", [](P &p) { return Cells{&p.Rec_Gb(P::Special)}; },
     [] { return SpecialCase::patientTexts(Screen::Reception); }},
    {"접수구분", [](P &p) { return Cells{&p.Rec_Gb(P::Exam)}; },
     [] { return ExamKind::texts(Screen::Reception); }},
    {"진료과", [](P &p) { return Cells{&p.Rec_Gb(P::Dept)}; }, [] { return Department::texts(); }},
    {"진료실", [](P &p) { return Cells{&p.Rec_Gb(P::Room)}; }, [] { return Room::texts(); }},
    {"피보험자 주민번호", [](P &p) { return Cells{&p.Rec_Pid}; }},
    {"공제",
     [](P &p) {
         return Cells{&p.Rec_Tt(P::MutualAidCode), &p.Rec_Tt(P::MutualAidName)};
     }},
    {"전달사항", [](P &p) { return Cells{&p.Rec_Mv}; }},
    {"메모", [](P &p) { return Cells{&p.Rec_Mm}; }},
};

static Values valuesOf(const Cells &cells)
{
    Values values;
    for (const Cell *cell : cells) values += cell->value();
    return values;
}

static QString textOf(const Part &part, P &patient)
{
    QStringList texts;
    for (const Cell *cell : part.cells(patient))
        if (auto *number = dynamic_cast<const Number *>(cell))
            texts += part.codes().value(*number, QString::number(*number));
        else
            texts += dynamic_cast<const Text &>(*cell);
    return texts.join(' ').simplified();
}

static QString changeText(const QString &label, const QString &from, const QString &to)
{
    return QString("%1 : '%2' → '%3'").arg(label, from, to);
}

// Leaves in `patient` only what differs from what was `read`. Answers what is stored otherwise by now.
static QStringList changedTwice(P &patient, P read, P stored)
{
    QStringList changes;
    for (const Part &part : parts) {
        const Values was = valuesOf(part.cells(read)), wanted = valuesOf(part.cells(patient)),
                     now = valuesOf(part.cells(stored));
        for (Cell *cell : part.cells(patient))
            cell->changed = wanted != was; // not what was typed and taken back
        if (wanted != was && now != was && now != wanted)
            changes += changeText(part.label, textOf(part, stored), textOf(part, patient));
    }

    InsuranceSlots insurance(stored);
    for (const auto &[from, to] : insurance.follow(InsuranceSlots(read), InsuranceSlots(patient)))
        changes += changeText("보험", from, to);
    // What is written is what changed, so it has to change from what stands there now.
    for (int slot = 1; slot <= InsuranceSlots::count; ++slot)
        Entitlement::of(stored, slot).into(patient, slot);
    insurance.into(patient);
    return changes;
}

bool saveChanges(P &patient, const P &read)
{
    const Values key{read.Rec_ChtNo.text()};
    std::optional<P> saved;
    QString agreed;
    const auto step = [&](const Database &people) {
        saved.emplace(patient);
        if (P stored; stored.load(people, key)) {
            const QString changes = changedTwice(*saved, read, stored).join('\n');
            if (!changes.isEmpty() && changes != agreed) throw Failure(changes);
        }
        saved->store(people);
        saved->load(people, key);
    };
    while (true) {
        try {
            if (!patient.Save(step)) return false;
            patient.take(*saved);
            return true;
        } catch (const Failure &changes) {
            const QString text =
                "그 사이에 다른 곳에서 '%1' 환자의 신상을 고쳤습니다.\n\n%2\n\n이렇게 바꿀까요?";
            if (!ask(text.arg(read.Rec_Name, changes.text), "신상저장")) return false;
            agreed = changes.text;
        }
    }
}

bool acceptsName(const Class_Person &patient, const Class_Person &read)
{
    static const QString emptyLine = "\r\n\r\n";
    if (!patient.Finded || patient.Rec_Name == read.Rec_Name) return true;
    return ask("등록된 환자의 성명이 바뀝니다." + emptyLine + "챠트번호 : " + patient.Rec_ChtNo + emptyLine +
                   "'" + read.Rec_Name + "' → '" + patient.Rec_Name + "'" + emptyLine + "이렇게 저장 할까요?",
               "수진자명 확인");
}
