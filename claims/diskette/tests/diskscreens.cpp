#include "claims/diskette/diskettes.h"
#include "claims/diskette/frmAskDisk.h"
#include "claims/diskette/frmAskDiskDisplay.h"
#include "claims/files/claimfolder.h"
#include "claims/files/tests/claimwindows.h"
#include "claims/files/tests/masterclinic.h"
#include "look/tests/keeppicture.h"
#include "look/theme.h"
#include "platform/tests/printcatcher.h"

#include <QLineEdit>

static void click(QWidget &window, const char *name, int row, int column)
{
    auto *view = window.findChild<SheetView *>(name);
    QTest::mouseClick(view->viewport(), Qt::LeftButton, {},
                      view->visualRect(view->sheet()->index(row - 1, column - 1)).center());
}

class TestDiskScreens : public QObject
{
    Q_OBJECT

    std::optional<MasterClinic> clinic;
    const QString folder = "C:\\Clinic\\Claims\\Disk";

    QString said() { return std::exchange(clinic->prompts.asked, {}).value(0).text; }
    void build(frmAskDisk &window)
    {
        openMay2003(window);
        QCOMPARE(said(), "Loading 완료!");
        press(window, "디스켙 작성");
        QCOMPARE(said(), "완료!");
    }
    void show(QWidget &viewer)
    {
        viewer.resize(1366, 660);
        viewer.show();
        choose(viewer, "month", "05월");
        viewer.findChild<QLineEdit *>("folder")->setText(folder);
    }

private slots:
    void initTestCase() { Theme::apply(*qApp); }
    void init()
    {
        clinic.emplace();
        Clock::setNow(QDateTime(QDate(2003, 6, 2), QTime(10, 0)));
        for (const int code : {17, 20, 27, 31, 36}) clinic->store(clinic->claim(QString::number(code), code));
    }

    void paperTakesWhatIsMoved()
    {
        PrintCatcher printer;
        frmAskPaper window;
        openMay2003(window);
        said();
        press(window, "시작 끝  넘기기");
        press(window, "선택된 리스트 출력");
        QCOMPARE(said(), "청구할 명세서가 없습니다.");
        click(window, "AskListSp0", 2, ClaimListView::Start);
        for (const auto &[end, moved] : {std::pair(1, "20 27 31 36"), std::pair(3, "20 27")}) {
            click(window, "AskListSp0", end, ClaimListView::End);
            click(window, "AskListSp1", 1, ClaimListView::Start);
            press(window, "시작 끝  넘기기");
            QCOMPARE(selectedClasses(window), moved);
        }
        press(window, "공제 출력");
        press(window, "선택된 리스트 출력");
        QCOMPARE(said(), "완료!");
        QCOMPARE(printer.raw.size(), 1);
        QVERIFY(printer.raw[0].text.contains("2200") && !readClaimFile("c:\\we_prt.txt").contains("2200"));
        keepPicture(&window, "claims-paper");
    }

    void aCopySaysWhatHappened()
    {
        frmAskDisk window;
        build(window);
        const auto copy = [&](int diskette) {
            click(window, "CopySpread", 3, diskette);
            return said();
        };
        QCOMPARE(copy(2), "복사할 청구화일이 없습니다.");
        QCOMPARE(copy(1), "Copy 실패. 디스켓을 확인하세요.");
        QDir().mkpath(Paths::real("A:") + "/12345678.A_0"); // can't be written
        QCOMPARE(copy(1), "Copy 실패. 디스켓을 확인하세요.");
        QCOMPARE(claimFilesIn("A:", "*"), QStringList());
        press(window, "의료보호");
        QCOMPARE(copy(1), "복사 완료");
        QCOMPARE(claimFilesIn("A:", "*"), (QStringList{"12345678.C_0", "12345678.inf"}));

        press(window, "보관용");
        QCOMPARE(copy(1), "복사 완료");
        QCOMPARE(claimFilesIn("c:\\Qelo\\disk", "*"), (QStringList{"0305.C_0", "0305.C_I"}));
        for (const auto &[keep, refusal] :
             {std::pair(folder.toLower(), "보관용"), std::pair(QString(" "), "Drive를")}) {
            window.findChild<QLineEdit *>("DriveText")->setText(keep);
            QVERIFY(copy(1).startsWith(refusal));
        }
        choose(window, "ComboCopy", "보완청구");
        QCOMPARE(rowsOf(window, "CopySpread")[1], "");
    }

