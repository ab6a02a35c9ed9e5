#include "foundation/dialogs/signon.h"
#include "reception/shell/MdiPerson.h"

#include <QApplication>

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    SignOn signOn;
    if (!signOn.as(Selection::Reception)) return 1;
    MdiPerson window;
    window.showMaximized();
    return application.exec();
}
