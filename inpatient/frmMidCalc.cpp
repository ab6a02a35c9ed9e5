#include "inpatient/frmMidCalc.h"

#include "foundation/printoptions.h"
#include "foundation/telling.h"
#include "foundation/texts.h"
#include "inpatient/typeddate.h"
#include "look/fields.h"
#include "look/openrow.h"
#include "look/pane.h"
#include "payment/panes/paperview.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/devices/printers.h"
#include "platform/linefile.h"
#include "platform/prompts.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QHeaderView>
#include <QLabel>
#include <QMenu>
#include <QPushButton>
#include <QScreen>
#include <QStackedWidget>

static const char ownOnlyFile[] = "ipinf_dr.ini";
static const QString admissionsTitle = " 환자별 입원 정보";

// ---- what it is made of

static SheetView *viewOf(Sheet &sheet, const char *name, const char *emptyText = "")
{
    auto *view = new SheetView(&sheet);
    view->setObjectName(name);
    view->setEmptyText(emptyText);
    return view;
}

static QPushButton *command(Pane *pane, const QString &text, const std::function<void()> &done)
{
    QPushButton *button = pane->addCommand(text);
    QObject::connect(button, &QPushButton::clicked, pane, [done] {
        if (SheetView::finishEditingAnywhere()) done();
    });
    return button;
}

static QCheckBox *option(Pane *pane, const QString &text)
{
    auto *box = new QCheckBox(text);
    pane->head()->layout()->addWidget(box);
    return box;
}

static QFormLayout *fieldsIn(QWidget *widget)
{
    auto *fields = new QFormLayout(widget);
    fields->setContentsMargins(8, 6, 8, 6);
    fields->setVerticalSpacing(4);
    return fields;
}

static QWidget *stacked(QBoxLayout::Direction direction, const QList<std::pair<QWidget *, int>> &parts,
                        int spacing = 4)
{
    auto *whole = new QWidget;
    auto *layout = new QBoxLayout(direction, whole);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(spacing);
    for (const auto &[part, stretch] : parts) layout->addWidget(part, stretch);
    return whole;
}

// The keys go to the first cell of a grid in which none is marked, as after a change of its columns.
static void markCell(SheetView *view, int row, int column)
{
    view->goTo(std::min(row, view->sheet()->rows()), std::min(column, view->sheet()->columns()));
}

QString frmMidCalc::open(QWidget *over, const Call &call)
{
    frmMidCalc window(over, call);
    window.exec();
    return window.picked_;
}

frmMidCalc::frmMidCalc(QWidget *over, const Call &call) : Dialog("중간 계산", over), call_(call)
{
    QWidget *ward = stacked(QBoxLayout::TopToBottom, {{makeBoard(), 1}, {makeAdmissions(), 2}});
    QWidget *money =
        stacked(QBoxLayout::LeftToRight, {{makePeriod(), 0}, {makeLedger(), 4}, {makeReceiptList(), 5}});
    QWidget *desk = stacked(QBoxLayout::TopToBottom, {{money, 1}, {makePapers(), 2}});
    content_ = stacked(QBoxLayout::LeftToRight, {{ward, 5}, {desk, 8}});
    layout()->setContentsMargins(8, 8, 8, 8);
    layout()->setSpacing(0);
    body()->setSpacing(8);
    body()->addWidget(content_, 1);
    makeFoot();
    // Enter ends a date or walks a grid; it never prints.
    for (QPushButton *button : findChildren<QPushButton *>()) {
        button->setAutoDefault(false);
        button->setDefault(false);
    }
    resize(QSize(1600, 1000).boundedTo(screen()->availableSize() - QSize(4, 32)).expandedTo({1340, 690}));
    connect(this, &Dialog::ending, this, [this] {
        SheetView::finishEditingAnywhere();
        while (board_.isLayoutTyped() &&
               ask("저장하지 않은 입원실 설정이 있습니다.\n\n저장할까요?", "입원실 설정", Answer::Yes))
            telling([this] { board_.saveLayout(); }); // again after a lock
        keepTypedDeposits();
        writeLines(ownOnlyFile, {board_.ownOnly ? "1" : "0"});
    });

    changeBoard([this] { board_.load(); });
    turnToPatient(call.patient);
    listReceipts();
    (call.patient.chtNo.isEmpty() ? boardView_ : admissionView_)->setFocus();
}

