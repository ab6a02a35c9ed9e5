#include "fee/tests/clinic.h"
#include "foundation/records/masters.h"
#include "foundation/tests/sampleclinic.h"

#include <QTest>

// Fees, drugs and rates of the sample clinic fit together: an item that mixes up points and won, or a rate
// without a price on that day, makes a visit cost next to nothing or millions.
class TestClinicPrices : public QObject
{
    Q_OBJECT
    SampleClinic clinic_;

    static AskLine orderOf(const Class_Medi &item)
    {
        AskLine line = order(item.Rec_Code, item.YCode_Ok,
                             {item.Rec_Br(1), item.Rec_Br(2), item.Rec_Br(3), item.Rec_Br(4)},
                             {item.Price1_Ok, item.Price2_Ok, item.Price3_Ok, item.Price4_Ok, item.Price5_Ok},
                             item.Dos_Ok, item.Day_Ok);
        line.Rec_NaeUnit = item.Rec_Unit;
        return line;
    }

private slots:
    void everyItem_data()
    {
        QTest::addColumn<QString>("ymd");
        QTest::addColumn<int>("consultation");
        QTest::newRow("in won, medicine in house") << "19990601" << 4800;
        QTest::newRow("in points, medicine prescribed") << "20030512" << 5950;
        QTest::newRow("today") << "20260316" << 13420;
    }
    void everyItem()
    {
        QFETCH(QString, ymd);
        QFETCH(int, consultation);
        const Database medi(Setup(Setting::MediDb));
        int priced = 0;
        for (Rows row = medi.rows("select * from {medi} where br1 >= 0"); row.next();) {
            Class_Medi item;
            item.ChkYmd = ymd;
            item.Age_Or_Wt = 40;
            item.load(row);

            Class_Asks asks;
            asks.Rec_Ymd = ymd;
            asks.Rec_NaeWon_Bun = 1;
            asks.Rec_ChoJe_Bun = 4;
            asks.Rec_Kwa_Bun = 1;
            asks.Age = 40;
            asks.Lines = {orderOf(item)};
            const PricedStatement visit = price(asks, {Settings::current()});
            const QByteArray what = (item.Rec_Code + ' ' + item.Nmk_Ok).toUtf8();
            const float total = visit.Totals.Tot + float(visit.Totals.GrandTot);
            QVERIFY2(total < 400000, what);
            if (item.Rec_Br(2) == 13) continue; // a sterilisation has no consultation
            QVERIFY2(total >= float(consultation), what);
            priced += total > float(consultation);
        }
        QVERIFY(priced > 200);
    }
};

QTEST_GUILESS_MAIN(TestClinicPrices)
#include "clinicprices.moc"
