#include "foundation/list.h"
#include "foundation/masters.h"
#include "foundation/person.h"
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

    void itemByAgeAndDate()
    {
        Settings::set(std::vector<Class_Setup>(1));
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
    }
};

QTEST_GUILESS_MAIN(TestRecords)
#include "records.moc"
