#include "chart/slip/frmDrug_Information.h"
#include "chart/slip/frmTukJungList.h"
#include "chart/slip/marketeddrugs.h"
#include "chart/slip/specialdrugs.h"
#include "look/sheetview.h"
#include "look/tests/keeppicture.h"
#include "look/theme.h"
#include "platform/paths.h"
#include "visit/tests/visitclinic.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QTabBar>
#include <QTabWidget>

// A page of the browser. Fields count from 0 as they stand: texts first, then lists.
class DrugBrowser
{
public:
    frmDrug_Information window;
    QTabWidget *tabs = window.findChild<QTabWidget *>();

    explicit DrugBrowser(int tab)
    {
        window.show();
        tabs->setCurrentIndex(tab);
    }
    template <class Widget> QList<Widget *> all() const
    {
        return tabs->currentWidget()->findChildren<Widget *>();
    }

    // "2=이름;4=12.내복약": fills these fields and presses Enter in the last. Answers the first column.
    QStringList search(const QString &entries, const QString &switches = {})
    {
        for (int i = 0; i < 2; ++i) all<QCheckBox>()[i]->setChecked(switches.contains(QString::number(i)));
        QList<QWidget *> fields;
        for (QLineEdit *line : all<QLineEdit>())
            if (!qobject_cast<QComboBox *>(line->parent())) fields += line;
        for (QComboBox *list : all<QComboBox>()) fields += list;
        QWidget *field = nullptr;
        for (const QString &entry : entries.split(';')) {
            field = fields[entry.left(1).toInt()];
            field->setProperty(qobject_cast<QComboBox *>(field) ? "currentText" : "text", entry.mid(2));
        }
        QTest::keyClick(field, Qt::Key_Return);
        QStringList found;
        for (int row = 1; row <= sheet().rows(); ++row) found += sheet().text(row, 1);
        return found;
    }
    const Sheet &sheet(int grid = 0) const { return *all<SheetView>()[grid]->sheet(); }
    QString line(int row, int grid = 0) const
    {
        QStringList cells;
        for (int column = 1; column <= sheet(grid).columns(); ++column)
            cells += sheet(grid).text(row, column);
        return cells.join('|');
    }
};

class TestDrugs : public QObject
{
    Q_OBJECT
    VisitClinic clinic_;

    static void give(const QString &ymd, const QList<QStringList> &orders)
    {
        Visit visit = Visit::open("12845", ymd);
        visit.diagnoses.add("I10", ymd);
        for (const QStringList &order : orders)
            OrderEntry(visit).enter(visit.orders.nextFree(), OrderColumn::Code, order[0],
                                    {order[3], order[1], order[2]});
        PlainClose close;
        QVERIFY(saveVisit(visit, close, {SaveRequest::Again}).stored);
    }

private slots:
    void initTestCase()
    {
        Theme::apply(*qApp);
        Settings::current().Path_TotMedi = "C:\\Clinic\\FULL";
        const Database full = Database::create(Settings::current().Path_TotMedi);
        Transaction step(full);
        Class_Medi().createTable(full);
        const QString add = "insert into {medi} (Code, ycode5, nmk5, nme5, br1, br2, br3, br4) values ";
        full.run(add + "('A1', 'K5', '가나정', 'D''or 5%', 12, 20, 3, 5), ('A2', 'L1', '다가나', 'Dora 50', "
                       "13, 0, 4, 9),"
                       "('B1', 'K1', '라마정', '가나', 12, 0, 3, 3)");
        for (int i = 0; i < 800; ++i)
            full.run(add + "(?, '', '', '', 1, 0, 0, 0)", {QString("Z%1").arg(1799 - i)});
        step.commit();
        Database(Setup(Setting::DrugInfoDb), Database::Shared)
            .run("insert into {totalmedi} (Code, Nm, sungbuncode) values ('X1', 'D''or', '1OS401ATB'), "
                 "('X2', '%', '')");
    }
    void init() { clinic_.prompts.asked.clear(); }

    void specialDrugs()
    {
        give("20260227", {{"ZOLP", "1", "7", "11080"}});
        give("20260305", {{"ZOLP", "1", "3", "11080"}, {"ZOLP", "2", "3", "31200"}, {"MIDA", "1", "1", ""}});
        give("20260312",
             {{"DIAZ+", "0.5", "4", "21080"}, {"ALPR", "2", "7", "21080"}, {"ALPR", "2", "7", "21080"}});
        QStringList given;
        for (const SpecialDrug &drug : SpecialDrug::ofMonth("12845", "20260316"))
            for (const auto &[day, line] : drug.days.asKeyValueRange())
                given += QString("%1 %2: %3 = %4").arg(drug.code).arg(day).arg(line.text()).arg(drug.total);
        QCOMPARE(given.join('\n'), "ALPR 12: Dos( 4) Day( 7) - 21080 = 28\n"
                                   "DIAZ 12: Dos( 0.5) Day( 4) - 21080 = 2\n"
                                   "MIDA 5: Dos( 1) Day( 1) -  = 1\n"
                                   "ZOLP 5: Dos( 3) Day( 6) - 31200 = 9");

        frmTukJungList window("12845", "20260316");
        window.show();
        const Sheet *sheet = window.findChild<SheetView *>()->sheet();
        QCOMPARE(sheet->column(6).title, "ZOLP     졸피뎀정 10mg");
        QCOMPARE(sheet->text(5, 6) + '=' + sheet->text(32, 6), "Dos( 3) Day( 6) - 31200=9");
        keepPicture(&window, "special-drugs");
    }

