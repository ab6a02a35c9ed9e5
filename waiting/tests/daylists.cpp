#include "foundation/codes.h"
#include "foundation/messages/waitmessage.h"
#include "foundation/records/list.h"
#include "foundation/records/masters.h"
#include "foundation/settings.h"
#include "platform/clock.h"
#include "platform/promptscript.h"
#include "waiting/paymentlist.h"
#include "waiting/waitinglist.h"

#include <QTemporaryDir>
#include <QTest>

static const QString day = "20240105";

class TestDayLists : public QObject
{
    Q_OBJECT
    std::unique_ptr<QTemporaryDir> folder_;
    PromptScript prompts_;

    QString file(const QString &name) const { return folder_->filePath(name); }

    // Settings databases, one for each "department code. name" and the stem of its visit list.
    void useSettings(const QList<QPair<QString, QString>> &departments,
                     const QMap<int, QString> &options = {})
    {
        std::vector<Class_Setup> setups;
        for (const auto &[department, visits] : departments) {
            Class_Setup &setup = setups.emplace_back();
            setup.setSetup(12, department);
            setup.setSetup(27, file("reserve"));
            setup.setSetup(28, file(visits));
            for (auto option = options.begin(); option != options.end(); ++option)
                setup.setSetup(option.key(), option.value());
        }
        Settings::set(setups);
    }

    struct Visit {
        QString chartNo, time;
        int state = ListState::Waiting;
        int examKind = 0;
        QStringList orders = {};
        int department = 1, nw = 0, paid = 0, amount = 0, total = 0;
        int insurance = InsuranceClass::InsuredOut;
    };
    void store(const Visit &visit, const QString &visits = "list2024") const
    {
        Class_List row;
        row.DbPath = file(visits);
        row.Rec_Key = row.FindItem = day + visit.chartNo;
        row.Rec_Code = visit.chartNo;
        row.Rec_Ymd = day;
        row.Rec_Name = "환자" + visit.chartNo;
        row.Rec_Id = "8001011000008";
        row.Rec_Tme = visit.time;
        row.Rec_Gb(1) = visit.insurance;
        row.Rec_Gb(2) = visit.department;
        row.Rec_Gb(4) = visit.examKind;
        row.Rec_Sw(1) = visit.state;
        row.Rec_Sw(2) = visit.paid;
        row.Rec_Nw = visit.nw;
        for (int i = 0; i < visit.orders.size(); ++i) row.Rec_Tt(i + 1) = visit.orders[i];
        row.Rec_SPrice = row.Rec_SHPrice = visit.amount;
        row.Rec_TPrice = std::max(visit.amount, visit.total);
        QVERIFY(row.Insert());
    }
    void book(const QString &chartNo, const QString &time, int department = 1, int room = 0) const
    {
        Class_Reserve row;
        row.DbPath = file("reserve");
        row.Rec_Key = day + chartNo;
        row.Rec_Code = chartNo;
        row.Rec_Ymd = day;
        row.Rec_Nm = "예약" + chartNo;
        row.Rec_Tme = time;
        row.Rec_Gb(1) = department;
        row.Rec_Gb(2) = room;
        row.Rec_Tn(1) = 1;
        QVERIFY(row.Insert());
    }

    static QStringList lines(const DayList &list, const QList<int> &columns)
    {
        QStringList lines;
        for (int row = 1; row <= list.sheet.rows(); ++row) {
            QStringList texts;
            for (int column : columns) texts += list.sheet.text(row, column);
            lines += texts.join(' ');
        }
        return lines;
    }
    static QStringList everything(DayList &list)
    {
        QStringList all = lines(list, {1, 2, 3, 4, 5, 6, 7, 8});
        for (int row = 1; row <= list.sheet.rows(); ++row)
            all[row - 1] += QString(" %1 %2").arg(int(list.sheet.tone(row, 1))).arg(list.sheet.rowMark(row));
        return all << list.report();
    }

private slots:
    void init()
    {
        folder_ = std::make_unique<QTemporaryDir>();
        Class_List().createTable(Database::create(file("list")));
        Class_List().createTable(Database::create(file("dental")));
        Class_Reserve().createTable(Database::create(file("reserve")));
        prompts_.asked.clear();
        prompts_.answers.clear();
    }

