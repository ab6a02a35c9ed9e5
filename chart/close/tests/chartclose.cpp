#include "chart/close/chartclose.h"
#include "chart/close/tests/indialog.h"
#include "fee/frmSumPrice.h"
#include "foundation/messages/tests/stationlog.h"
#include "foundation/records/usage.h"
#include "inpatient/frmMidCalc.h"
#include "look/fields.h"
#include "look/sheetview.h"
#include "look/tests/keeppicture.h"
#include "look/tests/typing.h"
#include "look/theme.h"
#include "visit/entry.h"
#include "visit/tests/orderclinic.h"
#include "waiting/paymentlist.h"

#include <QApplication>
#include <QLabel>
#include <QPushButton>
#include <QRandomGenerator>
#include <QScrollBar>
#include <QTest>
#include <QTimer>

// The chart program's end of a visit, driven as a doctor drives it.
class TestChartClose : public QObject
{
    Q_OBJECT
    SampleClinic clinic_{"chart"};
    StationLog station_;
    ChartClose close_{nullptr};
    const QString ymd_ = "20260316";

    Visit visitWith(const QString &chtNo, const QStringList &codes) const
    {
        Visit visit = Visit::open(chtNo, ymd_);
        visit.orders.clear();
        visit.diagnoses = {};
        for (const QString &code : codes)
            OrderEntry(visit).enter(visit.orders.nextFree(), OrderColumn::Code, code);
        return visit;
    }

    bool save(Visit &visit, const std::function<void(frmPrice *)> &doctor, const SaveRequest &request = {})
    {
        return saveInDialog(visit, close_, doctor, request);
    }
    static void type(const QString &text) // > is Tab, < goes back
    {
        for (const QChar c : text)
            if (c == '>' || c == '<')
                QTest::keyClick(qApp->focusWidget(), c == '>' ? Qt::Key_Tab : Qt::Key_Backtab);
            else
                QTest::keyClick(qApp->focusWidget(), c.toLatin1()); // a cell opens at the first
    }

    Class_List row(const QString &chtNo) const
    {
        Class_List row;
        row.load(Database(Settings::current().Path_List + "2026"), {ymd_ + chtNo});
        return row;
    }
    void forget(const QString &chtNo) const // all but a debt
    {
        const Database list(Settings::current().Path_List + "2026", Database::Shared);
        list.run("delete from {list} where Code = ?", {chtNo});
        list.run(
            "insert into {list} (Key, Code, Ymd, MPrice) values ('20260105' || ?1, ?1, '20260105', 12000)",
            {chtNo});
    }
    void change(const QString &chtNo, const QString &columns) const
    {
        Database(Settings::current().Path_List + "2026", Database::Shared)
            .run("update {list} set " + columns + " where Code = ?", {chtNo});
    }
    StoredPrescription storedPrescription(const QString &chtNo) const
    {
        return StoredPrescription::read(Database(monthPath(Setup(Setting::PsDb), ymd_)), ymd_, chtNo);
    }
    QString prescribed(const QString &chtNo) const // "00001: 원내 원외"
    {
        QString text;
        const Database prescriptions(monthPath(Setup(Setting::PsDb), ymd_));
        for (Rows line =
                 prescriptions.rows("select Seq, tn2 from {psslip} where Chtno = ? order by rowno", {chtNo});
             line.next();)
            text += (text.isEmpty() ? line.text(0) + ':' : QString()) + (line.number(1) ? " 원외" : " 원내");
        return text;
    }

private slots:
    void initTestCase()
    {
        Theme::apply(*qApp);
        QVERIFY(LoadUsageTables());
        const Database list(Settings::current().Path_List + "2026", Database::Shared);
        const std::pair<const char *, int> earlier[]{
            {"20260302", 4800}, {"20260216", 12300}, {"20260109", 7900}};
        for (const auto &[ymd, amount] : earlier) {
            Class_List row;
            row.Rec_Key = QString(ymd) + "12845";
            row.Rec_Code = "12845";
            row.Rec_Ymd = ymd;
            row.Rec_SPrice = amount;
            if (amount == 12300) row.Rec_MPrice = 12000;
            row.store(list);
        }
    }
    void init() { clinic_.prompts.asked.clear(), clinic_.prompts.answers.clear(); }

    void issued()
    {
        Visit visit = visitWith("12845", {"AAP5", "AMBR", "LEVO", "AMLO", "CLOX", "DICL", "CBC", "VFLU"});
        visit.patient.Discount = 0.1f;
        QVERIFY(save(visit, [this](frmPrice *dialog) {
            keepPicture(dialog, "close");
            QCOMPARE(static_cast<SheetView *>(qApp->focusWidget())->sheet()->text(1, 4), "4,740"); // DC
            const auto labels = dialog->findChildren<QLabel *>();
            QVERIFY(std::ranges::any_of(labels, [](QLabel *owed) { return owed->text() == "12,000"; }));
            clinic_.prompts.answers = {Answer::Yes};
            type("50000"); // received, with some of the old debt
            press(Qt::Key_Insert);
        }));
        const Class_List row = this->row("12845");
        QCOMPARE((QList<int>{row.Rec_SPrice, row.Rec_SHPrice, row.Rec_Dc, row.Rec_Sw(1)}),
                 (QList<int>{47400, 50000, 0, 9}));
        QCOMPARE(station_.sent.last().Id, "50000");
        QCOMPARE(prescribed("12845"), "00001: 원외 원외 원외 원외 원외 원내 원내");
        QCOMPARE(clinic_.prompts.asked.size(), 1);
    }

