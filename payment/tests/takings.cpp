#include "fee/month/errorlog.h"
#include "foundation/printoptions.h"
#include "foundation/records/unpaid.h"
#include "look/tests/keeppicture.h"
#include "payment/ledger.h"
#include "payment/receipts/patientforms.h"
#include "payment/statuslist.h"
#include "payment/tests/paymentclinic.h"
#include "platform/bytetext.h"
#include "platform/paths.h"
#include "platform/tests/printcatcher.h"
#include "visit/saving/visitrow.h"
#include "visit/tests/plainclose.h"

#include <numeric>

using namespace InsuranceClass;
using Amounts64 = QList<qint64>;

static const QString today = "20260316";
static const Department physician(1);

static Listing fullListing(const QString &from = "20260101", const QString &to = today)
{
    return PaymentStatusList({.from = from, .to = to, .chtNo = "77", .isFull = true});
}

static Refund refundOfAll(const Selection &patient = PaymentClinic::onForm())
{
    const Listing listing = fullListing("20000101");
    QList<int> all(listing.rows.size());
    std::iota(all.begin(), all.end(), 0);
    return RefundCalc(listing, all, patient);
}

static SlipRow slipOf(const QString &ymd)
{
    Class_Slip slip;
    slip.load(Database(monthPath(Settings::current().Path_Chart, ymd)), ymd, "77");
    return slip.Head;
}

static bool isLogged(const QString &ymd)
{
    return ReviewErrorRecord().load(Database(refundLogPath(Settings::current(), ymd)),
                                    {ymd + "77^다시 계산을 하셔야합니다."});
}

static QStringList attested(const PatientForms &forms)
{
    QStringList lines;
    for (const Certificate::Line &line : forms.certificate.lines)
        lines += QString("%1 %2 %3 %4").arg(line.kind).arg(line.total).arg(line.insurer).arg(line.patient);
    return lines;
}

static void spoil(const QString &database)
{
    QFile file(Paths::database(database));
    QVERIFY(file.open(QFile::WriteOnly) && file.write(QByteArray(2000, 'x')));
}

class TestTakings : public QObject
{
    Q_OBJECT

private slots:
    // ---- the listing

    void aNormalListingShowsSharesAndAFullOneBills()
    {
        PaymentClinic clinic;
        clinic.close({today, InsuredOut, 12345, 3709, 4700, 0, 1000});
        clinic.close({.ymd = today,
                      .insurance = GeneralOut,
                      .total = 12345,
                      .billed = 10000,
                      .refunded = 200,
                      .paidIn = 500,
                      .chtNo = "78"});
        clinic.close({.ymd = today, .chtNo = "79"}); // still waiting
        const auto sums = [](bool full) {
            const Listing listing = PaymentStatusList({.from = today, .to = today, .isFull = full});
            return Amounts64{listing.rows.size(), listing.sums.received, listing.sums.income()};
        };
        QCOMPARE(sums(false), (Amounts64{2, 16040, 15340}));
        QCOMPARE(sums(true), (Amounts64{2, 14700, 14000}));
        clinic.set(Setting::LedgerWithoutUninsured, "YES");
        QCOMPARE(sums(false), (Amounts64{1, 3700, 2700}));
        QCOMPARE(sums(true), (Amounts64{2, 14700, 14000}));
    }

    void filtersFindTheirRows()
    {
        PaymentClinic clinic;
        clinic.close({.ymd = "20251230", .billed = 1, .chtNo = "A", .name = "O'Neil"});
        clinic.close(
            {.ymd = "20260105", .insurance = InsuredIn, .billed = 1, .chtNo = "B", .time = "11:00:00"});
        clinic.close({.ymd = "20260105", .billed = 1, .chtNo = "C", .time = "10:00:00", .setup = 2});
        clinic.deposit("20260105", "D", "홍길동", 50000);
        clinic.deposit("20251230", "E", "O'Neil", 50000);
        const auto found = [](ListingFilter filter) {
            filter.from = "20251220", filter.to = "20260110";
            QString all;
            for (const PaymentRow &row : PaymentStatusList(filter).rows) all += row.chtNo;
            return all;
        };
        QCOMPARE(found({}), "AECBD");
        QCOMPARE(found({.name = "O'Neil"}), "AE");
        QCOMPARE(found({.department = Department(55)}), "C");
        QCOMPARE(found({.outpatientsOnly = true}), "AECD");
        QCOMPARE(found({.insuranceClass = InsuredIn}), "EBD");
        QCOMPARE(found({.room = 2}), "ED");

        spoil(Settings::at(1).Path_List + "2025");
        QCOMPARE(found({}), "ECBD");
        QCOMPARE(PaymentStatusList({"20251220", "20260110"}).troubles.size(), 1);
        Settings::at(2).Path_List = Settings::at(1).Path_List.toLower();
        QCOMPARE(found({}), "EBD");
    }

