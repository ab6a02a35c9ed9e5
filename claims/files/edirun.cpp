#include "claims/files/edirun.h"

#include "claims/files/candidates.h"
#include "claims/files/claimfolder.h"
#include "claims/files/ediclient.h"
#include "claims/files/edilayouts.h"
#include "claims/files/statementrecords.h"
#include "fee/month/workingcopies.h"
#include "foundation/codes.h"
#include "foundation/records/list.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/paths.h"

#include <QSet>
#include <map>

// ---- claim numbers

static QString numbersPath(const Class_Setup &setup)
{
    if (setup.Path_List.size() < 4) throw Failure("설정 28에 경로를 확인하세요");
    const QString path = ClaimNumbersPath(setup);
    if (!databaseExists(path)) copyDatabase(setup.Path_List, path);
    return path;
}

static int lastNumber(const Class_Setup &setup, const QString &month)
{
    Rows last =
        Database(numbersPath(setup)).rows("select max(Code) from {list} where Ymd = ?", {month.mid(2)});
    return last.next() ? last.text(0).toInt() : 0;
}

// Of the files that are kept: the numbers that were written down may be lost, or those of an older backup.
static int lastFile(const Class_Setup &setup, const QString &month)
{
    int last = 0;
    for (int kind = 0; kind < ClaimKind::texts().size(); ++kind) {
        const QString stem = ediFileStem(month, kind);
        for (const QString &name : claimFilesIn(setup.Setup(Setting::EdiFolder), stem + "????.???"))
            last = std::max(last, name.mid(stem.size(), 4).toInt());
    }
    return last;
}

// The insurer knows a claim by institution, month and number, whichever department it comes from.
QString ProposeEdiClaimNo(const Class_Setup &setup, const QString &month)
{
    int last = std::max(lastNumber(setup, month), lastFile(setup, month));
    for (int k = 1; k <= Settings::count(); ++k) {
        const Class_Setup &other = Settings::at(k);
        if (other.Setup(Setting::InstitutionCode) == setup.Setup(Setting::InstitutionCode))
            last = std::max({last, lastNumber(other, month), lastFile(other, month)});
    }
    return QString::asprintf("%04d", last + 1);
}

void RecordEdiClaimNo(const EdiClaim &first, int count, const FiledVisits &visits)
{
    const Database numbers(numbersPath(first.setup), Database::Shared);
    Transaction step(numbers);
    if (first.isProposed && ProposeEdiClaimNo(first.setup, first.month) != first.numberText())
        throw Failure(QString("청구번호 %1번은 그 사이에 다른 청구에 사용되었습니다. 다시 작성하세요.")
                          .arg(first.numberText()));
    for (EdiClaim claim = first; claim.number < first.number + count; ++claim.number) {
        Class_List used;
        used.Rec_Ymd = claim.month.mid(2);
        used.Rec_Code = claim.numberText();
        used.Rec_Key = used.Rec_Ymd.text() + used.Rec_Code.text();
        used.store(numbers);
    }
    noteFiledVisits(numbers, first.month, visits);
    step.commit();
}

// ---- one file

namespace
{
// The statements of one insurer and care form.
class EdiGroup
{
public:
    EdiGroup(const EdiClaim &claim, int ClaimClassCode)
        : claim(claim), insurer_(ClaimClass::insurer(ClaimClassCode)),
          isInpatient_(ClaimClass::isInpatient(ClaimClassCode)), records_(emptyHeader().bytes() + "\r\n")
    {
    }

    const EdiClaim claim;
    FiledVisits visits;

    bool hasFile() const { return insurer_ == ClaimClass::Corporation || isAid(); }

    QString fileName() const
    {
        return ediFileStem(claim.month, claim.kind) + claim.numberText() + (isAid() ? ".C0" : ".B0") +
               careForm();
    }

    void add(const LoadedStatement &statement, LongRun &run)
    {
        if (!hasFile())
            return run.skip(
                unclaimedNote(statement.title(), "EDI 화일이 없는 연합회 청구", statement.head.Rec_Cho));
        for (const FileRecord &record : BuildEdiStatement(statement, claim, run)) {
            nameLosses(record, statement.title(), run);
            records_.append(record.bytes()).append("\r\n");
        }
        ++count_;
        sums_ += statement.amounts();
        const int share = statement.head.Rec_YulYek;
        for (const int day : share < ShareKind::FirstStay ? statement.visitDays : QList{share})
            visits[filedVisit(claim.month, day, statement.head.Rec_Code)] =
                claimFile(claim.kind, insurer_, claim.number);
    }

