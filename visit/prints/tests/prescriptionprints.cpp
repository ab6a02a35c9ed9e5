#include "foundation/codes.h"
#include "foundation/records/person.h"
#include "foundation/tests/sampleclinic.h"
#include "look/tests/keeppicture.h"
#include "platform/bytetext.h"
#include "platform/linefile.h"
#include "platform/paths.h"
#include "platform/tests/printcatcher.h"
#include "platform/tests/scanner.h"
#include "visit/prints/prescriptionbarcode.h"
#include "visit/prints/prescriptionform.h"

#include <QDir>

class TestPrescriptionPrints : public QObject
{
    Q_OBJECT
    SampleClinic clinic_{"chart"};
    Class_Asks claim_;
    Class_Person patient_;
    Prescription prescription_;

    PrescriptionItem &add(const QString &name, int itemClass = ItemClass::PrescribedOralDrug)
    {
        PrescriptionItem item{{}, name, "A12345678", {}, 0.33, 3};
        item.order.days = 3;
        item.order.item.itemClass = itemClass;
        item.injection = itemClass >= ItemClass::Injection;
        item.outside = !item.injection;
        return prescription_.items.emplace_back(item);
    }
    PrescriptionPaper paper() const { return PrescriptionPaper::of(prescription_, claim_, patient_); }
    PrescriptionPaper withBarcodes() const
    {
        PrescriptionPaper with = paper();
        with.barcodes = buildPrescriptionBarcodes(prescriptionBarcodeTexts(prescription_, claim_, patient_));
        return with;
    }
    static QString on(const Printout &printout, int page) { return printout.texts(page).join('|') + '|'; }

private slots:
    void init()
    {
        claim_.Rec_Ymd = "20030315";
        claim_.Rec_Nm = "홍길똠";
        claim_.Rec_JuMin = "8001011000008";
        claim_.Rec_NaeWon_Bun = InsuranceClass::InsuredOut;
        claim_.Diseases.resize(1);
        claim_.Diseases[0].Rec_DisCode = "J20.9";
        prescription_ = {"20030315", 12, {}, {}, {}, 3};
    }

    void theTextListsWhatEachSupplies()
    {
        add("가나정").usage = "식후30분";
        add("원내약").outside = false;
        add("원내주사", ItemClass::Injection);
        add("이름이아주길어서잘리는원외주사", ItemClass::Injection).outside = true;
        prescription_.items.last().dose = 1. / 3;
        const QByteArray bytes = prescriptionText(paper(), 2, 1);
        const QString text = fromKorean(bytes).remove(QString(40, '-') + "\r\n");
        QVERIFY(text.contains("\n가나정" + QString(20, ' ') +
                              "0.33    3    3\r\n -> 식후30분\r\n     주사제 처방내역 (원외조제)\r\n"
                              "이름이아주길어서잘리  0.333333    3    3\r\n는원외주사\r\n     주사제 "
                              "처방내역 (원내조제)\r\n원내주사"));
        QVERIFY(text.contains("번호: 2003/03/15-00012\r\n") && text.contains("J20.9 , \r\n") &&
                !text.contains("원내약"));
        // A strength that is cut is another one.
        prescription_.items.clear();
        add("히드로클로로티아지드정 25mg");
        add("부담100%-메트포르민정1000mg");
        const QString strengths = fromKorean(prescriptionText(paper(), 1, 1));
        QVERIFY(strengths.contains("\n히드로클로로티아지드정    0.33    3    3\r\n25mg\r\n"
                                   "부담100%-메트포르민정     0.33    3    3\r\n1000mg\r\n"));
        QCOMPARE(bytes.count("\x1bP0"), 2);
        QVERIFY(bytes.endsWith("\x1bP0\r\n"));

        prescription_.items.clear();
        add("원내약").outside = false; // nothing for a pharmacy
        PrintCatcher printers;
        printPrescription(paper(), {1}, 1, 0);
        QVERIFY(printers.raw.isEmpty());
    }

    void eachCopyGoesOnInFurtherPages()
    {
        for (int i = 1; i <= 15; ++i) add(QString("약%1").arg(i));
        const Printout blank = prescriptionPages(paper(), PrescriptionForm::Blank, 2);
        QCOMPARE(blank.pages(), 4);
        for (int page = 1; page <= 4; ++page) {
            QCOMPARE(on(blank, page).contains("약15|"), page % 2 == 0);
            QCOMPARE(on(blank, page).contains("약14|"), page % 2 == 1);
            QVERIFY(on(blank, page).contains(page <= 2 ? "(약국제출용)" : "(환자보관용)"));
            QVERIFY(on(blank, page).contains("홍길똠") && on(blank, page).contains("|J|2|0|9|"));
        }
        QCOMPARE(prescriptionPages(paper(), PrescriptionForm::PrePrinted, 1).pages(), 1);
    }

