#include "chart/slip/frmCalcPan.h"

#include "chart/slip/frmChtSlip.h"
#include "chart/slip/slipmenus.h"
#include "look/sheetview.h"
#include "look/theme.h"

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
    : QWidget(&slip, Qt::Tool | Qt::WindowStaysOnTopHint | Qt::WindowDoesNotAcceptFocus), slip_(slip)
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

void frmCalcPan::press(const QString &key)
{
    if (key == "감추기") return hide();
    if (key == "Home") return emit slip_.patientWanted();
    if (key == "대기자") return emit slip_.nextPatientWanted();
    SheetView *view = slip_.view();
    if (view->row() < 1 || view->column() > OrderColumn::Usage) return;
    if (view->row() < Orders::first) view->goTo(Orders::first, view->column());

    if (key == "저장") {
        view->finishEditing();
        emit slip_.saveWanted();
    } else if (key == "Cls")
        showMenu();
    else if (key == "Enter")
        enter();
    else if (key == "<--")
        removeLast();
    else if (key == "▲" || key == "▼")
        move(key == "▲" ? -1 : 1, 0);
    else if (key == "◀" || key == "▶")
        move(0, key == "◀" ? -1 : 1);
    else
        type(key == "Space" ? " " : key);
}

// The cell's text goes on until Enter, as it does on a calculator.
static QLineEdit *editorOf(SheetView *view)
{
    if (!view->isEditing()) {
        view->setFocus();
        view->editCell(view->row(), view->column());
    }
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
    SheetView *view = slip_.view();
    QWidget *editor = view->isEditing() ? view->indexWidget(view->currentIndex()) : nullptr;
    QKeyEvent key(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
    QApplication::sendEvent(editor ? editor : view, &key);
}

void frmCalcPan::move(int rows, int columns)
{
    SheetView *view = slip_.view();
    view->finishEditing();
    view->goTo(std::clamp(view->row() + rows, int(Orders::first), view->sheet()->rows()),
               std::max(view->column() + columns, 1));
    view->setFocus();
}

void frmCalcPan::showMenu()
{
    QMenu menu;
    slip_.menus()->fillForKeypad(menu);
    menu.exec(QCursor::pos());
    slip_.view()->setFocus();
}
