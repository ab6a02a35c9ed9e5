#include "fee/asks.h"
#include "foundation/records/person.h"

#include <QElapsedTimer>
#include <QFileInfo>
#include <QTemporaryDir>
#include <sqlite3.h>

#include <algorithm>
#include <functional>

// What the record classes cost beside the same reads and writes in plain SQLite calls. Build and run it from
// the "run" preset: cmake --build --preset run -t benchmark_records. The databases lie in memory, so that the
// disk's own time, the same for both, does not hide the difference.

static const int patients = 20000;

// ---- plain calls

class Plain
{
public:
    explicit Plain(const QByteArray &path) { sqlite3_open_v2(path, &db_, SQLITE_OPEN_READWRITE, nullptr); }
    ~Plain() { sqlite3_close_v2(db_); }
    const char *error() const { return sqlite3_errmsg(db_); }
    void run(const char *sql) { sqlite3_exec(db_, sql, nullptr, nullptr, nullptr); }
    sqlite3_stmt *prepare(const QByteArray &sql)
    {
        sqlite3_stmt *statement = nullptr;
        if (sqlite3_prepare_v2(db_, sql, -1, &statement, nullptr) != SQLITE_OK)
            qFatal("%s", sqlite3_errmsg(db_));
        return statement;
    }

private:
    sqlite3 *db_ = nullptr;
};

struct Field {
    bool isText;
    double number;
    std::string text;
};
using Fields = std::vector<Field>;

static Fields readRow(sqlite3_stmt *statement)
{
    Fields fields(sqlite3_column_count(statement));
    for (int i = 0; i < int(fields.size()); ++i) {
        fields[i].isText = sqlite3_column_type(statement, i) == SQLITE_TEXT;
        if (fields[i].isText)
            fields[i].text = reinterpret_cast<const char *>(sqlite3_column_text(statement, i));
        else
            fields[i].number = sqlite3_column_double(statement, i);
    }
    return fields;
}

static void bind(sqlite3_stmt *statement, const Fields &fields)
{
    for (int i = 0; i < int(fields.size()); ++i)
        if (fields[i].isText)
            sqlite3_bind_text(statement, i + 1, fields[i].text.data(), int(fields[i].text.size()),
                              SQLITE_STATIC);
        else
            sqlite3_bind_double(statement, i + 1, fields[i].number);
}

static std::vector<Fields> readAll(Plain &db, const QByteArray &sql)
{
    std::vector<Fields> rows;
    sqlite3_stmt *statement = db.prepare(sql);
    while (sqlite3_step(statement) == SQLITE_ROW) rows.push_back(readRow(statement));
    sqlite3_finalize(statement);
    return rows;
}

static QByteArray insertSql(const TableRow &row)
{
    const QStringList names = row.columnNames();
    return QString("insert into \"%1\" (\"%2\") values (?%3)")
        .arg(row.table().name, names.join("\",\""), QString(",?").repeated(names.size() - 1))
        .toUtf8();
}

static QByteArray updateSql(const TableRow &row)
{
    return QString("update \"%1\" set \"%2\" = ? where rowid = 1")
        .arg(row.table().name, row.columnNames().join("\" = ?,\""))
        .toUtf8();
}

// ---- measuring

static double microseconds(const std::function<void()> &step)
{
    std::vector<double> rounds;
    for (int round = 0; round < 15; ++round) {
        const int times = 100;
        QElapsedTimer timer;
        timer.start();
        for (int i = 0; i < times; ++i) step();
        rounds.push_back(double(timer.nsecsElapsed()) / 1000 / times);
    }
    std::nth_element(rounds.begin(), rounds.begin() + 7, rounds.end());
    return rounds[7];
}

static void compare(const char *what, const std::function<void()> &records,
                    const std::function<void()> &plain)
{
    const double ours = microseconds(records), theirs = microseconds(plain);
    printf("%-34s %8.0f us   plain %8.0f us   %.2f times\n", what, ours, theirs, ours / theirs);
}

