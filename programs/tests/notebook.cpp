#include "capture/station/cameraview.h"
#include "capture/store.h"
#include "chart/notebook/frmChtSelect.h"
#include "chart/notebook/frmSelectInsert.h"
#include "chart/notebook/libraryedit.h"
#include "chart/slip/frmRtInfor.h"
#include "foundation/dialogs/frmXrayYbSel.h"
#include "foundation/messages/tests/stationlog.h"
#include "foundation/settings.h"
#include "look/theme.h"
#include "programs/tests/twowindows.h"
#include "visit/boards.h"
#include "visit/panes/errorlist.h"
#include "visit/panes/labpanel.h"
#include "visit/panes/tests/slipdesk.h"

#include <QSignalSpy>
#include <QSplitter>

static const QDate today(2026, 3, 16);

static SheetView *listAtHand() { return qobject_cast<SheetView *>(QApplication::focusWidget()); }
static void control(Qt::Key key) { QTest::keyClick(QApplication::focusWidget(), key, Qt::ControlModifier); }

// In the list that has the keys, to the row that begins so.
static void goTo(const QString &start)
{
    const QStringList texts = textsOf(listAtHand());
    const auto found =
        std::ranges::find_if(texts, [&](const QString &text) { return text.startsWith(start); });
    QVERIFY2(found != texts.end(), qPrintable(start));
    listAtHand()->goTo(int(found - texts.begin()) + 1, 1);
}

static void take(const QString &start)
{
    goTo(start);
    typeKeys("enter");
}

static QStringList entriesOf(Library::Kind kind, const QString &group)
{
    QStringList codes;
    for (const Library::Entry &entry : Library::read(kind).entries)
        if (entry.group == group) codes += entry.code;
    return codes;
}

struct Doctor {
    VisitClinic clinic;
    StationLog station;
    SmallScreen<MdiChart> chart;
    Visit &visit = held(chart.onScreen());
    frmChtSelect &notebook = *chart.findChild<frmChtSelect *>();

    Doctor() { chart.onScreen().open("12845", today); }
    QString said() { return std::exchange(clinic.prompts.asked, {}).value(0).text; }
};

