#include "claims/diskette/diskrun.h"
#include "claims/diskette/frmAskDisk.h"
#include "claims/diskette/frmAskDiskDisplay.h"
#include "claims/files/claimfolder.h"
#include "claims/files/tests/claimedmonth.h"
#include "claims/files/tests/claimwindows.h"
#include "claims/shell/MDIAsk.h"
#include "fee/month/errorlog.h"
#include "fee/month/review.h"
#include "fee/month/tests/claimclinic.h"
#include "foundation/texts.h"
#include "look/tests/keeppicture.h"
#include "look/theme.h"

#include <QProcess>
#include <QTabWidget>
#include <QTest>

// Last month of the sample clinic, from its visits to the EDI files of both departments.

// What the general review finds.
static QStringList errorsOf(const Class_Setup &setup, const QString &month)
{
    PromptScript prompts;
    LongRun run;
    ReviewClaims(setup, month + "01", month + "31", run);
    QStringList errors = prompts.texts();
    errors.removeOne("일반심사 완료");
    for (Rows row = Database(reviewLogPath(setup, month)).rows("select Code || ' ' || ErrT from {simsa_err}");
         row.next();)
        errors += row.text(0);
    return errors;
}

// Each claim's total beside the sum of its visits.
static void checkTotals(const ClaimedMonth &month, QStringList &table)
{
    for (const ClaimRow &claim : month.listed) {
        const QList<QByteArray> records = month.statementOf(claim);
        const bool isFiled = ClaimClass::goesIntoMaster(claim.ClaimClassCode);
        QVERIFY2(records.isEmpty() != isFiled, qPrintable(claim.title()));
        if (!isFiled) continue;
        const auto number = [&](int first, int last) { return at(records[0], first, last).toLongLong(); };
        const qint64 total = number(959, 968), unclaimed = month.namedAmount(claim);
        table += QString("%1\t%2\t%3\t%4\t%5")
                     .arg(claim.key(), claim.name, amountText(qRound64(claim.amounts.Tot)), amountText(total),
                          amountText(unclaimed));
        // A claim's total is cut to tens; a visit's keeps its fractions.
        QVERIFY2(qAbs(claim.amounts.Tot - unclaimed - total) < 10 + claim.visits.size(),
                 qPrintable(table.last()));
        QCOMPARE(number(969, 978) + number(979, 988) + number(1023, 1030), total);

        qint64 subtotals = 0, lines = 0;
        for (const QByteArray &record : records)
            for (int first = 36; first < 2394 && record.size() == 2406; first += 262) {
                const qint64 last = at(record, first + 37, first + 44).toLongLong();
                if (record[first + 3] == '0')
                    subtotals += at(record, first + 18, first + 26).toLongLong() + last;
                else
                    lines += last;
            }
        QCOMPARE(subtotals, number(932, 939) + number(940, 947));
        QCOMPARE(lines, subtotals);
    }
}

static void checkHeaders(const ClaimedMonth &month)
{
    for (const QList<QByteArray> &records : month.files) {
        qint64 count = 0, claimed = 0;
        for (const QByteArray &record : records.mid(1))
            if (at(record, 24, 26) == "001") {
                QCOMPARE(at(record, 19, 23).toInt(), ++count);
                claimed += at(record, 979, 988).toLongLong();
            }
        QCOMPARE(at(records[0], 40, 45).toLongLong(), count);
        QCOMPARE(at(records[0], 70, 81).toLongLong(), claimed);
    }
}

// The EDI screen and the viewer, as the clerk finds them afterwards.
static void lookAtTheMonth()
{
    PromptScript prompts;
    MDIAsk window;
    window.resize(1366, 740);
    window.show();
    QVERIFY(QTest::qWaitForWindowActive(&window));
    const auto open = [&](Qt::Key key) -> QWidget & {
        QTest::keyClick(&window, key, Qt::ControlModifier);
        return *window.findChild<QTabWidget *>()->currentWidget();
    };

    QWidget &screen = open(Qt::Key_E);
    press(screen, "Open(F3)");
    prompts.inputs = {"1"};
    press(screen, "EDI 작성");
    press(screen, "목록");
    QCOMPARE(prompts.texts().last(), "완료!");
    QCOMPARE(rowsOf(screen, "ListEdi").size(), 4);
    QCoreApplication::processEvents();
    keepPicture(&window, "claims-edi");

    QWidget &viewer = open(Qt::Key_G);
    QCOMPARE(window.focusWidget()->objectName(), "month");
    choose(viewer, "month", "02월");
    press(viewer, "Open(F3)");
    const int row = int(rowsOf(viewer, "statements").indexOf("여소담|9")) + 1;
    viewer.findChild<SheetView *>("statements")->goTo(row, 1);
    QVERIFY(rowsOf(viewer, "general").contains("내원일|6,20"));
    QVERIFY(rowsOf(viewer, "diagnoses")[2].contains("갑상선"));
    const QString lines = rowsOf(viewer, "lines").join('\n');
    QVERIFY2(lines.contains("|09|02|1|C7290|1|10,080|1.1|1|11,088|L|20260220|41234568|갑상선자극호르몬(TSH)"),
             qPrintable(lines));
    QVERIFY2(lines.contains("|30|0|3|A44562941|1|0.5|1|30|20260220-00001|원외처방전"), qPrintable(lines));
    QCoreApplication::processEvents();
    keepPicture(&window, "claims-viewer");
    press(viewer, "청구서 확인");
    QCoreApplication::processEvents();
    keepPicture(&window, "claims-viewer-header");
    QCOMPARE(window.size(), QSize(1366, 740));
}

