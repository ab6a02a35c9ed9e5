#include "chart/slip/frmRtInfor.h"
#include "look/form.h"
#include "look/tests/keeppicture.h"
#include "look/theme.h"
#include "visit/gather.h"
#include "visit/panes/frmChtDisease.h"
#include "visit/panes/tests/slipdesk.h"
#include "visit/records/preexam.h"
#include "visit/routines.h"

#include <QLineEdit>
#include <QPushButton>

class PresetDesk : public SlipDesk<frmChtDisease>
{
public:
    Visit &visit = held(screen);
    frmRtInfor *presets = frmRtInfor::openOver(this, screen);

    void write(const QString &chtNo, const QStringList &diagnoses, const QStringList &orders)
    {
        visit.setUnchanged();
        screen.open(chtNo, QDate(2026, 3, 16));
        visit.diagnoses.clear();
        for (const QString &code : diagnoses) visit.diagnoses.add(code, visit.ymd);
        VisitClinic::write(visit, orders);
    }
    void press(const QString &button, const QString &key)
    {
        presets->findChild<QLineEdit *>()->setText(key);
        for (QPushButton *each : presets->findChildren<QPushButton *>())
            if (each->text() == "약속처방 " + button) each->click();
    }
};

static QStringList linesOf(const QString &key)
{
    QStringList lines;
    for (const SlipLine &line : Routine::load(key).lines)
        lines += line.isText() ? line.Rec_Nms : line.Rec_Codes;
    return lines;
}

class TestPresets : public QObject
{
    Q_OBJECT
    VisitClinic clinic_;
    static Database routines() { return Database(Settings::current().Path_Routine, Database::Shared); }

private slots:
    void initTestCase()
    {
        Theme::apply(*qApp);
        storeEarlierVisits();
    }
    void init() { clinic_.prompts.asked.clear(), clinic_.prompts.answers.clear(); }

    void keptUsedReplacedAndRemoved()
    {
        PresetDesk desk;
        desk.write("12845", {"J20.9", "I10"}, {"AMBR", "기침, 가래", "AAP5"});
        desk.visit.orders[2].days = 9;
        QApplication::setActiveWindow(desk.presets);
        typeKeys("MY1|enter|나의 감기|enter|7|enter|enter");
        keepPicture(desk.presets, "preset");
        SlipRow row;
        QVERIFY(row.load(routines(), {"MY1"}));
        QCOMPARE(row.Rec_Tt(SlipRow::RoutineTotal).text().toInt(), previewPrice(desk.visit));
        QVERIFY(row.Rec_JuMin->isEmpty());
        QVERIFY(desk.presets->findChildren<QLabel *>().last()->text().endsWith("\n병명: J20.9, I10"));

        desk.write("9114", {}, {"*my1"});
        QCOMPARE(codes(desk.visit), (QStringList{"기침, 가래", "AMBR", "AAP5"}));
        QCOMPARE(desk.visit.orders.at(3).days, 9.f);
        QVERIFY(desk.visit.diagnoses.contains("J20.9") && desk.visit.diagnoses.contains("I10"));

        const QString addText = "insert into {present} (key, pre1) values ('MY1', '옛 증상')";
        routines().run(addText);
        desk.write("9114", {}, {"AMLO"});
        desk.presets->close();
        QApplication::setActiveWindow(frmRtInfor::openOver(&desk, desk.screen));
        typeKeys("my1|enter|enter|enter|enter");
        const Routine replaced = Routine::load("MY1");
        QCOMPARE(replaced.title + replaced.group, "나의 감기7");
        QCOMPARE(linesOf("MY1"), QStringList{"AMLO"});
        emit desk.screen.ordersChanged();
        desk.slip->view()->goTo(3, OrderColumn::Code); // another one is still being typed
        QTest::keyClicks(desk.slip->view(), "AAP5");
        desk.press("등록", "MY1");
        QCOMPARE(linesOf("MY1"), (QStringList{"AMLO", "AAP5"}));
        QVERIFY(replaced.diagnoses.isEmpty());

        routines().run(addText);
        desk.press("삭제", "COLD"); // No
        QVERIFY(!linesOf("COLD").isEmpty());
        for (const char *key : {"COLD", "MY1"}) {
            clinic_.prompts.answers = {Answer::Yes};
            desk.press("삭제", key);
            QVERIFY(linesOf(key).isEmpty() && Routine::load(key).diagnoses.isEmpty());
        }
    }

