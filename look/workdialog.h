#pragma once
#include "look/dialog.h"
#include "look/fields.h"

#include <QKeyEvent>

// A dialog in which the user does several things. Enter presses a button only while it has the keys: from the
// end of a form or from a list it saves and sends nothing.
class WorkDialog : public Dialog
{
protected:
    using Dialog::Dialog;

    void keyPressEvent(QKeyEvent *key) override
    {
        if (!isEnter(key)) Dialog::keyPressEvent(key);
    }
};
