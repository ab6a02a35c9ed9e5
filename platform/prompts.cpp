#include "platform/prompts.h"

#include "platform/database.h"

static Prompts *chosen = nullptr;

Prompts &Prompts::current()
{
    Q_ASSERT_X(chosen, "Prompts", "a program chooses its prompts before it does anything else");
    Reading::letGo(); // the answer may take all of a lunch break
    return *chosen;
}

void Prompts::set(Prompts *prompts) { chosen = prompts; }

void tell(const QString &text, const QString &title, Sign sign)
{
    Prompts::current().show({text, title, {Answer::Ok}, Answer::Ok, sign});
}

bool ask(const QString &text, const QString &title, Answer safe, Sign sign)
{
    return Prompts::current().show({text, title, {Answer::Yes, Answer::No}, safe, sign}) == Answer::Yes;
}

std::optional<QString> askText(const QString &text, const QString &title, const QString &initial)
{
    return Prompts::current().input(text, title, initial);
}

std::optional<QString> askCode(const QString &text, const QString &title, const QString &initial)
{
    return Prompts::current().inputCode(text, title, initial);
}
