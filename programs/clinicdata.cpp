#include "programs/clinicdata.h"

#include "fee/schedule.h"
#include "fee/slip.h"
#include "foundation/codes.h"
#include "foundation/records/masters.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/paths.h"
#include "platform/sametext.h"
#include "programs/datafile.h"
#include "programs/samplevisits.h"

#include <QDir>
#include <QRegularExpression>
#include <sqlite3.h>

Database inHaste(const Database &database)
{
    database.run("pragma synchronous = off");
    return database;
}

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

static void addOnce(const QString &key, const std::function<void()> &add)
{
    try {
        add();
    } catch (const DbError &error) {
        if (error.number != SQLITE_CONSTRAINT) throw;
        throw Failure(QString("the key of '%1' stands in an earlier line").arg(key));
    }
}

// ---- tables as they are

static QString databaseCalled(const QString &name, const QStringList &databases)
{
    for (const QString &path : databases)
        if (sameText(QFileInfo(Paths::database(path)).completeBaseName(), name)) return path;
    throw Failure(QString("no setting names a database '%1'").arg(name));
}

// As the table declares them: "text(15)", "integer", "real".
static QStringList typesOf(const Database &database, const QString &table, const QStringList &columns)
{
    if (!database.hasTable(table)) throw Failure(QString("its database has no table '%1'").arg(table));
    QStringList known, types;
    for (Rows row = database.rows("select name from pragma_table_info(?)", {table}); row.next();)
        known += row.text(0);
    for (const QString &column : columns) {
        Rows row = database.rows("select lower(type) from pragma_table_info(?) where name = ? collate nocase",
                                 {table, column});
        if (!row.next())
            throw Failure(QString("unknown column '%1'; there are %2").arg(column, known.join(' ')));
        if (columns.first(types.size()).contains(column, Qt::CaseInsensitive))
            throw Failure(QString("column '%1' is named twice").arg(column));
        types += row.text(0);
    }
    return types;
}

static Value valueOf(const QString &text, const QString &type)
{
    if (const int width = int(leadingNumber(type.section('(', 1))))
        return text.isEmpty() ? " " : fitting(text, width);
    if (text.isEmpty()) return 0;
    return type == "real" ? Value(anyNumber(text)) : Value(wholeNumber(text));
}

using Cells = QMap<QString, QString>; // a line's, by its columns in small letters

// What is wrong with a patient shows weeks later: nobody finds him, or his claim is returned.
static void checkPatient(const Cells &patient)
{
    const QString code = patient["code"];
    if (code.isEmpty() || patient["nm"].isEmpty())
        throw Failure("a patient needs a chart number (Code) and a name (Nm)");
    for (const QString &text : {code, patient["nm"]})
        if (text[0].isSpace()) throw Failure(QString("'%1' begins with a blank").arg(text));
    if (!hasOnlyDigits(code)) // nothing else can be typed there
        throw Failure(QString("chart number '%1' has more than digits").arg(code));
    if (code[0] == '0') // who types it without finds nobody
        throw Failure(QString("chart number '%1' begins with 0: leave that out in all files").arg(code));
    for (const char *number : {"id", "pid"}) {
        const QString id = patient[number];
        if (!hasOnlyDigits(id)) throw Failure(QString("resident number '%1' has more than digits").arg(id));
        // Some programs keep the day of birth alone, or with the digit behind it. A spreadsheet drops zeros.
        if (id.size() > 7 && id.size() != 13)
            throw Failure(QString("resident number '%1' has %2 digits, not 13").arg(id).arg(id.size()));
    }
    if (const QString insurance = patient["gb1"]; !insurance.isEmpty())
        wholeNumber(insurance, InsuranceClass::GeneralOut, InsuranceClass::DutyIn);
    if (const QString special = patient["gb3"]; !special.isEmpty())
        wholeNumber(special, SpecialCase::None, SpecialCase::Veteran);
    if (patient["jk5"].isEmpty() && !patient["jh5"].isEmpty())
        throw Failure("an insurer (jh5) needs the day since when (jk5): no visit is claimed from him else");
    for (const char *day : {"ymd", "jk1", "jk2", "jk3", "jk4", "jk5"})
        if (const QString text = patient[day]; !text.isEmpty()) dayText(text);
    // When he was here last, or until when he has medicine, which is never given for longer.
    const QString latest = Clock::today().addMonths(6).toString("yyyyMMdd");
    for (const char *day : {"tn1", "tn2", "tn3", "tn4", "tn5"})
        if (const QString text = patient[day]; !text.isEmpty() && dayText(text) > latest)
            throw Failure(QString("%1 lies more than half a year ahead").arg(text));
}

