#include "foundation/records/admission.h"
#include "foundation/settings.h"
#include "platform/paths.h"
#include "visit/classify.h"
#include "visit/records/preexam.h"
#include "visit/saving/correction.h"
#include "visit/saving/visitrow.h"
#include "visit/tests/orderclinic.h"
#include "visit/tests/plainclose.h"

#include <QProcess>
#include <QRandomGenerator>
#include <QTest>
#include <QThread>

// Settles a visit without asking and keeps what it was told.
class TestClose : public PlainClose
{
public:
    bool goesBack = false;
    std::function<void()> meanwhile = [] {}; // while the dialog is open
    QStringList calls;
    QList<WaitPayMessage> messages;
    int prescription = 0;
    QString dated; // the prescription's day; else the one proposed
    QList<int> bills;

    bool enterAdmission(const Visit &) override
    {
        calls += "admission";
        return false;
    }
    std::optional<Closing> close(const ClosingVisit &visit) override
    {
        calls += "close";
        meanwhile();
        if (goesBack) return std::nullopt;
        Closing settled{.toCollect = amountToCollect(visit.price.Totals, visit.claim),
                        .prescription = visit.prescription};
        if (!dated.isEmpty()) settled.prescription->ymd = dated;
        bills += settled.toCollect;
        return settled;
    }
    void announce(const ClosingVisit &, const QList<WaitPayMessage> &told) override
    {
        calls += "announce";
        messages = told;
    }
    void print(const ClosingVisit &visit, const Closing &, const ExpandedOrders &) override
    {
        calls += "print";
        prescription = visit.claim.Rec_Tn(4);
    }
};

static qint64 count(const QString &path, const QString &table, const QString &where = "1")
{
    Rows row = Database(path).rows(QString("select count(*) from {%1} where %2").arg(table, where));
    row.next();
    return row.number(0);
}

// Every row that any database holds about a patient in the month of that day, as "table column=value ...".
static QStringList everything(const QString &chtNo, const QString &ymd)
{
    const Class_Setup &setup = Settings::current();
    const QString chart = monthPath(setup.Path_Chart, ymd), claims = monthPath(setup.Path_DayAsk, ymd),
                  prescriptions = monthPath(Setup(Setting::PsDb), ymd);
    const QList<QStringList> tables{{chart, "slip", "Code"},
                                    {chart, "dis", "Code"},
                                    {claims, "ask_head", "Code"},
                                    {claims, "ask_nae", "Code"},
                                    {claims, "dis", "Code"},
                                    {prescriptions, "pshead", "Chtno"},
                                    {prescriptions, "psslip", "Chtno"},
                                    {setup.Path_Month, "NaeWonMonth", "Code"},
                                    {setup.Path_List + ymd.left(4), "list", "Code"}};
    QStringList rows;
    for (const QStringList &table : tables) {
        const QString sql = QString("select * from {%1} where %2 = ?").arg(table[1], table[2]);
        for (Rows row = Database(table[0]).rows(sql, {chtNo}); row.next();) {
            QString text = table[1];
            for (int i = 0; i < row.columns(); ++i)
                if (const QString value = row.text(i).trimmed();
                    value != "" && value != "0" && value != "0.0")
                    text += QString(" %1=%2").arg(row.name(i), value);
            rows += text;
        }
    }
    rows.sort();
    return rows;
}

static const char today[] = "20260316";

// A visit's life in three steps: a small one, a large one with another diagnosis, and deleted.
static bool takeStep(const QString &chtNo, int step, PromptScript &prompts)
{
    Visit visit = Visit::open(chtNo, today);
    if (step == 2) {
        prompts.answers = QList<Answer>(3, Answer::Yes);
        return deleteVisit(visit).has_value();
    }
    if (step == 0) // each life begins with the same number, though the last one's stays taken
        Database(monthPath(Setup(Setting::PsDb), today), Database::Shared)
            .run("delete from {pshead} where trim(Chtno) = ''");
    visit.orders.clear();
    OrderEntry(visit).enter(Orders::first, OrderColumn::Code, "TAMX", {"", step ? "2" : "1", "1"});
    visit.orders.setLines(QList<OrderLine>(step ? 40 : 1, visit.orders.at(Orders::first)));
    visit.diagnoses.clear();
    visit.diagnoses.add(step ? "I10" : "J06.9", today);
    TestClose close;
    return saveVisit(visit, close, {SaveRequest::Quick}).stored;
}

// One of many workstations: saves six patients of its own, or takes one through those steps for ever.
static int workAsAnotherWorkstation(const QString &folder, const QString &what)
{
    QDir::setCurrent(folder + "/chart");
    Workstation::load();
    Clock::setNow(QDateTime(QDate(2026, 3, 16), QTime(10, 0)));
    PromptScript prompts;
    if (!Settings::load()) return 1;
    OrderClinic::plainOptions();
    for (int i = 0; what == "killed"; ++i) {
        if (!takeStep(what, i % 3, prompts)) return 2;
        std::puts("done");
        std::fflush(stdout);
    }
    for (int i = 0; i < 6; ++i)
        if (!takeStep(what + QString::number(i), i % 2, prompts)) return 2;
    return 0;
}

class TestSave : public QObject
{
    Q_OBJECT
    OrderClinic clinic_;
    const QString march_ = "20040310";

    Visit withOrders(const QString &ymd, int orders)
    {
        Visit visit = Visit::open("1234", ymd);
        visit.orders.clear();
        for (int i = 0; i < orders; ++i)
            OrderEntry(visit).enter(visit.orders.nextFree(), OrderColumn::Code, "TAMX");
        return visit;
    }
    QString chart(const QString &ymd) const { return monthPath(Settings::current().Path_Chart, ymd); }
    QString claims(const QString &ymd) const { return monthPath(Settings::current().Path_DayAsk, ymd); }

    // The counts of everything that belongs to the visit.
    QList<qint64> stored(const QString &ymd) const
    {
        const QString visit = QString("Code = '1234' and Ymd = '%1'").arg(ymd);
        return {count(chart(ymd), "slip", visit), count(chart(ymd), "dis", "Code = '1234'"),
                count(claims(ymd), "ask_head", visit), count(claims(ymd), "ask_nae", visit),
                count(Settings::current().Path_List + ymd.left(4), "list", visit)};
    }

private slots:
    void initTestCase() { OrderClinic::patient("1234"); }
    void init() { clinic_.prompts.asked.clear(), clinic_.prompts.answers.clear(); }

    void everythingTogether()
    {
        Visit visit = withOrders(march_, 29);
        visit.orders.insert(5);
        visit.orders[5].name = "기침";
        visit.orders.insert(9);
        visit.orders[9].name = "^인후 발적";
        visit.diagnoses.add("J06.9", march_);
        TestClose close;
        for (int i = 0; i < 2; ++i) {
            QVERIFY(saveVisit(visit, close).stored);
            QVERIFY(!visit.changed());
            const qint64 lines = count(claims(march_), "ask_nae", "Code = '1234'");
            QVERIFY(lines > 2);
            QCOMPARE(stored(march_), (QList<qint64>{2, 1, 1, lines, 1}));
        }
        QCOMPARE(close.calls.mid(0, 3), (QStringList{"close", "announce", "print"}));

        const Database slips(chart(march_));
        SlipRow first, second;
        QVERIFY(first.load(slips, {"200403101234^01"}) && second.load(slips, {"200403101234^02"}));
        QCOMPARE(int(second.Rec_Tn(1)), 2);
        QCOMPARE(first.Rec_Nms(1).text() + first.Rec_Nms(2), "기침^인후 발적");
        QCOMPARE(count(chart(march_), "dis", "key = '1234^01'"), 1);
        Class_Asks claim;
        QVERIFY(claim.load(Database(claims(march_)), march_, "1234"));
        QCOMPARE((QList<float>{first.Rec_Tot, first.Rec_Bu, first.Rec_Jang, first.Rec_Cho}),
                 (QList<float>{claim.Rec_Tot, claim.Rec_Bu, claim.Rec_Jang, claim.Rec_Cho}));
        const auto texts = claim.Lines.end() - 2;
        QCOMPARE(texts[0].Rec_NaeHang.text() + texts[0].Rec_NaeMem + texts[1].Rec_NaeHang +
                     texts[1].Rec_NaeMem,
                 "PR기침PR^인후 발적");
        Class_Month year;
        QVERIFY(year.load(Database(Settings::current().Path_Month), {"1234", "2004"}));
        for (int month = 1; month <= 12; ++month) QCOMPARE(bool(year.Rec_Month(month)), month == 3);
    }

    void longTextsGoOn()
    {
        Visit visit = withOrders("20260301", 1);
        const QString finding = "^양쪽 편도 비대 및 발적이 있고 경부 임파선이 만져지며 압통이 있음";
        visit.orders[3].name = finding;
        TestClose close;
        QVERIFY(saveVisit(visit, close).stored);
        QString read;
        for (const OrderLine &line : Visit::open("1234", "20260301").orders.lines())
            if (line.isText()) {
                QVERIFY(line.name.startsWith('^'));
                read += line.name.mid(1) + ' ';
            }
        QCOMPARE(read.trimmed(), finding.mid(1));
    }

