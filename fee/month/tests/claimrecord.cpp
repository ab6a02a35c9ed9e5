#include "fee/month/claimrecord.h"
#include "fee/month/tests/claimclinic.h"

#include <QTest>

using namespace InsuranceClass;
using Visits = QList<StoredVisit>;
using Days = QList<QList<StoredLine>>;

class ClaimRecordTest : public QObject
{
    Q_OBJECT

    ClaimClinic clinic;
    int charts = 0;

    // Visits without a date are on May 1, 2 and so on.
    ClaimRecord merged(Visits visits, const MergePolicy &policy = MergePolicy::master(), ClaimRow row = {})
    {
        row.chtNo = QString::number(++charts);
        for (StoredVisit &visit : visits) {
            visit.chtNo = row.chtNo;
            if (visit.ymd.isEmpty()) visit.ymd = QString::number(20030501 + row.visits.size());
            row.visits += visit.ymd;
        }
        clinic.store(visits);
        return readClaim(row, clinic.setup(), clinic.setup().Path_DayAsk, policy);
    }

    static QString linesOf(const ClaimRecord &claim)
    {
        QStringList lines;
        for (const ClaimLine &line : claim.lines)
            lines += QString("%1/%2 %3x%4x%5=%6 %7 %8")
                         .arg(line.hang, line.mok, QString::number(line.unitPrice), line.dose,
                              decimalText(line.days), QString::number(line.amount), line.mark, line.dateText)
                         .simplified();
        return lines.join("; ");
    }

private slots:
    void lines_data()
    {
        QTest::addColumn<Days>("days");
        QTest::addColumn<QString>("sent");
        QTest::addColumn<QString>("reviewed");
        const StoredLine drug = drugLine(78, 3, 3), third = drugLine(3000, 0.3333f, 3),
                         fee{"08/01", "M0111", 500};
        StoredLine outside = drug, narcotic = drug, sentOut{"09/02", "B1010", 900}, dearFee = fee;
        outside.outside = true, outside.place = "03/03", outside.price = 0;
        narcotic.modifier = FeeModifier::Narcotic;
        sentOut.suTak = 4;
        dearFee.price = 600;
        const auto memo = [](const char *text) { return StoredLine{"MO/01", "", 0, 0, 0, 0, 0, text}; };
        const StoredLine injection{"04/01", "B0001", 200, 1, 1, 3, 1, "주사", "inj", ItemClass::Injection};

        QTest::newRow("another dose is another line")
            << Days{{drug}, {drugLine(78, 2, 1)}, {drug}} << "03/01 78x3x6=1404; 03/01 78x2x1=156"
            << "03/01 78x3x6=1404; 03/01 78x2x1=156";
        QTest::newRow("a new line costs its whole dose") << Days{{third}} << "03/01 3000x0.333x3=3000"
                                                         << "03/01 3000x0.333x3=3000";
        QTest::newRow("a merged one the dose as it is kept")
            << Days{{third}, {third}} << "03/01 3000x0.333x6=5994"
            << "03/01 3000x0.333x6=5994";
        QTest::newRow("two drugs of one code")
            << Days{{drug}, {drugLine(78, 3, 3, "기침약")}} << "03/01 78x3x3=702; 03/01 78x3x3=702 20030502"
            << "03/01 78x3x6=1404";
        QTest::newRow("a fee that got dearer")
            << Days{{fee}, {dearFee}} << "08/01 500x1x1=500; 08/01 600x1x1=600 20030502"
            << "08/01 500x1x1=500; 08/01 600x1x1=600";
        QTest::newRow("marks") << Days{{drug, injection}, {narcotic, injection}}
                               << "03/01 78x3x3=702; 03/01 78x3x3=702 E 20030502; 04/01 200x1x2=400 K"
                               << "03/01 78x3x3=702; 03/01 78x3x3=702 E; 04/01 200x1x2=400 K";
        QTest::newRow("prescribed, outsourced, uncovered, for the file only")
            << Days{{sentOut, fee, outside, {"NO/01", "X", 9}, {"ME/01", "", 0, 0, 0}}}
            << "08/01 500x1x1=500; 09/02 900x1x1=900 L/030501; ME/01 0x0x0=0"
            << "03/03 0x3x3=0 Z; 08/01 500x1x1=500; 09/02 900x1x1=900";
        const StoredLine round{"ME/01", "", 0, 1, 1, 0, 0, "1"}, serial{"ME/04", "", 0, 1, 1, 0, 0, "1"};
        QTest::newRow("head fields that read alike")
            << Days{{round, serial}} << "ME/01 0x1x1=0; ME/04 0x1x1=0"
            << "";
        QTest::newRow("memos")
            << Days{{fee, memo("가"), memo("나")}, {memo("가"), memo("다")}}
            << "08/01 500x1x1=500; MO/01 0x0x0=0; MO/02 0x0x0=0; MO/03 0x0x0=0"
            << "08/01 500x1x1=500; MO/01 0x0x0=0; MO/02 0x0x0=0; MO/03 0x0x0=0; MO/04 0x0x0=0";
    }
    void lines()
    {
        QFETCH(Days, days);
        Visits visits;
        for (const QList<StoredLine> &lines : days) visits += {"", "", lines};
        QTEST(linesOf(merged(visits)), "sent");
        QTEST(linesOf(merged(visits, MergePolicy::review())), "reviewed");
    }

