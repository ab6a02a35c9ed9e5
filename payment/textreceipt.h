#pragma once
#include "payment/receipt.h"

// The receipt for a receipt printer, ready for printRaw.
QByteArray textReceipt(const Receipt &receipt);