    // The header is filled in where it stands: a month's records are too many to be copied behind it.
    QByteArray finish(const std::optional<DiffFeeFigures> &diffFee, LongRun &run)
    {
        FileRecord header = emptyHeader();
        setClaim(header);
        for (const QString all : {"", "계"}) {
            header.set("건수" + all, count_);
            header.set("요양급여비용총액" + all, sums_.Tot);
            header.set("본인일부부담금" + all, sums_.Bu);
            header.set("청구액" + all, sums_.Cho);
            header.set("장애인의료비" + all, sums_.Jang + sums_.Dae);
        }
        if (diffFee && !isAid() && !isInpatient_) {
            header.set("진료일수", diffFee->treatmentDays);
            header.set("의사수", diffFee->doctors);
            header.set("차등지수", diffFee->index);
            header.set("차등수가청구액", double(diffFee->claimed));
        }
        nameLosses(header, fileName(), run);
        return records_.replace(0, header.bytes().size(), header.bytes());
    }

private:
    bool isAid() const { return insurer_ == ClaimClass::MedicalAid; }
    QString careForm() const { return isInpatient_ ? "1" : "2"; }

    FileRecord emptyHeader() const
    {
        const bool is050 = claim.setup.isOn(Setting::ClaimForm050);
        FileRecord header(is050 ? Edi::header050 : Edi::header040);
        header.set("서식버전", is050 ? "050" : "040");
        if (is050) {
            header.set("명세서서식버젼", "031");
            header.set("대행청구단체", claim.setup.Setup(Setting::ClaimAgency));
        }
        return header;
    }

    void setClaim(FileRecord &header) const
    {
        const Class_Setup &setup = claim.setup;
        const bool isFirstLevel =
            !isInpatient_ && setup.optionNumber(Setting::InstitutionKind) == InstitutionKind::Clinic;
        header.set("청구번호", claim.month + claim.numberText());
        header.set("서식번호", isAid() ? "H011" : "H010");
        header.set("보험자종별", !isAid() ? "4" : isFirstLevel ? "1" : "2");
        header.set("진료형태", careForm());
        if (claim.kind == ClaimKind::Supplementary || claim.kind == ClaimKind::Additional)
            header.set("청구구분", claim.kind);
        header.set("요양기관기호", setup.Setup(Setting::InstitutionCode));
        header.set("수신기관", "1");
        header.set("진료구분", "1");
        header.set("진료년월", claim.month);
        header.set("청구일자", Clock::ymd());
        header.set("청구인성명", claimantName(setup));
        header.set("작성자성명", setup.Setup(Setting::ClaimWriter));
        header.set("작성자주민등록번호", claimWriterId(setup));
        header.set("진료분야구분", "00");
    }

    const int insurer_;
    const bool isInpatient_;
    QByteArray records_;
    int count_ = 0;
    ClaimAmounts sums_;
};
using EdiGroups = std::map<int, EdiGroup>;
} // namespace

// ---- the run

void checkEdiRun(const Class_Setup &setup, const QString &month, int kind)
{
    requireMaster(setup, month, kind);
    ediFolder(setup);
    sendFolder(setup);
}

static void checkNumbers(int first, const QList<ClaimRow> &claims)
{
    QSet<int> groups;
    for (const ClaimRow &claim : claims) groups += fileGroup(claim.ClaimClassCode);
    if (first + groups.size() - 1 > 9999) throw Failure("EDI 청구번호는 9999를 넘을 수 없습니다.");
}

static EdiGroups composed(const EdiClaim &first, const QList<ClaimRow> &claims, LongRun &run)
{
    EdiGroups groups;
    forEachStatement(first.setup, first.month, first.kind, claims, run,
                     [&](const LoadedStatement &statement) {
                         const int ClaimClassCode = statement.head.Rec_JoHap_Bun;
                         EdiClaim next = first;
                         next.number += int(groups.size());
                         groups.try_emplace(fileGroup(ClaimClassCode), next, ClaimClassCode)
                             .first->second.add(statement, run);
                     });
    return groups;
}

QStringList RunEdiClaims(const EdiClaim &claim, const QList<ClaimRow> &claims,
                         const std::optional<DiffFeeFigures> &diffFee, LongRun &run)
{
    checkEdiRun(claim.setup, claim.month, claim.kind);
    checkNumbers(claim.number, claims);
    EdiGroups groups = composed(claim, claims, run);
    QMap<QString, QByteArray> files;
    FiledVisits visits;
    for (auto &[place, group] : groups) {
        if (group.hasFile()) files[group.fileName()] = group.finish(diffFee, run);
        visits.insert(group.visits);
    }

    // First, so that no file ever bears a number that would be proposed again.
    RecordEdiClaimNo(claim, int(groups.size()), visits);
    if (files.isEmpty()) return {};
    // From when a month's files had no number in their names.
    removeClaimFiles(ediFolder(claim.setup), ediFileStem(claim.month, claim.kind) + ".*");
    keepAndHandOver(claim.setup, claim.month, claim.kind, files);
    return files.keys();
}
