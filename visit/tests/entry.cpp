#include "visit/claimlines.h"
#include "visit/gather.h"
#include "visit/itemlookup.h"
#include "visit/tests/orderclinic.h"

#include <QTest>

class TestEntry : public QObject
{
    Q_OBJECT
    OrderClinic clinic_;

    static Visit newVisit()
    {
        Visit visit;
        visit.ymd = "20260316";
        visit.headText = "2026-03-16";
        visit.insuranceClass = InsuranceClass::InsuredOut;
        visit.patient.load(Database(Settings::current().Path_Person), {"1234"}, "code");
        return visit;
    }

private slots:
    void initTestCase()
    {
        OrderClinic::patient("1234");
        OrderOptions::daysToday = 4;
        OrderClinic::slip("1234", "20030305",
                          {kept("", "기침"), kept("TAMX", "", 3, 7, "31200", 0, 12),
                           kept("TKET", "", 1, 1, "", 0, 17), kept("TOLD", "없어진 약", 2, 2, "", 0, 12)});
        OrderClinic::slip("1234", "20030205", {kept("TIBU", "", 1, 2, "20000")});
        OrderClinic::slip("1234", "20020305",
                          {kept("++20020205", "++20020205"), kept("-L0102", "CBC", 1, 1)});

        OrderClinic::slip("1234", "20030210",
                          {kept("", "Pict:1"), kept("-P0103", "", 5, 7, "", 1),
                           kept("TCLO", "", 1, 1, "", 0, 13), kept("TWRD", "", 1, 1, "", 0, 5),
                           kept("TKET", "", 1, 1, "", 0, 17)});

        OrderClinic::slip("1234", "20021228", {kept("TLOS", "", 1, 30), kept("TIBU", "", 3, 5)});
        OrderClinic::slip("1234", "20021227", {kept("TLOS", "", 1, 30), kept("TIBU", "", 3, 0)});
        OrderClinic::slip("1234", "20021226", {kept("TLOS", "", 1, 14), kept("-L0909", "", 1, 1)});
        OrderClinic::slip("1234", "20021223", {kept("**HTN", "", 0, 0), kept("TIBU", "", 3, 5)});
        OrderClinic::slip("1234", "20021225", {kept("TAMX", "", 3, 3), kept("TIBU", "", 3, 5)});

        Class_Slip cold;
        cold.Rt_Insert = true;
        cold.Head.Rec_Key = "COLD";
        cold.Head.Rec_DefDay = "감기";
        cold.Lines = {kept("", "^인후 발적"), kept("TAMX", "감기약", 2, 3, "30000", 1),
                      kept("-L0102", "CBC", 1, 1)};
        cold.store(Database(Settings::current().Path_Routine, Database::Shared));
        for (const QString code : {"TLOS", "TATO"})
            OrderClinic::add(code, "오래 먹는 약", ItemClass::OralDrug, ReceiptGroup::OralDrug,
                             {"1", "30", ""}, 90);
        const auto preset = [](const QString &key, const QList<SlipLine> &lines) {
            Class_Slip slip;
            slip.Rt_Insert = true;
            slip.Head.Rec_Key = key;
            slip.Lines = lines;
            slip.store(Database(Settings::current().Path_Routine, Database::Shared));
        };
        preset("TAPER", {kept("TAMX", "", 6, 3), kept("TAMX", "", 4, 3), kept("TAMX", "", 2, 3)});
        preset("FLU", {kept("TIBU", "", 3, 3)});
        preset("HTN", {kept("TLOS", "", 1, 30)});
        preset("LIPID", {kept("TATO", "", 1, 30), kept("-L0102", "CBC", 1, 1)});
        preset("GAST", {kept("TLOS", "", 1, 7), kept("TIBU", "", 3, 7)});
        preset("SHOT", {kept("TKET", "", 1, 1)});
        Class_ChtDisease disease;
        disease.Rec_Key = "COLD";
        disease.Rec_Codes(1) = "J06.9";
        disease.store(Database(Settings::current().Path_Routine, Database::Shared));
    }