    void whatThePharmacyReads()
    {
        Visit visit = visitWith("12845", {"J069", "CLOX"});
        visit.orders[Orders::first].notClaimed = true;
        visit.orders[Orders::first].dose = 1.3f;
        visit.orders[Orders::first].usage = "4G000";
        QVERIFY(saveVisit(visit, close_, {SaveRequest::Quick}).stored);
        const auto stored = [&](const QString &columns, const QString &table) {
            Rows row = Database(monthPath(Setup(Setting::PsDb), ymd_))
                           .rows("select " + columns + " from {" + table + "} where Chtno = '12845'");
            QStringList texts;
            while (row.next())
                for (int column = 0; column < row.columns(); ++column) texts += row.text(column);
            return texts.join('|');
        };
        QCOMPARE(stored("Seq, ins, HNo, htel, hfax, hemail, Drnm, Pnm, Pid, Dcode1, tn1", "pshead"),
                 "00001|1|31234567|2080|1-2204081733|정현우|김보기|이서연|7809152134563|J06.9|0");
        QCOMPARE(stored("rowno, mnm, mcap, mdos, mday, mbr1, tn2, tt1", "psslip"),
                 "1|비급여-클로르헥시딘 가글액 100mL|0.33|4.0|1.0|0.0|1.0|CLOX");
    }

    void waysOut()
    {
        Visit visit = visitWith("874", {"AAP5"});
        QVERIFY(!save(visit, [](frmPrice *dialog) { dialog->close(); }));
        QCOMPARE(prescribed("874") + row("874").Rec_Key, "");

        // Keys pressed elsewhere are no amount, and an entry given up is none.
        QVERIFY(save(visit, [](frmPrice *dialog) {
            type("99");
            press(Qt::Key_Escape);
            QVERIFY(dialog->isVisible());
            dialog->findChildren<QPushButton *>().last()->setFocus();
            type("77");
            press(Qt::Key_Escape);
        }));
        QCOMPARE(int(row("874").Rec_SHPrice), int(row("874").Rec_SPrice));
        QVERIFY(prescribed("874").endsWith(": 원외"));
        QVERIFY(clinic_.prompts.asked.isEmpty());
    }

    // Who knows the bill presses Insert twice without waiting for it.
    void theSecondInsertComesBeforeTheBill()
    {
        QWidget chart;
        chart.show();
        QVERIFY(QTest::qWaitForWindowActive(&chart));
        QTimer::singleShot(1, &chart, [&] { QTest::keyClick(chart.windowHandle(), Qt::Key_Insert); });
        Visit visit = visitWith("10331", {"AAP5"});
        QVERIFY(save(visit, [](frmPrice *) { QTest::qWait(100); }));
    }

    // Who has paid in the morning is back from the laboratory. Behind the bill the next patient is called.
    void nothingIsAskedBehindTheBill()
    {
        forget("2217");
        Visit visit = visitWith("2217", {"AAP5", "-L0102"});
        qsizetype asked = 0;
        const auto doctor = [&](frmPrice *) {
            asked = clinic_.prompts.asked.size();
            press(Qt::Key_Insert);
        };
        QVERIFY(save(visit, doctor));
        change("2217", "sw2 = 1, tt1 = '2'");
        OrderEntry(visit).enter(visit.orders.nextFree(), OrderColumn::Code, "VFLU");
        clinic_.prompts.answers = {Answer::No, Answer::Yes}; // the result is confirmed, and only the rest due
        QVERIFY(save(visit, doctor));
        QCOMPARE(asked, 2);
        QCOMPARE(clinic_.prompts.asked.size(), 2);
        QCOMPARE(row("2217").Rec_Tt(Class_List::LabState).text(), OrderState::Confirmed);
        QVERIFY(row("2217").Rec_Sw(Class_List::TakenEarlier) > 0);
    }

    void anotherPatientsNumber()
    {
        const auto number = [](frmPrice *dialog, const QString &typed) {
            auto *field = dialog->findChild<MaskField *>();
            field->setFocus();
            field->selectAll();
            type(typed);
            press(Qt::Key_Insert);
        };
        Visit first = visitWith("1195", {"AAP5"}), second = visitWith("1196", {"AAP5"});
        QVERIFY(save(first, [&](frmPrice *dialog) { number(dialog, "00070"); }));
        clinic_.prompts.asked.clear();
        clinic_.prompts.answers = {Answer::No, Answer::Yes};
        QVERIFY(save(second, [&](frmPrice *dialog) {
            number(dialog, "00070");
            QVERIFY(dialog->isVisible() && dialog->findChild<MaskField *>()->hasFocus());
            number(dialog, "00070");
        }));
        QCOMPARE(clinic_.prompts.asked[1].title, "같은 처방전번호 존재");
        QCOMPARE(prescribed("1195") + ' ' + prescribed("1196"), "00070: 원외 00071: 원외");
    }

