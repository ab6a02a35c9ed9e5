#include "platform/sharedfiles.h"

#include "platform/paths.h"

#include <sqlite3.h>

#ifdef Q_OS_LINUX
#include <fcntl.h>
#include <sys/stat.h>
#endif

// Renews what this computer remembers of a file, or of the names in a folder. False when the server gave no
// answer; that there is no such file is one.
static bool askServer([[maybe_unused]] const QString &path)
{
#ifdef Q_OS_LINUX
    struct statx facts;
    return statx(AT_FDCWD, QFile::encodeName(path).constData(), AT_STATX_FORCE_SYNC, STATX_BASIC_STATS,
                 &facts) == 0 ||
           errno == ENOENT || errno == ESTALE;
#else
    return true;
#endif
}

static bool renew(const QString &path) { return askServer(QFileInfo(path).path()) && askServer(path); }

QFileInfo freshLook(const QString &name)
{
    QFileInfo file(Paths::real(name));
    if (file.filePath().isEmpty()) return file;
    renew(file.filePath());
    file.stat();
    return file;
}

// ---- SQLite's files

static sqlite3_vfs *plain;

static bool hasFolder(const QString &path) { return QFileInfo(QFileInfo(path).path()).isDir(); }

// The file as this computer names it; empty when it can't be seen from here.
static QByteArray here(const char *name)
{
    const QString written = QString::fromUtf8(name).replace('\\', '/');
    if (hasFolder(written)) return name;
    const QStringList parts = written.split('/');
    for (qsizetype i = 0; i + 1 < parts.size(); ++i) {
        if (QString(parts[i]).remove(':').size() != 1) continue;
        const QString found = Paths::real(parts[i].left(1) + ":/" + parts.mid(i + 1).join('/'));
        if (hasFolder(found)) return found.toUtf8();
    }
    return {};
}

// Two workstations may clear up after a dead one at the same time. When the other has removed the list of
// journals, or one of them, while they are read here, SQLite is told of a lock, and so looks again.
static const sqlite3_io_methods *plainList;

static int sizeOfList(sqlite3_file *file, sqlite3_int64 *size)
{
    const int result = plainList->xFileSize(file, size);
    return result == SQLITE_IOERR_FSTAT ? SQLITE_BUSY : result;
}

static int openFile(sqlite3_vfs *, const char *name, sqlite3_file *file, int flags, int *outFlags)
{
    const QByteArray path = name ? here(name) : QByteArray();
    if (name && path.isEmpty()) return SQLITE_CANTOPEN;
    // The open file refers to its name. A dead computer is rare enough to keep these few for good.
    const char *found = path == name ? name : qstrdup(path.constData());
    const int result = plain->xOpen(plain, found, file, flags, outFlags);
    if (!(flags & SQLITE_OPEN_SUPER_JOURNAL)) return result;
    if (result == SQLITE_CANTOPEN && flags & SQLITE_OPEN_READONLY) return SQLITE_BUSY;
    if (result != SQLITE_OK) return result;
    plainList = file->pMethods;
    static const sqlite3_io_methods list = [] {
        sqlite3_io_methods methods = *plainList;
        methods.xFileSize = sizeOfList;
        return methods;
    }();
    file->pMethods = &list;
    return result;
}

static int accessFile(sqlite3_vfs *, const char *name, int flags, int *result)
{
    const QByteArray path = here(name);
    if (path.isEmpty()) return SQLITE_IOERR_ACCESS;
    // SQLite also looks for a write-ahead log at every lock, which these databases never have.
    if (!path.endsWith("-wal") && !renew(QString::fromUtf8(path))) return SQLITE_IOERR_ACCESS;
    return plain->xAccess(plain, path.constData(), flags, result);
}

static int deleteFile(sqlite3_vfs *, const char *name, int syncFolder)
{
    const QByteArray path = here(name);
    if (path.isEmpty()) return SQLITE_IOERR_DELETE;
    const int result = plain->xDelete(plain, path.constData(), syncFolder);
    // The other workstation was quicker.
    return result == SQLITE_IOERR_DELETE_NOENT ? SQLITE_OK : result;
}

const char *sharedFiles()
{
    static sqlite3_vfs shared = [] {
        sqlite3_config(SQLITE_CONFIG_MEMSTATUS, 0); // counting its memory takes a mutex for every block
        plain = sqlite3_vfs_find(nullptr);
        sqlite3_vfs vfs = *plain;
        vfs.zName = "shared";
        vfs.pNext = nullptr;
        vfs.xOpen = openFile;
        vfs.xAccess = accessFile;
        vfs.xDelete = deleteFile;
        return vfs;
    }();
    static const int registered = sqlite3_vfs_register(&shared, 0);
    Q_UNUSED(registered)
    return shared.zName;
}

bool journalIsGone(const QByteArray &name)
{
    sqlite3_vfs *files = sqlite3_vfs_find(sharedFiles());
    int exists = true;
    return files->xAccess(files, name.constData(), SQLITE_ACCESS_EXISTS, &exists) == SQLITE_OK && !exists;
}
