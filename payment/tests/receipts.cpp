#include "foundation/codes.h"
#include "foundation/printoptions.h"
#include "foundation/tests/sampleclinic.h"
#include "look/tests/keeppicture.h"
#include "look/tests/typing.h"
#include "look/theme.h"
#include "payment/panes/paperview.h"
#include "payment/receipts/billeddays.h"
#include "payment/receipts/receiptform.h"
#include "payment/receipts/receiptstore.h"
#include "payment/receipts/textreceipt.h"
#include "platform/bytetext.h"
#include "platform/paths.h"

#include <future>

using namespace ReceiptRow;

// A first visit, a dressing and 1,000 won of tests that nobody covers; the desk took 4,700.
static Receipt dressing(const QString &chtNo = "12345678", int debts = 0)
{
    Receipt receipt = Receipt::blank(Receipt::Outpatient, chtNo, "홍길동");
    Charges charges{.surcharge = 15};
    charges.I[2] = 9940;
    charges.II[25] = 2087;
    charges.I[40] = 1000;
    receipt.add(charges, InsuranceClass::InsuredOut);
    receipt.debts = debts;
    receipt.settle(3700, 8640, 4700 + debts);
    return receipt;
}

static QStringList linesOf(const Receipt &receipt) { return fromKorean(textReceipt(receipt)).split("\r\n"); }

