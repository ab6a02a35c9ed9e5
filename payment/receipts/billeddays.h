#pragma once
#include "fee/asks.h"
#include "foundation/settings.h"

// What a patient was charged on one day, as the chart stored it with the claim statement.
struct BilledDay {
    QString ymd;
    int insuranceClass = 0, specialCase = 0, visitKind = 0;
    int surcharge = 0;               // percent, as it was priced
    std::vector<AskLine> lines = {}; // the charged ones, in their order
};

// False for what is prescribed outside or switched out of the claim: such lines carry a price, but the chart
// took nothing for them.
bool isCharged(const AskLine &line);

// From one day YYYYMMDD to another, both included, oldest first and of every insurance class. A month without
// a file is empty. One that can't be read is a DbError: there is no bill with a month missing.
QList<BilledDay> billedDays(const Class_Setup &department, const QString &chtNo, const QString &from,
                            const QString &to);
