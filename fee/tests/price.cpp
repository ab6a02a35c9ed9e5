#include "clinic.h"

#include <QTest>

using Lines = QStringList;
using Sums = QStringList;

// Orders that stand in many cases. Drugs are of price type 3, "2" keeps a fee in won.
static AskLine drug(const QString &code, int itemClass, float price, float dose = 1, float days = 1,
                    int modifier = 0)
{
    return order(code, "A" + code, {itemClass, modifier, itemClass < 16 ? 3 : 5, 3}, {.material = price},
                 dose, days);
}
static AskLine fee(int itemClass, const QString &claimCode, float procedure, int modifier = 0,
                   const QString &usage = {}, float dose = 1, float days = 1)
{
    return order("FEE", claimCode, {itemClass, modifier, 9, 2}, {.procedure = procedure}, dose, days, usage);
}
static const QString oneDay = "01/03 AL801000 의약품관리료 외래1일분 150 x1 x1 2";
static const QString intramuscular = "04/01 KK010000 피하,근육내주사 500 x1 x1 2"; // 9.1 x 55.4 is 504

class TestPrice : public QObject
{
    Q_OBJECT

    static void columns()
    {
        QTest::addColumn<Visit>("visit");
        QTest::addColumn<QStringList>("lines");
        QTest::addColumn<QStringList>("sums");
    }
    static void check()
    {
        QFETCH(Visit, visit);
        QFETCH(QStringList, lines);
        QFETCH(QStringList, sums);
        const PricedStatement priced = visit.priced();
        // As one text, so that a difference is shown whole.
        QCOMPARE(linesOf(priced).join('\n'), lines.join('\n'));
        QCOMPARE(categoriesOf(priced).join('\n'), sums.join('\n'));
    }

private slots:
    void aVisit()
    {
        const Visit visit{.orders = {drug("AMX500", 12, 110, 3, 5), drug("KETO", 17, 845),
                                     order("DRS1", "M0111", {26, 0, 9, 1}, {.procedure = 52.34}),
                                     order("Chest PA", "G2101", {33, 0, 15, 1}, {.procedure = 80.5}, 2),
                                     order("FLU+", "", {21, 0, 5, 4}, {.general = 15000})},
                          .kind = 4};
        const PricedStatement priced = visit.priced();
        QCOMPARE(linesOf(priced), Lines({
                                      "01/02 AA254000 재진료 5950 x1 x1 2",
                                      "03/03 AAMX500 AMX500 0 x3 x5 1",
                                      "04/02 AKETO KETO 845 x1 x1 2",
                                      "08/01 M0111000 DRS1 2900 x1 x1 2",
                                      "10/01 G2102000 2매-Chest PA 6690 x1 x1 2",
                                      "NO/02  FLU+ 15000 x1 x1 2",
                                      oneDay,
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
        const Visit visit{
            .orders = {order("DRS1", "M0111", {26, 0, 9, 1}, {.procedure = 52.34})}, .kind = 2, .age = 4.2};
        const PricedStatement priced = visit.priced();
        QCOMPARE(linesOf(priced), Lines({
                                      "01/01 AA154610 초진료심야 3세이상 6세미만 10910 x1 x1 2",
                                      "MO/01  야간 0 x0 x0 ",
                                      "08/01 M0111010 DRS1 4350 x1 x1 2",
                                  }));
        QCOMPARE(priced.Totals.Tot, 15912.5f);
        QCOMPARE(priced.Totals.BuWon, 4774);
    }

    void injections_data()
    {
        columns();
        QTest::newRow("equal ones are one line") << Visit{{drug("A", 16, 500), drug("A", 16, 500)}}
                                                 << Lines{"04/01 AA A 500 x2 x1 2", intramuscular, oneDay}
                                                 << Sums{"4: 1 150+0", "14: 1 0+0", "17: 1 1000+500"};
        QTest::newRow("technique only")
            << Visit{{drug("A", 16, 500, 1, 1, 28)}} << Lines{intramuscular, oneDay}
            << Sums{"4: 1 150+0", "14: 1 0+0", "17: 1 0+500"};
        QTest::newRow("under 8") // 11.95 and 30 percent are 15.54 points, 860.9 won
            << Visit{.orders = {drug("A", 17, 845)}, .age = 7.11, .rates = {{90, {30}}}}
            << Lines{"04/02 AA A 845 x1 x1 2", oneDay, "04/02 KK020300 정맥내주사 만8세미만 860 x1 x1 2"}
            << Sums{"4: 1 150+0", "14: 1 0+0", "18: 1 845+860"};
        QTest::newRow("infusion") // 21.35 points are 1,182.8 won, six times
            << Visit{{drug("A", 19, 1000, 2, 3)}}
            << Lines{"04/03 KK052000 수액제100~500ml 1180 x2 x3 2", "04/03 AA A 1000 x2 x3 2", oneDay}
            << Sums{"4: 1 150+0", "14: 1 0+0", "19: 6 6000+7080"};
        QTest::newRow("prescribed, with incentive")
            << Visit{{order("A", "AA", {17, 29, 5, 3}, {.material = 800, .procedure = 50})}}
            << Lines{"03/03 AA 퇴치의약품장려금-A 50 x1 x1 2", "03/03 AA A 0 x1 x1 1"}
            << Sums{"14: 1 0+0", "16: 0 50+0"};
        QTest::newRow("prescribed and injected here")
            << Visit{{drug("A", 16, 300, 1, 1, 29)}} << Lines{"03/03 AA A 0 x1 x1 1", intramuscular}
            << Sums{"14: 1 0+0", "16: 1 0+0", "17: 1 0+500"};
        QTest::newRow("prescribed and injected elsewhere")
            << Visit{.orders = {drug("A", 16, 300, 1, 1, 29)}, .options = {{370, "YES"}}}
            << Lines{"03/03 AA A 0 x1 x1 1"} << Sums{"14: 1 0+0"};
        QTest::newRow("other one, under 8")
            << Visit{.orders = {order("A", "KK061", {21, 0, 5, 3}, {.procedure = 1000})},
                     .age = 5,
                     .rates = {{90, {30}}}}
            << Lines{"04/04 KK061300 A 1300 x1 x1 2", oneDay}
            << Sums{"4: 1 150+0", "14: 1 0+0", "20: 1 0+1300"};
        QTest::newRow("car insurance pays each") // three days, 660 won each
            << Visit{.orders = {drug("A", 17, 100, 1, 3)}, .insurance = 12}
            << Lines{"04/02 AA A 100 x1 x3 2", oneDay, "04/02 KK020000 정맥내주사 660 x3 x1 2"}
            << Sums{"4: 1 150+0", "14: 1 0+0", "18: 3 300+1980"};
        QTest::newRow("a child's technique before points") // 1,607 won and 20 percent
            << Visit{.orders = {drug("A", 17, 100)},
                     .ymd = "20000502",
                     .age = 4,
                     .rates = {{85, {1607}}, {90, {20}}}}
            << Lines{"04/02 AA A 100 x1 x1 2", "01/03 AL400000 외래의약품관리료 0 x1 x1 2",
                     "04/02 KK020300 정맥내주사 만8세미만 1928 x1 x1 2"}
            << Sums{"4: 1 0+0", "14: 1 0+0", "18: 1 100+1928.4"};
        QTest::newRow("one for a test, and another that was brought")
            << Visit{{drug("A", 17, 100, 1, 1, 26), drug("B", 21, 200, 1, 1, 28)}}
            << Lines{"04/02 AA A 100 x1 x1 2", oneDay, "04/02 KK020000 정맥내주사 660 x1 x1 2"}
            << Sums{"4: 1 150+0", "14: 1 0+0", "18: 1 100+660", "20: 1 0+0"};
        QTest::newRow("an infusion's incentive after an accident")
            << Visit{.orders = {order("A", "AA", {18, 29, 5, 3}, {.procedure = 50})}, .insurance = 14}
            << Lines{"19/01 AA 퇴치의약품장려금-A 50 x1 x1 2", "19/01 AA A 0 x1 x1 1"} << Sums{"10: 0 50+0"};
    }
    void injections() { check(); }

    // The patient's history finds an injection by its order, where the technique is its only line too.
    void techniqueAloneKeepsTheOrder()
    {
        const auto lines =
            Visit{{drug("A", 16, 500, 1, 1, 28), drug("B", 18, 1000, 1, 1, 28)}}.priced().Lines;
        QCOMPARE(lines[0].Rec_NaeMCode.text(), "A");
        QVERIFY(lines[1].Rec_NaeMCode->isEmpty()); // an infusion's never has it
    }

    void medicine_data()
    {
        columns();
        const QMap<int, RatePrices> rates{{105, {4}}, {108, {6}}}; // 221.6 and 332.4 won
        const QString five = "01/03 AL805000 의약품관리료 외래5일분 220 x1 x1 2";
        const QString eight = "01/03 AL808000 의약품관리료 외래8일분 330 x1 x1 2";
        // Special case 9, an emergency, is supplied in house.
        QTest::newRow("the longest supply counts")
            << Visit{.orders = {drug("A", 12, 100, 3, 3), drug("B", 12, 50, 3, 5)},
                     .special = 9,
                     .rates = rates}
            << Lines{"03/01 AA A 100 x3 x3 2", "03/01 AB B 50 x3 x5 2", five}
            << Sums{"4: 1 220+0", "14: 5 1650+0"};
        QTest::newRow("one after the other")
            << Visit{.orders = {drug("A", 12, 100, 3, 3), drug("A", 12, 100, 3, 5)},
                     .special = 9,
                     .rates = rates}
            << Lines{"03/01 AA A 100 x3 x3 2", "03/01 AA A 100 x3 x5 2", eight}
            << Sums{"4: 1 330+0", "14: 8 2400+0"};
        QTest::newRow("at the same time")
            << Visit{.orders = {drug("A", 12, 100, 3, 3), drug("A", 12, 100, 3, 5)},
                     .special = 9,
                     .options = {{247, "YES"}},
                     .rates = rates}
            << Lines{"03/01 AA A 100 x3 x3 2", "03/01 AA A 100 x3 x5 2", five}
            << Sums{"4: 1 220+0", "14: 5 2400+0"};
        QTest::newRow("prescribed, with incentive")
            << Visit{{order("A", "AA", {12, 0, 3, 3}, {.material = 110, .procedure = 30}, 3, 7)}}
            << Lines{"03/03 AA 퇴치의약품장려금-A 30 x3 x7 2", "03/03 AA A 0 x3 x7 1"}
            << Sums{"14: 1 0+0", "16: 0 630+0"};
        QTest::newRow("the clinic's own exception")
            << Visit{.orders = {drug("A", 12, 100, 3, 5, 20)}, .rates = rates}
            << Lines{"03/01 AA A 100 x3 x5 2", five} << Sums{"4: 1 220+0", "14: 5 1500+0"};
        QTest::newRow("external") << Visit{{drug("A", 13, 100, 1, 4)}} << Lines{"03/03 AA A 0 x1 x4 1"}
                                  << Sums{"14: 1 0+0", "16: 4 0+0"};
        QTest::newRow("the day before the separation")
            << Visit{.orders = {drug("A", 13, 100, 1, 4)}, .ymd = "20000630"}
            << Lines{"03/02 AA A 100 x1 x4 2", "03/02 J1500000 외용약 단독 0 x1 x1 2",
                     "01/03 AL400000 외래의약품관리료 0 x1 x1 2"}
            << Sums{"4: 1 0+0", "14: 4 0+0", "15: 4 400+0"};
        QTest::newRow("external, in house for no days")
            << Visit{{drug("A", 15, 100, 1, 0, 20)}} << Lines{"03/02 AA A 100 x1 x0 2", oneDay}
            << Sums{"4: 1 150+0", "14: 1 0+0"};
    }
    void medicine() { check(); }

    void exams_data()
    {
        columns();
        const QMap<int, QString> radiologist{{360, "1"}, {361, "1"}, {362, "1"}, {363, "1"}};
        QTest::newRow("outsourced test") // 10 points, and 10 percent for the way
            << Visit{{order("A", "C3711", {30, 2, 13, 1}, {.procedure = 10})}}
            << Lines{"09/02 C3711 A 550 x1.1 x1 2"} << Sums{"14: 1 0+0", "30: 1 605+0"};
        QTest::newRow("outsourced in June 1998")
            << Visit{.orders = {fee(30, "C3711", 1000, 4)}, .ymd = "19980615"}
            << Lines{"09/02 C3711 FEE 1000 x1.15 x1 2"} << Sums{"14: 1 0+0", "30: 1 1150+0"};
        QTest::newRow("for medical aid")
            << Visit{.orders = {fee(30, "C3711", 1000, 4)}, .ymd = "19980615", .insurance = 3}
            << Lines{"09/02 C3711 FEE 1000 x1.07 x1 2"} << Sums{"14: 1 0+0", "30: 1 1070+0"};
        QTest::newRow("harder with a child")
            << Visit{.orders = {fee(31, "E7600000", 1000), fee(31, "E7750000", 1000)},
                     .age = 5,
                     .rates = {{64, {20}}}}
            << Lines{"09/01 E7600300 FEE 1200 x1 x1 2", "09/01 E7750000 FEE 1000 x1 x1 2"}
            << Sums{"14: 1 0+0", "29: 2 0+2200"};
        QTest::newRow("films") // further ones cost half, from the sixth nothing
            << Visit{{fee(33, "G2101", 5000, 0, {}, 3), fee(33, "G2201", 5000, 0, {}, 7)}}
            << Lines{"10/01 G2103000 3매-FEE 10000 x1 x1 2", "10/01 G2205000 7매-FEE 15000 x1 x1 2"}
            << Sums{"14: 1 0+0", "31: 2 0+25000"};
        QTest::newRow("no dose, and half a film")
            << Visit{{fee(33, "G2101", 5000, 0, {}, 0), fee(34, "G2101", 5000, 0, {}, 0),
                      fee(32, "G2101", 5000, 0, {}, 0), fee(33, "G2201", 5000, 0, {}, 1.5)}}
            << Lines{"10/01 G2101 FEE 5000 x0 x1 2", "10/01 G2202000 2매-FEE 7500 x1 x1 2"}
            << Sums{"14: 1 0+0", "31: 1 0+7500"};
        QTest::newRow("read by a radiologist, a child")
            << Visit{.orders = {fee(32, "G2101", 1000)},
                     .age = 5,
                     .options = radiologist,
                     .rates = {{95, {15, 10}}}}
            << Lines{"10/01 G2101306 1매-FEE 1250 x1 x1 2"} << Sums{"14: 1 0+0", "31: 1 0+1250"};
        QTest::newRow("special, with its general price")
            << Visit{{order("A", "HA010", {37, 0, 15, 2},
                            {.material = 200, .procedure = 1000, .general = 2000})}}
            << Lines{"10/01 HA010000 A 3200 x1 x1 2"} << Sums{"14: 1 0+0", "31: 1 0+3200"};
    }
    void exams() { check(); }

    void procedures_data()
    {
        columns();
        const QMap<int, RatePrices> rates{{24, {0, 60}}, {31, {30}}, {91, {20}}, {92, {30}}, {94, {20}}};
        const auto row = [&](const char *name, const AskLine &order, const QString &line, const QString &sum,
                             float age = 35) {
            QTest::newRow(name) << Visit{.orders = {order}, .age = age, .rates = rates} << Lines{line}
                                << Sums{"14: 1 0+0", sum};
        };
        row("ordered at night", fee(26, "M0111", 1000, 0, "1"), "08/01 M0111010 FEE 1500 x1 x1 2",
            "25: 1 0+1500");
        row("on a holiday", fee(27, "N0111", 1000, 0, "2"), "08/01 N0111050 FEE 1500 x1 x1 2",
            "26: 1 0+1500");
        row("further surgery", fee(27, "N0111", 1000, 0, "00019"), "08/01 N0111002 FEE 1300 x1 x1 2",
            "26: 1 0+1300");
        row("surcharge as an item", fee(27, "N0111010", 1000), "08/01 N0111010 FEE 0 x1 x1 2", "26: 1 0+0");
        row("anaesthesia of an infant", fee(23, "L1211", 1000), "05/01 L1211100 FEE 1300 x1 x1 2",
            "22: 1 0+1300", 0.6);
        row("of a child", fee(23, "L1211", 1000), "05/01 L1211300 FEE 1200 x1 x1 2", "22: 1 0+1200", 7.11);
        row("at 70", fee(23, "L1211", 1000), "05/01 L1211400 FEE 1200 x1 x1 2", "22: 1 0+1200", 70);
        row("cast of a child on a holiday", fee(29, "T6010", 1000, 12, "2"),
            "08/03 T6010355 FEE 1700 x1 x1 2", "28: 1 0+1700", 3);
        row("physiotherapy by days", fee(24, "MM010", 500, 0, {}, 3, 2), "06/01 MM010 FEE 500 x3 x2 2",
            "23: 2 0+3000");

        // The kind of visit decides where the order has no mark.
        const QString night = "01/02 AA254010 재진료심야 7670 x1 x1 2",
                      memo = "MO/01  야간 0 x0 x0 "; // 138.4 points
        QTest::newRow("visit at night") << Visit{.orders = {fee(26, "M0111", 1000)}, .kind = 5}
                                        << Lines{night, memo, "08/01 M0111010 FEE 1500 x1 x1 2"}
                                        << Sums{"3: 1 7670+1", "14: 1 0+0", "25: 1 0+1500"};
        const auto dressing = [](int modifier, const QString &usage) {
            return order("A", "M0111", {26, modifier, 9, 1}, {.procedure = 52.34}, 1, 1, usage);
        };
        QTest::newRow("done by day, though the visit is at night")
            << Visit{.orders = {dressing(0, "3")}, .kind = 5}
            << Lines{night, memo, "08/01 M0111000 A 2900 x1 x1 2"}
            << Sums{"3: 1 7670+1", "14: 1 0+0", "25: 1 0+2900"};
        QTest::newRow("procedure fee only: summed without a line")
            << Visit{{dressing(28, {})}} << Lines{} << Sums{"14: 1 0+0", "25: 1 0+2900"};
        QTest::newRow("Saturday afternoon") << Visit{.orders = {fee(26, "M0111", 1000)},
                                                     .ymd = "20030510",
                                                     .kind = 5,
                                                     .options = {{279, "YES"}}}
                                            << Lines{night, memo, "08/01 M0111000 FEE 1000 x1 x1 2"}
                                            << Sums{"3: 1 7670+1", "14: 1 0+0", "25: 1 0+1000"};
        QTest::newRow("relatives come by day") // 60 points
            << Visit{.orders = {fee(23, "L1211", 1000)}, .kind = 17, .rates = rates}
            << Lines{"01/02 AA254090 가족내원상담 3320 x1 x1 2", "05/01 L1211000 FEE 1000 x1 x1 2"}
            << Sums{"3: 1 3320+0", "14: 1 0+0", "22: 1 0+1000"};
    }
    void procedures() { check(); }

    void consultations_data()
    {
        QTest::addColumn<Visit>("visit");
        QTest::addColumn<QString>("line");
        const auto row = [](const char *name, const QString &ymd, int kind, const QString &institution,
                            int department, float age, const QString &line) {
            QTest::newRow(name) << Visit{.ymd = ymd,
                                         .kind = kind,
                                         .age = age,
                                         .department = department,
                                         .options = {{13, institution}},
                                         .rates = {{23, {0, 50}}, {57, {10}}}}
                                << line;
        };
        // Before there were points, prices are won.
        row("1998, 2 years", "19981231", 1, "04", 1, 2, "01/01 AA100700 초진료 1세이상 3세미만 160");
        row("1999, 2 years", "19990101", 1, "04", 1, 2, "01/01 AA100600 초진료 6세미만 159");
        row("clinics have a code of their own", "20000401", 4, "04", 1, 35, "01/02 AA204000 재진료 110");
        row("treatment only, 2000", "20000501", 18, "04", 1, 35, "01/02 AA224000 진찰행위없음 107");
        row("June 2001", "20010630", 4, "04", 16, 35, "01/02 AA204000 재진료 6090"); // 110 points: 6,094
        row("July 2001, internal", "20010701", 4, "04", 1, 35, "01/02 AA244000 재진료 6090");
        row("July 2001, radiology", "20010701", 4, "04", 16, 35, "01/02 AA264000 재진료 5480"); // 99: 5,484.6
        row("2002, hospital", "20020510", 4, "03", 1, 4,
            "01/02 AA255600 재진료 6세미만 6400"); // 115.45: 6,395.9
        row("February 2003, 2 years", "20030228", 1, "04", 1, 2,
            "01/01 AA144600 초진료 6세미만 8810"); // 159: 8,808.6
        row("March 2003, 2 years", "20030301", 1, "04", 16, 2,
            "01/01 AA154700 초진료 1세이상 3세미만 8780"); // 158.5
        row("treatment only", "20030512", 18, "04", 1, 35, "01/02 AA222 진찰행위없음 2770");
        row("two of a day are one line", "20030512", 9, "04", 1, 35, "01/02 AA254000 재진료 5950");
    }
    void consultations()
    {
        QFETCH(Visit, visit);
        QFETCH(QString, line);
        const PricedStatement priced = visit.priced();
        QCOMPARE(int(priced.Lines.size()), 1);
        QCOMPARE(linesOf(priced).first().section(" x", 0, 0), line);
        const bool twice = visit.kind == 9;
        QCOMPARE(float(priced.Lines[0].Rec_NaeTot), twice ? 2.f : 1.f);
        QCOMPARE(int(priced.Lines[0].Rec_NaeBun4), 0);
        QCOMPARE(priced.Categories[visit.kind == 1 ? 2 : 3].I, priced.Lines[0].Rec_NaePrice);
    }

    // Consultations that the doctor orders by code.
    void orderedConsultations_data()
    {
        columns();
        const auto points = [](const QString &claimCode) {
            return order("A", claimCode, {4, 0, 1, 1}, {.procedure = 100});
        };
        QTest::newRow("a child's") // 100 and 8.1 points
            << Visit{.orders = {points("AA254000"), points("AA254090")}, .age = 3}
            << Lines{"01/02 AA254600 A 6세미만 5990 x1 x1 2", "01/02 AA254090 A 5540 x1 x1 2"}
            << Sums{"3: 2 11530+0", "14: 1 0+0"};
        QTest::newRow("at night") << Visit{{points("AA154010")}} << Lines{"01/01 AA154010 A 5540 x1 x1 2"}
                                  << Sums{"2: 1 5540+1", "14: 1 0+0"};
        QTest::newRow("after an industrial accident")
            << Visit{.orders = {points("AA154000"), points("AA254000"), points("AH200000")}, .insurance = 14}
            << Lines{"15/01 AA154000 A 5540 x1 x1 2", "16/01 AA254000 A 5540 x1 x1 2",
                     "27/01 AH200000 A 5540 x1 x1 2"}
            << Sums{"1: 1 5540+0", "2: 1 5540+0", "20: 1 5540+0"};
    }
    void orderedConsultations() { check(); }

    void wards_data()
    {
        columns();
        const auto room = [](float days) {
            return order("R", "AB001", {5, 0, 2, 2}, {.material = 10000, .procedure = 5000}, 1, days);
        };
        const auto row = [&](const char *name, int insurance, int claimed, const QString &line,
                             const QString &sum) {
            QTest::newRow(name) << Visit{.orders = {room(1)},
                                         .insurance = insurance,
                                         .rates = {{37, {80}}, {63, {85}}},
                                         .stay = {"20030401", "", claimed}}
                                << Lines{line} << Sums{sum, "14: 1 0+0"};
        };
        row("15th day", 7, 14, "02/01 AB001 R 15000 x1 x1 2", "7: 1 15000+0");
        row("16th day", 7, 15, "02/01 AB001800 R(16~30) 14500 x1 x1 2", "7: 1 14500+0");
        row("31st day", 7, 30, "02/01 AB001900 R(30일초과) 14250 x1 x1 2", "7: 1 14250+0");
        row("car insurance, 50th day", 13, 49, "02/01 AB001 R 15000 x1 x1 2", "7: 1 15000+0");
        row("51st day", 13, 50, "02/01 AB001800 R(51~150) 14000 x1 x1 2", "7: 1 14000+0");

        const QMap<int, QString> severalDays{{300, "YES"}};
        const QString guidance = "03/01 J2000000 처방조제복약지도료 140 x1 x0 2"; // of no medicine
        QTest::newRow("split at the 15th day")
            << Visit{.orders = {room(10)},
                     .insurance = 7,
                     .options = severalDays,
                     .stay = {"20030401", "", 12}}
            << Lines{"02/01 AB001 R 15000 x1 x3 2", "02/01 AB001800 R(16~30) 14500 x1 x7 2", guidance}
            << Sums{"7: 10 146500+0"};
        QTest::newRow("split at the 30th day") << Visit{.orders = {room(25)},
                                                        .insurance = 7,
                                                        .options = severalDays,
                                                        .rates = {{63, {85}}},
                                                        .stay = {"20030401", "", 10}}
                                               << Lines{"02/01 AB001800 R(16~30) 14500 x1 x20 2",
                                                        "02/01 AB001900 R(30일초과) 14250 x1 x5 2", guidance}
                                               << Sums{"7: 25 361250+0"};
        QTest::newRow("two injections a day at most")
            << Visit{.orders = {room(10), drug("A", 16, 100, 1, 15)},
                     .insurance = 7,
                     .options = severalDays,
                     .stay = {"20030401"}}
            << Lines{"02/01 AB001 R 15000 x1 x10 2", "04/01 AA A 100 x1 x15 2", guidance,
                     "04/01 KK010000 피하,근육내주사 500 x2 x7 2", intramuscular}
            << Sums{"7: 10 150000+0", "17: 15 1500+7500"};

        QTest::newRow("two injections of one day")
            << Visit{.orders = {drug("A", 16, 100), drug("B", 16, 100)}, .insurance = 7}
            << Lines{"04/01 AA A 100 x1 x1 2", "04/01 AB B 100 x1 x1 2",
                     "04/01 KK010000 피하,근육내주사 500 x2 x1 2"}
            << Sums{"14: 1 0+0", "17: 1 200+1000"};

        // A fifth of the price, of which the insurer's part is 4,000.
        const AskLine meal = order("M", "Y0000", {40, 0, 18, 2}, {.material = 4000}, 3);
        QTest::newRow("own part of the meals")
            << Visit{.orders = {meal}, .insurance = 8, .disease = "J18"}
            << Lines{"NO/07 Y0001 M 1000 x3 x1 2", "02/07 Y0001 M 4000 x3 x1 2"}
            << Sums{"14: 1 0+0", "33: 3 12000+0", "36: 3 0+0"};
        QTest::newRow("none in psychiatry")
            << Visit{.orders = {meal}, .insurance = 8, .disease = "F20"}
            << Lines{"02/07 Y0000 M 4000 x3 x1 2"} << Sums{"14: 1 0+0", "33: 3 12000+0"};
    }
    void wards() { check(); }

    void dispensing_data()
    {
        columns();
        const QMap<int, RatePrices> old{{7, {0, 1000}}, {19, {300}},    {20, {400}},
                                        {74, {3000}},   {75, {0, 400}}, {97, {500}}};
        QTest::newRow("75 days in 1999")
            << Visit{.orders = {drug("A", 12, 10, 1, 75)}, .ymd = "19990110", .rates = old}
            << Lines{"03/01 AA A 10 x1 x75 2", "03/01 J1160000 내복약 16일분이상 3000 x1 x1 2",
                     "03/01 J1170000 내복약 30일초과 500 x2 x1 2"}
            << Sums{"14: 75 750+4000"};
        QTest::newRow("two prescriptions at once")
            << Visit{.orders = {drug("A", 12, 10, 1, 7), drug("B", 17, 10, 1, 1, 29)},
                     .ymd = "20001002",
                     .rates = old}
            << Lines{"03/03 AA A 0 x1 x7 1", "03/03 AB B 0 x1 x1 1",
                     "03/03 J3070000 내복약  7일분 1000 x1 x1 2",
                     "03/03 J3501000 내복과 외용or주사 동시처방전 200 x1 x1 2"}
            << Sums{"14: 1 0+0", "16: 1 0+1200"};
        QTest::newRow("an injection alone")
            << Visit{.orders = {drug("B", 17, 10, 1, 1, 29)}, .ymd = "20001002", .rates = old}
            << Lines{"03/03 AB B 0 x1 x1 1", "03/03 J3500000 주사제 단독 처방전 400 x1 x1 2"}
            << Sums{"14: 1 0+0", "16: 1 0+400"};
        QTest::newRow("at once, and longer than any fee")
            << Visit{.orders = {drug("A", 12, 10, 1, 400), drug("B", 13, 10)},
                     .ymd = "20001002",
                     .rates = {{75, {0, 1300}}}}
            << Lines{"03/03 AA A 0 x1 x400 1", "03/03 AB B 0 x1 x1 1",
                     "03/03 J3501000 내복과 외용or주사 동시처방전 650 x1 x1 2"}
            << Sums{"14: 1 0+0", "16: 1 0+650"};
        const AskLine prescribed = drug("B", 17, 10, 1, 1, 30);
        QTest::newRow("an injection alone, in a ward after a car accident")
            << Visit{.orders = {prescribed},
                     .ymd = "20001002",
                     .insurance = 13,
                     .special = 19,
                     .rates = {{75, {0, 1300}}}}
            << Lines{"03/03 AB B 0 x1 x1 1", "03/03 J3500000 주사제 단독 처방전 1300 x1 x1 2"}
            << Sums{"16: 1 0+1300"};
        QTest::newRow("paid with the medicine to take home, not again alone")
            << Visit{.orders = {drug("A", 12, 10, 1, 3, 20), drug("C", 16, 10), prescribed},
                     .ymd = "20001002",
                     .insurance = 7,
                     .special = 19,
                     .options = {{300, "YES"}},
                     .rates = old,
                     .stay = {"20000930", "20001002"}}
            << Lines{"03/01 AA A 10 x1 x3 2",
                     "04/01 AC C 10 x1 x1 2",
                     "03/03 AB B 0 x1 x1 1",
                     "03/01 J2000000 처방조제복약지도료 3 x1 x1 2",
                     "03/03 J3020000 퇴원후 내복약  2일분 0 x1 x1 2",
                     "03/03 J3501000 내복과 외용or주사 동시처방전 200 x1 x1 2",
                     "04/01 KK010000 피하,근육내주사 9 x1 x1 2",
                     "01/03 AL401000 입원의약품관리료 400 x1 x1 2",
                     "01/03 AL400000 퇴원후외래의약품관리료 300 x1 x2 2"}
            << Sums{"4: 3 1000+0", "14: 3 30+3", "16: 1 0+200", "17: 1 10+9"};
        QTest::newRow("part of the consultation since July 2001")
            << Visit{.orders = {drug("A", 12, 10, 1, 7)}, .ymd = "20010801", .rates = old}
            << Lines{"03/03 AA A 0 x1 x7 1"} << Sums{"14: 1 0+0"};
        QTest::newRow("a hospital's emergency") // 10 and 7 points
            << Visit{.orders = {drug("A", 12, 10, 1, 20)},
                     .special = 9,
                     .options = {{13, "03"}},
                     .rates = {{16, {0, 0, 10}}, {115, {7}}}}
            << Lines{"03/01 AA A 10 x1 x20 2", "03/01 J5160000 내복약 16일분이상 30일분까지 550 x1 x1 2",
                     "01/03 AL715000 의약품관리료 외래20~27일분 390 x1 x1 2"}
            << Sums{"4: 1 390+0", "14: 20 200+550"};
        QTest::newRow("management by the visit until March 2000")
            << Visit{.orders = {drug("A", 12, 10, 1, 5)}, .ymd = "20000331", .rates = old}
            << Lines{"03/01 AA A 10 x1 x5 2", "03/01 J1050000 내복약  5일분 0 x1 x1 2",
                     "01/03 AL400000 외래의약품관리료 300 x1 x1 2"}
            << Sums{"4: 1 300+0", "14: 5 50+0"};
        QTest::newRow("but by the day for an exception from prescribing")
            << Visit{.orders = {drug("A", 12, 10, 1, 5, 20)},
                     .ymd = "20000110",
                     .options = {{369, "19991115"}},
                     .rates = {{19, {150}}}}
            << Lines{"03/01 AA A 10 x1 x5 2", "01/03 AL400000 외래의약품관리료 150 x1 x5 2"}
            << Sums{"4: 5 750+0", "14: 5 50+0"};
        QTest::newRow("then by the day")
            << Visit{.orders = {drug("A", 12, 10, 1, 5)}, .ymd = "20000401", .rates = old}
            << Lines{"03/01 AA A 10 x1 x5 2", "03/01 J1050000 내복약  5일분 0 x1 x1 2",
                     "01/03 AL400000 외래의약품관리료 300 x1 x5 2"}
            << Sums{"4: 5 1500+0", "14: 5 50+0"};
    }
    void dispensing() { check(); }

    // A ward's drug management is paid at the discharge, for the supplies of the whole stay.
    void discharges_data()
    {
        columns();
        const QMap<int, RatePrices> rates{
            {7, {20}}, {101, {2.63, 3}}, {104, {0, 5}}, {107, {6}}, {108, {0, 9}}};
        const Visit discharge{.orders = {drug("A", 12, 10, 1, 8)},
                              .insurance = 7,
                              .age = 4,
                              .rates = rates,
                              .stay = {"20030510", "20030512"},
                              .supplied = {{"20030509", 9}, {"20030510", 3}}};
        const Lines lines{"03/01 AA A 10 x1 x8 2", "03/01 J2000000 처방조제복약지도료 140 x1 x1 2",
                          "03/01 J1070000 퇴원후 내복약  7일분 1110 x1 x1 2",
                          "01/03 AL854000 의약품관리료 입원4일분 280 x1 x1 2",
                          "01/03 AL807000 의약품관리료 외래7일분 330 x1 x1 2"};
        const Sums sums{"4: 2 610+0", "14: 8 80+1250"};
        QTest::newRow("first save") << discharge << lines << sums;
        Visit again = discharge;
        again.supplied += {"20030512", 8};
        QTest::newRow("saved again") << again << lines << sums;
        Visit ward = discharge;
        ward.stay.DischargeYmd.clear();
        QTest::newRow("still in the ward") << ward << lines.mid(0, 2) << Sums{"14: 8 80+140"};

        // Industrial accidents: what had run up by 24 April 2002, and day by day from then on.
        Visit accident{.orders = {drug("A", 12, 10, 1, 8)},
                       .ymd = "20020424",
                       .insurance = 15,
                       .rates = rates,
                       .stay = {"20020410"},
                       .supplied = {{"20020410", 5}, {"20020415", 5}, {"20020420", 5}}};
        const Lines supply{"19/01 AA A 10 x1 x8 2", "32/01 J2000000 처방조제복약지도료 140 x1 x1 2"};
        QTest::newRow("accident, four days with drugs")
            << accident << supply + Lines{"27/01 AL854000 의약품관리료 입원4일분 280 x1 x1 2"}
            << Sums{"4: 8 80+0", "20: 1 280+0", "23: 0 0+140"};
        accident.ymd = "20020423";
        QTest::newRow("the day before") << accident << supply << Sums{"4: 8 80+0", "23: 0 0+140"};
        accident.ymd = "20020425";
        QTest::newRow("the day after")
            << accident << supply + Lines{"27/01 AL851000 의약품관리료 입원1일분 170 x1 x1 2"}
            << Sums{"4: 8 80+0", "20: 1 170+0", "23: 0 0+140"};
    }
    void discharges() { check(); }

    // Which of an item's prices counts, and where it is summed.
    void prices_data()
    {
        columns();
        const auto uninsured = [](int group, int type) {
            return order("A", "", {1, 0, group, type}, {.general = 3000});
        };
        QTest::newRow("only a general price") << Visit{{uninsured(29, 1)}} << Lines{"NO/17  A 3000 x1 x1 2"}
                                              << Sums{"14: 1 0+0", "36: 1 3000+0"};
        QTest::newRow("sold by the pharmacy")
            << Visit{{uninsured(3, 3)}} << Lines{"NO/02  A 3000 x1 x1 1"} << Sums{"14: 1 0+0", "36: 1 0+0"};
        QTest::newRow("kept in house by a ward that prescribes")
            << Visit{.orders = {order("A", "", {1, 29, 3, 3}, {.general = 3000})},
                     .insurance = 7,
                     .special = 19}
            << Lines{"NO/02  A 3000 x1 x1 2"} << Sums{"36: 1 3000+0"};
        // Percentages or factors; a rate of 0 is none.
        const AskLine both[] = {order("M", "M0111", {26, 0, 9, 2}, {.material = 100}), fee(26, "M0112", 100)};
        const auto car = [&](const char *name, RatePrices procedures, RatePrices materials, int material,
                             int procedure) {
            QTest::newRow(name) << Visit{.orders = {both[0], both[1]},
                                         .insurance = 12,
                                         .rates = {{98, procedures}, {99, materials}}}
                                << Lines{QString("08/01 M0111 M %1 x1 x1 2").arg(material),
                                         QString("08/01 M0112000 FEE %1 x1 x1 2").arg(procedure)}
                                << Sums{"14: 1 0+0", QString("25: 1 %1+%2").arg(material).arg(procedure)};
        };
        car("car insurance, percentages", {20}, {15}, 115, 120);
        car("factors", {1.3f}, {1.2f}, 120, 130);
        car("one percentage", {20}, {0}, 100, 120);
        car("one factor", {1.3f}, {0}, 100, 130);
        car("none", {0}, {0}, 100, 100);
        QTest::newRow("the insurer's own price list")
            << Visit{.orders = {order("B", "X2010", {28, 0, 11, 2}, {.material = 300, .car = 500})},
                     .insurance = 12,
                     .options = {{201, "01.자보수가"}}}
            << Lines{"08/03 X2010 B 500 x1 x1 2"} << Sums{"14: 1 0+0", "27: 1 500+0"};
        QTest::newRow("accident with a material price")
            << Visit{.orders = {fee(24, "MM010", 500), order("P", "MM020", {24, 0, 7, 2}, {.material = 300})},
                     .insurance = 14}
            << Lines{"35/01 MM010 FEE 500 x1 x1 2", "22/01 MM020 P 300 x1 x1 2"}
            << Sums{"15: 1 300+0", "26: 1 0+500"};
        AskLine dearer = fee(26, "M0111", 0);
        dearer.Rec_NaeBun4 = 1;
        dearer.Calc_HengYeeGa = 6.1f;
        dearer.Rec_NaeTt2 = "5"; // percent: 6.405 points go up to 6.41, 355.1 won
        QTest::newRow("points with a percentage")
            << Visit{{dearer}} << Lines{"08/01 M0111000 FEE 360 x1 x1 2"} << Sums{"14: 1 0+0", "25: 1 0+360"};
        AskLine half = dearer;
        half.Rec_NaeTt2 = "";
        half.Calc_HengYeeGa = 25;
        QTest::newRow("25 points at 53.8 won")
            << Visit{.orders = {half}, .rates = {{30, {53.8f}}}} << Lines{"08/01 M0111000 FEE 1350 x1 x1 2"}
            << Sums{"14: 1 0+0", "25: 1 0+1350"};
        QTest::newRow("sterilisations stand alone") // with their memos
            << Visit{.orders = {fee(27, "R0001", 1000, 13), fee(26, "M0111", 1000),
                                order("메모", "", {53}, {})},
                     .kind = 4}
            << Lines{"08/01 R0001 FEE 1000 x1 x1 2", "MO/01  메모 0 x0 x0 "} << Sums{"26: 1 0+1000"};
        QTest::newRow("check-up") << Visit{.kind = 4, .special = 7}
                                  << Lines{"MO/01  2003-05-12(성인병검진) 0 x0 x0 "} << Sums{"14: 1 0+0"};
        AskLine hidden = fee(26, "M0111", 1000);
        hidden.Rec_NaeTn2 = 1;
        QTest::newRow("taken out of the claim")
            << Visit{{hidden}} << Lines{"NO/04 M0111^ FEE 1000 x1 x1 2"} << Sums{"14: 1 0+0"};
    }
    void prices() { check(); }

    void quantities_data()
    {
        QTest::addColumn<QString>("rule");
        QTest::addColumn<float>("dose");
        QTest::addColumn<float>("quantity");
        QTest::newRow("packs") << ">10" << 25.f << 30.f;
        QTest::newRow("full packs") << "> 10" << 20.f << 20.f;
        QTest::newRow("at least one") << ">10" << 0.f << 10.f;
        QTest::newRow("a tenth is no rounding") << ">0.1" << 0.3f << 0.3f;
        QTest::newRow("units") << ">=10" << 10.5f << 2.f;
        QTest::newRow("one unit") << ">=10" << 0.f << 1.f;
        QTest::newRow("parts") << "=3" << 2.f << 0.67f;
        QTest::newRow("half to even") << "=8" << 1.f << 0.12f;
        QTest::newRow("no number") << ">" << 2.5f << 2.5f;
    }
    void quantities()
    {
        QFETCH(QString, rule);
        QFETCH(float, dose);
        AskLine line = drug("A", 17, 100, dose);
        line.Rec_NaeUnit = rule;
        QTEST(float(Visit{{line}}.priced().Lines.front().Rec_NaeTot), "quantity");
    }

    void shares_data()
    {
        QTest::addColumn<Visit>("visit");
        QTest::addColumn<QList<float>>("expected"); // Tot, Bu, Jang, Cho, BuWon, GrandTot
        const auto item = [](float won) { return order("A", "X2010", {28, 0, 11, 2}, {.material = won}); };
        const auto scan = order("C", "HA441", {38, 0, 16, 2}, {.material = 10000});
        const QMap<int, RatePrices> rates{
            {44, {1000}}, {45, {1500, 2000}}, {47, {750}}, {48, {18}}, {49, {15}}};
        const auto row = [&](const char *name, Visit visit, const QList<float> &expected) {
            if (visit.orders.empty()) visit.orders = {item(10000)};
            if (visit.rates.isEmpty()) visit.rates = rates;
            QTest::newRow(name) << visit << expected;
        };
        row("uninsured", {.insurance = 0}, {10000, 10000, 0, 0, 10000, 0});
        row("flat", {}, {10000, 3000, 0, 7000, 3000, 0});
        row("flat for two days", {.days = 2}, {10000, 6000, 0, 4000, 6000, 0});
        row("elderly", {.age = 65}, {10000, 1500, 0, 8500, 1500, 0});
        row("from the limit on a percentage", {.orders = {item(15000)}}, {15000, 4500, 0, 10500, 4500, 0});
        row("hospital", {.options = {{13, "03"}}}, {10000, 3000, 0, 7000, 3000, 0});
        row("rare disease", {.special = 20}, {10000, 2000, 0, 8000, 2000, 0});
        row("never more than the total", {.orders = {item(1000)}}, {1000, 1000, 0, 0, 1000, 0});
        row("nothing covered", {.orders = {order("B+", "", {21, 0, 5, 4}, {.general = 5000})}},
            {0, 0, 0, 0, 0, 5000});
        row("before July 2000 elderly from 70", {.ymd = "20000630", .age = 65},
            {10000, 3200, 0, 6800, 3200, 0});
        row("medical aid 1", {.insurance = 2}, {10000, 1000, 0, 9000, 1000, 0});
        row("medical aid 2", {.insurance = 3}, {10000, 1500, 0, 8500, 1500, 0});
        row("with a scan", {.orders = {scan}, .insurance = 3}, {10000, 3000, 0, 7000, 3000, 0});
        row("with a prescription", {.orders = {item(10000), drug("P", 12, 100)}, .insurance = 3},
            {10000, 2000, 0, 8000, 2000, 0});
        row("disabled", {.insurance = 4}, {10000, 750, 750, 8500, 750, 0});
        row("disabled, hospital", {.insurance = 5, .options = {{13, "03"}}}, {10000, 0, 1500, 8500, 0, 0});
        row("disabled, small total", {.orders = {item(1000)}, .insurance = 4}, {1000, 750, 250, 0, 750, 0});
        row("inpatient", {.orders = {item(10000), scan}, .insurance = 7}, {20000, 5000, 0, 15000, 5000, 0});
        row("aid inpatient", {.insurance = 9}, {10000, 1500, 0, 8500, 1500, 0});
        row("without a rate until 2003", {.insurance = 9, .rates = {{49, {0}}}},
            {10000, 2000, 0, 8000, 2000, 0});
        row("and since", {.ymd = "20040101", .insurance = 9, .rates = {{49, {0}}}},
            {10000, 0, 0, 10000, 0, 0});
        const AskLine meal = order("M", "Y0000", {40, 0, 18, 2}, {.material = 4000});
        row("fund without meals", {.orders = {item(10000), meal}, .insurance = 10},
            {14000, 0, 1500, 12500, 0, 0});
        row("with meals until February 2002",
            {.orders = {item(10000), meal}, .ymd = "20020228", .insurance = 10},
            {14000, 0, 2100, 11900, 0, 0});
        row("car insurance", {.insurance = 12}, {10000, 0, 0, 10000, 0, 0});
        row("industrial accident",
            {.orders = {item(12345), order("B+", "", {21, 0, 5, 4}, {.general = 5000})}, .insurance = 14},
            {12340, 0, 0, 12340, 5000, 0});

        // A customary price: dearer, the patient pays the difference; cheaper, it replaces the insured price.
        AskLine dearer = order("D", "X2010", {28, 0, 11, 2}, {.material = 10000, .general = 12000});
        AskLine cheaper = order("D", "X2010", {28, 0, 11, 2}, {.material = 4000, .general = 3000});
        dearer.Calc_KwanHengSw = cheaper.Calc_KwanHengSw = 1;
        row("customary and dearer", {.orders = {dearer}}, {10000, 3000, 0, 7000, 3000, 2000});
        row("customary and cheaper", {.orders = {item(10000), cheaper}}, {14000, 3000, 0, 11000, 3200, 3000});
        row("nothing else", {.orders = {cheaper}}, {4000, 3000, 0, 1000, 0, 3000});
    }
    void shares()
    {
        QFETCH(Visit, visit);
        const FeeTotals totals = visit.priced().Totals;
        const QList<float> shares{totals.Tot, totals.Bu,           totals.Jang,
                                  totals.Cho, float(totals.BuWon), float(totals.GrandTot)};
        QTEST(shares, "expected");
    }

    void aFullStatement()
    {
        Visit visit;
        for (int i = 0; i < 261; ++i)
            visit.orders.push_back(fee(28, QString("X%1").arg(i, 4, 10, QChar('0')), 100));
        const PricedStatement priced = visit.priced();
        QCOMPARE(int(priced.Lines.size()), 260);
        QVERIFY(priced.TooManyLines);
        QCOMPARE(priced.Totals.Tot, 26100.f);
    }
};

QTEST_GUILESS_MAIN(TestPrice)
#include "price.moc"
