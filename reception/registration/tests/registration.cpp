#include "reception/registration/registration.h"
#include "foundation/codes.h"
#include "foundation/messages/tests/stationlog.h"
#include "foundation/records/list.h"
#include "foundation/records/unpaid.h"
#include "foundation/settings.h"
#include "foundation/tests/sampleclinic.h"
#include "platform/paths.h"
#include "reception/registration/appointments.h"
#include "reception/registration/chartnumbers.h"
#include "reception/registration/familytree.h"
#include "reception/registration/postcodes.h"
#include "reception/registration/residentnumber.h"
#include "reception/registration/visitdays.h"

#include <QTest>

class TestRegistration : public QObject
{
    Q_OBJECT
    std::unique_ptr<SampleClinic> clinic_;
    std::unique_ptr<StationLog> station_;

    static Class_Setup &setup() { return Settings::current(); }

    static Registration newPatient(const QString &name, const QString &id = {})
    {
        static QDate born(1980, 1, 1); // so that each has a number of his own
        Registration registration;
        registration.proposeNumber();
        registration.patient.Rec_Name = name;
        registration.patient.Rec_Id = id.isEmpty() ? (born = born.addDays(1)).toString("yyMMdd") + '1' : id;
        return registration;
    }

    static Class_Person stored(const QString &chtNo)
    {
        Class_Person patient;
        patient.DbPath = setup().Path_Person;
        patient.FindItem = chtNo;
        if (!patient.Find()) qFatal("patients can't be read");
        return patient;
    }

    static Class_List visit(const QString &key, const QString &path = setup().Path_List + "2026.mdb")
    {
        Class_List visit;
        visit.DbPath = path;
        visit.FindItem = key;
        if (!visit.Find()) qFatal("visits can't be read");
        return visit;
    }

private slots:
    void init()
    {
        clinic_ = std::make_unique<SampleClinic>();
        station_ = std::make_unique<StationLog>();
    }
    void cleanup()
    {
        station_.reset();
        clinic_.reset();
    }

    void residentNumbers_data()
    {
        QTest::addColumn<int>("expected");
        QTest::newRow("8001011000008") << 1;
        QTest::newRow("8001011000007") << 9;
        QTest::newRow("8001011") << 0;
        QTest::newRow("800101100000") << 9;
        QTest::newRow("8013011000008") << 9; // month 13
        QTest::newRow("800101100000a") << 9;
        QTest::newRow("") << 9;
    }
    void residentNumbers()
    {
        QFETCH(int, expected);
        QCOMPARE(CheckResidentNumber(QTest::currentDataTag()), expected);
    }

    void entitlements()
    {
        Class_Person patient;
        patient.Rec_JoHap_Ymd(4) = "20200101";
        patient.Rec_JoHap_Ymd(5) = "20220301";
        InsuranceSlots all(patient);
        const auto years = [&] {
            QStringList years;
            for (int slot = 1; slot <= 5; ++slot) years += all(slot).from.left(4);
            return years.join(' ');
        };
        all.enter({"20240105", "2080"});
        QCOMPARE(years(), "  2020 2022 2024");
        all.enter({"20210101"});
        QCOMPARE(years(), " 2020 2021 2022 2024");
        all.enter({"20240105", "2200"}); // a correction
        QCOMPARE(years(), " 2020 2021 2022 2024");
        QCOMPARE(all(5).insurer, "2200");
        all.enter({"20250101"});
        all.enter({"20260101"}); // the sixth takes the oldest one's place
        QCOMPARE(years(), "2021 2022 2024 2025 2026");
        all.remove(5);
        QCOMPARE(years(), " 2021 2022 2024 2025");
        all.enter({"20230101", "2080"}); // the card of whoever was entered without one in 2025
        QCOMPARE(years(), " 2021 2022 2023 2024");
    }

