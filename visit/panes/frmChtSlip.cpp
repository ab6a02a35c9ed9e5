#include "visit/panes/frmChtSlip.h"

#include "foundation/codes.h"
#include "foundation/dialogs/FrmMediList.h"
#include "foundation/dialogs/frmXrayYbSel.h"
#include "foundation/telling.h"
#include "look/fields.h"
#include "look/sheetview.h"
#include "platform/prompts.h"
#include "visit/classify.h"
#include "visit/gather.h"
#include "visit/panes/claimlinesdialog.h"
#include "visit/panes/frmCalcPan.h"
#include "visit/panes/frmChtSlip_YB.h"
#include "visit/panes/simyapanel.h"
#include "visit/panes/slipmenus.h"
#include "visit/panes/visitonscreen.h"

#include <QGuiApplication>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QPushButton>
#include <QRegularExpression>
#include <QScopedValueRollback>

frmChtSlip::frmChtSlip(VisitOnScreen &screen)
    : Pane("Slip"), screen_(screen), sheet_(screen.visit), view_(new SheetView(&sheet_)),
      menus_(new SlipMenus(screen, view_))
{
    auto *content = new QWidget;
    auto *layout = new QVBoxLayout(content);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(makeFields());
    layout->addWidget(view_, 1);
    setContent(content);
    content->setFocusProxy(view_);
    connect(addCommand("풀어보기", Qt::ALT | Qt::Key_V), &QPushButton::clicked, this,
            [this] { showClaimLines(screen_.visit, this); });

    view_->setRowHeads(true);
    view_->setEmptyText("열린 챠트가 없습니다.");
    view_->setEditTriggers(QAbstractItemView::AnyKeyPressed); // a double click has a meaning of its own
    view_->walk = [this](int row, int column, bool back) { walk(row, column, back); };
    view_->typingBegins = [this](const QString &key) { return beginTyping(key); };
    connect(&sheet_, &Sheet::edited, this, &frmChtSlip::typed);
    connect(view_, &SheetView::cellEntered, this, [this](int row) {
        chooseTyping(row);
        next_.reset();
        placed_ = {};
        isBegunElsewhere_ = false;
        firstColumn_ = OrderColumn::Code;
    });
    connect(this, &Pane::activated, this, &frmChtSlip::welcomeKeys);
    connect(view_, &SheetView::cellChosen, this, &frmChtSlip::doubleClick);
    connect(view_, &SheetView::menuWanted, this, &frmChtSlip::showMenu);
    connect(view_, &SheetView::keyPressed, this, &frmChtSlip::pressed);
    connect(menus_, &SlipMenus::keypadWanted, this, &frmChtSlip::openKeypad);

    price_.setSingleShot(true);
    connect(&price_, &QTimer::timeout, this, &frmChtSlip::showPrice);
    connect(&screen, &VisitOnScreen::unsavedWanted, view_, [this](QStringList &what) {
        if (view_->holdsRefused()) what += "챠트";
    });
    connect(&screen, &VisitOnScreen::opened, this, &frmChtSlip::begin);
    connect(&screen, &VisitOnScreen::ordersChanged, this, &frmChtSlip::fill);
    for (const auto changed : {&VisitOnScreen::diagnosesChanged, &VisitOnScreen::patientChanged}) // his age
        connect(&screen, changed, &price_, qOverload<>(&QTimer::start));
    fill();
}

// ---- day and classification

