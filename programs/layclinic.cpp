// lay_clinic DATA CLINIC [YYYYMMDD]
//
// Lays out a new clinic in the folder CLINIC: every database with its tables, filled from the texts in DATA
// (clinic/README.md), and a program folder for each workstation. The date is the clinic's today, for what
// lies ahead of it: appointments.

#include "fee/asks.h"
#include "fee/slip.h"
#include "foundation/layouts.h"
#include "foundation/list.h"
#include "foundation/masters.h"
#include "foundation/person.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/linefile.h"
#include "platform/paths.h"

#include <QCoreApplication>
#include <QDir>
#include <QRegularExpression>
#include <cstdio>
#include <map>

template <class... Classes> static void createTables(const Database &database)
{
    (Classes().createTable(database), ...);
}

// The record classes whose tables a database holds, by the setting that names it. It may hold plain tables
// too.
static const std::map<int, void (*)(const Database &)> recordTables{
    {21, createTables<Class_JoHap>},
    {22, createTables<Class_Disease>},
    {23, createTables<Class_Medi>},
    {26, createTables<Class_Person>},
    {27, createTables<Class_Reserve>},
    {28, createTables<Class_List>},
    {30, createTables<SlipRow, Class_ChtDisease>},
    {34, createTables<SlipRow, Class_ChtDisease>}, // routines, kept as visits are
    {351, createTables<Class_Asks, AskLine, AskDisease>},
    {352, createTables<Class_Month>},
    {353, createTables<Class_Medi>},
    {356, createTables<Class_List>},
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

using Texts = std::map<int, QString>;

// "number <tab> value <tab> # what it means"
static void readSettings(const QString &name, Texts &settings)
{
    for (const QString &line : linesOf(name))
        if (!line.startsWith('#')) settings[line.section('\t', 0, 0).toInt()] = line.section('\t', 1, 1);
}

static void createSettings(const QString &path, const Texts &settings)
{
    const Database database = inHaste(Database::create(path));
    Transaction step(database);
    createPlainTables(database, 0);
    for (const auto &[number, text] : settings)
        database.run("insert into {setup} (Code, Nm) values (?, ?)", {number, text});
    step.commit();
}

// ---- databases

static void createDatabase(const QString &path, int setting)
{
    const Database database = inHaste(Database::create(path));
    Transaction step(database);
    if (recordTables.contains(setting)) recordTables.at(setting)(database);
    createPlainTables(database, setting);
    step.commit();
}

static void createDatabases(const Texts &settings)
{
    for (const auto &[number, path] : settings) {
        const bool names = recordTables.contains(number) || hasPlainTables(number);
        if (!names || path.isEmpty() || QFile::exists(Paths::database(path))) continue;
        createDatabase(path, number);
        // Refunds are noted in a month's file of their own, beside the review's errors.
        if (number == 36) createDatabase(path + "Han", number);
    }
}

// ---- what they hold

// "{+3}" is the third opening day from today, "{0}" today.
static QString withDates(QString text)
{
    static const QRegularExpression relative("\\{([+-]?\\d+)\\}");
    for (auto match = relative.match(text); match.hasMatch(); match = relative.match(text)) {
        QDate day = Clock::today();
        const int days = match.captured(1).toInt();
        for (int left = qAbs(days); left > 0;) {
            day = day.addDays(days > 0 ? 1 : -1);
            if (day.dayOfWeek() != Qt::Sunday) --left;
        }
        text.replace(match.capturedStart(), match.capturedLength(), day.toString("yyyyMMdd"));
    }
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

static void layClinic(const QString &data, const QString &clinic)
{
    Paths::setDrives(clinic);
    Texts settings;
    readSettings(data + "/settings.txt", settings);
    Texts dental = settings; // what its own file doesn't say is the clinic's
    readSettings(data + "/settings2.txt", dental);

    copyTexts(data + "/files", Paths::real("C:\\Clinic"));
    createDatabases(settings);
    createDatabases(dental);
    for (const QFileInfo &file : QDir(data + "/tables").entryInfoList({"*.tsv"}))
        fillTable("C:\\Clinic", file);

    copyTexts(data + "/programs", clinic);
    for (const QString &program : QDir(data + "/programs").entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        createSettings(clinic + '/' + program + "/setup.mdb", settings);
        createSettings(clinic + '/' + program + "/setup2.mdb", dental);
    }
}

int main(int argc, char **argv)
{
    QCoreApplication app(argc, argv);
    const QStringList arguments = app.arguments();
    if (arguments.size() < 3) {
        std::fputs("lay_clinic DATA CLINIC [YYYYMMDD]\n", stderr);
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
    } catch (const std::exception &error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return QDir().rename(unfinished, clinic) ? 0 : 1;
}
