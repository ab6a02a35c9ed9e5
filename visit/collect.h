#pragma once
#include "fee/price.h"

// What the patient is to pay for a priced visit, rounded as the clinic rounds (setting 144).
int amountToCollect(const FeeTotals &totals, const Class_Asks &claim);