    // A slip or a routine has room for 26 bytes of a name: "625mg" must not become "62".
    void strengthsStayWhole()
    {
        const QString name = "아목시실린/클라불란산정 625mg", ymd = "20260505";
        OrderClinic::slip("1234", ymd, {kept("AMCL", "아목시실린/클라불란산정 62", 3, 5)}); // an older one
        Visit visit = Visit::open("1234", ymd);
        QCOMPARE(visit.orders[Orders::first].name, name);
        visit.orders.clear(Orders::first);
        OrderEntry(visit).enter(Orders::first, OrderColumn::Code, "*TONS");
        const auto ordered = [&visit] {
            QStringList names;
            for (const OrderLine &line : visit.orders.lines())
                if (line.code == "AMCL") names += line.name;
            return names;
        };
        QCOMPARE(ordered(), QStringList{name});
        TestClose close;
        QVERIFY(saveVisit(visit, close).stored);
        QStringList rows;
        for (const SlipLine &line : std::as_const(visit.storedLines))
            if (line.Rec_Codes == "AMCL") rows += line.Rec_Nms;
        QCOMPARE(rows, QStringList{"아목시실린/클라불란산정"});
        visit = Visit::open("1234", ymd);
        QCOMPARE(ordered(), QStringList{name});
    }

    // Everything that the sample clinic can order, for patients of every kind, by a clinic's usual options.
    void savedAgainNothingChanges()
    {
        const std::map<int, QString> options{
            {161, "UA4"}, {162, "UA7"}, {163, "UA10"}, {166, "YES"}, {385, "YES"}};
        for (const auto &[setting, text] : options) clinic_.set(setting, text);
        const auto restore = qScopeGuard(OrderClinic::plainOptions);
        QStringList codes{"**COLD", "*TONS", "-L02", "-X0101", "-P0103", "++" + march_};
        for (Rows row =
                 Database(Settings::current().Path_Medi)
                     .rows("select Code from {medi} where Code not like 'zx%' and br1 not in (5, 6, 8)");
             row.next();)
            codes += row.text(0).trimmed() + QStringList{"", "", "", "+", "-", "*"}[codes.size() % 6];
        const QString ymd = "20260210";
        for (int n = 0; n <= InsuranceClass::DutyIn; ++n) {
            const QString chtNo = QString("again%1").arg(n);
            OrderClinic::patient(chtNo, n);
            Admission admission(chtNo, 1);
            admission.Rec_Inil = ymd;
            while (n >= InsuranceClass::GeneralIn && !admission.covers(n)) admission.Rec_Bun += 1;
            admission.store(Database(Settings::current().Path_IpInf, Database::Shared));
            OrderClinic::slip(chtNo, march_, {kept("TAMX", "약", 3, 5, "31200"), kept("**GAST", "위염")});
            Visit visit = Visit::open(chtNo, ymd);
            visit.isProtected = n % 2;
            visit.diagnoses.add("J06.9+", ymd);
            visit.orders[Orders::first].name = "^양쪽 편도 비대 및 발적이 있고 경부 임파선이 만져짐";
            for (int i = n; i < codes.size(); i += InsuranceClass::DutyIn + 1)
                OrderEntry(visit).enter(visit.orders.nextFree(), OrderColumn::Code, codes[i]);
            TestClose close;
            QVERIFY(saveVisit(visit, close).stored);
            const QStringList before = everything(chtNo, ymd);
            for (const SaveRequest::Mode mode : {SaveRequest::Again, SaveRequest::Normal}) {
                visit = Visit::open(chtNo, ymd);
                QVERIFY(saveVisit(visit, close, {mode}).stored);
                QCOMPARE(everything(chtNo, ymd), before);
            }
            // Nor by the claims clerk, in another room.
            const QString room = Setup(Setting::Room);
            clinic_.set(Setting::Room, "04");
            visit = Visit::open(chtNo, ymd, Visit::Screens::Open, VisitPolicy::claims());
            QVERIFY(saveCorrection(
                        visit, [](const Visit &) { return false; }, true)
                        .stored);
            clinic_.set(Setting::Room, room);
            QCOMPARE(everything(chtNo, ymd), before);
        }
    }

    void nothingWithoutAnAnswer()
    {
        Visit visit = withOrders("20260302", 1);
        TestClose close;
        close.goesBack = true;
        QVERIFY(!saveVisit(visit, close).stored);
        QCOMPARE(stored("20260302"),
                 (QList<qint64>{0, 1, 0, 0, 0})); // the month's diagnoses are of another visit
        QCOMPARE(close.calls, QStringList{"close"});
    }

    void refused_data()
    {
        QTest::addColumn<QString>("what");
        for (const char *what :
             {"protected", "too many claim lines", "too many rows", "too many drugs", "mark cut off",
              "too much money", "no admission", "master missing", "flags missing"})
            QTest::newRow(what) << what;
    }
    void refused()
    {
        QFETCH(QString, what);
        const QString ymd = "20260303", flagsPath = Settings::current().Path_Month;
        Visit visit = withOrders(ymd, 1);
        if (what == "protected") visit.isHidden = true;
        if (what == "too many claim lines")
            for (int row = 3; row <= Orders::last; ++row) visit.orders[row].name = "증상";
        if (what == "too many rows")
            for (int row = 3; row < 203; ++row) visit.orders[row].name = QString("가나다").repeated(10);
        if (what == "too many drugs")
            visit.orders.setLines(QList<OrderLine>(51, visit.orders.at(Orders::first)));
        if (what == "mark cut off") visit.orders[3].code = "++20260301+";
        if (what == "too much money")
            OrderEntry(visit).enter(3, OrderColumn::Code, "VHAV"), visit.orders[3].dose = 80000;
        if (what == "no admission") {
            visit.insuranceClass = InsuranceClass::InsuredIn;
            OrderEntry(visit).enter(3, OrderColumn::Code, "TWRD");
            clinic_.prompts.answers = {Answer::Ok};
        }
        const QString master = Settings::current().Path_Medi;
        if (what == "master missing") clinic_.set(23, "C:\\Nowhere\\MEDI");
        if (what == "flags missing") {
            clinic_.set(352, "C:\\Nowhere\\MONTH");
            clinic_.prompts.answers = {Answer::No}; // not again
        }
        TestClose close;
        QVERIFY(!saveVisit(visit, close).stored);
        clinic_.set(352, flagsPath);
        clinic_.set(23, master);
        QVERIFY(!clinic_.prompts.asked.isEmpty());
        QVERIFY(!close.calls.contains("announce"));
        QCOMPARE(close.calls.contains("close"), what == "flags missing");
        QCOMPARE(stored(ymd), (QList<qint64>{0, 1, 0, 0, 0}));
        if (what == "no admission") QVERIFY(previewPrice(visit) > 0); // asks nothing
    }

    void storedElsewhereMeanwhile()
    {
        Visit here = withOrders("20260304", 1), there = withOrders("20260304", 3);
        TestClose close;
        QVERIFY(saveVisit(there, close).stored);
        QVERIFY(!saveVisit(here, close).stored);
        QCOMPARE(Visit::open("1234", "20260304").orders.lines().size(), 3);
        clinic_.prompts.answers = {Answer::Yes};
        QVERIFY(saveVisit(here, close).stored);
        QVERIFY(saveVisit(here, close).stored);
        QCOMPARE(Visit::open("1234", "20260304").orders.lines().size(), 1);

        there = Visit::open("1234", "20260304"); // also when it is not the orders that changed
        there.isProtected = true;
        QVERIFY(saveVisit(there, close).stored);
        QVERIFY(!saveVisit(here, close).stored);
        clinic_.prompts.answers = {Answer::Yes, Answer::Yes, Answer::No};
        QVERIFY(!deleteVisit(here));
        QVERIFY(Visit::open("1234", "20260304").isStored);
    }

    // One question tells all of it, and what is typed into the visit holds.
    void aPatientCorrectedElsewhere()
    {
        const auto correct = [](const QString &name, const QString &card) {
            Class_Person patient;
            const Database people(Settings::current().Path_Person, Database::Exclusive);
            patient.load(people, {"1234"});
            patient.Rec_Name = name, patient.Rec_JoHap_Id(5) = card;
            patient.store(people);
        };
        const auto named = [&](const QString &ymd) {
            SlipRow slip;
            slip.load(Database(chart(ymd)), {Class_Slip::key(ymd, "1234", 1)});
            return slip.Rec_Nm.text() + ' ' + slip.Rec_BoHo_Sung.text();
        };
        TestClose close;
        Visit visit = withOrders("20260820", 1), clerks = withOrders("20260820", 1);
        correct("홍길순", "22");
        clinic_.prompts.answers = {Answer::Cancel};
        QVERIFY(!saveVisit(visit, close).stored);
        QVERIFY(close.calls.isEmpty());
        QVERIFY(saveVisit(visit, close).patientChanged);
        QCOMPARE(clinic_.prompts.asked.size(), 2);
        QVERIFY(clinic_.prompts.texts().last().contains(
            "수진자명 : '홍길동' → '홍길순'\n보험증번호 : '' → '22'"));
        QCOMPARE(named(visit.ymd), "홍길순 22");
        QVERIFY(!saveVisit(visit, close).patientChanged);
        QCOMPARE(clinic_.prompts.asked.size(), 2);

        clerks.patient.Rec_JoHap_Id(5) = "33";
        clinic_.prompts.answers = {Answer::Yes};
        QVERIFY(saveVisit(clerks, close).stored);
        QCOMPARE(clinic_.prompts.asked.size(), 3); // also about the slip, which was stored meanwhile
        QVERIFY(!clinic_.prompts.texts().last().contains("보험증번호"));
        QCOMPARE(named(visit.ymd), "홍길순 33");
        for (const bool isAsked : {true, false}) { // the clerk's card stays
            clinic_.prompts.asked.clear();
            clinic_.prompts.answers = {Answer::Yes};
            QVERIFY(saveVisit(visit, close).stored);
            QCOMPARE(clinic_.prompts.texts().join("").contains("보험증번호 : '22' → '33'"), isAsked);
            QCOMPARE(named(visit.ymd), "홍길순 33");
        }

        // What both follow is no change of the visit.
        Visit other = Visit::open("1234", visit.ymd);
        visit = other;
        correct("홍길동", "");
        init();
        QVERIFY(saveVisit(visit, close).stored && saveVisit(other, close).stored);
        QCOMPARE(clinic_.prompts.asked.size(), 2);
        QCOMPARE(clinic_.prompts.texts().first(), clinic_.prompts.texts().last());
    }

