#pragma once
#include "payment/receipts/paperform.h"
#include "payment/receipts/receipt.h"

// The receipt as its official form has it, for the screen: items in the rows of ReceiptRow.
PaperForm receiptForm(Receipt &receipt);
inline constexpr int receiptLabelColumn = 3;

Printout receiptPage(Receipt receipt, Copies copies);