    // Without it he is entered as insured from today on, by nobody.
    void theCardComesLater()
    {
        QVERIFY(newPatient("홍길동").save().saved && newPatient("정바람").save().saved);
        Registration later;
        QVERIFY(later.open("13308"));
        Entitlement{"20200101", "2080", "가온직장", "1-3307190000"}.into(later.patient, 5);
        QVERIFY(later.save().saved);
        QCOMPARE(stored("13308").Rec_JoHap_Code(5), "2080");
        QCOMPARE(stored("13308").Rec_JoHap_Ymd(4), "");

        Registration onForm; // so for a newborn who joins his family
        QVERIFY(onForm.open("12846"));
        FamilyTree tree([&] { return onForm; });
        tree.search();
        const int row = tree.sheet.rows();
        tree.sheet.setText(row, FamilyTree::ChartNo, "13309");
        tree.typed(row, FamilyTree::ChartNo);
        QVERIFY(!tree.save(row).saved);
        QVERIFY(clinic_->prompts.texts().last().contains("관계"));
        tree.sheet.setText(row, FamilyTree::Relation, "2.자녀");
        QVERIFY(tree.save(row).saved);
        QCOMPARE(stored("13309").Rec_JoHap_Code(5), onForm.patient.Rec_JoHap_Code(5));
        QCOMPARE(int(stored("13309").Rec_JoHap_Fm(5)), int(Relationship::Child));

        onForm = newPatient("정하늘"); // whose own card is still to come takes nobody's away
        onForm.patient.Rec_Pid = "8001011000008";
        tree.search();
        tree.sheet.setText(1, FamilyTree::ChartNo, "13308");
        tree.typed(1, FamilyTree::ChartNo);
        tree.sheet.setText(1, FamilyTree::Relation, "1.배우자");
        QVERIFY(tree.save(1).saved);
        QCOMPARE(stored("13308").Rec_JoHap_Code(5), "2080");
    }

    void proposedNumbers_data()
    {
        QTest::addColumn<QString>("way");
        QTest::addColumn<QString>("remembered");
        QTest::addColumn<QString>("expected");
        QTest::newRow("after the largest") << "YES"
                                           << ""
                                           << "13308";
        QTest::newRow("desk 1: odd") << "YES1"
                                     << ""
                                     << "13309";
        QTest::newRow("desk 2: even") << "YES2"
                                      << ""
                                      << "13308";
        QTest::newRow("desk 2 goes on") << "YES2"
                                        << "118"
                                        << "120";
        QTest::newRow("desk 2 after a number of the other desk") << "YES2"
                                                                 << "119"
                                                                 << "120";
        QTest::newRow("desk 1 after a number of the other desk") << "YES1"
                                                                 << "118"
                                                                 << "119";
        QTest::newRow("none") << ""
                              << ""
                              << "";
    }
    void proposedNumbers()
    {
        QFETCH(QString, way);
        QFETCH(QString, remembered);
        setup().setSetup(327, way);
        if (!remembered.isEmpty()) ChartNumbers::remember(remembered);
        Registration registration;
        registration.proposeNumber();
        QTEST(registration.patient.Rec_ChtNo.text(), "expected");
    }

    void aKnownPatientMovesTheDeskOn()
    {
        setup().setSetup(Setting::ChartNumbering, "YES1");
        ChartNumbers::remember("101");
        Registration known;
        QVERIFY(known.open("2217") && known.save().saved);
        QCOMPARE(Registration().proposeNumber(), "2217");
    }