    // The visits of a month share their diagnoses, so a save keeps those that its doctor never saw.
    void diagnosesOfOthersStay()
    {
        const auto codes = [](const Visit &visit) {
            QStringList codes;
            for (const DiagnosisLine &line : visit.diagnoses.lines()) codes += line.code;
            return codes;
        };
        TestClose close;
        Visit first = withOrders("20250602", 1);
        first.diagnoses.clear();
        first.diagnoses.add("J06.9", first.ymd);
        QVERIFY(saveVisit(first, close).stored);
        Visit here = withOrders("20250603", 1), there = withOrders("20250604", 1);
        Visit idle = withOrders("20250605", 1);
        there.diagnoses.add("I10", there.ymd);
        there.diagnoses[1].specialCode = "V193";
        QVERIFY(saveVisit(there, close).stored);
        QVERIFY(saveVisit(idle, close).stored);
        QCOMPARE(Visit::open("1234", "20250602").diagnoses.lines(), there.diagnoses.lines());
        QCOMPARE(idle.diagnoses.at(1).specialCode, "V193");
        here.diagnoses.setSite(1, "우측");
        QVERIFY(!saveVisit(here, close).stored); // both have changed it
        QCOMPARE(clinic_.prompts.asked.size(), 1);
        clinic_.prompts.answers = {Answer::Yes};
        QVERIFY(saveVisit(here, close).stored);
        QCOMPARE(codes(here), (QStringList{"J06.9+", "I10"}));
        QCOMPARE(codes(Visit::open("1234", "20250602")), codes(here));
        QCOMPARE(count(claims(here.ymd), "dis", "Code = '1234'"), 2);
        here.diagnoses.clear(2);
        QVERIFY(saveVisit(here, close).stored);
        QCOMPARE(codes(Visit::open("1234", "20250602")), QStringList{"J06.9+"});

        // What was taken away or put first elsewhere stays so, whatever else this doctor adds.
        here.diagnoses.add("K29.7", here.ymd);
        QVERIFY(saveVisit(here, close).stored);
        Visit unchanged = withOrders("20250604", 1), adding = withOrders("20250605", 1);
        here.diagnoses.clear(1);
        here.diagnoses.add("M54.5", here.ymd);
        QVERIFY(saveVisit(here, close).stored);
        QCOMPARE(codes(here), (QStringList{"M54.5", "K29.7"}));
        QVERIFY(saveVisit(unchanged, close).stored);
        QCOMPARE(codes(unchanged), codes(here));
        adding.diagnoses.add("I10", adding.ymd);
        QVERIFY(saveVisit(adding, close).stored);
        QCOMPARE(codes(adding), (QStringList{"M54.5", "K29.7", "I10"}));
        here.diagnoses.clear();
        here.diagnoses.add("J06.9+", here.ymd);
        QVERIFY(saveVisit(here, close).stored);

        // Nor does an outpatient's complaint lead the ward's claim where its class is chosen in the slip.
        Visit ward = withOrders("20250606", 1), nextDay = withOrders("20250607", 1);
        ward.insuranceClass = nextDay.insuranceClass = InsuranceClass::InsuredIn;
        ward.diagnoses.clear();
        ward.diagnoses.add("K29.7", ward.ymd);
        QVERIFY(saveVisit(ward, close).stored && saveVisit(nextDay, close).stored);
        QCOMPARE(codes(nextDay).first(), "K29.7");

        // One that no longer fits is named.
        here.diagnoses.add("G35", here.ymd);
        QVERIFY(saveVisit(here, close).stored);
        for (int row = 1; row <= Diagnoses::most; ++row) idle.diagnoses[row].code = QString("Z%1").arg(row);
        QVERIFY(!saveVisit(idle, close).stored);
        QVERIFY(clinic_.prompts.texts().last().contains("G35 다발성 경화증"));
        clinic_.prompts.answers = {Answer::Yes};
        QVERIFY(saveVisit(idle, close).stored);
        QCOMPARE(codes(idle).last(), "Z12");
    }

    // The rules go by the classification, whatever the clinic types; what is stored stays as it was typed.
    void ownDiagnosisCodes()
    {
        clinic_.set(Setting::DiagnosisCodes, "02");
        const Database master(Settings::current().Path_Dis, Database::Shared);
        master.run("update {dis} set Mycode = 'OWN' where Code = 'G35'");
        Visit visit = withOrders("20250904", 1);
        visit.diagnoses.clear();
        QVERIFY(visit.diagnoses.add("OWN+", visit.ymd) && !visit.diagnoses.add("G35+", visit.ymd));
        visit.diagnoses.clear();
        visit.diagnoses.add("OWN", visit.ymd);
        TestClose close;
        QVERIFY(saveVisit(visit, close).stored);
        QCOMPARE(visit.diagnoses.at(1).code + ' ' + visit.diagnoses.at(1).specialCode, "OWN V022");
        QCOMPARE(visit.specialCase, int(SpecialCase::RareDisease));
        PrescriptionHead head;
        QVERIFY(head.load(Database(monthPath(Setup(Setting::PsDb), visit.ymd)), {visit.ymd, "00001"}));
        QCOMPARE(head.Rec_DisCode(1).text(), "G35");
        clinic_.set(Setting::DiagnosisCodes, "");
    }

    void aRemarkWithoutRoomIsRefused()
    {
        TestClose close;
        Visit visit = withOrders("20250905", 1);
        const QString name = visit.orders.at(2).name, remark = " 식후 30분에 드실 것";
        OrderEntry(visit).enter(2, OrderColumn::Name, name + remark);
        QVERIFY(!saveVisit(visit, close).stored);
        QVERIFY(clinic_.prompts.texts().last().startsWith(name + remark));
        OrderEntry(visit).enter(2, OrderColumn::Name, name + " 식후");
        QVERIFY(saveVisit(visit, close).stored);

        const Database master(Settings::current().Path_Medi, Database::Shared);
        for (const QString &own : {QString("아목시실린캡슐오백밀리그램(아목시실린수화물)"), name}) {
            master.run("update {medi} set nmk1 = ? where Code = 'TAMX'", {own});
            visit = withOrders("20250905", 1);
            QCOMPARE(visit.orders.at(2).name, own);
            QVERIFY(saveVisit(visit, close).stored);
        }
    }

    void aDoseOfNothingIsNamed()
    {
        TestClose close;
        Visit visit = withOrders("20250906", 1);
        for (float OrderLine::*amount : {&OrderLine::dose, &OrderLine::days}) {
            const float was = std::exchange(visit.orders[2].*amount, 0.f);
            clinic_.prompts.asked.clear();
            QVERIFY(!saveVisit(visit, close).stored);
            QVERIFY(clinic_.prompts.texts().first().startsWith(visit.orders.at(2).name + ':'));
            QVERIFY(close.calls.isEmpty());
            visit.orders[2].*amount = was;
        }
        visit.orders[2].dose = 0.001f; // the paper has two decimals
        clinic_.prompts.answers = {Answer::Yes};
        QVERIFY(saveVisit(visit, close).stored);
        clinic_.prompts.asked.clear();
        QVERIFY(
            saveVisit(visit, close, {.mode = SaveRequest::Again, .batch = true, .rewritesPrescription = true})
                .stored);
        QVERIFY(clinic_.prompts.asked.isEmpty());
    }

    void aRowThatStandsForNothingIsNamed()
    {
        TestClose close;
        Visit first = withOrders("20250702", 2);
        QVERIFY(saveVisit(first, close).stored);
        Visit again = withOrders("20250716", 0);
        OrderEntry(again).enter(Orders::first, OrderColumn::Code, "++20250702");
        QVERIFY(saveVisit(again, close).stored);
        const QList<qint64> whole = stored(again.ymd);
        clinic_.prompts.answers = {Answer::Yes, Answer::Yes};
        QVERIFY(deleteVisit(first));

        again.orders[3].code = "**GONE";
        QVERIFY(!saveVisit(again, close).stored);
        QVERIFY(clinic_.prompts.texts().last().startsWith("++20250702, **GONE:"));
        QVERIFY(saveVisit(again, close, {.batch = true}).trouble.contains("++20250702"));
        QCOMPARE(stored(again.ymd), whole);
        clinic_.prompts.answers = {Answer::Yes};
        QVERIFY(saveVisit(again, close).stored);
    }

    void aMarkThatHasNoRoomIsNamed()
    {
        TestClose close;
        Visit visit = withOrders("20250804", 1);
        visit.diagnoses.clear();
        for (int row = 1; row <= 7; ++row) visit.diagnoses[row].code = QString("S%1").arg(row);
        visit.diagnoses[6].cause = "3";
        visit.diagnoses.makeMain(7); // pushes it down
        QVERIFY(!saveVisit(visit, close).stored);
        QVERIFY(clinic_.prompts.texts().last().contains("S6의 상해외인"));
        visit.diagnoses.clear(2);
        QVERIFY(saveVisit(visit, close).stored);
        QCOMPARE(Visit::open("1234", visit.ymd).diagnoses.at(6).cause, "3");
        visit.diagnoses[7].code = "S8", visit.diagnoses[7].fixedAmount = true;
        QVERIFY(!saveVisit(visit, close).stored);
        QVERIFY(clinic_.prompts.texts().last().contains("S8의 정액병명"));
    }

