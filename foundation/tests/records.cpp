#include "foundation/records/age.h"
#include "foundation/records/list.h"
#include "foundation/records/masters.h"
#include "foundation/records/person.h"
#include "foundation/settings.h"
#include "platform/promptscript.h"

#include <QTemporaryDir>
#include <QTest>

class TestRecords : public QObject
{
    Q_OBJECT
    QTemporaryDir folder_;
    QString people_ = folder_.filePath("person.mdb");
    QString visits_ = folder_.filePath("list2026.mdb");

private slots:
    void initTestCase()
    {
        Settings::set(std::vector<Class_Setup>(1));
        Class_Person().createTable(Database::create(people_));
        Class_List().createTable(Database::create(folder_.filePath("list.mdb")));
    }

    void storedAsTheTableHasIt()
    {
        PromptScript prompts;
        Class_Person person;
        person.DbPath = people_;
        person.Rec_ChtNo = "1234";
        person.Rec_Name = "가나다라마바사"; // 14 bytes for 12
        person.Rec_Tt(5) = "1234";
        person.Rec_Gb(3) = 8;
        QVERIFY(person.Insert());

        Rows row = Database(people_).rows("select Nm, tt5, Tel, gb3 from {person}");
        QVERIFY(row.next());
        QCOMPARE(row.text(0), "가나다라마바");
        QCOMPARE(row.text(1), "      1234");
        QCOMPARE(row.text(2), " ");
        QCOMPARE(row.number(3), 8);
    }

    // Where a query has its columns is remembered while the file is open.
    void columnsAreFoundWhereverTheyStand()
    {
        const Database older = Database::create(folder_.filePath("older.mdb"));
        older.run("create table {johap} (spare, Gb, Nm, Code)");
        older.run("insert into {johap} values (0, 3, ' 가온 ', '1'), (0, 4, '누리', '2')");
        const auto all = [&] {
            QStringList found;
            Class_JoHap insurer;
            insurer.Rec_Tt(1) = "kept";
            for (Rows row = older.rows("select * from {johap}"); row.next();) {
                insurer.load(row);
                Rows again = older.rows("select * from {johap}"); // the same query, inside itself
                found += QString("%1 %2 %3 %4 %5")
                             .arg(insurer.Rec_Code, insurer.Rec_Name, QString::number(insurer.Rec_Gb),
                                  insurer.Rec_Tt(1), again.next() ? again.text("CODE") : QString());
            }
            return found;
        };
        QCOMPARE(all(), (QStringList{"1 가온 3 kept 1", "2 누리 4 kept 1"}));
        older.run("alter table {johap} drop column spare");
        older.run("alter table {johap} add column tt1 default 'new'");
        QCOMPARE(all(), (QStringList{"1 가온 3 new 1", "2 누리 4 new 1"}));
    }

    // What the payment desk wrote between another program's read and its write stays.
    void onlyChangesAreWrittenBack()
    {
        PromptScript prompts;
        Class_List visit;
        visit.DbPath = visits_;
        visit.Rec_Key = "202601121234";
        visit.Rec_Name = "홍길동";
        visit.Rec_MPrice = 500;
        QVERIFY(visit.Insert());

        Class_List chart, desk;
        chart.DbPath = desk.DbPath = visits_;
        chart.FindItem = desk.FindItem = "202601121234";
        QVERIFY(chart.Find() && chart.Finded);
        QVERIFY(desk.Find() && desk.Finded);
        desk.Rec_IPrice = 500;
        QVERIFY(desk.Insert());
        chart.Rec_Sw(1) = 9;
        QVERIFY(chart.Insert());
        QVERIFY(desk.Find());
        QCOMPARE(int(desk.Rec_IPrice), 500);
        QCOMPARE(int(desk.Rec_Sw(1)), 9);

        Class_List fresh; // filled after Clear: the whole row
        fresh.DbPath = visits_;
        fresh.Rec_Key = "202601121234";
        QVERIFY(fresh.Insert());
        QVERIFY(desk.Find());
        QCOMPARE(int(desk.Rec_IPrice), 0);

        chart.FindItem.clear(); // the record as it was read, over another visit: that one goes whole
        chart.Rec_Key = "202601129999";
        fresh.Rec_Key = "202601129999";
        fresh.Rec_Name = "김영희";
        QVERIFY(fresh.Insert() && chart.Insert());
        desk.FindItem = "202601129999";
        QVERIFY(desk.Find());
        QCOMPARE(desk.Rec_Name, "홍길동");
        QCOMPARE(int(desk.Rec_MPrice), 500);
    }

