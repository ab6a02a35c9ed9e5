#include "fee/month/review.h"
#include "claimclinic.h"
#include "fee/month/errorlog.h"
#include "fee/slip.h"
#include "foundation/records/masters.h"
#include "foundation/records/person.h"
#include "platform/paths.h"

#include <QTest>

using Change = std::function<void(Class_Slip &)>;

class TestReview : public QObject
{
    Q_OBJECT

    std::unique_ptr<ClaimClinic> clinic;
    static const Class_Setup &setup() { return ClaimClinic::setup(); }
    static Database chart() { return Database(monthPath(setup().Path_Chart, "200305"), Database::Shared); }

    // A return visit with which all is in order, but for the change.
    static void store(const QString &chtNo, const QString &day, const Change &change = {})
    {
        Class_Slip slip;
        SlipRow &head = slip.Head;
        head.Rec_Code = chtNo, head.Rec_Ymd = "200305" + day, head.Rec_Nm = head.Rec_Pnm = "홍길동";
        head.Rec_JuMin = "8001011234567", head.Rec_JoHap = "1234", head.Rec_BoHo_Sung = "1-100";
        head.Rec_JoHap_Bun = 1, head.Rec_Gb(1) = 1, head.Rec_Gb(2) = 4, head.Rec_Cho = 7000;
        slip.Lines += {"AA254", "재진", 1, 1, "", 0, 3};
        if (change) change(slip);
        slip.store(chart());

        Class_ChtDisease diagnoses;
        diagnoses.Rec_Key = chtNo + "^01";
        diagnoses.Rec_Codes(2) = "J00";
        diagnoses.store(chart());
    }

    static void item(const QString &code, const QString &claimCode, float price, int modifier = 0)
    {
        Class_Medi medi;
        medi.Rec_Code = code, medi.Rec_Br(2) = modifier;
        medi.Rec_Jk(4) = "20030101", medi.Rec_YCode(4) = claimCode, medi.Rec_Price2(4) = price;
        medi.Rec_Jk(5) = "20030601", medi.Rec_YCode(5) = "LATER", medi.Rec_Price2(5) = 1;
        medi.store(Database(setup().Path_Medi, Database::Shared));
    }

    // "03 병명이 없습니다."
    static QStringList review(const QString &from = "01", const QString &to = "31", LongRun &&run = {})
    {
        ReviewClaims(setup(), "200305" + from, "200305" + to, run);
        QStringList errors;
        for (Rows row = Database(reviewLogPath(setup(), "200305")).rows("select Ymd, ErrT from {simsa_err}");
             row.next();)
            errors += row.text(0).right(2) + ' ' + row.text(1);
        errors.sort();
        return errors;
    }

private slots:
    void init()
    {
        clinic = std::make_unique<ClaimClinic>();
        item("AA254", "AA254", 8380);
    }
    void cleanup() { clinic.reset(); }

    void aMonthWithEightErrors()
    {
        QCOMPARE(review(), QStringList()); // no charts yet
        for (const auto &visit : {std::pair("03", 1), {"10", 7}, {"17", 4}})
            store("71234", visit.first, [&](Class_Slip &slip) {
                slip.Head.Rec_Gb(1) = 3, slip.Head.Rec_Gb(2) = visit.second, slip.Head.Rec_JuMin = "800101";
                slip.Lines[0].Rec_Dos = visit.second != 1;
            });
        const QStringList eight{"03 수가,약품 코드 'AA254'의 Dos가 '0'입니다.",
                                "03 주민번호(800101) 착오.",
                                "03 진료구분 착오",
                                "10 주민번호(800101) 착오.",
                                "10 진료구분 착오",
                                "10 초진이 두번이상 산정 되었습니다.",
                                "17 주민번호(800101) 착오.",
                                "17 진료구분 착오"};
        QCOMPARE(review(), eight);
        QCOMPARE(review(), eight);
        QCOMPARE(clinic->prompts.texts(), QStringList(3, "일반심사 완료"));

        Database(setup().Path_Person, Database::Shared).run("update {person} set Id = '8001011234567'");
        store("71234", "03"), store("71234", "17");
        QCOMPARE(review("11", "31"), eight.first(6)); // the other days keep their errors

        struct Stopped : LongRun {
            bool step(qsizetype done, qsizetype, const QString &) override { return done < 2; }
        };
        QCOMPARE(review("01", "31", Stopped()),
                 QStringList{"10 (800101)주민번호가 신상자료의 것과 틀립니다."} + eight.mid(3, 2));
        QCOMPARE(clinic->prompts.texts().last(), "일반 심사를 사용자가 중단 하였습니다.");
    }

