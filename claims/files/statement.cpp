#include "claims/files/statement.h"

#include "fee/month/claimrecord.h"
#include "fee/month/runpace.h"
#include "fee/month/workingcopies.h"
#include "foundation/codes.h"
#include "foundation/records/masters.h"
#include "platform/bytetext.h"
#include "platform/rounding.h"
#include "visit/saving/prescription.h"

QString chartCopy(const Class_Setup &setup, const QString &month)
{
    return workingPath(setup, monthPath("ch", month));
}

QStringList prescriptionMonths(const Class_Setup &setup, const QString &yymm)
{
    QStringList months{yymm};
    for (Rows row = Database(setup.Path_DayAsk + yymm)
                        .rows("select distinct substr(tt2, 3, 4) from {ask_head} where length(tt2) = 8");
         row.next();)
        months += row.text(0);
    months.removeDuplicates();
    return months;
}

QString insurerKindName(int insurer)
{
    return QStringList{"직장조합", "국민공단", "의료보호"}.value(insurer - 1);
}

void requireMaster(const Class_Setup &setup, const QString &month, int kind)
{
    if (!databaseExists(workingMasterPath(setup, month, kind)))
        throw Failure("마스터 화일을 작성하신적이 없습니다.");
}

std::optional<ClaimPeriod> periodOf(const MasterHead &head)
{
    const bool isPublicDuty = head.Rec_JoHap_Bun == 14 || head.Rec_JoHap_Bun == 24;
    if (!isPublicDuty && !ClaimClass::isInpatient(head.Rec_JoHap_Bun)) return {};
    const ClaimPeriod period = isPublicDuty ? ClaimPeriod{head.Rec_FirstVisit, head.Rec_Ymd}
                                            : ClaimPeriod{head.Rec_NaeWon->left(8), head.Rec_NaeWon->mid(9)};
    return period.from.size() == 8 ? std::optional(period) : std::nullopt;
}

// ---- what follows from a statement

bool LoadedStatement::isPublicDuty() const
{
    return head.Rec_Nae_Bun == InsuranceClass::DutyOut || head.Rec_Nae_Bun == InsuranceClass::DutyIn;
}

QString LoadedStatement::startDate(const QString &month) const
{
    const QString &first = head.Rec_FirstVisit;
    if (isInpatient() && first.size() == 6) return "20" + first;
    if (periodOf(head) && first.size() == 8) return first;
    return month + QString::asprintf("%02d", visitDays.value(0));
}

int LoadedStatement::medicationDays(bool summed) const
{
    int count = 0, day = 0, firstUncovered = 0;
    for (const QString &text : head.Rec_TuYak->split(',')) {
        const int given = qMax(0, text.toInt()), end = ++day + given;
        count += summed ? given : qMax(0, end - qMax(day, firstUncovered));
        firstUncovered = qMax(firstUncovered, end);
    }
    return count;
}

int LoadedStatement::treatmentDays(const Class_Setup &setup) const
{
    const bool summed = setup.Setup(Setting::MedicineDaysSummed).toUpper() == "YES";
    return qMax(int(visitDays.size()), medicationDays(summed));
}

QStringList LoadedStatement::memos() const
{
    QStringList memos;
    for (const LoadedLine &line : lines)
        if (line.hang == "MO") memos += line.name;
    for (qsizetype i = 0; i < diagnoses.size(); ++i)
        if (i >= 6 || diagnoses[i].name.contains('(')) memos += diagnoses[i].name;
    return memos;
}

ClaimAmounts LoadedStatement::amounts() const
{
    return {roundHalfEven(head.Rec_Tot), roundHalfEven(head.Rec_Bu), roundHalfEven(head.Rec_Cho),
            roundHalfEven(head.Rec_Jang), roundHalfEven(head.Rec_Dae)};
}

// ---- lines

