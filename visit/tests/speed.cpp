#include "visit/pastvisits.h"
#include "visit/tests/orderclinic.h"
#include "visit/tests/plainclose.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <cstdio>

// What the doctor waits for at a visit of 30 orders.
class TimedClose : public PlainClose
{
public:
    QElapsedTimer timer;
    qint64 untilDialog = 0;
    std::optional<Closing> close(const ClosingVisit &visit) override
    {
        untilDialog += timer.nsecsElapsed();
        Closing closing;
        closing.prescription = visit.prescription;
        return closing;
    }
};

static void say(const char *what, qint64 nanoseconds, int rounds)
{
    std::printf("%-44s %7.2f ms\n", what, double(nanoseconds) / rounds / 1e6);
}

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    OrderClinic clinic;
    clinic.patient("1234");
    const int rounds = 50;
    const QStringList codes{"TAMX", "TIBU", "TCLO", "TKET", "TDRS", "-L0102", "-X0101", "TDHT"};

    Visit visit = Visit::open("1234", "20260316");
    QElapsedTimer timer;
    timer.start();
    for (int i = 0; i < 30; ++i)
        OrderEntry(visit).enter(visit.orders.nextFree(), OrderColumn::Code, codes[i % codes.size()],
                                {"1A1", "", ""});
    say("typing an order", timer.nsecsElapsed(), 30);

    timer.restart();
    for (int i = 0; i < rounds; ++i) previewPrice(visit);
    say("price preview", timer.nsecsElapsed(), rounds);

    TimedClose close;
    timer.restart();
    for (int i = 0; i < rounds; ++i) {
        close.timer.restart();
        if (!saveVisit(visit, close).stored) return 1;
    }
    const qint64 whole = timer.nsecsElapsed();
    say("save until the end-of-visit dialog", close.untilDialog, rounds);
    say("storing after it", whole - close.untilDialog, rounds);

    timer.restart();
    for (int i = 0; i < rounds; ++i) Visit::open("1234", "20260316");
    say("opening the visit", timer.nsecsElapsed(), rounds);

    for (QDate day(2017, 1, 9); day.year() < 2027; day = day.addMonths(1))
        clinic.slip("1234", day.toString("yyyyMMdd"), QList<SlipLine>(12, {"TAMX", "약", 3, 5, "31200"}));
    for (const int period : {PastFilter::OneYear, PastFilter::Everything}) {
        PastFilter filter;
        filter.period = period;
        timer.restart();
        for (int i = 0; i < rounds; ++i) pastVisits("1234", "20261216", filter);
        say(period == PastFilter::OneYear ? "past visits of 12 months" : "past visits of 120 months",
            timer.nsecsElapsed(), rounds);
    }
}
