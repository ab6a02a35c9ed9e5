#include "claims/files/frmAskEDI_Bun.h"
#include "claims/files/tests/claimwindows.h"
#include "claims/files/tests/masterclinic.h"
#include "look/theme.h"

#include <QMenu>
#include <QTest>

// In place of one of the client's programs: notes how it was started.
static void installClient(const QString &program, const QString &log)
{
    const QString path = Paths::real("c:\\ktedi\\ui\\bin\\" + program);
    QVERIFY(replaceFile(path, QString("#!/bin/sh\necho %1 \"$@\" >> '%2'\n").arg(program, log).toUtf8()));
    QVERIFY(QFile::setPermissions(path, QFile::ReadOwner | QFile::ExeOwner));
}

class TestEdiScreen : public QObject
{
    Q_OBJECT

    std::unique_ptr<MasterClinic> clinic;

private slots:
    void initTestCase() { Theme::apply(*qApp); }

    void init()
    {
        clinic.reset();
        clinic = std::make_unique<MasterClinic>();
        Clock::setNow(QDateTime(QDate(2003, 6, 2), QTime(10, 0)));
        for (const int code : {17, 20, 24, 27, 31, 32, 36})
            clinic->store(clinic->claim(QString::number(code), code));
    }

    void theMenuMovesByClassAndTheBuildTakesAll()
    {
        frmAskEDI_Bun window;
        openMay2003(window);
        const std::pair<QString, QString> moves[] = {{"의료보호 입원만 넘기기", "31 32"},
                                                     {"의료보호 외래만 넘기기", "36"},
                                                     {"국민공단 외래만 넘기기", "24 27"},
                                                     {"연합,국민공단 모두 넘기기", "17 20 24 27"}};
        for (const auto &[text, classes] : moves) {
            for (QAction *action : listOf(window, "AskListSp0").findChild<QMenu *>()->actions())
                if (action->text() == text) action->trigger();
            QCOMPARE(selectedClasses(window), classes);
        }

        clinic->prompts.inputs = {std::nullopt, "0", "1o", "12"};
        for (int cancelled = 0; cancelled < 3; ++cancelled) press(window, "EDI 작성");
        QCOMPARE(clinic->prompts.texts().last(), "'1o': 청구번호는 숫자로 입력하세요.");
        QCOMPARE(clinic->namesIn(Setting::EdiFolder), QStringList());
        press(window, "EDI 작성");
        QCOMPARE(clinic->prompts.texts().last(), "완료!");
        QCOMPARE(clinic->namesIn(Setting::EdiFolder),
                 (QStringList{"03050013.B01", "03050014.B02", "03050015.C01", "03050016.C02"}));
        QCOMPARE(rowsOf(window, "leftOut"), QStringList{"17 환자17 (EDI 화일이 없는 연합회 청구: 7,000원)"});
        // Only the corporation's outpatients have a differential fee.
        QCOMPARE(at(clinic->records("03050014.B02")[0], 145, 160), "0200010010000000");
        QCOMPARE(at(clinic->records("03050016.C02")[0], 145, 170), QString(26, '0'));
    }

    void aMarkStandsInOneRow()
    {
        frmAskEDI_Bun window;
        openMay2003(window);
        ClaimListView &list = listOf(window, "AskListSp0");
        for (const int row : {2, 4, 4})
            QTest::mouseClick(
                list.viewport(), Qt::LeftButton, {},
                list.visualRect(list.sheet()->index(row - 1, ClaimListView::Start - 1)).center());
        QVERIFY(!list.sheet()->checked(2, ClaimListView::Start));
        QVERIFY(list.sheet()->checked(4, ClaimListView::Start));
    }

