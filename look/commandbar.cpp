#include "look/commandbar.h"

#include "look/commands.h"
#include "look/linedrawing.h"
#include "look/theme.h"

#include <QAbstractButton>
#include <QAction>
#include <QMenu>
#include <QPainter>

using Theme::Hue;

static const int lineHeight = 18, sidePadding = 9;

namespace
{
class CommandButton : public QAbstractButton
{
public:
    explicit CommandButton(const Command &command) : command_(command)
    {
        setText(command.button);
        // A command that stands in no menu says its whole caption here.
        const QString tip =
            command.menu.isEmpty() && !command.caption.isEmpty() ? command.caption : command.button;
        setToolTip(command.key.isEmpty() ? tip : QString("%1 (%2)").arg(tip, command.key));
        setFocusPolicy(Qt::NoFocus);
        setAttribute(Qt::WA_Hover);
    }
    CommandButton(const Command &command, QAction *action) : CommandButton(command)
    {
        connect(this, &QAbstractButton::clicked, action, &QAction::trigger);
        setEnabled(action->isEnabled());
        connect(action, &QAction::changed, this, [this, action] { setEnabled(action->isEnabled()); });
    }

    void setPictureSize(int pixels)
    {
        picture_ = pixels;
        updateGeometry();
        update();
    }

    QSize sizeHint() const override
    {
        const int text = qMax(QFontMetrics(Theme::font(12)).horizontalAdvance(command_.button),
                              QFontMetrics(Theme::font(11)).horizontalAdvance(command_.key));
        return {qMax(text, picture_) + 2 * sidePadding, 15 + 2 * lineHeight + (picture_ ? picture_ + 2 : 0)};
    }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        if (isDown() || underMouse())
            painter.fillRect(rect(), Theme::colour(isDown() ? Hue::Selected : Hue::Head));
        int top = 7;
        if (picture_) {
            drawLineDrawing(painter, command_.picture,
                            QRect((width() - picture_) / 2, top, picture_, picture_),
                            Theme::colour(isEnabled() ? Hue::Quiet : Hue::Frame));
            top += picture_ + 2;
        }
        painter.setFont(Theme::font(11));
        painter.setPen(Theme::colour(isEnabled() ? Hue::Quiet : Hue::Faint));
        painter.drawText(QRect(0, top, width(), lineHeight), Qt::AlignCenter, command_.key);
        painter.setFont(Theme::font(12));
        painter.setPen(Theme::colour(isEnabled() ? Hue::Ink : Hue::Faint));
        painter.drawText(QRect(0, top + lineHeight, width(), lineHeight), Qt::AlignCenter, command_.button);
    }

private:
    Command command_;
    int picture_ = 0;
};

class Separator : public QWidget
{
public:
    QSize sizeHint() const override { return {9, 50}; }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter(this).fillRect(width() / 2, 10, 1, height() - 20, Theme::colour(Hue::Rule));
    }
};
} // namespace

CommandBar::CommandBar(Commands *commands, QWidget *parent) : QToolBar(parent)
{
    setMovable(false);
    setContextMenuPolicy(Qt::PreventContextMenu);
    auto *margin = new QWidget;
    margin->setFixedWidth(4);
    addWidget(margin);
    addMenus(commands);
    bool separate = false;
    for (const Command &command : commands->table()) {
        if (command.id.isEmpty()) separate = !byId_.isEmpty();
        if (command.button.isEmpty()) continue;
        if (std::exchange(separate, false)) addWidget(new Separator);
        auto *button = new CommandButton(command, commands->action(command.id));
        byId_[command.id] = int(entries_.size());
        entries_ += {addWidget(button), button, command.rare};
    }
}

// "폼 설정(&F)" becomes 폼설정 under Alt+F.
void CommandBar::addMenus(Commands *commands)
{
    QStringList titles;
    for (const Command &command : commands->table())
        if (!command.menu.isEmpty() && !titles.contains(command.menu)) titles += command.menu;
    for (const QString &title : titles) {
        auto *button = new CommandButton({.id = {},
                                          .menu = title,
                                          .key = QKeySequence::mnemonic(title).toString(),
                                          .button = title.section('(', 0, 0).remove(' '),
                                          .picture = "menu"});
        button->setShortcut(QKeySequence::mnemonic(title));
        connect(button, &QAbstractButton::clicked, this,
                [=] { commands->menu(title)->popup(button->mapToGlobal(QPoint(0, button->height()))); });
        entries_ += {addWidget(button), button, false, false};
    }
    menus_ = int(titles.size());
}

void CommandBar::setMenusShown(bool shown)
{
    for (int i = 0; i < menus_; ++i) entries_[i].wanted = shown;
    fit();
}

void CommandBar::setButtonShown(const QString &id, bool shown)
{
    if (!byId_.contains(id)) return;
    entries_[byId_[id]].wanted = shown;
    fit();
}

QPoint CommandBar::below(const QString &id) const
{
    const QWidget *button = entries_[byId_.value(id)].button;
    return button->mapToGlobal(QPoint(0, button->height()));
}

void CommandBar::setPictureSize(int pixels)
{
    for (const Entry &entry : entries_) static_cast<CommandButton *>(entry.button)->setPictureSize(pixels);
    fit();
}

void CommandBar::resizeEvent(QResizeEvent *event)
{
    QToolBar::resizeEvent(event);
    fit();
}

// A narrow window keeps what every visit needs: the rare commands leave first, then the last ones. They stay
// in the menu.
void CommandBar::fit()
{
    int free = width() - 8;
    for (const QAction *action : actions()) {
        const QWidget *widget = widgetForAction(const_cast<QAction *>(action));
        const auto entry = std::find_if(entries_.begin(), entries_.end(),
                                        [&](const Entry &e) { return e.button == widget; });
        if (entry == entries_.end() || entry->wanted) free -= widget->sizeHint().width();
    }
    for (const bool rare : {true, false})
        for (auto entry = entries_.rbegin(); entry != entries_.rend(); ++entry) {
            if (entry->rare != rare) continue;
            const bool leaves = entry->wanted && free < 0;
            if (leaves) free += entry->button->sizeHint().width();
            entry->place->setVisible(entry->wanted && !leaves);
        }
}
