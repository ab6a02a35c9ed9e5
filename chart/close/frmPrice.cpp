#include "chart/close/frmPrice.h"

#include "chart/close/issue.h"
#include "chart/close/printerpanel.h"
#include "fee/frmSumPrice.h"
#include "foundation/records/unpaid.h"
#include "foundation/settings.h"
#include "foundation/telling.h"
#include "foundation/texts.h"
#include "look/fields.h"
#include "look/form.h"
#include "look/sheetview.h"
#include "platform/prompts.h"
#include "platform/rounding.h"
#include "visit/saving/collect.h"
#include "visit/saving/visitrow.h"

#include <QCheckBox>
#include <QKeyEvent>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QRegularExpression>

static constexpr int ToCollect = 5; // its row; the earlier visits follow
namespace Payment
{
enum Column { ToCollect = 1, LeftUnpaid, PaidIn, Discount, Received };
}
namespace Item
{
enum Column { Name = 1, Dose, Times, Days, Outside, Substitute, Usage };
}

static QLabel *label(const QString &text, const char *role)
{
    auto *label = new QLabel(text);
    label->setProperty("role", role);
    return label;
}

// As a cell shows what was typed: whole won or nothing. Letters must not pass for 0.
static bool isAmount(const QString &text)
{
    static const QRegularExpression won(R"(^\d{0,3}(,\d{3}){0,2}$)");
    return won.match(text).hasMatch();
}

Qt::ItemFlags frmPrice::Amounts::flags(const QModelIndex &index) const
{
    const Qt::ItemFlags flags = Sheet::flags(index);
    return canCollect && index.row() + 1 == ToCollect ? flags : flags & ~Qt::ItemIsEditable;
}

frmPrice::frmPrice(const ClosingVisit &visit, const Closing &proposed, QWidget *window)
    : Dialog("수납", window), visit_(visit), proposed_(proposed), toCollect_(proposed.toCollect),
      amounts_({{"", 118}, {"", 140, Sheet::Amount, true, true}}),
      payments_({{"수납금액", 122, Sheet::Amount, false, true},
                 {"미수금", 122, Sheet::Amount, true},
                 {"미수입금", 122, Sheet::Amount, true},
                 {"DC", 122, Sheet::Amount},
                 {"영수액", 122, Sheet::Amount, true}}),
      items_({{"처방명칭", 200, Sheet::Text, false, true},
              {"투약", 44, Sheet::Number},
              {"횟수", 44, Sheet::Number},
              {"일수", 44, Sheet::Number},
              {"원외", 44, Sheet::Check, true},
              {"대체", 44, Sheet::Check, true},
              {"용법", 156}})
{
    auto *sides = new QHBoxLayout;
    sides->setSpacing(16);
    sides->addLayout(amountsSide());
    sides->addLayout(prescriptionSide(), 1);
    body()->addLayout(sides);

    issue_ = addMain("발행, 출력 (Insert)", [this] { finish(true); });
    issue_->installEventFilter(this);
    addWayOut("출력 않고 마침 (Esc)", [this] { finish(false); });

    showAmounts(false);
    showItems();
    resize(960, 660);
    if (paymentsView_) {
        paymentsView_->goTo(1, Payment::Received);
        paymentsView_->setFocus();
    } else {
        amountsView_->setFocus();
    }
}

// ---- what the visit costs

QLayout *frmPrice::amountsSide()
{
    const Class_Person &patient = visit_.visit.patient;
    auto *side = new QVBoxLayout;
    side->setSpacing(12);
    side->addWidget(
        label(QString("%1  %2(%3)").arg(patient.Rec_Name.text(), patient.Age, patient.Sex), "large"));

    amountsView_ = new SheetView(&amounts_);
    amountsView_->setFramed(true);
    amountsView_->setTitles(false);
    amountsView_->setFixedWidth(280);
    amountsView_->setTabKeyNavigation(false);
    amountsView_->walk = [this](int, int, bool) { leaveAmounts(); };
    connect(amountsView_, &SheetView::keyPressed, this, [this](int, int column, QKeyEvent *key) {
        if (key->key() != Qt::Key_Right || column != 2) return;
        amountsView_->finishEditing();
        leaveAmounts();
        key->accept();
    });
    connect(amountsView_, &SheetView::cellClicked, this, [this](int, int column) {
        if (column == 1) showStatement();
    });
    connect(&amounts_, &Sheet::edited, this, [this](int row, int column) {
        if (amounts_.text(row, column).isEmpty()) amounts_.setNumber(row, column, toCollect_);
        if (isAmount(amounts_.text(row, column))) toCollect_ = int(amounts_.number(row, column));
    });
    side->addWidget(amountsView_, 1);
    if (isOn(Setting::UnpaidAmounts)) side->addLayout(unpaid());
    wrongAmount_ = label({}, "error");
    wrongAmount_->hide();
    side->addWidget(wrongAmount_);
    return side;
}

