#include "platform/pictures.h"

#include "platform/paths.h"

QImage loadPicture(const QString &folder, const QString &name, const QStringList &extensions)
{
    for (const QString &extension : extensions) {
        const QImage picture(Paths::real(QString("%1/%2.%3").arg(folder, name, extension)));
        if (!picture.isNull()) return picture;
    }
    return {};
}
