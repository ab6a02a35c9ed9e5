#include "chart/patient/agecolours.h"
#include "chart/patient/schedule.h"
#include "chart/patient/tests/workday.h"
#include "platform/bytetext.h"

#include <QTest>

static const QDate today(2026, 3, 16);

class TestChartPatient : public QObject
{
    Q_OBJECT

private slots:
    void schedule()
    {
        WorkDay clinic;
        const Schedule kim{"김보기"}, lee{"이보기"};
        const QDate day(2026, 3, 31);
        kim.store(day, 1, "", "당직");
        kim.store(day, 48, "", QString("가").repeated(50));
        QVERIFY_THROWS_EXCEPTION(DbError, kim.store(day, 48, "", QString("나").repeated(51)));
        lee.store(day, 1, "", "휴가");
        kim.store(day, 17, "", "왕진");
        QCOMPARE(kim.store(day, 17, "", "회진"), "왕진"); // another computer's stays
        kim.store(day, 17, "왕진", "");
        const Schedule::Day memos = kim.month(today).value(day);
        QCOMPARE(memos.keys(), QList<int>({1, 48}));
        QCOMPARE(ByteLen(memos[48]), 100);
        QCOMPARE(memoLines(memos).first(), "0:00 당직");
        QVERIFY(memoLines(memos).last().startsWith("23:30 가"));
        QCOMPARE(lee.month(today).value(day).value(1), "휴가");
        QCOMPARE(Schedule::label(9), "04시 00분");
    }

    void agesHaveColours()
    {
        WorkDay clinic;
        QVERIFY(!AgeColours::load().of("2510153000000").isValid());
        AgeColours colours;
        colours.upTo = {{12, QColor(255, 0, 0)}, {72, QColor(0, 255, 0)}};
        QVERIFY(colours.save());
        const AgeColours read = AgeColours::load();
        QCOMPARE(read.of("2510153000000"), QColor(255, 0, 0)); // 5 months
        QCOMPARE(read.of("2309153000000"), QColor(0, 255, 0)); // 30
        QVERIFY(!read.of("1711153000000").isValid());          // 100
    }
};

QTEST_GUILESS_MAIN(TestChartPatient)
#include "chartpatient.moc"
