#pragma once
#include "look/dialog.h"

class QLineEdit;

// The first window of a program: who works here, and the password of the program. The user's name is proposed
// the next time.
class frmPassword : public Dialog
{
    Q_OBJECT
public:
    explicit frmPassword(const QString &title);

    QString password() const;

private:
    void done(int result) override;

    QLineEdit *user_;
    QLineEdit *password_;
};
