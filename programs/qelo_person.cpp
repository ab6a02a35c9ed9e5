#include "foundation/dialogs/signon.h"
#include "reception/shell/MdiPerson.h"

#include <QScreen>

int main(int argc, char **argv)
{
    Application application(argc, argv);
    SignOn signOn;
    if (!signOn.as(Selection::Reception)) return 1;
    MdiPerson window;
    window.resize(window.screen()->availableSize()); // also where nothing manages windows
    window.showMaximized();
    return signOn.run();
}
