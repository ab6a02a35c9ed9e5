#include "foundation/records/list.h"
#include "foundation/settings.h"
#include "inpatient/billpapers.h"
#include "inpatient/tests/wardclinic.h"
#include "inpatient/wardboard.h"
#include "platform/paths.h"
#include "visit/entry.h"
#include "visit/tests/plainclose.h"

#include <QTest>

using namespace InsuranceClass;
using W = WardClinic;

static QString cells(const Sheet &sheet, const QList<int> &columns)
{
    QStringList rows;
    for (int row = 1; row <= sheet.rows(); ++row) {
        QStringList texts;
        for (const int column : columns) texts += sheet.text(row, column);
        if (!texts.join("").isEmpty()) rows += texts.join(' ').trimmed();
    }
    return rows.join('|');
}

static QString amounts(const auto &byPlace, int first, int last) // "14:100 23:1150"
{
    QStringList texts;
    for (int place = first; place <= last; ++place)
        if (const qint64 won = byPlace(place)) texts += QString("%1:%2").arg(place).arg(won);
    return texts.join(' ');
}

class TestWard : public QObject
{
    Q_OBJECT
    std::unique_ptr<WardClinic> clinic_;

    BillPapers papersOf(const Admission &stay, const Payments &payments = {}, const QDate &to = {2004, 5, 4})
    {
        return BillPapers::ofStay(clinic_->patient, stay, {2004, 5, 3}, to, payments);
    }

    static void put(DepositLedger &into, int row, const QString &day, const QString &amount)
    {
        using L = DepositLedger;
        into.sheet.setText(row, L::Paid, amount);
        into.store(row, L::Paid);
        into.sheet.setText(row, L::Day, day);
        into.store(row, L::Day);
    }

private slots:
    void init() { clinic_ = std::make_unique<WardClinic>(); }
    void cleanup() { clinic_.reset(); }

    void everyBedCountsOnce()
    {
        for (const Bed &bed : {Bed("302", "A"), Bed("301", "B"), Bed("301", "A")}) bed.add(W::ward());
        const auto admit = [](const char *chtNo, int kind, const char *place, const char *doctor,
                              int left = 0) {
            Admission stay = W::stay(kind, chtNo);
            stay.Rec_Room = QString(place).left(3);
            stay.Rec_Bed = QString(place).mid(3);
            stay.Rec_Drnm = doctor;
            stay.Rec_Discharged = left;
            stay.add(W::ward());
        };
        admit("1", Admission::Insured, "301A", "김보기");
        admit("2", Admission::Aid2, "301b", "박다른");
        admit("3", Admission::Insured, "301B", "김보기"); // the bed is taken
        admit("4", Admission::CarOut, "302A", "김보기");
        admit("5", Admission::Insured, "302A", "김보기", 1);
        admit("6", Admission::Insured, "999A", "김보기");
        WardBoard board;
        for (const bool ownOnly : {true, false}) {
            board.ownOnly = ownOnly;
            board.load();
            QCOMPARE(board.caption(), " 입원병실정보[여유병실 : 1]");
            QCOMPARE(cells(board.sheet,
                           {WardBoard::Room, WardBoard::BedName, WardBoard::ChtNo, WardBoard::Insurance}),
                     ownOnly ? "301 A 1 보험|B|302 A" : "301 A 1 보험|B 2 보호2|302 A");
            QStringList troubles;
            for (const char *chtNo : {"1", "2", "3", "4", "5", "6"}) troubles += board.troubleOf(chtNo);
            QCOMPARE(troubles.join('|'),
                     "|침구 겹침: 301 B 홍길동|침구 겹침: 301 B 홍길동|||없는 침구: 999 A");
        }
    }

    // Who is claimed by the month has a record for each, and only the last one is marked when he leaves.
    void whoHasLeftHoldsNoBed()
    {
        Bed("301", "A").add(W::ward());
        const auto isFree = [] {
            WardBoard board;
            board.load();
            return board.sheet.text(1, WardBoard::ChtNo).isEmpty() && board.troubleOf("77").isEmpty();
        };
        Admission april = W::stay(Admission::Insured), may = W::stay(Admission::Insured, "77", 2);
        april.add(W::ward());
        may.store(W::ward());
        QVERIFY(!isFree());
        may.Rec_Discharged = 1;
        may.store(W::ward());
        QVERIFY(isFree());
        Admission again = W::stay(Admission::Insured, "77", 3);
        again.Rec_Inil = "20040520";
        again.store(W::ward());
        QVERIFY(!isFree());
    }