QWidget *frmChtSlip::makeFields()
{
    auto *fields = new QWidget;
    auto *layout = new QHBoxLayout(fields);
    layout->setContentsMargins(6, 4, 6, 4);
    layout->setSpacing(4);
    day_ = new DateField;
    day_->waitForEnd();
    connect(day_, &DateField::dateChosen, this, &frmChtSlip::openDay);
    layout->addWidget(day_);
    const auto combo = [&](const QStringList &texts) {
        auto *combo = new CodeCombo(texts);
        connect(combo, &QComboBox::activated, this, &frmChtSlip::takeFields);
        layout->addWidget(combo, 1);
        return combo;
    };
    insuranceClass_ = combo(InsuranceClass::texts(screen_.policy.wording));
    kind_ = combo(VisitKind::texts(screen_.policy.wording));
    specialCase_ = combo(SpecialCase::texts());
    department_ = combo(Department::texts("00.모든과"));
    for (QWidget *field : QList<QWidget *>{day_, insuranceClass_, kind_, specialCase_, department_})
        field->installEventFilter(this);
    return fields;
}

// Enter walks through the fields and on into the orders. A class is chosen by its number, so anything else is
// an order, but for the dash within a date.
bool frmChtSlip::eventFilter(QObject *field, QEvent *event)
{
    if (event->type() != QEvent::KeyPress) return Pane::eventFilter(field, event);
    const auto *key = static_cast<QKeyEvent *>(event);
    const bool isInDate = field == day_ && key->text() == "-" && !day_->lineEdit()->hasSelectedText();
    if (const QString text = typedText(key); !text.isEmpty() && !text[0].isDigit() && !isInDate) {
        beginCode(text);
        return true;
    }
    if (!isEnter(key)) return Pane::eventFilter(field, event);
    focusNextPrevChild(!(key->modifiers() & Qt::ShiftModifier));
    return true;
}

void frmChtSlip::takeFields()
{
    if (!screen_.visit.isOpen()) return fill();
    screen_.change([this](Visit &visit) {
        visit.kind = kind_->currentIndex();
        visit.specialCase = specialCase_->currentIndex();
        visit.department = Department(department_->currentIndex());
        telling([&] { changeClass(visit, insuranceClass_->currentIndex()); });
    });
}

void frmChtSlip::chooseSpecialCase()
{
    activate();
    specialCase_->setFocus(Qt::TabFocusReason);
}

void frmChtSlip::openDay(const QDate &day)
{
    const Visit &visit = screen_.visit;
    if (!visit.hasPatient() || day.toString("yyyyMMdd") == visit.ymd) return;
    if (screen_.open(visit.chtNo(), day) != VisitOnScreen::Opened) return fill();
    view_->setFocus();
}

// ---- showing

void frmChtSlip::begin()
{
    view_->dropEditing();
    next_.reset();
    placed_ = {};
    refused_.clear();
    sheet_.setRoutine({});
    fill();
    const int column = OrderOptions::read().beginsWithCode ? OrderColumn::Code : OrderColumn::Name;
    view_->goTo(sheet_.rows(), column);
    chooseTyping(view_->row());
    firstColumn_ = column;
}

void frmChtSlip::fill()
{
    const Visit &visit = screen_.visit;
    if (!isEntering_ || view_->isEditing()) sheet_.keepFree(view_->row());
    sheet_.refresh();
    day_->setYmd(visit.ymd);
    insuranceClass_->setCurrentIndex(visit.insuranceClass);
    kind_->setCurrentIndex(visit.kind);
    specialCase_->setCurrentIndex(visit.specialCase);
    department_->setCurrentIndex(visit.department.place());
    price_.start(0); // the keys don't wait for it
}

void frmChtSlip::showPrice()
{
    const Visit &visit = screen_.visit;
    QStringList report;
    if (visit.isProtected) report += visit.isHidden ? "^_^ 보호된 챠트" : "^_^";
    try {
        if (visit.isOpen() && !visit.isHidden && OrderOptions::read().showPrice)
            report += QString("Price(%1)").arg(previewPrice(visit));
    } catch (const std::exception &) {
        report += "Price(?)"; // the save tells why
    }
    if (visit.physiotherapies > 0) report += QString("PT(%1)").arg(visit.physiotherapies);
    QStringList unknown = refused_;
    for (const OrderLine &line : visit.orders.lines())
        if (line.isUnknown) unknown += line.code.toUpper();
    if (!unknown.isEmpty()) report += QString("  %1: 없는 코드입니다.").arg(unknown.join(", "));
    setReport(report.join(' '));
}

