#include "claims/files/edistatement.h"

#include "claims/files/edilayouts.h"
#include "foundation/codes.h"
#include "platform/bytetext.h"
#include "platform/rounding.h"

#include <QSet>

// Categories of the statement. In the two consultations amount II counts those at night and on holidays.
enum { FirstVisits = 2, ReturnVisits = 3, Ct = 34, Mri = 35 };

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
    const auto given = [](int number, int usual) { return number >= 1 ? number : usual; };
    const qsizetype dot = diagnosis.code.indexOf('.');

    FileRecord part(Edi::diagnosis);
    part.set("상병분류기호", dot < 0 ? diagnosis.code : QString(diagnosis.code).remove(dot, 1));
    part.set("특정기호", diagnosis.specialCode);
    part.set("상해외인분류기호", diagnosis.cause);
    part.set("수술여부", diagnosis.surgery == 1 ? 9 : 0);
    part.set("진료과목", QString::asprintf("%02d", given(diagnosis.department, claim.setup.Dept())));
    part.set("당월진료개시일", hasOwnDate ? diagnosis.started : statement.startDate(claim.month));
    part.set("입원경로구분",
             statement.isInpatient() ? 10 * given(diagnosis.arrival, 3) + given(diagnosis.admission, 2) : 32);
    part.set("진료결과", given(diagnosis.outcome, 5));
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
    QString marks(31, '0');
    for (const int day : statement.visitDays) marks[day - 1] = '9';
    record.set("내원일", marks);

    record.set("초진회수", head.Rec_He(FirstVisits));
    record.set("초진야간공휴회수", head.Rec_II(FirstVisits));
    record.set("재진회수", head.Rec_He(ReturnVisits));
    record.set("재진야간공휴회수", head.Rec_II(ReturnVisits));
    record.set("원외처방전발행회수",
               double(std::count_if(statement.prescribed.begin(), statement.prescribed.end(),
                                    [](const PrescribedDrug &drug) { return drug.line == 1; })));
}

static void setAmounts(FileRecord &record, const LoadedStatement &statement)
{
    const MasterHead &head = statement.head;
    const ClaimAmounts amounts = statement.amounts();
    const bool isPercentage = statement.isInpatient() || head.Rec_YulYek == ShareKind::Percentage ||
                              head.Rec_YulYek == ShareKind::PercentagePart;
    record.set("정율&정액구분", isPercentage ? 9 : 0);
    record.set("소계1", roundHalfEven(head.Rec_So(1)));
    record.set("소계2", roundHalfEven(head.Rec_So(2)));
    record.set("가산율", head.Rec_Ga);
    record.set("가산금", roundHalfEven(head.Rec_PGa));
    record.set("총진료비", amounts.Tot);
    record.set("본인일부부담금", amounts.Bu);
    record.set("청구액", amounts.Cho);
    record.set("공상등구별",
               head.Rec_Nae_Bun == InsuranceClass::DutyOut || head.Rec_Nae_Bun == InsuranceClass::DutyIn);
    record.set("CT총액", head.Rec_I(Ct) + roundHalfUp(head.Rec_II(Ct) * (100 + head.Rec_Ga) / 100));
    record.set("MRI총액", head.Rec_I(Mri) + head.Rec_II(Mri));

    if (ClaimClass::insurer(head.Rec_JoHap_Bun) != ClaimClass::MedicalAid)
        return record.set("서식번호", statement.isInpatient() ? "H020" : "H021");
    const double fromFunds = amounts.Jang + amounts.Dae;
    record.set("서식번호", statement.isInpatient() ? "H030" : "H031");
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
    const MasterHead &head = statement.head;
    FileRecord record(Edi::general);
    record.set("보험자기호", head.Rec_Johap);
    record.set("의료보험증번호", head.Rec_Boho_Sung);
    record.set("피보험자성명", head.Rec_Pnm);
    record.set("수진자성명", head.Rec_Nm);
    record.set("주민등록번호", head.Rec_Jumin);
    for (int n = 1; n <= statement.diagnoses.size(); ++n)
        record.set("상병내역", n, diagnosisOf(statement, n, claim));
    record.set("마취전문의자격번호", statement.anaesthetist[1]);
    record.set("마취전문의주민번호", statement.anaesthetist[2]);
    record.set("마취전문의성명", statement.anaesthetist[3]);
    record.set("청구번호", claim.month + claim.numberText());
    setDays(record, statement, claim);
    setAmounts(record, statement);
    setEarlierClaim(record, statement, claim.kind);
    return record;
}

// ---- lines

