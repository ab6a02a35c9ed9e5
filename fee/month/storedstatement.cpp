#include "fee/month/storedstatement.h"

#include "fee/claimcodes.h"
#include "fee/month/claimlist.h"
#include "fee/month/workingcopies.h"
#include "fee/visitfacts.h"
#include "foundation/records/masters.h"
#include "foundation/texts.h"
#include "platform/bytetext.h"

#include <QMap>

static QString monthText(const QString &ymd) { return dashedYmd(ymd).left(7); }

static QStringList missingMonths(const ClaimRow &row, const ClaimRecord &claim)
{
    QMap<QString, int> lacking;
    for (const QString &ymd : row.visits) ++lacking[monthText(ymd)];
    for (const Class_Asks &visit : claim.visits) --lacking[monthText(visit.Rec_Ymd)];
    QStringList notes;
    for (const auto &[month, days] : lacking.asKeyValueRange())
        if (days > 0)
            notes += QString("%1의 진료 %2일을 읽지 못하여 금액에서 빠졌습니다.").arg(month).arg(days);
    return notes;
}

// A month without its file reads as an empty one, but nobody has deleted its visits.
static QStringList deletedDays(const ClaimRecord &claim, const QString &stem)
{
    QStringList days = claim.absentDays;
    days.removeIf([&](const QString &ymd) { return !databaseExists(monthPath(stem, ymd)); });
    return days;
}

StoredStatement StoredStatement::read(const ClaimRow &row, const Class_Setup &setup,
                                      const MergePolicy &policy)
{
    const Reading reading;
    StoredStatement stored{row, &setup, readClaim(row, setup, setup.Path_DayAsk, policy), {}, {}};
    stored.deleted = deletedDays(stored.claim, setup.Path_DayAsk);
    for (const QString &ymd : std::as_const(stored.deleted)) stored.row.visits.removeAll(ymd);
    stored.missing = missingMonths(stored.row, stored.claim);
    if (stored.claim.visits.empty()) return stored;

    const Class_Asks &first = stored.claim.visits.front();
    try {
        stored.diagnoses.load(Database(monthPath(setup.Path_Chart, first.Rec_Ymd)),
                              {row.chtNo + '^' + AskClassCode(first.Rec_NaeWon_Bun, first.Rec_TukYe_Bun)});
        for (int n = 1; n <= Class_ChtDisease::most; ++n)
            stored.diagnoses.Rec_Codes(n) = classifiedCode(stored.diagnoses.Rec_Codes(n), setup);
    } catch (const DbError &) {
        stored.missing += monthText(first.Rec_Ymd) + "의 병명을 읽지 못하였습니다.";
    }
    return stored;
}

// The days of the claim that has most of these by now.
static QStringList daysNow(const ClaimRow &row, const QList<ClaimRow> &claims)
{
    const auto shared = [&row](const ClaimRow &now) {
        return std::ranges::count_if(now.visits,
                                     [&](const QString &ymd) { return row.visits.contains(ymd); });
    };
    qsizetype most = 0;
    QStringList days;
    for (const ClaimRow &now : claims)
        if (now.ClaimClassCode == row.ClaimClassCode && shared(now) > most) {
            most = shared(now);
            days = now.visits;
        }
    return days;
}

// The files name the diagnoses that the patient has in the month of the claim; the forms those of the first
// visit's month.
static bool isFiledWithOthers(const StoredStatement &stored, const QString &month)
{
    if (!ClaimClass::goesIntoMaster(stored.row.ClaimClassCode)) return false;
    const Class_Asks &last = stored.claim.visits.back();
    Class_ChtDisease filed;
    filed.load(Database(monthPath(stored.setup->Path_Chart, month)),
               {stored.row.chtNo + '^' + AskClassCode(last.Rec_NaeWon_Bun, last.Rec_TukYe_Bun)});
    for (int n = 1; n <= Class_ChtDisease::most; ++n)
        if (stored.diagnoses.Rec_Codes(n) != classifiedCode(filed.Rec_Codes(n), *stored.setup)) return true;
    return false;
}

