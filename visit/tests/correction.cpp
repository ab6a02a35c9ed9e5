#include "visit/saving/correction.h"

#include "foundation/records/admission.h"
#include "platform/paths.h"
#include "visit/saving/visitrow.h"
#include "visit/tests/orderclinic.h"
#include "visit/tests/plainclose.h"

#include <QTest>

namespace
{
class Prescribing : public PlainClose
{
    std::optional<Closing> close(const ClosingVisit &visit) override
    {
        return Closing{.toCollect = 9100, .prescription = visit.prescription};
    }
};

// Lets something happen while a question waits.
class Meanwhile : public PromptScript
{
public:
    std::function<void()> happens;
    std::optional<QString> input(const QString &text, const QString &title, const QString &initial) override
    {
        if (happens) std::exchange(happens, {})();
        return PromptScript::input(text, title, initial);
    }
};
} // namespace

static const AdmissionEntry givesUp = [](const Visit &) { return false; };

static Visit forClaim(const QString &chtNo, const QString &ymd)
{
    return Visit::open(chtNo, ymd, Visit::Screens::Open, VisitPolicy::claims());
}

static void type(Visit &visit, const QStringList &codes)
{
    for (const QString &code : codes)
        OrderEntry(visit).enter(visit.orders.nextFree(), OrderColumn::Code, code);
}

static Visit closed(const QString &chtNo, const QString &ymd, const QStringList &codes)
{
    Visit visit = Visit::open(chtNo, ymd);
    type(visit, codes);
    Prescribing close;
    if (!saveVisit(visit, close).stored) qFatal("not stored");
    return visit;
}

static Class_List rowOf(const Visit &visit) { return storedRow(Database(listPathOf(visit)), visit); }

class TestCorrection : public QObject
{
    Q_OBJECT
    OrderClinic clinic_;

private slots:
    void init()
    {
        Prompts::set(&clinic_.prompts);
        clinic_.prompts.asked.clear(), clinic_.prompts.answers.clear();
        Clock::setNow(QDateTime(QDate(2003, 5, 15), QTime(14, 0)));
        OrderClinic::plainOptions();
    }

    void typing_data()
    {
        QTest::addColumn<int>("column");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("rows"); // after a first one, TAMX
        QTest::newRow("no usage, the master's days") << 1 << "TGEL"
                                                     << "3 TGEL 2x5";
        QTest::newRow("no note") << 2 << "/재진 안내"
                                 << "3 /재진 안내";
        QTest::newRow("no list of codes") << 2 << "tibu tclo /"
                                          << "3 tibu tclo /";
        QTest::newRow("no abbreviation") << 2 << "tq"
                                         << "3 tq";
        QTest::newRow("no filling down") << 5 << "31200"
                                         << "";
        QTest::newRow("no pick") << 5 << "."
                                 << "";
        QTest::newRow("no hidden orders") << 1 << "+02"
                                          << "3 TIBU 2x3 31200";
        QTest::newRow("no protected visit") << 1 << "+06"
                                            << "";
    }
    void typing()
    {
        QFETCH(int, column);
        QFETCH(QString, typed);
        QFETCH(QString, rows);
        OrderClinic::patient("1");
        OrderClinic::add("TGEL", "겔", ItemClass::ExternalDrug, ReceiptGroup::ExternalDrug,
                         {"2", "5", "2G000"}, 50);
        OrderClinic::slip("1", "20030502", {kept("TIBU", "약", 2, 9, "31200"), kept("TKET-", "주사", 1, 1)});
        OrderClinic::slip("1", "20030506", {kept("TIBU", "약", 1, 1)});
        Database(monthPath(Settings::current().Path_Chart, "20030506"), Database::Shared)
            .run("update {slip} set tn2 = 1 where Ymd = '20030506'");
        Database(Settings::current().Path_Select, Database::Shared)
            .run("insert or replace into {phrase} (Code, Nm) values ('tq', '기침')");
        OrderClinic::set(Setting::AskDaysAtStart, "YES");

        Visit visit = forClaim("1", "20030515");
        type(visit, {"TAMX"});
        const EntryResult result = OrderEntry(visit).enter(3, column, typed);
        QCOMPARE(shown(visit).first(), "2 TAMX 1x3");
        QCOMPARE(shown(visit).mid(1).join('|'), rows);
        QVERIFY(result.dialog == EntryResult::None && result.note.isEmpty());
    }

