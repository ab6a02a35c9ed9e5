#include "chart/patient/calls.h"
#include "chart/patient/frmChtCalender.h"
#include "chart/patient/frmChtDeGi.h"
#include "chart/patient/frmChtPerson.h"
#include "chart/patient/scheduleview.h"
#include "chart/patient/tests/workday.h"
#include "foundation/messages/tests/stationlog.h"
#include "foundation/records/list.h"
#include "look/monthcalendar.h"
#include "look/sheetview.h"
#include "platform/paths.h"
#include "reception/registration/personfields.h"
#include "visit/panes/frmChtHistory.h"
#include "visit/panes/visitonscreen.h"

#include <QApplication>
#include <QLabel>
#include <QSignalSpy>
#include <QTest>
#include <QVBoxLayout>

static const QDate today(2026, 3, 16);

// The patient's header and his notes over one visit on screen.
class Panes
{
public:
    WorkDay clinic;
    StationLog station;
    VisitOnScreen screen;
    QWidget window;
    frmChtPerson &person = *new frmChtPerson(screen);
    frmChtHistory &history = *new frmChtHistory(screen);
    PersonFields &fields = *person.findChild<PersonFields *>();

    Panes()
    {
        auto *layout = new QVBoxLayout(&window);
        layout->addWidget(&person);
        layout->addWidget(&history);
        window.resize(1200, 600);
        window.show();
        QApplication::setActiveWindow(&window);
        person.next();
    }

    DateField &day() const
    {
        auto dates = person.findChildren<DateField *>();
        dates.removeOne(fields.insuredFrom);
        return *dates.first();
    }
    static void type(const QString &text) { QTest::keyClicks(QApplication::focusWidget(), text); }
    static void press(Qt::Key key) { QTest::keyClick(QApplication::focusWidget(), key); }
};

static Registration stored(const QString &chtNo)
{
    Registration patient;
    if (!patient.open(chtNo)) qFatal("%s", qPrintable(chtNo));
    return patient;
}

// Who waits for the doctor today.
struct Waiting {
    WaitingList list{WaitingRules::chart};
    frmChtDeGi pane{list};
    SheetView *view = pane.findChild<SheetView *>();
    Waiting() { pane.setDay(today); }
};

static void receiveThree()
{
    WorkDay::receive("12845", QTime(9, 4));
    WorkDay::receive("2217", QTime(9, 5));
    WorkDay::receive("1195", QTime(9, 6));
}

// As another workstation stores and tells it.
static void leave(WaitingList &list, const QString &chtNo)
{
    Database(YearListPath(2026, Department(1)), Database::Shared)
        .run("update {list} set sw1 = 9 where Code = ?", {chtNo});
    list.apply({.ChtNo = chtNo, .Ymd = "20260316"});
}

class TestPatientPanes : public QObject
{
    Q_OBJECT

private slots:
    void aCorrectionIsNotLeftWithoutAsking()
    {
        Panes panes;
        panes.screen.open("12845", today);
        QSignalSpy chosen(&panes.person, &frmChtPerson::dayChosen);
        panes.fields.addr2->setText("새마을 3길 7");
        QCOMPARE(panes.screen.open("2217", today), VisitOnScreen::Refused);
        QVERIFY(panes.clinic.prompts.texts().last().contains("'이서연' 환자의 신상을"));

        panes.day().setFocus(Qt::TabFocusReason);
        panes.type("20260302");
        QCOMPARE(panes.clinic.prompts.asked.size(), 2);
        QCOMPARE(panes.day().date(), today);
        QCOMPARE(panes.person.day(), today);
        QCOMPARE(chosen.size(), 0);

        QVERIFY(!panes.person.settle());
        panes.clinic.prompts.answers = {Answer::Yes};
        QVERIFY(panes.person.settle());
        QCOMPARE(stored("12845").patient.Rec_Addr2.text(), "새마을 3길 7");
        QCOMPARE(panes.screen.unsaved(), QStringList());

        // A new patient counts as soon as there is more than what he is looked for by.
        panes.person.next();
        panes.fields.name->setText("홍길동");
        QCOMPARE(panes.screen.unsaved(), QStringList());
        panes.fields.tel->setText("031-555-0000");
        QCOMPARE(panes.screen.open("2217", today), VisitOnScreen::Refused);
    }

