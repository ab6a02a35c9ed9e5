#include "claims/master/build.h"

#include "claims/master/filedvisits.h"
#include "claims/master/master.h"
#include "fee/month/claimlist.h"
#include "fee/month/claimrecord.h"
#include "fee/month/review.h"
#include "fee/month/runpace.h"
#include "fee/month/workingcopies.h"
#include "foundation/codes.h"
#include "foundation/texts.h"
#include "platform/bytetext.h"
#include "platform/paths.h"

#include <QFile>
#include <QScopeGuard>
#include <QSet>

// ---- the rows of a claim

// An inpatient has his period. Outpatients have the numbers of their days, also those who are claimed by a
// period: there is room for 31 of them, but only for eleven dates.
static QString daysOf(const ClaimRow &row)
{
    if (row.stay && ClaimClass::isInpatient(row.ClaimClassCode))
        return row.stay->ChoStartil + ',' + row.stay->ChoEndil;
    QStringList days;
    for (const QString &ymd : row.visits) days += ymd.right(2);
    days.removeDuplicates();
    return days.join(',');
}

static void takeVisits(MasterHead &head, const std::vector<Class_Asks> &visits)
{
    const Class_Asks &last = visits.back();
    head.Rec_Ymd = last.Rec_Ymd;
    head.Rec_Nae_Bun = last.Rec_NaeWon_Bun;
    head.Rec_Johap = last.Rec_JoHap_Code;
    head.Rec_Jong = last.Rec_Jong;
    head.Rec_TukYe = last.Rec_TukYe_Bun;
    head.Rec_Boho_Sung = last.Rec_BoHo_Sung;
    head.Rec_Jumin = last.Rec_JuMin;
    head.Rec_Department = last.Rec_Kwa_Bun;
    head.Rec_Room = last.Rec_JinRouSil;
    head.Rec_Relationship = QString::number(last.Rec_Tn(Class_Asks::Relation));
    head.Rec_Nm = last.Rec_Nm;
    head.Rec_Pnm = last.Rec_Pnm;
    head.Rec_FirstVisit = visits.front().Rec_Ymd;
    head.Rec_Visits = int(visits.size());

    int outsourced = 0, stayDays = 0;
    std::array<int, 32> medication{};
    for (const Class_Asks &visit : visits) {
        if (visit.Rec_Tn(Class_Asks::Surgery) == 9) head.Rec_ChoJe = 9;
        if (!outsourced) outsourced = visit.Rec_Tn(Class_Asks::Outsourced);
        stayDays += visit.Rec_Tn(Class_Asks::StayDays);
        head.Rec_CareDays += int(leadingNumber(visit.Rec_Tt(Class_Asks::CareDays)));
        medication[std::clamp(visit.Rec_Ymd->right(2).toInt(), 0, 31)] += visit.Rec_TuYakil;
    }
    head.Rec_Outsourced = QString::number(outsourced);
    head.Rec_StayDays = QString::number(stayDays);
    QStringList days;
    for (int day = 1; day <= 31; ++day) days += QString::number(medication[day]);
    head.Rec_TuYak = days.join(',');
}

static void takeSums(MasterHead &head, const ClaimRecord &claim)
{
    for (int n = 1; n <= MasterHead::categories; ++n) {
        head.Rec_He(n) = claim.categories[n].He;
        head.Rec_I(n) = claim.categories[n].I;
        head.Rec_II(n) = claim.categories[n].II;
    }
    head.Rec_So(1) = claim.So1;
    head.Rec_So(2) = claim.So2;
    head.Rec_Ga = claim.Ga;
    head.Rec_PGa = claim.PGa;
    head.Rec_Tot = claim.amounts.Tot;
    head.Rec_Bu = claim.amounts.Bu;
    head.Rec_Jang = claim.amounts.Jang;
    head.Rec_Cho = claim.amounts.Cho;
}

static MasterHead headOf(ClaimRow row, const ClaimRecord &claim)
{
    MasterHead head = blankRow<MasterHead>();
    takeVisits(head, claim.visits);
    takeSums(head, claim);
    row.insurer = head.Rec_Johap; // a stay may have changed it
    head.Rec_Key = row.key();
    head.Rec_Code = row.chtNo;
    head.Rec_JoHap_Bun = row.ClaimClassCode;
    head.Rec_YulYek = row.YulYek;
    head.Rec_MainDiagnosis = row.mainDiagnosis;
    head.Rec_NaeWon = daysOf(row);
    head.Rec_LineRows = int((claim.lines.size() + MasterLines::lines - 1) / MasterLines::lines);
    return head;
}

