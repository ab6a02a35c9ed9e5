#include "platform/failure.h"
#include "platform/printing/barcode.h"
#include "platform/printing/formgrid.h"
#include "platform/tests/scanner.h"

#include <QTemporaryDir>
#include <QTest>

class TestForms : public QObject
{
    Q_OBJECT
    const QStringList lines_{
        "paper 148 210",
        "origin 5 -1.5",
        "columns 30 60 40",
        "rows 14 7 20",
        "cell 1 2, join 2 2, size 18, bold, center, border LB, font 맑은 고딕 | 똠, |\\\\n\\n끝 ",
        "cell 3 2, italic, fixed, right, top, wrap |",
        "cell 9 1 |밖"};

private slots:
    void aFormComesBackFromItsFileAndIsDrawnWhereItSays()
    {
        const QTemporaryDir folder;
        FormGrid::fromLines(lines_).save(folder.filePath("new/form.ss3"));
        const FormGrid form = FormGrid::load(folder.filePath("new/form.ss3"), {});
        QCOMPARE(form.lines(), lines_);
        const Printout page = form.printout("양식");
        QCOMPARE(page.texts(1), QStringList{" 똠, |\\n\n끝 "});
        QCOMPARE(page.page(1).texts[0].box.center(), QPointF(85, 9));
        QCOMPARE(page.page(1).lines.size(), 2);
    }

    void aLineThatIsNotUnderstoodIsRefused()
    {
        for (const char *line :
             {"cell 0 1", "cell 1 1, blod", "cell 1 1, join 2", "columns 3 x", "origin 1,5 2", "?"})
            QVERIFY_THROWS_EXCEPTION(Failure, FormGrid::fromLines(lines_ + QStringList{line}));
        QVERIFY_THROWS_EXCEPTION(Failure, FormGrid::fromLines({}));
    }

    void aChartNumberIsScannedFromItsCell()
    {
        FormGrid form = FormGrid::fromLines(lines_);
        form.at(3, 2).picture = barcode(Symbology::Code39, "A1234");
        QCOMPARE(scanned(form.printout("카드")), "A1234");
        QVERIFY_THROWS_EXCEPTION(Failure, barcode(Symbology::Code39, "가"));
    }
};

QTEST_MAIN(TestForms)
#include "forms.moc"