    void marksAndOrder_data()
    {
        QTest::addColumn<bool>("chart");
        QTest::addColumn<int>("state");
        QTest::addColumn<bool>("heldFirst");
        QTest::addColumn<QStringList>("expected");

        QTest::newRow("reception, waiting")
            << false << 1 << false << QStringList{"C 0건강검진", "E 1_P", "A 1_P"};
        QTest::newRow("reception, all")
            << false << 0 << false << QStringList{"C 0건강검진", "E 1_P", "A 1_P", "B 2_W"};
        QTest::newRow("those on hold first")
            << false << 0 << true << QStringList{"C 0건강검진", "B 1_W", "E 2_P", "A 2_P"};
        QTest::newRow("chart: back from the laboratory")
            << true << 1 << false << QStringList{"C 0건강검진", "E 1_P", "A 1_P", "B 2_W", "D P->"};
        QTest::newRow("on hold only") << true << 2 << false << QStringList{"E 1_P", "B 2_W"};
    }
    void marksAndOrder()
    {
        QFETCH(bool, chart);
        QFETCH(int, state);
        QFETCH(bool, heldFirst);
        useSettings({{"01.내과", "list"}}, {{80, "건강검진"}, {100, "YES"}, {317, heldFirst ? "YES" : ""}});
        store({"A", "09:10:00"});
        store({"B", "09:00:00", ListState::Held});
        store({"C", "09:30:00", ListState::Waiting, 1});
        store({"D", "08:00:00", ListState::Finished, 0, {"2", "", "1"}});
        book("E", "083000");

        WaitingList list(chart ? WaitingRules::chart : WaitingRules::reception);
        list.day = day;
        list.state = state;
        QCOMPARE(list.read(), QStringList());
        QTEST(lines(list, {WaitingList::ChartNo, WaitingList::Mark}), "expected");
        QCOMPARE(list.sheet.text(list.find("E"), WaitingList::Time), "08:30:00");
        QCOMPARE(list.report(), QString("대기 %1 명").arg(list.sheet.rows() - 1, 3));
        if (const int held = list.find("B")) QCOMPARE(list.sheet.tone(held, 1), Tone::Hold);
    }

    void whoIsCalledNext_data()
    {
        QTest::addColumn<int>("state");
        QTest::addColumn<QStringList>("exams"); // laboratory, X-ray, physiotherapy
        QTest::addColumn<int>("paid");          // 2: nobody ticks payments there
        QTest::addColumn<int>("turn");
        QTest::addColumn<int>("insurance");
        const auto row = [](const char *name, int state, const QStringList &exams, int paid, int turn,
                            int insurance = InsuranceClass::InsuredOut) {
            QTest::newRow(name) << state << exams << paid << turn << insurance;
        };
        using enum DayList::Turn;
        using namespace ListState;
        row("new", Waiting, {}, 0, InOrder);
        row("on hold", Held, {}, 0, InOrder);
        row("at the laboratory", Held, {"1"}, 0, Never);
        row("with a film, and now there", Held, {"1", "2"}, 0, First);
        row("at the X-ray with a blood count", Finished, {"2", "1"}, 0, Never);
        row("received again", Waiting, {"1"}, 0, InOrder);
        row("back on hold", Held, {"2"}, 1, First);
        row("back, and still to pay", Finished, {"", "2"}, 0, First);
        row("back, and may have gone home", Finished, {"", "2"}, 1, Last);
        row("or has, where nobody ticks", Finished, {"", "2"}, 2, Last);
        row("on hold there", Held, {"", "2"}, 2, First);
        row("with a film, and physiotherapy to come", Held, {"", "2", "1"}, 0, First);
        row("on hold for physiotherapy", Held, {"", "", "1"}, 0, Never);
        row("and back", Held, {"", "", "2"}, 0, First);
        row("after physiotherapy", Finished, {"9", "", "2"}, 0, Never);
        row("received again after it", Waiting, {"", "", "2"}, 0, First);
        row("in the ward", Finished, {"2", "2"}, 0, Never, InsuranceClass::InsuredIn);
        row("on hold there, for his blood count", Held, {"1"}, 0, Never, InsuranceClass::InsuredIn);
    }
    void whoIsCalledNext()
    {
        QFETCH(int, state);
        QFETCH(QStringList, exams);
        QFETCH(int, paid);
        useSettings({{"01.내과", "list"}});
        store({"she", "08:30:00", ListState::Finished, 0, {}, 1, 0, paid != 2, 4800});
        WaitingList list(WaitingRules::chart);
        list.day = day;
        list.read();
        QFETCH(int, insurance);
        store({"he", "09:00:00", state, 0, exams, 1, 0, paid == 1, 4800, 0, insurance});
        list.refresh("he");
        const int row = list.find("he");
        QTEST(row ? int(list.turn(row)) : int(DayList::Never), "turn");
        WaitingList desk(WaitingRules::reception); // goes by the list
        desk.day = day;
        desk.state = 0;
        desk.read();
        QCOMPARE(desk.firstWaiting(), desk.find("he"));
    }

