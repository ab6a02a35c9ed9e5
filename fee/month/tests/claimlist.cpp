#include "fee/month/errorlog.h"
#include "fee/month/tests/claimclinic.h"
#include "fee/month/workingcopies.h"
#include "fee/slip.h"
#include "platform/paths.h"

#include <QTest>

using namespace InsuranceClass;

static QStringList rowsOf(const ClaimList &list)
{
    QStringList rows;
    for (const ClaimRow &row : list.rows)
        rows += QString("%1 %2 %3").arg(row.number).arg(row.key(), row.days);
    return rows;
}

class ClaimListTest : public QObject
{
    Q_OBJECT
private slots:
    void outpatientsBecomeClaims()
    {
        ClaimClinic clinic;
        const auto aid = [](const char *ymd, const char *card) {
            return StoredVisit{.chtNo = "6",
                               .ymd = ymd,
                               .insurance = Aid1Out,
                               .YulYek = 0,
                               .insurerKind = InsurerKind::MedicalAid,
                               .aidType = 1,
                               .insurer = "A",
                               .card = card};
        };
        clinic.store({
            // a flat emergency visit swallows no percentage visits
            {.chtNo = "1", .ymd = "20030502", .special = SpecialCase::Emergency, .YulYek = 2},
            {"1", "20030503"},
            {"1", "20030510"},
            {.chtNo = "1", .ymd = "20030517", .YulYek = 2},
            // a new card of the same insurer is the same claim, another insurer is not
            {.chtNo = "874", .ymd = "20030504", .card = "9"},
            {"874", "20030505"},
            {.chtNo = "874", .ymd = "20030506", .insurerKind = InsurerKind::Federation, .insurer = "F"},
            {"10331", "20030507"},
            {.chtNo = "4", .ymd = "20030508", .YulYek = 2},
            // dialysis has its diagnoses with the inpatients', and is never split
            {.chtNo = "5", .ymd = "20030509", .special = SpecialCase::Dialysis, .YulYek = 2},
            {.chtNo = "5", .ymd = "20030511", .special = SpecialCase::Dialysis},
            aid("20030512", "2"),
            aid("20030513", "1"),
            {.chtNo = "7", .ymd = "20030514", .special = SpecialCase::Drg},
            {.chtNo = "8", .ymd = "20030515", .insurance = GeneralOut},
        });
        const ClaimList list = clinic.list();
        QCOMPARE(rowsOf(list),
                 QStringList({"1 874^F^17^1 06", "1 5^00012345^22^1 09,11", "2 10331^00012345^27^1 07",
                              "3 874^00012345^27^1 04,05", "4 1^00012345^27^21 03,10",
                              "5 1^00012345^27^22 02,17", "6 4^00012345^27^3 08", "1 6^A^36^0 12,13"}));
        QCOMPARE(clinic.skipped, QStringList());
        QCOMPARE(list.rows[0].mainDiagnosis, "J00");

        const ClaimTotals::Sum corporation =
            list.totals.of(ClaimTotals::Corporation, ClaimTotals::Outpatients);
        QCOMPARE(corporation.claims, 6);
        QCOMPARE(corporation.persons, 5);
        QCOMPARE(corporation.amounts.Tot, 100000);
        QCOMPARE(list.totals.of(ClaimTotals::Insurance, ClaimTotals::Both).amounts.Tot, 130000);
        QCOMPARE(list.totals.of(ClaimTotals::Insurance, ClaimTotals::Inpatients).claims, 0);
    }

