#include "claims/files/tests/claimwindows.h"
#include "claims/review/daystrip.h"
#include "claims/review/frmAskSimsa.h"
#include "claims/shell/MDIAsk.h"
#include "fee/month/claimlistview.h"
#include "fee/month/tests/claimclinic.h"
#include "foundation/records/holidays.h"
#include "foundation/records/insurance.h"
#include "foundation/settings.h"
#include "look/fields.h"
#include "look/tests/keeppicture.h"
#include "look/theme.h"
#include "platform/linefile.h"
#include "platform/paths.h"
#include "platform/tests/printcatcher.h"
#include "visit/panes/errorlist.h"
#include "visit/panes/tests/slipdesk.h"

#include <QMenuBar>
#include <QTabWidget>

class ReviewScreenTest : public QObject
{
    Q_OBJECT

    std::optional<VisitClinic> clinic;
    std::optional<MDIAsk> window;
    QPointer<frmAskSimsa> screen;

    template <class Widget> Widget *find(const char *name = "")
    {
        return *name ? screen->findChild<Widget *>(name) : screen->findChild<Widget *>();
    }
    ClaimListView *list() { return find<ClaimListView>(); }
    QString number() { return find<QLineEdit>("chtNo")->text(); }
    QString day() { return find<frmChtSlip>()->findChild<DateField *>()->ymd(); }
    static void key(Qt::Key key, Qt::KeyboardModifiers with = {})
    {
        QTest::keyClick(QApplication::focusWidget(), key, with);
    }
    QString said()
    {
        const QString texts = clinic->prompts.texts().join('|');
        clinic->prompts.asked.clear();
        return texts;
    }
    QAction *inBar(const QString &text)
    {
        for (QAction *action : window->menuBar()->actions())
            if (action->text() == text) return action;
        return nullptr;
    }
    void start()
    {
        window.emplace();
        window->resize(1366, 740);
        window->show();
        QVERIFY(QTest::qWaitForWindowActive(&*window));
        QTest::keyClick(&*window, Qt::Key_S, Qt::ControlModifier);
        QVERIFY((screen = window->findChild<frmAskSimsa *>()));
    }
    void readList()
    {
        key(Qt::Key_F3);
        QCOMPARE(said(), "Loading 완료!");
    }
    void goTo(const QString &chtNo)
    {
        const auto &claims = list()->claims();
        list()->setFocus();
        list()->goTo(int(std::ranges::find(claims, chtNo, &ClaimRow::chtNo) - claims.begin()) + 1,
                     ClaimListView::ChtNo);
    }
    void open(const QString &chtNo)
    {
        goTo(chtNo);
        key(Qt::Key_Return);
    }
    void clickDay(int day)
    {
        auto *strip = find<DayStrip>();
        QTest::mouseClick(strip->viewport(), Qt::LeftButton, {},
                          strip->visualRect(strip->sheet()->index(0, day - 1)).center());
    }
    void typeInto(SheetView *view, int row, int column, const QString &keys)
    {
        view->setFocus();
        view->goTo(row, column);
        typeKeys(keys);
    }
    static Class_Person stored(const QString &chtNo)
    {
        Class_Person patient;
        patient.load(Database(Settings::current().Path_Person), {chtNo});
        return patient;
    }
    static Class_Asks claimOf(const QString &chtNo, const QString &ymd)
    {
        Class_Asks claim;
        claim.load(Database(monthPath(Settings::current().Path_DayAsk, ymd)), ymd, chtNo);
        return claim;
    }
    static QString lastOrder(const QString &chtNo, const QString &ymd)
    {
        Class_Slip slip;
        slip.load(Database(monthPath(Settings::current().Path_Chart, ymd)), ymd, chtNo);
        const SlipLine &last = slip.Lines.back();
        return QString("%1 %2").arg(last.Rec_Codes).arg(last.Rec_Dos);
    }
    // Car insurance from January 20 to February 10.
    void storeStay()
    {
        ClaimClinic::admit("874", 2, "20260120", "20260210", "202602");
        for (const char *ymd : {"20260127", "20260203"})
            ClaimClinic::store(
                {{.chtNo = "874", .ymd = ymd, .insurance = InsuranceClass::CarOut, .insurerKind = 7}});
    }

private slots:
    void initTestCase() { Theme::apply(*qApp); }
    void init()
    {
        clinic.emplace();
        VisitClinic::visit("12845", "20260203", {"J20.9"}, {"기침, 누런 가래", "AMBR", "DICL"});
        VisitClinic::visit("12845", "20260213", {"J20.9"}, {"AMBR"});
        VisitClinic::visit("1195", "20260210", {"I10"}, {"AMLO"});
        clinic->start("claims");
        said();
        start();
    }
    void cleanup()
    {
        window.reset();
        clinic.reset();
    }