    void aListOfAnotherClaimIsRefused()
    {
        frmAskEDI_Bun window;
        openMay2003(window);
        clinic->prompts.inputs = {"1"};
        for (const auto &[combo, other, read] :
             {std::tuple("AskBunCombo", "1.보완청구", "0.일반청구"), {"BunCombo", "2.보호", "0.All"}}) {
            choose(window, combo, other);
            press(window, "EDI 작성");
            QVERIFY(clinic->prompts.texts().last().contains("먼저 Open"));
            choose(window, combo, read);
        }

        QFile master(Paths::database(workingMasterPath(clinic->setup, clinic->month, ClaimKind::Regular)));
        QVERIFY(master.open(QFile::Append));
        QVERIFY(master.setFileTime(QDateTime::currentDateTime().addSecs(60), QFile::FileModificationTime));
        master.close();
        press(window, "EDI 작성");
        QVERIFY(clinic->prompts.texts().last().contains("다시 작성되었습니다"));
        QCOMPARE(clinic->namesIn(Setting::EdiFolder), QStringList());
    }

    // What other clerks do while this one is asked for the number, which she takes as it is proposed.
    void othersGoOnMeanwhile()
    {
        struct : PromptScript {
            std::function<void()> meanwhile;
            std::optional<QString> input(const QString &, const QString &, const QString &proposed) override
            {
                meanwhile();
                return proposed;
            }
        } clerk;
        frmAskEDI_Bun window;
        openMay2003(window);
        const auto claim = [&](const std::function<void()> &meanwhile) {
            clerk.meanwhile = meanwhile;
            press(window, "EDI 작성");
            return clerk.texts().last();
        };
        const auto use = [&](int number) { RecordEdiClaimNo({clinic->setup, clinic->month, 0, number}, 1); };
        QCOMPARE(claim([&] { use(2); }),
                 "청구번호 0001번은 그 사이에 다른 청구에 사용되었습니다. 다시 작성하세요.");
        QCOMPARE(claim([&] { diagnose(clinic->month, "27", "01", {"I10"}); }),
                 "리스트를 읽은 다음에 진료 자료가 바뀌었습니다. 리스트를 다시 읽으세요.");
        press(window, "Open(F3)");
        QVERIFY(claim([&] { clinic->store(clinic->claim("28")); }).contains("다시 작성되었습니다"));
        QCOMPARE(clinic->namesIn(Setting::EdiFolder), QStringList());

        press(window, "Open(F3)");
        QCOMPARE(claim([] {}), "완료!");
        QCOMPARE(clinic->namesIn(Setting::EdiFolder).first(), "03050004.B01");
    }

    void oneFileGoesToTheClient()
    {
        clinic->write(1);
        replaceFile(clinic->folder(Setting::EdiFolder) + "/03050009.B00", "of the old format");
        const QString log = clinic->SampleClinic::folder.filePath("started");
        frmAskEDI_Bun window;
        press(window, "송신"); // not installed yet
        press(window, "목록");
        QCOMPARE(rowsOf(window, "ListEdi"),
                 (QStringList{"건강보험 입원:0002|03050002.B01", "건강보험 외래:0003|03050003.B02",
                              "의료보호 입원:0004|03050004.C01", "의료보호 외래:0005|03050005.C02"}));
        press(window, "변환"); // none is chosen
        QCOMPARE(clinic->namesIn(Setting::EdiSendFolder).size(), 5);

        for (const char *program : {"sndmap.exe", "sendui.exe"}) installClient(program, log);
        window.findChild<SheetView *>("ListEdi")->goTo(3, 1);
        choose(window, "ComboEdi1", "01월"); // the list is still May's
        press(window, "변환");
        QCOMPARE(clinic->namesIn(Setting::EdiSendFolder), (QStringList{"12345678.C00", "medlog.enc"}));
        QCOMPARE(rawLines(clinic->folder(Setting::EdiSendFolder) + "/12345678.C00"),
                 clinic->records("03050004.C01"));
        QCOMPARE(clinic->job().last(), "2003년05월 의료보호입원 일반청구명세서");
        QTRY_COMPARE_WITH_TIMEOUT(readLines(log), QStringList{"sndmap.exe"}, 60'000);
        press(window, "송신");
        QTRY_COMPARE_WITH_TIMEOUT(readLines(log).value(1), "sendui.exe 1", 60'000);
        QCOMPARE(clinic->prompts.texts(),
                 {"'c:\\ktedi\\ui\\bin\\sendui.exe' 프로그램을 시작할 수 없습니다."});
    }
};

QTEST_MAIN(TestEdiScreen)
#include "ediscreen.moc"
