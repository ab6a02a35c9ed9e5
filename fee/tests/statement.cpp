#include "clinic.h"
#include "fee/frmSumPrice.h"
#include "look/sheetview.h"
#include "look/tests/keeppicture.h"
#include "look/theme.h"

#include <QDir>
#include <QTest>

// The statement as tables, and the window that shows them.
class TestStatement : public QObject
{
    Q_OBJECT

    static PricedStatement visit(int insurance)
    {
        return Visit{.orders = {order("AMX500", "A05402371", {12, 0, 3, 3}, {.material = 110}, 3, 5),
                                order("KETO", "A11602011", {17, 0, 5, 3}, {.material = 845}),
                                order("DRS1", "M0111", {26, 0, 9, 1}, {.procedure = 52.34}),
                                order("Chest PA", "G2101", {33, 0, 15, 1}, {.procedure = 80.5}, 2),
                                order("FLU+", "", {21, 0, 5, 4}, {.general = 15000})},
                     .insurance = insurance,
                     .kind = 5,
                     .rates = {{68, {10}}}}
            .priced();
    }
    static QString row(const Sheet &sheet, int row)
    {
        QStringList cells;
        for (int column = 1; column <= sheet.columns(); ++column) cells += sheet.text(row, column);
        return cells.join('|');
    }

private slots:
    void initTestCase() { Theme::apply(*qApp); }

    void sums()
    {
        StatementSheet statement;
        statement.show({visit(1), 1});
        QCOMPARE(row(statement.sums, 1), "01.진찰료|재진|1|7,670|");
        QCOMPARE(row(statement.sums, 3), "04.주사료|정맥내|1|845|660");
        QCOMPARE(row(statement.sums, 6), "비급여|투약,주사,마취||15,000|");
        // What the pharmacy supplies stands first, after the memo.
        QCOMPARE(statement.lines.rowMark(2), "원외");
        QCOMPARE(row(statement.lines, 9), "NO|02|4|1||FLU+|FLU+|15,000|1|1|15,000||1");
    }

    void accidentSumsAddWholeWon()
    {
        PricedStatement priced;
        priced.Categories[1].I = 1000.4f;
        priced.Categories[2].I = 2000.6f;
        priced.Categories[4].I = priced.Categories[12].II = 0.6f;
        StatementSheet statement;
        statement.show({priced, 14});
        QCOMPARE(statement.sums.number(4, 2), 3001.);
        QCOMPARE(statement.sums.number(5, 2), 2.);
        QCOMPARE(statement.sums.number(15, 2), 3003.);
    }

    void window()
    {
        frmSumPrice window;
        window.setStatement(visit(1), 1);
        window.show();
        keepPicture(&window, "statement");
        auto views = window.findChildren<SheetView *>();
        views.first()->goTo(1, 1);
        QTest::keyClick(views.first(), Qt::Key_Return);
        QVERIFY(views.last()->isVisible());
        window.resize(1366, 500);
        keepPicture(&window, "statement-large");
        QTest::keyClick(views.last(), Qt::Key_Escape);
        QVERIFY(window.isHidden() && views.last()->isHidden());
        window.resize(500, 460);
        window.setStatement(visit(14), 14);
        window.show();
        keepPicture(&window, "statement-accident");
    }
};

QTEST_MAIN(TestStatement)
#include "statement.moc"