    // It belongs to its visit: not to that of the day it is dated to, nor to the month.
    void datedToAnotherDay()
    {
        const auto dates = [](const QString &chtNo) {
            QStringList found;
            for (const char *month : {"20260301", "20260401"})
                for (Rows line =
                         Database(monthPath(Setup(Setting::PsDb), month))
                             .rows("select Ymd, tt1 from {psslip} where Chtno = ? order by Ymd", {chtNo});
                     line.next();)
                    found += line.text(0).mid(4) + ' ' + line.text(1);
            return found.join(", ");
        };
        OrderClinic::patient("dated");
        Visit today = visitWith("dated", {"AAP5"}), earlier = Visit::open("dated", "20260313");
        OrderEntry(earlier).enter(Orders::first, OrderColumn::Code, "LEVO");
        const auto dateTo = [&](const QString &ymd) {
            return save(earlier, [&](frmPrice *dialog) {
                dialog->findChild<DateField *>()->setYmd(ymd);
                press(Qt::Key_Insert);
            });
        };
        QVERIFY(dateTo(ymd_) && saveVisit(today, close_, {SaveRequest::Quick}).stored);
        QCOMPARE(dates("dated"), "0316 LEVO, 0316 AAP5");
        QVERIFY(dateTo("20260401"));
        for (const auto mode : {SaveRequest::Again, SaveRequest::Quick}) {
            earlier = Visit::open("dated", "20260313");
            QVERIFY(saveVisit(earlier, close_, {mode}).stored);
            QCOMPARE(dates("dated"), "0316 AAP5, 0401 LEVO");
        }
        clinic_.prompts.answers = {Answer::Yes, Answer::Yes};
        QVERIFY(deleteVisit(earlier));
        QCOMPARE(dates("dated"), "0316 AAP5");
    }

    void savedAgainWithOtherDrugs()
    {
        OrderClinic::patient("other");
        QStringList drugs;
        const auto asksAtSavingAgain = [&](Visit visit, Answer answer) {
            clinic_.prompts.asked.clear(), clinic_.prompts.answers = {answer};
            const bool stored = save(visit, [](frmPrice *) { press(Qt::Key_Escape); }, {SaveRequest::Again});
            drugs.clear();
            for (const PrescriptionLine &line : storedPrescription("other").lines) drugs += line.Rec_Tt(1);
            return stored && clinic_.prompts.asked.value(0).title == "재 저장";
        };
        QVERIFY(asksAtSavingAgain(visitWith("other", {"AMX500"}), Answer::Yes)); // never saved
        QCOMPARE(drugs, QStringList{"AMX500"});
        QVERIFY(!asksAtSavingAgain(Visit::open("other", ymd_), Answer::No));
        QVERIFY(asksAtSavingAgain(visitWith("other", {"AMX500", "PHNO"}), Answer::No));
        Visit longer = visitWith("other", {"AMX500"});
        longer.orders[Orders::first].days += 1;
        QVERIFY(asksAtSavingAgain(longer, Answer::No));
        QVERIFY(asksAtSavingAgain(visitWith("other", {"LEVO"}), Answer::No));
        QCOMPARE(drugs, QStringList{"AMX500"});
        QVERIFY(asksAtSavingAgain(Visit::open("other", ymd_), Answer::Yes)); // it still differs
        QCOMPARE(drugs, QStringList{"LEVO"});
    }

    void noLongerPrescribed_data()
    {
        QTest::addColumn<bool>("sent");
        QTest::newRow("unsent") << false;
        QTest::newRow("sent") << true;
    }
    void noLongerPrescribed()
    {
        QFETCH(bool, sent);
        const QString chtNo = QTest::currentDataTag();
        OrderClinic::patient(chtNo);
        Visit visit = visitWith(chtNo, {"AMX500"});
        QVERIFY(saveVisit(visit, close_, {SaveRequest::Quick}).stored);
        Database(monthPath(Setup(Setting::PsDb), ymd_), Database::Shared)
            .run("update {pshead} set tn1 = ? where Chtno = ?", {sent, chtNo});
        visit.specialCase = SpecialCase::MentalIllness;
        QVERIFY(saveVisit(visit, close_, {SaveRequest::Quick}).stored);
        QCOMPARE(storedPrescription(chtNo).head.Finded, sent);
        QCOMPARE(clinic_.prompts.texts().join(' ').contains("이미 약국으로 전송"), sent);
        const Database claims(monthPath(Settings::current().Path_DayAsk, ymd_));
        QCOMPARE(IssuedUnder::read(claims, ymd_, chtNo).number > 0, sent);
    }

