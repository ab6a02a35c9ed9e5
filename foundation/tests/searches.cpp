#include "foundation/records/masters.h"
#include "foundation/records/person.h"
#include "foundation/records/xraymethods.h"
#include "foundation/search/diseasesearch.h"
#include "foundation/search/itemsearch.h"
#include "foundation/search/patientsearch.h"
#include "foundation/tests/sampleclinic.h"
#include "platform/linefile.h"
#include "platform/paths.h"

#include <QTest>

using Conditions = ItemSearch::Conditions;
Q_DECLARE_METATYPE(Conditions)

class TestSearches : public QObject
{
    Q_OBJECT

    static void addItem(const Database &medi, const QString &code, const QString &claimCode,
                        const QString &english, const QString &korean, int itemClass = 12, bool isOwn = false)
    {
        Class_Medi item;
        item.Rec_Code = code;
        item.Rec_YCode(5) = claimCode;
        item.Rec_Nme(5) = english;
        item.Rec_Nmk(5) = korean;
        item.Rec_Br(1) = itemClass;
        item.Rec_Br(4) = PriceType;
        item.Rec_Tn(1) = isOwn;
        item.add(medi);
    }
    static constexpr int PriceType = 3;

    std::unique_ptr<SampleClinic> clinic_;

    template <class Found> static QString codes(const QList<Found> &found)
    {
        QStringList codes;
        for (const Found &one : found) codes += one.code;
        return codes.join(' ');
    }

private slots:
    void initTestCase()
    {
        clinic_ = std::make_unique<SampleClinic>();
        const Database medi(Settings::current().Path_Medi, Database::Shared);
        medi.run("delete from {medi} where br1 is not -1");
        addItem(medi, "A1", "6401", "Aspirin", "아스피린");
        addItem(medi, "A2", "6501", "Ointment", "아스피연고", 13);
        addItem(medi, "B1", "6601", "Spirit", "Spi 액");
        addItem(medi, "B2", "6402", "D'or tab.", "도르", 13);
        addItem(medi, "B3", "6701", "Glucose 5%", "포도당정", 12, true);

        const Database persons(Settings::current().Path_Person, Database::Shared);
        persons.run("delete from {person}");
        const auto add = [&](const char *code, const char *name, const char *id, const char *insured,
                             const char *pid) {
            persons.run("insert into {person} (Code, Nm, Id, pnm5, Pid) values (?, ?, ?, ?, ?)",
                        {code, name, id, insured, pid});
        };
        add("12", "김하나", "8202022000000", "김두리", "5");
        add("1", "김하나", "8101011000000", " ", " ");
        add("2", "김두리", "5001011000000", "김두리아", "7001011000000");
        add("1234", "Kim's", "9001011000000", " ", " ");
    }

    void items_data()
    {
        QTest::addColumn<Conditions>("wanted");
        QTest::addColumn<QString>("found");
        const auto row = [](const char *name, const Conditions &wanted, const char *found) {
            QTest::newRow(name) << wanted << QString(found);
        };
        row("everything but rates", {}, "A1 A2 B1 B2 B3");
        row("code", {.code = "a"}, "A1 A2");
        row("claim code", {.claimCode = "64"}, "A1 B2");
        row("part of the English name", {.name = "SPI"}, "A1 B1");
        row("part of the Korean name", {.name = "스피"}, "A1 A2");
        row("Korean names only", {.name = "spi", .koreanNames = true}, "B1");
        row("apostrophe", {.name = "d'O"}, "B2");
        row("percent", {.name = "%"}, "B3");
        row("underline", {.code = "_"}, "");
        row("star", {.name = "*"}, "");
        row("class", {.itemClass = 13}, "A2 B2");
        row("price type", {.priceType = 1}, "");
        row("own codes", {.ownCodes = true}, "B3");
        row("combined", {.code = "b", .name = "정", .itemClass = 12, .priceType = 3}, "B3");
    }
    void items()
    {
        QFETCH(Conditions, wanted);
        QTEST(codes(ItemSearch().find(wanted)), "found");
    }

    // A long list ends at its limit, and what the master gained meanwhile is found.
    void manyItems()
    {
        QVERIFY(ItemSearch().find({.code = "Q"}).isEmpty());
        {
            const Database medi(Settings::current().Path_Medi, Database::Shared);
            Transaction step(medi);
            for (int i = 450; i > 0; --i) addItem(medi, QString("Q%1").arg(i, 3, 10, QChar('0')), "", "", "");
            step.commit();
        }
        const auto found = ItemSearch().find({.code = "q"});
        QCOMPARE(found.size(), 300);
        QCOMPARE(found.first().code, "Q001");
        QCOMPARE(found.last().code, "Q300");
    }

    void diseases()
    {
        {
            const Database dis(Settings::current().Path_Dis, Database::Shared);
            dis.run("delete from {dis}");
            for (const char *code : {"A14.9", "A15", "A15.0", "A19.9", "A20", "j06.9"})
                dis.run("insert into {dis} (Code, Nmk, Nme, Mycode) values (?, '감기 1', 'Cold', ' ')",
                        {code});
            dis.run("update {dis} set Mycode = 'K1', Nme = 'Crohn''s 100%' where Code = 'A20'");
        }
        const DiseaseSearch search;
        QCOMPARE(codes(search.between("A15", "A19")), "A15 A15.0 A19.9");
        QCOMPARE(codes(search.beginning("J")), "j06.9");
        QCOMPARE(codes(search.named("감기", true)).size(), codes(search.beginning("")).size());
        QCOMPARE(codes(search.named("cold", true)), "");
        QCOMPARE(codes(search.named("N'S 100%", false)), "A20");

        const DiseaseSearch::Disease own = search.beginning("A20").first(),
                                     other = search.beginning("A14").first();
        for (const char *typedByOwnCode : {"02", "03.자기"}) {
            Settings::current().setSetup(132, typedByOwnCode);
            QCOMPARE(own.typedCode(), "K1");
            QCOMPARE(other.typedCode(), "A14.9");
        }
        Settings::current().setSetup(132, "01");
        QCOMPARE(own.typedCode(), "A20");
    }

