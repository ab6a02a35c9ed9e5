#pragma once
#include <QKeyEvent>
#include <QWidget>

// Where Home is the key of a command, the window's fields leave it to that: a line of text would keep it.
class HomeKey : public QObject
{
public:
    static void passOn(QWidget *field) { field->installEventFilter(new HomeKey(field)); }

private:
    using QObject::QObject;

    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() != QEvent::ShortcutOverride) return false;
        const auto *key = static_cast<QKeyEvent *>(event);
        return key->key() == Qt::Key_Home && !key->modifiers();
    }
};
