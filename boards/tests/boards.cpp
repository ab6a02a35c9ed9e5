#include "boards/boardchoice.h"
#include "boards/boardlist.h"
#include "boards/boardvisit.h"
#include "foundation/settings.h"
#include "platform/paths.h"
#include "visit/departments/labresults.h"
#include "visit/saving/visitrow.h"
#include "visit/tests/visitclinic.h"

#include <QTest>

static const QString chtNo = "12845", ymd = "20260310";

class TellingClose : public PlainClose
{
public:
    QList<int> states; // of its messages
    std::optional<Closing> close(const ClosingVisit &visit) override
    {
        return Closing{.boards = askAboutBoards(visit)};
    }
    void announce(const ClosingVisit &, const QList<WaitPayMessage> &messages) override
    {
        states.clear();
        for (const WaitPayMessage &message : messages) states += message.State;
    }
};

class TestBoards : public QObject
{
    Q_OBJECT

    static Visit visitWith(const QStringList &orders)
    {
        Visit visit = Visit::open(chtNo, ymd);
        visit.diagnoses.add("J06.9", ymd);
        visit.orders.clear();
        for (const QString &order : orders)
            OrderEntry(visit).enter(visit.orders.nextFree(), OrderColumn::Code, order.section(' ', 0, 0),
                                    {order.section(' ', 1), {}, {}});
        return visit;
    }
    bool save(Visit visit, const SaveRequest &request = {})
    {
        return saveVisit(visit, close_, request).stored;
    }

    // "key state result"
    static QStringList rows(Board board)
    {
        QStringList texts;
        for (const LabRecord &row : LabRecord::ofVisit(Database(boardPath(board)), chtNo, ymd))
            texts += QString("%1 %2 %3")
                         .arg(row.Rec_Key.text())
                         .arg(row.Rec_Tn(LabRecord::State))
                         .arg(row.Rec_Result.text())
                         .trimmed();
        return texts;
    }
    static Class_List visitRow()
    {
        const Visit visit = Visit::open(chtNo, ymd);
        return storedRow(Database(listPathOf(visit)), visit);
    }
    static QString states()
    {
        const Class_List row = visitRow();
        return row.Rec_Tt(1).text() + '/' + row.Rec_Tt(2).text();
    }
    static QList<WaitPayMessage> report(const QString &result)
    {
        BoardVisit lab(Board::Lab);
        lab.read(chtNo, ymd);
        lab.setText(1, BoardVisit::Result, result);
        return lab.finish(BoardVisit::Done);
    }
    static QStringList slipAfter(Visit &visit, Board board, const BoardChoice &choice)
    {
        OrderEntry(visit).replaceBoard(board, choice.passList().items);
        QStringList texts;
        for (const OrderLine &line : visit.orders.lines())
            texts +=
                QString("%1 %2%3").arg(line.code).arg(line.dose).arg(line.notClaimed ? " not claimed" : "");
        return texts;
    }
    static int rowOf(const BoardChoice &choice, const QString &code)
    {
        int row = 1;
        while (choice.item(row).code() != code) ++row;
        return row;
    }

    std::unique_ptr<VisitClinic> clinic_;
    TellingClose close_;

private slots:
    void init() { clinic_ = std::make_unique<VisitClinic>(); }
    void cleanup()
    {
        Settings::turnTo(1);
        clinic_.reset();
    }

