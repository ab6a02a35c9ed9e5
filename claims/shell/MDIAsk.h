#pragma once
#include <QMainWindow>
#include <QPointer>

class Commands;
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
    // Puts a screen behind its command. A command without one is disabled.
    template <class Screen> void opens(const QString &command)
    {
        on(command, [this, screen = QPointer<QWidget>()]() mutable {
            if (!screen) screen = add(new Screen);
            bringForward(screen);
        });
    }
    void on(const QString &command, std::function<void()> action);
    QWidget *add(QWidget *screen);
    void bringForward(QWidget *screen);

    Commands *commands_;
    QTabWidget *screens_;
};
