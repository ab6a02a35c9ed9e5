#include "look/dialog.h"

#include "look/sheetview.h"
#include "look/theme.h"
#include "look/typeahead.h"

#include <QHBoxLayout>
#include <QPushButton>
#include <QRegularExpression>

Dialog::Dialog(const QString &title, QWidget *parent)
    : QDialog(parent), body_(new QVBoxLayout), buttons_(new QHBoxLayout)
{
    setWindowTitle(title);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(16, 16, 16, 16);
    layout->setSpacing(12);
    layout->addLayout(body_, 1);
    layout->addLayout(buttons_);
    body_->setSpacing(12);
    buttons_->setSpacing(6);
    buttons_->addStretch();
}

int Dialog::exec() { return execWithTypeAhead(*this); }

void Dialog::done(int result)
{
    emit ending();
    QDialog::done(result);
}

static QKeySequence keyIn(const QString &text)
{
    static const QRegularExpression brackets(R"(\(([^()&]+)\)\s*$)");
    return QKeySequence(brackets.match(text).captured(1));
}

void Dialog::setText(QPushButton *button, const QString &text)
{
    button->setText(text);
    if (!text.contains('&')) button->setShortcut(keyIn(text));
}

QPushButton *Dialog::addButton(const QString &text, std::function<void()> done)
{
    auto *button = new QPushButton(this);
    button->setProperty("tall", true);
    setText(button, text);
    connect(button, &QPushButton::clicked, this, [done = std::move(done)] {
        if (SheetView::finishEditingAnywhere()) done(); // a key presses the button without leaving the cell
    });
    buttons_->addWidget(button);
    return button;
}

QPushButton *Dialog::addMain(const QString &text, std::function<void()> done)
{
    QPushButton *button = addButton(
        text, done ? std::move(done) : [this] { accept(); });
    button->setDefault(true);
    Theme::mark(button, "role", "main");
    return button;
}

QPushButton *Dialog::addWayOut(const QString &text, std::function<void()> done)
{
    if (done) return addButton(text, std::move(done));
    QPushButton *button = addButton(text, [] {});
    connect(button, &QPushButton::clicked, this, &QDialog::reject); // also when an entry is refused
    button->setFocusPolicy(Qt::TabFocus);
    // The dialog itself answers Esc, when nothing in it has a use for the key.
    if (button->shortcut() == QKeySequence(Qt::Key_Escape)) button->setShortcut({});
    return button;
}
