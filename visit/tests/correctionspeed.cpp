#include "platform/paths.h"
#include "visit/saving/correction.h"
#include "visit/saving/visitrow.h"
#include "visit/tests/orderclinic.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <cstdio>
#include <sqlite3.h>

// The automatic correction of 1,000 visits (or as many as the argument says) in a month of 10,000, beside
// plain SQLite committing the same rows.

static const int visitsOfMonth = 10000;
static const QString ymd = "20260210";

namespace
{
struct Place {
    const char *schema, *table;
    QString path, ofPatient; // a condition that goes by an index
};

class PlainSqlite
{
public:
    explicit PlainSqlite(const QList<Place> &places) : places_(places)
    {
        sqlite3_open(qPrintable(Paths::database(places.first().path)), &file_);
        QStringList attached{"main"};
        for (const Place &place : places) {
            if (!attached.contains(place.schema))
                run(QString("attach '%1' as %2").arg(Paths::database(place.path), place.schema));
            attached += place.schema;
        }
    }
    ~PlainSqlite() { sqlite3_close(file_); }

    void run(const QString &sql)
    {
        if (sqlite3_exec(file_, sql.toUtf8(), nullptr, nullptr, nullptr) != SQLITE_OK)
            qFatal("%s: %s", qPrintable(sql), sqlite3_errmsg(file_));
    }

    // The rows of patient "V0", for each of the others.
    void multiply()
    {
        for (const Place &place : places_) {
            QStringList columns;
            const Database database(place.path);
            for (Rows row = database.rows("select name from pragma_table_info(?)", {place.table});
                 row.next();) {
                const QString name = row.text(0).toLower(), column = '"' + name + '"';
                columns +=
                    name == "key" || name == "code" ? "replace(" + column + ", 'V0', 'V' || n)" : column;
            }
            run(QString("with recursive c(n) as (select 1 union all select n + 1 from c where n < %1)"
                        " insert into %2.%3 select %4 from c, %2.%3 where Code = 'V0'")
                    .arg(visitsOfMonth - 1)
                    .arg(place.schema, place.table, columns.join(',')));
        }
    }

    void rewrite(const QString &chtNo)
    {
        run("begin immediate");
        for (const Place &place : places_)
            run(QString("insert or replace into %1.%2 select * from %1.%2 where %3")
                    .arg(place.schema, place.table, place.ofPatient.arg(chtNo)));
        run("commit");
    }

private:
    const QList<Place> places_;
    sqlite3 *file_ = nullptr;
};
} // namespace

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    const int corrections = argc > 1 ? atoi(argv[1]) : 1000;
    OrderClinic clinic;
    clinic.patient("V0");
    Visit visit = Visit::open("V0", ymd, Visit::Screens::Open, VisitPolicy::claims());
    for (const char *code : {"J06.9", "TAMX", "TIBU", "TCLO", "TKET", "-L0102"})
        OrderEntry(visit).enter(visit.orders.nextFree(), OrderColumn::Code, code);
    if (!saveCorrection(visit, {}).stored) return 1;

    const Class_Setup &setup = Settings::current();
    const QString chart = monthPath(setup.Path_Chart, ymd), claims = monthPath(setup.Path_DayAsk, ymd),
                  byCode = "Code = '%1'", byKey = "Key = '" + ymd + "%1";
    PlainSqlite({{"main", "person", setup.Path_Person, byCode}}).multiply();
    PlainSqlite plain({{"main", "slip", chart, byKey + "^01'"},
                       {"main", "dis", chart, "Key = '%1^01'"},
                       {"claims", "ask_head", claims, byCode},
                       {"claims", "ask_nae", claims, byCode},
                       {"claims", "dis", claims, byCode},
                       {"months", "NaeWonMonth", setup.Path_Month, byCode},
                       {"visits", "list", listPathOf(visit), byKey + "'"}});
    plain.multiply();
    // Priced anew, every bill is another.
    OrderClinic::add("TKET", "케토롤락주", ItemClass::IvInjection, ReceiptGroup::Injection, {"1", "1", ""},
                     900);

    QList<LoggedError> errors;
    for (int i = 0; i < corrections; ++i)
        errors += LoggedError{QString("V%1").arg(i * visitsOfMonth / corrections), ymd, {}, {}, {}};
    QElapsedTimer timer;
    timer.start();
    LongRun run;
    correctVisits(errors, {}, run);
    const double ours = double(timer.restart());
    if (!run.skipped.isEmpty()) qFatal("%s", qPrintable(run.skipped.first()));
    for (const LoggedError &error : std::as_const(errors)) plain.rewrite(error.chtNo);
    const double theirs = double(timer.elapsed());
    std::printf("correcting %d of %d visits: %.0f ms, plain SQLite %.0f ms, ratio %.1f\n", corrections,
                visitsOfMonth, ours, theirs, ours / theirs);
}
