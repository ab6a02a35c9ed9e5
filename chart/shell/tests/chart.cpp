#include "chart/claims/frmChtAskList.h"
#include "chart/claims/frmChtAskSimsa.h"
#include "chart/close/frmPrice.h"
#include "chart/patient/frmChtDeGi.h"
#include "chart/patient/frmChtPerson.h"
#include "chart/patient/tests/workday.h"
#include "chart/shell/MdiChart.h"
#include "chart/slip/frmRtInfor.h"
#include "fee/frmSumPrice.h"
#include "fee/month/claimlistview.h"
#include "foundation/dialogs/signon.h"
#include "foundation/messages/tests/stationlog.h"
#include "foundation/records/list.h"
#include "look/celldelegate.h"
#include "look/pane.h"
#include "look/panearea.h"
#include "look/sheetview.h"
#include "look/tests/innext.h"
#include "look/tests/keeppicture.h"
#include "look/tests/typing.h"
#include "payment/panes/frmSuNapSearch.h"
#include "payment/panes/statuspanel.h"
#include "platform/linefile.h"
#include "platform/paths.h"
#include "reception/registration/familytree.h"
#include "reception/registration/frmPersonFamily.h"
#include "reception/registration/personfields.h"
#include "visit/options.h"
#include "visit/panes/pastvisitlist.h"
#include "visit/panes/tests/slipdesk.h"

#include <QApplication>
#include <QComboBox>
#include <QLineEdit>
#include <QMenuBar>
#include <QPushButton>
#include <QScopeGuard>
#include <QTabBar>
#include <QTest>
#include <QToolBar>

static const QDate today(2026, 3, 16);

// The chart on a screen of its own, with the day's first patients.
class Chart
{
public:
    WorkDay clinic;
    StationLog station;
    std::unique_ptr<MdiChart> window;

    Chart()
    {
        Prompts::set(&clinic.prompts);
        WorkDay::receive("12845", QTime(9, 4, 31));
        WorkDay::receive("13305", QTime(9, 11, 2));
        station.sent.clear();
        open();
    }
    void open(const QSize &size = {1366, 768})
    {
        window = std::make_unique<MdiChart>();
        window->setWindowState(Qt::WindowNoState);
        window->resize(size);
        window->show();
        QApplication::setActiveWindow(window.get());
        QTest::qWait(20);
    }

    Visit &visit() { return held(window->onScreen()); }
    PaneArea &area() const { return *window->findChild<PaneArea *>(); }
    Pane *pane(const QString &name) const { return area().pane(name); }
    SheetView *grid(const QString &pane) const { return this->pane(pane)->findChild<SheetView *>(); }

    void press(int key, Qt::KeyboardModifiers modifiers = {}) const
    {
        QTest::keyClick(QApplication::focusWidget(), Qt::Key(key), modifiers);
        QTest::qWait(1); // what follows the key
    }
    // Saves the visit and ends the dialog that closes it.
    void saveVisit(const std::function<void()> &command = {}) const
    {
        QTimer look;
        QObject::connect(&look, &QTimer::timeout, [&] {
            const auto *dialog = qobject_cast<frmPrice *>(QApplication::activeModalWidget());
            if (!dialog || !dialog->isActiveWindow()) return;
            look.stop();
            press(Qt::Key_Escape);
        });
        look.start(10);
        command ? command() : press(Qt::Key_Insert);
        QApplication::setActiveWindow(window.get());
    }
    // An item of the main window's menus, wherever it stands.
    void choose(const QString &item) const
    {
        for (QAction *action : window->findChildren<QAction *>())
            if (action->text() == item) return action->trigger();
        QFAIL(qPrintable(item));
    }
    // An item of a grid's own menu, on a row.
    void choose(const QString &pane, int row, const QString &item) const
    {
        bool found = false;
        QTimer::singleShot(0, [&] {
            auto *menu = qobject_cast<QMenu *>(QApplication::activePopupWidget());
            menu->close();
            for (QAction *action : menu->findChildren<QAction *>())
                if (action->text() == item && action->isEnabled() && !std::exchange(found, true))
                    action->trigger();
        });
        emit grid(pane)->menuWanted(row, 1, {});
        QApplication::setActiveWindow(window.get());
        QVERIFY2(found, qPrintable(item));
    }
    QStringList column(const QString &pane, int column) const
    {
        QStringList texts;
        const Sheet &sheet = *grid(pane)->sheet();
        for (int row = 1; row <= sheet.rows(); ++row) texts += sheet.text(row, column);
        return texts;
    }
    void click(const QString &pane, const QString &button) const
    {
        for (QPushButton *found : this->pane(pane)->findChildren<QPushButton *>())
            if (found->text() == button) return QTest::mouseClick(found, Qt::LeftButton);
        QFAIL(qPrintable(button));
    }
};

class TestChart : public QObject
{
    Q_OBJECT

private slots:
    // Also in the middle of a cell, whose editor knows the key as one for copying.
    void presetByItsKey()
    {
        Chart chart;
        chart.window->onScreen().open("12845", today);
        QTest::keyClicks(QApplication::focusWidget(), "AMLO");
        chart.press(Qt::Key_Insert, Qt::ControlModifier);
        QCOMPARE(chart.visit().orders.at(Orders::first).code, "AMLO");
        QVERIFY(chart.window->findChild<frmRtInfor *>());
    }