static void fillTable(const QFileInfo &file, const QStringList &databases)
{
    const QStringList names = file.completeBaseName().split('.');
    QList<DataLine> lines = dataLines(file.filePath());
    if (lines.isEmpty()) return;
    const DataLine head = lines.takeFirst();
    const int count = int(head.text.trimmed().count('\t')) + 1;
    QString path;
    QStringList columns, types;
    head.with([&] {
        columns = head.fields(1, count);
        path = databaseCalled(names.first(), databases);
        types = typesOf(Database(path), names.last(), columns);
    });

    const Database database = inHaste(Database(path, Database::Shared));
    Transaction step(database);
    const QString insert = QString("insert into {%1} (\"%2\") values (%3)")
                               .arg(names.last(), columns.join("\", \""), QStringList(count, "?").join(", "));
    forEachLine(lines, [&](const DataLine &line) {
        const QStringList cells = line.fields(std::min(2, count), count);
        Cells named;
        for (int i = 0; i < count; ++i) named[columns[i].toLower()] = withDates(cells[i]);
        // A holiday in another spelling would never be found, and its surcharge never billed.
        if (sameText(names.last(), "holiday")) dayText(named["key"]);
        if (sameText(names.last(), "person")) checkPatient(named);
        Values values;
        for (int i = 0; i < count; ++i) values += valueOf(named[columns[i].toLower()], types[i]);
        addOnce(named.value("key", named.value("code", cells.first())),
                [&] { database.run(insert, values); });
    });
    step.commit();
}

void fillTables(const QString &folder, const QStringList &databases)
{
    for (const QFileInfo &file : QDir(folder).entryInfoList(QDir::Files)) {
        if (file.fileName().endsWith('~')) continue; // an editor's copy
        if (!sameText(file.suffix(), "tsv"))
            throw Failure(file.filePath() + ": a table's file is called *.tsv");
        fillTable(file, databases);
    }
}

// ---- what has a form of its own, for people to read

static void put(Text &cell, const QString &text) { cell = fitting(text, cell.width()); }

// "20260101 812/0/1140; 20000701 905/0/1270 A11602011": from a day on material/procedure/general/industrial
// accident/car insurance, and the claim code where it was another. The newest one is revision 5.
static void putPrices(Class_Medi &item, const QString &prices, const QString &claimCode)
{
    int n = 5;
    for (const QString &revision : partsOf(withDates(prices), ";", 1, 5)) {
        const QStringList parts = partsOf(revision, " ", 2, 3), price = partsOf(parts[1], "/", 1, 5);
        put(item.Rec_Jk(n), dayText(parts[0]));
        if (n < 5 && parts[0] >= item.Rec_Jk(n + 1).text())
            throw Failure(QString("the price of %1 must be older than the one before it").arg(parts[0]));
        put(item.Rec_YCode(n), parts.value(2, claimCode));
        Family<Single, 5> *const kinds[] = {&item.Rec_Price1, &item.Rec_Price2, &item.Rec_Price3,
                                            &item.Rec_Price4, &item.Rec_Price5};
        for (qsizetype kind = 0; kind < price.size(); ++kind)
            (*kinds[kind])(n) = float(anyNumber(price[kind]));
        --n;
    }
}

