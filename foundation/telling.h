#pragma once
#include "platform/failure.h"
#include "platform/prompts.h"

inline void warn(const QString &text) { tell(text, {}, Sign::Warning); }

// Runs an operation and tells the user what failed. True when nothing did.
template <class Operation> bool telling(const Operation &operation, const QString &title = {})
{
    try {
        operation();
        return true;
    } catch (const Failure &failure) {
        tell(failure.text, title, Sign::Warning);
        return false;
    }
}