static MasterLines linesOf(const MasterHead &head, int number, const QList<ClaimLine> &lines)
{
    MasterLines row = blankRow<MasterLines>();
    row.Rec_Key = MasterLines::key(head.Rec_Key, number);
    row.Rec_Code = head.Rec_Code;
    row.Rec_No = row.Rec_Key->section('^', -1);
    row.Rec_JoHap_Bun = head.Rec_JoHap_Bun;
    row.Rec_Nae_Bun = head.Rec_Nae_Bun;
    row.Rec_Johap = head.Rec_Johap;
    int n = 0;
    for (const ClaimLine &line : lines.mid((number - 1) * MasterLines::lines, MasterLines::lines)) {
        row.Rec_Hang(++n) = line.hang;
        row.Rec_Mok(n) = line.mok;
        row.Rec_Gu(n) = QString::number(line.gu);
        row.Rec_III(n) = QString::number(line.iii);
        row.Rec_YCode(n) = line.claimCode;
        row.Rec_MCode(n) = line.orderCode;
        row.Rec_Mem(n) = line.name;
        row.Rec_DanGa(n) = QString::number(line.unitPrice);
        row.Rec_Dose(n) = line.dose;
        row.Rec_Days(n) = decimalText(line.days);
        row.Rec_Price(n) = QString::number(line.amount);
        row.Rec_Date(n) = line.dateText;
        row.Rec_SuTak(n) = QString::number(line.suTak);
        row.Rec_Mark(n) = line.mark;
    }
    return row;
}

// A card that was corrected for a claim reaches it only once its last visit is saved again. Earlier visits
// may have had another one.
static void nameOldInsurance(const Class_Setup &setup, const ClaimRow &row, const Class_Asks &last,
                             LongRun &run)
{
    Class_Person patient;
    if (!patient.load(Database(setup.Path_Person), {row.chtNo})) return;
    QStringList texts;
    for (const auto &[what, claimed, recorded] :
         differencesFrom(patient, {last.Rec_Ymd, last.Rec_Nm, last.Rec_JuMin, last.Rec_JoHap_Code,
                                   last.Rec_BoHo_Sung, last.Rec_Pnm}))
        texts += QString("%1 '%2', 신상자료는 '%3'").arg(what, claimed, recorded);
    if (!texts.isEmpty())
        run.skip(QString("%1 (%2 진료대로 청구함: %3)")
                     .arg(row.title(), dashedYmd(last.Rec_Ymd), texts.join("; ")));
}

static void writeClaim(const Database &master, const Class_Setup &setup, const ClaimRow &row,
                       const ClaimRecord &claim, LongRun &run)
{
    if (!claim.unread.isEmpty() || claim.visits.empty())
        return run.skip(unclaimedNote(row.title(), claim.unread.value(0, "내원일자 없음"), row.amounts.Cho));
    const MasterHead head = headOf(row, claim);
    if (master.rows("select 1 from {ask_head} where Key = ?", {head.Rec_Key.text()}).next())
        return run.skip(row.twinNote());
    head.add(master);
    for (int number = 1; number <= head.Rec_LineRows; ++number)
        linesOf(head, number, claim.lines).add(master);
    if (claim.unclaimed) run.skip(unclaimedNote(row.title(), "명세서에 없는 J항", claim.unclaimed));
    nameOldInsurance(setup, row, claim.visits.back(), run);
}

// ---- omitted claims

// Without any regular file among them the month was claimed before visits were noted, from its regular
// master.
static FiledVisits claimedVisits(const Class_Setup &setup, const QString &month, const Database &regular)
{
    FiledVisits visits = filedVisits(setup, month);
    if (std::ranges::any_of(visits, [](int file) { return kindOfFile(file) == ClaimKind::Regular; }))
        return visits;
    for (Rows row = regular.rows("select Code, iif(YulYek < ?, NaeWon, YulYek) from {ask_head}",
                                 {ShareKind::FirstStay});
         row.next();)
        for (const QString &day : row.text(1).split(','))
            if (int &file = visits[filedVisit(month, day.toInt(), row.text(0))]; !file) file = 1;
    return visits;
}

static QString repeatedNote(const ClaimRow &row)
{
    return QString("%1 (이미 청구한 것을 다시 청구함: %2)").arg(row.title(), daysOf(row));
}

