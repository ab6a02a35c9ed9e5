#include "fee/frmSumPrice.h"

#include "look/sheetview.h"

#include <QHBoxLayout>
#include <QKeyEvent>

frmSumPrice::frmSumPrice(QWidget *mainWindow) : QWidget(mainWindow, Qt::Tool)
{
    setWindowTitle("명세서화면 (더블클릭:확대,축소,오른쪽클릭:종료)");
    setAttribute(Qt::WA_ShowWithoutActivating);
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins({});
    layout->setSpacing(4);
    sums_ = addSheet(statement_.sums);
    lines_ = addSheet(statement_.lines);
    lines_->setRowHeads(true);
    lines_->hide();
    resize(500, 460);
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
    layout()->addWidget(view);
    return view;
}

void frmSumPrice::setStatement(const PricedStatement &priced, int insuranceClass)
{
    statement_.show(priced, insuranceClass);
}

void frmSumPrice::enlarge(bool on)
{
    lines_->setVisible(on);
    sums_->setMaximumWidth(on ? 500 : QWIDGETSIZE_MAX);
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