QLayout *frmPrice::unpaid()
{
    const QString &chtNo = visit_.visit.chtNo();
    telling([&] { owed_ = unpaidAmounts({chtNo}).value(chtNo); });
    auto *line = new QHBoxLayout;
    line->addWidget(label("미 수 합 계", "quiet"), 1);
    line->addWidget(label(owed_ ? amountText(std::max<qint64>(0, *owed_)) : "?", "large"));
    return line;
}

// A clinic may keep amounts from the patient's eyes until they are asked for: all, or with "2" all but what
// he is to pay.
void frmPrice::showAmounts(bool all)
{
    const FeeTotals &totals = visit_.price.Totals;
    const QString secret = all ? QString() : Setup(Setting::HiddenAmounts).left(1);
    const bool hidesAll = secret == "1" || secret == "3", hidesParts = hidesAll || secret == "2";
    const struct {
        const char *name;
        double amount;
        bool hidden;
    } rows[] = {{"총진료비", totals.Tot, hidesParts},
                {"청 구 액", totals.Cho, hidesParts},
                {"본인부담", double(totals.BuWon), hidesParts},
                {"비 급 여", double(totals.GrandTot), hidesParts},
                {"수납금액", double(toCollect_), hidesAll}};
    const QList<CollectedVisit> earlier = hidesAll ? QList<CollectedVisit>() : earlierVisits();
    amounts_.beginFill();
    amounts_.clear();
    amounts_.setRows(int(std::size(rows) + earlier.size()));
    for (int row = 1; row <= ToCollect; ++row) {
        if (rows[row - 1].hidden) continue;
        amounts_.setText(row, 1, rows[row - 1].name);
        amounts_.setNumber(row, 2, roundHalfEven(rows[row - 1].amount));
    }
    amounts_.setLarge(ToCollect, true);
    for (int i = 0; i < earlier.size(); ++i) {
        amounts_.setText(ToCollect + 1 + i, 1, dashedYmd(earlier[i].ymd));
        amounts_.setNumber(ToCollect + 1 + i, 2, earlier[i].amount);
    }
    amounts_.endFill();
    amountsView_->goTo(ToCollect, 2);
}

QList<CollectedVisit> frmPrice::earlierVisits() const
{
    try {
        return collectedVisits(visit_.visit.chtNo(), visit_.visit.ymd);
    } catch (const DbError &error) {
        tell(error.text, {}, Sign::Warning);
        return {};
    }
}

// A click on a name answers how the amount came about.
void frmPrice::showStatement()
{
    showAmounts(true);
    if (!statement_) {
        statement_ = new frmSumPrice(this);
        statement_->setStatement(visit_.price, visit_.visit.insuranceClass);
        statement_->move(amountsView_->mapToGlobal(QPoint(amountsView_->width() + 16, 0))); // beside them
        statement_->resize(statement_->width(), 340); // the buttons stay in view
    }
    statement_->show();
    statement_->activateWindow(); // so that Esc closes it, and doesn't end the visit
}

// ---- the prescription

QLayout *frmPrice::prescriptionSide()
{
    auto *side = new QVBoxLayout;
    side->setSpacing(12);
    side->addWidget(prescriptionHead());

    auto *itemsView = new SheetView(&items_);
    itemsView->setFramed(true);
    itemsView->setTabKeyNavigation(false);
    itemsView->setEmptyText(proposed_.prescription ? "처방전에 쓸 약이 없습니다."
                                                   : "원외처방전을 내지 않는 진료입니다.");
    connect(&items_, &Sheet::edited, this,
            [this] { items_.setTitle(Item::Name, prescriptionTotals(items())); });
    side->addWidget(itemsView, 1);

    side->addLayout(notes());
    printers_ = new PrinterPanel(PrintChoices::ofSettings());
    side->addWidget(printers_);
    if (isOn(Setting::UnpaidAmounts)) side->addWidget(payments());
    return side;
}