    void longNotes()
    {
        const QString note = "페니실린과 세팔로스포린 계열 알레르기 있음";
        OrderClinic::patient("allergic");
        Visit visit = visitWith("allergic", {"AAP5", "PHNO", "PHNO"});
        visit.orders[Orders::first + 1].name = "가루약";
        visit.orders[Orders::first + 2].name = note;
        for (int close = 0; close < 2; ++close) {
            QVERIFY(saveVisit(visit, close_, {SaveRequest::Quick}).stored);
            QCOMPARE(storedPrescription("allergic").head.Rec_PharmacyNote, "가루약\r\n" + note);
            visit = Visit::open("allergic", ymd_);
            QStringList rows;
            for (const OrderLine &line : visit.orders.lines())
                if (line.code == "PHNO") rows += line.name;
            QCOMPARE(rows.join(' '), "가루약 " + note);
        }

        Visit next = Visit::open("allergic", QString::number(ymd_.toInt() + 1));
        OrderEntry(next).enter(Orders::first, OrderColumn::Code, '+' + ymd_);
        QCOMPARE(prescriptionOf(next.orders.lines(), {}).pharmacyNote, "가루약\n" + note);
    }

    // What was paid in the morning isn't asked for again, and isn't forgotten. A first visit is 194.7 points
    // at 96.4 won, of which the patient pays 30 percent: 5,600. The vaccines cost 40,000 and 80,000.
    void closedAgain_data()
    {
        // A close: the order it adds, the keys in the dialog ("again": none), the answer or "hold", whether
        // the desk ticks it ("meanwhile": the close before, while the dialog is open). Then: to collect,
        // received, left unpaid, paid in, what the desk is told, and its tick.
        QTest::addColumn<QStringList>("closes");
        const auto row = [](const char *name, const QStringList &closes) { QTest::newRow(name) << closes; };
        const QString paid = "AAP5|||paid = 5600 5600 0 0 5600 0";
        row("second and third",
            {paid, "VFLU|||paid = 45600 45600 0 0 40000 0", "VHAV||| = 125600 125600 0 0 80000 0"});
        const QString second = "VFLU||| = 45600 45600 0 0 40000 0";
        row("third before the second is paid", {paid, second, "VHAV||| = 125600 125600 0 0 120000 0"});
        row("second closed twice", {paid, second, "||| = 45600 45600 0 0 40000 0"});
        row("second saved again", {paid, second, "|again|| = 45600 45600 0 0 40000 0"});
        row("nothing new", {paid, "||| = 5600 5600 0 0 5600 1"});
        row("nothing is asked then", {paid, "||no| = 5600 5600 0 0 5600 1"});
        row("all once more", {paid, "VFLU||no| = 45600 45600 0 0 45600 0"});
        row("not yet at the desk", {"AAP5||| = 5600 5600 0 0 5600 0", "VFLU||| = 45600 45600 0 0 45600 0"});
        row("an old debt in the morning", {"AAP5|<12000>17600||paid = 5600 17600 0 12000 17600 0",
                                           "VFLU||| = 45600 57600 0 12000 40000 0"});
        row("an old debt in the evening", {paid, "|<12000>17600|| = 5600 17600 0 12000 12000 0"});
        const QString part = "AAP5|<<2600>>3000||paid = 5600 3000 2600 0 3000 0";
        row("a part stays unpaid", {part, "VFLU||| = 45600 43000 2600 0 40000 0"});
        row("the rest is brought", {part, "|<<0|| = 5600 5600 0 0 2600 0"});
        row("corrected before the desk",
            {"AAP5|<<2600>>3000|| = 5600 3000 2600 0 3000 0", "VFLU||| = 45600 43000 2600 0 43000 0"});
        row("held", {"AAP5||hold| = 5600 5600 0 0 0 0", "VFLU||| = 45600 45600 0 0 45600 0"});
        row("held at the second visit",
            {paid, "VFLU||hold| = 45600 45600 0 0 0 0", "||| = 45600 45600 0 0 40000 0"});
        const QString typed = "AAP5|5000||paid = 5600 5000 0 0 5000 0";
        row("as it was typed", {typed, "||| = 5600 5000 0 0 5000 1", "VFLU||| = 45600 45600 0 0 40600 0"});
        row("typed anew", {typed, "|5600|| = 5600 5600 0 0 600 0"});
        row("only the debt is typed", {"AAP5|<<2600|| = 5600 3000 2600 0 3000 0"});
        row("only the old debt is typed", {"AAP5|<12000|| = 5600 17600 0 12000 17600 0"});
        const QString unpaid = "AAP5||| = 5600 5600 0 0 5600 0";
        row("ticked under the dialog", {unpaid, "VFLU|||meanwhile = 45600 45600 0 0 40000 0"});
        row("nothing is asked before the tick", {unpaid, "VFLU||yes| = 45600 45600 0 0 45600 0"});
        row("saved again", {part, "|again|| = 5600 3000 2600 0 3000 1"});
        row("saved again with more", {paid, "VFLU|again|| = 45600 45600 0 0 40000 0"});
    }
    void closedAgain()
    {
        QFETCH(QStringList, closes);
        forget("2217");
        Visit visit = visitWith("2217", {});
        for (const QString &close : closes) {
            const QStringList step = close.section(" = ", 0, 0).split('|');
            if (!step[0].isEmpty())
                OrderEntry(visit).enter(visit.orders.nextFree(), OrderColumn::Code, step[0]);
            if (step[2] == "no") clinic_.prompts.answers = {Answer::No};
            if (step[2] == "yes") clinic_.prompts.answers = {Answer::Yes};
            if (step[1] == "again" && !step[0].isEmpty()) clinic_.prompts.answers = {Answer::No}; // no dialog
            const auto doctor = [&](frmPrice *) {
                if (step[3] == "meanwhile") change("2217", "sw2 = 1");
                type(step[1]);
                press(Qt::Key_Insert);
            };
            const auto mode = step[1] == "again" ? SaveRequest::Again : SaveRequest::Normal;
            QVERIFY(save(visit, doctor, {mode, step[2] == "hold"}));
            const Class_List row = this->row("2217");
            QStringList got;
            for (int value : QList<int>{row.Rec_SPrice, row.Rec_SHPrice, row.Rec_MPrice, row.Rec_IPrice,
                                        station_.sent.last().Id.toInt(), row.Rec_Sw(2)})
                got += QString::number(value);
            QCOMPARE(got.join(' '), close.section(" = ", 1));
            QCOMPARE(station_.sent.last().Kind, int(row.Rec_Sw(2)));
            if (step[3] == "paid") change("2217", "sw2 = 1");
        }
    }

