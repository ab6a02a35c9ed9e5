#include "chart/patient/agecolours.h"
#include "chart/patient/schedule.h"
#include "chart/patient/tests/workday.h"
#include "platform/bytetext.h"
#include "visit/panes/visitonscreen.h"

#include <QSignalSpy>
#include <QTest>

static const QDate today(2026, 3, 16);

class TestChartPatient : public QObject
{
    Q_OBJECT

    // Two patients with different diagnoses this month.
    static QStringList twoPatients()
    {
        WorkDay::visit("12845", "20260309", {"J06.9", "I10"}, {"AAP5"});
        WorkDay::visit("2217", "20260309", {"E11.9"}, {"AAP5"});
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
        WorkDay clinic;
        const QStringList patients = twoPatients();
        VisitOnScreen screen;
        QCOMPARE(screen.open(patients[0], today), VisitOnScreen::Opened);
        const QStringList first = codes(screen.visit.diagnoses);
        QCOMPARE(screen.open(patients[1], today), VisitOnScreen::Opened);
        const QStringList second = codes(screen.visit.diagnoses);
        QVERIFY(!first.isEmpty() && !second.isEmpty() && first != second);

        PlainClose close;
        screen.visit.orders[Orders::first].name = "기침";
        clinic.prompts.answers = {Answer::Ok};
        QVERIFY(saveVisit(screen.visit, close).stored);
        QCOMPARE(codes(Visit::open(patients[1], "20260316").diagnoses), second);
        QCOMPARE(codes(Visit::open(patients[0], "20260316").diagnoses), first);
    }

    void nothingUnsavedIsLeftWithoutAsking()
    {
        WorkDay clinic;
        const QStringList patients = twoPatients();
        VisitOnScreen screen;
        QSignalSpy opened(&screen, &VisitOnScreen::opened);
        QCOMPARE(screen.open("no such number", today), VisitOnScreen::Unknown);
        QCOMPARE(opened.size(), 0);
        screen.open(patients[0], today);
        screen.visit.orders[Orders::first].name = "기침 3일째";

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
        WorkDay clinic;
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
        WorkDay clinic;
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
    }

    void schedule()
    {
        WorkDay clinic;
        const Schedule kim{"김보기"}, lee{"이보기"};
        const QDate day(2026, 3, 31);
        kim.store(day, 1, "당직");
        kim.store(day, 48, QString("가").repeated(60));
        lee.store(day, 1, "휴가");
        kim.store(day, 17, "왕진");
        kim.store(day, 17, "");
        const Schedule::Day memos = kim.month(today).value(day);
        QCOMPARE(memos.keys(), QList<int>({1, 48}));
        QCOMPARE(ByteLen(memos[48]), 100);
        QCOMPARE(memoLines(memos).first(), "0:00 당직");
        QVERIFY(memoLines(memos).last().startsWith("23:30 가"));
        QCOMPARE(lee.month(today).value(day).value(1), "휴가");
        QCOMPARE(Schedule::label(9), "04시 00분");
    }

    void agesHaveColours()
    {
        WorkDay clinic;
        QVERIFY(!AgeColours::load().of("2510153000000").isValid());
        AgeColours colours;
        colours.upTo = {{12, QColor(255, 0, 0)}, {72, QColor(0, 255, 0)}};
        QVERIFY(colours.save());
        const AgeColours read = AgeColours::load();
        QCOMPARE(read.of("2510153000000"), QColor(255, 0, 0)); // 5 months
        QCOMPARE(read.of("2309153000000"), QColor(0, 255, 0)); // 30
        QVERIFY(!read.of("1711153000000").isValid());          // 100
    }
};

QTEST_GUILESS_MAIN(TestChartPatient)
#include "chartpatient.moc"
