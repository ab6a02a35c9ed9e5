#pragma once
#include "payment/receipts/receipt.h"
#include "visit/saving/save.h"

// The receipt of a priced visit, still without a number.
Receipt receiptOf(const ClosingVisit &visit, int received);
