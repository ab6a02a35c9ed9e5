#include "platform/devices/camera.h"

#include "platform/devices/workstation.h"
#include "platform/pictures.h"

#include <QCamera>
#include <QDir>
#include <QEventLoop>
#include <QMediaCaptureSession>
#include <QMediaDevices>
#include <QTimer>
#include <QVideoFrame>
#include <QVideoSink>

namespace
{
class VideoInput : public Camera
{
public:
    VideoInput()
    {
        session_.setVideoSink(&sink_);
        connect(&sink_, &QVideoSink::videoFrameChanged, this, [this](const QVideoFrame &frame) {
            frame_ = frame;
            isGrabbed_ = false;
            emit frameChanged();
        });
    }
    ~VideoInput() override { VideoInput::stop(); }

    int drivers() const override { return int(QMediaDevices::videoInputs().size()); }

    bool start(int driver) override
    {
        stop();
        const QCameraDevice device = QMediaDevices::videoInputs().value(driver);
        if (device.isNull()) return false;
        camera_ = std::make_unique<QCamera>(device);
        session_.setCamera(camera_.get());
        camera_->start();
        if (camera_->error() != QCamera::NoError) return stop(), false;
        connect(camera_.get(), &QCamera::errorOccurred, this, &Camera::lost, Qt::QueuedConnection);
        return true;
    }

    void stop() override
    {
        if (camera_) camera_->stop();
        session_.setCamera(nullptr);
        camera_.reset();
        frame_ = {};
    }

    QImage frame() const override { return frame_.isValid() ? frame_.toImage() : QImage(); }

    QImage grab() override
    {
        if (isGrabbed_ || !frame_.isValid()) {
            QEventLoop waiting;
            connect(this, &Camera::frameChanged, &waiting, &QEventLoop::quit);
            QTimer::singleShot(500, &waiting, &QEventLoop::quit);
            waiting.exec(QEventLoop::ExcludeUserInputEvents);
        }
        isGrabbed_ = true;
        return frame().copy(); // the driver's buffer is used again
    }

private:
    QVideoSink sink_;
    QMediaCaptureSession session_;
    std::unique_ptr<QCamera> camera_;
    QVideoFrame frame_;
    bool isGrabbed_ = false;
};

// Shows one picture after the other, for a demonstration or a test.
class FolderCamera : public Camera
{
public:
    explicit FolderCamera(const QString &folder) : files_(QDir(folder).entryInfoList(QDir::Files, QDir::Name))
    {
        timer_.setInterval(2000);
        connect(&timer_, &QTimer::timeout, this, &FolderCamera::goOn);
    }

    int drivers() const override { return files_.isEmpty() ? 0 : 1; }
    bool start(int driver) override { return driver == 0 && drivers() && (goOn(), true); }
    void stop() override { timer_.stop(); }
    QImage frame() const override { return frame_; }

    QImage grab() override
    {
        const QImage shown = frame_;
        goOn();
        return shown;
    }

private:
    void goOn()
    {
        frame_ = readPicture(files_[shown_++ % files_.size()].filePath());
        timer_.start();
        emit frameChanged();
    }

    const QFileInfoList files_;
    qsizetype shown_ = 0;
    QImage frame_;
    QTimer timer_;
};
} // namespace

std::unique_ptr<Camera> Camera::ofWorkstation()
{
    const QString folder = Workstation::path("Camera", "Folder");
    if (folder.isEmpty()) return std::make_unique<VideoInput>();
    return std::make_unique<FolderCamera>(folder);
}
