#pragma once
#include "chart/close/printplan.h"
#include "look/dialog.h"
#include "platform/sheet.h"

#include <QElapsedTimer>
#include <QSet>

class DateField;
class Form;
class MaskField;
class PrinterPanel;
class QCheckBox;
class QLabel;
class QPlainTextEdit;
class SheetView;
class SpinField;
class frmSumPrice;
struct CollectedVisit;

// The end of a visit: what it costs, what the patient pays, and his prescription. Both buttons finish the
// visit, the close box goes back to the slip. The dialog stores nothing of the visit. A right click
// on the main button prints the receipt sheet alone.
class frmPrice : public Dialog
{
    Q_OBJECT
public:
    frmPrice(const ClosingVisit &visit, const Closing &proposed, QWidget *window);

    // Once it was accepted: what was proposed, with what the user changed.
    Closing closing() const;
    bool prints() const { return prints_; }
    PrintChoices printChoices() const;

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    // The amounts are only to read, but for the one to collect where there are no fields for payments.
    class Amounts : public Sheet
    {
    public:
        using Sheet::Sheet;
        bool canCollect = true;
        Qt::ItemFlags flags(const QModelIndex &index) const override;
    };

    QLayout *amountsSide();
    QLayout *unpaid();
    QLayout *prescriptionSide();
    QWidget *prescriptionHead();
    QLayout *notes();
    QWidget *payments();
    void tabInPayments(int column, QKeyEvent *key);

    void showAmounts(bool all);
    QList<CollectedVisit> earlierVisits() const;
    void showStatement();
    void showItems();
    QList<PrescriptionItem> items() const; // as they are ticked
    Closing typedAmounts() const;
    bool isTypedOn(const QKeyEvent &key);
    void leaveAmounts();
    void printReceipt();
    void finish(bool printing);
    bool hasRightAmounts();
    bool hasRightDebt();
    bool hasRightDate();
    bool hasRightNumber();

    const ClosingVisit &visit_;
    const Closing proposed_;
    int toCollect_;
    bool prints_ = false;

    Amounts amounts_;
    frmSumPrice *statement_ = nullptr;

    Sheet payments_;
    QSet<int> typedPayments_;    // columns
    std::optional<qint64> owed_; // none when an older list can't be read; below 0 he paid in too much

    Sheet items_;
    Form *head_;
    DateField *date_;
    MaskField *number_;
    bool numberTyped_ = false;
    SpinField *validDays_, *copies_;
    QCheckBox *showsDiagnoses_;
    QPlainTextEdit *usageNote_, *pharmacyNote_;

    PrinterPanel *printers_;
    SheetView *amountsView_, *paymentsView_ = nullptr;
    QLabel *wrongAmount_;
    QPushButton *issue_;
    QElapsedTimer typedOn_;
};