    // Each entry is "row column text"; the result is the slip and the cell to go to.
    void typed_data()
    {
        QTest::addColumn<QStringList>("options"); // "155=2"
        QTest::addColumn<QStringList>("entries");
        QTest::addColumn<QStringList>("slip");
        QTest::addColumn<QString>("next");
        const QStringList none;
        const QStringList drug{"2 1 tamx", "2 3 3", "2 4 5", "2 5 31200"};

        QTest::newRow("a drug") << none << QStringList{"2 1 tamx"} << QStringList{"2 tamx 1x3 10000"}
                                << "2 3";
        QTest::newRow("values from the row above")
            << QStringList{"155=2"} << drug + QStringList{"3 1 TIBU"}
            << QStringList{"2 tamx 3x5 31200", "3 TIBU 3x5 31200"} << "3 3";
        QTest::newRow("the master's own values")
            << QStringList{"155=0"} << drug + QStringList{"3 1 TIBU"}
            << QStringList{"2 tamx 3x5 31200", "3 TIBU 1x3 10000"} << "3 3";
        QTest::newRow("entered again it keeps the dose")
            << QStringList{"234=YES"} << drug + QStringList{"2 1 TAMX"} << QStringList{"2 TAMX 3x1 10000"}
            << "2 3";
        QTest::newRow("another strength for as long")
            << none << QStringList{"2 1 *HTN", "3 4 60", "2 1 TATO"} << QStringList{"2 TATO 1x60"} << "2 3";
        QTest::newRow("but not another drug")
            << none << QStringList{"2 1 *HTN", "2 1 TAMX"} << QStringList{"2 TAMX 1x3 10000"} << "2 3";
        QTest::newRow("the days of the day") << QStringList{"494=YES"} << QStringList{"2 1 TAMX", "3 1 TKET"}
                                             << QStringList{"2 TAMX 1x4 10000", "3 TKET 1x1"} << "3 3";
        QTest::newRow("an injection takes nothing from a drug")
            << QStringList{"155=2"} << drug + QStringList{"3 1 TKET"}
            << QStringList{"2 tamx 3x5 31200", "3 TKET 1x1"} << "3 3";
        QTest::newRow("a mark stays")
            << none << QStringList{"2 1 TKET+"} << QStringList{"2 TKET+ 1x1"} << "2 3";
        QTest::newRow("linked items move others down")
            << none << QStringList{"2 1 TAMX", "3 1 TIBU", "2 1 TKIT"}
            << QStringList{"2 TKIT 1x1", "3 TDRS 1x1", "4 TKET 1x1", "5 TIBU 1x3 10000"} << "4 3";
        QTest::newRow("and find their own rows again")
            << none << QStringList{"2 1 TKIT", "2 1 TKIT"}
            << QStringList{"2 TKIT 1x1", "3 TDRS 1x1", "4 TKET 1x1"} << "4 3";
        QTest::newRow("unknown") << none << QStringList{"2 1 NIX"} << QStringList{"2 NIX"} << "2 3";
        QTest::newRow("what was typed behind it is the right one's")
            << none << QStringList{"2 1 NIX", "2 3 2", "2 4 60", "3 1 TKET", "2 1 TAMX"}
            << QStringList{"2 TAMX 2x60 10000", "3 TKET 1x1"} << "2 3";
        QTest::newRow("or its drugs'")
            << none << QStringList{"2 1 *COLT", "3 4 9", "3 5 20000", "3 1 TIBU", "2 1 *COLD"}
            << QStringList{"2 ^인후 발적", "3 TAMX 2x9 30000", "4 -L0102 1x1", "5 TIBU 1x3 10000"} << "6 4";
        QTest::newRow("for all drugs, whichever it is")
            << none << QStringList{"2 1 TAMX", "3 1 NIX", "4 3 *2", "4 4 7", "3 1 TIBU"}
            << QStringList{"2 TAMX 2x7 10000", "3 TIBU 1x7 10000"} << "3 3";
        QTest::newRow("a wrong diagnosis") << none << QStringList{"2 1 J0699", "2 3 G35", "2 3 TKET"}
                                           << QStringList{"2 J0699", "3 TKET 1x1"} << "3 3";
        QTest::newRow("never over an order")
            << none << QStringList{"2 1 TAMX", "2 1 NIX"} << QStringList{"2 TAMX 1x3 10000"} << "2 1";
        QTest::newRow("emptied") << none << QStringList{"2 1 TAMX", "3 1 TKET", "2 1 "}
                                 << QStringList{"3 TKET 1x1"} << "3 1";

        QTest::newRow("a text") << none << QStringList{"2 2 기침 3일"} << QStringList{"2 기침 3일"} << "3 2";
        QTest::newRow("codes in a row") << none << QStringList{"2 2 tamx tket /"}
                                        << QStringList{"2 TAMX 1x3 10000", "3 TKET 1x1"} << "4 4";
        QTest::newRow("a text with a slash")
            << none << QStringList{"2 2 BP 120/80"} << QStringList{"2 BP 120/80"} << "3 1";
        QTest::newRow("abbreviations")
            << none << QStringList{"2 2 c SP c"} << QStringList{"2 기침,가래,기침"} << "3 2";
        QTest::newRow("one word that is none")
            << none << QStringList{"2 2 c 3일"} << QStringList{"2 c 3일"} << "3 2";
        QTest::newRow("abbreviations in Hangul")
            << none << QStringList{"2 2 ㅊ 네"} << QStringList{"2 기침,가래"} << "3 2";
        QTest::newRow("a code where a text is typed")
            << none << QStringList{"2 2 tket", "3 2 ㅅ믙", "4 2 *채ㅣㅇ"}
            << QStringList{"2 tket 1x1", "3 tamx 1x3 10000", "4 ^인후 발적", "5 TAMX 2x3 30000",
                           "6 -L0102 1x1"}
            << "7 4";
        QTest::newRow("or right behind one")
            << none
            << QStringList{"2 1 TAMX", "3 2 기침", "2 2 아목시실린캡슐ㅅㅏㄷㅅ", "3 2 기침G35",
                           "3 2 기침, 열"}
            << QStringList{"2 TAMX 1x3 10000", "3 기침, 열", "4 tket 1x1"} << "4 2";
        QTest::newRow("mistyped there")
            << none << QStringList{"2 2 -ㅌ0399", "3 2 ㅅ므ㅣ", "3 3 2",         "4 2 *ㅗ스",
                                   "5 2 기침ㅣ",  "6 2 ㅂㅌ",   "6 2 ㅂㅌㅓ0699"}
            << QStringList{"2 -X0399", "3 taml 2x0", "4 *htm", "5 기침ㅣ", "6 ㅂㅌ", "7 j0699"} << "7 3";
        QTest::newRow("and known by its dose")
            << none << QStringList{"2 2 기침", "3 2 ㅅ무ㅌ", "4 2 2", "3 4 60"}
            << QStringList{"2 기침", "3 tanx 2x60"} << "3 5";
        QTest::newRow("a number is none, but corrects one")
            << none << QStringList{"2 2 30", "3 2 BP 13", "3 2 BP 130", "4 2 +05"}
            << QStringList{"2 30", "3 BP 130", "4 기침", "5 TAMX 3x7 31200", "6 TKET 1x1", "7 TOLD 2x2"}
            << "8 4";

        QTest::newRow("doubled above") << none << drug + QStringList{"3 1 TKET", "4 3 *2"}
                                       << QStringList{"2 tamx 6x5 31200", "3 TKET 1x1"} << "4 4";
        QTest::newRow("never below 1")
            << none << drug + QStringList{"3 4 -9"} << QStringList{"2 tamx 3x1 31200"} << "3 4";
        QTest::newRow("and on to the next code") << QStringList{"302=YES"} << drug + QStringList{"3 4 /2"}
                                                 << QStringList{"2 tamx 3x2.5 31200"} << "4 1";
        QTest::newRow("a usage that the clinic hasn't")
            << none << drug + QStringList{"2 5 .99"} << QStringList{"2 tamx 3x5"} << "3 1";
        QTest::newRow("a usage as it is stored")
            << none << drug + QStringList{"2 5 3a1300"} << QStringList{"2 tamx 3x5 3A130"} << "3 1";
        QTest::newRow("no amounts") << none << drug + QStringList{"2 3 8801234567890", "3 4 *200", "2 4 tibu"}
                                    << QStringList{"2 tamx 3x5 31200"} << "2 4";
        QTest::newRow("all days above") << QStringList{"149=YES"} << drug + QStringList{"3 4 7"}
                                        << QStringList{"2 tamx 3x7 31200"} << "4 1";
        QTest::newRow("usage for those without")
            << none << QStringList{"2 1 TAMX", "2 5 ", "3 1 TIBU", "4 5 20000"}
            << QStringList{"2 TAMX 1x3 20000", "3 TIBU 1x3 10000"} << "4 5";

        QTest::newRow("a code where the days of a routine are typed")
            << none << QStringList{"2 1 *TAPER", "5 4 tket"}
            << QStringList{"2 TAMX 6x3", "3 TAMX 4x3", "4 TAMX 2x3", "5 tket 1x1"} << "5 3";
        QTest::newRow("a department's item there") << none << QStringList{"2 1 TKET", "3 4 -l0102"}
                                                   << QStringList{"2 TKET 1x1", "3 -L0102 1x1"} << "4 1";
        QTest::newRow("a code follows what only informs")
            << none << QStringList{"2 1 EJUB", "2 2 7654321"} << QStringList{"2 EJUB 1x1"} << "3 1";

        QTest::newRow("laboratory") << none << QStringList{"2 1 -l0102"} << QStringList{"2 -L0102 1x1"}
                                    << "3 1";
        QTest::newRow("X-ray") << none << QStringList{"2 1 -X0101", "2 5 1a1"} << QStringList{"2 -X0101 1A1"}
                               << "3 1";
        QTest::newRow("an order behind an X-ray")
            << none << QStringList{"2 1 -X0101", "2 5 -X0101", "3 5 TAMX", "2 5 1a1"}
            << QStringList{"2 -X0101 1A1", "3 -X0101", "4 TAMX 1x3 10000"} << "3 1";
        QTest::newRow("typed one Enter too early")
            << none << QStringList{"2 1 TDRS",  "2 5 tket", "3 5 g35", "3 5 +0205",
                                   "4 5 *cold", "8 5 tamy", "2 5 tkex"}
            << QStringList{"2 TDRS 1x1",       "3 tket 1x1",   "4 TIBU 1x2 20000", "5 ^인후 발적",
                           "6 TAMX 2x3 30000", "7 -L0102 1x1", "8 tamy",           "9 tkex"}
            << "9 3";
        QTest::newRow("usages in words")
            << none << QStringList{"2 1 TLOS", "2 5 prn", "3 1 TKET", "3 5 im", "4 1 TATO", "5 5 qidp"}
            << QStringList{"2 TLOS 1x30 PRN", "3 TKET 1x1 IM", "4 TATO 1x30 QIDP"} << "5 5";
        QTest::newRow("physiotherapy")
            << none << QStringList{"2 1 -P0103"} << QStringList{"2 -P0103 2x1 R"} << "3 1";
        QTest::newRow("no such item")
            << none << QStringList{"2 1 -L0909"} << QStringList{"2 -L0909"} << "3 1";

        QTest::newRow("another for a drug that is gone") // which had a dose of its own
            << none << QStringList{"2 1 +05", "6 4 9", "5 1 TIBU"}
            << QStringList{"2 기침", "3 TAMX 3x9 31200", "4 TKET 1x1", "5 TIBU 1x9 10000"} << "5 3";
        QTest::newRow("which was mistyped at first")
            << none << QStringList{"2 1 +05", "5 1 NIX", "5 3 3", "5 1 TIBU"}
            << QStringList{"2 기침", "3 TAMX 3x7 31200", "4 TKET 1x1", "5 TIBU 3x2 10000"} << "5 3";
        QTest::newRow("a day") << none << QStringList{"2 1 +05"}
                               << QStringList{"2 기침", "3 TAMX 3x7 31200", "4 TKET 1x1", "5 TOLD 2x2"}
                               << "6 4";
        QTest::newRow("month and day")
            << none << QStringList{"2 1 +0205"} << QStringList{"2 TIBU 1x2 20000"} << "3 4";
        QTest::newRow("a date") << none << QStringList{"2 1 +020305"}
                                << QStringList{"2 ++20020205", "3 -L0102 1x1"} << "4 4";
        QTest::newRow("where days are typed")
            << none << QStringList{"2 1 *TAPER", "5 4 +0205", "6 4 +1029"}
            << QStringList{"2 TAMX 6x3", "3 TAMX 4x3", "4 TAMX 2x3", "5 TIBU 1x2 20000", "6 +1029"} << "7 4";
        QTest::newRow("no date") << none << QStringList{"2 1 +123"} << QStringList{"2 +123"} << "3 4";
        QTest::newRow("as one row") << none << QStringList{"2 1 ++05"} << QStringList{"2 ++20030305"}
                                    << "2 4";
        QTest::newRow("never a reference to a reference")
            << none << QStringList{"2 1 ++020305"} << QStringList{"2 ++20020205", "3 -L0102 1x1"} << "4 4";
        QTest::newRow("oral drugs only, no texts")
            << QStringList{"133=01", "134=01"} << QStringList{"2 1 +05"}
            << QStringList{"2 TAMX 3x7 31200", "3 TOLD 2x2"} << "4 4";
        QTest::newRow("a department's item is ordered anew")
            << QStringList{"134=02"} << QStringList{"2 1 +0210"}
            << QStringList{"2 -P0103 2x1 R V", "3 TKET 1x1"} << "4 4";
        QTest::newRow("ward, drugs and injections")
            << QStringList{"134=05"} << QStringList{"2 1 +0210"}
            << QStringList{"2 -P0103 2x1 R V", "3 TCLO 1x1", "4 TWRD 1x1", "5 TKET 1x1"} << "6 4";
        QTest::newRow("repeated for the days of the day")
            << QStringList{"494=YES"} << QStringList{"2 1 +0205"} << QStringList{"2 TIBU 1x4 20000"} << "3 4";

        QTest::newRow("routine") << none << QStringList{"2 1 *COLD"}
                                 << QStringList{"2 ^인후 발적", "3 TAMX 2x3 30000", "4 -L0102 1x1"} << "5 4";
        QTest::newRow("routine with the master's values")
            << QStringList{"156=YES", "494=YES"} << QStringList{"2 1 *cold"}
            << QStringList{"2 ^인후 발적", "3 TAMX 1x4 10000", "4 -L0102 1x1"} << "5 4";
        QTest::newRow("routine, once")
            << QStringList{"166=YES"} << QStringList{"2 1 TAMX", "3 1 *COLD"}
            << QStringList{"2 TAMX 1x3 10000", "3 ^인후 발적", "4 -L0102 1x1"} << "5 4";
        QTest::newRow("a routine's own steps, once")
            << QStringList{"166=YES"} << QStringList{"2 1 *TAPER", "5 1 *TAPER"}
            << QStringList{"2 TAMX 6x3", "3 TAMX 4x3", "4 TAMX 2x3"} << "5 4";
        QTest::newRow("and none of what stands below")
            << QStringList{"166=YES"} << QStringList{"2 1 *TAPIR", "3 1 TAMX", "4 1 TIBU", "2 1 *COLD"}
            << QStringList{"2 ^인후 발적", "3 -L0102 1x1", "4 TAMX 1x3 10000", "5 TIBU 1x3 10000"} << "6 4";
        QTest::newRow("days for what a routine has placed")
            << none << drug + QStringList{"3 1 *TAPER", "6 4 *COLD", "9 4 7"}
            << QStringList{"2 tamx 3x5 31200", "3 TAMX 6x7",       "4 TAMX 4x7",  "5 TAMX 2x7",
                           "6 ^인후 발적",     "7 TAMX 2x7 30000", "8 -L0102 1x1"}
            << "9 5";
        QTest::newRow("a cold's days aren't those of the blood pressure")
            << none << QStringList{"2 1 *HTN", "3 4 *FLU", "4 4 *TAPER", "7 4 5"}
            << QStringList{"2 TLOS 1x30", "3 TIBU 3x5", "4 TAMX 6x5", "5 TAMX 4x5", "6 TAMX 2x5"} << "7 5";
        QTest::newRow("nor the other way round")
            << none << QStringList{"2 1 *FLU", "3 4 *HTN", "4 4 *LIPID", "6 4 60"}
            << QStringList{"2 TIBU 3x3", "3 TLOS 1x60", "4 TATO 1x60", "5 -L0102 1x1"} << "6 5";
        QTest::newRow("nor when its drugs stand above")
            << QStringList{"166=YES"} << QStringList{"2 1 *FLU", "3 4 4", "3 1 *HTN", "4 4 *FLU", "4 4 5"}
            << QStringList{"2 TIBU 3x4", "3 TLOS 1x30"} << "4 5";
        QTest::newRow("a preset without its star has no dose")
            << none << QStringList{"2 1 FLU", "2 3 5", "2 1 *FLU"} << QStringList{"2 TIBU 3x3"} << "3 4";
        QTest::newRow("nor in one line") << none << QStringList{"2 2 *htn *flu /", "4 4 5"}
                                         << QStringList{"2 TLOS 1x30", "3 TIBU 3x5"} << "4 5";
        QTest::newRow("nor when one was mistyped")
            << none << QStringList{"2 1 *HTM", "3 4 *FLU", "4 4 5", "2 1 *HTN"}
            << QStringList{"2 TLOS 1x30", "3 TIBU 3x5"} << "4 4";
        // Regular tablets and a cold.
        const auto days = [&](const QStringList &entries, const QStringList &slip, const char *next = "4 5") {
            QTest::newRow(qPrintable("days: " + entries.join(", ")))
                << QStringList{"166=YES"} << entries << slip << next;
        };
        days({"2 1 +1228", "4 4 60"}, {"2 TLOS 1x60", "3 TIBU 3x5"});
        days({"2 1 +1228", "4 4 7"}, {"2 TLOS 1x30", "3 TIBU 3x7"});
        days({"2 1 +1228", "4 4 14"}, {"2 TLOS 1x14", "3 TIBU 3x5"});
        days({"2 1 +1228", "4 4 *2"}, {"2 TLOS 1x60", "3 TIBU 3x10"}, "4 4");
        days({"2 1 +1228", "4 5 ", "4 4 7"}, {"2 TLOS 1x7", "3 TIBU 3x7"}); // by a click
        days({"2 1 +1227", "4 4 5"}, {"2 TLOS 1x30", "3 TIBU 3x5"});
        days({"2 1 +1226", "4 4 7"}, {"2 TLOS 1x7", "3 -L0909 1x1"});
        days({"2 1 +1223", "4 4 7"}, {"2 **HTN", "3 TIBU 3x7"});
        days({"2 1 +1225", "4 4 60"}, {"2 TAMX 3x60", "3 TIBU 3x60"});
        days({"2 1 +1224", "3 4 90", "2 1 +1228"}, {"2 TLOS 1x90", "3 TIBU 3x5"}, "4 4");
        days({"2 1 *HTN", "3 4 *FLU", "4 4 14"}, {"2 TLOS 1x30", "3 TIBU 3x14"});
        days({"2 1 *FLU", "3 4 *HTN", "4 4 7"}, {"2 TIBU 3x3", "3 TLOS 1x7"});
        days({"2 1 *FLU", "3 4 *HTM", "4 4 60"}, {"2 TIBU 3x3", "3 *HTM 0x60"});
        days({"2 1 *FLU", "3 4 *FLI", "4 4 5"}, {"2 TIBU 3x5", "3 *FLI 0x5"});
        days({"2 1 +1226", "4 4 *GAST", "5 4 14"}, // of which one stands there
             {"2 TLOS 1x14", "3 -L0909 1x1", "4 TIBU 3x14"}, "5 5");
        QTest::newRow("days over tests and a shot")
            << QStringList{"149=YES"}
            << QStringList{"2 1 *HTN", "3 4 *SHOT", "4 4 -L0909", "5 1 -X0101", "5 5 0a1",
                           "6 1 TCBC", "6 3 1",     "6 4 1",      "7 1 *LIPID", "9 4 60"}
            << QStringList{"2 TLOS 1x60", "3 TKET 1x1",  "4 -L0909",    "5 -X0101 0A1",
                           "6 TCBC 1x1",  "7 TATO 1x60", "8 -L0102 1x1"}
            << "10 1";
        QTest::newRow("but not over a drug, nor over days")
            << QStringList{"149=YES"} << QStringList{"2 1 *HTN", "3 4 90", "4 1 *HTN",   "5 4 TLOS",
                                                     "5 3 1",    "5 4 30", "6 1 *LIPID", "8 4 60"}
            << QStringList{"2 TLOS 1x90", "4 TLOS 1x30", "5 TLOS 1x30", "6 TATO 1x60", "7 -L0102 1x1"}
            << "9 1";
        QTest::newRow("routine as one row")
            << none << QStringList{"2 1 **COLD"} << QStringList{"2 **COLD"} << "2 3";
    }
    void typed()
    {
        QFETCH(QStringList, options);
        QFETCH(QStringList, entries);
        for (const QString &option : options)
            clinic_.set(option.section('=', 0, 0).toInt(), option.section('=', 1));
        Visit visit = newVisit();
        EntryResult result;
        for (const QString &entry : entries) {
            const int row = entry.section(' ', 0, 0).toInt(), column = entry.section(' ', 1, 1).toInt();
            const bool isLed = row == result.row && column == result.column;
            result = OrderEntry(visit, {}, isLed ? result.placed : PlacedRows())
                         .enter(row, column, entry.section(' ', 2));
        }
        for (const QString &option : options) clinic_.set(option.section('=', 0, 0).toInt(), "");
        QTEST(shown(visit), "slip");
        QTEST(QString("%1 %2").arg(result.row).arg(result.column), "next");
    }

