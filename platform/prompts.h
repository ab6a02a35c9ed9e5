#pragma once
#include <QList>
#include <QString>
#include <optional>

// Messages, questions and small inputs of the programs. The programs answer them with dialogs, tests with a
// script (promptscript.h), and no other code knows which.
enum class Answer { Ok, Cancel, Yes, No };

enum class Sign {
    None,
    Information,
    Done, // what the user has just asked for: he knows this notice, and may answer it before it is there
    Question,
    Warning
};

struct Prompt {
    QString text;
    QString title = {}; // the program's name when empty
    QList<Answer> buttons = {Answer::Ok};
    Answer safe = Answer::Ok; // the default button; without Cancel also what Esc answers, but Yes never
    Sign sign = Sign::None;
};

class Prompts
{
public:
    virtual ~Prompts() = default;
    virtual Answer show(const Prompt &prompt) = 0;
    // Nothing when the user cancelled.
    virtual std::optional<QString> input(const QString &text, const QString &title,
                                         const QString &initial) = 0;
    virtual std::optional<QString> inputCode(const QString &text, const QString &title,
                                             const QString &initial)
    {
        return input(text, title, initial);
    }

    static Prompts &current();
    static void set(Prompts *prompts); // not owned
};

void tell(const QString &text, const QString &title = {}, Sign sign = Sign::Information);
// Yes or No. The safe answer is No unless said otherwise.
bool ask(const QString &text, const QString &title = {}, Answer safe = Answer::No,
         Sign sign = Sign::Question);
std::optional<QString> askText(const QString &text, const QString &title = {}, const QString &initial = {});
// For a code or a number: the field is Latin.
std::optional<QString> askCode(const QString &text, const QString &title = {}, const QString &initial = {});
