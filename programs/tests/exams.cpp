#include "capture/store.h"
#include "exams/FrmGrowth.h"
#include "exams/frmChtDefLab.h"
#include "exams/frmChtSmallPic.h"
#include "exams/frmPicData.h"
#include "exams/frmYeJin.h"
#include "foundation/messages/tests/stationlog.h"
#include "foundation/settings.h"
#include "look/picturebox.h"
#include "look/theme.h"
#include "programs/tests/twowindows.h"
#include "reception/registration/frmPerson.h"
#include "visit/panes/tests/slipdesk.h"
#include "visit/records/preexam.h"
#include "visit/tests/visitclinic.h"

static const QDate today(2026, 3, 16);

class TestExams : public QObject
{
    Q_OBJECT

    static float syrupFor(Visit &visit)
    {
        const int row = visit.orders.nextFree();
        VisitClinic::write(visit, {"AAPS"});
        return visit.orders.at(row).dose;
    }

private slots:
    void initTestCase() { Theme::apply(*qApp); }

    void dosesFollowTheWeight()
    {
        VisitClinic clinic;
        StationLog station;
        Settings::current().setSetup(Setting::DoseRule, "1");
        SmallScreen<MdiChart> chart;
        Visit &visit = held(chart.onScreen());
        chart.onScreen().open("12845", today); // with the pane closed
        QCOMPARE(syrupFor(visit), 45);
        QCOMPARE(Visit::open("8128", "20250401").weight, 7.5); // not one of the later ones

        SheetView *grid = chart.showPane("기초검사");
        for (const QString typed : {"abc", "0", "-5", "7,5", "1e2"}) {
            grid->sheet()->setData(grid->sheet()->index(0, frmChtDefLab::Weight - 1), typed, Qt::EditRole);
            QTest::qWait(1);
            QVERIFY2(Measurement::all("12845").size() == 1 &&
                         grid->sheet()->text(1, frmChtDefLab::Weight).isEmpty(),
                     qPrintable(typed));
        }
        Measurement::set("12845", "20260316", &Measurement::Rec_Height, 160); // at the desk, meanwhile
        enter(grid, 1, frmChtDefLab::Weight, "7.5");
        QCOMPARE(syrupFor(visit), 21);
        QCOMPARE(textsOf(grid, frmChtDefLab::Height), (QStringList{"160", "161"}));
        enter(grid, 1, frmChtDefLab::Weight, "");
        QCOMPARE(syrupFor(visit), 45);
        Measurement::set("12845", "20260316", &Measurement::Rec_Weight, 7.5); // at the desk again
        QCOMPARE(syrupFor(visit), 21);
    }

    void aMeasureTypedAgainLandsInItsCell()
    {
        VisitClinic clinic;
        StationLog station;
        SmallScreen<MdiPerson> desk;
        desk.open("12845");
        SheetView *grid = desk.showPane("기초검사");
        for (const char *typed : {"0", "14.5", "162", "0", "59", "58"})
            enter(grid, grid->row(), grid->column(), typed);
        QCOMPARE(textsOf(grid, frmChtDefLab::Height), (QStringList{"162", "161"}));
        QCOMPARE(textsOf(grid, frmChtDefLab::Weight), (QStringList{"58", "60"}));
    }

    // Without its point a child's weight would multiply the dose.
    void nobodyOfThatAgeWeighsSoMuch()
    {
        VisitClinic clinic;
        StationLog station;
        SmallScreen<MdiPerson> desk;
        desk.open("8128"); // 18 months old
        SheetView *grid = desk.showPane("기초검사");
        for (const char *typed : {"105", "33.1", "33"}) {
            QCOMPARE(grid->sheet()->text(1, frmChtDefLab::Weight), "");
            enter(grid, 1, frmChtDefLab::Weight, typed);
        }
        QCOMPARE(grid->sheet()->text(1, frmChtDefLab::Weight), "33");
    }

