// What the claim list and the master cost beside plain SQLite calls that copy, read and write the same rows.
#include "claims/master/build.h"
#include "claims/master/master.h"
#include "fee/month/tests/claimclinic.h"
#include "fee/month/tests/plainsqlite.h"
#include "fee/month/workingcopies.h"
#include "platform/paths.h"

#include <QElapsedTimer>

// The longest time in which the stop button would not have been heard.
struct Watched : LongRun {
    QElapsedTimer last;
    qint64 longest = 0;
    void say(const QString &) override { step(0, 0, {}); }
    bool step(qsizetype, qsizetype, const QString &) override
    {
        if (last.isValid()) longest = std::max(longest, last.elapsed());
        last.start();
        return true;
    }
};

static void measure(const QString &month, int claims)
{
    const Class_Setup &setup = ClaimClinic::setup();
    const QString source = monthPath(setup.Path_DayAsk, month), scratch = workingPath(setup, "scratch");
    const int visits = claims * 8 / 3;
    {
        const Database database(source, Database::Shared);
        Transaction step(database);
        for (int i = 0; i < visits; ++i)
            ClaimClinic::store(database, {QString::number(i % claims),
                                          month + QString::number(10 + i / claims),
                                          {{"01/02", "AA254", 7240},
                                           drugLine(78, 3, 3),
                                           drugLine(120 + i % 7, 2, 3),
                                           {"04/01", "KK010", 1030},
                                           {"06/01", "MM010", 650}}});
        step.commit();
    }

    Watched run;
    ClaimList list;
    const double listing = timeOf([&] { list = *LoadClaimList(setup, month, InsurerFilter::All, run); });
    const double building = timeOf([&] { buildMaster(setup, month, ClaimKind::Regular, list.rows, run); });

    const double plainListing = timeOf([&] {
        copyDatabase(source, scratch);
        Plain(scratch).run(
            "select Code, Sw, Dcode from dis where no = 1; select Code, Ymd, Nm, Jumin, JoHapCode, "
            "Boho_Sung, Nae_Bun, tukye_bun, JoHap_Bun, Jong, YulYek, Tot, bu, Cho, Jang, Dae "
            "from ask_head order by Code, Ymd");
    });
    const double plainBuilding = timeOf([&] {
        Plain(scratch).run("select * from ask_head; select * from ask_nae; select * from dis");
        copyDatabase(setup.Path_Mast, scratch);
        Plain(scratch).run(
            QString("attach '%1' as built; insert into ask_head select * from built.ask_head order by 1; "
                    "insert into ask_nae select * from built.ask_nae order by 1")
                .arg(Paths::database(workingMasterPath(setup, month, ClaimKind::Regular))));
        for (const char *copy : {"working", "finished"}) copyDatabase(scratch, scratch + copy);
    });
    std::printf("%5lld claims of %5d visits: list %5.0f ms (%.1f x plain), master %5.0f ms (%.1f x plain), "
                "stop heard within %lld ms\n",
                qint64(list.rows.size()), visits, listing, listing / plainListing, building,
                building / plainBuilding, run.longest);
}

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    const ClaimClinic clinic;
    measure("200303", 3000);
    measure("200305", 12000);
}