    void layoutIsSavedWholeOrNotAtAll()
    {
        const int memo = WardBoard::FirstNote + int(Bed::Memo);
        const auto stored = [&] {
            WardBoard other;
            other.load();
            return cells(other.sheet, {WardBoard::Room, WardBoard::BedName, memo});
        };
        WardBoard board;
        board.beginSetup();
        QCOMPARE(board.caption(), " 입원병실 정보");
        int row = 0;
        for (const QString typed : {"301/a/first", "301/A/window", "/B/no room", "302//"}) {
            ++row;
            board.sheet.setText(row, WardBoard::Room, typed.section('/', 0, 0));
            board.sheet.setText(row, WardBoard::BedName, typed.section('/', 1, 1));
            board.sheet.setText(row, memo, typed.section('/', 2));
            board.store(row, memo);
        }
        QCOMPARE(stored(), "");
        board.saveLayout();
        QCOMPARE(stored(), "301 A WINDOW|302");
        board.sheet.setText(1, memo, "door");
        board.store(1, memo);
        QCOMPARE(stored(), "301 A DOOR|302");

        W::ward().run("create trigger full before insert on ipinf when new.IpBil = '303' "
                      "begin select raise(abort, 'disk full'); end");
        board.sheet.setText(1, WardBoard::Room, "300");
        board.sheet.setText(3, WardBoard::Room, "303");
        QVERIFY_THROWS_EXCEPTION(DbError, board.saveLayout());
        QCOMPARE(stored(), "301 A DOOR|302");

        W::ward().run("alter table ipinf rename to away");
        QVERIFY_THROWS_EXCEPTION(DbError, board.beginSetup());
        W::ward().run("alter table away rename to ipinf");
        board.saveLayout();
        QCOMPARE(stored(), "301 A DOOR|302");
    }

    void admissionsAreStoredFieldByField()
    {
        using A = AdmissionSheet;
        W::stay(Admission::Insured, "77", 9).add(W::ward());
        A desk, nurse;
        desk.load(clinic_->patient);
        nurse.load(clinic_->patient);
        QCOMPARE(desk.last(), 9);
        QCOMPARE(desk.sheet.columns(), 14);
        const auto put = [](A &admissions, int row, int number, const QString &text) {
            admissions.sheet.setText(row, number, text);
            admissions.store(row, number);
        };
        put(nurse, A::Room, 9, "202");
        put(nurse, A::BedName, 9, "C");
        put(desk, A::BedName, 9, "B"); // of 301, which she still sees
        QVERIFY(clinic_->prompts.texts().join(' ').contains("'202 C'"));
        QCOMPARE(desk.sheet.text(A::Room, 9) + desk.sheet.text(A::BedName, 9), "202C");
        put(desk, A::Left, 9, "2004-5-9");
        for (const auto &[row, wrong] : {std::pair{A::Left, "어제"},
                                         {A::Left, "20040231"},
                                         {A::Left, "20040502"},
                                         {A::Admitted, "20040510"},
                                         {A::ClaimMonth, "20040531"},
                                         {A::ClaimMonth, "0405"}})
            QVERIFY_THROWS_EXCEPTION(Failure, put(desk, row, 9, wrong));
        QCOMPARE(desk.sheet.text(A::Left, 9), "2004-05-09");
        put(desk, A::ClaimMonth, 9, "2004-5");
        put(desk, A::Dept, 9, "55.치과");
        desk.copy(9, 10);
        desk.remove(9);
        put(nurse, A::ClaimMonth, 9, "200405"); // which she still sees
        put(desk, A::Kind, 2, "9.보호2입원");

        nurse.load(clinic_->patient);
        QVERIFY(!nurse.admission(9));
        const Admission copied = nurse.admission(10).value();
        QCOMPARE(
            (QStringList{copied.Rec_Key, copied.Rec_Nm, copied.Rec_Inil, copied.Rec_Outil, copied.Rec_Bed}),
            (QStringList{"77^00010", "홍길동", "20040503", "20040509", "C"}));
        QCOMPARE(copied.Rec_ClaimMonth.text(), "200405");
        QCOMPARE(int(copied.Rec_Department), 26);
        QCOMPARE(int(nurse.admission(2).value().Rec_Bun), 9);

        put(desk, A::Discharged, 3, "1");
        put(desk, A::Discharged, 3, "");
        DepositLedger deposits;
        deposits.load(clinic_->patient, nurse.admission(2).value());
        TestWard::put(deposits, 1, "20040503", "50000");
        put(desk, A::Kind, 2, "");
        nurse.load(clinic_->patient);
        QVERIFY(!nurse.admission(3) && nurse.admission(2));
    }

