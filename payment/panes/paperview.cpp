#include "payment/panes/paperview.h"

#include "look/fields.h"
#include "payment/receipts/receiptform.h"
#include "platform/prompts.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QScrollBar>

PaperView::PaperView(std::function<PaperForm()> describe, QWidget *parent)
    : SheetView(nullptr, parent), describe_(std::move(describe))
{
    setSheet(&cells_);
    setTitles(false);
    setFramed(true);
    setSelectionMode(NoSelection);
    connect(&cells_, &Sheet::edited, this, &PaperView::take);
    showAnew();
}

void PaperView::showAnew()
{
    const PaperForm form = describe_();
    form.layOut(cells_);
    for (int row = 1; row <= cells_.rows(); ++row) setRowHidden(row - 1, form.isBlank(row));
    scrollToTop();
}

QSize PaperView::sizeHint() const
{
    return {horizontalHeader()->length() + verticalScrollBar()->sizeHint().width() + 2 * frameWidth(),
            SheetView::sizeHint().height()};
}

void PaperView::take(int row, int column)
{
    const QString before = describe_().textAt(row, column);
    const bool isTaken = describe_().enter(row, column, cells_.text(row, column));
    if (describe_().textAt(row, column) != before) emit changed(row, column);
    describe_().write(cells_);
    if (isTaken) return;
    tell(noAmount, {}, Sign::Warning);
    refuse();
}

ReceiptView::ReceiptView(Receipt &receipt, QWidget *parent)
    : PaperView([&receipt] { return receiptForm(receipt); }, parent)
{
    connect(this, &PaperView::changed, this, [this, &receipt](int row, int column) {
        if (sheet()->kind(row, column) == Sheet::Amount) receipt.sumUp();
    });
    connect(this, &SheetView::keyPressed, this, [this, &receipt](int row, int column, QKeyEvent *key) {
        if (!isEnter(key) || column != receiptLabelColumn || row < ReceiptRow::First ||
            row > ReceiptRow::Last)
            return;
        finishEditing();
        receipt.keepLabel(row);
    });
}
