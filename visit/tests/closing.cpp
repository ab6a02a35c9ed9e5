#include "foundation/records/usage.h"
#include "visit/saving/collect.h"
#include "visit/saving/visitrow.h"
#include "visit/tests/orderclinic.h"

#include <QTest>

// What follows from the priced visit when it closes: the amount, its row in the visit list, who is told, and
// the prescription.
class TestClosing : public QObject
{
    Q_OBJECT
    OrderClinic clinic_;

    // A visit with the totals that a case is about.
    struct Priced {
        Visit visit;
        SaveRequest request;
        PricedStatement price;
        Class_Asks claim;
        Class_List row;
        QList<OrderLine> boardOrders;

        explicit Priced(int insuranceClass = InsuranceClass::InsuredOut, int special = 0)
            : visit(Visit::open("1234", "20260316"))
        {
            visit.insuranceClass = claim.Rec_NaeWon_Bun = insuranceClass;
            visit.specialCase = claim.Rec_TukYe_Bun = special;
            claim.Rec_Code = visit.chtNo();
            claim.Rec_Ymd = visit.ymd;
            price.Totals = {.Tot = 14900, .Cho = 10550, .BuWon = 4350, .GrandTot = 2000};
        }
        ClosingVisit closing() const { return {visit, request, price, claim, row, {}, boardOrders}; }
        Closing settled() const { return {amountToCollect(price.Totals, claim)}; }
        void store(const Closing &settled)
        {
            const Database list(Settings::current().Path_List + "2026", Database::Shared);
            row = closedRow(list, closing(), settled);
            row.store(list);
        }
    };

private slots:
    void initTestCase()
    {
        OrderClinic::patient("1234");
        QVERIFY(LoadUsageTables());
    }
    void init()
    {
        OrderClinic::plainOptions();
        clinic_.prompts.asked.clear(), clinic_.prompts.answers.clear();
        Database(Settings::current().Path_List + "2026", Database::Shared)
            .run("delete from {list} where Ymd = '20260316'");
    }

    void amount_data()
    {
        QTest::addColumn<int>("covered");
        QTest::addColumn<int>("others");
        QTest::addColumn<int>("insurance");
        QTest::addColumn<int>("special");
        QTest::addColumn<QString>("options"); // "144=01 326=50"
        QTest::addColumn<int>("expected");
        const int rounded[] = {4350, 4300, 4400, 4400, 4350, 4350, 4350, 4000, 4500, 4500};
        for (int rule = 0; rule < 10; ++rule)
            QTest::addRow("rule %d", rule)
                << 4350 << 0 << 1 << 0 << QString("144=0%1").arg(rule) << rounded[rule];
        const auto row = [](const char *name, std::array<int, 4> visit, const char *options, int expected) {
            QTest::newRow(name) << visit[0] << visit[1] << visit[2] << visit[3] << options << expected;
        };
        row("a half to the even hundred", {4250, 0, 1, 0}, "144=03", 4200);
        row("a half to the even five hundred", {4250, 0, 1, 0}, "144=09", 4000);
        row("down to ten", {4355, 0, 1, 0}, "144=04", 4350);
        row("up to ten", {4341, 0, 1, 0}, "144=05", 4350);
        row("a half to the even ten", {4345, 0, 1, 0}, "144=06", 4340);
        row("a multiple stays", {4400, 0, 1, 0}, "144=02", 4400);
        row("both kinds", {4350, 2000, 1, 0}, "144=01", 6300);
        row("veteran", {4350, 2000, 1, SpecialCase::Veteran}, "144=01", 2000);
        row("mutual aid", {4350, 2000, 1, SpecialCase::CatholicMutual}, "278=YES", 3500);
        row("mutual aid unset", {4350, 2000, 1, SpecialCase::CatholicMutual}, "", 6350);
        row("uninsured by half", {12345, 0, 0, 0}, "326=50", 6100);
        row("insured in full", {12345, 0, 1, 0}, "326=50", 12345);
        row("fixed by 2 days of medicine", {4350, 0, 1, 0}, "144=10 281=1000 282=1500 283=2000", 1500);
        row("fixed at nothing", {4350, 0, 1, 0}, "144=10 282=0", 4350);
        row("fixed only for the insured", {4350, 0, 2, 0}, "144=10 282=1500", 4300);
    }
    void amount()
    {
        QFETCH(int, covered);
        QFETCH(int, others);
        QFETCH(int, insurance);
        QFETCH(int, special);
        QFETCH(QString, options);
        for (const QString &option : options.split(' ', Qt::SkipEmptyParts))
            OrderClinic::set(option.section('=', 0, 0).toInt(), option.section('=', 1));
        Settings::current().setRate(39, 5, 20260101, 1500);
        Class_Asks claim;
        claim.Rec_Ymd = "20260316";
        claim.Rec_NaeWon_Bun = insurance;
        claim.Rec_TukYe_Bun = special;
        claim.Rec_He(14) = 2;
        QTEST(amountToCollect({.BuWon = covered, .GrandTot = others}, claim), "expected");
    }