static double shownNumber(const QWidget &viewer, const char *sheet, int row)
{
    return viewer.findChild<SheetView *>(sheet)->sheet()->number(row, 2);
}

// The statements on the diskette in drive A: are these, and so are the sums of its header.
static void checkDiskette(frmAskDiskDisplay &viewer, const QList<ClaimRow> &claims)
{
    press(viewer, "Open(F3)");
    QCOMPARE(rowsOf(viewer, "statements").size(), claims.size());
    ClaimAmounts sums;
    for (int row = 1; row <= claims.size(); ++row) {
        const ClaimRow &claim = claims[row - 1];
        viewer.findChild<SheetView *>("statements")->goTo(row, 1);
        QVERIFY(rowsOf(viewer, "general").contains("병록번호|" + claim.chtNo));
        const auto general = [&](int row) { return shownNumber(viewer, "general", row); };
        QCOMPARE((QList{general(27), general(28), general(29)}),
                 (QList{claim.amounts.Tot, claim.amounts.Bu, claim.amounts.Cho}));
        const Sheet &lines = *viewer.findChild<SheetView *>("lines")->sheet();
        double details = 0;
        for (int line = 1; line <= lines.rows(); ++line)
            if (lines.text(line, 4) != "소  계") details += lines.number(line, 10);
        QCOMPARE(details, claim.So1 + claim.So2);
        sums += claim.amounts;
    }
    const auto header = [&](int row) { return shownNumber(viewer, "header", row); };
    QCOMPARE((QList{header(17), header(18), header(19), header(20), header(21)}),
             (QList{double(claims.size()), sums.Tot, sums.Bu, sums.Cho, sums.Jang + sums.Dae}));
}

static void claimOnDiskette()
{
    PromptScript prompts;
    frmAskDisk screen;
    frmAskDiskDisplay viewer;
    for (QWidget *window : QWidgetList{&screen, &viewer}) {
        window->resize(1366, 660);
        window->show();
    }
    press(screen, "Open(F3)");
    press(screen, "디스켙 작성");
    choose(viewer, "drive", "A 드라이브");
    for (const auto &[insurer, option] : {std::pair(3, "의료보호"), std::pair(2, "국민공단")}) {
        QDir drive(Paths::real("A:"));
        QVERIFY(drive.removeRecursively() && drive.mkpath(drive.path()));
        press(screen, option);
        emit screen.findChild<SheetView *>("CopySpread")->cellClicked(3, 1);
        QList<ClaimRow> claims = listOf(screen, "AskListSp0").claims();
        claims.removeIf([wanted = insurer](const ClaimRow &row) {
            return ClaimClass::insurer(row.ClaimClassCode) != wanted;
        });
        checkDiskette(viewer, claims);
    }
    QCOMPARE(prompts.texts(), (QStringList{"Loading 완료!", "완료!", "복사 완료", "복사 완료"}));
    QCoreApplication::processEvents();
    keepPicture(&screen, "claims-diskette");
    keepPicture(&viewer, "claims-diskette-viewer");
    QCOMPARE(screen.size(), QSize(1366, 660));
    QCOMPARE(viewer.size(), QSize(1366, 660));
}

