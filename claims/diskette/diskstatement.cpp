#include "claims/diskette/diskstatement.h"

#include "claims/files/edilayouts.h"
#include "claims/files/statementrecords.h"
#include "fee/claimcodes.h"
#include "foundation/codes.h"
#include "platform/bytetext.h"
#include "platform/clock.h"

static int insurerKind(int insurer) { return QList{0, 1, 4, 5}.value(insurer); }
static QString claimNumber(const EdiClaim &claim) { return claim.month.mid(2) + claim.numberText(); }

// ---- the general record

static FileRecord diagnosisOf(const LoadedStatement &statement, int n, const EdiClaim &claim)
{
    const DiagnosisLine &diagnosis = statement.diagnoses[n - 1];
    const QString start = statement.startDate(claim.month), &own = diagnosis.started;
    const bool beganLater =
        statement.isInpatient() ? own > start : statement.visitDays.contains(own.right(2).toInt());

    FileRecord part = diagnosisRecord(OldEdi::diagnosis, diagnosis, claim.setup);
    part.set("상병구분", qMax(0, diagnosis.kind));
    part.set("수술여부", statement.head.Rec_ChoJe != 0 && (n == 1 || diagnosis.surgery == 1) ? 9 : 0);
    part.set("당월진료개시일", (n > 1 && own.size() == 8 && beganLater ? own : start).mid(2));
    if (statement.isInpatient()) part.set("입원경로구분", admissionRoute(diagnosis));
    return part;
}

static void setMedicalAid(FileRecord &record, const LoadedStatement &statement)
{
    const MasterHead &head = statement.head;
    record.set("의료보호종별구분", head.Rec_Jong);
    record.set("관계", head.Rec_Relationship);
    record.set("성별", head.Rec_Jumin->mid(6, 1));
    record.set("대불금또는장애인기금", statement.amounts().Jang + statement.amounts().Dae);
}

static FileRecord generalRecord(const LoadedStatement &statement, const EdiClaim &claim,
                                const RecordLayout &layout)
{
    const MasterHead &head = statement.head;
    FileRecord record = generalRecordOf(layout, statement);
    record.set("보험자종별구분", insurerKind(ClaimClass::insurer(head.Rec_JoHap_Bun)));
    record.set("한글코드구분", "A");
    for (int n = 1; n <= statement.diagnoses.size() && n <= layout.field("상병내역").count; ++n)
        record.set("상병내역", n, diagnosisOf(statement, n, claim));
    record.set("입,내원일수", head.Rec_Visits);
    record.set("당월진료기간", statement.treatmentDays(claim.setup));
    if (statement.isPublicDuty()) record.set("정율&정액구분", "0");
    record.set("청구매체구분", "3");
    record.set("소명자료유무", leadingNumber(head.Rec_Outsourced));
    record.set("CT총액", head.Rec_I(StatementCategory::Ct) + head.Rec_II(StatementCategory::Ct));
    record.set("병록번호", head.Rec_Code);
    if (statement.isAid()) setMedicalAid(record, statement);
    if (layout.has("서식번호")) {
        record.set("서식번호", formNumber(statement));
        record.set("청구번호", claimNumber(claim));
        record.set("마취전문의주민번호", statement.anaesthetist[2]);
    }
    return record;
}

// ---- lines

// clang-format off
static const QList<FiledSubtotal> subtotals{
    {"01", 1, {2}}, {"01", 2, {3}}, {"01", 3, {4, 5, 6}},
    {"02", 1, {7}}, {"02", 2, {8}}, {"02", 3, {9}}, {"02", 4, {10}}, {"02", 5, {11}}, {"02", 99, {12, 13, 33}},
    {"03", 1, {14}}, {"03", 2, {15}}, {"03", 3, {16}},
    {"04", 1, {17}}, {"04", 2, {18}}, {"04", 3, {19}}, {"04", 4, {20}}, {"04", 5, {21}},
    {"05", 1, {22}}, {"06", 1, {23}}, {"07", 1, {24}},
    {"08", 1, {25, 26}}, {"08", 2, {27}}, {"08", 3, {28}},
    {"09", 1, {29, 30}}, {"10", 1, {31}}, {"10", 2, {32}}, {"C", 1, {34}}, {"M", 1, {35}},
};
// clang-format on