    void firstPatientOfAClinic()
    {
        Database(setup().Path_Person, Database::Shared).run("delete from {person}");
        Clock::setNow(QDateTime(QDate(2024, 1, 5), QTime(9, 15)));
        Registration registration = newPatient("홍길동");
        QCOMPARE(registration.patient.Rec_ChtNo, "1");
        registration.patient.Rec_Gb(5) = 2;
        const Registration::Result result = registration.saveAndReceive();
        QVERIFY(result.saved && result.listed);

        const Class_List row = visit("202401051", setup().Path_List + "2024.mdb");
        QVERIFY(row.Finded);
        QCOMPARE(int(row.Rec_Nw), -1);
        QCOMPARE(int(row.Rec_Sw(1)), 1);
        QCOMPARE(int(row.Rec_Gb(2)), 1);
        QCOMPARE(row.Rec_Tme, "09:15:00");
        QCOMPARE(station_->sent.size(), 1);
        QCOMPARE(station_->sent.first().State, 1);
        QCOMPARE(station_->sent.first().Room, 2);
        QCOMPARE(station_->sent.first().ListDbPath, "C:\\CLINIC\\LIST2024.MDB");
        QCOMPARE(stored("1").Rec_Ymd, "20240105");
    }

    void aWrongResidentNumberIsAskedFor()
    {
        Registration registration = newPatient("홍길동", "8001011000007");
        QVERIFY(!registration.save().saved);
        QCOMPARE(clinic_->prompts.texts(),
                 QStringList{"주민번호가 정확하지 않습니다.\r\n\r\n그래도 저장 할까요?"});
        clinic_->prompts.answers = {Answer::Yes};
        QVERIFY(registration.save().saved);

        Registration again; // a foreigner's is never right, and he comes every week
        QVERIFY(again.open(registration.patient.Rec_ChtNo) && again.saveAndReceive().listed);
        again.patient.Rec_Id = "8001011000006";
        QVERIFY(!again.save().saved);
        QCOMPARE(clinic_->prompts.asked.size(), 3);
    }

    // Two desks propose the same number: both patients are kept.
    void aProposedNumberMovesOn()
    {
        Registration one = newPatient("하나"), two = newPatient("둘");
        QCOMPARE(one.patient.Rec_ChtNo, two.patient.Rec_ChtNo);
        QVERIFY(one.saveAndReceive().listed);
        QCOMPARE(two.saveAndReceive().movedFrom, "13308");
        QCOMPARE(stored("13308").Rec_Name, "하나");
        QCOMPARE(stored("13309").Rec_Name, "둘");
        QCOMPARE(stored("13309").Rec_Tt(5), "13309");
        two.patient.Rec_Tel = "010"; // saved again he is edited, not added
        QVERIFY(two.save().saved);
        QCOMPARE(stored("13309").Rec_Tel, "010");
        QVERIFY(!stored("13310").Finded);
    }

    void aTypedNumberIsNeverWrittenOver()
    {
        Registration registration = newPatient("박도윤"); // even for the same name
        registration.patient.Rec_ChtNo = "13307";
        clinic_->prompts.answers = {Answer::Yes};
        const Registration::Result result = registration.saveAndReceive();
        QVERIFY(!result.saved && !result.listed);
        QCOMPARE(result.openInstead, "13307");
        QVERIFY(clinic_->prompts.texts().first().contains("911103-1134567"));
        QCOMPARE(stored("13307").Rec_Id, "9111031134567");
        QVERIFY(station_->sent.isEmpty());
    }

    void aDeletedPatientsNumberIsNotGivenAgain()
    {
        Registration late = newPatient("늦게");
        QVERIFY(newPatient("하나").save().saved); // takes 13308
        Database(Settings::at(2).Path_Month, Database::Shared)
            .run("insert into {NaeWonMonth} (Code, YY) values ('13309', '2024')");
        Database(setup().Path_History, Database::Shared).run("insert into {history} (Code) values ('13310')");
        Registration received = newPatient("접수만");
        QCOMPARE(received.patient.Rec_ChtNo, "13311");
        QVERIFY(received.saveAndReceive().listed);
        Database(setup().Path_Person, Database::Shared).run("delete from {person} where Code = '13311'");
        QVERIFY(late.save().saved);
        QCOMPARE(late.patient.Rec_ChtNo, "13312");
    }