    void theListSumsEachDepartmentAndSortsWholeRows()
    {
        PaymentClinic clinic;
        clinic.close(
            {.ymd = today, .total = 40000, .share = 12000, .kind = VisitKind::FirstNight, .chtNo = "A"});
        clinic.close({.ymd = today, .total = 30000, .share = 9000, .unpaid = 500, .chtNo = "B", .setup = 2});
        clinic.deposit(today, "C", "김입원", 50000);
        StatusList list;
        list.show(PaymentStatusList({today, today}));
        const auto line = [&list](int row, const QList<int> &columns) {
            QStringList texts;
            for (const int column : columns) texts += list.sheet.text(row, column);
            return texts.join('|');
        };
        const QList<int> sums{StatusList::ChartNo, StatusList::Name, StatusList::Received};
        QCOMPARE(line(1, sums), "총인원수 :|3|71,000");
        QCOMPARE(line(7, sums), "내과 총인원수 :|1|62,000");
        QCOMPARE(line(11, sums), "||8,500");
        list.sortBy(StatusList::Received);
        const QList<int> visit{StatusList::Serial, StatusList::ChartNo, StatusList::Dept, StatusList::Kind};
        QCOMPARE(line(3, visit) + ' ' + line(4, visit), "1|B|55.치  과|4 2|A|01.내  과|2");
        QCOMPARE(list.rowAt(3)->setup, 2);
        QVERIFY(!list.rowAt(7));

        Sheet copy;
        const Printout page = list.printed(copy, StatusList::Uncovered, {}).printout();
        for (const char *text :
             {"수납 현황 ( 수납일자 : 2026-03-16 )", "보기의원", "Tel:031-555-0100", "70,500"})
            QVERIFY2(page.texts(1).contains(text), text);
        keepPicture(page, "payment-list-page");
    }

    // ---- refunds

    void sharesFollowTheClass_data()
    {
        QTest::addColumn<QString>("institution");
        QTest::addColumn<QString>("ymd");
        QTest::addColumn<int>("insurance");
        QTest::addColumn<int>("age");
        QTest::addColumn<int>("total");
        QTest::addColumn<QList<int>>("shares"); // patient, fund, claim
        const auto row = [](const char *name, const char *institution, const char *ymd, int insurance,
                            int age, int total, const QList<int> &shares) {
            QTest::newRow(name) << institution << ymd << insurance << age << total << shares;
        };
        row("at the limit", "04", "20260302", InsuredOut, 40, 10000, {3000, 0, 7000});
        row("flat", "04", "20260302", InsuredOut, 64, 9999, {3200, 0, 6799});
        row("elderly", "04", "20260302", InsuredOut, 65, 9999, {1200, 0, 8799});
        row("elderly only from 70", "04", "20000630", InsuredOut, 69, 9999, {2600, 0, 7399});
        row("never more than the total", "04", "20260302", InsuredOut, 40, 2500, {2500, 0, 0});
        row("hospital", "03", "20260302", InsuredOut, 40, 9000, {2700, 0, 6300});
        row("hospital, 106.5 points of consultation in full", "03", "20010302", InsuredOut, 40, 9900,
            {7100, 0, 2800});
        row("aid 1", "04", "20260302", Aid1Out, 40, 9000, {1000, 0, 8000});
        row("aid 2", "04", "20260302", Aid2Out, 40, 9000, {1500, 0, 7500});
        row("aid 2 in a hospital", "03", "20260302", Aid2Out, 40, 9005, {900, 0, 8105});
        row("disabled", "04", "20260302", Aid2DisabledOut, 40, 9000, {750, 750, 7500});
        row("disabled in a hospital", "03", "20260302", Aid2DisabledSecondOut, 40, 9000, {0, 900, 8100});
    }
    void sharesFollowTheClass()
    {
        QFETCH(QString, institution);
        QFETCH(QString, ymd);
        QFETCH(int, insurance);
        QFETCH(int, age);
        QFETCH(int, total);
        PaymentClinic clinic;
        clinic.set(Setting::InstitutionKind, institution);
        clinic.close({ymd, GeneralOut, total, total, total});
        const Refund refund = refundOfAll(clinic.onForm(insurance, float(age)));
        const RefundShares shares = refund.visits.value(0).shares;
        QTEST((QList{shares.patient, shares.fund, shares.claim}), "shares");
        PostRefund(refund, refund.due());
        const SlipRow slip = slipOf(ymd);
        QTEST((QList{int(slip.Rec_Bu), int(slip.Rec_Jang), int(slip.Rec_Cho)}), "shares");
    }

