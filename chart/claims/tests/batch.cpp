#include "chart/claims/batch.h"
#include "foundation/settings.h"
#include "visit/tests/orderclinic.h"
#include "visit/tests/plainclose.h"

#include <QTest>

class TestBatch : public QObject
{
    Q_OBJECT

    std::unique_ptr<OrderClinic> clinic;
    static const Class_Setup &setup() { return Settings::at(1); }

    static void store(const QString &chtNo, const QString &day, bool prescribes = true, int special = 0)
    {
        struct Close : PlainClose {
            std::optional<Closing> close(const ClosingVisit &visit) override
            {
                return Closing{.toCollect = 3000, .prescription = visit.prescription};
            }
        } close;
        Visit visit = Visit::open(chtNo, "202602" + day);
        visit.specialCase = special;
        visit.diagnoses.add("J06.9", visit.ymd);
        for (const char *code : {"TDRS", "TAMX"})
            OrderEntry(visit).enter(visit.orders.nextFree(), OrderColumn::Code, code);
        QVERIFY(
            saveVisit(visit, close, {.mode = SaveRequest::Again, .rewritesPrescription = prescribes}).stored);
    }

    static QList<ListedSlip> listed() { return listSlips({1, "20260201", "20260231"}); }
    static QStringList run(const Batch &batch)
    {
        LongRun run;
        return recalculate(batch, run) ? run.skipped : QStringList{"stopped"};
    }

    static QStringList rows(const QString &stem, const QString &sql)
    {
        QStringList all;
        const QString path = stem == setup().Path_List ? stem + "2026" : monthPath(stem, "202602");
        for (Rows row = Database(path).rows(sql); row.next();) {
            QStringList cells;
            for (int i = 0; i < row.columns(); ++i) cells += row.text(i).trimmed();
            all += cells.join('|');
        }
        all.sort();
        return all;
    }
    static QStringList everything()
    {
        return rows(setup().Path_Chart, "select * from {slip}") +
               rows(setup().Path_Chart, "select * from {dis}") +
               rows(setup().Path_DayAsk, "select * from {ask_head}") +
               rows(setup().Path_DayAsk, "select * from {ask_nae}") +
               rows(Setup(Setting::PsDb), "select * from {pshead}") +
               rows(Setup(Setting::PsDb), "select * from {psslip}");
    }
    static void change(const QString &path, const QString &sql) { Database(path, Database::Shared).run(sql); }
    static void raisePrice()
    {
        change(setup().Path_Medi, "update {medi} set price21 = 520 where Code = 'TDRS'");
    }

private slots:
    void init()
    {
        clinic = std::make_unique<OrderClinic>();
        for (const char *chtNo : {"55", "56", "57"}) clinic->patient(chtNo);
        clinic->set(Setting::Room, "2"), clinic->set(Setting::DoctorName, "김의사");
        store("55", "03"), store("55", "10"), store("56", "10", false);
        clinic->set(Setting::Room, "1"), clinic->set(Setting::DoctorName, "박의사");
        clinic->set(Setting::LicenceNumber, "999");
        clinic->prompts.asked.clear();
    }
    void cleanup() { clinic.reset(); }

    // Not the room, not the doctor, and the visit without a prescription gets none.
    void unchangedPricesChangeNothing()
    {
        const QStringList before = everything();
        QCOMPARE(rows(Setup(Setting::PsDb), "select Drnm from {pshead}"), QStringList(2, "김의사"));
        change(monthPath(Setup(Setting::PsDb), "202602"), "update {pshead} set tn1 = 1");
        QCOMPARE(run({1, listed()}), QStringList());
        QCOMPARE(rows(Setup(Setting::PsDb), "select tn1 from {pshead}"), QStringList(2, "1"));
        QCOMPARE(run({1, listed(), true}), QStringList()); // which makes them unsent again
        QCOMPARE(everything(), before);
        QCOMPARE(clinic->prompts.texts(), QStringList());
    }

