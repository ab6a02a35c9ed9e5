#include "platform/database.h"
#include "platform/paths.h"

#include <QDir>
#include <QElapsedTimer>
#include <QProcess>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTest>
#include <QThread>

// Several processes on the same databases. This program starts itself as the savers. A run of a minute:
//     CLINIC_SECONDS=60 CLINIC_ROUNDS=1000 ./test_saving
static const QStringList names{"list.mdb", "chart.mdb", "asks.mdb"};

static QList<Database> openAll(const QString &folder)
{
    QStringList paths;
    Paths::setDrives(folder);
    for (const QString &name : names) paths += "C:\\" + name;
    return Database::together(paths);
}

// Takes the next number and stores a row under it, in every database, and says so after each save.
static int save(const QString &folder, const QString &saver, double seconds)
{
    QElapsedTimer timer;
    timer.start();
    const QString text = QString("a visit's record ").repeated(500);
    int busy = 0;
    while (timer.elapsed() < seconds * 1000) {
        try {
            const QList<Database> databases = openAll(folder);
            Transaction step(databases.first());
            qint64 number = 0;
            for (const Database &database : databases) {
                Rows last = database.rows("select No from {last}");
                last.next();
                number = last.number(0) + 1;
                database.run("update {last} set No = ?", {number});
                database.run("insert into {saved} (No, Saver, Nm) values (?, ?, ?)", {number, saver, text});
                database.run("update {saved} set Nm = Nm || '.' where No > ?", {number - 20});
            }
            step.commit();
            printf("%lld\n", number);
            fflush(stdout);
        } catch (const DbError &error) {
            if (error.number != DbError::Busy) return printf("%s\n", error.what()), 1;
            ++busy;
        }
    }
    fprintf(stderr, "%d", busy);
    return 0;
}

class TestSaving : public QObject
{
    Q_OBJECT
    QTemporaryDir folder_;

    static void layOut(const QString &folder)
    {
        Paths::setDrives(folder);
        for (const QString &name : names) {
            const Database database = Database::create("C:\\" + name);
            database.run("create table {last} (No integer)");
            database.run("insert into {last} values (0)");
            database.run("create table {saved} (No integer, Saver text, Nm text)");
            database.run("create unique index {saved_key} on saved (No)");
        }
    }
    static void startSaver(QProcess &process, const QString &folder, const QString &name, double seconds)
    {
        process.start(QCoreApplication::applicationFilePath(),
                      {"save", folder, name, QString::number(seconds)});
    }
    // The last number stored in a database; -1 when the database is not whole.
    static qint64 lastNumber(const QString &path)
    {
        const Database database(path);
        Rows check = database.rows("pragma integrity_check");
        Rows row = database.rows(
            "select No, (select count(*) from {saved}), (select max(No) from {saved}) from {last}");
        const bool whole = check.next() && check.text(0) == "ok" && row.next() &&
                           row.number(0) == row.number(1) && row.number(0) == row.number(2);
        return whole ? row.number(0) : -1;
    }
    static QList<qint64> lastNumbers(const QString &folder)
    {
        Paths::setDrives(folder);
        QList<qint64> numbers;
        for (const QString &name : names) numbers += lastNumber("C:\\" + name);
        return numbers;
    }

private slots:
    void nothingIsLost()
    {
        const double seconds = qEnvironmentVariable("CLINIC_SECONDS", "2").toDouble();
        const QString folder = folder_.filePath("many");
        layOut(folder);
        QProcess savers[4];
        for (int i = 0; i < 4; ++i) startSaver(savers[i], folder, QString::number(i), seconds);
        QList<qint64> saved;
        for (QProcess &saver : savers) {
            QVERIFY(saver.waitForFinished(int(seconds * 1000) + 60000));
            const QList<QByteArray> lines = saver.readAllStandardOutput().trimmed().split('\n');
            QVERIFY2(saver.exitCode() == 0, lines.last());
            for (const QByteArray &line : lines) saved += line.toLongLong();
            qInfo() << lines.size() << "saved," << saver.readAllStandardError()
                    << "times told to wait longer";
        }
        std::sort(saved.begin(), saved.end());
        for (qsizetype i = 0; i < saved.size(); ++i) QCOMPARE(saved[i], i + 1);
        QCOMPARE(lastNumbers(folder), QList<qint64>(names.size(), saved.size()));
    }

    void aCopyIsWholeWhileOthersWrite()
    {
        const QString folder = folder_.filePath("copied");
        layOut(folder);
        QProcess savers[2];
        for (QProcess &saver : savers) startSaver(saver, folder, "busy", 2);
        QVERIFY(savers[0].waitForReadyRead(30000));
        qint64 last = 0;
        while (savers[0].state() == QProcess::Running) {
            copyDatabase("C:\\list", "C:\\copy");
            const qint64 copied = lastNumber("C:\\copy");
            QVERIFY(copied >= last);
            last = copied;
            savers[0].waitForFinished(1);
        }
        QVERIFY(last > 0 && savers[1].waitForFinished());
        copyDatabase("C:\\list", "C:\\copy");
        QCOMPARE(QFileInfo(folder + "/c/copy.mdb").lastModified(),
                 QFileInfo(folder + "/c/list.mdb").lastModified());
        QCOMPARE(QDir(folder + "/c").entryList({"copy*"}, QDir::Files), QStringList{"copy.mdb"});
    }

    // Whatever moment a computer dies in, all databases are as before the save or as after it.
    void aKilledSaverLeavesNothingHalf()
    {
        const int rounds = qEnvironmentVariable("CLINIC_ROUNDS", "15").toInt();
        QString folder = folder_.filePath("killed");
        layOut(folder);
        int halfway = 0;
        const auto unfinished = [&] { return QDir(folder + "/c").entryList({"*-mj*"}, QDir::Files).size(); };
        for (int round = 0; round < rounds; ++round) {
            const qsizetype before = unfinished();
            QProcess saver;
            startSaver(saver, folder, "killed", 60);
            QVERIFY(saver.waitForReadyRead(30000));
            QThread::usleep(QRandomGenerator::global()->bounded(30000));
            saver.kill();
            saver.waitForFinished();
            halfway += unfinished() > before;
            const qint64 told = saver.readAllStandardOutput().trimmed().split('\n').last().toLongLong();
            // The next one to open them is another computer, which sees them at another path.
            const QString old = std::exchange(folder, folder_.filePath("seen%1").arg(round));
            QVERIFY(QDir().rename(old, folder));
            const QList<qint64> found = lastNumbers(folder);
            QCOMPARE(found, QList<qint64>(names.size(), found.first()));
            QVERIFY(found.first() == told || found.first() == told + 1);
        }
        qInfo() << halfway << "of" << rounds << "died in the middle of a commit";
    }
};

int main(int argc, char *argv[])
{
    if (argc == 5 && QByteArray(argv[1]) == "save") {
        QCoreApplication application(argc, argv);
        return save(argv[2], argv[3], atof(argv[4]));
    }
    QCoreApplication application(argc, argv);
    TestSaving test;
    return QTest::qExec(&test, argc, argv);
}
#include "saving.moc"