    void row()
    {
        OrderClinic::set(144, "01");
        Settings::current().setRate(41, 5, 20260101, 15000);
        Priced visit;
        visit.store(visit.settled());
        const Class_List &row = visit.row;
        QCOMPARE(
            (QList<int>{row.Rec_TPrice, row.Rec_TotPrice, row.Rec_BPrice, row.Rec_CPrice, row.Rec_BiPrice,
                        row.Rec_SPrice, row.Rec_SHPrice, row.Rec_Sw(1), row.Rec_Tn(2), row.Rec_Tn(3)}),
            (QList<int>{16900, 14900, 4350, 10550, 2000, 6300, 6300, 9, 2, 1}));

        // The desk has taken it. What was fixed there stays, until there is more to take.
        const Database list(Settings::current().Path_List + "2026", Database::Shared);
        visit.row.setDebts(1000, 500);
        visit.row.store(list);
        list.run("update {list} set sw2 = 1, Dc = 300 where Ymd = '20260316'");
        Closing settled = visit.settled();
        visit.store(settled);
        QCOMPARE(int(visit.row.Rec_Sw(2)), 1);
        visit.price.Totals = {.Tot = 15000, .BuWon = 5350, .GrandTot = 2000};
        settled = visit.settled();
        settled.paidIn = 0;
        visit.store(settled);
        QCOMPARE((QList<int>{row.Rec_SPrice, row.Rec_Sw(2), row.Rec_Dc, row.Rec_MPrice, row.Rec_IPrice,
                             row.Rec_Tn(2), row.Rec_Tn(3)}),
                 (QList<int>{7300, 0, 300, 1000, 0, 1, 1}));
    }

    // The desk ticks, or takes its tick back, while the question about the difference stands.
    void theDesksWordHolds()
    {
        Class_List row = withPayment({}, {5600});
        row.Rec_Sw(2) = 1;
        QCOMPARE(withPayment(row, {.toCollect = 45600, .sameDay = SameDayAnswer{0, 0}}).toTake(), 40000);
        row.Rec_Sw(2) = 0;
        QCOMPARE(withPayment(row, {.toCollect = 45600, .sameDay = SameDayAnswer{5600, 5600}}).toTake(),
                 45600);
        // It had ticked the wrong patient, who was closed once more meanwhile.
        row.Rec_Sw(2) = 1;
        row = withPayment(row, {5600});
        row.Rec_Sw(2) = 0;
        QCOMPARE(row.toTake(), 5600);
    }

