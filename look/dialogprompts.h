#pragma once
#include "platform/prompts.h"

class Dialog;

// The prompts of a real program: messages and questions as dialogs over the window that is worked in. Esc and
// the close box cancel, or else give the safe answer, unless that is Yes: then the question stays.
class DialogPrompts : public Prompts
{
public:
    DialogPrompts() { Prompts::set(this); }
    ~DialogPrompts() override { Prompts::set(nullptr); }

    Answer show(const Prompt &prompt) override;
    std::optional<QString> input(const QString &text, const QString &title, const QString &initial) override;
    std::optional<QString> inputCode(const QString &text, const QString &title,
                                     const QString &initial) override;

    // How many keys of a text were typed on at a question or notice, and taken by it.
    static int keysTaken();
    static Dialog *message(const Prompt &prompt, QWidget *parent); // done() gives the Answer
};