    void aClaimIsCorrectedAndItsStatementFollowsWhenOpenedAgain()
    {
        readList();
        QCOMPARE(rowsOf(*screen, "AskHapSp").first(2), (QStringList{"명세서 건수|3|0|3", "인원수|2|0|2"}));
        open("12845");
        QCOMPARE(day(), "20260203");
        QVERIFY(window->windowTitle().contains("보호자:"));
        keepPicture(&*window, "review-slip");
        const QStringList sums = rowsOf(*screen, "sums");
        const float before = claimOf("12845", "20260203").Rec_Tot;

        typeInto(find<frmChtSlip>()->view(), 4, OrderColumn::Dose, "1,5");
        key(Qt::Key_Insert);
        find<QTabWidget>("SumTab")->setCurrentIndex(1);
        QCOMPARE(find<QTabWidget>("SumTab")->currentIndex(), 0);
        QVERIFY(!said().contains("저장 완료"));
        key(Qt::Key_Escape);
        typeInto(find<frmChtSlip>()->view(), 4, OrderColumn::Dose, "4"); // without Enter
        key(Qt::Key_F6);
        typeKeys("down|i10|enter");
        key(Qt::Key_Insert);
        QCOMPARE(said(), "저장 완료");
        QCOMPARE(claimOf("12845", "20260203").Diseases.back().Rec_DisCode, "I10");
        QVERIFY(claimOf("12845", "20260203").Rec_Tot > before);
        QCOMPARE(rowsOf(*screen, "sums"), sums);

        key(Qt::Key_A, Qt::ControlModifier);
        key(Qt::Key_Space);
        QVERIFY(list()->hasFocus());
        QVERIFY(rowsOf(*screen, "sums") != sums);
        auto *pages = find<QTabWidget>("SumTab");
        QTRY_COMPARE(pages->geometry().right(), find<DayStrip>()->geometry().right());
        keepPicture(&*window, "review-statement");
        pages->setCurrentIndex(2);
        keepPicture(&*window, "review-form");
        key(Qt::Key_S, Qt::ControlModifier);
        QVERIFY(find<frmChtSlip>()->view()->hasFocus());
    }

    void aVisitAddedOnAHolidayHasItsSurcharge()
    {
        QVERIFY(LoadHolidays()); // as the program does before its window
        readList();
        open("12845");
        clickDay(17); // New Year, a Tuesday
        typeInto(find<frmChtSlip>()->view(), 2, OrderColumn::Code, "ambr|enter");
        key(Qt::Key_Insert);
        QCOMPARE(said(), "저장 완료");
        QCOMPARE(int(claimOf("12845", "20260217").Rec_ChoJe_Bun), int(VisitKind::ReturnHoliday));

        PrintCatcher printer;
        inBar("명세서출력")->trigger();
        QVERIFY(said().startsWith("2026-02-17 진료가 List를 만든 뒤에"));
        QVERIFY(printer.printed.isEmpty());
        readList();
        goTo("12845");
        inBar("명세서출력")->trigger();
        QCOMPARE(printer.printed.size(), 1);
    }

