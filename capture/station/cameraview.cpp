#include "capture/station/cameraview.h"

#include "platform/bytetext.h"
#include "platform/linefile.h"
#include "platform/paths.h"
#include "platform/prompts.h"

CameraView::CameraView(QWidget *parent) : PictureBox(parent) { setEmptyText("영상이 없습니다."); }

bool CameraView::start()
{
    if (isConnected_) return true;
    if (!camera_) {
        camera_ = Camera::ofWorkstation();
        connect(camera_.get(), &Camera::frameChanged, this, &CameraView::showFrame);
        connect(camera_.get(), &Camera::lost, this, [this] {
            stop();
            emit lost();
        });
    }
    const int drivers = camera_->drivers();
    if (drivers == 0) tell("CaptureBoard의 드라이브가 설치가 되지 않았거나 보드가 없습니다.");
    const double first = leadingNumber(readLines(Paths::inProgram("Capture.ini")).value(0));
    for (int driver = 0; driver < drivers && !isConnected_; ++driver)
        isConnected_ = driver >= first && camera_->start(driver);
    showFrame();
    return isConnected_;
}

void CameraView::stop()
{
    if (std::exchange(isConnected_, false)) camera_->stop();
    setPicture({});
}

void CameraView::showEvent(QShowEvent *) { showFrame(); }

void CameraView::showFrame()
{
    if (isConnected_ && isVisible()) setPicture(camera_->frame());
}
