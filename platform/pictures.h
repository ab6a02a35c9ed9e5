#pragma once
#include <QImage>
#include <QStringList>

// A picture of a folder, named without its extension: the first of the extensions under which one loads. A
// null image when none does.
QImage loadPicture(const QString &folder, const QString &name,
                   const QStringList &extensions = {"jpg", "gif", "psd", "bmp"});
