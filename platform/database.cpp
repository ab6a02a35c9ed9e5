#include "platform/database.h"

#include "platform/paths.h"
#include "platform/sharedfiles.h"

#include <QAbstractEventDispatcher>
#include <QDir>
#include <QElapsedTimer>
#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>
#include <QUuid>
#include <filesystem>
#include <map>
#include <sqlite3.h>
#include <unordered_map>

#ifdef Q_OS_WIN
#include <io.h>
#else
#include <unistd.h>
#endif

// In milliseconds.
static const int waitForLock = 4000;
static const int longestReading = 500;

// A statement that is ready to run, with what was looked up about its columns.
struct PreparedStatement {
    QByteArray schema;
    sqlite3_stmt *handle = nullptr;
    bool isRunning = false;

    int find(const char *column, int guess)
    {
        learnNames();
        const int count = int(names_.size());
        for (int i = 0, at = guess; i < count; ++i, ++at) {
            if (at >= count) at = 0;
            const bool beginsAlike = (*names_[at] | 0x20) == (*column | 0x20); // spares most of the calls
            if (beginsAlike && qstricmp(names_[at], column) == 0) return at;
        }
        return -1;
    }

    const std::vector<int> &places(const QList<QByteArray> &columns)
    {
        learnNames();
        const auto [known, isNew] = places_.try_emplace(&columns);
        std::vector<int> &found = known->second;
        // Tables have their columns in the order of such a list, so the next is nearly always the one sought.
        for (qsizetype i = 0; isNew && i < columns.size(); ++i)
            found.push_back(find(columns[i].constData(), i ? found.back() + 1 : 0));
        return found;
    }

private:
    // SQLite prepares a statement anew by itself when a table has changed, and "*" may be other columns then.
    void learnNames()
    {
        const int times = sqlite3_stmt_status(handle, SQLITE_STMTSTATUS_REPREPARE, false);
        if (std::exchange(preparedAgain_, times) == times) return;
        places_.clear();
        names_.resize(sqlite3_column_count(handle));
        for (int column = 0; const char *&name : names_) name = sqlite3_column_name(handle, column++);
    }

    int preparedAgain_ = -1;
    std::vector<const char *> names_;
    std::map<const void *, std::vector<int>> places_;
};

// {table} becomes "schema"."table".
static QByteArray qualified(const QString &sql, const QByteArray &schema)
{
    QByteArray text;
    text.reserve(sql.size() + 32);
    for (const char sign : sql.toUtf8())
        if (sign == '{')
            text += '"' + schema + "\".\"";
        else
            text += sign == '}' ? '"' : sign;
    return text;
}

static DbError errorIn(const QString &file, int number, const QString &text)
{
    return DbError(number, QString("%1 (%2)").arg(text, file));
}

// What a connection calls the files that are open together on it.
static QByteArray schemaAt(qsizetype place) { return place ? "also" + QByteArray::number(place) : "main"; }

// An open file with the statements that were used on it: a claim of forty lines is one statement, used again.
class Connection
{
public:
    Connection(const QString &path, int flags = SQLITE_OPEN_READWRITE)
    {
        // One thread at a time uses it, so it needs no mutex around every cell.
        const int result =
            sqlite3_open_v2(path.toUtf8().constData(), &handle, flags | SQLITE_OPEN_NOMUTEX, sharedFiles());
        if (result != SQLITE_OK) {
            sqlite3_close_v2(handle);
            throw errorIn(path, result, sqlite3_errstr(result));
        }
        sqlite3_busy_handler(handle, waitsOn, this);
    }
    ~Connection()
    {
        for (const auto &[sql, statement] : statements_) sqlite3_finalize(statement.handle);
        sqlite3_close_v2(handle);
    }
    Connection(const Connection &) = delete;
    Connection &operator=(const Connection &) = delete;

