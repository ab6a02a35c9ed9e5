#include "claims/master/master.h"

#include "claims/master/build.h"
#include "claims/master/difffee.h"
#include "claims/master/filedvisits.h"
#include "fee/month/tests/claimclinic.h"
#include "fee/month/workingcopies.h"
#include "foundation/records/insurance.h"
#include "foundation/records/list.h"
#include "platform/paths.h"

#include <QProcess>
#include <QTest>

static const QString may = "200305";

// Does something in the middle of a build: at each thing that it says and at each claim.
struct Interrupted : LongRun {
    std::function<bool()> goesOn;
    explicit Interrupted(std::function<bool()> goesOn) : goesOn(goesOn) {}
    void say(const QString &) override { goesOn(); }
    bool step(qsizetype, qsizetype, const QString &) override { return goesOn(); }
};

static QString chartsIn(const QString &master)
{
    if (!databaseExists(master)) return "none";
    QString charts;
    for (Rows row = Database(master).rows("select Code from {ask_head} order by rowid"); row.next();)
        charts += row.text(0);
    return charts;
}

static QString claimsIn(const QString &master)
{
    QStringList claims;
    for (Rows row = Database(master).rows("select Code || ':' || NaeWon from {ask_head}"); row.next();)
        claims += row.text(0);
    claims.sort();
    return claims.join(' ');
}

class MasterTest : public QObject
{
    Q_OBJECT

    std::optional<ClaimClinic> clinic;
    QStringList skipped;

    QString working(int kind = 0) { return workingMasterPath(clinic->setup(), may, kind); }
    QString finished(int kind = 0) { return finishedMasterPath(clinic->setup(), may, kind); }
    void build(const QList<ClaimRow> &claims, int kind = 0)
    {
        LongRun run;
        QVERIFY(buildMaster(clinic->setup(), may, kind, claims, run));
        skipped = run.skipped;
    }
    // The omitted claims of whoever is chosen: "1:20 2:02".
    QString omitted(const QString &chtNo)
    {
        QList<ClaimRow> chosen = clinic->list().rows;
        chosen.removeIf([&](const ClaimRow &row) { return row.chtNo != chtNo; });
        build(chosen, ClaimKind::Omitted);
        return claimsIn(finished(ClaimKind::Omitted));
    }
    // A file of these visits, "02^1 10^1", is written.
    void file(int kind, int insurer, int number, const QString &visits)
    {
        const QString path = ClaimNumbersPath(clinic->setup());
        if (!databaseExists(path)) copyDatabase(clinic->setup().Path_List, path);
        FiledVisits filed;
        for (const QString &visit : visits.split(' '))
            filed[may + QString(visit).remove('^')] = claimFile(kind, insurer, number);
        noteFiledVisits(Database(path, Database::Shared), may, filed);
    }
    template <class Row> Row found(const QString &key)
    {
        Row row;
        row.load(Database(finished()), {key});
        return row;
    }

private slots:
    void init() { clinic.emplace(); }
    void cleanup() { clinic.reset(); }

    void threeVisitsAreOneStatement()
    {
        clinic->storeThreeVisits();
        build(clinic->list().rows);
        const auto head = found<MasterHead>("12345^00012345^27^1");
        QVERIFY(head.Finded);
        QCOMPARE(QList<double>(
                     {head.Rec_So(1), head.Rec_So(2), head.Rec_PGa, head.Rec_Tot, head.Rec_Bu, head.Rec_Cho}),
                 QList<double>({27214, 1030, 155, 28390, 8510, 19880}));
        QCOMPARE(QList<int>({head.Rec_He(2), head.Rec_He(3), head.Rec_He(14), head.Rec_Ga, head.Rec_LineRows,
                             head.Rec_Visits, head.Rec_CareDays}),
                 QList<int>({1, 2, 11, 15, 1, 3, 3}));
        QCOMPARE(QStringList({head.Rec_FirstVisit, head.Rec_Ymd, head.Rec_NaeWon, head.Rec_MainDiagnosis,
                              head.Rec_TuYak}),
                 QStringList({"20030503", "20030517", "03,10,17", "J00",
                              "0,0,3,0,0,0,0,0,0,3,0,0,0,0,0,0,5,0,0,0,0,0,0,0,0,0,0,0,0,0,0"}));

        QStringList lines;
        const Database master(finished());
        for (int n = 1; n <= 6; ++n) {
            Rows row = master.rows(
                QString("select hang%1 || mok%1, gu%1, ycode%1, dan%1, day%1, tot%1, price%1, ymd%1 "
                        "from {ask_nae} where Key = '12345^00012345^27^1^01'")
                    .arg(n));
            QVERIFY(row.next());
            QStringList cells;
            for (int column = 0; column < row.columns(); ++column) cells += row.text(column);
            lines += cells.join(' ').simplified();
        }
        QCOMPARE(lines, QStringList({"0101 1 AA154 10130 1 1 10130", "0102 1 AA254 7240 1 2 14480",
                                     "0301 3 641234567 78 3 6 1404", "0301 3 641234567 80 3 5 1200 20030517",
                                     "0401 1 KK010 1030 1 1 1030", ""}));
    }

