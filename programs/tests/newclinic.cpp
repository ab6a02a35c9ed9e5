#include "foundation/settings.h"
#include "platform/database.h"
#include "platform/devices/workstation.h"

#include <QProcess>
#include <QTemporaryDir>
#include <QTest>

static QByteArray otherRates()
{
    QByteArray lines;
    for (int number = 2; number < 120; ++number) lines += QByteArray::number(number) + "\t20260101 1/1\n";
    return lines;
}

// The least that a clinic is laid out from.
static const QMap<QString, QByteArray> least{
    {"settings.txt",
     "6\t새봄의원\t# name\n14\t01.제 1진료실\n\n21\tD:\\Db\\JOHAP\n22\tD:\\Db\\DIS\n23\tD:\\Db\\FEES\n"
     "26\tD:\\Db\\PERSON\n28\tD:\\Db\\LIST\n30\tD:\\Db\\CHART\n34\tD:\\Db\\ROUTINE\n"
     "351\tD:\\Db\\DAYASK\n352\tD:\\Db\\MONTH\n24\tD:\\Db\\HOLIDAY\n"
     "20\tD:\\Db\\POST\n25\tD:\\Db\\SELECT\n27\tD:\\Db\\RESERVE\n29\tD:\\Db\\IPINF\n31\tD:\\Db\\HISTORY\n"
     "32\tD:\\Db\\CAPTURE\n33\tD:\\Db\\ASK\n36\tD:\\Db\\ERR\n38\tD:\\Db\\LABETC\n39\tD:\\Db\\BANG\n"
     "44\tD:\\Db\\VAC\n45\tD:\\Db\\PIC\n46\tD:\\Db\\MISU\n249\tD:\\Db\\RECEIPT\n271\tD:\\Db\\DELIVERY\n"
     "353\tD:\\Db\\FEES\n356\tD:\\Db\\CHECKUP\n358\tD:\\Db\\DRUGINFO\n"},
    {"items.tsv",
     "# fees\nAAP\t12/0/3/3\tA1\t아세펜\tAcephen\t20260101 32/0/50; 20200101 30/0/45\t99 3 3 31023\n"},
    {"rates.tsv", "1\t20260101 23.5/40\t# medicine\n" + otherRates()},
    {"routines.tsv", "COLD\t1\t감기\tJ00\t기침\tAAP 3 3 31023\n"},
    // as a spreadsheet saves it
    {"tables/dis.tsv", "\xEF\xBB\xBF"
                       "Code\tNmk\tKwa\t\r\nJ00\t감기\t1\t\r\n"},
    {"program/workstation.ini", "[Files]\nDrives=..\n"},
    {"workstations/desk/settings.txt", ""},
    {"workstations/room2/settings.txt", "14\t02.제 2진료실\n"},
};

class TestNewClinic : public QObject
{
    Q_OBJECT
    std::optional<QTemporaryDir> folder_;

    static void append(const QString &name, const QByteArray &text)
    {
        QDir().mkpath(QFileInfo("own/" + name).path());
        QFile file("own/" + name);
        QVERIFY(file.open(QFile::Append) && file.write(text) == text.size());
    }
    // What it complains of; empty when it says that all went well.
    static QString lay()
    {
        QProcess tool;
        tool.start(QCoreApplication::applicationDirPath() + "/lay_clinic", {"own", "clinic"});
        if (!tool.waitForFinished(-1) || tool.exitStatus() != QProcess::NormalExit) return "it crashed";
        return tool.exitCode() ? "failed: " + tool.readAllStandardError().trimmed() : QString();
    }

private slots:
    void init()
    {
        QDir::setCurrent(folder_.emplace().path());
        for (const auto &[name, text] : least.asKeyValueRange()) append(name, text);
    }

    void fromItsOwnSettingsAndMasters()
    {
        QDir().mkdir("clinic");
        QCOMPARE(lay(), QString());
        QVERIFY(lay().endsWith("is already there"));

        for (const auto &[workstation, room] :
             {std::pair{"desk", "01.제 1진료실"}, {"room2", "02.제 2진료실"}}) {
            QDir::setCurrent(folder_->filePath("clinic/") + workstation);
            Workstation::load();
            QVERIFY(Settings::load());
            QCOMPARE(Settings::count(), 1);
            QCOMPARE(Setup(Setting::ClinicName), "새봄의원");
            QCOMPARE(Setup(Setting::Room), room);
            QCOMPARE(Setup(Setting::ComputerName), workstation);
            QCOMPARE(Settings::current().SetupZx1(1, 20260316), 23.5f);
        }
        QVERIFY(Database("D:\\Db\\DIS").rows("select 1 from dis where Code = 'J00' and Kwa = 1").next());
        QVERIFY(!Database("D:\\Db\\PERSON").rows("select 1 from person").next());
    }