    void ordersGoOutAndComeBack()
    {
        const QStringList orders{"-L0103", "-X0101 0A1"};
        QVERIFY(save(visitWith(orders)));
        QCOMPARE(rows(Board::Lab), QStringList{"2026031012845^01^03 1"});
        QCOMPARE(rows(Board::Xray), QStringList{"2026031012845^01^01^0A1 1"});
        QCOMPARE(states(), "1/1");
        QCOMPARE(close_.states, (QList{7, 11, 3}));
        BoardVisit xray(Board::Xray);
        xray.read(chtNo, ymd);
        QCOMPARE((QStringList{xray.text(1, 3), xray.text(1, 4), xray.text(1, 5)}),
                 (QStringList{"PA", "1", "F1417[1]"}));

        QCOMPARE(report("12").value(0).State, 8);
        QCOMPARE(states(), "2/1");
        clinic_->prompts.answers = {Answer::No};
        QVERIFY(save(visitWith(orders)));
        QCOMPARE(rows(Board::Lab), QStringList{"2026031012845^01^03 1 12"});
        QCOMPARE(states(), "9/1");
        QCOMPARE(close_.states, (QList{9, 3}));
        QCOMPARE(xray.finish(BoardVisit::Confirmed).value(0).State, 13);
        QCOMPARE(states(), "9/9");
    }

    void aResultOutlivesItsOrder()
    {
        QVERIFY(save(visitWith({"-L0102", "-L0103", "-X0101 0A1"})));
        report("정상");
        QVERIFY(save(visitWith({"AAP5"})));
        QCOMPARE(rows(Board::Lab), QStringList{"2026031012845^01^02 2 정상"});
        QCOMPARE(rows(Board::Xray), QStringList());
        QCOMPARE(states(), "2/1");
        LabResultSheet results;
        results.show(LabRecord::ofPatient(Board::Lab, chtNo));
        QCOMPARE(results.text(3, LabResultSheet::Result), "(취소) 정상");

        Visit again = visitWith({"-L01"});
        again.orders[Orders::first].notClaimed = true;
        QVERIFY(save(again));
        QCOMPARE(rows(Board::Lab).size(), 6);
        QCOMPARE(rows(Board::Lab)[1], "2026031012845^01^02 1 정상");
        clinic_->prompts.answers = {Answer::Yes, Answer::Yes};
        QVERIFY(deleteVisit(Visit::open(chtNo, ymd)));
        QCOMPARE(rows(Board::Lab), QStringList{"2026031012845^01^02 2 정상"});
        report(""); // nobody awaits another one
        QCOMPARE(rows(Board::Lab), QStringList());
    }

    void othersLeaveTheRowsAlone()
    {
        QVERIFY(save(visitWith({"-L0103"})));
        QVERIFY(save(visitWith({"-L0102"}), {.mode = SaveRequest::Again, .batch = true}));
        Visit reviewed = visitWith({"-L0101"});
        reviewed.policy = VisitPolicy::claims();
        QVERIFY(save(reviewed, {SaveRequest::Again}));
        Settings::turnTo(2); // the dentist, on the same day
        for (int i = 0; i < 2; ++i) QVERIFY(save(visitWith({"AAP5"})));
        QCOMPARE(rows(Board::Lab), QStringList{"2026031012845^01^03 1"});
    }

    // Each bills it, and the laboratory does it once.
    void theDentistOrdersTheSameTest()
    {
        const QStringList ordered{"2026031012845^01^03 1"};
        const auto saveAs = [this](int setup, const QString &order) {
            Settings::turnTo(setup);
            return save(visitWith({order}));
        };
        QVERIFY(saveAs(1, "-L0103") && saveAs(2, "-L0103") && saveAs(1, "-L0103") && saveAs(2, "AAP5"));
        QCOMPARE(rows(Board::Lab), ordered);
        QVERIFY(saveAs(2, "-L0103") && saveAs(1, "AAP5"));
        QCOMPARE(rows(Board::Lab), ordered);
        QVERIFY(saveAs(2, "AAP5"));
        QCOMPARE(rows(Board::Lab), QStringList());
    }

    void withoutTheSettingNoStateIsSet()
    {
        Settings::current().setSetup(Setting::LabBoard, "NO");
        QVERIFY(save(visitWith({"-L0103"})));
        QVERIFY(report("12").isEmpty());
        QCOMPARE(rows(Board::Lab), QStringList{"2026031012845^01^03 1 12"});
        QCOMPARE(states(), "/");
    }

