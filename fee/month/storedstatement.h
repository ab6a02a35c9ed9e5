#pragma once
#include "fee/month/claimrecord.h"
#include "fee/slip.h"
#include "fee/statementsheet.h"

// The statement of a listed claim, from what its visits have stored by now. Nothing is priced again.
//
//     window.setStatement(StoredStatement::read(list.rows[0], setup, MergePolicy::chart()).shown());
//
// Before it is printed it is compared with the month's list as that would be now, see compareWithList.
struct StoredStatement {
    ClaimRow row;                       // without the visits that were deleted since it was listed
    const Class_Setup *setup = nullptr; // of its department
    ClaimRecord claim;
    Class_ChtDisease diagnoses;    // of its first visit's month, as the classification names them
    QStringList missing;           // a sentence for each reason why this isn't the whole claim
    QStringList deleted = {};      // the days of those visits
    bool isFiledOtherwise = false; // the claim files will have other diagnoses

    // Throws nothing: what can't be read is missing.
    static StoredStatement read(const ClaimRow &row, const Class_Setup &setup, const MergePolicy &policy);

    // With the claims of the month YYYYMM and the InsurerFilter that the row was listed for. A day that the
    // claim has got or lost since is missing.
    void compareWithList(const QString &month, int filter);

    int insuranceClass() const;     // of its last visit
    bool hasProtectedVisit() const; // whose orders patients mustn't see; throws DbError
    ShownStatement shown() const;
};
