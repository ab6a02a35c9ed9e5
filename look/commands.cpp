#include "look/commands.h"

#include "look/sheetview.h"
#include "platform/prompts.h"

#include <QAction>
#include <QApplication>
#include <QKeyEvent>
#include <QMenuBar>

namespace
{
// A line of text takes Ctrl+Ins for copying, which Ctrl+C does too. Where it is a command, that goes first.
class SecondCopyKey : public QObject
{
public:
    static constexpr QKeyCombination key = Qt::CTRL | Qt::Key_Insert;
    explicit SecondCopyKey(QWidget *window) : QObject(window) { qApp->installEventFilter(this); }

    bool eventFilter(QObject *, QEvent *event) override
    {
        return event->type() == QEvent::ShortcutOverride && QApplication::activeWindow() == parent() &&
               static_cast<QKeyEvent *>(event)->keyCombination() == key;
    }
};
} // namespace

Commands::Commands(QWidget *window, const QList<Command> &table) : QObject(window), table_(table)
{
    for (const Command &command : table) {
        if (command.id.isEmpty()) continue;
        auto *action = new QAction(command.caption.isEmpty() ? command.button : command.caption, this);
        action->setShortcut(QKeySequence(command.key));
        connect(action, &QAction::triggered, this, [this, id = command.id] { run(id); });
        window->addAction(action); // the keys also work while the menu is hidden
        actions_[command.id] = action;
        if (action->shortcut() == QKeySequence(SecondCopyKey::key)) new SecondCopyKey(window);
    }
}

void Commands::on(const QString &id, std::function<void()> opener)
{
    Q_ASSERT_X(actions_.contains(id), "Commands", qPrintable(id));
    openers_[id] = std::move(opener);
}

void Commands::run(const QString &id)
{
    SheetView::finishEditingAnywhere(); // what is still being typed belongs to what the command works on
    if (openers_.contains(id))
        openers_[id]();
    else
        tell("아직 쓸 수 없는 기능입니다.", actions_[id]->text());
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