    void aRefundCountsOnceAlsoAfterTheVisitIsSavedAgain()
    {
        PaymentClinic clinic;
        const QString day = "20260302";
        Class_Setup &setup = Settings::current();
        setup.setRate(30, 5, 20260101, 100);
        setup.setRate(51, 5, 20260101, 100, 100, 100); // a first visit is 10,000 won
        clinic.add("TMAT", "재료", ItemClass::Treatment, ReceiptGroup::Treatment, {"1", "1", ""}, 1483);
        clinic.add("TOWN", "비급여", ItemClass::General, ReceiptGroup::Other, {"1", "1", ""}, 1000);
        clinic.set(144, "04"), clinic.set(289, "YES");
        clinic.patient("77", GeneralOut);
        PlainClose close;
        Visit visit = Visit::open("77", day);
        visit.kind = VisitKind::First;
        for (const char *code : {"TMAT", "TOWN"})
            OrderEntry(visit).enter(visit.orders.nextFree(), OrderColumn::Code, code);
        visit.diagnoses.add("J06.9", day);
        QVERIFY(saveVisit(visit, close, {SaveRequest::Quick}).stored);
        Database(listPathOf(visit), Database::Shared).run("update {list} set sw2 = 1");

        clinic.patient("77", InsuredOut);
        const Refund refund = refundOfAll();
        QCOMPARE((Amounts64{refund.paid(), refund.visits[0].shares.patient, refund.visits[0].shares.claim,
                            refund.due()}),
                 (Amounts64{12480, 3445, 8038, 8040}));
        QCOMPARE(PostRefund(refund, refund.due()).amount, 8040);
        QCOMPARE(PostRefund(refund, refund.due()).skipped, {day}); // another desk had it on screen too
        QVERIFY(isLogged(day));
        QCOMPARE(clinic.row(day).Rec_AsCode.text() + slipOf(day).Rec_JoHap, "20802080");
        QCOMPARE(int(clinic.row(today).Rec_Gb(1)), GeneralOut);

        for (int pass = 0; pass < 2; ++pass) {
            QCOMPARE(fullListing(day, day).sums.income(), 12480);
            QCOMPARE(fullListing(today, today).sums.income(), -8040);
            const auto income = [](const QString &from, const QString &to, bool full = false) {
                return PaymentStatusList({.from = from, .to = to, .chtNo = "77", .isFull = full})
                    .sums.income();
            };
            for (const char *withoutUninsured : {"", "YES"}) {
                clinic.set(Setting::LedgerWithoutUninsured, withoutUninsured);
                QCOMPARE((Amounts64{income(day, today, true), income(day, today), income(day, day),
                                    income(today, today)}),
                         (Amounts64{4440, 3440, 11480, -8040}));
            }
            const PatientForms forms = BuildOutpatientReceipt(fullListing(), {});
            QCOMPARE(forms.certificate.lines.size(), 1);
            QCOMPARE(forms.certificate.lines[0].tone, Tone::Hold);
            QCOMPARE(
                (Amounts64{forms.certificate.sums.patient, forms.receipt.coveredTotal, forms.receipt.toPay}),
                (Amounts64{4440, 11483, 4440}));
            visit = Visit::open("77", day);
            QCOMPARE(visit.insuranceClass, InsuredOut);
            QVERIFY(saveVisit(visit, close, {SaveRequest::Again}).stored);
        }
    }

