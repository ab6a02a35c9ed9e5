#pragma once
#include "foundation/records/xraymethods.h"
#include "look/dialog.h"
#include "platform/sheet.h"

class QButtonGroup;
class QCheckBox;
class QLineEdit;
class SheetView;

// How an X-ray is taken: method, side, films.
//
//     frmXrayYbSel dialog({.group = "01", .no = "02", .age = 35}, this);
//     if (dialog.exec() == frmXrayYbSel::Accepted) enter(dialog.order().usage());
class frmXrayYbSel : public Dialog
{
    Q_OBJECT
public:
    enum { Deleted = Accepted + 1 }; // what exec() answers when the user doesn't want the X-ray at all

    // A retake is asked for only where there can be one.
    explicit frmXrayYbSel(const XrayOrder &order, QWidget *parent = nullptr, bool asksForRetake = false);
    const XrayOrder &order() const { return order_; }

private:
    void readMethods();
    void showMethodsFilms();
    void showFilms(const XrayMethod::Films &films);
    void apply();

    XrayOrder order_;
    QList<XrayMethod> methods_; // of the item
    Sheet sheet_;
    SheetView *view_;
    QButtonGroup *side_;
    QCheckBox *retake_;
    QLineEdit *exposures_, *film_, *filmName_, *count_;
};