    // Every digit on the way is a date, too.
    void aDateChangedInItsMiddleOpensOnce()
    {
        Panes panes;
        panes.screen.open("12845", today);
        QSignalSpy opened(&panes.screen, &VisitOnScreen::opened);
        panes.day().setFocus();
        panes.day().lineEdit()->setCursorPosition(2);
        panes.type("2502");
        QCOMPARE(opened.size(), 0);
        panes.press(Qt::Key_Return);
        QCOMPARE(opened.size(), 1);
        QCOMPARE(panes.screen.visit.ymd, "20250216");
    }

    void aSaveWritesWhatWasCorrected()
    {
        Panes panes;
        panes.person.save(); // nobody there
        QCOMPARE(panes.clinic.prompts.texts(), QStringList());
        panes.screen.open("12845", today);
        const QString insurer = panes.fields.insurer->text();

        Registration atTheDesk = stored("12845");
        atTheDesk.patient.Rec_Tel = "031-555-9999";
        QVERIFY(atTheDesk.save().saved);

        // An earlier insurance, entered late, and a discount.
        panes.fields.insuredFrom->setYmd("20100101");
        panes.fields.insurer->setText("7777");
        panes.fields.message->setText("%10%직원 가족");
        for (int twice = 0; twice < 2; ++twice) panes.person.save();
        QCOMPARE(panes.clinic.prompts.texts(), QStringList({"신상 저장완료", "신상 저장완료"}));

        const Registration now = stored("12845");
        QCOMPARE(now.patient.Rec_Tel.text(), "031-555-9999");
        QCOMPARE(now.history(5).insurer, insurer);
        QCOMPARE(now.history(3).insurer, "7777");
        QCOMPARE(panes.screen.visit.patient.Discount, 0.1f);
    }

    // What is typed next is an order, and no part of his message or name.
    void afterHimTheKeysGoBackToTheVisit()
    {
        Panes panes;
        const QSignalSpy wanted(&panes.person, &frmChtPerson::visitWanted);
        panes.type("990001");
        panes.press(Qt::Key_Return);
        panes.fields.name->setText("홍길동");
        panes.person.save(); // opens him, and the clinic says where the keys go then
        QCOMPARE(wanted.size(), 0);
        panes.person.save();
        panes.person.saveAndReceive();
        QCOMPARE(wanted.size(), 2);
        panes.fields.insuredFrom->setEditText("2026-02-30");
        panes.person.save();
        QCOMPARE(wanted.size(), 2);
        QVERIFY(panes.fields.insuredFrom->hasFocus());
        panes.fields.insuredFrom->setDate(today);

        QTest::mouseDClick(panes.fields.name, Qt::LeftButton);
        QTest::mouseRelease(panes.fields.name, Qt::LeftButton);
        QCOMPARE(wanted.size(), 3);
        QVERIFY(!panes.fields.name->hasSelectedText());
        QTest::mouseClick(panes.fields.name, Qt::LeftButton); // to correct it
        QCOMPARE(wanted.size(), 3);
    }

    void theNextNumberIsTypedOverHisName()
    {
        Panes panes;
        panes.screen.open("12845", today);
        const auto typeOver = [&](const QString &number) {
            panes.history.activate();
            panes.person.toName();
            panes.type(number);
            panes.press(Qt::Key_Return);
            return panes.screen.visit.chtNo();
        };
        QCOMPARE(typeOver("2217"), "2217");
        panes.fields.addr2->setText("새마을 3길 7");
        QCOMPARE(typeOver("12845"), "2217"); // the doctor goes back to what isn't saved
        QCOMPARE(panes.clinic.prompts.asked.size(), 1);
        QCOMPARE(panes.fields.name->text(), "최민준");
        panes.clinic.prompts.answers = {Answer::Yes};
        QCOMPARE(typeOver("990001"), "");
        QCOMPARE(panes.fields.chtNo->text(), "990001"); // a new patient's
        QVERIFY(panes.fields.name->hasFocus() && panes.fields.name->text().isEmpty());
        panes.type("2217"); // the right one behind a mistyped one
        panes.press(Qt::Key_Return);
        QCOMPARE(panes.screen.visit.chtNo(), "2217");
    }

