#pragma once
#include "visit/save.h"

// A closed visit in the visit list of its year, from which reception, payment desk and statistics work.

// The visit's row as the list is to have it; what the close doesn't decide stays. Inside the save's
// transaction, since a new visit takes the next number of the day.
Class_List closedRow(const Database &list, const ClosingVisit &visit, const Closing &settled);

// A message about the visit of this row, still without a state.
WaitPayMessage messageAbout(const Class_List &row);

// What the other workstations are told once the row is stored, in this order: the departments with orders,
// then the payment desk.
QList<WaitPayMessage> closeMessages(const ClosingVisit &visit, const Closing &settled);

// The departments that are told of their orders. Where one is at work on earlier ones the user decides.
QList<BoardNews> askAboutBoards(const ClosingVisit &visit);
