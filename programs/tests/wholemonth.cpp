#include "boards/frmBoard.h"
#include "chart/claims/frmChtAskSimsa.h"
#include "chart/close/frmPrice.h"
#include "claims/files/tests/claimwindows.h"
#include "claims/files/tests/masterclinic.h"
#include "claims/shell/MDIAsk.h"
#include "foundation/dialogs/tests/login.h"
#include "foundation/texts.h"
#include "inpatient/admissionsheet.h"
#include "inpatient/frmMidCalc.h"
#include "look/fields.h"
#include "payment/panes/frmSuNapSearch.h"
#include "payment/panes/paperview.h"
#include "payment/panes/statuspanel.h"
#include "payment/receipts/receiptstore.h"
#include "platform/tests/printcatcher.h"
#include "programs/tests/twowindows.h"
#include "reception/shell/tests/newpatient.h"
#include "visit/panes/errorlist.h"
#include "visit/panes/frmChtSlip.h"
#include "waiting/paymentlist.h"

#include <QMenuBar>
#include <QTabWidget>

// March 2026 at the sample clinic, from the first key at the desk to the insurer's files. 홍길동 comes twice,
// 안채원 lies in the ward for two days. For each step its program is started anew on its own workstation, so
// whatever the next one knows was stored.
//
// The amounts are worked out by hand from clinic/rates.tsv and items.tsv. A point is 96.4 won, a fee is
// rounded to tens, procedures bear 15 percent more, and the desk asks for whole hundreds.
//
//     16th   first visit 194.7 points 18,770, ESR 9.7 points 940 + 141     19,851   30 percent    5,900
//     17th   ward 148.2 + 286.4 points                                     41,900   20 percent    8,300
//     18th   ward again                                          together  83,800                16,700
//     19th   return visit 139.2 points, less than 15,000                   13,420   flat          3,000
//            and once the dressing counts, 52.34 points 5,050 + 758        19,228   30 percent    5,768

namespace
{
const QString outpatient = "13308", inpatient = "5093";

// ---- the workstations

struct LoggedIn {
    SignOn signOn;
    PromptScript prompts;
    PrintCatcher printer;

