#include "foundation/messages/tests/stationlog.h"
#include "programs/tests/twowindows.h"
#include "visit/tests/visitclinic.h"

#include <QElapsedTimer>
#include <cstdio>

// Opening a patient in the chart, with the usual panes and with every pane shown.
int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    VisitClinic clinic;
    StationLog station;
    VisitClinic::visit("12845", "20260316", {"J06.9"}, {"AAP5", "AMBR", "-L02", "-X0101", "-P0103"});
    SmallScreen<MdiChart> chart;
    for (const char *what : {"opening a patient", "the same with every pane shown"}) {
        const int rounds = 20;
        QElapsedTimer timer;
        timer.start();
        for (int i = 0; i < rounds; ++i) {
            chart.onScreen().open("12845", QDate(2026, 3, 16));
            QApplication::processEvents();
        }
        std::printf("%-44s %7.2f ms\n", what, double(timer.nsecsElapsed()) / rounds / 1e6);
        for (const Pane *pane : chart.findChild<PaneArea *>()->panes()) chart.showPane(pane->name());
    }
}
