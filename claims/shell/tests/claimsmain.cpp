#include "claims/files/frmAskEDI_Bun.h"
#include "claims/files/tests/claimwindows.h"
#include "claims/master/frmAskMaster.h"
#include "claims/master/master.h"
#include "claims/shell/MDIAsk.h"
#include "fee/month/tests/claimclinic.h"
#include "fee/month/workingcopies.h"
#include "foundation/settings.h"
#include "look/commands.h"
#include "look/tests/keeppicture.h"
#include "look/tests/typing.h"
#include "look/theme.h"
#include "platform/paths.h"

#include <QTabWidget>
#include <QTimer>

class ClaimsMainTest : public QObject
{
    Q_OBJECT

    std::optional<ClaimClinic> clinic;
    std::optional<MDIAsk> window;
    QPointer<frmAskMaster> screen;

    ClaimListView *list(int which)
    {
        return screen->findChild<ClaimListView *>(QString("AskListSp%1").arg(which));
    }
    QString charts(int which)
    {
        QStringList numbers;
        for (const ClaimRow &row : list(which)->claims()) numbers += row.chtNo + ':' + row.days;
        return numbers.join(' ');
    }
    void run(const QString &text)
    {
        for (QAction *action : window->findChildren<QAction *>())
            if (action->text() == text) return action->trigger();
        QFAIL(qUtf8Printable(text));
    }
    void readMay()
    {
        choose(*screen, "YYCombo", "2003 년");
        choose(*screen, "MMCombo", "05 월");
        press(*screen, "Open(F3)");
        QCOMPARE(said(), "Loading 완료!");
    }
    QString said()
    {
        const QString texts = clinic->prompts.texts().join('|');
        clinic->prompts.asked.clear();
        return texts;
    }
    void click(int which, int row, Qt::KeyboardModifiers keys = {})
    {
        ClaimListView *view = list(which);
        QTest::mouseClick(view->viewport(), Qt::LeftButton, keys, cell(view, row));
    }
    static QPoint cell(SheetView *view, int row)
    {
        return view->visualRect(view->sheet()->index(row - 1, ClaimListView::Name - 1)).center();
    }
    // What another workstation writes a minute later.
    void meanwhile(const QString &path, const QString &sql)
    {
        Database(path, Database::Shared).run(sql);
        QFile file(Paths::database(path));
        QVERIFY(file.open(QFile::ReadWrite) &&
                file.setFileTime(databaseTime(path).addSecs(60), QFile::FileModificationTime));
    }
    QString visits() { return monthPath(clinic->setup().Path_DayAsk, "200305"); }
    bool isBuilt() { return databaseExists(finishedMasterPath(clinic->setup(), "200305", 0)); }

private slots:
    void initTestCase() { Theme::apply(*qApp); }
    void init()
    {
        clinic.emplace();
        Clock::setNow(QDateTime(QDate(2004, 1, 31), QTime(10, 0)));
        clinic->storeThreeVisits();
        clinic->admit("4", 2, "20030501", "20030531", "200305");
        clinic->store(
            {{.chtNo = "2", .ymd = "20030502", .insurerKind = InsurerKind::Federation},
             {"10332", "20030506"},
             {.chtNo = "4", .ymd = "20030502", .insurance = InsuranceClass::CarOut, .insurerKind = 7},
             {.chtNo = "5", .ymd = "20030502", .diagnosis = ""}});
        window.emplace();
        window->resize(1366, 740);
        window->show();
        QVERIFY(QTest::qWaitForWindowActive(&*window));
        QTest::keyClick(&*window, Qt::Key_M, Qt::ControlModifier);
        QVERIFY((screen = window->findChild<frmAskMaster *>()));
    }
    void cleanup()
    {
        window.reset();
        clinic.reset();
    }

    void aScreenIsOpenOnce()
    {
        QCOMPARE(screen->choice().month, "200312");
        auto *tabs = window->findChild<QTabWidget *>();
        run("EDI 청구 화면 보기(의약분업용)");
        QVERIFY(!screen->isVisible());
        run("청구용 마스터화일 작성");
        QVERIFY(screen->isVisible());
        QCOMPARE(tabs->count(), 2);

        press(*screen, "종료");
        QTRY_VERIFY(!screen);
        QCOMPARE(tabs->count(), 1);
        run("청구용 마스터화일 작성");
        QCOMPARE(tabs->count(), 2);
        run("종료");
        QVERIFY(!window->isVisible());
    }