// ---- typing

// By an entry, which also says where the keys go.
void frmChtSlip::change(const std::function<void(Visit &)> &step)
{
    const QScopedValueRollback entering(isEntering_, true);
    screen_.change(step);
}

void frmChtSlip::typed(int row, int column)
{
    if (column == OrderColumn::NotClaimed)
        return screen_.change(
            [&](Visit &visit) { visit.orders[row].notClaimed = sheet_.checked(row, column); });
    const Orders before = screen_.visit.orders;
    const QString text = sheet_.text(row, column);
    next_ = understand(row, column, text);
    const bool isGivenUp = next_->dialog == EntryResult::Items; // the search was closed without a choice
    const QString code = text.trimmed().toUpper();
    const bool isWrong = next_->unknown == QStringList{code};
    // What was typed for the next patient goes into no row of this one, nor does it behind a stray letter.
    const bool isNumber =
        isWrong && (screen_.namesPatient(code) || (isBegunElsewhere_ && screen_.namesPatient(code.mid(1))));
    const bool isKept = isNumber || (view_->goesOn() && (isWrong || column == OrderColumn::Name));
    if (next_->refused.isEmpty() && !isGivenUp && !isKept) return;
    next_.reset();
    if (isKept) change([&](Visit &visit) { visit.orders = before; });
    sheet_.refresh(row);
    view_->refuse(isGivenUp ? SheetView::GivenUp : isKept ? SheetView::Kept : SheetView::Marked);
}

void frmChtSlip::enter(int row, int column, const QString &text, const GivenValues &given)
{
    follow(understand(row, column, text, given), row, column);
}

void frmChtSlip::add(const QString &code)
{
    const Visit &visit = screen_.visit;
    if (!visit.isOpen() && !code.startsWith('*')) return;
    if (!visit.hasPatient() && !code.startsWith("**")) return showRoutine(code.mid(1));
    append(OrderColumn::Code, code);
}

void frmChtSlip::write(const QString &text)
{
    if (screen_.visit.isOpen()) append(OrderColumn::Name, text);
}

void frmChtSlip::append(int column, const QString &text)
{
    const Visit &visit = screen_.visit;
    if (visit.isHidden || !view_->finishEditing()) return;
    if (visit.orders.nextFree() > Orders::last) return tell("처방이 가득 찼습니다.", name(), Sign::Warning);
    enter(visit.orders.nextFree(), column, text);
}

bool frmChtSlip::opensUnknown()
{
    const int row = screen_.visit.orders.firstUnknown();
    if (!row || !screen_.visit.isOpen()) return false; // a routine that is only looked at may hold one, too
    activate();
    view_->openKept(row, OrderColumn::Code);
    return true;
}

void frmChtSlip::beginCode(const QString &first)
{
    const Visit &visit = screen_.visit;
    if (!visit.isOpen()) return tell("열린 챠트가 없습니다.", name(), Sign::Warning);
    if (visit.isHidden || !isVisible()) return;
    if (view_->finishEditing()) { // else the keys are back in what was refused
        if (visit.orders.nextFree() > Orders::last)
            return tell("처방이 가득 찼습니다.", name(), Sign::Warning);
        goTo({visit.orders.nextFree(), OrderColumn::Code});
        isBegunElsewhere_ = true;
    }
    QKeyEvent key(QEvent::KeyPress, Qt::Key_unknown, Qt::NoModifier, first);
    QApplication::sendEvent(view_, &key);
}

// In place of the one that was looked at before.
void frmChtSlip::showRoutine(const QString &key)
{
    const EntryResult next = carryOut([&](OrderEntry entry) {
        sheet_.setRoutine(Routine::load(key));
        screen_.change([](Visit &visit) { visit.orders.clear(); });
        return entry.enter(Orders::first, OrderColumn::Code, '*' + key);
    });
    sheet_.refresh();
    goTo(next);
}

