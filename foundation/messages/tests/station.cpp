#include "foundation/messages/station.h"
#include "foundation/codes.h"
#include "foundation/messages/letterbox.h"
#include "foundation/settings.h"
#include "foundation/tests/sampleclinic.h"
#include "platform/bytetext.h"
#include "platform/devices/workstation.h"
#include "platform/paths.h"
#include "platform/promptscript.h"

#include <QDir>
#include <QNetworkDatagram>
#include <QTemporaryDir>
#include <QTest>
#include <QThreadPool>
#include <fcntl.h>
#include <unistd.h>

// Stands in for a computer of the clinic that is not ours: a display, the relay host.
class Peer
{
public:
    Peer(const QString &address, int port)
    {
        if (!socket_.bind(QHostAddress(address), Workstation::port(port))) qFatal("port in use");
    }
    QStringList take(int expected = 0)
    {
        QStringList texts;
        const auto arrived = [&] {
            while (socket_.hasPendingDatagrams()) texts += fromKorean(socket_.receiveDatagram().data());
            return texts.size() >= expected;
        };
        return QTest::qWaitFor(arrived) ? texts : QStringList("too few");
    }
    void send(const QString &text, const QString &address, int port)
    {
        socket_.writeDatagram(toKorean(text), QHostAddress(address), Workstation::port(port));
    }

private:
    QUdpSocket socket_;
};

class TestStation : public QObject
{
    Q_OBJECT
    QTemporaryDir folder_;
    PromptScript prompts_;

    void writeFile(const QString &name, const QString &content)
    {
        QFile file(folder_.filePath(name));
        QVERIFY(file.open(QFile::WriteOnly));
        file.write(toKorean(content));
    }
    QByteArray readFile(const QString &name)
    {
        QFile file(folder_.filePath(name));
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }
    void set(const QMap<int, QString> &options)
    {
        Class_Setup setup;
        setup.setSetup(28, "C:\\Qelo\\db\\LIST");
        setup.setSetup(356, "C:\\Qelo\\db\\plab");
        setup.setSetup(496, folder_.path());
        for (auto option = options.begin(); option != options.end(); ++option)
            setup.setSetup(option.key(), option.value());
        Settings::set({setup});
    }
    void workstation(const QString &address, const QString &more = {})
    {
        writeFile("workstation.ini",
                  QString("[Network]\nPorts=%1\nAddress=%2\n%3").arg(portsOfThisTest(), address, more));
        Workstation::load();
    }

    static WaitPayMessage message(int state = 1)
    {
        return {.Dept = 1,
                .Room = 2,
                .Kind = 3,
                .Tme = "09:15:00",
                .Id = "8001011000008",
                .ChtNo = "1234",
                .Ymd = "20260112",
                .Tn5 = 120,
                .ListDbPath = "C:\\QELO\\DB\\LIST2026.MDB",
                .State = state,
                .Name = "홍길동"};
    }

private slots:
    void initTestCase() { QDir::setCurrent(folder_.path()); }
    void init()
    {
        prompts_.asked.clear();
        QFile::remove(folder_.filePath("Ipaddr.dat"));
        workstation("127.0.0.1");
        set({});
    }

    void messageText()
    {
        const QString text = message().text();
        QCOMPARE(text, "^^DEGI_SUNAP^^      01020309:15:00  80010110000081234           20260112120  " +
                           QString("C:\\QELO\\DB\\LIST2026.MDB").leftJustified(50) + "01" +
                           QString("홍길동").leftJustified(20));
        QCOMPARE(text.size(), 149);
        QCOMPARE(toKorean(text).size(), 152);

        const auto parsed = WaitPayMessage::parse(fromKorean(toKorean(text)));
        QVERIFY(parsed);
        QCOMPARE(parsed->text(), text);
        QCOMPARE(parsed->Name, "홍길동");
        QCOMPARE(parsed->Kind, 3);

        QVERIFY(WaitPayMessage::parse(text.toLower()));
        QVERIFY(!WaitPayMessage::parse("0^^DEGI_SUNAP^^"));
        QCOMPARE(WaitPayMessage::parse(text.left(60))->Name, "");
    }

