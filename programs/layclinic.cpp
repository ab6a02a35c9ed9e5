// lay_clinic [--visits] DATA CLINIC [YYYYMMDD]
//
// Lays out a new clinic in the folder CLINIC: every database with its tables, filled from the texts in DATA
// (clinic/ of the source), and a program folder for each workstation. The date is the clinic's today, for
// what lies ahead of it, appointments, and with --visits for the months of visits that lie behind it.

#include "claims/master/master.h"
#include "exams/pictures.h"
#include "fee/asks.h"
#include "fee/month/errorlog.h"
#include "fee/slip.h"
#include "foundation/plaintables.h"
#include "foundation/records/admission.h"
#include "foundation/records/capture.h"
#include "foundation/records/list.h"
#include "foundation/records/masters.h"
#include "foundation/records/person.h"
#include "foundation/settings.h"
#include "payment/deposit.h"
#include "payment/receipts/receiptstore.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/linefile.h"
#include "platform/paths.h"
#include "programs/samplevisits.h"
#include "visit/departments/labrecord.h"
#include "visit/records/measurement.h"
#include "visit/saving/prescription.h"

#include <QCoreApplication>
#include <QDir>
#include <QRegularExpression>
#include <cstdio>
#include <filesystem>
#include <map>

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

static QStringList linesOf(const QString &name)
{
    QFile file(name);
    if (!file.open(QFile::ReadOnly | QFile::Text))
        throw DbError(DbError::Missing, name + ": " + file.errorString());
    return QString::fromUtf8(file.readAll()).split('\n', Qt::SkipEmptyParts);
}

// A crash leaves an unfinished clinic that nobody uses, so nothing waits for the disk.
static Database inHaste(const Database &database)
{
    database.run("pragma synchronous = off");
    return database;
}

// ---- settings

using Texts = std::map<Setting, QString>;

// "number <tab> value <tab> # what it means"
static void readSettings(const QString &name, Texts &settings)
{
    for (const QString &line : linesOf(name))
        if (!line.startsWith('#'))
            settings[Setting(line.section('\t', 0, 0).toInt())] = line.section('\t', 1, 1);
}

static void createSettings(const QString &path, const Texts &settings)
{
    const Database database = inHaste(Database::create(path));
    Transaction step(database);
    createPlainTables(database, settingsDb);
    for (const auto &[setting, text] : settings)
        database.run("insert into {setup} (Code, Nm) values (?, ?)", {int(setting), text});
    step.commit();
}

// ---- databases

static void createDatabase(const QString &path, Setting setting)
{
    const Database database = inHaste(Database::create(path));
    Transaction step(database);
    if (recordTables.contains(setting)) recordTables.at(setting)(database);
    createPlainTables(database, setting);
    step.commit();
}

static void createDatabases(const Texts &settings)
{
    for (const auto &[setting, path] : settings) {
        const bool names = recordTables.contains(setting) || hasPlainTables(setting);
        if (!names || path.isEmpty() || QFile::exists(Paths::database(path))) continue;
        createDatabase(path, setting);
        // Refunds are noted in a month's file of their own, beside the review's errors.
        if (setting == Setting::ErrDb) createDatabase(path + "Han", setting);
    }
}

// ---- what they hold

// "{+3}" is the third opening day from today, "{0}" today, "{-1/10}" the tenth of last month, "{-1/}" that
// month.
static QString dateOf(const QString &relative)
{
    if (relative.endsWith('/')) return dayOfMonth(relative + '1').toString("yyyyMM");
    return (relative.contains('/') ? dayOfMonth(relative) : openingDay(relative.toInt()))
        .toString("yyyyMMdd");
}

static QString withDates(QString text)
{
    static const QRegularExpression relative("\\{([+-]?[\\d/]+)\\}");
    for (auto match = relative.match(text); match.hasMatch(); match = relative.match(text))
        text.replace(match.capturedStart(), match.capturedLength(), dateOf(match.captured(1)));
    return text;
}