    void noDayIsClaimedAgain_data()
    {
        QTest::addColumn<QString>("claimedTo");
        QTest::addColumn<QString>("next");
        QTest::newRow("the month's end") << "20040531"
                                         << "2004-06-01";
        QTest::newRow("beyond the month") << "20040602"
                                          << "2004-06-03";
    }
    void noDayIsClaimedAgain()
    {
        QFETCH(QString, claimedTo);
        QFETCH(QString, next);
        using A = AdmissionSheet;
        const int begin = 13, end = 14;
        const std::pair<int, QString> entries[] = {{end, "20040610"}, {A::ClaimMonth, "200406"}};
        for (const bool endFirst : {true, false})
            for (const Answer answer : {Answer::Yes, Answer::No}) {
                Admission may = W::stay(Admission::Insured);
                may.Rec_ChoStartil = "20040520";
                may.Rec_ChoEndil = claimedTo;
                may.Rec_ClaimMonth = "200405";
                may.store(W::ward());
                A admissions;
                admissions.load(clinic_->patient);
                clinic_->prompts.asked.clear();
                clinic_->prompts.answers = {answer};
                admissions.store(A::Room, 1);
                QVERIFY(clinic_->prompts.asked.isEmpty());
                for (const int which : {endFirst ? 0 : 1, endFirst ? 1 : 0}) {
                    admissions.sheet.setText(entries[which].first, 1, entries[which].second);
                    admissions.store(entries[which].first, 1);
                    QCOMPARE(clinic_->prompts.asked.size(), 1);
                }
                QCOMPARE(admissions.sheet.text(begin, 1), answer == Answer::Yes ? next : "2004-05-20");
                admissions.sheet.setText(end, 1, "20040620");
                admissions.store(end, 1);
                QCOMPARE(clinic_->prompts.asked.size(), 1);
            }
    }

    void noDepositIsLostOrCountedTwice()
    {
        using L = DepositLedger;
        L ledger, other;
        const auto put = [](L &into, int row, int column, const QString &text) {
            into.sheet.setText(row, column, text);
            return into.store(row, column);
        };
        const auto stored = [&] {
            L fresh;
            fresh.load(clinic_->patient, W::stay(Admission::Insured));
            return cells(fresh.sheet, {L::Day, L::Paid, L::Discount});
        };
        ledger.load(clinic_->patient, W::stay(Admission::Insured));
        put(ledger, 1, L::Paid, "50,000");
        QCOMPARE(stored(), "");
        put(ledger, 1, L::Day, "20040504");
        QCOMPARE(put(ledger, 2, L::Day, "20040503"), 1);
        put(ledger, 1, L::Discount, "1000");
        QCOMPARE(ledger.payments().both(), 51000);

        // The day's second payment: added only on Yes.
        for (const Answer answer : {Answer::No, Answer::Yes}) {
            clinic_->prompts.answers = {answer};
            QCOMPARE(put(ledger, 3, L::Day, "20040504"), 3);
            put(ledger, 3, L::Paid, "7000");
            QCOMPARE(ledger.payments().paid, answer == Answer::Yes ? 57000 : 50000);
        }
        QCOMPARE(put(ledger, 1, L::Day, "20040505"), 2);
        const QString both = "2004-05-04 57,000 0|2004-05-05 0 1,000";
        QCOMPARE(stored(), both);

        QVERIFY_THROWS_EXCEPTION(Failure, put(ledger, 1, L::Paid, "오만"));
        QVERIFY_THROWS_EXCEPTION(Failure, put(ledger, 1, L::Day, "5월"));
        QCOMPARE(cells(ledger.sheet, {L::Day, L::Paid, L::Discount}), both);
        other.load(clinic_->patient, W::stay(Admission::Insured, "77", 2));
        QVERIFY_THROWS_EXCEPTION(Failure, put(other, 1, L::Day, "20040504"));
        QCOMPARE(stored(), both);

        // Another desk was quicker.
        other.load(clinic_->patient, W::stay(Admission::Insured));
        put(other, 1, L::Paid, "60000");
        QVERIFY_THROWS_EXCEPTION(Failure, put(ledger, 1, L::Discount, "5"));
        put(ledger, 2, L::Day, "");
        QCOMPARE(stored(), "2004-05-04 60,000 0");
    }

