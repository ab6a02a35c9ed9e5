#include "capture/frmChtPadientPic.h"
#include "capture/station/frmCaptureOnly.h"
#include "foundation/codes.h"
#include "foundation/dialogs/frmPersonSearch.h"
#include "foundation/dialogs/tests/login.h"
#include "foundation/messages/tests/stationlog.h"
#include "foundation/records/list.h"
#include "foundation/tests/sampleclinic.h"
#include "look/dialogprompts.h"
#include "look/panearea.h"
#include "look/sheetview.h"
#include "look/tests/keeppicture.h"
#include "reception/devices/FrmCardReader.h"
#include "reception/registration/familytree.h"
#include "reception/registration/frmPerson.h"
#include "reception/registration/frmPersonFamily.h"
#include "reception/registration/frmPersonJoHap.h"
#include "reception/registration/frmPost_Search.h"
#include "reception/registration/frmReserve.h"
#include "reception/registration/personfields.h"
#include "reception/registration/postcodes.h"
#include "reception/registration/registration.h"
#include "reception/shell/MdiPerson.h"
#include "reception/shell/frmPersonSuNap.h"
#include "reception/shell/tests/newpatient.h"
#include "visit/panes/frmPersonSelect.h"
#include "waiting/waitinglistpane.h"

#include <QApplication>
#include <QProcess>
#include <QTest>
#include <cstdio>

static Sheet &sheetOf(const MdiPerson &window, const QString &pane)
{
    return *window.findChild<PaneArea *>()->pane(pane)->findChild<SheetView *>()->sheet();
}

// The second reception, a process of its own: says what its lists show whenever they change.
static int otherReception()
{
    SignOn signOn;
    PromptScript prompts;
    Clock::setNow(QDateTime(QDate(2026, 3, 16), QTime(10, 0)));
    logIn(signOn, Selection::Reception);
    MdiPerson window;
    const Sheet &waiting = sheetOf(window, "대기자"), &payment = sheetOf(window, "수납확인");
    QString shown;
    const auto say = [&] {
        QStringList texts;
        for (int row = 1; row <= waiting.rows(); ++row)
            if (waiting.text(row, 5) != "예약") texts += waiting.text(row, 1);
        for (int row = 1; row <= payment.rows(); ++row) texts += payment.text(row, 1) + payment.text(row, 4);
        const QString now = texts.join(' ');
        if (now == shown) return;
        std::puts(qPrintable(shown = now));
        std::fflush(stdout);
    };
    std::puts("ready");
    std::fflush(stdout);
    QTimer timer;
    QObject::connect(&timer, &QTimer::timeout, say);
    timer.start(20);
    return qApp->exec();
}

class TestReception : public QObject
{
    Q_OBJECT

    static void receive(const QString &chtNo, const QTime &at, int examKind = 0)
    {
        Clock::setNow(QDateTime(QDate(2026, 3, 16), at));
        Registration patient;
        QVERIFY2(patient.open(chtNo), qPrintable(chtNo));
        patient.patient.Rec_Gb(4) = examKind;
        patient.patient.Rec_Gb(5) = 1;
        QVERIFY(patient.enterVisit());
    }

    // What the chart writes when the doctor is done.
    static void close(const QString &chtNo, int state, int amount, int paid = 0)
    {
        Class_List visit;
        visit.DbPath = Settings::at(1).Path_List + "2026.mdb";
        visit.FindItem = "20260316" + chtNo;
        QVERIFY(visit.Find() && visit.Finded);
        visit.Rec_Sw(1) = state;
        visit.Rec_Sw(2) = paid;
        visit.Rec_SPrice = visit.Rec_SHPrice = visit.Rec_TPrice = visit.Rec_TotPrice = amount;
        QVERIFY(visit.Insert());
    }

    static void begin(MdiPerson &window)
    {
        window.resize(1366, 768);
        window.show();
        QVERIFY(QTest::qWaitForWindowActive(&window));
        QTest::qWait(1); // it begins with an empty form
    }

    static frmCaptureOnly *station()
    {
        QList<frmCaptureOnly *> stations;
        for (QWidget *each : QApplication::topLevelWidgets())
            if (auto *station = qobject_cast<frmCaptureOnly *>(each)) stations += station;
        return stations.size() == 1 ? stations.first() : nullptr;
    }

private slots:
    void pictures()
    {
        SampleClinic clinic;
        SignOn signOn; // the look
        clinic.start("reception");
        PromptScript prompts;
        StationLog station;
        const QStringList waiting{"9114", "12845", "13305", "10872", "13306", "12018", "6630", "12777"};
        for (int i = 0; i < waiting.size(); ++i) receive(waiting[i], QTime(8, 52 + i, 10), i == 0);
        const QStringList done{"10331", "9982", "4418", "13290", "874", "11240", "12566", "5093", "8127"};
        for (int i = 0; i < done.size(); ++i) {
            receive(done[i], QTime(8, 20 + i, 31));
            close(done[i], i == 3 ? ListState::Held : ListState::Finished, 1500 + 800 * i, i > 4);
        }
        Clock::setNow(QDateTime(QDate(2026, 3, 16), QTime(9, 31)));

        MdiPerson window;
        window.resize(1366, 768);
        window.show();
        QVERIFY(QTest::qWaitForWindowActive(&window));
        QTest::qWait(50);
        keepPicture(&window, "reception-new");
        window.open("13307");
        QTest::qWait(50);
        keepPicture(&window, "reception");

        for (QAction *pane : window.findChildren<QAction *>())
            if (pane->text() == "가계도" && !pane->isCheckable()) pane->trigger();
        window.open("12846");
        window.person()->showHistory();
        QTest::qWait(50);
        keepPicture(&window, "reception-family");
        keepPicture(window.findChild<frmPersonJoHap *>(), "insurance-history");
        window.person()->showHistory();
        window.resize(1920, 1080);
        QTest::qWait(50);
        keepPicture(&window, "reception-1920");

        frmPost_Search search("새벽");
        search.show();
        QTest::qWait(20);
        keepPicture(&search, "postcodes");
    }