int main()
{
    const QTemporaryDir folder(QFileInfo("/dev/shm").isWritable() ? "/dev/shm/benchmark-XXXXXX"
                                                                  : "benchmark-XXXXXX");
    const QString people = folder.filePath("person.mdb"), claims = folder.filePath("ask2601.mdb");
    const QByteArray peoplePath = people.toUtf8(), claimsPath = claims.toUtf8();

    Class_Person person;
    person.DbPath = people;
    person.CurDate = QDate(2026, 1, 12);
    {
        const Database database = Database::create(people);
        person.createTable(database);
        Transaction step(database);
        for (int i = 0; i < patients; ++i) {
            person.Rec_ChtNo = QString::number(100000 + i);
            person.Rec_Name = "홍길동";
            person.Rec_Id = "8001011234567";
            person.Rec_Addr1 = "서울시 종로구 세종로 1번지";
            person.add(database);
        }
        step.commit();
    }
    Class_Asks claim;
    claim.Rec_Code = "100500";
    claim.Rec_Ymd = "20260112";
    for (int i = 0; i < 40; ++i) {
        AskLine line;
        line.Rec_NaeYCode = "A1234567";
        line.Rec_NaeMCode = "a100";
        line.Rec_NaeHCode = "아스피린정 100mg";
        line.Rec_NaeDanGa = 1234;
        line.Rec_NaeDos = 1.5;
        line.Rec_NaeDay = 3;
        line.Rec_NaePrice = 5553;
        claim.Lines.push_back(line);
    }
    claim.Diseases.resize(2);
    for (AskDisease &disease : claim.Diseases) disease.Rec_DisCode = "J00";
    {
        const Database database = Database::create(claims);
        claim.createTable(database);
        AskLine().createTable(database);
        AskDisease().createTable(database);
        claim.store(database);
    }

    int next = 0;
    compare(
        "open and find a patient",
        [&] {
            person.FindItem = QString::number(100000 + next++ * 7919 % patients);
            if (!person.Find() || !person.Finded) qFatal("not found");
        },
        [&] {
            Plain db(peoplePath);
            sqlite3_stmt *find = db.prepare("select * from person where Code = ?");
            const QByteArray code = QByteArray::number(100000 + next++ * 7919 % patients);
            sqlite3_bind_text(find, 1, code, int(code.size()), SQLITE_STATIC);
            if (sqlite3_step(find) != SQLITE_ROW || readRow(find).empty()) qFatal("not found");
            sqlite3_finalize(find);
        });

    person.FindItem = "100000";
    if (!person.Find()) return 1;
    Plain reading(peoplePath);
    const Fields row = readAll(reading, "select * from person where rowid = 1").front();
    const QByteArray update = updateSql(person);
    Class_Person whole = person;
    whole.Clear();
    whole.Rec_ChtNo = "100000";
    whole.Rec_Name = "홍길동";
    whole.Rec_Id = "8001011234567";
    whole.Rec_Addr1 = "서울시 종로구 세종로 1번지";
    compare(
        "store a patient, all columns",
        [&] {
            Class_Person fresh = whole;
            if (!fresh.Insert()) qFatal("not stored: %s", qPrintable(fresh.ErrText));
        },
        [&] {
            Plain db(peoplePath);
            db.run("begin exclusive");
            sqlite3_stmt *find = db.prepare("select rowid from person where Code = '100000'");
            sqlite3_step(find);
            sqlite3_finalize(find);
            sqlite3_stmt *store = db.prepare(update);
            bind(store, row);
            if (sqlite3_step(store) != SQLITE_DONE) qFatal("%s", db.error());
            sqlite3_finalize(store);
            db.run("commit");
        });

    Plain readingClaims(claimsPath);
    const Fields head = readAll(readingClaims, "select * from ask_head").front();
    const std::vector<Fields> lines = readAll(readingClaims, "select * from ask_nae");
    const std::vector<Fields> diseases = readAll(readingClaims, "select * from dis");
    const QByteArray headUpdate = updateSql(claim), lineSql = insertSql(AskLine()),
                     diseaseSql = insertSql(AskDisease());
    compare(
        "store a claim of 40 lines",
        [&] {
            Class_Asks fresh = claim;
            fresh.store(Database(claims, Database::Shared));
        },
        [&] {
            Plain db(claimsPath);
            db.run("begin immediate");
            sqlite3_stmt *store = db.prepare(headUpdate);
            bind(store, head);
            sqlite3_step(store);
            sqlite3_finalize(store);
            db.run("delete from ask_nae where Code = '100500' and Ymd = '20260112'");
            db.run("delete from dis where Code = '100500'");
            for (const auto &[sql, rows] : {std::pair{lineSql, &lines}, std::pair{diseaseSql, &diseases}}) {
                sqlite3_stmt *insert = db.prepare(sql);
                for (const Fields &fields : *rows) {
                    bind(insert, fields);
                    if (sqlite3_step(insert) != SQLITE_DONE) qFatal("%s", db.error());
                    sqlite3_reset(insert);
                }
                sqlite3_finalize(insert);
            }
            db.run("commit");
        });
    compare(
        "open and load a claim of 40 lines",
        [&] {
            Class_Asks read;
            if (!read.load(Database(claims), "20260112", "100500") || read.Lines.size() != 40)
                qFatal("not found");
        },
        [&] {
            Plain db(claimsPath);
            const auto head =
                readAll(db, "select * from ask_head where Code = '100500' and Ymd = '20260112'");
            const auto lines =
                readAll(db, "select * from ask_nae where Code = '100500' and Ymd = '20260112' order by no");
            if (head.empty() || lines.size() != 40) qFatal("not found");
        });
}