    void longEmptyAndPeriodClaims()
    {
        QList<StoredLine> many;
        for (int i = 1; i <= 23; ++i) many += {"09/01", QString("B%1").arg(i), 100, 1, 1, 6};
        clinic->store({{"1", "20030502", many}, {"2", "20030502", {}}});
        for (const char *ymd : {"20030428", "20030502", "20030528"})
            clinic->store(
                {{.chtNo = "3", .ymd = ymd, .insurance = InsuranceClass::DutyOut},
                 {"4", ymd, {{"02/01", "AB", 100}, {"J./02", "Y", 3390}}, InsuranceClass::InsuredIn}});
        clinic->admit("3", 6, "20030420", "20030531", may);
        clinic->admit("4", 1, "20030420", "20030531", may);
        build(clinic->list().rows);

        QCOMPARE(found<MasterHead>("1^00012345^27^1").Rec_LineRows, 3);
        const auto last = found<MasterLines>("1^00012345^27^1^03");
        QCOMPARE(QStringList({last.Rec_No, last.Rec_YCode(3), last.Rec_Gu(3), last.Rec_Hang(4)}),
                 QStringList({"03", "B23", "8", ""}));
        const auto empty = found<MasterHead>("2^00012345^27^1");
        QVERIFY(empty.Rec_Code == "2" && empty.Rec_LineRows == 0 && empty.Rec_Tot == 0);
        const auto duty = found<MasterHead>("3^00012345^24^40");
        QCOMPARE(QStringList({duty.Rec_NaeWon, duty.Rec_FirstVisit}), QStringList({"28,02", "20030428"}));
        QCOMPARE(duty.Rec_Tot, 30000);
        QCOMPARE(found<MasterHead>("4^00012345^20^40").Rec_NaeWon.text(), "20030420,20030531");
        QCOMPARE(skipped, {"4 홍길동 (명세서에 없는 J항: 10,170원)"});
    }

    void aClaimIsWrittenWholeOrNamed()
    {
        for (const char *ymd : {"20030428", "20030502"})
            clinic->store({{.chtNo = "1", .ymd = ymd, .insurance = InsuranceClass::InsuredIn}});
        clinic->admit("1", 1, "20030420", "20030531", may);
        clinic->store({{.chtNo = "2", .ymd = "20030502", .insurer = "", .card = "1"},
                       {.chtNo = "2", .ymd = "20030503", .insurer = "", .card = "2"},
                       {"3", "20030502"}});
        const QList<ClaimRow> claims = clinic->list().rows;
        QFile april(Paths::database(workingPath(clinic->setup(), "dayask0304")));
        QVERIFY(april.open(QFile::WriteOnly) && april.write(QByteArray(4096, 'x')) && april.flush());
        build(claims);
        QCOMPARE(chartsIn(finished()), "23");
        QCOMPARE(skipped.size(), 2);
        QVERIFY2(skipped[0].startsWith("1 홍길동 (2003-04 ") && skipped[0].endsWith("20,000원)"),
                 qUtf8Printable(skipped[0]));
        QCOMPARE(skipped[1], "2 홍길동 (명세서 중복: 10,000원)");
    }

    void aCorrectedCardIsNamedUntilTheLastVisitHasIt()
    {
        Class_Person patient;
        patient.Rec_ChtNo = "12345", patient.Rec_Name = "홍길동";
        Entitlement{"20030510", "00012345", "", "1-200"}.into(patient, 5);
        patient.store(Database(clinic->setup().Path_Person, Database::Shared));
        for (const auto &[card, named] :
             {std::pair("1-100",
                        "12345 홍길동 (2003-05-17 진료대로 청구함: 증번호가 '1-100', 신상자료는 '1-200')"),
              {"1-200", ""}}) { // what he had on the third is another card's
            clinic->store({{"12345", "20030503"}, {.chtNo = "12345", .ymd = "20030517", .card = card}});
            build(clinic->list().rows);
            QCOMPARE(skipped.join('|'), named);
        }
    }

    void aStoppedBuildKeepsWhatItHas()
    {
        clinic->store({{"1", "20030502"}, {"2", "20030502"}, {"3", "20030502"}});
        const QList<ClaimRow> claims = clinic->list().rows;
        build(claims.mid(2));
        int turns = 0;
        Interrupted run([&] { return ++turns <= 3; }); // the empty layout and two claims
        QVERIFY(!buildMaster(clinic->setup(), may, 0, claims, run));
        QCOMPARE(chartsIn(working()), "12");
        QCOMPARE(run.skipped, {"3 홍길동부터 1건 (작업중단: 10,000원)"});
        QCOMPARE(chartsIn(finished()), "3");
    }

