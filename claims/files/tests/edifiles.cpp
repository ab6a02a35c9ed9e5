#include "claims/files/ediclient.h"
#include "claims/files/tests/masterclinic.h"
#include "foundation/records/list.h"

#include <QTest>

// The entries of line records, without the blanks behind them.
static QStringList entriesOf(const QList<QByteArray> &records)
{
    QStringList entries;
    for (const QByteArray &record : records)
        for (int first = 36; first < 2394 && record.size() == 2406; first += 262)
            if (record[first - 1] != ' ') entries += at(record, first, first + 261).trimmed();
    return entries;
}

// "001>002"
static QStringList chainOf(const QList<QByteArray> &records)
{
    QStringList links;
    for (const QByteArray &record : records.mid(1)) links += at(record, 24, 26) + '>' + record.right(3);
    return links;
}

static QStringList memosOf(const QByteArray &record)
{
    QStringList memos;
    for (int first = 36; first < 1786; first += 35) memos += at(record, first, first + 34).trimmed();
    memos.removeAll("");
    return memos;
}

class TestEdiFiles : public QObject
{
    Q_OBJECT

private slots:
    void candidatesAreNumberedWithinTheirFiles()
    {
        MasterClinic clinic;
        QCOMPARE(failureOf([&] { clinic.candidates(); }), "마스터 화일을 먼저 작성 하셔야 합니다.");
        for (const MasterHead &head :
             {clinic.claim("874"), clinic.claim("10331"), clinic.claim("5", 27, 21),
              clinic.claim("5", 27, 22), clinic.claim("6", 22), clinic.claim("7", 20, 40),
              clinic.claim("8", 17), clinic.claim("9", 36, 0)})
            clinic.store(head);
        const ClaimList list =
            *LoadClaimCandidates(clinic.setup, clinic.month, InsurerFilter::Inpatients, 0, clinic.run);
        QStringList rows;
        for (const ClaimRow &row : list.rows) rows += QString("%1:%2").arg(row.number).arg(row.chtNo);
        QCOMPARE(rows.join(' '), "1:8 1:7 1:6 2:10331 3:874 4:5 5:5 1:9");
        const ClaimTotals::Sum &sum = list.totals.of(ClaimTotals::Corporation, ClaimTotals::Outpatients);
        QCOMPARE((QList<double>{double(sum.claims), double(sum.persons), sum.amounts.Cho}),
                 (QList<double>{5, 4, 35000}));
        QCOMPARE(clinic.candidates(InsurerFilter::MedicalAid).size(), 1);

        // Old diagnoses must not be claimed.
        QFile::remove(Paths::database(clinic.setup.Path_Dis));
        QVERIFY(failureOf([&] { clinic.candidates(); }).contains("DIS"));
    }

