#include "payment/panes/frmSuNapSearch.h"

#include "foundation/dialogs/frmPassword.h"
#include "foundation/password.h"
#include "foundation/settings.h"
#include "look/fields.h"
#include "payment/panes/panelparts.h"
#include "payment/panes/receiptpanel.h"
#include "payment/panes/refundpanel.h"
#include "payment/panes/statuspanel.h"
#include "platform/prompts.h"

#include <QTabWidget>
#include <QWindow>

static bool mayEnter()
{
    const QString &password = Setup(Setting::LedgerPassword);
    if (password.isEmpty()) return true;
    frmPassword login("수납현황");
    return login.exec() == QDialog::Accepted && isPassword(login.password(), password);
}

std::optional<PaymentRow> frmSuNapSearch::open(QWidget *parent, const Selection &patient, Panel first,
                                               const std::function<bool()> &keepPatient)
{
    if (!mayEnter()) return {};
    frmSuNapSearch window(patient, parent);
    window.refunds_->keepPatient = keepPatient;
    window.winId(); // makes its handle
    connect(
        window.windowHandle(), &QWindow::visibleChanged, &window, [&] { window.start(first); },
        Qt::ConnectionType(Qt::QueuedConnection | Qt::SingleShotConnection)); // its messages stand before it
    window.exec();
    return window.picked_;
}

frmSuNapSearch::frmSuNapSearch(const Selection &patient, QWidget *parent)
    : Dialog("수납현황", parent), panels_(new QTabWidget), status_(new StatusPanel),
      refunds_(new RefundPanel(patient)), receipts_(new ReceiptPanel)
{
    panels_->addTab(status_, "수납현황");
    panels_->addTab(refunds_, "환불미수");
    panels_->addTab(receipts_, "영수증");
    QLabel *title = panelTitle("수납");
    title->setToolTip("두 번 누르면 비급여까지 모든 수납금액을 읽습니다.");
    title->setContentsMargins(0, 0, 12, 0);
    panels_->setCornerWidget(title, Qt::TopLeftCorner);
    body()->addWidget(panels_);
    addWayOut("종료Esc", [this] { leave(); })->setAutoDefault(false);
    for (QLabel *each : findChildren<QLabel *>(panelTitleName)) each->installEventFilter(this);
    resize(1356, 700);

    if (const QString chtNo = patient.ChtNo.trimmed(); !chtNo.isEmpty()) status_->setPatient(chtNo);
    connect(panels_, &QTabWidget::currentChanged, this, [this](int panel) { enter(Panel(panel)); });
    connect(status_, &StatusPanel::listed, this, [this] {
        if (shown_ == Refunds) refunds_->showListing(status_->listing());
    });
    connect(status_, &StatusPanel::picked, this, [this](const PaymentRow &row) {
        picked_ = row;
        leave();
    });
    connect(refunds_, &RefundPanel::stored, this,
            [this] { status_->list(status_->listing().filter.isFull); });
    connect(receipts_, &ReceiptPanel::buildWanted, this, [this] { buildReceipts(true); });
}

void frmSuNapSearch::start(Panel first)
{
    status_->list(first == Receipts);
    status_->setFocus();
    panels_->setCurrentIndex(first);
}

void frmSuNapSearch::turnTo(Panel panel)
{
    const QSignalBlocker quietly(panels_);
    panels_->setCurrentIndex(shown_ = panel);
}

// Refunds and receipts are those of the filters as they stand, also when they were not listed yet.
void frmSuNapSearch::enter(Panel panel)
{
    if (panel == Refunds && status_->needsDepartment()) {
        turnTo(Status);
        status_->focusDepartment();
        return tell("진료과를 수납현황에서 정한신후 다시 시도하세요", "진료과 부재오류", Sign::Warning);
    }
    if (panel != Status && !status_->filter()) return turnTo(Status);
    shown_ = panel;
    if (panel == Refunds) status_->list(status_->listing().filter.isFull);
    if (panel == Receipts) buildReceipts(false);
    panels_->currentWidget()->setFocus();
}

void frmSuNapSearch::buildReceipts(bool isAskedFor)
{
    ListingFilter filter = *status_->filter();
    filter.isFull = true;
    if (!isAskedFor && filter.chtNo.isEmpty()) return receipts_->build({filter});
    const Listing listing = readListing(filter);
    receipts_->build(listing);
    if (!listing.rows.isEmpty() && listing.onlyPatient().isEmpty())
        tell("여러 환자의 영수증은 함께 만들 수 없습니다. 수납현황에서 챠트번호를 입력하세요.", {},
             Sign::Warning);
}

// The close box keeps nothing.
void frmSuNapSearch::leave()
{
    receipts_->keepOptions();
    accept();
}

// No button is the window's own: an Enter too many must not store or print. A digit after a receipt begins
// the next patient's number, whose Enter must not print this one's again.
void frmSuNapSearch::keyPressEvent(QKeyEvent *key)
{
    auto *button = qobject_cast<QPushButton *>(focusWidget());
    if (key->key() == Qt::Key_Escape) {
        leave();
    } else if (shown_ == Receipts && button && key->key() >= Qt::Key_0 && key->key() <= Qt::Key_9) {
        panels_->setCurrentIndex(Status);
        status_->typeNumber(key->text());
    } else if (isEnter(key) && button && !isHeld(key)) {
        button->click();
    }
}

bool frmSuNapSearch::eventFilter(QObject *title, QEvent *event)
{
    if (event->type() == QEvent::MouseButtonDblClick && title->objectName() == panelTitleName)
        status_->list(true);
    return Dialog::eventFilter(title, event);
}
