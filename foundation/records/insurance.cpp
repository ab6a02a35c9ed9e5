#include "foundation/records/insurance.h"

#include "foundation/codes.h"
#include "foundation/records/masters.h"
#include "foundation/settings.h"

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
    slots_[std::max(slotOf(entitlement.from), 1) - 1] = entitlement;
    sort();
}

void InsuranceSlots::remove(int slot)
{
    slots_[slot - 1] = {};
    sort();
}

void InsuranceSlots::follow(const InsuranceSlots &before, const InsuranceSlots &after)
{
    for (const Entitlement &old : before.slots_)
        if (const int slot = slotOf(old.from); slot && !after.slotOf(old.from)) remove(slot);
    for (const Entitlement &now : after.slots_)
        if (!now.from.isEmpty() && std::ranges::count(before.slots_, now) == 0) enter(now);
}

void mergeInsurance(Class_Person &patient, const Database &people, const InsuranceSlots &read,
                    const InsuranceSlots &wanted)
{
    Class_Person stored;
    if (!stored.load(people, {patient.Rec_ChtNo.text()})) return;
    InsuranceSlots merged(stored);
    merged.follow(read, wanted);
    // What is written is what changed, so it has to change from what stands there now.
    for (int slot = 1; slot <= InsuranceSlots::count; ++slot)
        Entitlement::of(stored, slot).into(patient, slot);
    merged.into(patient);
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
