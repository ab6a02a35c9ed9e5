#include "fee/frmSumPrice.h"

#include "look/sheetview.h"

#include <QGridLayout>
#include <QHeaderView>
#include <QKeyEvent>

static const QSize plainSize(500, 460), accidentSize(670, 680);

frmSumPrice::frmSumPrice(QWidget *mainWindow) : QWidget(mainWindow, Qt::Tool), formSize_(plainSize)
{
    setWindowTitle("명세서화면 (더블클릭:확대,축소,오른쪽클릭:종료)");
    setAttribute(Qt::WA_ShowWithoutActivating);
    head_ = addSheet(statement_.head);
    head_->setTitles(false);
    head_->hide();
    sums_ = addSheet(statement_.sums);
    lines_ = addSheet(statement_.lines);
    lines_->setRowHeads(true);
    lines_->hide();

    auto *layout = new QGridLayout(this);
    layout->setContentsMargins({});
    layout->setSpacing(4);
    layout->addWidget(sums_, 1, 0);
    layout->addWidget(head_, 0, 0);
    layout->addWidget(lines_, 0, 1, 2, 1);
    resize(plainSize);
}

SheetView *frmSumPrice::addSheet(Sheet &sheet)
{
    auto *view = new SheetView(&sheet);
    connect(view, &SheetView::cellChosen, this, [this] { enlarge(lines_->isHidden()); });
    connect(view, &SheetView::menuWanted, this, &QWidget::hide);
    connect(view, &SheetView::keyPressed, this, [this](int, int, QKeyEvent *key) {
        if (key->key() != Qt::Key_Escape) return;
        key->accept();
        enlarge(false);
        hide();
    });
    return view;
}

void frmSumPrice::setStatement(const ShownStatement &shown)
{
    statement_.show(shown);
    head_->setVisible(statement_.head.rows() > 0);
    head_->setFixedHeight(head_->verticalHeader()->length() + 2);
    const QSize wanted = shown.accidentHead ? accidentSize : plainSize;
    if (std::exchange(formSize_, wanted) != wanted && !isMaximized()) resize(wanted);
    fitWidths();
}

void frmSumPrice::fitWidths()
{
    for (SheetView *view : {head_, sums_})
        view->setMaximumWidth(lines_->isHidden() ? QWIDGETSIZE_MAX : formSize_.width());
}

void frmSumPrice::enlarge(bool on)
{
    lines_->setVisible(on);
    fitWidths();
    if (on)
        showMaximized();
    else
        showNormal();
}

// Esc closes this window, whatever it means in the one it belongs to.
bool frmSumPrice::event(QEvent *event)
{
    if (event->type() != QEvent::ShortcutOverride || static_cast<QKeyEvent *>(event)->key() != Qt::Key_Escape)
        return QWidget::event(event);
    event->accept();
    return true;
}

// At the left of the main window, below its commands, until the user moves it.
void frmSumPrice::showEvent(QShowEvent *event)
{
    const bool moved = testAttribute(Qt::WA_Moved);
    if (parentWidget() && !moved) move(parentWidget()->mapToGlobal(QPoint(0, 61)));
    QWidget::showEvent(event);
}
