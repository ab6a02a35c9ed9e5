#include "foundation/records/usage.h"
#include "look/sheetview.h"
#include "look/tests/keeppicture.h"
#include "look/theme.h"
#include "visit/panes/frmChtSlip_YB.h"
#include "visit/panes/frmPersonSelect.h"
#include "visit/panes/yearbar.h"
#include "visit/records/usagecodes.h"
#include "visit/tests/orderclinic.h"

#include <QCheckBox>
#include <QMenu>
#include <QPushButton>
#include <QtTest>

class TestWindows : public QObject
{
    Q_OBJECT
    OrderClinic clinic_;

    // The dialog's own buttons come last.
    static void click(QWidget &dialog, const QString &text)
    {
        QAbstractButton *found = nullptr;
        for (QAbstractButton *button : dialog.findChildren<QAbstractButton *>())
            if (button->text() == text) found = button;
        QVERIFY2(found, qPrintable(text));
        found->click();
    }
    static SheetView *grid(QWidget &dialog, const QString &title)
    {
        for (SheetView *view : dialog.findChildren<SheetView *>())
            for (int column = 1; column <= view->sheet()->columns(); ++column)
                if (view->sheet()->column(column).title == title) return view;
        qFatal("no grid %s", qPrintable(title));
    }

private slots:
    void initTestCase()
    {
        Theme::apply(*qApp);
        LoadUsageTables();
    }
    void init() { clinic_.prompts.asked.clear(), clinic_.prompts.answers.clear(); }

    // Put together from the lists, by keys alone.
    void usage()
    {
        frmChtSlip_YB dialog("아목시실린캡슐", "31200", frmChtSlip_YB::Usages);
        dialog.show();
        QVERIFY(QTest::qWaitForWindowActive(&dialog));
        keepPicture(&dialog, "usage");
        click(dialog, "확 인 (Insert)");
        QCOMPARE(dialog.code(), "31200");

        dialog.show();
        QVERIFY(QTest::qWaitForWindowActive(&dialog));
        grid(dialog, "1.투여횟수")->setFocus();
        for (const char key : {'2', '\r', '1', '\r', '0', '\r', '7', '\r', '3', '\r'})
            QTest::keyClick(QApplication::focusWidget(), key == '\r' ? Qt::Key_Return : Qt::Key(key));
        QVERIFY(!dialog.isVisible());
        QCOMPARE(dialog.code(), "21073");
        dialog.show();
        click(dialog, "지우기");
        QCOMPARE(dialog.code(), "");
    }

    // Neither a key without a text nor lists that can't be read change the order's usage.
    void usageComesBackAsItCame()
    {
        const QString folder = Setup(Setting::UsageFolder);
        for (const QString &setting : {folder, QString()}) {
            OrderClinic::set(357, setting);
            frmChtSlip_YB dialog("아목시실린캡슐", "9120Z", frmChtSlip_YB::Usages);
            OrderClinic::set(357, folder);
            click(dialog, "확 인 (Insert)");
            QCOMPARE(dialog.code(), "9120Z");
        }
        QCOMPARE(clinic_.prompts.texts(), QStringList{"설정 357에 경로를 확인하세요"});
    }

    void ownUsages()
    {
        frmChtSlip_YB dialog("아목시실린캡슐", "21010", frmChtSlip_YB::Usages);
        dialog.show();
        click(dialog, "저  장");
        click(dialog, "저  장"); // once is enough
        QCOMPARE(ownUsage(11), "21010");
        QCOMPARE(ownUsage(12), "");
        grid(dialog, "용법 모음장")->goTo(2, 1);
        QTest::keyClick(grid(dialog, "용법 모음장"), Qt::Key_Return);
        QCOMPARE(dialog.code(), "21073");

        dialog.show(); // the dialog's own button takes the one pointed at, too
        QVERIFY(QTest::qWaitForWindowActive(&dialog));
        QTest::keyClick(grid(dialog, "용법 모음장"), Qt::Key_Down);
        click(dialog, "확 인 (Insert)");
        QCOMPARE(dialog.code(), "11040");

        dialog.show();
        QVERIFY(QTest::qWaitForWindowActive(&dialog));
        grid(dialog, "용법 모음장")->goTo(11, 1);
        QTest::keyClick(&dialog, Qt::Key_Delete, Qt::ControlModifier);
        QTRY_COMPARE(grid(dialog, "용법 모음장")->sheet()->rows(), 10);
        click(dialog, "저  장");
        QCOMPARE(ownUsage(11), "");
    }

