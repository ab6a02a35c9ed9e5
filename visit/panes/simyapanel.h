#pragma once
#include "look/dialog.h"

class MaskField;
class QCheckBox;
class QLabel;
class Visit;

// Makes a visit one at night or on a holiday, or takes that away.
class SimYaPanel : public Dialog
{
    Q_OBJECT
public:
    SimYaPanel(Visit &visit, QWidget *parent);

private:
    void preview();
    void apply();

    Visit &visit_;
    QLabel *text_;
    MaskField *time_;
    QCheckBox *holiday_, *night_;
};
