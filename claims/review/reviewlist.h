#pragma once
#include "fee/month/claimrow.h"

#include <QSet>

// The claims that the clerk goes through, and which of them she has seen. A list remembers what it was read
// for, whatever the screen shows by now, and is kept in the claims folder so that she can go on tomorrow.
struct ReviewList {
    int setup = 0;      // its department's
    QString month = {}; // YYYYMM
    int filter = 0;     // InsurerFilter
    QList<ClaimRow> rows = {};
    QSet<int> seen = {}; // rows from 1

    // "2003050005.ss2": month, settings from 0, filter. All of these throw a Failure without a claims
    // folder.
    QString path() const;
    bool isSaved() const;
    bool save() const;
    bool load(); // false when the file is damaged: the list then stays as it was
};