    void theChartKnowsNoMarks()
    {
        StoredLine narcotic = drugLine(78, 3, 3);
        narcotic.modifier = FeeModifier::Narcotic;
        const ClaimRecord claim =
            merged({{"", "", {drugLine(78, 3, 3)}}, {"", "", {narcotic}}}, MergePolicy::chart());
        QCOMPARE(linesOf(claim), "03/01 78x3x6=1404");
        QCOMPARE(claim.lines[0].firstDay + claim.lines[0].lastDay, "2003050120030502");
    }

    void twoConsultationsOfADayCountTwiceInTheMaster()
    {
        const Visits twice{{"", "", {{"01/02", "AA254", 7240, 2}}}};
        QCOMPARE(merged(twice).categories[3].He, 2);
        QCOMPARE(merged(twice, MergePolicy::review()).categories[3].He, 1);
    }

    void aStayIntoTheYearOfNewPointsIsDated()
    {
        const ClaimRow stay{.ClaimClassCode = 20, .stay = ClaimStay{"20021231", "20030101"}};
        const Visits visits{{"", "20021231", {{"02/01", "AB", 100}}, InsuredIn},
                            {"",
                             "20030101",
                             {{"08/01", "M0111", 500}, drugLine(78, 3, 3), {"J./02", "Y", 3390, 3}},
                             InsuredIn}};
        const ClaimRecord claim = merged(visits, MergePolicy::master(), stay);
        QCOMPARE(linesOf(claim), "02/01 100x1x1=100; 03/01 78x3x3=702; 08/01 500x1x1=500 20030101");
        QCOMPARE(claim.unclaimed, 10170);
    }

