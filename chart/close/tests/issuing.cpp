#include "chart/close/chartclose.h"
#include "chart/close/printerpanel.h"
#include "chart/close/tests/indialog.h"
#include "chart/close/visitreceipt.h"
#include "foundation/messages/tests/stationlog.h"
#include "foundation/records/usage.h"
#include "look/tests/keeppicture.h"
#include "look/tests/typing.h"
#include "look/theme.h"
#include "payment/receipts/receiptstore.h"
#include "platform/dbase.h"
#include "platform/linefile.h"
#include "platform/paths.h"
#include "platform/tests/dbasefile.h"
#include "platform/tests/printcatcher.h"
#include "visit/tests/orderclinic.h"

#include <QPushButton>
#include <QTabWidget>

using Options = QList<std::pair<int, QString>>;

// Keeps the order in which things came out, by their first words.
class Desk : public PrintCatcher
{
public:
    QStringList order;
    QString deadPort;
    int waits = 0;

    void print(const Printout &printout, const QString &printer) override
    {
        PrintCatcher::print(printout, printer);
        order += printout.title().contains("영수증") ? "영수증" : printout.title();
    }
    void printRaw(const QString &port, const QByteArray &text) override
    {
        if (port == deadPort && ++waits) throw Failure("꺼짐");
        PrintCatcher::printRaw(port, text);
        static const QRegularExpression title("방사선지시|임 상|진료기록|영수증|처방전");
        order += title.match(fromKorean(text)).captured() + '@' + port.mid(3, 1);
    }
    QString text(int i) const { return fromKorean(raw.value(i).text).replace("\r\n", "\n"); }
};

// What comes out of the printers and goes onto the card when a visit is closed.
class TestIssuing : public QObject
{
    Q_OBJECT
    OrderClinic clinic_;
    StationLog station_;
    ChartClose close_{nullptr};
    std::unique_ptr<Desk> desk_;
    Visit visit_;
    int patients_ = 7000;

    static void set(const Options &options)
    {
        for (const auto &[setting, text] : options) OrderClinic::set(setting, text);
    }
    OrderLine &order(const QString &code, const QString &usage = {})
    {
        const int row = visit_.orders.nextFree();
        OrderEntry(visit_).enter(row, OrderColumn::Code, code, {usage, "", ""});
        return visit_.orders[row];
    }
    void issue() { QVERIFY(saveVisit(visit_, close_, {SaveRequest::Quick}).stored); }
    void inDialog(const std::function<void(frmPrice *)> &doctor, Qt::Key key)
    {
        QVERIFY(saveInDialog(visit_, close_, [&](frmPrice *dialog) {
            doctor(dialog);
            QTest::keyClick(qApp->focusWidget(), key);
        }));
    }
    QList<ReceiptHead> receipts() const { return issuedReceipts(visit_.chtNo()); }

private slots:
    void initTestCase()
    {
        Theme::apply(*qApp);
        QVERIFY(LoadUsageTables());
        OrderClinic::board(37, "02", "03", false, "UA02", "유리 티록신 측정 검사 (Free T4)");
    }
    void init()
    {
        OrderClinic::plainOptions();
        set({{139, "03"}, {255, ""}, {367, ""}});
        desk_.reset();
        desk_ = std::make_unique<Desk>();
        const QString chtNo = QString::number(++patients_);
        clinic_.patient(chtNo);
        visit_ = Visit::open(chtNo, "20260316");
        visit_.diagnoses.add("J06.9", visit_.ymd);
        visit_.orders[visit_.orders.nextFree()].name = "기침과 콧물";
        order("TAMX", "31200");
        order("TKET");
        order("-L0102");
        order("-X0101", "1A1");
        clinic_.prompts.asked.clear();
    }

