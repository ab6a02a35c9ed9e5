#include "foundation/dialogs/frmPassword.h"
#include "foundation/printoptions.h"
#include "look/fields.h"
#include "look/tests/keeppicture.h"
#include "look/tests/typing.h"
#include "look/theme.h"
#include "payment/panes/frmSuNapSearch.h"
#include "payment/panes/paperview.h"
#include "payment/panes/refundpanel.h"
#include "payment/panes/statuspanel.h"
#include "payment/receipts/receiptstore.h"
#include "payment/tests/paymentclinic.h"
#include "platform/tests/printcatcher.h"

#include <QHeaderView>
#include <QTabWidget>

using namespace InsuranceClass;

static const QString today = "20260316";

// The window, opened with the patient on screen or with nobody, in a clinic with some visits.
class Desk : public PaymentClinic
{
public:
    Desk()
    {
        close({"20260302", GeneralOut, 11483, 11483, 12480, 1000});
        close({today, InsuredOut, 12340, 3700, 4700, 1000, 700});
        close({.ymd = today, .total = 30000, .share = 9000, .billed = 9000, .chtNo = "78", .name = "김철수"});
        set(Setting::ListsOwnDepartment, "YES");
    }

    void open(frmSuNapSearch::Panel panel, const Selection &patient = onForm())
    {
        window.emplace(patient);
        window->start(panel);
        window->show();
        QVERIFY(QTest::qWaitForWindowActive(&*window));
    }
    void turnTo(frmSuNapSearch::Panel panel) { panels()->setCurrentIndex(panel); }
    QTabWidget *panels() { return window->findChild<QTabWidget *>(); }
    void press(const QString &text)
    {
        for (QAbstractButton *button : window->findChildren<QAbstractButton *>())
            if (button->text() == text && button->isVisible()) return button->click();
        QFAIL(qPrintable(text));
    }
    void fill(QWidget *field, const QString &text)
    {
        field->setFocus();
        QTest::keyClick(field, Qt::Key_A, Qt::ControlModifier);
        type(text);
    }
    template <class Widget> Widget *named(const char *name) { return window->findChild<Widget *>(name); }
    template <class Panel> SheetView *grid()
    {
        return window->findChild<Panel *>()->template findChild<SheetView *>();
    }
    QString said() { return prompts.asked.isEmpty() ? QString() : prompts.asked.takeLast().text; }

    std::optional<frmSuNapSearch> window;
};

