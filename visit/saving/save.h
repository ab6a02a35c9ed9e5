#pragma once
#include "foundation/messages/waitmessage.h"
#include "foundation/records/list.h"
#include "visit/gather.h"
#include "visit/saving/prescription.h"

#include <optional>

struct SaveRequest {
    enum Mode {
        Normal,
        Again, // of a visit that is closed already: it closes the same way without a dialog
        Quick, // closed and printed at once
    };
    Mode mode = Normal;
    bool hold = false; // the patient waits and comes in again
    // Many visits are priced again: no rule changes their class or special case, nothing is told or printed,
    // and only a missing dialysis code is asked. The visit list, in which the desk has the payments, is left
    // alone. No prescription is issued, and one that is rewritten stays its doctor's.
    bool batch = false;
    bool rewritesPrescription = false; // when saved again; otherwise the one that was issued stays
    // Saved again for its claim: it stays insured, the visit list gets only the bill, and of a prescription
    // only the lines are ever rewritten.
    bool correction = false;
    bool onlyReprices() const { return batch || correction; }
};

// A visit as it was priced, before anything of it is stored.
struct ClosingVisit {
    const Visit &visit;
    const SaveRequest &request;
    const PricedStatement &price;
    const Class_Asks &claim; // as it will be stored
    const Class_List &row;   // in the visit list; empty before the patient was registered
    std::optional<Prescription> prescription =
        {};                            // when this save issues one: the stored one, brought up to date
    QList<OrderLine> boardOrders = {}; // what departments are to do by this save
};

// What a department is told when the visit closes: that it has orders, or that its results were seen.
struct BoardNews {
    Board board = Board::None;
    bool confirmed = false;
    bool operator==(const BoardNews &) const = default;
};

// What the user said of a payment earlier that day. It holds as long as the desk's ticks are as they were.
struct SameDayAnswer {
    int ticked = 0; // won, when he was asked
    int counts = 0; // won that aren't taken again
};

// What the user decided when the visit closed. The save works out the rest from the row as it then stands.
struct Closing {
    int toCollect = 0;                                              // for the whole visit
    std::optional<int> received = {}, leftUnpaid = {}, paidIn = {}; // for the whole day; only what he typed
    std::optional<SameDayAnswer> sameDay = {}; // without one, what the desk has ticked counts
    QString time = {}; // HH:MM:SS at which a held patient comes in again; now when empty
    QList<BoardNews> boards = {};
    std::optional<Prescription> prescription = {}; // nothing: the stored one stays as it is
};

// The program around a save: what only its windows, its network and its printers can do. A save calls
// these in the order in which they stand here.
class VisitClose
{
public:
    virtual ~VisitClose() = default;
    // Lets the user enter the admission that an inpatient's visit lacks. False when he gives up.
    virtual bool enterAdmission(const Visit &visit) = 0;
    // Saving again leaves the prescription alone, but the orders give another one. True: close the visit in
    // the ordinary way instead.
    virtual bool closesAnew() { return false; }
    // The end-of-visit dialog. Nothing when the user goes back to the slip: then nothing is stored.
    virtual std::optional<Closing> close(const ClosingVisit &visit) = 0;
    // Once everything is stored: tells the other workstations, then prints. The visit's row is the stored
    // one by now, and the claim carries the number of the prescription.
    virtual void announce(const ClosingVisit &visit, const QList<WaitPayMessage> &messages) = 0;
    virtual void print(const ClosingVisit &, const Closing &, const ExpandedOrders &) {}
};

struct SaveResult {
    bool stored = false;
    QString trouble = {};        // why not; empty when the user went back. He was told, unless it was a batch
    bool patientChanged = false; // by another workstation, so the screen shows him as he was
    bool keepsPrescription = false; // not stored: the special case has to be chosen that does so
    bool hasTold = false;           // something of his prescription, behind the bill
};

// Stores the visit: slip, diagnoses, claim, month flag, visit row, prescription and the departments' orders,
// all of them or none. The visit is then as it was stored, else as it was before. Called by every save
// command, by the copy to following days and by batches.
SaveResult saveVisit(Visit &visit, VisitClose &close, const SaveRequest &request = {});

// After the normal save of an inpatient, when the clinic wants it: asks for how many days (1 to 31) his
// orders go on, and stores a visit for each. Asks where a day has a chart already. Answers the last day
// written, empty when none was.
QString copyToFollowingDays(const Visit &visit, VisitClose &close);

// Deletes the visit after asking, with its claim, its row in the visit list and a prescription that no
// pharmacy has got yet; the diagnoses too when the month has no other visit and the user wants it. All of
// it or nothing. Answers what the other workstations are to be told when it is gone.
std::optional<WaitPayMessage> deleteVisit(const Visit &visit);
