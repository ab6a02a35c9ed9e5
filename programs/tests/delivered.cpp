#include "foundation/tests/sampleclinic.h"
#include "platform/database.h"
#include "platform/linefile.h"

#include <QProcess>
#include <QTest>
#include <csignal>
#include <sys/prctl.h>

// The programs as a clinic gets them: installed, each a process of its own on an X screen with a window
// manager, and worked with that screen's keys and mouse. Every step waits for what it leads to.

static const int patience = 120'000; // only what has failed waits so long

// Ends with the test, also when that is killed.
class Process : public QProcess
{
public:
    Process(const QString &program, const QStringList &arguments, const QString &folder = {},
            ProcessChannelMode errors = ForwardedErrorChannel)
    {
        setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGTERM); });
        setProcessChannelMode(errors);
        setWorkingDirectory(folder);
        start(program, arguments);
    }
    ~Process() override
    {
        terminate();
        waitForFinished();
    }
    bool endsWell()
    {
        waitForFinished(patience);
        return state() == NotRunning && error() == UnknownError && exitStatus() == NormalExit && !exitCode();
    }
};

static QString xdotool(const QStringList &arguments)
{
    Process tool("xdotool", arguments, {},
                 QProcess::SeparateChannels); // it complains of what isn't there yet
    return tool.endsWell() ? QString::fromUtf8(tool.readAll()).trimmed() : QString();
}

static bool comesTrue(const std::function<bool()> &state)
{
    for (const QDeadlineTimer end(patience); !end.hasExpired(); QTest::qWait(50))
        if (state()) return true;
    return false;
}

// The window on screen whose title has this in it; empty when none comes.
static QString window(const QString &title)
{
    QString found;
    comesTrue([&] {
        for (const QString &id : xdotool({"search", "--onlyvisible", "--classname", "Qelo_"}).split('\n'))
            if (!id.isEmpty() && xdotool({"getwindowname", id}).contains(title)) found = id;
        return !found.isEmpty();
    });
    return found;
}

static bool bringUp(const QString &id)
{
    return !id.isEmpty() && comesTrue([&] {
        return xdotool({"windowactivate", id, "getwindowfocus"}) == id;
    });
}

static bool press(const QString &title, const QStringList &keys)
{
    return bringUp(window(title)) && Process("xdotool", QStringList("key") + keys).endsWell();
}

// Whichever of its corners is clicked while the user works in the other window, the click reaches it.
static bool isNotCovered(const QString &title, const QString &otherTitle)
{
    const QString id = window(title), other = window(otherTitle);
    const QStringList size = xdotool({"getwindowgeometry", id}).section(' ', -1).split('x');
    for (const int x : {10, size.value(0).toInt() - 10})
        for (const int y : {10, size.value(1).toInt() - 10}) {
            if (!bringUp(other)) return false;
            xdotool({"mousemove", "--window", id, QString::number(x), QString::number(y), "click", "1"});
            if (!comesTrue([&] { return xdotool({"getwindowfocus"}) == id; })) return false;
        }
    return true;
}

static const QStringList password{"1", "2", "3", "4", "Return"};
static const QString receptionLogin = "접수 - ", chartLogin = "챠트 - ", receptionMain = "(접수)",
                     chartMain = "[KestrovaVondal 2000]", claimsMain = "청구관리 프로그램";

class TestDelivered : public QObject
{
    Q_OBJECT
    QTemporaryDir folder_;
    std::optional<Process> screen_, manager_;