QWidget *frmPrice::prescriptionHead()
{
    const Prescription issued = proposed_.prescription.value_or(Prescription());
    date_ = new DateField;
    date_->setYmd(issued.ymd);
    number_ = whole(new MaskField("00000"));
    if (issued.number > 0) number_->setValue(prescriptionNumberText(issued.number));
    connect(number_, &QLineEdit::textEdited, this, [this] { numberTyped_ = true; });
    validDays_ = new SpinField(1, 99);
    validDays_->setValue(issued.validDays);
    copies_ = new SpinField(1, 9);
    copies_->setValue(issued.copies);
    showsDiagnoses_ = new QCheckBox("질병분류출력");
    showsDiagnoses_->setChecked(issued.showsDiagnoses);

    head_ = new Form(3);
    head_->add("교부번호 :", {date_, number_});
    head_->add("사용기간 :", validDays_);
    head_->add("출력매수 :", copies_);
    connect(head_, &Form::finished, this, [this] { issue_->setFocus(); });

    auto *head = new QWidget;
    auto *line = new QHBoxLayout(head);
    line->setContentsMargins(0, 0, 0, 0);
    line->setSpacing(16);
    line->addWidget(head_, 1);
    line->addWidget(showsDiagnoses_);
    head->setEnabled(!issued.items.isEmpty());
    return head;
}

void frmPrice::showItems()
{
    if (!proposed_.prescription) return;
    const QList<PrescriptionItem> &items = proposed_.prescription->items;
    items_.beginFill();
    items_.setRows(int(items.size()));
    for (int row = 1; row <= items.size(); ++row) {
        const PrescriptionItem &item = items[row - 1];
        items_.setText(row, Item::Name, item.name);
        items_.setNumber(row, Item::Dose, item.dose);
        items_.setNumber(row, Item::Times, item.times);
        items_.setNumber(row, Item::Days, item.order.days);
        items_.setChecked(row, Item::Outside, item.outside);
        items_.setChecked(row, Item::Substitute, item.maySubstitute);
        items_.setText(row, Item::Usage, item.usage);
        items_.setTone(row, item.injection ? Tone::Past : Tone::Plain);
    }
    items_.endFill();
    items_.setTitle(Item::Name, prescriptionTotals(items));
}

QList<PrescriptionItem> frmPrice::items() const
{
    QList<PrescriptionItem> items = proposed_.prescription->items;
    for (int row = 1; row <= items.size(); ++row) {
        items[row - 1].outside = items_.checked(row, Item::Outside);
        items[row - 1].maySubstitute = items_.checked(row, Item::Substitute);
    }
    return items;
}

QLayout *frmPrice::notes()
{
    const Prescription issued = proposed_.prescription.value_or(Prescription());
    usageNote_ = new QPlainTextEdit(issued.usageNote);
    pharmacyNote_ = new QPlainTextEdit(issued.pharmacyNote);
    auto *notes = new QGridLayout;
    notes->setHorizontalSpacing(12);
    notes->setVerticalSpacing(4);
    notes->addWidget(label("용법추가사항", "quiet"), 0, 0);
    notes->addWidget(label("조제시참고", "quiet"), 0, 1);
    for (int column = 0; column < 2; ++column) {
        QPlainTextEdit *note = column ? pharmacyNote_ : usageNote_;
        note->setFixedHeight(48);
        note->setTabChangesFocus(true);
        note->setEnabled(!issued.items.isEmpty()); // they are stored with a prescription only
        notes->addWidget(note, 1, column);
    }
    return notes;
}

// ---- what is printed

PrintChoices frmPrice::printChoices() const { return printers_->choices(); }

void frmPrice::printReceipt()
{
    SheetView::finishEditingAnywhere();
    if (!hasRightAmounts()) return;
    const QStringList troubles =
        printReceiptSheet(visit_, withPayment(visit_.row, typedAmounts()), printChoices().supplierCopy);
    if (!troubles.isEmpty()) tell(troubles.join('\n'), "출력", Sign::Warning);
}

// ---- what the patient pays

