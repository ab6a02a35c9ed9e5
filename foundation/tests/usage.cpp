#include "foundation/records/usage.h"

#include "foundation/settings.h"
#include "platform/linefile.h"
#include "platform/promptscript.h"

#include <QFile>
#include <QTemporaryDir>
#include <QTest>

class TestUsage : public QObject
{
    Q_OBJECT
    QTemporaryDir folder_;

private slots:
    void initTestCase()
    {
        PromptScript prompts;
        Settings::set(std::vector<Class_Setup>(1));
        QVERIFY(LoadUsageTables()); // a clinic without such texts
        QCOMPARE(prompts.texts(), QStringList{"설정 357에 경로를 확인하세요"});

        Settings::current().setSetup(357, folder_.path());
        Settings::current().setSetup(451, "우측");
        writeLines(folder_.filePath("투여횟수.txt"), {"3. 3회 복용", "A. 2회 복용", "P. 필요시"});
        writeLines(folder_.filePath("처방용법.txt"), {"1. 경구", "2. 설하"});
        writeLines(folder_.filePath("식간후전.txt"), {"1. 식후"});
        QVERIFY(!LoadUsageTables());
        QVERIFY(prompts.texts().last().startsWith("매식시간.txt"));
        writeLines(folder_.filePath("매식시간.txt"), {"3. 30분"});
        QVERIFY(LoadUsageTables());
        QVERIFY(QFile::remove(folder_.filePath("식간후전.txt")) && !LoadUsageTables());
        QCOMPARE(UsageText(4, '1'), "식후"); // as before
    }

    void timesPerDay()
    {
        QCOMPARE(UsageTimesPerDay('3'), 3.0f);
        QCOMPARE(UsageTimesPerDay('a'), 2.0f);
        QCOMPARE(UsageTimesPerDay('P'), 1.0f); // a text without a number
        QCOMPARE(UsageTimesPerDay('Z'), 1.0f);
    }

    void inWords_data()
    {
        QTest::addColumn<QString>("code");
        QTest::addColumn<int>("itemClass");
        QTest::addColumn<int>("receiptGroup");
        QTest::addColumn<QString>("text");
        QTest::newRow("medicine") << "31013" << 12 << 0 << "#3회 복용 경구 식후 30분";
        QTest::newRow("medicine by its receipt group") << "3 213" << 1 << 4 << "#3회 복용 설하 식후 30분";
        QTest::newRow("no such times") << "91013" << 12 << 0 << "경구 식후 30분";
        QTest::newRow("lower case is another code") << "a1013" << 12 << 0 << "경구 식후 30분";
        QTest::newRow("night") << "1~541" << 26 << 0 << "야간산정 처치면적5% 수탁검사";
        QTest::newRow("holiday") << "2(985" << 26 << 0 << "공휴산정 처치면적99% 요추1번";
        QTest::newRow("by the clinic") << "30143" << 26 << 0 << " 우측 편측부위";
        QTest::newRow("last of each kind") << "06594" << 26 << 0 << " 오.발가락시지 선추5번";
        QTest::newRow("vertebrae") << "07284" << 26 << 0 << " 경추7번 흉추12번";
        QTest::newRow("nothing") << "00095" << 26 << 0 << "";
        QTest::newRow("too short") << "1~54" << 26 << 0 << "";
    }
    void inWords()
    {
        QFETCH(QString, code);
        QFETCH(int, itemClass);
        QFETCH(int, receiptGroup);
        QFETCH(QString, text);
        QCOMPARE(ExpandOrderModifier(code, itemClass, receiptGroup), text);
    }
};

QTEST_GUILESS_MAIN(TestUsage)
#include "usage.moc"
