#pragma once
#include "foundation/settings.h"
#include "platform/clock.h"
#include "platform/devices/workstation.h"
#include "platform/inifile.h"
#include "platform/promptscript.h"

#include <QCoreApplication>
#include <QDir>
#include <QTemporaryDir>
#include <QUdpSocket>
#include <filesystem>

// Tests run side by side, each in a hundred UDP ports of its own, away from those of a clinic that is open.
// Port 0 of the hundred belongs to no program: whoever holds it has them all.
inline QString portsOfThisTest()
{
    static const int first = [] {
        auto *held = new QUdpSocket; // until the process ends
        int port = 20100;
        while (!held->bind(QHostAddress::LocalHost, quint16(port), QUdpSocket::DontShareAddress)) port += 100;
        return port;
    }();
    return QString::number(first);
}

// The sample clinic in a folder of this test's own, opened by one of its programs ("reception", "chart" or
// "claims") on Monday 2026-03-16 at ten. What the program says and asks goes to prompts.
//
//     SampleClinic clinic("chart");
//     Class_Person person;
//     person.DbPath = Settings::current().Path_Person;
class SampleClinic
{
public:
    QTemporaryDir folder;
    PromptScript prompts;

    explicit SampleClinic(const QString &program = "reception")
    {
        std::filesystem::copy(laidOut().toStdString(), folder.path().toStdString(),
                              std::filesystem::copy_options::recursive);
        for (const char *workstation : {"reception", "chart", "claims"})
            IniFile(folder.filePath(workstation) + "/workstation.ini")
                .setValue("Network", "Ports", portsOfThisTest());
        Clock::setNow(QDateTime(QDate(2026, 3, 16), QTime(10, 0)));
        start(program);
    }
    ~SampleClinic() { Clock::setNow({}); }

    // Goes on as another workstation of the same clinic.
    void start(const QString &program)
    {
        QDir::setCurrent(folder.filePath(program));
        Workstation::load();
        if (!Settings::load()) qFatal("the sample clinic has no settings");
    }

private:
    // The build lays the clinic out once, beside the folders of its programs.
    static QString laidOut()
    {
        QDir folder(QCoreApplication::applicationDirPath());
        while (!folder.exists("clinic/reception") && folder.cdUp()) {
        }
        return folder.filePath("clinic");
    }
};
