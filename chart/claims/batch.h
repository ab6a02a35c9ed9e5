#pragma once
#include "platform/longrun.h"
#include "visit/visit.h"

// Stored visits are priced again, after a price or a rate was entered late.

// Days of one month, both included.
struct SlipChoice {
    int setup = 1; // the department's settings
    QString fromYmd = {}, toYmd = {};
    int filter = 0; // InsurerFilter
};

struct ListedSlip {
    QString chtNo, name, ymd;
    int insuranceClass = 0, kind = 0;
    QString insurer = {}, card = {};
    double Tot = 0, Bu = 0, Cho = 0;
};
QList<ListedSlip> listSlips(const SlipChoice &choice); // by chart number and day; throws DbError

struct Batch {
    int setup = 1;
    QList<ListedSlip> visits = {};
    bool rewritesPrescriptions = false;
    Visit::Screens screens = Visit::Screens::Open;
};
// Each visit is read as it stands by then and saved in a step of its own. One that is gone, hidden or can't
// be saved stays as it is and is named to the run. False when the run was stopped.
bool recalculate(const Batch &batch, LongRun &run);
