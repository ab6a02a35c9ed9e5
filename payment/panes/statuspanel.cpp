#include "payment/panes/statuspanel.h"

#include "foundation/codes.h"
#include "foundation/dialogs/frmSpreadPreview.h"
#include "foundation/settings.h"
#include "foundation/telling.h"
#include "look/fields.h"
#include "look/form.h"
#include "look/sheetview.h"
#include "payment/panes/panelparts.h"
#include "platform/clock.h"
#include "platform/devices/printers.h"
#include "platform/failure.h"
#include "platform/prompts.h"

#include <QHeaderView>

Listing readListing(const ListingFilter &filter)
{
    const Listing listing = PaymentStatusList(filter);
    for (const QString &trouble : listing.troubles) tell(trouble, {}, Sign::Warning);
    return listing;
}

static QStringList departmentChoices()
{
    if (Settings::count() > 1) return QStringList{"00.모든과"} + Settings::departments();
    QStringList all = Department::texts();
    all.first() = "00.구분없음.";
    return all;
}

StatusPanel::StatusPanel() : view_(new SheetView(&list_.sheet))
{
    makeFilters();
    view_->setFramed(true);
    auto *layout = panelLayout(this);
    layout->addWidget(form_);
    layout->addWidget(view_, 1);

    connect(view_, &SheetView::cellChosen, this, [this](int row) {
        const PaymentRow *payment = list_.rowAt(row);
        if (payment && !payment->chtNo.isEmpty()) emit picked(*payment);
    });
    connect(view_->horizontalHeader(), &QHeaderView::sectionDoubleClicked, this,
            [this](int section) { list_.sortBy(section + 1); });
    connect(view_, &SheetView::menuWanted, this, &StatusPanel::printList);
}

void StatusPanel::makeFilters()
{
    department_ = new CodeCombo(departmentChoices());
    room_ = new CodeCombo(roomChoices());
    insurance_ = new CodeCombo(InsuranceClass::texts(Screen::Claims));
    examKind_ = new CodeCombo(ExamKind::texts(Screen::Reception));
    chtNo_ = whole(latin(new QLineEdit));
    name_ = new QLineEdit;
    from_ = new DateField;
    to_ = new DateField;
    outpatientsOnly_ = new QCheckBox("외래만");
    shortPrint_ = new QCheckBox("수납금액까지 출력");
    QPushButton *again = panelButton(
        "다시 읽어오기", [this] { list(); }, "main");

    for (DateField *date : {from_, to_}) date->setDate(Clock::today());
    for (CodeCombo *combo : {insurance_, examKind_}) {
        combo->setCurrentIndex(-1);
        combo->setToolTip("Delete: 모두");
        combo->installEventFilter(this);
    }
    if (Settings::count() > 1) {
        if (isOn(Setting::ListsOwnDepartment)) department_->setCurrentIndex(1);
        if (const int room = optionNumber(Setting::Room);
            isOn(Setting::ListsOwnRoom) && room < room_->count())
            room_->setCurrentIndex(room);
        connect(department_, &QComboBox::currentIndexChanged, this, [this] { list(); });
    }

    form_ = new Form(5);
    form_->add("진료과", department_);
    form_->add("진료실", room_);
    form_->add("보험구분", insurance_);
    form_->add("검진구분", examKind_);
    form_->add({}, {outpatientsOnly_, shortPrint_});
    form_->add("챠트번호", chtNo_);
    form_->add("수진자명", name_);
    form_->add("시작일자", from_);
    form_->add("종료일자", to_);
    form_->add({}, again);
    form_->leaveOut(outpatientsOnly_);
    form_->leaveOut(shortPrint_);
    for (QLineEdit *field : {chtNo_, name_})
        form_->onEnter(field, [this, field] {
            if (field->isModified()) list();
            field->setModified(false);
            return true;
        });
    connect(form_, &Form::finished, this, [this] { list(); });
    setFocusProxy(chtNo_);
}

// Delete takes a choice back.
bool StatusPanel::eventFilter(QObject *combo, QEvent *event)
{
    if (event->type() != QEvent::KeyPress || static_cast<QKeyEvent *>(event)->key() != Qt::Key_Delete)
        return false;
    static_cast<QComboBox *>(combo)->setCurrentIndex(-1);
    return true;
}

void StatusPanel::setPatient(const QString &chtNo)
{
    chtNo_->setText(chtNo);
    if (!isOn(Setting::LedgerFromToday)) from_->setDate({Clock::today().year(), 1, 1});
}

void StatusPanel::typeNumber(const QString &first)
{
    chtNo_->setFocus();
    chtNo_->selectAll();
    chtNo_->insert(first);
}

std::optional<ListingFilter> StatusPanel::filter()
{
    const QDate from = from_->date(), to = to_->date();
    // Month files are named by two digits of their year.
    const bool isInReach = !from.isValid() || !to.isValid() || to.year() - from.year() < 100;
    if (!form_->check({{from_, from.isValid() && isInReach, "없는 날짜입니다."},
                       {to_, to.isValid(), "없는 날짜입니다."}}))
        return {};
    const auto chosen = [](const CodeCombo *combo) {
        return combo->currentIndex() < 0 ? std::nullopt : std::optional(combo->currentIndex());
    };
    return ListingFilter{.from = from_->ymd(),
                         .to = to_->ymd(),
                         .department = Department(department_->code().toInt()),
                         .room = room_->currentIndex(),
                         .insuranceClass = chosen(insurance_),
                         .examKind = chosen(examKind_),
                         .chtNo = chtNo_->text().trimmed(),
                         .name = name_->text().trimmed(),
                         .outpatientsOnly = outpatientsOnly_->isChecked(),
                         .isFull = isOn(Setting::FullLedger)};
}

bool StatusPanel::needsDepartment() const
{
    return Settings::count() > 1 && department_->currentIndex() == 0;
}
void StatusPanel::focusDepartment() { department_->setFocus(); }

void StatusPanel::list(bool full)
{
    std::optional<ListingFilter> wanted = filter();
    if (!wanted) return;
    wanted->isFull |= full;
    list_.show(readListing(*wanted));
    emit listed();
}

void StatusPanel::printList()
{
    Sheet copy;
    const bool isShort = shortPrint_->isChecked();
    SheetPrint table = list_.printed(copy, isShort ? StatusList::Received : StatusList::Uncovered,
                                     department_->currentText().mid(3));
    if (!isShort) return void(frmSpreadPreview(table, this).exec());
    const Prompt question{"출력하시겠습니까 ?", {}, {Answer::Ok, Answer::Cancel}, Answer::Ok, Sign::Question};
    if (Prompts::current().show(question) != Answer::Ok) return;
    telling([&] { print(table.printout()); });
}
