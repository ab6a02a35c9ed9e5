#include "look/commands.h"

#include "look/sheetview.h"

#include <QAction>
#include <QApplication>
#include <QKeyEvent>
#include <QMenuBar>

namespace
{
// A line of text takes Ctrl+Ins for copying and Ctrl+E for its end, which Ctrl+C and End do too. Where such a
// key is a command, that goes first.
class SecondEditKey : public QObject
{
public:
    static constexpr QKeyCombination keys[] = {Qt::CTRL | Qt::Key_Insert, Qt::CTRL | Qt::Key_E};
    SecondEditKey(QWidget *window, QKeyCombination key) : QObject(window), key_(key)
    {
        qApp->installEventFilter(this);
    }

    bool eventFilter(QObject *, QEvent *event) override
    {
        return event->type() == QEvent::ShortcutOverride && QApplication::activeWindow() == parent() &&
               static_cast<QKeyEvent *>(event)->keyCombination() == key_;
    }

private:
    const QKeyCombination key_;
};
} // namespace

Commands::Commands(QWidget *window, const QList<Command> &table) : QObject(window), table_(table)
{
    for (const Command &command : table) {
        if (command.id.isEmpty()) continue;
        auto *action = new QAction(command.caption.isEmpty() ? command.button : command.caption, this);
        action->setShortcut(QKeySequence(command.key));
        action->setEnabled(false);
        connect(action, &QAction::triggered, this, [this, id = command.id] { run(id); });
        window->addAction(action); // the keys also work while the menu is hidden
        actions_[command.id] = action;
        for (const QKeyCombination key : SecondEditKey::keys)
            if (action->shortcut() == QKeySequence(key)) new SecondEditKey(window, key);
    }
}

void Commands::on(const QString &id, std::function<void()> opener)
{
    Q_ASSERT_X(actions_.contains(id), "Commands", qPrintable(id));
    openers_[id] = std::move(opener);
    actions_[id]->setEnabled(true);
}

void Commands::run(const QString &id)
{
    Q_ASSERT_X(openers_.contains(id), "Commands", qPrintable(id));
    // What is still being typed belongs to what the command works on. Only the way out is open at any time.
    auto *window = static_cast<QWidget *>(parent());
    if (id == "exit" || SheetView::finishEditingAnywhere(window)) openers_[id]();
}

void Commands::fill(QMenuBar *bar)
{
    for (const Command &command : table_) {
        if (command.menu.isEmpty()) continue;
        QMenu *&menu = menus_[command.menu];
        if (!menu) menu = bar->addMenu(command.menu);
        if (command.id.isEmpty())
            menu->addSeparator();
        else if (!command.caption.isEmpty())
            menu->addAction(actions_[command.id]);
    }
}
