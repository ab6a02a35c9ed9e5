#pragma once
#include "foundation/dialogs/frmMessenger.h"
#include "foundation/selection.h"
#include "look/dialogprompts.h"

#include <QApplication>
#include <QLockFile>
#include <optional>

// A net under the operation that doesn't tell itself what failed: the user is told here, and the program goes
// on. It may leave half of a window's work undone, so it is no substitute for telling().
class Application : public QApplication
{
public:
    using QApplication::QApplication;
    bool notify(QObject *receiver, QEvent *event) override;
};

// What every program does before its main window, and what it then keeps to its end: the look, its place on
// the network, the messenger. Reception and chart ask for a user and the program's password.
//
//     Application application(argc, argv);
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