    void aLineOfThePast()
    {
        OrderClinic::patient("2");
        PastLine past;
        past.kind = PastLine::Order, past.code = "TIBU", past.name = "두통약", past.notClaimed = true;
        Visit visit = forClaim("2", "20030515");
        OrderEntry(visit).repeat(past);
        OrderClinic::set(Setting::RepeatKeepsName, "YES"),
            OrderClinic::set(Setting::RepeatDropsClaimMark, "1.");
        OrderEntry(visit).repeat(past);
        QVERIFY(visit.orders.at(2).name == "이부프로펜정" && visit.orders.at(2).notClaimed);
        QVERIFY(visit.orders.at(3).name == "두통약" && !visit.orders.at(3).notClaimed);
    }

    void onlyTheClerkGetsAPastOrderAsIfTyped()
    {
        OrderClinic::patient("7");
        const auto taken = [](Visit visit) {
            for (const char *code : {"TKIT", "-P0103"}) {
                PastLine past;
                past.kind = PastLine::Order, past.code = code, past.dose = 3, past.days = 4, past.usage = "L";
                OrderEntry(visit).repeat(past);
            }
            return shown(visit).join('|');
        };
        QCOMPARE(taken(forClaim("7", "20030515")), "2 TKIT 3x4 L|3 TDRS 1x1|4 TKET 1x1|5 -P0103 3x4 L");
        QCOMPARE(taken(Visit::open("7", "20030515")), "2 TKIT 3x4 L|3 -P0103 2x1 R");
    }

    // The routine has three days, and the clerk's workstation knows nothing of the doctor's five.
    void aRoutineStaysBilledWithTheDoctorsDays()
    {
        OrderClinic::patient("8");
        OrderClinic::set(Setting::AskDaysAtStart, "YES");
        OrderOptions::daysToday = 5;
        const int price = previewPrice(closed("8", "20030515", {"**COLD"}));
        OrderOptions::daysToday = 1;
        for (const char *asksDays : {"YES", ""}) {
            OrderClinic::set(Setting::AskDaysAtStart, asksDays);
            Visit visit = forClaim("8", "20030515");
            QVERIFY(saveCorrection(visit, givesUp, true).stored);
            QCOMPARE(int(rowOf(visit).Rec_TotPrice), price);
            const auto prescribed = StoredPrescription::read(
                Database(monthPath(Setup(Setting::PsDb), visit.ymd)), visit.ymd, "8");
            QCOMPARE(float(prescribed.lines.at(0).Rec_Days), 5.f);
            type(visit, {"TIBU"});
            QCOMPARE(shown(visit).last(), "3 TIBU 1x3");
        }
        // Nor does another day's choice change it, which is for what is typed now.
        OrderClinic::set(Setting::AskDaysAtStart, "YES");
        OrderOptions::daysToday = 2;
        Visit visit = Visit::open("8", "20030515");
        QCOMPARE(previewPrice(visit), price);
        Prescribing close;
        QVERIFY(saveVisit(visit, close).stored);
        QCOMPARE(Visit::open("8", "20030515").daysOfTheDay(), 5.f);
        type(visit, {"TIBU"});
        QCOMPARE(shown(visit).last(), "3 TIBU 1x2 10000");
    }

    void firstVisitAfterThirtyDays()
    {
        OrderClinic::patient("15"), OrderClinic::paidVisit("15", "20030415", 7);
        OrderClinic::patient("14"), OrderClinic::paidVisit("14", "20030414", 7);
        QCOMPARE(forClaim("15", "20030515").kind, int(VisitKind::Return));
        QCOMPARE(forClaim("14", "20030515").kind, int(VisitKind::First));
    }

