#include "claims/files/claimfileview.h"
#include "claims/files/tests/masterclinic.h"

#include <QElapsedTimer>
#include <cstdio>
#include <sqlite3.h>

// The EDI run over a month of 3,000 claims from 8,000 visits, and over one four times as large, beside plain
// SQLite reading the same rows and a plain write of the same bytes.

// Patients 1 to n get the rows of patient 0.
static void multiply(const QString &path, const QString &table, int patients,
                     const QMap<QString, QString> &changed, const QString &which = "1")
{
    const Database database(path, Database::Shared);
    QStringList columns;
    for (Rows row = database.rows("select lower(name) from pragma_table_info(?)", {table}); row.next();)
        columns += changed.value(row.text(0), '"' + row.text(0) + '"');
    database.run(
        QString("with recursive patients(n) as (select 1 union all select n + 1 from patients where n < %1)"
                " insert into {%2} select %3 from patients, {%2} where %4")
            .arg(QString::number(patients), table, columns.join(", "), which));
}

static void fill(MasterClinic &clinic, int claims)
{
    MasterHead head = clinic.claim("0");
    head.Rec_NaeWon = "03,10,17";
    head.Rec_I(2) = head.Rec_I(3) = head.Rec_I(17) = head.Rec_II(23) = head.Rec_II(29) = 1000;
    QStringList lines;
    for (const char *item : {"01|01", "01|02", "04|01", "04|01", "06|01", "06|01", "09|01", "09|01"})
        lines += QString("%1|1|2|AA%2000|C%2|행위|1000|1|1|1000").arg(item).arg(100 + lines.size());
    clinic.store(head, lines, {"J06.9", "S93.4+|(우측)"});
    for (const char *ymd : {"20030503", "20030510", "20030517"})
        clinic.prescribe("0", ymd, "0", 1, {"A|A1|약|1|3", "B|B1|약|1|3", "C|C1|약|0.5|5"});

    const QMap<QString, QString> key{{"key", "n || substr(key, 2)"}, {"code", "n"}};
    const QString master = workingMasterPath(clinic.setup, clinic.month, 0);
    multiply(master, "ask_head", claims - 1, key);
    multiply(master, "ask_nae", claims - 1, key);
    multiply(monthPath(clinic.setup.Path_Chart, clinic.month), "dis", claims - 1, key);
    multiply(monthPath(clinic.setup.Setup(Setting::PsDb), clinic.month), "psslip", claims - 1,
             {{"chtno", "n"}, {"seq", "n"}}, "n % 3 > 0 or Ymd < '20030517'");
}

namespace
{
class PlainQuery
{
public:
    PlainQuery(const QString &path, const char *sql)
    {
        sqlite3_open_v2(qUtf8Printable(Paths::database(path)), &database_, SQLITE_OPEN_READONLY, nullptr);
        sqlite3_exec(database_, "begin", nullptr, nullptr, nullptr);
        if (sqlite3_prepare_v2(database_, sql, -1, &query_, nullptr)) qFatal("%s", sqlite3_errmsg(database_));
    }
    ~PlainQuery()
    {
        sqlite3_finalize(query_);
        sqlite3_close(database_);
    }

    void read(const QString &key = {})
    {
        if (!key.isEmpty()) sqlite3_bind_text(query_, 1, qUtf8Printable(key), -1, SQLITE_TRANSIENT);
        while (sqlite3_step(query_) == SQLITE_ROW)
            for (int column = 0; column < sqlite3_column_count(query_); ++column)
                if (sqlite3_column_type(query_, column) == SQLITE_TEXT)
                    sqlite3_column_text(query_, column);
                else
                    sqlite3_column_double(query_, column);
        sqlite3_reset(query_);
    }

private:
    sqlite3 *database_ = nullptr;
    sqlite3_stmt *query_ = nullptr;
};

// The longest time in which the stop button would not have been heard.
struct TimedRun : LongRun {
    QElapsedTimer sinceLast;
    qint64 longest = 0;
    bool step(qsizetype, qsizetype, const QString &) override
    {
        if (sinceLast.isValid()) longest = qMax(longest, sinceLast.elapsed());
        sinceLast.start();
        return true;
    }
};
} // namespace

static void runPlainly(const MasterClinic &clinic, const QList<ClaimRow> &claims, const QByteArray &content)
{
    const QString master = workingMasterPath(clinic.setup, clinic.month, 0);
    PlainQuery heads(master, "select * from ask_head where Key = ?"),
        lines(master, "select * from ask_nae where Key = ?"),
        diagnoses(chartCopy(clinic.setup, clinic.month), "select * from dis where key = ?"),
        diseases(clinic.setup.Path_Dis, "select * from dis where Code = ?");
    PlainQuery(workingPath(clinic.setup, "ps0305"),
               "select * from psslip order by Ymd, mday desc, Seq, rowno")
        .read();
    for (const ClaimRow &claim : claims) {
        heads.read(claim.key());
        for (const char *row : {"^01", "^02"}) lines.read(claim.key() + row);
        diagnoses.read(claim.chtNo + "^01");
        for (const char *code : {"J06.9", "S93.4"}) diseases.read(code);
    }
    for (const Setting folder : {Setting::EdiFolder, Setting::EdiSendFolder})
        replaceFile(clinic.folder(folder) + "/plain", content);
}

static double millisecondsOf(const std::function<void()> &work)
{
    QElapsedTimer timer;
    timer.start();
    work();
    return double(timer.nsecsElapsed()) / 1e6;
}

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    for (const int count : {3000, 12000}) {
        MasterClinic clinic;
        fill(clinic, count);
        QList<ClaimRow> claims = clinic.candidates(); // makes the copies
        const double list = millisecondsOf([&] { claims = clinic.candidates(); });
        const double plainList = millisecondsOf([&] {
            PlainQuery(workingMasterPath(clinic.setup, clinic.month, 0),
                       "select * from ask_head order by Nae_Bun, Code, Johap, YulYek, Key")
                .read();
        });

        TimedRun run;
        run.step(0, 0, {});
        const double written = millisecondsOf([&] {
            RunEdiClaims({clinic.setup, clinic.month, 0, 1}, claims, {}, run);
        });
        const qint64 ending = run.sinceLast.elapsed();
        const QByteArray content = clinic.records("03050001.B02").join("\r\n");
        const double plain = millisecondsOf([&] { runPlainly(clinic, claims, content); });
        qsizetype shown = 0;
        const double viewer =
            millisecondsOf([&] { shown = ediFormat().statements(clinic.records("03050001.B02")).size(); });
        if (shown != count || !run.skipped.isEmpty()) return 1;

        std::printf("%d claims, a file of %.1f MB\n", count, double(content.size()) / 1e6);
        std::printf("  candidates %8.0f ms, plain %6.0f ms: %5.1f times\n", list, plainList,
                    list / plainList);
        std::printf("  EDI run    %8.0f ms, plain %6.0f ms: %5.1f times\n", written, plain, written / plain);
        std::printf("  stop heard within %lld ms, files written %lld ms later\n", run.longest, ending);
        std::printf("  viewer     %8.0f ms\n", viewer);
    }
}