    // The patient has gone, so only what he still owes moves with his bill.
    void theBillChangesAfterTheClose_data()
    {
        QTest::addColumn<QString>("ymd");
        QTest::addColumn<bool>("isTicked");
        QTest::addColumn<int>("bill");            // of 45,600, of which 10,000 were left unpaid
        QTest::addColumn<QList<int>>("expected"); // the debt, what the desk asks, what papers attest
        QTest::newRow("before the tick") << "20260316" << false << 5600 << QList<int>{5600, 0, 0};
        QTest::newRow("a part of it") << "20260316" << false << 25600 << QList<int>{10000, 15600, 15600};
        QTest::newRow("more") << "20260316" << false << 55600 << QList<int>{10000, 45600, 45600};
        QTest::newRow("ticked") << "20260316" << true << 25600 << QList<int>{0, 35600, 25600};
        QTest::newRow("ticked, more") << "20260316" << true << 55600 << QList<int>{10000, 35600, 35600};
        QTest::newRow("never ticked") << "20260313" << false << 55600 << QList<int>{10000, 35600, 35600};
        QTest::newRow("never ticked, less")
            << "20260313" << false << 25600 << QList<int>{10000, 15600, 15600};
    }
    void theBillChangesAfterTheClose()
    {
        QFETCH(QString, ymd);
        QFETCH(bool, isTicked);
        QFETCH(int, bill);
        Class_List row = withPayment({}, {.toCollect = 45600, .leftUnpaid = 10000});
        row.Rec_Ymd = ymd;
        row.Rec_Sw(Class_List::Paid) = isTicked;
        row = withNewBill(row, bill);
        QTEST((QList<int>{row.Rec_MPrice, row.toTake(), row.received()}), "expected");
        QCOMPARE(int(row.Rec_Sw(Class_List::Paid)), int(isTicked));
    }

    void aDebtTakesNoAmountBelowNothing()
    {
        Class_List row = withPayment({}, {.toCollect = 5600, .received = 5500});
        row.setDebts(5600, 0);
        QCOMPARE(row.toTake(), 0);
        row = withPayment({}, {5600});
        row.Rec_Sw(Class_List::Paid) = 1;
        row = withPayment(row, {.toCollect = 5600, .received = 5100}); // he gets 500 back, and then more
        row.setDebts(2000, 0);
        QCOMPARE(row.toTake(), -2500);
    }

    // Of 47,100 the patient leaves a part unpaid. Then an order is taken back.
    void aDebtIsNoMoreThanWhatIsNotPaid_data()
    {
        QTest::addColumn<int>("unpaid");
        QTest::addColumn<int>("paidIn");
        QTest::addColumn<bool>("isTicked");
        QTest::addColumn<int>("bill");
        QTest::addColumn<QList<int>>("expected"); // the debt, and what the desk asks
        QTest::newRow("just what he paid") << 40000 << 0 << true << 7100 << QList<int>{0, 0};
        QTest::newRow("more") << 40000 << 0 << true << 10000 << QList<int>{2900, 0};
        QTest::newRow("less") << 40000 << 0 << true << 5100 << QList<int>{0, -2000};
        QTest::newRow("the debt wasn't for it") << 2000 << 0 << true << 7100 << QList<int>{0, -38000};
        QTest::newRow("with an old debt") << 40000 << 6900 << true << 7100 << QList<int>{0, 0};
        QTest::newRow("before the desk") << 40000 << 0 << false << 7100 << QList<int>{7100, 0};
    }
    void aDebtIsNoMoreThanWhatIsNotPaid()
    {
        QFETCH(int, unpaid);
        QFETCH(int, paidIn);
        QFETCH(bool, isTicked);
        QFETCH(int, bill);
        Class_List row = withPayment({}, {.toCollect = 47100, .leftUnpaid = unpaid, .paidIn = paidIn});
        row.Rec_Sw(Class_List::Paid) = isTicked;
        for (int close = 0; close < 2; ++close) {
            row = withPayment(row, {bill});
            QTEST((QList<int>{row.Rec_MPrice, row.Rec_Sw(Class_List::Paid) ? 0 : row.toTake()}), "expected");
        }
    }

