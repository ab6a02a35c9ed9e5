#include "claims/files/claimfolder.h"

#include "platform/linefile.h"
#include "platform/paths.h"
#include "platform/sharedfiles.h"

#include <QDir>

Failure wrongFolder(Setting setting, const QString &reason)
{
    return Failure(QString("설정 %1에 경로를 확인하세요\n%2").arg(int(setting)).arg(reason));
}

QStringList claimFilesIn(const QString &folder, const QString &pattern)
{
    if (folder.trimmed().isEmpty()) return {};
    return QDir(freshLook(folder).filePath()).entryList({pattern}, QDir::Files);
}

QByteArray readClaimFile(const QString &path)
{
    QFile file(Paths::real(path));
    const QByteArray content = file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    if (content.isEmpty() || file.error())
        throw Failure(QString("'%1' 파일을 읽지 못하였습니다.").arg(file.fileName()));
    return content;
}

void writeClaimFile(const QString &folder, const QString &name, const QByteArray &content)
{
    const QString path = Paths::real(folder + '/' + name);
    if (!replaceFile(path, content)) throw Failure(QString("'%1' 파일을 만들지 못하였습니다.").arg(path));
}

void removeClaimFiles(const QString &folder, const QString &pattern, const QStringList &kept)
{
    for (const QString &name : claimFilesIn(folder, pattern))
        if (const QString path = Paths::real(folder + '/' + name);
            !kept.contains(name, Qt::CaseInsensitive) && !QFile::remove(path))
            throw Failure(QString("'%1' 파일을 지우지 못하였습니다.").arg(path));
}
