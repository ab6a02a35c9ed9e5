#include "platform/linefile.h"

#include "platform/bytetext.h"
#include "platform/paths.h"
#include "platform/sharedfiles.h"

#include <QDir>
#include <QFileInfo>
#include <QSaveFile>

static QString fileOf(const QString &name)
{
    const bool hasFolder = name.contains('/') || name.contains('\\');
    return hasFolder ? freshLook(name).filePath() : Paths::inProgram("ini/" + name);
}

QList<QByteArray> rawLines(const QString &path)
{
    QFile file(path);
    if (!file.open(QFile::ReadOnly)) return {};
    QList<QByteArray> lines = file.readAll().split('\n');
    for (QByteArray &line : lines)
        if (line.endsWith('\r')) line.chop(1);
    if (lines.last().isEmpty()) lines.removeLast();
    return lines;
}

QStringList readLines(const QString &name, const QStringList &defaults)
{
    QStringList lines;
    for (const QByteArray &line : rawLines(fileOf(name))) lines += fromKorean(line);
    return lines + defaults.mid(lines.size());
}

bool writeLines(const QString &name, const QStringList &lines)
{
    QByteArray content;
    for (const QString &line : lines) content += toKorean(line) + "\r\n";
    return replaceFile(fileOf(name), content);
}

bool replaceFile(const QString &path, const QByteArray &content)
{
    QDir().mkpath(QFileInfo(path).path());
    QSaveFile file(path);
    return file.open(QFile::WriteOnly) && file.write(content) == content.size() && file.commit();
}