    void rulesBeforeThePrice()
    {
        Visit visit = withOrders("20260305", 1);
        visit.diagnoses.clear();
        visit.diagnoses.add("G35", visit.ymd);
        TestClose close;
        QVERIFY(saveVisit(visit, close).stored);
        QCOMPARE(visit.specialCase, int(SpecialCase::RareDisease));
        QCOMPARE(visit.diagnoses.at(1).specialCode, "V022");
        visit.diagnoses.enter(1, "J06.9", visit.ymd); // it was corrected
        QVERIFY(saveVisit(visit, close).stored);
        QCOMPARE(visit.specialCase, int(SpecialCase::None));

        visit.specialCase = SpecialCase::Dialysis;
        visit.insuranceClass = InsuranceClass::Aid1Out;
        visit.diagnoses[1].specialCode = "V0";
        clinic_.prompts.inputs = {"8128", "-X0205", "2"}; // typed for the next patient
        QVERIFY(saveVisit(visit, close).stored);
        QCOMPARE(visit.diagnoses.at(1).specialCode, "V002");

        clinic_.set(165, "YES"); // a vaccination is no insured visit
        Visit vaccination = withOrders("20260306", 0);
        OrderEntry(vaccination).enter(2, OrderColumn::Code, "TKET+");
        close.goesBack = true; // for the doctor may add an insured order
        QVERIFY(!saveVisit(vaccination, close).stored);
        QCOMPARE(vaccination.insuranceClass, int(InsuranceClass::InsuredOut));
        close.goesBack = false;
        QVERIFY(saveVisit(vaccination, close).stored);
        QCOMPARE(vaccination.insuranceClass, int(InsuranceClass::GeneralOut));
        OrderEntry(vaccination).enter(3, OrderColumn::Code, "TAMX"); // he coughs, too
        const Visit coughing = vaccination;
        for (const Answer answer : {Answer::Yes, Answer::No}) {
            vaccination = coughing;
            Database(listPathOf(vaccination), Database::Shared)
                .run("update {list} set Tme = '19:00:00' where Ymd = '20260306'");
            clinic_.prompts.answers = {answer, Answer::Yes};
            QVERIFY(saveVisit(vaccination, close).stored);
            QCOMPARE(vaccination.insuranceClass, int(answer == Answer::Yes));
            QCOMPARE(surchargeOf(vaccination.kind) == Surcharge::Night, answer == Answer::Yes);
        }
        clinic_.prompts.asked.clear();
        QVERIFY(saveVisit(vaccination, close).stored);
        QVERIFY(clinic_.prompts.asked.isEmpty());

        Visit wardDay = withOrders("20260320", 0); // belongs to its stay
        wardDay.insuranceClass = InsuranceClass::InsuredIn;
        OrderEntry(wardDay).enter(2, OrderColumn::Code, "TKET+");
        QVERIFY(saveVisit(wardDay, close).stored);
        QCOMPARE(wardDay.insuranceClass, int(InsuranceClass::InsuredIn));
        clinic_.set(165, "");
    }

    // TKET+ is a certificate or a vaccination, for 845 won.
    void aConsultationBesideWhatIsntCovered_data()
    {
        QTest::addColumn<int>("insurance");      // of his record
        QTest::addColumn<QStringList>("closes"); // orders, a diagnosis, "hold", and a class that was chosen
        QTest::addColumn<QString>("expected");   // the class, and whether the consultation is billed
        const auto row = [](const char *name, const QStringList &closes, const char *expected,
                            int insurance = InsuranceClass::InsuredOut) {
            QTest::newRow(name) << insurance << closes << expected;
        };
        row("a certificate behind it", {"I10", "TKET+", "TKET+"}, "1 billed");
        row("of an uninsured patient", {"I10", "TKET+"}, "0 billed", InsuranceClass::GeneralOut);
        row("insured after all", {"TKET+", "TKET+ 1", "TKET+"}, "1 billed");
        row("uninsured after all", {"", "TKET+ 0"}, "0 none");
        row("a vaccination", {"TKET+", "TKET+"}, "0 none");
        row("after a hold", {"hold", "TKET+"}, "0 none");
        row("chosen on hold", {"hold 0", "TKET+ 1"}, "0 none");
        row("in place of a mistake", {"TAMX", "TKET+"}, "0 none");
        row("in a slip that was closed empty", {"", "TKET+"}, "0 none");
        row("a cold, taken back", {"TKET+", "TKET+ TAMX", "TKET+"}, "0 none");
    }
    void aConsultationBesideWhatIsntCovered()
    {
        QFETCH(int, insurance);
        QFETCH(QStringList, closes);
        clinic_.set(165, "YES");
        const auto restore = qScopeGuard([this] { clinic_.set(165, ""); });
        OrderClinic::patient("vaccinated", insurance);
        TestClose close;
        Visit visit;
        for (const QString &step : closes) {
            visit = Visit::open("vaccinated", today);
            visit.orders.clear();
            bool isHeld = false;
            for (const QString &word : step.split(' ', Qt::SkipEmptyParts)) {
                if (word == "hold")
                    isHeld = true;
                else if (word.size() == 1)
                    changeClass(visit, word.toInt());
                else if (word == "I10")
                    visit.diagnoses.add(word, today);
                else
                    OrderEntry(visit).enter(visit.orders.nextFree(), OrderColumn::Code, word);
            }
            clinic_.prompts.answers = {Answer::Yes};
            QVERIFY(saveVisit(visit, close, {.hold = isHeld}).stored);
        }
        QTEST(QString("%1 %2").arg(visit.insuranceClass).arg(close.bills.last() > 900 ? "billed" : "none"),
              "expected");
        clinic_.prompts.answers = QList<Answer>(3, Answer::Yes);
        QVERIFY(deleteVisit(visit));
    }

    // The desk enters the card while he is with the doctor.
    void theClassOfAPatientWhoseCardCameLater()
    {
        TestClose close;
        const auto classAfter = [&](int inSlip, int onCard) {
            OrderClinic::patient("card", InsuranceClass::GeneralOut);
            Visit visit = Visit::open("card", "20260813");
            OrderEntry(visit).enter(Orders::first, OrderColumn::Code, "TAMX");
            if (inSlip) visit.insuranceClass = inSlip;
            OrderClinic::patient("card", onCard);
            clinic_.prompts.asked.clear();
            if (!saveVisit(visit, close).stored) return QString("not stored");
            return QString("%1 %2 ").arg(visit.insuranceClass).arg(visit.kind) +
                   clinic_.prompts.texts().join("").section('\n', 2, 2);
        };
        QCOMPARE(classAfter(InsuranceClass::GeneralOut, InsuranceClass::InsuredIn),
                 "7 0 보험구분 : '00.일반외래' → '07.보험입원'");
        QCOMPARE(classAfter(InsuranceClass::GeneralOut, InsuranceClass::InsuredOut), "7 0 "); // it is stored
        clinic_.prompts.answers = {Answer::Yes, Answer::Yes};
        QVERIFY(deleteVisit(Visit::open("card", "20260813")));
        QCOMPARE(classAfter(InsuranceClass::Aid1Out, InsuranceClass::InsuredOut),
                 "2 1 "); // chosen in the slip
    }

    // He comes in again. Whatever the doctor says, an insurer of the class can be claimed from.
    void theInsuranceIsCorrectedAfterTheFirstBill_data()
    {
        using namespace InsuranceClass;
        QTest::addColumn<int>("before"); // his record at the first bill, and what the slip said then
        QTest::addColumn<int>("billed");
        QTest::addColumn<int>("insurance"); // his record now
        QTest::addColumn<QString>("insurer");
        QTest::addColumn<int>("inSlip");
        QTest::addColumn<QStringList>("expected"); // after yes and after no; one where nothing is asked
        const auto row = [](const char *name, int before, int billed, int insurance, const char *insurer,
                            int inSlip, const QStringList &expected) {
            QTest::newRow(name) << before << billed << insurance << insurer << inSlip << expected;
        };
        const auto corrected = [&](const char *name, int insurance, const char *insurer, int inSlip,
                                   const QStringList &expected) {
            row(name, InsuredOut, InsuredOut, insurance, insurer, inSlip, expected);
        };
        corrected("medical aid", Aid2Out, "3010000", InsuredOut, {"3 3010000", "1 2080"});
        corrected("a car accident", CarOut, "4010", InsuredOut, {"12 4010", "1 2080"});
        corrected("only the class", Aid2Out, "2080", InsuredOut, {"3 2080", "1 2080"});
        corrected("his insurance has ended", GeneralOut, "2080", InsuredOut, {"0 2080", "1 2080"});
        row("insured after all", GeneralOut, GeneralOut, InsuredOut, "2080", GeneralOut,
            {"1 2080", "0 2080"});

        corrected("nothing", InsuredOut, "2080", InsuredOut, {"1 2080"});
        corrected("another employer", InsuredOut, "2090", InsuredOut, {"1 2090"});
        corrected("the doctor knows it", Aid2Out, "3010000", CarOut, {"12 3010000"});
        corrected("admitted", InsuredIn, "2090", InsuredOut, {"1 2090"});
        row("the doctor chose it", InsuredOut, CarOut, InsuredOut, "2080", CarOut, {"12 2080"});
        row("he wants no claim", InsuredOut, GeneralOut, InsuredOut, "2080", GeneralOut, {"0 2080"});
        row("the desk follows the doctor", InsuredOut, Aid1Out, Aid1Out, "2080", Aid1Out, {"2 2080"});
        row("the doctor takes it back", InsuredOut, CarOut, InsuredOut, "2080", InsuredOut, {"1 2080"});
    }
    void theInsuranceIsCorrectedAfterTheFirstBill()
    {
        QFETCH(int, before);
        QFETCH(int, billed);
        QFETCH(int, insurance);
        QFETCH(QString, insurer);
        QFETCH(int, inSlip);
        QFETCH(QStringList, expected);
        for (const Answer answer : {Answer::Yes, Answer::No}) {
            OrderClinic::patient("corrected", before);
            TestClose close;
            Visit visit = Visit::open("corrected", today);
            OrderEntry(visit).enter(Orders::first, OrderColumn::Code, "TAMX");
            changeClass(visit, billed);
            QVERIFY(saveVisit(visit, close).stored);
            OrderClinic::patient("corrected", insurance);
            Database(Settings::current().Path_Person, Database::Shared)
                .run("update {person} set jh5 = ? where Code = 'corrected'", {insurer});

            visit = Visit::open("corrected", today);
            visit.insuranceClass = inSlip;
            init();
            clinic_.prompts.answers = {answer};
            QVERIFY(saveVisit(visit, close).stored);
            QCOMPARE(clinic_.prompts.asked.size(), expected.size() - 1);
            const auto claimed = [this] {
                Class_Asks claim;
                if (!claim.load(Database(claims(today)), today, "corrected")) return QString();
                return QString("%1 %2").arg(int(claim.Rec_NaeWon_Bun)).arg(claim.Rec_JoHap_Code.text());
            };
            QCOMPARE(claimed(), answer == Answer::Yes ? expected.first() : expected.last());
            if (insurer == "2080") { // the answer holds for a third bill
                visit = Visit::open("corrected", today);
                QVERIFY(saveVisit(visit, close).stored);
                QCOMPARE(clinic_.prompts.asked.size(), expected.size() - 1);
            }
            if (expected.size() > 1) { // and should the doctor choose it after all
                changeClass(visit, insurance);
                QVERIFY(saveVisit(visit, close).stored);
                QCOMPARE(claimed(), expected.first());
            }
            clinic_.prompts.answers = QList<Answer>(3, Answer::Yes);
            QVERIFY(deleteVisit(visit));
        }
    }

