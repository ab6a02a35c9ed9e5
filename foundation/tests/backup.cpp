#include "foundation/backup.h"
#include "foundation/tests/sampleclinic.h"
#include "platform/database.h"
#include "platform/paths.h"

#include <QTest>
#include <future>

class TestBackup : public QObject
{
    Q_OBJECT
    static QStringList copies(const QString &folder)
    {
        return QDir(Paths::real(folder)).entryList(QDir::Files, QDir::Name);
    }
    static void backUp(SampleClinic &clinic, Answer answer = Answer::Yes)
    {
        clinic.prompts.asked.clear();
        clinic.prompts.answers = {answer};
        BackupDatabases([](const QString &) {});
    }

    static void everyDayTo(const QString &folder)
    {
        Settings::current().setSetup(47, folder);
        Settings::current().setSetup(72, folder);
        QVERIFY(QDir().mkpath(Paths::real(folder)));
    }
    static void write(const QString &name)
    {
        Database("C:\\Clinic\\" + name, Database::Shared).run("pragma user_version = 1");
    }

private slots:
    void folderOfTheDay_data()
    {
        QTest::addColumn<int>("day");
        QTest::addColumn<QString>("odd");
        QTest::addColumn<QString>("even");
        QTest::addColumn<QString>("used");
        QTest::newRow("odd") << 15 << "C:\\B1"
                             << "C:\\B2"
                             << "C:\\B1";
        QTest::newRow("even") << 16 << "C:\\B1"
                              << "C:\\B2"
                              << "C:\\B2";
        QTest::newRow("only the other") << 15 << ""
                                        << "C:\\B2"
                                        << "C:\\B2";
        QTest::newRow("none") << 15 << ""
                              << ""
                              << "";
    }
    void folderOfTheDay()
    {
        QFETCH(int, day);
        QFETCH(QString, odd);
        QFETCH(QString, even);
        QFETCH(QString, used);
        SampleClinic clinic;
        Clock::setNow(QDateTime(QDate(2026, 3, day), QTime(19, 0)));
        Settings::current().setSetup(47, odd);
        Settings::current().setSetup(72, even);
        for (const char *folder : {"C:\\B1", "C:\\B2"}) QVERIFY(QDir().mkpath(Paths::real(folder)));
        backUp(clinic);
        QCOMPARE(clinic.prompts.texts(), used.isEmpty() ? QStringList() : QStringList("Backup을 할까요?"));
        for (const char *folder : {"C:\\B1", "C:\\B2"})
            QCOMPARE(copies(folder).contains("person.mdb", Qt::CaseInsensitive), used == folder);
    }

    // Of every year and month: what is over is still corrected and claimed.
    void onlyWhatChanged()
    {
        SampleClinic clinic;
        everyDayTo("C:\\B");
        for (const char *name : {"LIST2025", "CHART2602", "CHART2603", "PS2602", "ERRHan2603"}) write(name);
        copyDatabase("C:\\Clinic\\ASK", "C:\\Clinic\\ASKRE2602"); // supplementary claims
        copyDatabase("C:\\Clinic\\LIST", "C:\\Clinic\\edino");    // the numbers of claim files
        backUp(clinic, Answer::No);
        QVERIFY(copies("C:\\B").isEmpty());
        backUp(clinic);
        for (const char *name :
             {"PERSON", "LIST2025", "CHART2602", "CHART2603", "PS2602", "ERRHan2603", "ASKRE2602", "edino"})
            QVERIFY2(copies("C:\\B").contains(QString("%1.mdb").arg(name)), name);
        QVERIFY(!copies("C:\\B").contains("CHART.mdb"));

        // A copy with its source's time is the present one, so these broken ones would stay. A FAT disk
        // rounds it.
        QTest::qSleep(20);
        write("CHART2603");
        for (const auto &[name, later] : {std::pair{"PERSON", 0}, {"CHART2603", 0}, {"CHART2602", 1900}}) {
            QFile copy(Paths::real(QString("C:\\B\\%1.mdb").arg(name)));
            const QDateTime time = QFileInfo(copy).lastModified().addMSecs(later);
            QVERIFY(copy.open(QFile::ReadWrite) && copy.resize(0) &&
                    copy.setFileTime(time, QFile::FileModificationTime));
        }
        backUp(clinic);
        for (const char *same : {"PERSON", "CHART2602"})
            QCOMPARE(QFileInfo(Paths::real(QString("C:\\B\\%1.mdb").arg(same))).size(), 0);
        QVERIFY(Database("C:\\B\\CHART2603").hasTable("slip"));
    }

