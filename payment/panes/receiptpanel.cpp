#include "payment/panes/receiptpanel.h"

#include "foundation/printoptions.h"
#include "look/fields.h"
#include "look/form.h"
#include "payment/panes/panelparts.h"
#include "payment/panes/paperview.h"
#include "payment/receipts/receiptstore.h"
#include "platform/clock.h"
#include "platform/prompts.h"

#include <QButtonGroup>
#include <QHeaderView>
#include <QTabWidget>

// The first two forms share a tab.
static int tabOf(int form) { return std::max(0, form - 1); }

ReceiptPanel::ReceiptPanel()
    : issued_({{"영수증번호", 120}, {"챠트번호", 110}, {"환자성명", 80, Sheet::Text, false, true}, {"", 0}}),
      tabs_(new QTabWidget)
{
    auto *layout = panelLayout(this);
    layout->addLayout(makeChoices());
    layout->addWidget(tabs_, 1);
    tabs_->addTab(makeCertificates(), "납입확인서");
    tabs_->addTab(makePayments(), "수납리스트");
    tabs_->addTab(makeReceipt(), "진료비계산서ㆍ영수증");
    takeOptions();

    // What is printed is what is in view.
    connect(form_, &QButtonGroup::idClicked, this, [this](int form) { tabs_->setCurrentIndex(tabOf(form)); });
    connect(tabs_, &QTabWidget::currentChanged, this, [this](int tab) {
        if (tabOf(form_->checkedId()) != tab) form_->button(tab ? tab + 1 : 0)->setChecked(true);
    });
    connect(span_, &QComboBox::currentIndexChanged, this, [this] { build(listing_); });
    connect(withoutGeneral_, &QCheckBox::toggled, this, [this] { build(listing_); });
    connect(personal_, &QCheckBox::toggled, this, &ReceiptPanel::ListIssuedReceipts);
}

QLayout *ReceiptPanel::makeChoices()
{
    QList<QWidget *> choices;
    form_ = new QButtonGroup(this);
    for (int form = PatientForms::OfCertificate; form <= PatientForms::OfReceipt; ++form) {
        QPushButton *ribbon = panelButton(QString("%1번 양식").arg(form + 1), [] {});
        ribbon->setCheckable(true);
        form_->addButton(ribbon, form);
        choices += ribbon;
    }
    span_ = new CodeCombo({"최근일자 출력", "기간 합산 출력 ", "일자별 각장 출력"});
    route_ = new CodeCombo(printerRoutes());
    withoutGeneral_ = new QCheckBox("일반일자제외");
    supplierCopy_ = new QCheckBox("공급자용출력");
    byHand_ = new QCheckBox("수기");
    QPushButton *again = panelButton("다시  계산", [this] {
        for (DateField *date : {from_, to_}) date->setDate(Clock::today());
        emit buildWanted();
    });
    QPushButton *print = panelButton(
        "영수증 출력", [this] { printForm(PatientForms::Form(form_->checkedId())); }, "main");
    setFocusProxy(print);
    return sideBySide(choices + QList<QWidget *>{span_, withoutGeneral_, again, nullptr, supplierCopy_,
                                                 byHand_, route_, print});
}

static QLayout *titled(const QString &title, QWidget *content)
{
    auto *layout = new QVBoxLayout;
    layout->addWidget(panelTitle(title));
    layout->addWidget(content, 1);
    return layout;
}

static QWidget *tabWith(const QList<QLayout *> &blocks)
{
    auto *tab = new QWidget;
    auto *line = new QHBoxLayout;
    panelLayout(tab)->addLayout(line);
    for (QLayout *block : blocks) {
        line->addLayout(block);
        line->addSpacing(12);
    }
    line->addStretch(1);
    return tab;
}

QWidget *ReceiptPanel::makeCertificates()
{
    certificate_ = new PaperView([this] { return certificateForm(forms_.certificate); });
    simple_ = new PaperView([this] { return simpleReceiptForm(forms_.simple); });
    connect(certificate_, &PaperView::changed, this, [this] { forms_.certificate.sumDeductible(); });
    connect(simple_, &PaperView::changed, this, [this](int row, int column) {
        if (simple_->sheet()->kind(row, column) == Sheet::Amount) forms_.simple.sumUp();
    });
    return tabWith({titled("1번 양식 (진료일자를 기입한 양식).", certificate_),
                    titled("2번 양식 (총합계만 기입한 양식).", simple_)});
}

