#include "foundation/codes.h"

#include "foundation/settings.h"
#include "platform/bytetext.h"

#include <QTest>

class TestCodes : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { Settings::set(std::vector<Class_Setup>(1)); }

    // A list's index is stored, so each text must stand at the place of its number.
    void everyTextAtItsPlace_data()
    {
        QTest::addColumn<QStringList>("texts");
        QTest::addColumn<int>("count");
        for (const Screen screen : {Screen::Reception, Screen::Slip, Screen::Claims})
            QTest::addRow("class %d", int(screen))
                << InsuranceClass::texts(screen) << InsuranceClass::DutyIn + 1;
        for (const Screen screen : {Screen::Slip, Screen::Claims})
            QTest::addRow("visit %d", int(screen))
                << VisitKind::texts(screen) << VisitKind::FirstNightAndReturn + 1;
        QTest::newRow("special case") << SpecialCase::texts() << SpecialCase::Veteran + 1;
        QTest::newRow("exam kind") << ExamKind::texts(Screen::Reception) << 16;
        QTest::newRow("room") << Room::texts() << 6;
        QTest::newRow("department") << Department::texts() << Department::DentistryPlace + 1;
        QTest::newRow("item") << ItemClass::texts() << ItemClass::DispensingNote + 1;
        QTest::newRow("modifier") << FeeModifier::texts() << FeeModifier::ProcedureFeeOnly + 1;
        QTest::newRow("receipt") << ReceiptGroup::texts() << ReceiptGroup::Other + 1;
        QTest::newRow("price") << PriceType::texts() << PriceType::GeneralMaterial + 1;
        QTest::newRow("filter") << InsurerFilter::texts(Screen::Claims) << InsurerFilter::Veterans + 1;
    }
    void everyTextAtItsPlace()
    {
        QFETCH(QStringList, texts);
        QFETCH(int, count);
        QCOMPARE(texts.size(), count);
        for (int place = 0; place < count; ++place) {
            const int number = int(leadingNumber(texts[place]));
            const bool otherNumber = texts[place].startsWith("55.") || texts == PriceType::texts();
            if (!otherNumber) QCOMPARE(number, place);
        }
    }

    void veteransAndDentistry()
    {
        QCOMPARE(SpecialCase::patientTexts(Screen::Chart).at(SpecialCase::placeOfCode(21)), "21.보훈대상자");
        QCOMPARE(SpecialCase::codeOfPlace(8), 21);
        QCOMPARE(SpecialCase::codeOfPlace(5), 5);
        QCOMPARE(Department::texts("00.모든과").at(Department(55).place()), "55.치과");
        QCOMPARE(Department(26).code(), 55);
    }

    void namedByTheClinic()
    {
        Settings::current().setSetup(80, "일반");
        Settings::current().setSetup(82, "예방접종");
        Settings::current().setSetup(291, "내시경실");
        QCOMPARE(ExamKind::texts(Screen::Chart), (QStringList{"0.구분없음", "1.일반"}));
        QCOMPARE(ExamKind::texts(Screen::Reception).mid(1, 3),
                 (QStringList{"1.일반", "2.추가가능", "3.예방접종"}));
        QCOMPARE(ExamKind::name(3), "예방접종");
        QCOMPARE(ExamKind::name(15), "종합검진");
        QCOMPARE(Room::texts(), (QStringList{"0.구분없음", "1.내시경실"}));
        QCOMPARE(Room::name(1), "내시경실");
        QCOMPARE(Room::name(6), ""); // setting 296 is something else
    }
};

QTEST_GUILESS_MAIN(TestCodes)
#include "codes.moc"