    void wrongLine_data()
    {
        QTest::addColumn<QString>("file");
        QTest::addColumn<QByteArray>("line");
        QTest::addColumn<QString>("answer");
        const auto row = [](const char *file, const QByteArray &line, const char *answer) {
            QTest::addRow("%s%s", file, answer) << file << line << answer;
        };
        row("settings.txt", "10 031-555", ":32: expected 2 to 3 fields");
        row("settings.txt", "10\t# telephone", ":32: expected a number, a tab, the value");
        row("settings.txt", "501\tYES", ":32: 501 is not from 1 to 500");
        row("settings.txt", "6\t다른의원", ":32: setting 6 stands in an earlier line");
        row("settings.txt", "37\t/tmp/LAB", ":32: '/tmp/LAB' is no database's name");
        row("settings.txt", "37\tD:\\..\\..\\X", ":32: 'D:\\..\\..\\X' is no database's name");
        row("settings.txt", "37\td:\\db\\person", ":32: 'd:\\db\\person' is setting 26 already");
        row("settings.txt", "369\t2000-07-01", ":32: '2000-07-01' is not a day YYYYMMDD");
        row("settings.txt", "19\t2.1.2026", ":32: '2.1.2026' is not a day");
        row("settings.txt", "113\t9:00", ":32: '9:00' is not a time HH:MM");
        row("settings2.txt", "27\t", ": setting 27 must name a database");
        row("settings2.txt", "12\t55.치과", ": setting 28 must be a department's own");
        row("settings2.txt",
            "28\tD:\\2\\LIST\n30\tD:\\2\\CHART\n33\tD:\\2\\ASK\n36\tD:\\2\\ERR\n352\tD:\\2\\MONTH",
            ": setting 351 must be a department's own, and 'D:\\Db\\DAYASK' is another's");
        row("settings3.txt", "12\t55", ": there is no own/settings2.txt");
        row("routines2.tsv", "", ": there is no own/settings2.txt");
        row("workstations/room2/workstation.ini", "[Serial]\nCOM3=/dev/ttyUSB0", ": without [Files] Drives");
        row("workstations/room2/settings.txt", "x\tYES", ":2: 'x' is not a whole number");
        row("tables/johap.tsv", "Code\tName", ":1: unknown column 'Name'");
        row("tables/johap.txt", "Code\tNm", ": a table's file is called *.tsv");
        row("tables/holiday.tsv", "Key\tNm\n2028-1-1\t신정", ":2: '2028-1-1' is not a day");
        const auto patient = [&](const QByteArray &line, const char *answer) {
            row("patients/person.tsv", "Code\tNm\tId\tgb1\tjk5\tjh5\ttn1\n7\t김하나\n" + line, answer);
        };
        patient("\t김둘\t", ":3: a patient needs a chart number");
        patient("8\t\t", ":3: a patient needs a chart number (Code) and a name");
        patient(" 8\t김둘", ":3: ' 8' begins with a blank");
        patient("9-8\t김둘", ":3: chart number '9-8' has more than digits");
        patient("A98\t김둘", ":3: chart number 'A98' has more than digits");
        patient("08\t김둘", ":3: chart number '08' begins with 0");
        patient("8\t　김둘", ":3: '　김둘' begins with a blank");
        patient("8\t김둘\t480129-1101181", ":3: resident number '480129-1101181' has more than digits");
        patient("8\t김둘\t101013234567", ":3: resident number '101013234567' has 12 digits, not 13");
        patient("8\t김둘\t\t99", ":3: 99 is not from 0 to 17");
        patient("8\t김둘\t\t1\t2024-02-03", ":3: '2024-02-03' is not a day");
        patient("8\t김둘\t\t1\t\t2200", ":3: an insurer (jh5) needs the day");
        patient("8\t김둘\t\t1\t\t\t2026-02-03", ":3: '2026-02-03' is not a day");
        patient("8\t김둘\t\t1\t\t\t99990203", ":3: 99990203 lies more than half a year ahead");
        patient("8\t\"김둘", ":3: \"김둘 goes on in the next line");
        row("tables/lab.tsv", "Code\tNm", ":1: no setting names a database 'lab'");
        row("tables/dis.medi.tsv", "Code\tNm", ":1: its database has no table 'medi'");
        row("tables/dis.tsv", "J01\t부비동염\t1\t2", ":3: expected 2 to 3 fields between tabs, found 4");
        row("tables/dis.tsv", "J01 염 1", ":3: expected 2 to 3 fields between tabs, found 1");
        row("tables/dis.tsv", "J01\t부비동염\t내과", ":3: '내과' is not a whole number");
        row("tables/dis.tsv", "j00\t코감기", ":3: the key of 'j00' stands in an earlier line");
        row("tables/dis.tsv", "급성부비동염\tJ01", ":3: '급성부비동염' is longer than");
        row("tables/dis.tsv", "J01\t\xB0\xA8\xB1\xE2", ":3: this is not UTF-8");
        row("tables/dis.tsv", "M35\tBehçet", ":3: the Korean code page lacks the character in column 8");
        row("items.tsv", "B\t12/0/3/3\tA2\t약", ":3: expected 6 to 11 fields");
        row("items.tsv", "B\t64/0/3/3\tA2\t약\tB\t20260101 1", ":3: 64 is not from 0 to 63");
        row("items.tsv", "B\t12/0/3/7\tA2\t약\tB\t20260101 1", ":3: 7 is not from 0 to 6");
        row("items.tsv", "B\t12/0\tA2\t약\tB\t20260101 1", ":3: expected 4 parts");
        row("items.tsv", "B\t12/0/3/3\tA2\t약\tB\t20260101 1,200", ":3: '1,200' is not a number");
        row("items.tsv", "B\t12/0/3/3\tA2\t약\tB\t20260101 1e40", ":3: '1e40' is not a number");
        row("items.tsv", "B\t12/0/3/3\tA2\t약\tB\t20260230 1", ":3: '20260230' is not a day");
        row("items.tsv", "B\t12/0/3/3\tA2\t약\tB\t20200101 1; 20260101 2",
            ":3: the price of 20260101 must be older");
        row("items.tsv", "B\t37/0/15/1\tHA1\t조영\tB\t20260101 0/486.7/60000",
            ":3: a scored item of class 37 has no general price");
        row("items.tsv", "AAP\t12/0/3/3\tA2\t약\tB\t20260101 1", ":3: the key of 'AAP' stands in");
        row("rates.tsv", "120\t20260101 1/2/3/4/5/6", ":120: expected 1 to 5 parts");
        row("routines.tsv", "FLU\t1\t독감\tJ11\t\tAAP 3 3", ":2: 'J11' is no diagnosis");
        row("routines.tsv", "FLU\t1\t독감\tJ00\t\tTAMI 2 5", ":2: 'TAMI' is no item");
        row("routines.tsv", "FLU\t1\t독감\tJ00\t\t-X0101 1 1", ":2: '-X0101' is no order of a department");
        row("routines.tsv", "COLD\t1\t또\tJ00\t\tAAP 3 3", ":2: the key of 'COLD' stands in");
    }
    void missingRate()
    {
        for (const auto &[line, answer] :
             {std::pair{"\n53\t20260101 1; 20200101 1/1", "has no second price"}, {"", "is missing"}}) {
            const QByteArray text = least["rates.tsv"];
            const qsizetype at = text.indexOf("\n53\t");
            QFile file("own/rates.tsv");
            QVERIFY(file.open(QFile::WriteOnly));
            file.write(text.left(at) + line + text.mid(text.indexOf('\n', at + 1)));
            file.close();
            QCOMPARE(lay(), QString("failed: own/rates.tsv: rate 53 ") + answer);
        }
    }
    void wrongLine()
    {
        QFETCH(QString, file);
        QFETCH(QByteArray, line);
        QFETCH(QString, answer);
        append(file, line + '\n');
        const QString said = lay();
        QVERIFY2(said.startsWith("failed: own/" + file + answer), qPrintable(said));
        QCOMPARE(QDir().entryList(QDir::AllEntries | QDir::NoDotAndDotDot), QStringList("own"));
    }
    void twentyWrongLinesAtOnce()
    {
        for (int n = 10; n < 40; ++n)
            append("tables/dis.tsv", 'J' + QByteArray::number(n) + "\t감기\t" + (n % 2 ? "1\n" : "내과\n"));
        const QStringList said = lay().split('\n');
        QCOMPARE(said.size(), 15);
        QCOMPARE(said.last(), "own/tables/dis.tsv:31: '내과' is not a whole number");
        for (int n = 40; n < 50; ++n) append("tables/dis.tsv", "J01\n");
        QCOMPARE(lay().split('\n').size(), 20);
    }
};

QTEST_GUILESS_MAIN(TestNewClinic)
#include "newclinic.moc"
