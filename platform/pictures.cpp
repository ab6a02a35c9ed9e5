#include "platform/pictures.h"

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