    void pictures()
    {
        Chart chart;
        const QStringList past{"20250318", "20250702", "20250821", "20251218"};
        for (const QString &ymd : past) WorkDay::visit("12845", ymd, {"I10"}, {"정기 혈압약", "AMLO"});
        WorkDay::visit("12845", "20260205", {"M75.0"},
                       {"어깨 통증 2주, 팔 들기 어려움", "ACEC", "REBA", "-P0103", "-X0305"});
        WorkDay::visit("12845", "20260305", {"J06.9", "I10", "M75.0+"}, {"^기침, 가래", "AAP5", "AMBR"});
        QTime at(9, 15, 10);
        for (const char *chtNo : {"9114", "10872", "13306", "2217", "7461", "1195"}) {
            WorkDay::receive(chtNo, at, at.minute() == 15);
            at = at.addSecs(421);
        }
        const struct {
            const char *name;
            QSize size;
        } screens[] = {
            {"chart-1366", {1366, 768}}, {"chart-1920", {1920, 1080}}, {"chart-2560", {2560, 1440}}};
        for (const auto &screen : screens) {
            chart.open(screen.size);
            chart.window->onScreen().open("12845", today);
            WorkDay::write(chart.visit(), {"기침, 가래 3일째, 오후에 미열", "^인후 발적(+), 호흡음 깨끗함",
                                           "~체온 37.6, 혈압 138/86", "AAP5", "AMBR", "LEVO", "AMLO", "CLOX",
                                           "DICL", "-L0102", "-L0214", "-X0101", "-P0103", "DRES", "VITC+"});
            emit chart.window->onScreen().ordersChanged();
            QTest::qWait(20);
            keepPicture(chart.window.get(), screen.name);
            for (const Pane *pane : chart.area().panes())
                if (const auto *grid = pane->findChild<SheetView *>(); grid && grid->isVisible()) {
                    const int edge = grid->viewport()->width(), last = grid->columnAt(edge - 1);
                    QVERIFY2(grid->columnViewportPosition(last) + grid->columnWidth(last) <= edge,
                             qPrintable(pane->name() + " cuts its last column"));
                }
            chart.visit().setUnchanged();
        }
        chart.open();
        chart.window->onScreen().open("12845", today);
        chart.click("내원달력", "일 정");
        QTest::qWait(20);
        keepPicture(chart.window.get(), "chart-schedule");
        chart.click("내원달력", "일 정");
        chart.press(Qt::Key_F8);
        QTest::qWait(20);
        keepPicture(chart.window.get(), "chart-family");
    }

