#include "foundation/codes.h"
#include "foundation/records/usage.h"
#include "look/fields.h"
#include "look/sheetview.h"
#include "look/tests/keeppicture.h"
#include "look/tests/typing.h"
#include "look/theme.h"
#include "visit/panes/frmCalcPan.h"
#include "visit/panes/frmChtDisease.h"
#include "visit/panes/frmChtHistory.h"
#include "visit/panes/slipmenus.h"
#include "visit/panes/tests/slipdesk.h"

#include <QPushButton>
#include <QtTest>

using Desk = SlipDesk<frmChtHistory>;

// Types into the dialog that opens next.
static void answer(const QString &keys)
{
    auto *timer = new QTimer(qApp);
    QObject::connect(timer, &QTimer::timeout, qApp, [timer, keys] {
        QWidget *dialog = QApplication::activeModalWidget();
        if (!dialog || dialog != QApplication::activeWindow()) return;
        delete timer;
        typeKeys(keys);
    });
    timer->start(20);
}

// Keys that are all on their way before the program has seen the first.
static void rattle(QWidget &window, const QString &keys)
{
    for (QChar letter : keys) {
        const int key = letter == '\r'     ? int(Qt::Key_Return)
                        : letter == '\033' ? int(Qt::Key_Escape)
                                           : letter.toUpper().unicode();
        QCoreApplication::postEvent(window.windowHandle(), new QKeyEvent(QEvent::KeyPress, key, {}, letter));
    }
}

// What an input method sends: the text that is done, and the syllable that it is working on.
static void compose(const QString &done, const QString &syllable)
{
    QInputMethodEvent event(syllable, {});
    event.setCommitString(done);
    QApplication::sendEvent(QApplication::focusWidget(), &event);
}

static QString orders(const Visit &visit)
{
    QStringList orders;
    for (const OrderLine &line : visit.orders.lines())
        orders +=
            line.isText() ? line.name : QString("%1 %2x%3").arg(line.code).arg(line.dose).arg(line.days);
    return orders.join(", ");
}

