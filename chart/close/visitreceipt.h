#pragma once
#include "payment/receipt.h"
#include "visit/save.h"

// The receipt of a priced visit, still without a number.
Receipt receiptOf(const ClosingVisit &visit, int received);
