#include "benchmark/largeclinic.h"

#include "chart/close/chartclose.h"
#include "foundation/messages/tests/stationlog.h"
#include "foundation/records/capture.h"
#include "foundation/records/usage.h"
#include "foundation/tests/sampleclinic.h"
#include "platform/paths.h"
#include "visit/entry.h"

#include <QCryptographicHash>
#include <cstdio>
#include <future>

// ---- the models

// What is typed for each kind of visit. Each has a patient of its own, who is numbered by its place here.
static const QList<QStringList> models{{"*LIPID"},
                                       {"*COLD"},
                                       {"*COLD", "DICL"},
                                       {"*TONS"},
                                       {"*BRON"},
                                       {"*AGE"},
                                       {"*GAST"},
                                       {"*HTN"},
                                       {"*DM"},
                                       {"*LBP"},
                                       {"*SHO"},
                                       {"*URTI"},
                                       {"J18.9", "WARD", "CEFT", "NS1L", "CRP", "AAP5"}};
static const int firstModel = 7770001, bloodTests = firstModel, wardDay = firstModel + int(models.size()) - 1;

static Class_Person samplePatient(const QString &chtNo)
{
    Class_Person patient;
    patient.load(Database(Settings::current().Path_Person), {chtNo});
    return patient;
}

static void playModels()
{
    const Class_Setup &setup = Settings::current();
    const StationLog station;
    LoadUsageTables();
    Database(setup.Path_IpInf, Database::Shared)
        .run("update {ipinf} set Code = ? where Code = 12460", {wardDay});
    for (int model = firstModel; model <= wardDay; ++model) {
        Class_Person patient = samplePatient("8540");
        patient.Rec_ChtNo = QString::number(model);
        if (model == wardDay) patient.Rec_Gb(Class_Person::Insurance) = InsuranceClass::InsuredIn;
        patient.add(Database(setup.Path_Person, Database::Shared));

        Visit visit = Visit::open(patient.Rec_ChtNo, Clock::ymd());
        for (const QString &code : models[model - firstModel])
            OrderEntry(visit).enter(visit.orders.nextFree(), OrderColumn::Code, code);
        ChartClose close(nullptr);
        if (const SaveResult saved = saveVisit(visit, close, {SaveRequest::Quick}); !saved.stored)
            throw Failure(saved.trouble);
    }
}

namespace
{
// Writes the clinic in one folder from the models in the folder at work.
class Builder
{
public:
    Builder(const LargeClinic &clinic, const QString &folder)
        : clinic_(clinic), folder_(folder), model_(samplePatient(QString::number(firstModel)))
    {
    }

    void build()
    {
        plan();
        std::vector<std::future<void>> parts;
        for (const auto part :
             {&Builder::charts, &Builder::claims, &Builder::prescriptions, &Builder::lists,
              &Builder::receipts, &Builder::departments, &Builder::patients, &Builder::masters})
            parts.push_back(std::async(std::launch::async, part, this));
        for (std::future<void> &part : parts) part.get();
    }

private:
    // ---- who came when

    void plan()
    {
        const Database plan = Database::create(plan_);
        Transaction step(plan);
        plan.run("create table patient (chtno text primary key, nm, id)");
        plan.run("create table visit (ymd, n, chtno, model, primary key (ymd, n)) without rowid");
        for (int number = -2; number < clinic_.patients; ++number) // the regular and the inpatient come first
            plan.run("insert into patient values (?, ?, ?)",
                     {chtNo(number), name(number + 2), id(number + 2)});

        // Those who come in a month come twice, for the same complaint.
        const int aMonth = 13 * clinic_.visitsADay;
        for (QDate day = firstDay_; day <= clinic_.today; day = day.addDays(1)) {
            int n = 0;
            const auto add = [&](const QString &chtNo, int model) {
                plan.run("insert into visit values (?, ?, ?, ?)",
                         {day.toString("yyyyMMdd"), ++n, chtNo, QString::number(model)});
            };
            if (day.day() == 7 && day < clinic_.today.addDays(-15)) add(clinic_.regular, bloodTests);
            if (day >= clinic_.admitted && day <= clinic_.discharged) add(clinic_.inpatient, wardDay);
            if (day.dayOfWeek() == Qt::Sunday) continue;
            const qint64 month = day.year() * 12 + day.month();
            while (n < (day == clinic_.today ? clinic_.visitsToday : clinic_.visitsADay)) {
                const int place = (day.day() * clinic_.visitsADay + n) % aMonth;
                add(chtNo(int((month * aMonth + place) * 7919 % clinic_.patients)),
                    firstModel + place % (wardDay - firstModel));
            }
        }
        plan.run("create view seen as select *, time('09:00', (n * 100) || ' seconds') as tme"
                 " from visit cross join patient using (chtno)");
        step.commit();
    }