    // Nor is who was seen, until there is something new.
    void whoWasSeenIsNotCalledAgain()
    {
        useSettings({{"01.내과", "list"}, {"55.치과", "dental"}});
        WaitingList list(WaitingRules::chart);
        list.day = day;
        const auto next = [&](const Visit &visit, const QString &visits = "list2024") {
            store(visit, visits);
            list.refresh(visit.chartNo);
            const int row = list.firstWaiting();
            return row ? list.row(row).chartNo : QString();
        };
        QCOMPARE(next({"new", "09:10:00"}), "new");
        QCOMPARE(next({"1", "09:00:00", ListState::Held, 0, {"1", "2"}}), "1");
        list.pass("1");
        QCOMPARE(next({"1", "09:00:00", ListState::Held, 0, {"1", "2"}}), "new");
        QCOMPARE(next({"1", "09:00:00", ListState::Held, 0, {"2", "2"}}), "1"); // marked as before
        list.pass("1");
        list.pass("new");
        QCOMPARE(next({"1", "09:05:00", ListState::Finished, 0, {"2", "2"}, 1, 0, 1}), "");
        QCOMPARE(next({"1", "11:00:00", ListState::Waiting, 0, {"2", "2"}, 1, 0, 1}), "1");
        list.pass("1");
        list.pass("1", YearListPath(2024)); // the own message comes back
        QCOMPARE(next({"1", "11:00:00", ListState::Waiting, 0, {"2", "2"}, 1, 0, 1}), "");
        QCOMPARE(next({"1", "11:00:00", ListState::Waiting, 0, {}, 55}, "dental2024"), "1");

        QCOMPARE(next({"1", "11:00:00", ListState::Waiting, 0, {"2"}, 55}, "dental2024"), "1");
        list.pass("1", YearListPath(2024, Department(55)).toUpper()); // by a colleague
        QCOMPARE(next({"1", "11:01:00", ListState::Finished, 0, {"2"}, 55}, "dental2024"), "");

        // The colleague's patient whom the desk has received for this room, too, goes on waiting.
        QCOMPARE(next({"4", "11:05:00"}), "4");
        list.pass("4", YearListPath(2024));
        QCOMPARE(next({"4", "11:05:00"}), "4");
        list.pass("4");

        QCOMPARE(next({"2", "11:10:00", ListState::Held}), "2");
        list.pass("2");
        QCOMPARE(next({"3", "11:20:00"}), "3"); // and not him whose chart is still open
        list.pass("3");
        QCOMPARE(next({"3", "11:20:00", ListState::Finished}), "2");
        QCOMPARE(next({"2", "11:10:00", ListState::Held, 0, {"1"}}), "");

        // What a colleague's visit changes is no news: he confirms the film, and the hold ends.
        for (const QString chartNo : {"5", "6"}) {
            QCOMPARE(next({chartNo, "11:30:00", ListState::Held, 0, {"2", "2", "1"}}), chartNo);
            list.pass(chartNo);
            QCOMPARE(next({chartNo, "11:30:00", ListState::Held, 0, {"2", "2", "2"}}), chartNo);
            if (chartNo == "6") list.pass(chartNo); // and is on hold once more
            const Visit closed{chartNo, "11:30:00", ListState::Finished, 0, {"2", "9", "2"}, 1, 0, 0, 4800};
            store(closed);
            list.pass(chartNo, YearListPath(2024));
            QCOMPARE(next(closed), "");
        }
    }