    // The clerk hands no usage down to the drugs above, so each word in an empty row is a code.
    void codesInTheUsageOfAClaim()
    {
        Visit visit = newVisit();
        visit.policy = VisitPolicy::claims();
        OrderEntry entry(visit);
        entry.enter(2, OrderColumn::Code, "TAMX");
        entry.enter(2, OrderColumn::Usage, "TKET");
        entry.enter(4, OrderColumn::Usage, "TAMY");
        QCOMPARE(shown(visit), (QStringList{"2 TAMX 1x3", "3 TKET 1x1", "4 TAMY"}));
    }

    // Each of several lookups goes by the patient's age, unless the clinic weighs its patients.
    void aChildGetsItsDose()
    {
        for (const char *rule : {"0", "", "1"}) {
            clinic_.set(155, rule);
            Visit visit = newVisit();
            visit.patient.Age = "7.3";
            OrderEntry(visit).enter(2, OrderColumn::Name, "AAPS NIX AMCS /");
            QCOMPARE(shown(visit), QString(rule) == "1"
                                       ? (QStringList{"2 AAPS 9x3 31023", "3 NIX", "4 AMCS 6x3 31023"})
                                       : (QStringList{"2 AAPS 21x3 31023", "3 NIX", "4 AMCS 18x3 31023"}));
        }
        clinic_.set(155, "");
    }

