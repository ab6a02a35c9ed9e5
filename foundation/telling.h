#pragma once
#include "platform/failure.h"
#include "platform/prompts.h"

inline void warn(const QString &text) { tell(text, {}, Sign::Warning); }

// Runs an operation and tells the user what failed. True when nothing did.
template <class Operation> bool telling(const Operation &operation)
{
    try {
        operation();
        return true;
    } catch (const Failure &failure) {
        warn(failure.text);
        return false;
    }
}
