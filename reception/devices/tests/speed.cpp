#include "foundation/tests/sampleclinic.h"
#include "reception/devices/deskprescription.h"
#include "reception/devices/tests/issued.h"
#include "reception/registration/appointments.h"
#include "visit/prints/prescriptionform.h"

#include <QElapsedTimer>
#include <QGuiApplication>
#include <cstdio>

static double fastest(const std::function<void()> &work)
{
    qint64 best = LLONG_MAX;
    for (int i = 0; i < 9; ++i) {
        QElapsedTimer timer;
        timer.start();
        work();
        best = qMin(best, timer.nsecsElapsed());
    }
    return double(best) / 1e6;
}

static void readAll(const Database &database, const QString &sql)
{
    for (Rows row = database.rows(sql); row.next();)
        for (int column = 0; column < row.columns(); ++column) row.text(column);
}

static void compare(const char *what, const std::function<void()> &ours, const std::function<void()> &plain)
{
    const double taken = fastest(ours), least = fastest(plain);
    std::printf("%-44s %7.2f ms, plain SQLite %7.2f ms: %.1f times\n", what, taken, least, taken / least);
}

int main(int argc, char **argv)
{
    QGuiApplication application(argc, argv);
    SampleClinic clinic;
    const QString appointments = Settings::current().Path_Reserve;
    Database(appointments, Database::Shared)
        .run("with recursive n(i) as (select 0 union all select i + 1 from n where i < 99999) "
             "insert into {reserve} (Key, Code, Ymd, Nm, Tme, gb1, gb2, gb3) select 'k' || i, i, "
             "strftime('%Y%m%d', '2020-01-01', (i / 55) || ' days'), '홍길동', 100000 + i % 55 * 100, 0, 0, "
             "0 from n");
    compare(
        "a month among 100,000 appointments", [] { Appointment().alike("20240301", "20240331"); },
        [&] {
            readAll(Database(appointments),
                    "select * from {reserve} where Ymd between '20240301' and '20240331' order by Ymd, Tme");
        });

    for (int i = 1; i <= 300; ++i)
        issue("20240105", QString::number(i), QList<PrescriptionItem>(5, outsideDrug()));
    compare(
        "300 prescriptions, the first as a page",
        [] {
            const auto first =
                DeskPrescription::read(1, DeskPrescription::ofDay(1, "20240105", false).first());
            prescriptionPages(first.paper(), PrescriptionForm::Blank);
        },
        [] {
            const Database month(monthPath(Setup(Setting::PsDb), "20240105"));
            readAll(month,
                    "select * from {pshead} where Ymd = '20240105' and tn1 = 0 order by tn1, tt1 desc, Seq");
            readAll(month, "select * from {psslip} where Ymd = '20240105' and Seq = '00001' order by rowno");
        });
}