    void whatIsUnknownIsNamed()
    {
        Visit visit = newVisit();
        const auto unknown = [&](int column, const QString &text) {
            return OrderEntry(visit).enter(visit.orders.nextFree(), column, text).unknown.join(' ');
        };
        for (const QString code : {"NIX", "*NIX", "**NIX", "-L0909", "+0101"})
            QCOMPARE(unknown(OrderColumn::Code, code), code);
        QCOMPARE(unknown(OrderColumn::Code, "+05"), "TOLD");
        QCOMPARE(unknown(OrderColumn::Name, "nix tamx g35 nil /"), "NIX NIL");
    }

    // A drug that is ordered twice is taken for the days of both orders, however its code was typed.
    void smallLettersAreTheSameDrug()
    {
        Visit visit = newVisit();
        OrderEntry(visit).enter(2, OrderColumn::Code, "TAMX");
        OrderEntry(visit).enter(3, OrderColumn::Code, "tamx");
        QCOMPARE(int(priceOf(gather(visit), {}).WonYe.TotTooYakCnt), 6);
    }

    void dialogs()
    {
        Visit visit = newVisit();
        OrderEntry entry(visit);
        QCOMPARE(entry.enter(2, OrderColumn::Code, "?").dialog, EntryResult::Items);
        QCOMPARE(entry.enter(2, OrderColumn::Code, "-X0101").column, int(OrderColumn::Usage));
        QCOMPARE(entry.enter(2, OrderColumn::Usage, "?").dialog, EntryResult::XrayMethods);
        QCOMPARE(entry.enter(3, OrderColumn::Usage, ".").dialog, EntryResult::Usage);
        const EntryResult note = entry.enter(3, OrderColumn::Name, "/페니실린 두드러기");
        QCOMPARE(note.note, "페니실린 두드러기");
        QCOMPARE(shown(visit), QStringList{"2 -X0101"});
    }

