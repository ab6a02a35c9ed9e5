#include "foundation/dialogs/signon.h"
#include "foundation/codes.h"
#include "foundation/dialogs/frmPassword.h"
#include "foundation/tests/sampleclinic.h"
#include "look/sheetview.h"
#include "look/tests/keeppicture.h"
#include "look/theme.h"
#include "platform/database.h"
#include "platform/tests/printcatcher.h"

#include <QApplication>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QProcess>
#include <QPushButton>
#include <QTest>
#include <cstdio>

// Types into the login as soon as it is on screen.
static void logIn(const QString &password, Qt::Key last = Qt::Key_Return)
{
    auto *look = new QTimer(qApp);
    QObject::connect(look, &QTimer::timeout, [=] {
        auto *login = qobject_cast<frmPassword *>(qApp->activeModalWidget());
        if (!login || !login->focusWidget()) return;
        look->deleteLater();
        QTest::keyClicks(login->focusWidget(), password);
        QTest::keyClick(login->focusWidget(), last);
    });
    look->start(10);
}

// The other workstation of these tests, a process of its own: says on its output what it tells the user and
// what it hears about patients.
static int otherWorkstation(const QString &program)
{
    const auto say = [](const QString &line) {
        std::puts(qPrintable(line));
        std::fflush(stdout);
    };
    SignOn signOn;
    PromptScript prompts;
    logIn("1234");
    if (!signOn.as(program == "chart" ? Selection::Chart : Selection::Reception)) {
        say(prompts.texts().value(0));
        return 1;
    }
    say("ready" + prompts.texts().join(""));
    Station::current().receive([&](const WaitPayMessage &message) {
        say(QString("%1 %2 %3").arg(message.State).arg(message.Name, message.ListDbPath));
    });
    return qApp->exec();
}

class OtherWorkstation : public QProcess
{
public:
    explicit OtherWorkstation(const SampleClinic &clinic, const QString &program)
    {
        setWorkingDirectory(clinic.folder.filePath(program));
        start(QCoreApplication::applicationFilePath(), {"workstation", program});
    }
    ~OtherWorkstation() override
    {
        kill();
        waitForFinished();
    }
    QString nextLine()
    {
        while (!canReadLine() && waitForReadyRead(20'000)) {
        }
        return QString::fromUtf8(readLine()).trimmed();
    }
};

class TestSignOn : public QObject
{
    Q_OBJECT

    // Sets options for both programs. The test itself is the reception.
    static void prepare(const SampleClinic &clinic, const QMap<int, QString> &options)
    {
        for (const QString program : {"reception", "chart"}) {
            const Database settings(clinic.folder.filePath(program + "/setup.mdb"), Database::Shared);
            for (auto option = options.begin(); option != options.end(); ++option) {
                settings.run("delete from {setup} where Code = ?", {option.key()});
                settings.run("insert into {setup} (Code, Nm) values (?, ?)", {option.key(), option.value()});
            }
        }
    }

private slots:
    void initTestCase() { Theme::apply(*qApp); }

    void password_data()
    {
        QTest::addColumn<QString>("expected");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("said");
        const QString wrong = "PassWord가 틀립니다. 다시 확인하시고 실행하세요.";
        QTest::newRow("right") << "1234"
                               << "1234"
                               << "";
        QTest::newRow("any case") << "Qelo"
                                  << "qELO "
                                  << "";
        QTest::newRow("wrong") << "Qelo"
                               << "Qel" << wrong;
        QTest::newRow("empty") << "Qelo"
                               << "" << wrong;
        QTest::newRow("none wanted") << ""
                                     << "abc"
                                     << "";
    }
    void password()
    {
        QFETCH(QString, expected);
        QFETCH(QString, typed);
        QFETCH(QString, said);
        SampleClinic clinic;
        prepare(clinic, {{103, expected}});
        SignOn signOn;
        PromptScript prompts;
        logIn(typed);
        QCOMPARE(signOn.as(Selection::Reception), said.isEmpty());
        QCOMPARE(prompts.texts().join(""), said);
    }

    void printsOnTheClinicsPrinter()
    {
        SampleClinic clinic;
        prepare(clinic, {{420, "Office"}});
        SignOn signOn;
        logIn("1234");
        QVERIFY(signOn.as(Selection::Reception));
        PrintCatcher printers;
        print(Printout("처방전"));
        QCOMPARE(printers.printed.first().printer, "Office");
    }

    void nobodyEntersWithoutSettings()
    {
        SampleClinic clinic;
        QVERIFY(QFile::remove(clinic.folder.filePath("reception/setup.mdb")));
        SignOn signOn;
        PromptScript prompts;
        QVERIFY(!signOn.as(Selection::Reception));
        QCOMPARE(prompts.asked.size(), 1);
    }