// The subtotals of the file, each with the categories of the statement that it sums.
static const struct {
    QString hang;
    int mok;
    QList<int> categories;
} subtotals[] = {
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
    {"C", 1, {Ct}},
    {"M", 1, {Mri}},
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

static FileRecord entryOf(const LoadedLine &line)
{
    // Places 6 to 8 of a fee's code name its surcharges; without any they are left out.
    const bool isPlainFee = line.codeKind == "1" && line.claimCode.mid(5, 3).remove('0').trimmed().isEmpty();
    FileRecord entry(Edi::entry, line.codeKind.toInt() ? EntryForm::Coded : EntryForm::Amounts);
    entry.set("항", line.hang);
    entry.set("목", filedMok(line));
    entry.set("코드구분", line.codeKind);
    entry.set("연합코드", isPlainFee ? line.claimCode.left(5) : line.claimCode);
    entry.set("I,II구분", line.priceKind);
    entry.set("약가", line.unitPrice);
    entry.set("일일투여량", line.dose);
    entry.set("총투여일수", line.days);
    entry.set("금액", line.amount);
    if (line.date.startsWith("L/"))
        entry.set("검사의뢰일", "20" + line.date.mid(2));
    else
        entry.set("투여실시일자", line.date);
    if (line.hang == "09" && filedMok(line) == 2) {
        entry.set("수탁기관구분", "L");
        entry.set("수탁기관기호", line.laboratory);
    }
    entry.set("예외구분", exceptionOf(line));
    return entry;
}

// Each subtotal, and behind it the lines that it stands for.
static QList<FileRecord> entriesOf(const LoadedStatement &statement, LongRun &run)
{
    QList<FileRecord> entries;
    QSet<const LoadedLine *> filed;
    for (const auto &[hang, mok, categories] : subtotals) {
        double materials = 0, procedures = 0;
        for (const int category : categories) {
            materials += qMax<double>(0, statement.head.Rec_I(category));
            if (category > ReturnVisits) procedures += qMax<double>(0, statement.head.Rec_II(category));
        }
        if (materials == 0 && procedures == 0) continue;
        FileRecord &subtotal = entries.emplace_back(Edi::entry);
        subtotal.set("항", hang);
        subtotal.set("목", mok);
        subtotal.set("금액(I)", materials);
        subtotal.set("금액(II)", procedures);
        for (const LoadedLine &line : statement.lines) {
            if (line.hang != hang || filedMok(line) != mok || line.claimCode.isEmpty()) continue;
            entries += entryOf(line);
            filed += &line;
        }
    }
    for (const LoadedLine &line : statement.lines)
        if (line.amount > 0 && !filed.contains(&line))
            run.skip(unclaimedNote(statement.title(), "내역 없이 소계에만 든 " + line.name, line.amount));
    return entries;
}

// At least one, also without entries. The last one has no claim number.
static QList<FileRecord> lineRecords(const QList<FileRecord> &entries, const EdiClaim &claim)
{
    QList<FileRecord> records{FileRecord(Edi::lines)};
    const int places = Edi::lines.field("진료내역").count;
    for (int i = 0; i < entries.size(); ++i) {
        if (i > 0 && i % places == 0) {
            records.last().set("청구번호", claim.month + claim.numberText());
            records.emplace_back(Edi::lines);
        }
        records.last().set("진료내역", i % places + 1, entries[i]);
    }
    return records;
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
    if (memos.isEmpty()) return {};
    FileRecord record(Edi::memo);
    record.set("메모구분", Edi::memoMark);
    for (int n = 1; n <= memos.size(); ++n)
        if (n <= Edi::memo.field("메모").count)
            record.set("메모", n, memos[n - 1]);
        else
            run.skip(QString("%1 (자리가 없어 빠진 메모: %2)").arg(statement.title(), memos[n - 1]));
    return {record};
}

QList<FileRecord> BuildEdiStatement(const LoadedStatement &statement, const EdiClaim &claim, LongRun &run)
{
    QList<FileRecord> records{generalRecord(statement, claim)};
    records += lineRecords(entriesOf(statement, run), claim);
    for (const PrescribedDrug &drug : statement.prescribed) records += prescriptionRecord(drug);
    records += memoRecords(statement, run);

    for (int n = 1; n <= records.size(); ++n) {
        FileRecord &record = records[n - 1];
        record.set("요양기관기호", claim.setup.Setup(Setting::InstitutionCode));
        record.set("일련번호", statement.serial);
        record.set("확장번호", n);
        record.set("next확장번호", n < records.size() ? n + 1 : 999);
    }
    return records;
}
