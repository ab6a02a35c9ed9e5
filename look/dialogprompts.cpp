#include "look/dialogprompts.h"

#include "look/dialog.h"
#include "look/fields.h"
#include "look/theme.h"
#include "look/typeahead.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPainter>
#include <QPushButton>
#include <QVBoxLayout>

using Theme::Hue;

static const int longestLine = 560;
static const int titleBarExtras = 110; // its icon and buttons

namespace
{
class SignMark : public QWidget
{
public:
    explicit SignMark(Sign sign) : sign_(sign) { setFixedSize(28, 28); }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(Qt::NoPen);
        painter.setBrush(Theme::colour(sign_ == Sign::Warning ? Hue::Error : Hue::Accent));
        painter.drawEllipse(rect());
        painter.setPen(Theme::colour(Hue::Surface));
        painter.setFont(Theme::font(18, true));
        painter.drawText(rect(), Qt::AlignCenter,
                         sign_ == Sign::Question  ? "?"
                         : sign_ == Sign::Warning ? "!"
                                                  : "i");
    }

private:
    Sign sign_;
};

// Y and N answer without Alt, as people have done it for years.
//
// It may come while somebody types on for the next patient, and that is no answer to it. So after other text
// no key is one until they have rested. Enter and the space bar don't answer a question before he can have
// read it, but at once a notice, which has nothing to answer, and a question that proposes to change nothing.
class Message : public Dialog
{
public:
    static inline int keysTaken = 0;
    Message(const Prompt &prompt, QWidget *parent)
        : Dialog(prompt.title, parent),
          wayOut_(prompt.buttons.contains(Answer::Cancel) ? Answer::Cancel : prompt.safe),
          isAsking_(prompt.sign == Sign::Question || prompt.sign == Sign::Warning),
          isToBeRead_(prompt.sign == Sign::Warning || (isAsking_ && prompt.safe != Answer::Cancel))
    {
        installEventFilter(this);
    }
    // A question that proposes Yes has no way out: Esc wants neither that nor what No does.
    void reject() override
    {
        if (wayOut_ != Answer::Yes) done(int(wayOut_));
    }

protected:
    void showEvent(QShowEvent *event) override
    {
        Dialog::showEvent(event);
        shown_.start();
    }
    bool eventFilter(QObject *, QEvent *event) override
    {
        return event->type() == QEvent::KeyPress && isTypedOn(*static_cast<QKeyEvent *>(event));
    }
    void keyPressEvent(QKeyEvent *key) override
    {
        if (QPushButton *button = buttonOf(key->text())) return button->click();
        Dialog::keyPressEvent(key);
    }

private:
    QPushButton *buttonOf(const QString &letter) const
    {
        for (auto *button : findChildren<QPushButton *>())
            if (!letter.isEmpty() && button->text().contains("&" + letter.toUpper())) return button;
        return nullptr;
    }
    bool isTypedOn(const QKeyEvent &key)
    {
        const bool presses = isEnter(&key) || key.key() == Qt::Key_Space, isText = !typedText(&key).isEmpty();
        const bool isStep = !isAsking_ && (key.key() == Qt::Key_Up || key.key() == Qt::Key_Down); // in a list
        const bool isTaken = isText && !buttonOf(key.text());
        if (isTaken) ++keysTaken;
        if (isStep || isTaken) typed_.start();
        const bool isTyping = typed_.isValid() && typed_.elapsed() < 1000;
        return (isTyping && (presses || isText)) || (isToBeRead_ && presses && shown_.elapsed() < 500);
    }

    const Answer wayOut_;
    const bool isAsking_, isToBeRead_;
    QElapsedTimer shown_, typed_;
};
} // namespace

static QString wording(Answer answer)
{
    switch (answer) {
    case Answer::Ok: return "확 인";
    case Answer::Cancel: return "취 소";
    case Answer::Yes: return "예(&Y)";
    case Answer::No: return "아니오(&N)";
    }
    return {};
}

int DialogPrompts::keysTaken() { return Message::keysTaken; }

Dialog *DialogPrompts::message(const Prompt &prompt, QWidget *parent)
{
    auto *dialog = new Message(prompt, parent);
    dialog->layout()->setContentsMargins(12, 12, 10, 10);
    dialog->layout()->setSpacing(8);
    dialog->layout()->setSizeConstraint(QLayout::SetFixedSize);
    if (prompt.title.isEmpty()) dialog->setWindowTitle(QApplication::applicationDisplayName());
    auto *line = new QHBoxLayout;
    line->setSpacing(21);
    if (prompt.sign != Sign::None) line->addWidget(new SignMark(prompt.sign), 0, Qt::AlignTop);
    auto *text = new QLabel(prompt.text);
    text->setTextFormat(Qt::PlainText);
    text->setAlignment(Qt::AlignLeft | Qt::AlignTop);
    if (text->sizeHint().width() > longestLine) {
        text->setWordWrap(true);
        text->setFixedWidth(longestLine);
    }
    line->addWidget(text, 1);
    dialog->body()->addLayout(line);
    dialog->body()->addStrut(dialog->fontMetrics().horizontalAdvance(prompt.title) + titleBarExtras);
    for (const Answer answer : prompt.buttons) {
        QPushButton *button =
            dialog->addButton(wording(answer), [dialog, answer] { dialog->done(int(answer)); });
        button->installEventFilter(dialog); // Enter goes there first
        if (answer != prompt.safe) continue;
        button->setDefault(true);
        button->setFocus();
    }
    return dialog;
}

static QWidget *windowInUse()
{
    return QApplication::activeModalWidget() ? QApplication::activeModalWidget()
                                             : QApplication::activeWindow();
}

Answer DialogPrompts::show(const Prompt &prompt)
{
    const std::unique_ptr<Dialog> dialog(message(prompt, windowInUse()));
    return Answer(prompt.sign == Sign::Done ? dialog->exec() : execUnannounced(*dialog));
}

static std::optional<QString> typedInto(QLineEdit *field, const QString &text, const QString &title)
{
    Dialog dialog(title.isEmpty() ? QApplication::applicationDisplayName() : title, windowInUse());
    field->setMinimumWidth(280);
    field->selectAll();
    dialog.body()->addWidget(new QLabel(text));
    dialog.body()->addWidget(field);
    dialog.addMain("확 인");
    dialog.addWayOut("취 소(Esc)");
    if (execUnannounced(dialog) != QDialog::Accepted) return {};
    return field->text();
}

std::optional<QString> DialogPrompts::input(const QString &text, const QString &title, const QString &initial)
{
    return typedInto(new QLineEdit(initial), text, title);
}

std::optional<QString> DialogPrompts::inputCode(const QString &text, const QString &title,
                                                const QString &initial)
{
    return typedInto(latin(new QLineEdit(initial)), text, title);
}
