#include "foundation/printoptions.h"
#include "foundation/settings.h"
#include "platform/paths.h"
#include "platform/tests/printcatcher.h"

#include <QFileInfo>
#include <QTemporaryDir>
#include <QTest>

class TestPrintOptions : public QObject
{
    Q_OBJECT
    QTemporaryDir folder_;

private slots:
    void initTestCase()
    {
        Paths::setDrives(folder_.path());
        Settings::set(std::vector<Class_Setup>(1));
    }

    void options()
    {
        QCOMPARE(IniRead("영수증", "프린터콤보", "1"), "1");
        QVERIFY(QFileInfo(folder_.filePath("c/Qelo/db/ini")).isDir());

        IniWrite("영수증", "수기", "abc 가");
        IniWrite("처방전", "top", "3");
        IniWrite("영수증", "빈값", "");
        QCOMPARE(IniRead("영수증", "수기"), "ABC 가");
        QCOMPARE(IniReadFrom("qelochart.ini", "영수증", "수기"), "abc 가");
        QCOMPARE(IniReadFrom("C:\\Qelo\\db\\ini\\Ps.ini", "처방전", "top"), "3");
        QCOMPARE(IniRead("영수증", "빈값", "기본"), "기본");

        IniWriteTo("other.ini", "x", "long", "a" + QString("가").repeated(80));
        QCOMPARE(IniReadFrom("other.ini", "x", "long"), "a" + QString("가").repeated(49)); // 99 bytes
    }

    void formsHaveTheirOwnPrinter()
    {
        PrintCatcher printers;
        const auto printForm = [&] {
            UsePrescriptionPrinter();
            print(Printout("처방전"));
            UseNormalPrinter();
            print(Printout("목록"));
            return QStringList{printers.printed.takeFirst().printer, printers.printed.takeFirst().printer};
        };
        QCOMPARE(printForm(), QStringList({"", ""}));
        Settings::current().setSetup(421, "Forms");
        QCOMPARE(printForm(), QStringList({"Forms", ""}));
        Settings::current().setSetup(420, "Office");
        QCOMPARE(printForm(), QStringList({"Forms", "Office"}));
    }
};

QTEST_GUILESS_MAIN(TestPrintOptions)
#include "printoptions.moc"
