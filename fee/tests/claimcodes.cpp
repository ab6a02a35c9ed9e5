#include "fee/claimcodes.h"
#include "platform/rounding.h"

#include <QTest>

class TestClaimCodes : public QObject
{
    Q_OBJECT
private slots:
    void categories_data()
    {
        QTest::addColumn<QString>("hang");
        QTest::addColumn<QString>("mok");
        QTest::addColumn<int>("insurance");
        QTest::addColumn<int>("row");
        QTest::addColumn<int>("billRow");
        QTest::newRow("return visit") << "01"
                                      << "02" << 1 << 3 << 3;
        QTest::newRow("other consultation") << "01"
                                            << " 1" << 1 << 4 << 4;
        QTest::newRow("sterile room of a car accident") << "02"
                                                        << "05" << 13 << 12 << 12;
        QTest::newRow("delivery care") << "02"
                                       << "05" << 7 << 13 << 13;
        QTest::newRow("blank before the item") << " 05"
                                               << "" << 1 << 22 << 22;
        QTest::newRow("second of the treatments") << "08"
                                                  << "02" << 1 << 27 << 26;
        QTest::newRow("CT") << "C "
                            << "01" << 1 << 34 << 34;
        QTest::newRow("uncovered") << "NO"
                                   << "03" << 1 << 38 << 38;
        QTest::newRow("unknown sub-item") << "03"
                                          << "04" << 1 << 0 << 0;
        QTest::newRow("memo") << "MO"
                              << "01" << 1 << 0 << 0;
    }
    void categories()
    {
        QFETCH(QString, hang);
        QFETCH(QString, mok);
        QFETCH(int, insurance);
        QTEST(HangMokToRow(hang, mok, insurance), "row");
        QTEST(HangMokToRowAlt(hang, mok, insurance), "billRow");
    }

    void accidentCategories()
    {
        QCOMPARE(CategoryToColumn("20 ", ""), 13);
        QCOMPARE(CategoryToColumn("NO", "03"), 38);
        QCOMPARE(CategoryToColumn("18", ""), 0);
    }

    void ages()
    {
        QCOMPARE(AgeAtDate("20030315", "6503161234567"), 37.11f);
        QCOMPARE(AgeAtDate("20030616", "6503161234567"), 38.3f);
        QCOMPARE(AgeAtDate("20030315", "6503163234567"), -1.f); // born in 2065
        QCOMPARE(AgeAtDate("20030315", "650316-1234567"), -1.f);
    }

    void roundings_data()
    {
        QTest::addColumn<float>("amount");
        QTest::addColumn<double>("won");
        QTest::addColumn<double>("points");
        QTest::newRow("half up") << 2.5f << 3.0 << 2.5;
        QTest::newRow("below") << 2.49f << 2.0 << 2.49;
        QTest::newRow("less than one") << 0.4f << 0.0 << 0.4;
        QTest::newRow("seven digits") << 1234.4999f << 1235.0 << 1234.5;
        QTest::newRow("large") << 12345678.f << 12345678.0 << 12345678.0;
        QTest::newRow("third decimal") << 12.345f << 12.0 << 12.35;
        QTest::newRow("to the next") << 12.995f << 13.0 << 13.0;
    }
    void roundings()
    {
        QFETCH(float, amount);
        QTEST(roundHalfUp(amount), "won");
        QTEST(roundHalfUp(amount, 2), "points");
    }
};

QTEST_GUILESS_MAIN(TestClaimCodes)
#include "claimcodes.moc"
