#include "claims/diskette/diskformats.h"
#include "claims/diskette/diskrun.h"
#include "claims/files/tests/largemonth.h"

#include <cstdio>

// The diskette run and the paper run over 3,000 claims, beside plain SQLite reading the same rows.

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    const int count = 3000;
    MasterClinic clinic;
    fill(clinic, count);
    const QList<ClaimRow> claims = clinic.candidates();
    const double plain = millisecondsOf([&] { readPlainly(clinic, claims); });
    for (const DiskPaperClaim::Mode mode : {DiskPaperClaim::Diskette, DiskPaperClaim::Paper}) {
        const double run = millisecondsOf([&] {
            DiskPaperClaimRun({mode, clinic.setup, clinic.month, 0}, claims, clinic.run);
        });
        std::printf("%-8s run %8.0f ms, plain %6.0f ms: %5.1f times\n",
                    mode == DiskPaperClaim::Paper ? "paper" : "diskette", run, plain, run / plain);
    }

    const QString folder = clinic.folder(Setting::DiskClaimFolder);
    const QStringList files = diskFormat().files(folder, {2003, 5, 1, 0, 0, false}).values();
    FiledClaim shown;
    const double viewer = millisecondsOf([&] { shown = diskFormat().read(folder, files); });
    std::printf("viewer       %8.0f ms for %d files\n", viewer, int(files.size()));
    return shown.statements.size() != count || !shown.faults.isEmpty() || !clinic.run.skipped.isEmpty();
}
