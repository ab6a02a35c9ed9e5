#pragma once
#include "foundation/messages/station.h"
#include "look/dialog.h"
#include "platform/sheet.h"

class QLineEdit;
class QPlainTextEdit;
class SheetView;

// Short messages between the people of the clinic, and the address book of its computers. One for each
// program: it opens by itself when somebody writes, and by openFromMenu().
class frmMessenger : public Dialog
{
    Q_OBJECT
public:
    explicit frmMessenger(Station &station);
    ~frmMessenger() override;

    static void openFromMenu();

private:
    void comeIntoView();
    void comeWhenFree();
    void hear(const QString &from, const QString &text);
    void send();
    void setBookShown(bool shown);
    void fillBook();
    void takeBook();
    void saveBook();

    Station &station_;
    QPlainTextEdit *log_;
    QLineEdit *input_;
    Sheet book_;
    SheetView *bookView_;
    QPushButton *action_; // sends or saves
    QPushButton *mode_;
};
