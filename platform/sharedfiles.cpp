#include "platform/sharedfiles.h"

#include "platform/paths.h"

#include <QFileInfo>
#include <sqlite3.h>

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

static int openFile(sqlite3_vfs *, const char *name, sqlite3_file *file, int flags, int *outFlags)
{
    const QByteArray path = name ? here(name) : QByteArray();
    if (!name || path == name) return plain->xOpen(plain, name, file, flags, outFlags);
    if (path.isEmpty()) return SQLITE_CANTOPEN;
    // The open file refers to its name. A dead computer is rare enough to keep these few for good.
    return plain->xOpen(plain, qstrdup(path.constData()), file, flags, outFlags);
}

static int accessFile(sqlite3_vfs *, const char *name, int flags, int *result)
{
    const QByteArray path = here(name);
    return path.isEmpty() ? SQLITE_IOERR_ACCESS : plain->xAccess(plain, path.constData(), flags, result);
}

static int deleteFile(sqlite3_vfs *, const char *name, int syncFolder)
{
    const QByteArray path = here(name);
    return path.isEmpty() ? SQLITE_IOERR_DELETE : plain->xDelete(plain, path.constData(), syncFolder);
}

const char *sharedFiles()
{
    static sqlite3_vfs shared = [] {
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