    void paperAndDisketteAreSwitchedOff()
    {
        auto *tabs = window->findChild<QTabWidget *>();
        const auto pressKeys = [&] {
            for (const Qt::Key key : {Qt::Key_P, Qt::Key_D, Qt::Key_F, Qt::Key_T})
                QTest::keyClick(&*window, key, Qt::ControlModifier);
        };
        pressKeys();
        QCOMPARE(tabs->count(), 1);
        QCOMPARE(said(), "");
        const auto *commands = window->findChild<Commands *>();
        QStringList grey;
        for (const Command &command : commands->table())
            if (QAction *action = commands->action(command.id); action && !action->isEnabled()) {
                grey += command.id;
                action->setEnabled(command.id != "disk");
            }
        QCOMPARE(grey, (QStringList{"paper", "disk", "displayOldDisk", "displayDisk"}));
        pressKeys();
        QCOMPARE((QStringList{tabs->tabText(1), tabs->tabText(2), tabs->tabText(3)}),
                 (QStringList{"명세서 출력", "디스켙청구 화면보기", "디스켙청구 화면보기(의약분업용)"}));
    }

    void fromTheListToTheMaster()
    {
        clinic->setup().setSetup(Setting::DoctorCount, "2");
        press(*screen, "마스터화일 작성");
        readMay();
        QCOMPARE(rowsOf(*screen, "leftOut"), {"5 홍길동 (상병 없음: 10,000원)"});
        QCOMPARE(rowsOf(*screen, "AskHapSp")[0], "입원 + 외래|3|3|16,081|16,081|48,244|0|48,244|0|0");
        press(*screen, "자보 총 합계");
        QCOMPARE(rowsOf(*screen, "AskHapSp")[2], "외래|1|1|10,000|10,000|10,000|0|10,000|0|0");
        QCOMPARE(list(0)->tipAt(1, ClaimListView::Class) + list(0)->tipAt(4, ClaimListView::Class),
                 "17-연합회 외래");

        run("전부 넘기기");
        QCOMPARE(charts(1), "2:02 10332:06 12345:03,10,17");
        auto *fee = screen->findChild<DiffFeeView *>();
        fee->setFocus();
        fee->goTo(1, 2);
        type("4o");
        press(*screen, "마스터화일 작성");
        QCOMPARE(said(), "일수는 숫자로 입력하세요.");
        QVERIFY(!isBuilt());
        type("40"); // and no Enter
        press(*screen, "마스터화일 작성");
        QCOMPARE(said(), "마스터화일 작성 완료");
        QVERIFY(isBuilt());
        QCOMPARE(rowsOf(*screen, "ChadungSp").replaceInStrings(QRegularExpression(".*\\|"), ""),
                 QStringList({"40", "31", "5", "5", "0", "1", "1.29", "33,880"}));
        keepPicture(&*window, "claims-master");

        press(*screen, "마스터화일 작성");
        QCOMPARE(said(), "전에 마스터화일을 작성 하신적이 있습니다. 다시 작성합니다.|마스터화일 작성 완료");
        readMay();
        QCOMPARE(rowsOf(*screen, "ChadungSp").first(3),
                 QStringList({"월 총 근무일수|40", "월 총 개원일수|31", "월 실 진료일수"}));
    }

    void claimsAreMovedOnce()
    {
        readMay();
        emit list(0)->cellChosen(3, ClaimListView::Name);
        click(0, 2);
        click(0, 4, Qt::ShiftModifier);
        QWidget *rows = list(0)->viewport();
        QContextMenuEvent rightClick(QContextMenuEvent::Mouse, cell(list(0), 3),
                                     rows->mapToGlobal(cell(list(0), 3)));
        QApplication::sendEvent(rows, &rightClick);
        QVERIFY(QApplication::activePopupWidget());
        QApplication::activePopupWidget()->close();
        run("선택된 것만 넘기기");
        QCOMPARE(charts(1), "10332:06 12345:03,10,17");

        // The patient came again, and his claim is now two; an earlier patient moves all numbers.
        clinic->store(
            {{.chtNo = "12345", .ymd = "20030520", .YulYek = 2}, {"1", "20030502"}, {"10332", "20030521"}});
        readMay();
        QCOMPARE(charts(1), "10332:06,21 12345:03,10,17");
        list(0)->selectAll();
        run("선택된 것만 넘기기");
        QCOMPARE(charts(1), "2:02 10332:06,21 1:02 12345:03,10,17 12345:20");

        click(1, 2);
        click(1, 4, Qt::ShiftModifier);
        run("선택된 것만 지우기");
        emit list(1)->cellChosen(1, ClaimListView::Name);
        QCOMPARE(charts(1), "12345:20");
        run("전부 지우기");
        QCOMPARE(charts(1), "");
    }