class PaymentWindow : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { Theme::apply(*qApp); }

    void thePasswordLetsInWhateverItsCase_data()
    {
        QTest::addColumn<QString>("keys");
        QTest::addColumn<QString>("picked");
        QTest::newRow("right") << "OPEN1\r"
                               << "77 20260316";
        QTest::newRow("wrong") << "open2\r"
                               << "";
        QTest::newRow("Esc") << "open1\x1b"
                             << "";
    }
    void thePasswordLetsInWhateverItsCase()
    {
        QFETCH(QString, keys);
        Desk desk;
        desk.set(Setting::LedgerPassword, "open1");
        QTimer user;
        connect(&user, &QTimer::timeout, [&] {
            QWidget *modal = qApp->activeModalWidget();
            if (!modal || !modal->isActiveWindow() || !qApp->focusWidget()) return;
            if (qobject_cast<frmPassword *>(modal)) return type(std::exchange(keys, {}));
            auto *list = modal->findChild<StatusPanel *>()->findChild<SheetView *>();
            for (const int row : {1, 3}) { // the sums are nobody's
                list->goTo(row, 1);
                QTest::keyClick(list, Qt::Key_Return);
            }
        });
        user.start(10);
        const std::optional<PaymentRow> row = frmSuNapSearch::open(nullptr, {}, frmSuNapSearch::Status, {});
        QTEST(row ? row->chtNo + ' ' + row->ymd : QString(), "picked");
    }

    // Who looks into it and types on doesn't wait until it is there.
    void keysTypedBeforeItIsThereReachIt()
    {
        Desk desk;
        QLineEdit below;
        below.show();
        QVERIFY(QTest::qWaitForWindowActive(&below));
        QTimer::singleShot(1, &below, [&] {
            for (const Qt::Key key : {Qt::Key_Escape, Qt::Key_6, Qt::Key_0})
                QTest::keyClick(below.windowHandle(), key);
        });
        QTimer::singleShot(2000, &below, [] {
            if (QWidget *open = QApplication::activeModalWidget()) open->close();
        });
        frmSuNapSearch::open(nullptr, {}, frmSuNapSearch::Status, {});
        QTRY_COMPARE(below.text(), "60");
    }

    void theListFollowsItsFilters()
    {
        Desk desk;
        desk.set(Setting::ListsOwnDepartment, "");
        desk.deposit(today, "79", "박입원", 500000);
        desk.open(frmSuNapSearch::Refunds, {});
        QCOMPARE(desk.said(), "진료과를 수납현황에서 정한신후 다시 시도하세요");
        QCOMPARE(desk.panels()->currentIndex(), frmSuNapSearch::Status);
        const Sheet *list = desk.grid<StatusPanel>()->sheet();
        QCOMPARE(list->text(1, StatusList::Received), "512,700");
        QTest::mouseDClick(desk.panels()->cornerWidget(Qt::TopLeftCorner), Qt::LeftButton);
        QCOMPARE(list->text(1, StatusList::Received), "513,700");
        QHeaderView *titles = desk.grid<StatusPanel>()->horizontalHeader();
        QTest::mouseDClick(titles->viewport(), Qt::LeftButton, {},
                           {titles->sectionPosition(StatusList::Name - 1) + 20, 10});
        QCOMPARE(list->text(StatusList::firstRow, StatusList::Name), "김철수");
        QVERIFY(desk.window->width() <= 1366 && desk.window->height() <= 720);
        keepPicture(&*desk.window, "payment-status");

        DateField *from = desk.window->findChild<StatusPanel *>()->findChild<DateField *>();
        desk.fill(from, "20260230");
        desk.press("다시 읽어오기");
        desk.turnTo(frmSuNapSearch::Receipts);
        QVERIFY(from->property("wrong").toBool() && from->isVisible());
        desk.fill(from, "20260228\r\r");
        QCOMPARE(list->text(1, StatusList::Name), "4");

        desk.turnTo(frmSuNapSearch::Receipts);
        desk.press("다시  계산");
        QVERIFY(desk.said().startsWith("여러 환자"));
        desk.press("4번 양식");
        desk.press("저장");
        QCOMPARE(desk.said(), "저장할 영수증이 없습니다.");
    }

    void onlyWhatWasPricedForThePatientOnScreenIsRefunded()
    {
        Desk desk;
        const auto calculate = [&desk](const Selection &patient) {
            desk.open(frmSuNapSearch::Status, patient);
            desk.fill(qApp->focusWidget(), "77");
            desk.turnTo(frmSuNapSearch::Refunds);
            desk.grid<RefundPanel>()->goTo(1, Ledger::Marked);
            type("1");
            desk.press("환불 계산하기");
        };
        Selection other = desk.onForm();
        other.ChtNo = "78";
        calculate(other);
        QVERIFY(desk.said().startsWith("환불은 신상 화면에"));
        calculate(desk.onForm(GeneralOut));
        QCOMPARE(desk.said(), "보험구분을 확인 하세요.");
        const Database list(Settings::current().Path_List + "2026", Database::Shared);
        list.run("update {list} set sw2 = 0 where Ymd = '20260302'");
        calculate(desk.onForm());
        QVERIFY(desk.said().startsWith("수납확인이 되지 않은 진료 : 2026-03-02"));
        QCOMPARE(desk.named<QLineEdit>("refund")->text(), "0");
        list.run("update {list} set sw2 = 1");

        calculate(desk.onForm());
        auto *amount = desk.named<QLineEdit>("refund");
        QCOMPARE(desk.named<QLabel>("owed")->text() + ' ' + amount->text(), "4,440 8,040");
        keepPicture(&*desk.window, "payment-refund");
        for (const char *wrong : {"8ooo", "80400"}) {
            desk.fill(amount, wrong);
            desk.press("환 불 저 장");
        }
        desk.fill(amount, "8000");
        desk.grid<RefundPanel>()->setFocus();
        type("0");
        desk.press("환 불 저 장");
        QCOMPARE(int(desk.row(today).Rec_HPrice), 0);

        type("1\r\r8,000\r");
        QVERIFY(desk.prompts.asked.isEmpty());
        auto &keepPatient = desk.window->findChild<RefundPanel *>()->keepPatient;
        const auto keeps = std::exchange(keepPatient, [] { return false; });
        type("\r");
        QVERIFY(desk.said().startsWith("신상을 저장하지 못하여"));
        QCOMPARE(int(desk.row(today).Rec_HPrice), 0);
        keepPatient = keeps;
        type("\r\r");
        QCOMPARE(desk.prompts.texts(), {"환불 완료"});
        QCOMPARE(desk.grid<RefundPanel>()->sheet()->text(2, Ledger::Refunded), "8,000");

        Desk::close({"20260228", GeneralOut, 11483, 11483, 12480, 1000});
        calculate(desk.onForm());
        desk.press("환 불 저 장");
        QCOMPARE(desk.said(), "환불 완료\n그 달을 이미 청구했으면 다시 계산하여 누락청구하세요.");
    }

    void todaysDebtsAreShownWhateverIsListed()
    {
        Desk desk;
        desk.open(frmSuNapSearch::Status);
        desk.fill(desk.window->findChild<StatusPanel *>()->findChildren<DateField *>()[1], "20260310");
        desk.turnTo(frmSuNapSearch::Refunds);
        QCOMPARE(desk.named<QLineEdit>("unpaid")->text(), "700");
        desk.fill(desk.named<QLineEdit>("paidIn"), "2x");
        desk.press("미수금 저장");
        QCOMPARE(desk.named<QLabel>("debt")->text(), "700");
        desk.fill(desk.named<QLineEdit>("paidIn"), "2000");
        desk.press("미수금 저장");
        QVERIFY(desk.said().startsWith("미수입금 2,000원이 지금까지의 미수금 700원보다"));
        QCOMPARE(desk.named<QLabel>("debt")->text(), "700");
        type("200"); // over the refused amount
        desk.press("미수금 저장");
        QCOMPARE(desk.named<QLabel>("debt")->text(), "500");
    }

    // Certificates in a row: the next patient's number, and no second one of this patient.
    void aDigitAfterAReceiptBeginsTheNextNumber()
    {
        Desk desk;
        PrintCatcher printers;
        desk.open(frmSuNapSearch::Receipts);
        type("\r78\r");
        QCOMPARE(printers.printed.size(), 1);
        const Sheet *list = desk.grid<StatusPanel>()->sheet();
        QVERIFY(desk.grid<StatusPanel>()->isVisible());
        QCOMPARE(list->text(StatusList::firstRow, StatusList::Name), "김철수");
    }

    void aReceiptIsStoredPrintedFoundAndDeleted()
    {
        Desk desk;
        PrintCatcher printers;
        desk.open(frmSuNapSearch::Receipts);
        const QList<PaperView *> forms = desk.window->findChildren<PaperView *>();
        const auto formWith = [&](int rows) {
            return *std::find_if(forms.begin(), forms.end(),
                                 [=](auto *view) { return view->sheet()->rows() == rows; });
        };
        PaperView *certificate = formWith(31), *receipt = formWith(45);
        certificate->setFocus();
        certificate->goTo(9, 7);
        type("0\r");
        QCOMPARE(certificate->sheet()->text(23, 6) + ' ' + certificate->sheet()->text(23, 7), "16,480 4,000");
        keepPicture(&*desk.window, "payment-certificates");

        desk.press("4번 양식");
        desk.press("영수증 출력");
        QCOMPARE(NextDailySerial(Clock::today()), 1);
        Receipt ward = Receipt::blank(Receipt::Inpatient, "79");
        SaveReceipt(ward); // takes the number that this sheet shows
        desk.prompts.answers = {Answer::Yes, Answer::No};
        desk.press("저장");
        desk.press("저장");
        QCOMPARE(receipt->sheet()->text(9, 7), "20260316-002");
        QCOMPARE(printers.printed.size(), 2);
        QVERIFY(printers.printed[1].printout.texts(1).contains("20260316-002"));
        keepPicture(&*desk.window, "payment-receipt");

        desk.press("다시  계산");
        QCOMPARE(receipt->sheet()->text(9, 7), "20260316-003");
        SheetView *issued = receipt->parentWidget()->findChildren<SheetView *>().last();
        QCOMPARE(issued->sheet()->rows(), 1);
        desk.prompts.asked.clear();
        desk.press("삭제");
        QVERIFY(desk.prompts.asked.isEmpty());
        QTest::mouseClick(issued->viewport(), Qt::LeftButton, {}, {20, 10});
        QCOMPARE(receipt->sheet()->text(9, 7) + ' ' + receipt->sheet()->text(17, 8), "20260316-002 4,000");
        desk.prompts.answers = {Answer::Ok};
        desk.press("삭제");
        QCOMPARE(desk.said(), "삭제할까요?\n\n환자성명 : 홍길동\n발행일자 : 2026-03-16");
        QCOMPARE(issuedReceipts(Clock::today(), Clock::today()).size(), 1);

        desk.press("수기");
        desk.window->close();
        QCOMPARE(IniRead("영수증", "수기"), "");
        desk.window->show();
        QTest::keyClick(&*desk.window, Qt::Key_Escape);
        desk.open(frmSuNapSearch::Receipts);
        QVERIFY(desk.window->findChild<ReceiptView *>()->isVisible());
        QCOMPARE(IniRead("영수증", "수기"), "1");
    }
};

QTEST_MAIN(PaymentWindow)
#include "paymentwindow.moc"