    // Also those that only a large screen or the scroll bar brings into view.
    void noTitleIsCut()
    {
        Chart chart;
        QStringList cut;
        for (const SheetView *grid : chart.window->findChildren<SheetView *>())
            for (int i = 1; i <= grid->sheet()->columns(); ++i) {
                const Sheet::Column &column = grid->sheet()->column(i);
                const QRect room(0, 0, column.width - 2 * cellPadding - 1, 38);
                const QRect needed =
                    QFontMetrics(Theme::font(12)).boundingRect(room, Qt::TextWordWrap, column.title);
                if (column.width && !room.contains(needed) && !column.title.isEmpty()) cut += column.title;
            }
        QCOMPARE(cut.join('|'), "");

        SheetView *list = chart.grid("대기자");
        list->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn); // a full waiting room
        QTest::qWait(1);
        const int time = WaitingList::Time - 1;
        QCOMPARE(list->columnViewportPosition(time) + list->columnWidth(time), list->viewport()->width());
    }

    // From the list to the stored chart without the mouse.
    void aVisitByKeyboard()
    {
        Chart chart;
        chart.press(Qt::Key_8, Qt::AltModifier);
        chart.press(Qt::Key_Return);
        QCOMPARE(chart.visit().patient.Rec_Name.text(), "이서연");

        chart.press(Qt::Key_3, Qt::AltModifier);
        type("J069+");
        chart.press(Qt::Key_Return);
        type("I10");
        chart.press(Qt::Key_Return);
        type("X00X");
        chart.press(Qt::Key_Return);
        chart.press(Qt::Key_Escape);
        const Sheet &diagnoses = *chart.grid("Disease")->sheet();
        QCOMPARE(diagnoses.text(1, 1), "J06.9+");
        QCOMPARE(diagnoses.text(1, 2), "(우측)급성 상기도감염, 상세불명");
        QCOMPARE(chart.visit().diagnoses.lines().size(), 2);

        chart.press(Qt::Key_2, Qt::AltModifier);
        const int notes = chart.grid("History")->sheet()->rows();
        type("+모친 고혈압");
        chart.press(Qt::Key_Return);
        QCOMPARE(HistoryNote::all("12845").last().text, "+모친 고혈압");
        QCOMPARE(chart.grid("History")->sheet()->text(notes, 1), "2026-03-16:+모친 고혈압");

        chart.press(Qt::Key_4, Qt::AltModifier);
        chart.press(Qt::Key_Right);
        type("기침, 가래");
        chart.press(Qt::Key_Return);
        chart.press(Qt::Key_Left);
        type("AAP5");
        for (int i = 0; i < 3; ++i) chart.press(Qt::Key_Return); // dose and days are right
        type("AMBR");                                            // and saved before the cell was left

        chart.saveVisit();
        QVERIFY(!chart.visit().changed());
        QVERIFY(chart.pane("대기자")->isActive());
        const Visit stored = Visit::open("12845", "20260316");
        QCOMPARE(stored.diagnoses.lines(), chart.visit().diagnoses.lines());
        QCOMPARE(stored.orders.lines().size(), 3);
        QCOMPARE(stored.orders.lines().last().name, "암브록솔정 30mg");
        QCOMPARE(chart.window->findChild<PastVisitList *>()->findChild<SheetView *>()->sheet()->text(3, 2),
                 "2026-03-16");

        type("2217"); // not the patient who is marked in the list
        chart.press(Qt::Key_Return);
        QCOMPARE(chart.visit().patient.Rec_Name.text(), "최민준");
        chart.press(Qt::Key_1, Qt::AltModifier);
        chart.press(Qt::Key_Up); // the next patient
        QVERIFY(!chart.visit().isOpen());
        type("2217");
        chart.press(Qt::Key_Return);
        QCOMPARE(chart.visit().patient.Rec_Name.text(), "최민준");
        QCOMPARE(chart.clinic.prompts.texts(), QStringList());
    }

    void heldAndDeleted()
    {
        Chart chart;
        chart.window->onScreen().open("12845", today);
        const auto state = [] {
            Class_List row;
            const bool found = row.load(Database(Settings::current().Path_List + "2026"), {"2026031612845"});
            return found ? int(row.Rec_Sw(1)) : -1;
        };
        const auto fromMenu = [&] {
            for (QAction *entry : chart.window->menuBar()->actions().first()->menu()->actions())
                if (entry->text() == "보류처리") entry->trigger();
        };
        const auto fromBar = [&] {
            for (QAbstractButton *button : chart.window->findChildren<QAbstractButton *>())
                if (button->text() == "보류처리") return button->click();
        };
        for (const auto &hold : QList<std::function<void()>>{fromMenu, fromBar}) {
            chart.saveVisit(hold);
            QCOMPARE(state(), int(ListState::Held));
            chart.saveVisit();
            QCOMPARE(state(), int(ListState::Finished));
        }
        // Nobody can go back to a deleted visit for what else isn't stored.
        chart.window->findChild<PersonFields *>()->memo->setText("보호자 동반");
        chart.clinic.prompts.answers = {Answer::No};
        chart.press(Qt::Key_F12);
        QCOMPARE(state(), int(ListState::Finished));
        QVERIFY(chart.visit().isOpen());
        chart.clinic.prompts.answers = QList<Answer>(4, Answer::Yes);
        chart.press(Qt::Key_F12);
        QCOMPARE(state(), -1);
        QVERIFY(!chart.visit().isOpen());
        QCOMPARE(chart.station.sent.last().State, int(WaitState::Removed));
    }

    void aDayThatWasOnlyReadIsNoVisit()
    {
        Chart chart;
        const auto isStored = [&](const QDate &day, const char *order) {
            chart.window->onScreen().open("874", day);
            if (*order) type(order), chart.press(Qt::Key_Return);
            chart.clinic.prompts.asked.clear();
            chart.saveVisit();
            return chart.visit().isStored;
        };
        QVERIFY(!isStored(today.addDays(3), ""));
        QCOMPARE(chart.clinic.prompts.texts(),
                 QStringList{"2026-03-19에는 진료가 없습니다. 새 진료로 저장할까요?"});
        QVERIFY(isStored(today.addDays(-3), "AMLO") && isStored(today, ""));
        QCOMPARE(chart.clinic.prompts.texts(), QStringList());
    }

    // He goes on waiting, and Enter opens the next one.
    void theMarkLeavesWhomSheHasSeen()
    {
        Chart chart;
        WorkDay::receive("2217", QTime(9, 20));
        chart.window->ApplyWaitMessage({.ChtNo = "2217", .Ymd = "20260316"});
        const auto openMarked = [&] {
            chart.press(Qt::Key_8, Qt::AltModifier);
            chart.press(Qt::Key_Return);
            return chart.visit().chtNo();
        };
        QCOMPARE(openMarked(), "12845");
        chart.saveVisit([&] { chart.choose("보류처리"); });
        QCOMPARE(openMarked(), "13305");

        chart.window->ApplyWaitMessage({.ChtNo = "2217", // a colleague corrects what was ordered yesterday
                                        .Ymd = "20260315",
                                        .ListDbPath = YearListPath(2026),
                                        .State = WaitState::Finished});
        auto *person = chart.window->findChild<frmChtPerson *>();
        person->findChild<PersonFields *>()->room->setCurrentIndex(2); // to the colleague
        person->saveAndReceive();
        QCOMPARE(openMarked(), "2217");
    }

    // What is typed then is for the next patient, who isn't there yet. Whoever is on hold comes back.
    void whenNobodyWaitsEnterClosesTheFinishedChart()
    {
        Chart chart;
        const auto isOpenAfterEnter = [&] {
            chart.press(Qt::Key_Return);
            return chart.visit().isOpen();
        };
        QVERIFY(isOpenAfterEnter()); // the day's first
        QCOMPARE(chart.visit().chtNo(), "12845");
        chart.saveVisit();
        QVERIFY(isOpenAfterEnter());
        QCOMPARE(chart.visit().chtNo(), "13305");
        chart.saveVisit([&] { chart.choose("보류처리"); });
        QVERIFY(isOpenAfterEnter());
        chart.press(Qt::Key_4, Qt::AltModifier);
        chart.saveVisit();
        const int orders = chart.visit().orders.nextFree();
        type("AAP5"); // without that Enter it is one more for him
        QVERIFY(isOpenAfterEnter());
        QCOMPARE(chart.visit().orders.nextFree(), orders + 1);
        chart.press(Qt::Key_8, Qt::AltModifier);
        QVERIFY(isOpenAfterEnter()); // not stored
        chart.saveVisit();
        QVERIFY(!isOpenAfterEnter());
        QVERIFY(chart.pane("대기자")->isActive());
        chart.window->onScreen().open("13305", today);
        emit chart.window->findChild<frmChtSlip *>()->nextPatientWanted(); // from the pen's keypad
        QVERIFY(!chart.visit().isOpen());

        const QDate yesterday = today.addDays(-1);
        const int listed = chart.grid("대기자")->sheet()->rows();
        static_cast<frmChtDeGi *>(chart.pane("대기자"))->setDay(yesterday);
        QVERIFY(chart.grid("대기자")->sheet()->rows() != listed);
        chart.window->onScreen().open("12845", yesterday);
        type("AAP5");
        chart.press(Qt::Key_Return);
        chart.saveVisit();
        QVERIFY(!isOpenAfterEnter());
        QCOMPARE(chart.grid("대기자")->sheet()->rows(), listed); // today's again
        QCOMPARE(chart.clinic.prompts.texts(), QStringList());
    }

    // The Enter that should call the next patient closes the notice, and what follows it isn't for this one.
    void behindANoticeTheChartIsClosed()
    {
        Chart chart;
        chart.window->onScreen().open("12845", today);
        for (const bool isSent : {false, true}) {
            Database(monthPath(Setup(Setting::PsDb), "20260316"), Database::Shared)
                .run("update {pshead} set tn1 = ?", {int(isSent)});
            type("AAP5");
            chart.press(Qt::Key_Return);
            chart.saveVisit();
            QCOMPARE(chart.clinic.prompts.asked.size(), int(isSent));
            QCOMPARE(chart.visit().isOpen(), !isSent);
        }
    }

    void everyPaneHasAKey()
    {
        Chart chart;
        chart.window->onScreen().open("12845", today);
        for (const auto &[key, name] : {std::pair{Qt::Key_1, "환자신상"},
                                        {Qt::Key_2, "History"},
                                        {Qt::Key_3, "Disease"},
                                        {Qt::Key_4, "Slip"},
                                        {Qt::Key_5, "내원달력"},
                                        {Qt::Key_6, "모음장"},
                                        {Qt::Key_8, "대기자"}}) {
            chart.press(key, Qt::AltModifier);
            QVERIFY2(chart.pane(name)->isAncestorOf(QApplication::focusWidget()), name);
        }
        chart.press(Qt::Key_F8);
        QVERIFY(chart.pane("가계도")->isAncestorOf(QApplication::focusWidget()));
        QCOMPARE(chart.grid("가계도")->row(), 1);
        chart.area().setMaximised(chart.pane("가계도"));
        chart.press(Qt::Key_S, Qt::ControlModifier);
        QVERIFY(chart.pane("모음장")->isAncestorOf(QApplication::focusWidget()));
        QVERIFY(!chart.area().maximised());
    }

    // The keys of a pane that goes must not land in the chart number, which begins with the next patient.
    void aPaneGoesAndThePatientStays()
    {
        Chart chart;
        chart.clinic.prompts.inputs = {"1"};
        chart.choose("화면설정 저장");
        chart.window->onScreen().open("12845", today);
        const std::function<void()> ways[] = {[&] { chart.area().setShown(chart.pane("가계도"), false); },
                                              [&] { chart.choose("화면설정 1"); }};
        for (const auto &closeFamily : ways) {
            chart.press(Qt::Key_F8);
            closeFamily();
            QTest::qWait(1);
            QVERIFY(!chart.pane("가계도")->isVisible());
            QVERIFY(chart.visit().isOpen());
            QVERIFY(chart.pane("Slip")->isAncestorOf(QApplication::focusWidget()));
        }
    }

    void hiddenMenusAreStillReached()
    {
        Chart chart;
        chart.choose("메뉴타이틀 감추기");
        QCOMPARE(chart.window->menuBar()->actions().size(), 1); // the department
        QTest::qWait(1);
        keepPicture(chart.window.get(), "chart-without-menus");
        chart.press(Qt::Key_O, Qt::AltModifier);
        QTRY_VERIFY(QApplication::activePopupWidget());
        QCOMPARE(qobject_cast<QMenu *>(QApplication::activePopupWidget())->title(), "기타설정(&O)");
        QApplication::activePopupWidget()->close();

        chart.choose("버튼타이틀 감추기");
        QCOMPARE(chart.window->menuBar()->actions().first()->text(), "병원관리(&H)");
        QVERIFY(!chart.window->findChild<QToolBar *>()->isVisible());
    }

    void aButtonLeavesTheBar()
    {
        Chart chart;
        const auto isInBar = [&](const QString &text) {
            const auto buttons = chart.window->findChild<QToolBar *>()->findChildren<QAbstractButton *>();
            return std::any_of(buttons.begin(), buttons.end(),
                               [&](const QAbstractButton *b) { return b->text() == text && b->isVisible(); });
        };
        QVERIFY(isInBar("백신접종"));
        chart.choose("백신화면");
        chart.choose("20 * 20");
        chart.clinic.prompts.inputs = {"0"};
        chart.choose("화면설정 저장");
        QCOMPARE(readLines("ChartToolBar0.ini").mid(7).join(""), "1111110" + QString(21, '1') + "4");
        chart.open();
        QVERIFY(!isInBar("백신접종") && isInBar("입원관리"));
    }

    void aColourShowsAtOnceAndTheNextDay()
    {
        Chart chart;
        const QColor colour(250, 240, 230);
        const QStringList names{"History", "Disease", "Slip", "내원달력", "모음장"};
        const auto coloured = [&] {
            QStringList found;
            for (const QString &name : names) {
                const QImage pane = chart.pane(name)->grab().toImage();
                if (pane.pixelColor(pane.width() - 20, pane.height() - 16) == colour) found += name;
            }
            return found;
        };
        for (const QString &name : names) chart.pane(name)->setColour(colour);
        QCOMPARE(coloured(), names);
        chart.clinic.prompts.answers = {Answer::Yes, Answer::No};
        chart.window->close();
        chart.open();
        QCOMPARE(coloured(), names);
    }

    void aLatePriceReachesLastMonthsClaim()
    {
        Chart chart;
        for (const char *ymd : {"20260205", "20260219"})
            WorkDay::visit("12845", ymd, {"M75.0"}, {"ACEC", "-P0103"});
        WorkDay::visit("13305", "20260210", {"J06.9"}, {"AAP5"});
        chart.choose("청구List");
        chart.click("청구List", "청구리스트 읽어오기");
        auto *list = chart.pane("청구List")->findChild<ClaimListView *>();
        // The first visit was dear enough for a percentage and the second wasn't, so each is a claim.
        const int row =
            int(std::ranges::find(list->claims(), "05", &ClaimRow::days) - list->claims().begin()) + 1;
        QVERIFY(row <= list->claims().size());
        QVERIFY(list->tipAt(row, 1).contains("외래 율&액-율 "));
        keepPicture(chart.window.get(), "chart-claims");

        // The list follows the patient who is searched for, and the keys go to his slip.
        QTimer look;
        connect(&look, &QTimer::timeout, [&] {
            QWidget *search = QApplication::activeModalWidget();
            if (!search || !search->isActiveWindow()) return;
            look.stop();
            QTest::keyClicks(search->findChildren<QLineEdit *>()[1], "13305");
            for (int i = 0; i < 2; ++i) QTest::keyClick(search->findChild<QLineEdit *>(), Qt::Key_Return);
        });
        look.start(10);
        list->goTo(row, 1);
        chart.choose("환자색인");
        QCOMPARE(list->claims().value(list->row() - 1).chtNo, "13305");
        QCOMPARE(chart.area().activePane(), chart.pane("Slip"));

        // The menu only says what the next reading takes.
        QMenu menu;
        chart.window->findChild<frmChtAskList *>()->fillListMenu(menu);
        QCOMPARE(menu.actions()[2]->text(), "청구 월 [02 월]");
        menu.actions()[2]->menu()->actions()[0]->trigger();
        const auto total = [&] {
            emit list->cellChosen(row, ClaimListView::Name);
            const Sheet &sums = *chart.window->findChild<frmSumPrice *>()->findChild<SheetView *>()->sheet();
            return sums.number(sums.rows() - 2, 5);
        };
        const double before = total();
        QVERIFY(before > 0 && chart.window->findChild<frmSumPrice *>()->isVisible());
        QCOMPARE(chart.visit().chtNo() + ' ' + chart.visit().ymd, "12845 20260205");

        Database(Settings::current().Path_Medi, Database::Shared)
            .run("update {medi} set price21 = 2 * price21, price22 = 2 * price22, price23 = 2 * price23, "
                 "price24 = 2 * price24, price25 = 2 * price25");
        chart.window->onScreen().open("13305", today);
        WorkDay::write(chart.visit(), {"AAP5"});
        QApplication::setActiveWindow(chart.window.get());
        chart.press(Qt::Key_F2, Qt::ShiftModifier);
        auto *window = chart.window->findChild<frmChtAskSimsa *>();
        QVERIFY(window);
        const auto click = [&](const QString &text) {
            for (QPushButton *button : window->findChildren<QPushButton *>())
                if (button->text() == text) button->click();
        };
        auto *chosen = window->findChild<SheetView *>("선택된 청구 리스트");
        click("Open(F3)"), click("전부 넘기기");
        chosen->selectionModel()->select(chosen->sheet()->index(2, 0), QItemSelectionModel::Select);
        click("선택된 것만 지우기");
        QCOMPARE(chosen->sheet()->rows(), 2);
        const double visit = chosen->sheet()->number(1, 8);
        window->findChild<QComboBox *>("KwaCombo")->setCurrentIndex(1); // the list keeps its own
        click("다시 계산");
        QCOMPARE(chart.clinic.prompts.texts().last(2),
                 QStringList({"처방전도 다시 작성할까요?", "다시 계산 완료"}));
        QVERIFY(chosen->sheet()->number(1, 8) > visit);
        keepPicture(window, "chart-recalculation");
        click("보험 심사만");
        QCOMPARE(chart.clinic.prompts.texts().last(), "일반심사 완료");

        QVERIFY(chart.visit().changed());
        chart.clinic.prompts.answers = {Answer::Yes};
        QVERIFY(total() > before);
    }

    void aClaimDoesNotShowItsProtectedVisit()
    {
        Chart chart;
        for (const char *ymd : {"20260205", "20260206", "20260209"})
            WorkDay::visit("13305", ymd, {"J06.9"}, {"AAP5"});
        Database(monthPath(Settings::current().Path_Chart, "202602"), Database::Shared)
            .run("update {slip} set tn2 = 1 where Ymd = '20260209'");
        chart.choose("청구List");
        chart.click("청구List", "청구리스트 읽어오기");
        auto *list = chart.pane("청구List")->findChild<ClaimListView *>();
        QCOMPARE(list->claims().value(1).days, "06,09"); // the dear first visit is a claim of its own
        for (const bool patientsSeeIt : {true, false}) {
            chart.window->onScreen().isProtected = patientsSeeIt;
            emit list->cellChosen(2, ClaimListView::Name);
            QCOMPARE(chart.window->findChild<frmSumPrice *>()->isVisible(), !patientsSeeIt);
        }
    }

    void theStatementFollowsTheOrders()
    {
        Chart chart;
        chart.window->onScreen().open("12845", today);
        chart.press(Qt::Key_F5);
        const auto *statement = chart.window->findChild<frmSumPrice *>();
        const int rows = statement->findChild<SheetView *>()->sheet()->rows();
        WorkDay::write(chart.visit(), {"DRES"});
        emit chart.window->onScreen().ordersChanged();
        QVERIFY(statement->isVisible());
        QCOMPARE(statement->findChild<SheetView *>()->sheet()->rows(), rows + 1);
    }

    void theCertificateProgramGetsThePatient()
    {
        Chart chart;
        const QString file = Paths::inProgram("diag_call.ini");
        chart.choose("진 단 서");
        QVERIFY(!QFile::exists(file));
        chart.window->onScreen().open("12845", today);
        chart.choose("진 단 서");
        QCOMPARE(readLines(file), QStringList("12845"));

        QVERIFY(QFile::remove(file) && QDir().mkdir(file)); // it can't be written
        chart.choose("진 단 서");
        QVERIFY(chart.clinic.prompts.texts().last().contains("diag_call.ini"));
    }

    // Not from the program folder, but from where the running one lies, and as the same workstation.
    void aSiblingIsFoundBesideTheProgram()
    {
        Chart chart;
        const QString started = Paths::inProgram("started");
        QFile sibling(QCoreApplication::applicationDirPath() + "/Qelo_Person");
        const auto removed = qScopeGuard([&] { sibling.remove(); });
        QVERIFY(sibling.open(QFile::WriteOnly));
        sibling.write(QString("#!/bin/sh\npwd -P > '%1'\n").arg(started).toUtf8());
        sibling.close();
        QVERIFY(sibling.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner));
        chart.press(Qt::Key_F8, Qt::ControlModifier);
        QCOMPARE(chart.clinic.prompts.texts(), QStringList());
        QTRY_COMPARE_WITH_TIMEOUT(readLines(started).value(0), QDir::current().canonicalPath(), 60000);

        for (QAction *item : chart.window->menuBar()->actions())
            if (item->text().startsWith("현재시간")) item->trigger();
        QVERIFY(chart.clinic.prompts.texts().value(0).contains("control.exe"));
    }

    void theDaysOfTheDay()
    {
        Chart chart;
        Class_Setup first = Settings::at(1);
        first.setSetup(494, "YES");
        Settings::set({first, Settings::at(2)});
        for (const auto &[answer, days] :
             {std::pair{"3", 3.f}, {"0", 1.f}, {"99999999999", 1.f}, {"-2", 1.f}, {"abc", 1.f}}) {
            chart.clinic.prompts.inputs = {answer};
            chart.window->start();
            QCOMPARE(OrderOptions::daysToday, days);
        }
    }

    // What another workstation stored and told about one who waits, while a third patient is on screen.
    void messages()
    {
        const struct {
            int message, state;
            QStringList orders;
            const char *mark; // none: he is off the list
        } steps[] = {
            {7, 3, {"1"}, nullptr},
            {8, 4, {"2"}, "L<-"},
            {11, 3, {"9", "1"}, nullptr},
            {12, 4, {"9", "2"}, "X<-"},
            {15, 3, {"", "", "1"}, nullptr},
            {16, 4, {"", "", "2"}, "P<-"},
            {2, 0, {"", "", "2"}, nullptr},
            {5, 2, {}, "2_W"},
            {3, 9, {"9"}, nullptr},
            {23, 2, {}, "2_W"},
            {1, 1, {}, "1_P"},
        };
        Chart chart;
        chart.window->onScreen().open("2217", today);
        const Database visits(YearListPath(2026), Database::Shared);
        for (const auto &step : steps) {
            Class_List visit;
            QVERIFY(visit.load(visits, {"2026031612845"}));
            visit.Rec_Sw(1) = step.state;
            for (int i = 1; i <= 3; ++i) visit.Rec_Tt(i) = step.orders.value(i - 1);
            visit.store(visits);
            chart.window->ApplyWaitMessage(
                {.Id = "4300", .ChtNo = "12845", .Ymd = "20260316", .State = step.message});

            const qsizetype row = chart.column("대기자", WaitingList::ChartNo).indexOf("12845");
            QCOMPARE(chart.column("대기자", WaitingList::Mark).value(row), step.mark);
            if (step.mark)
                QCOMPARE(chart.column("대기자", WaitingList::ResidentNumber).value(row), "780915-2134563");
        }
    }

    void theMenusOfListAndFamily()
    {
        Chart chart;
        chart.clinic.prompts.answers = {Answer::Yes};
        chart.choose("대기자", 1, "'이서연'을(를) 대기자에서 삭제");
        QVERIFY(!chart.column("대기자", WaitingList::ChartNo).contains("12845"));
        QCOMPARE(chart.station.sent.size(), 1);
        QCOMPARE(chart.station.sent.first().State, 2);
        QCOMPARE(chart.station.sent.first().Tme, "09:04:31");
        chart.choose("대기자", 0, "2. 보류");
        QVERIFY(!chart.column("대기자", WaitingList::ChartNo).contains("13305"));
        chart.choose("대기자", 0, "1. 접수대기");

        // The desk has the patient down for a checkup, which the chart doesn't show: no relative follows her
        // there.
        Registration checkup;
        QVERIFY(checkup.open("12845"));
        checkup.patient.Rec_Gb(4) = 11;
        QVERIFY(checkup.patient.Insert());
        chart.window->onScreen().open("12845", today);
        chart.press(Qt::Key_F8);
        SheetView *family = chart.grid("가계도");
        const int row = family->sheet()->rows();
        chart.choose("가계도", row, "입력모드로 전환");
        family->sheet()->setText(row, FamilyTree::Relation, "2.자녀");
        family->goTo(row, FamilyTree::ChartNo);
        for (const char *text : {"990002", "정아기", "8001011000008"}) {
            type(text);
            chart.press(Qt::Key_Return);
        }
        chart.choose("가계도", row, "'정아기'을(를) 신상등록 및 가계도저장");
        Registration relative;
        QVERIFY(relative.open("990002"));
        QCOMPARE(relative.patient.Rec_Addr2.text(), chart.visit().patient.Rec_Addr2.text());
        for (int twice = 0; twice < 2; ++twice) chart.choose("가계도", row, "'정아기'을(를) 바로 접수하기");
        QCOMPARE(chart.column("대기자", WaitingList::ChartNo).count("990002"), 1);
        chart.choose("가계도", row, "'정아기'을(를) 가계도에서 삭제");
        QVERIFY(!chart.column("가계도", FamilyTree::Name).contains("정아기"));
        QCOMPARE(chart.visit().chtNo(), "12845");
    }

    // An order that is still in its cell counts as not saved.
    void leavingWithSomethingTyped()
    {
        Chart chart;
        chart.window->onScreen().open("12845", today);
        type("AAP5");
        chart.window->close();
        QVERIFY(chart.window->isVisible());
        QVERIFY(chart.clinic.prompts.texts().last().startsWith("저장하지 않은 챠트가 있습니다."));
    }

    void aPatientIsCorrected()
    {
        Chart chart;
        type("12845");
        chart.press(Qt::Key_Return);
        chart.press(Qt::Key_1, Qt::AltModifier);
        for (int i = 0; i < 6; ++i) chart.press(Qt::Key_Return); // name, number, telephones, postcode, town
        chart.press(Qt::Key_A, Qt::ControlModifier);
        type("새마을 3길 7");
        chart.click("환자신상", "저 장");
        QCOMPARE(chart.clinic.prompts.texts(), QStringList("신상 저장완료"));
        Registration stored;
        QVERIFY(stored.open("12845"));
        QCOMPARE(stored.patient.Rec_Addr2.text(), "새마을 3길 7");
        QCOMPARE(stored.patient.Rec_Addr1.text(), chart.visit().patient.Rec_Addr1.text());
    }

    // Over calendar, waiting list and family, and over the notebook's pages.
    void whatIsTypedOverAListIsMeantForTheVisit()
    {
        Chart chart;
        WorkDay::visit("12845", "20260305", {"J06.9"}, {"AAP5", "-L0103"});
        for (const QKeyCombination list :
             {Qt::ALT | Qt::Key_5, Qt::ALT | Qt::Key_8, QKeyCombination(Qt::Key_F8), Qt::CTRL | Qt::Key_S,
              Qt::CTRL | Qt::Key_M, Qt::CTRL | Qt::Key_E, Qt::CTRL | Qt::Key_O, Qt::CTRL | Qt::Key_T}) {
            chart.window->onScreen().open("12845", today);
            WorkDay::write(chart.visit(), {"-L0103"});
            emit chart.window->onScreen().ordersChanged();
            chart.press(list.key(), list.keyboardModifiers());
            QVERIFY(!takesHangul());
            chart.press(Qt::Key_Down);
            type("AMLO");
            chart.press(Qt::Key_Return);
            QCOMPARE(codes(chart.visit()), (QStringList{"-L0103", "AMLO"}));
            QCOMPARE(chart.visit().chtNo(), "12845");

            chart.visit().setUnchanged();
            chart.press(list.key(), list.keyboardModifiers());
            type("2217");
            chart.press(Qt::Key_Return);
            QCOMPARE(chart.visit().chtNo(), "2217");
            QCOMPARE(codes(chart.visit()), QStringList());
        }
    }

    // After a question that she answers with "no", and after the last field of the form.
    void theKeysComeBackToTheOpenVisit()
    {
        Chart chart;
        chart.window->onScreen().open("12845", today);
        const PersonFields &fields = *chart.window->findChild<PersonFields *>();
        const auto order = [&](const char *code) {
            QTest::qWait(1);
            type(code);
            chart.press(Qt::Key_Return);
            return codes(chart.visit()).last();
        };
        QCOMPARE(order("AMLO"), "AMLO");
        QTest::mouseClick(fields.chtNo, Qt::LeftButton);
        QCOMPARE(order("FEXO"), "FEXO");
        QCOMPARE(fields.name->text(), "이서연");
        fields.memo->setFocus();
        chart.press(Qt::Key_Return);
        QCOMPARE(order("LOSA"), "LOSA");
        QCOMPARE(chart.station.sent.size(), 0);

        fields.memo->setText("보호자 동반");
        QTest::mouseClick(fields.chtNo, Qt::LeftButton);
        QTest::qWait(1);
        QVERIFY(fields.name->hasFocus());
        QCOMPARE(chart.clinic.prompts.asked.size(), 2);
    }

    // A number that is somebody's, typed without Enter.
    void nobodyIsWrittenOver()
    {
        Chart chart;
        type("2217");
        chart.press(Qt::Key_Tab);
        type("홍길동");
        chart.clinic.prompts.answers = {Answer::Yes}; // without a resident number
        chart.click("환자신상", "접 수");
        QVERIFY(chart.clinic.prompts.texts().last().contains("최민준"));
        Registration stored;
        QVERIFY(stored.open("2217"));
        QCOMPARE(stored.patient.Rec_Name.text(), "최민준");
        QVERIFY(!chart.column("대기자", WaitingList::Name).join(' ').contains("홍길동"));
        QVERIFY(chart.station.sent.isEmpty());
    }

    void aNewPatientIsReceived()
    {
        Chart chart;
        type("990001");
        chart.press(Qt::Key_Return);
        type("홍길동");
        chart.clinic.prompts.answers = {Answer::Yes}; // without a resident number
        chart.click("환자신상", "접 수");
        QCOMPARE(chart.visit().patient.Rec_Name.text(), "홍길동");
        QCOMPARE(chart.station.sent.size(), 1);
        QCOMPARE(chart.station.sent.first().State, 1);
        Sheet &list = *chart.grid("대기자")->sheet();
        QStringList names;
        for (int row = 1; row <= list.rows(); ++row) names += list.text(row, 1);
        QVERIFY(names.contains("홍길동(신)"));
    }

    // The doctor closed the pane: what the visit holds doesn't depend on it.
    void diagnosesWithoutTheirPane()
    {
        Chart chart;
        WorkDay::visit("12845", "20260305", {"J06.9", "I10"}, {"AAP5"});
        WorkDay::visit("2217", "20260305", {"E11.9"}, {"AAP5"});
        chart.area().setShown(chart.pane("Disease"), false);
        chart.window->onScreen().open("12845", today);
        chart.window->onScreen().open("2217", today);
        chart.saveVisit();
        const QList<DiagnosisLine> stored = Visit::open("2217", "20260316").diagnoses.lines();
        QCOMPARE(stored.size(), 1);
        QCOMPARE(stored.first().code, "E11.9");
    }

    // Which ends with the patient, and not with a save or another of his days.
    void aVisitPickedFromTheTakingsOpensInItsDepartment()
    {
        Chart chart;
        Class_List dental;
        dental.Rec_Key = "2026031613305", dental.Rec_Code = "13305", dental.Rec_Ymd = "20260316";
        dental.Rec_Gb(2) = 55, dental.Rec_SPrice = 9000;
        dental.store(Database(YearListPath(2026, Department(55)), Database::Shared));
        const auto pick = [&] {
            inNext<frmSuNapSearch>([&] { chart.press(Qt::Key_F3); },
                                   [](frmSuNapSearch &window) {
                                       auto *list =
                                           window.findChild<StatusPanel *>()->findChild<SheetView *>();
                                       emit list->cellChosen(StatusList::firstRow, 1);
                                   });
            QApplication::setActiveWindow(chart.window.get());
            return chart.visit().chtNo() + ' ' + chart.visit().ymd;
        };
        const auto atWork = [] { return Settings::current().Dept().code(); };
        QCOMPARE(pick(), "13305 20260316");
        QCOMPARE(chart.visit().department.code(), 55); // also when the patient was never at the dentist's
        type("*SCAL");
        chart.press(Qt::Key_Return);
        chart.saveVisit();
        chart.window->findChild<frmChtPerson *>()->turnTo(today.addDays(-3));
        QCOMPARE(atWork(), 55);
        emit chart.window->findChild<frmPersonFamily *>()->patientWanted("12845");
        QCOMPARE(chart.visit().chtNo() + ' ' + chart.visit().ymd, "12845 20260316"); // today
        QCOMPARE(atWork(), 1);
        QVERIFY(chart.window->onScreen().close());
        pick();
        QCOMPARE(atWork(), 55);
        QVERIFY(chart.window->onScreen().close());
        QCOMPARE(atWork(), 1);

        emit static_cast<frmChtDeGi *>(chart.pane("대기자"))->patientChosen("13305", Department(55));
        QCOMPARE(atWork(), 55);
        QVERIFY(chart.window->onScreen().close());
        QCOMPARE(atWork(), 1);
    }

    // In the department of the list in view when he stands there, else in the one that the menu names.
    void aTypedPatientOpensWhereHeWaits()
    {
        Chart chart; // 12845 waits for the physician
        {
            const AtWork dentist(2);
            for (const char *chtNo : {"12845", "9114"}) WorkDay::receive(chtNo, QTime(9, 30));
        }
        const auto opened = [&](const char *chtNo) {
            chart.window->findChild<frmChtPerson *>()->next();
            type(chtNo);
            chart.press(Qt::Key_Return);
            return chart.visit().chtNo() == chtNo ? chart.visit().department.code() : -1;
        };
        auto *tabs = chart.pane("대기자")->findChild<QTabBar *>();
        QCOMPARE(opened("9114"), 1);
        tabs->setCurrentIndex(1);
        QCOMPARE(opened("9114"), 55);
        QCOMPARE(opened("12845"), 55);
        QCOMPARE(opened("2217"), 1);
        QCOMPARE(opened("9114"), 55);
        type("*SCAL");
        chart.press(Qt::Key_Return);
        chart.saveVisit();
        QCOMPARE(opened("9114"), 55); // finished, and one more film
        tabs->setCurrentIndex(0);
        QCOMPARE(opened("9114"), 1);
        QCOMPARE(opened("12845"), 1);

        QVERIFY(chart.window->onScreen().close());
        chart.choose("55.치과"); // and the list follows
        QCOMPARE(opened("12845"), 55);
        QCOMPARE(opened("2217"), 55);
        QCOMPARE(chart.clinic.prompts.texts(), QStringList());
    }

    void aListThatIsAwayIsNamed()
    {
        Chart chart;
        chart.pane("대기자")->findChild<QTabBar *>()->setCurrentIndex(1);
        QFile list(Paths::real(YearListPath(2026, Department(55))));
        QVERIFY(list.open(QFile::WriteOnly) && list.write(QByteArray(2000, 'x')) && list.flush());
        type("2217");
        chart.press(Qt::Key_Return);
        QCOMPARE(chart.clinic.prompts.asked.size(), 1);
        QVERIFY(!chart.visit().isOpen());
        type("5093");
        QCOMPARE(chart.window->findChild<PersonFields *>()->chtNo->value(), "5093");
    }

    // Where the menu is locked with the first patient, the others are the same department's.
    void theFirstPatientsDepartmentIsKept()
    {
        Chart chart;
        for (const int setup : {1, 2}) Settings::at(setup).setSetup(Setting::DepartmentFixed, "YES");
        emit static_cast<frmChtDeGi *>(chart.pane("대기자"))->patientChosen("13305", Department(55));
        emit static_cast<frmChtDeGi *>(chart.pane("대기자"))->patientChosen("12845", Department(1));
        QVERIFY(chart.window->onScreen().close());
        QCOMPARE(Settings::current().Dept().code(), 55);
        QCOMPARE(chart.pane("대기자")->findChild<QTabBar *>()->currentIndex(), 1); // and so is the list
    }

    // Panes, colours and the window's place are found again the next morning.
    void howSheLeftIt()
    {
        Chart chart;
        Pane *history = chart.pane("History");
        chart.area().arrange({{1, 1}, {{"History", {0.2, 0.3, 0.4, 0.5}}}});
        history->setColour(QColor(250, 240, 230));
        const QRect place = history->geometry();
        chart.clinic.prompts.inputs = {"0"};
        chart.choose("화면설정 저장");

        chart.window->move(40, 0);
        chart.window->close(); // the safe answer: the doctor stays
        QVERIFY(chart.window->isVisible());
        chart.clinic.prompts.asked.clear();
        chart.clinic.prompts.answers = {Answer::Yes, Answer::No};
        chart.window->close();
        QVERIFY(!chart.window->isVisible());
        QCOMPARE(chart.clinic.prompts.texts(), QStringList({"챠트를 종료 합니다", "Backup을 할까요?"}));
        QCOMPARE(readLines("ChartForm_Color.ini").first(), "History^15134970");

        chart.open();
        QCOMPARE(chart.pane("History")->geometry(), place);
        QCOMPARE(chart.pane("History")->colour(), QColor(250, 240, 230));
        QCOMPARE(chart.window->x(), 40);
        keepPicture(chart.window.get(), "chart-own-layout");
    }
};

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    SignOn signOn; // the look
    TestChart test;
    return QTest::qExec(&test, argc, argv);
}
#include "chart.moc"
