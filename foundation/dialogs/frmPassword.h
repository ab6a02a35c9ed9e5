#pragma once
#include "look/dialog.h"

class QLineEdit;

// The first window of a program: who works here, and the password of the program. The user's name is proposed
// the next time.
class frmPassword : public Dialog
{
    Q_OBJECT
public:
    // The name is that of what it opens, "접수".
    explicit frmPassword(const QString &name);

    // Programs that start together ask side by side, and none hides behind the main window of another.
    void standBeside(Qt::Edge side); // of the middle of the screen

    QString password() const;

private:
    void done(int result) override;

    QLineEdit *user_;
    QLineEdit *password_;
};