    void onlyWhatDiffersIsWritten_data()
    {
        QTest::addColumn<bool>("inChart");
        QTest::addColumn<QString>("damage");
        QTest::newRow("the case of a text") << false << "update {ask_nae} set MCode = lower(MCode)";
        QTest::newRow("a line too few") << false << "delete from {ask_nae} where no > 1";
        QTest::newRow("a line too many")
            << false << "insert into {ask_nae} (Code, Ymd, no) values ('55', '20260203', 99)";
        QTest::newRow("a count of the head") << false << "update {ask_head} set he60 = 1";
        QTest::newRow("a diagnosis") << false << "update {dis} set Dcode = 'A00'";
        QTest::newRow("a share of the slip") << true << "update {slip} set bu = bu + 1";
    }
    void onlyWhatDiffersIsWritten()
    {
        QFETCH(bool, inChart);
        QFETCH(QString, damage);
        const auto all = [] { return everything() + rows(setup().Path_DayAsk, "select * from {dis}"); };
        const QString chart = monthPath(setup().Path_Chart, "202602"),
                      claims = monthPath(setup().Path_DayAsk, "202602");
        const QStringList before = all();
        change(inChart ? chart : claims, damage);
        QVERIFY(all() != before);
        const Database other(inChart ? claims : chart);
        const auto version = [&] {
            Rows row = other.rows("pragma data_version"); // moves with what others commit
            return row.next() ? row.number(0) : 0;
        };
        const qint64 untouched = version();
        QCOMPARE(run({1, listed()}), QStringList());
        QCOMPARE(all(), before);
        QCOMPARE(version(), untouched);
    }

    void aLatePriceReachesSlipAndClaimButNotTheDesk()
    {
        const QList<ListedSlip> before = listed();
        const QStringList desk = rows(setup().Path_List, "select * from {list}");
        raisePrice();
        struct Stopped : LongRun {
            bool step(qsizetype done, qsizetype, const QString &) override { return done < 2; }
        } stopped;
        QVERIFY(!recalculate({1, before}, stopped));
        const QList<ListedSlip> after = listed();
        QVERIFY(after[0].Tot > before[0].Tot && after[1].Tot > before[1].Tot);
        QCOMPARE(after[2].Tot, before[2].Tot);
        QCOMPARE(rows(setup().Path_DayAsk, "select Code, Ymd, Tot, Cho from {ask_head}"),
                 rows(setup().Path_Chart, "select Code, Ymd, Tot, Cho from {slip}"));
        QCOMPARE(rows(setup().Path_List, "select * from {list}"), desk);
    }

    void whatCannotBeSavedIsNamedAndStays()
    {
        store("57", "11"), store("57", "12");
        const QList<ListedSlip> visits = listed();
        const QString chart = monthPath(setup().Path_Chart, "202602");
        change(chart, "delete from {slip} where Ymd = '20260203'");
        change(chart, "update {slip} set tn2 = 1 where Ymd = '20260211'");
        change(setup().Path_Person, "delete from {person} where Code = '56'");
        change(monthPath(setup().Path_DayAsk, "202602"),
               "create trigger full before insert on ask_nae when new.Ymd = '20260210' "
               "begin select raise(abort, 'disk full'); end");
        raisePrice();
        clinic->prompts.asked.clear();

        const QStringList named = run({1, visits, false, Visit::Screens::Protected});
        QCOMPARE(named.size(), 4);
        QCOMPARE(named[0], "55 홍길동 2026-02-03 (챠트가 지워졌습니다.)");
        QVERIFY2(named[1].contains("disk full"), qPrintable(named[1]));
        QCOMPARE(named[2], "56 홍길동 2026-02-10 (신상자료가 없습니다.)");
        QVERIFY(named[3].startsWith("57 홍길동 2026-02-11 (보호된 챠트입니다."));
        const QList<ListedSlip> after = listed();
        QCOMPARE(after.size(), 4);
        for (int i = 0; i < 4; ++i) QCOMPARE(after[i].Tot == visits[i + 1].Tot, i < 3);
        QCOMPARE(clinic->prompts.texts(), QStringList());
    }

    void aVisitWhoseItemsTheMasterLacksStays()
    {
        const QStringList before = everything();
        change(setup().Path_Medi, "delete from {medi} where Code = 'TAMX'");
        raisePrice();
        const QStringList named = run({1, listed(), true});
        QCOMPARE(named.size(), 3);
        QVERIFY(named[0].startsWith("55 홍길동 2026-02-03 (TAMX: 약가,수가자료에 없어"));
        QCOMPARE(everything(), before);
    }