    PreparedStatement *take(const QString &sql, const QByteArray &schema)
    {
        auto [known, end] = statements_.equal_range(sql);
        while (known != end && (known->second.isRunning || known->second.schema != schema)) ++known;
        if (known == end) {
            PreparedStatement fresh;
            fresh.schema = schema;
            if (sqlite3_prepare_v2(handle, qualified(sql, schema).constData(), -1, &fresh.handle, nullptr) !=
                SQLITE_OK)
                throw error(file(schema));
            known = statements_.emplace(sql, fresh);
        }
        known->second.isRunning = true;
        return &known->second;
    }
    DbError error(const QString &file) const
    {
        return errorIn(file, sqlite3_errcode(handle), QString::fromUtf8(sqlite3_errmsg(handle)));
    }
    DbError error() const // of a step that concerns all files that are open together
    {
        QStringList files;
        while (!file(schemaAt(files.size())).isEmpty()) files += file(schemaAt(files.size()));
        return error(files.join(", "));
    }
    QString file(const QByteArray &schema) const
    {
        return QString::fromUtf8(sqlite3_db_filename(handle, schema));
    }

    bool tryTo(const char *sql) const
    {
        return sqlite3_exec(handle, sql, nullptr, nullptr, nullptr) == SQLITE_OK;
    }
    bool inTransaction() const { return !sqlite3_get_autocommit(handle); }

    sqlite3 *handle = nullptr;

private:
    static int waitsOn(void *connection, int attempts);

    std::unordered_multimap<QString, PreparedStatement> statements_;
    int waited_ = 0;
};

// ---- readings

namespace
{
// What the Readings of a thread have open.
struct OpenFiles {
    int readings = 0;
    QHash<QString, QString> paths;                           // by the name that was asked for
    QHash<QString, std::shared_ptr<Connection>> connections; // by path
    QList<std::shared_ptr<Connection>> locked;
    QElapsedTimer sinceLocked;
    QMetaObject::Connection beforeWaiting;

    void lock(const std::shared_ptr<Connection> &connection)
    {
        if (!locked.isEmpty() && sinceLocked.hasExpired(longestReading)) unlock();
        if (connection->inTransaction()) return;
        // The pragma takes the lock, for which reading the file's list of tables would else go by itself.
        if (!connection->tryTo("begin; pragma schema_version")) {
            const DbError error = connection->error();
            connection->tryTo("commit");
            throw error;
        }
        if (locked.isEmpty()) sinceLocked.start();
        locked += connection;
    }
    // From here on others write, and a month that had no file may have one.
    void unlock()
    {
        for (const auto &connection : std::exchange(locked, {})) connection->tryTo("commit");
        paths.clear();
    }
};
thread_local OpenFiles openFiles;
} // namespace

Reading::Reading()
{
    if (openFiles.readings++ > 0) return;
    if (const auto *events = QAbstractEventDispatcher::instance())
        openFiles.beforeWaiting = QObject::connect(events, &QAbstractEventDispatcher::aboutToBlock, letGo);
}

Reading::~Reading()
{
    if (--openFiles.readings > 0) return;
    QObject::disconnect(openFiles.beforeWaiting);
    letGo();
}

void Reading::letGo()
{
    openFiles.unlock();
    openFiles.connections.clear();
}

// Whether to try for a lock once more. Whoever has it may be waiting for a file that is being read here.
int Connection::waitsOn(void *connection, int attempts)
{
    int &waited = static_cast<Connection *>(connection)->waited_;
    if (attempts == 0) waited = 0;
    openFiles.unlock();
    if (waited >= waitForLock) return false;
    waited += sqlite3_sleep(qMin(1 + attempts * attempts, 50));
    return true;
}

// ---- values

void Value::bind(sqlite3_stmt *statement, int position) const
{
    if (auto number = std::get_if<qint64>(&held_))
        sqlite3_bind_int64(statement, position, *number);
    else if (auto real = std::get_if<double>(&held_))
        sqlite3_bind_double(statement, position, *real);
    else if (auto text = std::get_if<QString>(&held_); text && *text == u' ')
        sqlite3_bind_text(statement, position, " ", 1, SQLITE_STATIC); // most columns of a wide row
    else if (text) {
        const QByteArray bytes = text->toUtf8();
        sqlite3_bind_text(statement, position, bytes.constData(), int(bytes.size()), SQLITE_TRANSIENT);
    } else
        sqlite3_bind_null(statement, position);
}

