#include "foundation/tests/sampleclinic.h"
#include "look/fields.h"
#include "look/sheetview.h"
#include "look/tests/keeppicture.h"
#include "look/theme.h"
#include "platform/bytetext.h"
#include "platform/linefile.h"
#include "platform/paths.h"
#include "platform/tests/printcatcher.h"
#include "platform/tests/scanner.h"
#include "reception/devices/FrmCardReader.h"
#include "reception/devices/frmKRD_Hospital.h"
#include "reception/devices/tests/issued.h"

#include <QSignalSpy>
#include <QTabWidget>
#include <fcntl.h>
#include <poll.h>
#include <unistd.h>

using namespace Qt::StringLiterals;

namespace
{
// The other end of COM1, in the sample clinic.
class FarEnd : public SampleClinic
{
public:
    FarEnd()
    {
        if (grantpt(far_) != 0 || unlockpt(far_) != 0) qFatal("no pseudo-terminal");
        near_ = ::open(ptsname(far_), O_RDWR | O_NOCTTY);
        IniFile(folder.filePath("reception/workstation.ini")).setValue("Serial", "COM1", ptsname(far_));
        for (const auto &[setting, text] : {std::pair{Setting::InstitutionCode, "12345678"},
                                            {Setting::CardReaderPort, "COM1"},
                                            {Setting::PrescriptionBase, "0"}})
            Settings::current().setSetup(setting, text);
    }
    ~FarEnd()
    {
        unplug();
        ::close(near_);
    }
    void unplug() { ::close(std::exchange(far_, -1)); }

    void put(const QByteArray &bytes) { QCOMPARE(::write(far_, bytes.data(), bytes.size()), bytes.size()); }
    // Returns when the program has taken it.
    void say(const QByteArray &bytes)
    {
        put(bytes);
        for (pollfd unread{near_, POLLIN, 0}; poll(&unread, 1, 0) > 0;) QTest::qWait(1);
    }
    // All that the program has sent since the last time.
    QByteArray heard()
    {
        QByteArray all;
        for (int round = 0; round < 3; ++round) {
            QCoreApplication::processEvents();
            char bytes[4096];
            all.append(bytes, std::max<ssize_t>(0, ::read(far_, bytes, sizeof bytes)));
        }
        return all;
    }

private:
    int far_ = posix_openpt(O_RDWR | O_NOCTTY | O_NONBLOCK), near_ = -1;
};

// Its time passes only when the test says so.
template <class Peer> struct Held : Peer {
    Held() { this->template findChild<QTimer *>()->blockSignals(true); }
    QSignalSpy failures{static_cast<SerialPeer *>(this), &SerialPeer::failed};
    QString failure() { return failures.isEmpty() ? QString() : failures.takeFirst()[0].toString(); }
};
} // namespace

static const QByteArray armed = "/CL\0//RD\0/"_ba, ack = "\6^12345678\3", nak = "\25^12345678\3";
static const QString day = "20240105";

static DeskPrescription firstUnsent()
{
    return DeskPrescription::read(1, DeskPrescription::ofDay(1, day, false).first());
}
static qsizetype unsent(const QString &ymd = day) { return DeskPrescription::ofDay(1, ymd, false).size(); }

static void click(QWidget &window, const QString &text)
{
    for (QPushButton *button : window.findChildren<QPushButton *>())
        if (button->text().startsWith(text)) button->click();
}

