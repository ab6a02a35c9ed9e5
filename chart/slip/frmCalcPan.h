#pragma once
#include <QWidget>

class frmChtSlip;

// A keypad for pen and mouse. It types into the slip's current cell and stays above the windows without
// taking the keys from them.
class frmCalcPan : public QWidget
{
    Q_OBJECT
public:
    explicit frmCalcPan(frmChtSlip &slip);

private:
    void press(const QString &key);
    void type(const QString &text);
    void removeLast();
    void enter();
    void move(int rows, int columns);
    void showMenu();

    frmChtSlip &slip_;
};
