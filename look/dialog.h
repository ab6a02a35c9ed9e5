#pragma once
#include <QDialog>
#include <QVBoxLayout>

class QPushButton;

// A window that asks for something. Content goes into body(), buttons to the bottom right: the main one
// first, then the way out. The word in brackets at the end of a button's text is its key.
//
//     Dialog dialog("예약관리", this);
//     dialog.body()->addWidget(form);
//     dialog.addMain("발행, 출력 (Insert)", [&] { issue(); });
//     dialog.addWayOut("출력 않고 마침 (Esc)");
//     dialog.exec();
class Dialog : public QDialog
{
    Q_OBJECT
public:
    explicit Dialog(const QString &title, QWidget *parent = nullptr);

    QVBoxLayout *body() const { return body_; }
    // Without a function the button closes the dialog, the main one as accepted.
    QPushButton *addMain(const QString &text, std::function<void()> done = {});
    QPushButton *addButton(const QString &text, std::function<void()> done);
    QPushButton *addWayOut(const QString &text, std::function<void()> done = {});
    static void setText(QPushButton *button, const QString &text); // and with it the key

    int exec() override;
    void done(int result) override;

signals:
    void ending(); // it is still on screen and has the keys

private:
    QVBoxLayout *body_;
    QHBoxLayout *buttons_;
};
