#pragma once
#include <QList>
#include <QString>
#include <functional>
#include <memory>

// Something that a user waits for. It can be done again and again, and leaves the clinic as good as it was.
struct Wait {
    QString what;
    std::function<void()> work;        // throws Failure when it didn't do what it says
    std::function<void()> before = {}; // each time, and not measured
};

// One of the three programs with its main window open, in the LargeClinic at work.
class ProgramAtWork
{
public:
    static std::unique_ptr<ProgramAtWork> start(const QString &program); // "reception", "chart" or "claims"
    virtual ~ProgramAtWork() = default;

    virtual QList<Wait> waits() = 0;
};