// person.tsv fills table person of PERSON, routine.slip.tsv table slip of ROUTINE. Its first line names the
// columns.
static void fillTable(const QString &folder, const QFileInfo &file)
{
    const QStringList names = file.completeBaseName().split('.');
    const Database database = inHaste(Database(folder + '\\' + names.first(), Database::Shared));
    Transaction step(database);

    std::map<QString, int> widths;
    for (Rows row = database.rows("select lower(name), type from pragma_table_info(?)", {names.last()});
         row.next();)
        widths[row.text(0)] = int(leadingNumber(row.text(1).section('(', 1)));

    const QStringList lines = linesOf(file.filePath());
    const QStringList columns = lines.first().split('\t');
    const QString marks = QStringList(columns.size(), "?").join(", ");
    const QString insert =
        QString("insert into {%1} (\"%2\") values (%3)").arg(names.last(), columns.join("\", \""), marks);
    for (const QString &line : lines.mid(1)) {
        const QStringList cells = withDates(line).split('\t');
        Values values;
        for (qsizetype i = 0; i < columns.size(); ++i) {
            const QString text = cells.value(i);
            const int width = widths[columns[i].toLower()];
            if (width && ByteLen(text) > width)
                throw DbError(1, QString("%1: '%2' is longer than %3").arg(file.fileName(), text).arg(width));
            values += text.isEmpty() ? width ? Value(" ") : Value(0) : Value(text);
        }
        database.run(insert, values);
    }
    step.commit();
}

// ---- what has a form of its own, for people to read

static void put(Text &cell, const QString &text)
{
    cell = text;
    if (cell != text) throw DbError(1, QString("'%1' is longer than %2").arg(text).arg(cell.width()));
}

// "20260101 812/0/1140; 20000701 905/0/1270 A11602011": from a day on material/procedure/general/industrial
// accident/car insurance, and the claim code where it was another. The newest one is revision 5.
static void putPrices(Class_Medi &item, const QString &prices, const QString &claimCode)
{
    int n = 5;
    for (const QString &revision : prices.split("; ")) {
        const QStringList parts = revision.split(' ');
        const QStringList price = parts[1].split('/');
        put(item.Rec_Jk(n), parts[0]);
        put(item.Rec_YCode(n), parts.value(2, claimCode));
        Family<Single, 5> *const kinds[] = {&item.Rec_Price1, &item.Rec_Price2, &item.Rec_Price3,
                                            &item.Rec_Price4, &item.Rec_Price5};
        for (qsizetype kind = 0; kind < price.size(); ++kind) (*kinds[kind])(n) = price[kind].toFloat();
        --n;
    }
}

// "99 3 3 31023; 12 2": up to an age the dose of a day, the days and the usage.
static void putDoses(Class_Medi &item, const QString &doses)
{
    int n = 1;
    for (const QString &slot : doses.split("; ", Qt::SkipEmptyParts)) {
        const QStringList parts = slot.split(' ');
        put(item.Rec_Age(n), parts.value(0));
        put(item.Rec_Dos(n), parts.value(1));
        put(item.Rec_Day(n), parts.value(2));
        put(item.Rec_Jg(n), parts.value(3));
        ++n;
    }
}

static void putEach(Family<Text, 5> &texts, const QString &list)
{
    int n = 1;
    for (const QString &text : list.split(',', Qt::SkipEmptyParts)) put(texts(n++), text);
}

