#include "foundation/records/admission.h"
#include "foundation/settings.h"
#include "platform/linefile.h"
#include "platform/paths.h"
#include "visit/classify.h"
#include "visit/gather.h"
#include "visit/pastvisits.h"
#include "visit/records/usagecodes.h"
#include "visit/tests/orderclinic.h"

#include <QScopedValueRollback>
#include <QTest>

class TestVisit : public QObject
{
    Q_OBJECT
    OrderClinic clinic_;

private slots:
    void initTestCase() { OrderClinic::patient("1234"); }
    void cleanup() { Clock::setNow(QDateTime(QDate(2026, 3, 16), QTime(10, 0))); }

    void firstOrReturn_data()
    {
        QTest::addColumn<QStringList>("options");
        // The last paid visit, its medication days and insurance class; or the day alone.
        QTest::addColumn<QString>("paid");
        QTest::addColumn<QString>("day");
        QTest::addColumn<QString>("time");
        QTest::addColumn<int>("kind");
        QTest::addColumn<QString>("head");
        const QStringList none;
        const QString day = "20040320", head = "2004-03-20"; // a Saturday

        QTest::newRow("never here") << none << "" << day << "10:00" << int(VisitKind::First) << head;
        QTest::newRow("20 days") << none << "20040229 0 1" << day << "10:00" << int(VisitKind::Return)
                                 << head;
        QTest::newRow("45 days") << none << "20040204 0 1" << day << "10:00" << int(VisitKind::First) << head;
        QTest::newRow("own limit") << QStringList{"388=60"} << "20040204 0 1" << day << "10:00"
                                   << int(VisitKind::Return) << head;
        QTest::newRow("medicine until 31 days ago")
            << QStringList{"200=YES"} << "20040204 15 1" << day << "10:00" << int(VisitKind::First) << head;
        QTest::newRow("medicine until 30 days ago")
            << QStringList{"200=YES"} << "20040204 16 1" << day << "10:00" << int(VisitKind::Return) << head;
        QTest::newRow("last year, uninsured")
            << none << "20031230 0 0" << day << "10:00" << int(VisitKind::First) << head;
        QTest::newRow("last year") << QStringList{"388=90"} << "20031230 0 1" << day << "10:00"
                                   << int(VisitKind::Return) << head;
        QTest::newRow("elsewhere, 30 days")
            << none << "20040219" << day << "10:00" << int(VisitKind::Return) << head;
        QTest::newRow("elsewhere, 31 days")
            << none << "20040218" << day << "10:00" << int(VisitKind::First) << head;
        QTest::newRow("has medicine from elsewhere")
            << QStringList{"200=YES"} << "20040401" << day << "10:00" << int(VisitKind::Return) << head;
        QTest::newRow("Saturday afternoon")
            << none << "" << day << "14:00" << int(VisitKind::FirstNight) << head + "(14:00심야진료)";
        QTest::newRow("no closing time")
            << QStringList{"115="} << "" << day << "10:00" << int(VisitKind::First) << head;
        QTest::newRow("at closing time") << none << ""
                                         << "20040319"
                                         << "18:00" << int(VisitKind::First) << "2004-03-19";
        QTest::newRow("Sunday night") << none << "20040320 0 1"
                                      << "20040321"
                                      << "22:00" << int(VisitKind::ReturnHoliday) << "2004-03-21(공휴)";
    }
    void firstOrReturn()
    {
        QFETCH(QStringList, options);
        QFETCH(QString, paid);
        QFETCH(QString, day);
        QFETCH(QString, time);
        const QScopedValueRollback settings(Settings::current());
        for (const QString &option : options)
            clinic_.set(option.section('=', 0, 0).toInt(), option.section('=', 1));
        const QString chtNo = QTest::currentDataTag();
        OrderClinic::patient(chtNo.left(15), InsuranceClass::InsuredOut, 8);
        const QStringList last = paid.split(' ');
        if (last.size() == 3)
            OrderClinic::paidVisit(chtNo.left(15), last[0], last[1].toInt(), last[2].toInt());
        else // in the program that he was taken over from
            Database(Settings::current().Path_Person, Database::Shared)
                .run("update {person} set tn1 = ? where Code = ?", {paid.toInt(), chtNo.left(15)});
        Clock::setNow(QDateTime(QDate::fromString(day, "yyyyMMdd"), QTime::fromString(time, "HH:mm")));

        const Visit visit = Visit::open(chtNo.left(15), day);
        QTEST(visit.kind, "kind");
        QTEST(visit.headText, "head");
        QCOMPARE(visit.specialCase, int(SpecialCase::Veteran));
        QVERIFY(!visit.changed());
    }

