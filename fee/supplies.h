#pragma once
#include "fee/price.h"

// What the price of an inpatient needs from the stored claims: for FeeContext::suppliedDays.
//
//     const PricedStatement priced = price(asks, {Settings::current(), stay, 1,
//     storedSupplies(Settings::current())});
std::function<QList<SupplyDay>(const Class_Asks &, const QString &, const QString &)>
storedSupplies(const Class_Setup &settings);
