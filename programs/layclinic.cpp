// lay_clinic [--visits] DATA CLINIC [YYYYMMDD]
//
// Lays out a new clinic in the folder CLINIC: every database with its tables, filled from the texts in DATA
// (docs/operating.md says which; clinic/ of the source is the sample's), and a program folder for each
// workstation. The date is the sample clinic's today, for what lies ahead of it, appointments, and with
// --visits for the months of visits that lie behind it.

#include "claims/master/master.h"
#include "exams/pictures.h"
#include "fee/asks.h"
#include "fee/month/errorlog.h"
#include "fee/slip.h"
#include "foundation/password.h"
#include "foundation/plaintables.h"
#include "foundation/records/admission.h"
#include "foundation/records/capture.h"
#include "foundation/records/list.h"
#include "foundation/records/masters.h"
#include "foundation/records/person.h"
#include "foundation/settings.h"
#include "payment/deposit.h"
#include "payment/receipts/receiptstore.h"
#include "platform/clock.h"
#include "platform/inifile.h"
#include "platform/linefile.h"
#include "platform/paths.h"
#include "platform/sametext.h"
#include "programs/clinicdata.h"
#include "programs/datafile.h"
#include "programs/samplevisits.h"
#include "visit/departments/labrecord.h"
#include "visit/records/library.h"
#include "visit/records/measurement.h"
#include "visit/saving/prescription.h"

#include <QCoreApplication>
#include <QDir>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <cstdio>
#include <filesystem>
#include <set>

template <class... Classes> static void createTables(const Database &database)
{
    (Classes().createTable(database), ...);
}

// The record classes whose tables a database holds, by the setting that names it. It may hold plain tables
// too.
static const std::map<Setting, void (*)(const Database &)> recordTables{
    {Setting::JoHapDb, createTables<Class_JoHap>},
    {Setting::DisDb, createTables<Class_Disease>},
    {Setting::MediDb, createTables<Class_Medi>},
    {Setting::SelectDb, Library::createTables},
    {Setting::PersonDb, createTables<Class_Person>},
    {Setting::ReserveDb, createTables<Class_Reserve>},
    {Setting::IpInfDb, createTables<WardRow>},
    {Setting::ListDb, createTables<Class_List>},
    {Setting::ChartDb, createTables<SlipRow, Class_ChtDisease>},
    {Setting::ChartGrpDb, createTables<Class_Capture>},
    {Setting::LabEtcDb, createTables<Measurement>},
    {Setting::PicDb, createTables<LibraryPicture>},
    {Setting::AskMasterDb, createTables<MasterHead, MasterLines>},
    {Setting::RoutineDb, createTables<SlipRow, Class_ChtDisease>}, // routines, kept as visits are
    {Setting::ErrDb, createTables<ReviewErrorRecord>},
    {Setting::LabDb, createTables<LabRecord>},
    {Setting::XrayDb, createTables<LabRecord>},
    {Setting::PhysicDb, createTables<LabRecord>},
    {Setting::MisuDb, createTables<Deposit>},
    {Setting::ReceiptDb, createReceiptStore},
    {Setting::PsDb, createTables<PrescriptionHead, PrescriptionLine>},
    {Setting::DayAskDb, createTables<Class_Asks, AskLine, AskDisease>},
    {Setting::MonthDb, createTables<Class_Month>},
    {Setting::TotMediDb, createTables<Class_Medi>},
    {Setting::PLabDb, createTables<Class_List>},
};

static bool namesDatabase(Setting setting)
{
    return recordTables.contains(setting) || hasPlainTables(setting);
}

// What lies below a drive letter lies in the new clinic, and nothing is made anywhere else.
static bool isInClinic(const QString &path)
{
    static const QRegularExpression drive(R"(^[A-Za-z]:[\\/][^.]+$)");
    return drive.match(path).hasMatch();
}

// ---- settings