    void whoIsTold_data()
    {
        QTest::addColumn<bool>("hold");
        QTest::addColumn<int>("insurance");
        QTest::addColumn<int>("setting");
        QTest::addColumn<int>("state");
        QTest::addColumn<QString>("id");
        QTest::newRow("finished") << false << 1 << 303 << int(WaitState::Finished) << "2000";
        QTest::newRow("in the ward") << false << 7 << 303 << int(WaitState::Removed) << "2000";
        QTest::newRow("in the ward, paying") << false << 7 << 0 << int(WaitState::Finished) << "2000";
        QTest::newRow("held") << true << 1 << 0 << int(WaitState::Held) << "6803151234567";
        QTest::newRow("held until") << true << 1 << 159 << int(WaitState::HeldWithAmount) << "2000";
    }
    void whoIsTold()
    {
        QFETCH(bool, hold);
        QFETCH(int, insurance);
        QFETCH(int, setting);
        if (setting) OrderClinic::set(setting, "YES");
        Priced visit(insurance);
        visit.request.hold = hold;
        Closing settled = visit.settled();
        settled.sameDay = {.counts = settled.toCollect - 2000}; // paid this morning
        visit.store(settled);
        const QList<WaitPayMessage> messages = closeMessages(visit.closing(), settled);
        QCOMPARE(messages.size(), 1);
        QTEST(messages[0].State, "state");
        QTEST(messages[0].Id, "id");
        QCOMPARE(messages[0].Kind, 0); // not paid, and no state
        QCOMPARE(messages[0].ChtNo + messages[0].Ymd + messages[0].Name, "123420260316홍길동");
        QCOMPARE(knownListPath(messages[0]), messages[0].ListDbPath);
    }

    void departments()
    {
        for (int setting : {340, 341}) OrderClinic::set(setting, "YES");
        Priced visit;
        for (const char *code : {"-L99", "-X99", "-P99"}) // the last one has no board of its own
            visit.boardOrders.emplaceBack().code = code;
        const auto close = [&] {
            Closing settled = visit.settled();
            settled.boards = askAboutBoards(visit.closing());
            visit.store(settled);
            QString told = visit.row.Rec_Tt(1) + visit.row.Rec_Tt(2) + visit.row.Rec_Tt(3);
            for (const WaitPayMessage &message : closeMessages(visit.closing(), settled))
                told += QString(" %1").arg(message.State);
            return told;
        };
        QCOMPARE(close(), "11 7 11 3");
        QVERIFY(clinic_.prompts.asked.isEmpty());
        clinic_.prompts.answers = {Answer::No, Answer::Cancel};
        QCOMPARE(close(), "91 9 3");
        QCOMPARE(clinic_.prompts.asked[0].title, "검사가 지시된 상태");
        clinic_.prompts.answers = {Answer::Yes, Answer::Cancel};
        QCOMPARE(close(), "11 7 3");
        QCOMPARE(clinic_.prompts.asked[2].title, "검사가 확인된 상태");

        Closing held = visit.settled(); // until his pictures are there
        held.time = "11:20:00", held.boards = {{Board::Xray}};
        visit.store(held);
        QCOMPARE(visit.row.Rec_Tme, "11:20:00");
    }

    // ---- prescription

    static OrderLine order(const QString &code, const QString &name, std::array<int, 4> classes, float dose,
                           float days, const QString &usage, const QString &unit = {})
    {
        OrderLine line;
        line.code = code;
        line.name = name;
        line.dose = dose;
        line.days = days;
        line.usage = usage;
        line.item.claimCode = "A12345678";
        line.item.material = 100;
        line.item.itemClass = classes[0], line.item.modifier = classes[1];
        line.item.receiptGroup = classes[2], line.item.priceType = classes[3];
        line.item.unit = unit;
        return line;
    }
    static QStringList lines(const Prescription &prescription)
    {
        QStringList lines;
        for (const PrescriptionItem &item : prescription.items)
            lines += QString("%1 %2x%3x%4 %5 %6")
                         .arg(item.name)
                         .arg(item.dose)
                         .arg(item.times)
                         .arg(item.order.days)
                         .arg(item.outside ? "원외" : "원내", item.usage);
        return lines;
    }

