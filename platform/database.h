#pragma once
#include "platform/failure.h"

#include <QByteArray>
#include <QList>
#include <QString>
#include <QStringList>
#include <memory>
#include <variant>
#include <vector>

struct sqlite3_stmt;
class Connection;
struct PreparedStatement;

// What a database could not do, with the engine's number and words. Thrown by everything in this file and
// caught once an operation, where the user is told.
class DbError : public Failure
{
public:
    enum { Busy = 5, Missing = 14, KeyTaken = 3022, TooLong = 3163 };

    DbError(int number, const QString &text) : Failure(text), number(number) {}
    int number;
};

// A value bound to a "?" of a query.
class Value
{
public:
    Value() = default;
    Value(int number) : held_(qint64(number)) {}
    Value(qint64 number) : held_(number) {}
    Value(bool on) : held_(qint64(on)) {}
    Value(double number) : held_(number) {}
    Value(const QString &text) : held_(text) {}
    Value(const char *text) : held_(QString(text)) {}

    bool operator==(const Value &) const = default;
    void bind(sqlite3_stmt *statement, int position) const;

private:
    std::variant<std::monostate, qint64, double, QString> held_;
};
using Values = QList<Value>;

// The rows a query finds, one after the other:
//     for (Rows row = db.rows("select Nm from {person} where Code = ?", {code}); row.next();)
//         names += row.text("Nm");
class Rows
{
public:
    Rows(Rows &&other) noexcept;
    ~Rows();

    bool next();
    int columns() const;
    const char *name(int column) const;
    // Where the columns of these names stand, -1 for one that the query lacks. It is worked out once for a
    // query and a list, which is known by its address: so the list must stay as it is while the file is open.
    const std::vector<int> &places(const QList<QByteArray> &names) const;

    // A column by its place from 0 or by its name. A value that is missing reads as "" or 0.
    bool isNull(int column) const;
    QString text(int column) const;
    QString trimmed(int column) const; // the text without blanks around it
    qint64 number(int column) const;
    double real(int column) const;
    Value value(int column) const; // of the type that it has in the file
    bool isNull(const char *column) const { return isNull(named(column)); }
    QString text(const char *column) const { return text(named(column)); }
    QString trimmed(const char *column) const { return trimmed(named(column)); }
    qint64 number(const char *column) const { return number(named(column)); }
    double real(const char *column) const { return real(named(column)); }

private:
    friend class Database;
    Rows(std::shared_ptr<Connection> connection, PreparedStatement *statement);
    int named(const char *column) const;

    std::shared_ptr<Connection> connection_;
    PreparedStatement *statement_;
};

// One database file, open for one operation and closed with the last handle on it. An operation of several
// queries stands in a Reading, see below.
//
// Many workstations share these files through a network folder. Whoever waits for another's lock gets
// DbError::Busy after a few seconds. Opening never makes a new database, with one exception: a yearly or
// monthly one (LIST2026.mdb) whose empty layout stands beside it under the stem alone (LIST.mdb). Reading a
// period in which nothing was stored finds nothing, and the first write starts its file.
//
// In SQL a table is written {table}, so that the same text also works on databases opened together.
class Database
{
public:
    enum Mode { ReadOnly, Shared, Exclusive };

    explicit Database(const QString &path, Mode mode = ReadOnly);

    // Several databases on one connection, for writing: one Transaction on any of them covers them all, and
    // they change together or not at all. Answers a handle for each path, in the order given.
    static QList<Database> together(const QStringList &paths);

    // A new, empty file for a layout; only the tool that lays out a clinic makes one.
    static Database create(const QString &path);

    Rows rows(const QString &sql, const Values &values = {}) const;
    int run(const QString &sql, const Values &values = {}) const; // how many rows it changed

    bool hasTable(const QString &table) const;
    // The columns of a named index: "key" of table "list" is {Key}.
    QStringList indexColumns(const QString &table, const QString &index) const;
    static QString indexName(const QString &table, const QString &index); // as the file holds it

    QString path() const { return path_; }

private:
    friend class Transaction;
    Database() = default;

    std::shared_ptr<Connection> connection_;
    QByteArray schema_ = "main";
    QString path_;
    Mode mode_ = ReadOnly;
};

// Whether a year or month has its file yet. Throws DbError for one that this program has found before: what
// is gone, or can't be seen for a moment, isn't a period in which nothing was stored.
bool hasBegun(const QString &path);

// One operation's reading. On a network folder every open and every lock is a trip to the server, so whatever
// asks more than one query begins with
//
//     const Reading reading;
//
// Until its block ends, every read-only Database of a file (Record::Find and whatever is called included) is
// the same open file, read in one transaction. Readings nest, and the outermost counts.
//
// Nobody can write a file while it is being read. So the locks are given up, and taken again by the next
// query,
//   - before a prompt, and whenever a dialog or a menu waits for the user;
//   - when something is written, which is allowed inside a Reading and is seen by what is read next;
//   - before waiting for a workstation that is saving, which may itself be waiting for one of these files;
//   - at the first query after half a second, so that a run over a month lets the others save.
// What must not change between reading and writing is therefore read inside the Transaction that writes.
//
// Two things keep a lock that a Reading can't give up: Rows that are still being walked (collect them before
// asking, writing or working long on each), and long work without a query (print and send after the block).
class Reading
{
public:
    Reading();
    ~Reading();
    Reading(const Reading &) = delete;
    Reading &operator=(const Reading &) = delete;

    static void letGo(); // closes the files, for whoever is about to wait
};

// What happens between begin and commit counts as one step. Without commit() it never happened.
class Transaction
{
public:
    explicit Transaction(const Database &database);
    ~Transaction();
    Transaction(const Transaction &) = delete;
    Transaction &operator=(const Transaction &) = delete;

    void commit();

private:
    std::shared_ptr<Connection> connection_; // empty once it ended, and inside another transaction
};

// Copies a database that others may be writing, whole as it was at one moment, and puts the copy in place
// only when it is complete. The copy keeps the source's file time.
void copyDatabase(const QString &from, const QString &to);