    void aFailedReadIsNoAnswer()
    {
        PromptScript prompts;
        Class_Person person;
        person.DbPath = folder_.filePath("nowhere/person.mdb");
        person.FindItem = "1234";
        person.Finded = true;
        QVERIFY(!person.Find());
        QVERIFY(!person.Finded);
        QVERIFY(person.ErrCode != 0);
        QCOMPARE(prompts.texts(), QStringList{person.ErrText});
    }

    void aNewPatientNeverReplacesAnother()
    {
        PromptScript prompts;
        Class_Person person;
        person.DbPath = people_;
        person.Rec_ChtNo = "1234";
        person.Rec_Name = "새환자";
        QVERIFY(!person.Insert(TableRow::AddOnly));
        QCOMPARE(person.ErrCode, int(DbError::KeyTaken));
        person.FindItem = "1234";
        QVERIFY(person.Find());
        QCOMPARE(person.Rec_Name, "가나다라마바");
    }

    void savingAsksAgain()
    {
        PromptScript prompts;
        prompts.answers = {Answer::Ok, Answer::Yes, Answer::Ok, Answer::No};
        Class_JoHap insurer;
        insurer.DbPath = people_; // no such table there
        QVERIFY(!insurer.Insert());
        QCOMPARE(prompts.asked.size(), 4);
        QVERIFY(prompts.texts()[1].startsWith("에러번호: 1 내용: no such table"));
        QVERIFY(prompts.texts()[1].endsWith("\r\n 조합자료를 저장하지 못하였습니다. 다시 저장 할까요?"));
        QCOMPARE(prompts.asked[1].title, "저장에러");
    }

    void anotherWorkstationIsWaitedFor()
    {
        PromptScript prompts;
        prompts.answers = {Answer::Ok, Answer::No};
        const Database other(people_, Database::Exclusive);
        const Transaction holding(other);
        Class_Person person;
        person.DbPath = people_;
        person.Rec_ChtNo = "5";
        person.Rec_Name = "홍길동";
        QElapsedTimer time;
        time.start();
        QVERIFY(!person.Insert());
        QCOMPARE(person.ErrCode, int(DbError::Busy));
        QCOMPARE(prompts.asked.size(), 2);
        QVERIFY(time.elapsed() > 2000);
    }

    void deletingAPatientIsConfirmed()
    {
        PromptScript prompts;
        Class_Person person;
        person.DbPath = people_;
        person.FindItem = "1234";
        prompts.answers = {Answer::Cancel, Answer::Ok};
        QVERIFY(!person.Delete());
        QVERIFY(person.Find() && person.Finded);
        QVERIFY(person.Delete());
        QVERIFY(person.Find() && !person.Finded);
    }

    void deletingWhatIsNotThere()
    {
        PromptScript prompts;
        int code = 0;
        QString text;
        QCOMPARE(DeleteRecord(visits_, "list", "key", "209901011", code, text), Deleted::Gone);
        QCOMPARE(DeleteRecord(visits_, "nolist", "key", "1", code, text), Deleted::Failed);
        QVERIFY(code != 0 && !text.isEmpty());
        QVERIFY(prompts.asked.isEmpty());
    }

    void patientIsFoundWithAgeAndDiscount()
    {
        PromptScript prompts;
        Class_Person person;
        person.DbPath = people_;
        const auto add = [&person](const char *chtNo, const char *name, const char *id, const char *message) {
            person.Clear();
            person.Rec_ChtNo = QString(chtNo);
            person.Rec_Name = QString(name);
            person.Rec_Id = QString(id);
            person.Rec_Mv = QString(message);
            return person.Insert();
        };
        QVERIFY(add("7", "O'Neil", "6503201234567", "%15% 직원가족"));
        QVERIFY(add("8", "D'or 정", "0203154234567", "100%"));
        QVERIFY(!add("9", "", "", "")); // nobody

        person.CurDate = QDate(2003, 3, 10);
        person.IndexName = "id";
        person.FindItem = "6503201234567";
        QVERIFY(person.Find() && person.Finded);
        QCOMPARE(person.Rec_Name, "O'Neil");
        QCOMPARE(person.Age + person.Sex, "37.11남");
        QCOMPARE(person.Discount, 0.15f);
        person.FindItem = "0203154234567";
        QVERIFY(person.Find());
        QCOMPARE(person.Age + person.Sex, "0.11여");
        QCOMPARE(person.Discount, 0.0f); // not the one before
    }

