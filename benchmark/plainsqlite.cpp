#include "benchmark/plainsqlite.h"

#include "platform/failure.h"

#include <QFile>
#include <QHash>
#include <algorithm>
#include <cstdio>
#include <cstring>
#include <sqlite3.h>
#include <unistd.h>

// ---- listening

class Listener
{
public:
    static inline Listener *current = nullptr;

    explicit Listener(PlainSqlite &heard) : heard_(heard)
    {
        current = this;
        sqlite3_auto_extension(reinterpret_cast<void (*)()>(opened));
    }
    ~Listener()
    {
        sqlite3_reset_auto_extension();
        for (sqlite3 *file : files_.keys()) sqlite3_trace_v2(file, 0, nullptr, nullptr), closed(file);
        current = nullptr;
    }

    void copied(sqlite3 *from, sqlite3 *to)
    {
        heard_.steps_.push_back(PlainSqlite::Copy{files_[from], files_[to]});
    }

private:
    using Statement = PlainSqlite::Statement;

    static int opened(sqlite3 *file, char **, const sqlite3_api_routines *)
    {
        PlainSqlite &heard = current->heard_;
        current->files_[file] = heard.files_;
        heard.steps_.push_back(PlainSqlite::Open{heard.files_++, sqlite3_db_filename(file, "main")});
        const unsigned all = SQLITE_TRACE_STMT | SQLITE_TRACE_ROW | SQLITE_TRACE_PROFILE | SQLITE_TRACE_CLOSE;
        return sqlite3_trace_v2(file, all, traced, nullptr);
    }

    static int traced(unsigned event, void *, void *subject, void *text)
    {
        auto *statement = static_cast<sqlite3_stmt *>(subject);
        if (event == SQLITE_TRACE_CLOSE)
            current->closed(static_cast<sqlite3 *>(subject));
        else if (event == SQLITE_TRACE_STMT && text == sqlite3_sql(statement)) // else one of SQLite's own
            current->began(statement);
        else if (!current->running_.contains(statement))
            return 0;
        else if (event == SQLITE_TRACE_ROW)
            ++current->at(current->running_[statement]).rows;
        else if (event == SQLITE_TRACE_PROFILE)
            current->at(current->running_.take(statement)).toItsEnd = !sqlite3_stmt_busy(statement);
        return 0;
    }

    Statement &at(size_t step) { return std::get<Statement>(heard_.steps_[step]); }
    void closed(sqlite3 *file) { heard_.steps_.push_back(PlainSqlite::Close{files_.take(file)}); }

    void began(sqlite3_stmt *statement)
    {
        const QByteArray sql = sqlite3_sql(statement);
        if (!texts_.contains(sql)) {
            texts_[sql] = int(heard_.texts_.size());
            heard_.texts_.push_back(sql);
        }
        running_[statement] = heard_.steps_.size();
        heard_.steps_.push_back(
            Statement{files_[sqlite3_db_handle(statement)], texts_[sql], valuesOf(statement)});
    }

    // SQLite tells them only as a second text of the statement, which has a literal in place of each "?".
    static decltype(Statement::values) valuesOf(sqlite3_stmt *statement)
    {
        decltype(Statement::values) values(sqlite3_bind_parameter_count(statement));
        char *const expanded = sqlite3_expanded_sql(statement);
        const char *marked = sqlite3_sql(statement), *filled = expanded;
        for (int highest = 0; *marked;) {
            if (*marked == *filled) {
                ++marked, ++filled;
                continue;
            }
            const size_t digits = std::strspn(++marked, "0123456789");
            const int number = digits ? std::atoi(marked) : highest + 1;
            marked += digits;
            highest = std::max(highest, number);
            values.at(number - 1) = takeLiteral(filled);
        }
        sqlite3_free(expanded);
        return values;
    }

    static decltype(Statement::values)::value_type takeLiteral(const char *&at)
    {
        if (*at == 'N') return at += std::strlen("NULL"), std::monostate();
        if (*at == '\'') {
            QByteArray text = "";
            while (*++at != '\'' || *++at == '\'') text += *at;
            return text;
        }
        const QByteArray number(at, qsizetype(std::strspn(at, "0123456789+-.e")));
        at += number.size();
        if (number.contains('.')) return number.toDouble();
        return number.toLongLong();
    }

