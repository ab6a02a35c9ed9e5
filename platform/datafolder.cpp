#include "platform/datafolder.h"

#include "platform/database.h"
#include "platform/sharedfiles.h"

#include <QDir>
#include <algorithm>

// ---- mounts

namespace
{
struct Mount {
    QString place, type;
    QStringList options;
};
} // namespace

// The table writes a blank as \040.
static QString unescaped(QByteArray field)
{
    for (qsizetype at = 0; (at = field.indexOf('\\', at)) >= 0; ++at)
        field.replace(at, 4, QByteArray(1, char(field.mid(at + 1, 3).toInt(nullptr, 8))));
    return QFile::decodeName(field);
}

// The deepest one above the folder, and of two at one place the later, which hides the other.
static Mount mountOf(const QString &folder, const QByteArray &mounts)
{
    Mount found;
    for (const QByteArray &line : mounts.split('\n')) {
        const QList<QByteArray> fields = line.split(' ');
        if (fields.size() < 4) continue;
        const QString place = unescaped(fields[1]);
        const bool above = place == "/" || (folder + '/').startsWith(place + '/');
        if (above && place.size() >= found.place.size())
            found = {place, fields[2], QString(fields[3]).split(',')};
    }
    return found;
}

static QString faultOf(const Mount &mount)
{
    // SMB can't turn a read lock into a write lock, so no save commits; with nobrl two saves damage each
    // other.
    static const QStringList smb{"cifs", "smb3", "fuse.smbnetfs"};
    if (smb.contains(mount.type)) return "SMB(Windows 공유)로 연결되어 있습니다.";
    if (mount.type == "fuse.gvfsd-fuse" || mount.type == "fuse.kio-fuse")
        return "파일 관리자로 연결되어 있습니다.";
    if (mount.type != "nfs" && mount.type != "nfs4") return {};

    QStringList unfit;
    for (const QString &option : mount.options) {
        const bool ownLocks = option.startsWith("local_lock=") && option != "local_lock=none";
        if (ownLocks || option == "nolock" || option == "nocto") unfit += option;
    }
    return unfit.isEmpty() ? QString()
                           : QString("NFS의 %1 옵션으로 연결되어 있습니다.").arg(unfit.join(", "));
}

QString whyUnfit(const QString &folder, const QByteArray &mounts)
{
    const QString fault = faultOf(mountOf(folder, mounts));
    if (fault.isEmpty()) return {};
    return QString("자료 폴더 '%1'\n\n이 폴더는 %2\n이대로는 저장한 자료가 손상될 수 있어 프로그램을 "
                   "끝냅니다.\n\n"
                   "NFSv4의 기본 옵션으로 다시 연결하세요.\n(mount -t nfs -o vers=4 서버:/폴더 연결할곳)")
        .arg(folder, fault);
}

QString whyUnfit(const QString &folder)
{
    const QString real =
        freshLook(folder).canonicalFilePath(); // first, for a folder that is mounted on demand
    QFile mounts("/proc/self/mounts");
    return !real.isEmpty() && mounts.open(QFile::ReadOnly) ? whyUnfit(real, mounts.readAll()) : QString();
}

// ---- what dead workstations left

// A journal that names a list which is gone counts as that of a finished save, and would not be undone.
static bool isSpent(const QString &list)
{
    QFile file(list);
    if (!file.open(QFile::ReadOnly)) return false;
    const QList<QByteArray> journals = file.readAll().split('\0');
    return file.error() == QFile::NoError &&
           std::all_of(journals.begin(), journals.end(),
                       [](const auto &name) { return name.isEmpty() || journalIsGone(name); });
}

void removeSpentJournalLists(const QString &folder)
{
    for (const QFileInfo &list :
         QDir(freshLook(folder).filePath()).entryInfoList({"*-mj?????????"}, QDir::Files)) {
        const QString path = list.filePath(), named = path.left(path.lastIndexOf("-mj"));
        if (!freshLook(named).isFile()) continue;
        try {
            // A saver who is alive has this lock for as long as he has a list of that name.
            const Database database(named, Database::Shared);
            const Transaction nobodySaves(database);
            if (isSpent(path)) QFile::remove(path);
        } catch (const DbError &) {
            return; // they do no harm until the next start
        }
    }
}