    void refundsAddUpAndAFailureLeavesWholeVisits()
    {
        PaymentClinic clinic;
        for (const char *day : {"20251230", "20260202", "20260302"})
            clinic.close({day, GeneralOut, 11483, 11483, 11480});
        clinic.close({today, Aid1Out, 9000, 1000, 1000});
        const Database list(Settings::current().Path_List + "2026", Database::Shared);
        list.run("create trigger full before update on list when new.HPrice > 9000"
                 " begin select raise(abort, 'full'); end");
        const RefundPosting stopped = PostRefund(refundOfAll(), 24100);
        QCOMPARE(stopped.posted, {"20251230"});
        QVERIFY(!stopped.trouble.isEmpty());
        QCOMPARE(int(clinic.row(today).Rec_HPrice), 8040);
        QVERIFY(!clinic.row("20260202").isRefunded() && !isLogged("20260202") &&
                slipOf("20260202").Rec_Gb(1) == 0);

        list.run("drop trigger full");
        const Refund rest = refundOfAll();
        QCOMPARE(rest.due(), 16070); // twice 3,445 is rounded once
        QCOMPARE(PostRefund(rest, 16000).posted.size(), 2);
        QCOMPARE((QList<int>{clinic.row(today).Rec_HPrice, clinic.row(today).Rec_Gb(1)}),
                 (QList<int>{24040, Aid1Out}));
    }

    // Of 11,480 the patient's new share is 3,440.
    void onlyWhatWasPaidIsPaidBack_data()
    {
        QTest::addColumn<int>("unpaid");
        QTest::addColumn<int>("paidLater");
        QTest::addColumn<bool>("isTicked");
        QTest::addColumn<QList<int>>("expected"); // paid back, then his debt and what the desk asks
        QTest::newRow("all paid") << 0 << 0 << true << QList<int>{8040, 0, 11480};
        QTest::newRow("a part") << 2000 << 0 << true << QList<int>{6040, 0, 9480};
        QTest::newRow("the rest later") << 2000 << 2000 << true << QList<int>{8040, 0, 9480};
        QTest::newRow("half the rest") << 2000 << 1000 << true << QList<int>{7040, 0, 9480};
        QTest::newRow("less than his share") << 10000 << 0 << true << QList<int>{0, 1960, 1480};
        QTest::newRow("still less") << 10000 << 1000 << true << QList<int>{0, 960, 1480};
        QTest::newRow("nothing") << 11480 << 0 << true << QList<int>{0, 3440, 0};
        QTest::newRow("before the desk's tick") << 0 << 0 << false << QList<int>{0, 0, 3440};
    }
    void onlyWhatWasPaidIsPaidBack()
    {
        QFETCH(int, unpaid);
        QFETCH(int, paidLater);
        QFETCH(bool, isTicked);
        PaymentClinic clinic;
        if (paidLater)
            PaymentClinic::listRow({.ymd = "20260317", .paidIn = paidLater})
                .store(Database(Settings::current().Path_List + "2026", Database::Shared));
        clinic.close({.ymd = today,
                      .insurance = GeneralOut,
                      .total = 11483,
                      .share = 11483,
                      .billed = 11480,
                      .unpaid = unpaid,
                      .isTicked = isTicked});
        const qint64 income = fullListing().sums.income();
        const Refund refund = refundOfAll();
        QCOMPARE(refund.visits[0].lacksTick, !isTicked);
        QCOMPARE(PostRefund(refund, refund.due()).posted, {today});
        const Class_List row = clinic.row(today);
        QTEST((QList<int>{row.Rec_HPrice, int(unpaidAmounts({"77"})["77"]), row.toTake()}), "expected");
        QCOMPARE(row.isRefunded(), row.Rec_HPrice > 0);
        if (isTicked) QCOMPARE(fullListing().sums.income(), income - row.Rec_HPrice);
    }

