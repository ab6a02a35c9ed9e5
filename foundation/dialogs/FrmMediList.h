#pragma once
#include "foundation/dialogs/pickdialog.h"
#include "foundation/search/itemsearch.h"

class CodeCombo;
class QCheckBox;
class QLineEdit;

// Finds an item of the fee and drug master by code, claim code, name or class.
class FrmMediList : public PickDialog
{
    Q_OBJECT
public:
    // What the user typed where the code goes: "?asp" looks for ASP at once.
    explicit FrmMediList(QWidget *parent = nullptr, const QString &typed = "?");
    const ItemSearch::Item &picked() const { return found_[pickedRow()]; }

private:
    void search() override;
    void takeOptions();
    void done(int result) override;
    void setVisible(bool visible) override;

    const ItemSearch items_;
    QList<ItemSearch::Item> found_;
    QLineEdit *code_, *claimCode_, *name_;
    CodeCombo *itemClass_, *priceType_;
    QCheckBox *korean_, *combined_, *own_;
};
