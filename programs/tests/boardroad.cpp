#include "boards/frmBoard.h"
#include "chart/close/frmPrice.h"
#include "chart/patient/tests/workday.h"
#include "foundation/dialogs/frmXrayYbSel.h"
#include "foundation/messages/tests/stationlog.h"
#include "look/fields.h"
#include "look/theme.h"
#include "programs/tests/twowindows.h"
#include "visit/panes/frmPersonSelect.h"
#include "visit/panes/notegrid.h"
#include "visit/panes/tests/slipdesk.h"
#include "visit/saving/visitrow.h"
#include "visit/tests/plainclose.h"

#include <QHeaderView>
#include <QLineEdit>

static const QDate today(2026, 3, 16);

// Every program hears what is sent.
class EchoingStation : public StationLog
{
public:
    QList<int> states;
    void send(const WaitPayMessage &message) override
    {
        states += message.State;
        emit heard(message);
    }
    QStringList notices;
    void notify(Program program, bool start) override
    {
        notices += QString("%1 %2").arg(int(program)).arg(start ? "start" : "stop");
    }
};

// Sends a visit's orders to their boards, without a window.
class SendingClose : public PlainClose
{
    std::optional<Closing> close(const ClosingVisit &visit) override
    {
        return Closing{.boards = askAboutBoards(visit)};
    }
};

class TestBoardRoad : public QObject
{
    Q_OBJECT

    static void sendToLab(const QStringList &chartNumbers) { send("-L0103", chartNumbers); }
    static void send(const QString &order, const QStringList &chartNumbers)
    {
        for (const QString &chtNo : chartNumbers) {
            Visit visit = Visit::open(chtNo, "20260316");
            VisitClinic::write(visit, {"J06.9", order});
            SendingClose close;
            QVERIFY(saveVisit(visit, close).stored);
            Clock::setNow(Clock::now().addSecs(60));
        }
    }

private slots:
    void initTestCase() { Theme::apply(*qApp); }

    void toTheBoardsAndBack()
    {
        WorkDay clinic;
        EchoingStation station;
        WorkDay::receive("12845", QTime(9, 4));
        SmallScreen<MdiPerson> desk;
        SmallScreen<MdiChart> chart;
        connect(&station, &Station::heard, &chart, &MdiChart::ApplyWaitMessage);
        const auto mark = [&] {
            const SheetView *list = chart.grid("대기자");
            return textsOf(list, WaitingList::Mark)
                .value(textsOf(list, WaitingList::ChartNo).indexOf("12845"));
        };
        const auto closeVisit = [&](const char *command) {
            chart.run<frmPrice>(command, [](frmPrice &) { press(Qt::Key_Escape); });
        };
        const Visit &visit = chart.onScreen().visit;
        chart.onScreen().open("12845", today);
        for (const char *code : {"J069", "-L0103"})
            enter(chart.grid("Slip"), visit.orders.nextFree(), OrderColumn::Code, code);

        // The X-ray is ordered at its board.
        chart.run<frmBoard>("xray", [&](frmBoard &board) {
            SheetView *items = gridWith(board, BoardChoice::Name, "지시할 항목");
            items->setFocus();
            items->goTo(2, BoardChoice::Tick);
            inNext<frmXrayYbSel>([] { press(Qt::Key_Space); }, [](frmXrayYbSel &) { press(Qt::Key_Return); });
            keepPicture(&board, "board-in-chart");
        });
        QCOMPARE(visit.orders.lines().last().code + ' ' + visit.orders.lines().last().usage, "-X0101 0A1");

        // The laboratory's board is open all day, and follows.
        desk.toFront();
        desk.run<frmBoard>("lab", [&](frmBoard &board) {
            closeVisit("hold");
            QCOMPARE(mark(), "X->");
            QApplication::setActiveWindow(&board);
            SheetView *list = gridWith(board, BoardList::State, "상태");
            QCOMPARE(textsOf(list), QStringList{"이서연"});
            list->goTo(1, 1);
            press(Qt::Key_Return);
            type("12");
            keepPicture(&board, "board-lab");
            press(Qt::Key_Escape);
            type("12");
            press(Qt::Key_Return);
            board.reject();
            QVERIFY(board.isVisible()); // asked, and went back to the result
            press(Qt::Key_Insert);
            QCOMPARE(textsOf(list, BoardList::State), QStringList{"완료"});
            press(Qt::Key_F10);
            QVERIFY(board.findChild<frmPersonSelect *>());
        });
        desk.open("12845");
        desk.run<frmBoard>("xray", [&](frmBoard &board) {
            QVERIFY(!gridWith(board, BoardChoice::Name, "지시할 항목"));
            enter(board.findChild<NoteGrid *>(), 1, 1, "폐야 깨끗함");
            keepPicture(&board, "board-xray");
            press(Qt::Key_Insert);
        });
        desk.run<frmBoard>("therapy", [](frmBoard &board) { keepPicture(&board, "board-therapy"); });
        QCOMPARE(mark(), "X<-");

        chart.toFront();
        chart.onScreen().open("12845", today);
        QCOMPARE(textsOf(chart.showPane("방사선소견")).first(), "2026-03-16:폐야 깨끗함");
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_T, Qt::ControlModifier);
        const auto *results = qobject_cast<SheetView *>(QApplication::focusWidget());
        QCOMPARE(textsOf(results).mid(0, 3), (QStringList{"Laboratory", "2026-03-16", " 적혈구침강속도"}));
        QCOMPARE(textsOf(results, 2).at(2), "12");
        keepPicture(&chart, "board-results");
        clinic.prompts.answers = {Answer::No, Answer::No, Answer::No}; // the bill of the hold, lab, X-ray
        closeVisit("save");
        QCOMPARE(station.states, (QList{1, 7, 11, 5, 8, 12, 9, 13, 3}));
        QCOMPARE(mark(), "");

