#include "platform/database.h"
#include "platform/promptscript.h"

#include <QAbstractEventDispatcher>
#include <QEventLoop>
#include <QTemporaryDir>
#include <QTest>
#include <future>
#include <sqlite3.h>

class TestReading : public QObject
{
    Q_OBJECT
    std::optional<QTemporaryDir> folder_;
    QString path(const char *name) const { return folder_->filePath(name) + ".mdb"; }

    // Another workstation, which doesn't wait for a lock.
    bool otherCan(const char *name, const char *sql) const
    {
        sqlite3 *handle = nullptr;
        sqlite3_open(path(name).toUtf8().constData(), &handle);
        const int result = sqlite3_exec(handle, sql, nullptr, nullptr, nullptr);
        sqlite3_close(handle);
        return result == SQLITE_OK;
    }
    bool otherAdds(const char *name) const { return otherCan(name, "insert into visit values (1)"); }

    static qint64 visits(const Database &database)
    {
        Rows row = database.rows("select count(*) from {visit}");
        return row.next() ? row.number(0) : -1;
    }
    qint64 visits(const char *name) const { return visits(Database(path(name))); }
    static void add(const Database &database) { database.run("insert into {visit} values (1)"); }
    static bool isRunning(const std::future<void> &work)
    {
        return work.wait_for(std::chrono::milliseconds(1)) != std::future_status::ready;
    }

private slots:
    void init()
    {
        folder_.emplace();
        for (const char *name : {"chart", "list"})
            Database::create(path(name)).run("create table {visit} (No)");
    }

    // A link that leads nowhere is taken although it looks free, like the file that another workstation
    // begins between this one's look and its move.
    void aMonthIsNeverBegunOverAnother()
    {
        QVERIFY(QFile::link(path("theirs"), path("chart2603")));
        QVERIFY_THROWS_EXCEPTION(DbError, Database(path("chart2603"), Database::Shared));
        QVERIFY(!QFile::exists(path("theirs")));
        QCOMPARE(QDir(folder_->path()).entryList(QDir::Files), (QStringList{"chart.mdb", "list.mdb"}));
    }

    void anErrorNamesItsFile()
    {
        const auto said = [](const auto &operation) {
            try {
                operation();
            } catch (const DbError &error) {
                return error.text;
            }
            return QString();
        };
        const QStringList paths{path("chart"), path("list")};
        const QString list = '(' + paths[1] + ')';
        const QList<Database> both = Database::together(paths);
        QVERIFY(said([&] { both[1].run("delete from {nothing}"); }).endsWith(list));
        QVERIFY(
            said([&] { copyDatabase(paths[1], folder_->filePath("no/folder.mdb")); }).contains("no/folder"));
        QFile damaged(paths[1]);
        QVERIFY(damaged.open(QFile::ReadWrite) && damaged.write(QByteArray(4096, 'x')) == 4096);
        damaged.close();
        QVERIFY(said([&] { visits("list"); }).endsWith(list));
        QVERIFY(said([&] { Database::together(paths); }).endsWith(list));
        QVERIFY(said([&] { copyDatabase(paths[1], paths[0]); }).endsWith(list));
        QCOMPARE(visits("chart"), 0);
    }

    void aFileStaysAsItIsUntilTheOutermostEnds()
    {
        const Database openedBefore(path("list"));
        {
            const Reading outer;
            {
                const Reading inner;
                QCOMPARE(visits("chart"), 0);
            }
            QVERIFY(!otherAdds("chart"));
            QCOMPARE(visits(openedBefore), 0);
            QVERIFY(!otherAdds("list"));
        }
        QVERIFY(otherAdds("chart") && otherAdds("list"));
        QCOMPARE(visits(openedBefore), 1);
        QVERIFY(otherAdds("list"));
    }

    void othersSaveWhileTheUserThinks()
    {
        const PromptScript user;
        const Reading reading;
        const Database chart(path("chart"));
        QCOMPARE(visits(chart), 0);
        QCOMPARE(visits("list2027"), 0);
        ask("?");
        QVERIFY(QFile::copy(path("list"), path("list2027")) && otherAdds("list2027")); // the year's first
        QCOMPARE(visits("list2027"), 1);
        QVERIFY(otherAdds("chart"));
        QCOMPARE(visits(chart), 1);

        QEventLoop dialog;
        bool added = false;
        const auto meanwhile = [&] { added = otherAdds("chart"), dialog.quit(); };
        connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, &dialog,
                meanwhile);
        dialog.exec();
        QVERIFY(added);
    }

    void whatIsWrittenInsideIsReadNext()
    {
        const Reading reading;
        QCOMPARE(visits("chart2701"), 0); // no such month yet
        const Database month(path("chart2701"), Database::Shared);
        add(month);
        Transaction step(month);
        add(month);
        QCOMPARE(visits("chart2701"), 1); // this lock is in the commit's way
        step.commit();
        QCOMPARE(visits("chart2701"), 2);
    }

    void aMonthThatIsGoneIsNotOneThatNeverBegan()
    {
        QVERIFY(QFile::copy(path("chart"), path("chart2702")));
        QCOMPARE(visits("chart2703"), 0);
        add(Database(path("chart2703"), Database::Shared));
        for (const char *month : {"chart2702", "chart2703"}) { // found in the folder, and begun since
            QVERIFY(QFile::rename(path(month), path("away")));
            for (const Database::Mode mode : {Database::ReadOnly, Database::Shared})
                QVERIFY_THROWS_EXCEPTION(DbError, Database(path(month), mode));
            QVERIFY(QFile::rename(path("away"), path(month)));
            visits(month);
        }
    }

    void aLongRunLetsOthersSave()
    {
        const Reading run;
        QCOMPARE(visits("chart"), 0);
        auto other = std::async(std::launch::async, [&] { add(Database(path("chart"), Database::Shared)); });
        while (isRunning(other)) visits("chart");
        other.get();
        QCOMPARE(visits("chart"), 1);
    }

    // The saver has the chart and waits for the list, the reader has the list and wants the chart.
    void readerAndSaverDoNotWaitForEachOther()
    {
        const Reading reading;
        QCOMPARE(visits("list"), 0);
        auto other = std::async(std::launch::async, [&] {
            const QList<Database> databases = Database::together({path("chart"), path("list")});
            Transaction step(databases.first());
            for (const Database &database : databases) add(database);
            step.commit();
        });
        while (otherCan("chart", "select * from visit") && isRunning(other)) {
        }
        QCOMPARE(visits("chart"), 1);
        other.get();
    }
};

QTEST_GUILESS_MAIN(TestReading)
#include "reading.moc"
