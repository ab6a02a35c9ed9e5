#pragma once
#include "look/pane.h"

class PictureBox;

// The photo of the patient on screen. It is read only while the pane is in view.
class frmChtPadientPic : public Pane
{
    Q_OBJECT
public:
    frmChtPadientPic();

    void setPatient(const QString &chtNo); // empty: nobody
    void PadientPicture_Search();

protected:
    void showEvent(QShowEvent *) override { PadientPicture_Search(); }

private:
    QString chtNo_;
    PictureBox *photo_;
};