// The views show what this holds, also while they close.
frmMidCalc::~frmMidCalc() { delete content_; }

QWidget *frmMidCalc::makeBoard()
{
    boardPane_ = new Pane({});
    boardView_ = viewOf(board_.sheet, "board", "입원실이 없습니다. 오른쪽 클릭: 입원실 설정 모드");
    // Beds are typed one below the other; who wants their notes goes there.
    boardView_->walk = [this](int row, int column, bool back) {
        const bool isNote = column >= WardBoard::FirstNote;
        const int first = isNote ? WardBoard::FirstNote : WardBoard::Room;
        const int columns = isNote ? int(Bed::Notes) : 2;
        const int cell = (row - 1) * columns + std::min(column - first, columns - 1) + (back ? -1 : 1);
        if (cell >= 0 && cell < board_.sheet.rows() * columns)
            boardView_->goTo(cell / columns + 1, first + cell % columns);
    };
    boardPane_->setContent(boardView_);
    QCheckBox *ownOnly = option(boardPane_, "자기환자만");
    board_.ownOnly = leadingNumber(readLines(ownOnlyFile).value(0)) != 0;
    ownOnly->setChecked(board_.ownOnly);
    connect(ownOnly, &QCheckBox::toggled, this, [this](bool on) {
        board_.ownOnly = on;
        changeBoard([this] { board_.showPatients(); });
    });
    zoom_ = command(boardPane_, "확 대", [this] { enlarge(boardOrStatement_); });
    command(boardPane_, "챠 트", [this] { openPastVisits(); });
    connect(boardView_, &SheetView::cellChosen, this, [this](int row) {
        const WardPatient patient{board_.sheet.text(row, WardBoard::ChtNo),
                                  board_.sheet.text(row, WardBoard::Patient)};
        if (patient.chtNo.isEmpty() || board_.isInSetup()) return;
        turnToPatient(patient);
        calculate();
    });
    connect(boardView_, &SheetView::menuWanted, this,
            [this](int, int, const QPoint &at) { showBoardMenu(at); });
    keepOpenRowMarked(boardView_, [this] {
        return board_.isInSetup() ? boardView_->row() : board_.rowOf(admissions_.patient().chtNo);
    });
    connect(&board_.sheet, &Sheet::edited, this, [this](int row, int column) {
        if (!telling([&] { board_.store(row, column); })) boardView_->refuse();
    });

    SheetView *sums = viewOf(statement_.sums, "statement");
    lineView_ = viewOf(statement_.lines, "lines");
    statementView_ = stacked(QBoxLayout::LeftToRight, {{sums, 2}, {lineView_, 3}});
    lineView_->hide(); // until it has the whole window
    boardOrStatement_ = new QStackedWidget;
    boardOrStatement_->addWidget(boardPane_);
    boardOrStatement_->addWidget(statementView_);
    for (SheetView *view : {sums, lineView_}) {
        view->setFramed(true);
        connect(view, &SheetView::cellChosen, this, [this] { enlarge(boardOrStatement_); });
        connect(view, &SheetView::menuWanted, this, [this] {
            if (enlarged_) enlarge(enlarged_);
            boardOrStatement_->setCurrentWidget(boardPane_);
        });
    }
    return boardOrStatement_;
}