QWidget *frmPrice::payments()
{
    amounts_.canCollect = false;
    const Class_List row = withPayment(visit_.row, proposed_);
    payments_.setRows(1);
    payments_.setNumber(1, Payment::ToCollect, proposed_.toCollect);
    if (row.Rec_MPrice) payments_.setNumber(1, Payment::LeftUnpaid, row.Rec_MPrice);
    if (row.Rec_IPrice) payments_.setNumber(1, Payment::PaidIn, row.Rec_IPrice);
    payments_.setNumber(1, Payment::Discount,
                        roundHalfEven(double(proposed_.toCollect) * visit_.visit.patient.Discount));
    payments_.setNumber(1, Payment::Received, row.Rec_SHPrice);
    connect(&payments_, &Sheet::edited, this, [this](int, int column) {
        typedPayments_ += column;
        payments_.setTone(1, column, Tone::Plain); // until it is checked again
        wrongAmount_->hide();
        if (payments_.text(1, Payment::Received).isEmpty()) typedPayments_ -= Payment::Received;
        if (!typedPayments_.contains(Payment::Received))
            payments_.setNumber(1, Payment::Received, withPayment(visit_.row, typedAmounts()).Rec_SHPrice);
    });

    paymentsView_ = new SheetView(&payments_);
    paymentsView_->setFramed(true);
    paymentsView_->setFixedHeight(50);
    paymentsView_->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    paymentsView_->walk = [this](int, int, bool) { leaveAmounts(); };
    connect(paymentsView_, &SheetView::keyPressed, this, [this](int, int column, QKeyEvent *key) {
        if (key->key() == Qt::Key_Tab || key->key() == Qt::Key_Backtab) tabInPayments(column, key);
        const bool erases = key->key() == Qt::Key_Delete || key->key() == Qt::Key_Backspace;
        if (erases && !paymentsView_->isEditing() && payments_.column(column).editable)
            payments_.setData(paymentsView_->currentIndex(), QString(), Qt::EditRole);
    });
    return paymentsView_;
}

// Enter leads to the button at once; Tab from field to field, and out of them.
void frmPrice::tabInPayments(int column, QKeyEvent *key)
{
    key->accept();
    paymentsView_->finishEditing();
    const int step = key->key() == Qt::Key_Backtab || key->modifiers() & Qt::ShiftModifier ? -1 : 1;
    for (int next = column + step; next >= 1 && next <= payments_.columns(); next += step)
        if (payments_.column(next).editable) return paymentsView_->goTo(1, next);
    focusNextPrevChild(step > 0);
}

// ---- the end

bool frmPrice::eventFilter(QObject *watched, QEvent *event)
{
    if (watched != issue_) return Dialog::eventFilter(watched, event);
    if (event->type() == QEvent::KeyPress && isTypedOn(*static_cast<QKeyEvent *>(event))) return true;
    if (event->type() == QEvent::KeyPress && static_cast<QKeyEvent *>(event)->key() == Qt::Key_Left)
        amountsView_->setFocus();
    else if (event->type() == QEvent::MouseButtonPress &&
             static_cast<QMouseEvent *>(event)->button() == Qt::RightButton)
        printReceipt();
    else
        return Dialog::eventFilter(watched, event);
    return true;
}

// Text on the button is meant for the next patient, whose chart isn't open yet. The Enter behind it must not
// end the bill, or what follows would be ordered for this one.
bool frmPrice::isTypedOn(const QKeyEvent &key)
{
    if (!typedText(&key).isEmpty()) typedOn_.start();
    return (isEnter(&key) || key.key() == Qt::Key_Space) && typedOn_.isValid() && typedOn_.elapsed() < 1000;
}

void frmPrice::leaveAmounts()
{
    if (hasRightAmounts()) issue_->setFocus();
}