    void staysAndFilters()
    {
        ClaimClinic clinic;
        const auto stay = [&](const char *chart, int kind, int insurance, int insurer,
                              const QStringList &days) {
            clinic.admit(chart, kind, days.first(), days.last(), "200305");
            for (const QString &ymd : days)
                clinic.store({{.chtNo = chart,
                               .ymd = ymd,
                               .lines = {{"02/01", "AB", 9000001}},
                               .insurance = insurance,
                               .insurerKind = insurer,
                               .insurer = "I"}});
        };
        stay("1", 1, InsuredIn, InsurerKind::Corporation, {"20030330", "20030502"}); // April has no file
        stay("1", 1, InsuredIn, InsurerKind::Corporation, {"20030502", "20030521"}); // back on the same day
        stay("2", 9, Aid2DisabledIn, InsurerKind::MedicalAid, {"20030503"});
        stay("3", 6, DutyOut, InsurerKind::Federation, {"20030504"});
        stay("4", 2, CarOut, 71, {"20030505"});
        stay("5", 5, AccidentIn, 8, {"20030506"});
        clinic.store({{.chtNo = "6", .ymd = "20030507", .special = SpecialCase::Veteran}});

        const ClaimList list = clinic.list();
        QCOMPARE(rowsOf(list),
                 QStringList({"1 3^I^14^40 20030504", "1 1^I^20^40 20030330,20030502", "2 1^I^20^41 20030521",
                              "3 6^00012345^27^1 07", "1 2^I^31^40 20030503", "1 4^I^77^40 20030505",
                              "1 5^I^80^40 20030506"}));
        QCOMPARE(clinic.skipped, QStringList());
        QCOMPARE(list.totals.of(ClaimTotals::Corporation, ClaimTotals::Inpatients).amounts.Tot, 27000003);
        QCOMPARE(list.totals.of(ClaimTotals::PublicDuty, ClaimTotals::Outpatients).claims, 1);

        const QStringList charts{"3116245", "", "2", "116", "31162", "4", "5", "11", "6"};
        for (int filter = 0; filter < charts.size(); ++filter) {
            QString found;
            for (const ClaimRow &row : clinic.list(filter).rows) found += row.chtNo;
            QCOMPARE(found, charts[filter]);
        }

        const QList<MonthInpatient> strip = FillInpatientList(clinic.setup(), "200305");
        QCOMPARE(strip.size(), 5);
        const MonthInpatient &first = *std::ranges::find(strip, QString("1"), &MonthInpatient::chtNo);
        QCOMPARE(first.insuranceClass + first.stay.ChoStartil + first.claimMonth,
                 "07.보험입원20030330200305");
    }

    void aDayOfTwoMonthsClaimsGoesToTheEarlier()
    {
        ClaimClinic clinic;
        clinic.admit("1", 1, "20030410", "20030425", "200304");
        clinic.admit("1", 1, "20030425", "20030531", "200305");
        clinic.admit("1", 1, "20030531", "20030605", "200306");
        clinic.admit("2", 1, "20030425", "20030501", "200305");
        for (const char *ymd : {"20030425", "20030426", "20030531"})
            clinic.store({{.chtNo = "1", .ymd = ymd, .insurance = InsuredIn}});
        clinic.store({{.chtNo = "2", .ymd = "20030425", .insurance = InsuredIn}});
        QCOMPARE(rowsOf(clinic.list()),
                 QStringList({"1 1^00012345^20^40 20030426,20030531", "2 2^00012345^20^40 20030425"}));
        QCOMPARE(clinic.skipped, {"1 홍길동 (2003년 04월분과 청구기간 겹침: 10,000원)"});
    }

    // Both periods were entered to the month's end when he came.
    void whoIsBackIsClaimedByHisNextStay()
    {
        for (const char *left : {" ", "20030525"}) {
            ClaimClinic clinic;
            clinic.admit("1", 1, "20030510", "20030512", "200305", "20030531");
            clinic.admit("1", 1, "20030512", left, "200305", "20030531");
            for (const char *ymd : {"20030511", "20030512", "20030513"})
                clinic.store({{.chtNo = "1", .ymd = ymd, .insurance = InsuredIn}});
            QCOMPARE(rowsOf(clinic.list()),
                     QStringList({"1 1^00012345^20^40 20030511,20030512", "2 1^00012345^20^41 20030513"}));
        }
    }

    void whatNobodyWouldClaimIsNamed()
    {
        ClaimClinic clinic;
        clinic.admit("2", 1, "20030501", "20030510", "2003-05");
        clinic.admit("3", 1, "20030520", "20030610", "200306");
        clinic.admit("4", 1, "20030501", " ", "200305");
        clinic.store({{.chtNo = "1", .ymd = "20030502", .Bu = 3000, .diagnosis = ""},
                      {.chtNo = "2", .ymd = "20030502", .insurance = InsuredIn},
                      {.chtNo = "3", .ymd = "20030521", .insurance = InsuredIn}, // is claimed in June
                      {.chtNo = "4", .ymd = "20030502", .insurance = InsuredIn},
                      {.chtNo = "5", .ymd = "20030502", .insurerKind = InsurerKind::Other},
                      {.chtNo = "6", .ymd = "20030502", .insurer = "", .card = "1"},
                      {.chtNo = "6", .ymd = "20030503", .insurer = "", .card = "2"}});
        QCOMPARE(rowsOf(clinic.list()), QStringList({"1 5^00012345^7^1 02", "1 6^^27^1 02", "2 6^^27^1 03"}));
        QCOMPARE(clinic.skipped,
                 QStringList({"1 홍길동 (상병 없음: 7,000원)", "2 홍길동 (청구기간 없음: 10,000원)",
                              "4 홍길동 (청구기간 없음: 10,000원)", "5 홍길동 (조합구분 없음: 10,000원)",
                              "6 홍길동 (명세서 중복: 10,000원)"}));
        QCOMPARE(clinic.prompts.texts(), {"챠트번호 '4'의 환자의 입원정보가 불확실 합니다."});
    }

