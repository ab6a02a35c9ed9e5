#include "claims/diskette/diskformats.h"
#include "claims/diskette/diskrun.h"
#include "claims/diskette/diskstatement.h"
#include "claims/files/claimfolder.h"
#include "claims/files/tests/masterclinic.h"

#include <QTest>

struct DiskClinic : MasterClinic {
    void write(const QList<ClaimRow> &claims, DiskPaperClaim::Mode mode = DiskPaperClaim::Diskette)
    {
        DiskPaperClaimRun({mode, setup, month, kind, false, 7}, claims, run);
    }
    QStringList names() const { return namesIn(Setting::DiskClaimFolder); }
    QList<QByteArray> records(const QString &name) const
    {
        const QByteArray content = readClaimFile(folder(Setting::DiskClaimFolder) + '/' + name);
        QList<QByteArray> records;
        for (int first = 0; first < content.size(); first += 512) records += content.mid(first, 512);
        return records;
    }
};

class TestDiskFiles : public QObject
{
    Q_OBJECT

private slots:
    void digitsHaveTheirOwnRules()
    {
        const StatementLayouts &disk = diskLayouts();
        for (const RecordLayout *layout : {&disk.header, &disk.general, &disk.lines, &disk.memo})
            QCOMPARE(layout->length(), 512);
        const RecordLayout *entry = disk.lines.field("진료내역").part;
        const std::tuple<const RecordLayout *, QString, QString, QString> cases[] = {
            {entry, "일일투여량", "1.5", "0001500"},
            {entry, "일일투여량", "2.1256", "0002125"},
            {entry, "일일투여량", "0.333", "0000330"},
            {entry, "일일투여량", "0.995", "0001000"},
            {entry, "약가", "12.75", "000000127"},
            {&disk.general, "주민등록번호", "0501013", "0501013000000"},
            {&disk.general, "보험자기호", "12345", "00012345"},
            {&disk.general, "보험자기호", "", ""}};
        for (const auto &[layout, name, value, written] : cases) {
            FileRecord record(*layout, EntryForm::Coded);
            record.set(name, value);
            QCOMPARE(record.text(name), written);
        }
    }

    void aLineFollowsTheCategoryThatCountsIt()
    {
        DiskClinic clinic;
        MasterHead head = clinic.claim("1", 31, 40);
        head.Rec_Jumin = "8001012000008";
        head.Rec_Jong = 2;
        head.Rec_Jang = 300;
        head.Rec_Dae = 20;
        head.Rec_ChoJe = 9;
        head.Rec_Ga = 15;
        head.Rec_II(33) = head.Rec_II(13) = head.Rec_II(18) = head.Rec_II(30) = head.Rec_II(34) =
            head.Rec_I(14) = 100;
        QStringList lines{"02|05|1|2|AJ001000|A|a|100|1|1|100",          "02|07|1|2|Y2100000|B|b|100|1|1|100",
                          "03|01|3|1|A11|C|c|100|0.333|3|100",           "04|02|1|2|KK020010|D|d|100|1|1|100",
                          "09|02|1|2|C7290000|E|e|100|1|1|100|L/030502", "C|01|1|2|HA401000|F|f|100|1|1|100"};
        for (int n = 1; n <= 28; ++n) lines += "MO|01|||||메모" + QString::number(n);
        clinic.store(head, lines, {"J069", "S93.4||20030502", "Q99.99"});
        clinic.write(clinic.candidates());

        const QList<QByteArray> records = clinic.records("0305.C_0");
        QStringList chain, entries;
        for (const QByteArray &record : records) chain += at(record, 11, 28) + '>' + record.right(2);
        QCOMPARE(chain.join(' ').remove("123456780000"),
                 "000001>00 101002>02 102002>03 103002>04 104002>05 105002>06 106002>99");
        for (int i = 0; i < 12; ++i)
            entries += at(records[2 + i / 9], 35 + i % 9 * 52, 48 + i % 9 * 52).trimmed();
        QCOMPARE(entries.join(','), "02990,02991AJ001,02991Y2100,03010,03013A11,04020,04021KK020010,09010,"
                                    "09011C7290,C 010,C 011HA401,000");
        QCOMPARE(at(records[1], 97, 144), "J069      0901030428 325S934      0001030502 325");
        QCOMPARE(at(records[1], 357, 392), "000001000000000"
                                           "0  020020000032000000");
        QCOMPARE(at(records[6], 29, 30) + at(records[6], 451, 502).trimmed(), "*A메모27");
        QCOMPARE(at(records[0], 107, 196), "0200001000001000000000030000000007000"
                                           "00000320" +
                                               QString(45, '0'));
        QCOMPARE(clinic.run.skipped, (QStringList{"1 환자1 (병명자료에 없어 빠진 상병: Q99.99)",
                                                  "1 환자1 (자리가 없어 빠진 메모: 메모28)"}));
    }

