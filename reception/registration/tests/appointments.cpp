#include "foundation/codes.h"
#include "foundation/records/masters.h"
#include "foundation/records/person.h"
#include "foundation/tests/sampleclinic.h"
#include "look/fields.h"
#include "look/form.h"
#include "look/sheetview.h"
#include "look/tests/innext.h"
#include "look/tests/keeppicture.h"
#include "look/tests/typing.h"
#include "look/theme.h"
#include "reception/registration/frmReserve.h"

class TestAppointments : public QObject
{
    Q_OBJECT

    static QStringList stored(const QString &columns, const QString &ymd)
    {
        QStringList rows;
        const QString sql = "select " + columns + " from {reserve} where Ymd = ? order by Key";
        for (Rows row = Database(Settings::current().Path_Reserve).rows(sql, {ymd}); row.next();)
            rows += row.text(0).trimmed();
        return rows;
    }
    static void activate(QWidget &window)
    {
        window.show();
        window.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&window));
    }
    static void click(QWidget &window, const QString &text)
    {
        for (QPushButton *button : window.findChildren<QPushButton *>())
            if (button->text() == text) button->click();
    }

private slots:
    void initTestCase() { Theme::apply(*qApp); }

    void oneRowADayAndTheList()
    {
        SampleClinic clinic;
        Appointment booking{"20240302", "1234", "O'Neil", "8001011000008", Appointment::timeOf("0930"),
                            "검진"};
        booking.department = Department(2), booking.room = 1, booking.supportRoom = 3;
        QVERIFY(booking.book());
        QCOMPARE(stored("Key || ' ' || Tme || ' ' || tt1 || '-' || tt2", "20240302"),
                 {"202403021234 093000 800101-1000008"});
        QVERIFY((Appointment{"20240302", "1234", "O'Neil", "", "100000", "O'Neil 종합검진"}.book(
            Appointment::AsStored)));
        QCOMPARE(stored("Tme || gb1 || gb2 || gb3", "20240302"), {"100000213"});
        QVERIFY((Appointment{"20240302", "7", "갑", "", "10:30:00", "50% 할인"}.book()));
        QVERIFY((Appointment{"20240302", "8", "을", "", "104500"}.book()));

        const auto listed = [](const Appointment &filter) {
            QStringList texts;
            for (const Appointment &each : filter.alike("20240301", "20240331"))
                texts += each.chtNo + ' ' + each.time;
            return texts.join(',');
        };
        QCOMPARE(listed({}), "1234 100000,7 103000,8 104500");
        QCOMPARE(listed({.purpose = "%"}), "7 103000");
        QCOMPARE(listed({.purpose = "o'neil"}), "1234 100000");
        QCOMPARE(listed({.department = Department(2), .room = 1, .supportRoom = 3}), "1234 100000");
        QCOMPARE(listed({.room = 2}), "");
        QCOMPARE(Appointment::firstAfter("20240301", "1234")->ymd, "20240302");
        QVERIFY(!Appointment::firstAfter("20240302", "1234"));
        for (const char *wrong : {"2599", "930", "09300", "", "093061"})
            QCOMPARE(Appointment::timeOf(wrong), "");
    }

    void bookedChangedAndDeletedByKeys()
    {
        SampleClinic clinic;
        frmReserve screen("9114");
        activate(screen);
        press(Qt::Key_Return, 2);
        type("20260331");
        press(Qt::Key_Return);
        type("2599");
        press(Qt::Key_Return, 6);
        QVERIFY(screen.findChild<Form *>()->hasWrong());
        QCOMPARE(stored("Key", "20260331"), QStringList());
        screen.findChild<MaskField *>()->setValue("0930");
        press(Qt::Key_Return, 6);
        QCOMPARE(stored("Key || Tme", "20260331"), {"202603319114093000"});

        SheetView *list = screen.findChildren<SheetView *>().last();
        const int row = list->sheet()->rows();
        QCOMPARE(list->sheet()->text(row, 4), "09:30:00");
        emit list->menuWanted(row, 1, {});
        keepPicture(&screen, "appointments");
        type("1000");
        press(Qt::Key_Insert);
        QCOMPARE(stored("Tme", "20260331"), {"100000"});

        emit list->menuWanted(row, 1, {});
        clinic.prompts.answers = {Answer::No, Answer::Yes};
        click(screen, "삭 제");
        QCOMPARE(list->sheet()->rows(), row);
        click(screen, "삭 제");
        QCOMPARE(list->sheet()->rows(), row - 1);
    }

    void anotherNumberIsAnotherPatient()
    {
        SampleClinic clinic;
        Clock::setNow(QDateTime(QDate(2026, 8, 3), QTime(10, 0)));
        frmReserve screen("9114");
        activate(screen);
        const auto book = [&](const QString &chtNo, const QString &name) {
            type(chtNo);
            press(Qt::Key_Down);
            type(name);
            screen.findChild<MaskField *>()->setValue("0930");
            click(screen, "저 장 (Insert)");
        };
        book("12845", "");
        book("99999", "손님");
        Class_Person known;
        QVERIFY(known.load(Database(Settings::current().Path_Person), {"12845"}));
        QCOMPARE(stored("Code || Nm || tt1 || tt2", "20260803"),
                 QStringList({"12845" + known.Rec_Name.text() + known.Rec_Id.text(), "99999손님"}));

        Settings::current().Path_Reserve += "gone";
        clinic.prompts.answers = {Answer::Ok, Answer::No};
        book("9114", "");
        QCOMPARE(screen.findChild<MaskField *>()->value(), "0930"); // not as if it had worked
    }

    // There is one a day.
    void anotherDepartmentsAppointmentIsAskedAbout_data()
    {
        QTest::addColumn<int>("before");
        QTest::addColumn<int>("after");
        QTest::addColumn<bool>("asks");
        const int physician = 1, neurologist = 2, dentist = Department::DentistryPlace;
        QTest::newRow("the other") << dentist << physician << true;
        QTest::newRow("the same") << dentist << dentist << false;
        QTest::newRow("of one list") << neurologist << physician << false;
        QTest::newRow("now expected in all") << dentist << 0 << false;
    }
    void anotherDepartmentsAppointmentIsAskedAbout()
    {
        QFETCH(int, before);
        QFETCH(int, after);
        QFETCH(bool, asks);
        SampleClinic clinic;
        const auto book = [](int department) {
            return Appointment{"20260803", "9114", "", "", "0930", "", Department(department)}.book();
        };
        QVERIFY(book(before));
        QCOMPARE(book(after), !asks); // the safe answer keeps it
        QCOMPARE(stored("gb1", "20260803"), {QString::number(asks ? before : after)});
        QCOMPARE(clinic.prompts.asked.size(), int(asks));
        clinic.prompts.answers = {Answer::Yes};
        QVERIFY(book(after));
        QCOMPARE(stored("gb1", "20260803"), {QString::number(after)});
    }

    // Who comes before his day is received today, and yesterday's visit is finished yesterday.
    void aChosenAppointmentIsNeverAheadOfToday_data()
    {
        QTest::addColumn<QDate>("booked");
        QTest::addColumn<QDate>("opened");
        const QDate today(2026, 8, 3);
        QTest::newRow("tomorrow") << today.addDays(1) << today;
        QTest::newRow("today") << today << today;
        QTest::newRow("yesterday") << today.addDays(-1) << today.addDays(-1);
    }
    void aChosenAppointmentIsNeverAheadOfToday()
    {
        QFETCH(QDate, booked);
        SampleClinic clinic;
        Clock::setNow(QDateTime(QDate(2026, 8, 2), QTime(10, 0))); // the list begins there
        QVERIFY((Appointment{booked.toString("yyyyMMdd"), "9114", "", "", "093000"}.book()));
        std::optional<frmReserve::Chosen> chosen;
        inNext<frmReserve>([&] { chosen = frmReserve::open(nullptr, {}); },
                           [](frmReserve &window) {
                               Clock::setNow(QDateTime(QDate(2026, 8, 3), QTime(9, 0)));
                               emit window.findChildren<SheetView *>().last()->cellChosen(1, 1);
                           });
        QVERIFY(chosen);
        QTEST(chosen->day, "opened");
    }

    void residentNumbersFromTheTypedOneOn()
    {
        SampleClinic clinic;
        const QList<PatientSearch::Patient> found = PatientSearch().fromResidentNumber("6");
        QVERIFY(found.first().residentNumber >= "6" && found.last().residentNumber >= "8");
    }
};

QTEST_MAIN(TestAppointments)
#include "appointments.moc"
