#include "platform/bytetext.h"

#include <QTest>

class TestByteText : public QObject
{
    Q_OBJECT
private slots:
    void cuts_data()
    {
        QTest::addColumn<QString>("result");
        QTest::addColumn<QString>("expected");
        QTest::newRow("fit: trimmed") << FitText("  가나다  ", 10) << "가나다";
        QTest::newRow("fit: a syllable that straddles goes") << FitText("가나다", 5) << "가나";
        QTest::newRow("fit: the blank at the cut goes") << FitText("AB CD", 3) << "AB";
        QTest::newRow("fit: nothing is one blank") << FitText("   ", 3) << " ";
        QTest::newRow("left: one blank follows") << LeftBytes("가나다", 5) << "가나 ";
        QTest::newRow("left: without it") << LeftBytesNoPad("가나다", 5) << "가나";
        QTest::newRow("mid: by the last byte") << MidBytes("가나다", 2, 2) << "가";
        QTest::newRow("mid: to the end") << MidBytes("가나다", 3, 0) << "나다";
        QTest::newRow("mid: from 0") << MidBytes("가나다", 0, 2) << "";
        QTest::newRow("mid padded") << MidBytesPad("ab", 1, 5) << "ab ";
    }
    void cuts()
    {
        QFETCH(QString, result);
        QTEST(result, "expected");
    }

    void everySyllableTravels()
    {
        QString syllables;
        for (char16_t code = 0xac00; code <= 0xd7a3; ++code) syllables += QChar(code);
        QCOMPARE(ByteLen(syllables), 2 * 11172);
        QCOMPARE(fromKorean(toKorean(syllables)), syllables);
        QCOMPARE(toKorean(u"똠"), QByteArray("\x8c\x63"));
        QCOMPARE(toKorean(u"é😀가"), QByteArray("??\xb0\xa1"));
        QCOMPARE(ByteLen(u"é"), 1);
        QCOMPARE(cutBytes("가😀나", 3), "가😀"); // one character, whole
    }

    void leadingNumbers()
    {
        QCOMPARE(leadingNumber("04.의원"), 4.0);
        QCOMPARE(leadingNumber(" 1.5T"), 1.5);
        QCOMPARE(leadingNumber("-3"), -3.0);
        QCOMPARE(leadingNumber("없음"), 0.0);
        QCOMPARE(leadingNumber(" 020260207 "), 20260207.0);
        QCOMPARE(leadingNumber("12-3"), 12.0);
        QCOMPARE(leadingNumber(" "), 0.0);
    }
};

QTEST_GUILESS_MAIN(TestByteText)
#include "bytetext.moc"