static void fillItems(const QString &name, const Database &medi)
{
    for (const QString &line : linesOf(name)) {
        if (line.startsWith('#')) continue;
        const QStringList cells = line.split('\t');
        const QStringList classes = cells[1].split('/');
        Class_Medi item;
        put(item.Rec_Code, cells[0]);
        for (int i = 1; i <= 4; ++i) item.Rec_Br(i) = classes[i - 1].toInt();
        putPrices(item, withDates(cells[5]), cells[2]);
        for (int n = 5; n >= 1 && !item.Rec_Jk(n)->isEmpty(); --n) {
            put(item.Rec_Nmk(n), cells[3]);
            put(item.Rec_Nme(n), cells[4]);
        }
        putDoses(item, cells.value(6));
        put(item.Rec_Unit, cells.value(7));
        putEach(item.Rec_PCode, cells.value(8));
        putEach(item.Rec_DCode, cells.value(9));
        item.Rec_Tn(Class_Medi::OwnCode) = cells.value(10).toInt();
        item.add(medi);
    }
}

static void fillRates(const QString &name, const Database &medi)
{
    for (const QString &line : linesOf(name)) {
        if (line.startsWith('#')) continue;
        Class_Medi rate;
        put(rate.Rec_Code, "zx" + line.section('\t', 0, 0));
        rate.Rec_Br(Class_Medi::Class) = rate.Rec_Br(Class_Medi::Type) =
            -1; // no item: searches by class pass it over
        putPrices(rate, line.section('\t', 1, 1), {});
        rate.add(medi);
    }
}

// The name that a routine keeps for an order. A department's order is -X0101: group 01, item 01.
static QString nameOf(const QString &code, const Class_Medi &item, const Texts &settings)
{
    if (!code.startsWith('-')) return item.Nmk_Ok;
    const Database board(settings.at(code[1] == 'L'   ? Setting::LabDb
                                     : code[1] == 'X' ? Setting::XrayDb
                                                      : Setting::PhysicDb));
    Rows row =
        board.rows("select nm from {lab_setup} where g = ? and no = ?", {code.mid(2, 2), code.mid(4, 2)});
    if (!row.next()) throw DbError(1, code + " is no order of its department");
    return row.text(0);
}

static void fillRoutines(const QString &name, const Texts &settings)
{
    const Database routines = inHaste(Database(settings.at(Setting::RoutineDb), Database::Shared));
    const Database medi(settings.at(Setting::MediDb)), diseases(settings.at(Setting::DisDb));
    Transaction step(routines);
    for (const QString &line : linesOf(name)) {
        if (line.startsWith('#')) continue;
        const QStringList cells = line.split('\t');

        Class_Slip slip;
        slip.Rt_Insert = true;
        slip.Head.Rec_Key = cells[0];
        slip.Head.Rec_Tt(SlipRow::RoutineGroup) = cells[1];
        slip.Head.Rec_DefDay = cells[2];
        for (const QString &text : cells[4].split("; ", Qt::SkipEmptyParts))
            slip.Lines.emplace_back().Rec_Nms = text;
        for (const QString &order : cells[5].split("; ")) {
            const QStringList parts = order.split(' ');
            Class_Medi item;
            item.ChkYmd = Clock::ymd();
            if (!parts[0].startsWith('-') && !item.load(medi, {parts[0]}))
                throw DbError(1, QString("%1 orders %2, which is no item").arg(cells[0], parts[0]));
            slip.Lines += SlipLine{parts[0],
                                   nameOf(parts[0], item, settings),
                                   parts[1].toFloat(),
                                   parts[2].toFloat(),
                                   parts.value(3),
                                   0,
                                   item.Rec_Br(Class_Medi::Class)};
        }
        slip.store(routines);

        Class_ChtDisease diagnoses;
        diagnoses.Rec_Key = diagnoses.Rec_Code = cells[0];
        diagnoses.Rec_Sw = "01";
        int n = 1;
        for (const QString &code : cells[3].split(' ')) {
            Class_Disease disease;
            if (!disease.load(diseases, {code})) throw DbError(1, QString("%1 is no diagnosis").arg(code));
            diagnoses.Rec_Codes(n) = code;
            diagnoses.Rec_Nm(n) = disease.Rec_Nmk;
            diagnoses.Rec_Kwa(n++) = disease.Rec_Kwa;
        }
        diagnoses.store(routines);
    }
    step.commit();
}

// ---- files