    void everyGroupTakesANumber()
    {
        MasterClinic clinic;
        clinic.kind = ClaimKind::Supplementary;
        clinic.setup.setSetup(Setting::ClaimForm050, "YES");
        clinic.setup.setSetup(Setting::ClaimAgency, "A1234");
        for (const int ClaimClassCode : {17, 20, 22, 30, 32})
            clinic.store(
                clinic.claim(QString::number(ClaimClassCode), ClaimClassCode),
                {"ME|03|||||1234567", "ME|04|||||42", "ME|05|||||AB", "MA|01|||||7788", "MA|03|||||김마취"});
        replaceFile(clinic.folder(Setting::EdiFolder) + "/RE0305.B00", "of the older naming");
        replaceFile(clinic.folder(Setting::EdiSendFolder) + "/12345678.A02", "the last job");
        QCOMPARE(ProposeEdiClaimNo(clinic.setup, clinic.month), "0001");
        QVERIFY(failureOf([&] { clinic.write(9996); }).contains("9999"));

        const QStringList names{"re03050008.B01", "re03050009.B02", "re03050010.C01", "re03050011.C02"};
        QCOMPARE(clinic.write(7), names);
        QCOMPARE(clinic.namesIn(Setting::EdiFolder), names);
        QCOMPARE(ProposeEdiClaimNo(clinic.setup, clinic.month), "0012");
        QCOMPARE(ProposeEdiClaimNo(clinic.setup, "200306"), "0001");
        QCOMPARE(ProposeEdiClaimNo(Settings::at(2), clinic.month), "0001"); // another institution
        Settings::at(2).setSetup(Setting::InstitutionCode, "12345678");
        QCOMPARE(ProposeEdiClaimNo(Settings::at(2), clinic.month), "0012");
        // Without its numbers the institution still has its files.
        QVERIFY(QFile::remove(Paths::database(ClaimNumbersPath(clinic.setup))));
        QCOMPARE(ProposeEdiClaimNo(clinic.setup, clinic.month), "0012");
        QCOMPARE(clinic.run.skipped, QStringList{"17 환자17 (EDI 화일이 없는 연합회 청구: 7,000원)"});

        QStringList headers, generals;
        for (const QString &name : names) {
            const QList<QByteArray> records = clinic.records(name);
            headers += at(records[0], 1, 45);
            generals += at(records[1], 1059, 1072);
            QCOMPARE(rawLines(clinic.folder(Setting::EdiSendFolder) + "/12345678" + name.right(4)), records);
        }
        QCOMPARE(headers, (QStringList{"0500312003050008H0104111234567811200305000001",
                                       "0500312003050009H0104211234567811200305000001",
                                       "0500312003050010H0112111234567811200305000001",
                                       "0500312003050011H0111211234567811200305000001"}));
        QCOMPARE(generals,
                 (QStringList{"H0202003050008", "H0212003050009", "H0302003050010", "H0312003050011"}));
        const QList<QByteArray> records = clinic.records(names[1]);
        QCOMPARE(at(records[0], 209, 276),
                 "20260316김보기              박청구              850321201134500A1234");
        QCOMPARE(at(records[1], 888, 893) + at(records[1], 1073, 1112),
                 "7788  김마취                   1123456700042AB");
        // Without an amount there is still a line record, or the chain would break.
        QCOMPARE(chainOf(records), (QStringList{"001>002", "002>999"}));
        QCOMPARE(at(records[2], 11, 23), "1234567800001");

        QCOMPARE(clinic.namesIn(Setting::EdiSendFolder).size(), 5);
        QCOMPARE(clinic.job(), (QStringList{"EDI31234567", "NULL", "2003년05월분 보완청구명세서"}));
    }

    void aSupplementaryClaimWithoutItsEarlierNumberIsNamed()
    {
        MasterClinic clinic;
        clinic.kind = ClaimKind::Supplementary;
        clinic.store(clinic.claim("1"), {"ME|03|||||1234567", "ME|04|||||42", "ME|05|||||AB"});
        clinic.store(clinic.claim("2"), {"ME|04|||||42"});
        // Nothing was typed over the items' names.
        clinic.store(clinic.claim("3"),
                     {"ME|03|||||EDI 접수번호", "ME|04|||||EDI 명세서일련번호", "ME|05|||||EDI 사유코드"});
        clinic.write();
        QCOMPARE(clinic.run.skipped, (QStringList{"2 환자2 (보완청구에 빠진 항목: 접수번호, 사유코드)",
                                                  "3 환자3 (칸보다 길어 잘림: 접수번호 EDI 접수번호)",
                                                  "3 환자3 (칸보다 길어 잘림: 명세서번호 EDI 명세서일련번호)",
                                                  "3 환자3 (칸보다 길어 잘림: 사유코드 EDI 사유코드)"}));
        clinic.kind = ClaimKind::Omitted;
        clinic.store(clinic.claim("1"));
        clinic.write();
        QCOMPARE(clinic.run.skipped.size(), 4);
    }

