#include "inpatient/frmMidCalc.h"
#include "inpatient/tests/wardclinic.h"
#include "look/theme.h"
#include "platform/paths.h"

#include <QApplication>
#include <QElapsedTimer>
#include <cstdio>
#include <sqlite3.h>

// What the ward waits for: its window with 100 beds and 5,000 past admissions, and the bill of half a year.

static void readEveryCell(const QString &path, const char *sql)
{
    sqlite3 *file = nullptr;
    sqlite3_open(qPrintable(Paths::database(path)), &file);
    sqlite3_exec(
        file, sql, [](void *, int, char **, char **) { return 0; }, nullptr, nullptr);
    sqlite3_close(file);
}

static void compare(const char *what, const std::function<void()> &ours, const std::function<void()> &plain)
{
    const auto best = [](const std::function<void()> &step) {
        double least = 1e9;
        for (int round = 0; round < 7; ++round) {
            QElapsedTimer timer;
            timer.start();
            step();
            least = std::min(least, double(timer.nsecsElapsed()) / 1e6);
        }
        return least;
    };
    const double own = best(ours), base = best(plain);
    std::printf("%-28s %8.2f ms, plain SQLite %7.2f ms (x %.1f)\n", what, own, base, own / base);
}

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    Theme::apply(application);
    const WardClinic clinic;
    {
        const Database ward = clinic.ward();
        Transaction step(ward);
        for (int i = 0; i < 5100; ++i) {
            Admission stay = clinic.stay(Admission::Insured, QString::number(i));
            stay.Rec_Room = QString::number(100 + i % 100);
            stay.Rec_Discharged = i >= 100;
            stay.add(ward);
            if (i < 100) Bed(stay.Rec_Room, stay.Rec_Bed).add(ward);
        }
        step.commit();
    }
    const auto plainBoard = [] {
        readEveryCell(Settings::current().Path_IpInf, "select * from ipinf where tn1 = 0");
    };
    compare(
        "the board", [] { WardBoard().load(); }, plainBoard);
    compare(
        "the window, until painted", [&] { frmMidCalc(nullptr, {.patient = clinic.patient}).grab(); },
        plainBoard);

    const QDate from(2025, 1, 1), to = from.addDays(179);
    for (QDate day = from; day <= to; day = day.addDays(1)) {
        BilledDay billed{day.toString("yyyyMMdd"), InsuranceClass::InsuredIn};
        for (int i = 0; i < 30; ++i) billed.lines.push_back(clinic.line("04/01", float(500 + i + day.day())));
        clinic.store(billed);
    }
    compare(
        "the bill of 180 x 30 lines",
        [&] { BillPapers::ofStay(clinic.patient, clinic.stay(Admission::Insured), from, to, {}); },
        [] {
            for (const QString &month : monthPaths(Settings::current().Path_DayAsk, "20250101", "20250629"))
                readEveryCell(month, "select line.*, Nae_Bun from ask_head head join ask_nae line"
                                     " using (Code, Ymd) where Code = '77' order by Ymd, no");
        });
}