    void aLongUsageGoesOnBelowItsDrug()
    {
        for (int i = 1; i <= 12; ++i) add(QString("약%1").arg(i));
        const QString first = "첫날은 두 알, 다음 날부터는 한 알씩 아침 식사 30분",
                      rest = "전에 복용하고 발진이 생기면 바로 중단";
        add("약13").usage = first + ' ' + rest;
        const Printout fitting = prescriptionPages(paper(), PrescriptionForm::Blank);
        QVERIFY(fitting.pages() == 1 && on(fitting, 1).contains(" -> " + first + "|    " + rest + '|'));
        keepPicture(fitting, "prescription-long-usage");

        prescription_.items.prepend(prescription_.items.first());
        const Printout turned = prescriptionPages(paper(), PrescriptionForm::Blank);
        QVERIFY(!on(turned, 1).contains("약13") && on(turned, 2).contains("약13") &&
                on(turned, 2).contains(rest));
    }

    void notesTakeOnlyFreeCells()
    {
        add("가나정").usage = "1일 3회 식후 30분에 충분한 물과 함께 복용하고 운전은 삼가";
        add("주사", ItemClass::Injection).usage = "근육";
        prescription_.pharmacyNote =
            "1\n2\n3\n4\n가루로 조제하고 시럽과 섞지 말고 따로 포장해 주시기 바랍니다";
        const Printout pages = prescriptionPages(withBarcodes(), PrescriptionForm::Blank, 1);
        QVERIFY(on(pages, 1).contains(" 원내| -> 근육|1|2|3|4|") && on(pages, 1).contains("따로 포장해|"));
        QVERIFY(on(pages, 2).contains("|주시기 바랍니다|"));
        keepPicture(pages, "prescription-blank");
        keepPicture(prescriptionPages(withBarcodes(), PrescriptionForm::PrePrinted, 1),
                    "prescription-preprinted");
    }

    void theScannerReadsEveryItemFromThePages()
    {
        add("가나정");
        add("주사", ItemClass::IvInjection).order.item.modifier = FeeModifier::ChilledInjection;
        const QByteArray read = scanned(prescriptionPages(withBarcodes(), PrescriptionForm::Blank));
        QCOMPARE(read.size(), 318);
        QCOMPARE(read.left(28), "%%MAG11200303150000120030108");
        QCOMPARE(read.mid(39, 12), toKorean(u"홍길똠      "));
        QCOMPARE(read.mid(266, 27), "11A12345678   00003303 0034");
        QCOMPARE(rawLines(Paths::real("c:\\barcode.txt")), QList{read});

        while (prescription_.items.size() < 17) add("원내약").outside = false;
        const Printout pages = prescriptionPages(withBarcodes(), PrescriptionForm::PrePrinted);
        const QByteArray first = scanned(pages, 1), second = scanned(pages, 2);
        QCOMPARE(std::pair(first.left(7), int(first.size())), std::pair(QByteArray("%%MAG21"), 682));
        QCOMPARE(std::pair(second.left(7), int(second.size())), std::pair(QByteArray("%%MAG22"), 292));
    }

    void theBarcodeIsPrintedThoughItsCopyCannotBeWritten()
    {
        add("가나정");
        const QString copy = Paths::real("c:\\barcode.txt");
        QFile::remove(copy);
        QVERIFY(QDir().mkpath(copy));
        const Printout pages = prescriptionPages(withBarcodes(), PrescriptionForm::Blank);
        QVERIFY(QDir().rmdir(copy));
        QVERIFY(scanned(pages, 1).startsWith("%%MAG11"));
    }

    void theClinicFitsTheFormToItsPaper()
    {
        add("가나정");
        const QString file = savePrescriptionForm(PrescriptionForm::Blank);
        QVERIFY(writeLines(file, readLines(file) << "origin 20 30"
                                                 << "cell 1 2 |우리 의원"));
        PrintCatcher printers;
        printPrescription(paper(), {2}, 1, 0);
        QCOMPARE(printers.printed.size(), 1);
        const Printout::PlacedText first = printers.printed[0].printout.page(1).texts[0];
        QCOMPARE(first.text, "우리 의원");
        QCOMPARE(first.box.top(), 30);
    }
};

QTEST_MAIN(TestPrescriptionPrints)
#include "prescriptionprints.moc"