// ---- rows

Rows::Rows(std::shared_ptr<Connection> connection, PreparedStatement *statement)
    : connection_(std::move(connection)), statement_(statement)
{
}

Rows::Rows(Rows &&other) noexcept
    : connection_(std::move(other.connection_)), statement_(std::exchange(other.statement_, nullptr))
{
}

Rows::~Rows()
{
    if (!statement_) return;
    sqlite3_reset(statement_->handle);
    sqlite3_clear_bindings(statement_->handle);
    statement_->isRunning = false;
}

bool Rows::next()
{
    const int result = sqlite3_step(statement_->handle);
    if (result != SQLITE_ROW && result != SQLITE_DONE)
        throw connection_->error(connection_->file(statement_->schema));
    return result == SQLITE_ROW;
}

int Rows::columns() const { return sqlite3_column_count(statement_->handle); }
const char *Rows::name(int column) const { return sqlite3_column_name(statement_->handle, column); }
const std::vector<int> &Rows::places(const QList<QByteArray> &names) const
{
    return statement_->places(names);
}

int Rows::named(const char *column) const
{
    const int at = statement_->find(column, 0);
    if (at < 0) throw DbError(SQLITE_ERROR, QString("no such column: %1").arg(column));
    return at;
}

bool Rows::isNull(int column) const { return sqlite3_column_type(statement_->handle, column) == SQLITE_NULL; }
qint64 Rows::number(int column) const { return sqlite3_column_int64(statement_->handle, column); }
double Rows::real(int column) const { return sqlite3_column_double(statement_->handle, column); }

static QByteArrayView bytesOf(sqlite3_stmt *statement, int column)
{
    const uchar *bytes = sqlite3_column_text(statement, column); // first: it may change the length
    return {bytes, sqlite3_column_bytes(statement, column)};
}

QString Rows::text(int column) const { return QString::fromUtf8(bytesOf(statement_->handle, column)); }

QString Rows::trimmed(int column) const
{
    // Most columns of a wide row hold one blank, which needs no memory.
    const QByteArrayView bytes = bytesOf(statement_->handle, column);
    return bytes.size() == 1 && bytes[0] == ' ' ? QString() : QString::fromUtf8(bytes).trimmed();
}

Value Rows::value(int column) const
{
    switch (sqlite3_column_type(statement_->handle, column)) {
    case SQLITE_NULL: return {};
    case SQLITE_INTEGER: return number(column);
    case SQLITE_FLOAT: return real(column);
    default: return text(column);
    }
}

// ---- databases

// To the disk itself, so that a power cut can't leave half a file behind.
static bool flushFile(const QString &path)
{
    QFile file(path);
#ifdef Q_OS_WIN
    return file.open(QFile::ReadWrite) && _commit(file.handle()) == 0;
#else
    return file.open(QFile::ReadWrite) && fsync(file.handle()) == 0;
#endif
}

