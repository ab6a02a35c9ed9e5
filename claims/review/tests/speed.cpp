// From Enter on a claim to its painted screen: a patient of ten years, in months of 10,000 visits.
#include "claims/review/frmAskSimsa.h"
#include "fee/month/claimlistview.h"
#include "look/theme.h"
#include "visit/tests/visitclinic.h"

#include <QElapsedTimer>
#include <QTest>

// The patient's rows once more for each of so many others.
static void multiply(const Database &database, const TableRow &row, int others)
{
    QStringList columns, values;
    for (const QString &column : row.columnNames()) {
        columns += '[' + column + ']';
        values += column == "Code" || column == "key" ? QString("replace([%1], '12845', n)").arg(column)
                                                      : columns.last();
    }
    database.run(
        QString("with recursive other(n) as (select 100001 union all select n + 1 from other where n < ?) "
                "insert into {%1} (%2) select %3 from other, {%1} where Code = '12845'")
            .arg(QString(row.table().name), columns.join(','), values.join(',')),
        {100000 + others});
}

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    Theme::apply(application);
    VisitClinic clinic;
    for (QDate day(2016, 3, 7); day < QDate(2026, 3, 1); day = day.addMonths(1))
        VisitClinic::visit("12845", day.toString("yyyyMMdd"), {"I10", "J20.9"},
                           {"정기 혈압약", "AMLO", "AMBR", "DICL"});
    for (const char *month : {"20260101", "20260201"}) {
        const Database chart(monthPath(Settings::current().Path_Chart, month), Database::Shared),
            claims(monthPath(Settings::current().Path_DayAsk, month), Database::Shared);
        multiply(chart, SlipRow(), 9999);
        multiply(chart, Class_ChtDisease(), 9999);
        multiply(claims, Class_Asks(), 9999);
        multiply(claims, AskLine(), 9999);
        multiply(claims, AskDisease(), 9999);
    }
    clinic.start("claims");

    frmAskSimsa screen;
    screen.resize(1366, 640);
    screen.show();
    if (!QTest::qWaitForWindowActive(&screen)) return 1;
    QElapsedTimer watch;
    watch.start();
    QTest::keyClick(&screen, Qt::Key_F3);
    auto *list = screen.findChild<ClaimListView *>();
    printf("list of %d claims: %lld ms\n", int(list->claims().size()), watch.elapsed());

    list->goTo(int(list->claims().size()), ClaimListView::ChtNo);
    QList<qint64> times;
    for (int i = 0; i < 21; ++i) {
        watch.start();
        QTest::keyClick(list, Qt::Key_Return);
        QApplication::processEvents();
        times += watch.elapsed();
    }
    const qint64 first = times.first();
    std::sort(times.begin(), times.end());
    printf("Enter to the painted claim of %s: first %lld ms, median %lld ms\n",
           qUtf8Printable(list->claims().last().chtNo), first, times[times.size() / 2]);
}