// The keys go to the first field that holds no amount, or one that can't be.
bool frmPrice::hasRightAmounts()
{
    const auto isRight = [this](SheetView *view, int row, int column, bool tooMuch = false) {
        const QString why = !isAmount(view->sheet()->text(row, column)) ? "금액은 숫자로 입력하세요."
                            : tooMuch ? "미수금이 수납금액보다 많습니다."
                                      : "";
        wrongAmount_->setText(why);
        wrongAmount_->setVisible(!why.isEmpty());
        view->sheet()->setTone(row, column, why.isEmpty() ? Tone::Plain : Tone::Warning);
        if (!why.isEmpty()) view->goTo(row, column), view->setFocus();
        return why.isEmpty();
    };
    if (!paymentsView_) return isRight(amountsView_, ToCollect, 2);
    return isRight(paymentsView_, 1, Payment::LeftUnpaid, typedAmounts().leftUnpaid > toCollect_) &&
           isRight(paymentsView_, 1, Payment::PaidIn) && isRight(paymentsView_, 1, Payment::Received);
}

// Of a number that the doctor typed: he may have taken another patient's.
bool frmPrice::hasRightNumber()
{
    if (!numberTyped_) return true;
    try {
        const Database prescriptions(monthPath(Setup(Setting::PsDb), date_->ymd()));
        if (!isOthersNumber(prescriptions, date_->ymd(), number_->value().toInt(), visit_.visit.chtNo()) ||
            ask("이 처방전번호는 이미 다른 환자로 발행된 번호입니다.\n\n그래도 저장 할까요?",
                "같은 처방전번호 존재", Answer::No, Sign::Warning))
            return true;
    } catch (const DbError &error) {
        tell(error.text, {}, Sign::Warning);
    }
    number_->setFocus();
    number_->selectAll();
    return false;
}

static bool meansReceived(int received, int payable, double discount)
{
    const double due = payable - discount;
    QString why;
    if (received > payable)
        why = "많습니다. 전 미수금을 함께 받았으면 '미수입금'에도 입력하세요.";
    else if (received && received < due && (received <= due / 2 || received % 10)) // with 0 he is let off
        why = "적습니다. 나머지를 나중에 받으려면 '미수금'에 입력하세요.";
    return why.isEmpty() || ask(QString("영수액 %1원이 받을 금액 %2원보다 %3\n\n그대로 저장할까요?")
                                    .arg(amountText(received), amountText(payable), why),
                                "영수액", Answer::No, Sign::Warning);
}

// Amounts that may be another patient's number. He may come a second time on this day: then the debt is
// already less by what he paid in at the first.
bool frmPrice::hasRightDebt()
{
    const Closing typed = typedAmounts();
    if (typed.paidIn && owed_ && !meansPaidIn(*typed.paidIn, *owed_ + visit_.row.Rec_IPrice))
        paymentsView_->goTo(1, Payment::PaidIn);
    else if (typed.received && !meansReceived(*typed.received, withPayment(visit_.row, typed).payable(),
                                              payments_.number(1, Payment::Discount)))
        paymentsView_->goTo(1, Payment::Received);
    else
        return true;
    paymentsView_->setFocus();
    return false;
}

bool frmPrice::hasRightDate()
{
    if (!date_->date().isValid()) head_->setWrong(date_, "없는 날짜입니다.");
    return date_->date().isValid();
}

void frmPrice::finish(bool printing)
{
    if (!hasRightAmounts() || !hasRightDebt()) return;
    const bool issues = proposed_.prescription && !proposed_.prescription->items.isEmpty();
    if (issues && !(hasRightDate() && hasRightNumber())) return;
    prints_ = printing;
    accept();
}

Closing frmPrice::typedAmounts() const
{
    const auto typed = [this](int column) -> std::optional<int> {
        if (!typedPayments_.contains(column) || !isAmount(payments_.text(1, column))) return {};
        return int(payments_.number(1, column));
    };
    Closing closing = proposed_;
    closing.toCollect = toCollect_;
    closing.received = typed(Payment::Received);
    closing.leftUnpaid = typed(Payment::LeftUnpaid);
    closing.paidIn = typed(Payment::PaidIn);
    return closing;
}

Closing frmPrice::closing() const
{
    Closing closing = typedAmounts();
    if (closing.prescription && !closing.prescription->items.isEmpty()) {
        Prescription &issued = *closing.prescription;
        issued.ymd = date_->ymd();
        issued.number = number_->value().toInt();
        issued.items = items();
        issued.usageNote = usageNote_->toPlainText().trimmed();
        issued.pharmacyNote = pharmacyNote_->toPlainText().trimmed();
        issued.validDays = validDays_->value();
        issued.copies = copies_->value();
        issued.showsDiagnoses = showsDiagnoses_->isChecked();
    }
    return closing;
}