// A complete copy beside the place where it will go, of a database that others may be writing. Short, because
// they wait meanwhile: what was written reaches the disk only after the source is free again.
static QString copyBeside(const QString &target, const QString &source)
{
    const QString copy = target + '.' + QUuid::createUuid().toString(QUuid::Id128).left(12);
    try {
        const Connection reading(source);
        const Connection writing(copy, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
        writing.tryTo("pragma synchronous = off; pragma journal_mode = off");
        sqlite3_backup *backup = sqlite3_backup_init(writing.handle, "main", reading.handle, "main");
        if (!backup) throw writing.error();
        int result = sqlite3_backup_step(backup, -1);
        sqlite3_backup_finish(backup);
        if (result == SQLITE_DONE && !flushFile(copy)) result = SQLITE_IOERR_WRITE;
        const bool isCopys = result == SQLITE_FULL || result == SQLITE_IOERR_WRITE;
        if (result != SQLITE_DONE) throw errorIn(isCopys ? target : source, result, sqlite3_errstr(result));
    } catch (const DbError &) {
        QFile::remove(copy);
        throw;
    }
    return copy;
}

// The empty layout of a yearly or monthly database: the same name without its four digits.
static QString layoutOf(const QString &path)
{
    static const QRegularExpression period("^(.*[^0-9])[0-9]{4}(\\.[^./]*)$");
    const auto match = period.match(path);
    return match.hasMatch() ? Paths::real(match.captured(1) + match.captured(2)) : QString();
}

// A link never replaces. QFile::rename does: when the name was taken after it looked, it copies over the
// file.
static void moveUnlessTaken(const QString &from, const QString &to)
{
    std::error_code error;
    std::filesystem::create_hard_link(from.toStdU16String(), to.toStdU16String(), error);
    if (error && error != std::errc::file_exists) QFile::rename(from, to); // a disk that has no links
    QFile::remove(from);
}

bool hasBegun(const QString &name)
{
    thread_local QSet<QString> folders, found;
    const QString path = Paths::database(name), folder = QFileInfo(path).path();
    if (!folders.contains(folder))
        for (const QString &file : QDir(folder).entryList({"*.mdb"}, QDir::Files)) {
            folders += folder;
            found += (folder + '/' + file).toLower();
        }
    // A database that was there stays. One that wasn't may just have been begun by another workstation.
    if (QFileInfo(path).isFile() || freshLook(path).isFile()) {
        found += path.toLower();
        return true;
    }
    if (found.contains(path.toLower()))
        throw DbError(DbError::Missing, QString("'%1' 파일이 없습니다.").arg(path));
    return false;
}

// The file to open for this name. Starts the file of a new period when it is to be written.
static QString fileFor(const QString &name, Database::Mode mode)
{
    const QString path = Paths::database(name);
    if (path.isEmpty()) throw DbError(DbError::Missing, "설정에 이름이 없는 데이타베이스입니다.");
    if (hasBegun(path)) return path;
    const QString layout = layoutOf(path);
    if (layout.isEmpty() || !QFileInfo(layout).isFile())
        throw DbError(DbError::Missing, QString("'%1' 파일이 없습니다.").arg(path));
    if (mode == Database::ReadOnly) return layout;

    // Two workstations may start the month in the same second: one wins and both go on with the same file.
    moveUnlessTaken(copyBeside(path, layout), path);
    if (!hasBegun(path)) throw DbError(DbError::Missing, QString("'%1' 파일을 만들 수 없습니다.").arg(path));
    return path;
}

// Not opened read-only: the next reader after a computer that died in mid-save must be able to undo what that
// one left half done.
static std::shared_ptr<Connection> openToRead(const QString &path)
{
    const auto connection = std::make_shared<Connection>(path);
    if (!connection->tryTo("pragma query_only = 1")) throw connection->error();
    return connection;
}

Database::Database(const QString &path, Mode mode) : mode_(mode)
{
    if (mode != ReadOnly) {
        openFiles.unlock();
        path_ = fileFor(path, mode);
        connection_ = std::make_shared<Connection>(path_);
    } else if (openFiles.readings == 0) {
        path_ = fileFor(path, mode);
        connection_ = openToRead(path_);
    } else {
        path_ = openFiles.paths.value(path);
        if (path_.isEmpty()) openFiles.paths[path] = path_ = fileFor(path, mode);
        connection_ = openFiles.connections.value(path_);
        if (!connection_) openFiles.connections[path_] = connection_ = openToRead(path_);
    }
}

QList<Database> Database::together(const QStringList &paths)
{
    QStringList files;
    for (const QString &path : paths) files += fileFor(path, Shared);
    // Everybody takes the locks in the same order, so two savers wait for each other and never for ever.
    QStringList ordered = files;
    ordered.removeDuplicates();
    ordered.sort();

    const Database first(ordered.first(), Shared);
    for (qsizetype i = 1; i < ordered.size(); ++i) {
        const QString file = QString(ordered[i]).replace('\'', "''");
        if (!first.connection_->tryTo("attach '" + file.toUtf8() + "' as " + schemaAt(i)))
            throw first.connection_->error(ordered[i]);
    }
    QList<Database> databases;
    for (const QString &file : files) {
        Database database = first;
        database.schema_ = schemaAt(ordered.indexOf(file));
        database.path_ = file;
        databases += database;
    }
    return databases;
}

Database Database::create(const QString &path)
{
    Database database;
    database.path_ = Paths::database(path);
    database.mode_ = Shared;
    if (freshLook(database.path_).exists())
        throw DbError(DbError::KeyTaken, QString("'%1' 파일이 이미 있습니다.").arg(database.path_));
    QDir().mkpath(QFileInfo(database.path_).path());
    database.connection_ =
        std::make_shared<Connection>(database.path_, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
    return database;
}

Rows Database::rows(const QString &sql, const Values &values) const
{
    if (mode_ == ReadOnly && openFiles.readings > 0) openFiles.lock(connection_);
    PreparedStatement *statement = connection_->take(sql, schema_);
    for (qsizetype i = 0; i < values.size(); ++i) values[i].bind(statement->handle, int(i + 1));
    return Rows(connection_, statement);
}

int Database::run(const QString &sql, const Values &values) const
{
    rows(sql, values).next();
    return sqlite3_changes(connection_->handle);
}

bool Database::hasTable(const QString &table) const
{
    return rows("select 1 from {sqlite_master} where type = 'table' and name = ? collate nocase", {table})
        .next();
}

QStringList Database::indexColumns(const QString &table, const QString &index) const
{
    QStringList columns;
    const QString sql =
        QString("pragma \"%1\".index_info(\"%2\")").arg(QString(schema_), indexName(table, index));
    for (Rows row = rows(sql); row.next();) columns += row.text("name");
    if (columns.isEmpty()) throw DbError(SQLITE_ERROR, QString("no such index: %1.%2").arg(table, index));
    return columns;
}

QString Database::indexName(const QString &table, const QString &index)
{
    QString name = table + '_' + index;
    return name.remove('"');
}

// ---- transactions

Transaction::Transaction(const Database &database)
{
    if (database.connection_->inTransaction()) return; // part of the transaction around it
    const bool isExclusive = database.mode_ == Database::Exclusive;
    if (!database.connection_->tryTo(isExclusive ? "begin exclusive" : "begin immediate"))
        throw database.connection_->error();
    connection_ = database.connection_;
}

Transaction::~Transaction()
{
    if (connection_) connection_->tryTo("rollback");
}

void Transaction::commit()
{
    if (!connection_) return;
    if (!connection_->tryTo("commit")) throw connection_->error();
    connection_.reset();
}

// ---- copies

void copyDatabase(const QString &from, const QString &to)
{
    Reading::letGo(); // the file that is replaced may be open
    const QString source = Paths::database(from);
    const QString target = Paths::database(to);
    const QDateTime time = freshLook(source).lastModified();
    const QString fresh = copyBeside(target, source);
    QFile copy(fresh);
    if (copy.open(QFile::ReadWrite)) copy.setFileTime(time, QFile::FileModificationTime);
    copy.close();
    // POSIX replaces in one step; elsewhere the old copy goes only once the new one is complete.
    if (std::rename(QFile::encodeName(fresh).constData(), QFile::encodeName(target).constData()) == 0) return;
    QFile::remove(target);
    if (QFile::rename(fresh, target)) return;
    QFile::remove(fresh);
    throw DbError(DbError::Missing, QString("'%1' 파일을 쓸 수 없습니다.").arg(target));
}