void frmChtSlip::repeat(const PastLine &line, bool asOneRow)
{
    if (!screen_.visit.isOpen() || screen_.visit.isHidden || !view_->finishEditing()) return;
    goTo(carryOut([&](OrderEntry entry) { return entry.repeat(line, asOneRow); }));
}

void frmChtSlip::ResyncDeptOrders(Board board, const QList<OrderEntry::Returned> &items)
{
    goTo(carryOut([&](OrderEntry entry) { return entry.replaceBoard(board, items); }));
}

EntryResult frmChtSlip::understand(int row, int column, const QString &text, const GivenValues &given)
{
    EntryResult result = carryOut([&](OrderEntry entry) { return entry.enter(row, column, text, given); });
    if (const std::optional<QString> picked = pick(result, text))
        result = carryOut([&, asked = result.column](OrderEntry entry) {
            return entry.enter(row, asked, *picked,
                               asked == OrderColumn::Usage ? GivenValues{*picked, {}, {}} : given);
        });
    else if (result.dialog != EntryResult::None && column == OrderColumn::Usage)
        result = OrderEntry::pass(screen_.visit, row, column);
    if (!result.note.isEmpty()) keepNote(row, result.note);
    sheet_.refresh(row);
    return result;
}

// What the history doesn't take stays in the slip, to be shortened or tried again.
void frmChtSlip::keepNote(int row, const QString &note)
{
    if (screen_.addNote(note) || !screen_.visit.orders.at(row).isBlank()) return;
    change([&](Visit &visit) { visit.orders[row].name = '/' + note; });
}

static QSet<QString> boardCodes(const Orders &orders)
{
    QSet<QString> codes;
    for (const OrderLine &line : orders.lines())
        if (line.board() != Board::None) codes += line.code;
    return codes;
}

EntryResult frmChtSlip::carryOut(const std::function<EntryResult(OrderEntry)> &entry)
{
    const QSet<QString> ordered = boardCodes(screen_.visit.orders);
    EntryResult result{view_->row(), view_->column()};
    change([&](Visit &visit) {
        try {
            result = entry(OrderEntry(visit, screen_.screens(), placed_));
        } catch (const Failure &failure) {
            result.refused = failure.text;
        }
        const bool isRefused = !result.refused.isEmpty();
        refused_ = isRefused ? result.unknown : QStringList();
        if (isRefused && refused_.isEmpty()) tell(result.refused, name(), Sign::Warning);
        price_.start(0);
    });
    if (!ordered.contains(boardCodes(screen_.visit.orders))) emit boardOrdered();
    return result;
}

// What the user picks where he asked for a choice.
std::optional<QString> frmChtSlip::pick(const EntryResult &asked, const QString &typed)
{
    const OrderLine &line = screen_.visit.orders.at(asked.row);
    switch (asked.dialog) {
    case EntryResult::None: break;
    case EntryResult::Items:
        if (const auto item = ::pick<FrmMediList>(this, typed)) return item->code;
        break;
    case EntryResult::Usage: return pickUsage(line);
    case EntryResult::XrayMethods: return pickXrayMethod(line);
    }
    return {};
}

std::optional<QString> frmChtSlip::pickUsage(const OrderLine &line)
{
    const int c = line.item.itemClass, group = line.item.receiptGroup;
    const bool isDrug = (c >= ItemClass::OralDrug && c <= ItemClass::PrescribedExternalDrug) ||
                        group == ReceiptGroup::OralDrug || group == ReceiptGroup::ExternalDrug;
    // A row without an order hands its usage to the drugs above it.
    frmChtSlip_YB dialog(line.name, line.usage,
                         isDrug || line.code.isEmpty() ? frmChtSlip_YB::Usages : frmChtSlip_YB::SpecialCodes,
                         this);
    if (!dialog.exec()) return {};
    return dialog.code();
}

