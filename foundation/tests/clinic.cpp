#include "foundation/records/age.h"
#include "foundation/tests/sampleclinic.h"
#include "platform/database.h"

#include <QSet>
#include <QTest>

// The sample clinic holds together: what one table names, another has.
class TestClinic : public QObject
{
    Q_OBJECT
    SampleClinic clinic_;

    // The texts in all columns of a query, without the blank ones.
    static QSet<QString> texts(const QString &path, const QString &sql)
    {
        QSet<QString> found;
        const Database database(path);
        for (Rows row = database.rows(sql); row.next();)
            for (int column = 0; column < row.columns(); ++column) found += row.text(column).trimmed();
        found.remove("");
        return found;
    }

private slots:
    void departmentsHaveTheirOwnVisits()
    {
        QCOMPARE(Settings::count(), 2);
        QCOMPARE(YearListPath(2026, Department(1)), "C:\\Clinic\\LIST2026.mdb");
        QCOMPARE(YearListPath(2026, Department(26)), "C:\\Clinic\\Dental\\LIST2026.mdb");
        for (int k = 1; k <= 2; ++k) {
            const Class_Setup &setup = Settings::at(k);
            Database(YearListPath(2026, Department(k == 1 ? 1 : 55)), Database::Shared)
                .run("delete from {list}");
            for (const QString &stem : {setup.Path_Chart, setup.Path_DayAsk, setup.Setup(Setting::PsDb)})
                QVERIFY(Database(monthPath(stem, Clock::ymd()), Database::Shared).path().contains("2603"));
        }
    }

    void whatIsNamedIsThere_data()
    {
        QTest::addColumn<int>("setting");
        QTest::addColumn<QString>("names");
        QTest::addColumn<int>("master");
        QTest::addColumn<QString>("codes");
        const QString items = "select Code from {medi}", diagnoses = "select Code from {dis}";
        QTest::newRow("orders that come with an item")
            << 23 << "select pcode1, pcode2, pcode3, pcode4, pcode5 from {medi}" << 23 << items;
        QTest::newRow("diagnoses that come with it")
            << 23 << "select dcode1, dcode2, dcode3, dcode4, dcode5 from {medi}" << 22 << diagnoses;
        QTest::newRow("laboratory") << 37 << "select code from {lab_setup}" << 23 << items;
        QTest::newRow("radiology") << 73 << "select code from {lab_setup}" << 23 << items;
        QTest::newRow("physiotherapy") << 74 << "select code from {lab_setup}" << 23 << items;
        QTest::newRow("films") << 355 << "select Code, non2, non6, lt2, lt6, rt2, rt6 from {xraysetup}" << 23
                               << items;
        QTest::newRow("views") << 355 << "select Gp || Lno || Code from {xraysetup}" << 73
                               << "select g || no || code from {lab_setup}";
        QTest::newRow("insurers") << 26 << "select jh5 || jhnm5 || jhbr5 from {person} where jh5 > ' '" << 21
                                  << "select Code || Nm || Gb from {johap}";
        QTest::newRow("addresses") << 26 << "select Post || Addr1 from {person}" << 20
                                   << "select Code || Nm from {post}";
        QTest::newRow("appointments") << 27 << "select Code || Nm || tt1 || tt2 from {reserve}" << 26
                                      << "select Code || Nm || Id from {person}";
        QTest::newRow("notes") << 31 << "select Code from {history}" << 26 << "select Code from {person}";
    }
    void whatIsNamedIsThere()
    {
        QFETCH(int, setting);
        QFETCH(QString, names);
        QFETCH(int, master);
        QFETCH(QString, codes);
        const QSet<QString> named = texts(Setup(Setting(setting)), names);
        QVERIFY(!named.isEmpty());
        QCOMPARE(named - texts(Setup(Setting(master)), codes), QSet<QString>());
    }

    void everybodyCanExist()
    {
        const Database database(Setup(Setting::PersonDb));
        int relatives = 0;
        for (Rows row = database.rows("select * from {person}"); row.next();) {
            const QString id = row.text("Id");
            QVERIFY2(!birthYmd(id, Clock::ymd()).isEmpty(), qPrintable(row.text("Nm")));
            int sum = 0;
            for (int i = 0; i < 12; ++i) sum += id[i].digitValue() * (i % 8 + 2);
            QCOMPARE(id[12].digitValue(), (11 - sum % 11) % 10);
            QCOMPARE(row.text("tt5"), row.text("Code").rightJustified(10));
            relatives += row.number("fm5") > 0;
        }
        QVERIFY(relatives > 5);
    }

    // The rates without which a visit would be priced at nothing, on the day the clinic lives in.
    void ratesInForce()
    {
        for (int rate : {22, 23, 24, 30, 40, 41, 42, 43, 46, 48, 50,  51,  52, 53,
                         54, 58, 61, 68, 75, 84, 85, 87, 93, 96, 100, 101, 119})
            QVERIFY2(Settings::current().SetupZx1(rate, 20260316) > 0, qPrintable(QString::number(rate)));
    }
};

QTEST_GUILESS_MAIN(TestClinic)
#include "clinic.moc"