    static QString chtNo(int number) { return QString::number(100000 + number); }

    static QString name(int number)
    {
        static const QString families = "김이박최정강조윤장임한오서신권황안송류",
                             syllables = "민서지현수영준우은하윤도연재진성경희미정호주아예선태동혜승";
        const qsizetype first = number / families.size();
        return QString(families[number % families.size()]) + syllables[first % syllables.size()] +
               syllables[first / syllables.size() % syllables.size()];
    }

    // All are of an age that pays as the models do.
    static QString id(int number)
    {
        const QString digits = QDate(1965, 1, 1).addDays(number % 12000).toString("yyMMdd") +
                               QString::number(200000 + number / 12000);
        int sum = 0;
        for (int i = 0; i < digits.size(); ++i) sum += digits[i].digitValue() * (2 + i % 8);
        return digits + QString::number((11 - sum % 11) % 10);
    }

    // ---- copying

    // "CHART2603", of the new clinic. A crash leaves one that nobody uses, so nothing waits for the disk.
    Database open(const QString &name) const
    {
        const Database database(folder_ + "/c/Clinic/" + name, Database::Shared);
        for (const char *pragma : {"synchronous = off", "journal_mode = off", "cache_size = -100000"})
            database.run(QString("pragma ") + pragma);
        database.run("attach ? as plan", {plan_});
        return database;
    }
    Database open(const QString &name, const QString &models) const
    {
        const Database database = open(name);
        database.run("attach ? as models", {Paths::database("C:\\Clinic\\" + models)});
        return database;
    }

    using Changes = QMap<QString, QString>; // SQL for a column, by its name in small letters

    // `from` joins the visits or patients v with their models' rows m. Wherever these name the model's
    // patient or day, the copy names its own.
    void copy(const Database &database, const QString &table, const QString &from,
              const Changes &changes = {}) const
    {
        const struct {
            QString sign, was, becomes;
        } names[] = {{QString::number(firstModel).left(5), "v.model", "v.chtno"},
                     {model_.Rec_Name, {}, "v.nm"},
                     {model_.Rec_Id, {}, "v.id"},
                     {clinic_.today.toString("yyyyMMdd"), {}, "v.ymd"},
                     {clinic_.today.toString(Qt::ISODate),
                      {},
                      "substr(v.ymd, 1, 4) || '-' || substr(v.ymd, 5, 2) || '-' || substr(v.ymd, 7)"}};
        QStringList values;
        for (const QString &column : columnsOf(database, table)) {
            QString value = "m.[" + column + ']';
            const QString holds = QString("select 1 from models.%1 m where instr(%2, ?)").arg(table, value);
            for (const auto &name : names)
                if (database.rows(holds, {name.sign}).next())
                    value = QString("replace(%1, %2, %3)")
                                .arg(value, name.was.isEmpty() ? '\'' + name.sign + '\'' : name.was,
                                     name.becomes);
            values += changes.value(column, value);
        }
        database.run(
            QString("insert or ignore into {%1} select %2 from %3").arg(table, values.join(','), from));
    }

    static QStringList columnsOf(const Database &database, const QString &table)
    {
        QStringList columns;
        for (Rows row = database.rows("select lower(name) from pragma_table_info(?)", {table}); row.next();)
            columns += row.text(0);
        return columns;
    }

    // Of the days that begin like `period`.
    void copyVisits(const Database &database, const QString &table, const QString &patient,
                    const QString &period, const Changes &changes = {}) const
    {
        copy(database, table,
             QString("seen v cross join models.%1 m on %2 = v.model where v.ymd between '%3' and '%3~'")
                 .arg(table, patient, period),
             changes);
    }

    void copyMonths(const QString &stem, const QStringList &tables, const QString &patient,
                    const Changes &changes = {}) const
    {
        for (QDate month = firstDay_; month <= clinic_.today; month = month.addMonths(1)) {
            const Database database =
                open(stem + month.toString("yyMM"), stem + clinic_.today.toString("yyMM"));
            for (const QString &table : tables)
                copyVisits(database, table, patient, month.toString("yyyyMM"), changes);
        }
    }

