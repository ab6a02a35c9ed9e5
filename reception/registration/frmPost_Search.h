#pragma once
#include "look/dialog.h"
#include "platform/sheet.h"
#include "reception/registration/postcodes.h"

class DashedField;
class Form;
class QLineEdit;
class SheetView;

// Finds an address by own code, postcode or words, and keeps the table of both kinds of codes.
class frmPost_Search : public Dialog
{
    Q_OBJECT
public:
    explicit frmPost_Search(const QString &words, QWidget *parent = nullptr); // searched at once, if any

    QString picked() const { return picked_; } // own code or postcode

private:
    void search(Postcodes::By by, const QString &text);
    void pick(int row);
    void edit(int row);
    void showCode(const QString &code);
    Postcodes::Address typed() const;
    bool takePostcode();
    void save();
    void clear();
    void remove();

    Sheet sheet_;
    SheetView *found_;
    Form *entry_;
    DashedField *postcode_;
    QLineEdit *ownCode_, *line1_, *line2_;
    QString picked_;
};