    void diagnosesComeAlong()
    {
        Visit visit = newVisit();
        OrderEntry entry(visit);
        entry.enter(2, OrderColumn::Code, "TKIT");
        entry.enter(6, OrderColumn::Code, "J069"); // no item: a diagnosis, and there already
        entry.enter(6, OrderColumn::Name, "g35");
        entry.enter(7, OrderColumn::Code, "**COLD");
        QStringList codes;
        for (const DiagnosisLine &line : visit.diagnoses.lines()) codes += line.code;
        QCOMPARE(codes, (QStringList{"J06.9", "G35"}));
        QCOMPARE(visit.diagnoses.at(1).name, "급성 상기도감염, 상세불명");
        QVERIFY(visit.orders.at(6).isBlank());
    }

    void aThirteenthDiagnosisIsRefused()
    {
        Visit visit = newVisit();
        for (int row = 1; row <= Diagnoses::most; ++row) visit.diagnoses[row].code = QString("S%1").arg(row);
        QVERIFY(!OrderEntry(visit).enter(2, OrderColumn::Code, "G35").refused.isEmpty());
        QVERIFY(visit.orders.lines().isEmpty());
    }

    // In the row of a drug, and in the empty one below it.
    void whatIsNoNumberIsRefused()
    {
        Visit visit = newVisit();
        OrderEntry entry(visit);
        entry.enter(2, OrderColumn::Code, "TAMX");
        for (const int row : {2, 3})
            for (const int column : {OrderColumn::Dose, OrderColumn::Days})
                for (const char *typed : {"1/2", "1,5", "1,000", "1O", "0,5", "1.2.3", "1e2", "2 3", ".",
                                          "*2x", "/0", "0A1", "3TC", "+ 1029", "*1029"}) {
                    const EntryResult result = entry.enter(row, column, typed);
                    QVERIFY2(!result.refused.isEmpty() && !result.firstChanged, typed);
                    QCOMPARE(result.row * 10 + result.column, row * 10 + column);
                }
        for (const QPoint cell : {QPoint(2, 3), QPoint(2, 4), QPoint(3, 3)})
            for (const char *code : {"TAMX", "*COLD", "+0105", "+1029"})
                QVERIFY(!entry.enter(cell.x(), cell.y(), code).refused.isEmpty());
    }

