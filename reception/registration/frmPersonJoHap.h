#pragma once
#include "foundation/records/insurance.h"
#include "platform/sheet.h"

#include <QWidget>

class SheetView;

// The last five entitlements of the patient on the form. It floats above the main window without taking the
// keys; Esc hides it.
class frmPersonJoHap : public QWidget
{
    Q_OBJECT
public:
    frmPersonJoHap(InsuranceSlots &history, QWidget *parent); // what is removed goes with the next save

    void fill();
    void toggle(const QPoint &corner); // shows it there, inside the main window, or hides it
    bool dismiss();                    // false when it wasn't shown

protected:
    void keyPressEvent(QKeyEvent *key) override;

private:
    void showMenu(int row, const QPoint &at);

    Sheet sheet_;
    SheetView *view_;
    InsuranceSlots &history_;
};