class TestNotebook : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { Theme::apply(*qApp); }

    void aVisitIsPickedByKeys()
    {
        Doctor doctor;
        control(Qt::Key_H);
        take("PREG");
        QCOMPARE(HistoryNote::all("12845").last().text, "*임신 중");
        control(Qt::Key_P);
        take("PI");
        control(Qt::Key_D);
        take("02");
        typeKeys("enter");
        QVERIFY(doctor.visit.diagnoses.contains("A09.9"));
        control(Qt::Key_M);
        take("03");
        take("LOSA");
        QVERIFY(doctor.chart.grid("Slip")->hasFocus());
        control(Qt::Key_M); // where the doctor was
        typeKeys("down|enter");
        QCOMPARE(codes(doctor.visit), (QStringList{"^인후 발적", "LOSA", "METF"}));
        control(Qt::Key_R);
        goTo("GAST");
        control(Qt::Key_Return);
        QVERIFY(codes(doctor.visit).contains("REBA"));

        int page = 0;
        control(Qt::Key_C);
        const QSignalSpy left(&doctor.notebook, &Pane::deactivated);
        for (const char letter : QByteArray("SHPDMREOTC")) {
            control(Qt::Key(letter));
            QCOMPARE(doctor.notebook.page(), page);
            QVERIFY(doctor.notebook.isActive() && QApplication::focusWidget()->isVisible());
            keepPicture(&doctor.chart, QString("notebook-%1").arg(page++));
        }
        QCOMPARE(left.size(), 0);

        // The next patient brings the past visits, and the pane's key finds them.
        doctor.visit.setUnchanged();
        doctor.chart.onScreen().open("7461", today);
        QVERIFY(doctor.chart.grid("Slip")->hasFocus());
        doctor.notebook.activate();
        QVERIFY(doctor.notebook.pageWidget(frmChtSelect::Past)->isAncestorOf(QApplication::focusWidget()));
    }

    void theOrderPanelOrdersAndWithdraws()
    {
        Doctor doctor;
        control(Qt::Key_O);
        take("[L0103]");
        take("[L06]");
        take("[L0602]");
        QCOMPARE(codes(doctor.visit).join(""), "-L0103-L0601-L0603-L0604-L0605-L0606");
        QCOMPARE(doctor.chart.grid("Slip")->row(), doctor.visit.orders.nextFree());
        take("[L06]"); // the group is completed first
        take("[L06]");
        QCOMPARE(codes(doctor.visit), QStringList{"-L0103"});

        const auto xray = [&](const char *item, const char *key) {
            inNext<frmXrayYbSel>([&] { take(item); }, [&](frmXrayYbSel &) { typeKeys(key); });
            doctor.chart.toFront();
        };
        xray("[X0305]", "esc");
        xray("[X0101]", "enter");
        QCOMPARE(codes(doctor.visit), (QStringList{"-L0103", "-X0101"}));
        QCOMPARE(listAtHand()->sheet()->text(listAtHand()->row(), LabItemSheet::High), "F1417[1]");
        take("[X0101]");
        take("[L0103]");
        QCOMPARE(codes(doctor.visit), QStringList());
        QCOMPARE(doctor.said(), "");

        // Neither is billed a second time.
        VisitClinic::write(doctor.visit, {"**BRON", "CBC"});
        take("[X0101]");
        QVERIFY(doctor.said().startsWith("약속처방(**)"));
        take("[L0102]");
        QVERIFY(doctor.said().contains("수가 코드"));
        QCOMPARE(codes(doctor.visit), (QStringList{"**BRON", "CBC"}));
    }

    void resultsComeInUnderHerEyes()
    {
        Doctor doctor;
        control(Qt::Key_O);
        take("[L0103]");
        goTo("[X0101]");
        const SheetView *items = listAtHand();
        const auto place = [&] { return std::pair(items->row(), items->rowAt(0)); };
        const auto before = place();
        control(Qt::Key_T);
        const SheetView *results = listAtHand();

        LabRecord record = LabRecord::askedBy(doctor.visit.orders.lines().last(), doctor.visit).first();
        record.Rec_Result = "47";
        record.add(Database(boardPath(Board::Lab), Database::Shared));
        doctor.chart.ApplyWaitMessage({.ChtNo = "12845", .Ymd = "20260316", .State = WaitState::LabDone});
        QVERIFY(textsOf(results, LabResultSheet::Result).contains("47"));
        control(Qt::Key_O);
        QCOMPARE(place(), before);
    }

    void theLibrariesAreEdited()
    {
        Doctor doctor;
        control(Qt::Key_M);
        const SheetView *groups = listAtHand();
        doctor.chart.run("library");
        auto *editor = doctor.chart.findChild<frmSelectInsert *>();
        QApplication::setActiveWindow(editor);
        SheetView *editedGroups = listAtHand();
        editedGroups->goTo(editedGroups->sheet()->rows(), 1);
        typeKeys("00|enter|자주|enter|reba|enter|-l0103|enter|nosuch|enter");
        QCOMPARE(doctor.said(), "NOSUCH: 없는 코드입니다.");
        typeKeys("right|x|enter"); // nor with a name of her own
        QCOMPARE(doctor.said(), "NOSUCH: 없는 코드입니다.");
        enter(listAtHand(), listAtHand()->row(), 2, "");
        doctor.said();
        typeKeys("left|reba|enter");
        QCOMPARE(doctor.said(), "REBA: 이미 있는 코드입니다.");
        QCOMPARE(textsOf(listAtHand(), 2), (QStringList{"적혈구침강속도", "레바미피드정 100mg", ""}));
        QCOMPARE(textsOf(groups, 2).first(), "자주"); // the page follows
        keepPicture(editor, "notebook-editor");

        // A group takes its entries along, and leaves its former code free.
        enter(editedGroups, 1, 1, "09");
        QCOMPARE(entriesOf(Library::Items, "09"), (QStringList{"-L0103", "REBA"}));
        storeInLibrary(Library::Items, {}, {"REBA", "위장약", "00"});
        doctor.clinic.prompts.answers = {Answer::Yes};
        editedGroups->setFocus();
        take("09");
        typeKeys("del");
        QCOMPARE(entriesOf(Library::Items, "09"), QStringList());
        QVERIFY(entriesOf(Library::Items, "02").contains("REBA"));
        QVERIFY(textsOf(editedGroups).contains("00")); // an entry without its group can still be reached
        doctor.said();

        control(Qt::Key_P);
        typeKeys("a b|enter|귀 통증|enter");
        QVERIFY(doctor.said().contains("빈칸"));
        typeKeys("left|ear|enter");
        enter(listAtHand(), listAtHand()->row() - 1, 2, QString(51, u'가'));
        QVERIFY(doctor.said().contains("50자"));
        doctor.chart.toFront();
        enter(doctor.chart.grid("Slip"), Orders::first, OrderColumn::Name, "ear st");
        QCOMPARE(codes(doctor.visit), QStringList{"귀 통증,인후통"});
    }

    void routinesFollowPresetsAndDepartment()
    {
        Doctor doctor;
        control(Qt::Key_R);
        const SheetView *routines = listAtHand();
        control(Qt::Key_S);
        VisitClinic::write(doctor.visit, {"AMLO"});
        control(Qt::Key_Insert);
        QCOMPARE(doctor.notebook.page(), frmChtSelect::Routines);
        auto *presets = doctor.chart.findChild<frmRtInfor *>();
        presets->findChild<QLineEdit *>()->setText("MINE");
        presets->findChild<QPushButton *>()->click();
        QVERIFY(textsOf(routines).contains("MINE"));

        doctor.chart.onScreen().drop();
        for (QAction *action : doctor.chart.findChildren<QAction *>())
            if (action->text() == Settings::at(2).Setup(Setting::Department)) action->trigger();
        QCOMPARE(Settings::atWork(), 2);
        QVERIFY(!textsOf(routines).isEmpty() && !textsOf(routines).contains("MINE"));
        Settings::turnTo(1);
    }

    void anErrorIsReviewedAndOpened()
    {
        Doctor doctor;
        VisitClinic::visit("1195", "20260305", {}, {"AMLO"});
        ReviewErrorRecord("20260305", "1195", "홍길동", "다시 계산을 하셔야합니다.")
            .add(Database(refundLogPath(Settings::current(), "20260301"), Database::Shared));
        doctor.chart.onScreen().close();
        doctor.chart.pane("환자신상")->activate();
        control(Qt::Key_E); // also from a field
        for (const char *command : {"청구에어리스트 읽기", "일반심사"}) {
            doctor.clinic.prompts.answers = {Answer::Yes};
            choose(command);
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_M, Qt::AltModifier);
            doctor.chart.toFront();
        }
        QCOMPARE(doctor.notebook.page(), frmChtSelect::Errors);
        QVERIFY(textsOf(listAtHand(), 2).join("").contains("병명"));
        keepPicture(&doctor.chart, "notebook-errors");
        doctor.chart.onScreen().close();
        take("1195");
        QCOMPARE(doctor.visit.chtNo() + doctor.visit.ymd, "119520260305");
    }

    void aMonthWithoutALogIsReviewedBesideTheOpenSlip()
    {
        Doctor doctor;
        VisitClinic::visit("1195", "20260305", {}, {"AMLO"});
        VisitClinic::write(doctor.visit, {"AAP5"});
        control(Qt::Key_E);
        doctor.clinic.prompts.answers = {Answer::Yes};
        choose("일반심사");
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_M, Qt::AltModifier);
        doctor.chart.toFront();
        QCOMPARE(doctor.said(), "일반심사를 할까요?");
        take("1195");
        QVERIFY(doctor.said().contains("저장하지 않았습니다"));
        QCOMPARE(codes(doctor.visit), QStringList{"AAP5"});
    }

    void aTestComesInBelowAWrongCode()
    {
        Doctor doctor;
        doctor.chart.findChild<frmChtSlip *>()->activate();
        typeKeys("METX|enter");
        emit doctor.notebook.findChild<LabPanel *>()->itemClicked(*BoardItems::current().find("-L0102"));
        typeKeys("METF|enter");
        QCOMPARE(codes(doctor.visit), (QStringList{"METX", "-L0102", "METF"}));
    }

    void aPictureIsSavedForItsPatient()
    {
        Doctor doctor;
        doctor.chart.onScreen().open("7461", today.addDays(-3));
        const auto *camera = doctor.notebook.findChild<CameraView *>();
        const auto grab = [&] {
            control(Qt::Key_C);
            QTRY_VERIFY(camera->isConnected());
            typeKeys(" ");
        };
        grab();
        typeKeys("고막");
        keepPicture(&doctor.chart, "notebook-capture");
        QCOMPARE(doctor.chart.onScreen().open("12845", today), VisitOnScreen::Refused);
        QVERIFY(doctor.said().contains("영상을"));
        typeKeys("enter");
        const QList<Class_Capture> rows = pictureRows("7461", "20260316");
        QCOMPARE(rows.size(), 1);
        QCOMPARE(rows[0].Rec_Category.text(), "고막");
        QVERIFY(!storedPicture(rows[0].fileName()).isNull());

        grab();
        doctor.clinic.prompts.answers = {Answer::Yes};
        doctor.chart.onScreen().open("12845", today);
        QVERIFY(!camera->isConnected());
        QCOMPARE(doctor.chart.onScreen().unsaved(), QStringList());
    }

    void optionsOutlastTheProgram()
    {
        Doctor doctor;
        doctor.notebook.findChild<LabPanel *>()->showSection(Board::Xray);
        control(Qt::Key_R);
        auto *routines = static_cast<QSplitter *>(doctor.notebook.pageWidget(frmChtSelect::Routines));
        routines->setSizes({300, 200});
        emit routines->splitterMoved(0, 1);
        const QList<int> drawn = routines->sizes();
        doctor.clinic.prompts.answers = {Answer::Yes};
        QVERIFY(doctor.chart.close());

        SmallScreen<MdiChart> again;
        again.onScreen().open("12845", today);
        control(Qt::Key_R);
        QVERIFY(qAbs(listAtHand()->width() - drawn[0]) <= 3);
        control(Qt::Key_O);
        QCOMPARE(listAtHand()->sheet()->text(listAtHand()->rowAt(1) + 1, 1), "X_Ray");
    }
};

QTEST_MAIN(TestNotebook)
#include "notebook.moc"