    // Else the next baby has 82 kg, his photo and his appointment.
    void whateverIsKeptUnderANumberIsNobodyElses()
    {
        const std::pair<QString, const char *> tables[] = {
            {setup().Path_IpInf, "ipinf"},           {setup().Path_Misu, "misu"},
            {setup().Path_LabEtc, "labetc"},         {setup().Path_LabEtc, "eyelab"},
            {setup().Path_ChartGrp, "capture"},      {setup().Path_Bang, "history"},
            {setup().Path_Delivery, "prgdata"},      {setup().Path_Vac, "vac_list"},
            {setup().Path_Chart + "2603", "present"}};
        int last = 13307;
        for (const auto &[path, table] : tables) {
            const QString number = QString::number(++last);
            QCOMPARE(newPatient("").patient.Rec_ChtNo, number);
            Database(path, Database::Shared)
                .run(QString("insert into {%1} (Key, Code) values (?1, ?1)").arg(table), {number});
        }
        QVERIFY((Appointment{"20260316", "13317", "전화"}.book()));
        const QString photo = Paths::real(setup().Setup(Setting::PictureFolder)) + "/13318.000";
        QVERIFY(QFile(photo).open(QFile::WriteOnly));
        QCOMPARE(newPatient("").patient.Rec_ChtNo, "13319");
    }

    // Two desks were given the same number, and one has booked its new patient under it.
    void aBookedNumberStaysHis()
    {
        Registration caller = newPatient("전화"), other = newPatient("둘");
        QVERIFY((Appointment{"20260320", caller.patient.Rec_ChtNo, "전화"}.book()));
        caller.keepBookedNumber();
        QVERIFY(other.save().saved && caller.save().saved);
        QCOMPARE(caller.patient.Rec_ChtNo, "13308");
        QCOMPARE(other.patient.Rec_ChtNo, "13309");
    }

    void anOpenPatientKeepsHisNumber()
    {
        for (const char *typed : {"13307", "990001"}) {
            Registration registration;
            QVERIFY(registration.open("2217"));
            registration.patient.Rec_ChtNo = typed;
            clinic_->prompts.answers = {Answer::Yes};
            QVERIFY(!registration.saveAndReceive().saved);
        }
        QCOMPARE(stored("13307").Rec_Name, "박도윤");
        QVERIFY(!stored("990001").Finded);
        QCOMPARE(clinic_->prompts.asked.size(), 2);
    }

    void aStoredNameIsNotReplacedUnasked()
    {
        Registration atTheDoctors(Screen::Chart);
        QVERIFY(atTheDoctors.open("10331"));
        atTheDoctors.patient.Rec_Name = "*COLD";
        QVERIFY(!atTheDoctors.save().saved);
        Registration registration;
        QVERIFY(registration.open("10331"));
        const QString name = registration.patient.Rec_Name;
        registration.patient.Rec_Name = "10872"; // the next patient's number
        QVERIFY(!registration.saveAndReceive().saved);
        QCOMPARE(stored("10331").Rec_Name, name);
        const QString question = clinic_->prompts.texts().last();
        QVERIFY(question.contains(name) && question.contains("10872"));
        clinic_->prompts.answers = {Answer::Yes};
        QVERIFY(registration.save().saved);
        QCOMPARE(stored("10331").Rec_Name, "10872");
    }