    explicit LoggedIn(Selection::Program program) { logIn(signOn, program); }
    // Since it was last asked.
    QStringList said()
    {
        const QStringList texts = prompts.texts();
        prompts.asked.clear();
        return texts;
    }
    void expectPrinted(const QStringList &texts) const
    {
        QStringList printed;
        for (const PrintCatcher::Page &page : printer.printed)
            for (const QString &text : page.printout.texts(1)) printed += text.trimmed();
        for (const QString &text : texts) QVERIFY2(printed.contains(text), qPrintable(text));
    }
};

template <class Main, Selection::Program program> struct Running : LoggedIn, SmallScreen<Main> {
    Running() : LoggedIn(program) {}

    // Acts in the dialog that a key opens.
    template <class Dialog> void on(QKeyCombination key, const std::function<void(Dialog &)> &act)
    {
        inNext<Dialog>([key] { press(key); }, act);
        this->toFront();
    }
    // The keys go to the patient's row of a list.
    int goToPatient(const QString &list, int column, const QString &chtNo)
    {
        SheetView *view = this->grid(list);
        const int row = int(textsOf(view, column).indexOf(chtNo)) + 1;
        if (!row) qFatal("%s is not in %s", qUtf8Printable(chtNo), qUtf8Printable(list));
        view->setFocus();
        view->goTo(row, 1);
        return row;
    }
};

struct Desk : Running<MdiPerson, Selection::Reception> {
    void find(const QString &chtNo)
    {
        press(Qt::Key_Home);
        typeFields(chtNo);
    }
    // Ticks the patient off. What the list asked of him, and what he still owes.
    QStringList collect(const QString &chtNo)
    {
        const int row = goToPatient("수납확인", PaymentList::ChartNo, chtNo);
        const Sheet &list = *grid("수납확인")->sheet();
        const QStringList amounts{list.text(row, PaymentList::Amount),
                                  list.text(row, PaymentList::Outstanding)};
        press(Qt::Key_Space);
        return list.checked(row, PaymentList::Paid) ? amounts : QStringList();
    }
};

struct Doctor : Running<MdiChart, Selection::Chart> {
    Doctor() { start(); }
    void call(const QString &chtNo)
    {
        goToPatient("대기자", WaitingList::ChartNo, chtNo);
        press(Qt::Key_Return);
    }
    // Closes the visit and prints. The amount goes into the field so many before that of what is received.
    void closeWith(int fieldsBack, const QString &amount)
    {
        on<frmPrice>(Qt::Key_Insert, [&](frmPrice &) {
            press(Qt::Key_Backtab, fieldsBack);
            typeFields(amount);
            press(Qt::Key_Insert);
        });
    }
    enum { PaidIn = 1, LeftUnpaid };
};

struct Clerk : Running<MDIAsk, Selection::Claims> {
    QWidget &open(Qt::Key key)
    {
        QTest::keyClick(this, key, Qt::ControlModifier);
        return *findChild<QTabWidget *>()->currentWidget();
    }
    // Down through the menu that is open.
    void pick(const QStringList &entries)
    {
        for (const QString &entry : entries) {
            auto *menu = qobject_cast<QMenu *>(QApplication::activePopupWidget());
            QVERIFY2(menu, qPrintable(entry));
            const QAction *wanted = actionIn(*menu, entry);
            for (qsizetype left = menu->actions().size(); left && menu->activeAction() != wanted; --left)
                QTest::keyClick(menu, Qt::Key_Down);
            QTest::keyClick(menu, Qt::Key_Return);
        }
        activateWindow(); // without a window manager the menu keeps the keys
        QCoreApplication::processEvents();
        QVERIFY(QTest::qWaitForWindowActive(this));
    }
    void pickInBar(const QString &menu, const QStringList &entries)
    {
        QTest::mouseClick(menuBar(), Qt::LeftButton, {},
                          menuBar()->actionGeometry(actionIn(*menuBar(), menu)).center());
        pick(entries);
    }

private:
    static QAction *actionIn(const QWidget &menu, const QString &text)
    {
        for (QAction *action : menu.actions())
            if (action->text().startsWith(text)) return action;
        qFatal("no menu entry %s", qUtf8Printable(text));
    }
};

// ---- the money

// Total, the patient's share and the claim.
using Amounts = QList<qint64>;

// As a claim has them: its total and the patient's share are cut to tens.
Amounts ofStoredVisits(const QString &chtNo, const QStringList &days)
{
    double total = 0, share = 0;
    for (const QString &ymd : days) {
        Class_Asks visit;
        visit.load(Database(monthPath(Settings::current().Path_DayAsk, ymd)), ymd, chtNo);
        total += visit.Rec_Tot;
        share += visit.Rec_Bu;
    }
    const qint64 cutTotal = qint64(total) / 10 * 10, cutShare = qint64(share) / 10 * 10;
    return {cutTotal, cutShare, cutTotal - cutShare};
}

// Three numbers of one width, one after the other.
Amounts inRecord(const QByteArray &record, int first, int width)
{
    Amounts amounts;
    for (int i = 0; i < 3; ++i, first += width) amounts += at(record, first, first + width - 1).toLongLong();
    return amounts;
}

// Of the whole file.
Amounts inViewersHeader(const QWidget &viewer)
{
    const SheetView *header = viewer.findChild<SheetView *>("header");
    const qsizetype sums = textsOf(header).indexOf("01.계");
    Amounts amounts;
    for (const int column : {3, 4, 5}) amounts += textsOf(header, column).value(sums).toLongLong();
    return amounts;
}

Amounts inViewersStatement(const QWidget &viewer)
{
    const SheetView *statement = viewer.findChild<SheetView *>("general");
    Amounts amounts;
    for (const char *label : {"요양급여비용총액", "본인일부부담금", "청구액"})
        amounts += textsOf(statement, 2).value(textsOf(statement).indexOf(label)).remove(',').toLongLong();
    return amounts;
}

const QStringList openDays{"20260316", "20260317", "20260318", "20260319"};

// The cash of each day: whole bills, and of the ward its deposits alone.
QList<qint64> takingsAt(Desk &desk)
{
    QList<qint64> takings;
    desk.on<frmSuNapSearch>(Qt::Key_F3, [&](frmSuNapSearch &window) {
        auto *status = window.findChild<StatusPanel *>();
        press(*status, "외래만");
        for (const QString &ymd : openDays) {
            status->findChild<DateField *>()->setFocus(Qt::TabFocusReason);
            typeFields(ymd + '|' + ymd);
            QTest::mouseDClick(window.findChild<QTabWidget *>()->cornerWidget(Qt::TopLeftCorner),
                               Qt::LeftButton);
            takings += qint64(status->findChild<SheetView *>()->sheet()->number(2, StatusList::Received));
        }
        keepPicture(&window, "month-takings");
    });
    return takings;
}

QList<qint64> receiptsOfEachDay()
{
    QList<qint64> sums;
    for (const QString &ymd : openDays) {
        const QDate day = QDate::fromString(ymd, "yyyyMMdd");
        qint64 &sum = sums.emplace_back();
        for (const ReceiptHead &head : issuedReceipts(day, day))
            sum += storedReceipt(head.number())->receipt().toPay;
    }
    return sums;
}
} // namespace

