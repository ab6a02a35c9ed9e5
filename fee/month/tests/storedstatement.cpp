#include "fee/month/storedstatement.h"
#include "claimclinic.h"
#include "fee/frmSumPrice.h"
#include "look/sheetview.h"
#include "look/tests/keeppicture.h"
#include "look/theme.h"
#include "platform/paths.h"

class TestStoredStatement : public QObject
{
    Q_OBJECT

    static ShownStatement shown(const ClaimRow &row)
    {
        return StoredStatement::read(row, ClaimClinic::setup(), MergePolicy::chart()).shown();
    }
    static QStringList rows(const Sheet &sheet)
    {
        QStringList all;
        for (int row = 1; row <= sheet.rows(); ++row) {
            QStringList cells;
            for (int column = 1; column <= sheet.columns(); ++column) cells += sheet.text(row, column);
            all += cells.join('|');
        }
        return all;
    }
    static void picture(const ShownStatement &statement, const QString &name)
    {
        frmSumPrice window;
        window.setStatement(statement);
        window.show();
        keepPicture(&window, name);
        QTest::keyClick(window.findChild<SheetView *>(), Qt::Key_Return);
        window.resize(1366, 740);
        keepPicture(&window, name + "-large");
    }

private slots:
    void initTestCase() { Theme::apply(*qApp); }

    void twoVisitsAreOneStatement()
    {
        ClaimClinic clinic;
        const StoredLine again{"01/02", "AA254", 8380};
        for (const auto &[chtNo, special] : {std::pair("1", 0), {"2", 20}})
            clinic.store(
                {{chtNo, "20030503", {again, drugLine(55, 1, 1)}, 1, special},
                 {chtNo, "20030510", {again, drugLine(55, 1, 2), {"04/01", "KK010", 1230}}, 1, special}});
        const QList<ClaimRow> claims = clinic.list().rows; // the rare disease first
        StatementSheet sheet;
        sheet.show(shown(claims[1]));
        QCOMPARE(sheet.lines.rows(), 3);
        QCOMPARE(sheet.head.rows(), 0);
        QCOMPARE(rows(sheet.sums).last(5),
                 QStringList({"소    계|||16,925|1,230", "가 산 율|15%|||185", "총 진 료 비||||18,340",
                              "본인 일부 부담금||||5,500", "청 구 액||||12,840"}));
        sheet.show(shown(claims[0]));
        QCOMPARE(rows(sheet.sums).last(2), QStringList({"본인 일부 부담금||||3,660", "청 구 액||||14,680"}));
        picture(shown(claims[1]), "stored-statement");
    }

    void aClaimThatTheListWouldHaveOtherwise_data()
    {
        QTest::addColumn<StoredVisit>("corrected");
        QTest::addColumn<QString>("missing");
        const auto row = [](const char *name, const StoredVisit &corrected, const char *missing) {
            QTest::newRow(name) << corrected << missing;
        };
        const int general = InsuranceClass::GeneralOut;
        row("only dearer", {"1", "20030510", {{"01/02", "AA254", 12000}}}, "");
        row("a further day", {"1", "20030517"},
            "2003-05-17 진료가 List를 만든 뒤에 이 청구에 추가되었습니다.");
        row("a day of no claim", {.chtNo = "1", .ymd = "20030510", .insurance = general},
            "2003-05-10 진료가 List를 만든 뒤에 이 청구에서 빠졌습니다.");
        row("a day of another claim", {.chtNo = "1", .ymd = "20030510", .YulYek = 2},
            "2003-05-10 진료가 List를 만든 뒤에 이 청구에서 빠졌습니다.");
        row("a further claim", {.chtNo = "1", .ymd = "20030517", .insurer = "other"}, "");
        row("another patient", {"2", "20030517"}, "");
    }
    void aClaimThatTheListWouldHaveOtherwise()
    {
        QFETCH(StoredVisit, corrected);
        QFETCH(QString, missing);
        ClaimClinic clinic;
        clinic.store({{"1", "20030502"}, {"1", "20030503"}, {"1", "20030510"}, {"1", "20030512"}});
        const ClaimRow claim = clinic.list().rows.first();
        const QString visits = monthPath(clinic.setup().Path_DayAsk, "200305");
        Database(visits, Database::Shared).run("delete from {ask_head} where Ymd = '20030512'");
        clinic.store({corrected});
        auto stored = StoredStatement::read(claim, clinic.setup(), MergePolicy::review());
        stored.compareWithList("200305", InsurerFilter::All);
        QCOMPARE(stored.missing.join('|').remove(" List를 다시 만드세요."), missing);
        QCOMPARE(stored.deleted, QStringList{"20030512"});
    }

