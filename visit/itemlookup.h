#pragma once
#include "visit/options.h"
#include "visit/visit.h"

#include <optional>

// Dose, days and usage that an order brings along. They go before those of the master; empty
// ones don't count.
struct GivenValues {
    QString usage, dose, days;
};

// Looks codes up in the fee and drug master as it holds for one visit: its day, and the patient's age or
// weight. Lives as long as one operation, which opens the master at the first code. Throws DbError.
class ItemLookup
{
public:
    // What a row in shorthand stands for is billed alike, whoever saves the visit. Only what is typed follows
    // its policy.
    enum Purpose { Billing, Typing };
    explicit ItemLookup(const Visit &visit, Purpose purpose = Billing);

    // The item of a code, whatever mark follows it; null when the master has none.
    const Class_Medi *find(const QString &code);
    // The order that a code makes in a row. The row above may hand down its values, and what the row held
    // before may stay, as the options say.
    std::optional<OrderLine> order(const QString &code, const GivenValues &given = {},
                                   const OrderLine &above = {}, const OrderLine &before = {});
    // The order of a routine's line. One that the master no longer has becomes a text.
    OrderLine order(const SlipLine &routineLine, const OrderLine &above);
    // Fills in what the master says about an order; its own values stay. Of a department's item it is only
    // the price.
    void complete(OrderLine &line);

    const OrderOptions options;

private:
    const bool isPlain_;       // the master's dose and days, and no usage
    const float daysOfTheDay_; // 0 when there are none to go by
    const Reading reading_;
    Class_Medi medi_;
};
