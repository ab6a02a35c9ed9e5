#include "platform/database.h"

#include "platform/paths.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>
#include <QUuid>
#include <sqlite3.h>

static const int waitForLock = 4000; // milliseconds

static DbError lastError(sqlite3 *connection)
{
    return DbError(sqlite3_errcode(connection), QString::fromUtf8(sqlite3_errmsg(connection)));
}

void Value::bind(sqlite3_stmt *statement, int position) const
{
    if (auto number = std::get_if<qint64>(&held_))
        sqlite3_bind_int64(statement, position, *number);
    else if (auto real = std::get_if<double>(&held_))
        sqlite3_bind_double(statement, position, *real);
    else if (auto text = std::get_if<QString>(&held_)) {
        const QByteArray bytes = text->toUtf8();
        sqlite3_bind_text(statement, position, bytes.constData(), int(bytes.size()), SQLITE_TRANSIENT);
    } else
        sqlite3_bind_null(statement, position);
}

// ---- rows

Rows::Rows(std::shared_ptr<sqlite3> connection, sqlite3_stmt *statement)
    : connection_(std::move(connection)), statement_(statement)
{
}

Rows::Rows(Rows &&other) noexcept
    : connection_(std::move(other.connection_)), statement_(std::exchange(other.statement_, nullptr))
{
}

Rows::~Rows() { sqlite3_finalize(statement_); }

bool Rows::next()
{
    const int result = sqlite3_step(statement_);
    if (result != SQLITE_ROW && result != SQLITE_DONE) throw lastError(connection_.get());
    return result == SQLITE_ROW;
}

int Rows::columns() const { return sqlite3_column_count(statement_); }
const char *Rows::name(int column) const { return sqlite3_column_name(statement_, column); }

int Rows::find(const char *column, int guess) const
{
    const int count = columns();
    for (int i = 0; i < count; ++i) {
        const int at = (guess + i) % count;
        if (qstricmp(name(at), column) == 0) return at;
    }
    return -1;
}

int Rows::named(const char *column) const
{
    const int at = find(column);
    if (at < 0) throw DbError(SQLITE_ERROR, QString("no such column: %1").arg(column));
    return at;
}

bool Rows::isNull(int column) const { return sqlite3_column_type(statement_, column) == SQLITE_NULL; }
qint64 Rows::number(int column) const { return sqlite3_column_int64(statement_, column); }
double Rows::real(int column) const { return sqlite3_column_double(statement_, column); }

QString Rows::text(int column) const
{
    const auto *bytes = reinterpret_cast<const char *>(sqlite3_column_text(statement_, column));
    return QString::fromUtf8(bytes, sqlite3_column_bytes(statement_, column));
}

// ---- databases

static std::shared_ptr<sqlite3> connect(const QString &path, int flags = SQLITE_OPEN_READWRITE)
{
    sqlite3 *opened = nullptr;
    const int result = sqlite3_open_v2(path.toUtf8().constData(), &opened, flags, nullptr);
    std::shared_ptr<sqlite3> connection(opened, sqlite3_close_v2);
    if (result != SQLITE_OK) throw DbError(result, QString("%1: %2").arg(path, sqlite3_errstr(result)));
    sqlite3_extended_result_codes(opened, 0);
    sqlite3_busy_timeout(opened, waitForLock);
    return connection;
}

// The empty layout of a yearly or monthly database: the same name without its four digits.
static QString layoutOf(const QString &path)
{
    static const QRegularExpression period("^(.*[^0-9])[0-9]{4}(\\.[^./]*)$");
    const auto match = period.match(path);
    return match.hasMatch() ? Paths::real(match.captured(1) + match.captured(2)) : QString();
}

static QString temporaryBeside(const QString &path)
{
    return path + '.' + QUuid::createUuid().toString(QUuid::Id128).left(12);
}

// The file to open for this name. Starts the file of a new period when it is to be written.
static QString fileFor(const QString &name, Database::Mode mode)
{
    const QString path = Paths::database(name);
    if (QFileInfo(path).isFile()) return path;
    const QString layout = layoutOf(path);
    if (layout.isEmpty() || !QFileInfo(layout).isFile())
        throw DbError(DbError::Missing, QString("'%1' 파일이 없습니다.").arg(path.isEmpty() ? name : path));
    if (mode == Database::ReadOnly) return layout;

    // Two workstations may start the month in the same second: a rename never replaces, so one of them wins
    // and both go on with the same file.
    const QString fresh = temporaryBeside(path);
    if (!QFile::copy(layout, fresh)) throw DbError(DbError::Missing, QString("'%1' 파일을 만들 수 없습니다.").arg(path));
    QFile::setPermissions(fresh, QFile::permissions(fresh) | QFile::ReadOwner | QFile::WriteOwner);
    if (!QFile::rename(fresh, path)) QFile::remove(fresh);
    if (!QFileInfo(path).isFile()) throw DbError(DbError::Missing, QString("'%1' 파일을 만들 수 없습니다.").arg(path));
    return path;
}