    void twoFormsChangeHim()
    {
        Registration desk, doctor;
        QVERIFY(desk.open("12847") && doctor.open("12847"));
        desk.patient.Rec_Mv = "세파 알레르기";
        desk.patient.Rec_Tel = "010-5550-0001";
        desk.patient.Rec_Gb(Class_Person::Room) = 2;
        QVERIFY(desk.save().saved);

        const QString tel = doctor.patient.Rec_Tel;
        doctor.patient.Rec_Tel = "잘못";
        doctor.patient.Rec_Tel = tel; // taken back
        doctor.patient.Rec_Mm = "우편";
        QVERIFY(doctor.save().saved);
        QCOMPARE(clinic_->prompts.texts(), QStringList());
        QCOMPARE(doctor.patient.Rec_Mv, "세파 알레르기");
        QCOMPARE(stored("12847").Rec_Tel, "010-5550-0001");
        QCOMPARE(stored("12847").Rec_Mm, "우편");

        desk.patient.Rec_Mv = "페니실린 알레르기";
        QVERIFY(desk.save().saved);
        doctor.patient.Rec_Mv = "임신";
        QVERIFY(!doctor.save().saved);
        const QString question = clinic_->prompts.texts().last();
        QVERIFY2(question.contains("전달사항 : '페니실린 알레르기' → '임신'"), qPrintable(question));
        QCOMPARE(doctor.patient.Rec_Mv, "임신");
        QCOMPARE(stored("12847").Rec_Mv, "페니실린 알레르기");
        clinic_->prompts.answers = {Answer::Yes};
        QVERIFY(doctor.save().saved);
        QCOMPARE(stored("12847").Rec_Mv, "임신");

        const QString town = doctor.patient.Rec_Addr1;
        desk.patient.Rec_Addr1 = "누리시 강변동";
        QVERIFY(desk.save().saved);
        doctor.patient.Rec_Addr2 = "새벽길 1";
        clinic_->prompts.answers = {Answer::Yes};
        QVERIFY(doctor.save().saved);
        QCOMPARE(stored("12847").Rec_Addr1, town); // half an address is none
        QCOMPARE(clinic_->prompts.asked.size(), 3);
    }

    // A form proposes today for whoever has none.
    void hisFirstInsuranceStays()
    {
        for (const char *since : {"20260316", "20190301"}) {
            Database(setup().Path_Person, Database::Shared)
                .run("update {person} set jk5 = '' where Code = '12847'");
            Registration desk, doctor;
            QVERIFY(desk.open("12847") && doctor.open("12847"));
            const Entitlement card{since, "2200", "가온직장", "NEW-1"};
            card.into(desk.patient, 5);
            Entitlement{"20260316"}.into(doctor.patient, 5);
            doctor.patient.Rec_Mm = since;
            QVERIFY(desk.save().saved && doctor.save().saved);
            QVERIFY(Entitlement::of(stored("12847"), 5) == card);
        }
    }

    void twoFormsChangeHisInsurance()
    {
        Registration renews, corrects, onlyCalls, removes;
        for (Registration *form : {&renews, &corrects, &onlyCalls, &removes}) QVERIFY(form->open("2217"));
        Entitlement old = renews.history(5);
        const Entitlement renewed{"20260301", "7777", "새조합", "NEW-1"};
        renewed.into(renews.patient, 5);
        QVERIFY(renews.save().saved);
        corrects.patient.Rec_JoHap_Id(5) = old.card = "OLD-2";
        onlyCalls.patient.Rec_Tel = "010";
        QVERIFY(corrects.save().saved && onlyCalls.save().saved);
        QVERIFY(Entitlement::of(stored("2217"), 5) == renewed);
        QVERIFY(Entitlement::of(stored("2217"), 4) == old);
        QVERIFY(corrects.history(5) == renewed);

        removes.history.remove(5);
        Entitlement{"20260310", "8888"}.into(removes.patient, 5);
        QVERIFY(!removes.save().saved);
        QVERIFY(clinic_->prompts.texts().last().contains("OLD-2")); // which the user hasn't seen
        clinic_->prompts.answers = {Answer::Yes};
        QVERIFY(removes.save().saved);
        const InsuranceSlots all(stored("2217"));
        QVERIFY(all(5).insurer == "8888" && all(4) == renewed && all(3).from != old.from);
    }

    void nothingGoesOutWithoutAGoodWrite()
    {
        Registration registration;
        QVERIFY(registration.open("13307"));
        setup().Path_List = "C:\\Nowhere\\LIST";
        clinic_->prompts.answers = {Answer::Ok, Answer::No};
        const Registration::Result result = registration.saveAndReceive();
        QVERIFY(result.saved && !result.listed);
        QVERIFY(station_->sent.isEmpty());
    }