static void completeEntry(FileRecord &entry, const LoadedLine &line)
{
    entry.set("투여실시일자", line.date.right(6));
    entry.set("수탁기관구분", line.outsourced);
}

static QList<FileRecord> lineRecords(const LoadedStatement &statement, const EdiClaim &claim,
                                     const RecordLayout &layout, LongRun &run)
{
    const auto isCounted = [&](const LoadedLine &line, const FiledSubtotal &subtotal) {
        return subtotal.categories.contains(HangMokToRow(line.hang, line.mok, statement.head.Rec_Nae_Bun));
    };
    QList<FileRecord> records = lineRecordsOf(layout, {subtotals, isCounted, completeEntry}, statement, run);
    for (qsizetype i = 0; layout.has("청구번호") && i < records.size() - 1; ++i) // the last one has none
        records[i].set("청구번호", claimNumber(claim));
    return records;
}

QList<FileRecord> BuildDiskStatement(const LoadedStatement &statement, int otherSerial, const EdiClaim &claim,
                                     const StatementLayouts &layouts, LongRun &run)
{
    QList<FileRecord> records{generalRecord(statement, claim, layouts.general)};
    records.first().set("당월분리청구명세서일련번호", otherSerial);
    records += lineRecords(statement, claim, layouts.lines, run);
    for (const FileRecord &memos : memoRecordsOf(layouts.memo, statement.memos(), 27, statement, run))
        records.emplace_back(memos).set("한글코드구분", "A");
    chainRecords(records, statement, claim.setup);
    for (FileRecord &record : records) {
        record.set("서식", statement.isInpatient() ? "02" : "03");
        nameLosses(record, statement.title(), run);
    }
    return records;
}

// ---- the header

static void setTotals(FileRecord &header, int n, const DiskTotals &totals, bool alsoEmpty)
{
    if (!totals.count && !alsoEmpty) return;
    FileRecord part(OldEdi::totals);
    part.set("진료형태구분", n);
    part.set("청구건수", totals.count);
    part.set("총진료비", totals.won.Tot);
    part.set("본인일부부담금", totals.won.Bu);
    part.set("청구액", totals.won.Cho);
    part.set("장애인기금", totals.won.Jang + totals.won.Dae);
    header.set("청구내역", n, part);
}

static void setOldEdi(FileRecord &header, int insurer, const EdiClaim &claim)
{
    const bool isAid = insurer == ClaimClass::MedicalAid;
    header.set("수신기관", insurer == ClaimClass::Corporation ? "2" : "1");
    header.set("서식번호", isAid ? "H011" : "H010");
    header.set("청구번호", claimNumber(claim));
    if (isAid && claim.setup.optionNumber(Setting::InstitutionKind) == InstitutionKind::OtherClinic)
        header.set("의료보호진료구분", "2");
    if (claim.kind == ClaimKind::Additional) header.set("청구구분", "2");
}

FileRecord BuildDiskHeader(int insurer, const DiskTotals &inpatients, const DiskTotals &outpatients,
                           const EdiClaim &claim, const RecordLayout &layout)
{
    const Class_Setup &setup = claim.setup;
    const bool isOldEdi = layout.has("청구번호");
    FileRecord header(layout);
    header.set("요양기관기호", setup.Setup(Setting::InstitutionCode));
    header.set("서식", "01");
    header.set("No", "A1");
    header.set("보험자종별구분", insurerKind(insurer));
    header.set("청구일자", Clock::ymd().mid(2));
    header.set("진료년월", claim.month.mid(2));
    DiskTotals all{inpatients.count + outpatients.count, inpatients.won};
    all.won += outpatients.won;
    setTotals(header, 1, all, isOldEdi);
    setTotals(header, 2, inpatients, isOldEdi);
    setTotals(header, 3, outpatients, isOldEdi);
    header.set("한글구분코드", "A");
    header.set("요양기관명칭", setup.Setup(Setting::ClinicName));
    header.set("작성자주민번호", claimWriterId(setup));
    header.set("청구인", claimantName(setup));
    header.set("작성자", setup.Setup(Setting::ClaimWriter));
    header.set("코드체계구분", "A");
    header.set("의료보호진료구분", insurer == ClaimClass::MedicalAid);
    header.set("청구구분", claim.kind == ClaimKind::Supplementary);
    header.set("청구매체구분", "3");
    if (isOldEdi) setOldEdi(header, insurer, claim);
    return header;
}