    void eachDepartmentTookHimOverWithItsOwnLastVisit()
    {
        OrderClinic::patient("both");
        Database(Settings::current().Path_Person, Database::Shared)
            .run("update {person} set tn1 = 20260310, tn2 = 20260105 where Code = 'both'");
        QCOMPARE(Visit::open("both", "20260316").kind, int(VisitKind::Return));
        const AtWork dentist(2);
        QCOMPARE(Visit::open("both", "20260316").kind, int(VisitKind::First));
    }

    void whatIsWrittenInTheEveningOfAnEarlierDayWasNotAtNight()
    {
        Clock::setNow(QDateTime(QDate(2026, 3, 16), QTime(21, 0)));
        OrderClinic::patient("evening");
        QCOMPARE(Visit::open("evening", "20260313").kind, int(VisitKind::First));
        Class_List received;
        received.Rec_Key = "20260313evening", received.Rec_Code = "evening", received.Rec_Ymd = "20260313";
        received.Rec_Tme = "19:30:00";
        received.store(Database(Settings::current().Path_List + "2026", Database::Shared));
        QCOMPARE(Visit::open("evening", "20260313").headText, "2026-03-13(19:30심야진료)");
    }

    // Between the ward and the outpatients the kind follows the class, by the time of the visit's row.
    void theKindFollowsTheClass()
    {
        using namespace InsuranceClass;
        OrderClinic::patient("moved");
        Class_List row;
        row.Rec_Key = "20260316moved", row.Rec_Code = "moved", row.Rec_Ymd = "20260316";
        row.Rec_Tme = "19:30:00";
        row.store(Database(Settings::current().Path_List + "2026", Database::Shared));
        Visit visit = Visit::open("moved", "20260316");
        const auto after = [&visit](int insuranceClass) {
            changeClass(visit, insuranceClass);
            return QString("%1 %2").arg(visit.kind).arg(visit.headText);
        };
        QCOMPARE(after(Aid1Out), "1 2026-03-16");
        QCOMPARE(after(InsuredIn), "0 2026-03-16");
        visit.specialCase = SpecialCase::Emergency;
        QCOMPARE(after(InsuredOut), "2 2026-03-16(19:30심야진료)");
        QCOMPARE(visit.specialCase, int(SpecialCase::Emergency));
        visit.kind = VisitKind::Family; // by hand
        QCOMPARE(after(InsuredIn), "17 2026-03-16(19:30심야진료)");
    }

    // The class was chosen in the slip on the first day, and his record still has an outpatient's.
    void theNextWardDay_data()
    {
        QTest::addColumn<QString>("paid");
        QTest::addColumn<int>("paidClass");
        QTest::addColumn<QString>("discharged");
        QTest::addColumn<bool>("isReceived");
        QTest::addColumn<int>("expected");
        using namespace InsuranceClass;
        const auto row = [](const char *name, const char *paid, int paidClass, const char *discharged,
                            bool isReceived, int expected) {
            QTest::newRow(name) << paid << paidClass << discharged << isReceived << expected;
        };
        row("in the ward", "20260315", InsuredIn, "", false, InsuredIn);
        row("he leaves today", "20260313", InsuredIn, "20260316", false, InsuredIn);
        row("he left", "20260315", InsuredIn, "20260315", false, InsuredOut);
        row("he came by the desk", "20260315", InsuredIn, "", true, InsuredOut);
        row("long ago", "20260312", InsuredIn, "", false, InsuredOut);
        row("an outpatient since", "20260315", InsuredOut, "", false, InsuredOut);
    }
    void theNextWardDay()
    {
        QFETCH(QString, paid);
        QFETCH(int, paidClass);
        QFETCH(QString, discharged);
        QFETCH(bool, isReceived);
        const QString chtNo = QString(QTest::currentDataTag()).left(15);
        OrderClinic::patient(chtNo);
        OrderClinic::paidVisit(chtNo, paid, 0, paidClass);
        Admission stay(chtNo, 1);
        stay.Rec_Bun = 1, stay.Rec_Inil = "20260311", stay.Rec_Outil = discharged;
        stay.add(Database(Settings::current().Path_IpInf, Database::Shared));
        Class_List row;
        row.Rec_Key = "20260316" + chtNo, row.Rec_Code = chtNo, row.Rec_Ymd = "20260316";
        row.Rec_Tme = "09:30:00";
        if (isReceived) row.store(Database(Settings::current().Path_List + "2026", Database::Shared));
        QTEST(Visit::open(chtNo, "20260316").insuranceClass, "expected");
    }

