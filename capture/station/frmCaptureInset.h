#pragma once
#include "capture/capturelist.h"
#include "capture/captureslots.h"
#include "look/dialog.h"

class CodeCombo;
class DateField;
class Form;
class QComboBox;
class QLabel;
class QLineEdit;

// Saves the station's pictures for one patient and day, whose the station then is. He is typed, searched, or
// picked from the day's list.
class frmCaptureInset : public Dialog
{
    Q_OBJECT
public:
    frmCaptureInset(CaptureSlots &station, QWidget *parent);

private:
    void makeFields();
    void makeList();
    void DegiListSearch();
    void takePatient(const QString &chtNo, const QString &name);
    void save();

    CaptureSlots &station_;
    CaptureList list_;
    Form *form_;
    QLineEdit *chtNo_, *name_;
    DateField *day_;
    QComboBox *large_;
    CodeCombo *department_, *room_, *state_;
    QLabel *count_;
};
