#include "claims/shell/MDIAsk.h"
#include "foundation/dialogs/signon.h"

#include <QScreen>

int main(int argc, char **argv)
{
    Application application(argc, argv);
    SignOn signOn;
    if (!signOn.as(Selection::Claims)) return 1;
    MDIAsk window;
    window.resize(window.screen()->availableSize()); // also where nothing manages windows
    window.showMaximized();
    return signOn.run();
}
