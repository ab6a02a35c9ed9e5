#include "look/sheetview.h"
#include "look/tests/typing.h"
#include "platform/paths.h"
#include "visit/panes/frmChtHistory.h"
#include "visit/panes/tests/slipdesk.h"
#include "visit/tests/visitclinic.h"

#include <QSignalSpy>

static const QDate today(2026, 3, 16);

// The patient's notes over one visit on screen.
class HistoryOnDesk
{
public:
    VisitClinic clinic;
    VisitOnScreen screen;
    frmChtHistory history{screen};
    SheetView &notes = *history.findChild<SheetView *>();

    HistoryOnDesk()
    {
        history.show();
        QApplication::setActiveWindow(&history);
    }

    static void press(Qt::Key key) { QTest::keyClick(QApplication::focusWidget(), key); }
    void note(int row, const QString &text)
    {
        history.activate();
        notes.goTo(row, 1);
        type(text);
    }
};

static QStringList storedNotes(const QString &chtNo)
{
    QStringList texts;
    for (const HistoryNote &note : HistoryNote::all(chtNo)) texts += note.text;
    return texts;
}

class TestOnScreen : public QObject
{
    Q_OBJECT

    // Two patients with different diagnoses this month.
    static QStringList twoPatients()
    {
        VisitClinic::visit("12845", "20260309", {"J06.9", "I10"}, {"AAP5"});
        VisitClinic::visit("2217", "20260309", {"E11.9"}, {"AAP5"});
        return {"12845", "2217"};
    }
    static QStringList codes(const Diagnoses &diagnoses)
    {
        QStringList codes;
        for (const DiagnosisLine &line : diagnoses.lines()) codes += line.code;
        return codes;
    }

private slots:
    // No pane exists here, as when all are closed.
    void aVisitHoldsItsOwnDiagnoses()
    {
        VisitClinic clinic;
        const QStringList patients = twoPatients();
        VisitOnScreen screen;
        QCOMPARE(screen.open(patients[0], today), VisitOnScreen::Opened);
        const QStringList first = codes(screen.visit.diagnoses);
        QCOMPARE(screen.open(patients[1], today), VisitOnScreen::Opened);
        const QStringList second = codes(screen.visit.diagnoses);
        QVERIFY(!first.isEmpty() && !second.isEmpty() && first != second);

        PlainClose close;
        held(screen).orders[Orders::first].name = "기침";
        clinic.prompts.answers = {Answer::Ok};
        QVERIFY(saveVisit(held(screen), close).stored);
        QCOMPARE(codes(Visit::open(patients[1], "20260316").diagnoses), second);
        QCOMPARE(codes(Visit::open(patients[0], "20260316").diagnoses), first);
    }

    void nothingUnsavedIsLeftWithoutAsking()
    {
        VisitClinic clinic;
        const QStringList patients = twoPatients();
        VisitOnScreen screen;
        QSignalSpy opened(&screen, &VisitOnScreen::opened);
        QCOMPARE(screen.open("no such number", today), VisitOnScreen::Unknown);
        QCOMPARE(opened.size(), 0);
        screen.open(patients[0], today);
        held(screen).orders[Orders::first].name = "기침 3일째";

        QCOMPARE(screen.open(patients[1], today), VisitOnScreen::Refused); // the safe answer
        QVERIFY(!screen.close());
        QCOMPARE(screen.visit.chtNo(), patients[0]);
        QCOMPARE(screen.visit.orders.at(Orders::first).name, "기침 3일째");
        clinic.prompts.answers = {Answer::Yes};
        QCOMPARE(screen.open(patients[1], today), VisitOnScreen::Opened);
        QCOMPARE(opened.size(), 2);
    }

    // A click that arrives while the first patient still opens.
    void oneVisitOpensAtATime()
    {
        VisitClinic clinic;
        const QStringList patients = twoPatients();
        VisitOnScreen screen;
        VisitOnScreen::Opening second = VisitOnScreen::Opened;
        connect(&screen, &VisitOnScreen::opened, this, [&] { second = screen.open(patients[1], today); });
        QCOMPARE(screen.open(patients[0], today), VisitOnScreen::Opened);
        QCOMPARE(second, VisitOnScreen::Refused);
        QCOMPARE(screen.visit.chtNo(), patients[0]);
    }

