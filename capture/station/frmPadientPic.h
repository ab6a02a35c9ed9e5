#pragma once
#include "capture/store.h"
#include "look/dialog.h"

// Makes a picture the photo of a patient. Accepted when it is stored.
class frmPadientPic : public Dialog
{
    Q_OBJECT
public:
    frmPadientPic(const PictureOwner &owner, const QImage &photo, QWidget *parent);
};