    void aClickBesideTheDayIsNoVisit()
    {
        readList();
        open("12845");
        clickDay(14);
        key(Qt::Key_Insert);
        QCOMPARE(said(), "2026-02-14에는 진료가 없습니다. 새 진료로 저장할까요?");
        QVERIFY(!claimOf("12845", "20260214").Finded);

        clinic->prompts.answers = {Answer::Yes};
        key(Qt::Key_Insert);
        QVERIFY(said().endsWith("|저장 완료"));
        key(Qt::Key_Insert);
        QCOMPARE(said(), "저장 완료");
    }

    void whatIsNotSavedIsAskedAbout()
    {
        readList();
        open("12845");
        typeKeys("AMLO|enter");
        open("1195");
        emit inBar("<" + Settings::departments()[0] + ">")->menu()->actions()[1]->triggered();
        QVERIFY(!window->close());
        QCOMPARE(said().count("저장하지 않고 넘어갈까요?"), 3);
        QCOMPARE(number(), "12845");
        QCOMPARE(Settings::atWork(), 1);

        clinic->prompts.answers = {Answer::Yes, Answer::Yes};
        key(Qt::Key_Escape);
        QVERIFY(said().startsWith("화면심사를 종료 합니다|"));
        QVERIFY(!inBar("명세서출력"));
    }

    void aListKeepsItsMonthAndGoesOnTomorrow()
    {
        readList();
        choose(*screen, "MMCombo", "01 월");
        find<QComboBox>("KwaCombo")->setCurrentIndex(1);
        open("1195");
        QCOMPARE(day(), "20260210");
        press(*screen, "List 저장");
        QCOMPARE(said(), "저장 완료");

        start();
        clinic->prompts.answers = {Answer::Yes};
        key(Qt::Key_F3);
        QVERIFY(said().endsWith("Loading 할까요?"));
        QCOMPARE(list()->sheet()->fill(1, ClaimListView::Name), Fill::NoteYellow);
        QCOMPARE(list()->sheet()->fill(2, ClaimListView::Name), Fill::None);
        key(Qt::Key_Return);
        QCOMPARE(number(), "12845");

        QVERIFY(writeLines(ReviewList{1, "202602"}.path(), {"damaged"}));
        clinic->prompts.answers = {Answer::Yes};
        key(Qt::Key_F3);
        QVERIFY(said().endsWith("List를 새로 만듭니다.|Loading 완료!"));
        QCOMPARE(list()->claims().size(), 3);
    }

    void aMarkedDayOpensInItsOwnMonth()
    {
        storeStay();
        readList();
        QVERIFY(rowsOf(*screen, "Sp_Inf_List").contains("2026-02"));
        open("874");
        QCOMPARE(day(), "20260127");
        for (const auto &[clicked, opened] :
             {std::pair{5, "20260105"}, {3, "20260203"}, {30, "20260203"}, {27, "20260127"}}) {
            clickDay(clicked);
            QCOMPARE(day(), opened);
        }
    }

    void theActiveRowIsPrintedFromWhatIsStored()
    {
        PrintCatcher printer;
        storeStay();
        readList();
        open("12845");
        goTo("1195");
        inBar("명세서출력")->trigger();
        const QStringList texts = printer.printed.at(0).printout.texts(1);
        QVERIFY(texts.contains("임건우") && texts.contains("I10") && !texts.contains("J20.9"));

        goTo("874");
        clinic->prompts.inputs = {"0", "7"};
        for (const int prints : {0, 1}) {
            inBar("명세서출력")->trigger();
            QCOMPARE(printer.raw.size(), prints);
        }
        said();
        QVERIFY(QFile::remove(Paths::database(monthPath(Settings::current().Path_DayAsk, "20260127"))));
        inBar("명세서출력")->trigger();
        QVERIFY(said().endsWith("명세서를 출력하지 않습니다."));

        list()->findChild<QMenu *>()->actions().first()->trigger();
        QCOMPARE(said(), "청구리스트 출력 완료");
        QVERIFY(printer.printed.at(1).printout.texts(1).contains("12845"));
    }

