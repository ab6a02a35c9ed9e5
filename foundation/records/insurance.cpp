#include "foundation/records/insurance.h"

#include "foundation/codes.h"
#include "foundation/records/masters.h"
#include "foundation/settings.h"
#include "foundation/texts.h"

#include <algorithm>

Entitlement Entitlement::of(const Class_Person &patient, int slot)
{
    return {patient.Rec_JoHap_Ymd(slot), patient.Rec_JoHap_Code(slot), patient.Rec_JoHap_Name(slot),
            patient.Rec_JoHap_Id(slot),  patient.Rec_JoHap_PNm(slot),  patient.Rec_JoHap_Fm(slot),
            patient.Rec_JoHap_Br(slot)};
}

void Entitlement::into(Class_Person &patient, int slot) const
{
    patient.Rec_JoHap_Ymd(slot) = from;
    patient.Rec_JoHap_Code(slot) = insurer;
    patient.Rec_JoHap_Name(slot) = insurerName;
    patient.Rec_JoHap_Id(slot) = card;
    patient.Rec_JoHap_PNm(slot) = insured;
    patient.Rec_JoHap_Fm(slot) = relation;
    patient.Rec_JoHap_Br(slot) = kind;
}

InsuranceSlots::InsuranceSlots(const Class_Person &patient)
{
    for (int slot = 1; slot <= count; ++slot) {
        const Entitlement entry = Entitlement::of(patient, slot);
        if (QDate::fromString(entry.from, "yyyyMMdd").isValid()) slots_[slot - 1] = entry;
    }
    sort();
}

void InsuranceSlots::into(Class_Person &patient) const
{
    for (int slot = 1; slot <= count; ++slot) slots_[slot - 1].into(patient, slot);
}

void InsuranceSlots::sort()
{
    std::stable_sort(slots_.begin(), slots_.end(),
                     [](const Entitlement &a, const Entitlement &b) { return a.from < b.from; });
}

int InsuranceSlots::slotOf(const QString &from) const
{
    const auto found = std::ranges::find(slots_, from, &Entitlement::from);
    return found == slots_.end() ? 0 : int(found - slots_.begin()) + 1;
}

void InsuranceSlots::enter(const Entitlement &entitlement)
{
    // Who came without his card has an entry without an insurer from that day on, and the card is older.
    const auto givesWay = [&](const Entitlement &entry) {
        return entry.insurer.isEmpty() && entry.card.isEmpty() && entry.from > entitlement.from;
    };
    if (!entitlement.insurer.isEmpty()) std::ranges::replace_if(slots_, givesWay, Entitlement());
    sort();
    slots_[std::max(slotOf(entitlement.from), 1) - 1] = entitlement;
    sort();
}

void InsuranceSlots::remove(int slot)
{
    slots_[slot - 1] = {};
    sort();
}

Entitlement InsuranceSlots::since(const QString &from) const
{
    const int slot = slotOf(from);
    return slot ? slots_[slot - 1] : Entitlement();
}

static QString textOf(const Entitlement &entry)
{
    if (entry.from.isEmpty()) return {};
    return QStringList{dashedYmd(entry.from),
                       entry.insurer,
                       entry.insurerName,
                       entry.card,
                       entry.insured,
                       Relationship::texts().value(entry.relation),
                       InsurerKind::texts().value(entry.kind)}
        .join(' ')
        .simplified();
}

QList<std::pair<QString, QString>> InsuranceSlots::follow(const InsuranceSlots &before,
                                                          const InsuranceSlots &after)
{
    QList<std::pair<QString, QString>> changedTwice;
    QStringList days;
    for (const InsuranceSlots *all : {&before, &after})
        for (const Entitlement &entry : all->slots_)
            if (!entry.from.isEmpty() && !days.contains(entry.from)) days += entry.from;
    for (const QString &day : std::as_const(days)) {
        const Entitlement was = before.since(day), wanted = after.since(day), here = since(day);
        // A form proposes a day to whoever has no insurance.
        const bool isOnlyProposed =
            before == InsuranceSlots() && wanted == Entitlement{day} && *this != InsuranceSlots();
        if (wanted == was || wanted == here || isOnlyProposed) continue;
        if (here != was) changedTwice += {textOf(here), textOf(wanted)};
        if (const int slot = slotOf(day)) { // a correction leaves the others as they are
            slots_[slot - 1] = wanted;
            sort();
        } else {
            enter(wanted);
        }
    }
    return changedTwice;
}

std::optional<Insurer> insurerOf(const QString &code)
{
    Class_JoHap insurer;
    insurer.DbPath = Settings::current().Path_JoHap;
    insurer.FindItem = code;
    if (!insurer.Find()) return {};
    if (insurer.Finded) return Insurer{true, insurer.Rec_Name, insurer.Rec_Gb};
    const bool isAid = code.size() == 5 || code.size() == 7,
               isCorporation = code.size() == 4 || code.size() == 8;
    return Insurer{false, {}, isAid ? InsurerKind::MedicalAid : isCorporation ? InsurerKind::Corporation : 0};
}
