#pragma once
#include "foundation/list.h"
#include "visit/gather.h"

#include <functional>
#include <optional>

struct SaveRequest {
    enum Mode {
        Normal,
        Again, // of a visit that is closed already: it closes the same way without a dialog
        Quick, // closed and printed at once
    };
    Mode mode = Normal;
    bool hold = false; // the patient waits and comes in again
    // Many visits one after the other: asks and tells nothing, and leaves the visit list alone, in which
    // the desk has the payments.
    bool batch = false;
};

// A visit as it was priced, before anything of it is stored.
struct ClosingVisit {
    const Visit &visit;
    const SaveRequest &request;
    const PricedStatement &price;
    const Class_Asks &claim;        // as it will be stored
    const QList<OrderLine> &orders; // routines, repeats and department items spelt out, for a prescription
};

// What was settled when the visit closed.
struct Closing {
    int toCollect = 0;
    int received = 0;
    std::optional<int> leftUnpaid, paidIn; // only what the user changed
    QString time;                          // HH:MM:SS at which a held patient comes in again; now when empty
    // Stores the prescription in the month's prescription database, together with the visit, and answers
    // its number. Empty when it stays as it is.
    std::function<int(const Database &prescriptions)> storePrescription;
};

// The program around a save: what only its windows, its network and its printers can do. A save calls
// these in the order in which they stand here.
class VisitClose
{
public:
    virtual ~VisitClose() = default;
    // Lets the user enter the admission that an inpatient's visit lacks. False when he gives up.
    virtual bool enterAdmission(const Visit &visit) = 0;
    // The end-of-visit dialog. Nothing when the user goes back to the slip: then nothing is stored.
    virtual std::optional<Closing> close(const ClosingVisit &visit) = 0;
    // Once everything is stored: tells the other workstations, then prints. The row is that of
    // the visit list.
    virtual void announce(const ClosingVisit &visit, const Class_List &row) = 0;
    virtual void print(const ClosingVisit &visit, const Class_List &row) = 0;
};

struct SaveResult {
    bool stored = false;
    QString trouble; // why not; empty when the user went back. He was told, unless it was a batch
};

// Stores the visit: slip, diagnoses, claim, month flag, visit row and prescription, all of them or none.
// Called by every save command, by the copy to following days and by batches.
SaveResult saveVisit(Visit &visit, VisitClose &close, const SaveRequest &request = {});

// After the normal save of an inpatient, when the clinic wants it: asks for how many days (1 to 31) his
// orders go on, and stores a visit for each. Asks where a day has a chart already. Answers the last day
// written, empty when none was.
QString copyToFollowingDays(const Visit &visit, VisitClose &close);

// Deletes the visit after asking, with its claim, its row in the visit list and a prescription that no
// pharmacy has got yet; the diagnoses too when the month has no other visit and the user wants it. All of
// it or nothing. True when it is gone: the caller then tells the waiting lists.
bool deleteVisit(const Visit &visit);