    void postcodesByKeys()
    {
        SampleClinic clinic;
        frmPost_Search search({});
        search.show();
        QVERIFY(QTest::qWaitForWindowActive(&search));
        const QList<QLineEdit *> fields = search.findChildren<QLineEdit *>();
        QLineEdit *postcode = fields[1], *line2 = fields.last();
        line2->setFocus();
        type("12");
        press(Qt::Key_Home);
        QTRY_COMPARE_WITH_TIMEOUT(line2->text(), "", 60'000); // the button acts when it rises

        const QString town = Postcodes::resolve("411450")->line1;
        for (const char *code : {"411370", "411450"}) {
            QTest::mouseClick(fields[4], Qt::LeftButton); // replaces the one before
            type(code);
            if (QString(code) == "411370") press(Qt::Key_Return);
        }
        press(Qt::Key_Insert); // the first one's address stands there still
        QCOMPARE(Postcodes::resolve("411450")->line1, town);

        postcode->setFocus();
        type("411-450"); // as the list shows it
        press(Qt::Key_Return);
        press(Qt::Key_Return);
        QCOMPARE(search.picked(), "411450");
    }

    void theCaptureStationIsThePatientsOnTheForm()
    {
        SampleClinic clinic;
        StationLog messages;
        MdiPerson window;
        begin(window);
        window.findChild<Layouts *>()->show("환자사진");
        const auto openFor = [&](const char *chtNo) {
            window.open(chtNo);
            window.findChild<Commands *>()->run("pacs");
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
            return TestReception::station();
        };
        const QImage taken(clinic.folder.filePath("camera/1.jpg"));
        frmCaptureOnly *first = openFor("1195");
        first->pictures().edit(1, taken);
        QCOMPARE(openFor("1195"), first);
        QVERIFY(clinic.prompts.asked.isEmpty());
        QCOMPARE(openFor("874"), first); // its picture isn't stored
        QCOMPARE(first->pictures().owner().chtNo, "1195");
        clinic.prompts.answers = {Answer::Yes};
        const std::unique_ptr<frmCaptureOnly> station(openFor("874"));
        QCOMPARE(station->pictures().owner().name, "남도현");
        QVERIFY(window.isMinimized());

        const auto *photo = window.findChild<frmChtPadientPic *>()->findChild<PictureBox *>();
        QVERIFY(savePatientPhoto("874", taken));
        emit station->photoSaved();
        station->close();
        QVERIFY(!window.isMinimized() && !photo->picture().isNull());
        window.open("1195");
        QVERIFY(photo->picture().isNull());
    }

    // Another desk may still give the patient's number to somebody else.
    void anUnsavedPatientIsNotHandedOn()
    {
        SampleClinic clinic;
        StationLog messages;
        MdiPerson window;
        begin(window);
        typeFields("|홍길동");
        window.findChild<Commands *>()->run("pacs");
        const std::unique_ptr<frmCaptureOnly> station(TestReception::station());
        QVERIFY(station && station->pictures().owner().chtNo.isEmpty());
    }

    void aClickIntoTheNumberAsksForTheNext()
    {
        SampleClinic clinic;
        StationLog station;
        MdiPerson window;
        begin(window);
        window.open("99001"); // from a card or a booking: he is to be registered under it
        QCOMPARE(window.person()->onForm().patient.Rec_ChtNo, "99001");
        for (const auto &[number, name] : {std::pair("12845", "이서연"), std::pair("8540", "권나은")}) {
            QTest::mouseClick(window.findChild<PersonFields *>()->chtNo, Qt::LeftButton);
            type(number);
            press(Qt::Key_Return);
            QCOMPARE(window.person()->onForm().patient.Rec_Name, name);
            press(Qt::Key_Home); // and the keys are there already
        }
        for (const auto &[number, name] :
             {std::pair("2217", "최민준"), std::pair("12845", "이서연"), std::pair("8540", "권나은")}) {
            type(number); // where the keys are after a window over the form
            press(Qt::Key_Return);
            QCOMPARE(window.person()->onForm().patient.Rec_Name, name);
        }
        // A question before the next patient takes the keys from the window for a moment.
        window.person()->mayLeave = [] { return QApplication::setActiveWindow(nullptr), true; };
        window.findChild<frmPersonSuNap *>()->activate();
        type("2"); // not the patient who is marked in the list
        QApplication::setActiveWindow(&window);
        type("217");
        press(Qt::Key_Return);
        QCOMPARE(window.person()->onForm().patient.Rec_Name, "최민준");
    }

    void thePatientWaitsWhereTheFormSays()
    {
        SampleClinic clinic;
        StationLog station;
        MdiPerson window;
        begin(window);
        const PersonFields &fields = *window.findChild<PersonFields *>();
        const int physician = 1, dentist = Department::DentistryPlace;
        window.open("13201"); // last at the dentist's
        QCOMPARE(fields.department->currentIndex(), physician);
        fields.department->setFocus();
        press(Qt::Key_End);
        QCOMPARE(fields.department->currentIndex(), dentist);
        press(Qt::Key_Insert);
        QVERIFY(
            Class_List().load(Database(YearListPath(2026, Department(dentist))), {Clock::ymd() + "13201"}));
        const auto atWork = [&] {
            const int shown = fields.department->currentIndex();
            return Settings::current().Dept().place() == shown ? shown : -1;
        };
        QCOMPARE(atWork(), physician); // the next patient is another one

        fields.department->setFocus();
        press(Qt::Key_End); // before the number: for whoever comes now
        press(Qt::Key_Home);
        type("9114");
        press(Qt::Key_Return);
        QCOMPARE(atWork(), dentist);
        window.open("9114");
        QCOMPARE(atWork(), dentist);
        window.open("12845");
        QCOMPARE(atWork(), physician);

        auto *list = window.findChild<WaitingListPane *>();
        window.person()->mayLeave = [] { return false; };
        emit list->patientChosen("13201", Department(dentist));
        QCOMPARE(atWork(), physician);
        window.person()->mayLeave = [] { return true; };
        emit list->patientChosen("13201", Department(dentist));
        QCOMPARE(atWork(), dentist);
        window.person()->next();
        QCOMPARE(atWork(), physician);

        // Who comes for his appointment.
        QVERIFY((Appointment{Clock::ymd(), "9114", "", "", "000100", "", Department(dentist)}.book()));
        inNext<frmReserve>(
            [] { press(Qt::Key_F2); },
            [](frmReserve &screen) { emit screen.findChildren<SheetView *>().last()->cellChosen(1, 1); });
        QCOMPARE(window.person()->onForm().patient.Rec_ChtNo, "9114");
        QCOMPARE(atWork(), dentist);
    }

    void anotherDepartmentBeginsWithoutARoom()
    {
        SampleClinic clinic;
        StationLog station;
        MdiPerson window;
        begin(window);
        const PersonFields &fields = *window.findChild<PersonFields *>();
        window.open("13201"); // last at the dentist's
        fields.room->setFocus();
        press(Qt::Key_End);
        const int room = fields.room->currentIndex();
        QVERIFY(room);
        press(Qt::Key_Insert);
        window.open("13201");
        QCOMPARE(fields.room->currentIndex(), room);
        fields.department->setFocus();
        press(Qt::Key_End);
        QCOMPARE(fields.room->currentIndex(), 0);
        emit window.findChild<WaitingListPane *>()->patientChosen("13201", Department(55));
        QCOMPARE(window.person()->onForm().patient.Rec_Gb(Class_Person::Room), 0);
    }

    // A patient who was typed as a new one, and is known, is the one whom the department was chosen for.
    void whoTurnsOutToBeKnownKeepsHisDepartment()
    {
        SampleClinic clinic;
        StationLog station;
        MdiPerson window;
        begin(window);
        const PersonFields &fields = *window.findChild<PersonFields *>();
        fields.department->setFocus();
        press(Qt::Key_End);
        fields.name->setFocus();
        inNext<frmPersonSearch>([] { typeFields("이서연"); },
                                [](frmPersonSearch &) { press(Qt::Key_Return, 2); });
        QCOMPARE(window.person()->onForm().patient.Rec_ChtNo, "12845");
        QCOMPARE(Settings::current().Dept().code(), 55);
    }

    void typedDates()
    {
        SampleClinic clinic;
        StationLog station;
        Clock::setNow(QDateTime(QDate(2027, 1, 6), QTime(9, 0)));
        MdiPerson window;
        begin(window);
        window.open("12845");
        const PersonFields &fields = *window.findChild<PersonFields *>();
        QList<DateField *> dates = window.person()->findChildren<DateField *>();
        dates.removeOne(fields.insuredFrom);
        const auto enter = [](DateField *field, const char *digits) {
            field->setFocus(Qt::MouseFocusReason);
            field->lineEdit()->setCursorPosition(0);
            type(digits);
        };
        enter(fields.insuredFrom, "20261131"); // November has 30 days
        press(Qt::Key_Insert);
        QCOMPARE(window.person()->onForm().patient.Rec_Name, "이서연");
        enter(fields.insuredFrom, "20261130");
        enter(dates.first(), "20261231"); // 2026-01-06 on its way
        press(Qt::Key_Insert);
        QVERIFY(Class_List().load(Database(YearListPath(2026)), {"2026123112845"}));
        Registration stored;
        QVERIFY(stored.open("12845"));
        QCOMPARE(stored.patient.Rec_JoHap_Ymd(5), "20261130");
    }

    // From the login to a registered patient on the list, without the mouse.
    void byKeyboardAlone()
    {
        SampleClinic clinic;
        SignOn signOn;
        PromptScript prompts;
        logIn(signOn, Selection::Reception);
        MdiPerson window;
        begin(window);

        type("ghd"); // his name, one field too early
        QCoreApplication::processEvents();
        registerNewPatient();

        const Sheet &list = sheetOf(window, "대기자");
        QCOMPARE(prompts.texts(), QStringList());
        bool found = false;
        for (int row = 1; row <= list.rows(); ++row) found |= list.text(row, 1) == "홍길동(신)";
        QVERIFY(found);
        Registration stored;
        QVERIFY(stored.open("13308"));
        QCOMPARE(stored.patient.Rec_Addr1, "경기도 가온시 새벽동");
        QCOMPARE(stored.patient.Rec_JoHap_Name(5), "가온직장");
        QCOMPARE(stored.patient.Rec_Pid, "8001011000008");
        QCOMPARE(stored.patient.Rec_Tt(Class_Person::SecondTel), "010-9999-8888");
        QCOMPARE(window.person()->onForm().patient.Rec_ChtNo, "13309"); // ready for the next one
    }

    // They stand beside the form until it shows another patient.
    void pastVisits()
    {
        SampleClinic clinic;
        SignOn signOn;
        PromptScript prompts;
        StationLog station;
        MdiPerson window;
        begin(window);
        window.open("12845");
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_F8, Qt::ControlModifier);
        const QPointer<frmPersonSelect> past = window.findChild<frmPersonSelect *>();
        QVERIFY(past && past->isVisible());
        window.open("2217");
        QTRY_VERIFY(!past);
    }