    void linesFollowTheirSubtotals()
    {
        MasterClinic clinic;
        MasterHead head = clinic.claim("1");
        head.Rec_Ga = 15;
        head.Rec_I(13) = 100;
        head.Rec_I(33) = 200;
        head.Rec_I(18) = 468;
        head.Rec_II(17) = 1580;
        head.Rec_I(30) = 11088;
        head.Rec_II(34) = 1010;
        head.Rec_I(5) = 900;
        clinic.store(head,
                     {"01|04|1|1|AH200000|REFB|회송료|900|1|1|900", "02|07|1|1|AK100A00|W|무균|100|1|1|100",
                      "04|02|3|1|A12959511|PIRI|주사약|117|0.29|1|34||K",
                      "04|01|3|1|A12959511|PIRI|다른 이름|117|0.29|49|1663||K",
                      "04|03|1|2|KK010010||주사|1580|1|1|1580|20030510",
                      "09|02|1|1|C7290|TSH|갑상선|10080|1.1|1|11088|L/030503",
                      "09|02|1|1|C7300|CBC|보통 수탁|10|1|1|10", "09|02|1|1|C7301||코드 없음|10|1|1|10",
                      "C|01|1|2|HA401000|CTBR|두부 CT|1010|1|1|1010||K"});
        clinic.setup.setSetup(Setting::OutsideLabCode, "99999999");
        const QList<QByteArray> records = clinic.records(clinic.write().first());
        const QString none = "             ";
        QCOMPARE(entriesOf(records),
                 (QStringList{"01030" + none + "000000900          00000000",
                              "02990" + none + "000000300          00000000",
                              "02991AK100A00    1000001000000010000100000100",
                              "04010" + none + "000000468          00001580",
                              "04013A12959511   1000001170000002905000001696                         52",
                              "04011KK010010    200001580000001000010000158020030510",
                              "09020" + none + "000011088          00000000",
                              "09021C7290       1000100800000011000100011088        L2003050341234568",
                              "09021C7300       1000000100000010000100000010        L        99999999",
                              "09021C7301       1000000100000010000100000010        L",
                              "C 010" + none + "000000000          00001010",
                              "C 011HA401       2000010100000010000100001010"}));
        QCOMPARE(chainOf(records), (QStringList{"001>002", "002>003", "003>999"}));
        QCOMPARE(at(records[2], 2394, 2403) + at(records[3], 2394, 2403), "20030500070000000000");
        QCOMPARE(at(records[1], 1000, 1007), "00001162");
        QCOMPARE(clinic.run.skipped, QStringList{"1 환자1 (내역 없이 소계에만 든 회송료: 900원)"});
    }

    void diagnosesGetTheirCodesAndDates()
    {
        MasterClinic clinic;
        clinic.store(clinic.claim("1", 27, ShareKind::FlatPart), {"MO|01|||||명세서 메모"},
                     {"J069||20030510", "ZZZ.9", "S93.4+|(우측)Sprain|20030410", "PN||20030510|9",
                      "N10||20030504", "G20", "R51", "M54.5", "J18.9"});
        const QList<QByteArray> records = clinic.records(clinic.write().first());
        QStringList diagnoses;
        for (int first = 98; first < 98 + 4 * 26; first += 26) diagnoses += at(records[1], first, first + 25);
        QCOMPARE(diagnoses, (QStringList{"J189       00120030503 325", "J069       00120030510 325",
                                         "S934       00120030410 325", "N10        00120030503 325"}));
        QCOMPARE(memosOf(records.last()).mid(0, 2),
                 (QStringList{"명세서 메모", "(우측)발목의 염좌 및 긴장"}));
        QCOMPARE(memosOf(records.last()).size(), 3); // and the seventh
        QCOMPARE(at(records[1], 900, 931), "00900000090000000000000000000000");
        QCOMPARE(clinic.run.skipped, QStringList{"1 환자1 (병명자료에 없어 빠진 상병: ZZZ.9)"});
    }

    void prescriptionsOfTheVisitDays()
    {
        MasterClinic clinic;
        clinic.store(clinic.claim("1"));
        clinic.prescribe("1", "20030503", "00004", 1,
                         {"A|A1|짧은 약|0.29|3", "B|B1|긴 약|1|7|5", "C|C1|짧은 약|1|3", "D+|D1|비급여|1|9",
                          "E|비급여|코드 없음|1|9", "F*|F1|부담100%-란소프라졸캡슐 30mg|0.5|14",
                          "G*|비급여|코드 없음|1|9"});
        clinic.prescribe("1", "20030507", "00001", 1, {"H|H1|다른 명세서의 날|1|3"});
        clinic.prescribe("1", "20030510", "00012", 1, {"I|I1|다음 내원|2|5"});
        clinic.prescribe("2", "20030510", "00013", 1, {"J|J1|다른 환자|2|5"});
        const QList<QByteArray> records = clinic.records(clinic.write().first());
        QStringList drugs;
        for (const QByteArray &record : records.mid(3, 4)) drugs += at(record, 30, 78);
        QCOMPARE(drugs, (QStringList{"+     2003050300004007000017B1       000010003007",
                                     "+     2003050300004007000023A1       000002903003",
                                     "+     2003050300004007000033C1       000010003003",
                                     "+     2003051000012005000013I1       000020003005"}));
        QCOMPARE(chainOf(records).mid(5), (QStringList{"006>007", "007>999"}));
        QCOMPARE(at(records[1], 998, 999), "02");
        QCOMPARE(at(records.last(), 30, 30), "*");
        QCOMPARE(memosOf(records.last()), QStringList{"F,란소프라졸캡슐,0.5,3,14(20030503)"});
    }

