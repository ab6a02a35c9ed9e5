#pragma once
#include "platform/prompts.h"

#include <QList>

// Prompts for tests: keeps what was asked and answers from a list. A question without an answer left takes
// the safe one.
class PromptScript : public Prompts
{
public:
    PromptScript() { Prompts::set(this); }
    ~PromptScript() override { Prompts::set(nullptr); }

    QList<Answer> answers;
    QList<std::optional<QString>> inputs;
    QList<Prompt> asked;

    Answer show(const Prompt &prompt) override
    {
        asked += prompt;
        return answers.isEmpty() ? prompt.safe : answers.takeFirst();
    }
    std::optional<QString> input(const QString &text, const QString &title, const QString &) override
    {
        asked += Prompt{text, title};
        return inputs.isEmpty() ? std::nullopt : inputs.takeFirst();
    }

    QStringList texts() const
    {
        QStringList texts;
        for (const Prompt &prompt : asked) texts += prompt.text;
        return texts;
    }
};