class TestDevices : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { Theme::apply(*qApp); }

    void writerReadsAndWrites()
    {
        FarEnd far;
        Settings::current().setSetup(Setting::CardReader, "1");
        Held<CardDevice> device;
        QSignalSpy cards(&device, &CardDevice::cardRead);
        device.open();
        device.pass(200);
        QCOMPARE(far.heard(), "/CL\0//BZ1//RD\0/"_ba);

        far.say("\xff\3\00277\2 123");
        far.say("45 \3");
        device.pass(5000);
        QCOMPARE(cards.size(), 1);
        QCOMPARE(cards[0][0], "12345");
        QCOMPARE(far.heard(), "\6/BZ1/");

        for (const QByteArray &noise :
             {"\00212"_ba, "34\3"_ba, "\2  \3"_ba, "\0021\3ER"_ba, "\0021\xfe\3"_ba}) {
            far.say(noise);
            device.pass(5000);
        }
        QCOMPARE(cards.size(), 1);
        QCOMPARE(far.heard(), armed + armed);
        QCOMPARE(device.status(), "다시 읽어 주세요.");

        for (const bool answers : {true, false}) {
            device.write("1234", "");
            device.pass(60'000);
            QCOMPARE(far.heard(), "/CL\0//WR\0/\0021234\3\7"_ba);
            if (answers) far.say("OK\r");
            device.pass(2000);
            QCOMPARE(far.heard(), '\6' + armed);
            QCOMPARE(device.failure(), answers ? "" : "카드 기록기에서 응답이 없습니다.");
        }
        far.unplug();
        QTRY_VERIFY(!device.isOpen());
        QCOMPARE(device.failures.size(), 1);
    }

    void imprinterReadsAndWrites()
    {
        FarEnd far;
        Settings::current().setSetup(Setting::CardReader, "2");
        Held<CardDevice> device;
        QSignalSpy cards(&device, &CardDevice::cardRead);
        device.open();
        device.pass(2100);
        QCOMPARE(far.heard().toHex(' '), "02 4c 03 4f 06 06 02 30 03 33 06");
        far.say("\0020 12");
        device.pass(500);
        QCOMPARE(cards.size(), 0);
        far.say("34\3");
        QCOMPARE(cards.value(0).value(0), "1234");
        device.pass(100);
        far.say("\0021 99\3");
        QCOMPARE(cards.size(), 1);
        far.heard();

        const CardLayout layout{true, {}, "안내"};
        device.write("1234",
                     layout.imprint("홍길동", {.ymd = day, .time = "093000", .purpose = "종합건강검진"}));
        device.pass(5000);
        const QByteArray sent = far.heard();
        QCOMPARE(sent.left(15).toHex(' '), "02 4c 03 4f 06 06 02 33 31 32 33 34 03 34 06");
        QCOMPARE(fromKorean(sent.mid(17).chopped(3)),
                 "6안내\37예약일 2024-01-05 09:30\37종합건강검진          홍길동");
    }

    void theCardIsOfThePatientOnTheForm()
    {
        FarEnd far;
        Settings::current().setSetup(Setting::CardReader, "2");
        QVERIFY((Appointment{"20260317", "9114", "", "", "14:30:00", "재진", Department(3)}.book()));
        Registration form;
        QVERIFY(form.open("9114"));
        FrmCardReader pane([&] { return form; });
        pane.resize(620, 144);
        pane.show();
        pane.chooseLayout(true);
        QVERIFY(CardLayout::load().withAppointment);
        QTRY_COMPARE(pane.findChild<MaskField *>()->value(), "143000");
        keepPicture(&pane, "card-pane");

        // A date that the desk typed stays for the next patient, another one's booking doesn't.
        auto *day = pane.findChild<DateField *>();
        QVERIFY(form.open("10872"));
        pane.showPatient();
        QVERIFY(day->isEmpty() && pane.findChildren<QComboBox *>().last()->currentText().isEmpty());
        day->setYmd("20260317");
        pane.showPatient();

        QVERIFY(form.open("12845"));
        const QString appointments = std::exchange(Settings::current().Path_Reserve, "gone");
        far.prompts.answers = {Answer::Ok, Answer::No};
        click(pane, "기록");
        QCOMPARE(far.prompts.texts().last(), "예약을 저장하지 못하여 카드를 기록하지 않습니다.");
        Settings::current().Path_Reserve = appointments;
        click(pane, "기록");
        QCOMPARE(Appointment::find("20260317", "12845").value().name, form.patient.Rec_Name.text());
        QByteArray sent;
        QTRY_VERIFY_WITH_TIMEOUT((sent += far.heard()).contains(toKorean(form.patient.Rec_Name.text())),
                                 60'000);
        QCOMPARE(sent.count("\002312845\3"), 1);

        form.patient.Rec_ChtNo = "1234567";
        const Printout card = paperCard(form.patient);
        QCOMPARE(card.texts(1).first(), "123456-7");
        QCOMPARE(scanned(card), "1234567");
        keepPicture(card, "card");
    }

    void aPrescriptionIsSentUntilItIsTaken()
    {
        FarEnd far;
        issue(day, "1");
        Held<PharmacyLink> link;
        QVERIFY_THROWS_EXCEPTION(Failure, link.send(firstUnsent()));
        link.open(LinkSetup::load());
        const QByteArray frame =
            toKorean(u"\0020^0^1^20240105^00001^1^12345678^홍길동^8001011000008^J209^ ^1^3^ ^ ^1^0^1^"
                     "20240105^00001^12345678^1^약품A^1^2^A0000001^1^3^3^식후30분^1\4\x5a\3");
        link.send(firstUnsent());
        for (int i = 0; i < 11; ++i) {
            QCOMPARE(far.heard(), frame);
            link.pass(9000);
            far.say(nak);
        }
        QCOMPARE(far.heard(), "");
        QCOMPARE(link.failure(), "환자 '홍길동'의 처방전 송신 실패");

        link.send(firstUnsent());
        for (const char *other : {"\6^87654321\3", "x\6^12345678\3", "\6^1234"}) far.say(other);
        link.pass(10'000);
        QCOMPARE(link.failure(), "약국에서 응답이 없습니다.");
        far.say(ack); // too late, and no answer to the next
        link.send(firstUnsent());
        far.say("\3");
        QCOMPARE(unsent(), 1);

        issue(day, "1", {outsideDrug(), outsideDrug()});
        far.say(ack);
        QVERIFY(link.failure().contains("바뀌었습니다"));
        QCOMPARE(unsent(), 1);

        link.send(firstUnsent());
        far.say(ack.left(2));
        far.say(ack.mid(2));
        QCOMPARE(unsent(), 0);
        QCOMPARE(DeskPrescription::ofDay(1, day, true)[0].Rec_Tt(PrescriptionHead::SentAt).text(),
                 "10:00:00");

        issue(day, "2"), issue(day, "2", {}); // taken back
        QCOMPARE(unsent(), 0);
        issue(day, "2", QList<PrescriptionItem>(31, outsideDrug()));
        QVERIFY_THROWS_EXCEPTION(Failure, link.send(firstUnsent()));
        issue(day, "2");
        link.send(firstUnsent());
        far.unplug();
        QTRY_VERIFY(!link.isSending());
        QCOMPARE(unsent(), 1);
    }

    void linesAreKnownByClassOrMaster()
    {
        FarEnd far;
        Database(Settings::current().Path_Medi, Database::Shared)
            .run("insert into {medi} (Code, br1, br3, br4) values ('SHOT', 16, 5, 4)");
        QList items{outsideDrug(0, "SHOT+"), outsideDrug(0), outsideDrug(17), outsideDrug(13)};
        items[1].name = "A^B\3C";
        items[2].outside = items[3].outside = false;
        issue(day, "1", items);
        const QStringList fields = firstUnsent().message().split('^');
        QCOMPARE(fields.size(), 15 + 4 * 16);
        QCOMPARE(fields[2], "3");
        QStringList kinds;
        for (int line = 0; line < 4; ++line) kinds += fields.mid(15 + 16 * line + 7, 3).join('/');
        QCOMPARE(kinds.join(' '), "약품A/2/3 A B C/1/2 약품A/2/2 약품A/1/2");
    }

    void linkSettings()
    {
        FarEnd far;
        LinkSetup setup = LinkSetup::load();
        setup.pharmacies[1][12] = "온누리약국";
        setup.pharmacies[1][1] = "11112222";
        setup.pharmacies[2][1] = "33334444";
        setup.clinic[40] = "0. 사용안함.";
        setup.save();
        QCOMPARE(LinkSetup::load().pharmacyTexts(), {"11112222 온누리약국"});
        QCOMPARE(readLines(Paths::inProgram("setup2.ini")).mid(12), QStringList(38, " "));
        PharmacyLink link;
        link.open(LinkSetup::load());
        QVERIFY(!link.isOpen());
        setup.pharmacies[1][12].clear();
        setup.save();
        QVERIFY(!QFile::exists(Paths::inProgram("setup2.ini")));

        SerialLine line;
        for (const char *refused : {"9600,N,4,1", "9600,N,8,1.5", "9600,X,8,1"})
            QVERIFY_THROWS_EXCEPTION(Failure, line.open(1, refused));
        line.open(1, "2400,M,5,1.5");
        QCOMPARE(line.parity(), QSerialPort::MarkParity);
    }

    void theDeskSendsAndPrints()
    {
        FarEnd far;
        PrintCatcher printer;
        for (const char *chtNo : {"1", "2", "3"}) issue(Clock::ymd(), chtNo);
        Database(Settings::current().Path_Person, Database::Shared)
            .run("insert into {person} (Code, Nm) values ('2', '홍길동아름')"); // longer than it is stored
                                                                                // there
        frmKRD_Hospital window;
        window.show();
        SheetView *list = nullptr;
        for (SheetView *view : window.findChildren<SheetView *>())
            if (view->sheet()->column(1).title == "교부번호") list = view;
        list->goTo(2, 1);
        PrescriptionItem changed = outsideDrug();
        changed.name = "새약품";
        issue(Clock::ymd(), "2", {changed, outsideDrug(16)});
        click(window, "송신 + 출력");
        click(window, "List");
        const QByteArray sent = far.heard();
        QVERIFY(sent.contains(toKorean(u"새약품")) && sent.contains(toKorean(u"^홍길동^")));
        far.say(ack);
        QTRY_COMPARE(list->sheet()->rows(), 2);
        QCOMPARE(list->sheet()->text(2, 1), "20260316-00003");

        const Printout paper = printer.printed.at(0).printout;
        const QString texts = paper.texts(1).join('|');
        QCOMPARE(paper.pages(), 2);
        QVERIFY(texts.contains("새약품") && texts.contains("홍길동아름") &&
                texts.contains(Setup(Setting::Telephone)));
        QVERIFY(!texts.contains("7000000") && !texts.contains("|J|"));
        keepPicture(paper, "pharmacy-page");
        keepPicture(&window, "pharmacy");

        issue(Clock::ymd(), "1", {}); // taken back
        click(window, "송신 + 출력");
        QVERIFY(far.prompts.texts().last().contains("처방전이 없습니다"));
        QCOMPARE(far.heard(), "");
        QCOMPARE(printer.printed.size(), 1);

        window.findChild<QTabWidget *>()->setCurrentIndex(1);
        keepPicture(&window, "pharmacy-settings");
        click(window, "폼지 양식 저장");
        QVERIFY(!readLines(Paths::inProgram("ss_tab\\처방전.ss3")).isEmpty());
    }
};

QTEST_MAIN(TestDevices)
#include "devices.moc"