    void aNewPatientWhomTheDoctorKeepsGetsNoPartOfTheNextNumber()
    {
        Panes panes;
        panes.type("990001");
        panes.press(Qt::Key_Return);
        panes.type("KIM");
        panes.fields.tel->setFocus(Qt::TabFocusReason);
        panes.type("031-555");
        panes.history.activate();
        panes.clinic.prompts.answers = {Answer::No};
        panes.person.typeNumber("7");
        QCOMPARE(panes.clinic.prompts.asked.size(), 1);
        panes.type("-0000");
        QCOMPARE(panes.fields.chtNo->value(), "990001");
        QCOMPARE(panes.fields.tel->text(), "031-555-0000");
    }

    // The save of a chart reads the patient again.
    void whoWasCorrectedElsewhereIsShownSo()
    {
        Panes panes;
        panes.screen.open("12845", today);
        Class_Person patient = panes.screen.visit.patient;
        patient.Rec_Name = "이서윤";
        panes.screen.takePatient(patient);
        QCOMPARE(panes.fields.name->text(), "이서윤");
        QCOMPARE(panes.screen.unsaved(), QStringList());

        panes.fields.addr2->setText("새마을 3길 7");
        patient.Rec_Name = "이서현";
        panes.screen.takePatient(patient);
        QCOMPARE(panes.fields.addr2->text(), "새마을 3길 7");
    }

    void aNewPatientWaitsInTheDepartmentOnTheForm()
    {
        Panes panes;
        panes.type("990001");
        panes.press(Qt::Key_Return);
        panes.fields.name->setText("홍길동");
        QCOMPARE(panes.fields.insuranceClass->currentIndex(), InsuranceClass::GeneralOut);
        panes.fields.department->setCurrentIndex(Department::DentistryPlace);
        panes.person.save();
        QCOMPARE(panes.screen.visit.chtNo(), "990001");
        panes.person.saveAndReceive();

        Class_List row;
        QVERIFY(row.load(Database(Settings::at(2).Path_List + "2026"), {"20260316990001"}));
        QCOMPARE(int(row.Rec_Gb(2)), int(Department::DentistryPlace));
        QCOMPARE(int(row.Rec_Nw), -1);
        QCOMPARE(panes.station.sent.size(), 1);
        QCOMPARE(panes.station.sent.first().ListDbPath, YearListPath(2026, Department(55)).toUpper());
    }

    // No window takes what is typed behind his name, and a wrong number is mended where it stands.
    void aNewPatientIsTypedWithoutLookingUp()
    {
        Panes panes;
        const auto typeLines = [&](const QStringList &lines) {
            for (const QString &line : lines) panes.type(line), panes.press(Qt::Key_Return);
        };
        typeLines({"990001", "KIM", "8001011000007"});
        QCOMPARE(panes.fields.id->value(), "8001011000007");
        panes.fields.insurer->setFocus(Qt::TabFocusReason);
        typeLines({"2130", "", "5-1", ""});
        QCOMPARE(panes.fields.insuredId->value(), "8001011000007");
        panes.clinic.prompts.answers = {Answer::No};
        panes.person.save();
        panes.type("8001011000008");
        panes.person.save();
        QCOMPARE(stored("990001").patient.Rec_Pid, "8001011000008");

        panes.fields.name->setText("LEE");
        panes.clinic.prompts.answers = {Answer::Yes};
        panes.person.save();
        QCOMPARE(stored("990001").patient.Rec_JoHap_PNm(5), "LEE");
    }

