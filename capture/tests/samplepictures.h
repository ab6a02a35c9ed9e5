#pragma once
#include "capture/store.h"

inline QImage plain(Qt::GlobalColor colour)
{
    QImage image(64, 48, QImage::Format_RGB32);
    image.fill(colour);
    return image;
}

// Whether it is of this one colour, as far as JPEG keeps one.
inline bool isPlain(const QImage &image, const QColor &colour)
{
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            if (const QColor pixel = image.pixelColor(x, y); qAbs(pixel.red() - colour.red()) +
                                                                 qAbs(pixel.green() - colour.green()) +
                                                                 qAbs(pixel.blue() - colour.blue()) >
                                                             12)
                return false;
    return !image.isNull();
}

// Of the pictures and links, a line for each row.
inline QStringList captured(const QString &columns = "Key")
{
    QStringList lines;
    const Database captures(Class_Capture().DbPath);
    for (Rows row = captures.rows("select " + columns + " from {capture} where tn1 in (0, 9) order by Key");
         row.next();) {
        QStringList cells;
        for (int n = 0; n < row.columns(); ++n) cells += row.text(n).trimmed();
        lines += cells.join('|');
    }
    return lines;
}
