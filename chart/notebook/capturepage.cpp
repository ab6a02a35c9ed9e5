#include "chart/notebook/capturepage.h"

#include "capture/station/cameraview.h"
#include "capture/store.h"
#include "look/fields.h"
#include "platform/clock.h"
#include "visit/panes/visitonscreen.h"

#include <QBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTimer>

CapturePage::CapturePage(VisitOnScreen &screen)
    : screen_(screen), live_(new CameraView), grabbed_(new PictureBox), title_(new QLineEdit),
      grab_(new QPushButton("켑쳐 (Space)")), save_(new QPushButton("저장 (Enter)"))
{
    auto *pictures = new QHBoxLayout;
    pictures->addWidget(live_, 1);
    pictures->addWidget(grabbed_, 1);
    auto *line = new QHBoxLayout;
    line->addWidget(grab_);
    line->addSpacing(8);
    line->addWidget(new QLabel("제목"));
    line->addWidget(title_, 1);
    line->addWidget(save_);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(6, 6, 6, 6);
    layout->setSpacing(4);
    layout->addLayout(pictures, 1);
    layout->addLayout(line);
    setFocusProxy(grab_);
    limitBytes(title_, Class_Capture().Rec_Category.width());

    connect(grab_, &QPushButton::clicked, this, &CapturePage::take);
    connect(live_, &PictureBox::doubleClicked, this, &CapturePage::take);
    connect(save_, &QPushButton::clicked, this, &CapturePage::save);
    connect(title_, &QLineEdit::returnPressed, this, &CapturePage::save);
    connect(&screen, &VisitOnScreen::opened, this, [this] { clear({}); }); // it is not the next patient's
    connect(&screen, &VisitOnScreen::unsavedWanted, this, [this](QStringList &what) {
        if (!grabbed_->picture().isNull()) what += "영상";
    });
    clear({});
}

void CapturePage::showEvent(QShowEvent *)
{
    QTimer::singleShot(0, this, [this] {
        if (isVisible() && std::exchange(startsByItself_, false)) startsByItself_ = live_->start();
    });
}

void CapturePage::hideEvent(QHideEvent *) { live_->stop(); }

void CapturePage::clear(const QString &note)
{
    grabbed_->setPicture({});
    grabbed_->setEmptyText(!note.isEmpty()          ? note
                           : screen_.visit.isOpen() ? "켑쳐한 그림이 없습니다."
                                                    : "열린 챠트가 없습니다.");
    title_->clear();
    save_->setEnabled(false);
}

void CapturePage::take()
{
    if (!screen_.visit.isOpen() || !live_->start()) return;
    startsByItself_ = true;
    const QImage frame = live_->grabFrame();
    if (frame.isNull()) return;
    grabbed_->setPicture(frame);
    save_->setEnabled(true);
    title_->setFocus();
}

void CapturePage::save()
{
    if (grabbed_->picture().isNull()) return;
    finishSyllable();
    const Visit &visit = screen_.visit;
    if (!SaveCapture({visit.chtNo(), visit.patient.Rec_Name, Clock::today()}, {{grabbed_->picture()}},
                     title_->text().trimmed()))
        return;
    grab_->setFocus();
    clear("저장하였습니다.");
    emit saved();
}
