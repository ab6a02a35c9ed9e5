#include "claims/files/claimfolder.h"
#include "claims/files/tests/masterclinic.h"
#include "claims/paper/carstatement.h"
#include "claims/paper/paperstatement.h"
#include "look/tests/keeppicture.h"
#include "platform/tests/printcatcher.h"

// The lines of printed pages, from 1.
struct Printed {
    QList<QByteArray> lines;

    explicit Printed(const QByteArray &text)
        : lines(QByteArray(text).replace("\r\n", "\n").chopped(1).split('\n'))
    {
    }
    QString operator()(int line, int first = 1, int last = 200) const
    {
        return at(lines.value(line - 1), first, last);
    }
    QString words(int line) const { return (*this)(line).simplified(); }

    void keep(const QString &name) const
    {
        Printout page(name, false, {260, 356});
        for (int line = 1; line <= 84; ++line)
            page.write(0, line - 1, (*this)(line).remove(QRegularExpression("\x1bW.")), 12);
        keepPicture(page, name);
    }
};

static QStringList fees(int count)
{
    QStringList lines;
    for (int n = 1; n <= count; ++n)
        lines +=
            QString("06|01|1|2|MM%1%2|C%1|가나다라마바사아자차x카|1000|0.5|2|1000").arg(100 + n).arg("000");
    return lines;
}

static StoredStatement carClaim(const Class_Setup &setup, int ClaimClassCode)
{
    StoredStatement stored;
    stored.setup = &setup;
    stored.row = {
        .ClaimClassCode = ClaimClassCode,
        .name = "홍길동",
        .residentNumber = "8001011000008",
        .visits = {"20030403", "20030503", "20030507"},
        .stay = ClaimStay{
            .ChoStartil = "20030403", .ChoEndil = "20030507", .outil = "20030507", .Officenm = "한빛화재"}};
    stored.diagnoses.Rec_Codes(1) = "S13.4";
    stored.diagnoses.Rec_Nm(1) = "목뼈의 염좌 및 긴장과 타박상";
    stored.diagnoses.Rec_Kwa(1) = 5;
    stored.claim.lines = {
        {.hang = "01",
         .mok = "02",
         .claimCode = "AA200010",
         .name = "재진",
         .unitPrice = 7000,
         .dose = "1",
         .days = 3,
         .amount = 21000},
        {.hang = "03", .mok = "01", .name = "약", .unitPrice = 80, .dose = "0.5", .days = 3, .amount = 120},
        {.hang = "03", .mok = "03", .name = "처방전"},
        {.hang = "MO", .mok = "01", .name = "메모"}};
    stored.claim.categories[3] = {3, 21000, 0};
    stored.claim.categories[10] = {1, 100, 200};
    stored.claim.categories[11] = {2, 10, 20};
    stored.claim.categories[60] = {1, 500, 0};
    stored.claim.amounts.Tot = 21950;
    return stored;
}

class TestPaperStatements : public QObject
{
    Q_OBJECT

    static int print(MasterClinic &clinic, bool isDeduction = false, int firstSerial = 1)
    {
        QList<ClaimRow> claims = clinic.candidates();
        claims.first().number = firstSerial;
        return RunPaperClaims({clinic.setup, clinic.month, isDeduction}, 0, claims, clinic.run);
    }
    static Printed outpatients() { return Printed(readClaimFile("c:\\we_prt.txt")); }

private slots:
    void everyPageHas84Lines_data()
    {
        QTest::addColumn<int>("ClaimClassCode");
        QTest::addColumn<QList<int>>(
            "lines"); // first place, the same on the next page, claimed amount, serial
        QTest::addColumn<QString>("label");
        QTest::newRow("inpatient") << 20 << QList{27, 29, 73, 75} << "1 국민공단";
        QTest::newRow("inpatient on aid") << 30 << QList{27, 27, 77, 79} << "1 의료보호";
        QTest::newRow("outpatient") << 17 << QList{31, 31, 75, 77} << "1 직장조합 정율";
        QTest::newRow("outpatient on aid") << 37 << QList{29, 29, 77, 79} << "1 의료보호";
    }
    void everyPageHas84Lines()
    {
        QFETCH(int, ClaimClassCode);
        QFETCH(QList<int>, lines);
        QFETCH(QString, label);
        MasterClinic clinic;
        PrintCatcher printer;
        clinic.store(clinic.claim("1", ClaimClassCode), fees(32));
        print(clinic, false, 100); // the serial has no say in where it goes
        const Printed page =
            ClaimClass::isInpatient(ClaimClassCode) ? Printed(printer.raw.at(0).text) : outpatients();
        QCOMPARE(page.lines.size(), 168);
        QCOMPARE(page.words(24) == "0 최초입원일:20030428", ClaimClass::isInpatient(ClaimClassCode));
        QCOMPARE(page(lines[0], 35), "6. 이학요법료");
        QCOMPARE(page(lines[0] + 32, 35), "MM132     가나다라마바사아자차x     1000   0.5     2    1000");
        QCOMPARE(page(84 + lines[1], 38), "---------------------소계" + QString("32000").rightJustified(30));
        QCOMPARE(page(lines[2], 23), "      7000");
        QCOMPARE(page(lines[3]) + page(84 + lines[3]), "    100-1    100-2");
        QCOMPARE(page(lines[3] + 2, 20).trimmed(), label);
    }

