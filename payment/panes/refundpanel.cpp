#include "payment/panes/refundpanel.h"

#include "foundation/records/unpaid.h"
#include "foundation/telling.h"
#include "foundation/texts.h"
#include "look/fields.h"
#include "look/form.h"
#include "payment/panes/panelparts.h"
#include "payment/receipts/paperform.h"
#include "platform/clock.h"
#include "platform/database.h"
#include "platform/prompts.h"
#include "platform/sametext.h"

#include <algorithm>

static QLabel *amountLabel(const char *name)
{
    auto *label = new QLabel;
    label->setObjectName(name);
    label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    label->setIndent(8);
    label->setMinimumHeight(24);
    return label;
}

static QLineEdit *amountField(const char *name)
{
    auto *field = whole(latin(new QLineEdit));
    field->setObjectName(name);
    field->setAlignment(Qt::AlignRight);
    return field;
}

// The Enter that ends an amount doesn't store it yet.
static std::function<bool()> leadsTo(QPushButton *button)
{
    return [button] {
        button->setFocus();
        return false;
    };
}

static QLayout *block(const QString &title, Form *form, const QList<QWidget *> &buttons)
{
    form->setFixedWidth(320);
    auto *layout = new QVBoxLayout;
    layout->addWidget(panelTitle(title));
    layout->addWidget(form);
    layout->addLayout(sideBySide(QList<QWidget *>{nullptr} + buttons));
    return layout;
}

RefundPanel::RefundPanel(const Selection &patient)
    : patient_(patient), view_(new SheetView(&ledger_.sheet)), whose_(new QLabel)
{
    view_->setFramed(true);
    view_->setEmptyText("수납현황에서 챠트번호를 입력하세요.");
    setFocusProxy(view_);
    auto *layout = panelLayout(this);
    layout->addLayout(sideBySide({panelTitle("개인장부"), whose_, nullptr}));
    layout->addWidget(view_, 1);
    auto *below = new QHBoxLayout;
    below->addLayout(makeRefund());
    below->addSpacing(48);
    below->addLayout(makeDebts());
    below->addStretch(1);
    layout->addLayout(below);

    connect(&ledger_.sheet, &Sheet::edited, this, [this] { showRefund({}); }); // other marks, another refund
    connect(view_, &SheetView::keyPressed, this, [this](int row, int, QKeyEvent *key) {
        if ((key->text() != "1" && key->text() != "0") || !ledger_.sheet.isEditable(row, Ledger::Marked))
            return;
        ledger_.sheet.setChecked(row, Ledger::Marked, key->text() == "1");
        showRefund({});
        key->accept();
    });
}

QLayout *RefundPanel::makeRefund()
{
    refundForm_ = new Form;
    refundForm_->add("수  납  한   금액 :", paid_ = amountLabel("paid"));
    refundForm_->add("실 본인 부담 금액 :", owed_ = amountLabel("owed"));
    refundForm_->add("환불 해야 할 금액 :", amount_ = amountField("refund"));
    QPushButton *save = panelButton(
        "환 불 저 장", [this] { post(); }, "main");
    QPushButton *calculation = panelButton("환불 계산하기", [this] { calculate(); });
    view_->walk = [calculation](int, int, bool) { calculation->setFocus(); };
    refundForm_->onEnter(amount_, leadsTo(save));
    return block("환불 계산", refundForm_, {calculation, save});
}

QLayout *RefundPanel::makeDebts()
{
    debtForm_ = new Form;
    debtForm_->add("현미수금 :", debt_ = amountLabel("debt"));
    debtForm_->add("미 수 금 :", unpaid_ = amountField("unpaid"));
    debtForm_->add("미수입금 :", paidIn_ = amountField("paidIn"));
    QPushButton *save = panelButton("미수금 저장", [this] { saveDebts(); });
    debtForm_->onEnter(paidIn_, leadsTo(save));
    return block("미수금 관리", debtForm_, {save});
}

void RefundPanel::showListing(const Listing &listing)
{
    ledger_.show(listing);
    const QList<PaymentRow> &visits = ledger_.listing().rows;
    whose_->setText(listing.filter.chtNo + "  " + visits.value(0).name);
    view_->goTo(ledger_.refundRow(), Ledger::Marked);
    showRefund({});
    showDebts();
}

// ---- the refund

void RefundPanel::showRefund(std::optional<Refund> refund)
{
    refund_ = std::move(refund);
    ledger_.showShares(refund_ ? &*refund_ : nullptr);
    paid_->setText(refund_ ? amountText(refund_->paid()) : QString());
    owed_->setText(refund_ ? amountText(refund_->owed()) : QString());
    amount_->setText(refund_ ? amountText(refund_->due()) : QString());
    amount_->setEnabled(refund_.has_value());
    refundForm_->setWrong(amount_, {});
}