    // Closes, ticks, typed debts and restarts of the desk in any order. The test keeps the till.
    void aDayAtTheDesk_data()
    {
        QTest::addColumn<QString>("offersDifference");
        QTest::newRow("with the question") << "YES";
        QTest::newRow("without") << "";
    }
    void aDayAtTheDesk()
    {
        QFETCH(QString, offersDifference);
        OrderClinic::set(196, offersDifference);
        const auto restore = qScopeGuard([] { OrderClinic::set(196, "YES"); });
        const auto startDesk = [&] {
            auto desk = std::make_unique<PaymentList>();
            desk->day = ymd_;
            desk->read();
            return desk;
        };
        const auto asked = [](const PaymentList &desk) { return desk.row(desk.find("2217")).amount; };
        forget("2217");
        auto desk = startDesk();
        int till = 0, bill = 0, unpaid = 0, paidIn = 0;
        const auto tick = [&] {
            const int line = desk->find("2217");
            if (!line || desk->row(line).paid) return;
            till += asked(*desk);
            desk->sheet.setChecked(line, PaymentList::Paid, true);
            QVERIFY(desk->storeTick(line));
            QCOMPARE(till + unpaid, bill + paidIn);
        };

        QRandomGenerator dice(quint32(offersDifference.size()));
        for (int step = 0; step < 40; ++step) {
            const int vaccines = dice.bounded(3), typing = dice.bounded(4), amount = 1300 * dice.bounded(4);
            const auto mode = SaveRequest::Mode(std::max(0, dice.bounded(5) - 2));
            Visit visit = visitWith("2217", QStringList{"AAP5"} + QStringList(vaccines, "VFLU"));
            const auto doctor = [&](frmPrice *) {
                if (dice.bounded(3) == 0) tick();
                if (typing == 1) type(QString("<<%1").arg(unpaid = amount));
                if (typing == 2) type(QString("<%1").arg(paidIn = amount));
                press(Qt::Key_Insert);
            };
            QVERIFY(save(visit, doctor, {mode}));
            bill = 5600 + 40000 * vaccines;
            const int debt = row("2217").Rec_MPrice;
            QVERIFY(typing == 1 ? debt == unpaid : debt <= unpaid); // it falls with the bill
            unpaid = debt;
            const WaitPayMessage message = *WaitPayMessage::parse(station_.sent.last().text());
            desk->apply(message);
            QCOMPARE(asked(*desk), message.Id.toInt());
            QCOMPARE(asked(*startDesk()), message.Id.toInt());
            QCOMPARE(till + (message.Kind ? 0 : message.Id.toInt()) + unpaid, bill + paidIn);
            if (dice.bounded(3) == 0) desk = startDesk();
            if (dice.bounded(2) == 0) tick();
        }
    }