    void aListOfCodesIsTakenWholeOrNotAtAll()
    {
        Visit visit = newVisit();
        const QString twenty = QString("TAMX ").repeated(20);
        QVERIFY(!OrderEntry(visit).enter(2, OrderColumn::Name, twenty + "TKET /").refused.isEmpty());
        QVERIFY(visit.orders.lines().isEmpty());
        OrderEntry(visit).enter(2, OrderColumn::Name, twenty + '/');
        QCOMPARE(visit.orders.lines().size(), 20);
    }

    void aFullSlipRefuses()
    {
        Visit visit = newVisit();
        for (int row = Orders::first; row < Orders::last; ++row) visit.orders[row].name = "증상";
        const EntryResult result = OrderEntry(visit).enter(Orders::last, OrderColumn::Code, "*COLD");
        QVERIFY(!result.refused.isEmpty());
        QVERIFY(visit.orders.at(Orders::last).isBlank());
        QVERIFY(visit.diagnoses.lines().isEmpty());
        QCOMPARE(OrderEntry(visit).enter(Orders::last, OrderColumn::Code, "TKET").refused, "");
        QVERIFY(!visit.orders.insert(5));
    }

    // A department's window returns its whole order; what the doctor wrote herself stays.
    void boardsReplaceTheirOrders()
    {
        Visit visit = newVisit();
        OrderEntry entry(visit);
        entry.enter(2, OrderColumn::Name, "기침");
        entry.enter(3, OrderColumn::Code, "-L0102");
        entry.enter(4, OrderColumn::Code, "TCBC");
        entry.enter(5, OrderColumn::Code, "-X0101");
        QVERIFY(!entry.replaceBoard(Board::Lab, {}).firstChanged);
        entry.replaceBoard(Board::Lab, {{"-L0201", "요당", {"", "1", "1"}}});
        entry.replaceBoard(Board::Xray, {{"-X0101", "흉부", {"2A1", "", ""}}});
        QCOMPARE(shown(visit), (QStringList{"2 기침", "3 -L0201 1x1", "4 -X0101 2A1"}));
        QCOMPARE(visit.orders.at(4).name, "흉부 -R");
        entry.enter(3, OrderColumn::Code, "-L0202"); // the replaced test is no longer ordered
        QStringList ordered;
        for (const OrderLine &order : expandOrders(visit).boards) ordered += order.code;
        QCOMPARE(ordered, (QStringList{"-L0202", "-X0101"}));
    }

