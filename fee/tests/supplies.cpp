#include "fee/supplies.h"
#include "foundation/tests/sampleclinic.h"

#include <QTest>

// The days on which an inpatient got drugs, as the stored claims tell them.
class TestSupplies : public QObject
{
    Q_OBJECT

    static void store(const QString &ymd, const std::vector<std::array<int, 2>> &suppliesAndTypes,
                      const QString &item = "03", const QString &chtNo = "77")
    {
        Class_Asks asks;
        asks.Rec_Code = chtNo;
        asks.Rec_Ymd = ymd;
        for (const auto &[days, type] : suppliesAndTypes) {
            AskLine &line = asks.Lines.emplace_back();
            line.Rec_NaeHang = item;
            line.Rec_NaeDay = days;
            line.Rec_NaeGu = type;
        }
        asks.store(Database(monthPath(Settings::current().Path_DayAsk, ymd), Database::Shared));
    }

private slots:
    void acrossMonths()
    {
        SampleClinic clinic("chart");
        store("20260130", {{9, 3}});
        store("20260131", {{3, 3}, {5, 3}, {30, 1}}); // the last one is no drug
        store("20260202", {{2, 3}}, "04");
        store("20260203", {{2, 3}}, "08");
        store("20260204", {{7, 3}}, "19"); // claimed after an accident
        store("20260202", {{8, 3}}, "03", "78");
        // Nothing was ever stored in March.
        Class_Asks patient;
        patient.Rec_Code = "77";
        patient.Rec_NaeWon_Bun = 7;
        const auto supplies = storedSupplies(Settings::current());
        QList<SupplyDay> days = supplies(patient, "20260131", "20260310");
        QCOMPARE(int(days.size()), 2);
        QCOMPARE(days[0].ymd, "20260131");
        QCOMPARE(days[0].days, 5);
        QCOMPARE(days[1].ymd, "20260202");

        patient.Rec_NaeWon_Bun = 15;
        days = supplies(patient, "20260131", "20260310");
        QCOMPARE(int(days.size()), 1);
        QCOMPARE(days[0].days, 7);
    }
};

QTEST_GUILESS_MAIN(TestSupplies)
#include "supplies.moc"