        // The next number is none for the visit that is finished.
        chart.run<frmBoard>("lab", [](frmBoard &) { press(Qt::Key_Escape); });
        QVERIFY(chart.pane("대기자")->isAncestorOf(QApplication::focusWidget()));
    }

    // What is typed, finished and confirmed is always that of the patient on screen.
    void aBoardNamesOnePatient()
    {
        WorkDay clinic;
        EchoingStation station;
        sendToLab({"12845", "8540", "2217"});
        const auto results = [] {
            QStringList texts;
            for (const char *chtNo : {"12845", "8540", "2217"})
                texts += LabRecord::ofVisit(Database(boardPath(Board::Lab)), chtNo, "20260316")
                             .value(0)
                             .Rec_Result.text();
            return texts.join('|');
        };
        SmallScreen<MdiPerson> desk;
        desk.open("7461"); // he has no orders here
        desk.run<frmBoard>("lab", [&](frmBoard &board) {
            SheetView *list = gridWith(board, BoardList::State, "상태");
            SheetView *orders = gridWith(board, BoardVisit::Result, "결과");
            auto *number = board.findChild<QLineEdit *>("chtNo");
            const auto shown = [&] { // by the number, and by the list
                return number->text() + ' ' + list->sheet()->text(list->row(), BoardList::ChartNo);
            };
            QCOMPARE(shown(), "7461 ");
            list->setFocus();
            press(Qt::Key_Return);
            QCOMPARE(shown(), "12845 12845");
            type("8540"); // the next patient's number: asked, and stays here
            press(Qt::Key_Insert);
            type("12\r");
            press(Qt::Key_Insert);
            press(Qt::Key_Shift); // the rows are sorted
            number->setFocus();
            list->setFocus();
            QCOMPARE(shown(), "12845 ");
            press(Qt::Key_Down);
            QCOMPARE(shown(), "8540 8540");
            const auto at = [&](int row) {
                return list->visualRect(list->sheet()->index(row - 1, 0)).center();
            };
            QTest::mousePress(list->viewport(), Qt::LeftButton, {}, at(2));
            QTest::mouseRelease(list->viewport(), Qt::LeftButton, {}, at(3)); // no click
            QCOMPARE(shown(), "2217 2217");
            press(Qt::Key_Up);
            press(Qt::Key_F9);
            QCOMPARE(station.states.last(), deskOf(Board::Lab).confirmed);
            QTRY_COMPARE(textsOf(list, BoardList::ChartNo), (QStringList{"2217", "12845"}));

            number->setFocus();
            number->selectAll();
            type("2217");
            press(Qt::Key_Insert); // not before that one is on screen
            QCOMPARE(shown(), "2217 2217");
            QCOMPARE(textsOf(list, BoardList::State), (QStringList{"대기", "완료"}));
            number->selectAll();
            type("12845");
            orders->setFocus();
            type("13\r");
            QCOMPARE(shown(), "12845 12845");
            type("2217\r"); // no result: asked, and goes back to the number
            QCOMPARE(shown(), "12845 12845");
            QVERIFY(number->hasFocus());

            Clock::setNow(QDateTime(today.addDays(1), QTime(8, 30)));
            QTest::qWait(1100); // a result is typed
            QCOMPARE(list->sheet()->rows(), 2);
            press(Qt::Key_Insert);
            QTRY_COMPARE(list->sheet()->rows(), 0);
            QCOMPARE(orders->sheet()->rows(), 0);
        });
        QCOMPARE(results(), "13||");
    }

    void behindAFindingTheNextPatientsNumberOpensHim()
    {
        WorkDay clinic;
        EchoingStation station;
        Class_Person second; // of a clinic that has just begun
        second.Rec_ChtNo = "2", second.Rec_Name = "홍길동";
        second.store(Database(Settings::current().Path_Person, Database::Shared));
        send("-X0101", {"12845", "8540", "2"});
        SmallScreen<MdiPerson> desk;
        desk.open("12845");
        desk.run<frmBoard>("xray", [](frmBoard &board) {
            board.findChild<NoteGrid *>()->setFocus();
            type("RLL pneumonia\r2 views\r12845\r8540\rfx-\r12845"); // the last one without Enter
            press(Qt::Key_Insert);
            QCOMPARE(textsOf(gridWith(board, BoardList::State, "상태"), BoardList::State),
                     QStringList(3, "대기")); // nobody is finished unseen
            type("sono\r");
            press(Qt::Key_Up); // to read it
            type("8540\rclear T1\r");
            press(Qt::Key_Up); // to correct it
            type("2\r");
        });
        const auto findings = [](const char *chtNo) {
            QStringList texts;
            for (const HistoryNote &note : HistoryNote::all(chtNo, radiologyFindings)) texts += note.text;
            return texts.join('|');
        };
        QCOMPARE(findings("12845"), "RLL pneumonia|2 views|sono");
        QCOMPARE(findings("8540"), "fx-|clear T12");
    }

    void aLaterOrderGetsItsOwnResult()
    {
        WorkDay clinic;
        EchoingStation station;
        sendToLab({"12845"});
        SmallScreen<MdiPerson> desk;
        desk.run<frmBoard>("lab", [&](frmBoard &board) {
            const auto order = [&](const char *code) {
                Visit visit = Visit::open("12845", "20260316");
                VisitClinic::write(visit, {code});
                SendingClose close;
                QVERIFY(saveVisit(visit, close).stored);
                station.send({.ChtNo = "12845", .Ymd = "20260316"});
            };
            gridWith(board, BoardList::State, "상태")->setFocus();
            type("\r12\r");
            press(Qt::Key_Insert);
            order("-L0104");
            type("\r7\r");
            press(Qt::Key_Insert);
            order("-L0201");
            press(Qt::Key_Tab);
            type("15\r"); // the next patient's number is typed there
            order("-L0202");
            press(Qt::Key_Insert); // refused, since nobody has seen the new one
            type("0.9");
            press(Qt::Key_Insert);
        });
        QStringList results;
        for (const LabRecord &row : LabRecord::ofVisit(Database(boardPath(Board::Lab)), "12845", "20260316"))
            results += row.Rec_Result.text();
        QCOMPARE(results, (QStringList{"12", "7", "15", "0.9"}));
    }

    // Insert and F9 save a visit there, and a number opens the next patient.
    void overTheDoctorsVisit()
    {
        WorkDay clinic;
        EchoingStation station;
        sendToLab({"12845", "8540"});
        SmallScreen<MdiChart> chart;
        chart.onScreen().open("12845", today);
        chart.run<frmBoard>("lab", [&](frmBoard &board) {
            const SheetView *list = gridWith(board, BoardList::State, "상태");
            SheetView *orders = gridWith(board, BoardVisit::Result, "결과"),
                      *items = gridWith(board, BoardChoice::Name, "지시할 항목");
            const auto asks = [&](const char *about, QList<Answer> answers = {}) {
                clinic.prompts.asked.clear();
                clinic.prompts.answers = answers;
                press(Qt::Key_Insert);
                return clinic.prompts.texts().filter(about).size() == 1;
            };
            auto *number = board.findChild<QLineEdit *>("chtNo");
            QVERIFY(number->hasFocus() && asks("하나도"));
            press(Qt::Key_F9);
            QCOMPARE(textsOf(list, BoardList::State), (QStringList{"대기", "대기"}));

            board.findChild<DateField *>()->setFocus();
            press(Qt::Key_Up);
            press(Qt::Key_Down);
            QVERIFY(!orders->hasFocus());
            press(Qt::Key_Return);
            QCOMPARE(number->selectedText(), "12845");
            type("8540\r");
            QCOMPARE(textsOf(orders, BoardVisit::Result), QStringList{""});
            number->setFocus();
            number->selectAll();
            type("12845\r12\r");
            items->setFocus();
            items->goTo(2, BoardChoice::Tick);
            press(Qt::Key_Space);
            QVERIFY(asks("Slip", {Answer::Yes}));
            QTRY_COMPARE(textsOf(list, BoardList::State), (QStringList{"대기", "완료"}));
        });
    }

    void withTheMouse()
    {
        WorkDay clinic;
        EchoingStation station;
        const auto click = [](SheetView *grid, int row) {
            const QPoint place(20, row * grid->rowHeight(0) - 5);
            QTest::mouseClick(grid->viewport(), Qt::LeftButton, {}, place);
        };
        SmallScreen<MdiChart> chart;
        for (const auto &[chtNo, order] : {std::pair{"12845", "-P0101"}, {"8128", "-P0102"}}) {
            chart.onScreen().open(chtNo, today);
            Visit &visit = held(chart.onScreen());
            for (const char *code : {"J069", order})
                OrderEntry(visit).enter(visit.orders.nextFree(), OrderColumn::Code, code);
            OrderLine &line = visit.orders[visit.orders.nextFree() - 1];
            line.dose = 2;
            line.usage = "A";
            chart.run<frmPrice>("hold", [](frmPrice &) { press(Qt::Key_Escape); });
        }
        chart.onScreen().close();

        station.notices.clear(); // the chart's own
        chart.run<frmBoard>("therapy", [&](frmBoard &board) {
            QCOMPARE(station.notices, QStringList{"7 start"});
            SheetView *list = gridWith(board, BoardList::State, "상태");
            SheetView *orders = gridWith(board, BoardVisit::Result, "결과");
            click(list, 1);
            QCOMPARE(textsOf(orders), QStringList{"허리 표층열치료"});
            QCOMPARE(textsOf(orders, BoardVisit::FirstDetail) + textsOf(orders, BoardVisit::FirstDetail + 1),
                     (QStringList{"2", "A"}));
            click(orders, 1); // on its name
            type("ok");
            clinic.prompts.answers = {Answer::No, Answer::Yes}; // whether the result may be lost
            click(list, 2);
            QCOMPARE(list->row(), 1);
            click(list, 2);
            QCOMPARE(textsOf(orders), QStringList{"허리 심층열치료"});
            press(Qt::Key_Insert);
            QCOMPARE(station.states.last(), 16);
            QTest::mouseClick(orders->horizontalHeader()->viewport(), Qt::LeftButton, {}, {20, 5});
            QVERIFY(board.findChild<frmPersonSelect *>());
        });
        chart.onScreen().open("12845", today);
        chart.run<frmBoard>("xray", [&](frmBoard &board) {
            click(board.findChild<NoteGrid *>(), 4);
            type("clear");
            press(Qt::Key_Return);
        });
        QCOMPARE(HistoryNote::all("12845", radiologyFindings).value(0).text, "clear");
        chart.run<frmBoard>("lab", [](frmBoard &) {});
        QCOMPARE(station.notices, (QStringList{"7 start", "7 stop", "5 start", "5 stop"}));
    }
};

QTEST_MAIN(TestBoardRoad)
#include "boardroad.moc"