class Receipts : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { Theme::apply(*qApp); }

    void categoriesFindTheirRows_data()
    {
        QTest::addColumn<QList<int>>("categories"); // each with I 100 and II 1,000, at 15 percent
        QTest::addColumn<int>("insurance");
        QTest::addColumn<QString>("items"); // row:covered/uncovered
        QTest::newRow("consultation: II is a count") << QList{2} << 1 << "11:100/0";
        QTest::newRow("materials of surgery") << QList{25, 28} << 1 << "17:2300/0 20:200/0";
        QTest::newRow("meals") << QList{33} << 1 << "13:1250/0";
        QTest::newRow("CT") << QList{34} << 1 << "24:1250/0";
        QTest::newRow("MRI") << QList{35} << 1 << "25:1250/0";
        QTest::newRow("a car insurer's braces") << QList{60} << 12 << QString("%1:1250/0").arg(Other);
        QTest::newRow("uninsured") << QList{14, 27} << 0 << "14:0/1250 28:0/1250";
        QTest::newRow("groups bear no surcharge")
            << QList{36, 41, 52, 53} << 1 << "11:0/1100 19:0/1100 21:0/1100";
        QTest::newRow("groups follow stay and CT") << QList{7, 34, 36, 41} << 1 << "12:100/1100 24:1250/1100";
    }
    void categoriesFindTheirRows()
    {
        QFETCH(QList<int>, categories);
        QFETCH(int, insurance);
        Charges charges{.surcharge = 15};
        for (const int category : categories) charges.I[category] = 100, charges.II[category] = 1000;
        Receipt receipt;
        receipt.add(charges, insurance);
        QStringList items;
        for (int row = First; row <= Last; ++row)
            if (const auto &item = receipt.item(row); item.covered || item.uncovered)
                items += QString("%1:%2/%3").arg(row).arg(item.covered).arg(item.uncovered);
        QTEST(items.join(' '), "items");
    }

    void totalsAreCutToTensAndRoundingStandsUnderOther()
    {
        Receipt receipt;
        receipt.item(Tests) = {{}, 10005, 1001};
        receipt.patientShare = 3333, receipt.insurerShare = 6672, receipt.paidBefore = 1000;
        receipt.sumUp();
        QCOMPARE((QList{receipt.coveredTotal, receipt.total, receipt.patientTotal, receipt.toPay}),
                 (QList<qint64>{10005, 11000, 4330, 3330}));
        receipt.settle(3465, 6540, 4500);
        QCOMPARE((QList{receipt.item(Other).uncovered, receipt.uncoveredTotal, receipt.patientTotal}),
                 (QList<qint64>{40, 1041, 4500}));
    }

    // Whether an old one of 5,600 won is paid with the bill of 4,700, or 3,000 won of the bill stay unpaid.
    void debtsAreNoPartOfTheBill_data()
    {
        QTest::addColumn<int>("debts");
        QTest::addColumn<QString>("sum");
        QTest::addColumn<QString>("line");
        QTest::newRow("paid in") << 5600 << "(⑤-⑥ + 미수입금)"
                                 << "+ 미수입금      [                 5,600]";
        QTest::newRow("left unpaid") << -3000 << "(⑤-⑥ - 미수금)"
                                     << "- 미수금        [                 3,000]";
    }
    void debtsAreNoPartOfTheBill()
    {
        SampleClinic clinic;
        QFETCH(int, debts);
        QFETCH(QString, sum);
        QFETCH(QString, line);
        Receipt receipt = dressing("12345678", debts);
        SaveReceipt(receipt);
        receipt = storedReceipt(receipt.number)->receipt();
        for (int pass = 0; pass < 2; ++pass, receipt.sumUp()) { // something was typed
            QCOMPARE(
                (QList{receipt.item(Other).uncovered, receipt.total, receipt.patientTotal, receipt.toPay}),
                (QList<qint64>{0, 13340, 4700, 4700 + debts}));
            const Printout page = receiptPage(receipt, Copies::Patient);
            QVERIFY(page.texts(1).contains(sum));
            QVERIFY(linesOf(receipt).contains(line));
            keepPicture(page, debts > 0 ? "receipt-paid-in" : "receipt-unpaid");
        }
    }

    void onlyChargedLinesAreBilledAndNoMonthIsMissing()
    {
        SampleClinic clinic;
        const Class_Setup &setup = Settings::current();
        for (const char *ymd : {"20251214", "20251215", "20260210"}) {
            Class_Asks statement;
            statement.Rec_Code = "7", statement.Rec_Ymd = ymd;
            statement.Rec_NaeWon_Bun = 3, statement.Rec_Ga = 11, statement.Rec_Tot = 999;
            statement.Lines.resize(5);
            statement.Lines[0].Rec_NaeTot = 2;
            statement.Lines[1].Rec_NaeTn2 = 1;
            statement.Lines[2].Rec_NaeTn2 = 2;
            statement.Lines[3].Rec_NaeTn2 = 3;
            statement.Lines[4].Rec_NaeTt1 = "1";
            statement.store(Database(monthPath(setup.Path_DayAsk, ymd), Database::Shared));
        }
        const QList<BilledDay> days = billedDays(setup, "7", "20251215", "20260316");
        QCOMPARE(days.size(), 2);
        QCOMPARE(days[1].ymd, "20260210");
        QCOMPARE((QList{days[1].insuranceClass, days[1].surcharge, int(days[1].lines.size())}),
                 (QList{3, 11, 2}));
        QCOMPARE(float(days[1].lines[0].Rec_NaeTot), 2.f);

        QFile january(Paths::database(setup.Path_DayAsk + "2601"));
        QVERIFY(january.open(QFile::WriteOnly) && january.write(QByteArray(2000, 'x')) && january.flush());
        QVERIFY_THROWS_EXCEPTION(DbError, billedDays(setup, "7", "20251215", "20260316"));
    }

    void aStoredReceiptComesBackAsItWas()
    {
        SampleClinic clinic;
        Settings::current().setSetup(Setting::Address2, "새벽로 12번길 345, 가온메디컬타워 2층 201호");
        Receipt receipt = dressing();
        receipt.period = "2026-03-16~2026-03-16", receipt.department = "내과",
        receipt.patientClass = "보험외래";
        receipt.item(Consultation).label = "초진료";
        SaveReceipt(receipt);
        QCOMPARE(receipt.number.text(), "20260316-001");
        const StoredReceipt stored = *storedReceipt(receipt.number);
        QCOMPARE(stored.lines.size(), 11);
        QCOMPARE(stored.head.Rec_No.text(), "1^20260316-001");
        QCOMPARE(receiptPage(stored.receipt(), Copies::Patient).texts(1),
                 receiptPage(receipt, Copies::Patient).texts(1));
        keepPicture(receiptPage(receipt, Copies::Patient), "receipt");
        keepPicture(receiptPage(receipt, Copies::WithSupplier), "receipt-twice");

        Receipt reopened = stored.receipt();
        reopened.item(Tests).uncovered = 0;
        reopened.sumUp();
        SaveReceipt(reopened);
        QCOMPARE(issuedReceipts("12345678").size(), 1);
        QCOMPARE(storedReceipt(receipt.number)->lines.size(), 9);
    }

    void noReceiptOverwritesAnother()
    {
        SampleClinic clinic;
        Receipt first = dressing(), second = dressing();
        first.number = second.number = {Clock::today(), 999};
        SaveReceipt(first);
        SaveReceipt(second);
        QCOMPARE(first.number.text() + ' ' + second.number.text(), "20260316-999 20260316-1000");
        QCOMPARE(NextDailySerial(Clock::today().addDays(1)), 1);

        // Deleted at another desk, and its number given away, while it was still on this screen.
        DeleteReceipt(second.number, second.chtNo);
        Receipt other = dressing("7");
        SaveReceipt(other);
        DeleteReceipt(second.number, second.chtNo);
        SaveReceipt(second);
        QCOMPARE((QList{other.number.serial, second.number.serial}), (QList{1000, 1001}));

        const auto desk = [blank = dressing()] {
            for (int i = 0; i < 5; ++i) {
                Receipt receipt = blank;
                SaveReceipt(receipt);
            }
        };
        auto otherDesk = std::async(std::launch::async, desk);
        desk();
        otherDesk.get();
        QCOMPARE(issuedReceipts(Clock::today(), Clock::today()).size(), 13);
    }

    void aFailedSaveLeavesNothing()
    {
        SampleClinic clinic;
        Database(Setup(Setting::ReceiptDb), Database::Shared)
            .run("create trigger full before insert on incmnb when new.bno = 218"
                 " begin select raise(abort, 'full'); end");
        Receipt receipt = dressing();
        QVERIFY_THROWS_EXCEPTION(DbError, SaveReceipt(receipt));
        QVERIFY(!receipt.number.isValid() && issuedReceipts(receipt.chtNo).isEmpty());
    }

    void textsThatAreNotKeptAreTold()
    {
        SampleClinic clinic;
        QVERIFY(QDir().mkpath(Paths::real("C:\\Qelo\\db\\ini\\QeloChart.ini"))); // so it can't be written
        dressing().keepFreeLines();
        QCOMPARE(clinic.prompts.asked.size(), 1);
    }

    void theTextReceiptHasFortyColumns()
    {
        SampleClinic clinic;
        Receipt receipt = dressing();
        receipt.room = "301";
        QVERIFY(textReceipt(receipt).contains("\r\n\x13\x0e" + toKorean(u"수납금액[     4,700]\r\n")));
        QVERIFY(textReceipt(receipt).endsWith("=\r\n\r\n\r\n\r\n\r\n\r\n\x1bP0" +
                                              QByteArray("\r\n").repeated(10)));
        QStringList lines = linesOf(receipt);
        QCOMPARE(lines[3], "환자등록번호    [ 123456");
        QCOMPARE(lines[13], "진   찰   료    [     9,940            ]");
        QVERIFY(lines.filter(QRegularExpression("선택항목|임의활용|301")).isEmpty());

        Settings::current().setSetup(Setting::ReceiptPrinterModel, "3");
        Settings::current().setSetup(Setting::FeedLines, "2");
        receipt.marks = nightMarks(VisitKind::FirstHoliday);
        receipt.drg = "A1", receipt.name = "가나다라마바사아자차카타", receipt.freeLines[3] = "쾌유를 빕니다";
        receipt.item(Mri).uncovered = 450000;
        receipt.item(Free1) = {"진단서", 0, 10000};
        QVERIFY(textReceipt(receipt).endsWith("\x1bP\x01\r\n\r\n"));
        lines = linesOf(receipt);
        QCOMPARE(lines[6], "야간(공휴일진료)[ 야간[ ] 공휴일[V]    ]");
        QCOMPARE(lines.mid(lines.indexOf("[선택항목]") + 1, 2),
                 QStringList({"MRI 진 단 료    [               450,000]",
                              "진단서          [                10,000]"}));
        QCOMPARE(lines.filter(QRegularExpression("301|쾌유")).size(), 2);
        for (const QString &line : lines.mid(4))
            if (line.endsWith(']') && !line.contains("수납금액") && line != "[선택항목]")
                QCOMPARE(ByteLen(line), 40);
    }

    void totalsFollowWhatIsTyped()
    {
        SampleClinic clinic;
        Receipt receipt = dressing();
        receipt.toPay = 4444; // as it was stored
        ReceiptView view(receipt);
        view.resize(view.sizeHint().width(), 1000);
        view.show();
        QVERIFY(QTest::qWaitForWindowActive(&view));
        const auto enter = [&view](int row, int column, const QString &text) {
            view.goTo(row, column);
            type(text + '\r');
        };
        enter(Tests, 6, "1000");
        enter(Tests, 6, "1o00");
        QCOMPARE(clinic.prompts.asked.size(), 1);
        QVERIFY(view.isEditing());
        QTest::keyClick(&view, Qt::Key_Escape);
        QCOMPARE(view.sheet()->text(Tests, 6), "1,000");
        enter(Injections, 3, "주사");
        QCOMPARE(view.sheet()->text(17, 8), "4,444");
        QCOMPARE(Receipt::blank(Receipt::Inpatient).item(Injections).label, "주사");

        enter(Drugs, 6, "9,940");
        QCOMPARE(view.sheet()->text(17, 8), "14,640");
        keepPicture(&view, "receipt-sheet");
    }
};

QTEST_MAIN(Receipts)
#include "receipts.moc"
