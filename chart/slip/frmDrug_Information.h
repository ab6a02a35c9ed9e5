#pragma once
#include "look/dialog.h"

// Looks drugs up, in the fee and drug master and in the reference of marketed drugs. It only reads. Enter
// searches by the field in which it is pressed.
class frmDrug_Information : public Dialog
{
    Q_OBJECT
public:
    explicit frmDrug_Information(QWidget *parent = nullptr);
};