    void whatIsPrintedAndWhere_data()
    {
        QTest::addColumn<Options>("options");
        QTest::addColumn<QString>("printed");
        QTest::newRow("two rolls") << Options{{139, "06"}, {140, "03"}, {344, "05"}}
                                   << "처방전@3 진료기록@1 영수증@1 진료기록@2 영수증@2 영수증";
        QTest::newRow("page, roll") << Options{{139, "05"}, {140, "01"}, {344, "04"}}
                                    << "처방전 진료기록 진료기록@2 영수증@2";
        QTest::newRow("no slip") << Options{{139, "07"}, {140, "03"}} << "영수증";
        QTest::newRow("direct") << Options{{139, "08"}, {140, "01"}} << "진료기록@1";
        QTest::newRow("nothing but") << Options{{139, "04"}, {140, "05"}, {344, "02"}} << "처방전";
        QTest::newRow("no form") << Options{{344, "02"}, {368, "2"}} << "";
        QTest::newRow("each its own")
            << Options{{489, "YES"}, {490, "03"}, {491, "06"}, {492, "04"}, {486, "2"}}
            << "진료기록@2 진료기록@3 영수증@2 영수증@2";
        QTest::newRow("beyond its list") << Options{{489, "YES"}, {491, "07"}, {492, "02"}} << "영수증";
        QTest::newRow("departments")
            << Options{{340, "YES"}, {341, "YES"}, {440, "13"}, {441, "04"}, {344, "02"}}
            << "방사선지시@2 임 상@7 처방전";
        QTest::newRow("not told") << Options{{440, "13"}, {441, "04"}} << "";
    }
    void whatIsPrintedAndWhere()
    {
        QFETCH(Options, options);
        set(options);
        issue();
        QTEST(desk_->order.join(' '), "printed");
        QCOMPARE(receipts().size(), desk_->order.count("영수증"));
    }

    void theDialogDecides()
    {
        set({{140, "02"}, {341, "YES"}, {441, "01"}, {344, "02"}, {290, "YES"}});
        inDialog(
            [](frmPrice *dialog) {
                for (QPushButton *button : dialog->findChildren<QPushButton *>())
                    if (button->text().startsWith("발행")) QTest::mouseClick(button, Qt::RightButton);
            },
            Qt::Key_Escape);
        QCOMPARE(desk_->order.join(' '), "영수증 방사선지시@1");

        desk_->order.clear();
        clinic_.prompts.answers = {Answer::No}; // the X-ray was seen
        inDialog(
            [](frmPrice *dialog) {
                auto *tabs = dialog->findChild<QTabWidget *>();
                tabs->setCurrentIndex(1);
                const auto lists = tabs->currentWidget()->findChildren<QComboBox *>();
                lists[1]->setCurrentIndex(3), lists[2]->setCurrentIndex(2), lists[5]->setCurrentIndex(7);
                keepPicture(dialog, "close-printers");
            },
            Qt::Key_Insert);
        QCOMPARE(desk_->order.join(' '), "처방전@4 진료기록@2 영수증");
        QVERIFY(desk_->text(2).contains("TKET") && !desk_->text(2).contains("TAMX"));
        QCOMPARE(receipts().size(), 2);

        desk_->order.clear();
        QVERIFY(saveVisit(visit_, close_, {.mode = SaveRequest::Quick, .batch = true}).stored);
        QVERIFY(desk_->order.isEmpty());
    }

    void thePanelSavesTheFormThatTheClinicUses()
    {
        for (const auto &[choice, file] : {std::pair("1", "처방전.ss3"), std::pair("0", "처방전백지.ss3")}) {
            Settings::current().setSetup(Setting::PrescriptionForm, choice);
            const QString path = Paths::inProgram(QString("ss_tab\\") + file);
            QVERIFY(readLines(path).isEmpty());
            PrinterPanel panel(PrintChoices::ofSettings());
            panel.findChild<QPushButton *>()->click();
            QVERIFY(!readLines(path).isEmpty());
        }
    }

    void aDeadPortCostsOneWaitAndOneMessage()
    {
        set({{344, "01"}, {139, "00"}, {140, "03"}, {367, clinic_.folder.path()}});
        desk_->deadPort = "LPT1.";
        issue();
        QCOMPARE(desk_->waits, 1);
        QCOMPARE(desk_->order, QStringList{"영수증"});
        QCOMPARE(clinic_.prompts.texts().filter("꺼짐").size(), 1);
        QVERIFY(clinic_.prompts.texts()[0].endsWith("처방전: 꺼짐\n진료기록: 꺼짐\n영수증: 꺼짐"));
        QCOMPARE(readLines(clinic_.folder.filePath("krd0316.txt")),
                 {Setup(Setting::PsDb) + ',' + visit_.chtNo()});
    }

    void withoutTheStoreAReceiptHasNoNumber()
    {
        const QString store = Setup(Setting::ReceiptDb);
        set({{140, "02"}, {249, "C:\\nowhere\\RECEIPT"}});
        issue();
        set({{249, store}});
        QVERIFY(clinic_.prompts.texts()[0].contains("영수증 번호: "));
        QVERIFY(desk_->printed.at(0).printout.texts(1).filter("20260316-").isEmpty());
    }