    void aNewVisitWithTheInsurerOfItsDay()
    {
        OrderClinic::patient("3");
        OrderClinic::set(Setting::VaccinationsAreUninsured, "YES");
        Visit visit = forClaim("3", "20030503");
        visit.patient.Rec_JoHap_Ymd(4) = "20020101", visit.patient.Rec_JoHap_Code(4) = "OLD";
        visit.patient.Rec_JoHap_Ymd(5) = "20030601", visit.patient.Rec_JoHap_Code(5) = "NEW";
        type(visit, {"TKET+"});
        QVERIFY(saveCorrection(visit, givesUp, true).stored);
        const Class_List row = rowOf(visit);
        QCOMPARE(row.Rec_AsCode.text() + ' ' + row.Rec_Tme, "OLD 14:00:00");
        QCOMPARE(int(row.Rec_Gb(Class_List::Insurance)), int(InsuranceClass::InsuredOut));
        QVERIFY(row.Rec_SPrice > 0 && row.Rec_SHPrice == row.Rec_SPrice);
    }

    // A new card typed over the only old one says nothing about the time before it.
    void aVisitFromBeforeTheFirstInsuranceKeepsItsOwn()
    {
        OrderClinic::patient("75");
        closed("75", "20260303", {"TDRS"});
        const auto insurerWith = [](const char *from) {
            Database(Settings::current().Path_Person, Database::Shared)
                .run("update {person} set jk5 = ?, jh5 = 'NEW' where Code = '75'", {from});
            Visit visit = forClaim("75", "20260303");
            if (!saveCorrection(visit, givesUp).stored) return QString("not stored");
            SlipRow slip;
            slip.load(Database(monthPath(Settings::current().Path_Chart, "202603")),
                      {Class_Slip::key("20260303", "75", 1)});
            return slip.Rec_JoHap.text();
        };
        QCOMPARE(insurerWith("20260310"), "2080");
        QCOMPARE(insurerWith(" "), ""); // no insurance at all
    }

    void aPaidVisitGetsOnlyItsNewBill()
    {
        OrderClinic::patient("4");
        const Visit paid = closed("4", "20030512", {"TDRS"});
        Database(listPathOf(paid), Database::Shared)
            .run("update {list} set sw2 = 1, gb5 = 3 where Code = '4'");
        const Database appointments(Settings::current().Path_Reserve, Database::Shared);
        appointments.run("insert into {reserve} (Key, tn1) values ('200305124', 0)");
        Clock::setNow(QDateTime(QDate(2003, 6, 2), QTime(9, 30)));

        Visit visit = forClaim("4", "20030512");
        visit.orders.clear();
        for (int revision = 1; revision <= 5; ++revision) { // a flat share of 4,160 below 15,000
            Settings::current().setRate(41, revision, 19900100 + revision, 15000);
            Settings::current().setRate(42, revision, 19900100 + revision, 4160, 4160);
        }
        OrderClinic::add("TFIL", "재료", ItemClass::InjectionMaterial, ReceiptGroup::Injection,
                         {"1", "1", ""}, float(13880 - previewPrice(visit)));
        type(visit, {"TFIL", "TDRS+"});
        while (previewPrice(visit) > 13880) visit.orders[2].item.material -= 1; // for its surcharge
        visit.orders[3].item.general = 5000;
        QVERIFY(saveCorrection(visit, givesUp).stored);
        const Class_List row = rowOf(visit);
        QCOMPARE((QList<int>{row.Rec_TotPrice, row.Rec_BPrice, row.Rec_CPrice, row.Rec_BiPrice,
                             row.Rec_TPrice, row.Rec_SPrice, row.Rec_SHPrice, row.Rec_Sw(Class_List::Paid),
                             row.Rec_Gb(Class_List::Room)}),
                 (QList<int>{13880, 4160, 9720, 5000, 18880, 9160, 9100, 1, 3}));
        QCOMPARE(row.Rec_Tme.text(), "14:00:00");
        QVERIFY(appointments.rows("select 1 from {reserve} where Key = '200305124' and tn1 = 0").next());
    }