    void comingTwiceADay()
    {
        Registration registration;
        QVERIFY(registration.open("13307") && registration.enterVisit());
        Class_List closed = visit("2026031613307");
        closed.Rec_Sw(1) = ListState::Finished;
        closed.Rec_SPrice = 4800;
        closed.Rec_Gb(Class_List::Insurance) = InsuranceClass::GeneralOut;
        QVERIFY(closed.Insert());
        registration.patient.Rec_Gb(4) = 3;
        QVERIFY(registration.enterVisit());
        const Class_List again = visit("2026031613307");
        QCOMPARE(int(again.Rec_Sw(1)), int(ListState::Waiting));
        QCOMPARE(int(again.Rec_SPrice), 4800);
        QCOMPARE(int(again.Rec_Nw), 0);
        QCOMPARE(int(again.Rec_Gb(Class_List::Insurance)),
                 int(InsuranceClass::GeneralOut)); // it can be refunded
        QCOMPARE(int(again.Rec_Gb(Class_List::Exam)), 3);
        QCOMPARE(station_->sent.last().Kind, 3);
    }

    // The day of an earlier bill stands on the form, whatever department it was in.
    void whoPaysAnEarlierBillStaysForToday()
    {
        Settings::turnTo(2);
        Registration registration;
        QVERIFY(registration.open("13307"));
        registration.day = QDate(2026, 3, 13);
        QVERIFY(registration.enterVisit()); // entered later
        Class_List treated = visit("2026031313307");
        QVERIFY(treated.Finded);
        treated.Rec_TPrice = 4800;
        QVERIFY(treated.Insert());
        Settings::turnTo(1);
        QVERIFY(registration.enterVisit());
        QVERIFY(visit("2026031613307").Finded && !visit("2026031313307").Finded);
        QCOMPARE(station_->sent.last().Ymd, "20260316");
    }

    void checkupsAreListedApart()
    {
        Registration registration;
        QVERIFY(registration.open("13307"));
        registration.patient.Rec_Gb(4) = 12;
        QVERIFY(registration.enterVisit());
        QVERIFY(visit("2026031613307", setup().Path_PLab).Finded);
        QVERIFY(!visit("2026031613307").Finded);
        QCOMPARE(station_->sent.first().State, 25);
    }

    void theDentistsPatients()
    {
        Settings::turnTo(2);
        Registration registration;
        QVERIFY(registration.open("13307") && registration.enterVisit());
        QCOMPARE(int(visit("2026031613307").Rec_Gb(2)), int(Department::DentistryPlace));
        QVERIFY(!visit("2026031613307", Settings::at(1).Path_List + "2026.mdb").Finded);
    }

    void insurersAreRemembered()
    {
        Registration registration;
        QVERIFY(registration.open("13307"));
        registration.patient.Rec_JoHap_Code(5) = "7777777";
        registration.patient.Rec_JoHap_Name(5) = QString();
        QVERIFY(registration.save().saved);
        registration.patient.Rec_JoHap_Name(5) = "새조합";
        QVERIFY(!insurerOf("7777777")->isKnown);
        QCOMPARE(insurerOf("7777777")->kind, int(InsurerKind::MedicalAid));
        QVERIFY(registration.save().saved);
        QCOMPARE(insurerOf("7777777")->name, "새조합");
    }

    void theSameResidentNumberTwice()
    {
        Registration registration = newPatient("박도윤", "9111031134567");
        clinic_->prompts.answers = {Answer::Yes, Answer::No};
        QCOMPARE(registration.saveAndReceive().openInstead, "13307");
        QVERIFY(!stored("13308").Finded && station_->sent.isEmpty());
        QCOMPARE(registration.offerSameResident(), ""); // as the form asks before the save
        QVERIFY(registration.save().saved);
        QCOMPARE(clinic_->prompts.asked.size(), 2);
        Registration known;
        QVERIFY(known.open("13307") && known.save().saved);
        QCOMPARE(clinic_->prompts.asked.size(), 2);
        QVERIFY(newPatient("김첫째", "2603153").save().saved);
        QVERIFY(newPatient("김둘째", "2603153").save().saved); // his twin: the proposed answer is no
        QVERIFY(clinic_->prompts.texts().last().contains("김첫째"));
    }