    void aClaimGoesOnWithoutItsDeletedVisits()
    {
        PrintCatcher printer;
        storeStay();
        readList();
        Database(monthPath(Settings::current().Path_DayAsk, "20260127"), Database::Shared)
            .run("delete from {ask_head}");
        open("874");
        QCOMPARE(day(), "20260203");
        QCOMPARE(rowsOf(*screen, "Sp_SanHead"),
                 QStringList{"2026-01-27 진료는 List를 만든 뒤에 삭제되었습니다."});
        clinic->prompts.inputs = {"1"};
        inBar("명세서출력")->trigger();
        QCOMPARE(printer.raw.size(), 1);

        open("1195");
        clinic->prompts.answers = {Answer::Yes, Answer::Yes};
        press(*screen, "챠트삭제");
        open("1195");
        key(Qt::Key_Insert);
        QCOMPARE(day(), "");
        QVERIFY(!claimOf("1195", "20260210").Finded);
    }

    void anotherDepartmentsListTakesTheScreenThere()
    {
        readList();
        open("1195");
        find<QComboBox>("KwaCombo")->setCurrentIndex(1);
        readList();
        QVERIFY(inBar("<" + Settings::departments()[1] + ">"));
        QCOMPARE(day(), "");
        QCOMPARE(rowsOf(*screen, "lines"), QStringList());
        QVERIFY(list()->claims().isEmpty());
    }

    void aVisitTakesThePanesInsuranceButTheRecordOnlyByItsButton()
    {
        readList();
        open("1195");
        auto *insurances = find<SheetView>("SpreadJohap");
        typeInto(insurances, 1, 1, "202602|enter|3010000|enter");
        key(Qt::Key_Insert);
        press(*screen, "신상 수정");
        QCOMPARE(said().count("1번째 보험의 증 발행일을 확인하세요."), 2);

        typeInto(insurances, 1, 1, "20240101|enter"); // the day of the other one
        key(Qt::Key_Insert);
        QCOMPARE(said(), "1번째 보험의 증 발행일을 확인하세요.");

        typeInto(insurances, 1, 1, "20260201|enter");
        key(Qt::Key_Insert);
        QCOMPARE(said(), "저장 완료");
        QCOMPARE(claimOf("1195", "20260210").Rec_JoHap_Code, "3010000");
        QCOMPARE(stored("1195").Rec_JoHap_Code(5), "2200");

        Class_Person atReception = stored("1195");
        InsuranceSlots newCard(atReception);
        newCard.enter({"20260301", "2200"});
        newCard.into(atReception);
        atReception.store(Database(Settings::current().Path_Person, Database::Shared));
        press(*screen, "신상 수정");
        QCOMPARE(said(), "환자신장 저장 완료");
        const InsuranceSlots all(stored("1195"));
        QCOMPARE(all(3).from + all(4).from + all(5).from, "202401012026020120260301");
        QCOMPARE(all(4).insurerName, "가온시청 의료급여");
    }

