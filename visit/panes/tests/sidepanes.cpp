#include "look/fields.h"
#include "look/sheetview.h"
#include "look/tests/keeppicture.h"
#include "look/theme.h"
#include "visit/panes/errorlist.h"
#include "visit/panes/labpanel.h"
#include "visit/panes/picklists.h"
#include "visit/panes/tests/slipdesk.h"

#include <QSignalSpy>

namespace
{
struct Errors : ErrorList {
    explicit Errors(VisitOnScreen &screen) : ErrorList(screen, [](const Visit &) { return false; }) {}
};
struct Routines : RoutineList {
    explicit Routines(VisitOnScreen &) {}
};
struct Diseases : LibraryList {
    explicit Diseases(VisitOnScreen &) : LibraryList(Library::Diagnoses) {}
};
} // namespace

static int rowWith(const SheetView *view, const QString &text)
{
    for (int row = 1; row <= view->sheet()->rows(); ++row)
        if (view->sheet()->text(row, 1).startsWith(text)) return row;
    return 0;
}

static QString cells(const SheetView *view, const QString &first)
{
    QStringList texts;
    for (int column = 2; column <= view->sheet()->columns(); ++column)
        texts += view->sheet()->text(rowWith(view, first), column);
    return texts.join('|');
}

static SheetView *part(QSplitter *list, int place) { return static_cast<SheetView *>(list->widget(place)); }

static void click(SheetView *view, const QString &first)
{
    const QModelIndex cell = view->sheet()->index(rowWith(view, first) - 1, 0);
    view->scrollTo(cell);
    QTest::mouseClick(view->viewport(), Qt::LeftButton, {}, view->visualRect(cell).center());
}

class TestSidePanes : public QObject
{
    Q_OBJECT
    VisitClinic clinic_;

private slots:
    void initTestCase() { Theme::apply(*qApp); }
    void init() { clinic_.prompts.asked.clear(), clinic_.prompts.answers.clear(); }

    void aChartNumberAloneWaitsForADay()
    {
        VisitClinic::visit("12845", "20260216", {"M75.0"}, {"ACEC"});
        SlipDesk<LabPanel> desk;
        desk.screen.policy = VisitPolicy::claims();
        QCOMPARE(desk.screen.openPatient("12845"), VisitOnScreen::Opened);
        QVERIFY(!desk.screen.visit.isOpen() && !deleteVisit(desk.screen.visit));
        QVERIFY(clinic_.prompts.asked.isEmpty());
        emit desk.slip->findChild<DateField *>()->dateChosen({2026, 2, 16});
        QCOMPARE(codes(desk.screen.visit), QStringList{"ACEC"});
        emit desk.slip->view()->menuWanted(2, OrderColumn::Dose, {});
        QVERIFY(!desk.screen.visit.changed());
    }

    void resultsBesideTheirItems()
    {
        const auto record = [](const QString &ymd, const QString &code, const QString &usage,
                               const QString &result) {
            OrderLine order;
            order.code = code, order.usage = usage;
            LabRecord done = LabRecord::askedBy(order, Visit::open("3310", ymd)).first();
            done.Rec_Result = result;
            done.store(Database(boardPath(done.board), Database::Shared));
            return done.Rec_Key.text();
        };
        record("20231229", "-L0103", "", "before the system");
        record("20260105", "-L0103", "", "31");
        QCOMPARE(record("20260210", "-L0103", "", "12"), "202602103310^01^03");
        record("20260310", "-L0103", "", "8");
        QCOMPARE(record("20260105", "-X0101", "4A1", ""), "202601053310^01^01^4A1~");

        SlipDesk<LabPanel> desk;
        desk.screen.open("3310", {2026, 2, 10});
        const SheetView *items = desk.beside->itemView(), *results = desk.beside->resultView();
        QCOMPARE(cells(items, "Laboratory"), "2026-02-10|Unit|정상치1|정상치2|2026-03-10|2026-01-05");
        QCOMPARE(cells(items, "[L0103]"), "12|mm/hr|0|20|8|31");
        QCOMPARE(cells(items, "[X0101]"), "||||1^2,4A1,F1417[1^2]|");
        QCOMPARE(results->sheet()->rows(), 10);

        QSignalSpy turns(desk.slip, &frmChtSlip::boardOrdered);
        const auto marked = [&] {
            QString names;
            for (int row = 1; row <= items->sheet()->rows(); ++row)
                if (items->sheet()->fill(row, 1) == Fill::Fixed)
                    names += items->sheet()->text(row, 1).left(7);
            return names;
        };
        desk.slip->add("-L0103");
        keepPicture(&desk, "labpanel");
        desk.slip->add("**BRON");
        QCOMPARE(marked(), "[L0103][X0101]");
        QCOMPARE(cells(items, "[X0101]").section('|', 1, 3), "1|0A1|F1417[1]");
        QCOMPARE(turns.size(), 1);
        desk.slip->enter(3, OrderColumn::Code, "");
        QCOMPARE(marked(), "[L0103]");
        QCOMPARE(cells(items, "[X0101]").section('|', 1, 3), "||");

        const QString lab = std::exchange(Settings::current().Path_Lab, "gone");
        desk.beside->read();
        Settings::current().Path_Lab = lab;
        QCOMPARE(clinic_.prompts.asked.size(), 1);
        QVERIFY(rowWith(results, "XRay") && !rowWith(results, "Laboratory"));
    }