    void theBooksHaveItToTheWonAndTheDeskAsksItRounded()
    {
        OrderClinic::patient("16");
        OrderClinic::set(Setting::Rounding, "01");
        closed("16", "20030515", {"TDRS", "TKET+"});
        Visit visit = forClaim("16", "20030515");
        visit.orders.clear();
        type(visit, {"TDRS"});
        QVERIFY(saveCorrection(visit, givesUp).stored);
        Class_List row = rowOf(visit);
        QVERIFY(row.Rec_BPrice % 100 != 0);
        QCOMPARE((QList<int>{row.Rec_SPrice, row.toTake()}),
                 (QList<int>{row.Rec_BPrice, row.Rec_BPrice / 100 * 100}));

        visit.specialCase = SpecialCase::Veteran; // he pays only what isn't covered
        QVERIFY(saveCorrection(visit, givesUp).stored);
        row = rowOf(visit);
        QCOMPARE((QList<int>{row.Rec_SPrice, row.toTake()}), (QList<int>{0, 0}));
    }

    void aHeldPatientWaitsOnUntilTheDayIsOver()
    {
        OrderClinic::patient("9");
        for (const auto &[ymd, state] :
             {std::pair{"20030515", ListState::Held}, {"20030514", ListState::Finished}}) {
            Visit held = Visit::open("9", ymd);
            type(held, {"TAMX"});
            Prescribing close;
            QVERIFY(saveVisit(held, close, {.hold = true}).stored);
            Visit visit = forClaim("9", ymd);
            QVERIFY(saveCorrection(visit, givesUp).stored);
            QCOMPARE(int(rowOf(visit).Rec_Sw(Class_List::State)), int(state));
        }
    }

    void onlyThePrescriptionsLinesChange()
    {
        OrderClinic::patient("5");
        closed("5", "20030513", {"TAMX"});
        const QString path = monthPath(Setup(Setting::PsDb), "20030513");
        Database(path, Database::Shared)
            .run("update {pshead} set tn1 = 1, Drnm = '전임자' where Chtno = '5'");
        const auto prescribed = [&](const QString &ymd) {
            const auto stored = StoredPrescription::read(Database(path), ymd, "5");
            QString text = stored.head.Rec_DrNm.text() + (stored.isSent() ? " sent" : "");
            for (const PrescriptionLine &line : stored.lines) text += ' ' + line.Rec_Tt(1).text();
            return text;
        };
        Visit visit = forClaim("5", "20030513");
        type(visit, {"TIBU"});
        QVERIFY(saveCorrection(visit, givesUp).stored);
        QCOMPARE(prescribed("20030513"), "전임자 sent TAMX");
        QVERIFY(saveCorrection(visit, givesUp, true).stored);
        QCOMPARE(prescribed("20030513"), "전임자 sent TAMX TIBU");
        visit.orders.clear();
        QVERIFY(saveCorrection(visit, givesUp, true).stored);
        QCOMPARE(prescribed("20030513"), "전임자 sent");

        visit = forClaim("5", "20030514");
        type(visit, {"TIBU"});
        QVERIFY(saveCorrection(visit, givesUp, true).stored);
        QCOMPARE(prescribed("20030514"), "");
        QCOMPARE(clinic_.prompts.texts(), QStringList());
    }

    void anAdmissionOfItsOwnKind()
    {
        OrderClinic::patient("6", InsuranceClass::CarIn);
        OrderClinic::set(Setting::AdmissionOrder, "TWRD");
        Visit visit = forClaim("6", "20030515");
        QVERIFY(visit.orders.lines().isEmpty());
        QList<int> kinds{Admission::Insured, Admission::CarIn};
        const AdmissionEntry admit = [&](const Visit &) {
            Admission admission("6", 3 - int(kinds.size()));
            admission.Rec_Bun = kinds.takeFirst();
            admission.Rec_Inil = "20030510";
            admission.store(Database(Settings::current().Path_IpInf, Database::Shared));
            return true;
        };
        QVERIFY(!saveCorrection(visit, givesUp).stored);
        QVERIFY(!rowOf(visit).Finded);
        QVERIFY(saveCorrection(visit, admit).stored);
        QVERIFY(kinds.isEmpty());
    }