    void items()
    {
        OrderClinic::set(387, "YES");
        OrderClinic::set(386, "20011115");
        const std::array<int, 4> oral{ItemClass::OralDrug, 0, ReceiptGroup::OralDrug, 3},
            injection{ItemClass::Injection, 0, ReceiptGroup::Injection, 3},
            note{ItemClass::UsageNote, 0, 0, 0};
        auto modified = [](std::array<int, 4> classes, int modifier) {
            classes[1] = modifier;
            return classes;
        };
        OrderLine switched = order("D*", "라정", oral, 2, 3, "30000");
        switched.notClaimed = true;
        OrderLine withoutClaimCode = order("E", "마정", oral, 1, 3, "30000");
        withoutClaimCode.item.claimCode.clear();
        const QList<OrderLine> orders{
            order("A", "가정", oral, 0.105f, 3, "30000"),
            order("B", "나시럽", oral, 0.5, 3, "10000", "=2"),
            order("B2", "나액", oral, 0.35f, 3, "10000", "=10"),
            order("C+", "다정", oral, 2, 3, "30000"),
            switched,
            withoutClaimCode,
            order("F", "바정", modified(oral, FeeModifier::Narcotic), 1, 3, "30000"),
            order("G", "사주", injection, 1, 1, ""),
            order("H", "아주", modified(injection, FeeModifier::AlwaysOutside), 1, 1, "2"),
            order("H1", "공휴일주", injection, 1, 1, "20000"), // special codes
            order("H2", "왼쪽주", injection, 1, 1, "00200"),
            order("I", "주사료", {ItemClass::Injection, 0, ReceiptGroup::Injection, PriceType::Fee}, 1, 1,
                  ""),
            order("N1", "물에 타서", note, 1, 1, ""),
            order("N2", "천천히", note, 1, 1, ""),
            order("P", "냉장 보관", {ItemClass::DispensingNote, 0, 0, 0}, 1, 1, ""),
        };
        Class_Asks claim;
        claim.Rec_Ymd = "20260316";
        claim.Rec_NaeWon_Bun = InsuranceClass::InsuredOut;
        Prescription prescription = prescriptionOf(orders, claim);
        const QString notes = "물에 타서 천천히";
        QCOMPARE(lines(prescription),
                 (QStringList{"가정 0.04x3x3 원외 " + notes, "나시럽 0.25x1x3 원외 " + notes,
                              "나액 0.04x1x3 원외 " + notes, "비급여-다정 0.67x3x3 원외 " + notes,
                              "비급여-부담100%-라정 0.67x3x3 원외 " + notes,
                              "비급여-마정 0.33x3x3 원외 " + notes, "사주 1x1x1 원내 ", "아주 0.5x2x1 원외 ",
                              "공휴일주 1x1x1 원내 ", "왼쪽주 1x1x1 원내 "}));
        QCOMPARE(prescription.items[5].claimCode, "비급여");
        QCOMPARE(prescription.usageNote + '|' + prescription.pharmacyNote, "물에 타서\n천천히|냉장 보관");
        prescription.items[3].outside = false;
        QCOMPARE(prescriptionTotals(prescription.items), "처방명칭 (보험:1118, 일반:0)");

        // A note is the medicine's above it, unless that has words of its own.
        const QList<OrderLine> shared{order("A", "가정", oral, 3, 3, "3"),
                                      order("B", "나정", oral, 3, 3, "3"),
                                      order("N1", "아침에", note, 1, 1, "")};
        for (const QString usage : {"3", "31023"}) {
            QList<OrderLine> each = shared;
            each[1].usage = usage;
            const QString own = UsageCodeText(usage);
            QCOMPARE(lines(prescriptionOf(each, claim)),
                     (QStringList{"가정 1x3x3 원외 " + (own.isEmpty() ? QString("아침에") : QString()),
                                  "나정 1x3x3 원외 " + (own.isEmpty() ? QString("아침에") : own)}));
        }

        claim.Rec_NaeWon_Bun = InsuranceClass::InsuredIn; // only what the ward doesn't have
        claim.Rec_TukYe_Bun = SpecialCase::InpatientPrescription;
        QCOMPARE(
            lines(prescriptionOf({order("J", "자정", modified(oral, FeeModifier::Outside), 1, 1, "10000"),
                                  order("K", "차정", oral, 1, 1, "10000")},
                                 claim)),
            (QStringList{"자정 1x1x1 원내 ", "차정 1x1x1 원외 "}));
    }

