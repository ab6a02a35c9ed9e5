#pragma once
#include "payment/receipts/receipt.h"

// The receipt for a receipt printer, ready for printRaw.
QByteArray textReceipt(const Receipt &receipt);