static LoadedLine lineOf(const MasterLines &row, int n)
{
    return {row.Rec_Hang(n),
            row.Rec_Mok(n),
            row.Rec_Gu(n),
            row.Rec_III(n),
            row.Rec_YCode(n),
            row.Rec_MCode(n),
            row.Rec_Mem(n),
            leadingNumber(row.Rec_DanGa(n)),
            leadingNumber(row.Rec_Dose(n)),
            leadingNumber(row.Rec_Days(n)),
            leadingNumber(row.Rec_Price(n)),
            row.Rec_Date(n),
            row.Rec_SuTak(n),
            row.Rec_Mark(n)};
}

// The master keeps lines apart by their names too; a statement shows no names.
static void addLine(LoadedStatement &statement, const LoadedLine &line)
{
    if (line.hang == "MA" || line.hang == "ME") {
        (line.hang == "MA" ? statement.anaesthetist : statement.reference)[line.mok.toInt()] = line.name;
        return;
    }
    const auto identity = [](const LoadedLine &of) {
        return std::tie(of.unitPrice, of.dose, of.claimCode, of.orderCode, of.mark, of.date);
    };
    for (LoadedLine &earlier : statement.lines) {
        if (line.hang == "MO" || line.hang == "J." || identity(earlier) != identity(line)) continue;
        earlier.days += line.days;
        earlier.amount = roundHalfEven(earlier.dose * earlier.days * earlier.unitPrice);
        return;
    }
    statement.lines += line;
}

// ---- prescriptions

namespace
{
struct StoredDrug {
    PrescribedDrug drug;
    QString visited; // YYYYMMDD: the prescription may be dated to another day
    QString orderCode;
    bool ofPeriod; // prescribed to a ward patient or on public duty
};
} // namespace

static int codeKindOf(int modifier, const QString &month)
{
    if (month < "200010" || modifier < 1 || modifier > 6) return 3;
    return modifier > 4 ? modifier + 2 : modifier;
}

// "F,란소프라졸캡슐  ,1,1,14(20260206)"
static QString paidByPatientMemo(const PrescribedDrug &drug)
{
    const QString rest =
        QString(",%1,%2,%3(%4)")
            .arg(decimalText(drug.dose), decimalText(drug.times), decimalText(drug.days), drug.ymd);
    const int room = qMax(0, 35 - 2 - int(rest.size()));
    const QString name = cutBytes(drug.name.mid(drug.name.contains("부담100") ? 7 : 0), room);
    return "F," + name + QString(room - ByteLen(name), ' ') + rest;
}

static void addDrug(LoadedStatement &statement, const StoredDrug &stored)
{
    PrescribedDrug drug = stored.drug;
    if (stored.orderCode.endsWith('*') && drug.ymd >= "20020701")
        statement.paidByPatient += paidByPatientMemo(drug);
    if (masterCode(stored.orderCode) != stored.orderCode) return; // with a mark it isn't the insurer's to pay
    if (!statement.prescribed.isEmpty()) {
        const PrescribedDrug &above = statement.prescribed.last();
        if (above.ymd == drug.ymd && above.number == drug.number) {
            drug.line = above.line + 1;
            drug.prescriptionDays = above.prescriptionDays;
        }
    }
    statement.prescribed += drug;
}

// ---- loading

namespace
{
class StatementLoader
{
public:
    StatementLoader(const Class_Setup &setup, const QString &month, int kind, LongRun &run)
        : setup_(setup), month_(month), run_(run), master_(workingMasterPath(setup, month, kind)),
          diseases_(workingPath(setup, "dis")), items_(workingPath(setup, "medi"))
    {
        if (databaseExists(chartCopy(setup, month))) chart_.emplace(chartCopy(setup, month));
    }