std::optional<QString> frmChtSlip::pickXrayMethod(const OrderLine &line)
{
    XrayOrder order;
    order.group = line.code.mid(2, 2);
    order.no = line.code.mid(4, 2);
    order.age = screen_.visit.age();
    const int side = std::max(0, line.usage.left(1).toInt());
    order.side = side & 3;
    order.retake = side >= 4;
    order.method = line.usage.mid(1);
    frmXrayYbSel dialog(order, this, screen_.policy.asksForRetake);
    switch (dialog.exec()) {
    case frmXrayYbSel::Accepted: return dialog.order().usage();
    case frmXrayYbSel::Deleted: return QString();
    }
    return {};
}

// ---- where the keys go

// Back from another pane the doctor goes on with a code, or with what was refused. The mouse chooses its own
// cell.
void frmChtSlip::welcomeKeys()
{
    if (view_->hasFocus() && !view_->isEditing() && !QGuiApplication::mouseButtons())
        goTo({view_->row(), firstColumn_});
}

void frmChtSlip::goTo(const EntryResult &next)
{
    view_->setFocus();
    if (view_->isEditing()) return; // what was refused is mended first
    view_->lead(std::min(std::max(next.row, int(Orders::first)), sheet_.rows()), next.column);
    placed_ = next.placed;
}

// Behind the entry in a cell. The text that a code asks for is typed into its row, and one that wasn't taken
// stays to be mended.
void frmChtSlip::follow(const EntryResult &next, int row, int column)
{
    goTo(next);
    if (next.column == OrderColumn::Name && (column != OrderColumn::Name || next.row == row))
        view_->goTo(view_->row(), view_->column());
}

// Where the program has led the keys a new order begins in the free row, and so it does over the head. Dose
// and days are typed on from drug to drug.
bool frmChtSlip::beginTyping(const QString &key)
{
    const Orders &orders = screen_.visit.orders;
    const int row = view_->row(), column = view_->column();
    const bool isHead = row < Orders::first && sheet_.rows() >= Orders::first;
    const bool isFree = !isHead && orders.at(row).isBlank();
    const bool isFinding = key == "^"; // a text, wherever it begins
    if (isFree && !isFinding) return true;
    if (!isHead && !isFree && (view_->isChosen() || (column > OrderColumn::Name && !isFinding))) return true;
    const int next = isFree ? row : orders.nextFree();
    if (next > Orders::last) {
        tell("처방이 가득 찼습니다.", name(), Sign::Warning);
        return false;
    }
    if (isFinding) {
        goTo({.row = next, .column = OrderColumn::Name, .placed = placed_});
        return true;
    }
    static const QRegularExpression beginOfCode("^[-+*?A-Za-z]");
    const bool isCode = key.contains(beginOfCode) && !orders.at(row).isText();
    view_->goTo(next, isCode ? int(OrderColumn::Code) : column);
    return true;
}

void frmChtSlip::walk(int row, int column, bool back)
{
    if (sheet_.rows() < Orders::first) return;
    const std::optional<EntryResult> next = std::exchange(next_, {});
    if (back && column > OrderColumn::Code)
        return view_->goTo(row, std::min(column - 1, int(OrderColumn::Usage)));
    if (back) return row > Orders::first ? view_->goTo(row - 1, column) : department_->setFocus();
    if (row < Orders::first) return goTo({Orders::first, OrderColumn::Code});
    EntryResult passed = OrderEntry::pass(screen_.visit, row, column);
    if (!screen_.visit.orders.at(row).isBlank()) passed.placed = placed_; // a test between two presets
    follow(next.value_or(passed), row, column);
}

