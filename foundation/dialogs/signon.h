#pragma once
#include "foundation/dialogs/frmMessenger.h"
#include "foundation/selection.h"
#include "look/dialogprompts.h"

#include <QLockFile>
#include <optional>

// What every program does before its main window, and what it then keeps to its end: the look, its place on
// the network, the messenger. Reception and chart ask for a user and the program's password.
//
//     QApplication application(argc, argv);
//     SignOn signOn;
//     if (!signOn.as(Selection::Chart)) return 1;
//     MdiChart window;              // calls Station::current().receive(...) when it can take messages
//     window.show();
//     return signOn.run();
class SignOn
{
public:
    SignOn();
    // False when the program must end; the user knows why.
    bool as(Selection::Program program);
    int run(); // until the last window is closed

private:
    DialogPrompts prompts_;
    std::unique_ptr<QLockFile> onlyCopy_;
    std::optional<Station> station_;
    std::optional<frmMessenger> messenger_;
};
