#include "look/layouts.h"

#include "look/commandbar.h"
#include "look/commands.h"
#include "look/pane.h"
#include "look/theme.h"
#include "platform/linefile.h"
#include "platform/paths.h"
#include "platform/promptscript.h"

#include <QAction>
#include <QMainWindow>
#include <QMenu>
#include <QTemporaryDir>
#include <QTest>

// A main window with two panes and a command, as a program starts it.
struct Window : QMainWindow {
    Commands commands{this, {{"save", "", "저장", "", "저장"}}};
    CommandBar bar{&commands, this};
    PaneArea *area = new PaneArea;
    Pane *person = new Pane("환자신상"), *list = new Pane("대기자");
    Layouts layouts{this, area, &bar, {"Test", {"환자신상", "대기자"}, {"환자사진"}, {{"저장", "save"}}}};

    Window(int width, int height)
    {
        setCentralWidget(area);
        for (Pane *pane : {person, list, new Pane("환자사진")}) area->add(pane);
        resize(width, height);
        show();
        layouts.start([](const PaneArea &) {
            return Arrangement{{1, 1}, {{"환자신상", {0, 0, 0.5, 1}}, {"대기자", {0.5, 0, 0.5, 1}}}};
        });
    }
    QMenu *menu(void (Layouts::*fill)(QMenu *))
    {
        auto *menu = new QMenu(this);
        (layouts.*fill)(menu);
        return menu;
    }
};

class TestLayouts : public QObject
{
    Q_OBJECT
    QTemporaryDir folder_;

private slots:
    void initTestCase()
    {
        Theme::apply(*qApp);
        Paths::setProgramFolder(folder_.path());
    }

    void savedAndFoundAgain()
    {
        PromptScript prompts;
        {
            Window window(1000, 700);
            QVERIFY(qAbs(window.person->width() - window.list->width()) <= 1);
            window.area->arrange(
                {{1, 1}, {{"환자신상", {0, 0, 0.25, 1}}, {"대기자", {0.25, 0, 0.75, 1}, false}}});
            prompts.inputs = {QString("12"), QString(" 3 ")}; // the first names no layout
            QMenu *menu = window.menu(&Layouts::fillLayoutMenu);
            menu->actions().last()->trigger();
            QVERIFY(readLines("Test3.nfm").isEmpty());
            menu->actions().last()->trigger();
        }
        const QStringList lines = readLines("Test3.nfm");
        QCOMPARE(lines[0], "<환자신상");
        QCOMPARE(lines[1].size(), 30);
        QVERIFY(lines[1].startsWith("1 ,0     ,0     ,"));
        QVERIFY(lines[3].startsWith("0 ,"));

        // On a larger screen it takes the same part, and layout 0 is still the first one.
        Window window(2000, 1400);
        QVERIFY(window.list->isVisible());
        QMenu *menu = window.menu(&Layouts::fillLayoutMenu);
        menu->actions()[3]->trigger();
        QVERIFY(!window.list->isVisible());
        QVERIFY(qAbs(window.person->width() - 500) < 10);
        menu->actions()[7]->trigger(); // never saved: nothing changes
        QVERIFY(menu->actions()[3]->isChecked() && !menu->actions()[7]->isChecked());
    }

    // The layout that the program comes with, before any was saved as number 0.
    void theFirstLayout()
    {
        Window window(1000, 700);
        QMenu *layouts = window.menu(&Layouts::fillLayoutMenu);
        QAction *mark = window.menu(&Layouts::fillPaneMenu)->actions().first()->menu()->actions().last();
        mark->setChecked(true);
        mark->trigger();
        window.resize(1200, 700);
        QVERIFY(!window.list->isVisible());

        window.area->arrange({{1, 1}, {{"환자신상", {0, 0, 0.25, 1}}}});
        QVERIFY(window.layouts.save(4));
        layouts->actions()[4]->trigger();
        layouts->actions()[0]->trigger();
        QVERIFY(window.list->isVisible());
        QVERIFY(qAbs(window.person->width() - window.list->width()) <= 1);
        QVERIFY(layouts->actions()[0]->isChecked() && !layouts->actions()[4]->isChecked());
    }

    // Lines as older versions wrote them, without the size of the window: what they name fills it.
    void olderFiles()
    {
        QVERIFY(writeLines("Test0.nfm", {"<대기자", "1 ,1500  ,750   ,4500  ,3000  ", "<환자사진", "1 ,0"}));
        Window window(1000, 700);
        QVERIFY(window.person->isVisible()); // the patient is always there
        QVERIFY(qAbs(window.list->x() - 250) < 5);
        QVERIFY(qAbs(window.list->geometry().right() - 996) < 5);
        QVERIFY(QFile::remove(Paths::inProgram("ini/Test0.nfm")));
    }
};

QTEST_MAIN(TestLayouts)
#include "layouts.moc"