Database::Database(const QString &path, Mode mode) : path_(fileFor(path, mode)), mode_(mode)
{
    connection_ = connect(path_);
    // Not opened read-only: the next reader after a computer that died in mid-save must be able to undo
    // what that one left half done.
    if (mode == ReadOnly) run("pragma query_only = 1");
}

QList<Database> Database::together(const QStringList &paths)
{
    QStringList files;
    for (const QString &path : paths) files += fileFor(path, Shared);
    // Everybody takes the locks in the same order, so two savers wait for each other and never for ever.
    QStringList ordered = files;
    ordered.removeDuplicates();
    ordered.sort();

    const auto connection = connect(ordered.first());
    QList<Database> databases;
    for (qsizetype i = 1; i < ordered.size(); ++i) {
        Database main;
        main.connection_ = connection;
        main.run(QString("attach ? as also%1").arg(i), {ordered[i]});
    }
    for (const QString &file : files) {
        Database database;
        database.connection_ = connection;
        const qsizetype place = ordered.indexOf(file);
        if (place > 0) database.schema_ = "also" + QByteArray::number(place);
        database.path_ = file;
        database.mode_ = Shared;
        databases += database;
    }
    return databases;
}

Database Database::create(const QString &path)
{
    Database database;
    database.path_ = Paths::database(path);
    database.mode_ = Shared;
    if (QFileInfo::exists(database.path_))
        throw DbError(DbError::KeyTaken, QString("'%1' 파일이 이미 있습니다.").arg(database.path_));
    QDir().mkpath(QFileInfo(database.path_).path());
    database.connection_ = connect(database.path_, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
    return database;
}

// {table} becomes "schema"."table".
static QByteArray qualified(const QString &sql, const QByteArray &schema)
{
    QByteArray text = sql.toUtf8();
    text.replace("{", '"' + schema + "\".\"");
    text.replace("}", "\"");
    return text;
}

sqlite3_stmt *Database::prepare(const QString &sql, const Values &values) const
{
    const QByteArray text = qualified(sql, schema_);
    sqlite3_stmt *statement = nullptr;
    if (sqlite3_prepare_v2(connection_.get(), text.constData(), int(text.size()), &statement, nullptr) != SQLITE_OK)
        throw lastError(connection_.get());
    for (qsizetype i = 0; i < values.size(); ++i) values[i].bind(statement, int(i + 1));
    return statement;
}

Rows Database::rows(const QString &sql, const Values &values) const
{
    return Rows(connection_, prepare(sql, values));
}

int Database::run(const QString &sql, const Values &values) const
{
    Rows(connection_, prepare(sql, values)).next();
    return sqlite3_changes(connection_.get());
}

bool Database::hasTable(const QString &table) const
{
    return rows("select 1 from {sqlite_master} where type = 'table' and name = ? collate nocase", {table}).next();
}

QStringList Database::indexColumns(const QString &table, const QString &index) const
{
    QStringList columns;
    const QString sql = QString("pragma \"%1\".index_info(\"%2\")").arg(QString(schema_), indexName(table, index));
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
    sqlite3 *connection = database.connection_.get();
    if (!sqlite3_get_autocommit(connection)) return; // part of the transaction around it
    database.run(database.mode_ == Database::Exclusive ? "begin exclusive" : "begin immediate");
    connection_ = database.connection_;
}

Transaction::~Transaction()
{
    if (connection_) sqlite3_exec(connection_.get(), "rollback", nullptr, nullptr, nullptr);
}

void Transaction::commit()
{
    if (!connection_) return;
    if (sqlite3_exec(connection_.get(), "commit", nullptr, nullptr, nullptr) != SQLITE_OK)
        throw lastError(connection_.get());
    connection_.reset();
}

// ---- copies

void copyDatabase(const QString &from, const QString &to)
{
    const QString source = Paths::database(from);
    const QString target = Paths::database(to);
    const QString fresh = temporaryBeside(target);
    const QDateTime time = QFileInfo(source).lastModified();
    try {
        const auto reading = connect(source);
        const auto writing = connect(fresh, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
        sqlite3_backup *backup = sqlite3_backup_init(writing.get(), "main", reading.get(), "main");
        if (!backup) throw lastError(writing.get());
        int result = sqlite3_backup_step(backup, -1);
        for (int waited = 0; (result == SQLITE_BUSY || result == SQLITE_LOCKED) && waited < waitForLock; waited += 50) {
            sqlite3_sleep(50);
            result = sqlite3_backup_step(backup, -1);
        }
        sqlite3_backup_finish(backup);
        if (result != SQLITE_DONE) throw DbError(result, QString("%1: %2").arg(source, sqlite3_errstr(result)));
    } catch (...) {
        QFile::remove(fresh);
        throw;
    }
    QFile copy(fresh);
    if (copy.open(QFile::ReadWrite)) copy.setFileTime(time, QFile::FileModificationTime);
    copy.close();
    // POSIX replaces in one step; elsewhere the old copy goes only once the new one is complete.
    if (std::rename(QFile::encodeName(fresh).constData(), QFile::encodeName(target).constData()) != 0) {
        QFile::remove(target);
        if (!QFile::rename(fresh, target)) throw DbError(DbError::Missing, QString("'%1' 파일을 쓸 수 없습니다.").arg(target));
    }
}
