#pragma once
#include <QWidget>

class frmChtSlip;

// A keypad for pen and mouse. It types into the slip's current cell and stays above the chart without taking
// the keys from it. Dialogs come above it: it can't be put aside while one is open.
class frmCalcPan : public QWidget
{
    Q_OBJECT
public:
    explicit frmCalcPan(frmChtSlip &slip);

protected:
    void showEvent(QShowEvent *event) override;

private:
    void press(const QString &key);
    void type(const QString &text);
    void removeLast();
    void enter();
    void step(int rows, int columns);
    void showMenu();

    frmChtSlip &slip_;
};