    // The empty form begins as uninsured, and a doctor alone looks at no class.
    void theClassGoesWithTheInsurer_data()
    {
        using namespace InsuranceClass;
        QTest::addColumn<QString>("chosen"); // before the insurer
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("from");
        QTest::addColumn<int>("expected"); // -1: refused until it is chosen
        const auto row = [](const char *name, const char *chosen, const char *typed, int expected,
                            const char *from = "20260101") {
            QTest::newRow(name) << chosen << typed << from << expected;
        };
        row("no insurer", "", "", GeneralOut);
        row("insured", "", "2130", InsuredOut);
        row("an insurer nobody knows", "", "2999", InsuredOut);
        row("uninsured all the same", "0", "2130", GeneralOut);
        row("deleted again", "", "2130|", GeneralOut);
        row("from next month on", "", "2130", GeneralOut, "20260401");
        row("medical aid", "", "3010000", -1);
        row("medical aid, chosen", "3", "3010000", Aid2Out);
        row("a car accident", "", "4010", -1);
        row("a car accident, chosen", "12", "4010", CarOut);
    }
    void theClassGoesWithTheInsurer()
    {
        QFETCH(QString, chosen);
        QFETCH(QString, typed);
        QFETCH(QString, from);
        QFETCH(int, expected);
        Panes panes;
        panes.type("990001");
        panes.press(Qt::Key_Return);
        panes.fields.name->setText("홍길동");
        panes.fields.insuranceClass->setFocus();
        panes.type(chosen);
        panes.fields.insuredFrom->setYmd(from);
        for (const QString &insurer : typed.split('|')) {
            panes.fields.insurer->setFocus(Qt::TabFocusReason);
            panes.fields.insurer->selectAll();
            insurer.isEmpty() ? panes.press(Qt::Key_Delete) : panes.type(insurer);
            panes.press(Qt::Key_Tab);
        }
        panes.person.save();
        QCOMPARE(panes.screen.visit.isOpen(), expected >= 0);
        if (expected >= 0) {
            QCOMPARE(panes.screen.visit.insuranceClass, expected);
            QCOMPARE(int(stored("990001").patient.Rec_Gb(Class_Person::Insurance)), expected);
        } else {
            QVERIFY(panes.fields.insuranceClass->hasFocus());
        }
    }

    // Of a patient whose class and insurer never went together only the telephone is corrected.
    void whoBringsNoInsurerMeetsNothingNew()
    {
        Panes panes;
        Database(Settings::current().Path_Person, Database::Shared)
            .run("update {person} set gb1 = 2 where Code = '12845'");
        panes.screen.open("12845", today);
        panes.fields.tel->setText("031-555-0000");
        panes.person.save();
        QCOMPARE(stored("12845").patient.Rec_Tel.text(), "031-555-0000");
    }

    void aNewPatientKeepsHisDetailsUnderAnotherNumber()
    {
        Panes panes;
        panes.type("2217");
        panes.fields.name->setText("홍길동");
        panes.fields.tel->setText("031-555-0000");
        panes.fields.tel->setFocus();
        QTest::keyClick(panes.fields.tel, Qt::Key_S, Qt::AltModifier);
        QVERIFY(panes.clinic.prompts.texts().last().contains("최민준"));
        QVERIFY(panes.fields.chtNo->hasFocus());

        panes.person.next(); // as by a click; the doctor doesn't give him up
        panes.clinic.prompts.asked.clear();
        panes.type("990001");
        panes.press(Qt::Key_Return);
        panes.person.save();
        QCOMPARE(panes.clinic.prompts.texts(), QStringList{"신상 저장완료"});
        QCOMPARE(stored("990001").patient.Rec_Tel.text(), "031-555-0000");
    }

    void hisNameComesBackIntoView()
    {
        Panes panes;
        panes.person.setFixedHeight(127);
        panes.screen.open("12845", today);
        QTest::qWait(1);
        panes.fields.mutualName->setFocus();
        QVERIFY(panes.fields.name->visibleRegion().isEmpty());
        panes.history.activate();
        QVERIFY(!panes.fields.name->visibleRegion().isEmpty());
    }

