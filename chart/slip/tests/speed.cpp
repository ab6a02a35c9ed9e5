#include "chart/slip/marketeddrugs.h"
#include "foundation/records/capture.h"
#include "foundation/search/itemsearch.h"
#include "look/theme.h"
#include "visit/panes/pastvisitlist.h"
#include "visit/panes/tests/slipdesk.h"

#include <QElapsedTimer>
#include <cstdio>

// What the doctor waits for when she looks a drug up, and when a patient has many pictures.

static double milliseconds(const std::function<void()> &work, int rounds = 10)
{
    QElapsedTimer timer;
    timer.start();
    for (int i = 0; i < rounds; ++i) work();
    return double(timer.nsecsElapsed()) / 1e6 / rounds;
}

static void compare(const char *what, double ours, const char *with, double theirs)
{
    std::printf("%-36s %8.2f ms   %-14s %8.2f ms   ratio %.2f\n", what, ours, with, theirs, ours / theirs);
}

static double plainQuery(const QString &path, const QString &sql)
{
    return milliseconds([&] {
        for (Rows row = Database(path).rows(sql); row.next();) {
        }
    });
}

static void multiply(const QString &path, const QString &into, int count)
{
    Database(path, Database::Shared)
        .run("with recursive n(i) as (select 1 union all select i + 1 from n where i < ?) insert into " +
                 into + " select 'Q' || i, '약' || (i % 400) || '정' from n",
             {count});
}

static void searches()
{
    const QString master = Settings::current().Path_Medi, reference = Setup(Setting::DrugInfoDb);
    multiply(master, "{medi} (Code, nmk5)", 20'000);
    const auto items = [] { ItemSearch().find({.name = "123정", .koreanNames = true, .most = 500}); };
    const double plain = plainQuery(master, "select * from {medi} where nmk5 like '%123정%' order by Code");
    compare("20,000 items, first search", milliseconds(items, 1), "plain SQLite", plain);
    compare("20,000 items, next searches", milliseconds(items), "plain SQLite", plain);

    multiply(reference, "{totalmedi} (Code, Nm)", 30'000);
    MarketedDrugs::Conditions name;
    name.texts[MarketedDrugs::Name] = "약123";
    compare("30,000 marketed drugs", milliseconds([&] { MarketedDrugs::find(name); }), "plain SQLite",
            plainQuery(reference, "select * from {totalmedi} where Nm like '약123%'"));
}

static void pictures()
{
    storeEarlierVisits();
    PastVisitList list;
    list.resize(410, 560);
    list.show();
    const auto drawn = [&] {
        list.open("12845", "20260316");
        list.grab();
    };
    drawn();
    const double without = milliseconds(drawn);
    QImage image(1280, 960, QImage::Format_RGB32);
    image.fill(Qt::darkRed);
    for (int number = 1; number <= 200; ++number) {
        Class_Capture row;
        row.Rec_Key = row.Rec_PicNm = QString("C%1").arg(number);
        row.Rec_Code = "12845";
        row.Rec_Ymd = "20260216";
        row.Rec_PicNo = number;
        if (!row.Insert() || !image.save(picturePath(row.fileName()))) qFatal("no picture");
    }
    compare("past visits with 200 pictures, drawn", milliseconds(drawn), "without them", without);
}

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    Theme::apply(application);
    VisitClinic clinic;
    pictures();
    searches();
}
