#include "platform/program.h"

#include "platform/paths.h"

#include <QFileInfo>
#include <QProcess>

bool startProgram(const QString &file, const QStringList &arguments)
{
    QString name = file;
    if (name.endsWith(".exe", Qt::CaseInsensitive)) name.chop(4);
    for (const QString &path : {Paths::real(name + ".exe"), Paths::real(name)})
        if (const QFileInfo program(path); program.isFile())
            return QProcess::startDetached(path, arguments, program.path());
    return false;
}
