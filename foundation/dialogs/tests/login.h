#pragma once
#include "foundation/dialogs/frmPassword.h"
#include "foundation/dialogs/signon.h"
#include "look/tests/innext.h"
#include "look/tests/typing.h"

// With the sample clinic's password, where the program asks for one.
inline void logIn(SignOn &signOn, Selection::Program program)
{
    const auto start = [&] {
        if (!signOn.as(program)) qFatal("nobody could log in");
    };
    if (program == Selection::Claims) return start();
    inNext<frmPassword>(start, [](frmPassword &) { typeFields("1234"); });
}