    void onlyOwnDatabasesAreNamed_data()
    {
        QTest::addColumn<QString>("sent");
        QTest::addColumn<QString>("taken");
        QTest::newRow("any case") << "c:\\qelo\\DB\\list2026.mdb"
                                  << "C:\\Qelo\\db\\LIST2026.mdb";
        QTest::newRow("checkups") << "C:\\QELO\\DB\\PLAB"
                                  << "C:\\Qelo\\db\\plab";
        QTest::newRow("another year") << "C:\\Qelo\\db\\LIST2025.mdb"
                                      << "C:\\Qelo\\db\\LIST2026.mdb";
        QTest::newRow("foreign") << "C:\\Qelo\\db\\person.mdb"
                                 << "C:\\Qelo\\db\\LIST2026.mdb";
        QTest::newRow("none") << ""
                              << "C:\\Qelo\\db\\LIST2026.mdb";
    }
    void onlyOwnDatabasesAreNamed()
    {
        QFETCH(QString, sent);
        WaitPayMessage received = message();
        received.ListDbPath = sent;
        QTEST(knownListPath(received), "taken");
    }

    // A visit that closes sends two messages at once. Both programs of the computer get both, in order,
    // whichever way they take, and also what came while they were still starting.
    void everyProgramHears_data()
    {
        QTest::addColumn<QString>("way");
        QTest::newRow("direct") << "yes";
        QTest::newRow("letter boxes") << "YES";
        QTest::newRow("relay host") << "YES1";
    }
    void everyProgramHears()
    {
        QFETCH(QString, way);
        set({{485, way}, {484, "진료실"}, {483, "127.0.0.9"}});
        writeFile("Ipaddr.dat", "1    127.0.0.1           진료실\r\n");
        Peer relay("127.0.0.9", 99);
        Station chart(Station::Chart), reception(Station::Reception);

        reception.send(message(WaitState::LabOrdered));
        reception.send(message(WaitState::Finished));
        if (way == "YES1")
            for (const QString &text : relay.take(2))
                for (const int port : {1, 2}) relay.send(text, "127.0.0.1", port);

        QList<int> inChart, inReception;
        chart.receive([&](const WaitPayMessage &received) { inChart += received.State; });
        reception.receive([&](const WaitPayMessage &received) { inReception += received.State; });
        QTRY_COMPARE_WITH_TIMEOUT(inChart, QList<int>({7, 3}), 1000);
        QTRY_COMPARE_WITH_TIMEOUT(inReception, QList<int>({7, 3}), 1000);
        QVERIFY(prompts_.asked.isEmpty());
    }

    void takenPortIsToldOnce()
    {
        writeFile("Ipaddr.dat", "1    127.0.0.1           진료실\r\n");
        Station first(Station::Chart), second(Station::Chart);
        QCOMPARE(prompts_.asked.size(), 1);
        QVERIFY(prompts_.texts()[0].contains(QString::number(Workstation::port(1))));

        int heard = 0;
        first.receive([&](const WaitPayMessage &) { ++heard; });
        second.receive([](const WaitPayMessage &) {});
        second.send(message());
        QTRY_COMPARE(heard, 1);
        QCOMPARE(prompts_.asked.size(), 1);
    }

    void letterBox()
    {
        const QString first = message(7).text(), second = message(3).text();
        QVERIFY(putIntoLetterBox("접수", first));
        QCOMPARE(readFile("접수"), toKorean(first) + "\r\n");
        QVERIFY(putIntoLetterBox("접수", second));
        QCOMPARE(emptyLetterBox("접수"), QStringList({first, second}));
        QCOMPARE(readFile("접수"), " \r\n");
        QCOMPARE(emptyLetterBox("접수"), QStringList());

        writeFile("접수", QString("x").repeated(101 * 1024));
        QVERIFY(putIntoLetterBox("접수", first));
        QCOMPARE(emptyLetterBox("접수"), QStringList(first));

        for (const char *name : {"../접수", "..\\접수", "C:접수", ""})
            QVERIFY(!putIntoLetterBox(name, first));
    }