    void theReceiptOfAStatement()
    {
        PricedStatement price;
        price.Categories[2].I = 10000;
        price.Categories[14] = {1, 1000, 2000};
        price.Categories[25] = {1, 300, 1500};
        price.Totals.Ga = 0.15f, price.Totals.BuWon = 4500, price.Totals.Cho = 10825;
        for (const int flag : {1, 2}) { // the second is only shown
            AskLine &test = price.Lines.emplace_back();
            test.Rec_NaeHang = "NO", test.Rec_NaeMok = "05", test.Rec_NaePrice = 2000, test.Rec_NaeTn2 = flag;
        }
        price.Totals.GrandTot = 2000;
        Class_List row;
        const auto amounts = [&](int insuranceClass, int bill) {
            visit_.insuranceClass = insuranceClass;
            row.Rec_SPrice = bill, row.Rec_IPrice = 5600, row.Rec_MPrice = 600; // debts are no part of it
            row.Rec_SHPrice = row.payable();
            const Receipt r = receiptOf({visit_, {}, price, {}, row}, row);
            return QList<qint64>{r.item(11).covered,   r.item(14).covered,
                                 r.item(17).covered,   r.item(20).covered,
                                 r.item(18).uncovered, r.item(32).uncovered,
                                 r.coveredTotal,       r.total,
                                 r.patientTotal,       r.toPay};
        };
        QCOMPARE(amounts(InsuranceClass::InsuredOut, 6500),
                 (QList<qint64>{10000, 3300, 1725, 300, 2000, 0, 15325, 17320, 6500, 11500}));
        QCOMPARE(amounts(InsuranceClass::AccidentOut, 2000),
                 (QList<qint64>{0, 0, 0, 0, 2000, 0, 0, 2000, 2000, 7000}));
        row.Rec_Tt(4) = "R"; // 17,300 were taken, and the insurer's part paid back
        QCOMPARE(amounts(InsuranceClass::InsuredOut, 17300),
                 (QList<qint64>{10000, 3300, 1725, 300, 2000, 0, 15325, 17320, 6500, 11500}));
    }

    void theRecordSlipKeepsNumbersWhole_data()
    {
        QTest::addColumn<Options>("options");
        QTest::addColumn<QStringList>("parts");
        QTest::newRow("codes") << Options{{139, "00"}, {143, "2"}, {242, "YES"}}
                               << QStringList{"\x13증상) 기침과 콧물\n\x13병명) J06.9\n",
                                              "\nTAMX  아목시실린캡슐    0.0625 120 31200\n",
                                              "\n\x13TKET  ",
                                              "\n\\",
                                              "2026/03/16-000",
                                              "\n\n\x1bP0\n\n"};
        QTest::newRow("plain") << Options{{139, "08"}, {493, "YES"}, {141, "yes"}}
                               << QStringList{"\n병명) J06.9 급성",
                                              "\nTAMX  아목시실린캡슐    0.0625 31200 120\n"};
        QTest::newRow("ESC/POS") << Options{{139, "00"}, {199, "1"}, {158, "YES"}}
                                 << QStringList{QString("TAMX  아목시실린캡슐\x1b"
                                                        "D\x15") +
                                                    QChar(0) + "\t0.0625 120 31200\n",
                                                "\n Time : 10:00\n", "\x1b@#"};
    }
    void theRecordSlipKeepsNumbersWhole()
    {
        QFETCH(Options, options);
        QFETCH(QStringList, parts);
        set(options << std::pair(142, QString("YES")));
        visit_.orders[Orders::first + 1].name += " 500mg";
        visit_.orders[Orders::first + 1].dose = 0.0625;
        visit_.orders[Orders::first + 1].days = 120;
        visit_.patient.Age = "3.10";
        visit_.patient.Rec_Name = "MUHAMMAD ALI";
        order("PHNO").name = "페니실린 계열은 절대로 투여 금지";
        issue();
        for (const QString &part : parts << "\n3.10 보험외래"
                                         << " 투여 금지\n"
                                         << " MUHAMMAD ALI\n")
            QVERIFY2(desk_->text(0).contains(part), qPrintable(part + desk_->text(0)));
    }

    void pagesHoldALongVisit()
    {
        set({{139, "04"},
             {199, "2"},
             {140, "02"},
             {141, "YES"},
             {142, "YES"},
             {158, "YES"},
             {487, "YES"},
             {488, "YES"}});
        order("TCBC+");
        visit_.orders[Orders::first + 1].dose = 0.125;
        visit_.orders[Orders::first].name = "어릴 때 페니실린 주사를 맞은 뒤 온몸에 두드러기";
        issue();
        QVERIFY(desk_->printed[1].printout.texts(1).contains("온몸에 두드러기"));
        QCOMPARE(desk_->printed.size(), 3);
        // A number that touches the next is another number.
        const auto texts = desk_->printed[1].printout.page(1).texts;
        const auto dose = std::ranges::find(texts, "0.125", &Printout::PlacedText::text);
        QVERIFY(dose != texts.end());
        for (auto left = dose - 2; left <= dose; ++left)
            QVERIFY((left + 1)->box.left() - left->box.right() >= 2);
        for (int i = 0; i < 3; ++i)
            keepPicture(desk_->printed[i].printout,
                        QStringList{"record-roll", "record-page", "receipt-of-visit"}[i]);
        for (int i = 0; i < 60; ++i) order("TDRS");
        issue();
        const Printout &page = desk_->printed.at(4).printout;
        QCOMPARE(page.pages(), 2);
        QCOMPARE((page.texts(1) + page.texts(2)).count("TDRS"), 60);
    }