    void aPrescriptionGoesWithItsVisitWhateverItsDate()
    {
        MasterClinic clinic;
        clinic.store(clinic.claim("1"));
        clinic.store(clinic.claim("2"));
        const auto prescribe = [&](const char *chtNo, const char *visited, const char *ymd,
                                   const char *number, const QStringList &drugs) {
            clinic.prescribe(chtNo, ymd, number, 1, drugs);
            clinic.dateOtherwise(chtNo, visited, ymd, number);
        };
        prescribe("1", "20030503", "20030512", "00007", {"A|A1|약|1|3", "B|B1|약|1|5"});
        prescribe("1", "20030510", "20030512", "00002", {"C|C1|약|1|4"});
        prescribe("2", "20030510", "20030602", "00001", {"D|D1|약|1|3"});
        prescribe("2", "20030509", "20030503", "00001", {"E|E1|다른 명세서의 약|1|3"});
        const QList<QByteArray> records = clinic.records(clinic.write().first());
        QStringList drugs, counts;
        for (const QByteArray &record : records) {
            if (at(record, 24, 26) == "001") counts += at(record, 998, 999);
            if (at(record, 30, 30) == "+") drugs += at(record, 36, 66);
        }
        QCOMPARE(drugs, (QStringList{"2003051200002004000013C1       ", "2003051200007005000013B1       ",
                                     "2003051200007005000023A1       ", "2003060200001003000013D1       "}));
        QCOMPARE(counts, (QStringList{"02", "01"}));
    }

    void aStayAndPublicDutyAreClaimedForTheirPeriod()
    {
        MasterClinic clinic;
        MasterHead stay = clinic.claim("1", 31, 40), duty = clinic.claim("2", 24, 40);
        stay.Rec_StayDays = "10";
        stay.Rec_TuYak = "7,0,0,0,7";
        stay.Rec_Jong = 2;
        stay.Rec_Jang = 1500.5;
        duty.Rec_Nae_Bun = InsuranceClass::DutyOut;
        duty.Rec_FirstVisit = "20030429";
        duty.Rec_NaeWon = "29,10";
        clinic.store(stay);
        clinic.store(duty);
        for (const QString chtNo : {"1", "2"}) {
            clinic.prescribe(chtNo, "20030420", "0000" + chtNo, 5, {"A|BEFORE|약|1|3"});
            clinic.prescribe(chtNo, "20030429", "0000" + chtNo, 5, {"A|APRIL|약|1|3"});
            clinic.prescribe(chtNo, "20030502", "0000" + chtNo, 1, {"A|INSURED|약|1|3"});
            clinic.prescribe(chtNo, "20030510", "0000" + chtNo, 5, {"A|MAY|약|1|3"});
        }
        for (const QString &name : clinic.write()) {
            const QList<QByteArray> records = clinic.records(name);
            QCOMPARE(records.size(), 5);
            QCOMPARE(at(records[3], 58, 66) + at(records[4], 58, 66), "APRIL    MAY      ");
        }
        QCOMPARE(filedVisits(clinic.setup, clinic.month),
                 (FiledVisits{{"200305401", 30008}, {"200305402", 20007}}));
        const QByteArray ofDuty = clinic.records("03050007.B02")[1],
                         ofStay = clinic.records("03050008.C01")[1];
        QCOMPARE(at(ofDuty, 112, 119) + at(ofDuty, 990, 990), "200304291");
        QCOMPARE(at(ofDuty, 900, 930), "0000000009000000000000000000900");
        QCOMPARE(at(ofStay, 112, 119), "20030428");
        QCOMPARE(at(ofStay, 894, 931), "010014" + QString(31, '0') + '9');
        QCOMPARE(at(ofStay, 1018, 1030), "06   00001500");

        clinic.setup.setSetup(Setting::MedicineDaysSummed, "no");
        clinic.write();
        QCOMPARE(at(clinic.records("03050008.C01")[1], 897, 899), "011");
    }

