#include "claims/files/edistatement.h"

#include "claims/files/edilayouts.h"
#include "claims/files/statementrecords.h"
#include "foundation/codes.h"
#include "platform/bytetext.h"
#include "platform/rounding.h"

static bool says(const EdiClaim &claim, Setting setting, const char *word)
{
    return claim.setup.Setup(setting).toUpper() == word;
}

// ---- the general record

static FileRecord diagnosisOf(const LoadedStatement &statement, int n, const EdiClaim &claim)
{
    const DiagnosisLine &diagnosis = statement.diagnoses[n - 1];
    const bool hasOwnDate =
        !statement.isInpatient() && (n > 1 || claim.setup.isOn(Setting::ClaimDiagnosisOwnDate)) &&
        diagnosis.started.size() == 8 && statement.visitDays.contains(diagnosis.started.right(2).toInt());
    FileRecord part = diagnosisRecord(Edi::diagnosis, diagnosis, claim.setup);
    part.set("수술여부", diagnosis.surgery == 1 ? 9 : 0);
    part.set("당월진료개시일", hasOwnDate ? diagnosis.started : statement.startDate(claim.month));
    part.set("입원경로구분", statement.isInpatient() ? admissionRoute(diagnosis) : 32);
    return part;
}

static void setDays(FileRecord &record, const LoadedStatement &statement, const EdiClaim &claim)
{
    const MasterHead &head = statement.head;
    if (statement.isInpatient()) {
        const int stayed = int(leadingNumber(head.Rec_StayDays));
        record.set("입,내원일수", stayed);
        record.set("당월진료기간",
                   qMax(stayed, statement.medicationDays(!says(claim, Setting::MedicineDaysSummed, "NO"))));
    } else {
        record.set("입,내원일수", head.Rec_Visits);
        record.set("당월진료기간", says(claim, Setting::PeriodIsVisitDays, "YES")
                                       ? int(statement.visitDays.size())
                                       : int(head.Rec_CareDays));
    }
    record.set("원외처방전발행회수",
               double(std::count_if(statement.prescribed.begin(), statement.prescribed.end(),
                                    [](const PrescribedDrug &drug) { return drug.line == 1; })));
}

static void setAmounts(FileRecord &record, const LoadedStatement &statement)
{
    const MasterHead &head = statement.head;
    const ClaimAmounts amounts = statement.amounts();
    record.set("CT총액", head.Rec_I(StatementCategory::Ct) +
                             roundHalfUp(head.Rec_II(StatementCategory::Ct) * (100 + head.Rec_Ga) / 100));
    record.set("서식번호", formNumber(statement));

    if (!statement.isAid()) return;
    const double fromFunds = amounts.Jang + amounts.Dae;
    record.set("의료보호종별구분", fromFunds <= 0            ? QString::number(head.Rec_Jong)
                                   : statement.isInpatient() ? "06"
                                                             : "08");
    record.set("대불금또는장애인기금", fromFunds);
}

static void setEarlierClaim(FileRecord &record, const LoadedStatement &statement, int kind)
{
    if (kind == ClaimKind::Regular) return;
    if (kind != ClaimKind::Omitted) record.set("청구구분코드", kind);
    record.set("접수번호", statement.reference[3]);
    record.set("명세서번호", statement.reference[4]);
    if (kind == ClaimKind::Supplementary) record.set("사유코드", statement.reference[5]);
}

static FileRecord generalRecord(const LoadedStatement &statement, const EdiClaim &claim)
{
    FileRecord record = generalRecordOf(Edi::general, statement);
    for (int n = 1; n <= statement.diagnoses.size(); ++n)
        record.set("상병내역", n, diagnosisOf(statement, n, claim));
    record.set("마취전문의주민번호", statement.anaesthetist[2]);
    record.set("마취전문의성명", statement.anaesthetist[3]);
    record.set("청구번호", claim.month + claim.numberText());
    setDays(record, statement, claim);
    setAmounts(record, statement);
    setEarlierClaim(record, statement, claim.kind);
    return record;
}

// ---- lines

