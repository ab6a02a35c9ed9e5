#pragma once
#include "capture/captureslots.h"
#include "look/dialog.h"

class QComboBox;

// The findings and the small category of one slot, with the clinic's stock texts to copy from. Esc leaves the
// slot as it was.
class frmCaptureMemo : public Dialog
{
    Q_OBJECT
public:
    frmCaptureMemo(CaptureSlots &station, int slot, QWidget *parent);

private:
    void refillNames();

    QComboBox *title_, *large_, *small_;
};
