#include "platform/bytetext.h"
#include "platform/devices/workstation.h"
#include "platform/inifile.h"
#include "platform/linefile.h"
#include "platform/paths.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>
#include <QTest>

class TestFiles : public QObject
{
    Q_OBJECT
    QTemporaryDir folder_;
    QString path(const char *name) const { return folder_.filePath(name); }
    static void write(const QString &path, const QByteArray &content)
    {
        QFile file(path);
        QVERIFY(file.open(QFile::WriteOnly));
        file.write(content);
    }
    static QByteArray content(const QString &path)
    {
        QFile file(path);
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray("missing");
    }

private slots:
    void init() { Paths::setProgramFolder(folder_.path()); }

    void lines()
    {
        QCOMPARE(readLines("board.ini", {"1", "2"}), QStringList({"1", "2"}));
        QVERIFY(writeLines("board.ini", {"홍길동", "", "3"}));
        QCOMPARE(content(path("ini/board.ini")), toKorean(QString("홍길동\r\n\r\n3\r\n")));
        QCOMPARE(readLines("BOARD.INI", {"a", "b", "c", "d"}), QStringList({"홍길동", "", "3", "d"}));
        write(path("plain"), "");
        QVERIFY(!writeLines(path("plain/board.ini"), {"x"})); // a folder that can't be
    }

    void iniKeepsWhatItDoesNotWrite()
    {
        const QString file = path("print.ini");
        write(file,
              toKorean(QString(
                  "; 출력 설정\r\n[영수증]\r\n양식선택=1\r\nTop = \"  3 \"\r\n\r\n[Other]\r\ntop=9\r\n")));
        const IniFile ini(file);
        QCOMPARE(ini.value("영수증", "TOP"), "  3 ");
        QCOMPARE(ini.value("other", "Top"), "9");
        QCOMPARE(ini.value("other", "양식선택"), "");
        QVERIFY(ini.setValue("영수증", "top", "4\r\n[x]"));
        QVERIFY(ini.setValue("영수증", "수기", "예"));
        QVERIFY(ini.setValue("새것", "k", "v"));
        QCOMPARE(fromKorean(content(file)),
                 "; 출력 설정\r\n[영수증]\r\n양식선택=1\r\ntop=4  [x]\r\n수기=예\r\n\r\n"
                 "[Other]\r\ntop=9\r\n[새것]\r\nk=v\r\n");
    }

    void workstationSaysWhereThingsAre()
    {
        const QString before = QDir::currentPath();
        QDir::setCurrent(folder_.path());
        write(path("workstation.ini"), "[Files]\nProgram=Qelo\n[Network]\nPorts=20000\nAddress=127.0.0.2\n");
        Workstation::load();
        QDir::setCurrent(before);
        QCOMPARE(Paths::programFolder(), path("Qelo"));
        QCOMPARE(Paths::real("C:\\Qelo\\DB"), path("drives/c/Qelo/DB"));
        QCOMPARE(int(Workstation::port(973)), 20973);
        QCOMPARE(Workstation::address(), "127.0.0.2");
    }
};

QTEST_GUILESS_MAIN(TestFiles)
#include "files.moc"
