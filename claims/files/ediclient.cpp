#include "claims/files/ediclient.h"

#include "claims/files/claimfolder.h"
#include "foundation/codes.h"
#include "platform/bytetext.h"
#include "platform/failure.h"
#include "platform/paths.h"
#include "platform/program.h"
#include "platform/sharedfiles.h"

#include <QDir>

// ---- folders

QString ediFolder(const Class_Setup &setup)
{
    const QString &folder = setup.Setup(Setting::EdiFolder);
    if (folder.isEmpty())
        throw wrongFolder(Setting::EdiFolder, "EDI 청구화일을 둘 폴더가 정해지지 않았습니다.");
    return freshLook(folder).filePath();
}

QString ediFileStem(const QString &month, int kind) { return monthPath(ClaimKind::filePrefix(kind), month); }

static bool keepsClaimFiles(const QDir &folder, const Class_Setup &setup)
{
    const QString &kept = setup.Setup(Setting::EdiFolder);
    return !kept.isEmpty() && folder == QDir(Paths::real(kept));
}

QString sendFolder(const Class_Setup &setup)
{
    const auto refused = [](const char *reason) { return wrongFolder(Setting::EdiSendFolder, reason); };
    const QString &named = setup.Setup(Setting::EdiSendFolder);
    if (named.isEmpty()) throw refused("송신 폴더가 정해지지 않았습니다.");
    const QFileInfo found = freshLook(named);
    if (!found.isDir()) throw refused("송신 폴더가 없습니다.");

    const QDir folder(found.canonicalFilePath());
    const bool isDrive =
        !Paths::drives().isEmpty() && QFileInfo(folder.path()).dir() == QDir(Paths::drives());
    bool holdsOthers = folder.isRoot() || isDrive || keepsClaimFiles(folder, setup) ||
                       !folder.entryList({"*.mdb"}, QDir::Files).isEmpty();
    for (int setup = 1; setup <= Settings::count(); ++setup)
        holdsOthers = holdsOthers || keepsClaimFiles(folder, Settings::at(setup));
    if (holdsOthers) throw refused("송신 폴더는 매번 비워지므로, 다른 자료가 없는 폴더라야 합니다.");
    return folder.path();
}

// ---- jobs

// The files by their extensions. The job's own file goes first and comes last: half a job is none.
static void handOver(const Class_Setup &setup, const QMap<QString, QByteArray> &files,
                     const QString &description)
{
    static const QString job = "medlog.enc";
    QDir folder(sendFolder(setup));
    folder.remove(job);
    removeClaimFiles(folder.path(), "*");
    for (const auto &[extension, content] : files.asKeyValueRange())
        writeClaimFile(folder.path(), setup.Setup(Setting::InstitutionCode) + '.' + extension, content);
    writeClaimFile(folder.path(), job,
                   toKorean(setup.Setup(Setting::EdiSenderId) + "\r\nNULL\r\n" + description + "\r\n"));
}

static QString monthText(const QString &month) { return month.left(4) + "년" + month.mid(4) + "월"; }

static QString kindText(int kind)
{
    return kind == ClaimKind::Supplementary ? "보완청구명세서"
           : kind == ClaimKind::Additional  ? "추가청구명세서"
                                            : "일반청구명세서";
}

static QString extensionOf(const QString &name) { return name.section('.', -1).toUpper(); }

void keepAndHandOver(const Class_Setup &setup, const QString &month, int kind,
                     const QMap<QString, QByteArray> &files)
{
    QMap<QString, QByteArray> job;
    for (const auto &[name, content] : files.asKeyValueRange()) {
        writeClaimFile(ediFolder(setup), name, content);
        job[extensionOf(name)] = content;
    }
    handOver(setup, job, monthText(month) + "분 " + kindText(kind));
}

// ---- the files that are kept

static QString insurerText(const QString &extension)
{
    return extension.startsWith('B') ? "건강보험" : extension.startsWith('C') ? "의료보호" : "";
}

static QString careText(const QString &extension)
{
    return extension.endsWith('1') ? "입원" : extension.endsWith('2') ? "외래" : "";
}

QString KeptEdiFile::label() const
{
    const QString extension = extensionOf(name);
    return (insurerText(extension) + ' ' + careText(extension)).trimmed() + ':' +
           name.section('.', 0, 0).right(4);
}

QList<KeptEdiFile> keptEdiFiles(const Class_Setup &setup, const QString &month, int kind)
{
    QList<KeptEdiFile> files;
    for (const QString &name :
         QDir(ediFolder(setup)).entryList({ediFileStem(month, kind) + "????.???"}, QDir::Files))
        if (!name.endsWith('0')) files.append({name, month, kind}); // those are of the old format
    return files;
}

void convertEdiFile(const Class_Setup &setup, const KeptEdiFile &file)
{
    const QByteArray content = readClaimFile(ediFolder(setup) + '/' + file.name);
    const QString extension = extensionOf(file.name);
    handOver(setup, {{extension.left(1) + "00", content}},
             monthText(file.month) + ' ' + insurerText(extension) + careText(extension) + ' ' +
                 kindText(file.kind));
    startEdiProgram(EdiProgram::Converter);
}

void startEdiProgram(EdiProgram program)
{
    static const char *const names[] = {"sndmap.exe", "sendui.exe", "trui.exe", "config.exe"};
    const QString file = QString("c:\\ktedi\\ui\\bin\\") + names[int(program)];
    if (!startProgram(file, program == EdiProgram::Sender ? QStringList{"1"} : QStringList()))
        throw Failure(notStartedText(file));
}