    // Whoever was closed before the program was started may have been seen with his results.
    void afterTheStartNewPatientsComeFirst()
    {
        useSettings({{"01.내과", "list"}});
        store({"1", "09:00:00", ListState::Finished, 0, {"2"}, 1, 0, 0, 4800});
        store({"2", "09:10:00", ListState::Finished, 0, {}, 1, 0, 1, 4800});
        WaitingList list(WaitingRules::chart);
        list.day = day;
        list.read();
        QCOMPARE(list.row(list.firstWaiting()).chartNo, "1");
        store({"3", "09:20:00"});
        list.read();
        QCOMPARE(list.row(list.firstWaiting()).chartNo, "3");
        store({"1", "09:00:00", ListState::Finished, 0, {"2", "2"}, 1, 0, 0, 4800});
        list.refresh("1");
        QCOMPARE(list.row(list.firstWaiting()).chartNo, "1");
    }

    // Whatever happens to a patient, after the message the lists equal lists that are read anew.
    void aMessageEqualsReadingAgain()
    {
        useSettings({{"01.내과", "list"}}, {{100, "YES"}, {325, "YES"}});
        for (int i = 0; i < 5; ++i) store({QString::number(i), QString("09:0%1:00").arg(i)});
        store({"7", "08:00:00", ListState::Finished, 0, {}, 1, 0, 0, 4800});
        book("3", "10:00:00");
        WaitingList waiting(WaitingRules::reception);
        PaymentList payment;
        waiting.day = payment.day = day;
        waiting.state = 0;
        waiting.read();
        payment.read();

        const QList<Visit> steps{
            {"9", "08:30:00", ListState::Waiting, 0, {}, 1, -1},           // registered
            {"9", "08:30:00", ListState::Waiting, 3},                      // again, for an examination
            {"2", "09:40:00", ListState::Held, 0, {}, 1, 0, 0, 3000},      // on hold
            {"2", "09:41:00", ListState::Finished, 0, {}, 1, 0, 0, 12300}, // on to the payment desk
            {"2", "09:41:00", ListState::Finished, 0, {}, 1, 0, 1, 12300}, // paid
            {"3", "09:50:00", ListState::Removed},                         // the appointment stays
            {"7", "08:00:00", ListState::Waiting},                         // comes again the same day
        };
        for (const Visit &step : steps) {
            store(step);
            WaitPayMessage message;
            message.Ymd = day;
            message.ChtNo = step.chartNo;
            waiting.apply(message);
            payment.apply(message);

            WaitingList freshWaiting(WaitingRules::reception);
            PaymentList freshPayment;
            freshWaiting.day = freshPayment.day = day;
            freshWaiting.state = 0;
            freshWaiting.read();
            freshPayment.read();
            QCOMPARE(everything(waiting), everything(freshWaiting));
            QCOMPARE(everything(payment), everything(freshPayment));
        }

        store({"8", "09:00:00"});
        WaitPayMessage yesterday;
        yesterday.Ymd = "20240104";
        yesterday.ChtNo = "8";
        waiting.apply(yesterday);
        QCOMPARE(waiting.find("8"), 0);
    }

    void departments()
    {
        // 1 and 3 keep one visit list; dentistry has its own.
        useSettings({{"01.내과", "list"}, {"55.치과", "dental"}, {"11.소아과", "LIST"}});
        store({"1", "09:00:00"});
        store({"2", "09:00:00", ListState::Waiting, 0, {}, Department::Dentistry}, "dental2024");
        WaitingList list(WaitingRules::reception);
        list.day = day;
        list.read();
        QCOMPARE(lines(list, {WaitingList::ChartNo, WaitingList::DepartmentNo}),
                 QStringList({"1 01", "2 55"}));
        list.department = Department(55);
        list.read();
        QCOMPARE(list.find("1"), 0);
        QCOMPARE(list.find("2"), 1);
        QCOMPARE(DayList::departments(),
                 QList<Department>({Department(0), Department(1), Department(26), Department(11)}));
        QVERIFY(!DayList::hasTabs());

        // Both numbers of dentistry are one department.
        useSettings({{"01.내과", "list"}});
        store({"3", "09:10:00", ListState::Waiting, 0, {}, Department::Dentistry});
        store({"4", "09:20:00", ListState::Waiting, 0, {}, Department::DentistryPlace});
        list.read();
        QCOMPARE(lines(list, {WaitingList::ChartNo}), QStringList({"3", "4"}));
    }

