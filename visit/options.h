#pragma once
#include <QString>

// The clinic's options that steer how orders are typed, priced and repeated, by name. Read anew for each
// operation, since the department at work may change.
struct OrderOptions {
    // Dose, days and usage of a new order
    enum Defaults { ByAge, ByWeight, FromRowAbove, Unmeasured } defaults = Unmeasured; // 155
    bool keepTypedDose = false; // 234: a code entered again keeps its dose, for one day
    bool daysOfTheDay = false;  // 494: oral drugs get the days chosen when the program started
    static inline float daysToday = 1;

    // Where the cursor goes
    bool beginsWithCode = false;    // 112: when a patient is opened; else with a text
    bool codeAfterDays = false;     // 149: not to the usage
    bool codeAfterFill = false;     // 302: after a change of all drugs above
    bool replaceEverywhere = false; // 301: typing replaces a cell's text, also a name

    // Routines and repeats
    bool routineMasterValues = false; // 156: dose, days and usage of the master
    bool routineMasterNames = false;  // 198
    bool routineOnce = false;         // 166: codes that are there already are skipped
    bool repeatWithoutTexts = false;  // 133
    int repeatClasses = 0;            // 134
    bool repeatsClass(int itemClass) const;

    bool showPrice = false;    // 154: after each entry that changes it
    bool deleteByName = false; // 236: a double click on the name deletes the row
    bool joinXrays = false;    // 385: equal X-rays and films share a claim line
    bool sortByClass = false;  // 157: a stored slip is ordered by item class
    QString labFee[3];         // 161 to 163: added for 1 to 4, 5 to 7 and more "UA" tests
    QString admissionOrder;    // 297: with which a new inpatient visit begins

    static OrderOptions read();
};

// The number at the start of an option that is written "01. 내과".
int optionNumber(int setting);