class TestClaimMonth : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { Theme::apply(*qApp); }

    void threeVisitsToTheByte()
    {
        ClaimClinic clinic;
        clinic.setup().setSetup(Setting::InstitutionCode, "12345678");
        clinic.setup().setSetup(Setting::ClaimForm050, "");
        clinic.storeThreeVisits();
        diagnose("200305", "12345", "01", {"J06.9"});
        const ClaimedMonth month(clinic.setup(), "200305", 7);

        QCOMPARE(QFileInfo(Paths::real("C:\\Clinic\\Claims\\Edi\\03050007.B02")).size(), 5475);
        const QList<QByteArray> records = month.files["B02"];
        QCOMPARE(at(records[0], 145, 170), "03000100100000000000019880");
        QCOMPARE(at(records[1], 932, 988), "000272140000103001500000155000002839000000085100000019880");
        QCOMPARE(at(records[2], 36 + 6 * 262, 88 + 6 * 262),
                 "03013641234567   100000080000003000050000120020030517");
        QCOMPARE(month.named, QStringList());

        LongRun run;
        const QList<ClaimRow> claims = LoadClaimCandidates(clinic.setup(), "200305", 0, 0, run)->rows;
        for (const auto mode : {DiskPaperClaim::Diskette, DiskPaperClaim::Paper})
            DiskPaperClaimRun({mode, clinic.setup(), "200305", 0}, claims, run);
        const QByteArray diskette = readClaimFile("C:\\Clinic\\Claims\\Disk\\0305.B_0");
        QCOMPARE(diskette.size(), 1536);
        QCOMPARE(at(diskette, 62, 106), "010000100000283900000008510000001988000000000");
        QCOMPARE(at(diskette, 1059 + 6 * 52, 1110 + 6 * 52),
                 "03013641234567   10000008000003000005000012000305170");
        QCOMPARE(readClaimFile("C:\\Clinic\\Claims\\Disk\\0305.B_I"), "12345678  01" + QByteArray(500, ' '));
        const QStringList paper = readLines("c:\\we_prt.txt");
        QCOMPARE(paper.size(), 84);
        QCOMPARE(paper[26],
                 QString("     3 ").leftJustified(24) + QString("O").leftJustified(17).repeated(2) + 'O');
        QCOMPARE(paper[76], "    1");
        QCOMPARE(run.skipped, QStringList());
    }

    void everyClaimIsInAFileOrNamed_data()
    {
        QTest::addColumn<QDate>("today");
        QTest::addColumn<bool>("isKept"); // in build/claims, for people to look at
        QTest::newRow("on the first day of a year") << QDate(2027, 1, 1) << false;
        QTest::newRow("in the middle of a month") << QDate(2026, 3, 16) << true;
    }
    void everyClaimIsInAFileOrNamed()
    {
        QFETCH(QDate, today);
        QFETCH(bool, isKept);
        const QTemporaryDir temporary;
        const QString source = qEnvironmentVariable("CLINIC_SOURCE");
        QVERIFY(!source.isEmpty());
        const QString clinic = isKept ? source + "/build/claims" : temporary.filePath("clinic");
        QDir(clinic).removeRecursively();
        QCOMPARE(QProcess::execute(QCoreApplication::applicationDirPath() + "/lay_clinic",
                                   {"--visits", source + "/clinic", clinic, today.toString("yyyyMMdd")}),
                 0);
        QDir::setCurrent(clinic + "/claims");
        Workstation::load();
        QVERIFY(Settings::load());
        Clock::setNow(QDateTime(today, QTime(10, 0)));

        const QString month = today.addMonths(-1).toString("yyyyMM");
        QCOMPARE(errorsOf(Settings::at(1), month) + errorsOf(Settings::at(2), month), QStringList());
        const ClaimedMonth medical(Settings::at(1), month), dental(Settings::at(2), month);
        QCOMPARE(medical.files.keys(), (QStringList{"B01", "B02", "C01", "C02"}));
        QCOMPARE(dental.files.keys(), QStringList{"B02"});
        QStringList table{"claim\tpatient\tsum of the visits\tin the file\tnamed as unclaimed"};
        for (const ClaimedMonth *claimed : {&medical, &dental}) {
            checkTotals(*claimed, table);
            checkHeaders(*claimed);
        }
        QVERIFY(
            replaceFile(clinic + "/totals.tsv", (table + medical.named + dental.named).join('\n').toUtf8()));
        QStringList named;
        for (const QString &note : medical.named + dental.named) named += note.left(5);
        named.sort();
        QCOMPARE(named, (QStringList{"12205", "12410"})); // an insurer that gets no claims, and meals

        const QString before = today.addMonths(-2).toString("yyyyMM");
        const std::pair<QString, QString> expected[] = {
            {"12420", "N10        015" + before + "27"}, // a stay over two months
            {"6405", "O7020"},                           // dialysis
            {"12430", "M 011HE101"},                     // a rare disease, with an MRI
            {"12440", "(좌측)"},                         // public duty, several diagnoses with their sides
            {"12450", "5-1245098116"},                   // the newer card
            {"12450", "M545"},                           // the first visit's diagnosis, and the second's
            {"12450", "E039"},
            {"12450", "A12959511   1000004310000010000100000431" + month + "20"}, // the changed price
            {"12450", "L" + month + "2041234568"},                                // outsourced
            {"12450", "F,란소프라졸캡슐"},
            {"12450", month + "0002003\n"}, // a line record that is full
        };
        for (const auto &[chtNo, text] : expected)
            QVERIFY2(medical.textOf(chtNo).contains(text), qPrintable(text));
        QVERIFY(dental.textOf("13201").contains("K053       055"));
        if (isKept) lookAtTheMonth();
        claimOnDiskette();
    }
};

QTEST_MAIN(TestClaimMonth)
#include "claimmonth.moc"