    void anAppointmentWithoutAPlaceIsOnEveryList()
    {
        useSettings({{"01.내과", "list"}, {"55.치과", "dental"}}, {{100, "YES"}, {320, "YES"}, {14, "01"}});
        book("any", "090000", 0, 0);
        book("own", "091000", 1, 1);
        book("room2", "092000", 1, 2);
        book("dental", "093000", Department::DentistryPlace, 0);
        book("no settings", "094000", 5, 1);
        WaitingList list(WaitingRules::reception);
        list.day = day;
        list.read();
        QCOMPARE(lines(list, {WaitingList::ChartNo}), QStringList({"any", "own", "no settings"}));
        list.tab = 2;
        list.read();
        QCOMPARE(lines(list, {WaitingList::ChartNo}), QStringList({"any", "dental"}));

        // Without tabs the menu decides, and not the patient who is open.
        useSettings({{"01.내과", "list"}, {"55.치과", "dental"}}, {{100, "YES"}, {14, "01"}});
        list.tab = 1;
        Settings::turnTo(2);
        list.read();
        Settings::turnTo(1);
        QCOMPARE(lines(list, {WaitingList::ChartNo}), QStringList({"any", "own", "no settings"}));

        // Two doctors of one department.
        useSettings({{"01.내과", "list"}}, {{100, "YES"}, {16, "YES"}, {14, "01"}});
        WaitingList ownRoom(WaitingRules::chart);
        ownRoom.day = day;
        ownRoom.startFilters();
        ownRoom.read();
        QCOMPARE(ownRoom.find("room2"), 0);
        QVERIFY(ownRoom.find("own") && ownRoom.find("any"));
        ownRoom.room = 0;
        ownRoom.read();
        QVERIFY(ownRoom.find("room2"));
    }

    // Who was received for no room, or no department, would else be on nobody's list.
    void aVisitWithoutAPlaceIsOnEveryList()
    {
        useSettings({{"01.내과", "list"}}, {{14, "02"}, {15, "YES"}, {16, "YES"}});
        const auto at = [&](const QString &chartNo, int department, int room) {
            store({chartNo, "09:00:00", ListState::Waiting, 0, {}, department, 0, 0, 4800});
            Database(file("list2024"), Database::Shared)
                .run("update {list} set gb5 = ? where Code = ?", {room, chartNo});
        };
        at("any", 0, 0);
        at("here", 1, 2);
        at("next door", 1, 1);
        at("dental", Department::Dentistry, 2);
        WaitingList chart(WaitingRules::chart);
        PaymentList desk;
        for (DayList *list : QList<DayList *>{&chart, &desk}) {
            list->day = day;
            list->startFilters();
            if (list == &desk) list->department = Department(1);
            list->read();
            QVERIFY(list->find("any") && list->find("here"));
            QCOMPARE(list->sheet.rows(), 2);
        }
    }

    // A press that is on its way reaches the patient for whom it was meant.
    void theRowsHoldStillUnderTheHand()
    {
        useSettings({{"01.내과", "list"}});
        const auto closes = [&](const QString &chartNo, const QString &time, int paid = 0) {
            store({chartNo, time, ListState::Finished, 0, {}, 1, 0, paid, 4800});
        };
        const auto tick = [](PaymentList &list, const QString &chartNo) {
            const int row = list.find(chartNo);
            list.sheet.setChecked(row, PaymentList::Paid, !list.row(row).paid);
            return list.storeTick(row).has_value();
        };
        closes("1", "09:10:00");
        closes("2", "09:20:00");
        PaymentList list;
        list.day = day;
        list.read();
        const QStringList seen = lines(list, {PaymentList::ChartNo});
        list.holdStill();
        closes("3", "09:30:00");
        closes("2", "09:05:00", 1); // a colleague takes the money
        for (const char *chartNo : {"3", "2"}) list.apply({.ChtNo = chartNo, .Ymd = day});
        QVERIFY(!tick(list, "2"));
        QVERIFY(prompts_.asked.takeLast().text.contains("이미 확인되어"));
        QVERIFY(tick(list, "1"));
        QCOMPARE(lines(list, {PaymentList::ChartNo}), seen);
        QVERIFY(list.sheet.checked(1, PaymentList::Paid) && list.sheet.checked(2, PaymentList::Paid));
        QTRY_COMPARE(lines(list, {PaymentList::ChartNo}), QStringList({"3", "1", "2"}));

        list.holdStill();
        Database(file("list2024"), Database::Shared).run("delete from {list} where Code = '3'");
        list.refresh("3");
        QCOMPARE(list.find("3"), 1);
        list.moveOn();
        QCOMPARE(list.find("3"), 0);
    }