    void anOlderInsuranceIsAskedAbout()
    {
        const auto enter = [](Screen screen, const char *from, const char *insurer) {
            Registration child(screen);
            if (!child.open("8127")) qFatal("he is gone");
            child.patient.Rec_JoHap_Ymd(5) = from;
            child.patient.Rec_JoHap_Code(5) = insurer;
            return child.save().saved;
        };
        QVERIFY(!enter(Screen::Reception, "20220101", "2110"));
        QCOMPARE(clinic_->prompts.texts(),
                 QStringList{"증 발행일 2022-01-01이(가) 지금 보험의 2024-03-01보다 빠릅니다. 청구는 계속 "
                             "'2090 누리직장'(으)로 합니다. 새 보험이면 바뀐 날을 넣으세요. 이렇게 저장 "
                             "할까요?"});
        clinic_->prompts.answers = {Answer::Yes};
        QVERIFY(enter(Screen::Reception, "20220101", "2110"));
        QCOMPARE(stored("8127").Rec_JoHap_Code(5), "2090");
        QCOMPARE(stored("8127").Rec_JoHap_Code(4), "2110");
        QVERIFY(enter(Screen::Chart, "20210101", "2120"));
        QVERIFY(enter(Screen::Reception, "20230101", "2090")); // the same card
        QVERIFY(enter(Screen::Reception, "20240301", "2120")); // corrected
        QVERIFY(enter(Screen::Reception, "20260316", "2110")); // renewed
        QCOMPARE(clinic_->prompts.asked.size(), 2);
    }

    // ---- family

    void aTypedRelativeGoesOnTheList()
    {
        Registration onForm;
        QVERIFY(onForm.open("12846")); // a father
        FamilyTree tree([&] { return onForm; });
        QCOMPARE(tree.search(), "");
        const int row = tree.sheet.rows();
        QVERIFY(row > 2 && tree.isPatientOnForm(1));

        tree.sheet.setText(row, FamilyTree::Relation, "2.자녀");
        tree.sheet.setText(row, FamilyTree::ChartNo, "wjdqkfka"); // his name, one column too early
        tree.typed(row, FamilyTree::ChartNo);
        tree.sheet.setText(row, FamilyTree::Name, "정바람");
        tree.sheet.setText(row, FamilyTree::ResidentNumber, "911103-1134567"); // another patient's
        clinic_->prompts.answers = {Answer::Yes};
        QCOMPARE(tree.receive(row).openInstead, "13307");
        QCOMPARE(tree.unsaved(), QStringList{"정바람"});
        tree.sheet.setText(row, FamilyTree::ResidentNumber, "250101-3000000");
        clinic_->prompts.answers = {Answer::Yes};
        QVERIFY(tree.receive(row).listed);
        const Class_Person child = stored("13308");
        QCOMPARE(child.Rec_Name, "정바람");
        QCOMPARE(child.Rec_Id, "2501013000000");
        QCOMPARE(child.Rec_Addr1, onForm.patient.Rec_Addr1);
        QCOMPARE(int(child.Rec_JoHap_Fm(5)), int(Relationship::Child));
        QCOMPARE(tree.unsaved(), QStringList());
        QCOMPARE(visit("2026031613308").Rec_Id, "2501013000000");
        QCOMPARE(int(visit("2026031613308").Rec_Nw), -1);

        // Saved again it is the same patient.
        clinic_->prompts.answers = {Answer::Yes};
        QVERIFY(tree.save(row).saved);
        QVERIFY(!stored("13309").Finded);

        QVERIFY(tree.takeOut(row));
        QCOMPARE(tree.search(), "");
        QCOMPARE(tree.sheet.rows(), row);
    }

