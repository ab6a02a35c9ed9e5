#include "chart/shell/MdiChart.h"
#include "foundation/dialogs/signon.h"

int main(int argc, char **argv)
{
    Application application(argc, argv);
    SignOn signOn;
    if (!signOn.as(Selection::Chart)) return 1;
    MdiChart window;
    window.show();
    window.start();
    return signOn.run();
}