static const QList<FiledSubtotal> subtotals{
    {"01", 1, {2}},
    {"01", 2, {3}},
    {"01", 3, {4, 5, 6}}, // consultation
    {"02", 1, {7}},
    {"02", 2, {8}},
    {"02", 3, {9}},
    {"02", 4, {10}},
    {"02", 99, {11, 12, 13, 33}}, // ward
    {"03", 1, {14}},
    {"03", 2, {15}},
    {"03", 3, {16}},                 // medicine
    {"04", 1, {17, 18, 19, 20, 21}}, // injections
    {"05", 1, {22}},
    {"06", 1, {23}},
    {"07", 1, {24}}, // anaesthesia, physiotherapy, psychotherapy
    {"08", 1, {25, 26}},
    {"08", 2, {27}},
    {"08", 3, {28}}, // treatment and surgery, transfusion, casts
    {"09", 1, {29}},
    {"09", 2, {30}}, // tests
    {"10", 1, {31}},
    {"10", 2, {32}},
    {"C", 1, {34}},
    {"M", 1, {35}},
};

// The file has one sub-item for all injections, and one for the rarer ward fees.
static int filedMok(const LoadedLine &line)
{
    const int mok = line.mok.toInt();
    return line.hang == "04" ? 1 : line.hang == "02" && mok > 4 ? 99 : mok;
}

// Why the clinic gave a drug itself, by the mark of its line.
static QString exceptionOf(const LoadedLine &line)
{
    static const QHash<QString, QString> exceptions{
        {"1", "01"}, {"2", "11"}, {"3", "13"}, {"4", "15"}, {"5", "17"}, {"6", "19"}, {"7", "21"},
        {"8", "23"}, {"9", "25"}, {"A", "27"}, {"B", "29"}, {"C", "41"}, {"D", "43"}, {"E", "45"},
        {"F", "52"}, {"G", "52"}, {"H", "55"}, {"I", "57"}, {"J", "61"}, {"K", "52"}, {"Z", "99"}};
    static const QStringList withDrugs{"03", "04", "05", "08", "09"};
    return withDrugs.contains(line.hang) ? exceptions.value(line.mark) : QString();
}

static bool standsUnder(const LoadedLine &line, const FiledSubtotal &subtotal)
{
    return line.hang == subtotal.hang && filedMok(line) == subtotal.mok;
}

static void completeEntry(FileRecord &entry, const LoadedLine &line)
{
    if (line.date.startsWith("L/"))
        entry.set("검사의뢰일", "20" + line.date.mid(2));
    else
        entry.set("투여실시일자", line.date);
    if (line.hang == "09" && filedMok(line) == 2) {
        entry.set("수탁기관구분", "L");
        entry.set("수탁기관기호", line.laboratory);
    }
    entry.set("예외구분", exceptionOf(line));
}

// ---- prescriptions and memos

static FileRecord prescriptionRecord(const PrescribedDrug &drug)
{
    FileRecord record(Edi::prescription);
    record.set("처방전구분", Edi::prescriptionMark);
    record.set("처방전교부번호", drug.ymd + drug.number);
    record.set("처방일수", drug.prescriptionDays);
    record.set("줄번호", drug.line);
    record.set("코드구분", drug.codeKind);
    record.set("연합코드", drug.claimCode);
    record.set("1회투약량", drug.dose);
    record.set("1일투여횟수", drug.times);
    record.set("총투약일수", drug.days);
    return record;
}

static QList<FileRecord> memoRecords(const LoadedStatement &statement, LongRun &run)
{
    const QStringList memos = statement.memos() + statement.paidByPatient;
    return memoRecordsOf(Edi::memo, memos, Edi::memo.field("메모").count, statement, run);
}

// By these the insurer finds the returned claim that a supplementary one replaces.
static void nameMissingReference(const LoadedStatement &statement, LongRun &run)
{
    static const QMap<int, QString> fields{{3, "접수번호"}, {4, "명세서번호"}, {5, "사유코드"}};
    QStringList missing;
    for (const auto &[item, field] : fields.asKeyValueRange())
        if (statement.reference.value(item).isEmpty()) missing += field;
    if (missing.isEmpty()) return;
    run.skip(QString("%1 (보완청구에 빠진 항목: %2)").arg(statement.title(), missing.join(", ")));
}

QList<FileRecord> BuildEdiStatement(const LoadedStatement &statement, const EdiClaim &claim, LongRun &run)
{
    if (claim.kind == ClaimKind::Supplementary) nameMissingReference(statement, run);
    QList<FileRecord> records{generalRecord(statement, claim)};
    records += lineRecordsOf(Edi::lines, {subtotals, standsUnder, completeEntry}, statement, run);
    for (qsizetype i = 1; i < records.size() - 1; ++i) // the last one has no claim number
        records[i].set("청구번호", claim.month + claim.numberText());
    for (const PrescribedDrug &drug : statement.prescribed) records += prescriptionRecord(drug);
    records += memoRecords(statement, run);
    chainRecords(records, statement, claim.setup);
    return records;
}
