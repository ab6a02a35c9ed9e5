#pragma once
#include <QMap>
#include <QObject>

class QAction;
class QMenu;
class QMenuBar;

// One line of a program's table of commands. It serves the menu, the command bar and the keys. A line without
// an id is a separator in its menu and in the bar.
struct Command {
    QString id;
    QString menu;         // "병원관리(&H)"
    QString caption = {}; // in the menu
    QString key = {};     // "Ctrl+F1"
    QString button = {};  // in the command bar; empty: not there
    QString picture = {}; // the line drawing over it, when the user wants pictures
    bool rare = false;    // leaves the bar first when the window is narrow
};

// The commands of a main window.
//
//     commands_ = new Commands(this, chartCommands);
//     commands_->fill(menuBar());
//     commands_->on("save", [this] { saveChart(); });
//
// A command is grey until on() has given it something to do.
class Commands : public QObject
{
    Q_OBJECT
public:
    Commands(QWidget *window, const QList<Command> &table);

    void on(const QString &id, std::function<void()> opener);
    void run(const QString &id);
    QAction *action(const QString &id) const { return actions_.value(id); } // enabled, checkable, caption
    const QList<Command> &table() const { return table_; }
    void fill(QMenuBar *bar);
    QMenu *menu(const QString &title) const { return menus_.value(title); } // for what isn't in the table

private:
    QList<Command> table_;
    QMap<QString, QAction *> actions_;
    QMap<QString, QMenu *> menus_;
    QMap<QString, std::function<void()>> openers_;
};