    // Down the column by keys, the next who pays is below, however long the hand rests.
    void whoWasTickedLastKeepsHisPlace()
    {
        useSettings({{"01.내과", "list"}, {"55.치과", "dental"}}, {{320, "YES"}});
        store({"1", "09:10:00", ListState::Finished, 0, {}, 1, 0, 0, 4800});
        store({"2", "09:20:00", ListState::Finished, 0, {}, 1, 0, 0, 4800});
        store({"3", "09:30:00", ListState::Finished, 0, {}, 1, 0, 0, 4800});
        store({"4", "09:40:00", ListState::Finished, 0, {}, 1, 0, 1, 4800});
        PaymentList list;
        list.day = day;
        list.read();
        for (const char *after : {"3 2 1 4", "2 1 4 3"}) {
            const int next = list.row(1).paid ? 2 : 1;
            list.holdStill();
            list.sheet.setChecked(next, PaymentList::Paid, true);
            QVERIFY(list.storeTick(next));
            list.moveOn();
            QCOMPARE(lines(list, {PaymentList::ChartNo}).join(' '), after);
        }
        list.day = "20241230"; // where he has also been, and paid
        Database(file("list2024"), Database::Shared).run("update {list} set Ymd = '20241230'");
        list.read();
        QCOMPARE(lines(list, {PaymentList::ChartNo}).join(' '), "1 4 3 2");
    }

    void whoIsAtThePaymentDesk_data()
    {
        QTest::addColumn<int>("option");
        QTest::addColumn<QStringList>("expected");
        QTest::newRow("finished, the latest first") << 0 << QStringList{"5", "1", "6", "7", "8"};
        QTest::newRow("and on hold") << 325 << QStringList{"5", "2", "1", "6", "7", "8"};
        QTest::newRow("and in examination") << 118 << QStringList{"5", "3", "1", "6", "7", "8"};
        QTest::newRow("without free visits") << 304 << QStringList{"1", "6", "7", "8"};
    }
    void whoIsAtThePaymentDesk()
    {
        QFETCH(int, option);
        useSettings({{"01.내과", "list"}}, {{option, "YES"}});
        store({"1", "09:10:00", ListState::Finished, 0, {}, 1, 0, 0, 4800});
        store({"2", "09:20:00", ListState::Held, 0, {}, 1, 0, 0, 4800});
        store({"3", "09:30:00", ListState::ExamOrdered, 0, {}, 1, 0, 0, 4800});
        store({"4", "09:40:00", ListState::Finished});
        store({"5", "09:50:00", ListState::Finished, 0, {}, 1, 0, 0, 0, 9000});
        store({"6", "09:00:00", ListState::Finished}); // he only pays in on an old debt
        store({"7", "08:50:00", ListState::Finished}); // his orders were taken back after he had paid
        store({"8", "08:40:00", ListState::Waiting, 0, {}, 1, 0, 1, 4800}); // he has come again
        store({"9", "08:30:00", ListState::Waiting});
        const Database year(file("list2024"), Database::Shared);
        year.run("update {list} set IPrice = 500 where Code = '6'");
        year.run("update {list} set sw5 = 4800 where Code = '7'");
        PaymentList list;
        list.day = day;
        list.read();
        QTEST(lines(list, {PaymentList::ChartNo}), "expected");
        QCOMPARE(list.sheet.text(list.find("1"), PaymentList::Amount), "4,800");
    }

    void theDeskSeesWhatIsStillOwed()
    {
        useSettings({{"01.내과", "list"}}, {{19, "20230101"}});
        store({"1", "09:10:00", ListState::Finished, 0, {}, 1, 0, 0, 4800});
        store({"1", "09:10:00"}, "list2023");
        Database(file("list2023"), Database::Shared).run("update {list} set MPrice = 2550");
        Database(file("list2024"), Database::Shared).run("update {list} set IPrice = 500");
        PaymentList list;
        list.day = day;
        list.read();
        QCOMPARE(lines(list, {PaymentList::Outstanding}), {"2,050"});
        QFile older(file("list2023.mdb"));
        QVERIFY(older.open(QFile::WriteOnly) && older.write(QByteArray(2000, 'x')) && older.flush());
        list.read();
        QCOMPARE(lines(list, {PaymentList::Outstanding}), {"?"});
    }

