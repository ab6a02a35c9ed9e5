#include "claims/files/statementrecords.h"

#include "claims/files/edilayouts.h"
#include "platform/rounding.h"

#include <QSet>

// ---- the general record

static void setVisits(FileRecord &record, const LoadedStatement &statement)
{
    const MasterHead &head = statement.head;
    QString marks(31, '0');
    for (const int day : statement.visitDays) marks[day - 1] = '9';
    record.set("내원일", marks);

    record.set("초진회수", head.Rec_He(StatementCategory::FirstVisit));
    record.set("초진야간공휴회수", head.Rec_II(StatementCategory::FirstVisit));
    record.set("재진회수", head.Rec_He(StatementCategory::ReturnVisit));
    record.set("재진야간공휴회수", head.Rec_II(StatementCategory::ReturnVisit));
}

static void setSums(FileRecord &record, const LoadedStatement &statement)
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
    record.set("공상등구별", statement.isPublicDuty());
    record.set("MRI총액", head.Rec_I(StatementCategory::Mri) + head.Rec_II(StatementCategory::Mri));
}

FileRecord generalRecordOf(const RecordLayout &layout, const LoadedStatement &statement)
{
    const MasterHead &head = statement.head;
    FileRecord record(layout);
    record.set("보험자기호", head.Rec_Johap);
    record.set("의료보험증번호", head.Rec_Boho_Sung);
    record.set("피보험자성명", head.Rec_Pnm);
    record.set("수진자성명", head.Rec_Nm);
    record.set("주민등록번호", head.Rec_Jumin);
    record.set("마취전문의자격번호", statement.anaesthetist[1]);
    setVisits(record, statement);
    setSums(record, statement);
    return record;
}

QString formNumber(const LoadedStatement &statement)
{
    return QString(statement.isAid() ? "H03" : "H02") + (statement.isInpatient() ? '0' : '1');
}

static int given(int number, int usual) { return number >= 1 ? number : usual; }

FileRecord diagnosisRecord(const RecordLayout &layout, const DiagnosisLine &diagnosis,
                           const Class_Setup &setup)
{
    const qsizetype dot = diagnosis.code.indexOf('.');
    FileRecord part(layout);
    part.set("상병분류기호", dot < 0 ? diagnosis.code : QString(diagnosis.code).remove(dot, 1));
    part.set("특정기호", diagnosis.specialCode);
    part.set("상해외인분류기호", diagnosis.cause);
    part.set("진료과목",
             QString::asprintf("%02d", (diagnosis.department ? diagnosis.department : setup.Dept()).code()));
    part.set("진료결과", given(diagnosis.outcome, 5));
    return part;
}

int admissionRoute(const DiagnosisLine &diagnosis)
{
    return 10 * given(diagnosis.arrival, 3) + given(diagnosis.admission, 2);
}

// ---- lines

static FileRecord entryOf(const RecordLayout &layout, const LoadedLine &line, const FiledSubtotal &subtotal)
{
    // Places 6 to 8 of a fee's code name its surcharges; without any they are left out.
    const bool isPlainFee = line.codeKind == "1" && line.claimCode.mid(5, 3).remove('0').trimmed().isEmpty();
    FileRecord entry(layout, line.codeKind.toInt() ? EntryForm::Coded : EntryForm::Amounts);
    entry.set("항", subtotal.hang);
    entry.set("목", subtotal.mok);
    entry.set("코드구분", line.codeKind);
    entry.set("연합코드", isPlainFee ? line.claimCode.left(5) : line.claimCode);
    entry.set("I,II구분", line.priceKind);
    entry.set("약가", line.unitPrice);
    entry.set("일일투여량", line.dose);
    entry.set("총투여일수", line.days);
    entry.set("금액", line.amount);
    return entry;
}

static QList<FileRecord> entriesOf(const RecordLayout &layout, const EntryRules &rules,
                                   const LoadedStatement &statement, LongRun &run)
{
    QList<FileRecord> entries;
    QSet<const LoadedLine *> filed;
    for (const FiledSubtotal &subtotal : rules.subtotals) {
        double materials = 0, procedures = 0;
        for (const int category : subtotal.categories) {
            materials += qMax<double>(0, statement.head.Rec_I(category));
            if (category > StatementCategory::ReturnVisit)
                procedures += qMax<double>(0, statement.head.Rec_II(category));
        }
        if (materials == 0 && procedures == 0) continue;
        FileRecord &sums = entries.emplace_back(layout);
        sums.set("항", subtotal.hang);
        sums.set("목", subtotal.mok);
        sums.set("금액(I)", materials);
        sums.set("금액(II)", procedures);
        for (const LoadedLine &line : statement.lines) {
            if (line.claimCode.isEmpty() || !rules.standsUnder(line, subtotal)) continue;
            rules.complete(entries.emplace_back(entryOf(layout, line, subtotal)), line);
            filed += &line;
        }
    }
    for (const LoadedLine &line : statement.lines)
        if (line.amount > 0 && !filed.contains(&line))
            run.skip(unclaimedNote(statement.title(), "내역 없이 소계에만 든 " + line.name, line.amount));
    return entries;
}

QList<FileRecord> lineRecordsOf(const RecordLayout &layout, const EntryRules &rules,
                                const LoadedStatement &statement, LongRun &run)
{
    const RecordField &places = layout.field("진료내역");
    const QList<FileRecord> entries = entriesOf(*places.part, rules, statement, run);
    QList<FileRecord> records{FileRecord(layout)};
    for (int i = 0; i < entries.size(); ++i) {
        if (i > 0 && i % places.count == 0) records.emplace_back(layout);
        records.last().set("진료내역", i % places.count + 1, entries[i]);
    }
    return records;
}

// ---- the rest

QList<FileRecord> memoRecordsOf(const RecordLayout &layout, const QStringList &memos, int most,
                                const LoadedStatement &statement, LongRun &run)
{
    const int places = layout.field("메모").count;
    QList<FileRecord> records;
    for (int i = 0; i < memos.size() && i < most; ++i) {
        if (i % places == 0) records.emplace_back(layout).set("메모구분", Edi::memoMark);
        records.last().set("메모", i % places + 1, memos[i]);
    }
    for (const QString &memo : memos.mid(most))
        run.skip(QString("%1 (자리가 없어 빠진 메모: %2)").arg(statement.title(), memo));
    return records;
}

void chainRecords(QList<FileRecord> &records, const LoadedStatement &statement, const Class_Setup &setup)
{
    const QString none(records.first().layout().field("next확장번호").width, '9');
    for (int n = 1; n <= records.size(); ++n) {
        FileRecord &record = records[n - 1];
        record.set("요양기관기호", setup.Setup(Setting::InstitutionCode));
        record.set("일련번호", statement.serial);
        record.set("확장번호", n);
        record.set("next확장번호", n < records.size() ? QString::number(n + 1) : none);
    }
}

void nameLosses(const FileRecord &record, const QString &whose, LongRun &run)
{
    for (const QString &number : record.lost())
        run.skip(QString("%1 (칸보다 길어 잘림: %2)").arg(whose, number));
}

QString claimantName(const Class_Setup &setup)
{
    const QString &claimant = setup.Setup(Setting::Claimant);
    return claimant.isEmpty() ? setup.Setup(Setting::DoctorName) : claimant;
}

QString claimWriterId(const Class_Setup &setup)
{
    const QString &id = setup.Setup(Setting::ClaimWriterId);
    return id.size() == 13 ? id : id.left(6) + id.mid(7, 7);
}