    void aFirstVisitSoonAfterBecomesAReturnVisitOnce()
    {
        PaymentClinic clinic;
        clinic.close({"20260110", GeneralOut, 11483, 11483, 11480});
        for (const char *day : {"20260209", "20260210"})
            clinic.close(
                {.ymd = day, .total = 20000, .share = 6000, .billed = 6000, .kind = VisitKind::First});
        PostRefund(refundOfAll(), 8040);
        clinic.close({"20260120", GeneralOut, 11483, 11483, 11480});
        QCOMPARE(int(slipOf("20260210").Rec_Gb(2)), VisitKind::First); // 31 days later
        QVERIFY(!isLogged("20260210"));
        PostRefund(refundOfAll(), 8040);

        const SlipRow slip = slipOf("20260209"); // 194.7 and 139.2 points at 96.4 won are 18,770 and 13,420
        QCOMPARE(
            (QList<float>{float(slip.Rec_Gb(2)), slip.Rec_Tot, slip.Rec_So(1), slip.Rec_Bu, slip.Rec_Cho}),
            (QList<float>{VisitKind::Return, 14650, 14650, 4395, 10255}));
        QVERIFY(isLogged("20260209"));
    }

    void onlyTheChangedDebtIsWritten()
    {
        PaymentClinic clinic;
        QVERIFY(!RecordVisitPayment("77", physician, {}, {500, 0}));
        QCOMPARE(clinic.prompts.asked.last().title, "진료사실 부재 오류");
        clinic.close(
            {.ymd = today, .billed = 4700, .paidIn = 2000}); // by the doctor, after the desk had looked
        QVERIFY(RecordVisitPayment("77", physician, {}, {500, 0}));
        QVERIFY(!RecordVisitPayment("77", physician, {500, 2000}, {5000, 0})); // more than the bill
        QVERIFY(!RecordVisitPayment("77", physician, {}, {500, 1000})); // another desk has booked his 2,000
        QVERIFY(clinic.prompts.asked.last().text.startsWith("다른 곳에서"));
        const Class_List row = clinic.row(today);
        QCOMPARE((QList<int>{row.Rec_MPrice, row.Rec_IPrice, row.toTake()}), (QList<int>{500, 2000, 6200}));
        QCOMPARE(clinic.station.sent.size(), 1);
        QCOMPARE(clinic.station.sent[0].ChtNo + ' ' + clinic.station.sent[0].Id, "77 6200");
    }

    // The patient still waits for the doctor, so no tick will tell that the desk has his money.
    void anOldDebtPaidOnArrivalIsTaken()
    {
        PaymentClinic clinic;
        Class_List waiting = clinic.listRow({.ymd = today});
        waiting.Rec_Sw(Class_List::State) = ListState::Waiting, waiting.Rec_Sw(Class_List::Paid) = 0;
        waiting.store(Database(Settings::current().Path_List + "2026", Database::Shared));
        int shown = 0;
        for (const int paidIn : {9600, 0, 6900}) { // a slip of the finger
            QVERIFY(RecordVisitPayment("77", physician, {0, shown}, {0, paidIn}));
            const Class_List row = clinic.row(today);
            QCOMPARE((QList<int>{row.Rec_IPrice, row.taken(), row.toTake()}),
                     (QList<int>{paidIn, paidIn, 0}));
            shown = paidIn;
        }
        const Class_List closed = withPayment(clinic.row(today), {5100});
        QCOMPARE((QList<int>{closed.Rec_SHPrice, closed.toTake()}), (QList<int>{12000, 5100}));
    }

    // ---- the four forms