    void aWrongCodeIsNoOrder()
    {
        Visit visit = newVisit();
        OrderEntry entry(visit);
        for (const char *code : {"NIX", "-X0999", "**NIX", "++0101"})
            entry.enter(visit.orders.nextFree(), OrderColumn::Code, code);
        const ExpandedOrders orders = expandOrders(visit);
        QVERIFY(orders.lines.isEmpty() && orders.boards.isEmpty() && orders.notInMaster.isEmpty());
        entry.replaceBoard(Board::Xray, {{"-X0101", "흉부", {"2A1", "", ""}}});
        QCOMPARE(shown(visit).size(), 5);
    }

    // What is billed, as "code dose x days".
    void claimLines_data()
    {
        QTest::addColumn<QStringList>("options");
        QTest::addColumn<QStringList>("codes"); // with dose, days, usage: "TAMX 1 3 10000"
        QTest::addColumn<QStringList>("lines");
        const QStringList none;
        QTest::newRow("routine with its days")
            << none << QStringList{"**COLD 0 5"} << QStringList{"TAMX 2x5", "TCBC 1x1"};
        QTest::newRow("a routine's own steps, once")
            << QStringList{"166=YES"} << QStringList{"TIBU 1 1", "**TAPER", "**TAPER"}
            << QStringList{"TIBU 1x1", "TAMX 6x3", "TAMX 4x3", "TAMX 2x3"};
        QTest::newRow("repeat with its days")
            << none << QStringList{"++20030305 0 5"} << QStringList{"TAMX 3x5", "TKET 1x1", "TOLD 2x2"};
        QTest::newRow("not claimed") << none << QStringList{"-L0102 1 1 x V", "TKET 1 1 x V"}
                                     << QStringList{"TKET 1x1 V"};
        QTest::newRow("marked") << none << QStringList{"-L0102+ 1 1", "**COLD+"}
                                << QStringList{"TCBC+ 1x1", "TAMX+ 2x3", "TCBC+ 1x1"};
        QTest::newRow("a group") << QStringList{"161=TUA4"} << QStringList{"-L02 1 1"}
                                 << QStringList{"UA01 1x1", "UA02 1x1", "TUA4 1x1"};
        QTest::newRow("X-ray") << none << QStringList{"-X0101 0 0 1A1", "-X0101 0 0 7A1"}
                               << QStringList{"TXCH 1x1", "TFLM 2x1", "TXCH 2x2", "TFLM 2x2"};
        QTest::newRow("tests that the patient pays")
            << QStringList{"161=TUA4"} << QStringList{"-L0201+ 1 1"} << QStringList{"UA01+ 1x1", "TUA4+ 1x1"};
        QTest::newRow("no such side")
            << none << QStringList{"-X0101 0 0 9A1"} << QStringList{"TXCH 1x1", "TFLM 1x1"};
        QTest::newRow("joined without a method")
            << QStringList{"385=YES"} << QStringList{"-X0101 0 0 1A1", "-X0101"}
            << QStringList{"TXCH 1x1", "TFLM 2x1"};
        QTest::newRow("X-rays joined")
            << QStringList{"385=YES"} << QStringList{"-X0101 0 0 1A1", "-X0101 0 0 0A1"}
            << QStringList{"TXCH 2x1", "TFLM 3x1"};
    }
    void claimLines()
    {
        QFETCH(QStringList, options);
        QFETCH(QStringList, codes);
        for (const QString &option : options)
            clinic_.set(option.section('=', 0, 0).toInt(), option.section('=', 1));
        Visit visit = newVisit();
        for (int i = 0; i < codes.size(); ++i) {
            const QStringList parts = codes[i].split(' ');
            OrderLine &line = visit.orders[Orders::first + i];
            line.code = parts[0];
            line.dose = parts.value(1).toFloat(), line.days = parts.value(2).toFloat();
            line.usage = parts.value(3);
            line.notClaimed = parts.value(4) == "V";
        }
        QStringList lines;
        for (const OrderLine &line : expandOrders(visit).lines)
            lines += QString("%1 %2x%3%4")
                         .arg(line.code)
                         .arg(line.dose)
                         .arg(line.days)
                         .arg(line.notClaimed ? " V" : "");
        for (const QString &option : options) clinic_.set(option.section('=', 0, 0).toInt(), "");
        QTEST(lines, "lines");
    }