    void diseaseTree()
    {
        const auto write = [](const QStringList &lines) { QVERIFY(writeLines("dis.txt", lines)); };
        write({"90,\"고혈압, 본태성\",I10, ,I10-I15,,,,", "300,형태,M80,,M80-M99,,,,", "x,", "끝,,,"});
        const QList<DiseaseGroup> groups = diseaseGroups();
        QCOMPARE(groups.size(), 6);
        const DiseaseChapter &circulation = groups[2].chapters[4];
        QCOMPARE(circulation.text, "순환기계의 질환");
        QCOMPARE(circulation.blocks.size(), 1);
        QCOMPARE(circulation.blocks.first().text, "고혈압, 본태성[I10] <I10-I15>");
        QCOMPARE(circulation.blocks.first().last, "I15");
        QCOMPARE(groups.last().chapters.last().blocks.size(), 1); // the unfinished block at the end is none
        QVERIFY(QFile::remove(Paths::inProgram("ini/dis.txt")));
        QCOMPARE(diseaseGroups()[2].chapters.size(), 10);
    }

    void patients_data()
    {
        QTest::addColumn<int>("by");
        QTest::addColumn<QString>("text");
        QTest::addColumn<bool>("similar");
        QTest::addColumn<QString>("found");
        const auto row = [](const char *name, int by, const char *text, bool similar, const char *found) {
            QTest::newRow(name) << by << QString(text) << similar << QString(found);
        };
        row("name", PatientSearch::Name, "김하나", false, "1 12");
        row("no part of a name", PatientSearch::Name, "김", false, "");
        row("similar names, by name", PatientSearch::Name, "김", true, "2 1 12");
        row("letters' case", PatientSearch::Name, "kIM", true, "1234");
        row("insured person", PatientSearch::InsuredName, "김두리", false, "12");
        row("one digit is a whole number", PatientSearch::ChartNumber, "1", true, "1");
        row("more digits begin one", PatientSearch::ChartNumber, "12", false, "12 1234");
        row("resident number", PatientSearch::ResidentNumber, "8", false, "1 12");
        row("insured person's number", PatientSearch::InsuredNumber, "70", false, "2");
        row("quotes", PatientSearch::Name, "' or '1'='1", true, "");
        row("percent", PatientSearch::Name, "%", true, "");
        row("underline", PatientSearch::ChartNumber, "1_", true, "");
    }
    void patients()
    {
        QFETCH(int, by);
        QFETCH(QString, text);
        QFETCH(bool, similar);
        QStringList found;
        for (const auto &patient : PatientSearch().find(PatientSearch::By(by), text, similar))
            found += patient.chtNo;
        QTEST(found.join(' '), "found");
    }

    void manyPatients()
    {
        const Database persons(Settings::current().Path_Person, Database::Shared);
        Transaction step(persons);
        for (int i = 150; i > 0; --i)
            persons.run("insert into {person} (Code, Nm) values (?, ?)",
                        {QString::number(90'000 + i), QString("갑%1").arg(i, 3, 10, QChar('0'))});
        step.commit();
        const auto found = PatientSearch().find(PatientSearch::Name, "갑", true);
        QCOMPARE(found.size(), 100);
        QCOMPARE(found.last().name, "갑100");
    }

    void xrayFilms()
    {
        XrayMethod method;
        for (int set = 0; set < 4; ++set)
            for (int child = 0; child < 2; ++child)
                method.table[set][child] = {"2", QString("F%1%2").arg(set).arg(child), "14x17", "1"};
        QCOMPARE(method.films(XrayMethod::NoSide, 5).film, "F01");
        QCOMPARE(method.films(XrayMethod::Left, 30).film, "F10");
        QCOMPARE(method.films(XrayMethod::Right, 8).film, "F20");
        const XrayMethod::Films both = method.films(XrayMethod::BothSides, -1);
        QCOMPARE(both.film, "F00");
        QCOMPARE(both.exposures + both.count, "42");
    }

    void xrayMethodsOfItem()
    {
        const auto count = [](const XrayOrder &order) {
            const QList<XrayMethod> methods = xrayMethods();
            return std::count_if(methods.begin(), methods.end(),
                                 [&](const XrayMethod &method) { return order.takes(method); });
        };
        const XrayMethod first = xrayMethods().first();
        const auto all = count({.group = first.group, .no = first.no});
        QVERIFY(all >= 1);
        QCOMPARE(count({.fee = first.fee.toLower()}), all);
        QCOMPARE(count({.group = first.group, .no = first.no, .fee = first.fee}), all);
        QCOMPARE(count({.group = first.group, .no = first.no, .fee = "X"}), 0);
        QCOMPARE(count({.group = first.group}), 0);
        QCOMPARE(count({}), 0);
    }
};

QTEST_GUILESS_MAIN(TestSearches)
#include "searches.moc"
