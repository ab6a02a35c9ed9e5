#pragma once
#include <QApplication>
#include <QInputMethodEvent>
#include <QTest>

// Letter by letter into whatever has the focus: Latin by keys, Hangul as the input method hands it over.
inline void type(const QString &text)
{
    for (const QChar letter : text)
        if (letter.unicode() < 128) {
            QTest::keyClick(QApplication::focusWidget(), letter.toLatin1());
        } else {
            QInputMethodEvent event;
            event.setCommitString(letter);
            QApplication::sendEvent(QApplication::focusWidget(), &event);
        }
}