    PlainSqlite &heard_;
    QHash<sqlite3 *, int> files_;
    QHash<QByteArray, int> texts_;
    QHash<sqlite3_stmt *, size_t> running_; // their steps
};

// A copy is no statement, so the linker leads it past here.
extern "C" sqlite3_backup *__real_sqlite3_backup_init(sqlite3 *, const char *, sqlite3 *, const char *);
extern "C" sqlite3_backup *__wrap_sqlite3_backup_init(sqlite3 *to, const char *toName, sqlite3 *from,
                                                      const char *fromName)
{
    if (Listener::current) Listener::current->copied(from, to);
    return __real_sqlite3_backup_init(to, toName, from, fromName);
}

PlainSqlite::PlainSqlite(const std::function<void()> &operation)
{
    const Listener listener(*this);
    operation();
}

int PlainSqlite::statements() const
{
    return int(
        std::ranges::count_if(steps_, [](auto &step) { return std::holds_alternative<Statement>(step); }));
}

// ---- playing

class Player
{
public:
    explicit Player(const PlainSqlite &heard) : texts_(heard.texts_), files_(heard.files_) {}

    void operator()(const PlainSqlite::Open &open)
    {
        const int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX;
        sqlite3_open_v2(open.path, &files_[open.file].handle, flags, nullptr);
    }

    void operator()(const PlainSqlite::Statement &step)
    {
        File &file = files_[step.file];
        sqlite3_stmt *&statement = file.prepared[step.text];
        if (!statement) sqlite3_prepare_v2(file.handle, texts_[step.text], -1, &statement, nullptr);
        for (int i = 0; i < int(step.values.size()); ++i)
            std::visit([&](const auto &value) { bind(statement, i + 1, value); }, step.values[i]);
        int rows = 0;
        for (; rows < step.rows && sqlite3_step(statement) == SQLITE_ROW; ++rows) fetch(statement);
        if (rows < step.rows || (step.toItsEnd && sqlite3_step(statement) != SQLITE_DONE))
            throw Failure(QString("%1: %2").arg(texts_[step.text], sqlite3_errmsg(file.handle)));
        sqlite3_reset(statement);
    }

    // It grows under its name with a further ending, and takes its place once it is on the disk.
    void operator()(const PlainSqlite::Copy &copy)
    {
        sqlite3 *to = files_[copy.to].handle;
        sqlite3_backup *backup = sqlite3_backup_init(to, "main", files_[copy.from].handle, "main");
        sqlite3_backup_step(backup, -1);
        if (sqlite3_backup_finish(backup) != SQLITE_OK) throw Failure(sqlite3_errmsg(to));
        const QByteArray name = sqlite3_db_filename(to, "main");
        if (QFile file(name); file.open(QFile::ReadWrite)) fsync(file.handle());
        std::rename(name, name.left(name.lastIndexOf('.')));
    }

    void operator()(const PlainSqlite::Close &close)
    {
        const File file = std::move(files_[close.file]);
        for (sqlite3_stmt *statement : file.prepared) sqlite3_finalize(statement);
        sqlite3_close(file.handle);
    }

private:
    static void bind(sqlite3_stmt *statement, int at, std::monostate) { sqlite3_bind_null(statement, at); }
    static void bind(sqlite3_stmt *statement, int at, qint64 number)
    {
        sqlite3_bind_int64(statement, at, number);
    }
    static void bind(sqlite3_stmt *statement, int at, double real)
    {
        sqlite3_bind_double(statement, at, real);
    }
    static void bind(sqlite3_stmt *statement, int at, const QByteArray &text)
    {
        sqlite3_bind_text(statement, at, text.constData(), int(text.size()), SQLITE_STATIC);
    }

    static void fetch(sqlite3_stmt *statement)
    {
        for (int column = 0, columns = sqlite3_column_count(statement); column < columns; ++column)
            if (sqlite3_column_type(statement, column) == SQLITE_TEXT)
                sqlite3_column_text(statement, column);
            else
                sqlite3_column_double(statement, column);
    }

    struct File {
        sqlite3 *handle = nullptr;
        QHash<int, sqlite3_stmt *> prepared;
    };
    const std::vector<QByteArray> &texts_;
    std::vector<File> files_;
};

void PlainSqlite::replay() const
{
    Player player(*this);
    for (const auto &step : steps_) std::visit(player, step);
}
