#include "capture/station/frmPadientPic.h"

#include "capture/station/chartnopad.h"
#include "capture/station/sidewindow.h"
#include "look/picturebox.h"

#include <QPushButton>

frmPadientPic::frmPadientPic(const PictureOwner &owner, const QImage &photo, QWidget *parent)
    : Dialog("환자사진 만들기", parent)
{
    auto *pad = new ChartNoPad;
    pad->setPatient(owner.chtNo, owner.name);
    auto *preview = new PictureBox;
    preview->setPicture(photo);
    auto *columns = new QHBoxLayout;
    columns->addLayout(titled("환자 사진 샘플", preview), 1);
    columns->addWidget(pad);
    body()->addLayout(columns);
    QPushButton *save = addMain("확 인", [this, pad, photo] {
        if (pad->chtNo().isEmpty()) return reject();
        if (savePatientPhoto(pad->chtNo(), photo)) accept();
    });
    addWayOut("취  소");
    connect(pad, &ChartNoPad::entered, save, [save] { save->setFocus(); });
    pad->setFocus();
    resize(700, 380);
}