// The full master may be the clinic's own; all other databases differ in their tables.
static void checkDatabase(Setting setting, const QString &path, const SettingTexts &settings)
{
    if (!isInClinic(path))
        throw Failure(QString(R"('%1' is no database's name like C:\Clinic\PERSON)").arg(path));
    const auto isMaster = [](Setting one) { return one == Setting::MediDb || one == Setting::TotMediDb; };
    for (const auto &[other, text] : settings)
        if (other != setting && sameText(text, path) && !(isMaster(setting) && isMaster(other)))
            throw Failure(QString("'%1' is setting %2 already").arg(path).arg(int(other)));
}

// Read in another form, a day would never have come and an hour would be midnight.
static void checkForm(Setting setting, const QString &text)
{
    using enum Setting;
    static const std::set days{SeparationFrom, TieredFeesFrom, InjectionsBackFrom, PreExamApartFrom},
        hours{OpeningTime, ClosingTime, SaturdayClosingTime};
    if (days.contains(setting)) dayText(text);
    if (setting == FirstDayOfUse && !QDate::fromString(text, "yyyy-MM-dd").isValid()) dayText(text);
    if (hours.contains(setting) && !QTime::fromString(text, "HH:mm").isValid())
        throw Failure(QString("'%1' is not a time HH:MM").arg(text));
}

// "number <tab> value <tab> # what it means". What the file doesn't say stays as it was.
static SettingTexts readSettings(const QString &file, SettingTexts settings = {})
{
    std::set<Setting> said;
    forEachLine(file, [&](const DataLine &line) {
        const QStringList cells = line.fields(2, 3);
        const Setting setting{wholeNumber(cells[0], 1, 500)};
        if (cells[1].startsWith("# ") || (!cells[2].isEmpty() && !cells[2].startsWith('#')))
            throw Failure("expected a number, a tab, the value, and perhaps a tab and a # remark");
        if (!said.insert(setting).second) throw Failure("setting " + cells[0] + " stands in an earlier line");
        if (setting == Setting::SettingsCount) throw Failure("setting 18 follows from the settings files");
        if (namesDatabase(setting) && !cells[1].isEmpty()) checkDatabase(setting, cells[1], settings);
        if (!cells[1].isEmpty()) checkForm(setting, cells[1]);
        settings[setting] = fitting(cells[1], 100);
    });
    std::erase_if(settings, [](const auto &entry) { return entry.second.isEmpty(); });

    using enum Setting; // what a clinic may do without; the programs open any other database unasked
    static const std::set spared{LabDb, XrayDb, PhysicDb, XRayYbDb, PsDb};
    for (int n = 1; n <= 500; ++n)
        if (const Setting database{n};
            namesDatabase(database) && !spared.contains(database) && !settings.contains(database))
            throw Failure(QString("%1: setting %2 must name a database").arg(file).arg(n));
    return settings;
}

// settings.txt and setup.mdb are the first department's, settings2.txt and setup2.mdb the second's.
static QString ofDepartment(const QString &stem, qsizetype index, const char *extension)
{
    return stem + (index ? QString::number(index + 1) : "") + extension;
}

// A patient's visit has the same key in every department. In a shared file the dentist's would replace the
// physician's, and what one of them claims would be claimed by both.
static void checkApart(const QString &file, const SettingTexts &settings, const QList<SettingTexts> &others)
{
    using enum Setting;
    for (Setting own : {ListDb, ChartDb, AskMasterDb, ErrDb, ClaimsFolder, PsDb, DayAskDb, MonthDb})
        for (const SettingTexts &other : others)
            if (settings.contains(own) && other.contains(own) && sameText(settings.at(own), other.at(own)))
                throw Failure(QString("%1: setting %2 must be a department's own, and '%3' is another's")
                                  .arg(file)
                                  .arg(int(own))
                                  .arg(settings.at(own)));
}