    void shares_data()
    {
        QTest::addColumn<Visits>("visits");
        QTest::addColumn<QString>("institution");
        QTest::addColumn<QString>("amounts"); // total, patient, fund, insurer
        const auto row = [](const char *name, const Visits &visits, const char *amounts,
                            const char *kind = "04") { QTest::newRow(name) << visits << kind << amounts; };
        const auto visit = [](int insurance, float won, int YulYek = 0, float Bu = 0, float Jang = 0,
                              int special = 0) {
            return StoredVisit{"", "", {{"01/02", "AA254", won}}, insurance, special, YulYek, Bu, Jang};
        };
        const StoredLine ward{"02/01", "AB", 10000}, meal{"02/07", "Y", 3000, 1, 1, 1, 1},
            scan{"C/01", "HA", 20000};

        row("percentage", {visit(InsuredOut, 15310, 1)}, "15310 4590 0 10720");
        row("flat", {visit(InsuredOut, 9000, 2, 3000), visit(InsuredOut, 9000, 2, 1500)},
            "18000 4500 0 13500");
        row("hospital", {visit(InsuredOut, 9000, 2, 3000)}, "9000 2700 0 6300", "03");
        row("hospital, when consultations were the patient's",
            {{"", "20010630", {{"01/01", "AA154", 8000}, {"01/03", "V", 1000}}}}, "9000 8300 0 700", "03");
        row("rare disease that ends cheaply",
            {visit(InsuredOut, 100000, 1, 0, 0, 20), visit(InsuredOut, 8000, 2, 1600, 0, 20)},
            "108000 21600 0 86400");
        row("sterilisation has no surcharge",
            {{"", "", {{"08/01", "R", 20000}}, InsuredOut, 2}, visit(InsuredOut, 8000, 2, 3000, 0, 2)},
            "28000 8400 0 19600");
        row("aid 1", Visits(4, visit(Aid1Out, 7000)), "28000 4000 0 24000");
        row("never more than it costs", {visit(Aid2DisabledOut, 905, 0, 750, 155)}, "900 750 150 0");
        row("aid 2", {visit(Aid2Out, 7000, 0, 1500.5)}, "7000 1500.5 0 5499.5");
        row("aid 2 in a hospital", {visit(Aid2Out, 7000, 0, 1500)}, "7000 1050 0 5950", "03");
        row("disabled in a hospital", {visit(Aid2DisabledOut, 7000, 0, 750, 750)}, "7000 750 750 5500", "03");
        row("disabled, referred", {visit(Aid2DisabledSecondOut, 7000, 0, 750, 750)}, "7000 750 750 5500");
        row("disabled, referred to a hospital", {visit(Aid2DisabledSecondOut, 7000)}, "7000 0 1050 5950",
            "03");
        row("inpatient with a scan", {{"", "", {ward, scan}, InsuredIn}}, "34500 9200 0 25300");
        row("aid 1 inpatient", {{"", "", {ward}, Aid1In}}, "11100 0 0 11100");
        row("aid 2 inpatient", {{"", "", {ward}, Aid2In}}, "11100 1660 0 9440");
        row("the fund pays no meals", {{"", "", {ward, meal}, Aid2DisabledIn}}, "14100 0 1660 12440");
        row("but for the mentally ill",
            {{.chtNo = "",
              .ymd = "",
              .lines = {ward, meal},
              .insurance = Aid2DisabledIn,
              .diagnosis = "F20"}},
            "14100 0 2110 11990");
        row("car", {{"", "", {ward}, CarIn}}, "11500 0 0 11500");
        row("accident",
            {{"",
              "",
              {{"15/01", "AA154", 10130, 1, 1, 1, 1}, {"19/01", "6", 1404, 1, 1, 3, 1}, {"30/01", "B", 5000}},
              AccidentOut}},
            "17280 0 0 17280");
        row("public duty", {{"", "", {ward}, DutyOut}}, "11500 0 0 11500");
        row("above what single precision holds", {visit(InsuredIn, 9000001), visit(InsuredIn, 9000009)},
            "18000010 3600000 0 14400010");
    }
    void shares()
    {
        QFETCH(Visits, visits);
        QFETCH(QString, institution);
        clinic.setup().setSetup(Setting::InstitutionKind, institution);
        const ClaimAmounts won = merged(visits).amounts;
        QStringList amounts;
        for (double amount : {won.Tot, won.Bu, won.Jang, won.Cho})
            amounts += QString::number(amount, 'g', 12);
        QTEST(amounts.join(' '), "amounts");
    }

    void aidWithoutARateMeantAFifth()
    {
        clinic.setRate(49, 0);
        QCOMPARE(merged({{.chtNo = "", .ymd = "20031231", .insurance = Aid2In}}).amounts.Bu, 2000);
        QCOMPARE(merged({{.chtNo = "", .ymd = "20040101", .insurance = Aid2In}}).amounts.Bu, 0);
    }
};

QTEST_GUILESS_MAIN(ClaimRecordTest)
#include "claimrecord.moc"
