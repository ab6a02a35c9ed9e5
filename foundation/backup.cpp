#include "foundation/backup.h"

#include "foundation/settings.h"
#include "platform/clock.h"
#include "platform/database.h"
#include "platform/paths.h"
#include "platform/prompts.h"
#include "platform/sharedfiles.h"

#include <QDir>
#include <QFileInfo>
#include <QSet>

using enum Setting;

// Those that are one file, and those with a file a month.
static const std::vector wholeDatabases{
    PostDb,       JoHapDb,      DisDb,     MediDb,     HolidayDb, SelectDb,  PersonDb, ReserveDb, IpInfDb,
    HistoryDb,    ChartGrpDb,   RoutineDb, LabDb,      LabEtcDb,  BangDb,    VacDb,    PicDb,     MisuDb,
    XrayDb,       PhysicDb,     ReceiptDb, DeliveryDb, MonthDb,   TotMediDb, PLabDb,   OtherDb1,  OtherDb2,
    OtherDb2 + 1, OtherDb2 + 2, OtherDb3,  OtherDb4,   OtherDb5,  OtherDb6,  OtherDb7};
static const std::vector monthlyDatabases{ChartDb, AskMasterDb, ErrDb, PsDb, DayAskDb};

// As the settings name them: C:\Qelo\db\CHART2603.mdb
static QStringList databasesOf(const Class_Setup &settings)
{
    const QString today = Clock::ymd();
    QStringList databases;
    const auto add = [&](Setting stem, const QString &period) {
        if (!settings.Setup(stem).isEmpty()) databases += settings.Setup(stem) + period + ".mdb";
    };
    for (Setting database : wholeDatabases) add(database, {});
    add(ListDb, today.left(4));
    for (Setting stem : monthlyDatabases) add(stem, today.mid(2, 4));
    add(ErrDb, "Han" + today.mid(2, 4)); // the month's refunds
    return databases;
}

namespace
{
struct Copy {
    QString database, file;
    QString place = {}; // below the backup folder; empty when there is none left for it
};
} // namespace

// Of every department, and a file that they share once. Those that keep their own data have files of the same
// names, and one copy must never replace the other's: the later settings' goes into a folder called like its
// own.
static QList<Copy> copies()
{
    QList<Copy> copies;
    QSet<QString> files, places;
    for (int k = 1; k <= Settings::count(); ++k)
        for (const QString &database : databasesOf(Settings::at(k))) {
            Copy copy{database, Paths::database(database)};
            if (files.contains(copy.file)) continue;
            for (const QString &place : {database.section('\\', -1), database.section('\\', -2)})
                if (copy.place.isEmpty() && !places.contains(place.toUpper())) copy.place = place;
            files += copy.file;
            places += copy.place.toUpper();
            copies += copy;
        }
    return copies;
}

static QString folderOfToday()
{
    const QString &odd = Setup(BackupFolderOdd), &even = Setup(BackupFolderEven);
    if (odd.isEmpty() || even.isEmpty()) return odd + even;
    return Clock::today().day() % 2 ? odd : even;
}

static void copyIfChanged(const QFileInfo &file, const QString &copy)
{
    if (freshLook(copy).lastModified() == file.lastModified()) return;
    QDir().mkpath(QFileInfo(copy).path());
    copyDatabase(file.filePath(), copy);
}

void BackupDatabases(const std::function<void(const QString &)> &progress)
{
    const QString folder = folderOfToday();
    if (folder.isEmpty() || !ask("Backup을 할까요?", {}, Answer::Yes)) return;
    if (!freshLook(folder).isDir()) { // a disk that isn't there, for one
        tell(QString("'%1' 폴더가 없습니다.").arg(folder), {}, Sign::Warning);
        return;
    }

    QStringList failures;
    for (const auto &[database, path, place] : copies()) {
        const QFileInfo file = freshLook(path);
        const QString copy = folder + '\\' + place;
        progress(QString("%1 백업중(%1 에서 %2 으로)").arg(database, copy));
        if (!file.isFile()) continue;
        try {
            if (place.isEmpty()) throw Failure("같은 이름의 파일이 있어 백업할 수 없습니다.");
            copyIfChanged(file, Paths::real(copy));
        } catch (const Failure &failure) {
            failures += QString("%1\r\n(%2)").arg(failure.text, database);
        }
    }
    if (!failures.isEmpty()) tell(failures.join("\r\n\r\n"), {}, Sign::Warning);
}