    void someDiagnosesAlwaysReturn()
    {
        OrderClinic::patient("I10");
        Class_ChtDisease stored;
        stored.Rec_Key = "I10^01", stored.Rec_Code = "I10", stored.Rec_Sw = "01";
        stored.Rec_Codes(1) = "I10";
        stored.store(Database(monthPath(Settings::current().Path_Chart, "20260316"), Database::Shared));
        QCOMPARE(Visit::open("I10", "20260316").kind, int(VisitKind::Return));
        const Database charts(monthPath(Settings::current().Path_Chart, "20260316"), Database::Shared);
        charts.run("update {dis} set code1 = 'HTN+' where key = 'I10^01'"); // the clinic's own code
        Database(Settings::current().Path_Dis, Database::Shared)
            .run("update {dis} set Mycode = 'HTN' where Code = 'I10'");
        QCOMPARE(Visit::open("I10", "20260316").kind, int(VisitKind::Return));

        const QString master = Settings::current().Path_Dis;
        clinic_.set(22, "C:\\Nowhere\\DIS"); // a first visit would cost him more
        QVERIFY_EXCEPTION_THROWN(Visit::open("I10", "20260316"), DbError);
        clinic_.set(22, master);
    }

    void theDoctorMayDecide()
    {
        OrderClinic::patient("45");
        OrderClinic::paidVisit("45", "20260130", 0);
        clinic_.set(389, "YES");
        clinic_.prompts.answers = {Answer::Ok, Answer::Cancel};
        QCOMPARE(Visit::open("45", "20260316").kind, int(VisitKind::First));
        QCOMPARE(Visit::open("45", "20260316").kind, int(VisitKind::Return));
        clinic_.set(389, "");
        QCOMPARE(clinic_.prompts.texts().last(),
                 "마지막 진료 후 30일을 초과하여 초진으로 산정합니다. (45일)");
    }

    // An answer comes into the slip once, also a long one, and whatever else the doctor wrote.
    void preExamAnswers()
    {
        const QString ymd = "20260313", answer = "~사흘 전부터 열이 나고 목이 아프며 밤에 기침이 심함";
        Database(monthPath(Settings::current().Path_Chart, ymd), Database::Shared)
            .run("insert into {present} (key, pre1, pre3) values (?, ?, '기침 3일')", {ymd + "1234", answer});
        QCOMPARE(shown(Visit::open("1234", ymd)), (QStringList{"2 " + answer, "3 기침 3일"}));
        const QStringList rows = textInRows(answer);
        OrderClinic::slip("1234", ymd, {kept("", rows[0]), kept("", rows[1]), kept("", "기침")});
        QCOMPARE(shown(Visit::open("1234", ymd)).size(), 3);
        clinic_.set(500, "20260101");
        QCOMPARE(shown(Visit::open("1234", ymd)).mid(2), (QStringList{"4 기침", "5 기침 3일"}));
        clinic_.set(500, "");
    }

    // The claims clerk corrects a visit by rules of her own.
    void claimsPolicy()
    {
        OrderClinic::patient("55");
        OrderClinic::paidVisit("55", "20260301", 0, InsuranceClass::GeneralOut);
        clinic_.set(155, "2");
        const auto open = [](const VisitPolicy &policy) {
            return Visit::open("55", "20260316", Visit::Screens::Open, policy);
        };
        QCOMPARE(open({}).kind, int(VisitKind::Return));
        Visit visit = open(VisitPolicy::claims());
        QCOMPARE(visit.kind, int(VisitKind::First)); // an uninsured visit doesn't count
        OrderEntry entry(visit);
        entry.enter(2, OrderColumn::Code, "TAMX", {"", "3", "7"});
        entry.enter(3, OrderColumn::Code, "TIBU");
        entry.enter(4, OrderColumn::Code, "TKIT");
        QCOMPARE(shown(visit).at(1), "3 TIBU 1x3");
        QVERIFY(visit.diagnoses.lines().isEmpty());
        clinic_.set(155, "");
    }

