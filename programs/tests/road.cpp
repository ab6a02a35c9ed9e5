#include "chart/close/frmPrice.h"
#include "chart/shell/MdiChart.h"
#include "claims/files/tests/claimedmonth.h"
#include "foundation/dialogs/tests/login.h"
#include "foundation/records/list.h"
#include "foundation/tests/sampleclinic.h"
#include "look/pane.h"
#include "look/panearea.h"
#include "look/sheetview.h"
#include "look/tests/typing.h"
#include "reception/shell/MdiPerson.h"
#include "reception/shell/tests/newpatient.h"

#include <QApplication>
#include <QProcess>
#include <QTest>
#include <cstdio>

// The road of one visit through the windows of two workstations, each a process of its own: a new patient is
// registered, the doctor sees and treats him, he pays, and the insurer gets the claim.

static SheetView *listOf(const QWidget &window, const QString &pane)
{
    return window.findChild<PaneArea *>()->pane(pane)->findChild<SheetView *>();
}

static int rowOf(const SheetView *list, const QString &name)
{
    for (int row = 1; row <= list->sheet()->rows(); ++row)
        if (list->sheet()->text(row, 1).startsWith(name)) return row;
    return 0;
}

static void say(const QString &text)
{
    std::puts(text.toUtf8().constData());
    std::fflush(stdout);
}

// The doctor treats whoever comes, as soon as he is on the list.
static int doctor()
{
    Clock::setNow(QDateTime(QDate(2026, 3, 16), QTime(10, 5)));
    SignOn signOn;
    logIn(signOn, Selection::Chart);
    PromptScript prompts;
    MdiChart window;
    window.show();
    window.start();
    if (!QTest::qWaitForWindowActive(&window)) return 1;
    say("ready");

    SheetView *waiting = listOf(window, "대기자");
    if (!QTest::qWaitFor([&] { return rowOf(waiting, "홍길동") > 0; }, 30'000)) return 2;
    waiting->goTo(rowOf(waiting, "홍길동"), 1);
    waiting->setFocus();
    press(Qt::Key_Return);
    typeFields("J069|AAP5||"); // the keys are in the slip
    inNext<frmPrice>([] { press(Qt::Key_Insert); }, [](frmPrice &) { press(Qt::Key_Insert); });
    if (!QTest::qWaitFor([&] { return !rowOf(waiting, "홍길동"); }, 10'000)) return 3;
    say("closed");
    return qApp->exec();
}

class TestRoad : public QObject
{
    Q_OBJECT

private slots:
    void fromTheFirstKeyToTheClaimFile()
    {
        SampleClinic clinic;
        QProcess chart;
        chart.setWorkingDirectory(clinic.folder.filePath("chart"));
        chart.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        chart.start(QCoreApplication::applicationFilePath(), {"doctor"});
        const auto hears = [&](const QString &line) {
            return QTest::qWaitFor([&] { return chart.canReadLine(); }, 60'000) &&
                   QString::fromUtf8(chart.readLine()).trimmed() == line;
        };
        QVERIFY(hears("ready"));

        SignOn signOn;
        logIn(signOn, Selection::Reception);
        PromptScript prompts;
        MdiPerson window;
        window.resize(1366, 768);
        window.show();
        QVERIFY(QTest::qWaitForWindowActive(&window));
        QTest::qWait(20);

        registerNewPatient();
        SheetView *waiting = listOf(window, "대기자"), *payments = listOf(window, "수납확인");
        QVERIFY(rowOf(waiting, "홍길동") > 0);

        QVERIFY(hears("closed"));
        QTRY_VERIFY(rowOf(payments, "홍길동") > 0);
        QCOMPARE(rowOf(waiting, "홍길동"), 0);
        const int row = rowOf(payments, "홍길동");
        QCOMPARE(payments->sheet()->text(row, 5), "5,600"); // 30 percent of 194.7 points at 96.4 won
        payments->setFocus();
        payments->goTo(row, 1);
        press(Qt::Key_Space);

        Class_List visit;
        QVERIFY(visit.load(Database(Settings::current().Path_List + "2026"), {"2026031613308"}));
        QCOMPARE((QList<int>{visit.Rec_Sw(1), visit.Rec_Sw(2), visit.Rec_SPrice}), (QList<int>{9, 1, 5600}));
        PrescriptionHead prescription; // the first of the day
        QVERIFY(
            prescription.load(Database(monthPath(Setup(Setting::PsDb), "20260316")), {"20260316", "00001"}));
        QCOMPARE(prescription.Rec_Nm, "홍길동");
        QCOMPARE(prompts.texts(), QStringList());
        chart.kill();
        chart.waitForFinished();

        clinic.start("claims");
        const ClaimedMonth month(Settings::current(), "202603");
        const QList<QByteArray> records = month.files.value("B02");
        QCOMPARE(records.size(), 4);
        QCOMPARE(at(records[1], 36, 123),
                 "2080        1-3307190000 홍길동      홍길동      8001011000008J069       00120260316 325");
        QCOMPARE(at(records[1], 959, 988), "000001877000000056300000013140");
        QCOMPARE(at(records[2], 298, 342), "01011AA154       1000187700000010000100018770");
        QCOMPARE(at(records[3], 36, 78), "2026031600001003000013A11137881000010003003");
        QCOMPARE(month.named, QStringList());
    }
};

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    if (argc == 2 && QByteArray(argv[1]) == "doctor") return doctor();
    TestRoad test;
    return QTest::qExec(&test, argc, argv);
}
#include "road.moc"
