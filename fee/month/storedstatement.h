#pragma once
#include "fee/month/claimrecord.h"
#include "fee/slip.h"
#include "fee/statementsheet.h"

// The statement of a listed claim, from what its visits have stored by now. Nothing is priced again.
//
//     window.setStatement(StoredStatement::read(list.rows[0], setup, MergePolicy::chart()).shown());
struct StoredStatement {
    ClaimRow row;                       // without the visits that were deleted since it was listed
    const Class_Setup *setup = nullptr; // of its department
    ClaimRecord claim;
    Class_ChtDisease diagnoses; // of its first visit's month, as the chart has them
    QStringList missing;        // a sentence for each month that wasn't read whole
    QStringList deleted = {};   // the days of those visits

    // Throws nothing: what can't be read is missing.
    static StoredStatement read(const ClaimRow &row, const Class_Setup &setup, const MergePolicy &policy);

    int insuranceClass() const;     // of its last visit
    bool hasProtectedVisit() const; // whose orders patients mustn't see; throws DbError
    ShownStatement shown() const;
};