// "99 3 3 31023; 12 2": up to an age the dose of a day, the days and the usage.
static void putDoses(Class_Medi &item, const QString &doses)
{
    int n = 1;
    for (const QString &slot : partsOf(doses, ";", 0, 5)) {
        const QStringList parts = partsOf(slot, " ", 2, 4);
        for (const QString &number : parts.mid(0, 3)) anyNumber(number);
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
    for (const QString &text : partsOf(list, ",", 0, 5)) put(texts(n++), text);
}

static Class_Medi itemOf(const DataLine &line)
{
    const QStringList cells = line.fields(6, 11), classes = partsOf(cells[1], "/", 4, 4);
    if (cells[0].isEmpty()) throw Failure("an item needs a code");
    Class_Medi item;
    put(item.Rec_Code, cells[0]);
    // No claim has a place for an item of another class.
    static const int last[]{ItemClass::DispensingNote, FeeModifier::AlwaysOutside, ReceiptGroup::Other,
                            PriceType::GeneralMaterial};
    for (int i = 1; i <= 4; ++i) item.Rec_Br(i) = wholeNumber(classes[i - 1], 0, last[i - 1]);
    putPrices(item, cells[5], cells[2]);
    // Its fee rule adds the general price to the others, and won aren't points.
    const bool isScoredXray = item.Rec_Br(Class_Medi::Class) == ItemClass::SpecialXray &&
                              item.Rec_Br(Class_Medi::Type) == PriceType::Fee;
    for (int n = 1; n <= 5 && isScoredXray; ++n)
        if (item.Rec_Price3(n) != 0) throw Failure("a scored item of class 37 has no general price");
    for (int n = 5; n >= 1 && !item.Rec_Jk(n)->isEmpty(); --n) {
        put(item.Rec_Nmk(n), cells[3]);
        put(item.Rec_Nme(n), cells[4]);
    }
    putDoses(item, cells[6]);
    put(item.Rec_Unit, cells[7]);
    putEach(item.Rec_PCode, cells[8]);
    putEach(item.Rec_DCode, cells[9]);
    item.Rec_Tn(Class_Medi::OwnCode) = cells[10].isEmpty() ? 0 : wholeNumber(cells[10]);
    return item;
}

static Class_Medi rateOf(const DataLine &line)
{
    const QStringList cells = line.fields(2, 3);
    Class_Medi rate;
    rate.Rec_Code = QString("zx%1").arg(wholeNumber(cells[0], 1, 120));
    // No item: searches by class pass it over.
    rate.Rec_Br(Class_Medi::Class) = rate.Rec_Br(Class_Medi::Type) = -1;
    putPrices(rate, cells[1], {});
    return rate;
}

void fillMaster(const QString &items, const QString &rates, const SettingTexts &settings)
{
    const Database medi = inHaste(Database(settings.at(Setting::MediDb), Database::Shared));
    Transaction step(medi);
    const auto add = [&](const Class_Medi &item) { addOnce(item.Rec_Code, [&] { item.add(medi); }); };
    forEachLine(items, [&](const DataLine &line) { add(itemOf(line)); });
    QMap<int, qsizetype> given; // how many prices each has from its newest day on
    forEachLine(rates, [&](const DataLine &line) {
        add(rateOf(line));
        const QStringList cells = line.fields(2, 3);
        given[wholeNumber(cells[0])] = cells[1].section(';', 0, 0).count('/') + 1;
    });
    for (const auto &[first, last, prices] : ratesInUse)
        for (int number = first; number <= last; ++number)
            if (given.value(number) < prices)
                throw Failure(QString("%1: rate %2 %3")
                                  .arg(rates)
                                  .arg(number)
                                  .arg(given.contains(number) ? "has no second price" : "is missing"));
    step.commit();
}

// ---- routines

// A department's order is -X0101: group 01, item 01.
static QString nameOfDepartmentOrder(const QString &code, const SettingTexts &settings)
{
    static const QMap<QString, Setting> boards{
        {"-L", Setting::LabDb}, {"-X", Setting::XrayDb}, {"-P", Setting::PhysicDb}};
    if (boards.contains(code.left(2)) && settings.contains(boards[code.left(2)])) {
        const Database board(settings.at(boards[code.left(2)]));
        Rows row =
            board.rows("select nm from {lab_setup} where g = ? and no = ?", {code.mid(2, 2), code.mid(4)});
        if (row.next()) return row.text(0);
    }
    throw Failure(QString("'%1' is no order of a department").arg(code));
}

// "AAP5 3 3 31023": dose of a day, days and usage.
static SlipLine orderOf(const QString &text, const SettingTexts &settings)
{
    const QStringList parts = partsOf(text, " ", 3, 4);
    const bool isDepartments = parts[0].startsWith('-');
    Class_Medi item;
    item.ChkYmd = Clock::ymd();
    if (!isDepartments && !item.load(Database(settings.at(Setting::MediDb)), {parts[0]}))
        throw Failure(QString("'%1' is no item").arg(parts[0]));
    return {parts[0],
            isDepartments ? nameOfDepartmentOrder(parts[0], settings) : item.Nmk_Ok,
            float(anyNumber(parts[1])),
            float(anyNumber(parts[2])),
            fitting(parts.value(3), SlipRow().Rec_Yb(1).width()),
            0,
            item.Rec_Br(Class_Medi::Class)};
}

static Class_ChtDisease diagnosesOf(const QString &routine, const QString &codes,
                                    const SettingTexts &settings)
{
    const Database diseases(settings.at(Setting::DisDb));
    Class_ChtDisease diagnoses;
    put(diagnoses.Rec_Code, routine);
    diagnoses.Rec_Key = routine;
    diagnoses.Rec_Sw = "01";
    int n = 1;
    for (const QString &code : partsOf(codes, " ", 0, Class_ChtDisease::most)) {
        Class_Disease disease;
        if (!disease.load(diseases, {code})) throw Failure(QString("'%1' is no diagnosis").arg(code));
        diagnoses.Rec_Codes(n) = code;
        diagnoses.Rec_Nm(n) = disease.Rec_Nmk;
        diagnoses.Rec_Kwa(n++) = disease.Rec_Kwa;
    }
    return diagnoses;
}

void fillRoutines(const QString &file, const SettingTexts &settings)
{
    const Database routines = inHaste(Database(settings.at(Setting::RoutineDb), Database::Shared));
    Transaction step(routines);
    forEachLine(file, [&](const DataLine &line) {
        const QStringList cells = line.fields(6, 6);
        const Class_ChtDisease diagnoses = diagnosesOf(cells[0], cells[3], settings);
        addOnce(cells[0], [&] { diagnoses.add(routines); });

        Class_Slip slip;
        slip.Rt_Insert = true;
        slip.Head.Rec_Key = cells[0];
        put(slip.Head.Rec_Tt(SlipRow::RoutineGroup), cells[1]);
        put(slip.Head.Rec_DefDay, cells[2]);
        for (const QString &text : partsOf(cells[4], ";", 0, SlipRow::lines))
            slip.Lines.emplace_back().Rec_Nms = fitting(text, slip.Head.Rec_Nms(1).width());
        for (const QString &order : partsOf(cells[5], ";", 1, SlipRow::lines - int(slip.Lines.size())))
            slip.Lines += orderOf(order, settings);
        slip.store(routines);
    });
    step.commit();
}
