#pragma once
#include <QDir>
#include <QTest>
#include <QWidget>

// Leaves a picture of the window in build/pictures, to be looked at.
inline void savePicture(QWidget &window, const QString &name)
{
    const QString folder = qEnvironmentVariable("CLINIC_PICTURES", "build/pictures");
    QDir().mkpath(folder);
    QVERIFY(window.grab().save(folder + '/' + name + ".png"));
}