    // What he pays goes by it, so the doctor sees another bill.
    void correctedWhileTheBillStands_data()
    {
        using namespace InsuranceClass;
        QTest::addColumn<int>("insurance");
        QTest::addColumn<int>("place");  // of his special case
        QTest::addColumn<int>("chosen"); // in the slip
        QTest::addColumn<QString>("named");
        QTest::newRow("class") << int(Aid1Out) << 0 << 0 << "보험구분 : '00.일반외래' → '02.보호1외래'";
        QTest::newRow("special case")
            << int(GeneralOut) << 8 << 0 << "진료구분 : '0.구분없음' → '21.보훈대상자'";
        QTest::newRow("another special case was chosen")
            << int(GeneralOut) << 8 << int(SpecialCase::Emergency) << "";
        QTest::newRow("nothing") << int(GeneralOut) << 0 << 0 << "";
    }
    void correctedWhileTheBillStands()
    {
        QFETCH(int, insurance);
        QFETCH(int, place);
        QFETCH(int, chosen);
        QFETCH(QString, named);
        OrderClinic::patient("bill", InsuranceClass::GeneralOut);
        Visit visit = Visit::open("bill", "20260817");
        OrderEntry(visit).enter(Orders::first, OrderColumn::Code, "TAMX");
        if (chosen) visit.specialCase = chosen;
        TestClose close;
        close.meanwhile = [&] { OrderClinic::patient("bill", insurance, place); };
        if (!named.isEmpty()) {
            clinic_.prompts.answers = {Answer::Cancel}; // to look first
            QVERIFY(!saveVisit(visit, close).stored);
            QVERIFY(clinic_.prompts.texts().join("").contains(named));
            QCOMPARE(close.calls, QStringList{"close"});
            OrderClinic::patient("bill", InsuranceClass::GeneralOut);
            init(), close.bills.clear();
        }
        QVERIFY(saveVisit(visit, close).stored);
        QCOMPARE(clinic_.prompts.asked.size(), named.isEmpty() ? 0 : 1);
        QCOMPARE(close.bills.size(), named.isEmpty() ? 1 : 2);
        QCOMPARE(close.bills.first() == close.bills.last(), named.isEmpty());
        QCOMPARE(int(storedRow(Database(listPathOf(visit)), visit).Rec_SPrice), close.bills.last());
        QCOMPARE(visit.insuranceClass, insurance);
        QCOMPARE(visit.specialCase, named.contains("진료구분") ? int(SpecialCase::Veteran) : chosen);
        clinic_.prompts.answers = {Answer::Yes, Answer::Yes, Answer::Yes};
        QVERIFY(deleteVisit(visit));
    }

    // His record can't be read while the bill stands, is deleted then, or before.
    void noPatientNoVisit()
    {
        OrderClinic::patient("gone");
        const QString people = Settings::current().Path_Person;
        TestClose close;
        Visit visit = Visit::open("gone", "20260818");
        const auto isRefused = [&] {
            const bool isStored = saveVisit(visit, close).stored;
            clinic_.set(Setting::PersonDb, people);
            return !isStored && clinic_.prompts.texts().last().endsWith("저장하지 않았습니다.");
        };
        close.meanwhile = [&] { clinic_.set(Setting::PersonDb, "C:\\Nowhere\\PERSON"); };
        QVERIFY(isRefused());
        close.meanwhile = [&] {
            Database(people, Database::Shared).run("delete from {person} where Code = 'gone'");
        };
        for (int i = 0; i < 2; ++i) {
            QVERIFY(isRefused());
            QVERIFY(clinic_.prompts.texts().last().contains("'홍길동' 환자(gone)"));
        }
        QCOMPARE(close.calls, (QStringList{"close", "close"}));
        QCOMPARE(count(chart(visit.ymd), "slip", "Code = 'gone'"), 0);
        QCOMPARE(count(listPathOf(visit), "list", "Code = 'gone'"), 0);
    }

    void diagnosesGoAlongToTheWard()
    {
        OrderClinic::patient("admitted");
        TestClose close;
        Visit visit = Visit::open("admitted", "20260817");
        visit.diagnoses.add("J06.9", visit.ymd);
        QVERIFY(saveVisit(visit, close).stored);
        visit = Visit::open("admitted", "20260818");
        const QList<DiagnosisLine> shown = visit.diagnoses.lines();
        QCOMPARE(shown.size(), 1);
        OrderClinic::patient("admitted", InsuranceClass::InsuredIn);
        Class_Person inpatient;
        inpatient.load(Database(Settings::current().Path_Person), {"admitted"}, "code");
        visit.take(inpatient);
        QVERIFY(saveVisit(visit, close).stored);
        QVERIFY(clinic_.prompts.asked.isEmpty());
        QCOMPARE(visit.diagnoses.lines(), shown);
        QCOMPARE(Visit::open("admitted", "20260818").diagnoses.lines(), shown);
    }

    // The desk registers him for another room while this one has his chart open.
    void whoIsSentOnWaitsThere_data()
    {
        QTest::addColumn<int>("room");
        QTest::addColumn<QString>("time"); // the chart was opened at ten
        QTest::addColumn<bool>("waits");
        QTest::newRow("sent on") << 2 << "10:00:01" << true;
        QTest::newRow("called from a colleague's list") << 2 << "09:59:00" << false;
        QTest::newRow("registered here") << 1 << "10:00:01" << false;
        QTest::newRow("for any room") << 0 << "10:00:01" << false;
    }
    void whoIsSentOnWaitsThere()
    {
        QFETCH(int, room);
        QFETCH(QString, time);
        QFETCH(bool, waits);
        const QString ymd = Clock::ymd(), own = Setup(Setting::Room);
        clinic_.set(Setting::Room, "01");
        OrderClinic::patient("sent");
        Visit visit = Visit::open("sent", ymd);
        visit.orders.clear();
        OrderEntry(visit).enter(Orders::first, OrderColumn::Code, "TAMX");
        const Database list(listPathOf(visit), Database::Shared);
        Class_List row = storedRow(list, visit);
        row.Rec_Key = ymd + "sent", row.Rec_Code = "sent", row.Rec_Ymd = ymd, row.Rec_Tme = time;
        row.Rec_Sw(Class_List::State) = ListState::Waiting, row.Rec_Gb(Class_List::Room) = room;
        row.store(list);
        TestClose close;
        QVERIFY(saveVisit(visit, close).stored);
        row = storedRow(list, visit);
        QCOMPARE(int(row.Rec_Sw(Class_List::State)), int(waits ? ListState::Waiting : ListState::Finished));
        QCOMPARE(int(row.Rec_Gb(Class_List::Room)), waits ? room : 1);
        QCOMPARE(int(row.Rec_SPrice), close.bills.first());
        clinic_.set(Setting::Room, own);
        clinic_.prompts.answers = {Answer::Yes, Answer::Yes, Answer::Yes};
        QVERIFY(deleteVisit(visit));
    }

    void answersThatCameSince()
    {
        const QString ymd = "20260814";
        const auto answer = [&](int no, const QString &before, const QString &now) {
            PreExam::store(Settings::current(), "1234", ymd, no, before, now);
        };
        answer(1, "", "기침"), answer(2, "", "콧물"), answer(3, "", "두통");
        TestClose close;
        Visit visit = Visit::open("1234", ymd);
        visit.orders.clear(3), visit.orders[4].name = "~두통 심함";
        answer(1, "기침", "기침 3일"), answer(4, "", "페니실린 알레르기");
        const QStringList all{"2 ~기침 3일", "4 ~두통 심함", "5 ~페니실린 알레르기"};
        clinic_.prompts.answers = {Answer::Cancel};
        QVERIFY(!saveVisit(visit, close).stored);
        QVERIFY(clinic_.prompts.texts().last().contains(
            "예진 : '기침' → '기침 3일'\n예진 : '' → '페니실린 알레르기'\n"));
        QVERIFY(close.calls.isEmpty());
        QCOMPARE(shown(visit), all); // to be looked at
        clinic_.prompts.asked.clear();
        close.meanwhile = [&] { answer(5, "", "임신 8주"); };
        clinic_.prompts.answers = {Answer::Yes};
        QVERIFY(saveVisit(visit, close).stored);
        QCOMPARE(clinic_.prompts.asked.size(), 1);
        QCOMPARE(shown(visit), all + QStringList{"6 ~임신 8주"});
        QCOMPARE(Visit::open("1234", ymd).orders.lines().size(), 4);
    }

