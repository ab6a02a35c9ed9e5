// What a month of 10,000 visits with 15 orders each costs to review and to price again, beside plain SQLite
// calls on the same rows, and how long the statement of a long stay takes.
#include "chart/claims/batch.h"
#include "fee/month/review.h"
#include "fee/month/storedstatement.h"
#include "fee/month/tests/claimclinic.h"
#include "fee/month/tests/plainsqlite.h"
#include "fee/month/workingcopies.h"
#include "visit/tests/orderclinic.h"

static const int visits = 10000, patients = 2500;
static const int repriced = 300; // each visit is a step of its own, so some stand for all

static void fillMonth(const Class_Setup &setup)
{
    Class_Slip slip;
    for (const char *code : {"TAMX", "TIBU", "TCLO", "TKET", "TDRS", "TOPR", "TCBC", "UA01", "UA02", "TUA4",
                             "TXCH", "TFLM", "TDHT", "TKIT", "TAMX"})
        slip.Lines += kept(code, code, 1, 2, {}, 0, ItemClass::Treatment);
    SlipRow &head = slip.Head;
    head.Rec_Gb(SlipRow::Insurance) = 1, head.Rec_Gb(SlipRow::Kind) = 4, head.Rec_Cho = 7000;
    head.Rec_Nm = head.Rec_Pnm = "홍길동", head.Rec_JuMin = "6803151234567";
    head.Rec_JoHap = "2080", head.Rec_BoHo_Sung = "1-100";

    const auto files = Database::together({monthPath(setup.Path_Chart, "202602"), setup.Path_Person});
    Transaction step(files[0]);
    for (int i = 0; i < visits; ++i) {
        head.Rec_Code = QString::number(100000 + i % patients);
        head.Rec_Ymd = QString::number(20260210 + i / patients);
        slip.store(files[0]);
        if (i >= patients) continue;
        files[0].run("insert into {dis} (key, Code, code1) values (?1 || '^01', ?1, 'J06.9')",
                     {head.Rec_Code.text()});
        files[1].run("insert into {person} (Code, Nm, Id, jk5, jh5, jhid5, pnm5) "
                     "values (?1, ?2, '6803151234567', '20000101', '2080', '1-100', ?2)",
                     {head.Rec_Code.text(), "홍길동"});
    }
    step.commit();
}

static void measureReview(const Class_Setup &setup)
{
    LongRun run;
    const double own = timeOf([&] { ReviewClaims(setup, "20260201", "20260231", run); });
    const double plain = timeOf([&] {
        const QString scratch = workingPath(setup, "scratch");
        copyDatabase(monthPath(setup.Path_Chart, "202602"), scratch);
        Plain(scratch).run("select * from slip order by Code, Ymd; select * from dis");
        Plain(setup.Path_Person).run("select * from person");
    });
    std::printf("review of %d visits: %.0f ms (%.1f x plain)\n", visits, own, own / plain);
}

static void measureBatch(const Class_Setup &setup)
{
    const Batch batch{1, listSlips({1, "20260201", "20260231"}).first(repriced)};
    LongRun run;
    const double own = timeOf([&] { recalculate(batch, run); });
    if (!run.skipped.isEmpty()) qFatal("%s", qPrintable(run.skipped[0]));

    const Plain files(monthPath(setup.Path_Chart, "202602"));
    files.run(QString("commit; attach '%1' as claims; pragma temp_store = memory; begin")
                  .arg(Paths::database(monthPath(setup.Path_DayAsk, "202602"))));
    const double plain = timeOf([&] {
        for (const ListedSlip &slip : batch.visits) {
            const QString his = "Code = '" + slip.chtNo + "'", that = his + " and Ymd = '" + slip.ymd + "'";
            const auto rewrite = [&](const QString &table, const QString &rows) {
                files.run(QString("replace into %1 select * from %1 where %2").arg(table, rows));
            };
            rewrite("slip", that), rewrite("main.dis", "key = '" + slip.chtNo + "^01'");
            rewrite("ask_head", that), rewrite("ask_nae", that), rewrite("claims.dis", his);
            files.run("commit; begin");
        }
    });
    std::printf("batch: %.1f ms a visit (%.1f x plain), %.0f s for %d\n", own / repriced, own / plain,
                own / repriced * visits / 1000, visits);
}

static void measureStatement(const Class_Setup &setup)
{
    StoredVisit day{.chtNo = "7", .ymd = {}, .lines = {}, .insurance = InsuranceClass::InsuredIn};
    for (int i = 0; i < 15; ++i) day.lines += drugLine(100 + i, 3, 1);
    ClaimRow stay{.chtNo = "7"};
    for (int i = 0; i < 90; ++i) {
        stay.visits += day.ymd = QDate(2025, 9, 10).addDays(i).toString("yyyyMMdd");
        ClaimClinic::store({day});
    }
    StatementSheet sheet;
    std::printf("statement of a stay of 90 days: %.0f ms\n", timeOf([&] {
                    sheet.show(StoredStatement::read(stay, setup, MergePolicy::chart()).shown());
                }));
}

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    const OrderClinic clinic;
    fillMonth(Settings::at(1));
    measureReview(Settings::at(1));
    measureBatch(Settings::at(1));
    measureStatement(Settings::at(1));
}
