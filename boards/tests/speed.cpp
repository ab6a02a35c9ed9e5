#include "boards/boardlist.h"
#include "platform/paths.h"
#include "visit/departments/labrecord.h"
#include "visit/tests/visitclinic.h"

#include <QElapsedTimer>
#include <cstdio>
#include <sqlite3.h>

// What is waited for with 500,000 rows in the laboratory's table.

static double milliseconds(const std::function<void()> &step)
{
    const int rounds = 20;
    step();
    QElapsedTimer timer;
    timer.start();
    for (int i = 0; i < rounds; ++i) step();
    return double(timer.nsecsElapsed()) / rounds / 1e6;
}

static void compare(const char *what, const std::function<void()> &step, const QString &path, const char *sql)
{
    const QByteArray file = Paths::database(path).toUtf8();
    const double ours = milliseconds(step),
                 plain = milliseconds([&] {
                     sqlite3 *database = nullptr;
                     sqlite3_open_v2(file, &database, SQLITE_OPEN_READONLY, nullptr);
                     if (sqlite3_exec(
                             database, sql, [](void *, int, char **, char **) { return 0; }, nullptr,
                             nullptr))
                         qFatal("%s", sql);
                     sqlite3_close(database);
                 });
    std::printf("%-48s %7.2f ms, plain SQLite %.2f ms, ratio %.1f\n", what, ours, plain, ours / plain);
}

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    VisitClinic clinic;
    Settings::current().setSetup(Setting::FirstDayOfUse, "20100101");
    // Every thousandth row is of one patient, who so has 500 over ten years.
    Database(boardPath(Board::Lab), Database::Shared)
        .run("with recursive n(i) as (select 0 union all select i + 1 from n where i < 499999)"
             " insert into {lab_list} (key, chtno, ymd, g, no, nm, kulga, tn1)"
             " select i, iif(i % 10000 < 10, '12845', 20000 + i / 10 % 9000),"
             " strftime('%Y%m%d', '2016-03-01', (i / 137) || ' days'), '02', printf('%02d', i % 10 + 1), "
             "'검사', '12', 1 from n");
    Database(YearListPath(2026), Database::Shared)
        .run("with recursive n(i) as (select 0 union all select i + 1 from n where i < 20999)"
             " insert into {list} (Key, Code, Ymd, Nm, Tme, tt1) select i, 20000 + i,"
             " strftime('%Y%m%d', '2026-01-02', (i / 300) || ' days'), '홍길동', '09:00:00', 1 + i % 2 from "
             "n");

    compare(
        "a patient's 500 results of ten years", [] { LabRecord::ofPatient(Board::Lab, "12845"); },
        boardPath(Board::Lab),
        "select * from lab_list where chtno = '12845' order by +ymd desc, g, h desc, no, key");
    BoardList list(Board::Lab);
    list.day = "20260310";
    compare(
        "a board's day of 300 visits", [&] { list.read(); }, YearListPath(2026),
        "select * from list where Ymd = '20260310' and tt1 in ('1', '2')");

    Visit visit = Visit::open("12845", "20260316");
    VisitClinic::write(visit, {"AAP5", "AMBR", "-L02", "-X0101", "-P0103"});
    PlainClose close;
    std::printf("%-48s %7.2f ms\n", "saving a visit with orders for all three boards",
                milliseconds([&] { saveVisit(visit, close); }));
}
