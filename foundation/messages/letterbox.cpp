#include "foundation/messages/letterbox.h"

#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/sharedfiles.h"

#include <QFile>
#include <QLockFile>

static const int patience = 1000; // milliseconds; a box is locked for one short write

// Above this size its computer has not looked for weeks, and nobody needs the old messages.
static const int largestBox = 100 * 1024;

// Empty for a name that would lead out of the shared folder.
static QString boxOf(const QString &computer)
{
    const QString name = computer.trimmed();
    if (name.isEmpty() || Setup(Setting::MessageFolder).isEmpty() || name.contains('/') ||
        name.contains('\\') || name.contains(':'))
        return {};
    return freshLook(Setup(Setting::MessageFolder) + '\\' + name).filePath();
}

static QByteArray contentOf(const QString &box)
{
    QFile file(box);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

static bool write(const QString &box, const QByteArray &lines, QFile::OpenMode mode)
{
    QFile file(box);
    return file.open(mode) && file.write(lines) == lines.size() && file.flush();
}

bool putIntoLetterBox(const QString &computer, const QString &message)
{
    const QString box = boxOf(computer);
    QLockFile lock(box + ".lock");
    if (box.isEmpty() || !lock.tryLock(patience)) return false;

    const QByteArray waiting = contentOf(box);
    const bool add = !waiting.trimmed().isEmpty() && waiting.size() <= largestBox;
    return write(box, toKorean(message) + "\r\n", add ? QFile::Append : QFile::WriteOnly);
}

QStringList emptyLetterBox(const QString &computer)
{
    const QString box = boxOf(computer);
    if (box.isEmpty() || contentOf(box).trimmed().isEmpty()) return {};
    QLockFile lock(box + ".lock");
    if (!lock.tryLock(patience)) return {};

    QStringList messages;
    for (const QString &line : fromKorean(contentOf(box)).split("\r\n"))
        if (!line.trimmed().isEmpty()) messages += line;
    // Messages that can't be taken out would come again and again.
    return write(box, " \r\n", QFile::WriteOnly) ? messages : QStringList();
}