    void aVisitThatIsNotThereYet()
    {
        PromptScript prompts;
        Class_List visit;
        visit.DbPath = visits_;
        visit.Rec_Key = visit.FindItem = "2026011377";
        visit.Rec_Name = "홍길동";
        visit.Rec_SPrice = 4500;
        QVERIFY(visit.Find() && !visit.Finded);
        QCOMPARE(visit.Rec_Name, "홍길동");
        QCOMPARE(int(visit.Rec_SPrice), 0);
        QVERIFY(visit.Insert());

        visit.Rec_Key = "2026011477"; // moved to the next day
        QVERIFY(visit.Insert());
        visit.Clear();
        visit.Rec_Key = "2026011488"; // another patient: his own row
        QVERIFY(visit.Insert());
        QStringList keys;
        const Database database(visits_);
        for (Rows row = database.rows("select Key from {list} where Key > '20260113' order by Key");
             row.next();)
            keys += row.text(0);
        QCOMPARE(keys, (QStringList{"2026011477", "2026011488"}));
    }

    void calendarOfTwoMonths()
    {
        PromptScript prompts;
        const auto visit = [this](const QString &ymd, int total, int received) {
            Class_List list;
            list.DbPath = folder_.filePath("list" + ymd.left(4) + ".mdb");
            list.Rec_Key = ymd + "5";
            list.Rec_Code = "5";
            list.Rec_Ymd = ymd;
            list.Rec_Gb(1) = 1;
            list.Rec_Tn(1) = 4;
            list.Rec_TotPrice = total;
            list.Rec_SPrice = received;
            QVERIFY(list.Insert());
        };
        visit("20251220", 5000, 0);
        visit("20260105", 12000, 4500);
        visit("20260106", 0, 0); // not priced
        visit("20260203", 7000, 0);

        Class_List calendar;
        const auto find = [&](const char *ymd, bool twoMonths) {
            calendar.Clear();
            calendar.DbPath = folder_.filePath("list2026.mdb");
            calendar.Rec_Code = "5";
            calendar.Rec_Ymd = QString(ymd);
            QVERIFY(calendar.Find_Calender(twoMonths));
        };
        find("20260105", true);
        QVERIFY(calendar.Finded);
        QCOMPARE(int(calendar.Rec_SPrice), 4500);
        QCOMPARE(calendar.Calender[5].ChoJeJin, 4);
        QCOMPARE(calendar.Calender[6].NeWonGb, -1);
        QCOMPARE(calendar.CalenderOld[20].TotPrice, 5000); // stands in last year's database
        find("20260106", false);
        QVERIFY(!calendar.Finded);
        QCOMPARE(calendar.CalenderOld[20].NeWonGb, -1);
        find("20260210", true);
        QCOMPARE(calendar.Calender[3].TotPrice, 7000);
        QCOMPARE(calendar.CalenderOld[5].TotPrice, 12000);
        QCOMPARE(calendar.Calender_YM_Old, "202601");
    }

    void monthsOfAYear()
    {
        PromptScript prompts;
        const QString path = folder_.filePath("month.mdb");
        Class_Month().createTable(Database::create(path));
        for (const int month : {3, 11}) {
            Class_Month year;
            year.DbPath = path;
            year.Rec_Code = "1234";
            year.Rec_YY = "2026";
            QVERIFY(year.Find());
            QCOMPARE(year.Finded, month == 11);
            year.Rec_Month(month) = true;
            QVERIFY(year.Insert());
        }
        Rows row = Database(path).rows("select month3 + month11, month4 from {NaeWonMonth}");
        QVERIFY(row.next());
        QCOMPARE(row.number(0), 2);
        QCOMPARE(row.number(1), 0);
        QVERIFY(!row.next());
    }