    // By Tab, by a click elsewhere and by the save, not by Enter alone: else he is insured by the code of one
    // insurer and the name of another.
    void aTypedInsurerBringsItsName()
    {
        SampleClinic clinic;
        StationLog station;
        MdiPerson window;
        begin(window);
        const PersonFields &fields = *window.findChild<PersonFields *>();
        const auto typeInsurer = [&](const char *code) {
            window.open("8540");
            fields.insurer->setFocus(Qt::TabFocusReason);
            type(code);
        };
        const auto stored = [] {
            Registration patient;
            return patient.open("8540")
                       ? patient.patient.Rec_JoHap_Code(5) + ' ' + patient.patient.Rec_JoHap_Name(5)
                       : QString();
        };
        typeInsurer("3010000");
        press(Qt::Key_Insert); // medical aid under the class of the insured
        QCOMPARE(stored(), "2130 다솜유통");
        type("02");
        press(Qt::Key_Insert);
        QCOMPARE(stored(), "3010000 가온시청 의료급여");
        typeInsurer("7777777");
        press(Qt::Key_Tab);
        QCOMPARE(fields.insurerName->text(), "");
        type("새조합");
        press(Qt::Key_Insert);
        QCOMPARE(stored(), "7777777 새조합");

        const QString insurers = std::exchange(Settings::current().Path_JoHap, "gone");
        typeInsurer("2080");
        press(Qt::Key_Insert);
        QCOMPARE(stored(), "7777777 새조합");
        QCOMPARE(window.person()->onForm().patient.Rec_Name, "권나은");
        fields.insurerName->setFocus(Qt::TabFocusReason);
        type("가온직장");
        press(Qt::Key_Insert);
        QCOMPARE(stored(), "2080 가온직장");
        Settings::current().Path_JoHap = insurers;

        typeInsurer("7777777"); // brought for a refund, after which the next patient comes
        QVERIFY(window.person()->keep());
        QCOMPARE(stored(), "7777777 새조합");
        QVERIFY(window.person()->hasPatient() && fields.name->hasFocus());
    }