    void surcharges_data()
    {
        QTest::addColumn<int>("surcharge");
        QTest::addColumn<int>("before");
        QTest::addColumn<int>("after");
        const auto row = [](Surcharge surcharge, QList<int> before, int after) {
            for (int kind : before)
                QTest::addRow("%d from %d", int(surcharge), kind) << int(surcharge) << kind << after;
        };
        row(Surcharge::Holiday, {1, 2}, 3), row(Surcharge::Holiday, {4, 5}, 6);
        row(Surcharge::Holiday, {7, 8, 11}, 13), row(Surcharge::Holiday, {9, 10, 12}, 14);
        row(Surcharge::Night, {1, 3}, 2), row(Surcharge::Night, {4, 6}, 5);
        row(Surcharge::Night, {7}, 8), row(Surcharge::Night, {9}, 10), row(Surcharge::Night, {11}, 11);
        row(Surcharge::Night, {15}, 15), row(Surcharge::Night, {16}, 16);
        row(Surcharge::None, {2, 3, 15}, 1), row(Surcharge::None, {5, 6, 16}, 4);
        row(Surcharge::None, {8, 11, 13}, 7), row(Surcharge::None, {10, 12, 14}, 9),
            row(Surcharge::None, {17}, 17);
    }
    void surcharges()
    {
        QFETCH(int, surcharge);
        QFETCH(int, before);
        VisitContent visit;
        visit.headText = "2026-03-16(20:15심야진료)";
        visit.kind = before;
        QCOMPARE(nightTime(visit), "20:15");
        setSurcharge(visit, Surcharge(surcharge), "21:00");
        QTEST(visit.kind, "after");
        const QStringList marks{"", "(21:00 심야진료)", "(공휴)"};
        QCOMPARE(visit.headText, "2026-03-16" + marks[surcharge]);
        if (before != 17) QCOMPARE(int(surchargeOf(visit.kind)), surcharge);
    }

    // Typed and loaded, an item has the same price.
    void storedOrdersAreReadBack()
    {
        Class_Medi item;
        item.load(Database(Settings::current().Path_Medi), {"TAMX"});
        item.Rec_Jk(2) = "20260301", item.Rec_Price1(2) = 130, item.Rec_Nmk(2) = "새 이름";
        item.store(Database(Settings::current().Path_Medi, Database::Shared));
        OrderClinic::slip("1234", "20260310",
                          {kept("", "기침"), kept("TAMX+", "아목시실린", 3, 5, "31200", 1)});

        Visit visit = Visit::open("1234", "20260310");
        QVERIFY(visit.isStored && !visit.changed());
        QCOMPARE(shown(visit), (QStringList{"2 기침", "3 TAMX+ 3x5 31200 V"}));
        OrderEntry(visit).enter(4, OrderColumn::Code, "TAMX");
        QVERIFY(visit.changed());
        QCOMPARE(visit.orders.at(3).item, visit.orders.at(4).item);
        QCOMPARE(visit.orders.at(3).item.material, 130.f);
    }

    void protectedVisits()
    {
        OrderClinic::slip("1234", "20260311", {kept("TKET", "주사", 1, 1)});
        Database(monthPath(Settings::current().Path_Chart, "20260311"), Database::Shared)
            .run("update {slip} set tn2 = 1 where Ymd = '20260311'");
        QVERIFY(Visit::open("1234", "20260311").isProtected);
        const Visit hidden = Visit::open("1234", "20260311", Visit::Screens::Protected);
        QVERIFY(hidden.isHidden && hidden.orders.lines().isEmpty());
    }