    void userIsProposedAgain()
    {
        SampleClinic clinic;
        {
            frmPassword login("");
            QCOMPARE(login.findChildren<QLineEdit *>()[0]->text(), Setup(Setting::DoctorName));
            login.findChildren<QLineEdit *>()[0]->setText(" 한지원 ");
            login.accept();
        }
        frmPassword login("접수");
        QCOMPARE(login.findChildren<QLineEdit *>()[0]->text(), "한지원");
        login.show();
        QVERIFY(QTest::qWaitForWindowActive(&login));
        QTest::keyClicks(login.focusWidget(), "1234");
        keepPicture(&login, "login");
        SignOn signOn;
        logIn("1234", Qt::Key_Escape);
        QVERIFY(!signOn.as(Selection::Reception));
    }

    // A visit that closes in one process is on the lists of the other at once. Looking into the letter box
    // twice a second is quick enough; the bound leaves room for a busy machine.
    void twoComputers_data()
    {
        QTest::addColumn<QString>("way");
        QTest::newRow("datagrams") << "";
        QTest::newRow("letter boxes") << "YES";
    }
    void twoComputers()
    {
        QFETCH(QString, way);
        SampleClinic clinic;
        prepare(clinic, {{485, way}});
        OtherWorkstation chart(clinic, "chart");
        QCOMPARE(chart.nextLine(), "ready");
        OtherWorkstation second(clinic, "chart");
        QCOMPARE(second.nextLine(), "실행중인 챠트가 있습니다.");

        SignOn signOn;
        PromptScript prompts;
        logIn("1234");
        QVERIFY(signOn.as(Selection::Reception));
        WaitPayMessage message{.Dept = 1, .ChtNo = "1234", .Ymd = "20260316", .Name = "홍길동"};
        for (const int state : {WaitState::LabOrdered, WaitState::Finished}) {
            message.State = state;
            Station::current().send(message);
        }
        const QString path = YearListPath(2026, Department(1));
        QCOMPARE(chart.nextLine(), "7 홍길동 " + path);
        QCOMPARE(chart.nextLine(), "3 홍길동 " + path);
    }

    // The program would end.
    void whatNobodyCatchesIsTold()
    {
        PromptScript prompts;
        QPushButton button;
        connect(&button, &QPushButton::clicked, this, [] { throw Failure("LIST2026: 사용 중입니다."); });
        QTest::mouseClick(&button, Qt::LeftButton);
        QTimer::singleShot(0, this, [] { Database("C:\\Nowhere\\LIST2026", Database::Shared); });
        QTRY_COMPARE(prompts.asked.size(), 2);
    }

    void messenger()
    {
        SampleClinic clinic;
        Station station(Station::Reception);
        frmMessenger window(station);
        emit station.chatted("진료실", "혈압 재고 들여보내 주세요.");
        QVERIFY(window.isVisible());
        window.showMinimized();
        emit station.chatted("진료실", "서두르지 않아도 됩니다.");
        QVERIFY(!window.isMinimized());
        window.close();
        QDialog question;
        question.setModal(true);
        question.show();
        emit station.chatted("진료실", "네?");
        QVERIFY(!window.isVisible());
        question.close();
        QTRY_VERIFY(window.isVisible());
        auto *input = window.findChild<QLineEdit *>();
        input->setText("네, 바로 보냅니다.");
        QTest::keyClick(input, Qt::Key_Return);
        QCOMPARE(window.findChild<QPlainTextEdit *>()->toPlainText().count('\n'), 3);
        keepPicture(&window, "messenger");

        const auto press = [&](const QString &text) {
            for (auto *button : window.findChildren<QPushButton *>())
                if (button->text() == text) return button->click();
            QFAIL("no such button");
        };
        press("주소설정");
        keepPicture(&window, "address-book");

        // The book ends at a row without an address, and nobody loses the computers below it unasked.
        Sheet &book = *window.findChild<SheetView *>()->sheet();
        book.setData(book.index(1, 2), "", Qt::EditRole);
        press("메세지전달");
        press("주소설정");
        press("저장(Insert)");
        QCOMPARE(clinic.prompts.asked.size(), 1);
        AddressBook stored;
        stored.load();
        QCOMPARE(stored.computers.size(), 3);
        clinic.prompts.answers = {Answer::Yes};
        press("저장(Insert)");
        stored.load();
        QCOMPARE(stored.computers.size(), 1);
    }
};

int main(int argc, char **argv)
{
    Application application(argc, argv);
    if (argc == 3 && QByteArray(argv[1]) == "workstation") return otherWorkstation(argv[2]);
    TestSignOn test;
    return QTest::qExec(&test, argc, argv);
}
#include "signon.moc"