    void outpatientsShareOneFile()
    {
        MasterClinic clinic;
        clinic.setup.setSetup(Setting::DeductionCode, "87654321");
        MasterHead head = clinic.claim("1");
        head.Rec_TuYak = "3,3";
        head.Rec_Jumin = "8001011000008";
        head.Rec_He(2) = 1;
        head.Rec_I(2) = 10130;
        clinic.store(head, fees(31), {"J06.9", "S93.4||20030510"});
        clinic.store(clinic.claim("2"), {"01|01|1|2|AA154|A|초진|100|1|1|100",
                                         "77|01|1|2|X|X|낯선 항|5|1|1|5", "MO|01|||||메모"});
        const std::tuple<const char *, bool, QString, QString> cases[] = {{"", false, "4", "2200"},
                                                                          {"YES", true, "6", ""}};
        for (const auto &[summed, isDeduction, days, insurer] : cases) {
            clinic.setup.setSetup(Setting::MedicineDaysSummed, summed);
            print(clinic, isDeduction);
            const Printed page = outpatients();
            QCOMPARE(page.lines.size(), 168);
            QCOMPARE(page(11, 13, 74).trimmed(), insurer);
            QCOMPARE(page.lines[10].mid(74),
                     QByteArray("\x1bW\1") + (isDeduction ? "87654321" : "12345678") + "\x1bW" + '\0');
            QCOMPARE(page(20, 51), " J 0 6  9 " + QString(22, ' ') + " 0 3 0 5 0 3       " + days);
            QCOMPARE(page(21, 83, 94), " 0 3 0 5 1 0");
            QCOMPARE(page(23, 99), QString("O").rightJustified(13));
            QCOMPARE(page(26, 20), "3  3");
            QCOMPARE(page(31, 9, 32), "    1    10130          ");
            QCOMPARE(page(77), "    1");
            QCOMPARE((QStringList{page.words(118), page.words(119), page.words(120), page.words(121),
                                  page.words(122)}),
                     (QStringList{"X 낯선 항 5 1 1 5", "---------------------소계 5", "11. < 추가메모 >",
                                  "메모", ""}));
        }
        outpatients().keep("claims-paper-outpatient");
    }

    void aDeadPrinterIsToldOnce()
    {
        MasterClinic clinic;
        PrintCatcher printer;
        printer.portIsDead = true;
        for (const int code : {20, 27, 30}) clinic.store(clinic.claim(QString::number(code), code));
        QCOMPARE(failureOf([&] { print(clinic); }), "Printer Check!");
        QCOMPARE(clinic.run.skipped,
                 (QStringList{"20 환자20 (출력되지 않음: 7,000원)", "30 환자30 (출력되지 않음: 7,000원)"}));
        QCOMPARE(outpatients().lines.size(), 84);

        PrintStatementText(carClaim(clinic.setup, 77), 1);
        QCOMPARE(clinic.prompts.texts(), QStringList{"Printer Check!"});
    }

    void aCarInsurersOutpatient()
    {
        MasterClinic clinic;
        PrintCatcher printer;
        PrintStatementText(carClaim(clinic.setup, 77), 7);
        const Printed page(printer.raw.at(0).text);
        QCOMPARE(page.lines.size(), 84);
        for (int line = 23; line <= 80; ++line) QCOMPARE(page.lines[line - 1].size(), 96);
        QCOMPARE(page(14), "목뼈의 염좌 및 긴장 S13.4   ");
        QCOMPARE(page(12, 45, 51), "05     ");
        QCOMPARE(page(16, 39).trimmed(), "2003-04-03 ~ 2003-05-07");
        QCOMPARE(page(18), "         3" + QString("0").rightJustified(19) + QString("0").rightJustified(10));
        QCOMPARE(page.words(24), "3 21000 3 재진 7000 1 3 21000");
        QCOMPARE(page(27, 67), "     80    0.5       3     120");
        QCOMPARE((QStringList{page.words(29), page.words(30), page.words(31), page.words(35), page.words(72),
                              page.words(78), page.words(80)}),
                 (QStringList{"13. < 추가메모 >", "메모", "", "3 110 220", "500", "21950", "7"}));
        page.keep("claims-paper-car");
    }

    void aCarInsurersInpatientOverTwoPages()
    {
        MasterClinic clinic;
        clinic.setup.setSetup(Setting::StatementMargin, "5");
        StoredStatement stored = carClaim(clinic.setup, 70);
        stored.claim.lines.insert(0, 54, stored.claim.lines.value(0)); // the next heading takes line 80
        const Printed page(composeCarStatement(stored, 7));
        QCOMPARE(page.lines.size(), 168);
        QCOMPARE(page(17, 5 + 54, 5 + 54), "0");
        QCOMPARE(page(20), "        35");
        QCOMPARE(page.words(80), "7-1 3. 투약 및 처방전료");
        QCOMPARE((QStringList{page.words(84 + 11).left(3), page.words(84 + 23), page.words(84 + 24),
                              page.words(84 + 80)}),
                 (QStringList{"홍길동", "약 80 0.5 3 120", "처방전", "7-2"}));
    }
};

QTEST_MAIN(TestPaperStatements)
#include "paperstatements.moc"