    void receiptsShowTheSameVisits()
    {
        PaymentClinic clinic;
        clinic.close({"20260105", GeneralOut, 12440, 12440, 13400, 1000});
        clinic.close({.ymd = "20260210",
                      .total = 12340,
                      .share = 3700,
                      .billed = 4700,
                      .uncovered = 1000,
                      .kind = VisitKind::FirstNight,
                      .setup = 2});
        clinic.close({"20260301", InsuredIn, 90000, 18000, 18000});
        clinic.close({.ymd = today, .insurance = GeneralOut, .refunded = 300});
        const auto shown = [](const PatientForms &forms) {
            using namespace ReceiptRow;
            const Receipt &receipt = forms.receipt;
            return Amounts64{receipt.item(Consultation).covered,
                             receipt.item(Treatment).covered,
                             receipt.item(Treatment).uncovered,
                             receipt.item(Tests).uncovered,
                             receipt.item(Other).uncovered,
                             receipt.total,
                             receipt.toPay,
                             forms.simple.uncovered};
        };
        const PatientForms latest = BuildOutpatientReceipt(fullListing(), {});
        QCOMPARE(shown(latest), (Amounts64{9940, 2400, 0, 1000, 0, 13340, 4700, 1000}));
        QCOMPARE(
            (QStringList{latest.receipt.period, latest.receipt.marks, latest.receipt.department,
                         latest.receipt.patientClass, latest.receipt.number.text()}),
            (QStringList{"2026-02-10~2026-02-10", "■야간  ㅁ공휴일", "치과", "보험외래", "20260316-001"}));
        // The uninsured visit keeps the surcharge of 20 percent that it was priced with.
        const PatientForms whole = BuildOutpatientReceipt(fullListing(), {PatientForms::WholePeriod});
        QCOMPARE(shown(whole), (Amounts64{9940, 2400, 2504, 2000, -40, 26740, 18100, 14400}));
        QCOMPARE(whole.simple.period, "2026-01-05~2026-02-10");
        QCOMPARE(shown(BuildOutpatientReceipt(fullListing(), {PatientForms::WholePeriod, true})),
                 shown(latest));

        QCOMPARE(attested(whole),
                 (QStringList{"외래 13400 0 13400", "외래 13340 8640 4700", "입원 90000 72000 18000"}));
        QCOMPARE(whole.certificate.residentNumber, "680315-1234567");

        // What is paid in on an old debt, too, with a visit that costs the patient nothing.
        clinic.close({.ymd = today, .insurance = DutyOut, .total = 9000, .paidIn = 1000});
        QCOMPARE(attested(BuildOutpatientReceipt(fullListing(today), {})), {"외래 10000 9000 1000"});

        spoil(Settings::at(2).Path_DayAsk + "2602");
        const PatientForms broken = BuildOutpatientReceipt(fullListing(), {PatientForms::WholePeriod});
        QVERIFY(broken.receipt.isEmpty() && broken.troubles.size() == 1);
    }

    void whatWasLeftUnpaidIsNoPartOfTheBill()
    {
        PaymentClinic clinic;
        clinic.close({"20260302", InsuredOut, 12340, 3700, 4700, 1000, 700});
        clinic.close({.ymd = today, .paidIn = 700}); // he came only to pay it
        const auto shown = [](PatientForms::Span span) {
            const PatientForms forms = BuildOutpatientReceipt(fullListing(), {span});
            return Amounts64{forms.simple.patientShare, forms.simple.uncovered, forms.simple.received,
                             forms.receipt.patientTotal, forms.receipt.toPay};
        };
        QCOMPARE(shown(PatientForms::LatestVisit), (Amounts64{3700, 1000, 4000, 4700, 4000}));
        QCOMPARE(shown(PatientForms::WholePeriod), (Amounts64{3700, 1000, 4700, 4700, 4700}));
    }

