#include "chart/shell/MdiChart.h"
#include "foundation/dialogs/signon.h"

#include <QApplication>

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    SignOn signOn;
    if (!signOn.as(Selection::Chart)) return 1;
    MdiChart window;
    window.show();
    window.start();
    return signOn.run();
}