    void theDepartmentsGetAllTheirOrders()
    {
        set({{340, "YES"}, {341, "YES"}, {440, "01"}, {441, "01"}, {487, "YES"}});
        clinic_.slip(visit_.chtNo(), "20260302",
                     {kept("-X0101", "흉부 재검", 1, 1, "0A1"), kept("-L02", "요검사")});
        order("TXCH");
        OrderLine &repeat = visit_.orders[visit_.orders.nextFree()];
        repeat.code = repeat.name = "++20260302";
        visit_.patient.Rec_Id = "6803155234567";
        issue();
        const QString xray = desk_->text(0), lab = desk_->text(1);
        QVERIFY2(xray.contains(" M\n") &&
                     xray.contains("\n-X0101흉부 재검             1     0A1   \n    -> Non 1매\n"),
                 qPrintable(xray));
        QCOMPARE((QList{xray.count("-X0101"), xray.count("TXCH"), xray.count("TFLM")}),
                 (QList<qsizetype>{2, 1, 0}));
        QVERIFY2(
            lab.contains(QRegularExpression("\n일반혈액검사.*\n요당.*\n요단백.*\n유리 티록신 측정 검사 .*\n"
                                            "\\(Free T4\\)\n-+\nTotal 1 Page 중에 1 Page")),
            qPrintable(lab));
        QVERIFY(clinic_.prompts.asked.isEmpty());
    }

    void theArchiveGetsOneRow()
    {
        const QString table = clinic_.folder.filePath("LIST.DBF");
        layDbase(table,
                 {{"KEY", 'C', 25}, {"NM", 'C', 12}, {"SW1", 'N', 2}, {"SW5", 'N', 2}, {"TT4", 'C', 10}});
        set({{255, clinic_.folder.path()}});
        issue();
        Database(Settings::current().Path_List + "2026", Database::Shared).run("update {list} set sw2 = 1");
        QVERIFY(saveVisit(visit_, close_, {.mode = SaveRequest::Quick, .hold = true}).stored);
        QStringList rows;
        for (DbaseTable row(clinic_.folder.filePath("list.dbf")); row.next();)
            rows << row.text("key") << row.text("nm") << row.text("sw1") << row.text("sw5");
        QCOMPARE(rows, QStringList({"20260316" + visit_.chtNo(), "홍길동", "2", "0"}));
    }

    void theCard()
    {
        set({{364, "YES"}});
        const auto said = [&] {
            clinic_.prompts.asked.clear();
            issue();
            return clinic_.prompts.texts().first().left(6);
        };
        const QString file = Paths::inProgram("card.txt");
        const auto tag = [&](const char *key) {
            return fromKorean(QByteArray::fromHex(IniFile(file).value("Card", key).toLatin1()));
        };
        QCOMPARE(said(), "통신포트 에");
        IniFile(Paths::inProgram("workstation.ini")).setValue("SmartCard", "File", "card.txt");
        clinic_.prompts.answers = {Answer::Ok, Answer::Cancel};
        QCOMPARE(said(), "카드를 입력");

        QVERIFY(replaceFile(file, {}));
        visit_.patient.Rec_Name = "A김수한무거";
        issue();
        QCOMPARE(tag("1.0").left(20), "A김수한무 6803151234567 ");
        QCOMPARE(tag("3.0"), "12026031620260316TERVALON");
        QVERIFY(tag("5.0").endsWith("J06.9               1  01") &&
                tag("9.1").startsWith("ATAMX       0.33      3 3  "));

        const QList<QByteArray> first = rawLines(file);
        clinic_.patient("7999");
        visit_ = Visit::open("7999", "20260317");
        visit_.patient.Rec_Id = "7001012345678";
        QCOMPARE(said(), "카드가 다른");
        QCOMPARE(rawLines(file), first);
        clinic_.prompts.answers = {Answer::Yes};
        issue();
        QCOMPARE(tag("3.0"), "12026031620260317TERVALON");
    }
};

QTEST_MAIN(TestIssuing)
#include "issuing.moc"
