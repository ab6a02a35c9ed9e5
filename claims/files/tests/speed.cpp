#include "claims/files/claimfileview.h"
#include "claims/files/tests/largemonth.h"

#include <QElapsedTimer>
#include <cstdio>

// The EDI run over a month of 3,000 claims from 8,000 visits, and over one four times as large, beside plain
// SQLite reading the same rows and a plain write of the same bytes.

namespace
{
// The longest time in which the stop button would not have been heard.
struct TimedRun : LongRun {
    QElapsedTimer sinceLast;
    qint64 longest = 0;
    bool step(qsizetype, qsizetype, const QString &) override
    {
        if (sinceLast.isValid()) longest = qMax(longest, sinceLast.elapsed());
        sinceLast.start();
        return true;
    }
};
} // namespace

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    for (const int count : {3000, 12000}) {
        MasterClinic clinic;
        fill(clinic, count);
        QList<ClaimRow> claims = clinic.candidates(); // makes the copies
        const double list = millisecondsOf([&] { claims = clinic.candidates(); });
        const double plainList = millisecondsOf([&] {
            PlainQuery(workingMasterPath(clinic.setup, clinic.month, 0),
                       "select * from ask_head order by Nae_Bun, Code, Johap, YulYek, Key")
                .read();
        });

        TimedRun run;
        run.step(0, 0, {});
        const double written = millisecondsOf([&] {
            RunEdiClaims({clinic.setup, clinic.month, 0, 1}, claims, {}, run);
        });
        const qint64 ending = run.sinceLast.elapsed();
        const QByteArray content = clinic.records("03050001.B02").join("\r\n");
        const double plain = millisecondsOf([&] {
            readPlainly(clinic, claims);
            for (const Setting folder : {Setting::EdiFolder, Setting::EdiSendFolder})
                replaceFile(clinic.folder(folder) + "/plain", content);
        });
        qsizetype shown = 0;
        const double viewer = millisecondsOf([&] {
            shown = ediFormat().read(clinic.folder(Setting::EdiFolder), {"03050001.B02"}).statements.size();
        });
        if (shown != count || !run.skipped.isEmpty()) return 1;

        std::printf("%d claims, a file of %.1f MB\n", count, double(content.size()) / 1e6);
        std::printf("  candidates %8.0f ms, plain %6.0f ms: %5.1f times\n", list, plainList,
                    list / plainList);
        std::printf("  EDI run    %8.0f ms, plain %6.0f ms: %5.1f times\n", written, plain, written / plain);
        std::printf("  stop heard within %lld ms, files written %lld ms later\n", run.longest, ending);
        std::printf("  viewer     %8.0f ms\n", viewer);
    }
}