    void aLibraryTypesItsCodes()
    {
        SlipDesk<Diseases> desk;
        connect(desk.beside, &PickList::picked, desk.slip, &frmChtSlip::add);
        desk.screen.open("7461", {2026, 3, 16});
        SheetView *entries = part(desk.beside, 1);
        click(part(desk.beside, 0), "02");
        const QString top = entries->sheet()->text(entries->rowAt(1) + 1, 1);
        const Library library = Library::read(Library::Diagnoses);
        QCOMPARE(top, std::ranges::find(library.entries, "02", &Library::Entry::group)->code);
        click(entries, top);
        QVERIFY(desk.screen.visit.diagnoses.contains(top));
        keepPicture(&desk, "library");
    }

    void routines()
    {
        SlipDesk<Routines> desk;
        connect(desk.beside, &PickList::picked, desk.slip, &frmChtSlip::add);
        SheetView *list = part(desk.beside, 0);
        for (const char *key : {"COLD", "GAST"}) // without a patient, to look at
            emit list->cellChosen(rowWith(list, key), 1);
        QCOMPARE(codes(desk.screen.visit), (QStringList{"속쓰림", "REBA", "FAMO", "MOSA"}));
        const auto headRow = [sheet = desk.slip->view()->sheet()] {
            return sheet->text(1, 1) + '|' + sheet->text(1, 2) + '|' + sheet->text(1, 3);
        };
        QCOMPARE(headRow(), "GAST|위염|2");
        QVERIFY(!saveCorrection(held(desk.screen), {}).stored);

        desk.screen.open("7461", {2026, 3, 16});
        QCOMPARE(headRow(), "|2026-03-16|");
        click(list, "TONS");
        QTest::keyClick(list, Qt::Key_Return);
        QCOMPARE(codes(desk.screen.visit), QStringList());
        QVERIFY(cells(part(desk.beside, 1), "J03.9").contains("편도염"));
        QVERIFY(cells(part(desk.beside, 1), "AMCL").contains("625mg")); // its slip has no room for that
        click(part(desk.beside, 1), "IBU4");
        emit list->menuWanted(rowWith(list, "HTN"), 1, {});
        QTest::keyClick(list, Qt::Key_Return);
        QCOMPARE(codes(desk.screen.visit), (QStringList{"IBU4", "**HTN", "**TONS"}));
        keepPicture(&desk, "routinelist");
    }

    void errorsAreCorrectedAndReviewedAgain()
    {
        VisitClinic::visit("1195", "20260305", {}, {"AMLO"});
        VisitClinic::visit("3310", "20260306", {"M17.0"}, {"CELE"});
        const Database refunds(refundLogPath(Settings::current(), "20260301"), Database::Shared);
        for (const auto &[ymd, chtNo] :
             {std::pair("20260306", "3310"), {"20260305", "1195"}, {"20260307", ""}})
            ReviewErrorRecord(ymd, chtNo, "홍길동", "다시 계산을 하셔야합니다.").add(refunds);

        SlipDesk<Errors> desk;
        desk.screen.policy = VisitPolicy::claims();
        auto *view = desk.beside->findChild<SheetView *>();
        desk.beside->read();
        QSignalSpy chosen(desk.beside, &ErrorList::chosen);
        for (int row : {1, 2}) emit view->cellChosen(row, 1);
        QCOMPARE(chosen.size(), 1);
        QCOMPARE(chosen[0], (QVariantList{1, "1195", QDate(2026, 3, 5)}));

        desk.beside->correct();
        QCOMPARE(clinic_.prompts.texts(), QStringList{"일반심사를 할까요?"});
        QCOMPARE(desk.screen.visit.chtNo(), "3310");
        desk.beside->read();
        QCOMPARE(view->sheet()->rows(), 3);

        clinic_.prompts.answers = {Answer::Yes};
        desk.beside->correct();
        QVERIFY(!refunds.rows("select 1 from {simsa_err} where Code in ('1195', '3310')").next());
        QCOMPARE(view->sheet()->text(1, 3), "2026-03-07");
        QVERIFY(cells(view, "1195").contains("병명"));
        QTest::qWait(0);
        keepPicture(&desk, "errorlist");

        QMenu menu;
        desk.beside->fillMenu(menu);
        for (QAction *action : menu.findChildren<QAction *>())
            if (action->text() == "01월") action->trigger();
        QVERIFY(clinic_.prompts.texts().last().endsWith("2601 화일 찾을수가 없거나 Err가 없습니다."));
        QCOMPARE(view->sheet()->rows(), 0);
    }
};

QTEST_MAIN(TestSidePanes)
#include "sidepanes.moc"