static QList<SettingTexts> readDepartments(const QString &data)
{
    const int mostDepartments = 10;
    QList<SettingTexts> departments{readSettings(data + "/settings.txt")};
    const auto next = [&] { return ofDepartment(data + "/settings", departments.size(), ".txt"); };
    while (departments.size() < mostDepartments && QFile::exists(next())) {
        const SettingTexts settings = readSettings(next(), departments.first());
        checkApart(next(), settings, departments);
        departments += settings;
    }
    for (qsizetype index = departments.size(); index < mostDepartments; ++index)
        for (const QString &file : {ofDepartment(data + "/settings", index, ".txt"),
                                    ofDepartment(data + "/routines", index, ".tsv")})
            if (QFile::exists(file)) throw Failure(file + ": there is no " + next());
    for (SettingTexts &settings : departments)
        settings[Setting::SettingsCount] = QString::number(departments.size());
    return departments;
}

static QString asStored(Setting setting, const QString &text)
{
    using enum Setting;
    const bool isSecret =
        setting == ChartPassword || setting == ReceptionPassword || setting == LedgerPassword;
    return isSecret ? hashedPassword(text) : text;
}

static void createSettings(const QString &path, const SettingTexts &settings)
{
    const Database database = inHaste(Database::create(path));
    Transaction step(database);
    createPlainTables(database, settingsDb);
    for (const auto &[setting, text] : settings)
        database.run("insert into {setup} (Code, Nm) values (?, ?)", {int(setting), asStored(setting, text)});
    step.commit();
}

// ---- databases and folders

static void createDatabase(const QString &path, Setting setting)
{
    if (QFile::exists(Paths::database(path))) return; // departments share it
    const Database database = inHaste(Database::create(path));
    Transaction step(database);
    if (recordTables.contains(setting)) recordTables.at(setting)(database);
    createPlainTables(database, setting);
    step.commit();
}

static void createWhatTheyName(const SettingTexts &settings)
{
    using enum Setting;
    static const std::set folders{PictureFolder, DiskClaimFolder, EdiFolder,
                                  ClaimsFolder,  BackupFolderOdd, BackupFolderEven,
                                  EdiSendFolder, UsageFolder,     MessageFolder};
    for (const auto &[setting, path] : settings) {
        if (folders.contains(setting) && isInClinic(path)) QDir().mkpath(Paths::real(path));
        if (namesDatabase(setting)) createDatabase(path, setting);
        // Refunds are noted in a month's file of their own, beside the review's errors.
        if (setting == ErrDb) createDatabase(path + "Han", setting);
    }
}

// ---- files

// The programs keep their text files in the Korean code page.
static void copyTexts(const QString &from, const QString &to)
{
    for (const QFileInfo &entry : QDir(from).entryInfoList(QDir::AllEntries | QDir::NoDotAndDotDot)) {
        const QString target = to + '/' + entry.fileName();
        if (entry.isDir()) {
            copyTexts(entry.filePath(), target);
            continue;
        }
        QStringList texts;
        for (const DataLine &line : allLines(entry.filePath())) texts += line.text;
        if (!writeLines(target, texts)) throw Failure(target + " can't be written");
    }
}

// Its own files replace those that every workstation gets, and its own settings the departments'.
static void layWorkstation(const QFileInfo &own, const QString &data, QList<SettingTexts> departments)
{
    const QString folder = Paths::drives() + '/' + own.fileName(), file = own.filePath() + "/settings.txt";
    if (own.fileName().size() == 1) throw Failure(own.filePath() + ": a single letter names a drive");
    copyTexts(data + "/program", folder);
    copyTexts(own.filePath(), folder);
    QFile::remove(folder + "/settings.txt");
    if (IniFile(folder + "/workstation.ini").value("Files", "Drives").isEmpty())
        throw Failure(own.filePath() + "/workstation.ini: without [Files] Drives=.. no database is found; it "
                                       "replaces program/workstation.ini whole");
    for (qsizetype index = 0; index < departments.size(); ++index) {
        SettingTexts &settings = departments[index];
        settings[Setting::ComputerName] = own.fileName(); // where its messages are dropped
        if (QFile::exists(file)) settings = readSettings(file, settings);
        checkApart(file, settings, departments.first(index));
        createWhatTheyName(settings);
        createSettings(ofDepartment(folder + "/setup", index, ".mdb"), settings);
    }
}