    void notes()
    {
        VisitClinic clinic;
        VisitOnScreen screen;
        screen.open(twoPatients()[0], today);
        const qsizetype before = screen.visit.notes.size();
        QVERIFY(screen.addNote("*페니실린 투여 후 두드러기"));
        QVERIFY(screen.addNote("+부친 당뇨"));
        // The same patient at another workstation, meanwhile.
        HistoryNote other{screen.visit.chtNo(), "20260316", 0, "다른 방에서"};
        other.store();
        QVERIFY(screen.addNote("-어깨 통증"));
        QCOMPARE(screen.visit.notes.last().no, other.no + 1);

        HistoryNote changed = screen.visit.notes[before];
        changed.text.clear();
        QVERIFY(screen.store(changed));
        QVERIFY(!screen.addNote(QString("가").repeated(51)));
        QVERIFY(clinic.prompts.texts().last().contains("50"));
        QStringList texts;
        for (const HistoryNote &note : HistoryNote::all(screen.visit.chtNo())) texts += note.text;
        QCOMPARE(texts.mid(before), QStringList({"+부친 당뇨", "다른 방에서", "-어깨 통증"}));
        QCOMPARE(screen.visit.notes.size(), before + 2);

        // A note that another workstation has corrected stays, so it is shown.
        for (const char *typed : {"", "-무릎 통증"}) {
            HistoryNote others = screen.visit.notes[before + 1], mine = others;
            others.text += ", 왼쪽";
            others.store();
            mine.text = typed;
            QVERIFY(screen.store(mine));
            QCOMPARE(screen.visit.notes[before + 1].text, others.text);
        }
        QCOMPARE(screen.visit.notes.last().text, "-무릎 통증");
    }

    void notesAreWrittenCorrectedAndRemoved()
    {
        HistoryOnDesk pane;
        pane.screen.open("12845", today);
        pane.note(2, " DM");
        pane.press(Qt::Key_Return);
        pane.notes.goTo(3, 1);
        pane.press(Qt::Key_Delete); // the safe answer keeps it
        QCOMPARE(storedNotes("12845").size(), 3);
        pane.clinic.prompts.answers = {Answer::Yes};
        pane.press(Qt::Key_Delete);

        // Still in its editor when the next patient comes.
        pane.note(3, "BP 150/90");
        QCOMPARE(pane.screen.open("2217", today), VisitOnScreen::Opened);
        QCOMPARE(storedNotes("12845"),
                 QStringList({"*페니실린 투여 후 두드러기", "+부친 당뇨 DM", "BP 150/90"}));
        QCOMPARE(storedNotes("2217").size(), 3);
    }

    void aRefusedNoteStaysOnScreen()
    {
        HistoryOnDesk pane;
        pane.screen.open("12845", today);
        const QString tooLong(101, 'x');
        pane.note(4, tooLong);
        pane.press(Qt::Key_Return);
        QVERIFY(pane.screen.addNote("from the slip"));
        QCOMPARE(pane.notes.sheet()->text(5, 1), tooLong);
        QVERIFY(!pane.screen.close());

        pane.notes.editCell(5, 1);
        pane.press(Qt::Key_Backspace);
        pane.press(Qt::Key_Return);
        QCOMPARE(storedNotes("12845").last(), tooLong.chopped(1));
        QVERIFY(pane.screen.close());
    }

    // The claims review finds a patient by his number before it has a day.
    void notesWithoutAVisit()
    {
        HistoryOnDesk pane;
        pane.screen.openPatient("12845");
        QVERIFY(pane.notes.sheet()->text(1, 1).contains("페니실린"));
        pane.note(pane.notes.sheet()->rows(), "전화함");
        pane.press(Qt::Key_Return);
        QCOMPARE(HistoryNote::all("12845").last().ymd, "20260316");
        QVERIFY(pane.screen.close());
        QCOMPARE(pane.notes.sheet()->rows(), 0);
    }

    void aNoteThatCannotBeWrittenSaysSo()
    {
        HistoryOnDesk pane;
        pane.screen.open("12845", today);
        QVERIFY(QFile::remove(Paths::database(Settings::current().Path_History)));
        pane.clinic.prompts.answers = {Answer::Yes, Answer::No};
        QVERIFY(!pane.screen.addNote("기록"));
        QCOMPARE(pane.clinic.prompts.texts().filter("History를 저장하지 못하였습니다").size(), 2);
    }
};

QTEST_MAIN(TestOnScreen)
#include "onscreen.moc"
