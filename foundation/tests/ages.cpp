#include "foundation/records/age.h"

#include "platform/clock.h"

#include <QTest>

class TestAges : public QObject
{
    Q_OBJECT

private slots:
    void bornInWhichCentury_data()
    {
        QTest::addColumn<QString>("id");
        QTest::addColumn<QString>("reference");
        QTest::addColumn<QString>("birth");
        QTest::newRow("1: 19xx") << "6503201234567"
                                 << "20010310"
                                 << "19650320";
        QTest::newRow("4: 20xx") << "0203154234567"
                                 << "20030315"
                                 << "20020315";
        QTest::newRow("9: 18xx") << "9503159234567"
                                 << "20030315"
                                 << "18950315";
        QTest::newRow("foreigner of 1975") << "7503156"
                                           << "20040410"
                                           << "19750315";
        QTest::newRow("foreigner of 2005") << "0503156"
                                           << "20060410"
                                           << "20050315";
        QTest::newRow("foreigner of 2015") << "1503157"
                                           << "20200101"
                                           << "20150315";
        QTest::newRow("foreigner of 1985") << "8503158"
                                           << "20200101"
                                           << "19850315";
        QTest::newRow("the same, in a claim of 1999") << "8503158"
                                                      << "19990601"
                                                      << "19850315";
        QTest::newRow("baby without a seventh digit") << "190315"
                                                      << "20200101"
                                                      << "20190315";
        QTest::newRow("grown-up without one") << "200102"
                                              << "20200101"
                                              << "19200102";
        QTest::newRow("with a dash") << "800101-1000008"
                                     << "20200101"
                                     << "19800101";
        QTest::newRow("no such day") << "5502301234567"
                                     << "20200101"
                                     << "";
    }
    void bornInWhichCentury()
    {
        QFETCH(QString, id);
        QFETCH(QString, reference);
        QFETCH(QString, birth);
        QCOMPARE(birthYmd(id, reference), birth);
    }

    void ageAsText_data()
    {
        QTest::addColumn<QString>("day");
        QTest::addColumn<QString>("who");
        QTest::addColumn<QString>("age");
        QTest::addColumn<int>("months");
        QTest::newRow("before the birthday in its month") << "20040310"
                                                          << "7503151234567"
                                                          << "28.11" << 347;
        QTest::newRow("after it") << "2004-04-10"
                                  << "7503151234567"
                                  << "29.1" << 349;
        QTest::newRow("on it") << "20030315"
                               << "0203154234567"
                               << "1.0" << 12;
        QTest::newRow("a birth date") << "20040410"
                                      << "19750315"
                                      << "29,1" << -1;
        QTest::newRow("today") << ""
                               << "7503151234567"
                               << "50.10" << -1;
        QTest::newRow("before the birth") << "20010101"
                                          << "0203154234567"
                                          << "계산불능" << -1;
        QTest::newRow("no number") << "20040410"
                                   << "12345"
                                   << "계산불능" << -1;
    }
    void ageAsText()
    {
        QFETCH(QString, day);
        QFETCH(QString, who);
        QFETCH(QString, age);
        QFETCH(int, months);
        Clock::setNow(QDateTime(QDate(2026, 1, 12), QTime(9, 0)));
        QCOMPARE(AgeText(day, who), age);
        if (months >= 0) QCOMPARE(AgeMonths(who, day.remove('-')), months);
    }

    void sex()
    {
        QCOMPARE(sexOf("650320-1234567"), "남");
        QCOMPARE(sexOf("0203154"), "여");
        QCOMPARE(sexOf("9503159234567"), "여"); // 9 and 0: born in 18xx
        QCOMPARE(sexOf("9503150234567"), "남");
        QCOMPARE(sexOf("190315"), "");
    }
};

QTEST_GUILESS_MAIN(TestAges)
#include "ages.moc"
