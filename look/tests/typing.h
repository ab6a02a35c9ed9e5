#pragma once
#include <QApplication>
#include <QInputMethodEvent>
#include <QTest>

// Whether an input method would compose Hangul there.
inline bool takesHangul(QWidget *field = QApplication::focusWidget())
{
    QInputMethodQueryEvent query(Qt::ImEnabled);
    QApplication::sendEvent(field, &query);
    return query.value(Qt::ImEnabled).toBool();
}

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

// Into whatever has the focus: press(Qt::Key_Return, 2), press(Qt::CTRL | Qt::Key_F1).
inline void press(QKeyCombination key, int times = 1)
{
    for (int i = 0; i < times; ++i)
        QTest::keyClick(QApplication::focusWidget(), key.key(), key.keyboardModifiers());
}

// Field after field, with "|" between them: Enter follows each.
inline void typeFields(const QString &texts)
{
    for (const QString &text : texts.split('|')) {
        type(text);
        press(Qt::Key_Return);
    }
}