    void usageLists()
    {
        frmChtSlip_YB dialog("아목시실린캡슐", "", frmChtSlip_YB::Files);
        dialog.show();
        SheetView *view = grid(dialog, "4 간,후,전");
        view->sheet()->setText(11, 3, "간식과 함께");
        keepPicture(&dialog, "usage-lists");
        click(dialog, "확 인 (Insert)");
        QVERIFY(dialog.isVisible());
        QCOMPARE(UsageTable(4).value(10), "A. 간식과 함께");
        const Sheet *meals = grid(dialog, "4.매식 간,후,전")->sheet();
        QCOMPARE(meals->text(meals->rows(), 1), "A. 간식과 함께");
        QCOMPARE(UsageTable(1).value(3), "3. 3회");
    }

    // A code has room for two marks: a third one is not taken.
    void specialCode()
    {
        frmChtSlip_YB dialog("단순처치", "14600", frmChtSlip_YB::SpecialCodes);
        dialog.show();
        QCOMPARE(dialog.windowTitle(), "단순처치[14600]");
        click(dialog, "제2수술");
        QCOMPARE(dialog.windowTitle(), "단순처치[11846]");
        click(dialog, "양측(B)");
        keepPicture(&dialog, "special-code");
        click(dialog, "확 인 (Insert)");
        QCOMPARE(dialog.code(), "11846");

        frmChtSlip_YB byKeys("단순처치", "", frmChtSlip_YB::SpecialCodes);
        byKeys.show();
        QVERIFY(QTest::qWaitForWindowActive(&byKeys));
        grid(byKeys, "방사선 촬영 방법 선택")->setFocus();
        for (const Qt::Key key :
             {Qt::Key_Space, Qt::Key_Tab, Qt::Key_8, Qt::Key_5, Qt::Key_Space, Qt::Key_Return})
            QTest::keyClick(QApplication::focusWidget(), key);
        QCOMPARE(byKeys.code(), "02185");
    }

    // Scrolled to the oldest year in a low pane, which then grows.
    void yearBar()
    {
        QWidget pane;
        auto *years = new YearBar(&pane);
        years->setMonths(2026, {"202603", "202507", "202401", "202302", "201612"});
        pane.resize(400, 240);
        years->resize(400, 48);
        pane.show();
        QSignalSpy chosen(years, &YearBar::monthChosen);
        const auto february = [&](int line) {
            QTest::mouseClick(years, Qt::LeftButton, {}, {95, line * 24 + 5});
        };
        for (int i = 0; i < 2; ++i) QTest::mouseClick(years, Qt::LeftButton, {}, {45, 36});
        february(1);
        pane.resize(400, 720);
        years->resize(400, 96);
        years->grab();
        february(3);
        QCOMPARE(chosen, (QList<QVariantList>{{"202302"}, {"202302"}}));
    }

    void browser()
    {
        OrderClinic::patient("1234");
        OrderClinic::slip("1234", "20260105",
                          {kept("", "기침"), kept("TAMX", "아목시실린캡슐", 3, 5, "31023", 0, 12),
                           kept("TKET-", "케토롤락주", 1, 1, "", 0, 17)});
        const frmPersonSelect::Patient patient{"1234", "홍길동", "20260316"};
        QPointer<frmPersonSelect> window =
            frmPersonSelect::open(nullptr, patient, frmPersonSelect::WhatPatientsMaySee);
        QVERIFY(QTest::qWaitForWindowActive(window));
        SheetView *list = grid(*window, "Code");
        QCOMPARE(list->sheet()->rows(), 3);
        emit list->menuWanted(0, 1, {}); // asked for, everything is shown
        for (QAction *action : QApplication::activePopupWidget()->actions())
            if (action->text() == "다시 읽어오기") action->trigger();
        QApplication::activePopupWidget()->close();
        QCOMPARE(list->sheet()->rows(), 4);
        keepPicture(window, "past-visits");

        QContextMenuEvent rightClick(QContextMenuEvent::Mouse, {9, 9}, list->mapToGlobal(QPoint(9, 9)));
        QTimer::singleShot(0, window, &QWidget::close); // by the window manager, over its menu
        QApplication::sendEvent(list->viewport(), &rightClick);
        QTRY_VERIFY(!window);
    }
};

QTEST_MAIN(TestWindows)
#include "visitwindows.moc"