    // Insert comes before the Enter that would name him, and the claim needs his name.
    void whoeverBringsACardIsInsuredHimself()
    {
        SampleClinic clinic;
        StationLog station;
        MdiPerson window;
        begin(window);
        const PersonFields &fields = *window.findChild<PersonFields *>();
        for (const auto &[patient, relation] :
             {std::pair("|홍길동|8001011000008", "0"), std::pair("|홍아이|1001013000006", "2"),
              std::pair("|홍아기|1801013000004", "0")}) {
            typeFields(patient);
            fields.relation->setText(relation);
            fields.insurer->setFocus(Qt::TabFocusReason);
            typeFields("2080||1-3307190000");
            press(Qt::Key_Insert);
        }
        const auto insured = [](const char *chtNo) {
            Registration stored;
            return stored.open(chtNo) ? stored.patient.Rec_JoHap_PNm(5).text() : QString("nobody");
        };
        QCOMPARE(insured("13308"), "홍길동");
        QCOMPARE(insured("13309"), ""); // a child
        QCOMPARE(insured("13310"), ""); // of whom nobody has said so yet
        window.open("13310");
        fields.card->setFocus(Qt::TabFocusReason);
        press(Qt::Key_Return, 2);
        QCOMPARE(fields.insured->text(), "홍아기"); // the clerk's Enter there means it

        window.open("13308");
        fields.insured->clear(); // his own number alone, as records that were taken over have it
        press(Qt::Key_Insert);
        QCOMPARE(insured("13308"), "홍길동");
    }

    // He was uninsured the last time, and brings his card now.
    void whoeverBringsACardIsNotUninsured()
    {
        SampleClinic clinic;
        StationLog station;
        MdiPerson window;
        begin(window);
        Database(Settings::current().Path_Person, Database::Shared)
            .run("update {person} set gb1 = 0, jh5 = ' ', jhbr5 = 0 where Code = '8540'");
        window.open("8540");
        const PersonFields &fields = *window.findChild<PersonFields *>();
        fields.insurer->setFocus(Qt::TabFocusReason);
        type("2130");
        press(Qt::Key_Insert);
        Class_List visit;
        QVERIFY(visit.load(Database(YearListPath(2026)), {"202603168540"}));
        QCOMPARE(int(visit.Rec_Gb(Class_List::Insurance)), int(InsuranceClass::InsuredOut));
    }