    void aPatientsStatementsNameEachOther()
    {
        DiskClinic clinic;
        clinic.kind = ClaimKind::Additional;
        for (const MasterHead &head : {clinic.claim("1", 20, 40), clinic.claim("0"), clinic.claim("1"),
                                       clinic.claim("2", 27, 21), clinic.claim("2", 27, 22)})
            clinic.store(head);
        clinic.write(clinic.candidates());
        const FiledClaim claim = diskFormat().read(clinic.folder(Setting::DiskClaimFolder), {"ad0305.B_0"});
        QStringList pairs;
        for (const FiledStatement &statement : claim.statements)
            pairs += at(statement.records[0], 23, 23) + at(statement.records[0], 392, 392) +
                     at(statement.records.value(1), 23, 25);
        QCOMPARE(pairs.join(' '), "12102 10102 21202 34302 43402");
        QCOMPARE(at(claim.header, 509, 510), "03");
    }

    void aFullDisketteEndsBetweenStatements()
    {
        DiskClinic clinic;
        clinic.store(clinic.claim("1"), {"MO|01|||||메모"});
        const QList<ClaimRow> one = clinic.candidates();
        clinic.write(QList<ClaimRow>(668, one.first()));
        QCOMPARE(clinic.records("0305.B_0").size(), 2002);
        QCOMPARE(clinic.records("0305.B_1").size(), 3);
        QCOMPARE(at(clinic.records("0305.B_I")[0], 11, 12), "02");

        // A run that can't be made leaves them, the next one replaces them.
        const QStringList all = clinic.names();
        QCOMPARE(failureOf([&] { clinic.write({}); }), "청구할 명세서가 없습니다.");
        const QString folder = clinic.setup.Setup(Setting::DiskClaimFolder);
        for (const char *wrong : {"", "C:\\nowhere"}) {
            clinic.setup.setSetup(Setting::DiskClaimFolder, wrong);
            QVERIFY(failureOf([&] { clinic.write(one); }).contains("41"));
        }
        clinic.setup.setSetup(Setting::DiskClaimFolder, folder);
        QCOMPARE(clinic.names(), all);
        clinic.write(one);
        QCOMPARE(clinic.names(), (QStringList{"0305.B_0", "0305.B_I"}));
    }

    void theOldEdiFileIsReadByItsViewer()
    {
        DiskClinic clinic;
        MasterHead head = clinic.claim("1", 36);
        head.Rec_I(2) = 100;
        clinic.store(head, {"01|01|1|2|AA154000|A|a|100|1|1|100", "MO|01|||||메모"});
        clinic.store(clinic.claim("2", 17));
        clinic.store(clinic.claim("3", 30));
        clinic.write(clinic.candidates(), DiskPaperClaim::OldEdi);
        QCOMPARE(clinic.namesIn(Setting::EdiFolder),
                 (QStringList{"0305.A_0", "0305.C_0", "03050007.A00", "03050008.C00"}));
        QCOMPARE(clinic.namesIn(Setting::EdiSendFolder), (QStringList{"12345678.A00", "12345678.C00"}));
        QCOMPARE(ProposeEdiClaimNo(clinic.setup, clinic.month), "0009");

        const FiledClaim claim = oldEdiFormat().read(clinic.folder(Setting::EdiFolder), {"03050008.C00"});
        QCOMPARE(at(claim.header, 26, 43), "101H011A1030500085");
        QCOMPARE(claim.statements.size(), 2); // the inpatient's, and the outpatient's with the same number
        QCOMPARE(at(claim.statements.last().records[0], 992, 1003), "H03103050008");
        StatementSheets sheets;
        oldEdiFormat().showStatement(claim.statements.last().records, {"", ""}, sheets);
        QCOMPARE((QStringList{sheets.diagnoses.text(1, 1), sheets.lines.text(2, 5), sheets.lines.text(3, 4)}),
                 (QStringList{"J069", "AA154", "메모"}));
    }
};

QTEST_MAIN(TestDiskFiles)
#include "diskfiles.moc"
