#include "clinic.h"

#include <QTest>

// How long the price of a visit takes: the chart shows it after every key, a recalculation asks for
// thousands.
class Speed : public QObject
{
    Q_OBJECT
private slots:
    void fifteenOrders()
    {
        Class_Setup setup;
        setup.setSetup(13, "04.의원");
        setup.setSetup(369, "20000701");
        const auto rates = clinicRates();
        for (auto rate = rates.begin(); rate != rates.end(); ++rate)
            setup.setRate(rate.key(), 5, 19900101, rate->price1, rate->price2, rate->price3);
        Class_Asks asks;
        asks.Rec_Ymd = "20030512";
        asks.Rec_NaeWon_Bun = 1;
        asks.Rec_ChoJe_Bun = 4;
        asks.Age = 35;
        for (int i = 0; i < 15; ++i) {
            const int itemClass = std::array{12, 12, 13, 17, 16, 24, 26, 30, 31, 33}[i % 10];
            asks.Lines.push_back(order(QString("ITEM%1").arg(i), QString("M%1").arg(i, 4, 10, QChar('0')),
                                       {itemClass, 0, 9, itemClass < 20 ? 3 : 1},
                                       {.material = 100, .procedure = 52.34f}, 3, 5));
        }
        float total = 0;
        QBENCHMARK { total += price(asks, {setup}).Totals.Tot; }
        QVERIFY(total > 0);
    }
};

QTEST_GUILESS_MAIN(Speed)
#include "speed.moc"