    // Or she pays an insured patient's share for a year, until the insurer sends the claims back.
    void theClassGoesWithTheInsurer()
    {
        SampleClinic clinic;
        StationLog station;
        MdiPerson window;
        begin(window);
        const PersonFields &fields = *window.findChild<PersonFields *>();
        const struct {
            int insurance, kind;
            const char *since;
            bool isRight;
        } cases[] = {
            {InsuranceClass::InsuredOut, InsurerKind::MedicalAid, "20240601", false},
            {InsuranceClass::InsuredIn, InsurerKind::MedicalAid, "20240601", false},
            {InsuranceClass::Aid1Out, InsurerKind::Corporation, "20240601", false},
            {InsuranceClass::Aid2DisabledSecondIn, InsurerKind::Federation, "20240601", false},
            {InsuranceClass::Aid2In, InsurerKind::MedicalAid, "20240601", true},
            {InsuranceClass::Aid2Out, InsurerKind::Other, "20240601", false},
            {InsuranceClass::GeneralIn, InsurerKind::MedicalAid, "20240601", true},
            {InsuranceClass::CarOut, InsurerKind::MedicalAid, "20240601", true},
            {InsuranceClass::InsuredOut, InsurerKind::MedicalAid, "20260401", true}, // from next month on
        };
        for (const auto &[insurance, kind, since, isRight] : cases) {
            window.open("8540");
            fields.insuranceClass->setCurrentIndex(insurance);
            fields.insurerKind->setText(QString::number(kind));
            fields.insuredFrom->setYmd(since);
            press(Qt::Key_Insert);
            QCOMPARE(window.person()->hasPatient(), !isRight);
        }
        QCOMPARE(clinic.prompts.texts(), QStringList());
    }

    void aClickedCodeIsReplaced()
    {
        SampleClinic clinic;
        StationLog station;
        MdiPerson window;
        begin(window);
        const PersonFields &fields = *window.findChild<PersonFields *>();
        fields.chtNo->clearFocus();
        fields.chtNo->setFocus(Qt::MenuBarFocusReason);
        type("9114");
        press(Qt::Key_Return);
        QCOMPARE(window.person()->onForm().patient.Rec_Name, "한소율");
        fields.tel->setFocus();
        fields.tel->end(false);
        fields.name->setFocus(Qt::MenuBarFocusReason);
        QCOMPARE(fields.tel->cursorPosition(), fields.tel->text().size()); // where the typing goes on
        const std::pair<QLineEdit *, const char *> codes[] = {{fields.post, "411450"},
                                                              {fields.insurer, "2120"},
                                                              {fields.insurerKind, "1"},
                                                              {fields.relation, "3"},
                                                              {fields.relation, "2"}};
        for (const auto &[field, code] : codes) {
            QTest::mouseClick(field, Qt::LeftButton);
            type(code);
            QCOMPARE(field->text().remove('-'), code);
        }

        window.open("12845");
        fields.tel->setFocus(Qt::MenuBarFocusReason); // as the menu does
        fields.name->setFocus(Qt::MenuBarFocusReason);
        typeFields("7462"); // nobody's
        typeFields("7461");
        QCOMPARE(window.person()->onForm().patient.Rec_Name, "강지호");
    }

    void aTypedRelativeIsNotForgotten()
    {
        SampleClinic clinic;
        StationLog station;
        MdiPerson window;
        begin(window);
        window.findChild<Layouts *>()->show("가계도");
        window.open("12846");
        Sheet &family = sheetOf(window, "가계도");
        family.setText(family.rows(), FamilyTree::Name, "정바람");
        press(Qt::Key_Insert);
        QVERIFY(clinic.prompts.texts().last().contains("정바람"));
        QCOMPARE(window.person()->onForm().patient.Rec_ChtNo, "12846");
        window.close();
        QVERIFY(clinic.prompts.texts().last().contains("정바람"));
        clinic.prompts.answers = {Answer::Yes};
        window.open("12845");
        QCOMPARE(window.person()->onForm().patient.Rec_ChtNo, "12845");
        window.open("2217");
        QCOMPARE(clinic.prompts.asked.size(), 3);
    }

    // Who comes again is found by name: by the search, and when his name is typed as a new one.
    void foundByName_data()
    {
        QTest::addColumn<bool>("typedAsNew");
        QTest::newRow("search") << false;
        QTest::newRow("typed as new") << true;
    }
    void foundByName()
    {
        QFETCH(bool, typedAsNew);
        SampleClinic clinic;
        StationLog station;
        MdiPerson window;
        begin(window);
        inNext<frmPersonSearch>([=] { typedAsNew ? typeFields("|이서연") : press(Qt::Key_F1); },
                                [=](frmPersonSearch &) {
                                    if (!typedAsNew) type("이서연");
                                    press(Qt::Key_Return, 2); // to the list, and its first row
                                });
        QCOMPARE(window.person()->onForm().patient.Rec_ChtNo, "12845");
    }

