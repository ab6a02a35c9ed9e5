#include "foundation/backup.h"
#include "foundation/tests/sampleclinic.h"
#include "platform/database.h"
#include "platform/paths.h"

#include <QTest>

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

    void onlyWhatChangedAndIsPresent()
    {
        SampleClinic clinic;
        Settings::current().setSetup(47, "C:\\B");
        Settings::current().setSetup(72, "C:\\B");
        QVERIFY(QDir().mkpath(Paths::real("C:\\B")));
        const auto write = [](const QString &path) {
            Database(path, Database::Shared).run("pragma user_version = 1");
        };
        write("C:\\Clinic\\CHART2602");
        write("C:\\Clinic\\CHART2603");
        write("C:\\Clinic\\ERRHan2603"); // refunds
        backUp(clinic, Answer::No);
        QVERIFY(copies("C:\\B").isEmpty());
        backUp(clinic);
        QVERIFY(copies("C:\\B").contains("CHART2603.mdb"));
        QVERIFY(copies("C:\\B").contains("ERRHan2603.mdb"));
        QVERIFY(!copies("C:\\B").contains("CHART2602.mdb"));

        // A copy with its source's time is the present one, so these broken ones would stay.
        QTest::qSleep(20);
        write("C:\\Clinic\\CHART2603");
        for (const char *name : {"PERSON.mdb", "CHART2603.mdb"}) {
            QFile copy(Paths::real(QString("C:\\B\\") + name));
            const QDateTime time = QFileInfo(copy).lastModified();
            QVERIFY(copy.open(QFile::ReadWrite) && copy.resize(0) &&
                    copy.setFileTime(time, QFile::FileModificationTime));
        }
        backUp(clinic);
        QCOMPARE(QFileInfo(Paths::real("C:\\B\\PERSON.mdb")).size(), 0);
        QVERIFY(Database("C:\\B\\CHART2603").hasTable("slip"));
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
    }
};

QTEST_GUILESS_MAIN(TestBackup)
#include "backup.moc"