    void theAutomaticCorrection()
    {
        const Class_Setup &setup = Settings::current();
        const QString ymd = "20030707";
        QStringList unread;
        QVERIFY(!loggedErrors(setup, ymd, unread));
        for (const char *chtNo : {"71", "72", "73", "74"}) OrderClinic::patient(chtNo);
        const Visit first = closed("71", ymd, {"TDRS"});
        closed("73", ymd, {"TDRS"});
        Visit dialysis = Visit::open("72", ymd);
        dialysis.specialCase = SpecialCase::Dialysis;
        dialysis.diagnoses.add("I10", ymd);
        Prescribing close;
        QVERIFY(saveVisit(dialysis, close).stored);

        const Database list(listPathOf(first), Database::Shared);
        list.run("update {list} set TotPrice = 1 where Ymd = ?", {ymd});
        list.run("create trigger counts after update of TotPrice on list begin"
                 " update list set tn5 = tn5 + 1 where Key = new.Key; end");
        list.run("create trigger fails before update on list when new.Code = '73' begin"
                 " select raise(abort, 'disk full'); end");
        replaceReviewErrors(setup, ymd, ymd,
                            {{ymd, "71", "가", "a"}, {ymd, "71", "가", "b"}, {ymd, "", "무명", "c"}});
        for (const char *chtNo : {"74", "73", "72", "71"}) // the visit of 74 was deleted
            ReviewErrorRecord(ymd, chtNo, "나", "환불")
                .add(Database(refundLogPath(setup, ymd), Database::Shared));

        struct : LongRun {
            qsizetype visits = 0;
            bool step(qsizetype, qsizetype total, const QString &) override { return (visits = total) > 0; }
        } run;
        Meanwhile prompts;
        QVERIFY(
            correctVisits({{"72", ymd, {}, {}, {}}}, givesUp, run).settled.isEmpty()); // question cancelled
        QVERIFY(run.skipped.takeFirst().startsWith("72 "));
        prompts.asked.clear();

        prompts.answers = {Answer::No, Answer::No};
        prompts.inputs = {"1"};
        prompts.happens = [&] { OrderClinic::slip("72", ymd, {kept("TAMX", "약", 1, 1)}); };
        const Corrected corrected = correctVisits(*loggedErrors(setup, ymd, unread), givesUp, run);
        QCOMPARE(run.visits, 5);
        QCOMPARE(int(rowOf(first).Rec_Tn(Class_List::Outstanding)), 1);
        QCOMPARE(corrected.lastSaved->chtNo, "71");
        QCOMPARE(prompts.asked.size(), 3);
        QVERIFY(prompts.asked[1].text.startsWith("72 홍길동 (2003-07-07)\n" + changedElsewhereText));
        QVERIFY(prompts.asked[2].text.contains("73 홍길동 (2003-07-07)"));
        QCOMPARE(run.skipped.size(), 3);
        QVERIFY(run.skipped[0].startsWith("무명") && run.skipped[2].contains("disk full"));

        removeRefundNotices(setup, ymd, corrected.settled);
        QFile log(Paths::database(reviewLogPath(setup, ymd)));
        QVERIFY(log.open(QFile::WriteOnly) && log.write(QByteArray(4096, 'x')) && log.flush());
        const QList<LoggedError> left = *loggedErrors(setup, ymd, unread);
        QCOMPARE(left.size(), 2);
        QCOMPARE(left[0].chtNo + left[1].chtNo, "7273");
        QCOMPARE(unread.size(), 1);
    }
};

QTEST_GUILESS_MAIN(TestCorrection)
#include "correction.moc"