    void debtsFitTheBill()
    {
        forget("2217");
        Visit visit = visitWith("2217", {"AAP5", "VFLU"});
        QVERIFY(save(visit, [](frmPrice *dialog) {
            type("<<50000");
            press(Qt::Key_Insert);
            QVERIFY(dialog->isVisible());
            type("20000>");
            QCOMPARE(static_cast<SheetView *>(qApp->focusWidget())->sheet()->text(1, 5), "25,600");
            press(Qt::Key_Insert);
        }));
        visit = visitWith("2217", {"AAP5"});
        QVERIFY(saveVisit(visit, close_, {SaveRequest::Quick}).stored);
        QCOMPARE((QList<int>{row("2217").Rec_MPrice, row("2217").Rec_SHPrice}), (QList<int>{5600, 0}));
    }

    void moreIsPaidInThanWasOwed()
    {
        forget("2217");
        Visit visit = visitWith("2217", {"AAP5"});
        QVERIFY(save(visit, [&](frmPrice *dialog) {
            type("<120000"); // the cursor was in the wrong place
            press(Qt::Key_Insert);
            QVERIFY(dialog->isVisible());
            QVERIFY(
                clinic_.prompts.texts().last().startsWith("미수입금 120,000원이 지금까지의 미수금 12,000원"));
            type("12000");
            press(Qt::Key_Insert);
        }));
        QCOMPARE(int(row("2217").Rec_IPrice), 12000);
    }

    // An amount that was typed for something else names the field where the rest belongs.
    void receivedIsNotWhatIsToPay_data()
    {
        QTest::addColumn<QString>("first");
        QTest::addColumn<QString>("field");
        QTest::addColumn<QString>("then");
        QTest::addColumn<QList<int>>("expected"); // received, left unpaid, paid in
        QTest::newRow("with the old debt") << "17600"
                                           << "'미수입금'"
                                           << "<12000" << QList<int>{17600, 0, 12000};
        QTest::newRow("the next patient's number") << "5601"
                                                   << "'미수입금'"
                                                   << "5600" << QList<int>{5600, 0, 0};
        QTest::newRow("an answer to no question") << "1"
                                                  << "'미수금'"
                                                  << "5600" << QList<int>{5600, 0, 0};
        QTest::newRow("his own number") << "4418"
                                        << "'미수금'"
                                        << "5600" << QList<int>{5600, 0, 0};
        QTest::newRow("a part") << "2000"
                                << "'미수금'"
                                << "<<3600" << QList<int>{2000, 3600, 0};
        QTest::newRow("the half") << "2800"
                                  << "'미수금'"
                                  << "<<2800" << QList<int>{2800, 2800, 0};
        QTest::newRow("let off") << "0"
                                 << ""
                                 << "" << QList<int>{0, 0, 0};
    }
    void receivedIsNotWhatIsToPay()
    {
        QFETCH(QString, first);
        QFETCH(QString, field);
        QFETCH(QString, then);
        forget("2217");
        Visit visit = visitWith("2217", {"AAP5"});
        QVERIFY(save(visit, [&](frmPrice *dialog) {
            type(first);
            press(Qt::Key_Insert);
            QCOMPARE(dialog->isVisible(), !field.isEmpty());
            if (field.isEmpty()) return;
            QVERIFY(clinic_.prompts.texts().last().contains(field));
            type(then);
            press(Qt::Key_Insert);
        }));
        QCOMPARE(clinic_.prompts.asked.size(), field.isEmpty() ? 0 : 1);
        const Class_List row = this->row("2217");
        QTEST((QList<int>{row.Rec_SHPrice, row.Rec_MPrice, row.Rec_IPrice}), "expected");
    }

    // He pays when he leaves, and what he has paid isn't forgotten.
    void whoIsAdmittedAfterHisBillIsNotAsked()
    {
        Visit visit = visitWith("4418", {"AAP5"});
        QVERIFY(saveVisit(visit, close_, {SaveRequest::Quick}).stored);
        change("4418", "sw2 = 1");
        visit.insuranceClass = InsuranceClass::InsuredIn;
        OrderEntry(visit).enter(visit.orders.nextFree(), OrderColumn::Code, "VFLU");
        clinic_.prompts.answers = {Answer::Yes, Answer::No}; // his prescription is withdrawn
        QVERIFY(saveVisit(visit, close_, {SaveRequest::Quick}).stored);
        QCOMPARE(clinic_.prompts.asked.size(), 1);
        QCOMPARE(int(row("4418").Rec_Sw(Class_List::TakenEarlier)), 5600);
    }