    // One that names no department is billed where it was charted, whoever is at work.
    void aDepositLiesWhereTheStayIsBilled()
    {
        using L = DepositLedger;
        const auto amountsIn = [](int setup) {
            QStringList amounts;
            for (Rows row = Database(Settings::at(setup).Path_Misu)
                                .rows("select sprice from {misu} where Code = '77' order by Ymd");
                 row.next();)
                amounts += row.text(0);
            return amounts.join(' ');
        };
        Admission stay = W::stay(Admission::Insured);
        L ledger;
        for (const int atWork : {1, 2}) {
            Settings::turnTo(atWork);
            ledger.load(clinic_->patient, stay);
            put(ledger, atWork, "2004050" + QString::number(atWork), "10000");
        }
        QCOMPARE(amountsIn(1), "10000 10000");
        Settings::turnTo(1);
        W::storeTwoDays(Settings::at(2));
        put(ledger, 3, "20040503", "20000");
        stay.Rec_Department = 1;
        ledger.load(clinic_->patient, stay);
        put(ledger, 4, "20040504", "30000");
        QCOMPARE(amountsIn(1), "10000 10000 30000");
        QCOMPARE(amountsIn(2), "20000");
        QCOMPARE(ledger.payments().paid, 70000);

        ledger.sheet.setText(3, L::Paid, "21000"); // the dentist's stays with him
        ledger.store(3, L::Paid);
        QCOMPARE(amountsIn(2), "21000");
        QCOMPARE(amountsIn(1), "10000 10000 30000");
    }

    // A stay over the month's end has an admission for each month's claim.
    void depositsOfBothMonthsCount()
    {
        const Admission december = W::stay(Admission::Insured),
                        january = W::stay(Admission::Insured, "77", 2);
        for (const Admission &each : {december, january, W::stay(Admission::CarIn, "77", 3)})
            each.add(W::ward());
        const auto admissions = [] {
            QStringList numbers;
            for (Rows row = Database(Settings::current().Path_Misu)
                                .rows("select sprice, tn1 from {misu} where Code = '77' order by Ymd");
                 row.next();)
                numbers += row.text(0) + '/' + row.text(1);
            return numbers.join(' ');
        };
        DepositLedger ledger;
        ledger.load(clinic_->patient, december);
        put(ledger, 1, "20040503", "10000");
        ledger.load(clinic_->patient, january);
        QCOMPARE(ledger.payments().paid, 10000);
        put(ledger, 2, "20040504", "20000");
        clinic_->prompts.answers = {Answer::Yes};
        put(ledger, 3, "20040503", "5000");
        QCOMPARE(admissions(), "15000/1 20000/2");
        ledger.load(clinic_->patient, W::stay(Admission::CarIn, "77", 3));
        QCOMPARE(ledger.payments().paid, 0);
    }

    void whoIsBackOnTheSameDayPaysForHisNewStay()
    {
        Admission first = W::stay(Admission::Insured);
        first.Rec_Outil = first.Rec_Inil.text();
        const Admission again = W::stay(Admission::Insured, "77", 2);
        for (const Admission &stay : {first, again}) stay.add(W::ward());
        DepositLedger ledger;
        ledger.load(clinic_->patient, first);
        put(ledger, 1, "20040503", "8300");
        ledger.load(clinic_->patient, again);
        QCOMPARE(ledger.payments().paid, 0);
        put(ledger, 1, "20040504", "5000");
        ledger.load(clinic_->patient, first);
        QCOMPARE(ledger.payments().paid, 8300);
    }

    // The next stay gets the number again.
    void noMoneyIsLeftToADeletedAdmission()
    {
        const Admission stay = W::stay(Admission::Insured);
        stay.add(W::ward());
        AdmissionSheet admissions;
        admissions.load(clinic_->patient);
        DepositLedger ledger;
        ledger.load(clinic_->patient, stay);
        put(ledger, 1, "20040503", "50000");
        QVERIFY_THROWS_EXCEPTION(Failure, admissions.remove(1));
        QVERIFY(admissions.admission(1));
        W::storeTwoDays(Settings::at(2)); // whose ledger has what is paid back
        put(ledger, 2, "20040504", "-50000");
        admissions.remove(1);
        QVERIFY(!admissions.admission(1));
    }

