#include "platform/paths.h"

#include <QDir>
#include <QDirIterator>
#include <QFileInfo>
#include <algorithm>

static QString drivesFolder;
static QString ownFolder;

void Paths::setDrives(const QString &folder) { drivesFolder = folder; }
QString Paths::drives() { return drivesFolder; }

void Paths::setProgramFolder(const QString &folder) { ownFolder = folder; }
QString Paths::programFolder() { return ownFolder.isEmpty() ? QDir::currentPath() : ownFolder; }

QString Paths::inProgram(const QString &name) { return real(programFolder() + '/' + name); }

// The entry of the folder that differs from the name only in its letters' case.
static QString existing(const QString &folder, const QString &name)
{
    if (name.toLower() == name.toUpper())
        return name; // no letters: a folder of years of pictures isn't listed
    QStringList alike;
    for (QDirIterator entries(folder, QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
         entries.hasNext();)
        if (entries.next(); entries.fileName().compare(name, Qt::CaseInsensitive) == 0)
            alike += entries.fileName();
    return alike.isEmpty() ? name : *std::min_element(alike.begin(), alike.end());
}

QString Paths::real(const QString &name)
{
    QString path = name.trimmed();
    path.replace('\\', '/');
    const bool drive = path.size() > 1 && path[1] == ':';
    if (drive && !drivesFolder.isEmpty()) path = drivesFolder + '/' + path[0].toLower() + '/' + path.mid(2);
    path = QDir::cleanPath(path);
    if (path.isEmpty() || QFileInfo::exists(path)) return path;

    const QStringList parts = path.split('/');
    QString found = parts.first();
    for (qsizetype i = 1; i < parts.size(); ++i) {
        const QString folder = found.isEmpty() ? "/" : found;
        const QString next = found + "/" + parts[i];
        found = QFileInfo::exists(next) ? next : found + '/' + existing(folder, parts[i]);
    }
    return found;
}

QString Paths::database(const QString &name)
{
    const QString path = name.trimmed();
    if (path.isEmpty()) return path;
    const qsizetype folder = qMax(path.lastIndexOf('/'), path.lastIndexOf('\\'));
    return real(path.indexOf('.', folder + 1) < 0 ? path + ".mdb" : path);
}
