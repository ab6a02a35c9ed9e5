#include "fee/asks.h"
#include "fee/slip.h"
#include "foundation/codes.h"
#include "platform/promptscript.h"

#include <QTemporaryDir>
#include <QTest>

// What a visit leaves behind: its orders, its diagnoses and its claim statement.
class TestStatements : public QObject
{
    Q_OBJECT
    QTemporaryDir folder_;
    QString chart_ = folder_.filePath("CH2601.mdb");
    QString claims_ = folder_.filePath("ASK2601.mdb");

    static Class_Slip slip(int lines, const QString &codes)
    {
        Class_Slip slip;
        slip.Head.Rec_Code = "1234";
        slip.Head.Rec_Ymd = "20260112";
        for (int i = 1; i <= lines; ++i)
            slip.Lines += SlipLine{codes + QString::number(i), "약", 1, 3, "31013", 0, 12};
        return slip;
    }
    static QStringList ordersOf(const Database &chart)
    {
        Class_Slip stored;
        QStringList codes;
        if (stored.load(chart, "20260112", "1234"))
            for (const SlipLine &line : std::as_const(stored.Lines)) codes += line.Rec_Codes;
        return codes;
    }

    static Class_Asks claim(int lines, const QString &codes, int diagnoses)
    {
        Class_Asks claim;
        claim.Rec_Code = "1234";
        claim.Rec_Ymd = "20260112";
        claim.Rec_NaeWon_Bun = InsuranceClass::InsuredOut;
        for (int i = 1; i <= lines; ++i) claim.Lines.emplace_back().Rec_NaeMCode = codes + QString::number(i);
        for (int i = 1; i <= diagnoses; ++i)
            claim.Diseases.emplace_back().Rec_DisCode = "j0" + QString::number(i);
        return claim;
    }
    static QString summary(const Database &claims)
    {
        Class_Asks stored;
        if (!stored.load(claims, "20260112", "1234")) return "none";
        return QString("%1 lines from %2, %3 diagnoses, total %4")
            .arg(stored.Lines.size())
            .arg(stored.Lines.empty() ? QString("-") : stored.Lines[0].Rec_NaeMCode.text())
            .arg(stored.Diseases.size())
            .arg(float(stored.Rec_Tot));
    }

private slots:
    void initTestCase()
    {
        const Database chart = Database::create(chart_);
        SlipRow().createTable(chart);
        Class_ChtDisease().createTable(chart);
        const Database claims = Database::create(claims_);
        Class_Asks().createTable(claims);
        AskLine().createTable(claims);
        AskDisease().createTable(claims);
    }

    void rowsOfASlip_data()
    {
        QTest::addColumn<int>("lines");
        QTest::addColumn<int>("rows");
        QTest::newRow("long") << 100 << 4;
        QTest::newRow("shorter, over the long one") << 45 << 2;
        QTest::newRow("a full row") << 30 << 2;
        QTest::newRow("one less") << 29 << 1;
        QTest::newRow("the most") << 260 << 9;
        QTest::newRow("empty") << 0 << 1;
    }
    void rowsOfASlip()
    {
        QFETCH(int, lines);
        QFETCH(int, rows);
        const Database chart(chart_, Database::Shared);
        slip(lines, "A").store(chart);
        Rows row =
            chart.rows("select count(*), min(tn1), max(tn1), max(key) from {slip} where Code = '1234'");
        QVERIFY(row.next());
        for (int column = 0; column < 3; ++column) QCOMPARE(row.number(column), rows);
        QCOMPARE(row.text(3), QString("202601121234^0%1").arg(rows));
        QCOMPARE(ordersOf(chart).size(), lines);
    }

    void aRoutineIsOneRowUnderItsName()
    {
        const Database chart(chart_, Database::Shared);
        for (const int lines : {30, 2}) {
            Class_Slip routine = slip(lines, "R");
            routine.Rt_Insert = true;
            routine.Head.Rec_Key = "감기";
            routine.store(chart);
        }
        SlipRow row;
        QVERIFY(row.load(chart, {"감기"}));
        QCOMPARE(int(row.Rec_Tn(1)), 1);
        QCOMPARE(row.Rec_Codes(2), "R2");
        QCOMPARE(row.Rec_Codes(3), "");
        chart.run("delete from {slip} where key = '감기'");
    }

