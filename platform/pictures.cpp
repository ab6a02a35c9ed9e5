#include "platform/pictures.h"

#include "platform/sharedfiles.h"

#include <QFile>
#include <QImageReader>

QImage readPicture(const QString &path)
{
    QFile file(path);
    if (path.isEmpty() || !file.open(QFile::ReadOnly)) return {};
    QImageReader reader(&file);
    reader.setDecideFormatFromContent(true);
    reader.setAutoTransform(true); // a camera that was held upright says so in the file
    return reader.read();
}

QImage loadPicture(const QString &folder, const QString &name, const QStringList &extensions)
{
    for (const QString &extension : extensions) {
        const QImage picture(freshLook(QString("%1/%2.%3").arg(folder, name, extension)).filePath());
        if (!picture.isNull()) return picture;
    }
    return {};
}