    // Whoever left without paying, unless nobody ticks at that clinic.
    void whoWasForgottenIsFoundWhenTheDayHasTurned()
    {
        useSettings({{"01.내과", "list"}, {"55.치과", "dental"}});
        const auto reset = qScopeGuard([] { Clock::setNow({}); });
        const auto forgotten = [](const QDate &today) {
            Clock::setNow(QDateTime(today, QTime(9, 0)));
            return forgottenBills("1").size();
        };
        store({"1", "09:10:00", ListState::Finished, 0, {}, 1, 0, 0, 4800});
        store({"2", "09:20:00", ListState::Finished, 0, {}, 1, 0, 0, 4800});
        QCOMPARE(forgotten({2024, 1, 6}), 0);
        store({"3", "09:20:00", ListState::Finished, 0, {}, 1, 0, 1, 4800}, "dental2024");
        QCOMPARE(forgotten({2024, 1, 5}), 0);
        QCOMPARE(forgotten({2024, 1, 6}), 1);
        QCOMPARE(forgotten({2025, 1, 2}), 1);
        QCOMPARE(forgotten({2026, 1, 2}), 0);
        store({"1", "09:10:00", ListState::Finished, 0, {}, 1, 0, 1, 4800});
        QCOMPARE(forgotten({2024, 1, 6}), 0);
    }

    void aTickIsStoredBeforeItIsTold()
    {
        useSettings({{"01.내과", "list"}});
        store({"1", "09:10:00", ListState::Finished, 0, {}, 1, 0, 0, 4800});
        PaymentList list;
        list.day = day;
        list.read();
        list.sheet.setChecked(1, PaymentList::Paid, true);
        const auto message = list.storeTick(1);
        QVERIFY(message);
        QCOMPARE(message->State, int(WaitState::Paid));
        QCOMPARE(message->Kind, 1);
        QCOMPARE(message->Id, "4800");
        list.read();
        QVERIFY(list.sheet.checked(1, PaymentList::Paid));

        store({"1", "16:00:00", ListState::Finished, 0, {}, 1, 0, 0, 9000}); // this message got lost
        list.sheet.setChecked(1, PaymentList::Paid, true);
        QVERIFY(!list.storeTick(1));
        QVERIFY(prompts_.asked.takeLast().text.contains("9,000"));
        QCOMPARE(list.row(1).amount, 9000);
        QVERIFY(!list.row(1).paid);

        PaymentList other; // whose message is still on its way
        other.day = day;
        other.read();
        other.sheet.setChecked(1, PaymentList::Paid, true);
        QVERIFY(other.storeTick(1));
        for (const bool paid : {true, false}) {
            list.sheet.setChecked(1, PaymentList::Paid, paid);
            QCOMPARE(list.storeTick(1).has_value(), !paid);
            QCOMPARE(list.row(1).paid, paid);
        }
        QVERIFY(prompts_.asked.takeLast().text.contains("이미 확인되어"));

        Database(file("list2024"), Database::Shared).run("delete from {list}");
        list.sheet.setChecked(1, PaymentList::Paid, true);
        QVERIFY(!list.storeTick(1));
        QCOMPARE(list.sheet.rows(), 0);
        QCOMPARE(prompts_.asked.size(), 1);
    }

    void takenOffOnlyWhenAgreed()
    {
        useSettings({{"01.내과", "list"}}, {{100, "YES"}});
        store({"1", "09:10:00"});
        book("2", "10:00:00");
        WaitingList list(WaitingRules::reception);
        list.day = day;
        list.read();
        QVERIFY(!list.takeOff(list.row(1)));
        QCOMPARE(list.sheet.rows(), 2);
        prompts_.answers = {Answer::Yes, Answer::Yes};
        QCOMPARE(list.takeOff(list.row(1))->State, int(WaitState::Removed));
        QCOMPARE(list.takeOff(list.row(1))->ChtNo, "2");
        QCOMPARE(prompts_.texts().last(), "환자: 예약2씨의 예약을 대기자에서 삭제합니다.");
        list.read();
        QCOMPARE(list.sheet.rows(), 0);

        store({"3", "09:20:00"});
        list.read();
        store({"3", "09:20:00", ListState::Finished, 0, {}, 1, 0, 0, 4800}); // while the question waits
        prompts_.answers = {Answer::Yes};
        QVERIFY(!list.takeOff(list.row(1)));
        PaymentList desk;
        desk.day = day;
        desk.read();
        QCOMPARE(desk.find("3"), 1);
    }

