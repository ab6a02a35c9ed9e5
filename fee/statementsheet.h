#pragma once
#include "fee/price.h"
#include "platform/sheet.h"

// A priced statement as tables to show and print: its sums as the claim form has them, and its lines.
class StatementSheet
{
public:
    StatementSheet();
    void show(const PricedStatement &priced, int insuranceClass);

    Sheet sums;
    Sheet lines;

private:
    void showSums(const PricedStatement &priced);
    void showAccidentSums(const PricedStatement &priced);
    void showLines(const PricedStatement &priced);
};
