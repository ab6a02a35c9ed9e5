// Stands in for a program that has no main window yet: lets its user in and says where he is.
#include "foundation/dialogs/signon.h"
#include "foundation/settings.h"
#include "look/pane.h"

#include <QApplication>
#include <QLabel>

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    SignOn signOn;
    if (!signOn.as(Selection::PROGRAM)) return 1;

    QStringList departments;
    for (int k = 1; k <= Settings::count(); ++k) departments += Settings::at(k).Setup(12);
    auto *label = new QLabel(departments.join('\n'));
    label->setMargin(40);
    Pane window(Setup(6));
    window.setContent(label);
    window.show();
    return application.exec();
}
