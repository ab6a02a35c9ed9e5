#include "chart/patient/tests/workday.h"
#include "chart/shell/chartcommands.h"
#include "foundation/dialogs/frmMessenger.h"
#include "foundation/messages/tests/stationlog.h"
#include "look/theme.h"
#include "programs/tests/twowindows.h"
#include "reception/shell/personcommands.h"
#include "visit/panes/tests/slipdesk.h"

// Notes the windows that come up, and closes those that wait for the user.
class Onlooker : public QObject
{
public:
    QList<QPointer<QWidget>> windows;

    Onlooker()
    {
        qApp->installEventFilter(this);
        startTimer(10);
    }
    ~Onlooker() override
    {
        for (QWidget *window : std::as_const(windows))
            if (window) window->close();
    }

private:
    bool eventFilter(QObject *watched, QEvent *event) override
    {
        auto *widget = qobject_cast<QWidget *>(watched);
        if (event->type() == QEvent::Show && widget && widget->isWindow()) windows += widget;
        return false;
    }
    void timerEvent(QTimerEvent *) override
    {
        QWidget *modal = QApplication::activeModalWidget();
        if (auto *dialog = qobject_cast<QDialog *>(modal))
            dialog->QDialog::done(0);
        else if (modal)
            modal->close();
    }
};

class TestEveryCommand : public QObject
{
    Q_OBJECT

    // With a patient a command opens a window, says something, moves the keys or tells the other desks.
    // Without one it may do nothing.
    template <class Main>
    static void runAll(const QList<Command> &table, const Layouts::Table &layouts, const QString &picture,
                       const std::function<void(SmallScreen<Main> &)> &openPatient, const QString &silent)
    {
        WorkDay clinic;
        StationLog station;
        frmMessenger messenger(station);
        SmallScreen<Main> window;
        const auto run = [&](const QString &id) {
            window.toFront();
            window.pane("환자신상")->activate();
            clinic.prompts.asked.clear();
            station.sent.clear();
            const auto hasKeys = [&] { return window.pane("환자신상")->isAncestorOf(window.focusWidget()); };
            const bool hadKeys = hasKeys();
            const Onlooker onlooker;
            window.template findChild<Commands *>()->action(id)->trigger();
            return !onlooker.windows.isEmpty() || !clinic.prompts.asked.isEmpty() ||
                   !station.sent.isEmpty() || (hadKeys && !hasKeys());
        };
        for (const Command &command : table)
            if (!command.id.isEmpty()) run(command.id);

        QStringList didNothing;
        for (const Command &command : table) {
            if (command.id.isEmpty()) continue;
            openPatient(window);
            QVERIFY2(window.template findChild<Commands *>()->action(command.id)->isEnabled(),
                     qPrintable(command.id));
            if (!run(command.id)) didNothing += command.id;
        }
        QCOMPARE(didNothing.join(" "), silent);

        openPatient(window);
        window.toFront();
        for (const QString &name : layouts.panes + layouts.furtherPanes) {
            window.showPane(name);
            const Pane *pane = window.pane(name);
            QVERIFY2(pane->isVisible() && window.centralWidget()->rect().contains(pane->geometry()),
                     qPrintable(name));
        }
        keepPicture(&window, picture);
    }

private slots:
    void initTestCase() { Theme::apply(*qApp); }

    void ofTheChart()
    {
        const auto open = [](SmallScreen<MdiChart> &chart) {
            VisitOnScreen &screen = chart.onScreen();
            screen.drop();
            screen.open("12845", {2026, 3, 16});
            held(screen).diagnoses.add("J069", screen.visit.ymd);
            VisitClinic::write(held(screen), {"AAP5"});
        };
        runAll<MdiChart>(chartCommands, chartLayouts, "chart-every-pane", open, {});
    }

    void ofReception()
    {
        const auto open = [](SmallScreen<MdiPerson> &desk) { desk.open("12845"); };
        runAll<MdiPerson>(personCommands, personLayouts, "reception-every-pane", open,
                          "save"); // it only stores
    }
};

QTEST_MAIN(TestEveryCommand)
#include "everycommand.moc"