    void elsewhereOnTheSameDay()
    {
        QCOMPARE(otherDepartments("1234", "20260312"), "");
        SlipRow slip;
        slip.Rec_Key = "202603121234^01";
        slip.Rec_Gb(4) = 55, slip.Rec_Gb(5) = 1;
        Settings::at(2).setSetup(291, "치과1실");
        slip.store(Database(monthPath(Settings::at(2).Path_Chart, "20260312"), Database::Shared));
        QCOMPARE(otherDepartments("1234", "20260312"), " <55.치  과-치과1실>");

        // The dentist is told of the physician, not of himself.
        const AtWork dentist(2);
        QCOMPARE(otherDepartments("1234", "20260312"), "");
        slip.Rec_Key = "202603124321^01";
        slip.Rec_Gb(4) = 2, slip.Rec_Gb(5) = 0;
        slip.store(Database(monthPath(Settings::at(1).Path_Chart, "20260312"), Database::Shared));
        QCOMPARE(otherDepartments("4321", "20260312"), " <02.신경과>");
    }

    void aFailedReadIsNoNewVisit()
    {
        const QString path = Settings::current().Path_Chart;
        clinic_.set(30, "C:\\Nowhere\\CHART");
        QVERIFY_EXCEPTION_THROWN(Visit::open("1234", "20260316"), DbError);
        clinic_.set(30, path);
    }

    void diagnosesMoveAsOne()
    {
        Diagnoses diagnoses;
        for (const char *code : {"J069+", "G35", "I10"}) QVERIFY(diagnoses.add(code, "20260316"));
        QVERIFY(!diagnoses.add("J06.9+", "20260316"));
        QVERIFY(!diagnoses.enter(5, "X99", "20260316"));
        QCOMPARE(diagnoses.at(1).code, "J06.9+");
        QCOMPARE(diagnoses.at(1).name, "(우측)급성 상기도감염, 상세불명");
        diagnoses.setSite(1, "좌측");
        QCOMPARE(diagnoses.at(1).code, "J06.9-");
        QCOMPARE(diagnoses.at(1).name, "(좌측)급성 상기도감염, 상세불명");
        diagnoses[3].fixedAmount = true;
        diagnoses.makeMain(3);
        QCOMPARE(diagnoses.at(1).code, "I10");
        QVERIFY(diagnoses.at(1).fixedAmount && !diagnoses.at(3).fixedAmount);
        QCOMPARE(diagnoses.at(2).code, "J06.9-");

        Class_ChtDisease stored;
        Class_Asks claim;
        claim.Rec_Ymd = "20260316";
        diagnoses[1].department = Department(55);
        diagnoses.store(stored, claim);
        Diagnoses again;
        again.load(stored);
        QVERIFY(again.at(1) == diagnoses.at(1));
        QCOMPARE(int(claim.Diseases[0].Rec_DisYulYek), 9);
    }

    void diagnosesAsTyped_data()
    {
        QTest::addColumn<QString>("ownCodes");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("line");
        QTest::newRow("three characters") << "00"
                                          << "i10"
                                          << "I10 본태성 고혈압";
        QTest::newRow("with its dot") << "00"
                                      << "J06.9*"
                                      << "J06.9* (양측)급성 상기도감염, 상세불명";
        QTest::newRow("brackets of the name stay") << "00"
                                                   << "Q991-"
                                                   << "Q99.1- (좌측)(양성)혹";
        QTest::newRow("own code") << "02"
                                  << "fp"
                                  << "FP 세균성 식중독, 상세불명";
        QTest::newRow("own codes aren't used") << "00"
                                               << "FP"
                                               << " ";
        QTest::newRow("no own code") << "03"
                                     << "I10"
                                     << "I10 본태성 고혈압";
        QTest::newRow("a side alone") << "02"
                                      << "-"
                                      << " ";
    }
    void diagnosesAsTyped()
    {
        QFETCH(QString, ownCodes);
        QFETCH(QString, typed);
        OrderClinic::disease("Q99.1", "(양성)혹");
        clinic_.set(132, ownCodes);
        Diagnoses diagnoses;
        diagnoses.enter(1, typed, "20260316");
        clinic_.set(132, "");
        QTEST(diagnoses.at(1).code + ' ' + diagnoses.at(1).name, "line");
    }

