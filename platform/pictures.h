#pragma once
#include <QImage>

// The picture in a real file, known by its content and not by its name. A null image when it holds none.
QImage readPicture(const QString &path);