    // Valid until the next one is loaded. None when it is left out.
    const LoadedStatement *load(const ClaimRow &claim)
    {
        statement_ = {};
        statement_.serial = claim.number;
        const bool isThere = statement_.head.load(master_, {claim.key()});
        if (!isThere || statement_.head.Rec_NaeWon->isEmpty()) {
            run_.skip(unclaimedNote(claim.title(), isThere ? "내원일자 없음" : "마스터화일에 없음",
                                    claim.amounts.Cho));
            return nullptr;
        }
        loadVisitDays();
        loadLines();
        loadDiagnoses();
        if (month_ >= firstMonthWithPrescriptions && month_ + "01" >= setup_.Setup(Setting::SeparationFrom))
            loadPrescriptions();
        return &statement_;
    }

private:
    void loadVisitDays()
    {
        if (statement_.isInpatient()) return;
        QList<int> listed;
        for (const QString &day : statement_.head.Rec_NaeWon->split(',')) listed += day.toInt();
        for (int day = 1; day <= 31; ++day)
            if (listed.contains(day)) statement_.visitDays += day;
    }

    void loadLines()
    {
        for (int row = 1; lines_.load(master_, {MasterLines::key(statement_.head.Rec_Key, row)}); ++row)
            for (int n = 1; n <= MasterLines::lines; ++n)
                if (!lines_.Rec_Hang(n)->isEmpty()) addLine(statement_, lineOf(lines_, n));
        for (LoadedLine &line : statement_.lines)
            if (line.hang == "09" && line.mok.toInt() == 2 && !line.orderCode.isEmpty())
                line.laboratory = FindLabInstitutionCode(line.orderCode);
    }

    // A test that goes to another laboratory than the usual one has that one's code for a unit.
    QString FindLabInstitutionCode(const QString &orderCode) const
    {
        Rows row = items_.rows("select Unit from {medi} where Code = ?", {orderCode});
        const QString unit = row.next() ? row.text(0).trimmed() : QString();
        return unit.size() == 8 && leadingNumber(unit) > 10'000'000 ? unit
                                                                    : setup_.Setup(Setting::OutsideLabCode);
    }

    void loadDiagnoses()
    {
        const MasterHead &head = statement_.head;
        Diagnoses ofTheMonth;
        const QString key = head.Rec_Code.text() + '^' + AskClassCode(head.Rec_Nae_Bun, head.Rec_TukYe);
        if (chart_ && diagnoses_.load(*chart_, {key})) ofTheMonth.load(diagnoses_);
        for (DiagnosisLine diagnosis : ofTheMonth.lines())
            if (classify(diagnosis))
                statement_.diagnoses += diagnosis;
            else
                run_.skip(
                    QString("%1 (병명자료에 없어 빠진 상병: %2)").arg(statement_.title(), diagnosis.code));
        if (statement_.diagnoses.isEmpty())
            run_.skip(unclaimedNote(statement_.title(), "상병 없이 청구됨", head.Rec_Cho));

        // The flat part of a split month is claimed for what its visits were about.
        if (head.Rec_YulYek == ShareKind::FlatPart || head.Rec_YulYek == ShareKind::FlatPart + 1)
            std::stable_partition(statement_.diagnoses.begin(), statement_.diagnoses.end(),
                                  [](const DiagnosisLine &diagnosis) { return diagnosis.fixedAmount; });
        // The clinic's own code and the classification's may both stand in the chart.
        QSet<std::pair<QString, QString>> named;
        statement_.diagnoses.removeIf([&](const DiagnosisLine &diagnosis) {
            const qsizetype before = named.size();
            named.insert({diagnosis.code, diagnosis.name});
            return named.size() == before;
        });
    }

    // Gives it the code and the Korean name of the classification. False when that doesn't know it.
    bool classify(DiagnosisLine &diagnosis) const
    {
        Class_Disease known;
        if (!known.loadStored(diseases_, masterCode(diagnosis.code))) return false;
        const bool own = setup_.isOn(Setting::ClaimOwnDiseaseCodes) && !known.Rec_MyCode->isEmpty();
        diagnosis.code = own ? known.Rec_MyCode : known.Rec_Code;
        const qsizetype site = diagnosis.name.startsWith('(') ? diagnosis.name.indexOf(')') + 1 : 0;
        diagnosis.name = (diagnosis.name.left(site) + known.Rec_Nmk.text()).left(50);
        if (setup_.isOn(Setting::ClaimOwnDepartment)) diagnosis.department = setup_.Dept();
        return true;
    }