    void aStoredDepositIsSaidToBe()
    {
        DepositLedger ledger;
        ledger.load(clinic_->patient, W::stay(Admission::Insured));
        const QString other = Settings::at(2).Path_Misu;
        put(ledger, 1, "20040503", "10000");
        const QString lost = Paths::database(other);
        QVERIFY(QFile::rename(lost, lost + ".away"));
        put(ledger, 2, "20040504", "20000");
        QVERIFY(QFile::rename(lost + ".away", lost));
        QVERIFY(clinic_->prompts.texts().last().startsWith("중간수납을 저장했습니다."));
        QVERIFY(!ledger.isLoaded());
        ledger.load(clinic_->patient, W::stay(Admission::Insured));
        QCOMPARE(ledger.payments().paid, 30000);
    }

    void nobodysNoteIsLost()
    {
        Bed("301", "A").add(W::ward());
        const int memo = WardBoard::FirstNote + int(Bed::Memo),
                  operation = WardBoard::FirstNote + int(Bed::Operation);
        const auto type = [](WardBoard &board, int column, const QString &text) {
            board.sheet.setText(1, column, text);
            board.store(1, column);
        };
        const auto stored = [&] {
            WardBoard fresh;
            fresh.load();
            return fresh.sheet.text(1, memo);
        };
        WardBoard desk, ward;
        desk.load();
        ward.beginSetup();
        QVERIFY_THROWS_EXCEPTION(Failure, type(desk, operation, "인공관절 치환술 우측"));
        type(desk, memo, "금식");
        ward.saveLayout();
        QCOMPARE(stored(), "금식");
        for (const Answer answer : {Answer::No, Answer::Yes}) {
            type(ward, memo, "산소");
            clinic_->prompts.answers = {answer};
            type(desk, memo, "퇴원 예정");
            QCOMPARE(desk.sheet.text(1, memo), answer == Answer::Yes ? "퇴원 예정" : "산소");
            QCOMPARE(stored(), desk.sheet.text(1, memo));
        }
    }

    void aStayIsBilled_data()
    {
        QTest::addColumn<QString>("rounding");
        QTest::addColumn<int>("toCollect");
        QTest::addColumn<int>("other");
        QTest::newRow("up") << "02" << 76700 << 35;
        QTest::newRow("down") << "01" << 76600 << -65;
        QTest::newRow("no fixed amounts") << "10" << 76600 << -65;
        QTest::newRow("to the nearest 500") << "09" << 76500 << -165;
    }
    void aStayIsBilled()
    {
        QFETCH(QString, rounding);
        QFETCH(int, toCollect);
        QFETCH(int, other);
        Settings::current().setSetup(Setting::Rounding, rounding);
        W::storeTwoDays();
        const auto [sheet, receipt, bill] = papersOf(W::stay(Admission::Insured), {50000, 1000});
        QCOMPARE((QList{sheet.total, sheet.patientShare, sheet.insurerShare}),
                 (QList<qint64>{156550, 41660, 114890}));
        QCOMPARE(amounts([&sheet = sheet](int row) { return sheet.covered[row]; }, 14, 28),
                 "14:10840 15:41980 18:234 26:103500");
        QCOMPARE(sheet.toCollect, toCollect);
        QCOMPARE(sheet.rest, toCollect - 51000);
        QCOMPARE(sheet.uncovered[16].name, "기    타");
        QCOMPARE(sheet.uncovered[16].amount, other);
        QCOMPARE(receipt.total, toCollect + 114890);
        QCOMPARE(receipt.patientTotal, toCollect);
        QCOMPARE(receipt.item(ReceiptRow::Stay).uncovered, 35005);
        QCOMPARE(receipt.toPay, toCollect); // what was paid before is typed
        QVERIFY(receipt.title.contains("퇴원[   ]중간[ V ]"));
        QCOMPARE(bill->lines.size(), 6u);
    }

