#include "visit/panes/frmCalcPan.h"

#include "look/sheetview.h"
#include "look/theme.h"
#include "visit/panes/frmChtSlip.h"
#include "visit/panes/slipmenus.h"

#include <QApplication>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMenu>
#include <QPushButton>

static const char *const keys[7][4] = {{"7", "8", "9", "/"},
                                       {"4", "5", "6", "*"},
                                       {"1", "2", "3", "-"},
                                       {"0", ".", "<--", "+"},
                                       {"Space", "?", "감추기", "Enter"},
                                       {"Cls", "▲", "Home", "저장"},
                                       {"◀", "▼", "▶", "대기자"}};

frmCalcPan::frmCalcPan(frmChtSlip &slip)
    : QWidget(&slip, Qt::Tool | Qt::WindowDoesNotAcceptFocus), slip_(slip)
{
    setWindowTitle("마우스 자판");
    setAttribute(Qt::WA_ShowWithoutActivating);
    auto *layout = new QGridLayout(this);
    layout->setContentsMargins(8, 8, 8, 8);
    layout->setSpacing(4);
    for (int row = 0; row < 7; ++row)
        for (int column = 0; column < 4; ++column) {
            const QString key = keys[row][column];
            auto *button = new QPushButton(key);
            button->setFocusPolicy(Qt::NoFocus);
            button->setFixedWidth(64);
            connect(button, &QPushButton::clicked, this, [this, key] { press(key); });
            layout->addWidget(button, row, column);
        }
}

// Beside the columns in which it types.
void frmCalcPan::showEvent(QShowEvent *event)
{
    const QWidget *view = slip_.view();
    if (!event->spontaneous() && !testAttribute(Qt::WA_Moved))
        move(view->mapToGlobal(view->rect().bottomRight()) - QPoint(width() + 16, height() + 48));
}

void frmCalcPan::press(const QString &key)
{
    SheetView *view = slip_.view();
    const bool types = key == "Space" || key == "<--" || (key.size() == 1 && key[0].unicode() < 128);
    if (key == "감추기") return hide();
    // What was typed belongs to this patient and this cell.
    if (!types && key != "Enter" && !view->finishEditing()) return;
    if (key == "Home") return emit slip_.patientWanted();
    if (key == "대기자") return emit slip_.nextPatientWanted();
    if (key == "저장") return emit slip_.saveWanted();

    if (view->sheet()->rows() < Orders::first) return; // no visit, or one that hides its orders
    if (view->row() < Orders::first) view->goTo(Orders::first, std::max(view->column(), 1));
    if (!view->isEditing()) view->setFocus();
    if (key == "▲" || key == "▼") return step(key == "▲" ? -1 : 1, 0);
    if (key == "◀" || key == "▶") return step(0, key == "◀" ? -1 : 1);
    if (key == "Cls") return showMenu();
    if (key == "Enter") return enter();

    if (view->column() > OrderColumn::Usage) return;
    key == "<--" ? removeLast() : type(key == "Space" ? " " : key);
}

// The cell's text goes on until Enter, as it does on a calculator.
static QLineEdit *editorOf(SheetView *view)
{
    if (!view->isEditing()) view->editCell(view->row(), view->column());
    auto *line = qobject_cast<QLineEdit *>(view->indexWidget(view->currentIndex()));
    if (line) line->end(false);
    return line;
}

void frmCalcPan::type(const QString &text)
{
    if (QLineEdit *line = editorOf(slip_.view())) line->insert(text);
}

void frmCalcPan::removeLast()
{
    if (QLineEdit *line = editorOf(slip_.view())) line->backspace();
}

void frmCalcPan::enter()
{
    QKeyEvent key(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
    QApplication::sendEvent(slip_.view(), &key);
}

void frmCalcPan::step(int rows, int columns)
{
    SheetView *view = slip_.view();
    view->goTo(std::clamp(view->row() + rows, int(Orders::first), view->sheet()->rows()),
               std::clamp(view->column() + columns, 1, view->sheet()->columns()));
}

void frmCalcPan::showMenu()
{
    QMenu menu;
    slip_.menus()->fillForKeypad(menu);
    menu.exec(QCursor::pos());
    slip_.view()->setFocus();
}
