#pragma once
#include "look/picturebox.h"
#include "platform/devices/camera.h"

// The live picture of this workstation's camera. Capture.ini says which video input that is; when that one
// doesn't start, the next that does.
class CameraView : public PictureBox
{
    Q_OBJECT
public:
    explicit CameraView(QWidget *parent = nullptr);

    bool start(); // says so when there is no camera at all
    void stop();
    bool isConnected() const { return isConnected_; }
    QImage grabFrame() { return isConnected_ ? camera_->grab() : QImage(); }

signals:
    void lost();

protected:
    void showEvent(QShowEvent *event) override;

private:
    void showFrame();

    std::unique_ptr<Camera> camera_; // made when it is first wanted: looking for cameras takes a while
    bool isConnected_ = false;
};