    // What a clerk corrected for a visit alone is claimed. A card that came late reaches those without one.
    void aSlipKeepsItsInsurance()
    {
        const QString chart = monthPath(setup().Path_Chart, "202602");
        change(chart, "update {slip} set Johap = '9999', Boho_Sung = 'C-1' where Ymd = '20260203'");
        change(chart, "update {slip} set Johap = ' ' where Code = '56'");
        change(setup().Path_Person, "update {person} set jh5 = '2081', jhid5 = 'NEW'");
        QCOMPARE(run({1, listed()}), QStringList());
        const QStringList insurances{"20260203|9999|C-1", "20260210|2080|", "20260210|2081|NEW"};
        QCOMPARE(rows(setup().Path_Chart, "select Ymd, Johap, Boho_Sung from {slip}"), insurances);
        QCOMPARE(rows(setup().Path_DayAsk, "select Ymd, JoHapCode, Boho_Sung from {ask_head}"), insurances);
    }

    void noRuleChangesAVisitAndOnlyDialysisIsAsked()
    {
        const QString chart = monthPath(setup().Path_Chart, "202602");
        store("57", "11", true, SpecialCase::Dialysis);
        change(chart, "update {dis} set code1 = 'G35' where Code = '55'"); // a rare disease
        Class_ChtDisease earlier;
        QVERIFY(earlier.load(Database(chart), {"56^01"}));
        Class_ChtDisease(earlier).add(Database(monthPath(setup().Path_Chart, "202601"), Database::Shared));
        clinic->slip("56", "20260120", {kept("TDRS", "단순처치", 1, 1)});
        change(chart, "delete from {dis} where Code = '56'");
        QVERIFY(Visit::open("56", "20260210").diagnoses.contains("J06.9"));
        clinic->prompts.asked.clear();
        clinic->prompts.inputs = {"1"};

        QCOMPARE(run({1, listed()}), QStringList());
        QCOMPARE(rows(setup().Path_Chart, "select gb3 from {slip} where Code = '55'"), QStringList(2, "0"));
        QCOMPARE(rows(setup().Path_Chart, "select key, code1, tuk1 from {dis} where code1 <> ' '"),
                 QStringList({"55^01|G35|", "57^02|J06.9|V001"}));
        QCOMPARE(clinic->prompts.asked.size(), 1);
        QVERIFY(clinic->prompts.texts()[0].startsWith("57 홍길동 (2026-02-11)"));
    }

    // One doctor saves the visit while the batch has it open, another has it on screen all the while.
    void doctorsWhoSaveMeanwhileLoseNothing()
    {
        store("57", "11", true, SpecialCase::Dialysis);
        static const auto addTo = [](Visit visit) {
            OrderEntry(visit).enter(visit.orders.nextFree(), OrderColumn::Code, "TIBU");
            visit.diagnoses[1].specialCode = "V001";
            PlainClose close;
            QVERIFY(saveVisit(visit, close, {SaveRequest::Again}).stored);
        };
        struct Meanwhile : PromptScript {
            std::optional<QString> input(const QString &, const QString &, const QString &) override
            {
                addTo(Visit::open("57", "20260211"));
                return "2";
            }
        } meanwhile;
        const Visit onScreen = Visit::open("55", "20260203");
        raisePrice();
        QCOMPARE(run({1, listed()}), QStringList{"57 홍길동 2026-02-11 (" + changedElsewhereText + ')'});
        addTo(onScreen);
        QCOMPARE(
            rows(setup().Path_Chart, "select Code, Ymd from {slip} where 'TIBU' in (code1, code2, code3)"),
            QStringList({"55|20260203", "57|20260211"}));
    }

    void anotherDepartmentIsAtWorkOnlyMeanwhile()
    {
        const QList<ListedSlip> before = listed();
        raisePrice();
        Settings::turnTo(2);
        const QStringList named = run({1, before});
        QCOMPARE(Settings::atWork(), 2);
        Settings::turnTo(1);
        QCOMPARE(named, QStringList());
        QVERIFY(listed()[0].Tot > before[0].Tot);
    }
};

QTEST_GUILESS_MAIN(TestBatch)
#include "batch.moc"