    void whatIsNotInTheFileIsNamed()
    {
        struct StoppedRun : LongRun {
            bool step(qsizetype done, qsizetype, const QString &) override { return done < 5; }
        } run;
        MasterClinic clinic;
        QList<MasterHead> heads;
        for (int n = 1; n <= 6; ++n) heads += clinic.claim(QString::number(n));
        heads[0].Rec_NaeWon = "";
        heads[2].Rec_He(3) = 112;
        heads[4].Rec_Boho_Sung = "1-123456789012";
        for (MasterHead &head : heads) {
            head.Rec_Bu = 3000.5;
            head.Rec_Cho = 6999.5;
            head.Rec_Jang = 1200;
            head.Rec_Dae = 30;
            clinic.store(head, {}, head.Rec_Code == "4" ? QStringList() : QStringList{"J06.9"});
        }
        const QList<ClaimRow> claims = clinic.candidates();
        Database(workingMasterPath(clinic.setup, clinic.month, 0), Database::Shared)
            .run("delete from {ask_head} where Code = '2'");

        const QStringList names = RunEdiClaims({clinic.setup, clinic.month, 0, 1}, claims, {}, run);
        QCOMPARE(
            run.skipped,
            (QStringList{"1 환자1 (내원일자 없음: 7,000원)", "2 환자2 (마스터화일에 없음: 7,000원)",
                         "3 환자3 (칸보다 길어 잘림: 재진회수 112)", "4 환자4 (상병 없이 청구됨: 7,000원)",
                         "5 환자5 (칸보다 길어 잘림: 의료보험증번호 1-123456789012)",
                         "6 환자6 (작업중단: 7,000원)"}));
        const QString sums = "000003"
                             "000000030000"
                             "000000009000"
                             "000000021000"
                             "000000003690";
        QCOMPARE(at(clinic.records(names.first())[0], 37, 144), sums + sums);
    }

    void aSendFolderWithOtherFilesIsNeverEmptied_data()
    {
        QTest::addColumn<QString>("folder");
        for (const char *folder : {"", "C:\\Nowhere", "C:\\", "c:", "C:\\Clinic", "c:\\clinic\\claims\\EDI\\",
                                   "C:\\Clinic\\Dental\\Claims\\Edi", "C:\\Clinic\\Claims\\Send\\.."})
            QTest::newRow(*folder ? folder : "blank") << folder;
    }
    void aSendFolderWithOtherFilesIsNeverEmptied()
    {
        QFETCH(QString, folder);
        MasterClinic clinic;
        clinic.store(clinic.claim("1"));
        const QString name = clinic.write(1).first();
        clinic.setup.setSetup(Setting::EdiSendFolder, folder);
        QVERIFY(failureOf([&] { clinic.write(2); }).startsWith("설정 268"));
        QVERIFY(failureOf([&] {
                    convertEdiFile(clinic.setup, {name, clinic.month, 0});
                }).startsWith("설정 268"));
        QCOMPARE(clinic.namesIn(Setting::EdiFolder), QStringList{name});
    }

    void theLastJobStaysUntilThereIsANewOne()
    {
        MasterClinic clinic;
        replaceFile(clinic.folder(Setting::EdiSendFolder) + "/medlog.enc", "the last job");
        QCOMPARE(failureOf([&] {
                     RunEdiClaims({clinic.setup, clinic.month, 0, 1}, {}, {}, clinic.run);
                 }),
                 "마스터 화일을 작성하신적이 없습니다.");
        QVERIFY(failureOf([&] {
                    convertEdiFile(clinic.setup, {"03050001.B02", clinic.month, 0});
                }).contains("03050001.B02"));
        clinic.store(clinic.claim("1", 17));
        QCOMPARE(clinic.write(), QStringList());

        clinic.store(clinic.claim("2"));
        QDir(clinic.folder(Setting::EdiFolder)).mkdir("03050008.B02"); // so that it can't be written
        QVERIFY(failureOf([&] { clinic.write(); }).contains("03050008.B02"));
        QCOMPARE(clinic.job(), QStringList{"the last job"});
    }
};

QTEST_GUILESS_MAIN(TestEdiFiles)
#include "edifiles.moc"
