#pragma once
#include "look/dialog.h"
#include "platform/printing/sheetprint.h"

class Form;
class MaskField;
class QComboBox;
class QRadioButton;

// Margins and orientation of a print, and the zoom of its preview. Changes the print when the user says OK.
class pagesetup : public Dialog
{
    Q_OBJECT
public:
    pagesetup(SheetPrint &print, int zoom, QWidget *parent);
    int zoom() const; // of previewZooms

private:
    void take();

    SheetPrint &print_;
    Form *form_;
    MaskField *left_, *right_, *top_, *bottom_;
    QRadioButton *landscape_;
    QComboBox *zoom_;
};