    void aStayIsFiledWithTheDiagnosesOfItsClaimMonth()
    {
        ClaimClinic clinic;
        clinic.admit("7", 1, "20030429", "20030502", "200305");
        for (const char *ymd : {"20030429", "20030502"})
            clinic.store({{.chtNo = "7", .ymd = ymd, .insurance = InsuranceClass::InsuredIn}});
        const ClaimRow claim = clinic.list().rows.first();
        const auto said = [&](const QString &month, const char *code) {
            Class_ChtDisease diagnoses;
            diagnoses.Rec_Key = "7^" + AskClassCode(InsuranceClass::InsuredIn, 0);
            diagnoses.Rec_Codes(1) = code;
            diagnoses.store(Database(monthPath(clinic.setup().Path_Chart, month), Database::Shared));
            auto stored = StoredStatement::read(claim, clinic.setup(), MergePolicy::review());
            stored.compareWithList("200305", InsurerFilter::All);
            return stored.missing + stored.shown().missing;
        };
        QCOMPARE(said("200304", "K35.9").size(), 1);
        QCOMPARE(said("200305", "K35.9"), QStringList());
        QCOMPARE(said("200305", "E11.9"),
                 QStringList{"청구화일에는 청구월의 병명이 들어가며, 이 명세서의 병명과 다릅니다."});

        clinic.setup().setSetup(Setting::DiagnosisCodes, "02"); // the clinic types codes of its own
        QCOMPARE(said("200304", "PN").size(), 1);
        QCOMPARE(said("200305", "J18.9"), QStringList());
    }

    void mealsThatAreNotClaimedAreNamed()
    {
        ClaimClinic clinic;
        clinic.store({{"1", "20030503", {{"01/02", "AA254", 8380}, {"J./02", "Y", 3390, 3}}}});
        const ShownStatement statement = shown(clinic.list().rows.first());
        QCOMPARE(statement.totals.Tot, 8380);
        QCOMPARE(statement.missing, QStringList{"항 J. 의 10,170원은 명세서에 넣지 않았습니다."});
    }

    void anAccidentOverTwoMonths()
    {
        ClaimClinic clinic;
        const Class_Setup &setup = clinic.setup();
        const StoredLine drug{"19/01", "A0540", 78, 3, 3, 3, 1, "감기약"};
        const StoredLine outside{
            .place = "19/01", .code = "A0777", .price = 0, .name = "연고", .outside = true};
        const StoredLine sent{.place = "30/01", .code = "C3750", .price = 2000, .suTak = 1};
        const auto visit = [](const char *ymd, const QList<StoredLine> &lines) {
            return StoredVisit{.chtNo = "7", .ymd = ymd, .lines = lines, .insurance = 14, .insurerKind = 1};
        };
        clinic.store({visit("20030429", {{"15/01", "AA154", 10130, 1, 1, 1, 1}, drug}),
                      visit("20030502", {drug, outside, {"30/01", "B1010", 5000}})});
        clinic.admit("7", 4, "20030429", "20030531", "200305");
        Class_ChtDisease diagnoses;
        diagnoses.Rec_Key = "7^" + AskClassCode(14, 0);
        diagnoses.Rec_Codes(1) = "S60.0", diagnoses.Rec_Nm(1) = "손가락의 타박상";
        diagnoses.store(Database(monthPath(setup.Path_Chart, "200304"), Database::Shared));
        const ClaimRow claim = clinic.list().rows.value(0);

        StatementSheet sheet;
        sheet.show(shown(claim));
        QCOMPARE(rows(sheet.sums).last(3),
                 QStringList({"27)기    타||42)가산금액|750", "28)소    계||43) 계|5,750",
                              "29)=18)+19)+28)계|11,534|44)총    계|17,280"}));
        QCOMPARE(rows(sheet.lines)[0], "A0777|처방전-연고|030502~030502|1||1|0|0");
        QCOMPARE(rows(sheet.lines)[2], "A0540|감기약|030429~030502|6||3|78|1,404");
        for (const char *row :
             {"9)진 료 기 간|2003년 04월 29일 ~ 2003년 05월 31일   2일간|11)실진료 일수|통원 2일",
              "14)상 병 명 및|S60.0-손가락의 타박상|-|"})
            QVERIFY2(rows(sheet.head).contains(row), row);
        picture(shown(claim), "stored-accident");

        clinic.store({visit("20030502", {sent})});
        sheet.show(shown(claim));
        QCOMPARE(rows(sheet.sums)[12], "27)기    타|2,000|42)가산금액|");
        QCOMPARE(rows(sheet.sums)[0], "15)초 진 료|10,130|30)검 사 료|");

        QVERIFY(QFile::remove(Paths::database(monthPath(setup.Path_DayAsk, "200304"))));
        sheet.show(shown(claim));
        QCOMPARE(sheet.head.text(1, 1), "2003-04의 진료 1일을 읽지 못하여 금액에서 빠졌습니다.");
    }
};

QTEST_MAIN(TestStoredStatement)
#include "storedstatement.moc"