    void textsFirstThenByClass()
    {
        Class_Slip slip;
        const auto line = [](const char *code, int itemClass) {
            return SlipLine{code, "이름", 1, 1, "", 0, itemClass};
        };
        slip.Lines = {line("D", 13), line("C", 12),  line("", 0),
                      line("E", 13), line("*S", 27), line("P", 24)};
        slip.SlipBunSort();
        QStringList codes;
        for (const SlipLine &line : std::as_const(slip.Lines)) codes += line.Rec_Codes;
        QCOMPARE(codes, (QStringList{"", "C", "D", "E", "P", "*S"}));

        // Each drug keeps the notes that say how it is taken.
        slip.Lines = {line("D", 13), line("d1", 62), line("d2", 62), line("C", 12), line("c", 62)};
        slip.SlipBunSort();
        codes.clear();
        for (const SlipLine &line : std::as_const(slip.Lines)) codes += line.Rec_Codes;
        QCOMPARE(codes, (QStringList{"C", "c", "D", "d1", "d2"}));

        // A routine passes over what stands above it, so that stays above it.
        slip.Lines = {line("D", 13), line("C", 12),  line("**R", 0),
                      line("F", 14), line("++2", 0), line("B", 12)};
        slip.SlipBunSort();
        codes.clear();
        for (const SlipLine &line : std::as_const(slip.Lines)) codes += line.Rec_Codes;
        QCOMPARE(codes, (QStringList{"C", "D", "**R", "F", "++2", "B"}));
    }

    // The disk is full, the network gone: the former record is still there, whole.
    void aSaveThatFailsHalfWayChangesNothing()
    {
        const Database chart(chart_, Database::Shared);
        slip(45, "OLD").store(chart);
        chart.run("create trigger full before insert on slip when new.no = '02' begin select raise(abort, "
                  "'full'); end");
        QVERIFY_THROWS_EXCEPTION(DbError, slip(70, "NEW").store(chart));
        chart.run("drop trigger full");
        QCOMPARE(ordersOf(chart).size(), 45);
        QCOMPARE(ordersOf(chart).first(), "OLD1");

        const Database claims(claims_, Database::Shared);
        claim(3, "OLD", 2).store(claims);
        claims.run("create trigger full before insert on ask_nae when new.no = 5 begin select raise(abort, "
                   "'full'); end");
        Class_Asks next = claim(9, "NEW", 1);
        next.Rec_Tot = 9000;
        QVERIFY_THROWS_EXCEPTION(DbError, next.store(claims));
        claims.run("drop trigger full");
        QCOMPARE(summary(claims), "3 lines from OLD1, 2 diagnoses, total 0");
        next.store(claims);
        QCOMPARE(summary(claims), "9 lines from NEW1, 1 diagnoses, total 9000");
    }

    // An outpatient's diagnoses of the month and those of his dialysis don't touch each other.
    void diagnosesByClass()
    {
        const Database claims(claims_, Database::Shared);
        claim(1, "A", 3).store(claims);
        Class_Asks dialysis = claim(1, "D", 1);
        dialysis.Rec_Ymd = "20260113";
        dialysis.Rec_TukYe_Bun = SpecialCase::Dialysis;
        dialysis.store(claims);
        QCOMPARE(summary(claims), "1 lines from A1, 3 diagnoses, total 0");
        Rows row = claims.rows("select Dcode from {dis} where Code = '1234' and Sw = 2");
        QVERIFY(row.next());
        QCOMPARE(row.text(0), "J01");

        claim(1, "A", 0).store(claims);
        QCOMPARE(summary(claims), "1 lines from A1, 0 diagnoses, total 0");
    }

    // The mark behind a code of 8 characters makes the item uncovered; the table has no room for it.
    void orderCodeWithItsMark()
    {
        const Database claims(claims_, Database::Shared);
        Class_Asks marked = claim(1, "", 0);
        marked.Lines[0].Rec_NaeMCode = "ABCDEFGH+";
        QCOMPARE(marked.Lines[0].Rec_NaeMCode, "ABCDEFGH+");
        marked.store(claims);
        QCOMPARE(summary(claims), "1 lines from ABCDEFGH, 0 diagnoses, total 0");
        QCOMPARE(marked.Lines[0].Rec_NaeMCode, "ABCDEFGH+");
    }

    void chartDiagnosesReplaceEachOther()
    {
        PromptScript prompts;
        const auto save = [this](const QStringList &codes) {
            Class_ChtDisease month;
            month.DbPath = chart_;
            month.Rec_Key = "1234^01";
            for (int i = 1; i <= codes.size(); ++i) month.Rec_Codes(i) = codes[i - 1];
            month.Rec_Sang(1) = "3";
            return month.Insert();
        };
        QVERIFY(save({"J00", "J01", "J02", "J03", "J04", "J05", "J06", "J07", "J08", "J09", "J10", "J11"}));
        Class_ChtDisease stored;
        stored.DbPath = chart_;
        stored.FindItem = "1234^01";
        QVERIFY(stored.Find() && stored.Finded);
        QCOMPARE(stored.Rec_Codes(12), "J11");
        QCOMPARE(stored.Rec_Sang(1), "3");
        QVERIFY(save({"J00"}));
        QVERIFY(stored.Find());
        QCOMPARE(stored.Rec_Codes(2), "");
    }
};

QTEST_GUILESS_MAIN(TestStatements)
#include "statements.moc"
