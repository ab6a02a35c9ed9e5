#include "visit/panes/labpanel.h"

#include "look/fields.h"
#include "look/sheetview.h"
#include "platform/prompts.h"
#include "visit/claimlines.h"
#include "visit/panes/visitonscreen.h"

#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QSplitter>

LabPanel::LabPanel(VisitOnScreen &screen)
    : screen_(screen), itemView_(new SheetView(&items_)), resultView_(new SheetView(&results_))
{
    auto *positions = new QHBoxLayout;
    positions->setContentsMargins(6, 4, 6, 4);
    positions->setSpacing(4);
    positions->addWidget(new QLabel("Position"));
    const QMap<Board, QString> names{
        {Board::Lab, "Lab"}, {Board::Xray, "XRay"}, {Board::Physiotherapy, "Phy"}};
    for (const Board board : allBoards) {
        auto *button = new QPushButton(names[board]);
        connect(button, &QPushButton::clicked, this, [this, board] { showSection(board); });
        positions->addWidget(button);
    }
    positions->addStretch();

    auto *lists = new QSplitter(Qt::Vertical);
    lists->addWidget(itemView_);
    lists->addWidget(resultView_);
    lists->setSizes({300, 200});
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addLayout(positions);
    layout->addWidget(lists, 1);
    setFocusProxy(itemView_);

    itemView_->setTitles(false);
    itemView_->setRowHeads(true);
    itemView_->setEmptyText("검사 항목이 없습니다.");
    resultView_->setEmptyText("검사 기록이 없습니다.");
    connect(itemView_, &SheetView::cellClicked, this, [this](int row, int column) {
        const BoardItem *item = items_.itemAt(row);
        if (item && column == LabItemSheet::Name) emit itemClicked(BoardItem(*item));
    });
    connect(itemView_, &SheetView::keyPressed, this, [this](int row, int, QKeyEvent *key) {
        if (!isEnter(key) && key->key() != Qt::Key_Space) return;
        key->accept();
        const BoardItem *item = items_.itemAt(row);
        if (item && !isHeld(key)) emit itemClicked(BoardItem(*item));
    });
    connect(&screen, &VisitOnScreen::opened, this, [this] {
        ordered_.clear();
        showsSection_ = false;
        read();
    });
    connect(&screen, &VisitOnScreen::ordersChanged, this, &LabPanel::showOrders);
}

void LabPanel::showEvent(QShowEvent *event)
{
    QWidget::showEvent(event);
    items_.rows() ? showOrders() : read();
}

void LabPanel::read()
{
    const Visit &visit = screen_.visit;
    QList<LabRecord> records;
    QList<BoardItem> items;
    QStringList troubles;
    const auto attempt = [&](const std::function<void()> &reading) {
        try {
            reading();
        } catch (const DbError &error) {
            if (!troubles.contains(error.text)) troubles += error.text;
        }
    };
    attempt([&] { items = BoardItems::current().all(); });
    if (visit.hasPatient())
        for (const Board board : allBoards)
            attempt([&] { records += LabRecord::ofPatient(board, visit.chtNo()); });
    // The doctor keeps her place: moved to an ordered item, her next Enter would withdraw it.
    const int top = itemView_->rowAt(0) + 1, row = itemView_->row(), column = itemView_->column();
    items_.show(items, records, visit.ymd);
    items_.mark(ordered_);
    results_.show(records);
    itemView_->scrollToTop();
    if (showsSection_) {
        showAtTop(top);
        itemView_->goTo(row, column);
    }
    showOrders();
    if (!troubles.isEmpty()) tell(troubles.join('\n'), "검사의뢰", Sign::Warning);
}

// Spelling the orders out takes reading, which nobody waits for while the panel is out of sight.
void LabPanel::showOrders()
{
    if (!isVisible()) return;
    if (!std::exchange(showsSection_, true)) showSection(section_);
    const Visit &visit = screen_.visit;
    ordered_.clear();
    try {
        if (visit.isOpen())
            for (const OrderLine &order : expandOrders(visit).boards)
                ordered_ += LabRecord::askedBy(order, visit);
    } catch (const DbError &) {
        // The price beside the slip fails alike, and the save tells why.
    }
    const int newlyOrdered = items_.mark(ordered_);
    if (window()->focusWidget() != itemView_)
        showAtTop(newlyOrdered); // not away from under the doctor's hand
}

void LabPanel::showSection(Board board)
{
    section_ = board;
    showAtTop(items_.headingOf(board));
}

// There it stays in view, however low the panel turns out once it is laid out.
void LabPanel::showAtTop(int row)
{
    if (!row) return;
    itemView_->goTo(row, LabItemSheet::Name);
    itemView_->scrollTo(itemView_->currentIndex(), QAbstractItemView::PositionAtTop);
}