QWidget *frmMidCalc::makeAdmissions()
{
    admissionPane_ = new Pane({});
    admissionView_ = viewOf(admissions_.sheet, "admissions");
    admissionView_->setRowHeads(true);
    admissionView_->verticalHeader()->setFixedWidth(124);
    admissionView_->walk = [this](int row, int number, bool back) {
        admissionView_->goTo(std::clamp(row + (back ? -1 : 1), 1, admissions_.sheet.rows()), number);
    };
    admissionPane_->setContent(admissionView_);
    connect(&admissions_.sheet, &Sheet::edited, this, [this](int row, int number) {
        bool isStored = true;
        if (!changeAdmission(row, number, [&] { isStored = admissions_.store(row, number); }))
            admissionView_->refuse();
        else if (!isStored)
            admissionView_->refuse(SheetView::GivenUp);
    });
    connect(admissionView_, &SheetView::menuWanted, this, &frmMidCalc::showAdmissionMenu);
    return admissionPane_;
}

QWidget *frmMidCalc::makePeriod()
{
    auto *pane = new Pane(" 기간별 진료비 계산 정보");
    auto *content = new QWidget;
    QFormLayout *fields = fieldsIn(content);
    fields->addRow("입원 시작 일자", from_ = new DateField);
    fields->addRow("입원  끝  일자", to_ = new DateField);
    fields->addRow("입원정보번호", number_ = new SpinField(0, 99999));
    fields->addRow(newForm_ = new QCheckBox("영수증 신서식"));
    auto *again = new QPushButton("다시 계산하기");
    fields->addRow(again);
    pane->setContent(content);
    newForm_->setChecked(true);
    number_->setKeyboardTracking(false);
    connect(number_, &QSpinBox::valueChanged, this, [this](int number) {
        turnToAdmission(number);
        calculate();
    });
    connect(again, &QPushButton::clicked, this, &frmMidCalc::calculate);
    return pane;
}

QWidget *frmMidCalc::makeLedger()
{
    ledgerView_ = viewOf(ledger_.sheet, "ledger", "입원정보가 없습니다.");
    ledgerView_->setFramed(true);
    connect(&ledger_.sheet, &Sheet::edited, this, &frmMidCalc::storeDeposit);
    return ledgerView_;
}

QWidget *frmMidCalc::makeReceiptList()
{
    auto *pane = new Pane(" 진료비 계산서 리스트");
    command(pane, "열기", [this] { listReceipts(); });
    auto *choice = new QWidget;
    auto *grid = new QGridLayout(choice);
    grid->setContentsMargins(8, 4, 4, 4);
    grid->setSpacing(4);
    grid->addWidget(new QLabel("색인 시작 일자"), 0, 0);
    grid->addWidget(listFrom_ = new DateField, 0, 1);
    grid->addWidget(forSupplier_ = new QCheckBox("공급자용출력"), 0, 2);
    grid->addWidget(new QLabel("색인  끝  일자"), 1, 0);
    grid->addWidget(listTo_ = new DateField, 1, 1);
    grid->addWidget(hisOwn_ = new QCheckBox("개인발급내역"), 1, 2);
    listFrom_->setDate({Clock::today().year(), 1, 1});
    listTo_->setDate(Clock::today());
    connect(hisOwn_, &QCheckBox::toggled, this, &frmMidCalc::listReceipts);
    connect(forSupplier_, &QCheckBox::toggled, this,
            [](bool on) { IniWrite("입원진료비계산서", "공급자용출력", on ? "1" : "0"); });

    receiptList_.setColumns(
        {{"영수증번호", 106}, {"챠트번호", 70}, {"환자성명", 74, Sheet::Text, false, true}, {"", 24}});
    SheetView *list = viewOf(receiptList_, "receipts", "발급한 영수증이 없습니다.");
    connect(list, &SheetView::cellChosen, this, &frmMidCalc::reopenReceipt);
    connect(list, &SheetView::menuWanted, this, [this](int row, int, const QPoint &at) {
        QMenu menu("영수List", this);
        menu.addAction("영수증 삭제", this, [&] { deleteReceipt(row); })->setEnabled(row > 0);
        menu.addAction("영수증 리스트 다시 읽어오기", this, &frmMidCalc::listReceipts);
        menu.exec(at);
    });
    pane->setContent(stacked(QBoxLayout::TopToBottom, {{choice, 0}, {list, 1}}, 0));
    return pane;
}