    QString installed(const QString &name) const { return folder_.filePath("installed/" + name); }
    QString inClinic(const QString &name) const { return folder_.filePath("clinic/" + name); }

private slots:
    void initTestCase()
    {
        QVERIFY(Process(qEnvironmentVariable("CMAKE_COMMAND", "cmake"),
                        {"--install", QCoreApplication::applicationDirPath(), "--prefix", installed({})})
                    .endsWell());
        QVERIFY(Process(installed("lay_clinic"),
                        {qEnvironmentVariable("CLINIC_SOURCE") + "/clinic", inClinic({})})
                    .endsWell());
        for (const char *workstation : {"reception", "chart", "claims"})
            IniFile(inClinic(workstation) + "/workstation.ini")
                .setValue("Network", "Ports", portsOfThisTest());

        // On a busy machine a key may stay down for long, and must not repeat.
        screen_.emplace("Xvfb", QStringList{"-displayfd", "1", "-screen", "0", "1366x768x24", "-nolisten",
                                            "tcp", "-noreset", "-r", "-ardelay", "60000"});
        while (!screen_->canReadLine()) QVERIFY2(screen_->waitForReadyRead(patience), "Xvfb didn't start");
        qputenv("DISPLAY", ':' + screen_->readLine().trimmed());
        qputenv("QT_QPA_PLATFORM", "xcb");
        // Nothing of the desktop of whoever runs the test.
        for (const char *name : {"HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME", "XDG_RUNTIME_DIR"})
            qputenv(name, QFile::encodeName(folder_.path()));
        for (const char *name : {"QT_IM_MODULE", "XMODIFIERS", "SESSION_MANAGER", "QT_SCALE_FACTOR"})
            qunsetenv(name);
        qputenv("DBUS_SESSION_BUS_ADDRESS", "disabled:");

        manager_.emplace("openbox", QStringList());
        QVERIFY(comesTrue([] { return xdotool({"set_num_desktops", "1", "get_num_desktops"}) == "1"; }));
    }

    void receptionAndChartStartedTogether()
    {
        Process reception(installed("Qelo_Person"), {}, inClinic("reception"));
        Process chart(installed("Qelo_Chart"), {}, inClinic("chart"));
        QVERIFY(isNotCovered(receptionLogin, chartLogin));

        QVERIFY(press(receptionLogin, password));
        QVERIFY(isNotCovered(chartLogin, receptionMain));
        QVERIFY(press(chartLogin, password));

        QVERIFY(press(chartMain, {"Escape"}));
        QVERIFY(press("챠트종료", {"y"}));
        QVERIFY(press("Qelo_Chart", {"y"})); // the backup
        QVERIFY(chart.endsWell());

        QVERIFY(press(receptionMain, {"shift+F3"})); // starts the claims program that lies beside it
        QVERIFY(press(claimsMain, {"alt+F4"}));
        QVERIFY(comesTrue([&] { return !QFile::exists(inClinic("reception/Qelo_Ask.lock")); }));

        QVERIFY(press(receptionMain, {"Escape"}));
        QVERIFY(press("접수종료", {"y"}));
        QVERIFY(reception.endsWell());

        for (const char *file : {"reception/ini/user.ini", "chart/ini/user.ini",
                                 "chart/ini/ChartMdi_Position.ini", "chart/ini/ChartForm_Color.ini"})
            QVERIFY2(!rawLines(inClinic(file)).isEmpty(), file);
        QVERIFY(QFile::exists(inClinic("c/Clinic/Backup/Odd/PERSON.mdb")) ||
                QFile::exists(inClinic("c/Clinic/Backup/Even/PERSON.mdb")));
    }

    void claims()
    {
        Process claims(installed("Qelo_Ask"), {}, inClinic("claims"));
        QVERIFY(press(claimsMain, {"alt+F4"}));
        QVERIFY(claims.endsWell());
    }

    void theExampleIsAClinicWithoutPatients()
    {
        const QString own = folder_.filePath("own");
        QVERIFY(QDir().mkpath(installed("example/workstations/desk")));
        QVERIFY(Process(installed("lay_clinic"), {installed("example"), own}).endsWell());
        QVERIFY(!Database(own + "/c/Clinic/PERSON.mdb").rows("select 1 from person").next());

        IniFile(own + "/desk/workstation.ini").setValue("Network", "Ports", portsOfThisTest());
        Process reception(installed("Qelo_Person"), {}, own + "/desk");
        QVERIFY(press(receptionLogin, password));
        QVERIFY(press(receptionMain, {"alt+F4"}));
        QVERIFY(press("접수종료", {"y"}));
        QVERIFY(reception.endsWell());
    }
};

QTEST_GUILESS_MAIN(TestDelivered)
#include "delivered.moc"
