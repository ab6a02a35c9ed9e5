#pragma once
#include "look/commands.h"

#include <QMainWindow>
#include <QPointer>

class QTabWidget;

// The main window of the claims program. Its screens stand behind tabs, each of them once, from when it is
// opened until it is closed.
class MDIAsk : public QMainWindow
{
    Q_OBJECT
public:
    MDIAsk();

protected:
    void closeEvent(QCloseEvent *event) override;

private:
    // Puts a screen behind its command.
    template <class Screen> void opens(const QString &command)
    {
        commands_->on(command, [this, screen = QPointer<QWidget>()]() mutable {
            if (!screen) screen = add(new Screen);
            bringForward(screen);
        });
    }
    QWidget *add(QWidget *screen);
    void bringForward(QWidget *screen);

    Commands *commands_;
    QTabWidget *screens_;
};
