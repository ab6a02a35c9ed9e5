#include "platform/program.h"

#include "platform/paths.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QProcess>

static QString findProgram(QString name) // empty when there is none
{
    if (name.endsWith(".exe", Qt::CaseInsensitive)) name.chop(4);
    for (const QString &path : {Paths::real(name + ".exe"), Paths::real(name)})
        if (QFileInfo(path).isFile()) return path;
    return {};
}

bool startProgram(const QString &file, const QStringList &arguments)
{
    const QString path = findProgram(file);
    return !path.isEmpty() && QProcess::startDetached(path, arguments, QFileInfo(path).path());
}

QString notStartedText(const QString &file)
{
    return QString("'%1' 프로그램을 시작할 수 없습니다.").arg(file);
}

bool startSiblingProgram(const QString &name)
{
    const QString path = findProgram(QCoreApplication::applicationDirPath() + '/' + name);
    if (path.isEmpty()) return startProgram(Paths::inProgram(name));
    return QProcess::startDetached(path, {}, QDir::currentPath()); // where workstation.ini is sought
}