    void eachRecordKeepsItsOwnNotes()
    {
        VisitClinic clinic;
        StationLog station;
        const QStringList panes{"안과처방", "산전기록", "산과기초검사", "분만기록", "방사선소견"};
        SmallScreen<MdiChart> chart;
        chart.onScreen().open("12845", today);
        for (const QString &name : panes) enter(chart.showPane(name), 1, 1, name + " 소견");
        for (const char *command : {"hearing", "obstetrics"})
            chart.run<NotesDialog>(command, [&](NotesDialog &dialog) {
                type(command); // Esc isn't needed to keep it
                dialog.reject();
                keepPicture(&dialog, "exam-notes");
            });
        chart.run("vaccination");
        chart.onScreen().open("8128", today);
        for (const QString &name : panes) QCOMPARE(textsOf(chart.grid(name)), QStringList{""});
        auto *stillOpen = chart.findChild<NotesDialog *>();
        QApplication::setActiveWindow(stillOpen);
        enter(stillOpen->findChild<SheetView *>(), 1, 1, "독감");
        stillOpen->close();
        for (const auto &[table, text] : {std::pair{&hearingTests, "hearing"},
                                          {&obstetricNotes, "obstetrics"},
                                          {&vaccinations, "독감"}}) {
            const QList<HistoryNote> notes = HistoryNote::all("12845", *table);
            QCOMPARE(notes.size(), 1);
            QCOMPARE(notes[0].text, text);
        }

        chart.onScreen().open("12845", today.addDays(-3));
        QCOMPARE(textsOf(chart.grid("방사선소견")), QStringList{""});
        chart.onScreen().open("12845", today);
        for (const QString &name : panes)
            QCOMPARE(textsOf(chart.grid(name)), (QStringList{"2026-03-16:" + name + " 소견", ""}));
        chart.showPane("기초검사");
        keepPicture(&chart, "chart-exams");
        chart.onScreen().close();
        QCOMPARE(textsOf(chart.grid("산전기록")), QStringList());

        SmallScreen<MdiPerson> desk;
        desk.open("12845");
        desk.run("eyes");
        QCOMPARE(textsOf(desk.grid("안과처방")).first(), "2026-03-16:안과처방 소견");
        desk.showPane("기초검사");
        keepPicture(&desk, "reception-exams");
        desk.person()->next();
        QCOMPARE(textsOf(desk.grid("안과처방")), QStringList());
    }

    // Also the desk's: neither the next patient nor the window's end takes it away unasked.
    void whatCouldNotBeStoredIsAskedAbout()
    {
        VisitClinic clinic;
        StationLog station;
        SmallScreen<MdiPerson> desk;
        desk.open("12845");
        SheetView *notes = desk.showPane("안과처방"), *measures = desk.showPane("기초검사");
        enter(notes, 1, 1, QString(HistoryNote::mostBytes + 1, 'x'));
        press(Qt::Key_Escape);
        desk.person()->next();
        desk.person()->open("8128");
        QCOMPARE(desk.person()->onForm().patient.Rec_ChtNo, "12845");
        QCOMPARE(notes->sheet()->text(1, 1).size(), HistoryNote::mostBytes + 1);

        measures->setFocus();
        measures->goTo(1, frmChtDefLab::Weight);
        type("58");
        clinic.prompts.answers = {Answer::Yes, Answer::No};
        desk.close();
        QVERIFY(desk.isVisible());
        QCOMPARE(clinic.prompts.texts().last(), "접수를 종료 합니다");
        QCOMPARE(Measurement::all("12845").first().Rec_Weight.value(), 58.f);
        clinic.prompts.answers = {Answer::Yes};
        desk.person()->next();
        QVERIFY(!desk.person()->hasPatient());
    }

    void anEyeClinicOpensItsPane()
    {
        VisitClinic clinic;
        StationLog station;
        Settings::current().setSetup(Setting::EyeClinic, "1");
        SmallScreen<MdiChart> chart;
        chart.onScreen().open("12845", today);
        QVERIFY(chart.grid("안과처방")->hasFocus());
        QCOMPARE(chart.grid("안과처방")->sheet()->rows(), 1);
    }

    void growth()
    {
        VisitClinic clinic;
        StationLog station;
        SmallScreen<MdiPerson> desk;
        desk.open("12848");
        desk.showPane("기초검사");
        desk.run<FrmGrowth>("growth", [](FrmGrowth &dialog) {
            keepPicture(&dialog, "growth");
            const auto curve =
                FrmGrowth::curve(dialog.patient, Measurement::all("12848"), &Measurement::Rec_Height);
            QCOMPARE(curve.first(), QPointF(0, 50.5));
            QCOMPARE(int(curve.last().x()), 4);
        });
    }