class TestWholeMonth : public QObject
{
    Q_OBJECT

    // ---- a first visit

    void registerHim()
    {
        Desk desk;
        registerNewPatient();
        QCOMPARE(desk.said(), QStringList());
    }

    void sendHimToTheLaboratory()
    {
        Doctor doctor;
        doctor.call(outpatient);
        typeFields("J069|-L0103");
        doctor.run<frmPrice>("hold", [](frmPrice &) { press(Qt::Key_Escape); });
        QCOMPARE(doctor.said(), QStringList());
    }

    void enterHisResult()
    {
        Desk desk;
        desk.on<frmBoard>(Qt::CTRL | Qt::Key_F1, [](frmBoard &board) {
            typeFields("|32"); // he is the first who waits
            press(Qt::Key_Insert);
            QCOMPARE(textsOf(gridWith(board, BoardList::State, "상태"), BoardList::State),
                     QStringList{"완료"});
        });
        QCOMPARE(desk.said(), QStringList());
    }

    void prescribeAndLeaveADebt()
    {
        Doctor doctor;
        doctor.call(outpatient);
        doctor.on<frmBoard>(Qt::CTRL | Qt::Key_F1, [](frmBoard &board) {
            QCOMPARE(textsOf(gridWith(board, 2, "결과"), 2), QStringList{"32"});
        });
        typeFields("AAP5||");
        doctor.prompts.answers = {Answer::No}; // the result is seen
        doctor.closeWith(Doctor::LeftUnpaid, "2000");
        QCOMPARE(doctor.said().size(), 1);
        QVERIFY(!textsOf(doctor.grid("대기자"), WaitingList::ChartNo).contains(outpatient));
        doctor.expectPrinted(
            {"2026/03/16-00001", "A11137881 아세트아미노펜정 500mg", "20260316-001", "19,851", "3,900"});
    }

    void takeWhatHeHas() { QCOMPARE(Desk().collect(outpatient), (QStringList{"3,900", "2,000"})); }

    // ---- a stay

    void admitHer()
    {
        Desk desk;
        desk.find(inpatient);
        press(Qt::Key_Return, 7);
        type("07"); // insured, in the ward
        press(Qt::Key_Insert);
        desk.find(inpatient);
        desk.on<frmMidCalc>(Qt::Key_F7, [](frmMidCalc &ward) {
            typeFields("1|20260317|||||||||202|A");
            QVERIFY(rowsOf(ward, "board").join('\n').contains("202|A|안채원"));
        });
        QCOMPARE(desk.said(), QStringList());
    }

    void chartHerDay(const QString &entries)
    {
        Doctor doctor;
        typeFields(inpatient);
        typeFields(entries);
        doctor.on<frmPrice>(Qt::Key_Insert, [](frmPrice &) { press(Qt::Key_Escape); }); // the ward bills it
        QCOMPARE(doctor.said(), QStringList());
    }
    void chartHerFirstDay() { chartHerDay("J189|WARD||"); }
    void chartHerSecondDay() { chartHerDay("WARD||"); }

    // The patient pays what is open by now, and gets a receipt for it.
    void bill(frmMidCalc &ward, const QString &paidBefore, const QString &open)
    {
        press(ward, "다시 계산하기");
        const QLabel *balance = ward.findChild<QLabel *>("balance");
        QCOMPARE(balance->text(), open);
        auto *ledger = ward.findChild<SheetView *>("ledger");
        ledger->setFocus();
        ledger->goTo(int(textsOf(ledger).indexOf("")) + 1, DepositLedger::Day);
        typeFields(Clock::ymd() + '|' + QString(open).remove(','));
        QCOMPARE(balance->text(), "0");
        enter(ward.findChild<ReceiptView *>(), 15, 8, paidBefore); // ⑥
        press(ward, "영수증 저장");
    }