// Of a patient the visits that are in no file yet, whichever of his claims of the month has them: one that
// was forgotten often stands in another than his first. When there are none, those of his last file.
static QList<ClaimRow> omittedOf(const QString &chtNo, QList<ClaimRow> claims, const FiledVisits &claimed,
                                 LongRun &run)
{
    claims.removeIf(
        [](const ClaimRow &row) { return row.stay || !ClaimClass::goesIntoMaster(row.ClaimClassCode); });
    const auto fileOf = [&](const QString &ymd) { return claimed.value(ymd + chtNo); };
    QList<int> files;
    for (const ClaimRow &row : std::as_const(claims))
        for (const QString &ymd : row.visits) files += fileOf(ymd);
    std::ranges::sort(files);
    const int wanted = files.value(0) ? files.last() : 0;
    QList<ClaimRow> omitted;
    for (ClaimRow row : std::as_const(claims)) {
        row.visits.removeIf([&](const QString &ymd) { return fileOf(ymd) != wanted; });
        if (row.visits.isEmpty()) continue;
        if (wanted) run.skip(repeatedNote(row));
        omitted += row;
    }
    return omitted;
}

static QList<ClaimRow> omittedClaims(const Class_Setup &setup, const QString &month,
                                     const QList<ClaimRow> &chosen, const Database &regular, LongRun &run)
{
    const FiledVisits claimed = claimedVisits(setup, month, regular);
    QList<ClaimRow> claims;
    QSet<QString> persons;
    for (const ClaimRow &row : chosen) {
        if (row.stay) {
            claims += row;
            if (claimed.contains(filedVisit(month, row.YulYek, row.chtNo))) run.skip(repeatedNote(row));
        } else if (!persons.contains(row.chtNo)) {
            const QList<ClaimRow> his = claimsNow(setup, month, InsurerFilter::All, row.chtNo);
            claims += omittedOf(row.chtNo, his, claimed, run);
            persons += row.chtNo;
        }
    }
    return claims;
}

// ---- the build

static void nameUnwritten(const QList<ClaimRow> &claims, LongRun &run)
{
    ClaimAmounts amounts;
    for (const ClaimRow &row : claims) amounts += row.amounts;
    const QString who = QString("%1부터 %2건").arg(claims.first().title()).arg(claims.size());
    run.skip(unclaimedNote(who, "작업중단", amounts.Cho + amounts.Jang));
}

// False when it was stopped.
static bool writeClaims(const QString &path, const Class_Setup &setup, const QString &month,
                        const QList<ClaimRow> &claims, LongRun &run)
{
    const Database master(path, Database::Exclusive);
    // Nobody reads this file after a crash, and a journal left behind would spoil the next one of its name.
    master.run("pragma journal_mode = memory");
    master.run("pragma synchronous = off");
    Transaction step(master);
    const Reading reading;
    const QString stem = workingClaimsStem(setup);
    noteSource(master, claimSource(setup, month, stem));
    RunPace pace(claims.size());
    qsizetype done = 0;
    for (; done < claims.size() && run.step(done, claims.size(), pace.after(done)); ++done)
        writeClaim(master, setup, claims[done], readClaim(claims[done], setup, stem, MergePolicy::master()),
                   run);
    noteUnbuiltClaims(master, int(claims.size() - done));
    step.commit();
    run.step(done, claims.size(), pace.after(done));
    if (done < claims.size()) nameUnwritten(claims.mid(done), run);
    return done == claims.size();
}

bool buildMaster(const Class_Setup &setup, const QString &month, int kind, const QList<ClaimRow> &claims,
                 LongRun &run)
{
    if (isSamePath(workingClaimsStem(setup), setup.Path_DayAsk))
        throw Failure("청구전용 디렉토리를 정확하게 설정하신 다음에 실행을 하세요.");
    // The differential fee of every kind follows from the month's regular claims.
    const QString regular = workingMasterPath(setup, month, ClaimKind::Regular);
    if (kind != ClaimKind::Regular)
        makeCopy(finishedMasterPath(setup, month, ClaimKind::Regular), regular, run);

    // It grows on this computer, and goes over the network once.
    const QString unfinished = Paths::inProgram("unfinished_master");
    const auto tidy = qScopeGuard([&] { QFile::remove(Paths::database(unfinished)); });
    makeCopy(setup.Path_Mast, unfinished, run);
    const bool complete = writeClaims(
        unfinished, setup, month,
        kind == ClaimKind::Omitted ? omittedClaims(setup, month, claims, Database(regular), run) : claims,
        run);
    makeCopy(unfinished, workingMasterPath(setup, month, kind), run);
    if (complete) makeCopy(unfinished, finishedMasterPath(setup, month, kind), run);
    return complete;
}