    // Two doctors have one visit open: the second is told what of the first one's goes, and of his paper.
    void anotherDoctorsOrdersAndPaper()
    {
        TestClose close;
        const QString ymd = "20260815", doctor = Setup(Setting::DoctorName);
        Visit first = withOrders(ymd, 1), second = withOrders(ymd, 0);
        clinic_.set(Setting::DoctorName, "이름이긴의사선생"); // the table has room for six syllables
        QVERIFY(saveVisit(first, close).stored && saveVisit(first, close).stored);
        QVERIFY(clinic_.prompts.asked.isEmpty());
        clinic_.set(Setting::DoctorName, "박의사");
        OrderEntry(second).enter(Orders::first, OrderColumn::Code, "TIBU");
        clinic_.prompts.answers = {Answer::Yes};
        QVERIFY(saveVisit(second, close).stored);
        const QStringList told = clinic_.prompts.texts();
        QCOMPARE(told.size(), 2);
        QVERIFY(told[0].contains("지워집니다.\n\nTAMX 아목시실린캡슐  1 x 3일\n"));
        QVERIFY(told[1].startsWith("'이름이긴의사' 의사의 처방전"));
        clinic_.set(Setting::DoctorName, doctor);
    }

    // What the claim says about who pays and why.
    void heads_data()
    {
        QTest::addColumn<int>("insuranceClass");
        QTest::addColumn<QStringList>("dates"); // of the slots 4 and 5
        QTest::addColumn<QString>("head"); // insurer, its kind, type of medical aid, key of the diagnoses
        QTest::newRow("newest") << 1 << QStringList{"20200101", "20260316"} << "five 3 0 1234^01";
        QTest::newRow("not yet valid") << 2 << QStringList{"20200101", "20260317"} << "four 2 1 1234^01";
        QTest::newRow("before all") << 9 << QStringList{"20260317", "20260401"} << " 0 2 1234^02";
        QTest::newRow("no newest") << 1 << QStringList{"20200101", ""} << " 0 0 1234^01";
        QTest::newRow("car") << 13 << QStringList{"", "20200101"} << "five 7 0 1234^02";
        QTest::newRow("accident") << 14 << QStringList{"", ""} << " 8 0 1234^02";
    }
    void heads()
    {
        QFETCH(QStringList, dates);
        QFETCH(int, insuranceClass);
        Visit visit = withOrders(today, 0);
        visit.insuranceClass = insuranceClass;
        for (int slot : {4, 5}) {
            visit.patient.Rec_JoHap_Ymd(slot) = dates[slot - 4];
            visit.patient.Rec_JoHap_Code(slot) = slot == 4 ? "four" : "five";
            visit.patient.Rec_JoHap_Br(slot) = slot - 2;
        }
        const GatheredVisit gathered = gather(visit);
        const Class_Asks &claim = gathered.claim;
        QTEST(QString("%1 %2 %3 %4")
                  .arg(claim.Rec_JoHap_Code.text())
                  .arg(int(claim.Rec_JoHap_Bun))
                  .arg(int(claim.Rec_Jong))
                  .arg(gathered.diseases.Rec_Key.text()),
              "head");
    }

    // The ward fee falls with the days since admission, which may lie in last year.
    void daysInTheWard()
    {
        OrderClinic::patient("ward", InsuranceClass::InsuredIn);
        const Database ward(Settings::current().Path_IpInf, Database::Shared);
        int no = 0;
        for (const char *admitted : {"20241101", "20241230", "", "20250201"})
            ward.run("insert into {ipinf} (Key, Code, no, Bun, inil) values (?1, 'ward', ?1, 1, ?2)",
                     {++no, admitted});
        TestClose close;
        for (const char *ymd : {"20241229", "20241230", "20241231", "20250101", "20250102"}) {
            Visit visit = Visit::open("ward", ymd);
            OrderEntry(visit).enter(Orders::first, OrderColumn::Code, "TWRD");
            QVERIFY(saveVisit(visit, close).stored);
        }
        const Stay stay = wardStay(Visit::open("ward", "20250102"));
        QCOMPARE(stay.AdmitYmd, "20241230");
        QCOMPARE(stay.DaysClaimed, 3);
    }

    void whichStayADayBelongsTo_data()
    {
        QTest::addColumn<QStringList>("stays"); // kind, first and last day, in the order of their numbers
        QTest::addColumn<QString>("ymd");
        QTest::addColumn<QString>("stay");
        const QStringList two{"1 20250610 20250614", "1 20250603 20250610"};
        QTest::newRow("entered later") << two << "20250614"
                                       << "20250611 20250614"; // the 10th counts for the other
        QTest::newRow("second number") << two << "20250605"
                                       << "20250603 20250610";
        QTest::newRow("back the same day") << two << "20250610"
                                           << "20250603 20250610";
        QTest::newRow("under another insurance")
            << QStringList{"3 20250603 20250610", "1 20250610"} << "20250610"
            << "20250610 ";
        QTest::newRow("claimed in two months")
            << QStringList{"1 20250603 20250630", "1 20250603"} << "20250702"
            << "20250603 ";
        QTest::newRow("back, and claimed in two months")
            << QStringList{"1 20250603 20250610", "1 20250610 20250630", "1 20250610"} << "20250702"
            << "20250611 ";
        QTest::newRow("ended before") << two << "20250620"
                                      << "20250611 20250614";
        QTest::newRow("none yet") << two << "20250602"
                                  << " ";
    }
    void whichStayADayBelongsTo()
    {
        QFETCH(QStringList, stays);
        QFETCH(QString, ymd);
        const Database ward(Settings::current().Path_IpInf, Database::Shared);
        ward.run("delete from {ipinf} where Code = 'ward'");
        OrderClinic::patient("ward", InsuranceClass::InsuredIn);
        for (int n = 0; n < stays.size(); ++n) {
            Admission stay("ward", n + 1);
            stay.Rec_Bun = stays[n].section(' ', 0, 0).toInt();
            stay.Rec_Inil = stays[n].section(' ', 1, 1);
            stay.Rec_Outil = stays[n].section(' ', 2, 2);
            stay.add(ward);
        }
        const Stay stay = wardStay(Visit::open("ward", ymd));
        QTEST(stay.AdmitYmd + ' ' + stay.DischargeYmd, "stay");
    }

    // Asked once, and "no" leads back to the slip, where the insurance class is chosen.
    void aWardDayNeedsAStayOfItsOwn_data()
    {
        QTest::addColumn<int>("insurance");
        QTest::addColumn<QString>("order");
        QTest::addColumn<QString>("ymd"); // the stay is from the 3rd to the 10th
        QTest::addColumn<QString>("question");
        const auto row = [](const char *name, int insurance, const char *order, const char *ymd,
                            const char *question = "") {
            QTest::newRow(name) << insurance << order << ymd << question;
        };
        using namespace InsuranceClass;
        row("a ward day", InsuredIn, "TWRD", "20250604");
        row("the day of discharge", InsuredIn, "TDRS", "20250610");
        row("after it", InsuredIn, "TDRS", "20250611", "07.보험입원");
        row("outpatient treatment after it", CarOut, "TDRS", "20250611");
        row("an outpatient's ward fee", InsuredOut, "TWRD", "20250604", "01.보험외래");
        row("an outpatient", InsuredOut, "TDRS", "20250604");
        row("before it, without a ward fee", InsuredIn, "TDRS", "20250602");
        row("before it", InsuredIn, "TWRD", "20250602", "07.보험입원");
    }
    void aWardDayNeedsAStayOfItsOwn()
    {
        QFETCH(int, insurance);
        QFETCH(QString, order);
        QFETCH(QString, ymd);
        QFETCH(QString, question);
        const Database ward(Settings::current().Path_IpInf, Database::Shared);
        ward.run("delete from {ipinf} where Code = 'ward'");
        ward.run("insert into {ipinf} (Key, Code, no, Bun, inil, outil)"
                 " values ('1', 'ward', '00001', 1, '20250603', '20250610')");
        OrderClinic::patient("ward", insurance);
        for (const bool batch : {false, true}) {
            Visit visit = Visit::open("ward", ymd);
            visit.insuranceClass = insurance;
            visit.orders.clear();
            OrderEntry(visit).enter(Orders::first, OrderColumn::Code, order);
            clinic_.prompts.asked.clear();
            clinic_.prompts.answers = {question == "01.보험외래" ? Answer::No : Answer::Cancel};
            TestClose close;
            const bool isAsked = !batch && !question.isEmpty();
            QCOMPARE(saveVisit(visit, close, {.mode = SaveRequest::Again, .batch = batch}).stored, !isAsked);
            QCOMPARE(clinic_.prompts.asked.size(), isAsked ? 1 : 0);
            if (isAsked) QVERIFY(clinic_.prompts.texts().first().contains(question));
        }
        clinic_.prompts.answers.clear();
    }