    void takeHerDeposit()
    {
        Desk desk;
        desk.find(inpatient);
        desk.on<frmMidCalc>(Qt::Key_F7, [this](frmMidCalc &ward) { bill(ward, "0", "8,300"); });
        desk.expectPrinted(
            {"입원(퇴원[   ]중간[ V ]) 진료비 계산서ㆍ영수증", "20260317-001", "41,900", "8,300"});
    }

    void dischargeAndBillHer()
    {
        Desk desk;
        desk.find(inpatient);
        desk.on<frmMidCalc>(Qt::Key_F7, [this](frmMidCalc &ward) {
            typeFields(
                "||20260318||||||||||20260317|20260318|202603|3||"); // and what to claim, when, of whom
            press(Qt::Key_Space);                                    // the patient has left
            QVERIFY(!rowsOf(ward, "board").join('\n').contains("안채원"));
            bill(ward, "8300", "8,400");
            keepPicture(&ward, "month-ward");
        });
        desk.expectPrinted({"입원(퇴원[ V ]중간[   ]) 진료비 계산서ㆍ영수증", "83,800", "16,700", "8,400"});
    }

    // ---- the patient comes again

    void receiveHimAgain()
    {
        Desk desk;
        desk.find(outpatient);
        press(Qt::Key_Insert);
        QCOMPARE(desk.said(), QStringList());
    }

    void dressHisWoundAndForgetToCountIt()
    {
        Doctor doctor;
        doctor.call(outpatient);
        typeFields("T141|DRES|0|");
        doctor.closeWith(Doctor::PaidIn, "2000");
        QCOMPARE(doctor.said(), QStringList());
        doctor.expectPrinted({"20260319-001", "13,420", "5,000"});
    }

    void takeHisBillAndHisDebt() { QCOMPARE(Desk().collect(outpatient), (QStringList{"5,000", "0"})); }

    // ---- the end of the month

    void compareTakingsWithReceipts()
    {
        Desk desk;
        const QList<qint64> takings = takingsAt(desk);
        QCOMPARE(takings, (QList<qint64>{3'900, 8'300, 8'400, 5'000}));
        QCOMPARE(takings, receiptsOfEachDay());
    }

    void runTheGeneralReview()
    {
        Doctor doctor;
        press(Qt::SHIFT | Qt::Key_F2);
        press(*doctor.findChild<frmChtAskSimsa *>(), "보험 심사만");
        QCOMPARE(doctor.said(), QStringList{"일반심사 완료"});
    }

    void correctWhatItFound()
    {
        Clerk clerk;
        QWidget &review = clerk.open(Qt::Key_S);
        clerk.pickInBar("청구에러", {"청구 월", "03월"});
        const SheetView *errors = review.findChild<ErrorList *>()->findChild<SheetView *>();
        QCOMPARE(textsOf(errors, 2), QStringList{"수가,약품 코드 'DRES'의 Dos가 '0'입니다."});
        press(Qt::Key_Return);
        enter(review.findChild<frmChtSlip *>()->view(), 2, OrderColumn::Dose, "1");
        press(Qt::Key_Insert);
        QCOMPARE(clerk.said(), QStringList{"저장 완료"});
        keepPicture(&clerk, "month-correction");
    }

    void buildTheMaster()
    {
        Clerk clerk;
        QWidget &screen = clerk.open(Qt::Key_M);
        press(Qt::Key_Return);
        QContextMenuEvent menuKey(QContextMenuEvent::Keyboard, {}, {});
        QApplication::sendEvent(QApplication::focusWidget(), &menuKey);
        clerk.pick({"전부 넘기기"});
        press(screen, "마스터화일 작성");
        QCOMPARE(clerk.said(), (QStringList{"Loading 완료!", "마스터화일 작성 완료"}));
        QCOMPARE(rowsOf(screen, "leftOut"), QStringList());
    }

