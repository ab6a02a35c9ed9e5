#pragma once
#include "platform/printing/printout.h"

#include <QDir>
#include <QPainter>
#include <QTest>
#include <QWidget>

// Pictures of windows and printed pages in build/pictures, for people to look at.

inline void keepPicture(const QImage &picture, const QString &name)
{
    const QString folder = qEnvironmentVariable("CLINIC_PICTURES", "build/pictures");
    QDir().mkpath(folder);
    QVERIFY(picture.save(folder + '/' + name + ".png"));
}

inline void keepPicture(QWidget *window, const QString &name)
{
    for (int depth = 0; depth < 3; ++depth) // each layout asks the one around it to follow
        QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
    keepPicture(window->grab().toImage(), name);
}

inline void keepPicture(const Printout &printout, const QString &name, int page = 1)
{
    const double dotsPerMm = 4;
    QImage picture((QSizeF(printout.width(), printout.height()) * dotsPerMm).toSize(), QImage::Format_RGB32);
    picture.fill(Qt::white);
    {
        QPainter painter(&picture);
        printout.paint(painter, page, dotsPerMm);
    }
    keepPicture(picture, name);
}