// The programs keep their text files in the Korean code page.
static void copyTexts(const QString &from, const QString &to)
{
    QDir().mkpath(to);
    for (const QFileInfo &entry : QDir(from).entryInfoList(QDir::AllEntries | QDir::NoDotAndDotDot)) {
        const QString target = to + '/' + entry.fileName();
        if (entry.isDir())
            copyTexts(entry.filePath(), target);
        else if (!writeLines(target, linesOf(entry.filePath())))
            throw DbError(DbError::Missing, target);
    }
}

// Folders that settings name.
static const Setting folders[] = {Setting::PictureFolder, Setting::DiskClaimFolder, Setting::EdiFolder,
                                  Setting::ClaimsFolder,  Setting::BackupFolderOdd, Setting::BackupFolderEven,
                                  Setting::EdiSendFolder, Setting::UsageFolder,     Setting::MessageFolder};

static void layClinic(const QString &data, const QString &clinic)
{
    Paths::setDrives(clinic);
    Settings::set(std::vector<Class_Setup>(1)); // records ask for options
    Texts settings;
    readSettings(data + "/settings.txt", settings);
    Texts dental = settings; // what its own file doesn't say is the clinic's
    readSettings(data + "/settings2.txt", dental);

    copyTexts(data + "/files", Paths::real("C:\\Clinic"));
    std::filesystem::copy((data + "/camera").toStdU16String(), (clinic + "/camera").toStdU16String());
    for (const Texts *department : {&settings, &dental}) {
        for (Setting folder : folders) QDir().mkpath(Paths::real(department->at(folder)));
        createDatabases(*department);
    }

    for (const QFileInfo &file : QDir(data + "/tables").entryInfoList({"*.tsv"}))
        fillTable("C:\\Clinic", file);
    {
        const Database medi = inHaste(Database(settings.at(Setting::MediDb), Database::Shared));
        Transaction step(medi);
        fillItems(data + "/items.tsv", medi);
        fillRates(data + "/rates.tsv", medi);
        step.commit();
    }
    fillRoutines(data + "/routines.tsv", settings);
    fillRoutines(data + "/routines2.tsv", dental);

    for (const QFileInfo &program :
         QDir(data + "/programs").entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        const QString folder = clinic + '/' + program.fileName();
        copyTexts(program.filePath(), folder);
        copyTexts(data + "/program", folder);
        settings[Setting::ComputerName] = dental[Setting::ComputerName] =
            program.fileName(); // where its messages are dropped
        createSettings(folder + "/setup.mdb", settings);
        createSettings(folder + "/setup2.mdb", dental);
    }
}

static void fillVisits(const QString &name, const QString &clinic)
{
    Paths::setProgramFolder(clinic + "/chart");
    if (!Settings::load()) throw DbError(1, "the chart has no settings");
    playVisits(linesOf(name));
}

int main(int argc, char **argv)
{
    QCoreApplication app(argc, argv);
    QStringList arguments = app.arguments();
    const bool withVisits = arguments.removeOne("--visits");
    if (arguments.size() < 3) {
        std::fputs("lay_clinic [--visits] DATA CLINIC [YYYYMMDD]\n", stderr);
        return 2;
    }
    if (arguments.size() > 3)
        Clock::setNow(QDateTime(QDate::fromString(arguments[3], "yyyyMMdd"), QTime(9, 0)));
    const QString clinic = QDir(arguments[2]).absolutePath();
    if (QFile::exists(clinic)) {
        std::fprintf(stderr, "%s is already there\n", qPrintable(clinic));
        return 1;
    }
    // Under another name until it is complete, so that nobody works in half a clinic.
    const QString unfinished = clinic + ".new";
    QDir(unfinished).removeRecursively();
    try {
        layClinic(arguments[1], unfinished);
        if (withVisits) fillVisits(arguments[1] + "/visits.tsv", unfinished);
    } catch (const std::exception &error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return QDir().rename(unfinished, clinic) ? 0 : 1;
}
