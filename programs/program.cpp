// Stands in for a program that has no windows yet: says whose settings it works with.
#include "foundation/settings.h"
#include "look/dialogprompts.h"
#include "look/pane.h"
#include "look/theme.h"
#include "platform/workstation.h"

#include <QApplication>
#include <QLabel>

int main(int argc, char **argv)
{
    QApplication app(argc, argv);
    Theme::apply(app);
    DialogPrompts prompts;
    Workstation::load();
    if (!Settings::load()) return 1;

    Pane window(PROGRAM);
    window.setWindowTitle(PROGRAM);
    QStringList departments;
    for (int k = 1; k <= Settings::count(); ++k) departments += Settings::at(k).Setup(12);
    auto *label = new QLabel(Setup(6) + "\n\n" + departments.join('\n'));
    label->setMargin(40);
    window.setContent(label);
    window.show();
    return app.exec();
}