    void whatHeCameForLastDoesNotHideHimFromTheList()
    {
        Panes panes;
        Registration patient = stored("12845");
        patient.patient.Rec_Gb(4) = 11;
        patient.patient.Rec_Gb(Class_Person::Dept) = Department::DentistryPlace;
        QVERIFY(patient.save().saved);
        panes.screen.open("12845", today);
        panes.person.saveAndReceive();
        QVERIFY(Class_List().load(Database(YearListPath(2026, Department(1))), {"2026031612845"}));
    }

    void theNextMorning()
    {
        Panes panes;
        QSignalSpy chosen(&panes.person, &frmChtPerson::dayChosen);
        Clock::setNow(QDateTime(today.addDays(1), QTime(8, 30)));
        QVERIFY(chosen.wait());
        panes.type("12845");
        panes.press(Qt::Key_Return);
        QCOMPARE(panes.screen.visit.ymd, "20260317");
    }

    void scheduleByKeyboard()
    {
        Panes panes;
        auto *calendar = new frmChtCalender(panes.screen);
        panes.window.layout()->addWidget(calendar);
        QTest::qWait(1);
        QTest::keyClick(&panes.window, Qt::Key_I, Qt::AltModifier);
        const auto memos = [] {
            return Schedule{"김보기"}.month(QDate(2026, 4, 1)).value(QDate(2026, 4, 16));
        };
        QTest::keyClicks(calendar->findChildren<CodeCombo *>().last(), "04"); // the month
        panes.press(Qt::Key_Return);
        for (const char *letter : {"a", "b"}) {
            panes.type(letter);
            panes.press(Qt::Key_Tab);
            QVERIFY(qobject_cast<MonthCalendar *>(QApplication::focusWidget()));
            panes.press(Qt::Key_Return);
        }
        QCOMPARE(memos().value(9), "ab");
        panes.clinic.prompts.answers = {Answer::Yes};
        panes.press(Qt::Key_Delete);
        QVERIFY(!memos().contains(9));

        calendar->setFixedWidth(230);
        QVERIFY(calendar->isAncestorOf(QApplication::focusWidget()));
    }

    void whatCannotBeWrittenSaysSo()
    {
        Panes panes;
        panes.screen.open("12845", today);
        ScheduleView schedule;
        schedule.show();
        QVERIFY(QFile::remove(Paths::database(Settings::current().Path_Holiday)));

        Sheet &day = *schedule.findChild<SheetView *>()->sheet();
        day.setData(day.index(18, 1), "왕진", Qt::EditRole);
        QVERIFY(panes.clinic.prompts.texts().last().contains("일정을 저장하지 못하였습니다"));
        QCOMPARE(day.text(19, 2), "왕진");
        QCOMPARE(day.tone(19, 2), Tone::Warning);

        auto *calendar = schedule.findChild<MonthCalendar *>();
        const QDate shown = calendar->date();
        calendar->setDate(shown.addMonths(1)); // asks, and the safe answer keeps it
        QCOMPARE(calendar->date(), shown);
        QCOMPARE(day.text(19, 2), "왕진");
        panes.clinic.prompts.answers = {Answer::Yes};
        calendar->setDate(shown.addDays(1));
        QCOMPARE(day.text(19, 2), "");
    }

    void memosWaitForTheDoctorsName()
    {
        Panes panes;
        ScheduleView schedule;
        schedule.show();
        auto *doctor = schedule.findChild<QLineEdit *>();
        doctor->clear();
        emit doctor->editingFinished();
        Sheet &day = *schedule.findChild<SheetView *>()->sheet();
        for (const int slot : {19, 20}) day.setData(day.index(slot - 1, 1), "왕진", Qt::EditRole);
        doctor->setText("이보기");
        emit doctor->editingFinished();
        const QDate shown = schedule.findChild<MonthCalendar *>()->date();
        QCOMPARE(Schedule{"이보기"}.month(shown).value(shown).values(), QStringList({"왕진", "왕진"}));
        QCOMPARE(day.tone(20, 2), Tone::Plain);
    }