    // Each line with 1,000 won of materials and 10,000 of procedures.
    void everyInsuranceHasItsRule_data()
    {
        QTest::addColumn<int>("kind");
        QTest::addColumn<int>("insurance");
        QTest::addColumn<QString>("places");
        QTest::addColumn<QString>("onSheet");
        QTest::addColumn<QString>("onReceipt");
        QTest::addColumn<int>("total");
        QTest::addColumn<int>("share");
        const auto row = [](const char *name, int kind, int insurance) -> QTestData & {
            return QTest::newRow(name) << kind << insurance;
        };
        row("transfusion", 1, InsuredIn) << "08/02"
                                         << "25:12500"
                                         << "28:12500" << 12500 << 2500;
        row("cast", 1, InsuredIn) << "08/03"
                                  << "23:11500 24:1000"
                                  << "17:11500 20:1000" << 12500 << 2500;
        row("car: transfusion, meals", 3, CarIn) << "08/03 12/01"
                                                 << "25:12500 27:12500"
                                                 << "13:12500 28:12500" << 25000 << 0;
        row("car: a brace", 3, CarIn) << "11/02"
                                      << "28:12500"
                                      << "32:12500" << 12500 << 0;
        row("uninsured", 0, GeneralIn) << "09/01"
                                       << "16:11000"
                                       << "18:11000" << 11000 << 11000;
        row("aid 1", 8, Aid1In) << "02/07"
                                << "27:12100"
                                << "13:12100" << 12100 << 0;
        row("aid 2", 9, Aid2In) << "05/01"
                                << "20:12100"
                                << "16:12100" << 12100 << 1810;
        row("aid 2, disabled", 9, Aid2DisabledIn) << "02/07"
                                                  << "27:12100"
                                                  << "13:12100" << 12100 << 0;
        row("duty", 7, DutyIn) << "06/01"
                               << "21:12500"
                               << "22:12500" << 12500 << 0;
        row("duty: meals", 7, DutyIn) << "02/07"
                                      << "27:12500"
                                      << "13:12500" << 12500 << 0;
        row("accident", 5, AccidentIn) << "17/01 30/01 40/01"
                                       << "15:11000 16:12500 28:12500"
                                       << "12:11000 18:12500 32:12500" << 36000 << 0;
    }
    void everyInsuranceHasItsRule()
    {
        QFETCH(int, kind);
        QFETCH(int, insurance);
        QFETCH(QString, places);
        BilledDay day{"20040503", insurance};
        for (const QString &place : places.split(' ')) {
            day.lines.push_back(W::line(place, 1000));
            day.lines.push_back(W::line(place, 10000, W::II));
        }
        W::store(day);
        const BillPapers papers = papersOf(W::stay(kind));
        QTEST(amounts([&](int row) { return papers.sheet.covered[row]; }, 14, 28), "onSheet");
        QTEST(amounts([&](int row) { return papers.receipt.item(row).covered; }, 11, 32), "onReceipt");
        for (const int row : {BillRow::Meals, BillRow::Other}) // named only where they are needed
            QVERIFY(!papers.sheet.covered[row] || !papers.sheet.form().textAt(row, 2).isEmpty());
        QTEST(int(papers.sheet.total), "total");
        QTEST(int(papers.receipt.patientShare), "share");
    }

    void onlyWhatWasChargedIsBilled()
    {
        AskLine outside = W::line("03/01", 700);
        outside.Rec_NaeTt1 = "1";
        W::store({"20041231",
                  InsuredIn,
                  0,
                  0,
                  0,
                  {W::line("03/01", 500), W::line("NO/02", 500), outside, W::line("J./02", 3390, W::II, 3)}});
        W::store({"20050101", Aid1In, 0, 0, 0, {W::line("02/01", 9000)}});
        W::store({"20050102", InsuredOut, 0, 0, 0, {W::line("01/02", 9000)}});
        W::store(
            {"20050103", InsuredIn, 0, 0, 0, {W::line("03/01", 500), W::line("03/01", 500, W::I, 1, 2)}});
        const auto billed = [&] { return *papersOf(W::stay(Admission::Insured), {}, {2005, 1, 3}).bill; };
        const InpatientBill bill = billed();
        QCOMPARE(bill.lines.size(), 4u);
        QCOMPARE(bill.total, 2000);
        QCOMPARE(bill.uncovered[2], 500);
        QVERIFY2(bill.notice().contains("10,170원") && bill.notice().contains(" 1일"),
                 qPrintable(bill.notice()));

        QFile month(Paths::database(monthPath(Settings::current().Path_DayAsk, "20050101")));
        QVERIFY(month.open(QFile::WriteOnly) && month.write(QByteArray(4096, 'x')) && month.flush());
        QVERIFY_THROWS_EXCEPTION(DbError, billed());
    }

