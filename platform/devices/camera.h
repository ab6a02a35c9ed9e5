#pragma once
#include <QImage>
#include <QObject>
#include <memory>

// Live video: the computer's video inputs, or a folder of pictures where workstation.ini names one. A driver
// is a video input by its place, from 0.
class Camera : public QObject
{
    Q_OBJECT
public:
    static std::unique_ptr<Camera> ofWorkstation();

    virtual int drivers() const = 0;
    virtual bool start(int driver) = 0;
    virtual void stop() = 0;

    virtual QImage frame() const = 0; // the latest; null until the first has come
    // The same to keep. Grabs in quick succession wait for the video to go on, so that each has its own
    // frame.
    virtual QImage grab() = 0;

signals:
    void frameChanged();
    void lost(); // unplugged, or taken by another program
};