static QString daysText(QStringList ymds)
{
    for (QString &ymd : ymds) ymd = dashedYmd(ymd);
    return ymds.isEmpty() ? QString("없음") : ymds.join(", ");
}

void RefundPanel::calculate()
{
    const QString listed = ledger_.listing().filter.chtNo;
    if (listed.isEmpty()) return;
    if (!sameText(listed, patient_.ChtNo))
        return tell("환불은 신상 화면에 있는 환자만 할 수 있습니다. 그 환자를 불러온 후 다시 시도하세요.", {},
                    Sign::Warning);
    if (!isRefundClass(patient_.Insurance)) return tell("보험구분을 확인 하세요.");
    Refund refund;
    if (!telling([&] { refund = RefundCalc(ledger_.listing(), ledger_.marked(), patient_); }) ||
        refund.visits.isEmpty())
        return showRefund({});
    showRefund(refund);
    amount_->setFocus();
    amount_->selectAll();
    QStringList unticked;
    for (const Refund::Visit &visit : std::as_const(refund.visits))
        if (visit.lacksTick) unticked += visit.row.ymd;
    if (!unticked.isEmpty())
        tell("수납확인이 되지 않은 진료 : " + daysText(unticked) +
                 "\n\n이미 받은 돈이면 먼저 수납확인을 하고 다시 계산하세요."
                 " 받지 않은 돈은 환불하지 않고 수납금액만 줄어듭니다.",
             {}, Sign::Warning);
}

static QString reportOf(const RefundPosting &posting)
{
    QStringList lines;
    if (!posting.trouble.isEmpty()) lines += "환불을 끝내지 못하였습니다. " + posting.trouble;
    if (!posting.skipped.isEmpty())
        lines += "그 사이에 바뀌어 환불하지 않은 진료 : " + daysText(posting.skipped);
    if (lines.isEmpty())
        lines += "환불 완료";
    else
        lines << "환불한 진료 : " + daysText(posting.posted) << "환불한 금액 : " + amountText(posting.amount);
    // What was uninsured is covered now, and belongs into its month's claims.
    const auto isOfThisMonth = [](const QString &ymd) { return ymd.startsWith(Clock::ymd().left(6)); };
    if (!std::ranges::all_of(posting.posted, isOfThisMonth))
        lines += "그 달을 이미 청구했으면 다시 계산하여 누락청구하세요.";
    return lines.join('\n');
}

void RefundPanel::post()
{
    if (!refund_) return;
    const std::optional<qint64> amount = typedAmount(amount_->text());
    if (!refundForm_->check({{amount_, amount && !amount_->text().trimmed().isEmpty(), noAmount}}) ||
        !refundForm_->check({{amount_, *amount <= refund_->paid(), "수납한 금액보다 많습니다."}}))
        return;
    if (!keepPatient())
        return tell("신상을 저장하지 못하여 환불하지 않았습니다. 신상 화면을 확인하세요.", {}, Sign::Warning);
    const RefundPosting posting = PostRefund(*refund_, *amount);
    showRefund({});
    emit stored();
    const bool isWhole = posting.trouble.isEmpty() && posting.skipped.isEmpty();
    tell(reportOf(posting), {}, isWhole ? Sign::Information : Sign::Warning);
}

// ---- debts

void RefundPanel::showDebts()
{
    const ListingFilter &listed = ledger_.listing().filter;
    debts_ = {};
    owedNow_ = {};
    debt_->setText("0");
    try {
        if (!listed.chtNo.isEmpty()) {
            const Reading reading;
            debts_ = debtsOfToday(listed.chtNo, listed.department);
            owedNow_ = unpaidAmounts({listed.chtNo}).value(listed.chtNo);
            debt_->setText(amountText(std::max<qint64>(0, *owedNow_)));
        }
    } catch (const DbError &error) {
        debt_->setText("?");
        tell(error.text, {}, Sign::Warning);
    }
    unpaid_->setText(amountText(debts_.unpaid));
    paidIn_->setText(amountText(debts_.paidIn));
    for (QLineEdit *field : {unpaid_, paidIn_}) debtForm_->setWrong(field, {});
}

void RefundPanel::saveDebts()
{
    const qint64 unpaid = typedAmount(unpaid_->text()).value_or(-1),
                 paidIn = typedAmount(paidIn_->text()).value_or(-1);
    if (!debtForm_->check({{unpaid_, unpaid >= 0, noAmount}, {paidIn_, paidIn >= 0, noAmount}})) return;
    if (paidIn != debts_.paidIn && owedNow_ && !meansPaidIn(paidIn, *owedNow_ + debts_.paidIn)) {
        paidIn_->setFocus();
        return paidIn_->selectAll(); // else the right amount would join the wrong one
    }
    const ListingFilter &listed = ledger_.listing().filter;
    if (RecordVisitPayment(listed.chtNo, listed.department, debts_, {int(unpaid), int(paidIn)}))
        emit stored();
    else
        showDebts(); // as another desk has them by now
}