    void selectedClaimsFollowTheirVisits()
    {
        readMay();
        run("전부 넘기기");
        clinic->store({{.chtNo = "2", .ymd = "20030509", .insurerKind = InsurerKind::Federation}});
        meanwhile(visits(), "update {ask_head} set Nae_Bun = 0 where Code = '10332'");

        for (int turn = 0; turn < 2; ++turn) {
            press(*screen, "마스터화일 작성");
            QCOMPARE(said(), "리스트를 읽은 다음에 진료 자료가 바뀌었습니다. 리스트를 다시 읽으세요.");
            clinic->list(); // as a doctor does in her chart
        }
        choose(*screen, "BunCombo", "3.국민공단");
        readMay();
        QCOMPARE(charts(1), "2:02,09 12345:03,10,17");
        press(*screen, "마스터화일 작성");
        QCOMPARE(said(), "마스터화일 작성 완료");
    }

    void whoClaimsTheWholeMonthClaimsWhatIsMended()
    {
        readMay();
        run("전부 넘기기");
        press(*screen, "마스터화일 작성");
        QCOMPARE(said(), "마스터화일 작성 완료");
        clinic->store({{"5", "20030502"}});
        readMay();
        QCOMPARE(charts(1), "2:02 10332:06 12345:03,10,17 5:02");

        // Whoever is taken out stays out, and is named.
        emit list(1)->cellChosen(1, ClaimListView::Name);
        clinic->store({{"6", "20030502"}});
        readMay();
        QCOMPARE(charts(1), "10332:06 12345:03,10,17 5:02");
        clinic->prompts.answers = {Answer::Yes};
        press(*screen, "마스터화일 작성");
        QCOMPARE(rowsOf(*screen, "leftOut"),
                 (QStringList{"2 홍길동 (선택 안 됨: 10,000원)", "6 홍길동 (선택 안 됨: 10,000원)"}));
    }

    void aStayThatGotItsPeriodMeanwhileIsReadFirst()
    {
        const QString ward = clinic->setup().Path_IpInf;
        clinic->admit("6", 1, "20030502", "20030503", "");
        clinic->store({{.chtNo = "6", .ymd = "20030502", .insurance = InsuranceClass::InsuredIn}});
        readMay();
        run("전부 넘기기");
        meanwhile(ward, "update {ipinf} set Iproom = 'B'"); // as the ward does all day
        press(*screen, "마스터화일 작성");
        QCOMPARE(said(), "마스터화일 작성 완료");
        meanwhile(ward, "update {ipinf} set ascode = '200305' where Code = '6'");
        press(*screen, "마스터화일 작성");
        QCOMPARE(said(), "리스트를 읽은 다음에 진료 자료가 바뀌었습니다. 리스트를 다시 읽으세요.");
        readMay();
        QVERIFY(charts(1).contains("6:20030502"));
    }

    void aTypedChartNumberIsTaken()
    {
        const auto typeAndEnter = [](const QString &number) {
            type(number);
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
        };
        readMay();
        click(0, 2);
        typeAndEnter("1033"); // 10332 is another patient
        QCOMPARE(said() + charts(1), "1033: 리스트에 없는 챠트번호입니다.");
        type("99");
        readMay();
        typeAndEnter("12345");
        QCOMPARE(charts(1), "12345:03,10,17");
        type("12345");
        QTest::qWait(1100);
        typeAndEnter("2");
        QCOMPARE(charts(1), "2:02 12345:03,10,17");

        run("전부 지우기");
        readMay();
        click(0, 2, Qt::ControlModifier);
        run("선택된 것만 넘기기");
        QCOMPARE(charts(1), "10332:06");
    }

    void whatWasClaimedIsNotClaimedAgainByAnotherKind()
    {
        readMay();
        run("전부 넘기기");
        choose(*screen, "AskBunCombo", "3.누락청구");
        press(*screen, "마스터화일 작성");
        QCOMPARE(said(), "지금 고르신 청구의 리스트를 먼저 Open 하셔야 합니다.");
        readMay();
        QCOMPARE(charts(1), "");
    }

    void anOmittedClaimIsSentOnce()
    {
        readMay();
        run("전부 넘기기");
        press(*screen, "마스터화일 작성");
        const auto writeFiles = [&](const QString &number) {
            run("EDI 청구");
            auto &files = *window->findChild<frmAskEDI_Bun *>();
            press(files, "Open(F3)");
            clinic->prompts.inputs = {number, "9"};
            for (auto *button : files.findChildren<QPushButton *>())
                if (button->text() == "EDI 작성") button->setFocus();
            for (int enters = 0; enters < 2; ++enters) // once too often
                QTest::keyClick(files.focusWidget(), Qt::Key_Return);
            run("청구용 마스터화일 작성");
            QStringList days;
            for (const ClaimRow &row : listOf(files, "AskListSp0").claims()) days += row.days;
            return days.join(' ');
        };
        QCOMPARE(writeFiles("1"), "02 06 03,10,17");
        QCOMPARE(charts(1), "2:02 10332:06 12345:03,10,17");
        choose(*screen, "AskBunCombo", "3.누락청구");
        for (const auto &[forgotten, number] : {std::pair("20", "3"), {"25", "4"}}) {
            clinic->store({{"10332", QString("200305") + forgotten}});
            said();
            readMay();
            QCOMPARE(charts(1), "");
            emit list(0)->cellChosen(2, ClaimListView::Name);
            press(*screen, "마스터화일 작성");
            QCOMPARE(writeFiles(number), forgotten);
            QCOMPARE(charts(1), "");
        }
        const QString written = "이미 작성한 청구화일: dr03050003.B02";
        QVERIFY2(clinic->prompts.texts().contains("EDI 청구번호를 입력하세요...\n" + written),
                 qUtf8Printable(said()));
    }