    void physiotherapiesOfTheDay()
    {
        TestClose close;
        OrderClinic::patient("가1");
        const QList<QStringList> visits{{"1234", "20250730", "TDHT"},
                                        {"1234", "20250731", "-P0103"},
                                        {"가1", "20250731", "TDHT"},
                                        {"가1", "20250730", "TDHT+"}};
        for (const QStringList &each : visits) {
            Visit visit = Visit::open(each[0], each[1]);
            OrderEntry(visit).enter(Orders::first, OrderColumn::Code, each[2]);
            QVERIFY(saveVisit(visit, close).stored);
        }
        clinic_.set(232, "YES");
        const auto restore = qScopeGuard(OrderClinic::plainOptions);
        QCOMPARE(Visit::open("1234", "20250730").physiotherapies, 1);
        QCOMPARE(Visit::open("1234", "20250731").physiotherapies, 2);
    }

    void onHold()
    {
        Visit visit = withOrders("20260307", 1);
        TestClose close;
        QVERIFY(saveVisit(visit, close, {SaveRequest::Normal, true}).stored);
        QCOMPARE(close.messages.last().State, int(WaitState::Held));
        Class_List row;
        QVERIFY(row.load(Database(Settings::current().Path_List + "2026"), {"202603071234"}));
        QCOMPARE(int(row.Rec_Sw(1)), int(ListState::Held));
    }

    void appointmentsAreKept()
    {
        Class_Reserve booking;
        booking.Rec_Key = "202603081234";
        booking.Rec_Tn(1) = 1;
        const Database appointments(Settings::current().Path_Reserve, Database::Shared);
        booking.store(appointments);
        Visit visit = withOrders("20260308", 1);
        TestClose close;
        QVERIFY(saveVisit(visit, close).stored);
        QVERIFY(booking.load(appointments, {"202603081234"}));
        QCOMPARE(int(booking.Rec_Tn(1)), 9);
    }

    // The physician and the dentist see him, and the second visit is deleted.
    void anAppointmentWaitsForItsDepartment_data()
    {
        QTest::addColumn<int>("department");
        QTest::addColumn<int>("first");      // who sees him first: 1 the physician, 2 the dentist
        QTest::addColumn<QString>("states"); // after each step
        QTest::newRow("none") << 0 << 1 << "9 9 9";
        QTest::newRow("physician") << 1 << 1 << "9 9 9";
        QTest::newRow("dentist") << int(Department::DentistryPlace) << 1 << "1 9 1";
        QTest::newRow("dentist's code") << 55 << 1 << "1 9 1";
        QTest::newRow("without settings, on the physician's list") << 5 << 2 << "1 9 1";
    }
    void anAppointmentWaitsForItsDepartment()
    {
        QFETCH(int, department);
        QFETCH(int, first);
        const QString ymd = "20260327", chtNo = QString::number(8000 + department);
        OrderClinic::patient(chtNo);
        const Database appointments(Settings::current().Path_Reserve, Database::Shared);
        appointments.run("insert into {reserve} (Key, tn1, gb1) values (?, 1, ?)", {ymd + chtNo, department});
        QStringList states;
        const auto note = [&] {
            Rows row = appointments.rows("select tn1 from {reserve} where Key = ?", {ymd + chtNo});
            states += row.next() ? row.text(0) : QString();
        };
        const auto see = [&] {
            Visit visit = Visit::open(chtNo, ymd);
            OrderEntry(visit).enter(Orders::first, OrderColumn::Code, "TDRS");
            visit.diagnoses.add("J06.9", ymd);
            TestClose close;
            QVERIFY(saveVisit(visit, close).stored);
            note();
        };
        const AtWork atWork(first);
        see();
        Settings::turnTo(3 - first);
        see();
        clinic_.prompts.answers = QList<Answer>(4, Answer::Yes);
        QVERIFY(deleteVisit(Visit::open(chtNo, ymd)));
        clinic_.prompts.answers.clear();
        note();
        QTEST(states.join(' '), "states");
    }

    // The visit and its prescription change together, and what can't be stored leaves both as they were.
    void prescribed()
    {
        const QString ymd = "20260309", prescriptions = monthPath(Setup(Setting::PsDb), ymd);
        const auto drugs = [&] {
            return count(prescriptions, "psslip", "Chtno = '1234' and Ymd = '20260309' and Seq = '00001'");
        };
        TestClose close;
        Visit visit = withOrders(ymd, 2);
        QVERIFY(saveVisit(visit, close).stored);
        QCOMPARE(close.prescription, 1);
        QCOMPARE(drugs(), 2);
        // Saved again, it keeps its prescription.
        QVERIFY(saveVisit(visit, close, {SaveRequest::Again}).stored);
        QCOMPARE(close.prescription, 1);

        const QString fail = "create trigger {fails} before insert on %1 when new.rowno = 2"
                             " begin select raise(abort, 'disk full'); end";
        Database(prescriptions, Database::Shared).run(fail.arg("psslip"));
        close.calls.clear();
        visit = withOrders(ymd, 3);
        clinic_.prompts.answers = {Answer::No}; // not again
        QVERIFY(!saveVisit(visit, close).stored);
        QVERIFY(clinic_.prompts.texts().last().contains("disk full"));
        QCOMPARE(close.calls, QStringList{"close"}); // nobody was told, nothing printed
        QCOMPARE(drugs(), 2);
        QCOMPARE(Visit::open("1234", ymd).orders.lines().size(), 2);
        Database(prescriptions, Database::Shared).run("drop trigger {fails}");
        QVERIFY(saveVisit(visit, close).stored);
        QCOMPARE(drugs(), 3);
    }

    // He may have got the drugs by the time he is admitted.
    void thePrescriptionOfAnAdmittedPatient()
    {
        const QString ymd = "20260819";
        const auto drugs = [&] {
            return count(monthPath(Setup(Setting::PsDb), ymd), "psslip",
                         "Chtno = '1234' and Ymd = '20260819'");
        };
        for (const bool isSent : {false, true}) { // what a pharmacy has got stays, and is asked about once
            init();
            TestClose close;
            Visit visit = withOrders(ymd, 1);
            visit.insuranceClass = InsuranceClass::InsuredOut;
            QVERIFY(saveVisit(visit, close).stored);
            visit.insuranceClass = InsuranceClass::InsuredIn;
            QVERIFY(saveVisit(visit, close).keepsPrescription);
            const int number = close.prescription;
            QVERIFY(clinic_.prompts.texts().last().startsWith(
                QString("오늘 낸 처방전(%1)이 취소됩니다.").arg(prescriptionNumberText(number))));
            QCOMPARE(close.calls.count("close"), 1);
            Visit given = visit;
            given.specialCase = SpecialCase::InpatientPrescription;
            QVERIFY(saveVisit(given, close).stored);
            QCOMPARE(clinic_.prompts.asked.size(), 1);
            QCOMPARE(close.prescription, number);

            Database(monthPath(Setup(Setting::PsDb), ymd), Database::Shared)
                .run("update {pshead} set tn1 = ? where Chtno = '1234' and Ymd = '20260819'", {isSent});
            given.specialCase = SpecialCase::None;
            clinic_.prompts.answers = {Answer::Yes};
            QVERIFY(saveVisit(given, close).stored && saveVisit(given, close).stored);
            QCOMPARE(clinic_.prompts.texts().filter("취소됩니다").size(), 2);
            QCOMPARE(drugs(), isSent ? 1 : 0);
        }
    }

    // Another workstation dates the prescription to the next month while the bill stands.
    void aPrescriptionThatMovedMeanwhile()
    {
        const QString ymd = "20261030", next = "20261101";
        TestClose close, others;
        Visit visit = withOrders(ymd, 1);
        QVERIFY(saveVisit(visit, close).stored);
        others.dated = next;
        close.meanwhile = [&] {
            Visit there = Visit::open("1234", ymd);
            QVERIFY(saveVisit(there, others).stored);
            QCOMPARE(count(monthPath(Setup(Setting::PsDb), next), "psslip", "Chtno = '1234'"), 1);
        };
        QVERIFY(saveVisit(visit, close).stored);
        QCOMPARE(count(monthPath(Setup(Setting::PsDb), next), "psslip", "Chtno = '1234'"), 0);
        QCOMPARE(count(monthPath(Setup(Setting::PsDb), ymd), "psslip", "Chtno = '1234'"), 1);
    }

    // Those that began with the wrong patient's visit aren't claimed with his true one.
    void diagnosesOfADeletedVisit()
    {
        TestClose close;
        const QString days[] = {"20250310", "20250312", "20250314"}, codes[] = {"J06.9", "I10", "G35"};
        QList<Visit> visits;
        for (int i = 0; i < 3; ++i) {
            visits += withOrders(days[i], 1);
            visits[i].diagnoses.clear(visits[i].diagnoses.firstFree());
            if (i == 0) visits[i].diagnoses.clear();
            visits[i].diagnoses.add(codes[i], days[i]);
            QVERIFY(saveVisit(visits[i], close).stored);
        }
        const auto left = [&] {
            QStringList left;
            for (const DiagnosisLine &line : Visit::open("1234", days[0]).diagnoses.lines())
                left += line.code;
            Class_Asks claim;
            claim.load(Database(claims(days[0])), days[0], "1234");
            for (const AskDisease &line : claim.Diseases) left += line.Rec_DisCode;
            return left.join(' ');
        };
        clinic_.prompts.answers = {Answer::Yes, Answer::Yes};
        QVERIFY(deleteVisit(visits[1])); // the last one may be for it
        QCOMPARE(left(), "J06.9 I10 G35 J06.9 I10 G35");
        clinic_.prompts.answers = {Answer::Yes, Answer::Yes, Answer::Yes};
        QVERIFY(deleteVisit(visits[2]));
        QVERIFY(clinic_.prompts.texts().last().endsWith("\n\nG35 다발성 경화증"));
        QCOMPARE(left(), "J06.9 I10 J06.9 I10");
    }