    // The rows that fit, again and again, until the table has about so many. In the changes each is m, and
    // its copy has the number n.
    static void multiply(const Database &database, const QString &table, int rows, const QString &fitting,
                         const Changes &changes)
    {
        QStringList values;
        for (const QString &column : columnsOf(database, table))
            values += changes.value(column, "m.[" + column + ']');
        database.run(
            QString(
                "with recursive counted(n) as (select 1 union all select n + 1 from counted where n < %1),"
                " m as (select row_number() over () - 1 as place, * from {%2} where %3)"
                " insert into {%2} select %4 from counted join m on place = n % (select count(*) from m)")
                .arg(QString::number(rows), table, fitting, values.join(',')));
    }

    // ---- the databases

    void charts() const { copyMonths("CHART", {"slip", "dis"}, "m.Code"); }
    void claims() const
    {
        copyMonths("DAYASK", {"ask_head", "ask_nae", "dis"}, "m.Code", {{"tn4", "iif(m.tn4 > 0, v.n, 0)"}});
    }
    void prescriptions() const
    {
        copyMonths("PS", {"pshead", "psslip"}, "m.Chtno", {{"seq", "printf('%05d', v.n)"}});
    }

    // Today's last twenty are still waiting, and the laboratory has had all.
    void lists() const
    {
        const QString isToday = QString("v.ymd = '%1'").arg(clinic_.today.toString("yyyyMMdd")),
                      waits = QString("%1 and v.n > %2").arg(isToday).arg(clinic_.visitsToday - 20);
        const Changes changes{{"tme", "v.tme"},
                              {"tn3", "v.n"},
                              {"sw1", QString("iif(%1, %2, m.sw1)").arg(waits).arg(ListState::Waiting)},
                              {"sw2", QString("not (%1)").arg(waits)},
                              {"tt1", QString("iif(%1, 1 + v.n % 2, m.tt1)").arg(isToday)}};
        for (int year = firstDay_.year(); year <= clinic_.today.year(); ++year)
            copyVisits(open(QString("LIST%1").arg(year), QString("LIST%1").arg(clinic_.today.year())), "list",
                       "m.Code", QString::number(year), changes);

        QStringList flags, months;
        for (int month = 1; month <= 12; ++month) {
            flags += QString("month%1").arg(month);
            months += QString("max(substr(ymd, 5, 2) + 0 = %1)").arg(month);
        }
        open("MONTH").run(QString("insert into {NaeWonMonth} (Code, YY, %1)"
                                  " select chtno, substr(ymd, 1, 4), %2 from visit group by 2, 1")
                              .arg(flags.join(','), months.join(',')));
    }

    // The models drew the day's first numbers, in their order.
    void receipts() const
    {
        const Database database = open("RECEIPT", "RECEIPT");
        copyVisits(database, "incmnh", "m.hpno", {}, {{"hcount", "v.n"}});
        copy(database, "incmnb",
             QString("seen v cross join models.incmnb m on m.bcount = v.model - %1").arg(firstModel - 1),
             {{"bcount", "v.n"}});
    }

    void departments() const
    {
        for (const char *board : {"LAB", "XRAY", "PHYSIC"})
            copyVisits(open(board, board), "lab_list", "m.chtno", {}, {{"kulga", "80 + v.n % 90"}});

        const QString some = QString(" from seen where n % 9 = 0 or chtno = '%1'").arg(clinic_.regular);
        open("RESERVE").run("insert into {reserve} (Key, Code, Ymd, Nm, Mem, Tme, gb1, gb2, tn1)"
                            " select ymd || chtno, chtno, ymd, nm, '재진', replace(tme, ':', ''), 1, 1, 9" +
                            some);
        open("HISTORY").run("insert into {history} (Key, Code, Ymd, No, Nae)"
                            " select ymd || chtno || '^0001', chtno, ymd, '0001', '운동과 식사를 상담함'" +
                            some);
        open("LABETC").run("insert into {labetc} (Key, Code, Ymd, Ht, Wt)"
                           " select ymd || chtno, chtno, ymd, 165, 60" +
                           some);
        const Database pictures = open("CAPTURE");
        pictures.run("insert into {capture} (Key, code, ymd, picno, picnm, tn3, tt1, tt3)"
                     " select ymd || '^' || chtno || '^1', chtno, ymd, 1, ymd || 1, 9, '복부', nm" +
                     some);
        pictures.run("insert into {capture} (Key, code, ymd, picnm, tn3)"
                     " select chtno || '.' || ymd || 1, '복부', ymd, ymd || 1, 9" +
                     some);
        for (const Class_Capture &row : Class_Capture::ofPatient(pictures, clinic_.regular))
            QFile::copy(folder_ + "/camera/2.jpg", folder_ + "/c/Clinic/Image/" + row.fileName());
    }