QWidget *frmMidCalc::makePapers()
{
    auto *pane = new Pane(" 진료비 계산서");
    simple_ = option(pane, "간이");
    command(pane, "영수증 저장", [this] { storeReceipt(); });
    command(pane, "임의활용 저장", [this] { papers_.receipt.keepFreeLines(); });
    receiptView_ = new ReceiptView(papers_.receipt);
    billView_ = new PaperView([this] { return papers_.sheet.form(); });
    simpleView_ = new PaperView(simpleReceiptForm);
    sheets_ = new QStackedWidget;
    for (PaperView *view : {receiptView_, billView_, simpleView_}) {
        view->setFramed(false);
        sheets_->addWidget(view);
        connect(view, &SheetView::menuWanted, this, [this, pane] { enlarge(pane); });
    }
    sheets_->setMinimumWidth(receiptView_->sizeHint().width());
    notice_ = new QLabel;
    notice_->setProperty("role", "error");
    notice_->setMargin(4);
    notice_->setWordWrap(true);
    pane->setContent(stacked(QBoxLayout::TopToBottom, {{notice_, 0}, {sheets_, 1}}, 0));
    connect(newForm_, &QCheckBox::toggled, this, [this] {
        simple_->setChecked(false);
        chooseSheet();
    });
    connect(simple_, &QCheckBox::toggled, this, &frmMidCalc::chooseSheet);
    return pane;
}

void frmMidCalc::makeFoot()
{
    auto *foot = new QHBoxLayout;
    foot->setSpacing(8);
    body()->addLayout(foot);
    const auto sum = [foot](QWidget *label, const char *name, const char *role) {
        auto *amount = new QLabel;
        amount->setObjectName(name);
        amount->setProperty("role", role);
        amount->setMinimumWidth(130);
        foot->addWidget(label);
        foot->addWidget(amount);
        return amount;
    };
    auto *statement = new QPushButton(" 총진료비");
    connect(statement, &QPushButton::clicked, this, [this] {
        if (enlarged_ && enlarged_ != boardOrStatement_) enlarge(enlarged_);
        boardOrStatement_->setCurrentWidget(statementView_);
    });
    toCollect_ = sum(statement, "toCollect", "large");
    deposits_ = sum(new QLabel("중간수납+DC"), "deposits", "large");
    balance_ = sum(new QLabel(" 현 잔 액"), "balance", "amount");
    foot->addStretch();
    foot->addWidget(addMain("계산서 출력 ", [this] { print(); }));
    foot->addWidget(addWayOut("종료 Esc"));
}

void frmMidCalc::enlarge(QWidget *pane)
{
    enlarged_ = enlarged_ ? nullptr : pane;
    for (QWidget *part = pane; part != content_; part = part->parentWidget())
        for (QWidget *other : part->parentWidget()->findChildren<QWidget *>(Qt::FindDirectChildrenOnly))
            if (other != part) other->setVisible(!enlarged_);
    lineView_->setVisible(enlarged_ != nullptr);
    zoom_->setText(enlarged_ ? "축 소" : "확 대");
}

// ---- the board

void frmMidCalc::changeBoard(const std::function<void()> &change)
{
    telling(change);
    boardPane_->setName(board_.caption());
    boardPane_->setReport(board_.isInSetup() ? "입원실 설정 모드" : "");
    admissionPane_->setReport(board_.troubleOf(admissions_.patient().chtNo));
}