    // The patient paid as uninsured, and got the rest back when the card was there.
    void refunded()
    {
        forget("2217");
        Visit visit = visitWith("2217", {"AAP5"});
        QVERIFY(saveVisit(visit, close_, {SaveRequest::Quick}).stored);
        const auto money = [&] {
            const Class_List row = this->row("2217");
            return QList<int>{row.Rec_SPrice, row.Rec_SHPrice, row.Rec_Sw(2), row.Rec_BPrice > 0};
        };
        QVERIFY(!save(visit, [&](frmPrice *) {
            change("2217", "sprice = 18800, shprice = 18800, BPrice = 0, sw2 = 1, tt4 = 'R'");
            press(Qt::Key_Insert);
        }));
        clinic_.prompts.asked.clear();
        QVERIFY(saveVisit(visit, close_, {SaveRequest::Again}).stored);
        QCOMPARE(money(), (QList<int>{18800, 18800, 1, true}));
        QVERIFY(clinic_.prompts.asked.isEmpty());
        QVERIFY(!save(visit, [](frmPrice *) { QFAIL("the question comes first"); }));
        QVERIFY(clinic_.prompts.texts().last().contains("환불한 진료"));
        clinic_.prompts.answers = {Answer::Yes};
        QVERIFY(saveVisit(visit, close_, {SaveRequest::Quick}).stored);
        QCOMPARE(money(), (QList<int>{18800, 18800, 1, true}));

        change("2217", "BPrice = 4600"); // the refund left that, and orders were added since
        clinic_.prompts.answers = {Answer::Yes, Answer::Yes};
        QVERIFY(saveVisit(visit, close_, {SaveRequest::Quick}).stored);
        QCOMPARE((QList<int>{row("2217").Rec_SPrice, row("2217").toTake()}), (QList<int>{19800, 1000}));
    }

    void longListsAreNotCut()
    {
        const Database list(Settings::current().Path_List + "2026", Database::Shared);
        for (int day = 10; day < 30; ++day)
            list.run("insert into {list} (Key, Code, Ymd, sprice) values (?1 || '13100', '13100', ?1, 3000)",
                     {QString("202601%1").arg(day)});
        Visit visit = visitWith("13100", QStringList(20, "AAP5"));
        save(visit, [](frmPrice *dialog) {
            for (const SheetView *view : dialog->findChildren<SheetView *>())
                QCOMPARE(view->horizontalScrollBar()->maximum(), 0);
        });
    }

    void lettersAreNoAmount()
    {
        Visit visit = visitWith("8540", {"AAP5"});
        QVERIFY(save(visit, [](frmPrice *dialog) {
            for (const char *wrong : {"5ooo", "-100", "12345678901"}) {
                type(wrong);
                press(Qt::Key_Insert);
                QVERIFY(dialog->isVisible());
            }
            type("5000<x>");
            press(Qt::Key_Insert);
            press(Qt::Key_Delete); // the keys are in the wrong field
            press(Qt::Key_Insert);
        }));
        QCOMPARE(int(row("8540").Rec_SHPrice), 5000);
    }

    void prescriptionByKeys()
    {
        Visit visit = visitWith("11903", {"AAP5", "AMBR"});
        QVERIFY(save(visit, [](frmPrice *) {
            type(">>>>>>7>>>"); // past buttons, amounts, date and number to the days, and on to the items
            for (Qt::Key key : {Qt::Key_Return, Qt::Key_Space}) press(key);
            type(">one");
            press(Qt::Key_Return);
            type("two");
            press(Qt::Key_Escape);
        }));
        QVERIFY(prescribed("11903").endsWith(": 원내 원외"));
        PrescriptionHead head;
        QVERIFY(
            head.load(Database(monthPath(Setup(Setting::PsDb), ymd_)), {ymd_, prescribed("11903").left(5)}));
        QCOMPARE(float(head.Rec_UDay), 7.f);
        QCOMPARE(head.Rec_UsageNote, "one\r\ntwo");

        // All that is still there at the next closes, while what came from the orders follows them.
        const auto closedWith = [&](const QStringList &codes, int specialCase = 0) {
            visit = visitWith("11903", codes);
            visit.specialCase = specialCase;
            if (!save(visit, [](frmPrice *) { press(Qt::Key_Escape); })) return QString();
            head = storedPrescription("11903").head;
            return QString("%1 %2 %3|%4")
                .arg(prescribed("11903").mid(7))
                .arg(head.Rec_UDay)
                .arg(head.Rec_UsageNote.text(), head.Rec_PharmacyNote.text());
        };
        QCOMPARE(closedWith({"LEVO", "AAP5", "PHNO"}), "원외 원내 7 one\r\ntwo|페니실린 알레르기");
        QCOMPARE(closedWith({"LEVO", "AAP5"}), "원외 원내 7 one\r\ntwo|");
        QCOMPARE(closedWith({"LEVO", "AAP5"}, SpecialCase::Emergency), "원내 원내 7 one\r\ntwo|");
    }

    // What is billed is prescribed, also from a routine or an earlier visit; and never only a part of it.
    void shorthandOrders()
    {
        OrderClinic::slip("13307", "20260302", {kept("AMLO", "암로디핀정", 1, 30)});
        Visit visit = visitWith("13307", {});
        visit.orders[Orders::first].code = "**COLD";
        visit.orders[Orders::first + 1].code = "++20260302";
        QVERIFY(saveVisit(visit, close_, {SaveRequest::Quick}).stored);
        const QString five = prescribed("13307");
        QCOMPARE(five.count("원외"), 5);

        for (int i = 0; i < 46; ++i) visit.orders[visit.orders.nextFree()].code = "++20260302";
        QVERIFY(saveVisit(visit, close_, {SaveRequest::Quick}).trouble.contains("50가지"));
        QCOMPARE(prescribed("13307"), five);
    }

