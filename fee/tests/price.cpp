#include "clinic.h"

#include <QTest>

class TestPrice : public QObject
{
    Q_OBJECT

private slots:
    void aVisit()
    {
        const Class_Setup setup = clinicSettings();
        const PricedVisit priced =
            price(visit({order("AMX500", "A05402371", {12, 0, 3, 3}, {.material = 110}, 3, 5),
                         order("KETO", "A11602011", {17, 0, 5, 3}, {.material = 845}),
                         order("DRS1", "M0111", {26, 0, 9, 1}, {.procedure = 52.34}),
                         order("Chest PA", "G2101", {33, 0, 15, 1}, {.procedure = 80.5}, 2),
                         order("FLU+", "", {21, 0, 5, 4}, {.general = 15000})}),
                  {setup});
        QCOMPARE(linesOf(priced), QStringList({
                                      "01/02 AA254000 재진료 5950 x1 x1 2",
                                      "03/03 A05402371 AMX500 0 x3 x5 1",
                                      "04/02 A11602011 KETO 845 x1 x1 2",
                                      "08/01 M0111000 DRS1 2900 x1 x1 2",
                                      "10/01 G2102000 2매-Chest PA 6690 x1 x1 2",
                                      "NO/02  FLU+ 15000 x1 x1 2",
                                      "01/03 AL801000 의약품관리료 외래1일분 150 x1 x1 2",
                                      "04/02 KK020000 정맥내주사 660 x1 x1 2",
                                  }));
        const FeeTotals &totals = priced.Totals;
        QCOMPARE(totals.So1, 6945.f);
        QCOMPARE(totals.So2, 10250.f);
        QCOMPARE(totals.Tot, 18732.5f);
        QCOMPARE(totals.Bu, 5619.75f);
        QCOMPARE(totals.Cho, 13112.75f);
        QCOMPARE(totals.BuWon, 5620);
        QCOMPARE(totals.GrandTot, 15000);
        QCOMPARE(totals.YulYek, 1);
        QVERIFY(totals.Flag);
    }

    void aChildAtNight()
    {
        const Class_Setup setup = clinicSettings();
        Class_Asks asks = visit({order("DRS1", "M0111", {26, 0, 9, 1}, {.procedure = 52.34})});
        asks.Rec_ChoJe_Bun = 2;
        asks.Age = 4.2f;
        const PricedVisit priced = price(asks, {setup});
        QCOMPARE(linesOf(priced), QStringList({
                                      "01/01 AA154610 초진료심야 3세이상 6세미만 10910 x1 x1 2",
                                      "MO/01  2003-05-12 0 x0 x0 ",
                                      "08/01 M0111010 DRS1 4350 x1 x1 2",
                                  }));
        QCOMPARE(priced.Totals.Tot, 15912.5f);
        QCOMPARE(priced.Totals.BuWon, 4774);
    }
};

QTEST_GUILESS_MAIN(TestPrice)
#include "price.moc"
