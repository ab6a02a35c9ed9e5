#include "foundation/dialogs/pickdialog.h"

#include "look/fields.h"
#include "look/sheetview.h"

#include <QApplication>
#include <QComboBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPushButton>

PickDialog::PickDialog(const QString &title, const QList<Sheet::Column> &columns, QWidget *parent)
    : Dialog(title, parent), sheet_(columns), view_(new SheetView(&sheet_))
{
    view_->setFramed(true);
    connect(view_, &SheetView::cellChosen, this, &QDialog::accept);
    addWayOut("종료(Esc)")->setAutoDefault(false); // Enter belongs to the list
}

void PickDialog::follow(const QList<QWidget *> &fields)
{
    fields_ = fields;
    for (QWidget *field : fields) {
        field->installEventFilter(this);
        if (auto *line = qobject_cast<QLineEdit *>(field))
            connect(line, &QLineEdit::textEdited, this, [this, line] { begin(line); });
        if (auto *combo = qobject_cast<QComboBox *>(field))
            connect(combo, &QComboBox::activated, this, [this, combo] { begin(combo); });
    }
}

// A click ends the syllable that is still being composed. The row under the mouse stays the one that was
// meant.
static bool isPressedOn(const SheetView &list)
{
    const QPoint at = list.viewport()->mapFromGlobal(QCursor::pos());
    return QApplication::mouseButtons() && list.viewport()->rect().contains(at) && list.indexAt(at).isValid();
}

void PickDialog::begin(QWidget *field)
{
    if (isPressedOn(*view_)) return;
    for (QWidget *other : std::as_const(fields_)) {
        if (combines_ || other == field) continue;
        if (auto *line = qobject_cast<QLineEdit *>(other)) line->clear();
        if (auto *combo = qobject_cast<QComboBox *>(other)) combo->setCurrentIndex(0);
    }
    search();
}

void PickDialog::list(const QList<QStringList> &rows)
{
    sheet_.setTexts(rows);
    view_->setEmptyText("찾은 자료가 없습니다.");
}

int PickDialog::pickedRow() const { return view_->row() - 1; }

bool PickDialog::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() != QEvent::KeyPress) return false;
    const bool isText = qobject_cast<QLineEdit *>(watched);
    switch (static_cast<QKeyEvent *>(event)->key()) {
    case Qt::Key_Return:
    case Qt::Key_Enter: enter(isText); return true;
    case Qt::Key_Up:
    case Qt::Key_Down:
    case Qt::Key_PageUp:
    case Qt::Key_PageDown:
        if (!isText) return false;
        finishSyllable();
        QCoreApplication::sendEvent(view_, event);
        return true;
    default: return false;
    }
}

void PickDialog::enter(bool fromText)
{
    finishSyllable();
    if (view_->row()) return accept();
    if (!sheet_.rows()) search();
    goToFirst();
    if (view_->row() && !fromText)
        view_->setFocus(); // the arrow keys mean something else in a combo or a tree
}

void PickDialog::goToFirst()
{
    if (sheet_.rows()) view_->goTo(1, 1);
}