    void behindACorrectionTheNextPatientsNumberIsTyped()
    {
        readList();
        typeKeys("12845|enter|ECG|enter");
        key(Qt::Key_Insert);
        typeKeys("1195|enter");
        QCOMPARE(number() + ' ' + day(), "1195 20260210");
        typeKeys("CBC|enter");
        key(Qt::Key_Insert);
        QCOMPARE(said(), "저장 완료|저장 완료");
        QCOMPARE(lastOrder("12845", "20260203"), "ECG 1");
        QCOMPARE(lastOrder("1195", "20260210"), "CBC 1");

        press(*screen, "신상 수정");
        QCOMPARE(said(), "환자신장 저장 완료");
        find<QTabWidget>("SumTab")->setCurrentIndex(1); // the statement, in which nothing is typed
        typeKeys("12845|enter|CBC|enter");
        key(Qt::Key_Insert);
        QCOMPARE(said(), "저장 완료");
        QCOMPARE(lastOrder("12845", "20260203"), "CBC 1");

        auto *errors = find<ErrorList>();
        emit errors->chosen(1, "1195", QDate(2026, 2, 10));
        find<QLineEdit>("name")->setFocus(Qt::TabFocusReason);
        typeKeys("TSH|enter");
        key(Qt::Key_Insert);
        QVERIFY(said().contains("'임건우' → 'TSH'"));
        typeKeys("임건우|enter");
        key(Qt::Key_Insert);
        QCOMPARE(said(), "저장 완료");
        QVERIFY(errors->isAncestorOf(QApplication::focusWidget())); // at the next error

        choose(*screen, "MMCombo", "01 월"); // nobody came
        readList();
        typeKeys("1195|enter|CBC");
        press(*screen, "신상 수정");
        QVERIFY(said().contains("'임건우' → 'CBC'"));
        QCOMPARE(stored("1195").Rec_Name, "임건우");
        typeKeys("임건욱|enter");
        clinic->prompts.answers = {Answer::Yes};
        press(*screen, "신상 수정");
        QCOMPARE(stored("1195").Rec_JoHap_PNm(5), "임건욱"); // he is insured himself
    }

    void aNumberWithoutABirthdayIsRefused()
    {
        readList();
        open("1195");
        auto *id = find<MaskField>();
        const QString known = id->value();
        const auto retype = [&](const QString &digits) {
            id->setFocus();
            id->selectAll();
            typeKeys(digits);
            key(Qt::Key_Insert);
            return said();
        };
        QCOMPARE(retype("5813311234567"), "주민번호의 생년월일을 확인하세요.");
        press(*screen, "신상 수정");
        QCOMPARE(said(), "주민번호의 생년월일을 확인하세요.");
        QCOMPARE(claimOf("1195", "20260210").Rec_JuMin, known);
        QCOMPARE(retype("58033112345675803311234567"), "저장 완료");
        QCOMPARE(claimOf("1195", "20260210").Rec_JuMin, "5803311234567");
        QCOMPARE(stored("1195").Rec_Id, known);
    }

    void anEarlierVisitRepeatsFromTheListThatIsShown()
    {
        typeKeys("12845|enter");
        find<frmChtSlip>()->findChild<DateField *>()->setFocus(Qt::TabFocusReason);
        typeKeys("20260120");
        auto *slip = find<frmChtSlip>()->view();
        typeInto(slip, Orders::first, OrderColumn::Code, "+13|enter");
        QCOMPARE(slip->sheet()->text(Orders::first, OrderColumn::Code), "AMBR");
    }

    void aNumberWithoutEnterNeverOverwritesARecord()
    {
        typeKeys("12845|enter");
        QCOMPARE(day(), "");
        const auto store = [this](const QString &chtNo) {
            find<QLineEdit>("chtNo")->setFocus(Qt::TabFocusReason);
            typeKeys(chtNo + "|tab|새환자");
            press(*screen, "신상 수정");
        };
        store("1195");
        QCOMPARE(said(), "");
        QCOMPARE(find<QLineEdit>("name")->text(), "임건우");
        QCOMPARE(stored("1195").Rec_Name, "임건우");

        store("99001");
        QCOMPARE(said(), "환자신장 저장 완료");
        const Class_Person added = stored("99001");
        QCOMPARE(added.Rec_Name.text() + added.Rec_Addr1.text() + added.Rec_JoHap_Code(5).text(), "새환자");
    }
};

QTEST_MAIN(ReviewScreenTest)
#include "reviewscreen.moc"
