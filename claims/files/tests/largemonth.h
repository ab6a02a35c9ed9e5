#pragma once
#include "claims/files/tests/masterclinic.h"

#include <QElapsedTimer>
#include <sqlite3.h>

// For benchmarks: a month of many claims, and plain SQLite reading its rows.

// Patients 1 to n get the rows of patient 0.
inline void multiply(const QString &path, const QString &table, int patients,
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

inline void fill(MasterClinic &clinic, int claims)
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

inline void readPlainly(const MasterClinic &clinic, const QList<ClaimRow> &claims)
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
}

inline double millisecondsOf(const std::function<void()> &work)
{
    QElapsedTimer timer;
    timer.start();
    work();
    return double(timer.nsecsElapsed()) / 1e6;
}