    // The proposed number stands on the form while another desk gives it to somebody else.
    void aNumberTakenMeanwhile()
    {
        SampleClinic clinic;
        StationLog station;
        MdiPerson window;
        begin(window);
        Registration elsewhere;
        elsewhere.proposeNumber();
        elsewhere.patient.Rec_Name = "하나";
        elsewhere.patient.Rec_Id = "8001011000008";
        QVERIFY(elsewhere.save().saved);

        press(Qt::Key_Return);
        const PersonFields &fields = *window.findChild<PersonFields *>();
        QCOMPARE(fields.chtNo->text(), "13309"); // which he gets on his card now
        type("둘");
        press(Qt::Key_Return);
        type("8001011");
        Registration third;
        third.proposeNumber();
        third.patient.Rec_Name = "셋";
        third.patient.Rec_Id = "8001021";
        QVERIFY(third.save().saved);
        press(Qt::Key_Insert);
        QVERIFY(clinic.prompts.texts().last().contains("'13310'"));
        Registration stored;
        QVERIFY(stored.open("13308"));
        QCOMPARE(stored.patient.Rec_Name, "하나");
        QVERIFY(stored.open("13310"));
        QCOMPARE(stored.patient.Rec_Name, "둘");
        press(Qt::Key_Home);
        type("13308"); // typed, it is his
        press(Qt::Key_Return);
        QCOMPARE(window.person()->onForm().patient.Rec_Name, "하나");
    }

    // Who left without paying, before the day ends: only where the desk ticks those who pay.
    void whoHasNotPaidIsNamedAtTheEnd()
    {
        SampleClinic clinic;
        StationLog station;
        const auto bill = [](const char *chtNo, int amount, int paid = 0) {
            receive(chtNo, QTime(9, 0));
            close(chtNo, ListState::Finished, amount, paid);
        };
        bill("10331", 4800, 1);
        bill("9982", 0);
        bill("12845", 1500);
        bill("4418", 30000);
        const Database list(YearListPath(2026), Database::Shared);
        list.run("update {list} set gb1 = ? where Code = '4418'", {int(InsuranceClass::InsuredIn)});
        MdiPerson window;
        begin(window);
        const auto question = [&] {
            window.close();
            return clinic.prompts.texts().last();
        };
        const QString plain = "접수를 종료 합니다";
        QCOMPARE(question(), plain);

        auto *desk = window.findChild<frmPersonSuNap *>()->findChild<SheetView *>();
        const auto tick = [&](const char *chtNo) {
            int row = 1;
            while (desk->sheet()->text(row, PaymentList::ChartNo) != chtNo) ++row;
            desk->goTo(row, PaymentList::Name);
            desk->setFocus();
            press(Qt::Key_Space);
        };
        bill("11240", 2000);
        window.findChild<frmPersonSuNap *>()->read();
        tick("11240");
        QVERIFY(question().contains("\n12845 이서연 (01.내  과) 1,500원\n\n"));
        QVERIFY(question().endsWith(plain));
        QCOMPARE(question().count("원\n"), 1);

        for (int chtNo = 1; chtNo <= 11; ++chtNo)
            list.run("insert into {list} (Key, Code, Ymd, sw1, tprice, sprice, shprice) "
                     "values (?2 || ?1, ?1, ?2, 9, 700, 700, 700)",
                     {QString::number(chtNo), Clock::ymd()});
        QCOMPARE(question().count("원\n"), 10);
        QVERIFY(question().contains("\n외 2명\n"));

        list.run("update {list} set sw2 = 1");
        QCOMPARE(question(), plain);
    }

    void theNextMorning()
    {
        SampleClinic clinic;
        StationLog station;
        MdiPerson window;
        QTest::qWait(20);
        receive("12845", QTime(23, 59));
        window.open("12845");
        const Sheet &waiting = sheetOf(window, "대기자");
        QVERIFY(waiting.rows() > 0);
        Clock::setNow(QDateTime(QDate(2026, 3, 17), QTime(8, 30)));
        QTRY_COMPARE(window.person()->day(), QDate(2026, 3, 17));
        QVERIFY(window.person()->hasPatient());
        for (int row = 1; row <= waiting.rows(); ++row) QCOMPARE(waiting.text(row, 5), "예약");
    }

    // Whoever is marked at the payment desk is the one who pays, wherever his row goes.
    void theMarkStaysWithItsPatient()
    {
        SampleClinic clinic;
        StationLog station;
        for (const char *chtNo : {"12845", "8540"}) {
            receive(chtNo, QTime(9, 0));
            close(chtNo, ListState::Finished, 4800);
        }
        MdiPerson window;
        begin(window);
        auto *list = window.findChild<PaneArea *>()->pane("수납확인")->findChild<SheetView *>();
        const auto paid = [] {
            QStringList paid;
            Rows row =
                Database(YearListPath(2026)).rows("select Code from {list} where sw2 = 1 order by Code");
            while (row.next()) paid += row.text("Code");
            return paid.join(' ');
        };
        const auto hear = [&] { window.ApplyWaitPayMessage({.ChtNo = "12845", .Ymd = "20260316"}); };
        list->setFocus();
        list->goTo(list->sheet()->text(1, PaymentList::ChartNo) == "12845" ? 1 : 2, PaymentList::Name);

        close("12845", ListState::Waiting, 0); // and his visit is taken back
        hear();
        press(Qt::Key_Space);
        QCOMPARE(paid(), "");
        close("12845", ListState::Finished, 4800);
        hear();
        window.findChild<frmPersonSuNap *>()->read();
        press(Qt::Key_Space);
        QCOMPARE(paid(), "12845");
    }