    void monthsWithoutClaims()
    {
        QCOMPARE(SpecialDrug::ofMonth("12845", "20250101").last().total, 0);
        QFile broken(Paths::database(monthPath(Settings::current().Path_DayAsk, "20250201")));
        QVERIFY(broken.open(QFile::WriteOnly) && broken.write(QByteArray(4096, 'x')) && broken.flush());
        frmTukJungList window("12845", "20250201");
        QCOMPARE(window.findChild<SheetView *>()->sheet()->rows(), 0); // no totals of 0
    }

    void searches_data()
    {
        QTest::addColumn<int>("tab");
        QTest::addColumn<QString>("entries");
        QTest::addColumn<QString>("switches");
        QTest::addColumn<QString>("found");
        const auto row = [](const char *name, int tab, const char *entries, const char *switches,
                            const char *found) {
            QTest::newRow(name) << tab << entries << switches << found;
        };
        row("Korean name, alone", 0, "0=B;2=가나", "", "A1 A2");
        row("quote", 0, "3=d'or", "", "A1");
        row("percent", 0, "3=5%", "", "A1");
        row("claim code", 0, "1=K", "", "A1 B1");
        row("modifier", 0, "6=20.마약", "", "A1");
        row("receipt group", 0, "7=04.외용약", "", "A2");
        row("own master", 0, "0=zolp", "1", "ZOLP");
        row("combined", 0, "2=정;0=a", "0", "A1");
        row("claim code as a bound, no modifier", 0, "1=K2;6=20.마약;0=a", "0", "A1 A2");
        row("whole name", 1, "2=D'o", "", "");
        row("its beginning", 1, "2=d'o", "1", "X1");
        row("no pattern", 1, "2=%", "1", "X2");
        row("nor this", 1, "0=_1", "1", "");
        row("whole form", 1, "7=OS 점안제", "", "D00025 D00026");
        row("form anywhere", 1, "7=OS 점안제", "1", "D00025 D00026 X1");
        row("maker, class and form", 1, "6=해열;7=TB 정제;5=가온", "0", "D00001");
    }
    void searches()
    {
        QFETCH(int, tab);
        QFETCH(QString, entries);
        QFETCH(QString, switches);
        QTEST(DrugBrowser(tab).search(entries, switches).join(' '), "found");
        QVERIFY(clinic_.prompts.asked.isEmpty());
    }

    void master()
    {
        DrugBrowser browser(0);
        const QStringList many = browser.search("0=Z");
        QCOMPARE(many.size(), 500);
        QCOMPARE(many.last(), "Z1499");
        browser.search("0=A");
        QCOMPARE(browser.search("0= ").size(), 2); // stays
        QVERIFY(browser.line(1).endsWith("|7.협약재료대|20.마약|03.내복약"));
        QCOMPARE(browser.sheet().text(2, 6), "");
        browser.search("2=정", "1");
        keepPicture(&browser.window, "drugs-master");

        for (const int page : {1, 0}) {
            QTest::keyClick(browser.tabs, Qt::Key_Tab, Qt::ControlModifier);
            QVERIFY(browser.window.isVisible());
            QCOMPARE(browser.tabs->currentIndex(), page);
        }
        QTabBar *bar = browser.tabs->tabBar();
        QTest::mouseClick(bar, Qt::LeftButton, {}, bar->tabRect(2).center());
        QVERIFY(!browser.window.isVisible());
    }

    void marketed()
    {
        DrugBrowser browser(1);
        QCOMPARE(browser.search("0=D00029").size(), 3);
        const QString drug = "D00029|A95290111|마루콜디엔정|마루별약품";
        QCOMPARE(browser.line(1),
                 drug + "|1정|58|진해거담제|310100ATB|ATB|3|Dihydrocodeine tartrate 5mg|" + drug);
        QCOMPARE(browser.line(3), "||||||||||Chlorpheniramine maleate 1.5mg|" + drug);
        QCOMPARE(browser.line(1, 1), "101401ATB|A-내복|TB|Acetaminophen|500mg");
        QCOMPARE(browser.line(2, 2), "|||Guaifenesin 50mg|");
        browser.search("5=마루", "1");
        keepPicture(&browser.window, "drugs-marketed");
        browser.tabs->setCurrentIndex(0);
        browser.tabs->setCurrentIndex(1);
        QCOMPARE(browser.all<QComboBox>()[0]->count(), 5);

        Database(Setup(Setting::DrugInfoDb), Database::Shared)
            .run("with recursive n(i) as (select 1 union all select i + 1 from n where i < 6000) "
                 "insert into {totalmedi} (Code, sungbuncnt) select 'M' || i, 2 from n");
        QCOMPARE(MarketedDrugs::find({{"M"}}).size(), 2 * 5000);

        QVERIFY(QFile::remove(Paths::database(Setup(Setting::DrugInfoDb))));
        QVERIFY(browser.search("0=D00029").isEmpty());
        QCOMPARE(clinic_.prompts.asked.size(), 1);
    }
};

QTEST_MAIN(TestDrugs)
#include "drugs.moc"