    void everyDayOfAStayIsOnOneBill()
    {
        const auto notice = [&](const Admission &stay, int from, int to) {
            return BillPapers::ofStay(clinic_->patient, stay, {2004, 5, from}, {2004, 5, to}, {})
                .bill->notice();
        };
        Admission first = W::stay(Admission::Insured), next = W::stay(Admission::Insured, "77", 2);
        first.Rec_Outil = next.Rec_Inil = "20040507";
        next.Rec_Outil = "20040512";
        for (const Admission &stay : {first, next}) stay.add(W::ward());
        const std::vector<AskLine> ward{W::line("02/01", 20990)},
            threeDays{W::line("02/01", 20990, W::I, 1, 3)};
        W::store({"20040503", InsuredIn, 0, 0, 0, ward});
        W::store({"20040505", InsuredOut, 0, 0, 0, ward});
        W::store({"20040507", InsuredIn, 0, 0, 0, ward});
        W::store({"20040508", InsuredIn, 0, 0, 0, threeDays});
        // Nobody wrote the 4th and the 6th, nor the 11th.
        QCOMPARE(notice(first, 3, 7), "보험구분이 다른 입원 1일은 계산하지 않았습니다.  "
                                      "입원료가 없는 날이 2일 있습니다.");
        QCOMPARE(notice(next, 7, 31), "2004-05-07 은 앞 입원의 퇴원일이어서 그 계산서에 있습니다.  "
                                      "입원료가 없는 날이 1일 있습니다.");
        QCOMPARE(papersOf(first, {}, {2004, 5, 7}).sheet.total, 41980);
        QCOMPARE(papersOf(next, {}, {2004, 5, 12}).sheet.total, 83960);
        next.Rec_Bun = Admission::CarOut;
        QCOMPARE(notice(next, 8, 12), "보험구분이 다른 입원 1일은 계산하지 않았습니다.");
    }

    // In the morning he paid as an outpatient, and on the third day his insurance changed.
    void moneyThatTheBillDoesNotCountIsNamed()
    {
        const Admission first = W::stay(Admission::Insured);
        Admission next = W::stay(Admission::Aid1, "77", 2);
        next.Rec_Inil = next.Rec_Outil = "20040505";
        for (const Admission &stay : {first, next}) stay.add(W::ward());
        for (const auto &[ymd, insurance] : {std::pair("20040503", InsuredIn), {"20040504", InsuredOut}}) {
            Class_List visit;
            visit.Rec_Key = ymd + QString("77"), visit.Rec_Ymd = ymd, visit.Rec_Code = "77";
            visit.Rec_Gb(Class_List::Insurance) = insurance;
            visit.Rec_SPrice = visit.Rec_SHPrice = 3000, visit.Rec_Sw(Class_List::Paid) = 1;
            visit.store(Database(Settings::current().Path_List + "2004", Database::Shared));
        }
        QVERIFY(papersOf(first).bill->notice().startsWith(
            "수납창구에서 받은 3,000원은 중간수납에 적은 만큼만 빠집니다."));
        const InpatientBill bill = *papersOf(next, {}, {2004, 5, 5}).bill;
        QCOMPARE(QPair(bill.takenAtDesk, bill.stayBefore), QPair(qint64(0), 1));
    }

    // The discharge is often entered after the last chart, whose price goes by it.
    void aPriceFromBeforeTheDischargeIsNamed()
    {
        Admission stay = W::stay(Admission::Insured, "12460");
        stay.Rec_Inil = "20260310";
        stay.Rec_Outil = "";
        stay.store(W::ward());
        const auto chart = [](const QString &ymd, const QStringList &codes) {
            Visit visit = Visit::open("12460", ymd);
            visit.insuranceClass = InsuredIn;
            visit.orders.clear();
            for (const QString &code : codes)
                OrderEntry(visit).enter(visit.orders.nextFree(), OrderColumn::Code, code);
            PlainClose close;
            return saveVisit(visit, close, {SaveRequest::Again}).stored;
        };
        const auto outdated = [&] {
            return BillPapers::ofStay({"12460", "탁만수"}, stay, {2026, 3, 10}, {2026, 3, 11}, {})
                .bill->outdatedDays.join(' ');
        };
        QVERIFY(chart("20260310", {"WARD", "CEFT"}) && chart("20260311", {"CEFA"}));
        QCOMPARE(outdated(), "");
        stay.Rec_Outil = "20260311";
        stay.store(W::ward());
        QCOMPARE(outdated(), "20260311");
        QVERIFY(chart("20260311", {"CEFA"}));
        QCOMPARE(outdated(), "");
    }