    void oneAppointmentADay()
    {
        PromptScript prompts;
        const QString path = folder_.filePath("reserve.mdb");
        Class_Reserve().createTable(Database::create(path));
        Class_Reserve booking;
        booking.DbPath = path;
        for (const char *time : {"093000", "140000"}) {
            booking.Clear();
            booking.Rec_Key = "202601121234";
            booking.Rec_Tme = QString(time);
            QVERIFY(booking.Insert());
        }
        QVERIFY(booking.Find() && booking.Finded); // by its own key
        QCOMPARE(booking.Rec_Tme, "140000");
        QCOMPARE(Database(path, Database::Shared).run("update {reserve} set tn1 = 1"), 1);
    }

    void diagnosisByTheClinicsOwnCode()
    {
        PromptScript prompts;
        const QString path = folder_.filePath("dis.mdb");
        Class_Disease().createTable(Database::create(path));
        Class_Disease diagnosis;
        diagnosis.DbPath = path;
        diagnosis.Rec_Code = "J00";
        diagnosis.Rec_MyCode = "cold";
        QVERIFY(diagnosis.Insert());
        diagnosis.IndexName = "mycode";
        diagnosis.FindItem = "COLD";
        QVERIFY(diagnosis.Find() && diagnosis.Finded);
        diagnosis.FindItem = "J00";
        QVERIFY(diagnosis.Find() && !diagnosis.Finded);
    }

    void itemByAgeAndDate()
    {
        Class_Medi item;
        const QStringList ages{"15", "6", "", "", "1"}, doses{"3", "1.5", "", "", "0.5"},
            days{"3", "", "", "", "2"};
        for (int n = 1; n <= 5; ++n) {
            item.Rec_Age(n) = ages[n - 1];
            item.Rec_Dos(n) = doses[n - 1];
            item.Rec_Day(n) = days[n - 1];
        }
        item.Rec_Jk(1) = "20030101";
        item.Rec_Jk(2) = "20040101";
        item.Rec_Nme(1) = "old";
        item.Rec_Nme(2) = "new";
        const auto at = [&](float age, const char *day) {
            item.Age_Or_Wt = age;
            item.ChkYmd = day;
            item.ChkYmd_In();
            return QString("%1 %2 %3").arg(item.Dos_Ok).arg(item.Day_Ok).arg(item.Nme_Ok);
        };
        QCOMPARE(at(4, "20040101"), "1.5 1 new");
        QCOMPARE(at(20, "20031231"), "3 3 old");
        QCOMPARE(at(0, "20020101"), "0.5 2 old"); // before all revisions the first dated one

        item.isByAge = true;
        item.Rec_Age(5) = "0.3", item.Rec_Age(2) = "0.11";
        for (const auto &[age, dose] : {std::pair("0.2", "0.5 2"),
                                        {"0.4", "1.5 1"},
                                        {"0.10", "1.5 1"},
                                        {"0.11", "1.5 1"},
                                        {"1.0", "3 3"}})
            QCOMPARE(at(float(monthsIn(age)), "20040101"), QString(dose) + " new");
    }

    void itemName_data()
    {
        QTest::addColumn<QString>("korean");
        QTest::addColumn<QString>("english");
        QTest::addColumn<QString>("setting111");
        QTest::addColumn<QString>("shown");
        QTest::newRow("english") << "타이레놀"
                                 << "Tylenol"
                                 << ""
                                 << "Tylenol";
        QTest::newRow("korean") << "타이레놀"
                                << "Tylenol"
                                << "YES"
                                << "타이레놀";
        QTest::newRow("only korean") << "타이레놀"
                                     << ""
                                     << ""
                                     << "타이레놀";
        QTest::newRow("only english") << ""
                                      << "Tylenol"
                                      << "YES"
                                      << "Tylenol";
    }
    void itemName()
    {
        QFETCH(QString, korean);
        QFETCH(QString, english);
        QFETCH(QString, setting111);
        QFETCH(QString, shown);
        Settings::current().setSetup(111, setting111);
        Class_Medi item;
        item.Rec_Jk(1) = "20000101";
        item.Rec_Nmk(1) = korean;
        item.Rec_Nme(1) = english;
        item.Rec_YCode(1) = "a11";
        item.ChkYmd_In();
        QCOMPARE(item.Nme_Ok, shown);
        QCOMPARE(item.YCode_Ok, "A11");
    }
};

QTEST_GUILESS_MAIN(TestRecords)
#include "records.moc"