class TestSlip : public QObject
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

    // A visit as a doctor writes it, without the mouse: texts, a diagnosis, orders of every kind.
    void written()
    {
        Desk desk;
        QCOMPARE(desk.screen.open("12845", QDate(2026, 3, 16)), VisitOnScreen::Opened);
        desk.slip->activate();
        typeKeys(
            "right|기침, 가래 3일째, 오후에 미열|enter|^인후 발적(+), 호흡음 깨끗함|enter|~체온 37.6, 혈압 "
            "138/86|enter");
        typeKeys("J069|enter");
        typeKeys(
            "AAP5|enter|enter|enter|AMBR|enter|3|enter|3|enter|LEVO|enter|enter|enter|AMLO|enter|1|enter|30|"
            "enter");
        typeKeys("CLOX|enter|enter|enter|DICL|enter|enter|enter|-l0102|enter|-l0214|enter");
        typeKeys("-x0101|enter|0a1|enter|-p0103|enter|DRES|enter|enter|enter|VITC+|enter|enter|enter");
        const Visit &visit = desk.screen.visit;
        QCOMPARE(codes(visit),
                 (QStringList{"기침, 가래 3일째, 오후에 미열", "^인후 발적(+), 호흡음 깨끗함",
                              "~체온 37.6, 혈압 138/86", "AAP5", "AMBR", "LEVO", "AMLO", "CLOX", "DICL",
                              "-L0102", "-L0214", "-X0101", "-P0103", "DRES", "VITC+"}));
        QVERIFY(visit.diagnoses.contains("J06.9"));
        QCOMPARE(visit.orders.at(8).days, 30.f);
        QCOMPARE(visit.orders.at(13).usage, "0A1");
        QCOMPARE(desk.slip->view()->row(), 17);
        QCOMPARE(desk.slip->view()->column(), int(OrderColumn::Code));
        QTest::qWait(1);
        keepPicture(&desk, "slip-1366");

        Desk wide({1612, 850});
        held(wide.screen) = visit;
        emit wide.screen.opened();
        QTest::qWait(1);
        keepPicture(&wide, "slip-1920");
    }

    // The menus over the cells: marks, days, deletions.
    void menus()
    {
        Desk desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        desk.slip->activate();
        typeKeys("AAP5|enter|enter|enter|DICL|enter|enter|enter|AMBR|enter|enter|enter|right|기침|enter");
        Orders &orders = held(desk.screen).orders;
        SheetView *view = desk.slip->view();
        const auto menu = [&](int row, int column, const QString &text) {
            view->goTo(row, column);
            choose(text);
            emit view->menuWanted(row, column, {});
        };
        menu(3, OrderColumn::Code, "비급여 처리(환자부담+청구안함)");
        QCOMPARE(orders.at(3).code, "DICL+");
        menu(3, OrderColumn::Code, "청구에서만 빼기");
        QVERIFY(orders.at(3).code == "DICL" && orders.at(3).notClaimed);
        menu(6, OrderColumn::Days, " 5 일");
        QCOMPARE(orders.at(2).days + orders.at(3).days + orders.at(4).days, 11.f);
        view->goTo(2, OrderColumn::Days);
        emit view->menuWanted(2, OrderColumn::Days, {}); // adds a day
        QCOMPARE(orders.at(2).days, 6.f);
        clinic_.prompts.answers = {Answer::Yes};
        menu(2, OrderColumn::Code, "같은 분류 처방만 지우기");
        QVERIFY(clinic_.prompts.texts().last().startsWith("내복약을 삭제합니다"));
        QCOMPARE(codes(desk.screen.visit), (QStringList{"DICL", "기침"}));
        menu(3, OrderColumn::Code, "한라인 내리기");
        QCOMPARE(orders.at(4).code, "DICL");
        menu(6, OrderColumn::Name, "증상만 모두 지우기");
        QCOMPARE(codes(desk.screen.visit), QStringList{"DICL"});
        menu(4, OrderColumn::Name, "해당 처방만 지우기");
        desk.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&desk));
        typeKeys("AMBR|enter"); // as an order and not as a text
        QCOMPARE(orders.at(2).code, "AMBR");
    }

    // From below, as the keys come from the free row: what is typed next is meant for one drug.
    void linesTakenOutByKeys()
    {
        Desk desk;
        desk.screen.open("12845", QDate(2026, 3, 16));
        desk.slip->activate();
        typeKeys("*DM|enter");
        QCOMPARE(orders(desk.screen.visit), "METF 2x30, GLIM 1x30, -L0214 1x1, -L0216 1x1");
        typeKeys("up|left|left|left|del|enter|up|del|enter|up|right|right|.5|enter");
        QCOMPARE(orders(desk.screen.visit), "METF 2x30, GLIM 0.5x30");
    }

    void deletions_data()
    {
        QTest::addColumn<int>("row");
        QTest::addColumn<QString>("gone");
        const auto row = [](const char *item, int row, const QString &gone) {
            QTest::newRow(item) << row << gone;
        };
        row("해당 처방만 지우기", 4, "DICL");
        row("현재 부터 모든 처방 지우기", 4, "DICL AMBR");
        row("모든 처방 지우기", 4, "AAP5 DICL AMBR");
        row("모든 처방,증상,증세 지우기", 3, "AAP5 기침 DICL ^발적 ~체온 AMBR");
        row("현 증상,증세,예진 지우기", 5, "^발적");
        row("증상만 모두 지우기", 2, "기침");
        row("증세만 모두 지우기", 2, "^발적");
        row("예진만 모두 지우기", 2, "~체온");
        row("증상,증세 모두 지우기", 2, "기침 ^발적");
        row("증상,증세,예진 모두 지우기", 2, "기침 ^발적 ~체온");
        row("Cls:증상만 모두 지우기", 2, "기침 ~체온");
        row("Cls:같은 분류 처방만 지우기", 7, "AAP5 AMBR");
        row("Cls:모든 처방 지우기", 3, "");     // only from an order
        row("Cls:현 증상, 증세 지우기", 2, ""); // only a text
    }
    void deletions()
    {
        QFETCH(int, row);
        const QString item = QTest::currentDataTag();
        Desk desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        QStringList lines{"AAP5", "기침", "DICL", "^발적", "~체온", "AMBR"};
        for (int i = 0; i < lines.size(); ++i)
            desk.slip->enter(i + 2, lines[i].size() == 4 ? OrderColumn::Code : OrderColumn::Name, lines[i]);
        desk.slip->view()->goTo(row, OrderColumn::Code);
        clinic_.prompts.answers = {Answer::Yes};
        choose(item.section(':', -1));
        if (item.startsWith("Cls:")) {
            QMenu menu;
            desk.slip->menus()->fillForKeypad(menu);
            menu.exec(QPoint());
        } else {
            desk.slip->menus()->openForCode({});
        }
        for (const QString &left : codes(desk.screen.visit)) lines.removeOne(left);
        QTEST(lines.join(' '), "gone");
    }

    // The fields above the orders, and the visit's head.
    void classified()
    {
        Desk desk;
        desk.screen.open("12845", QDate(2026, 3, 20));
        const Visit &visit = desk.screen.visit;
        desk.slip->activate();
        answer("25|tab| |enter|esc"); // no such hour
        emit desk.slip->view()->menuWanted(1, 2, {});
        QCOMPARE(visit.headText, "2026-03-20");
        answer("tab| |enter"); // at night
        emit desk.slip->view()->menuWanted(1, 2, {});
        QCOMPARE(visit.headText, "2026-03-20(10:00 심야진료)");
        QCOMPARE(visit.kind, int(VisitKind::ReturnNight));
        QCOMPARE(desk.slip->view()->sheet()->text(1, 2), visit.headText);

        const QList<CodeCombo *> fields = desk.slip->findChildren<CodeCombo *>();
        QCOMPARE(fields[1]->currentText(), "05.재진심야");
        QTest::keyClicks(fields[0], "12");
        QCOMPARE(visit.insuranceClass, int(InsuranceClass::CarOut));

        clinic_.prompts.answers = {Answer::No, Answer::Yes}; // what isn't saved
        auto *day = desk.slip->findChild<DateField *>();
        for (const char *shown : {"2026-03-20", "2026-02-16"}) {
            emit day->dateChosen(QDate(2026, 2, 16));
            QCOMPARE(day->currentText(), shown);
        }
        QCOMPARE(codes(visit).last(), "-X0305");
        day->setFocus(Qt::TabFocusReason);
        typeKeys("2026-03-20");
        QCOMPARE(visit.ymd, "20260320");
    }

    // A text is gone on with, any other cell is replaced; Enter alone changes nothing.
    void typedAgain()
    {
        Desk desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        desk.slip->activate();
        typeKeys("right|기침|enter|up|, 가래|enter|up|enter");
        typeKeys("left|AAP5|enter|2|enter|5|enter|up|enter|enter|enter");
        const Orders &orders = desk.screen.visit.orders;
        QCOMPARE(orders.at(2).name, "기침, 가래");
        QCOMPARE(orders.at(3).dose * 10 + orders.at(3).days, 25.f);
        QCOMPARE(desk.slip->view()->row(), 4);
    }

    // Who types on without looking up loses nothing by a wrong code, nor do his next keys go to this patient.
    void aWrongCodeStaysUntilItIsCorrected()
    {
        Desk desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        desk.slip->activate();
        typeKeys("METX|enter|2|enter|60|enter|GLIM|enter|1|enter|60|enter");
        QTRY_VERIFY(head(desk.slip).contains("METX: 없는 코드입니다."));
        QVERIFY(desk.slip->opensUnknown());
        typeKeys("874|enter|*HTN|enter");
        QVERIFY(!SheetView::finishEditingAnywhere());
        typeKeys("esc|METF|enter");
        QVERIFY(!desk.slip->opensUnknown());
        QCOMPARE(orders(desk.screen.visit), "METF 2x60, GLIM 1x60");
        QTRY_VERIFY(!head(desk.slip).contains("METX"));
    }

    // Where a preset has led the keys, a number is for its drugs. Whoever goes there himself means all.
    void daysOfAPreset()
    {
        Desk desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        VisitClinic::write(held(desk.screen), {"LOSA"});
        emit desk.screen.ordersChanged();
        desk.slip->activate();
        typeKeys("*GAST|enter|5|enter");
        QVERIFY(orders(desk.screen.visit).startsWith("LOSA 1x30, "));
        desk.slip->add("*COLD");
        choose(" 3 일");
        emit desk.slip->view()->menuWanted(desk.slip->view()->row(), OrderColumn::Days, {});
        QVERIFY(orders(desk.screen.visit).contains("x5, 기침, 콧물, AAP5 3x3"));
        desk.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&desk));
        desk.slip->add("*HTN");
        typeKeys("*LIPID|enter|60|enter");
        QVERIFY(orders(desk.screen.visit).contains("x3, AMLO 1x60, "));
        desk.slip->view()->goTo(desk.screen.visit.orders.nextFree(), OrderColumn::Days);
        typeKeys("7|enter");
        QVERIFY(!orders(desk.screen.visit).contains("x60"));
    }

    // Tests and findings come in between, and are passed with Enter. The cold's days stay its own.
    void daysOfTwoPresets()
    {
        Desk desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        desk.slip->activate();
        typeKeys("*COLDK|enter|^혈압 152/90|enter|^부종 없음|enter|*HTN|enter|-L0102|enter|A1C|enter|enter|"
                 "enter|-X0101|enter|enter|^수포음|enter|left|-X0102|enter|^골절 "
                 "없음|enter|left|*LIPID|enter|60|enter");
        QCOMPARE(
            orders(desk.screen.visit),
            "기침, 콧물, 미열, AAPS 9x3, COUS 9x3, ^혈압 152/90, ^부종 없음, AMLO 1x60, -L0102 1x1, A1C 1x1, "
            "-X0101 0x0, ^수포음, -X0102 0x0, ^골절 없음, ATOR 1x60, -L0210 1x1, -L0211 1x1, -L0212 1x1, "
            "-L0213 1x1");
    }

    void aCodeWithoutAChart()
    {
        Desk desk;
        desk.slip->beginCode("*");
        QCOMPARE(clinic_.prompts.texts(), QStringList{"열린 챠트가 없습니다."});
    }

    // The keyboard stays in Hangul, and a click on what stands there opens its name.
    void codesAmongTexts()
    {
        SlipDesk<frmChtDisease> desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        VisitClinic::write(held(desk.screen), {"M54.5", "기침 3일", "AMBR"});
        emit desk.screen.ordersChanged();
        emit desk.screen.diagnosesChanged();
        const auto click = [](Pane *pane, int row) {
            auto *view = pane->findChild<SheetView *>();
            QTest::mouseClick(view->viewport(), Qt::LeftButton, {},
                              view->visualRect(view->sheet()->index(row - 1, 1)).center());
        };
        click(desk.slip, 2);
        typeKeys(", 미열|enter|^인후 발적|enter|ㅣㅐㄴㅁ|enter|1|enter|30|enter");
        click(desk.slip, 3);
        typeKeys("METF|enter|2|enter|60|enter");
        QCOMPARE(orders(desk.screen.visit), "기침 3일, 미열, AMBR 3x3, ^인후 발적, losa 1x30, METF 2x60");
        click(desk.beside, 1);
        typeKeys("ㅓ0699|enter|esc|ㅑ10|enter|J00|enter");
        QStringList codes;
        for (const DiagnosisLine &line : desk.screen.visit.diagnoses.lines()) codes += line.code;
        QCOMPARE(codes, (QStringList{"M54.5", "I10", "J00"}));
    }

    // Enter leads from drug to drug, and dose and days are typed over. Another order takes the place of one
    // only where the user has gone by mouse or arrow.
    void typedOn_data()
    {
        QTest::addColumn<int>("row");
        QTest::addColumn<int>("column");
        QTest::addColumn<QString>("keys");
        QTest::addColumn<QString>("slip");
        const auto row = [](const char *name, int row, int column, const QString &keys, const QString &slip) {
            QTest::newRow(name) << row << column << keys << slip;
        };
        using namespace OrderColumn;
        row("dose and days", 3, Dose, "2|enter|5|enter|enter|4|enter|7|enter",
            "기침 3일, AMLO 2x5, LEVO 4x7, 콧물 2일");
        row("a code", 3, Days, "5|enter|AMBR|enter|2|enter|4|enter",
            "기침 3일, AMLO 1x5, LEVO 3x3, 콧물 2일, AMBR 2x4");
        row("after one was taken out", 3, Code, "del|enter|DICL|enter",
            "기침 3일, LEVO 3x3, 콧물 2일, DICL 1x1");
        row("corrected", 3, Days, "5|enter|back|enter", "기침 3일, AMLO 1x5, 콧물 2일");
        row("from the head", 1, Code, "enter|DICL|enter",
            "기침 3일, AMLO 1x30, LEVO 3x3, 콧물 2일, DICL 1x1");
        row("over the head", 1, Name, "DICL|enter", "기침 3일, AMLO 1x30, LEVO 3x3, 콧물 2일, DICL 1x1");
        row("a code behind a text", 2, Name, "!|enter|DICL|enter",
            "기침 3일!, AMLO 1x30, LEVO 3x3, 콧물 2일, DICL 1x1");
        row("begun with Left", 2, Name, "!|enter|left|DICL|enter",
            "기침 3일!, AMLO 1x30, LEVO 3x3, 콧물 2일, DICL 1x1");
        row("by arrow", 3, Days, "5|enter|up|down|DICL|enter", "기침 3일, AMLO 1x5, DICL 1x1, 콧물 2일");
    }
    void typedOn()
    {
        QFETCH(int, row);
        QFETCH(int, column);
        QFETCH(QString, keys);
        Desk desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        VisitClinic::write(held(desk.screen), {"기침 3일", "AMLO", "LEVO", "콧물 2일"});
        emit desk.screen.ordersChanged();
        desk.slip->activate();
        desk.slip->view()->goTo(row, column);
        typeKeys(keys);
        QTEST(orders(desk.screen.visit), "slip");
    }

    // The doctor hasn't gone there, but the order came under the keys, or she came back to the pane by key.
    void whatCameUnderTheKeysStays()
    {
        SlipDesk<frmChtDisease> desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        desk.slip->activate();
        VisitClinic::write(held(desk.screen), {"~페니실린 알레르기"});
        emit desk.screen.ordersChanged();
        typeKeys("AAP5|enter|up");
        desk.beside->activate();
        desk.slip->activate();
        typeKeys("AMBR|enter|up|up");
        QCOMPARE(codes(desk.screen.visit), (QStringList{"~페니실린 알레르기", "AAP5", "AMBR"}));

        SheetView *view = desk.slip->view();
        const auto click = [&] {
            QTest::mouseClick(view->viewport(), Qt::LeftButton, {},
                              view->visualRect(view->sheet()->index(2, 0)).center());
        };
        desk.beside->activate();
        desk.slip->activate();
        click(); // into the cell where the keys are
        typeKeys("DICL|enter");
        QCOMPARE(codes(desk.screen.visit), (QStringList{"~페니실린 알레르기", "DICL", "AMBR"}));

        view->goTo(3, OrderColumn::Code);
        Orders &orders = held(desk.screen).orders;
        std::swap(orders[3], orders[4]); // as when a save puts answers above them
        emit desk.screen.ordersChanged();
        typeKeys("AMLO|enter");
        QCOMPARE(codes(desk.screen.visit), (QStringList{"~페니실린 알레르기", "AMBR", "DICL", "AMLO"}));
    }

    void thePriceFollowsACorrectedAge()
    {
        Desk desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        desk.slip->activate();
        typeKeys("-X0101|enter");
        const auto price = [&] {
            for (const QLabel *label : desk.slip->findChildren<QLabel *>())
                if (label->text().startsWith("Price(")) return label->text();
            return QString();
        };
        QTest::qWait(1);
        const QString grown = price();
        QVERIFY(!grown.isEmpty());
        Class_Person child = desk.screen.visit.patient;
        child.Rec_Id = "2204244200192";
        child.Age_Calc();
        desk.screen.takePatient(child);
        QTRY_VERIFY_WITH_TIMEOUT(price() != grown, 1000);
    }

    void spelledOut()
    {
        Desk desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        VisitClinic::write(held(desk.screen), {"**HTN", "기침 가래", "-L0301"});
        desk.slip->activate();
        QStringList codes;
        QTimer look;
        connect(&look, &QTimer::timeout, [&] {
            QWidget *dialog = QApplication::activeModalWidget();
            if (!dialog) return;
            const Sheet &sheet = *dialog->findChild<SheetView *>()->sheet();
            for (int row = 1; row <= sheet.rows(); ++row) codes += sheet.text(row, OrderColumn::Code);
            dialog->close();
        });
        look.start(10);
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_V, Qt::AltModifier);
        QTRY_COMPARE(codes, (QStringList{"AMLO", "UAPRO", "UA4"}));
    }

    // Where the doctor doesn't know a code, she asks for it in the cell.
    void asked()
    {
        Desk desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        desk.slip->activate();
        const auto ask = [&](const QString &keys, const QString &answers) {
            answer(answers);
            typeKeys(keys);
        };
        ask("?ACEC|enter", "enter");
        desk.slip->view()->goTo(2, OrderColumn::Usage);
        ask(".|enter", "down|enter"); // the one below its own
        typeKeys("-X0101|enter");
        ask("?|enter", "enter");
        const Orders &orders = desk.screen.visit.orders;
        QCOMPARE(codes(desk.screen.visit), (QStringList{"ACEC", "-X0101"}));
        QCOMPARE(orders.at(2).usage, "11040");
        QCOMPARE(orders.at(3).usage, "0A1");
        QCOMPARE(desk.slip->view()->row(), 4);
        desk.slip->view()->goTo(3, OrderColumn::Usage);
        answer("enter");
        emit desk.slip->view()->menuWanted(3, OrderColumn::Usage, {});
        QCOMPARE(desk.slip->view()->row(), 4); // the next code isn't a usage
        ask("?|enter", "esc");
        QVERIFY(!desk.slip->view()->isEditing()); // or each click elsewhere would open the search again
        QCOMPARE(desk.slip->view()->row(), 4);
    }

    // The doctor doesn't wait for the dialogs, nor for the slip after them.
    void typedAhead()
    {
        Desk desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        desk.slip->activate();
        rattle(desk, "?ACEC\r\r0.3\r7\r-X0101\r?\r\r?X\r\033DICL\r");
        const Visit &visit = desk.screen.visit;
        QTRY_COMPARE(codes(visit), (QStringList{"ACEC", "-X0101", "DICL"}));
        QCOMPARE(desk.slip->view()->sheet()->text(2, OrderColumn::Dose), "0.3");
        QCOMPARE(visit.orders.at(2).days, 7.f);
        QCOMPARE(visit.orders.at(3).usage, "0A1");
    }

    void korean()
    {
        Desk desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        desk.slip->activate();
        typeKeys("right");
        compose("", "ㄱ"), compose("", "깇"), compose("기", "치"), compose("침", "");
        typeKeys("enter");
        compose("", "여"), compose("열", ""); // one syllable, which also opens the cell
        typeKeys("enter|up|up");
        compose("", "ㅁ"), compose("만", ""); // goes on with the text
        typeKeys("enter");
        QCOMPARE(codes(desk.screen.visit), (QStringList{"기침만", "열"}));

        desk.slip->add("AMLO");
        desk.slip->view()->goTo(3, OrderColumn::Name);
        typeKeys("!|enter"); // and on to the drug, whose name it is
        compose("", "두"), compose("두", "토"), compose("통", "");
        typeKeys("enter");
        QCOMPARE(codes(desk.screen.visit), (QStringList{"기침만", "열!", "AMLO", "두통"}));
        QCOMPARE(desk.screen.visit.orders.at(4).name, "암로디핀정 5mg");
    }

    // Another window comes to the front in the middle of a code; then another patient is called.
    void interrupted()
    {
        Desk desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        desk.slip->activate();
        typeKeys("AM");
        QWidget message;
        for (QWidget *window : QList<QWidget *>{&message, &desk}) {
            window->show();
            window->activateWindow();
            QVERIFY(QTest::qWaitForWindowActive(window));
        }
        typeKeys("BR|enter");
        QCOMPARE(codes(desk.screen.visit), QStringList{"AMBR"});

        desk.beside->activate();
        desk.slip->activate();
        QCOMPARE(desk.slip->view()->column(), int(OrderColumn::Code));

        typeKeys("down|DICL");
        clinic_.prompts.answers = {Answer::No, Answer::Yes};
        desk.screen.open("9114", QDate(2026, 3, 16));
        QCOMPARE(codes(desk.screen.visit), (QStringList{"AMBR", "DICL"}));
        typeKeys("AAP5");
        Settings::current().setSetup(112, "00");
        desk.screen.open("9114", QDate(2026, 3, 16));
        Settings::current().setSetup(112, "03");
        QCOMPARE(codes(desk.screen.visit), QStringList());
        QCOMPARE(desk.slip->view()->column(), int(OrderColumn::Name));
    }

    // The keyboard stays in Hangul: only names and texts take it.
    void codesAreLatin()
    {
        SlipDesk<frmChtDisease> desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        const auto hangulIn = [](Pane *pane, int row, int columns) {
            auto *view = pane->findChild<SheetView *>();
            QList<int> found;
            for (int column = 1; column <= columns; ++column) {
                view->goTo(row, column);
                if (takesHangul(view)) found += column;
            }
            return found;
        };
        for (const int row : {1, int(Orders::first)}) // what is typed over the head goes into the free row
            QCOMPARE(hangulIn(desk.slip, row, OrderColumn::Usage), QList<int>{OrderColumn::Name});
        QCOMPARE(hangulIn(desk.beside, 1, 11), QList<int>{2});
    }

    void whatCannotBeKeptIsRefused()
    {
        SlipDesk<frmChtDisease> desk;
        desk.screen.open("12845", QDate(2026, 3, 16));
        Visit &visit = held(desk.screen);
        desk.slip->activate();
        typeKeys("++20260216|enter");
        desk.slip->enter(3, OrderColumn::Code, "*HTN");
        typeKeys("1O|enter"); // the cursor stands in the days of the empty row
        QVERIFY(clinic_.prompts.texts().last().startsWith("1O: 숫자가 아닙니다."));
        typeKeys("AAP5|enter"); // a code is none the less one
        QCOMPARE(codes(visit).last(), "AAP5");

        for (int row = 1; row <= 7; ++row) visit.diagnoses[row].code = QString("S%1").arg(row);
        emit desk.screen.diagnosesChanged();
        desk.beside->activate();
        for (const int row : {6, 7}) {
            desk.beside->findChild<SheetView *>()->goTo(row, 8);
            typeKeys("3|enter|esc");
        }
        QCOMPARE(visit.diagnoses.at(6).cause + '|' + visit.diagnoses.at(7).cause, "3|");
        QVERIFY(head(desk.beside).contains("상해외인"));
        desk.beside->findChild<SheetView *>()->goTo(1, 2);
        typeKeys(QString(51, 'x') + "|enter|esc");
        QVERIFY(!visit.diagnoses.at(1).name.contains('x') && head(desk.beside).contains("길어서"));

        desk.slip->view()->goTo(2, OrderColumn::Code);
        choose("비급여 처리(환자부담+청구안함)");
        desk.slip->menus()->openForCode({});
        QVERIFY(clinic_.prompts.texts().last().contains("표시를 붙일 수 없습니다"));
        QCOMPARE(codes(visit).first(), "++20260216");
    }

    // What can't be taken stays in its cell, and the order that was there stays behind it.
    void refusedEntries_data()
    {
        QTest::addColumn<int>("column");
        QTest::addColumn<QString>("typed");
        QTest::newRow("no number") << int(OrderColumn::Dose) << "1/2";
        QTest::newRow("no such code") << int(OrderColumn::Code) << "AMX50";
    }
    void refusedEntries()
    {
        QFETCH(int, column);
        QFETCH(QString, typed);
        SlipDesk<frmChtDisease> desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        VisitClinic::write(held(desk.screen), {"J06.9", "AAP5"});
        emit desk.screen.ordersChanged();
        const VisitContent before = desk.screen.visit;
        SheetView *view = desk.slip->view();
        desk.slip->activate();
        view->goTo(Orders::first, column);
        view->setContinued(0);
        typeKeys(typed);
        QVERIFY(!SheetView::finishEditingAnywhere());
        const auto *line = qobject_cast<QLineEdit *>(view->indexWidget(view->currentIndex()));
        QVERIFY(line && line->text() == typed && view->hasFocus());
        QVERIFY(desk.screen.visit == before);

        desk.screen.open("9114", QDate(2026, 3, 16)); // the safe answer
        QCOMPARE(desk.screen.visit.chtNo(), "13290");
        clinic_.prompts.answers = {Answer::Yes, Answer::Yes};
        QCOMPARE(desk.screen.open("9114", QDate(2026, 3, 16)), VisitOnScreen::Opened);
        QVERIFY(!view->isEditing());
        QCOMPARE(codes(desk.screen.visit), QStringList());
    }

    // What follows the chart number of another patient isn't an order for the one on screen, and a wrong
    // diagnosis isn't replaced by the next one.
    void whatIsKeptIsNotReplaced()
    {
        SlipDesk<frmChtDisease> desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        const auto typed = [](Pane *pane, const QString &keys) {
            pane->activate();
            typeKeys(keys);
            const auto *view = pane->findChild<SheetView *>();
            const auto *line = qobject_cast<QLineEdit *>(view->indexWidget(view->currentIndex()));
            return line ? line->text() : QString();
        };
        for (Pane *pane : QList<Pane *>{desk.slip, desk.beside}) {
            clinic_.prompts.asked.clear();
            QCOMPARE(typed(pane, "12845|enter"), "12845");
            QVERIFY(clinic_.prompts.texts().join("").startsWith("12845: '이서연' 환자"));
            QCOMPARE(typed(pane, "AAP5|enter|J00|enter"), "12845AAP5J00");
        }
        QCOMPARE(typed(desk.beside, "esc|J0699|enter|I10|enter"), "J0699I10");
        QCOMPARE(typed(desk.slip, "esc|right|12845|enter|ㅣㅐㄴㅁ|enter|amlo|enter"), "12845ㅣㅐㄴㅁamlo");
        typed(desk.slip, "esc");
        desk.slip->beginCode("y"); // from a list, where a digit would have begun the number
        QCOMPARE(typed(desk.slip, "12845|enter|AAP5|enter"), "y12845AAP5");
        QVERIFY(codes(desk.screen.visit).isEmpty() && desk.screen.visit.diagnoses.lines().isEmpty());
    }

    // A wrong code stands in its row, or is open in the free one, while orders and diagnoses come from
    // elsewhere.
    void nothingComesUnderARefusedEntry()
    {
        SlipDesk<frmChtDisease> desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        desk.slip->activate();
        typeKeys("ZZZ9|enter");
        desk.slip->add("LEVO");
        desk.slip->write("기침");
        typeKeys("AAP5|enter|1x|enter");
        desk.slip->add("AMBR"); // the doctor mends her entry first
        QCOMPARE(codes(desk.screen.visit), (QStringList{"ZZZ9", "LEVO", "기침", "AAP5"}));
        typeKeys("esc");

        desk.beside->activate();
        typeKeys("Q99Z|enter");
        desk.slip->activate();
        typeKeys("*COLD|enter");
        desk.beside->findChild<SheetView *>()->setFocus();
        typeKeys("esc|I10|enter");
        QVERIFY(desk.screen.visit.diagnoses.contains("J06.9") && desk.screen.visit.diagnoses.contains("I10"));
    }

    void aWrongDoseIsToldOnce()
    {
        Desk desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        desk.slip->activate();
        typeKeys("AAP5|enter|3x|enter");
        desk.beside->activate();
        desk.slip->findChild<CodeCombo *>()->setFocus();
        QCOMPARE(clinic_.prompts.asked.size(), 1);
        QVERIFY(!SheetView::finishEditingAnywhere());
        QCOMPARE(clinic_.prompts.asked.size(), 2);
    }

    // The insurer gets the licence, and not "마취전문의 면허번호12345".
    void aHeadingGivesWay()
    {
        Desk desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        desk.slip->activate();
        typeKeys("MANO|enter|1234|enter|up|right|5|enter");
        QCOMPARE(desk.screen.visit.orders.at(2).name, "12345");
    }

    void noteThatIsTooLongStays()
    {
        Desk desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        desk.slip->activate();
        const QString note = '/' + QString(HistoryNote::mostBytes + 1, 'x');
        typeKeys("right|" + note + "|enter");
        QCOMPARE(codes(desk.screen.visit), QStringList{note});
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Backspace);
        typeKeys("enter");
        QCOMPARE(codes(desk.screen.visit), QStringList());
        QCOMPARE(desk.screen.visit.notes.last().text, note.mid(1).chopped(1));
    }

    void keypad()
    {
        Desk desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        desk.slip->activate();
        typeKeys("AAP5|enter");
        choose("팬 마우스용 자판 사용");
        emit desk.slip->view()->menuWanted(2, OrderColumn::Code, {});
        auto *keypad = desk.slip->findChild<frmCalcPan *>();
        const auto press = [&](const QStringList &keys) {
            for (const QString &key : keys)
                for (QPushButton *button : keypad->findChildren<QPushButton *>())
                    if (button->text() == key) QTest::mouseClick(button, Qt::LeftButton);
        };
        press({"<--", ".", "5", "Enter", "0", "Enter"}); // behind what stands there
        const OrderLine &line = desk.screen.visit.orders.at(2);
        QCOMPARE(line.dose, .5f);
        QCOMPARE(line.days, 30.f);
        press({"▲", "▶", "▶", "▶", "▶", "▶", "7", "◀", "◀", "◀", "5"}); // out of the typed columns and back
        QSignalSpy next(desk.slip, &frmChtSlip::nextPatientWanted);
        press({"대기자"});
        QCOMPARE(next.size(), 1);
        QCOMPARE(desk.screen.visit.orders.at(2).dose, .55f); // before the next patient comes
        keepPicture(keypad, "keypad");

        held(desk.screen) = {};
        emit desk.screen.opened();
        press({"▼", "1", "Enter", "Cls"});
        QVERIFY(desk.screen.visit.orders.lines().isEmpty());
    }

    // In a pane that shows three of them.
    void diagnoses()
    {
        Desk desk;
        auto *pane = new frmChtDisease(desk.screen);
        pane->setParent(&desk);
        pane->setGeometry(718, 0, 408, 133);
        desk.screen.open("13290", QDate(2026, 3, 16));
        pane->activate();
        typeKeys("J069+|enter|I10|enter|M750|enter|J209|enter");
        answer("enter");
        typeKeys("right|세균성 식중독|enter");
        desk.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&desk));
        auto *view = pane->findChild<SheetView *>();
        QCOMPARE(view->row() * 10 + view->column(), 61);
        const Diagnoses &diagnoses = desk.screen.visit.diagnoses;
        const auto codes = [&] {
            QStringList codes;
            for (const DiagnosisLine &line : diagnoses.lines())
                codes += line.code + (line.fixedAmount ? "!" : "");
            return codes.join(' ');
        };
        const auto menu = [&](int row, const QString &text) {
            choose(text);
            emit view->menuWanted(row, 1, {});
        };
        menu(1, "좌측");
        menu(4, "정액병명 만들기");
        menu(4, "주 상병명 만들기");
        QCOMPARE(codes(), "J20.9! J06.9- I10 M75.0 A05.9");

        desk.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&desk));
        view->goTo(1, 3);
        typeKeys("20260231|enter|esc");
        QCOMPARE(diagnoses.at(1).started, "20260316");

        view->goTo(1, 1);
        desk.slip->activate(); // a click from there hits the row that it aims at
        QTest::mouseClick(view->viewport(), Qt::LeftButton, {}, {20, 36});
        typeKeys("del");
        QCOMPARE(codes(), "J20.9! I10 M75.0 A05.9");

        answer("enter");
        typeKeys("로타|enter"); // a name where the code belongs
        QCOMPARE(diagnoses.at(2).code, "A08.0");
        desk.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&desk));
        view->goTo(6, 2);
        answer("esc");
        typeKeys("없는 병|enter");
        QCOMPARE(view->row() * 10 + view->column(), 61);

        typeKeys("J069|enter|J00|enter");
        menu(7, "정액병명 만들기"); // it couldn't be stored
        QCOMPARE(codes(), "J20.9! A08.0 I10 M75.0 A05.9 J06.9 J00");
        QVERIFY(clinic_.prompts.texts().join(' ').contains("6번째"));
    }

    // Behind one that was corrected the next one is new, and there are no more than twelve.
    void diagnosesAreTypedOn()
    {
        SlipDesk<frmChtDisease> desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        desk.beside->activate();
        typeKeys("J069|enter|I10|enter|up|up|J209|enter|J00|enter");
        const auto codes = [&] {
            QStringList codes;
            for (const DiagnosisLine &line : desk.screen.visit.diagnoses.lines()) codes += line.code;
            return codes;
        };
        QCOMPARE(codes(), (QStringList{"J20.9", "I10", "J00"}));
        choose("좌측"); // whoever has marked one is done with it
        emit desk.beside->findChild<SheetView *>()->menuWanted(2, 1, {});
        desk.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&desk));
        for (int row = 4; row <= Diagnoses::most; ++row) typeKeys("I10|enter");
        typeKeys("J00|enter");
        QCOMPARE(codes().size(), Diagnoses::most);
        QCOMPARE(codes().last(), "I10");
        QVERIFY(head(desk.beside).contains("12개까지"));
    }

    void notesAreTypedOn()
    {
        Desk desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        desk.beside->activate();
        typeKeys("asthma|enter|smoker|enter|up|up|!|enter|gout|enter");
        QStringList notes;
        for (const HistoryNote &note : desk.screen.visit.notes) notes += note.text;
        QCOMPARE(notes.mid(notes.size() - 3), (QStringList{"asthma!", "smoker", "gout"}));
    }

    void theUsageIsExplained()
    {
        Desk desk;
        desk.screen.open("13290", QDate(2026, 3, 16));
        const auto tip = [&](const QString &code, const QString &usage) {
            desk.slip->enter(Orders::first, OrderColumn::Code, code, {usage, {}, {}});
            const Sheet *sheet = desk.slip->view()->sheet();
            return sheet->index(Orders::first - 1, OrderColumn::Usage - 1).data(Qt::ToolTipRole).toString();
        };
        QCOMPARE(tip("-X0103", "0A2"), "Non 2매");
        QCOMPARE(tip("XABD+", "7A2"), "Both 4매[ 재촬영 ]");
        QCOMPARE(tip("XABD", "0Z9"), "용법");
        QVERIFY(tip("XABD", "04400").contains("양측"));
    }
};

QTEST_MAIN(TestSlip)
#include "slip.moc"