    void nightVisitsAreCountedButNotBilled()
    {
        const QList<BilledDay> days{
            {"20040503",
             InsuredIn,
             0,
             VisitKind::FirstNightAndReturnNight,
             0,
             {W::line("01/01", 10000), W::line("01/02", 7000)}},
            {"20040504", InsuredIn, 0, VisitKind::ReturnHoliday, 0, {W::line("01/02", 7000)}}};
        const InpatientBill bill = InpatientBillCalc(days, W::stay(Admission::Insured), Settings::current());
        StatementSheet statement;
        statement.show(statementOf(bill));
        QCOMPARE(statement.sums.text(1, 5) + '|' + statement.sums.text(2, 5), "야간 1회|야간 2회");
        QCOMPARE(bill.total, 24000);
    }

    void aLongStayIsExact()
    {
        QList<BilledDay> days{{"20031231", Aid2In}};
        for (int i = 0; i < 300; ++i) days[0].lines.push_back(W::line("04/01", float(100'001 + i)));
        days[0].lines.push_back(W::line("03/01", 5, W::I, 0.7f)); // 3.5, although 0.7f is less than 0.7
        for (int group = 1; group <= 17; ++group)
            days[0].lines.push_back(W::line(QString("NO/%1").arg(group, 2, 10, QChar('0')), 1000));
        const InpatientBill bill = InpatientBillCalc(days, W::stay(Admission::Aid2), Class_Setup());
        QCOMPARE(bill.covered[BillRow::Injections], 30'045'150);
        QCOMPARE(bill.covered[BillRow::Drugs], 4);
        QCOMPARE(bill.patientShare, 6'009'030); // a fifth, while the clinic had no rate
        BillSheet sheet;
        sheet.put(bill);
        QCOMPARE(sheet.uncovered[BillRow::Last].amount, 2000);
        QCOMPARE(sheet.patientShare + sheet.uncoveredTotal + sheet.chosenDoctor, 6'026'030);
    }

    void aStayIsBilledByItsDepartment()
    {
        W::storeTwoDays(Settings::at(2));
        Admission stay = W::stay(Admission::Insured);
        for (const int named : {0, int(Department::DentistryPlace)}) {
            stay.Rec_Department = named;
            const BillPapers papers = papersOf(stay);
            QCOMPARE(papers.sheet.total, 156550);
            QCOMPARE(papers.receipt.issuer.director, "이하얀");
            QCOMPARE(Settings::atWork(), 1);
        }
        stay.Rec_Department = 1;
        QVERIFY(papersOf(stay).receipt.isEmpty());
    }

    void twoBillsGetTwoNumbers()
    {
        W::storeTwoDays();
        BillPapers first = papersOf(W::stay(Admission::Insured)), second = first;
        Receipt outpatient = Receipt::blank(Receipt::Outpatient, "77");
        first.store();
        SaveReceipt(outpatient);
        second.store();
        first.store();
        QCOMPARE(first.sheet.number, "20260316-1");
        QCOMPARE(second.receipt.number.text(), "20260316-003");
        QCOMPARE(ListInpatientReceipts("77").size(), 2);
        const Receipt reopened = BillPapers::ofStored(storedReceipt(second.receipt.number).value()).receipt;
        QCOMPARE(reopened.patientTotal, 76700);
        QVERIFY(!reopened.title.contains('V'));
    }

    void anOlderReceiptReopensAsTheWardsSheet()
    {
        StoredReceipt stored;
        stored.head.Rec_No = "20020105-2";
        stored.head.Rec_ChtNo = "77";
        for (const int code : {1, 15, 16, 19, 33, 34, 37, 39, 41}) {
            ReceiptLine &line = stored.lines.emplace_back();
            line.Rec_Code = line.Rec_Amount = code;
            line.Rec_Text = "병실차액";
        }
        const BillPapers papers = BillPapers::ofStored(stored);
        QStringList shown;
        for (const auto &[row, column] : {std::pair{14, 3},
                                          {28, 3},
                                          {29, 3},
                                          {14, 4},
                                          {14, 5},
                                          {28, 5},
                                          {29, 5},
                                          {33, 2},
                                          {33, 4},
                                          {35, 3}})
            shown += papers.sheet.form().textAt(row, column);
        QCOMPARE(shown.join(' '), "1 15 16 병실차액 19 33 34 37 39 41");
        QVERIFY(papers.printout(BillPapers::WardSheet) && !papers.printout(BillPapers::OneReceipt));
    }
};

QTEST_GUILESS_MAIN(TestWard)
#include "ward.moc"