    void lettersAreNeverLost()
    {
        QThreadPool senders;
        for (int sender = 0; sender < 4; ++sender)
            senders.start([sender] {
                for (int n = 0; n < 50; ++n)
                    while (!putIntoLetterBox("접수", QString::number(sender * 50 + n))) {
                    }
            });
        QStringList taken;
        while (!senders.waitForDone(1)) taken += emptyLetterBox("접수");
        taken += emptyLetterBox("접수");
        QCOMPARE(QSet<QString>(taken.begin(), taken.end()).size(), 200);
        QCOMPARE(taken.size(), 200);
    }

    void noticeToTheRelayHost()
    {
        Peer relay("127.0.0.9", 99);
        workstation("192.168.0.10");
        set({{485, "YES1"}, {483, "127.0.0.9"}});
        Station station(Station::Claims);
        station.notify(Station::Chart, true);
        station.notify(Station::Physiotherapy, false);
        QCOMPARE(relay.take(2), QStringList({"^^START_END^^       0101192.168.0.10",
                                             "^^START_END^^       0700192.168.0.10"}));
    }

    void chat()
    {
        const QString book = "1    127.0.0.2           접수\r\n0    127.0.0.3           검사실\r\n"
                             "1    127.0.0.4           원장실\r\n";
        writeFile("Ipaddr.dat",
                  book + "1                        주소 없음\r\n1    127.0.0.5           끝\r\n");
        std::vector<std::unique_ptr<Peer>> peers;
        for (int computer = 2; computer <= 5; ++computer)
            for (int port = 1; port <= 14; ++port)
                peers.push_back(std::make_unique<Peer>(QString("127.0.0.%1").arg(computer), port));

        Station station(Station::Chart);
        QStringList log;
        connect(&station, &Station::chatted,
                [&](const QString &from, const QString &text) { log += from + ':' + text; });
        station.receive([](const WaitPayMessage &) {});
        station.chat("안녕");
        QStringList heard;
        const auto listen = [&] {
            for (const auto &peer : peers) heard += peer->take();
            return heard.size();
        };
        QTRY_COMPARE(listen(), 28);
        QCOMPARE(QSet<QString>(heard.begin(), heard.end()), QSet<QString>{"0안녕"});

        peers[0]->send("0네", "127.0.0.1", 1);
        Peer("127.0.0.6", 1).send("0누구?", "127.0.0.1", 1);
        peers[0]->send("SignTelecom", "127.0.0.1", 1);
        peers[0]->send("", "127.0.0.1", 1);
        QTRY_COMPARE(log, QStringList({"127.0.0.1:안녕", "접수:네", "127.0.0.6:누구?"}));

        QVERIFY(station.addressBook.save());
        QCOMPARE(readFile("Ipaddr.dat"), toKorean(book));

        // What another workstation has entered meanwhile stays.
        const QString added = "1    127.0.0.7           물리치료\r\n";
        writeFile("Ipaddr.dat", QString(book).replace("검사실", "병리실") + added);
        station.addressBook.computers[0].name = "접수대";
        QVERIFY(station.addressBook.save());
        QCOMPARE(readFile("Ipaddr.dat"),
                 toKorean(QString(book).replace("검사실", "병리실").replace("접수", "접수대") + added));

        set({{496, folder_.filePath("share/Message")}}); // which isn't connected
        QVERIFY(!station.addressBook.save());
        QVERIFY(!QFile::exists(folder_.filePath("share")));
    }

