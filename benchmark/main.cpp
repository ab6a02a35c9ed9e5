// benchmark [WORD...]
//
// Prints one table of what the users wait for, or of the rows that have one of the words in them. The clinics
// lie beside the program. Each program is measured in each clinic by a process of its own, which can also be
// started by hand; for a profiler it does its rows so many times and measures nothing:
//
//     benchmark --in large chart [--times 50] [WORD...]

#include "benchmark/largeclinic.h"
#include "benchmark/plainsqlite.h"
#include "benchmark/waits.h"
#include "foundation/messages/tests/stationlog.h"
#include "foundation/tests/sampleclinic.h"
#include "look/theme.h"
#include "platform/failure.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QProcess>
#include <cstdio>
#include <sys/syscall.h>
#include <unistd.h>

static const LargeClinic large{"large", 100'000, 300}, small{"small", 10'000, 30};

static QString folderOf(const QString &clinic) { return QApplication::applicationDirPath() + '/' + clinic; }

static void print(const QString &line)
{
    std::puts(qUtf8Printable(line));
    std::fflush(stdout);
}

// ---- one program in one clinic

// A commit waits for the disk, ours as long as plain SQLite's, and never twice alike: that would hide what a
// ratio is to show. So these two take the place of the system's, and keep count.
static qint64 nanosecondsOnDisk = 0;

static int flushed(long call, int file)
{
    QElapsedTimer timer;
    timer.start();
    const long result = syscall(call, file);
    nanosecondsOnDisk += timer.nsecsElapsed();
    return int(result);
}
extern "C" int fsync(int file) { return flushed(SYS_fsync, file); }
extern "C" int fdatasync(int file) { return flushed(SYS_fdatasync, file); }

// In milliseconds. Whatever else the computer does only adds time, so the least of several turns counts.
struct LeastTime {
    double whole = INFINITY, withoutDisk = INFINITY;

    void take(const Wait &wait, const std::function<void()> &work)
    {
        try {
            if (wait.before) wait.before();
            nanosecondsOnDisk = 0;
            QElapsedTimer timer;
            timer.start();
            work();
            const qint64 taken = timer.nsecsElapsed();
            whole = std::min(whole, double(taken) / 1e6);
            withoutDisk = std::min(withoutDisk, double(taken - nanosecondsOnDisk) / 1e6);
        } catch (const Failure &failure) {
            throw Failure(wait.what + ": " + failure.text);
        }
    }
};

static void measure(const Wait &wait)
{
    std::optional<PlainSqlite> plain;
    LeastTime().take(wait, [&] { plain.emplace(wait.work); });
    LeastTime ours, theirs;
    const QDeadlineTimer enough(1500);
    for (int turn = 0; turn < 2 || (turn < 100 && !enough.hasExpired()); ++turn) {
        ours.take(wait, wait.work);
        theirs.take(wait, [&] { plain->replay(); });
    }
    print(QString("%1\t%2\t%3\t%4 / %5\t%6")
              .arg(wait.what)
              .arg(ours.withoutDisk)
              .arg(theirs.withoutDisk)
              .arg(plain->files())
              .arg(plain->statements())
              .arg(ours.whole));
}

static int peakMegabytes()
{
    QFile status("/proc/self/status");
    if (!status.open(QFile::ReadOnly)) return 0;
    return QString(status.readAll()).section("VmHWM:", 1).section("kB", 0, 0).toInt() / 1024;
}

// Prints its peak memory, and then a line for each row: name, our time and plain SQLite's without the disk,
// the counts, and our whole time.
static void workIn(const QString &clinic, const QString &program, QStringList words)
{
    Theme::apply(*qApp);
    if (!QDir::setCurrent(folderOf(clinic) + '/' + program)) throw Failure("no such clinic or program");
    Workstation::load();
    Clock::setNow(QDateTime(LargeClinic::today, QTime(17, 30)));
    const PromptScript safeAnswers;
    if (!Settings::load()) throw Failure("the clinic has no settings");
    const StationLog station;

    const bool onlyWorks = words.removeOne("--times");
    const int times = onlyWorks && !words.isEmpty() ? words.takeFirst().toInt() : 1;
    const auto atWork = ProgramAtWork::start(program);
    QList<Wait> waits = atWork->waits();
    waits.removeIf([&](const Wait &wait) {
        return !words.isEmpty() &&
               std::ranges::none_of(words, [&](auto &word) { return wait.what.contains(word); });
    });
    for (const Wait &wait : waits)
        for (int i = 0; i < times; ++i) LeastTime().take(wait, wait.work);
    print(QString::number(peakMegabytes())); // before the listening takes its own
    if (!onlyWorks) std::ranges::for_each(waits, measure);
}

// ---- the table

static QStringList linesFrom(const LargeClinic &clinic, const QString &program, const QStringList &words)
{
    QProcess process;
    process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    process.start(QApplication::applicationFilePath(), QStringList{"--in", clinic.name, program} + words);
    if (!process.waitForFinished(-1) || process.exitStatus() != QProcess::NormalExit || process.exitCode())
        throw Failure(QString("%1 failed in the %2 clinic").arg(program, clinic.name));
    return QString(process.readAll()).split('\n', Qt::SkipEmptyParts);
}

static QString timeAndRatio(const QStringList &cells)
{
    const double whole = cells[4].toDouble(), ratio = cells[1].toDouble() / cells[2].toDouble();
    return QString("%1 | %2").arg(whole, 0, 'f', whole < 1 ? 2 : whole < 10 ? 1 : 0).arg(ratio, 0, 'f', 2);
}

static const char *const tableHead =
    R"(Two clinics of ten years: 100,000 patients and 300 visits a day, and a tenth of that. Today has 300 visits
in both. Times are the least of several turns, on a local disk, with the files in the system's cache.

The ratio is to plain SQLite: the operation's own statements are recorded with their values and run again
through the C interface, with the same opens, copies and commits, each prepared once and every column fetched.
The wait for the disk (fsync) is in the time, but on neither side of the ratio. A needless statement is on both
sides, and shows in the count. Rows that paint, price, merge, print or write do work that SQLite doesn't.

| waiting for | ms | ratio | a tenth: ms | ratio | opens / statements |
|---|--:|--:|--:|--:|--:|)";

static void printTable(const QStringList &words)
{
    for (const LargeClinic &clinic : {large, small}) clinic.layIn(folderOf(clinic.name));
    print(tableHead);
    for (const QString program : {"reception", "chart", "claims"}) {
        const QStringList inLarge = linesFrom(large, program, words),
                          inSmall = linesFrom(small, program, words);
        if (inLarge.size() < 2) continue;
        print(QString("| **%1**, peak memory | %2 MB | | %3 MB | | |").arg(program, inLarge[0], inSmall[0]));
        for (qsizetype row = 1; row < inLarge.size(); ++row) {
            const QStringList cells = inLarge[row].split('\t');
            print(QString("| %1 | %2 | %3 | %4 |")
                      .arg(cells[0], timeAndRatio(cells), timeAndRatio(inSmall[row].split('\t')), cells[3]));
        }
    }
}

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_LOGGING_RULES", "default.warning=false"); // of what the screen that isn't there can't do
    QApplication application(argc, argv);
    const QStringList arguments = application.arguments().mid(1);
    try {
        if (arguments.size() >= 3 && arguments[0] == "--in")
            workIn(arguments[1], arguments[2], arguments.mid(3));
        else
            printTable(arguments);
    } catch (const std::exception &error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