    void patients() const
    {
        copy(open("PERSON", "PERSON"), "person",
             QString("(select *, '%1' as model, '%2' as ymd from patient) v cross join models.person m on "
                     "m.Code = v.model")
                 .arg(firstModel)
                 .arg(firstDay_.toString("yyyyMMdd")),
             {{"ymd", "v.ymd"}, {"tt5", "printf('%10s', v.chtno)"}});

        // 100 beds that are taken, and 5,000 stays that are over.
        const Database ward = open("IPINF");
        ward.run("delete from {ipinf} where Code not in ('roomsetup', '12410', '12460')");
        const QString room = "300 + n / 4", bed = "char(65 + n % 4)",
                      day = QString("strftime('%Y%m%d', '%1', (n * 2 / 3) || ' days')")
                                .arg(firstDay_.toString(Qt::ISODate));
        multiply(ward, "ipinf", 100, "Key = '201^A'",
                 {{"key", '(' + room + ") || '^' || " + bed}, {"ipbil", room}, {"iproom", bed}});
        multiply(
            ward, "ipinf", 100, "Code = '12460'",
            {{"key", "(109000 + n) || '^00001'"}, {"code", "109000 + n"}, {"ipbil", room}, {"iproom", bed}});
        multiply(ward, "ipinf", 5000, "Code = '12410'",
                 {{"key", "(100000 + n) || '^00001'"},
                  {"code", "100000 + n"},
                  {"inil", day},
                  {"outil", day},
                  {"chostartil", day},
                  {"choendil", day},
                  {"ascode", "substr(" + day + ", 1, 6)"}});
        ward.run("delete from {ipinf} where Code = '12410'");
    }

    void masters() const
    {
        multiply(open("MEDI"), "medi", 20'000, "br1 is not -1",
                 {{"code", "printf('%.3s%05d', m.Code, n)"},
                  {"ycode5", "printf('Q%08d', n)"},
                  {"nmk5", "m.nmk5 || ' ' || n"}});
        multiply(open("DIS"), "dis", 14'000, "1",
                 {{"code", "printf('%.3s.%05d', m.Code, n)"}, {"mycode", "' '"}});
        multiply(open("DRUGINFO"), "totalmedi", 30'000, "1",
                 {{"code", "printf('Q%05d', n)"}, {"nm", "m.Nm || ' ' || n"}});
        for (const char *program : {"reception", "chart", "claims"})
            Database(folder_ + '/' + program + "/setup", Database::Shared)
                .run("update {setup} set Nm = ? where Code = ?",
                     {firstDay_.toString(Qt::ISODate), int(Setting::FirstDayOfUse)});
    }

    const LargeClinic &clinic_;
    const QString folder_, plan_ = Paths::database("C:\\plan");
    const QDate firstDay_{clinic_.today.year() - 10, 1, 1};
    const Class_Person model_;
};
} // namespace

// Stands for all tables and indexes of the clinic at work.
static QString layoutMark()
{
    QCryptographicHash hash(QCryptographicHash::Md5);
    for (const QFileInfo &file : QDir(Paths::real("C:\\Clinic")).entryInfoList({"*.mdb"}))
        for (Rows row = Database(file.filePath()).rows("select sql from {sqlite_master}"); row.next();)
            hash.addData(row.text(0).toUtf8());
    return "layout-" + hash.result().toHex();
}

void LargeClinic::layIn(const QString &folder) const
{
    const SampleClinic sample("chart");
    QFile mark(folder + '/' + layoutMark()); // the last thing that is written
    if (mark.exists()) return;
    std::fprintf(stderr, "Laying out the clinic of %d patients, once; it takes minutes.\n", patients);
    QDir(folder).removeRecursively();
    std::filesystem::copy(sample.folder.path().toStdString(), folder.toStdString(),
                          std::filesystem::copy_options::recursive);
    playModels();
    Builder(*this, folder).build();
    if (!mark.open(QFile::WriteOnly)) throw Failure(mark.errorString());
}