    // Nor by the space bar that was on its way when a colleague ticked him.
    void aHeldKeyTakesNoPaymentBack()
    {
        SampleClinic clinic;
        StationLog station;
        receive("12845", QTime(9, 0));
        close("12845", ListState::Finished, 4800);
        MdiPerson window;
        begin(window);
        auto *list = window.findChild<frmPersonSuNap *>()->findChild<SheetView *>();
        const auto isPaid = [&] { return list->sheet()->checked(1, PaymentList::Paid); };
        list->setFocus();
        list->goTo(1, PaymentList::Name);
        close("12845", ListState::Finished, 4800, 1);
        window.ApplyWaitPayMessage({.ChtNo = "12845", .Ymd = "20260316"});
        press(Qt::Key_Space);
        QVERIFY(isPaid());
        QTest::qWait(600);
        press(Qt::Key_Space);
        QVERIFY(!isPaid());
        QKeyEvent held(QEvent::KeyPress, Qt::Key_Space, Qt::NoModifier, " ", true);
        QApplication::sendEvent(list, &held);
        QVERIFY(!isPaid());
        for (const auto type : {QEvent::KeyRelease, QEvent::KeyPress}) { // held as well, though not called so
            QKeyEvent again(type, Qt::Key_Space, Qt::NoModifier, " ");
            again.setTimestamp(1);
            QApplication::sendEvent(list, &again);
        }
        QVERIFY(!isPaid());
    }

    // Somebody pays while another one is registered.
    void aPaymentInTheMiddleOfARegistration()
    {
        SampleClinic clinic;
        StationLog station;
        receive("12845", QTime(9, 0));
        close("12845", ListState::Finished, 4800);
        MdiPerson window;
        begin(window);
        const PersonFields &fields = *window.findChild<PersonFields *>();
        auto *list = window.findChild<frmPersonSuNap *>()->findChild<SheetView *>();
        const auto click = [&](int column) {
            const QRect cell = list->visualRect(list->sheet()->index(0, column - 1));
            QTest::mouseClick(list->viewport(), Qt::LeftButton, {},
                              cell.center() - QPoint(cell.width() / 3, 0));
        };
        typeFields("|홍길동");
        type("800101");
        click(PaymentList::Paid);
        QVERIFY(list->sheet()->checked(1, PaymentList::Paid));
        type("1011000");
        QCOMPARE(fields.id->value(), "8001011011000");

        // To tick by the space bar. So soon behind the last click one more leaves the keys to the form.
        QTRY_VERIFY((click(PaymentList::Name), list->hasFocus()));
        press(Qt::Key_Space);
        QVERIFY(!list->sheet()->checked(1, PaymentList::Paid));
        type("1");
        QCOMPARE(clinic.prompts.texts(),
                 {"'홍길동'의 신상을 저장하지 않았습니다. 저장하지 않고 넘어갈까요?"});
        QCOMPARE(fields.id->value(), "8001011011000");
        QVERIFY(fields.id->hasFocus());
        press(Qt::Key_Home);
        typeFields("12845");

        const auto chooseNext = [&] {
            emit window.findChild<WaitingListPane *>()->patientChosen("2217", Department(1));
            return window.person()->onForm().patient.Rec_ChtNo.text();
        };
        fields.room->setCurrentIndex(2); // for this visit
        QCOMPARE(chooseNext(), "2217");
        fields.card->setFocus(Qt::TabFocusReason);
        type("9");
        emit window.findChild<WaitingListPane *>()->patientChosen("12845", Department(1));
        QCOMPARE(window.person()->onForm().patient.Rec_ChtNo, "2217");
        QCOMPARE(clinic.prompts.asked.size(), 2);
        clinic.prompts.answers = {Answer::Yes};
        emit window.findChild<WaitingListPane *>()->patientChosen("12845", Department(1));
        QCOMPARE(window.person()->onForm().patient.Rec_ChtNo, "12845");
    }

    // Whoever sees the question late has typed the whole number, and types it again.
    void aNumberThatAQuestionHasBrokenIsTypedAgain()
    {
        SampleClinic clinic;
        StationLog station;
        MdiPerson window;
        begin(window);
        window.open("2217");
        const PersonFields &fields = *window.findChild<PersonFields *>();
        fields.card->setFocus(Qt::TabFocusReason);
        type("9");
        window.findChild<frmPersonSuNap *>()->findChild<SheetView *>()->setFocus();
        {
            DialogPrompts real;
            QTimer::singleShot(50, [] {
                QTest::keyClicks(QApplication::activeModalWidget()->focusWidget(), "195");
                QTest::qWait(1100);
                QTest::keyClick(QApplication::activeModalWidget()->focusWidget(), Qt::Key_Y);
            });
            type("1");
        }
        Prompts::set(&clinic.prompts);
        QApplication::setActiveWindow(&window);
        type("1195");
        QCOMPARE(fields.chtNo->value(), "1195");
    }