void frmMidCalc::showBoardMenu(const QPoint &at)
{
    boardView_->finishEditing();
    const QString chtNo = board_.sheet.text(boardView_->row(), WardBoard::ChtNo);
    QMenu menu("입원실", this);
    const auto add = [&](const char *text, bool isOn, const std::function<void()> &done) {
        menu.addAction(text, this,
                       [this, done, row = boardView_->row(), column = boardView_->column()] {
                           changeBoard(done);
                           markCell(boardView_, row, column);
                       })
            ->setEnabled(isOn);
    };
    add("입원실 설정 모드", !board_.isInSetup(), [this] { board_.beginSetup(); });
    add("입원실 선택 모드", true, [this] { board_.load(); });
    add("입원실 설정 저장", board_.isInSetup(), [this] { board_.saveLayout(); });
    menu.addSeparator();
    add("챠트로 전환", call_.turnsToChart && !chtNo.isEmpty(), [this, chtNo] {
        picked_ = chtNo;
        accept();
    });
    add("출  력", true, [this] { ::print(board_.printout()); });
    menu.exec(at);
}

void frmMidCalc::openPastVisits()
{
    const WardPatient &patient = admissions_.patient();
    if (patient.chtNo.isEmpty()) return;
    frmPersonSelect::open(this, {patient.chtNo, patient.name, Clock::ymd()}, call_.pastVisits,
                          call_.isProtected);
}

// ---- admissions and deposits

void frmMidCalc::turnToPatient(const WardPatient &wanted)
{
    if (!wanted.chtNo.isEmpty()) telling([&] { admissions_.load(wanted); });
    const WardPatient &patient = admissions_.patient();
    admissionPane_->setName(admissionsTitle + (patient.chtNo.isEmpty()
                                                   ? QString()
                                                   : QString(" [%1] <%2>").arg(patient.chtNo, patient.name)));
    admissionPane_->setReport(board_.troubleOf(patient.chtNo));
    copied_ = 0;
    turnToAdmission(admissions_.last());
    if (patient.chtNo.isEmpty()) return;
    if (findChild<frmPersonSelect *>()) frmPersonSelect::closeOpen();
    // Who is back gets a stay of his own.
    const std::optional<Admission> last = admissions_.admission(admissions_.last());
    admissionView_->goTo(AdmissionSheet::Kind, admissions_.last() + (last && !last->Rec_Discharged ? 0 : 1));
    if (const int row = board_.rowOf(patient.chtNo)) boardView_->goTo(row, WardBoard::Room);
    if (hisOwn_->isChecked()) listReceipts();
}

void frmMidCalc::turnToAdmission(int number)
{
    const QSignalBlocker quiet(number_);
    number_->setValue(number);
    const Admission admission = admissions_.admission(number).value_or(Admission());
    from_->setYmd(admission.Rec_Inil);
    to_->setYmd(admission.Rec_Outil);
    for (DateField *field : {from_, to_})
        if (!field->date().isValid()) field->setDate(Clock::today());
    loadLedger();
    showPapers({});
}

// The admission that was changed last is the current one. A bill never stays on screen beside a record that
// it no longer follows from.
bool frmMidCalc::changeAdmission(int row, int number, const std::function<void()> &change)
{
    const auto billedBy = [this](int which) {
        const std::optional<Admission> stay = admissions_.admission(which);
        if (!stay) return QVariantList();
        return QVariantList{which,
                            int(stay->Rec_Bun),
                            stay->Rec_Inil.text(),
                            stay->Rec_Outil.text(),
                            stay->Rec_Room.text(),
                            stay->Rec_Bed.text(),
                            int(stay->Rec_Discharged),
                            int(stay->Rec_Department)};
    };
    const QVariantList before = billedBy(number_->value());
    if (!telling(change)) return false;
    markCell(admissionView_, row, number);
    changeBoard([this] { board_.showPatients(); });
    if (!admissions_.admission(number)) number = admissions_.last();
    if (billedBy(number) == before) return true;
    const bool wasBilled = papers_.bill.has_value();
    turnToAdmission(number);
    if (wasBilled && from_->date() <= to_->date()) calculate();
    return true;
}