    void aKilledBuildLeavesAWholeMaster()
    {
        clinic->store({{"1", "20030502"}, {"2", "20030502"}, {"3", "20030502"}});
        build(clinic->list().rows.mid(2));
        QStringList masters;
        for (int turn = 1, code = 1; code != 0; ++turn) {
            code =
                QProcess::execute(QCoreApplication::applicationFilePath(), {"--die", QString::number(turn)});
            QVERIFY(code == 0 || code == 9);
            masters += chartsIn(working()) + '/' + chartsIn(finished());
        }
        QCOMPARE(masters.join(' '), "3/3 3/3 3/3 3/3 3/3 3/3 123/3 123/123");
        QVERIFY(QDir().entryList({"unfinished*"}).isEmpty());
    }

    void otherKindsStandBesideTheRegularMaster()
    {
        clinic->store({{"1", "20030502"}, {"2", "20030503"}});
        const QList<ClaimRow> claims = clinic->list().rows;
        LongRun run;
        QVERIFY_THROWS_EXCEPTION(Failure, buildMaster(clinic->setup(), may, ClaimKind::Omitted, claims, run));
        QCOMPARE(chartsIn(working(ClaimKind::Omitted)), "none");

        build(claims.first(1));
        QFile::remove(Paths::database(working()));
        build(claims.mid(1), ClaimKind::Omitted);
        QCOMPARE(chartsIn("C:\\Clinic\\ASKDR0305") + chartsIn("C:\\Clinic\\Claims\\askDR0305") +
                     chartsIn(working()),
                 "221");
        const DiffFeeFigures figures = *DiffFee(clinic->setup(), may, ClaimKind::Omitted, {});
        QCOMPARE(QList<qint64>({figures.consultations, figures.treatmentDays, figures.claimed}),
                 QList<qint64>({2, 1, 7000}));
    }

    // A patient's visits of a month are one row of the list, or two: with and without a fixed share.
    void anOmittedClaimHasOnlyTheDaysThatWereOmitted()
    {
        for (const char *ymd : {"20030428", "20030502"})
            clinic->store({{.chtNo = "4", .ymd = ymd, .insurance = InsuranceClass::DutyOut}});
        clinic->admit("4", 6, "20030420", "20030531", may);
        clinic->store({{"1", "20030502"}, {"1", "20030510"}, {"2", "20030502"}, {"4", "20030503"}});
        clinic->store({{"5", "20030502"}});
        build(clinic->list().rows);
        clinic->store({{"1", "20030520"}, {"3", "20030502"}, {"4", "20030528"}});
        clinic->store({{.chtNo = "4", .ymd = "20030505", .insurance = InsuranceClass::DutyOut}});
        clinic->store({{.chtNo = "5", .ymd = "20030520", .YulYek = 2}});
        const QList<ClaimRow> all = clinic->list().rows;
        QList<ClaimRow> claimed = all;
        claimed.removeIf(
            [](const ClaimRow &row) { return row.chtNo != "5" || row.visits != QStringList{"20030502"}; });
        for (const auto &[kind, chosen, again, expected] :
             {std::tuple(ClaimKind::Omitted, all, 2, "1:20 2:02 3:02 4:28 4:28,02,05 5:20"),
              {ClaimKind::Omitted, claimed, 0, "5:20"},
              {ClaimKind::Additional, all, 0, "1:02,10,20 2:02 3:02 4:03,28 4:28,02,05 5:02 5:20"}}) {
            build(chosen, kind);
            QCOMPARE(claimsIn(finished(kind)), expected);
            QCOMPARE(skipped.filter("다시 청구함").size(), again);
        }
    }

