#pragma once
#include "chart/shell/MdiChart.h"
#include "look/pane.h"
#include "look/panearea.h"
#include "look/sheetview.h"
#include "look/tests/innext.h"
#include "look/tests/keeppicture.h"
#include "look/tests/typing.h"
#include "reception/shell/MdiPerson.h"

// A program's main window on a small screen, for tests that go through several.
template <class Main> class SmallScreen : public Main
{
public:
    SmallScreen()
    {
        this->setWindowState(Qt::WindowNoState);
        this->resize(1366, 768);
        this->show();
        toFront();
    }
    void toFront()
    {
        QApplication::setActiveWindow(this);
        QTest::qWait(1);
    }
    Pane *pane(const QString &name) const { return this->area_->pane(name); }
    SheetView *grid(const QString &name) const { return pane(name)->template findChild<SheetView *>(); }
    SheetView *showPane(const QString &name)
    {
        this->layouts_->show(name);
        return grid(name);
    }
    void run(const QString &command) { this->commands_->run(command); }

    // Runs a command and acts in the dialog that it opens.
    template <class Dialog> void run(const QString &command, const std::function<void(Dialog &)> &act)
    {
        inNext<Dialog>([&] { run(command); }, act);
        toFront();
    }
};

inline void enter(SheetView *grid, int row, int column, const QString &text)
{
    grid->setFocus();
    grid->goTo(row, column);
    grid->editCell(row, column);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_A, Qt::ControlModifier);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Backspace);
    type(text);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    QTest::qWait(1);
}

inline QStringList textsOf(const SheetView *grid, int column = 1)
{
    QStringList texts;
    for (int row = 1; row <= grid->sheet()->rows(); ++row) texts += grid->sheet()->text(row, column);
    return texts;
}

// The grid whose column has this title.
inline SheetView *gridWith(const QWidget &window, int column, const QString &title)
{
    for (SheetView *grid : window.findChildren<SheetView *>())
        if (grid->sheet()->columns() >= column && grid->sheet()->column(column).title == title) return grid;
    return nullptr;
}