    void deleted()
    {
        TestClose close;
        Visit first = withOrders("20260401", 2), second = withOrders("20260402", 2);
        first.diagnoses.add("J06.9", first.ymd);
        const Database appointments(Settings::current().Path_Reserve, Database::Shared);
        appointments.run("insert into {reserve} (Key, tn1) values ('202604011234', 1)");
        const auto isExpected = [&] {
            return appointments.rows("select 1 from {reserve} where Key = '202604011234' and tn1 = 1").next();
        };
        QVERIFY(saveVisit(first, close).stored && saveVisit(second, close).stored);
        QVERIFY(!isExpected());
        clinic_.prompts.answers = {Answer::Yes, Answer::No};
        QVERIFY(!deleteVisit(first));
        const QString claimPath = Settings::current().Path_DayAsk;
        clinic_.set(351, "C:\\Nowhere\\DAYASK");
        clinic_.prompts.answers = {Answer::Yes, Answer::Yes, Answer::No}; // not again
        QVERIFY(!deleteVisit(first));
        clinic_.set(351, claimPath);
        QCOMPARE(stored("20260401").first(), 1);
        clinic_.prompts.answers = {Answer::Yes, Answer::Yes};
        const std::optional<WaitPayMessage> gone = deleteVisit(first);
        QVERIFY(gone && isExpected());
        QCOMPARE(gone->ChtNo + gone->Ymd + QString::number(gone->State), "1234202604012");
        QCOMPARE(stored("20260401"), (QList<qint64>{0, 1, 0, 0, 0}));
        QCOMPARE(count(monthPath(Setup(Setting::PsDb), "20260401"), "psslip"), 2); // of the second one
        QVERIFY(Visit::open("1234", "20260402").isStored);

        const Database list(Settings::current().Path_List + "2026", Database::Shared);
        for (const QString money : {"sw5 = 5600", "HPrice = 8040", "tt4 = 'R'", "IPrice = 1000", "sw2 = 1"}) {
            list.run("update {list} set sw5 = 0, HPrice = 0, tt4 = '', IPrice = 0 where Ymd = '20260402'");
            list.run("update {list} set " + money + " where Ymd = '20260402'");
            clinic_.prompts.answers = {Answer::Yes, Answer::Yes, Answer::No};
            QVERIFY2(!deleteVisit(second), qPrintable(money));
            QCOMPARE(clinic_.prompts.texts().last().contains("5,600원"), money == "sw5 = 5600");
        }
        list.run("update {list} set sw2 = 0 where Ymd = '20260402'");
        const Database prescriptions(monthPath(Setup(Setting::PsDb), "20260401"), Database::Shared);
        prescriptions.run("update {pshead} set tn1 = 1 where Ymd = '20260402'"); // a pharmacy has it
        clinic_.prompts.answers = {Answer::Yes, Answer::Yes, Answer::No};
        QVERIFY(!deleteVisit(second));
        QVERIFY(clinic_.prompts.texts().last().contains("약국으로 전송"));
        clinic_.prompts.answers = QList<Answer>(4, Answer::Yes);
        QVERIFY(deleteVisit(second));
        QCOMPARE(stored("20260402"), (QList<qint64>{0, 0, 0, 0, 0}));
        Class_Month year;
        QVERIFY(year.load(Database(Settings::current().Path_Month), {"1234", "2026"}));
        QVERIFY(year.Rec_Month(3) && !year.Rec_Month(4));
        QCOMPARE(count(monthPath(Setup(Setting::PsDb), "20260401"), "pshead", "Chtno = '1234'"), 1);
    }

    void inpatientsOfTheFollowingDays()
    {
        TestClose close;
        Visit visit = withOrders("20260430", 2);
        visit.insuranceClass = InsuranceClass::InsuredIn; // while the patient's record says outpatient
        visit.department = Department(5);
        visit.diagnoses.clear();
        visit.diagnoses.add("I10", visit.ymd);
        QVERIFY(saveVisit(visit, close).stored);
        Visit there = withOrders("20260502", 5);
        there.diagnoses.clear();
        QVERIFY(saveVisit(there, close).stored);
        QCOMPARE(copyToFollowingDays(visit, close), ""); // the clinic doesn't want it
        clinic_.set(298, "YES");
        clinic_.prompts.inputs = {"32", "3"};
        clinic_.prompts.answers = {Answer::Ok, Answer::No};
        QCOMPARE(copyToFollowingDays(visit, close), "20260503");
        clinic_.set(298, "");
        QCOMPARE(shown(Visit::open("1234", "20260501")), QStringList{"2 ++20260430"});
        QCOMPARE(Visit::open("1234", "20260502").orders.lines().size(), 5);
        const Visit last = Visit::open("1234", "20260503");
        QCOMPARE(last.insuranceClass, int(InsuranceClass::InsuredIn));
        QCOMPARE(last.department.code(), 5);
        QCOMPARE(last.diagnoses.lines(), visit.diagnoses.lines());

        // Nobody gets orders after the discharge.
        Admission stay("1234", 1);
        stay.Rec_Bun = Admission::Insured, stay.Rec_Inil = "20260429", stay.Rec_Outil = "20260501";
        const Database ward(Settings::current().Path_IpInf, Database::Shared);
        stay.store(ward);
        clinic_.set(298, "YES");
        clinic_.prompts.inputs = {"3"};
        clinic_.prompts.answers = {Answer::Yes, Answer::Yes, Answer::Yes};
        QCOMPARE(copyToFollowingDays(visit, close), "20260501");
        clinic_.prompts.asked.clear();
        QCOMPARE(copyToFollowingDays(Visit::open("1234", "20260501"), close), "");
        QVERIFY(clinic_.prompts.asked.isEmpty());
        ward.run("delete from {ipinf} where Code = '1234'");

        // The next month has diagnoses of its own by now.
        OrderClinic::patient("1234", InsuranceClass::InsuredIn);
        there = last;
        there.diagnoses.add("G35", there.ymd);
        QVERIFY(saveVisit(there, close).stored);
        clinic_.set(298, "YES");
        clinic_.prompts.inputs = {"1"};
        clinic_.prompts.answers = {Answer::Yes};
        QCOMPARE(copyToFollowingDays(visit, close), "20260501");
        clinic_.set(298, "");
        OrderClinic::patient("1234");
        QCOMPARE(Visit::open("1234", "20260503").diagnoses.lines(), there.diagnoses.lines());
    }

    // In earnest: CLINIC_ROUNDS=500 ./test_save killedAtAnyMoment
    void killedAtAnyMoment()
    {
        OrderClinic::patient("killed");
        QList<QStringList> whole;
        QElapsedTimer life;
        life.start();
        for (int step = 0; step < 3; ++step) {
            QVERIFY(takeStep("killed", step, clinic_.prompts));
            whole += everything("killed", today);
        }
        const int microseconds = int(life.elapsed() * 1000);
        const auto commits = [] { return QDir(Paths::real("C:\\Clinic")).entryList({"*-mj*"}).size(); };
        const int rounds = qEnvironmentVariable("CLINIC_ROUNDS", "12").toInt();
        int halfway = 0;
        for (int round = 0; round < rounds; ++round) {
            const qsizetype unfinished = commits();
            QProcess other;
            other.start(QCoreApplication::applicationFilePath(), {"--save", clinic_.folder.path(), "killed"});
            QVERIFY(other.waitForReadyRead(30000));
            // Every other one dies while it commits, which is when the journal of all journals exists.
            QThread::usleep(QRandomGenerator::global()->bounded(microseconds));
            for (life.restart(); round % 2 && life.elapsed() < 2000;)
                if (commits() > unfinished) break;
            other.kill();
            other.waitForFinished();
            halfway += commits() > unfinished;

            const int done = int(other.readAllStandardOutput().count("done"));
            const QStringList found = everything("killed", today);
            QVERIFY2(found == whole[(done - 1) % 3] || found == whole[done % 3],
                     qPrintable(found.join('\n')));
        }
        qInfo() << halfway << "of" << rounds << "died in the middle of a commit";
        QVERIFY(takeStep("killed", 2, clinic_.prompts));
    }

    void twoDoctorsAtOnce()
    {
        const QStringList doctors{"A", "B", "C"};
        for (const QString &doctor : doctors)
            for (int i = 0; i < 6; ++i) OrderClinic::patient(doctor + QString::number(i));
        std::vector<std::unique_ptr<QProcess>> others;
        for (const QString &doctor : doctors) {
            others.push_back(std::make_unique<QProcess>());
            others.back()->start(QCoreApplication::applicationFilePath(),
                                 {"--save", clinic_.folder.path(), doctor});
        }
        for (const auto &other : others) {
            QVERIFY(other->waitForFinished(60000));
            QCOMPARE(other->exitCode(), 0);
        }
        const QString list = Settings::current().Path_List + "2026",
                      all = "Ymd = '20260316' and Code <> '1234'";
        QCOMPARE(count(list, "list", all), 18);
        QCOMPARE(count(chart("20260316"), "slip", all + " and no = '01'"), 18);
        QCOMPARE(count(claims("20260316"), "ask_head", all), 18);
        Rows numbers =
            Database(list).rows("select count(distinct tn3), count(*) from {list} where Ymd = '20260316'");
        QVERIFY(numbers.next());
        QCOMPARE(numbers.number(0), numbers.number(1)); // everybody has a number of his own
        const QString prescriptions = monthPath(Setup(Setting::PsDb), "20260316"),
                      everybody = "Ymd = '20260316' and trim(Chtno) not in ('', '1234')";
        QCOMPARE(count(prescriptions, "pshead", everybody), 18);
        QCOMPARE(count(prescriptions, "psslip", everybody + " and rowno = 1"), 18);
    }
};

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    if (arguments.value(1) == "--save") return workAsAnotherWorkstation(arguments[2], arguments[3]);
    TestSave test;
    return QTest::qExec(&test, argc, argv);
}
#include "save.moc"
