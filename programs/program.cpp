// Stands in for a program that has no windows yet: lists what the other workstations tell about patients.
#include "foundation/dialogs/signon.h"
#include "foundation/settings.h"
#include "look/pane.h"
#include "look/sheetview.h"

#include <QApplication>
#include <QPushButton>

int main(int argc, char **argv)
{
    QApplication app(argc, argv);
    SignOn signOn;
    if (!signOn.as(Selection::PROGRAM)) return 1;

    Pane window(Setup(Setting::ClinicName));
    window.setWindowTitle(QApplication::applicationName());
    window.resize(480, 300);
    Sheet heard({{"상태", 50, Sheet::Number}, {"차트번호", 80}, {"성명", 100, Sheet::Text, false, true}});
    auto *list = new SheetView(&heard);
    list->setEmptyText("받은 메세지가 없습니다.");
    window.setContent(list);
    QObject::connect(window.addCommand("메세지 전송"), &QPushButton::clicked, &frmMessenger::openFromMenu);
    window.show();

    Station::current().receive([&](const WaitPayMessage &message) {
        heard.insertRow(1);
        heard.setNumber(1, 1, message.State);
        heard.setText(1, 2, message.ChtNo);
        heard.setText(1, 3, message.Name);
    });
    return app.exec();
}