    void labelsOfTheChosenDiskettes()
    {
        PrintCatcher printer;
        clinic->setup.setSetup(Setting::ClinicName, "가나다라마바사의원");
        frmAskDisk window;
        build(window);
        QCOMPARE(rowsOf(window, "labellist"),
                 (QStringList{"1.연합  1 OF 1", "2.공단  1 OF 1", "3.보호  1 OF 1"}));
        for (const int row : {1, 3}) click(window, "labellist", row, 1);
        press(window, "8");
        press(window, "일반프린터로  출력");
        QCOMPARE(said(), "Label Print 완료");
        const Printout &sheets = printer.printed.at(0).printout;
        QCOMPARE(sheets.pages(), 2);
        QCOMPARE(sheets.page(1).texts[0].box.topLeft(), Printout::cell(49.8 + 1.5, 51 + 1.4));
        QCOMPARE(sheets.texts(2).mid(14, 5),
                 (QStringList{"가나다라마바사", "의원", "의료보호", "2003년 05월분", "12345678.C_0"}));
        keepPicture(
            BuiltDiskFiles{clinic->setup, "200305", 0}.labelSheets(QList<Diskette>(7, {2, 10, 12}), 2),
            "claims-labels");

        press(window, "LPT2");
        press(window, "미니프린터로  출력");
        QCOMPARE(said() + printer.raw.at(1).port, "Print 완료LPT2.");
        const QStringList label = fromKorean(printer.raw[1].text).split("\r\n");
        QCOMPARE((QStringList{label[6], label.value(17)}),
                 (QStringList{"진 료 월: 2003년 05월분 일련번호: 1 OF 1", "\x1bP0"}));
        printer.portIsDead = true;
        press(window, "미니프린터로  출력");
        QCOMPARE(clinic->prompts.texts(), QStringList{"LPT2."});
    }

    void theViewerNamesAMissingOrCutFile()
    {
        frmAskDisk window;
        build(window);
        frmAskDiskDisplay viewer;
        show(viewer);
        choose(viewer, "insurer", "2.국민공단");
        press(viewer, "Open(F3)");
        QCOMPARE(said(), "");
        QCOMPARE(rowsOf(viewer, "statements"),
                 (QStringList{"9|환자20|0000000000000|0305.B_0|2,3", "9|환자27|0000000000000|0305.B_0|4,5"}));
        QCOMPARE((QList{rowsOf(viewer, "header").size(), rowsOf(viewer, "general").size()}),
                 (QList<qsizetype>{77, 49}));
        for (const int length : {4 * 512, 3 * 512 + 100, 0}) {
            QVERIFY(QFile::resize(Paths::real(folder + "\\0305.B_0"), length));
            press(viewer, "Open(F3)");
            QVERIFY(said().contains("0305.B_0"));
        }
        choose(viewer, "kind", "2.보완청구");
        press(viewer, "Open(F3)");
        QVERIFY(said().contains("re0305.B_0"));
    }

    void theViewerOfTextLines()
    {
        const QByteArray general = record(298, {{17, "1"},
                                                {54, "홍길동"},
                                                {66, "8001011000008"},
                                                {93, "9"},
                                                {171, "0000019880"},
                                                {201, "0090000009"},
                                                {293, "123456"}});
        writeClaimFile(
            folder, "DR0305.B51",
            record(235, {{17, "0"}, {226, "0000000300"}}) + general +
                record(90, {{17, "2"}, {21, "J069"}, {83, "감기"}}) + record(72, {{17, "8"}, {21, "메모"}}) +
                record(112, {{17, "5"}, {21, "03010A11"}, {51, "000050"}, {100, "2003050300001"}}) +
                record(75, {{17, "3"}, {21, "03010"}, {41, "0000001404"}, {66, "0000000200"}}) +
                record(214, {{17, "3"},
                             {21, "03013A12"},
                             {41, "0000000785000000000300006"
                                  "0000001404"},
                             {165, "준용"}}) +
                record(17, {{17, "9"}}) + general);
        writeClaimFile(folder, "DR0305.B52", general);
        {
            frmAskDiskDisplay_Bun viewer;
            show(viewer);
            choose(viewer, "kind", "4.누락청구");
            press(viewer, "Open(F3)");
            QVERIFY(said().contains("dr0305.B01"));
            choose(viewer, "careForm", "1.입원");
            press(viewer, "Open(F3)");
            QCOMPARE(said(), "Loading 완료");
            QCOMPARE(rowsOf(viewer, "statements"),
                     (QStringList{"9|홍길동|8001011000008|DR0305.B51|1|2|5,6|4|3",
                                  "9|홍길동|8001011000008|DR0305.B52|7"}));
            QCOMPARE(rowsOf(viewer, "header").last(), "장애인기금|0000000300");
            for (const char *row : {"청구액|0000019880", "내원일|3,10", "자격번호|123456"})
                QVERIFY2(rowsOf(viewer, "general").contains(row), row);
            QCOMPARE(rowsOf(viewer, "diagnoses"), QStringList{"J069|감기"});
            QCOMPARE(rowsOf(viewer, "lines"),
                     (QStringList{"03|01|0|  소  계|1,404|200", "03|01|3|A12|78.5|3|6|1,404|준용",
                                  "03|01|0|A11|0.5|20030503|00001", "메|모|메모"}));
            keepPicture(&viewer, "claims-diskette-lines");
        }
        QCOMPARE(readLines(Paths::inProgram("vek_eye.dsk")), QStringList{folder});
    }
};

QTEST_MAIN(TestDiskScreens)
#include "diskscreens.moc"
