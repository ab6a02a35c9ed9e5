#pragma once
#include <QImage>
#include <QStringList>

// The picture in a real file, known by its content and not by its name. A null image when it holds none.
QImage readPicture(const QString &path);

// A picture of a folder, named without its extension: the first of the extensions under which one loads. A
// null image when none does.
QImage loadPicture(const QString &folder, const QString &name,
                   const QStringList &extensions = {"jpg", "gif", "psd", "bmp"});