    void aCardClearsNoRegistrationUnasked()
    {
        SampleClinic clinic;
        StationLog station;
        MdiPerson window;
        begin(window);
        const PersonFields &fields = *window.findChild<PersonFields *>();
        const auto read = [&](const QString &chtNo) { // and how many questions there were by then
            emit window.findChild<FrmCardReader *>()->patientWanted(chtNo);
            return QString("%1 %2").arg(fields.chtNo->text()).arg(clinic.prompts.asked.size());
        };
        QCOMPARE(read("12845"), "12845 0"); // over a number that was only proposed
        QCOMPARE(read("2217"), "2217 0");
        fields.tel->setFocus(Qt::TabFocusReason);
        type("0105555");
        QCOMPARE(read("2217"), "2217 0"); // he shows his card once more
        type("6666");
        QCOMPARE(fields.tel->text(), "01055556666");
        QCOMPARE(read("12845"), "2217 1");
        QCOMPARE(fields.tel->text(), "01055556666");
        clinic.prompts.answers = {Answer::Yes};
        QCOMPARE(read("12845"), "12845 2");

        press(Qt::Key_Home);
        typeFields("990001|BABY"); // who looks for a name has typed nothing else
        QCOMPARE(read("12845"), "12845 2");
        press(Qt::Key_Home);
        typeFields("990001|BABY||0105555"); // a newborn has no number yet
        clinic.prompts.answers = {Answer::No};
        QCOMPARE(read("12845"), "990001 3");
    }

    void afterTheFamilyTheNextNumberIsTyped()
    {
        SampleClinic clinic;
        StationLog station;
        MdiPerson window;
        begin(window);
        window.findChild<Layouts *>()->show("가계도");
        window.open("12846");
        auto *family = window.findChild<frmPersonFamily *>();
        family->activate();
        emit family->received("12847");
        typeFields("2217");
        QCOMPARE(window.person()->onForm().patient.Rec_ChtNo, "2217");
    }

    // The paid stand last. The receptionist's view stays with those who wait, and no key pays out of sight.
    void payingLeavesTheViewInItsPlace()
    {
        SampleClinic clinic;
        StationLog station;
        Rows patients = Database(Settings::current().Path_Person).rows("select Code from {person} limit 30");
        while (patients.next()) {
            receive(patients.text("Code"), QTime(9, 0));
            close(patients.text("Code"), ListState::Finished, 4800);
        }
        MdiPerson window;
        begin(window);
        auto *list = window.findChild<PaneArea *>()->pane("수납확인")->findChild<SheetView *>();
        const auto paid = [] {
            Rows row = Database(YearListPath(2026)).rows("select count(*) from {list} where sw2 = 1");
            return row.next() ? int(row.number(0)) : 0;
        };
        list->setFocus();
        list->goTo(1, PaymentList::Name);
        for (Qt::Key key : {Qt::Key_Space, Qt::Key_Down, Qt::Key_Space}) press(key); // down the column
        QVERIFY(list->sheet()->checked(1, PaymentList::Paid) && list->sheet()->checked(2, PaymentList::Paid));
        for (Qt::Key key : {Qt::Key_Up, Qt::Key_Space, Qt::Key_Down}) press(key);
        QCOMPARE(paid(), 1);
        QTRY_VERIFY(!list->viewport()->rect().intersects(list->visualRect(list->currentIndex())));
        QCOMPARE(list->rowAt(0), 0);
        press(Qt::Key_Space);
        QCOMPARE(paid(), 1);
        QVERIFY(list->viewport()->rect().contains(list->visualRect(list->currentIndex())));
        press(Qt::Key_Space);
        QCOMPARE(paid(), 0);

        list->goTo(1, PaymentList::Name);
        press(Qt::Key_Space);
        while (list->rowAt(0) < 3)
            for (Qt::Key key : {Qt::Key_Down, Qt::Key_Space}) press(key);
        QTRY_COMPARE(list->rowAt(0), 0); // those who still wait are on top
    }

    // A registration and a tick in one reception move the lists of the other.
    void twoReceptions()
    {
        SampleClinic clinic;
        const QDir root(clinic.folder.path());
        std::filesystem::copy(root.filePath("reception").toStdString(),
                              root.filePath("reception2").toStdString(),
                              std::filesystem::copy_options::recursive);
        IniFile(root.filePath("reception2/workstation.ini")).setValue("Network", "Address", "127.0.0.9");
        clinic.start("reception");
        AddressBook book;
        book.computers = {{true, "접수1", "127.0.0.2"}, {true, "접수2", "127.0.0.9"}};
        QVERIFY(book.save());

        QProcess other;
        other.setWorkingDirectory(root.filePath("reception2"));
        other.start(QCoreApplication::applicationFilePath(), {"reception"});
        const auto nextLine = [&] {
            while (!other.canReadLine() && other.waitForReadyRead(20'000)) {
            }
            return QString::fromUtf8(other.readLine()).trimmed();
        };
        QCOMPARE(nextLine(), "ready");

        SignOn signOn;
        PromptScript prompts;
        logIn(signOn, Selection::Reception);
        MdiPerson window;
        begin(window);
        window.open("13307");
        window.person()->saveAndReceive();
        QCOMPARE(nextLine(), "박도윤");

        close("13307", ListState::Finished, 4800);
        window.ApplyWaitPayMessage({.ChtNo = "13307", .Ymd = "20260316"});
        auto *payments = window.findChild<PaneArea *>()->pane("수납확인")->findChild<SheetView *>();
        payments->setFocus();
        payments->goTo(1, 1);
        press(Qt::Key_Space);
        QCOMPARE(nextLine(), "박도윤1");
        other.kill();
        other.waitForFinished();
    }
};

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    if (argc == 2 && QByteArray(argv[1]) == "reception") return otherReception();
    TestReception test;
    return QTest::qExec(&test, argc, argv);
}
#include "reception.moc"