void frmMidCalc::showAdmissionMenu(int row, int number, const QPoint &at)
{
    admissionView_->finishEditing();
    if (admissions_.patient().chtNo.isEmpty() || number < 1) return;
    const bool isStored = admissions_.admission(number).has_value();
    QMenu menu("입원정보", this);
    menu.addAction("복사하기", this, [&] { copied_ = number; })->setEnabled(isStored);
    menu.addAction("붙여넣기", this,
                   [&] { changeAdmission(row, number, [&] { admissions_.copy(copied_, number); }); })
        ->setEnabled(copied_ != number && admissions_.admission(copied_));
    menu.addAction("삭제하기", this,
                   [&] {
                       const WardPatient &patient = admissions_.patient();
                       const QString admitted = dashedYmd(admissions_.admission(number)->Rec_Inil);
                       if (ask(QString("%1 %2 (%3)\n입원정보를 삭제합니다?")
                                   .arg(patient.chtNo, patient.name, admitted),
                               "입원정보삭제"))
                           changeAdmission(row, number, [&] { admissions_.remove(number); });
                   })
        ->setEnabled(isStored);
    menu.exec(at);
}

bool frmMidCalc::loadLedger()
{
    keepTypedDeposits();
    ledger_.clear();
    const std::optional<Admission> stay = admissions_.admission(number_->value());
    if (!stay) return false;
    return telling([&] { ledger_.load(admissions_.patient(), *stay); });
}

// A deposit is stored once it has its day. Money that was typed without one isn't dropped unasked.
void frmMidCalc::keepTypedDeposits()
{
    using L = DepositLedger;
    Sheet &sheet = ledger_.sheet;
    for (qsizetype left = ledger_.typedRows().size(); left > 0; --left) {
        const int row = ledger_.typedRows().constFirst();
        if (sheet.text(row, L::Day).isEmpty()) sheet.setText(row, L::Day, dashedYmd(Clock::ymd()));
        const QString day = sheet.text(row, L::Day);
        const QString question =
            QString("%1 %2\n저장하지 않은 중간수납이 있습니다.\n\n%3 일자로 저장할까요?  중간수납 %4, DC %5")
                .arg(ledger_.patient().chtNo, ledger_.patient().name, day,
                     amountText(sheet.number(row, L::Paid)), amountText(sheet.number(row, L::Discount)));
        bool isStored = false;
        while (!isStored && ask(question, "중간수납", Answer::Yes)) { // again after a lock
            sheet.setText(row, L::Day, day);
            isStored = telling([&] { ledger_.store(row, L::Day); });
        }
        if (!isStored)
            for (const int column : {L::Paid, L::Discount}) sheet.setText(row, column, {});
    }
}

void frmMidCalc::storeDeposit(int row, int column)
{
    if (!telling([&] { row = ledger_.store(row, column); })) return ledgerView_->refuse();
    if (!ledger_.isLoaded()) return showPapers({});
    ledgerView_->goTo(row, column);
    if (papers_.bill) {
        papers_.sheet.put(ledger_.payments());
        billView_->showAnew();
    }
    showSums();
}

// ---- the bill

void frmMidCalc::calculate()
{
    const bool hasLedger = loadLedger();
    showPapers({});
    if (!hasLedger) return;
    const QDate from = from_->date(), to = to_->date();
    if (!isOfOurTime(from) || !isOfOurTime(to) || to < from)
        return tell("입원 시작 일자와 끝 일자를 확인하세요.", {}, Sign::Warning);
    telling([&] {
        showPapers(BillPapers::ofStay(admissions_.patient(), *admissions_.admission(number_->value()), from,
                                      to, ledger_.payments()));
    });
}

