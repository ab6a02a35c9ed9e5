#pragma once
#include "foundation/selection.h"
#include "look/dialog.h"
#include "payment/listing.h"

class QTabWidget;
class ReceiptPanel;
class RefundPanel;
class StatusPanel;

// The payment window of reception and chart: takings, refunds and receipts. It begins with the patient
// on the form, when there is one.
class frmSuNapSearch : public Dialog
{
    Q_OBJECT
public:
    enum Panel { Status, Refunds, Receipts };

    // After its password, where the clinic has one. Answers the row that the user picked from the list. The
    // function stores the patient on the form, before a refund.
    static std::optional<PaymentRow> open(QWidget *parent, const Selection &patient, Panel first,
                                          const std::function<bool()> &keepPatient);

    explicit frmSuNapSearch(const Selection &patient, QWidget *parent = nullptr);
    void start(Panel first);

private:
    void turnTo(Panel panel);
    void enter(Panel panel);
    void buildReceipts(bool isAskedFor);
    void leave();
    void keyPressEvent(QKeyEvent *key) override;
    bool eventFilter(QObject *title, QEvent *event) override;

    QTabWidget *panels_;
    StatusPanel *status_;
    RefundPanel *refunds_;
    ReceiptPanel *receipts_;
    Panel shown_ = Status;
    std::optional<PaymentRow> picked_;
};
