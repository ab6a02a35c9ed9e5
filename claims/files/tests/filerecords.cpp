#include "claims/files/edilayouts.h"
#include "fee/month/claimrecord.h"
#include "platform/bytetext.h"

#include <QTest>

class TestFileRecords : public QObject
{
    Q_OBJECT

private slots:
    void formatsAValue_data()
    {
        QTest::addColumn<int>("width");
        QTest::addColumn<int>("decimals"); // -1: a text
        QTest::addColumn<QString>("value");
        QTest::addColumn<QString>("written");
        QTest::addColumn<bool>("lost");
        QTest::newRow("name") << 12 << -1 << " 남궁가나다 "
                              << "남궁가나다  " << false;
        QTest::newRow("no half syllable") << 13 << -1 << "가나다라마바사"
                                          << "가나다라마바 " << false;
        QTest::newRow("no line break") << 4 << -1 << "a\r\nb"
                                       << "a  b" << false;
        QTest::newRow("empty") << 3 << 0 << ""
                               << "000" << false;
        QTest::newRow("too long") << 2 << 0 << "112"
                                  << "12" << true;
        QTest::newRow("only zeros too many") << 2 << 0 << "007"
                                             << "07" << false;
        QTest::newRow("whole") << 4 << 2 << "25"
                               << "2500" << false;
        QTest::newRow("fraction") << 4 << 2 << "1.5"
                                  << "0150" << false;
        QTest::newRow("cut, not rounded") << 9 << 1 << "12.395"
                                          << "000000123" << false;
        QTest::newRow("index") << 8 << 7 << "0.9833333"
                               << "09833333" << false;
        QTest::newRow("too many before the point") << 4 << 2 << "125.5"
                                                   << "2550" << true;
    }
    void formatsAValue()
    {
        QFETCH(int, width);
        QFETCH(int, decimals);
        QFETCH(QString, value);
        QFETCH(QString, written);
        QFETCH(bool, lost);
        const RecordLayout layout{decimals < 0 ? textField("x", width) : digitField("x", width, decimals),
                                  digitField("next", 1)};
        FileRecord record(layout);
        record.set("x", value);
        QCOMPARE(fromKorean(record.bytes()), written + '0');
        QCOMPARE(record.lost(), lost ? QStringList{"x " + value} : QStringList());
    }

    void aFractionKeepsItsLastDigit()
    {
        QCOMPARE(decimalText(0.29f), "0.29");
        QCOMPARE(decimalText(29.0 / 25), "1.16");
        QCOMPARE(decimalText(88.5 / 90), "0.9833333");
        QCOMPARE(decimalText(99.999999), "100");
        QCOMPARE(decimalText(123456789012.0), "123456789012");
    }

    // Writer and viewer would agree on a wrong width; the insurer wouldn't.
    void fieldsStandWhereTheInsurerReadsThem()
    {
        const struct {
            const RecordLayout &layout;
            int length;
            QString places; // from 1
        } records[] = {
            {Edi::header040, 1948,
             "청구번호:4;서식번호:14;요양기관기호:21;건수:37;건수계:91;진료일수:145;차등지수:153;"
             "청구일자:206;작성자주민등록번호:254;참조:269"},
            {Edi::header050, 1956,
             "청구번호:7;진료형태:22;차등수가청구액:164;진료분야구분:270;대행청구단체:272"},
            {Edi::earlyHeader, 515,
             "수신기관:26;청구번호:35;청구일자:54;청구내역:68;작성자:486;의료보호진료구분:503"},
            {Edi::general, 1115,
             "보험자기호:36;의료보험증번호:48;수진자성명:73;상병내역:98;입,내원일수:894;정율&정액구분:931;"
             "총진료비:959;공상등구별:990;CT총액:1000;의료보호종별구분:1018;대불금또는장애인기금:1023;"
             "서식번호:1059;청구구분코드:1098;사유코드:1111"},
            {Edi::diagnosis, 26, "특정기호:6;수술여부:12;당월진료개시일:15;입원경로구분:24"},
            {Edi::lines, 2406, "일련번호:19;진료내역:36;청구번호:2394"},
            {Edi::entry, 262,
             "금액(I):19;금액(II):38;연합코드:6;약가:19;총투여일수:35;수탁기관구분:54;예외구분:71;준용명:"
             "123"},
            {Edi::prescription, 89, "처방전구분:30;처방전교부번호:36;줄번호:54;연합코드:58;1일투여횟수:74"},
            {Edi::memo, 1796, "메모구분:30;메모:36"},
            {OldEdi::header, 862, "청구번호:35;청구내역:62;요양기관명칭:423;작성자:480;청구구분:509"},
            {OldEdi::general, 1088,
             "수진자성명:72;상병내역:97;정율&정액구분:870;청구액:914;CT총액:933;병록번호:972;"
             "청구구분코드2:1054"},
            {OldEdi::lines, 1592, "진료내역:35;청구번호:1583"},
            {OldEdi::entry, 172, "금액(II):38;일일투여량:28;수탁기관구분:52;준용명:103"},
            {OldEdi::memo, 394, "메모구분:29;메모:35"},
        };
        for (const auto &[layout, length, places] : records) {
            QCOMPARE(layout.length(), length);
            for (const QString &place : places.split(';')) {
                const QString name = place.section(':', 0, 0);
                QCOMPARE(name + ':' + QString::number(layout.field(name).start + 1), place);
            }
        }
    }

    void readsWholeSyllablesAndShortRecords()
    {
        const RecordLayout layout{textField("a", 3), textField("b", 3), digitField("c", 4, 2)};
        const FileRecord record(layout, toKorean(u"가나다"));
        QCOMPARE(record.text("a"), "가");
        QCOMPARE(record.text("b"), "나다");
        QCOMPARE(record.pointed("c"), "");
    }
};

QTEST_GUILESS_MAIN(TestFileRecords)
#include "filerecords.moc"
