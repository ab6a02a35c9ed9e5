#include "foundation/dialogs/frmPassword.h"

#include "foundation/settings.h"
#include "look/fields.h"
#include "look/form.h"
#include "platform/linefile.h"

#include <QLabel>
#include <QLineEdit>
#include <QScreen>
#include <QVBoxLayout>

frmPassword::frmPassword(const QString &name)
    : Dialog(name), user_(new QLineEdit), password_(latin(new QLineEdit))
{
    auto *clinic = new QLabel(Setup(Setting::ClinicName));
    clinic->setProperty("role", "large");
    auto *opened = new QLabel(name);
    opened->setProperty("role", "amount");
    auto *head = new QVBoxLayout;
    head->setSpacing(2);
    head->addWidget(clinic);
    head->addWidget(opened);
    body()->addLayout(head);

    const QString lastUser = readLines("user.ini").value(0);
    user_->setText(lastUser.isEmpty() ? Setup(Setting::DoctorName) : lastUser);
    password_->setEchoMode(QLineEdit::Password);
    for (QLineEdit *field : {user_, password_}) field->setProperty("tall", true);

    auto *form = new Form;
    form->add("사용자 성명", user_);
    form->add("Password", password_);
    body()->addWidget(form);

    addMain("확 인");
    addWayOut("종료(Esc)");
    (user_->text().trimmed().isEmpty() ? user_ : password_)->setFocus();

    layout()->setContentsMargins(32, 32, 32, 32);
    layout()->setSpacing(24);
    body()->setSpacing(20);
    setFixedSize(400, sizeHint().height());
}

void frmPassword::standBeside(Qt::Edge side)
{
    const int gap = 16;
    setWindowFlag(Qt::WindowStaysOnTopHint);
    move(screen()->availableGeometry().center() +
         QPoint(side == Qt::LeftEdge ? -width() - gap : gap, -height() / 2));
}

QString frmPassword::password() const { return password_->text().trimmed(); }

void frmPassword::done(int result)
{
    if (result == Accepted)
        writeLines("user.ini", {user_->text().trimmed()}); // a proposal, no matter if it fails
    Dialog::done(result);
}
