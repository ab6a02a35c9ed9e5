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
    explicit frmPersonJoHap(QWidget *parent);

    void fill(const InsuranceSlots &history);
    void toggle(const QPoint &corner); // shows it there, inside the main window, or hides it

signals:
    void removed(int slot); // the form forgets it, and the next save stores that

protected:
    void keyPressEvent(QKeyEvent *key) override;

private:
    void showMenu(int row, const QPoint &at);

    Sheet sheet_;
    SheetView *view_;
};