    // 권나은 comes after the time of her appointment, 서다인 before hers; 임건우 is still expected.
    void whoIsCalled()
    {
        Panes panes;
        WorkDay::receive("8540", QTime(10, 40));
        WorkDay::receive("11903", QTime(10, 45));
        WorkDay::receive("2217", QTime(10, 50));
        WaitingList list(WaitingRules::chart);
        list.day = "20260316";
        list.read();
        callFromList(list, list.find("8540"));
        QCOMPARE(std::exchange(panes.station.calls, {}),
                 QStringList({"display 20 20260316 100000 8540 권나은", "board 권나은 서다인,최민준,임건우",
                              "computer 8540 권나은 01 01 00 20260316 10:40:00", "voice 권나은"}));
        Settings::at(1).setSetup(Setting::ListsOwnRoom, "YES");
        Settings::at(1).setSetup(Setting::Room, "02.제 2진료실"); // the colleague's patient comes here
        callFromList(list, list.find("8540"));
        QVERIFY(panes.station.calls.contains("computer 8540 권나은 01 02 00 20260316 10:40:00"));
        Settings::at(1).setSetup(Setting::Room, "01.제 1진료실");
        panes.station.calls.clear();

        QTest::mouseDClick(panes.fields.name, Qt::LeftButton); // nobody there
        panes.screen.open("2217", today.addDays(-3));
        QTest::mouseDClick(panes.fields.name, Qt::LeftButton);
        QTest::mouseClick(panes.fields.age, Qt::LeftButton);
        const QString display = "display 20 20260313 100000 2217 최민준";
        QCOMPARE(panes.station.calls,
                 QStringList({"board 최민준", "computer 2217 최민준 1 1 0 20260316 10:00", display,
                              "voice 최민준", display}));
    }

    void spaceCallsFromTheList()
    {
        Panes panes;
        WorkDay::receive("12845", QTime(9, 4));
        Waiting waiting;
        auto &[list, pane, view] = waiting;
        QSignalSpy chosen(&pane, &frmChtDeGi::patientChosen);
        view->goTo(list.find("12845"), 1);
        QTest::keyClick(view, Qt::Key_Space);
        QCOMPARE(chosen.size(), 1);
        QCOMPARE(chosen[0][0].toString(), "12845");
    }

    // Who is expected at half past ten may still be at home.
    void theNextIsNobodysAppointment()
    {
        Panes panes;
        WorkDay::receive("12845", QTime(9, 4));
        Waiting waiting;
        auto &[list, pane, view] = waiting;
        view->goTo(list.find("12845"), 1);
        leave(list, "12845");
        QVERIFY(list.sheet.rows() && !view->row());
        WorkDay::receive("2217", QTime(10, 40));
        list.apply({.ChtNo = "2217", .Ymd = "20260316"});
        QVERIFY(list.find("2217") > 1);
        QCOMPARE(view->row(), list.find("2217"));

        leave(list, "2217");
        pane.pass("2217");
        WorkDay::receive("1195", QTime(10, 50));
        WorkDay::receive("2217", QTime(10, 55)); // once more, and behind her
        pane.setDay(today);
        QCOMPARE(view->row(), list.find("1195"));
    }

    // Where the mark went by itself to somebody who may be at home, it goes on to whoever comes.
    void theMarkStaysWhereItWasPut()
    {
        Panes panes;
        receiveThree();
        Waiting waiting;
        auto &[list, pane, view] = waiting;
        const auto becomes = [&](const QString &chtNo, const QString &columns) {
            Database(YearListPath(2026, Department(1)), Database::Shared)
                .run("update {list} set " + columns + " where Code = ?", {chtNo});
            list.apply({.ChtNo = chtNo, .Ymd = "20260316"});
            return view->row() ? list.row(view->row()).chartNo : QString();
        };
        becomes("2217", "sw1 = 9, sw2 = 1, tt1 = '2'");
        becomes("1195", "sw1 = 2, tt1 = '1'");
        view->goTo(list.find("12845"), 1);
        leave(list, "12845");
        QCOMPARE(list.row(view->row()).chartNo, "2217"); // who has paid
        QCOMPARE(becomes("1195", "tt1 = '2'"), "1195");
        QCOMPARE(becomes("12845", "sw1 = 1"), "1195");
        pane.pass("1195");
        QCOMPARE(list.row(view->row()).chartNo, "12845");
        QCOMPARE(becomes("1195", "sw1 = 1"), "12845");
        list.pass("12845", YearListPath(2026, Department(1))); // a colleague puts him on hold
        QCOMPARE(becomes("12845", "sw1 = 2"), "1195");

        while (view->row() > list.find("2217")) QTest::keyClick(view, Qt::Key_Up);
        QCOMPARE(becomes("1195", "tt2 = '2'"), "2217");
        pane.pass("12845");
        QCOMPARE(list.row(view->row()).chartNo, "2217");
    }

