#pragma once
#include "foundation/records/person.h"

#include <array>
#include <optional>

// What a patient is insured by from a day on.
struct Entitlement {
    QString from; // YYYYMMDD
    QString insurer = {}, insurerName = {}, card = {};
    QString insured = {};       // whose insurance it is
    int relation = 0, kind = 0; // Relationship, InsurerKind

    static Entitlement of(const Class_Person &patient, int slot);
    void into(Class_Person &patient, int slot) const;
    bool operator==(const Entitlement &) const = default;
};

// The last five entitlements of a patient, the oldest first: what is in force always stands in slot 5, and
// free slots before the others.
class InsuranceSlots
{
public:
    static constexpr int count = 5;

    InsuranceSlots() = default;
    explicit InsuranceSlots(const Class_Person &patient); // entries without a date are dropped
    void into(Class_Person &patient) const;

    const Entitlement &operator()(int slot) const { return slots_[slot - 1]; }
    // Replaces the one of the same day, else takes a free slot, else the place of the oldest. Whoever has an
    // insurer isn't without one afterwards: later entries with neither insurer nor card give way.
    void enter(const Entitlement &entitlement);
    void remove(int slot);
    // Does here what was done to other slots, entitlement by entitlement: insurer and card belong together.
    // Answers what had been changed here too: as it stood here, and as it was wanted.
    QList<std::pair<QString, QString>> follow(const InsuranceSlots &before, const InsuranceSlots &after);
    bool operator==(const InsuranceSlots &) const = default;

private:
    Entitlement since(const QString &from) const; // empty when there is none of that day
    int slotOf(const QString &from) const;        // 0 then
    void sort();
    std::array<Entitlement, count> slots_;
};

// An insurer by its code. Of one that the clinic doesn't know, the code's length tells the kind.
struct Insurer {
    bool isKnown = false;
    QString name;
    int kind = 0; // InsurerKind
};
std::optional<Insurer> insurerOf(const QString &code); // nothing when the table can't be read