    void onlyThePatientsOwnAnswersStayBehind()
    {
        const std::pair<const char *, const char *> answers[] = {
            {"20260316", "열 38.2, 사흘 전부터 밤마다 오름"}, // fills two rows
            {"20260216", "어깨 저림"},
        };
        const Class_Setup &department = Settings::current();
        for (const auto &[ymd, answer] : answers) PreExam::store(department, "12845", ymd, 1, {}, answer);
        PresetDesk desk;
        desk.write("12845", {}, {"~어깨 저림", "~목 통증 있음", "AAP5"});
        QCOMPARE(codes(desk.visit).size(), 4);
        desk.press("등록", "SORE");
        QCOMPARE(linesOf("SORE"), (QStringList{"~목 통증 있음", "AAP5"}));

        // The desk has corrected one since. Of a stored visit nobody knows which rows were answers.
        PreExam::store(department, "12845", "20260316", 1, answers[0].second, "열 39");
        desk.press("등록", "SORE");
        QCOMPARE(linesOf("SORE"), (QStringList{"~목 통증 있음", "AAP5"}));
        PlainClose close;
        clinic_.prompts.answers = {Answer::Ok, Answer::Ok};
        QVERIFY(saveVisit(desk.visit, close).stored);
        PreExam::store(department, "12845", "20260316", 1, "열 39", "열 38");
        desk.screen.open("12845", QDate(2026, 3, 16));
        clinic_.prompts.answers = {Answer::Yes};
        desk.press("등록", "SORE");
        QVERIFY(clinic_.prompts.texts().last().contains("~열 39") &&
                clinic_.prompts.texts().last().contains("~목 통증 있음"));
        QCOMPARE(linesOf("SORE"), QStringList{"AAP5"});
        clinic_.prompts.answers = QList<Answer>(4, Answer::Yes);
        deleteVisit(desk.visit);
        PreExam::store(department, "12845", "20260316", 1, "열 38", {});
        PreExam::store(department, "12845", "20260216", 1, answers[1].second, {});
    }

    void referencesAreSpeltOut()
    {
        PresetDesk desk;
        desk.write("12845", {}, {"AMLO"});
        desk.press("등록", "OWN");
        desk.write("12845", {}, {"**OWN", "DICL"});
        desk.press("등록", "DETOUR");
        QCOMPARE(linesOf("DETOUR"), (QStringList{"**OWN", "DICL"}));

        desk.write("12845", {}, {"++20260216", "**DETOUR", "**TONS"});
        desk.visit.orders[2].days = 11;
        const int price = previewPrice(desk.visit);
        desk.press("등록", "own");
        QCOMPARE(linesOf("OWN"), (QStringList{"ACEC", "REBA", "-P0103", "-X0305", "AMLO", "DICL", "**TONS"}));
        QCOMPARE(Routine::load("OWN").lines[0].Rec_Day, 11.f);
        QCOMPARE(codes(desk.visit), (QStringList{"++20260216", "AMLO", "DICL", "**TONS"}));
        QCOMPARE(previewPrice(desk.visit), price);
    }

    void whatHasNoRoomIsNamed()
    {
        PresetDesk desk;
        desk.write("12845", {"J20.9", "I10", "M75.0", "J06.9", "J03.9"}, QStringList(30, "AAP5") << "AMLO");
        desk.visit.diagnoses[7].code = "A01";
        desk.visit.diagnoses[8].code = "A02";
        desk.press("등록", "LONG");
        const QString question = clinic_.prompts.texts().last();
        QVERIFY(question.contains("AMLO") && question.contains("A02") && !question.contains("A01"));
        QVERIFY(linesOf("LONG").isEmpty());
        clinic_.prompts.answers = {Answer::Yes};
        desk.press("등록", "LONG");
        QCOMPARE(linesOf("LONG"), QStringList(30, "AAP5"));
        QCOMPARE(Routine::load("LONG").diagnoses.mid(4), (QStringList{"J03.9", "A01"}));
    }

    void refusalsAndFailuresLeaveTheRoutine()
    {
        const QStringList before = linesOf("TONS");
        const qsizetype count = Routine::list().size();
        PresetDesk desk;
        desk.press("등록", "TONS"); // nobody on screen
        desk.write("9114", {}, {});
        desk.press("등록", "TONS");
        desk.write("9114", {"I10"}, {"AMLO"});
        for (const char *key : {"SEVEN77", "*A", "A+", "A-", "A*", "A B", "감기"}) {
            desk.press("등록", key);
            QVERIFY2(desk.presets->findChild<Form *>()->hasWrong(), key);
        }
        keepPicture(desk.presets, "preset-wrong");
        desk.visit.isHidden = true;
        desk.press("등록", "TONS");
        desk.visit.isHidden = false;
        routines().run("create trigger full before insert on dis begin select raise(abort, 'full'); end");
        clinic_.prompts.answers = {Answer::No};
        desk.press("등록", "TONS");
        QCOMPARE(clinic_.prompts.asked.size(), 4);
        QCOMPARE(linesOf("TONS"), before);
        QCOMPARE(Routine::list().size(), count);
    }
};

QTEST_MAIN(TestPresets)
#include "presets.moc"