QWidget *ReceiptPanel::makePayments()
{
    fillPayments(payments_, {});
    auto *view = new SheetView(&payments_);
    view->setFramed(true);
    view->setEmptyText("수납 내역이 없습니다.");
    view->setMinimumWidth(572);
    return tabWith({titled("3번 양식 (List 출력).", view)});
}

QWidget *ReceiptPanel::makeReceipt()
{
    receipt_ = new ReceiptView(forms_.receipt);
    return tabWith({titled("4번 양식", receipt_), makeIssued()});
}

QLayout *ReceiptPanel::makeIssued()
{
    from_ = new DateField;
    to_ = new DateField;
    for (DateField *date : {from_, to_}) date->setDate(Clock::today());
    personal_ = new QCheckBox("개인 발급 내역");
    issuedForm_ = new Form;
    issuedForm_->add("발행일자", {from_, new QLabel("~"), to_});
    connect(issuedForm_, &Form::finished, this, &ReceiptPanel::ListIssuedReceipts);

    issuedView_ = new SheetView(&issued_);
    issuedView_->setFramed(true);
    issuedView_->setMinimumWidth(360);
    issuedView_->setEmptyText("발급한 영수증이 없습니다.");
    for (const auto chosen : {&SheetView::cellClicked, &SheetView::cellChosen})
        connect(issuedView_, chosen, this, &ReceiptPanel::OpenOutpatientReceipt);
    connect(issuedView_->horizontalHeader(), &QHeaderView::sectionPressed, this,
            [this](int section) { issued_.sortRows({{section + 1}}); });
    issuedView_->horizontalHeader()->setSectionsClickable(true);

    auto *layout = new QVBoxLayout;
    layout->addWidget(panelTitle("발급 내역"));
    layout->addWidget(issuedForm_);
    layout->addLayout(
        sideBySide({personal_, nullptr, panelButton("OPEN", [this] { ListIssuedReceipts(); })}));
    layout->addWidget(issuedView_, 1);
    layout->addLayout(
        sideBySide({panelButton("저장", [this] { save(); }),
                    panelButton("임의활용저장", [this] { forms_.receipt.keepFreeLines(); }), nullptr,
                    panelButton(
                        "삭제", [this] { DeleteOutpatientReceipt(); }, "danger")}));
    return layout;
}

// ---- what the workstation remembers

static const char *const section = "영수증";

QList<std::pair<const char *, QCheckBox *>> ReceiptPanel::keptTicks() const
{
    return {{"일반일자제외", withoutGeneral_},
            {"공급자용출력", supplierCopy_},
            {"개인발급내역", personal_},
            {"수기", byHand_}};
}

void ReceiptPanel::takeOptions()
{
    const auto choice = [](const char *key, int count, const char *first = "0") {
        return std::clamp(IniRead(section, key, first).toInt(), 0, count - 1);
    };
    const int form = choice("양식선택", int(form_->buttons().size()));
    form_->button(form)->setChecked(true);
    tabs_->setCurrentIndex(tabOf(form));
    for (const auto &[key, tick] : keptTicks()) tick->setChecked(IniRead(section, key).toInt() != 0);
    span_->setCurrentIndex(choice("출력조건", span_->count()));
    route_->setCurrentIndex(choice("프린터콤보", route_->count(), "1"));
    connect(route_, &QComboBox::currentIndexChanged, this,
            [](int route) { IniWrite(section, "프린터콤보", QString::number(route)); });
}

void ReceiptPanel::keepOptions() const
{
    const auto keep = [](const char *key, int value) { IniWrite(section, key, QString::number(value)); };
    keep("tabindex", tabs_->currentIndex());
    keep("양식선택", form_->checkedId());
    for (const auto &[key, tick] : keptTicks()) keep(key, tick->isChecked());
    keep("출력조건", span_->currentIndex());
}

// ---- the forms

