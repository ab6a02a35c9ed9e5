#include "foundation/dialogs/frmMessenger.h"

#include "look/sheetview.h"
#include "platform/prompts.h"

#include <QApplication>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTimer>
#include <QVBoxLayout>

namespace Column
{
enum { Chats = 1, Name, Address };
}
static const int freeRows = 30; // for new computers

static frmMessenger *running = nullptr;

frmMessenger::frmMessenger(Station &station)
    : Dialog("메세지전달 IP 주소:" + station.address()), station_(station), log_(new QPlainTextEdit),
      input_(new QLineEdit), book_({{"", 30, Sheet::Check, true},
                                    {"사용자명", 140, Sheet::Text, true},
                                    {"IP 주소", 140, Sheet::Latin, true, true}}),
      bookView_(new SheetView(&book_))
{
    running = this;
    log_->setReadOnly(true);
    log_->setTabChangesFocus(true);
    bookView_->setFramed(true);
    body()->addWidget(log_, 1);
    body()->addWidget(input_);
    body()->addWidget(bookView_, 1);
    action_ = addMain("", [this] { bookView_->isVisible() ? saveBook() : send(); });
    mode_ = addButton("", [this] { setBookShown(!bookView_->isVisible()); });
    addWayOut("종료(Esc)");
    fillBook();
    setBookShown(false);
    resize(420, 380);
    setAttribute(Qt::WA_QuitOnClose, false); // the program ends with its main window

    connect(&station, &Station::chatted, this, &frmMessenger::hear);
    connect(&book_, &Sheet::edited, this, &frmMessenger::takeBook);
    connect(this, &QDialog::finished, this, [this] { setBookShown(false); }); // it opens for a chat
}

frmMessenger::~frmMessenger() { running = nullptr; }

void frmMessenger::openFromMenu()
{
    if (!running) return;
    running->setAttribute(Qt::WA_ShowWithoutActivating, false);
    running->comeIntoView();
    running->activateWindow();
}

void frmMessenger::comeIntoView()
{
    isMinimized() ? showNormal() : show();
    raise();
}

// ---- chat

// The message comes into view, but whoever types elsewhere goes on typing there, and a question is not
// covered before it is answered.
void frmMessenger::hear(const QString &from, const QString &text)
{
    log_->appendPlainText(from + ':' + text);
    if (!isActiveWindow()) comeWhenFree();
}

void frmMessenger::comeWhenFree()
{
    if (QApplication::activeModalWidget()) {
        QTimer::singleShot(500, this, &frmMessenger::comeWhenFree);
        return;
    }
    setAttribute(Qt::WA_ShowWithoutActivating);
    comeIntoView();
}

void frmMessenger::send()
{
    if (const QString text = input_->text().trimmed(); !text.isEmpty()) station_.chat(text);
    input_->selectAll();
    input_->setFocus();
}

// ---- address book

void frmMessenger::setBookShown(bool shown)
{
    log_->setVisible(!shown);
    input_->setVisible(!shown);
    bookView_->setVisible(shown);
    setText(action_, shown ? "저장(Insert)" : "전달");
    setText(mode_, shown ? "메세지전달" : "주소설정");
    (shown ? static_cast<QWidget *>(bookView_) : input_)->setFocus();
}

void frmMessenger::fillBook()
{
    const QList<Computer> &computers = station_.addressBook.computers;
    book_.beginFill();
    book_.setRows(int(computers.size()) + freeRows);
    for (int row = 1; row <= computers.size(); ++row) {
        book_.setChecked(row, Column::Chats, computers[row - 1].chats);
        book_.setText(row, Column::Name, computers[row - 1].name);
        book_.setText(row, Column::Address, computers[row - 1].address);
    }
    book_.endFill();
    bookView_->goTo(1, Column::Name);
}

// The book ends at the first row without an address.
void frmMessenger::takeBook()
{
    QList<Computer> &computers = station_.addressBook.computers;
    computers.clear();
    for (int row = 1; row <= book_.rows(); ++row) {
        const Computer computer{book_.checked(row, Column::Chats), book_.text(row, Column::Name).trimmed(),
                                book_.text(row, Column::Address).trimmed()};
        if (computer.address.isEmpty()) return;
        computers += computer;
    }
}

void frmMessenger::saveBook()
{
    bookView_->finishEditing();
    const int saved = int(station_.addressBook.computers.size());
    bool lost = false;
    for (int row = saved + 1; row <= book_.rows(); ++row)
        lost = lost || !book_.text(row, Column::Address).trimmed().isEmpty();
    if (lost &&
        !ask(QString("%1번째 줄에 IP 주소가 없어서 그 아래의 컴퓨터는 지워집니다.\n\n그래도 저장 할까요?")
                 .arg(saved + 1)))
        return;
    if (!station_.addressBook.save()) return tell("주소를 저장하지 못했습니다.", {}, Sign::Warning);
    fillBook();
}
