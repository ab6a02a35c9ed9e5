#pragma once
#include "look/dialog.h"

class Form;
class QLabel;
class QLineEdit;
class VisitOnScreen;
struct Routine;

// Keeps the visit on screen as a routine, or removes one. It stays open beside the slip.
class frmRtInfor : public Dialog
{
    Q_OBJECT
public:
    static frmRtInfor *openOver(QWidget *window, VisitOnScreen &screen); // a window has one

signals:
    void changed(); // a routine was stored or deleted

private:
    frmRtInfor(QWidget *window, VisitOnScreen &screen);
    QString key() const;
    Routine stored() const; // without a key when there is none. Throws DbError.
    void lookUp();
    void save();
    void remove();

    VisitOnScreen &screen_;
    Form *form_;
    QLineEdit *code_, *name_, *group_;
    QLabel *done_;
};
