#pragma once
#include "payment/ledger.h"

#include <QWidget>

class Form;
class QLabel;
class QLineEdit;
class SheetView;

// The listed patient's ledger, his refund, and what he leaves unpaid or pays in today.
class RefundPanel : public QWidget
{
    Q_OBJECT
public:
    explicit RefundPanel(const Selection &patient); // on the patient form: only he can be refunded
    // Stores him as he stands there: the refund is his new insurance's. False when the user has to mend
    // something first.
    std::function<bool()> keepPatient = [] { return true; };

    void showListing(const Listing &listing);

signals:
    void stored(); // the listing is out of date

private:
    QLayout *makeRefund();
    QLayout *makeDebts();
    void showDebts();
    void showRefund(std::optional<Refund> refund);
    void calculate();
    void post();
    void saveDebts();

    const Selection patient_;
    Ledger ledger_;
    std::optional<Refund> refund_;
    DayDebts debts_;                // as they are shown
    std::optional<qint64> owedNow_; // with them; below 0 he paid in too much

    SheetView *view_;
    Form *refundForm_, *debtForm_;
    QLabel *whose_, *paid_, *owed_, *debt_;
    QLineEdit *amount_, *unpaid_, *paidIn_;
};
