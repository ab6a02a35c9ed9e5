#include "claims/files/candidates.h"

#include "claims/files/statement.h"
#include "fee/month/workingcopies.h"
#include "foundation/codes.h"
#include "platform/bytetext.h"

int fileGroup(int ClaimClassCode)
{
    return 2 * ClaimClass::insurer(ClaimClassCode) - ClaimClass::isInpatient(ClaimClassCode);
}

QString stoppedBuildNote(int unbuilt)
{
    return QString("마스터화일 작성이 중단되어 %1건이 빠져 있습니다.").arg(unbuilt);
}

static std::pair<int, int> classesOf(int filter)
{
    switch (filter) {
    case InsurerFilter::Federation: return {10, 19};
    case InsurerFilter::Corporation: return {20, 29};
    case InsurerFilter::MedicalAid: return {30, 39};
    }
    return {10, 39};
}

static ClaimRow rowOf(const MasterHead &head)
{
    ClaimRow row;
    row.ClaimClassCode = head.Rec_JoHap_Bun;
    row.YulYek = head.Rec_YulYek;
    row.chtNo = head.Rec_Code;
    row.name = head.Rec_Nm;
    row.residentNumber = head.Rec_Jumin;
    row.insurer = head.Rec_Johap;
    row.days = head.Rec_NaeWon;
    row.amounts = {head.Rec_Tot, head.Rec_Bu, head.Rec_Cho, head.Rec_Jang, head.Rec_Dae};
    row.department = QString::number(head.Rec_Department);
    if (leadingNumber(head.Rec_Outsourced) > 0) row.department += '^' + head.Rec_Outsourced.text();
    row.So1 = qint64(head.Rec_So(1));
    row.So2 = qint64(head.Rec_So(2));
    row.PGa = qint64(head.Rec_PGa);
    row.Ga = head.Rec_Ga;
    row.visitCount = head.Rec_Visits;
    return row;
}

static void sortAndNumber(QList<ClaimRow> &rows)
{
    const auto order = [](const ClaimRow &row) {
        const QString share = QString::number(row.YulYek);
        return std::pair(row.ClaimClassCode, (share[0] + row.chtNo + share).toCaseFolded());
    };
    std::stable_sort(rows.begin(), rows.end(),
                     [&](const ClaimRow &a, const ClaimRow &b) { return order(a) < order(b); });
    QMap<int, int> counts;
    for (ClaimRow &row : rows) row.number = ++counts[fileGroup(row.ClaimClassCode)];
}

static bool claimsPrescriptions(const Class_Setup &setup, const QString &month)
{
    return month >= firstMonthWithPrescriptions && !setup.Setup(Setting::PsDb).isEmpty();
}

static void refreshCopies(const Class_Setup &setup, const QString &month, const QString &firstMonth,
                          LongRun &run)
{
    refreshMonthCopy(monthPath(setup.Path_Chart, month), chartCopy(setup, month), run);
    refreshCopy(setup.Path_Dis, workingPath(setup, "dis"), run);
    refreshCopy(setup.Path_JoHap, workingPath(setup, "johap"), run);
    refreshCopy(setup.Path_Medi, workingPath(setup, "medi"), run);
    if (!claimsPrescriptions(setup, month)) return;
    for (const QString &visited : monthPaths({}, firstMonth + "01", month + "01"))
        for (const QString &yymm : prescriptionMonths(setup, visited))
            refreshMonthCopy(setup.Setup(Setting::PsDb) + yymm, workingPath(setup, "ps" + yymm), run);
}

void requireCurrentCopies(const Class_Setup &setup, const QString &month)
{
    requireCurrent(monthPath(setup.Path_Chart, month), chartCopy(setup, month));
    if (claimsPrescriptions(setup, month))
        requireCurrent(monthPath(setup.Setup(Setting::PsDb), month),
                       workingPath(setup, monthPath("ps", month)));
}

std::optional<ClaimList> LoadClaimCandidates(const Class_Setup &setup, const QString &month, int filter,
                                             int kind, LongRun &run)
{
    const QString master = workingMasterPath(setup, month, kind);
    if (!databaseExists(master)) throw Failure("마스터 화일을 먼저 작성 하셔야 합니다.");

    ClaimList list;
    QString firstMonth = month; // a stay may have begun earlier
    const auto [first, last] = classesOf(filter);
    const QString claims = " from {ask_head} where JoHap_Bun between ? and ?";
    const Reading reading;
    const Database database(master);
    if (const int unbuilt = unbuiltClaims(database)) run.skip(stoppedBuildNote(unbuilt));
    qint64 count = 0;
    if (Rows row = database.rows("select count(*)" + claims, {first, last}); row.next())
        count = row.number(0);
    MasterHead head;
    for (Rows row = database.rows("select *" + claims + " order by Nae_Bun, Code, Johap, YulYek, Key",
                                  {first, last});
         row.next();) {
        const qsizetype done = list.rows.size();
        if (!run.step(done, count, QString("%1% loading.....").arg(100 * done / (count + 100)))) return {};
        head.load(row);
        const ClaimRow &claim = list.rows.emplace_back(rowOf(head));
        list.totals.add(ClaimTotals::Group(ClaimClass::insurer(claim.ClaimClassCode)),
                        ClaimClass::isInpatient(claim.ClaimClassCode) ? ClaimTotals::Inpatients
                                                                      : ClaimTotals::Outpatients,
                        {1, claim.YulYek != ShareKind::FlatPart, claim.amounts});
        if (const auto period = periodOf(head)) firstMonth = std::min(firstMonth, period->from.left(6));
    }
    sortAndNumber(list.rows);
    refreshCopies(setup, month, firstMonth, run);
    return list;
}
