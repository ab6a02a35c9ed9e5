#pragma once
#include <QApplication>
#include <QDialog>
#include <QTest>
#include <QTimer>

// Acts in the dialog that a step opens.
template <class Dialog>
void inNext(const std::function<void()> &step, const std::function<void(Dialog &)> &act)
{
    bool isOpened = false;
    QTimer look;
    QObject::connect(&look, &QTimer::timeout, [&] {
        auto *dialog = qobject_cast<Dialog *>(qApp->activeModalWidget());
        if (!dialog || !dialog->isActiveWindow() || !dialog->focusWidget()) return;
        look.stop();
        isOpened = true;
        act(*dialog);
        if (dialog->isVisible()) dialog->QDialog::done(0);
    });
    look.start(10);
    step();
    QVERIFY(isOpened);
}
