#include "platform/bytetext.h"
#include "platform/failure.h"
#include "platform/printing/sheetprint.h"
#include "platform/tests/printcatcher.h"

#include <QDir>
#include <QFile>
#include <QPainter>
#include <QScopeGuard>
#include <QTemporaryDir>
#include <QTest>
#include <csignal>

class TestPrinting : public QObject
{
    Q_OBJECT
    QTemporaryDir folder_;

    static QImage painted(const Printout &printout, int page, double dotsPerMm = 4)
    {
        QImage image(qRound(printout.width() * dotsPerMm), qRound(printout.height() * dotsPerMm),
                     QImage::Format_RGB32);
        image.fill(Qt::white);
        QPainter painter(&image);
        printout.paint(painter, page, dotsPerMm);
        return image;
    }
    // The box around everything that isn't white, in millimetres.
    static QRectF ink(const QImage &image, double dotsPerMm = 4)
    {
        QRect found;
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                if (qGray(image.pixel(x, y)) < 160) found |= QRect(x, y, 1, 1);
        return {found.x() / dotsPerMm, found.y() / dotsPerMm, found.width() / dotsPerMm,
                found.height() / dotsPerMm};
    }

private slots:
    void textsStandInTheirBoxes_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<int>("place");
        QTest::addColumn<bool>("fixed");
        QTest::addColumn<QRectF>("where"); // inside it, and reaching its left and right edge within 2 mm
        const QRectF box(50, 50, 60, 10);
        QTest::newRow("left") << "가나다" << int(Qt::AlignLeft) << false << QRectF(50, 50, 11, 10);
        QTest::newRow("right") << "가나다" << int(Qt::AlignRight) << false << QRectF(99, 50, 11, 10);
        QTest::newRow("too wide is set narrower")
            << QString("가").repeated(20) << int(Qt::AlignRight) << false << box;
        QTest::newRow("much too wide ends in dots")
            << QString("가").repeated(90) << int(Qt::AlignLeft) << false << QRectF(50, 50, 59, 10);
        QTest::newRow("columns of bytes")
            << "가1나iiii" << int(Qt::AlignRight) << true << QRectF(94, 50, 16, 10);
    }
    void textsStandInTheirBoxes()
    {
        QFETCH(QString, text);
        QFETCH(int, place);
        QFETCH(bool, fixed);
        QFETCH(QRectF, where);
        Printout printout("시험");
        printout.text({50, 50, 60, 10}, text, {.place = place | Qt::AlignVCenter, .fixed = fixed});
        const QRectF found = ink(painted(printout, 1));
        QVERIFY2(where.adjusted(-0.5, 0, 0.5, 0).contains(found),
                 qPrintable(QString("%1 to %2").arg(found.left()).arg(found.right())));
        QVERIFY(found.left() - where.left() < 2 && where.right() - found.right() < 2);
    }

    void numbersAreNeverCut()
    {
        const QFontMetrics metrics{QFont()};
        const auto shown = [&](QString text, double part) {
            narrowed(text, metrics, part * metrics.horizontalAdvance(text));
            return text;
        };
        for (const char *whole : {"1,500,000", "780915-2134567"}) QCOMPARE(shown(whole, 0.3), whole);
        QCOMPARE(shown("MUHAMMAD ABU", 0.5), "MUHAMMAD ABU");
        QCOMPARE(shown("아목시실린/클라불란산정 625mg", 0.65), "아목시실린/클라불란산정 625mg");
        QVERIFY(shown("아목시실린/클라불란산정 625mg", 0.4).endsWith("…"));
        QVERIFY(shown("01,02,03,04,05,06,07,08", 0.4).endsWith("…")); // days
    }

    void sheetOverPages()
    {
        Sheet sheet({{"번호", 60, Sheet::Number},
                     {"숨김", 0},
                     {"이름", 200},
                     {"금액", 100, Sheet::Amount},
                     {"확인", 40, Sheet::Check}});
        sheet.setRows(100);
        for (int row = 1; row <= 100; ++row) {
            sheet.setNumber(row, 1, row);
            sheet.setText(row, 3, "홍길동");
            sheet.setNumber(row, 4, row * 1000);
            sheet.setChecked(row, 5, row % 2);
        }
        SheetPrint print{.sheet = &sheet,
                         .title = "수납 현황",
                         .header = {"챠트번호: 12", {}, {}},
                         .footer = {{}, "{page}/{pages}", {}}};
        const Printout upright = print.printout();
        QCOMPARE(upright.pages(), 3);
        const QStringList second = upright.texts(2);
        QCOMPARE(second.mid(0, 3), QStringList({"챠트번호: 12", "수납 현황", "번호"}));
        QCOMPARE(second.last(), "2/3");
        QVERIFY(!second.contains("숨김"));
        QStringList numbers; // every row once, in order
        for (int page = 1; page <= 3; ++page)
            for (const auto &placed : upright.page(page).texts)
                if (placed.box.x() < 60 && placed.text.toInt()) numbers += placed.text;
        QCOMPARE(numbers.size(), 100);
        QCOMPARE(numbers.last(), "100");

        print.landscape = true;
        print.left = 2;
        const Printout wide = print.printout();
        QVERIFY(wide.pages() > 3);
        for (int page = 1; page <= wide.pages(); ++page)
            QVERIFY(QRectF(2 * 25.4 - 0.5, 12.2, 297 - 2.5 * 25.4 + 1, 210 - 24.4)
                        .contains(ink(painted(wide, page))));
        const QString pictures = qEnvironmentVariable("CLINIC_PICTURES", folder_.path());
        QDir().mkpath(pictures);
        QVERIFY(painted(upright, 3).save(pictures + "/sheetprint.png"));
    }

    void joinedCellsArePrintedAsOne()
    {
        Sheet sheet({{"일자", 96}, {"성명", 96}, {"금액", 96}});
        sheet.setRows(1);
        sheet.setText(1, 1, "합계");
        sheet.setText(1, 2, "가려짐");
        sheet.join(1, 1, 2);
        const Printout printout =
            SheetPrint{.sheet = &sheet, .title = "", .header = {}, .footer = {}}.printout();
        QCOMPARE(printout.texts(1), QStringList({"일자", "합계", "성명", "금액"}));
        QCOMPARE(qRound(printout.page(1).texts[1].box.width()), 49); // two inches, less the padding
    }

    void filesInPlaceOfPrinters()
    {
        FilePrinters files(folder_.filePath("prints"));
        Printers::set(&files);
        Printout printout("진료비 계산서/영수증");
        printout.write(10, 3, "홍길동 1234");
        printout.newPage();
        print(printout);
        printRaw("LPT1.", toKorean(QString("가")) + '\x0e');
        const QDir folder(folder_.filePath("prints"));
        QCOMPARE(folder.entryList(QDir::Files),
                 QStringList({"0001 진료비 계산서 영수증.pdf", "0002 LPT1.txt"}));
        QVERIFY(QFile::copy(folder.filePath("0002 LPT1.txt"), folder.filePath("9999 LPT1.txt")));
        for (int i = 0; i < 2; ++i) printRaw("LPT1.", "-");
        QCOMPARE(folder.entryList({"1000? *"}, QDir::Files),
                 QStringList({"10000 LPT1.txt", "10001 LPT1.txt"}));
        Printers::set(nullptr);
        QFile pdf(folder.filePath(folder.entryList(QDir::Files).first())),
            raw(folder.filePath("0002 LPT1.txt"));
        QVERIFY(pdf.open(QFile::ReadOnly) && raw.open(QFile::ReadOnly));
        QVERIFY(pdf.readAll().startsWith("%PDF"));
        QCOMPARE(raw.readAll(), QByteArray("\xb0\xa1\x0e"));
    }

    // Stands in for the print system: keeps what it gets, and refuses a printer called Off without reading.
    void whatThePrinterRefusesIsSaid()
    {
#ifdef Q_OS_WIN
        QSKIP("printed through the system's driver");
#endif
        QFile lp(folder_.filePath("lp"));
        QVERIFY(lp.open(QFile::WriteOnly));
        lp.write("#!/bin/sh\ncd \"$(dirname \"$0\")\"\necho \"$@\" >job\n"
                 "[ \"$2\" != Off ] || { echo 'not accepting jobs' >&2; exit 1; }\ncat >page.pdf\n");
        lp.close();
        QVERIFY(lp.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner));
        const QByteArray path = qgetenv("PATH");
        qputenv("PATH", QFile::encodeName(folder_.path()) + ':' + path);
        const auto back = qScopeGuard([&] { qputenv("PATH", path), Printers::choose({}); });

        Printers::choose("Desk");
        print(Printout("처방전", false, {182, 257}));
        QFile job(folder_.filePath("job")), page(folder_.filePath("page.pdf"));
        QVERIFY(job.open(QFile::ReadOnly) && page.open(QFile::ReadOnly));
        QCOMPARE(QString::fromUtf8(job.readAll()), "-d Desk -t 처방전 -o media=B5\n");
        QVERIFY(page.readAll().startsWith("%PDF"));

#ifndef Q_OS_WIN
        std::signal(SIGPIPE, SIG_DFL); // as a scanner's driver leaves it
#endif
        try {
            printRaw("Off", QByteArray(1'000'000, 'x'));
            QFAIL("counts as printed");
        } catch (const Failure &failure) {
            QCOMPARE(failure.text, "'Off' 프린터를 확인하세요. not accepting jobs");
        }
    }

    void aPrinterThatIsNotThereIsSaid()
    {
        Printers::choose("없는 프린터");
        QVERIFY_EXCEPTION_THROWN(print(Printout("시험")), Failure);
        Printers::choose({});
        QVERIFY_EXCEPTION_THROWN(printRaw("LPT9.", "x"), Failure);
        QVERIFY_EXCEPTION_THROWN(printRaw("no-such-printer", "x"), Failure);
        QVERIFY_EXCEPTION_THROWN(printRaw(folder_.filePath("no/folder"), "x"), Failure);
        printRaw(folder_.filePath("port.txt"), "x");
        QCOMPARE(QFile(folder_.filePath("port.txt")).size(), 1);
    }
};

QTEST_MAIN(TestPrinting)
#include "printing.moc"