    // By its deposits, whenever they were paid, or by its days when it has none.
    void aStayIsAttestedOnce()
    {
        PaymentClinic clinic;
        clinic.admit(1, "20251230", "20260102");
        clinic.admit(2, "20260110", "20260111");
        clinic.admit(3, "20260210", "");
        clinic.admit(4, "20260210", "20260302"); // the same, claimed in March
        clinic.admit(5, "20260102", "20260103"); // back on the day of discharge
        for (const char *day : {"20251231", "20260101", "20260102", "20260111", "20260210"})
            clinic.close({day, InsuredIn, 90000, 18000, 18000});
        clinic.deposit("20260105", "77", "홍길동", 36000, 1);
        clinic.deposit("20260210", "77", "홍길동", 200000, 3);
        clinic.deposit("20260211", "77", "홍길동", -135800, 3);
        const auto forms = [](const QString &from, const QString &to) {
            return BuildOutpatientReceipt(fullListing(from, to), {});
        };
        QCOMPARE(attested(forms("20251201", "20251231")), QStringList());
        const PatientForms year = forms("20260101", today);
        QCOMPARE(attested(year), (QStringList{"입원 36000 0 36000", "입원 90000 72000 18000",
                                              "입원 200000 0 200000", "입원 -135800 0 -135800"}));
        QCOMPARE((Amounts64{year.certificate.sums.deductible, year.certificate.sums.insurer}),
                 (Amounts64{118200, 72000}));

        spoil(Settings::current().Path_IpInf);
        const PatientForms broken = forms("20260101", today);
        QVERIFY(broken.certificate.lines.isEmpty() && broken.troubles.size() == 1);
    }

    void formsGoToTheirPrinters()
    {
        PaymentClinic clinic;
        clinic.set(420, "office"), clinic.set(421, "forms"), clinic.set(432, "desk"), clinic.set(341, "YES");
        Listing listing;
        for (int day = 0; day < 40; ++day) {
            PaymentRow &row = listing.rows.emplace_back();
            row.ymd = QDate(2026, 1, 1).addDays(day).toString("yyyyMMdd");
            row.chtNo = "6803151234567", row.name = "남궁길동이네", row.insuranceClass = InsuredOut,
            row.billed = 4700, row.paid = day ? 4700 : 4000;
            row.takings = {
                .received = 4700, .unpaid = day ? 0 : 700, .total = 12340, .share = 3700, .uncovered = 1000};
        }
        const PatientForms forms = BuildOutpatientReceipt(listing, {PatientForms::EachVisit});
        PrintCatcher printers;
        for (const int route : {1, 2})
            for (const auto form : {PatientForms::OfCertificate, PatientForms::OfSimpleReceipt,
                                    PatientForms::OfPayments, PatientForms::OfReceipt})
                printPatientForm(forms, form, {route, Copies::WithSupplier});
        QStringList where;
        for (const auto &job : printers.printed) where += job.printer + QString::number(job.printout.pages());
        for (const auto &job : printers.raw) where += job.port;
        QCOMPARE(where.join(' '), "forms2 forms40 office1 forms1 desk desk desk desk");

        const QStringList second = printers.printed[0].printout.texts(2);
        for (const char *text : {"2/2", "2026-02-01", "2026-02-09", "187,300"})
            QVERIFY2(second.contains(text), text);
        QCOMPARE(printers.printed[1].printout.texts(2).count("2026-01-02"), 2);
        QVERIFY(printers.printed[1].printout.texts(1).contains("ChtNo:6803151******"));
        keepPicture(printers.printed[0].printout, "payment-certificate");
        keepPicture(printers.printed[1].printout, "payment-simple-receipt");
        keepPicture(printers.printed[2].printout, "payment-history");

        const auto has = [&](int job, const QString &text) {
            return printers.raw[job].text.contains(toKorean(text));
        };
        QVERIFY(has(0, "[2026-02-09]            [외래]\r\n     13340      8640      4700      4700\r\n---"));
        QVERIFY(has(1, "\x13 총수납금액[(1)+(2)] :          4,700 원\r\n="));
        QVERIFY(has(2, "2026-01-01     4700    700              \r\n"));
        QVERIFY(has(2, "-\r\n\x13 실수납금    187300") && !has(2, "\x1bP"));

        printPatientForm(forms, PatientForms::OfSimpleReceipt, {.route = 1, .amounts = Amounts::ByHand});
        printPatientForm(forms, PatientForms::OfSimpleReceipt, {.route = 0, .amounts = Amounts::ByHand});
        QVERIFY(!printers.printed[4].printout.texts(1).contains("4,700") && !has(4, "4,700"));
        QCOMPARE(printers.raw[4].port, "LPT1.");
    }
};

QTEST_MAIN(TestTakings)
#include "takings.moc"