    // The patient went to an examination, or comes a second time, and owes what his first visit cost.
    void whoeverHasABillGoesBackToTheDesk()
    {
        useSettings({{"01.내과", "list"}});
        store({"back", "09:00:00", ListState::Finished, 0, {"2"}, 1, 0, 0, 4800});
        store({"again", "09:10:00", ListState::Waiting, 0, {}, 1, 0, 1, 4800});
        store({"held", "09:20:00", ListState::Held, 0, {"1"}, 1, 0, 0, 4800});
        store({"new", "09:30:00"});
        WaitingList list(WaitingRules::chart);
        PaymentList desk;
        list.day = desk.day = day;
        for (list.read(); list.sheet.rows(); list.read()) {
            prompts_.answers = {Answer::Yes};
            QVERIFY(list.takeOff(list.row(1)));
        }
        desk.read();
        QCOMPARE(lines(desk, {PaymentList::ChartNo, PaymentList::Amount}),
                 QStringList({"held 4,800", "again 4,800", "back 4,800"}));
        QVERIFY(desk.row(2).paid);
    }

    // What could be read is shown, and what not is named.
    void aDatabaseThatIsAway()
    {
        useSettings({{"01.내과", "list"}, {"02.신경과", "nowhere"}});
        store({"1", "09:10:00"});
        WaitingList list(WaitingRules::reception);
        list.day = day;
        QCOMPARE(list.read().size(), 1);
        QCOMPARE(list.sheet.rows(), 1);

        store({"2", "09:20:00"}); // the others' patients move on
        list.refresh("2");
        QCOMPARE(list.sheet.rows(), 2);
        for (const QString &name : QDir(folder_->path()).entryList({"list*"}))
            QVERIFY(QFile::remove(file(name)));
        list.refresh("2"); // whoever stood there stays
        QCOMPARE(list.sheet.rows(), 2);
    }

    // A workstation that was asleep has missed the messages of that time.
    void everyFiveMinutesTheDayIsReadAgain()
    {
        useSettings({{"01.내과", "list"}});
        const QDateTime now(QDate(2024, 1, 5), QTime(9, 0));
        const auto reset = qScopeGuard([] { Clock::setNow({}); });
        Clock::setNow(now);
        store({"1", "09:10:00"});
        WaitingList list(WaitingRules::reception);
        list.day = day;
        list.read();
        store({"2", "09:20:00"});
        Clock::setNow(now.addSecs(299));
        QTest::qWait(1100);
        QCOMPARE(list.sheet.rows(), 1);
        Clock::setNow(now.addSecs(300));
        QTRY_COMPARE(list.sheet.rows(), 2);

        store({"3", "09:30:00"});
        const QStringList names = QDir(folder_->path()).entryList({"list*"});
        for (const QString &name : names) QVERIFY(QFile::rename(file(name), file('~' + name)));
        Clock::setNow(now.addSecs(600));
        QTest::qWait(1100);
        QCOMPARE(list.sheet.rows(), 2);
        for (const QString &name : names) QVERIFY(QFile::rename(file('~' + name), file(name)));
        Clock::setNow(now.addSecs(605));
        QTRY_COMPARE(list.sheet.rows(), 3);
        QVERIFY(prompts_.asked.isEmpty());
    }

    void threeHundredVisits()
    {
        useSettings({{"01.내과", "list"}});
        {
            const Database year(file("list2024"), Database::Shared);
            Transaction step(year);
            for (int i = 0; i < 300; ++i) {
                Class_List row;
                row.Rec_Code = QString::number(1000 + i);
                row.Rec_Key = day + row.Rec_Code.text();
                row.Rec_Ymd = day;
                row.Rec_Name = "홍길동";
                row.Rec_Sw(1) = ListState::Waiting;
                row.add(year);
            }
            step.commit();
        }
        WaitingList list(WaitingRules::reception);
        list.day = day;
        list.read();
        QCOMPARE(list.sheet.rows(), 300);
    }
};

QTEST_GUILESS_MAIN(TestDayLists)
#include "daylists.moc"