    // A routine inside a repeated visit is expanded once, and a visit never repeats itself.
    void repeatsOfRepeats()
    {
        OrderClinic::slip("1234", "20260302", {kept("**COLD", "감기")});
        OrderClinic::slip("1234", "20260303", {kept("++20260302", ""), kept("++20260303", "")});
        Visit visit = newVisit();
        visit.orders[2].code = "++20260303";
        const ExpandedOrders orders = expandOrders(visit);
        QCOMPARE(orders.lines.size(), 2);
        QCOMPARE(orders.boards.size(), 1);
    }

    void menus()
    {
        Visit visit = newVisit();
        OrderEntry entry(visit);
        const QStringList codes{"TAMX", "TKET+", "-L0102"};
        for (int i = 0; i < codes.size(); ++i) entry.enter(2 + i, OrderColumn::Code, codes[i]);
        entry.enter(5, OrderColumn::Name, "^발적");
        entry.enter(6, OrderColumn::Name, "기침");
        Orders &orders = visit.orders;
        orders.mark(3, Orders::Mark::NotClaimed);
        QCOMPARE(shown(visit).at(1), "3 TKET 1x1 V");
        orders.mark(3, Orders::Mark::Normal);
        orders.setDays(7, 9);
        QCOMPARE(shown(visit).mid(0, 2), (QStringList{"2 TAMX 1x9 10000", "3 TKET 1x1"}));
        orders.clearTexts(Orders::Symptom);
        orders.clearOrders(3);
        QCOMPARE(shown(visit), (QStringList{"2 TAMX 1x9 10000", "5 ^발적"}));
        orders.clearClass(2);
        QCOMPARE(shown(visit), QStringList{"5 ^발적"});
    }

    // Whatever an item is billed for, the master may lack it by now.
    void whatTheMasterLacksIsNamed()
    {
        clinic_.set(161, "TUA4");
        Database(Settings::current().Path_Medi, Database::Shared)
            .run("delete from {medi} where Code in ('TAMX', 'TCBC', 'TFLM', 'TUA4')");
        const QStringList cases[] = {
            {"TKET", ""},       {"TAMX+", "TAMX"},  {"**COLD", "TAMX TCBC"}, {"++20030305", "TAMX TOLD"},
            {"-L0102", "TCBC"}, {"-L0201", "TUA4"}, {"-L0909", "-L0909"},    {"-X0101", "TFLM", "1A1"}};
        for (const QStringList &order : cases) {
            Visit visit = newVisit();
            OrderLine &line = visit.orders[Orders::first];
            line.code = order[0], line.usage = order.value(2);
            ItemLookup(visit).complete(line);
            QCOMPARE(expandOrders(visit).notInMaster.join(' '), order[1]);
        }
    }
};

QTEST_MAIN(TestEntry)
#include "entry.moc"