static void fillDatabases(const QString &data, const QList<SettingTexts> &departments)
{
    QStringList databases;
    for (const SettingTexts &settings : departments)
        for (const auto &[setting, path] : settings)
            if (namesDatabase(setting)) databases += path;
    fillTables(data + "/tables", databases);
    fillTables(data + "/patients", databases);

    QStringList masters;
    for (qsizetype index = 0; index < departments.size(); ++index) {
        const SettingTexts &settings = departments[index];
        if (const QString &master = settings.at(Setting::MediDb);
            !masters.contains(master, Qt::CaseInsensitive)) {
            fillMaster(data + "/items.tsv", data + "/rates.tsv", settings);
            masters += master;
        }
        if (const QString file = ofDepartment(data + "/routines", index, ".tsv"); QFile::exists(file))
            fillRoutines(file, settings);
    }
}

static void layClinic(const QString &data, const QString &clinic, bool withVisits)
{
    Paths::setDrives(clinic);
    Settings::set(std::vector<Class_Setup>(1)); // records ask for options
    const QList<SettingTexts> departments = readDepartments(data);
    const QFileInfoList workstations =
        QDir(data + "/workstations").entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot);
    if (workstations.isEmpty()) throw Failure(data + "/workstations: expected a folder for each workstation");

    for (const SettingTexts &settings : departments) createWhatTheyName(settings);
    fillDatabases(data, departments);
    copyTexts(data + "/files", QFileInfo(Paths::database(departments.first().at(Setting::PersonDb))).path());
    if (QFile::exists(data + "/camera"))
        std::filesystem::copy((data + "/camera").toStdU16String(), (clinic + "/camera").toStdU16String());
    for (const QFileInfo &workstation : workstations) layWorkstation(workstation, data, departments);

    if (!withVisits) return;
    Paths::setProgramFolder(clinic + '/' + workstations.first().fileName());
    if (!Settings::load()) throw Failure("the new settings can't be read");
    playVisits(dataLines(data + "/visits.tsv"));
}

// Under another name until it is complete, so that nobody works in half a clinic.
static void layWhole(const QString &data, const QString &clinic, bool withVisits)
{
    if (QFile::exists(clinic) &&
        !QDir(clinic).isEmpty(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot))
        throw Failure(clinic + " is already there");
    QDir().mkpath(QFileInfo(clinic).path());
    const QTemporaryDir beside(clinic + ".unfinished-XXXXXX");
    if (!beside.isValid()) throw Failure(QFileInfo(clinic).path() + ": " + beside.errorString());
    const QString unfinished = beside.filePath("clinic"); // a temporary folder is its owner's alone
    layClinic(data, unfinished, withVisits);
    QDir().rmdir(clinic);
    if (!QDir().rename(unfinished, clinic)) throw Failure(clinic + " can't be replaced: name a new folder");
}

int main(int argc, char **argv)
{
    QCoreApplication app(argc, argv);
    QStringList arguments = app.arguments();
    const bool withVisits = arguments.removeOne("--visits");
    if (arguments.size() < 3 || arguments.size() > 4 || arguments[1].startsWith('-')) {
        std::fputs("lay_clinic [--visits] DATA CLINIC [YYYYMMDD]\n", stderr);
        return 2;
    }
    try {
        if (arguments.size() > 3)
            Clock::setNow(QDateTime(QDate::fromString(dayText(arguments[3]), "yyyyMMdd"), QTime(9, 0)));
        layWhole(QDir::cleanPath(arguments[1]), QDir(arguments[2]).absolutePath(), withVisits);
    } catch (const std::exception &error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