    void aNewSideChangesNothingElse()
    {
        OrderClinic::disease("Q99.2", "(양성)혹");
        Diagnoses diagnoses;
        diagnoses.enter(1, "Q992", "20260316");
        diagnoses[1].fixedAmount = true;
        diagnoses.setSite(1, "우측");
        diagnoses.setSite(1, "좌측");
        QCOMPARE(diagnoses.at(1).name, "(좌측)(양성)혹");
        diagnoses.enter(1, "Q992*", "20260316");
        QVERIFY(diagnoses.at(1).fixedAmount);
        diagnoses.enter(1, "I10", "20260316");
        QVERIFY(!diagnoses.at(1).fixedAmount);
    }

    void pastVisitsAreFiltered()
    {
        OrderClinic::patient("77");
        OrderClinic::slip("77", "20250110", {kept("TIBU", "옛 약", 1, 1, "", 0, 12)});
        OrderClinic::slip("77", "20251205", {kept("TIBU", "약", 1, 1, "", 0, 12)});
        OrderClinic::slip(
            "77", "20260105",
            {kept("", "기침"), kept("TAMX", "약", 1, 1, "", 0, 12), kept("TKET-", "주사", 1, 1, "", 1, 17)});
        const auto list = [](const PastFilter &filter) {
            QStringList lines;
            for (const PastLine &line : pastVisits("77", "20260316", filter))
                lines += QString(QChar(line.kind)) + line.ymd.mid(2) + line.code;
            return lines;
        };
        PastFilter filter;
        QCOMPARE(list(filter), (QStringList{"B260105(0,0)", "D260105_", "E260105TAMX", "E260105TKET-",
                                            "B251205(0,0)", "E251205TIBU"}));
        filter.isProtected = true;
        filter.content = PastFilter::Orders;
        filter.period = PastFilter::OneMonth;
        QCOMPARE(list(filter), (QStringList{"B260105(0,0)", "E260105TAMX"}));
        filter = {};
        filter.period = PastFilter::Everything;
        filter.orders = 7; // injections into a vein
        filter.content = PastFilter::Orders;
        QCOMPARE(list(filter), (QStringList{"B260105(0,0)", "E260105TKET-", "B251205(0,0)", "B250110(0,0)"}));
    }

    // Until the day of setting 500 the answers were kept apart from the slip.
    void pastAnswersAndUnreadMonths()
    {
        OrderClinic::slip("78", "20260205", {kept("TAMX", "약"), kept("", "기침")});
        const QString chart = monthPath(Settings::current().Path_Chart, "20260205");
        Database(chart, Database::Shared)
            .run("insert into {present} (key, Code, Ymd, pre2) values ('2026020578', '78', '20260205', "
                 "'~열')");
        QStringList unread;
        const auto list = [&unread](const QString &moved, int content) {
            OrderClinic::set(500, moved);
            PastFilter filter;
            filter.content = content;
            QStringList names;
            for (const PastLine &line : pastVisits("78", "20260316", filter, &unread)) names += line.name;
            OrderClinic::set(500, "");
            return names.join(' ');
        };
        QCOMPARE(list("2026-03-01", PastFilter::All), "2026-02-05 ~열 기침 약");
        QCOMPARE(list("20260301", PastFilter::Texts), "2026-02-05 ~열");
        QCOMPARE(list("2026-02-01", PastFilter::Texts), "2026-02-05 기침");

        OrderClinic::slip("78", "20240605", {kept("TIBU", "옛 약")});
        QVERIFY(replaceFile(Paths::real(monthPath(Settings::current().Path_Chart, "20240605") + ".mdb"),
                            QByteArray(4096, 'x')));
        QCOMPARE(list("", PastFilter::Orders), "2026-02-05 약");
        QCOMPARE(unread, QStringList{"202406"});
    }

    // Not the own department's visit of the same day, and no row that refers to what only the other one has.
    void anotherDepartmentsVisitIsTakenOver()
    {
        OrderClinic::patient("79");
        OrderClinic::slip("79", "20260206", {kept("TKET", "주사", 1, 1)});
        Settings::turnTo(2);
        OrderClinic::slip("79", "20260206", {kept("TAMX", "약", 3, 5), kept("**EXT", "발치")});
        Settings::turnTo(1);
        PastFilter filter;
        filter.setup = 2;
        const PastLine head = pastVisits("79", "20260316", filter).first();
        for (bool asOneRow : {false, true}) {
            Visit visit = Visit::open("79", "20260316");
            OrderEntry(visit).repeat(head, asOneRow);
            QCOMPARE(shown(visit), (QStringList{"2 TAMX 3x5", "3 발치"}));
        }
    }

