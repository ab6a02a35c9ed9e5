#include "claims/files/frmAskEdiDisplay.h"
#include "claims/files/tests/claimwindows.h"
#include "foundation/tests/sampleclinic.h"
#include "look/tests/keeppicture.h"
#include "look/theme.h"
#include "platform/bytetext.h"
#include "platform/linefile.h"
#include "platform/paths.h"

static void file(const QString &name, const QByteArray &content)
{
    QVERIFY(replaceFile(Paths::real("C:\\Clinic\\Claims\\Edi\\" + name), content));
}

static QByteArray oldGeneral(const QString &serial, const QString &name)
{
    return record(1088, {{19, serial + "01"},
                         {72, name},
                         {97, "J069      0001260303 325"},
                         {121, "I10"},
                         {839, "0090000009"},
                         {870, "9"},
                         {914, "00019880"},
                         {1087, "02"}});
}

class TestClaimViewer : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { Theme::apply(*qApp); }

    void showsAnOldFile()
    {
        SampleClinic clinic("claims");
        file("RE26030123.B00",
             record(862, {{11, "31234567"},
                          {35, "26030123"},
                          {62, "0100002000002839000000085100000019880"},
                          {423, "보기의원"},
                          {509, "1"}}) +
                 record(394, {{19, "0000002"}, {29, "*"}, {35, "주인 없는 메모"}}) +
                 oldGeneral("00001", "홍길동") +
                 record(1592, {{19, "0000102"},
                               {35, "08010             000000702          00005200      0"},
                               {207, "08011M0111010    20000520050001250003000195022603030"}}) +
                 record(394, {{19, "0000103"}, {29, "*"}, {70, "(우측)발목의 염좌 및 긴장"}}) +
                 oldGeneral("00002", "남궁가나다라"));
        file("RE26031123.B00", "a number of the thousands is another program's");
        frmAskEdiDisplay window;
        window.resize(1366, 690);
        window.show();
        choose(window, "insurer", "2.국민공단");
        choose(window, "kind", "2.보완청구");
        QCOMPARE(window.findChild<QComboBox *>("number")->count(), 1);
        press(window, "Open(F3)");

        QCOMPARE(rowsOf(window, "statements"), (QStringList{"홍길동|9", "남궁가나다라|9"}));
        const QStringList header = rowsOf(window, "header"), general = rowsOf(window, "general");
        QCOMPARE(header[0], "요양기관지정번호|31234567|요양기관명칭|보기의원");
        QCOMPARE(header[8], "01.계|2|28390|8510|19880|0");
        QCOMPARE((QStringList{general[20], general[28], general.value(62)}),
                 (QStringList{"내원일|3,10", "청구액|00019880", "next확장번호|02"}));
        QVERIFY(rowsOf(window, "diagnoses")[0].startsWith("J069|0|0|01|260303|32|5|"));
        QVERIFY(rowsOf(window, "diagnoses")[1].contains("고혈압"));
        QCOMPARE(rowsOf(window, "lines"),
                 (QStringList{"08|01|0|소  계|702|5,200",
                              "1|08|01|1|M0111010|2|5,200.5|1.25|3|19,502|260303|0|단순처치(야간)",
                              "2|메|모|(우측)발목의 염좌 및 긴장"}));
        keepPicture(&window, "claims-viewer-old");

        auto *name = window.findChild<QLineEdit *>("name");
        name->setText("남궁가나다라");
        QTest::keyClick(name, Qt::Key_Return);
        QVERIFY(rowsOf(window, "general").contains("수진자성명|남궁가나다라"));
        QCOMPARE(rowsOf(window, "lines"), QStringList());
    }

    void aDamagedFileShowsNothingOfTheOneBefore_data()
    {
        QTest::addColumn<QByteArray>("content");
        QTest::newRow("empty") << QByteArray();
        QTest::newRow("cut") << QByteArray("0400\r\n                  00001001  \xb0");
        QTest::newRow("foreign") << QByteArray("\x89PNG\r\n\x1a\n\xff\xfe").repeated(400);
    }
    void aDamagedFileShowsNothingOfTheOneBefore()
    {
        QFETCH(QByteArray, content);
        SampleClinic clinic("claims");
        file("26030001.B02", content);
        file("26030002.B02",
             record(1948, {{1, "0402026030002H01112"}, {37, "000001"}, {145, "0300010009833333"}}) +
                 record(1115, {{19, "00001001"}, {73, "홍길동"}}));
        frmAskEdiDisplay_Bun window;
        window.show();
        press(window, "Open(F3)");
        const QStringList header = rowsOf(window, "header");
        QCOMPARE((QStringList{header[4], header[9], header[10], header[11]}),
                 (QStringList{"청구일자|의료보호진료구분|1", "02.의과입원", "03.의과외래|000001",
                              "진료일수|03.00|차등지수|0.9833333|차등지수청구액"}));

        choose(window, "number", "0001");
        press(window, "Open(F3)");
        const QString shown = (rowsOf(window, "header") + rowsOf(window, "general")).join('\n');
        QVERIFY(!shown.contains("2026030002") && !shown.contains("0.98") && !shown.contains("홍길동"));
        QCOMPARE(clinic.prompts.texts().isEmpty(), !rowsOf(window, "statements").isEmpty());
    }

    void bothViewersRememberOneFolder()
    {
        SampleClinic clinic("claims");
        frmAskEdiDisplay().findChild<QLineEdit *>("folder")->setText("D:\\청구");
        QCOMPARE(frmAskEdiDisplay_Bun().findChild<QLineEdit *>("folder")->text(), "D:\\청구");
    }
};

QTEST_MAIN(TestClaimViewer)
#include "claimviewer.moc"