    // The refund has changed the slip, but not yet the statement.
    void aRefundThatWasNotPricedAgainIsNamed()
    {
        ClaimClinic clinic;
        clinic.store({{.chtNo = "1", .ymd = "20030502", .insurance = GeneralOut},
                      {"2", "20030503"},
                      {"3", "20030504"}});
        const Class_Setup &setup = clinic.setup();
        for (const auto &[chtNo, ymd, kind, Cho] : {std::tuple("1", "20030502", 0, 13139),
                                                    {"2", "20030503", 4, 8000},
                                                    {"3", "20030504", 0, 10000}}) {
            Class_Slip slip;
            slip.Head.Rec_Code = chtNo, slip.Head.Rec_Ymd = ymd, slip.Head.Rec_Nm = "홍길동";
            slip.Head.Rec_Gb(SlipRow::Insurance) = InsuredOut, slip.Head.Rec_Gb(SlipRow::Kind) = kind;
            slip.Head.Rec_Cho = float(Cho);
            slip.store(Database(monthPath(setup.Path_Chart, ymd), Database::Shared));
            ReviewErrorRecord(ymd, chtNo, "홍길동", "환불")
                .add(Database(refundLogPath(setup, ymd), Database::Shared));
        }
        clinic.list();
        QCOMPARE(clinic.skipped, QStringList({"1 홍길동 (환불 뒤 다시 계산 안 됨: 13,139원)",
                                              "2 홍길동 (환불 뒤 다시 계산 안 됨: -2,000원)"}));
        clinic.list(InsurerFilter::MedicalAid);
        QCOMPARE(clinic.skipped, QStringList());
    }

    void workingCopiesFollowTheirMonths()
    {
        ClaimClinic clinic;
        Class_Setup &setup = clinic.setup();
        struct : LongRun {
            QStringList said;
            void say(const QString &text) override { said += text.section('\\', -1); }
        } run;
        const auto copied = [&] {
            run.said.clear();
            LoadClaimList(setup, "200401", InsurerFilter::All, run);
            return run.said;
        };
        clinic.store({{"1", "20031231"}, {"1", "20040102"}});
        QCOMPARE(copied(), QStringList({"dayask0401.mdb]", "medi.mdb]", "dayask0312.mdb]"}));
        QCOMPARE(copied(), QStringList());
        clinic.store({{"1", "20040103"}});
        QCOMPARE(clinic.list(0, "200401").rows[0].days, "02,03");

        // A month that was there is missed; one that never began has no copy either.
        const QString copy = Paths::database(workingPath(setup, "dayask0401"));
        QVERIFY(QFile::copy(copy, Paths::database(workingPath(setup, "dayask0402"))));
        QVERIFY(clinic.list(0, "200402").rows.isEmpty());
        QVERIFY(!databaseExists(workingPath(setup, "dayask0402")));
        QVERIFY(QFile::remove(Paths::database(setup.Path_DayAsk + "0401")));
        QVERIFY_THROWS_EXCEPTION(DbError, clinic.list(0, "200401"));
        QVERIFY(QFile::exists(copy));

        for (const char *folder : {"", "c:\\CLINIC", "C:\\Nowhere"}) {
            setup.setSetup(Setting::ClaimsFolder, folder);
            QVERIFY_THROWS_EXCEPTION(Failure, clinic.list(0, "200312"));
        }
        QVERIFY(databaseExists(setup.Path_DayAsk + "0312"));
    }
};

QTEST_GUILESS_MAIN(ClaimListTest)
#include "claimlist.moc"