void frmMidCalc::showPapers(const BillPapers &papers)
{
    papers_ = papers;
    const InpatientBill bill = papers_.bill.value_or(InpatientBill());
    statement_.show(statementOf(bill));
    notice_->setText(bill.notice());
    notice_->setVisible(!bill.notice().isEmpty());
    receiptView_->showAnew();
    billView_->showAnew();
    showSums();
}

void frmMidCalc::showSums()
{
    const qint64 paid = ledger_.payments().both();
    deposits_->setText(ledger_.isLoaded() ? amountText(paid) : QString());
    toCollect_->setText(papers_.bill ? amountText(papers_.bill->toCollect) : QString());
    balance_->setText(papers_.bill ? amountText(papers_.bill->toCollect - paid) : QString());
}

void frmMidCalc::chooseSheet()
{
    sheets_->setCurrentWidget(simple_->isChecked()    ? simpleView_
                              : newForm_->isChecked() ? receiptView_
                                                      : billView_);
}

void frmMidCalc::storeReceipt()
{
    if (papers_.receipt.isEmpty()) return tell("저장할 영수증이 없습니다. 먼저 계산하세요.");
    const bool prints = ask("저장후출력할까요?", {}, Answer::Yes);
    if (!telling([this] { papers_.store(); })) return;
    receiptView_->showAnew();
    billView_->showAnew();
    listReceipts();
    if (prints) print();
}

void frmMidCalc::print()
{
    const BillPapers::Form form = !newForm_->isChecked()      ? BillPapers::WardSheet
                                  : forSupplier_->isChecked() ? BillPapers::TwoReceipts
                                                              : BillPapers::OneReceipt;
    const std::optional<Printout> page = papers_.printout(form);
    if (!page) return tell("출력할 계산서가 없습니다. 먼저 계산하세요.");
    if (telling([&] { printForm(*page); }) && form == BillPapers::WardSheet) tell("출력완료");
}

// ---- issued receipts

void frmMidCalc::listReceipts()
{
    enum { Number = 1, ChtNo, Name, IsNewForm };
    receipts_.clear();
    telling([this] {
        receipts_ = hisOwn_->isChecked() ? ListInpatientReceipts(admissions_.patient().chtNo)
                                         : ListInpatientReceipts(listFrom_->date(), listTo_->date());
    });
    receiptList_.beginFill();
    receiptList_.setRows(int(receipts_.size()));
    for (int row = 1; row <= receiptList_.rows(); ++row) {
        const ReceiptHead &head = receipts_[row - 1];
        receiptList_.setText(row, Number, head.number().text());
        receiptList_.setText(row, ChtNo, head.Rec_ChtNo);
        receiptList_.setText(row, Name, head.Rec_Name);
        receiptList_.setText(row, IsNewForm, head.kind() == Receipt::Inpatient ? "1" : "");
    }
    receiptList_.endFill();
}

void frmMidCalc::reopenReceipt(int row)
{
    if (row < 1) return;
    telling([&] {
        const std::optional<StoredReceipt> stored = storedReceipt(receipts_.at(row - 1).number());
        if (!stored || stored->head.Rec_No != receipts_.at(row - 1).Rec_No) return listReceipts();
        showPapers(BillPapers::ofStored(*stored));
        simple_->setChecked(false);
        newForm_->setChecked(stored->head.kind() == Receipt::Inpatient);
    });
}

void frmMidCalc::deleteReceipt(int row)
{
    const ReceiptHead head = receipts_.at(row - 1);
    const Prompt question{QString("삭제할까요?\n\n환자성명 : %1\n발행일자 : %2")
                              .arg(head.Rec_Name.text(), head.Rec_Date.text()),
                          "확인",
                          {Answer::Ok, Answer::Cancel},
                          Answer::Cancel,
                          Sign::Question};
    if (Prompts::current().show(question) == Answer::Ok &&
        telling([&] { DeleteReceipt(head.number(), head.Rec_ChtNo); }) &&
        papers_.receipt.number == head.number())
        showPapers({}); // its number is free again
    listReceipts();
}