    void onlyFilesSayWhatWasClaimed()
    {
        clinic->store({{"1", "20030502"}, {"1", "20030510"}, {"1", "20030520"}, {"1", "20030525"}});
        clinic->store({{"2", "20030502"}, {"3", "20030503"}});
        build(clinic->list().rows); // anew, after the files were written
        file(ClaimKind::Regular, ClaimClass::Corporation, 1, "02^1 10^1 02^2 03^3");
        QCOMPARE(omitted("1"), "1:20,25");
        file(ClaimKind::Omitted, ClaimClass::Corporation, 2, "25^1");
        QCOMPARE(omitted("1"), "1:20");
        file(ClaimKind::Omitted, ClaimClass::Corporation, 3, "20^1");
        QCOMPARE(omitted("1"), "1:20");
        QCOMPARE(skipped, {"1 홍길동 (이미 청구한 것을 다시 청구함: 20)"});

        // What another insurer or another kind of claim gets leaves the rest of a file claimed.
        file(ClaimKind::Supplementary, ClaimClass::Corporation, 4, "02^2 03^3");
        file(ClaimKind::Supplementary, ClaimClass::Corporation, 5, "02^2");
        file(ClaimKind::Regular, ClaimClass::MedicalAid, 6, "02^1");
        for (const char *chtNo : {"1", "3"}) {
            omitted(chtNo);
            QCOMPARE(skipped.size(), 1);
        }
        // Written anew without him, it doesn't.
        file(ClaimKind::Regular, ClaimClass::Corporation, 7, "10^1");
        file(ClaimKind::Regular, ClaimClass::Corporation, 8, "10^1 02^2");
        file(ClaimKind::Regular, ClaimClass::Corporation, 9, "10^1");
        QCOMPARE(omitted("2"), "2:02");
        QCOMPARE(skipped, QStringList());
    }

    // A master of 20 days and one claim of 1,000,000 won, of which 600,000 are for consultations.
    void differentialFee_data()
    {
        QTest::addColumn<int>("consultations");
        QTest::addColumn<QStringList>(
            "given"); // kind of institution, first day, doctors, worked days, open days
        QTest::addColumn<QString>("figures"); // open days, a day, index, doctors, claimed
        const auto row = [](const char *name, int consultations, const QString &given, const char *figures) {
            QTest::newRow(name) << consultations << given.split(',') << figures;
        };
        row("75 a day", 1519, "04,20030501,1,40,25", "0 75 1 1 1000000");
        row("90 a day", 1800, "04,20010701,1,,", "0 90 0.9833333 1 990000");
        row("150 a day", 3000, "04,20010701,1,,", "0 150 0.9 1 940000");
        row("200 a day", 4000, "04,20010701,1,,", "0 200 0.8 1 880000");
        row("the month's length", 2838, "04,20010701,2,40,", "31 110 0.9545455 1.29 972727");
        row("exact doctors", 1856, "04,20010701,2,29,25", "25 80 0.99375 1.16 996250");
        row("hospital", 1800, "03,20010701,1,,", "");
        row("too early", 1800, "04,20030502,1,,", "");
        row("never", 1800, "04,,1,,", "");
        row("no doctor", 1800, "04,20010701,,40,25", "");
    }
    void differentialFee()
    {
        QFETCH(int, consultations);
        QFETCH(QStringList, given);
        Class_Setup &setup = clinic->setup();
        setup.setSetup(Setting::InstitutionKind, given[0]);
        setup.setSetup(Setting::TieredFeesFrom, given[1]);
        setup.setSetup(Setting::DoctorCount, given[2]);
        QVERIFY(!DiffFee(setup, may, 0, {}));
        copyDatabase(setup.Path_Mast, working());
        Database(working(), Database::Shared)
            .run("insert into {ask_head} (Key, Nae_Bun, NaeWon, he2, he3, i2, i3, Cho) values "
                 "('a', 1, '01,02,03,04,05,06,07,08,09,10', 100, ?, 100000, 500000, 1000000), "
                 "('aid', 3, '10,11,12,13,14,15,16,17,18,19,20', 9, 9, 9, 9, 9), "
                 "('stay', 7, '20030521,20030522', 9, 9, 9, 9, 9)",
                 {consultations - 100});
        QString figures;
        if (const auto fee = DiffFee(setup, may, 0, {given[3], given[4]}))
            figures = QString::asprintf("%d %d %.7g %g %lld", fee->openDays, fee->perDay, fee->index,
                                        fee->doctors, fee->claimed);
        QTEST(figures, "figures");
    }

    void rounding()
    {
        QCOMPARE(
            QList<double>({RoundAtPosition(1234.5, 1), RoundAtPosition(1235, 1), RoundAtPosition(12.375, -3),
                           RoundAtPosition(1.005, -3), RoundAtPosition(12.5, -1), RoundAtPosition(7, 0)}),
            QList<double>({1230, 1240, 12.38, 1.01, 13, 0}));
    }
};

// Builds May in the clinic of the working directory, and dies at that turn without tidying anything.
static int buildAndDie(int turn)
{
    Workstation::load();
    Settings::load();
    LongRun quiet;
    const QList<ClaimRow> claims = LoadClaimList(Settings::at(1), may, InsurerFilter::All, quiet)->rows;
    Interrupted run([&] {
        if (--turn == 0) std::_Exit(9);
        return true;
    });
    return !buildMaster(Settings::at(1), may, ClaimKind::Regular, claims, run);
}

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    QCoreApplication::applicationFilePath(); // while the working directory is the one it was started in
    if (argc == 3 && QByteArray(argv[1]) == "--die") return buildAndDie(std::atoi(argv[2]));
    MasterTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "master.moc"
