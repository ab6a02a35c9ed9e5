#include "capture/frmChtPadientPic.h"

#include "capture/store.h"
#include "look/picturebox.h"

frmChtPadientPic::frmChtPadientPic() : Pane("환자사진"), photo_(new PictureBox)
{
    photo_->setEmptyText("사진이 없습니다.");
    setContent(photo_);
}

void frmChtPadientPic::setPatient(const QString &chtNo)
{
    chtNo_ = chtNo;
    PadientPicture_Search();
}

void frmChtPadientPic::PadientPicture_Search()
{
    photo_->setPicture(isVisible() ? patientPhoto(chtNo_) : QImage());
}