    void oneSlip()
    {
        item("NOPRICE", "A1", 0), item("OWN", "A1234", 0, 16), item("FEEONLY", "", 0, 28);
        const auto insurer = [](int insurance, const char *code, int kind, const char *card = "1-100") {
            return [=](Class_Slip &slip) {
                SlipRow &head = slip.Head;
                head.Rec_Gb(1) = insurance, head.Rec_JoHap = code, head.Rec_JoHap_Bun = kind;
                head.Rec_BoHo_Sung = card;
            };
        };
        const auto orders = [](QList<SlipLine> lines) {
            return [=](Class_Slip &slip) { slip.Lines += lines; };
        };
        const SlipLine unpriced{"NOPRICE", "약", 1, 1, "", 0, 12};
        const std::pair<Change, QStringList> cases[] = {
            {insurer(1, "", 3, ""), {"조합기호 또는 보험증번호 누락."}},
            {insurer(1, "", 1), {"조합분류 착오."}},
            {insurer(1, "", 3), {}},
            {insurer(1, "1234", 1, ""), {"보험증번호 누락."}},
            {insurer(3, "12345", 2), {}},
            {insurer(1, "1234567", 1), {"조합 '1234567'의 조합분류 착오.", "진료구분 착오"}},
            {insurer(1, "12345678", 1), {"조합 '12345678'의 조합분류 착오."}},
            {insurer(3, "123", 2), {"조합 '123'의 조합기호 착오."}},
            {insurer(12, "123", 2), {}},
            {[](Class_Slip &slip) { slip.Head.Rec_Cho = 0; }, {"청구액이(0) 입니다."}},
            {[](Class_Slip &slip) { slip.Head.Rec_Cho = 0, slip.Head.Rec_Gb(3) = 2; }, {}},
            {[](Class_Slip &slip) { slip.Head.Rec_Pnm = ""; }, {"피보험자 성명이 없습니다."}},
            {orders(QList<SlipLine>(35, {"", "글", 0, 0, ""}) + QList{unpriced, unpriced}),
             {"'NOPRICE'의 연합코드(A1) 산정 착오.", "수가,약품 코드 'NOPRICE'의 단가가 없습니다."}},
            {orders({{"OWN", "약", 1, 0, "", 0, 12}}), {"수가,약품 코드 'OWN'의 Day가 '0'입니다."}},
            {orders({{"NOPRICE", "약", 0, 0, "", 1, 12},
                     {"NOPRICE", "약", 0, 0, "", 0, 53},
                     {"FEEONLY", "약", 0, 0, "", 0, 12},
                     {"UNKNOWN", "약", 0, 0, "", 0, 12}}),
             {}},
        };
        int day = 10;
        QStringList expected;
        for (const auto &[change, errors] : cases) {
            const QString text = QString::number(++day);
            store("700" + text, text, change);
            for (const QString &error : errors) expected += text + ' ' + error;
        }
        QCOMPARE(review(), expected);
    }

    void aStayLaterInTheMonthIsCheckedToo()
    {
        const Change inWard = [](Class_Slip &slip) { slip.Head.Rec_Gb(1) = 7; };
        store("71234", "03"), store("71234", "10", inWard), store("71234", "11", inWard);
        ClaimClinic::admit("71234", 1, "20030401", "20030402", "200304");
        QCOMPARE(review(),
                 QStringList({"10 병명이 없습니다.", "10 입원중이거나 입원정보가 올바르지 않습니다."}));
        ClaimClinic::admit("71234", 1, "20030510", "20030602", "200306");
        QCOMPARE(review(), QStringList{"10 병명이 없습니다."});
    }

    void thePatientsRecord()
    {
        const Change veteran = [](Class_Slip &slip) {
            slip.Head.Rec_Gb(3) = 21, slip.Head.Rec_Gb(4) = 5, slip.Head.Rec_Pnm = "박차고나온놈";
        };
        store("71234", "03", veteran), store("71234", "20", veteran);
        QCOMPARE(review(), QStringList());
        Class_Person added;
        QVERIFY(added.load(Database(setup().Path_Person), {"71234"}));
        QCOMPARE(QList<int>({added.Rec_Gb(2), added.Rec_Gb(3), added.Rec_Gb(4)}), QList<int>({5, 8, 0}));

        Database(setup().Path_Person, Database::Shared)
            .run("update {person} set jk4 = jk5, jh4 = jh5, jhid4 = jhid5, pnm4 = ?1, pnm5 = ?1, "
                 "jk5 = '20030515', jhid5 = '2-200' where Code = '71234'",
                 {"박차고나온놈"});
        QCOMPARE(review(), QStringList{"20 (1-100)증번호가 신상자료의 것과 틀립니다."});

        // The record can't tell what he had before his first insurance.
        const Database people(setup().Path_Person, Database::Shared);
        people.run("update {person} set jk4 = ' ' where Code = '71234'");
        QCOMPARE(review("01", "10"), QStringList{"20 (1-100)증번호가 신상자료의 것과 틀립니다."});
        people.run("update {person} set Nm = '홍길순', Id = '8001021234567' where Code = '71234'");
        QCOMPARE(review("01", "10").first(2),
                 QStringList({"03 (8001011234567)주민번호가 신상자료의 것과 틀립니다.",
                              "03 (홍길동)수진자성명이 신상자료의 것과 틀립니다."}));
    }

    void aLogThatCannotBeWrittenIsToldOnce()
    {
        store("71234", "03", [](Class_Slip &slip) { slip.Head.Rec_Pnm = slip.Head.Rec_JuMin = ""; });
        QVERIFY(QFile::remove(Paths::database(setup().Path_Err)));
        LongRun run;
        ReviewClaims(setup(), "20030501", "20030531", run);
        QCOMPARE(clinic->prompts.asked.size(), 1);
        QVERIFY(clinic->prompts.texts()[0].contains("0305 데이타베이스 확인"));
    }
};

QTEST_GUILESS_MAIN(TestReview)
#include "review.moc"