void ReceiptPanel::build(const Listing &full)
{
    listing_ = full;
    const bool isUsable = !listing_.onlyPatient().isEmpty() && listing_.troubles.isEmpty();
    forms_ = isUsable ? BuildOutpatientReceipt(listing_, {PatientForms::Span(span_->currentIndex()),
                                                          withoutGeneral_->isChecked()})
                      : PatientForms(listing_.filter.chtNo);
    for (PaperView *view : {certificate_, simple_, receipt_}) view->showAnew();
    fillPayments(payments_, forms_.payments);
    for (const QString &trouble : std::as_const(forms_.troubles)) tell(trouble, {}, Sign::Warning);
    ListIssuedReceipts();
}

void ReceiptPanel::printForm(PatientForms::Form form)
{
    try {
        printPatientForm(forms_, form,
                         {route_->currentIndex(),
                          supplierCopy_->isChecked() ? Copies::WithSupplier : Copies::Patient,
                          byHand_->isChecked() ? Amounts::ByHand : Amounts::Printed});
    } catch (const Failure &) {
        tell("Printer Power Check!", {}, Sign::Warning);
    }
}

// ---- issued receipts

static bool withStore(const std::function<void()> &step)
{
    try {
        step();
        return true;
    } catch (const DbError &error) {
        tell(error.text, {}, Sign::Warning);
        return false;
    }
}

void ReceiptPanel::ListIssuedReceipts()
{
    const bool isPersonal = personal_->isChecked();
    if (!issuedForm_->check({{from_, isPersonal || from_->date().isValid(), "없는 날짜입니다."},
                             {to_, isPersonal || to_->date().isValid(), "없는 날짜입니다."}}))
        return;
    QList<ReceiptHead> heads;
    withStore([&] {
        heads = isPersonal ? issuedReceipts(forms_.certificate.chtNo)
                           : issuedReceipts(from_->date(), to_->date());
    });
    issuedNumbers_.clear();
    issued_.beginFill();
    issued_.clear();
    for (const ReceiptHead &head : std::as_const(heads)) {
        if (head.kind() != Receipt::Outpatient) continue;
        issuedNumbers_ += head.number();
        const int row = int(issuedNumbers_.size());
        issued_.setRows(row);
        issued_.setText(row, Number, head.number().text());
        issued_.setText(row, ChartNo, head.Rec_ChtNo);
        issued_.setText(row, Name, head.Rec_Name);
        issued_.setNumber(row, Place, row);
    }
    issued_.endFill();
}

std::optional<ReceiptNumber> ReceiptPanel::issuedAt(int row) const
{
    const int place = int(issued_.number(row, Place));
    return place ? std::optional(issuedNumbers_[place - 1]) : std::nullopt;
}

void ReceiptPanel::OpenOutpatientReceipt(int row)
{
    const std::optional<ReceiptNumber> number = issuedAt(row);
    std::optional<StoredReceipt> stored;
    if (!number || !withStore([&] { stored = storedReceipt(*number); })) return;
    forms_.receipt =
        stored && stored->head.kind() == Receipt::Outpatient
            ? stored->receipt()
            : Receipt::blank(Receipt::Outpatient, forms_.certificate.chtNo, forms_.certificate.name);
    receipt_->showAnew();
}

void ReceiptPanel::save()
{
    if (forms_.receipt.isEmpty()) return tell("저장할 영수증이 없습니다.", {}, Sign::Warning);
    const bool prints = ask("저장후출력할까요?", "확인");
    if (!withStore([this] { SaveReceipt(forms_.receipt); })) return;
    receipt_->showAnew();
    ListIssuedReceipts();
    if (prints) printForm(PatientForms::OfReceipt);
}

void ReceiptPanel::DeleteOutpatientReceipt()
{
    const int row = issuedView_->selectionModel()->hasSelection() ? issuedView_->row() : 0;
    const std::optional<ReceiptNumber> number = issuedAt(row);
    if (!number) return;
    const Prompt question{QString("삭제할까요?\n\n환자성명 : %1\n발행일자 : %2")
                              .arg(issued_.text(row, Name), number->day.toString(Qt::ISODate)),
                          "확인",
                          {Answer::Ok, Answer::Cancel},
                          Answer::Cancel,
                          Sign::Question};
    if (Prompts::current().show(question) != Answer::Ok) return;
    withStore([&] { DeleteReceipt(*number, issued_.text(row, ChartNo)); });
    ListIssuedReceipts();
}
