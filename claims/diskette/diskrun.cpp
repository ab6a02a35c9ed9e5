#include "claims/diskette/diskrun.h"

#include "claims/diskette/diskettes.h"
#include "claims/diskette/diskstatement.h"
#include "claims/files/claimfolder.h"
#include "claims/files/ediclient.h"
#include "claims/files/edirun.h"
#include "claims/files/statementrecords.h"
#include "claims/paper/paperstatement.h"
#include "foundation/records/roll.h"

#include <map>

namespace
{
// The statements of one insurer.
struct InsurerGroup {
    EdiClaim claim;
    QList<QList<QByteArray>> statements = {}; // each with its records
    DiskTotals inpatients = {}, outpatients = {};
};
using InsurerGroups = std::map<int, InsurerGroup>;

// A patient may have two statements in a month: a stay and visits, or visits of both kinds of share.
class OtherStatements
{
public:
    explicit OtherStatements(const QList<ClaimRow> &claims)
        : last_(claims.isEmpty() ? nullptr : &claims.last())
    {
        for (const ClaimRow &claim : claims) byChart_[claim.chtNo] += &claim;
    }

    int serialBeside(const LoadedStatement &statement) const
    {
        const int share = statement.head.Rec_YulYek;
        const QList<const ClaimRow *> his = byChart_.value(statement.head.Rec_Code);
        const auto own = std::ranges::find(his, statement.head.Rec_Key.text(), &ClaimRow::key);
        if (own == his.end()) return 0;
        const bool isFlat = share == ShareKind::FlatPart || share == ShareKind::Flat;
        const bool looksOn = isFlat || share == ShareKind::PercentagePart || statement.isInpatient();
        if (looksOn && own + 1 != his.end()) return own[1]->number;
        return own != his.begin() && (isFlat || !looksOn || *own == last_) ? his.first()->number : 0;
    }

private:
    QHash<QString, QList<const ClaimRow *>> byChart_;
    const ClaimRow *last_;
};
} // namespace

static InsurerGroups composed(const DiskPaperClaim &claim, const QList<ClaimRow> &claims,
                              const StatementLayouts &layouts, LongRun &run)
{
    const OtherStatements others(claims);
    InsurerGroups groups;
    forEachStatement(
        claim.setup, claim.month, claim.kind, claims, run, [&](const LoadedStatement &statement) {
            const EdiClaim next{claim.setup, claim.month, claim.kind, claim.number + int(groups.size())};
            InsurerGroup &group =
                groups.try_emplace(ClaimClass::insurer(statement.head.Rec_JoHap_Bun), InsurerGroup{next})
                    .first->second;
            QList<QByteArray> &records = group.statements.emplace_back();
            for (const FileRecord &record :
                 BuildDiskStatement(statement, others.serialBeside(statement), group.claim, layouts, run))
                records += record.bytes();
            DiskTotals &totals = statement.isInpatient() ? group.inpatients : group.outpatients;
            ++totals.count;
            totals.won += statement.amounts();
        });
    return groups;
}

static QByteArray headerOf(int insurer, const InsurerGroup &group, const StatementLayouts &layouts,
                           LongRun &run)
{
    const FileRecord header =
        BuildDiskHeader(insurer, group.inpatients, group.outpatients, group.claim, layouts.header);
    nameLosses(header, insurerKindName(insurer) + " 청구서", run);
    return header.bytes();
}

// A statement is never divided between two diskettes.
static QList<QByteArray> diskettesOf(const QByteArray &header, const InsurerGroup &group)
{
    QList<QByteArray> files{header};
    for (const QList<QByteArray> &records : group.statements) {
        if (files.last().size() > 2000 * diskRecordLength) files.emplace_back();
        files.last() += records.join();
    }
    return files;
}

static bool writeDiskFiles(const DiskPaperClaim &claim, const QList<ClaimRow> &claims, LongRun &run)
{
    const BuiltDiskFiles built{claim.setup, claim.month, claim.kind};
    const QString folder = built.folder();
    QStringList written;
    const auto write = [&](const QString &name, const QByteArray &content) {
        writeClaimFile(folder, name, content);
        written += name;
    };
    for (const auto &[insurer, group] : composed(claim, claims, diskLayouts(), run)) {
        const QList<QByteArray> files = diskettesOf(headerOf(insurer, group, diskLayouts(), run), group);
        for (int n = 0; n < files.size(); ++n) write(built.statementFile({insurer, n + 1}), files[n]);
        write(built.institutionFile(insurer),
              fixedFields({{claim.setup.Setup(Setting::InstitutionCode), 8},
                           {"", 2},
                           {QString::asprintf("%02d", int(files.size())), 502}}));
    }
    if (written.isEmpty()) return false;
    removeClaimFiles(folder, ediFileStem(claim.month, claim.kind) + ".*", written);
    return true;
}

static bool writeOldEdiFiles(const DiskPaperClaim &claim, const QList<ClaimRow> &claims, LongRun &run)
{
    const QString folder = ediFolder(claim.setup), sent = sendFolder(claim.setup),
                  stem = ediFileStem(claim.month, claim.kind);
    const InsurerGroups groups = composed(claim, claims, oldEdiLayouts(), run);
    if (groups.empty()) return false;
    RecordEdiClaimNo({claim.setup, claim.month, claim.kind, claim.number}, int(groups.size()));
    QStringList headers;
    for (const auto &[insurer, group] : groups) {
        const QByteArray header = headerOf(insurer, group, oldEdiLayouts(), run);
        QByteArray content = header + "\r\n";
        for (const QList<QByteArray> &records : group.statements) content += records.join("\r\n") + "\r\n";
        const QString extension = QString('.') + insurerLetter(insurer);
        headers += stem + extension + "_0";
        writeClaimFile(folder, headers.last(), header.leftJustified(oldEdiLayouts().lines.length()));
        writeClaimFile(folder, stem + group.claim.numberText() + extension + "00", content);
        writeClaimFile(sent, claim.setup.Setup(Setting::InstitutionCode) + extension + "00", content);
    }
    removeClaimFiles(folder, stem + ".*", headers);
    return true;
}

static bool claimsAny(const DiskPaperClaim &claim, const QList<ClaimRow> &claims, LongRun &run)
{
    switch (claim.mode) {
    case DiskPaperClaim::Diskette: return writeDiskFiles(claim, claims, run);
    case DiskPaperClaim::OldEdi: return writeOldEdiFiles(claim, claims, run);
    default:
        return RunPaperClaims({claim.setup, claim.month, claim.isDeduction}, claim.kind, claims, run) > 0;
    }
}

void DiskPaperClaimRun(const DiskPaperClaim &claim, const QList<ClaimRow> &claims, LongRun &run)
{
    requireMaster(claim.setup, claim.month, claim.kind);
    if (!claimsAny(claim, claims, run)) throw Failure("청구할 명세서가 없습니다.");
}
