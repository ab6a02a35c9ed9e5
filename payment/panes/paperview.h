#pragma once
#include "look/sheetview.h"
#include "payment/receipts/paperform.h"
#include "payment/receipts/receipt.h"

// A form on screen, to be corrected by hand. Letters in an amount are refused.
class PaperView : public SheetView
{
    Q_OBJECT
public:
    // The function describes the form anew whenever it is to be shown.
    explicit PaperView(std::function<PaperForm()> describe, QWidget *parent = nullptr);

    void showAnew(); // from its top, after what it shows was replaced
    QSize sizeHint() const override;

signals:
    void changed(int row, int column); // by the user; totals that are renewed now are shown

private:
    void take(int row, int column);

    const std::function<PaperForm()> describe_;
    Sheet cells_;
};

// A receipt whose totals follow what is typed. Enter in an item's label keeps it for later receipts.
class ReceiptView : public PaperView
{
    Q_OBJECT
public:
    explicit ReceiptView(Receipt &receipt, QWidget *parent = nullptr);
};
