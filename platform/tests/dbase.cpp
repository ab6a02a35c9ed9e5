#include "platform/dbase.h"

#include "platform/failure.h"
#include "platform/tests/dbasefile.h"

#include <QTemporaryDir>
#include <QTest>

class TestDbase : public QObject
{
    Q_OBJECT
    QTemporaryDir folder_;
    const QString path_ = folder_.filePath("list.dbf");

    QStringList rows() const
    {
        QStringList rows;
        for (DbaseTable row(path_); row.next();)
            rows += QStringList{row.text("key"), row.text("nm"), row.text("won"), row.text("note")}.join('|');
        return rows;
    }
    QByteArray content() const
    {
        QFile file(path_);
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }

private slots:
    void init()
    {
        layDbase(path_, {{"KEY", 'C', 4}, {"NM", 'C', 5}, {"WON", 'N', 5}, {"NOTE", 'M', 10}},
                 {{"A", "옛날", "1", "17"}, {"B", "똠", "2", "18"}}, {0});
    }

    void aRowIsChangedOrAddedAndADeletedOneStaysGone()
    {
        DbaseTable::store(path_, "Key", {{"Key", "B"}, {"won", -1234}, {"other", 1}});
        DbaseTable::store(path_, "Key", {{"Key", "A"}, {"nm", "홍길동"}, {"won", 99999}});
        QCOMPARE(rows(), QStringList({"B|똠|-1234|", "A|홍길|99999|"}));
    }

    void whatDoesNotFitLeavesTheFileAsItWas()
    {
        const QByteArray before = content();
        for (const QVariantHash &values :
             {QVariantHash{{"Key", "B"}, {"nm", "새"}, {"won", 100000}},
              QVariantHash{{"Key", "C"}, {"nm", 123456}}, QVariantHash{{"Key", "C"}, {"won", "많이"}},
              QVariantHash{{"Key", "B   1"}}}) {
            QVERIFY_THROWS_EXCEPTION(Failure, DbaseTable::store(path_, "Key", values));
            QCOMPARE(content(), before);
        }
    }

    void aCutOffTableIsReadAsFarAsItGoesAndNotWritten()
    {
        DbaseTable::store(path_, "Key", {{"Key", "C"}});
        QFile::resize(path_, content().size() - 5);
        const QByteArray before = content();
        QCOMPARE(rows(), QStringList{"B|똠|2|"});
        QVERIFY_THROWS_EXCEPTION(Failure, DbaseTable::store(path_, "Key", {{"Key", "D"}}));
        QCOMPARE(content(), before);
        QFile::resize(path_, 40);
        QVERIFY_THROWS_EXCEPTION(Failure, rows());
    }
};

QTEST_GUILESS_MAIN(TestDbase)
#include "dbase.moc"