    void historyNotes()
    {
        HistoryNote first{"1234", "20260316", 0, "*페니실린"}, second{"1234", "20260316", 0, "부친 당뇨"};
        first.store();
        second.store();
        QCOMPARE(second.no, 2);
        first.text = "";
        first.store();
        HistoryNote third{"1234", "20260316", 0, "새 기록"};
        third.store();
        QCOMPARE(third.no, 3);
        QCOMPARE(HistoryNote::all("1234").size(), 2);

        // Another workstation removes the last note and writes one, which gets its number.
        HistoryNote corrected = third, removed = third, others{"1234", "20260316", 0, "다른 방에서"};
        third.text = removed.text = "";
        third.store();
        others.store();
        corrected.text = "고친 기록";
        corrected.store();
        removed.store();
        QStringList texts;
        for (const HistoryNote &note : HistoryNote::all("1234")) texts += note.text;
        QCOMPARE(texts, (QStringList{"부친 당뇨", "다른 방에서", "고친 기록"}));

        third.text = QString("가").repeated(51);
        QVERIFY_EXCEPTION_THROWN(third.store(), DbError);
    }

    // What the picker writes, it reads back.
    void specialCodes_data()
    {
        QTest::addColumn<SpecialCode>("code");
        QTest::addColumn<QString>("text");
        SpecialCode code;
        QTest::newRow("nothing") << code << "";
        code.area = 35;
        QTest::newRow("area") << code << "0#500";
        code = {};
        code.surcharge = 1, code.secondSurgery = true, code.marks = {5};
        QTest::newRow("second surgery at night") << code << "11805";
        code = {};
        code.repeatedSurgery = code.secondSurgery = true, code.marks = {94};
        QTest::newRow("both surgeries") << code << "02094";
        code = {};
        code.marks = {17, 30};
        QTest::newRow("own marks") << code << "01730";
        code = {};
        code.bothSides = code.laparoscopic = true;
        QTest::newRow("flat rate") << code << "BL";
    }
    void specialCodes()
    {
        QFETCH(SpecialCode, code);
        QFETCH(QString, text);
        QCOMPARE(code.text(), text);
        QVERIFY(SpecialCode::read(text) == code);
    }

    void placesOfTheBody()
    {
        const auto places = SpecialCode::places();
        QCOMPARE(places.size(), 54);
        QCOMPARE(places.first().text, "41 L/   수탁검사");
        QCOMPARE(places[5].text, "46 LF1/ 왼.손가락엄지");
        QCOMPARE(places[41].text, "82 T10/ 흉추10번");
        QCOMPARE(places[44].text, "85 L01/ 요추1번");
        QCOMPARE(places.last().text, "94 S01/ 선추5번");
    }

    // A folder that can't be read for a moment must not come back empty.
    void usageFilesAreNeverWiped()
    {
        const QString folder = Setup(Setting::UsageFolder);
        for (const char *name : {"투여횟수", "처방용법", "식간후전", "매식시간"})
            writeLines(folder + '\\' + name + ".txt", {"0. ", "1. 하나", "A. 열"});
        UsageFiles files;
        QVERIFY(files.load());
        files.texts[UsageFiles::Meals][2] = "둘";
        writeLines(folder + "\\매식시간.txt", {"0. ", "1. 남이 고침"});
        QVERIFY(files.save());
        QCOMPARE(readLines(folder + "\\식간후전.txt").value(10), "A. 열"); // under its key, not its line
        QCOMPARE(readLines(folder + "\\매식시간.txt").value(1), "1. 남이 고침");
        clinic_.set(357, "C:\\Gone");
        QVERIFY(!files.load());
        clinic_.set(357, folder);
        QVERIFY(!files.save());
        QVERIFY(files.load());
        QCOMPARE(files.texts[UsageFiles::Meals].value(1), "하나");
    }
};

QTEST_MAIN(TestVisit)
#include "visit.moc"