    void writeTheFiles()
    {
        Clerk clerk;
        QWidget &screen = clerk.open(Qt::Key_E);
        press(Qt::Key_Return);
        clerk.prompts.inputs = {"1"};
        press(screen, "EDI 작성");
        QCOMPARE(clerk.said().last(), "완료!");
        QCOMPARE(rowsOf(screen, "leftOut"), QStringList());
    }

    // Each file holds one claim: his two visits are one since the correction made both pay a percentage.
    void compareFilesWithVisits()
    {
        const struct {
            QString file, careForm, chtNo, name;
            QStringList days;
            Amounts byHand;
        } claims[] = {
            {"26030001.B01", "1", inpatient, "안채원", {"20260317", "20260318"}, {83'800, 16'760, 67'040}},
            {"26030002.B02", "2", outpatient, "홍길동", {"20260316", "20260319"}, {39'070, 11'720, 27'350}}};
        Clerk clerk;
        QWidget &viewer = clerk.open(Qt::Key_G);
        press(Qt::Key_Up); // last month
        for (const auto &claim : claims) {
            QCOMPARE(ofStoredVisits(claim.chtNo, claim.days), claim.byHand);

            const QList<QByteArray> records =
                rawLines(Paths::real(Setup(Setting::EdiFolder) + '\\' + claim.file));
            QCOMPARE(at(records.value(0), 40, 45).toInt(), 1);
            QCOMPARE(inRecord(records.value(0), 46, 12), claim.byHand);
            QCOMPARE(inRecord(records.value(1), 959, 10), claim.byHand);

            viewer.findChild<QComboBox *>("careForm")->setFocus();
            type(claim.careForm);
            press(viewer, "Open(F3)");
            QCOMPARE(textsOf(viewer.findChild<SheetView *>("statements")), QStringList{claim.name});
            QCOMPARE(inViewersHeader(viewer), claim.byHand);
            QCOMPARE(inViewersStatement(viewer), claim.byHand);
        }
        keepPicture(&clerk, "month-viewer");
    }

    // The list shows a corrected visit with its new bill; the receipts stay what was paid.
    void findTheCorrectionInTheTakings()
    {
        Desk desk;
        QList<qint64> expected = receiptsOfEachDay();
        expected.last() += 5'768 - 3'000;
        QCOMPARE(takingsAt(desk), expected);
    }

private slots:
    void theMoneyAgrees()
    {
        using Month = TestWholeMonth;
        const struct {
            const char *when, *workstation;
            void (Month::*step)();
        } story[] = {
            {"03-16 09:10", "reception", &Month::registerHim},
            {"03-16 09:20", "chart", &Month::sendHimToTheLaboratory},
            {"03-16 09:50", "reception", &Month::enterHisResult},
            {"03-16 10:00", "chart", &Month::prescribeAndLeaveADebt},
            {"03-16 10:05", "reception", &Month::takeWhatHeHas},

            {"03-17 11:00", "reception", &Month::admitHer},
            {"03-17 11:20", "chart", &Month::chartHerFirstDay},
            {"03-17 17:00", "reception", &Month::takeHerDeposit},
            {"03-18 09:30", "chart", &Month::chartHerSecondDay},
            {"03-18 17:00", "reception", &Month::dischargeAndBillHer},

            {"03-19 14:00", "reception", &Month::receiveHimAgain},
            {"03-19 14:10", "chart", &Month::dressHisWoundAndForgetToCountIt},
            {"03-19 14:20", "reception", &Month::takeHisBillAndHisDebt},

            {"03-31 17:30", "reception", &Month::compareTakingsWithReceipts},
            {"04-01 09:10", "chart", &Month::runTheGeneralReview},
            {"04-01 09:30", "claims", &Month::correctWhatItFound},
            {"04-01 10:00", "claims", &Month::buildTheMaster},
            {"04-01 10:10", "claims", &Month::writeTheFiles},
            {"04-01 10:20", "claims", &Month::compareFilesWithVisits},
            {"04-01 11:00", "reception", &Month::findTheCorrectionInTheTakings},
        };
        SampleClinic clinic;
        for (const auto &[when, workstation, step] : story) {
            Clock::setNow(QDateTime::fromString(QString("2026-") + when, "yyyy-MM-dd HH:mm"));
            clinic.start(workstation);
            (this->*step)();
            if (QTest::currentTestFailed()) return;
        }
    }
};

QTEST_MAIN(TestWholeMonth)
#include "wholemonth.moc"