    void aDepartmentThatCannotBeWrittenStopsTheSave()
    {
        Database(boardPath(Board::Xray), Database::Shared)
            .run("create trigger full before insert on lab_list begin select raise(abort, 'full'); end");
        clinic_->prompts.answers = {Answer::No};
        QVERIFY(!save(visitWith({"-L0103", "-X0101 0A1"})));
        QVERIFY(!Visit::open(chtNo, ymd).isStored && !visitRow().Finded);
        QCOMPARE(rows(Board::Lab), QStringList());
        QVERIFY(save(visitWith({"-L0103"})));
    }

    void technicianDoctorAndDeskAtOnce()
    {
        QVERIFY(save(visitWith({"-L0102", "-L0103"})));
        BoardVisit lab(Board::Lab);
        lab.read(chtNo, ymd);
        lab.setText(1, BoardVisit::Result, "정상");
        lab.setText(2, BoardVisit::Result, QString(101, '1'));
        QVERIFY_THROWS_EXCEPTION(DbError, lab.finish(BoardVisit::Done));
        lab.setText(2, BoardVisit::Result, "12");

        QVERIFY(save(visitWith({"-L0103", "-L0104", "AAP5"})));
        const int bill = visitRow().Rec_TotPrice;
        Database(YearListPath(2026), Database::Shared).run("update {list} set sw2 = 1");
        QVERIFY_THROWS_EXCEPTION(Failure, lab.finish(BoardVisit::Done)); // nobody has seen the new test
        QCOMPARE(lab.rows(), 3);
        QCOMPARE(states(), "1/");
        lab.finish(BoardVisit::Done);
        QCOMPARE(rows(Board::Lab), (QStringList{"2026031012845^01^02 2 정상", "2026031012845^01^03 1 12",
                                                "2026031012845^01^04 1"}));
        QVERIFY(visitRow().Rec_Sw(Class_List::Paid) == 1 && visitRow().Rec_TotPrice == bill);
    }

    // The next result is typed where the mark stands.
    void aTestKeepsItsRowWhileThePatientIsOpen()
    {
        const auto names = [](const BoardVisit &lab) {
            QStringList names;
            for (int row = 1; row <= lab.rows(); ++row) names += lab.text(row, BoardVisit::Name);
            return names;
        };
        QVERIFY(save(visitWith({"-L0103", "-L0104"})));
        BoardVisit lab(Board::Lab), later(Board::Lab);
        lab.read(chtNo, ymd);
        const QStringList first = names(lab);
        lab.setText(2, BoardVisit::Result, "7");
        QVERIFY(save(visitWith({"-L0102", "-L0104"})));
        lab.follow();
        later.read(chtNo, ymd);
        const QStringList byNow{"(취소) " + first[0], first[1], names(later)[0]};
        QCOMPARE(names(lab), byNow);
        QCOMPARE(lab.text(2, BoardVisit::Result), "7");
        QCOMPARE(lab.firstAwaited(), 3);
        QVERIFY_THROWS_EXCEPTION(Failure, lab.finish(BoardVisit::Done)); // followed, but perhaps not seen
        lab.finish(BoardVisit::Done);
        QCOMPARE(names(lab), byNow);
        QVERIFY(!lab.hasTyped());
        QCOMPARE(rows(Board::Lab), (QStringList{"2026031012845^01^02 1", "2026031012845^01^04 1 7"}));
    }

    void whoHasANewOrderWaitsAgain()
    {
        QVERIFY(save(visitWith({"-L0103"})));
        report("12");
        QVERIFY(save(visitWith({"-L0103", "-L0104"})));
        QVERIFY(clinic_->prompts.asked.isEmpty());
        QCOMPARE(close_.states, (QList{7, 3}));
        QCOMPARE(states(), "1/");
        BoardVisit lab(Board::Lab);
        lab.read(chtNo, ymd);
        lab.finish(BoardVisit::Done); // one that is sent out
        QCOMPARE(states(), "2/");
        QVERIFY(save(visitWith({"-L0103"})));
        QCOMPARE(clinic_->prompts.asked.size(), 1);

        // Typed for the wrong patient.
        QCOMPARE(report("").value(0).State, 7);
        QCOMPARE(states(), "1/");
        QCOMPARE(report("").value(0).State, 8);
        QCOMPARE(states(), "2/");
    }