    // Another workstation takes the first patient off the list while the doctor aims at the second.
    void aDoubleClickOpensWhomSheAimedAt()
    {
        Panes panes;
        WorkDay::receive("8540", QTime(9, 3));
        receiveThree();
        Waiting waiting;
        auto &[list, pane, view] = waiting;
        pane.resize(400, 300);
        pane.show();
        const auto at = [&](int row) { return view->visualRect(list.sheet.index(row - 1, 0)).center(); };
        const auto move = [&](const QPoint &to) {
            QMouseEvent event(QEvent::MouseMove, to, view->viewport()->mapToGlobal(to), Qt::NoButton,
                              Qt::NoButton, Qt::NoModifier);
            QApplication::sendEvent(view->viewport(), &event);
        };
        QSignalSpy chosen(&pane, &frmChtDeGi::patientChosen);
        const auto choose = [&] {
            chosen.clear();
            QTest::mouseClick(view->viewport(), Qt::LeftButton, {}, at(2));
            QTest::mouseDClick(view->viewport(), Qt::LeftButton, {}, at(2));
            return chosen.value(0).value(0).toString();
        };
        WorkDay::receive("11240", QTime(9, 7));
        QTest::qWait(600);   // she has seen who waits
        leave(list, "8540"); // and while her hand comes from the form
        list.apply({.ChtNo = "11240", .Ymd = "20260316"});
        QCOMPARE(choose(), "");
        for (const int calls : {0, 1}) { // nor does Space behind it, until another key shows where she is
            QTest::keyClick(view, Qt::Key_Space);
            QCOMPARE(chosen.size(), calls);
            QTest::keyClick(view, Qt::Key_Up);
        }
        QTest::qWait(600);

        QCOMPARE(list.row(2).chartNo, "2217");
        move(at(2));
        leave(list, "12845");
        QCOMPARE(choose(), "2217");
        QTRY_COMPARE(list.row(2).chartNo, "1195"); // under the hand that rests now
        QCOMPARE(choose(), "");
        QTest::qWait(600); // she has seen him
        QCOMPARE(choose(), "1195");

        // Behind her own save: who has come into that patient's place is called, and no neighbour.
        for (const auto &[gone, called] : {std::pair{"1195", "11240"}, {"2217", ""}}) {
            QTRY_VERIFY(list.handRests());
            leave(list, gone);
            pane.pass(gone);
            QCOMPARE(choose(), called);
        }
    }

    // The last row is half in view, and stays there: the next press would hit its neighbour.
    void aPressScrollsNothing()
    {
        Panes panes;
        receiveThree();
        Waiting waiting;
        waiting.pane.resize(400, 300);
        waiting.pane.show();
        QWidget *rows = waiting.view->viewport();
        waiting.pane.resize(400, 300 - rows->height() + waiting.view->rowHeight(0) * 5 / 2);
        QTest::mouseClick(rows, Qt::LeftButton, {}, QPoint(20, rows->height() - 4));
        QCOMPARE(waiting.view->row(), 3);
        QTest::qWait(QApplication::doubleClickInterval() + 200);
        QCOMPARE(waiting.view->rowAt(0), 0);
    }
};

QTEST_MAIN(TestPatientPanes)
#include "patientpanes.moc"
