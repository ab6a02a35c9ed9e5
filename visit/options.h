#pragma once
#include <QString>

// The clinic's options that steer how orders are typed, priced and repeated, by name. Read anew for each
// operation, since the department at work may change.
struct OrderOptions {
    // Dose, days and usage of a new order
    enum Defaults { ByAge, ByWeight, FromRowAbove, Unmeasured } defaults = Unmeasured;
    bool keepTypedDose = false; // a code entered again keeps its dose, for one day
    bool daysOfTheDay = false;  // oral drugs get the days chosen when the program started
    static inline float daysToday = 1;

    // Where the cursor goes
    bool beginsWithCode = false;    // when a patient is opened; else with a text
    bool codeAfterDays = false;     // not to the usage
    bool codeAfterFill = false;     // after a change of all drugs above
    bool replaceEverywhere = false; // typing replaces a cell's text, also a name

    // Routines and repeats
    bool routineMasterValues = false; // dose, days and usage of the master
    bool routineMasterNames = false;
    bool routineOnce = false; // codes that are there already are skipped
    bool repeatWithoutTexts = false;
    bool lineKeepsName = false; // a single order that is taken from the past
    bool lineIsClaimed = false; // such a one, even if it wasn't then
    int repeatClasses = 0;
    bool repeatsClass(int itemClass) const;

    bool showPrice = false;    // after each entry that changes it
    bool deleteByName = false; // a double click on the name deletes the row
    bool joinXrays = false;    // equal X-rays and films share a claim line
    bool sortByClass = false;  // a stored slip is ordered by item class
    QString labFee[3];         // added for 1 to 4, 5 to 7 and more "UA" tests
    QString admissionOrder;    // with which a new inpatient visit begins

    static OrderOptions read();
};
