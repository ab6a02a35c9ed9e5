#include "foundation/backup.h"

#include "foundation/records/list.h"
#include "foundation/settings.h"
#include "platform/clock.h"
#include "platform/database.h"
#include "platform/paths.h"
#include "platform/prompts.h"
#include "platform/sharedfiles.h"

#include <QDir>
#include <QFileInfo>
#include <QSet>
#include <filesystem>

using enum Setting;

// Those that are one file, and those with a file a year or month.
static const std::vector wholeDatabases{
    PostDb,       JoHapDb,      DisDb,     MediDb,     HolidayDb, SelectDb,  PersonDb, ReserveDb, IpInfDb,
    HistoryDb,    ChartGrpDb,   RoutineDb, LabDb,      LabEtcDb,  BangDb,    VacDb,    PicDb,     MisuDb,
    XrayDb,       PhysicDb,     ReceiptDb, DeliveryDb, MonthDb,   TotMediDb, PLabDb,   OtherDb1,  OtherDb2,
    OtherDb2 + 1, OtherDb2 + 2, OtherDb3,  OtherDb4,   OtherDb5,  OtherDb6,  OtherDb7};
static const std::vector datedDatabases{ListDb, ChartDb, PsDb, DayAskDb, ErrDb, AskMasterDb};

namespace
{
struct Source {
    QString name; // as the settings name it: C:\Clinic\CHART
    enum Kind { Whole, Dated, Rebuilt } kind = Whole;
    QString place = {}; // below the backup folder; empty when there is none left for it
};
} // namespace

static QList<Source> sourcesOf(const Class_Setup &settings)
{
    QList<Source> sources{{ClaimNumbersPath(settings)}};
    for (Setting database : wholeDatabases) sources += {settings.Setup(database)};
    for (Setting stem : datedDatabases)
        sources += {settings.Setup(stem), stem == AskMasterDb ? Source::Rebuilt : Source::Dated};
    sources.removeIf([](const Source &source) { return source.name.isEmpty(); });
    return sources;
}

// Of every department, and a file that they share once. Those that keep their own data have files of the same
// names, and one copy must never replace the other's: the later settings' goes into a folder called like its
// own.
static QList<Source> allSources()
{
    QList<Source> sources;
    QSet<QString> files, places;
    for (int k = 1; k <= Settings::count(); ++k)
        for (Source &source : sourcesOf(Settings::at(k))) {
            const QString file = Paths::database(source.name);
            if (files.contains(file)) continue;
            for (const QString &place : {source.name.section('\\', -1), source.name.section('\\', -2)})
                if (source.place.isEmpty() && !places.contains(place.toUpper())) source.place = place;
            files += file;
            places += source.place.toUpper();
            sources += source;
        }
    return sources;
}

// What its files have behind the name: ".mdb", or "2612.mdb", with "Han2612.mdb" for a month's refunds and
// "RE2612.mdb" for its supplementary claims. The newest come first, should the disk become full.
static QStringList endingsOf(const Source &source)
{
    if (source.kind == Source::Whole) return {".mdb"};
    const QFileInfo layout = freshLook(source.name + ".mdb");
    const QString stem = layout.completeBaseName();
    QStringList endings;
    for (const QString &file : layout.dir().entryList({stem + "*[0-9][0-9][0-9][0-9].mdb"}, QDir::Files,
                                                      QDir::Name | QDir::Reversed))
        endings += file.mid(stem.size());
    return endings;
}

static QString folderOfToday()
{
    const QString &odd = Setup(BackupFolderOdd), &even = Setup(BackupFolderEven);
    if (odd.isEmpty() || even.isEmpty()) return odd + even;
    return Clock::today().day() % 2 ? odd : even;
}

// ---- one file

// A FAT disk rounds times to two seconds. Ten years of months mustn't be copied every evening for that.
static bool isCopied(const QFileInfo &file, const QFileInfo &copy)
{
    const QString period = file.completeBaseName().right(4), today = Clock::ymd();
    const bool isOver = period.toInt() && period != today.left(4) && period != today.mid(2, 4);
    return copy.isFile() && qAbs(copy.lastModified().msecsTo(file.lastModified())) <= (isOver ? 2000 : 0);
}

// Not damaged, and no empty file that has taken a database's place.
static bool canBringBack(const QString &copy)
{
    try {
        const Database database(copy);
        Rows check = database.rows("pragma quick_check(1)"),
             table = database.rows("select 1 from {sqlite_master}");
        return check.next() && check.text(0) == "ok" && table.next();
    } catch (const DbError &) {
        return false;
    }
}

static void moveOver(const QString &from, const QString &to)
{
    std::error_code error;
    std::filesystem::rename(from.toStdU16String(), to.toStdU16String(), error);
    if (error) throw Failure(QString("'%1' 파일을 쓸 수 없습니다.").arg(to));
}

static void copyAnew(const QFileInfo &file, const QString &copy, Source::Kind kind)
{
    // Another workstation may be backing up into the same folder.
    const QString fresh = copy + '.' + Setup(Setting::ComputerName) + ".new";
    QDir().mkpath(QFileInfo(copy).path());
    copyDatabase(file.filePath(), fresh);
    if (!canBringBack(fresh)) {
        QFile::remove(fresh);
        throw Failure("파일이 손상되어 백업하지 않았습니다. 이전의 백업은 그대로 있습니다.");
    }
    // Such a file never shrinks by itself: somebody removed it, and the next save began another.
    const bool hasShrunk = kind == Source::Dated && QFileInfo(copy).size() > QFileInfo(fresh).size();
    const QString kept = copy + Clock::now().toString("'.'yyyyMMdd-HHmmss");
    if (hasShrunk) moveOver(copy, kept);
    moveOver(fresh, copy);
    if (hasShrunk)
        throw Failure(QString("이전의 백업보다 작습니다. 없어진 자료가 있는지 확인하세요. 이전의 백업은 "
                              "'%1'에 남겨 두었습니다.")
                          .arg(kept));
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
    bool isAnyThere = false;
    for (const Source &source : allSources())
        for (const QString &ending : endingsOf(source)) {
            const QString database = source.name + ending, copy = folder + '\\' + source.place + ending;
            const QFileInfo file = freshLook(database);
            if (!file.isFile()) continue;
            isAnyThere = true;
            try {
                if (source.place.isEmpty()) throw Failure("같은 이름의 파일이 있어 백업할 수 없습니다.");
                if (isCopied(file, freshLook(copy))) continue;
                progress(QString("%1 백업중(%1 에서 %2 으로)").arg(database, copy));
                copyAnew(file, Paths::real(copy), source.kind);
            } catch (const Failure &failure) {
                failures += QString("%1\r\n(%2)").arg(failure.text, database);
            }
        }
    if (!isAnyThere) failures += "백업할 자료가 없습니다. 자료 폴더의 연결을 확인하세요.";
    const qsizetype shown = 7; // a full disk fails for every file
    if (failures.size() > shown)
        failures = failures.first(shown) << QString("외 %1개 파일").arg(failures.size() - shown);
    if (!failures.isEmpty()) tell(failures.join("\r\n\r\n"), {}, Sign::Warning);
}