    void ticksStayWithTheirAmount()
    {
        const Priced visit;
        const auto issued = [&](const QList<float> &days) {
            QList<OrderLine> orders;
            for (float each : days)
                orders +=
                    order("A", "가정", {ItemClass::OralDrug, 0, ReceiptGroup::OralDrug, 3}, 3, each, "30000");
            return prescriptionOf(orders, visit.claim);
        };
        Prescription both = issued({1, 5});
        both.items[0].outside = false;
        const Database stored(monthPath(Setup(Setting::PsDb), "20260316"), Database::Shared);
        storePrescription(stored, both, visit.claim);
        const auto before = StoredPrescription::read(stored, visit.claim.Rec_Ymd, visit.claim.Rec_Code);
        const auto outside = [&](const QList<float> &days) {
            QString ticks;
            for (const PrescriptionItem &item : before.carriedInto(issued(days), issued({1, 5})).items)
                ticks += QString::number(item.outside);
            return ticks;
        };
        QCOMPARE(outside({5}), "1");
        QCOMPARE(outside({5, 2}), "10"); // the first one was changed and moved
        for (const char *table : {"pshead", "psslip"}) stored.run(QString("delete from {%1}").arg(table));
    }

    void whoHasOne()
    {
        using namespace InsuranceClass;
        QString issued;
        for (int special = 0; special <= SpecialCase::Veteran; ++special)
            issued += QString::number(hasPrescription(InsuredOut, special)) +
                      QString::number(hasPrescription(InsuredIn, special)) + ' ';
        QCOMPARE(issued, "10 10 10 10 10 10 10 10 10 10 00 00 00 00 00 00 00 00 00 11 10 10 ");
    }

    void numbers()
    {
        OrderClinic::set(343, "100");
        OrderClinic::set(11, "이름이긴의사선생"); // the table has room for six syllables
        Priced visit;
        Prescription prescription = prescriptionOf(
            {order("A", "가정", {ItemClass::OralDrug, 0, ReceiptGroup::OralDrug, 3}, 1, 3, "30000")},
            visit.claim);
        const Database stored(monthPath(Setup(Setting::PsDb), "20260316"), Database::Shared);
        const auto issue = [&](const QString &chtNo, int typed = 0) {
            Class_Asks claim = visit.claim;
            claim.Rec_Code = chtNo;
            prescription.number = typed;
            return prescriptionNumberText(storePrescription(stored, prescription, claim));
        };
        const auto count = [&](const QString &table) {
            Rows row = stored.rows("select count(*) from {" + table + "} where Ymd = '20260316'");
            row.next();
            return row.number(0);
        };
        stored.run("insert into {psslip} (Ymd, Seq, rowno, mnm) values ('20260316', '00101', 7, '남은 줄')");
        QCOMPARE(issue("1"), "00101");
        QCOMPARE(issue("2"), "00102");
        QCOMPARE(issue("1"), "00101");
        QCOMPARE(issue("3", 102), "00103"); // somebody else's
        QCOMPARE(issue("2", 5), "00005");
        QCOMPARE(count("pshead") + count("psslip"), 7); // the patient may have 102 on paper
        QVERIFY(isOthersNumber(stored, "20260316", 5, "1") && !isOthersNumber(stored, "20260316", 5, "2"));

        OrderClinic::set(11, "다른의사"); // counts for himself, past the numbers that are taken
        QCOMPARE(prescriptionNumber(stored, "20260316", "4"), 104);
        QCOMPARE(issue("4"), "00104");
        removePrescription(stored, "20260316", "1", Sent::Too);
        const QList<PrescriptionItem> items = std::exchange(prescription.items, {});
        QCOMPARE(issue("4"), "00000");
        QCOMPARE(count("pshead") + count("psslip"), 7);
        prescription.items = items;
        QCOMPARE(issue("6"), "00105");
    }
};
QTEST_GUILESS_MAIN(TestClosing)
#include "closing.moc"
