#pragma once
#include "visit/saving/save.h"

// A closed visit in the visit list of its year, from which reception, payment desk and statistics work.

QString listPathOf(const Visit &visit);
Class_List storedRow(const Database &list, const Visit &visit); // empty when there is none

// What the close proposes to collect. Where the clinic keeps no unpaid amounts the doctor may have typed
// another one: it is proposed again while the visit costs the same.
int proposedBill(const ClosingVisit &visit);

// Whether bill and payment stay as the row has them. So it is when a visit is only saved again, with the same
// bill or after a refund: that is booked on its own day, and a lower bill would count it twice.
bool keepsPayment(const Class_List &row, const ClosingVisit &visit, const Closing &settled);

// The row with another bill and the money of a close: no bill changes otherwise. A debt made or paid off at
// an earlier close stays unless another was typed, and so does an amount received that was typed, while as
// much is payable. What the desk has taken isn't asked for again, and the tick goes when there is something
// to take. What was refunded isn't paid back again.
Class_List withPayment(Class_List row, const Closing &settled);
// The same when the bill changes after the close. What is still to be taken moves with it, but nobody is
// called back: what the desk has ticked stays, and a day that no desk ticked counts as paid.
Class_List withNewBill(const Class_List &row, int bill);

// The visit's row as the list is to have it; what the close doesn't decide stays. Inside the save's
// transaction, since a new visit takes the next number of the day.
Class_List closedRow(const Database &list, const ClosingVisit &visit, const Closing &settled);

// The same after a correction: the row gets the new bill, to the won. When and where the patient was seen,
// what he paid and the desk's tick stay.
Class_List correctedRow(const Database &list, const ClosingVisit &visit, const Closing &settled);

// " and ...": the appointments that a visit to the department at work fulfils. Who is expected on another
// one's list still waits there.
QString appointmentsAtWork();

// How a department stands in the visit's row and in messages.
struct BoardDesk {
    Board board;
    Class_List::Tt state;
    Setting setting; // it works with the chart
    const char *work;
    int ordered, done, confirmed; // WaitState
};
const BoardDesk &deskOf(Board board);

// A message about the visit of this row, still without a state.
WaitPayMessage messageAbout(const Class_List &row);

// What the other workstations are told once the row is stored, in this order: the departments with orders,
// then the payment desk.
QList<WaitPayMessage> closeMessages(const ClosingVisit &visit, const Closing &settled);

// The departments that are told of their orders. Where one has had them all before the user decides.
QList<BoardNews> askAboutBoards(const ClosingVisit &visit);