    // A display that is switched off or misspelt keeps nobody else from seeing the call.
    void displays()
    {
        Peer first("127.0.0.2", 1), last("127.0.0.2", 14);
        set({{261, "1"}, {262, "no..such"}, {264, "127.0.0.2"}, {266, "nor..this"}});
        Station station(Station::Claims);
        station.SndCall(2, 0, "20260112", "091500", "1234", "홍길동");
        const QStringList record = {"120   20260112  091500    1234                " +
                                    QString("홍길동").leftJustified(20)};
        QCOMPARE(first.take(1), record);
        QCOMPARE(last.take(1), record);
        QCOMPARE(record[0].size(), 66);
        QTRY_COMPARE(prompts_.asked.size(), 1);
        QVERIFY(prompts_.texts()[0].contains("no..such") && prompts_.texts()[0].contains("nor..this"));

        set({{261, "2"}, {262, "표시기"}, {263, QString("127.0.0.2.%1").arg(Workstation::port(1))}});
        station.BoardComputer_Send("1234", "홍길동", "1", "2", "0", "20260112", "09:15");
        QCOMPARE(first.take(1), QStringList("1234^홍길동^1^2^0^20260112^09:15"));
        QCOMPARE(prompts_.asked.size(), 2);
    }

    void ledBoard()
    {
        const int terminal = posix_openpt(O_RDWR | O_NOCTTY | O_NONBLOCK);
        QVERIFY(terminal >= 0 && grantpt(terminal) == 0 && unlockpt(terminal) == 0);
        workstation("127.0.0.1", QString("[Serial]\nCOM3=%1\n").arg(ptsname(terminal)));
        const auto read = [terminal] {
            char bytes[500];
            return QByteArray(bytes, std::max<ssize_t>(0, ::read(terminal, bytes, sizeof bytes)));
        };
        set({{313, "1"}, {314, "COM3"}});
        auto station = std::make_unique<Station>(Station::Claims);
        QElapsedTimer time;
        time.start();
        station->BoardMessage("홍길동", "김영희,이철수");
        QByteArray sent;
        QTRY_VERIFY((sent += read()).contains("LEFT"));
        QCOMPARE(sent, "\2MSGM\3\2REST\3\2BELL\3\2SATR3333332222222222222\3" +
                           toKorean(QString("\2LEFT홍길동님 들어오세요\3")));
        QVERIFY2(time.elapsed() >= 400, "the board needs 0.1 seconds for each frame");

        // The rest of the call, without the ten seconds that people have to read it.
        QList<LedFrame> frames = ledCall("홍길동", "김영희,이철수");
        QList<int> pauses;
        for (LedFrame &frame : frames) pauses += std::exchange(frame.pause, 10);
        QCOMPARE(pauses, QList<int>({100, 100, 100, 100, 10000, 100, 100, 100, 10000, 100}));
        station.reset();
        sent.clear();
        LedBoard board;
        board.show(3, frames.mid(5));
        QTRY_VERIFY((sent += read()).contains("ROMP\3"));
        QCOMPARE(sent, "\2REST\3\2BELL\3\2SATR" + QByteArray(13, '3') + QByteArray(17, '2') +
                           toKorean(QString("\3\2LEFT김영희,이철수님 대기하세요\3\2ROMP\3")));
        QVERIFY(prompts_.asked.isEmpty());
        close(terminal);
    }

    // A patient's name is one argument of the voice program, whatever stands in it.
    void voice()
    {
        writeFile("speech", "#!/bin/sh\nprintf '%s\\n' \"$@\" > spoken.new; mv spoken.new spoken\n");
        QFile::setPermissions(folder_.filePath("speech"),
                              QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        set({{319, folder_.path()}});
        Station station(Station::Claims);
        station.SpeakName(" 홍 길동; rm \"*\" ");
        QTRY_VERIFY(!readFile("spoken").isEmpty());
        QCOMPARE(QString::fromUtf8(readFile("spoken")).split('\n').value(0), "홍 길동; rm \"*\"님");
    }
};

QTEST_GUILESS_MAIN(TestStation)
#include "station.moc"
