#pragma once
#include "foundation/list.h"
#include "visit/visit.h"

#include <functional>
#include <optional>

struct FeeTotals;

enum class SaveMode {
    Normal,
    Again, // of a visit that is closed already: nothing is asked
    Quick, // closed and printed at once
};

// A visit as it was gathered and priced, before anything of it is stored.
struct PricedVisit {
    const Visit &visit;
    SaveMode mode;
    bool hold; // the patient waits and comes in again
    const FeeTotals &totals;
    const Class_Asks &claim; // head, priced lines and diagnoses as they will be stored
    // The orders with routines, repeats and department items spelt out, as the claim and a prescription have
    // them.
    const QList<OrderLine> &orders;
};

// What was settled when a visit closed.
struct Closing {
    int toCollect = 0;
    int received = 0;
    std::optional<int> leftUnpaid, paidIn; // only what the user changed
    QString time;                          // HH:MM:SS at which a held patient comes in again; now when empty
    // Stores the prescription together with the visit, in the month's prescription database, and answers its
    // number. Empty when none is issued.
    std::function<int(const Database &prescriptions)> storePrescription;
};

// The program around a save: what only its windows, its network and its printers can do. The save calls these
// in the order in which they stand here.
class VisitClose
{
public:
    virtual ~VisitClose() = default;
    // Lets the user enter the admission that an inpatient's visit lacks. False when he gives up.
    virtual bool enterAdmission(const Visit &visit) = 0;
    // The end-of-visit dialog. Nothing when the user goes back to the slip: then nothing is stored.
    virtual std::optional<Closing> close(const PricedVisit &visit) = 0;
    // Once everything is stored: tells the other workstations, then prints. The row is that of the visit
    // list.
    virtual void announce(const PricedVisit &visit, const Class_List &row) = 0;
    virtual void print(const PricedVisit &visit, const Class_List &row) = 0;
};

struct SaveRequest {
    SaveMode mode = SaveMode::Normal;
    bool hold = false;
    bool batch = false; // many visits one after the other: asks and tells nothing
};

// Stores the visit: slip, diagnoses, claim, month flag, visit row and prescription, all of them or none.
// Called by every save command, by the copy to following days and by batches. Tells the user what went wrong;
// the answer is empty when the visit was stored and says why not otherwise.
QString saveVisit(Visit &visit, VisitClose &close, const SaveRequest &request = {});

// The total of the visit in won as it would be priced now. Asks nothing and stores nothing.
int previewPrice(const Visit &visit);

// Repeats an inpatient's orders on the following days, each saved as a visit of its own. Asks where a day has
// a chart already. Answers the last day written, empty when none was.
QString copyToFollowingDays(const Visit &visit, int days, VisitClose &close);

// Deletes the visit after asking, with its claim, its row in the visit list and a prescription that the
// pharmacy hasn't got yet; the diagnoses too when the user wants it and the month has no other visit. True
// when it is gone: the caller then tells the waiting lists.
bool deleteVisit(const Visit &visit);