    // Whichever department is at work in the chart.
    void aRelativeWaitsWhereTheFormSays()
    {
        Registration onForm(Screen::Chart);
        QVERIFY(onForm.open("12846"));
        onForm.patient.Rec_Gb(Class_Person::Dept) = Department::DentistryPlace;
        FamilyTree tree([&] { return onForm; });
        tree.search();
        QVERIFY(tree.receive(2).listed);
        QVERIFY(
            visit("20260316" + tree.sheet.text(2, FamilyTree::ChartNo), YearListPath(2026, Department(55)))
                .Finded);
    }

    void aNameTypedOverAnotherPatientIsNotHis()
    {
        Registration onForm;
        QVERIFY(onForm.open("12846"));
        FamilyTree tree([&] { return onForm; });
        tree.search();
        const int row = tree.sheet.rows();
        tree.sheet.setText(row, FamilyTree::ChartNo, "13307");
        tree.typed(row, FamilyTree::ChartNo);
        QCOMPARE(tree.sheet.text(row, FamilyTree::Name), "박도윤");
        tree.sheet.setText(row, FamilyTree::Name, "정바람");
        QVERIFY(!tree.save(row).saved);
        QCOMPARE(stored("13307").Rec_Name, "박도윤");
        QCOMPARE(stored("13307").Rec_Pid, "9111031134567");
    }

    void whatPatientsOwe()
    {
        Registration patient;
        QVERIFY(patient.open("13307") && patient.enterVisit());
        Class_List row = visit("2026031613307");
        row.Rec_MPrice = 12000;
        row.Rec_IPrice = 2000;
        row.Rec_Dc = 1000;
        QVERIFY(row.Insert());
        QCOMPARE(unpaidAmounts({"13307", "874"}).value("13307"), 9000);
        Database(YearListPath(2026), Database::Shared)
            .run("insert into {list} (Key, Code, IPrice) values ('20260105generous', 'generous', 1000)");
        QCOMPARE(debtOf("generous"), 0);
    }

    // ---- addresses and calendar

    void ownCodes()
    {
        QVERIFY(Postcodes::save({"b1", "411370", {}, "별빛마을 1105동"}));
        const auto own = Postcodes::resolve("b1");
        QCOMPARE(own->postcode, "411370");
        QCOMPARE(own->line2, "별빛마을 1105동");
        QVERIFY(!own->line1.isEmpty()); // the postcode's own address stayed
        QCOMPARE(Postcodes::search(Postcodes::OwnCode, "b").first().ownCode, "b1");
        QVERIFY(!Postcodes::search(Postcodes::Words, "새벽").isEmpty());
        QVERIFY(Postcodes::search(Postcodes::Words, "%").isEmpty());
    }

    void visitsInTheCalendar()
    {
        Registration patient;
        QVERIFY(patient.open("13307") && patient.enterVisit());
        const QDate day(2026, 3, 16);
        QVERIFY(visitDays("13307", day).isEmpty()); // no price yet
        Class_List row = visit("2026031613307");
        row.Rec_TotPrice = 9000;
        row.Rec_Tn(1) = VisitKind::First;
        row.Rec_Tn(2) = 2;
        QVERIFY(row.Insert());
        const VisitDay flat = visitDays("13307", day).value(day);
        QVERIFY(flat.framed && flat.fill == Fill::None);
        QCOMPARE(flat.mark, "초");
        row.Rec_Tn(2) = 1;
        row.Rec_Tn(4) = 1;
        QVERIFY(row.Insert());
        QCOMPARE(visitDays("13307", day).value(day).fill, Fill::VisitInsured);
        QCOMPARE(visitDays("13307", day).value(day).mark, "초/");
    }
};

QTEST_MAIN(TestRegistration)
#include "registration.moc"
