#pragma once
#include "payment/receipts/receipt.h"
#include "visit/saving/save.h"

// The receipt of a priced visit with the money of this row, still without a number.
Receipt receiptOf(const ClosingVisit &visit, const Class_List &paid);