// Typing goes on with a text. Only the master's heading over what the insurer is told gives way to that.
void frmChtSlip::chooseTyping(int row)
{
    const OrderLine &line = screen_.visit.orders.at(row);
    bool isHeading = false;
    if (line.item.isForInsurer())
        telling([&] {
            ItemLookup master(screen_.visit);
            const Class_Medi *item = master.find(line.code);
            isHeading = item && item->Nme_Ok == line.name;
        });
    view_->setContinued(isHeading || OrderOptions::read().replaceEverywhere ? 0 : OrderColumn::Name);
}

void frmChtSlip::pressed(int row, int column, QKeyEvent *key)
{
    if (row < Orders::first) return;
    if (isEnter(key) && key->modifiers() & Qt::ControlModifier) {
        key->accept();
        if (!view_->finishEditing()) return;
        next_.reset();
        menus_->insertRow();
    } else if (key->key() == Qt::Key_Delete && !view_->isEditing() && column <= OrderColumn::Usage) {
        key->accept();
        next_ = understand(row, column, {}); // as an emptied cell, whose Enter is still to come
    } else if (key->key() == Qt::Key_Left && !view_->isEditing() && column == OrderColumn::Name &&
               !view_->isChosen()) {
        key->accept();
        goTo({.row = row, .column = OrderColumn::Code, .placed = placed_}); // so a code begins behind a text
    }
}

// ---- mouse

void frmChtSlip::doubleClick(int row, int column)
{
    const OrderLine &line = screen_.visit.orders.at(row);
    if (row < Orders::first) return;
    if (column == OrderColumn::Code && line.item.itemClass != 0) {
        const Prompt question{ClassGroup::of(line.item.itemClass).name +
                                  "을 삭제합니다...................\n\n\n"
                                  " 같은분류을 전부 삭제하려면 'Yes'.\n\n"
                                  " 해당코드만 삭제하려면      'No'.\n\n"
                                  " 삭제하지 않으려면          'Cancel'.",
                              "삭제",
                              {Answer::Yes, Answer::No, Answer::Cancel},
                              Answer::Cancel,
                              Sign::Question};
        const Answer answer = Prompts::current().show(question);
        if (answer == Answer::Yes) menus_->change([](Orders &orders, int row) { orders.clearClass(row); });
        if (answer == Answer::No) enter(row, OrderColumn::Code, {});
    } else if (column == OrderColumn::Name && !line.isBlank() && OrderOptions::read().deleteByName) {
        if (ask("해당줄을 삭제합니다.", "삭제")) enter(row, OrderColumn::Code, {});
    } else if (column <= OrderColumn::Usage) {
        view_->editCell(row, column);
    }
}

void frmChtSlip::showMenu(int row, int column, const QPoint &at)
{
    const Visit &visit = screen_.visit;
    if (row < 1 || !visit.isOpen() || visit.isHidden) return;
    if (row < Orders::first) return openSurchargePanel();
    if ((column == OrderColumn::Dose || column == OrderColumn::Days) && !visit.policy.hasShortcuts) return;
    const OrderLine &line = visit.orders.at(row);
    switch (column) {
    case OrderColumn::Code:
    case OrderColumn::Name: return menus_->openForCode(at);
    case OrderColumn::Dose:
        if (line.dose > 0) menus_->change([](Orders &orders, int row) { ++orders[row].dose; });
        return;
    case OrderColumn::Days:
        if (line.days <= 0) return menus_->openForDays(at, placed_);
        return menus_->change([](Orders &orders, int row) { ++orders[row].days; });
    case OrderColumn::Usage: {
        const auto usage = line.board() == Board::Xray ? pickXrayMethod(line) : pickUsage(line);
        return usage ? follow(understand(row, column, *usage, {*usage, {}, {}}), row, column)
                     : view_->setFocus();
    }
    }
}

void frmChtSlip::openSurchargePanel()
{
    screen_.change([this](Visit &visit) { SimYaPanel(visit, this).exec(); });
    view_->setFocus();
}

void frmChtSlip::openKeypad()
{
    if (!keypad_) keypad_ = new frmCalcPan(*this);
    keypad_->show();
}
