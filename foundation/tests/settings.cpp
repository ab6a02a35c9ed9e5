#include "foundation/settings.h"

#include "foundation/password.h"
#include "foundation/records/holidays.h"
#include "foundation/records/masters.h"
#include "platform/paths.h"
#include "platform/promptscript.h"

#include <QTemporaryDir>
#include <QTest>

using Options = QList<std::pair<int, const char *>>;

// A clinic whose dentistry keeps its own data.
class TestSettings : public QObject
{
    Q_OBJECT
    QTemporaryDir folder_;

    void setup(const QString &name, const Options &options)
    {
        const Database database = Database::create(folder_.filePath(name));
        database.run("create table {setup} (Code integer, Nm text)");
        for (const auto &[code, text] : options)
            database.run("insert into {setup} values (?, ?)", {code, text});
    }

private slots:
    void initTestCase()
    {
        Paths::setProgramFolder(folder_.path());
        const QString medi = folder_.filePath("medi");
        const Database fees = Database::create(medi);
        Class_Medi rate;
        rate.createTable(fees);
        rate.Rec_Code = "zx30";
        const char *from[] = {"", "", "", "20030101", "20040101"};
        for (int n = 1; n <= 5; ++n) {
            rate.Rec_Jk(n) = QString(from[n - 1]);
            rate.Rec_Price1(n) = 10.0f * n;
            rate.Rec_Price2(n) = 20.0f * n;
        }
        rate.store(fees);

        const QByteArray path = medi.toUtf8();
        setup("setup.mdb", {{18, "2"},
                            {19, "2003-01-01"},
                            {23, path},
                            {28, "C:\\A\\LIST"},
                            {46, "C:\\A\\MISU"},
                            {111, " YES "},
                            {432, "\\\\desk\\pos"}});
        setup("setup2.mdb", {{12, "55.치과"}, {28, "C:\\B\\LIST"}, {46, "C:\\B\\MISU"}});
        PromptScript prompts;
        QVERIFY(Settings::load());
        QCOMPARE(prompts.texts(),
                 QStringList{"'수가자료'를 확인 하세요."}); // of dentistry: it names no fee master
    }

    void optionsAreTrimmed()
    {
        QCOMPARE(Settings::count(), 2);
        QVERIFY(isOn(Setting::KoreanItemNames));
        QCOMPARE(Setup(Setting::FirstDayOfUse), "20030101");
        QCOMPARE(Setup(Setting::PreExamApartFrom), "");
        QCOMPARE(PrinterPortName("LPT2."), "\\\\desk\\pos");
        QCOMPARE(PrinterPortName("LPT1."), "LPT1.");
    }

    void databasesOfADepartment()
    {
        for (const int dentistry : {26, 55})
            QCOMPARE(YearListPath(2004, Department(dentistry)), "C:\\B\\LIST2004.mdb");
        for (const int other : {0, 1}) QCOMPARE(YearListPath(2004, Department(other)), "C:\\A\\LIST2004.mdb");
        QCOMPARE(YearListPaths(2004), (QStringList{"C:\\A\\LIST2004.mdb", "C:\\B\\LIST2004.mdb"}));
        Settings::at(2).setSetup(28, "c:\\a\\list");
        QCOMPARE(YearListPaths(2004).size(), 1);
        QCOMPARE(monthPaths("C:\\CH", "20031231", "20040201"),
                 (QStringList{"C:\\CH0312", "C:\\CH0401", "C:\\CH0402"}));
        QStringList mistyped = monthPaths({}, "20261106", "99991231");
        QCOMPARE(mistyped.size(), 1200);
        QCOMPARE(mistyped.removeDuplicates(), 0);
    }

    void ratesByDate_data()
    {
        QTest::addColumn<int>("ymd");
        QTest::addColumn<float>("price");
        QTest::newRow("newest") << 20040315 << 50.0f;
        QTest::newRow("on its first day") << 20040101 << 50.0f;
        QTest::newRow("the day before") << 20031231 << 40.0f;
        QTest::newRow("before the first") << 20021231 << 0.0f;
    }
    void ratesByDate()
    {
        QFETCH(int, ymd);
        QFETCH(float, price);
        const Class_Setup &setup = Settings::current();
        QCOMPARE(setup.SetupZx1(30, ymd), price);
        QCOMPARE(setup.SetupZx(30, ymd, 2), 2 * price);
        QCOMPARE(setup.SetupZx(30, ymd, 0), price);
    }

    void beforeFiveRevisionsTheNewestStandsIn()
    {
        Class_Setup setup;
        for (int n = 1; n <= 5; ++n) setup.setRate(1, n, 20000101 + 10000 * n, float(n));
        QCOMPARE(setup.SetupZx1(1, 20030601), 3.0f);
        QCOMPARE(setup.SetupZx1(1, 19990101), 5.0f);
    }

    void passwords()
    {
        const QString stored = hashedPassword("Kim1");
        QVERIFY(stored.size() <= 100 && !stored.contains("kim1", Qt::CaseInsensitive));
        QVERIFY(stored != hashedPassword("Kim1"));
        for (const QString &secret : {stored, QString("Kim1")}) // and as older clinics have it
            QVERIFY(isPassword("kIM1", secret) && !isPassword("kim", secret) && !isPassword(stored, secret));
        QVERIFY(isPassword("", "") && isPassword("any", ""));
    }

    void holidays()
    {
        PromptScript prompts;
        QVERIFY(LoadHolidays()); // the settings name none
        const QString path = folder_.filePath("holiday.mdb");
        Settings::current().setSetup(24, path);
        QVERIFY(!LoadHolidays());
        QVERIFY(prompts.asked.takeFirst().text.contains(path));
        const Database database = Database::create(path);
        database.run("create table {holiday} (Key text)");
        database.run("insert into {holiday} values ('20041003'), ('20041225')");
        QVERIFY(LoadHolidays());
        QVERIFY(IsHoliday("20041003") && IsHoliday("2004-12-25") && !IsHoliday("20041004"));
        QVERIFY(prompts.asked.isEmpty());
    }

    void withoutSettingsNothingStarts()
    {
        PromptScript prompts;
        for (const char *file : {"medi.mdb", "setup2.mdb"}) {
            const QString path = folder_.filePath(file), away = path + ".away";
            QVERIFY(QFile::rename(path, away) && !Settings::load() && QFile::rename(away, path));
            QVERIFY2(prompts.asked.takeFirst().text.contains(file), file);
        }
        Paths::setProgramFolder(folder_.filePath("elsewhere"));
        QVERIFY(!Settings::load());
        QCOMPARE(prompts.asked.size(), 1);
        QVERIFY(prompts.texts().first().endsWith("setup.mdb'를 확인 하세요."));
        QCOMPARE(Setup(Setting::KoreanItemNames), "");
    }
};

QTEST_GUILESS_MAIN(TestSettings)
#include "settings.moc"