    void loadPrescriptions()
    {
        const std::optional<ClaimPeriod> period = periodOf(statement_.head);
        const auto belongs = [&](const StoredDrug &stored) {
            const QString &ymd = stored.visited;
            return period ? stored.ofPeriod && ymd >= period->from && ymd <= period->to
                          : statement_.visitDays.contains(ymd.right(2).toInt());
        };
        const ClaimPeriod months = period.value_or(ClaimPeriod{month_ + "01", month_ + "01"});
        for (const QString &yymm : monthPaths({}, months.from, months.to))
            for (const StoredDrug &stored : drugsOf(yymm).value(statement_.head.Rec_Code->toUpper()))
                if (belongs(stored)) addDrug(statement_, stored);
    }

    // Of the month's visits, by chart number. Prescriptions have no index for that, so each month is read
    // once, whole.
    using Drugs = QHash<QString, QList<StoredDrug>>;
    const Drugs &drugsOf(const QString &yymm)
    {
        if (months_.contains(yymm)) return months_[yymm];
        Drugs &drugs = months_[yymm];
        for (const QString &dated : prescriptionMonths(setup_, yymm))
            readDrugs(workingPath(setup_, "ps" + dated), yymm, drugs);
        return drugs;
    }

    void readDrugs(const QString &copy, const QString &yymm, Drugs &drugs) const
    {
        if (!databaseExists(copy)) return;
        using Line = PrescriptionLine;
        Line line;
        for (Rows row = Database(copy).rows(
                 "select line.*, ifnull(nullif(trim(head.tt2), ''), line.Ymd) as visited from {psslip} line"
                 " left join {pshead} head on head.Ymd = line.Ymd and head.Seq = line.Seq"
                 " where substr(visited, 3, 4) = ? order by line.Ymd, line.Seq, line.mday desc, line.rowno",
                 {yymm});
             row.next();) {
            line.load(row);
            const float itemClass = line.Rec_Br(Line::Class);
            const bool isClaimed = itemClass >= int(ItemClass::OralDrug) &&
                                   itemClass <= int(ItemClass::OtherInjection) &&
                                   !line.Rec_YCode->isEmpty() && line.Rec_YCode != "비급여";
            if (!isClaimed || line.Rec_Tn(Line::Outside) == 0) continue;
            const PrescribedDrug drug{line.Rec_Ymd,
                                      line.Rec_Seq,
                                      line.Rec_YCode,
                                      line.Rec_Nm,
                                      codeKindOf(int(line.Rec_Br(Line::Modifier)), month_),
                                      line.Rec_Dose,
                                      line.Rec_Times,
                                      line.Rec_Days,
                                      1,
                                      line.Rec_Days};
            drugs[line.Rec_ChtNo->toUpper()].append(
                {drug, row.text("visited"), line.Rec_Tt(Line::OrderCode), line.Rec_Tn(Line::Insurance) == 5});
        }
    }

    const Class_Setup &setup_;
    const QString month_;
    LongRun &run_;
    const Database master_, diseases_, items_;
    std::optional<Database> chart_;
    QHash<QString, Drugs> months_;
    MasterLines lines_;
    Class_ChtDisease diagnoses_;
    LoadedStatement statement_;
};
} // namespace

void forEachStatement(const Class_Setup &setup, const QString &month, int kind, const QList<ClaimRow> &claims,
                      LongRun &run, const std::function<void(const LoadedStatement &)> &take)
{
    const Reading reading;
    StatementLoader loader(setup, month, kind, run);
    RunPace pace(claims.size());
    qsizetype done = 0;
    for (; done < claims.size() && run.step(done, claims.size(), pace.after(done)); ++done)
        if (const LoadedStatement *statement = loader.load(claims[done])) take(*statement);
    run.step(done, claims.size());
    run.say({}); // at once: a message may follow
    for (const ClaimRow &left : claims.mid(done))
        run.skip(unclaimedNote(left.title(), "작업중단", left.amounts.Cho));
}
