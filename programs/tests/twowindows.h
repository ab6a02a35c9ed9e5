#pragma once
#include "chart/shell/MdiChart.h"
#include "look/pane.h"
#include "look/panearea.h"
#include "look/sheetview.h"
#include "look/tests/picture.h"
#include "look/tests/typing.h"
#include "reception/shell/MdiPerson.h"

#include <QTimer>

// Acts in the dialog that a step opens.
template <class Dialog>
void inNext(const std::function<void()> &step, const std::function<void(Dialog &)> &act)
{
    bool isOpened = false;
    QTimer look;
    QObject::connect(&look, &QTimer::timeout, [&] {
        auto *dialog = qobject_cast<Dialog *>(qApp->activeModalWidget());
        if (!dialog || !dialog->isActiveWindow()) return;
        look.stop();
        isOpened = true;
        act(*dialog);
        if (dialog->isVisible()) dialog->QDialog::done(0);
    });
    look.start(10);
    step();
    QVERIFY(isOpened);
}

// The main window of chart or reception on a small screen, for tests that go through both.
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