    void withoutTheDialog()
    {
        OrderClinic::set(274, "YES"), OrderClinic::set(159, "YES");
        Visit inpatient = visitWith("6021", {"AAP5"});
        inpatient.insuranceClass = InsuranceClass::InsuredIn;
        QVERIFY(saveVisit(inpatient, close_).stored);
        QCOMPARE(prescribed("6021"), "");
        Visit quick = visitWith("6630", {"AAP5"});
        clinic_.prompts.inputs = {"30"};
        QVERIFY(saveVisit(quick, close_, {SaveRequest::Quick, true}).stored);
        QVERIFY(prescribed("6630").endsWith(": 원외"));
        QCOMPARE(row("6630").Rec_Tme, "10:30:00");
        OrderClinic::set(274, ""), OrderClinic::set(159, "");
    }

    void comesInAgain()
    {
        QCOMPARE(returnTime({10, 50}, 30), "11:20:00");
        QCOMPARE(returnTime({10, 5, 40}, 0), "10:05:00");
        QCOMPARE(returnTime({23, 50}, 30), "23:59:00"); // the visit belongs to its day
    }

    void secretAmounts_data()
    {
        QTest::addColumn<QString>("setting");
        QTest::addColumn<QStringList>("shown");
        QTest::newRow("all") << "" << QStringList{"총진료비", "수납금액", "2026-01-09"};
        QTest::newRow("none") << "1" << QStringList{"", "", ""};
        QTest::newRow("what the patient pays") << "2" << QStringList{"", "수납금액", "2026-01-09"};
    }
    void secretAmounts()
    {
        QFETCH(QString, setting);
        OrderClinic::set(153, setting);
        Visit visit = visitWith("12845", {"AAP5"});
        save(visit, [](frmPrice *dialog) {
            auto *amounts = dialog->findChild<SheetView *>();
            const auto shown = [&] {
                QStringList names;
                for (int row : {1, 5, amounts->sheet()->rows()}) names += amounts->sheet()->text(row, 1);
                return names;
            };
            QTEST(shown(), "shown");
            emit amounts->cellClicked(1, 1);
            QCOMPARE(shown(), (QStringList{"총진료비", "수납금액", "2026-01-09"}));
            auto *statement = dialog->findChild<frmSumPrice *>();
            QTRY_COMPARE(qApp->activeWindow(), statement);
            press(Qt::Key_Escape); // doesn't end the visit
            QVERIFY(dialog->isVisible() && !statement->isVisible());
        });
        OrderClinic::set(153, "");
    }

    void typedAmount() // where the clinic keeps no unpaid amounts
    {
        OrderClinic::set(290, "");
        Visit visit = visitWith("12845", {"AAP5"});
        QVERIFY(save(visit, [](frmPrice *dialog) {
            type("5100");
            press(Qt::Key_Return); // to the button
            type("*cold");         // for the next patient, whose chart isn't open
            press(Qt::Key_Return);
            QVERIFY(dialog->isVisible());
            QTest::qWait(1000);
            press(Qt::Key_Return);
        }));
        const Class_List row = this->row("12845");
        QCOMPARE((QList<int>{row.Rec_SPrice, row.Rec_SHPrice}), (QList<int>{5100, 5100}));
        for (const auto mode : {SaveRequest::Again, SaveRequest::Quick}) {
            QVERIFY(saveVisit(visit, close_, {mode}).stored);
            QCOMPARE(int(this->row("12845").Rec_SHPrice), 5100);
        }
        visit.insuranceClass = InsuranceClass::GeneralOut;
        QVERIFY(saveVisit(visit, close_, {SaveRequest::Quick}).stored);
        QCOMPARE(int(this->row("12845").Rec_SPrice), 18700);
        OrderClinic::set(290, "YES");
    }

    void aMissingAdmissionIsEnteredDuringTheSave()
    {
        OrderClinic::patient("bed", InsuranceClass::InsuredIn);
        Visit visit = visitWith("bed", {"WARD"});
        QStringList typed{"", "20260316"}; // the first time the nurse only looks
        QTimer nurse;
        connect(&nurse, &QTimer::timeout, this, [&] {
            auto *ward = qobject_cast<frmMidCalc *>(qApp->activeModalWidget());
            if (!ward || !ward->isActiveWindow()) return;
            type('>' + typed.takeFirst() + '>');
            QTest::keyClick(qApp->focusWidget(), Qt::Key_Escape);
        });
        nurse.start(5);
        clinic_.prompts.answers = {Answer::Ok, Answer::Cancel};
        QVERIFY(!saveVisit(visit, close_, {SaveRequest::Quick}).stored);
        clinic_.prompts.answers = {Answer::Ok};
        QVERIFY(saveVisit(visit, close_, {SaveRequest::Quick}).stored);
        QVERIFY(typed.isEmpty());
    }
};
QTEST_MAIN(TestChartClose)
#include "chartclose.moc"
