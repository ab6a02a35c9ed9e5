#pragma once
#include "foundation/department.h"
#include "foundation/setting.h"

#include <QString>
#include <QStringList>
#include <array>
#include <vector>

// The clinic's options, the places of its databases and its dated rates. A clinic has a settings database for
// each department that keeps its own data: setup.mdb in the program folder, then setup2.mdb and so on. They
// are loaded once, when a program starts, and never change afterwards.
class Class_Setup
{
public:
    QString DbPath;
    int Setup_TotCount = 0; // how many settings databases the clinic has
    bool Loaded = false;

    // Where the databases are: a file without ".mdb", or the stem to which a year or month is added.
    QString Path_Select, Path_JoHap, Path_Dis, Path_Medi, Path_Person, Path_List, Path_Misu, Path_Post,
        Path_Chart, Path_History, Path_ChartGrp, Path_Routine, Path_Err, Path_Lab, Path_LabEtc, Path_Bang,
        Path_Reserve, Path_IpInf, Path_Holiday, Path_Mast, Path_Vac, Path_Pic, Path_XRAY, Path_Physic,
        Path_Delivery, Path_DayAsk, Path_Month, Path_TotMedi, Path_XRayYb, Path_PLab;

    bool Load_In();

    const QString &Setup(Setting setting) const { return texts_.at(int(setting)); } // empty when not set
    bool isOn(Setting setting) const { return Setup(setting) == "YES"; }
    int optionNumber(Setting setting) const; // of a choice: 4 of "04.의원"
    void setSetup(Setting setting, const QString &text) { setSetup(int(setting), text); }
    void setSetup(int n, const QString &text); // by number, as the data of a clinic have it
    Department Dept() const;                   // whose it is: of "55.치과"

    // Price 1 to 3 of rate item n, 1 to 120, on a day YYYYMMDD. 0 before its first revision.
    float SetupZx(int item, int ymd, int price = 1) const;
    float SetupZx1(int item, int ymd) const { return SetupZx(item, ymd, 1); }
    void setRate(int item, int revision, int from, float price1, float price2 = 0, float price3 = 0);

private:
    struct Rate {
        std::array<int, 5> from{}; // YYYYMMDD
        std::array<std::array<float, 3>, 5> prices{};
    };
    bool loadRates();

    std::array<QString, 501> texts_;
    std::array<Rate, 121> rates_;
};

// The settings databases in use, numbered from 1.
class Settings
{
public:
    static bool load(); // false when one, or its rates, can't be read; the user was told
    static int count();
    static Class_Setup &at(int index);
    static int atWork(); // whose department is at work
    static void turnTo(int setup);
    static Class_Setup &current();                    // the ones at work
    static QStringList departments();                 // the departments of all, "55.치과"
    static void set(std::vector<Class_Setup> setups); // for tests
};

// For a while another department is at work.
class AtWork
{
public:
    explicit AtWork(int setup) : before_(Settings::atWork()) { Settings::turnTo(setup); }
    ~AtWork() { Settings::turnTo(before_); }
    Q_DISABLE_COPY_MOVE(AtWork)

private:
    int before_;
};

// The settings of the department at work.
inline const QString &Setup(Setting setting) { return Settings::current().Setup(setting); }
inline bool isOn(Setting setting) { return Settings::current().isOn(setting); }
inline int optionNumber(Setting setting) { return Settings::current().optionNumber(setting); }

QString YearListPath(int year, Department department = {}); // its visit list of a year
QStringList YearListPaths(int year); // of all departments; those that share one name it once

// The chart, claim or prescription database of a month: stem and YYMM of a date YYYYMMDD.
QString monthPath(const QString &stem, const QString &ymd);
QStringList monthPaths(const QString &stem, const QString &from, const QString &to); // of every month between

QString PrinterPortName(const QString &port); // the printer that stands for "LPT1."

// Which of five dated revisions holds on a day: the newest that began by then, 0 when none did. A revision
// without a date is never chosen.
int revisionOn(int ymd, const std::array<int, 5> &from);