    void aListBelongsToItsMonthAndDepartment()
    {
        for (const auto &[combo, text] : {std::pair("MMCombo", "06 월"), std::pair("KwaCombo", "55.치과")}) {
            readMay();
            run("전부 넘기기");
            choose(*screen, combo, text);
            press(*screen, "마스터화일 작성");
            QCOMPARE(said(), "지금 고르신 청구의 리스트를 먼저 Open 하셔야 합니다.");
            press(*screen, "Open(F3)");
            QCOMPARE(said() + charts(0) + charts(1), "Loading 완료!");
        }
        QCOMPARE(Settings::atWork(), 1);
    }

    void stopAndFailureAreNotCalledDone()
    {
        readMay();
        run("전부 넘기기");
        QTimer::singleShot(0, screen, [this] { press(*screen, "작업중단"); });
        press(*screen, "마스터화일 작성");
        QCOMPARE(said(), "마스터화일 작성 중단");
        QVERIFY(!isBuilt());

        choose(*screen, "AskBunCombo", "1.보완청구");
        readMay();
        run("전부 넘기기");
        press(*screen, "마스터화일 작성");
        QCOMPARE(said(), "청구용 'C:\\Clinic\\ASK0305.mdb' 파일이 없습니다.");

        clinic->setup().setSetup(Setting::ClaimsFolder, "");
        press(*screen, "Open(F3)");
        QCOMPARE(said() + charts(0) + charts(1),
                 "청구 전용디렉토리를 정확하게 설정하신 다음에 실행을 하세요.");
    }

    void aStoppedOrOutdatedMasterIsNotClaimedUnawares()
    {
        readMay();
        run("전부 넘기기");
        QTimer::singleShot(0, screen, [this] { press(*screen, "작업중단"); });
        press(*screen, "마스터화일 작성");
        frmAskEDI_Bun edi;
        const auto claim = [&](const QList<Answer> &answers) {
            openMay2003(edi);
            said();
            clinic->prompts.answers = answers;
            press(edi, "EDI 작성");
            return said();
        };
        const QString lack = "마스터화일 작성이 중단되어 3건이 빠져 있습니다.",
                      change = "마스터화일을 작성한 다음에 진료 자료가 바뀌었습니다.",
                      question = "\n이대로 청구할까요?", number = "EDI 청구번호를 입력하세요...";
        QCOMPARE(claim({}), lack + question);
        QCOMPARE(rowsOf(edi, "leftOut"), {lack});
        QCOMPARE(claim({Answer::Yes}), lack + question + '|' + number);
        meanwhile(visits(), "delete from {ask_head} where Code = '10332'");
        clinic->list(); // as the review does, and a doctor in her chart
        QCOMPARE(claim({}), lack + '\n' + change + question);

        readMay();
        clinic->prompts.answers = {Answer::Yes};
        press(*screen, "마스터화일 작성");
        QCOMPARE(claim({}), number);
        QCOMPARE(rowsOf(edi, "leftOut"), QStringList());
        clinic->admit("6", 1, "20030502", "20030503", "200305");
        QCOMPARE(claim({}), change + question);
    }

    void f1FindsAPatient()
    {
        readMay();
        Database(clinic->setup().Path_Person, Database::Shared)
            .run("insert or replace into {person} (Code, Nm) values ('12345', '찾을사람'), ('999', "
                 "'남의사람')");
        QTimer clerk;
        QString name;
        clerk.callOnTimeout([&] {
            const QWidget *search = QApplication::activeModalWidget();
            if (!search || !search->isActiveWindow()) return;
            clerk.stop();
            type(name);
            for (int enters = 0; enters < 3 && search->isVisible(); ++enters)
                QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
        });
        for (const auto &[wanted, told] :
             {std::pair("찾을사람", ""), {"남의사람", "999: 리스트에 없는 챠트번호입니다."}}) {
            name = wanted;
            clerk.start(5);
            QTest::keyClick(list(0), Qt::Key_F1);
            QCOMPARE(said(), told);
            QCOMPARE(list(0)->row(), 3);
        }
    }
};

QTEST_MAIN(ClaimsMainTest)
#include "claimsmain.moc"