    void aResultIsLateOnlyWhileTodaysIsAwaited()
    {
        QVERIFY(save(visitWith({"-L0103"})));
        report("143");
        BoardVisit lab(Board::Lab);
        lab.read(chtNo, ymd);
        lab.setText(1, BoardVisit::Result, "150");
        QVERIFY(!lab.replacesPastResult()); // a correction
        Visit today = Visit::open(chtNo, Clock::ymd());
        VisitClinic::write(today, {"J06.9", "-L0104"});
        QVERIFY(save(today));
        QVERIFY(lab.replacesPastResult());
        lab.setText(1, BoardVisit::Result, "");
        QVERIFY(!lab.replacesPastResult());
    }

    void aColleaguesResultIsReplacedOnlyKnowingly()
    {
        QVERIFY(save(visitWith({"-L0103"})));
        for (const QString result : {"12", "13"}) {
            BoardVisit lab(Board::Lab);
            lab.read(chtNo, ymd);
            lab.setText(1, BoardVisit::Result, result);
            report("15");
            if (result == "13") lab.follow(); // told of it, the board keeps what was typed
            QVERIFY_THROWS_EXCEPTION(Failure, lab.finish(BoardVisit::Done));
            QCOMPARE(rows(Board::Lab), QStringList{"2026031012845^01^03 1 15"});
            lab.finish(BoardVisit::Done);
            QCOMPARE(rows(Board::Lab), QStringList{"2026031012845^01^03 1 " + result});
        }
    }

    void theListHasThoseWhoWaitFirst()
    {
        QVERIFY(save(visitWith({"-L0103"})));
        for (const auto &[other, order] : {std::pair{"13305", "-L0102"}, {"13306", "-P0101"}}) {
            Visit visit = Visit::open(other, ymd);
            VisitClinic::write(visit, {order});
            QVERIFY(save(visit));
        }
        BoardList list(Board::Lab);
        list.day = ymd;
        list.read();
        QCOMPARE(list.find(chtNo), 1);
        list.apply(report("12").value(0));
        QCOMPARE(list.find(chtNo), 2);
        QCOMPARE(list.report(), "대기 1 명, 완료 1 명");
    }

    void theChoiceKeepsWhatStaysTicked()
    {
        VisitClinic::visit(chtNo, "20260302", {"J06.9"}, {"-L0214"});
        Visit visit = visitWith({"++0302", "-L01", "BUN+", "-P0101"});
        visit.orders.mark(Orders::first + 1, Orders::Mark::Uncovered);
        visit.orders[Orders::first + 1].dose = 2;
        visit.orders[Orders::first + 2].notClaimed = true;
        BoardChoice choice(Board::Lab, visit);
        QVERIFY(choice.passList().items.isEmpty());
        const int repeated = rowOf(choice, "-L0214");
        QVERIFY(choice.checked(repeated, BoardChoice::Tick) &&
                !choice.isEditable(repeated, BoardChoice::Tick));

        for (const char *code : {"-L0101", "-L0102", "-L0104", "-L0105"})
            choice.withdraw(rowOf(choice, code));
        choice.order(repeated);
        choice.order(rowOf(choice, "-L0201")); // typed by its fee code
        choice.order(rowOf(choice, "-L0202"));
        QCOMPARE(slipAfter(visit, Board::Lab, choice).mid(1),
                 (QStringList{"-P0101 1", "-L0103+ 2", "-L0106+ 2", "BUN+ 1 not claimed", "-L0202 1"}));
    }
};

QTEST_GUILESS_MAIN(TestBoards)
#include "boards.moc"