    void preExamAnswersJoinTheSlip()
    {
        VisitClinic clinic;
        StationLog station;
        SmallScreen<MdiChart> chart;
        const auto answer = [&](int row, const QString &text) {
            chart.run<frmYeJin>("preexam", [&](frmYeJin &dialog) {
                enter(dialog.findChild<SheetView *>(), row, 1, text);
                keepPicture(&dialog, "preexam");
            });
            QStringList slip;
            for (const OrderLine &line : chart.onScreen().visit.orders.lines()) slip += line.name;
            return slip;
        };
        chart.onScreen().open("12845", today);
        chart.grid("Slip")->setFocus();
        chart.run<frmYeJin>("preexam", [&](frmYeJin &dialog) {
            type("체온");
            press(Qt::Key_Escape); // asks, and goes on
            type(" 37");
            press(Qt::Key_Return);
            QCOMPARE(textsOf(dialog.findChild<SheetView *>()).first(), "체온 37");
        });
        QCOMPARE(clinic.prompts.asked.size(), 1);
        QVERIFY(chart.grid("Slip")->hasFocus());
        QCOMPARE(answer(1, "체온 37.6"), QStringList{"~체온 37.6"});
        QCOMPARE(answer(2, "오한"), (QStringList{"~체온 37.6", "~오한"}));
        QCOMPARE(answer(1, "체온 38.6"), (QStringList{"~체온 38.6", "~오한"}));
        QCOMPARE(answer(2, ""), QStringList{"~체온 38.6"});
        QCOMPARE(answer(2, QString(50, u'가')), QStringList{"~체온 38.6"}); // one byte too long
        QVERIFY(clinic.prompts.texts().last().contains("49자"));

        VisitClinic::visit("12845", "20260316", {"J06.9"}, {});
        chart.onScreen().open("12845", today);
        QCOMPARE(answer(2, "기침"), QStringList{"~체온 38.6"});
    }

    // The desk is the dentist's.
    void preExamAnswersGoWhereThePatientWaits()
    {
        VisitClinic clinic;
        StationLog station;
        const auto receive = [](const char *chtNo, int setup) {
            const AtWork atWork(setup);
            Registration patient;
            return patient.open(chtNo) && patient.enterVisit();
        };
        QVERIFY(receive("9114", 1) && receive("2217", 1) && receive("2217", 2));
        Settings::turnTo(2);
        SmallScreen<MdiPerson> desk;
        for (const auto &[chtNo, setup] : {std::pair{"9114", 1}, {"2217", 2}, {"12845", 2}}) {
            desk.open(chtNo);
            desk.run<frmYeJin>("preexam", [](frmYeJin &dialog) {
                enter(dialog.findChild<SheetView *>(), 1, 1, "체온 37.6");
            });
            for (const int other : {1, 2})
                QCOMPARE(PreExam::answers(Database(monthPath(Settings::at(other).Path_Chart, "20260316")),
                                          chtNo, "20260316")
                             .first(),
                         other == setup ? "~체온 37.6" : "");
        }
    }

    void picturesFromFiles()
    {
        VisitClinic clinic;
        StationLog station;
        const QString file = clinic.folder.filePath("camera/1.jpg");
        SmallScreen<MdiChart> chart;
        chart.onScreen().open("12845", today);
        chart.showPane("작은그림");
        auto *pane = chart.findChild<frmChtSmallPic *>();
        QVERIFY(QFile::copy(file, picturePath("C000000002.jpg"))); // another department's
        for (const QString &path : {file, clinic.folder.filePath("chart/workstation.ini"), file})
            pane->addFile(path);
        QStringList stored;
        for (const Class_Capture &row : pictureRows("12845", "20260316"))
            stored += row.Rec_Key.text() + ' ' + row.fileName();
        QCOMPARE(stored, (QStringList{"20260316_12845_1 C000000001.jpg", "20260316_12845_2 C000000003.jpg"}));
        QVERIFY(!pane->findChild<PictureBox *>()->picture().isNull());
        keepPicture(&chart, "chart-small-pictures");
        chart.onScreen().close();
        QVERIFY(pane->findChild<PictureBox *>()->picture().isNull());

        chart.run<frmPicData>("pictures", [&](frmPicData &library) {
            clinic.prompts.inputs = {"중이염", "고막"};
            library.addFile(file);
            library.addFile(file);
            keepPicture(&library, "picture-library");
            clinic.prompts.answers = {Answer::Yes};
            library.removeChosen();
            QCOMPARE(textsOf(library.findChild<SheetView *>()), QStringList{"중이염"});
            QVERIFY(!library.findChild<PictureBox *>()->picture().isNull());
            QVERIFY(!QFile::exists(picturePath("P000000002.jpg")));
        });
    }
};

QTEST_MAIN(TestExams)
#include "exams.moc"
