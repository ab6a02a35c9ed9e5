#include "platform/devices/workstation.h"

#include "platform/devices/printers.h"
#include "platform/inifile.h"
#include "platform/paths.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>

static QString file;

QString Workstation::value(const QString &section, const QString &key)
{
    return IniFile(file).value(section, key);
}

QString Workstation::path(const QString &section, const QString &key)
{
    const QString name = value(section, key);
    return name.isEmpty() ? name : QDir::cleanPath(QFileInfo(file).dir().absoluteFilePath(name));
}

quint16 Workstation::port(int known) { return quint16(value("Network", "Ports").toInt() + known); }

void Workstation::load()
{
    QDir folder(QDir::currentPath());
    if (!folder.exists("workstation.ini")) folder.setPath(QCoreApplication::applicationDirPath());
    file = folder.filePath("workstation.ini");
    const auto named = [&](const char *section, const char *key, const QString &missing) {
        const QString name = Workstation::path(section, key);
        return name.isEmpty() ? QDir::cleanPath(folder.absoluteFilePath(missing)) : name;
    };
#ifndef Q_OS_WIN
    Paths::setDrives(named("Files", "Drives", "drives"));
#endif
    Paths::setProgramFolder(named("Files", "Program", "."));

    if (value("Printers", "Folder").isEmpty()) return;
    static FilePrinters files(named("Printers", "Folder", "."));
    Printers::set(&files);
}