    void aDamagedFileReplacesNoCopy()
    {
        SampleClinic clinic;
        everyDayTo("C:\\B");
        write("PS2603");
        backUp(clinic);
        QTest::qSleep(20);
        QFile emptied(Paths::real("C:\\Clinic\\LAB.mdb")), overwritten(Paths::real("C:\\Clinic\\PS2603.mdb"));
        QVERIFY(emptied.resize(0));
        QVERIFY(overwritten.open(QFile::ReadWrite) && overwritten.seek(2 * 4096));
        QCOMPARE(overwritten.write(QByteArray(4096, 'x')), 4096);
        overwritten.close();
        backUp(clinic);
        for (const char *name : {"LAB", "PS2603"})
            QVERIFY(clinic.prompts.texts().last().contains(QString("(C:\\Clinic\\%1.mdb)").arg(name)));
        QVERIFY(Database("C:\\B\\LAB").hasTable("lab_setup"));
        QVERIFY(Database("C:\\B\\PS2603").rows("pragma quick_check").next());
        QCOMPARE(copies("C:\\B").filter(".new"), QStringList());
    }

    // Somebody deleted the month, and the next save began it again.
    void aFileThatBeganAnewReplacesNoCopy()
    {
        SampleClinic clinic;
        everyDayTo("C:\\B");
        for (const char *name : {"CHART2603", "ASK2603"}) {
            write(name);
            Database(QString("C:\\Clinic\\") + name, Database::Shared)
                .run("create table many as select zeroblob(90000) as Nm");
        }
        backUp(clinic);
        for (const char *name : {"CHART2603", "ASK2603"}) {
            QVERIFY(QFile::remove(Paths::real(QString("C:\\Clinic\\%1.mdb").arg(name))));
            std::async(std::launch::async, [&] { write(name); }).get(); // a workstation that never saw it
        }
        backUp(clinic);
        const QStringList kept = copies("C:\\B").filter(".mdb.");
        QCOMPARE(kept, QStringList("CHART2603.mdb.20260316-100000")); // claims are built anew
        QVERIFY(clinic.prompts.texts().last().contains(kept.first()));
        QVERIFY(Database("C:\\B\\" + kept.first()).hasTable("many"));
        QVERIFY(!Database("C:\\B\\CHART2603").hasTable("many"));
    }

    // The dentist's charts are called as the clinic's are.
    void everyDepartmentHasItsOwnCopies()
    {
        SampleClinic clinic;
        for (const char *path : {"C:\\Clinic\\CHART2603", "C:\\Clinic\\Dental\\CHART2603"}) {
            const Database chart(path, Database::Shared);
            chart.run("create table whose (Nm text)");
            chart.run("insert into whose values (?)", {path});
        }
        Settings::current().setSetup(72, "C:\\B");
        QVERIFY(QDir().mkpath(Paths::real("C:\\B")));
        backUp(clinic);
        QCOMPARE(clinic.prompts.texts(), QStringList("Backup을 할까요?"));
        QVERIFY(Database("C:\\B\\CHECKUP").hasTable("list"));
        for (const char *path : {"CHART2603", "Dental\\CHART2603"}) {
            const Database copy(QString("C:\\B\\") + path);
            Rows whose = copy.rows("select Nm from whose");
            QVERIFY(whose.next());
            QCOMPARE(whose.text(0), QString("C:\\Clinic\\") + path);
        }
    }

    void whatFailedIsTold()
    {
        SampleClinic clinic;
        Settings::current().setSetup(72, "E:\\NoDisk");
        backUp(clinic);
        QCOMPARE(clinic.prompts.texts().last(), "'E:\\NoDisk' 폴더가 없습니다.");

        Settings::current().setSetup(72, "C:\\B");
        QVERIFY(QDir().mkpath(Paths::real("C:\\B")));
        QFile broken(Paths::real("C:\\Clinic\\BANG.mdb"));
        QVERIFY(broken.open(QFile::WriteOnly) && broken.write(QByteArray(5000, 'x')) == 5000);
        broken.close();
        backUp(clinic);
        QCOMPARE(clinic.prompts.asked.size(), 2);
        QVERIFY(clinic.prompts.texts().last().endsWith("\r\n(C:\\Clinic\\BANG.mdb)"));
        QVERIFY(!copies("C:\\B").contains("BANG.mdb"));
        QVERIFY(copies("C:\\B").contains("XRAY.mdb")); // the ones after it too

        // The server is away, and the folder in its place is empty.
        QVERIFY(QDir().rename(Paths::real("C:\\Clinic"), Paths::real("C:\\Elsewhere")));
        backUp(clinic);
        QVERIFY(clinic.prompts.texts().last().startsWith("백업할 자료가 없습니다."));
    }
};

QTEST_GUILESS_MAIN(TestBackup)
#include "backup.moc"
