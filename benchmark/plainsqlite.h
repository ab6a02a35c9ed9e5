#pragma once
#include <QByteArray>
#include <functional>
#include <variant>
#include <vector>

// What an operation asked of SQLite, to be asked again without anything of ours around it: the same files are
// opened, copied and closed, and the same statements run with the same values in the same transactions. Each
// statement is prepared once for an open file, and every column of every row is fetched.
class PlainSqlite
{
public:
    // Runs the operation and listens. Files that were open before aren't heard.
    explicit PlainSqlite(const std::function<void()> &operation);

    // The databases must be as the operation found them: throws Failure when a statement fails, or finds
    // other rows than it did then.
    void replay() const;

    int files() const { return files_; } // how often one was opened
    int statements() const;

private:
    friend class Listener;
    friend class Player;

    // Files and texts are counted from 0.
    struct Open {
        int file;
        QByteArray path;
    };
    struct Statement {
        int file, text;
        std::vector<std::variant<std::monostate, qint64, double, QByteArray>> values;
        int rows = 0;
        bool toItsEnd = false;
    };
    struct Copy {
        int from, to;
    };
    struct Close {
        int file;
    };

    std::vector<std::variant<Open, Statement, Copy, Close>> steps_;
    std::vector<QByteArray> texts_;
    int files_ = 0;
};
