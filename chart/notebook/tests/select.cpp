#include "chart/notebook/frmChtSelect.h"
#include "foundation/records/usage.h"
#include "look/sheetview.h"
#include "look/tests/keeppicture.h"
#include "look/theme.h"
#include "visit/panes/tests/slipdesk.h"
#include "visit/panes/yearbar.h"

#include <QPushButton>
#include <QtTest>

// The doctor's middle of the chart: slip and past visits side by side.
class Desk : public SlipDesk<frmChtSelect>
{
public:
    frmChtSelect *past = beside;
    Desk() { connect(past, &frmChtSelect::chosen, slip, &frmChtSlip::repeat); }
};

class TestSelect : public QObject
{
    Q_OBJECT
    VisitClinic clinic_;

private slots:
    void initTestCase()
    {
        Theme::apply(*qApp);
        LoadUsageTables();
        storeEarlierVisits();
    }

    void init() { clinic_.prompts.asked.clear(), clinic_.prompts.answers.clear(); }

    // Last month's visit again, corrected and saved.
    void repeated()
    {
        Desk desk;
        desk.screen.open("12845", QDate(2026, 3, 17));
        desk.slip->activate();
        typeKeys("+16|enter");
        Visit &visit = held(desk.screen);
        const QStringList february{"어깨 통증 2주, 팔 들기", "어려움", "ACEC", "REBA", "-P0103", "-X0305"};
        QCOMPARE(codes(visit), february);

        desk.slip->view()->goTo(4, OrderColumn::Dose);
        typeKeys("3|enter|14|enter");   // a higher dose for two weeks
        typeKeys("up|down|DICL|enter"); // in place of the next drug
        desk.slip->view()->goTo(7, OrderColumn::Code);
        typeKeys("del"); // no new X-ray
        desk.slip->view()->goTo(7, OrderColumn::Days);
        typeKeys("5|enter"); // on an empty row: all drugs above
        QCOMPARE(visit.orders.at(4).dose, 3.f);
        QCOMPARE(visit.orders.at(4).days, 5.f);
        QCOMPARE(codes(visit), (QStringList{february[0], february[1], "ACEC", "DICL", "-P0103"}));

        PlainClose close;
        QVERIFY(saveVisit(visit, close).stored);
        QCOMPARE(codes(Visit::open("12845", "20260317")), codes(visit));
        desk.past->read();
        QCOMPARE(desk.past->pageWidget(frmChtSelect::Past)->findChild<SheetView *>()->sheet()->text(3, 2),
                 "2026-03-17");
    }

    // Single lines, a whole visit, and a visit as one row; by mouse, and by key.
    void takenOver()
    {
        Desk desk;
        desk.screen.open("12845", QDate(2026, 2, 20));
        Visit &visit = held(desk.screen);
        visit.diagnoses.clear();
        auto *list = desk.past->pageWidget(frmChtSelect::Past)->findChild<SheetView *>();
        const auto at = [&](int row) { return list->visualRect(list->sheet()->index(row - 1, 1)).center(); };
        QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, at(2));
        QVERIFY(visit.diagnoses.contains("M75.0"));
        QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, at(6));
        QTest::mouseDClick(list->viewport(), Qt::LeftButton, {}, at(6)); // from habit
        list->setFocus();
        list->goTo(7, 1);
        typeKeys("enter");
        QCOMPARE(codes(visit), (QStringList{"ACEC", "REBA"}));
        QCOMPARE(visit.orders.at(2).days, 7.f);
        QVERIFY(desk.slip->view()->hasFocus());

        for (int i = 0; i < 2; ++i) emit list->menuWanted(3, 1, {});
        QCOMPARE(codes(visit), (QStringList{"ACEC", "REBA", "++20260216"}));
        list->goTo(3, 1);
        list->setFocus();
        typeKeys("enter");
        QCOMPARE(visit.orders.lines().size(), 9);
    }

    void months()
    {
        Desk desk;
        desk.screen.open("12845", QDate(2026, 3, 16));
        const Sheet *sheet = desk.past->pageWidget(frmChtSelect::Past)->findChild<SheetView *>()->sheet();
        auto *years = desk.past->findChild<YearBar *>();
        const int month = (years->width() - 52) / 12;
        QTest::mouseClick(years, Qt::LeftButton, {}, {52 + month * 6 + 5, 36}); // July of the year before
        QCOMPARE(sheet->text(2, 2), "2025-07-02");
        QTest::mouseClick(years, Qt::LeftButton, {}, {52 + month * 5 + 5, 36}); // not in June
        QCOMPARE(sheet->text(2, 2), "2025-07-02");
        QTest::mouseClick(years, Qt::RightButton, {}, {5, 5});
        QVERIFY(desk.screen.visit.isProtected && desk.screen.visit.changed());
        choose("3. 모두");
        QTest::mouseClick(desk.past->findChild<QPushButton *>(), Qt::LeftButton);
        QTRY_COMPARE(sheet->text(sheet->rows() - 2, 2), "2024-03-18");
        QCOMPARE(sheet->text(sheet->rows(), 1), "AMLO");
        keepPicture(&desk, "slip-protected");
    }

    // Patients see the screens, and somebody else's protected visit is opened.
    void hidden()
    {
        VisitClinic::visit("9114", "20260302", {"J06.9"}, {"AAP5"});
        Desk desk;
        desk.screen.open("9114", QDate(2026, 3, 2));
        held(desk.screen).isProtected = true;
        PlainClose close;
        QVERIFY(saveVisit(held(desk.screen), close).stored);

        desk.screen.isProtected = true;
        desk.screen.open("9114", QDate(2026, 3, 2));
        desk.slip->activate();
        typeKeys("AMBR|enter");
        QCOMPARE(desk.slip->view()->sheet()->rows(), 1);
        QCOMPARE(desk.past->pageWidget(frmChtSelect::Past)->findChild<SheetView *>()->sheet()->rows(),
                 1); // the diagnosis
        QVERIFY(desk.screen.visit.orders.lines().isEmpty());
        QTRY_VERIFY(head(desk.slip).contains("^_^ 보호된 챠트"));

        // Nor do its orders come into view by a repeat.
        desk.screen.open("9114", QDate(2026, 3, 16));
        for (const char *repeat : {"+20260302", "++20260302"}) {
            desk.slip->enter(Orders::first, OrderColumn::Code, repeat);
            QVERIFY(desk.screen.visit.orders.lines().isEmpty());
            QVERIFY(clinic_.prompts.texts().last().startsWith("보호된 챠트입니다."));
        }
        desk.screen.isProtected = false;
        desk.slip->enter(Orders::first, OrderColumn::Code, "+20260302");
        QCOMPARE(desk.screen.visit.orders.at(Orders::first).code, "AAP5");
    }
};

QTEST_MAIN(TestSelect)
#include "select.moc"