void StoredStatement::compareWithList(const QString &month, int filter)
{
    if (!missing.isEmpty() || claim.visits.empty()) return;
    try {
        const Reading reading;
        const QStringList days = daysNow(row, claimsNow(*setup, month, filter, row.chtNo));
        const auto note = [this](const QStringList &some, const QStringList &others, const char *what) {
            for (const QString &ymd : some)
                if (!others.contains(ymd))
                    missing +=
                        dashedYmd(ymd) + " 진료가 List를 만든 뒤에 이 청구" + what + " List를 다시 만드세요.";
        };
        note(days, row.visits, "에 추가되었습니다.");
        note(row.visits, days, "에서 빠졌습니다.");
        isFiledOtherwise = isFiledWithOthers(*this, month);
    } catch (const Failure &failure) {
        missing += failure.text;
    }
}

int StoredStatement::insuranceClass() const
{
    return claim.visits.empty() ? int(InsuranceClass::GeneralOut) : int(claim.visits.back().Rec_NaeWon_Bun);
}

bool StoredStatement::hasProtectedVisit() const
{
    const Reading reading;
    Class_Slip slip;
    return std::ranges::any_of(claim.visits, [&](const Class_Asks &visit) {
        return slip.load(Database(monthPath(setup->Path_Chart, visit.Rec_Ymd)), visit.Rec_Ymd, row.chtNo) &&
               slip.Head.Rec_Tn(SlipRow::Protected) == 1;
    });
}

static AccidentHead accidentHeadOf(const StoredStatement &stored)
{
    const Class_Setup &setup = *stored.setup;
    const ClaimStay stay = stored.row.stay.value_or(ClaimStay());
    AccidentHead head{.clinic = setup.Setup(Setting::ClinicName),
                      .clinicCode = setup.Setup(Setting::AccidentInstitutionCode),
                      .address = setup.Setup(Setting::Address1) + ' ' + setup.Setup(Setting::Address2),
                      .name = stored.row.name,
                      .residentNumber = stored.row.residentNumber,
                      .employer = stay.Officenm,
                      .approved = stay.Sungil,
                      .injured = stay.Balil,
                      .firstTreated = stay.Startil,
                      .from = stay.ChoStartil,
                      .to = stay.ChoEndil,
                      .isInpatient = stored.insuranceClass() == InsuranceClass::AccidentIn,
                      .days = int(stored.row.visits.size()),
                      .outcome = stay.outcome,
                      .injuredPart = stay.dispart};
    for (int i = 1; i <= Class_ChtDisease::most; ++i)
        if (const QString &code = stored.diagnoses.Rec_Codes(i); !code.isEmpty())
            head.diagnoses += code + '-' + stored.diagnoses.Rec_Nm(i).text();
    return head;
}

ShownStatement StoredStatement::shown() const
{
    ShownStatement shown;
    // Why it comes to less than its row in the list.
    shown.missing = missing;
    for (const QString &ymd : deleted)
        shown.missing += dashedYmd(ymd) + " 진료는 List를 만든 뒤에 삭제되었습니다.";
    if (isFiledOtherwise)
        shown.missing += "청구화일에는 청구월의 병명이 들어가며, 이 명세서의 병명과 다릅니다.";
    if (claim.unclaimed)
        shown.missing +=
            QString("항 J. 의 %1원은 명세서에 넣지 않았습니다.").arg(amountText(claim.unclaimed));
    for (const ClaimLine &line : claim.lines)
        shown.lines += {line.hang,
                        line.mok,
                        line.gu,
                        line.iii,
                        line.claimCode,
                        line.orderCode,
                        line.name,
                        double(line.unitPrice),
                        leadingNumber(line.dose),
                        line.days,
                        double(line.amount),
                        line.suTak,
                        line.isPrescribed,
                        0,
                        line.firstDay.right(6) + '~' + line.lastDay.right(6),
                        line.mark};
    for (int i = 1; i <= Class_Asks::categories; ++i) {
        const ClaimRecord::Category &category = claim.categories[i];
        shown.categories[i] = {category.He, double(category.I), double(category.II)};
    }
    const ClaimAmounts &won = claim.amounts;
    shown.totals = {double(claim.So1), double(claim.So2),
                    double(claim.Ga),  double(claim.PGa),
                    won.Tot,           won.Bu,
                    won.Jang,          won.Cho};

    shown.isAccident = isOneOf(insuranceClass(), {InsuranceClass::AccidentOut, InsuranceClass::AccidentIn});
    if (!shown.isAccident) return shown;
    shown.accidentHead = accidentHeadOf(*this);
    // Tests that earn no surcharge stand on the left of the form, among the other costs.
    shown.categories[accidentOthers].I += std::exchange(shown.categories[accidentTests].I, 0);
    return shown;
}
