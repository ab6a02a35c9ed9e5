#pragma once
#include "platform/paths.h"

#include <QElapsedTimer>
#include <functional>
#include <sqlite3.h>

// What the benchmarks of a month measure with: milliseconds, and SQLite by itself.

inline double timeOf(const std::function<void()> &work)
{
    QElapsedTimer watch;
    watch.start();
    work();
    return watch.nsecsElapsed() / 1e6;
}

struct Plain {
    sqlite3 *handle = nullptr;
    explicit Plain(const QString &path)
    {
        sqlite3_open(qUtf8Printable(Paths::database(path)), &handle);
        run("begin");
    }
    ~Plain()
    {
        run("commit");
        sqlite3_close(handle);
    }
    // Every cell is fetched.
    void run(const QString &sql) const
    {
        const auto take = [](void *, int, char **, char **) { return 0; };
        if (sqlite3_exec(handle, qUtf8Printable(sql), take, nullptr, nullptr))
            qFatal("%s", sqlite3_errmsg(handle));
    }
};
