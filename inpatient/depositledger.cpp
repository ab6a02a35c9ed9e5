#include "inpatient/depositledger.h"

#include "foundation/settings.h"
#include "foundation/texts.h"
#include "inpatient/typeddate.h"
#include "payment/receipts/paperform.h"
#include "platform/clock.h"
#include "platform/prompts.h"

#include <algorithm>

static const int emptyLines = 10;

namespace
{
struct ChangedElsewhere : Failure {
    using Failure::Failure;
};
} // namespace

static bool hasCharted(const Class_Setup &department, const Admission &stay)
{
    const QString last = stay.Rec_Outil->isEmpty() ? Clock::ymd() : stay.Rec_Outil.text();
    for (const QString &month : monthPaths(department.Path_DayAsk, stay.Rec_Inil, last))
        for (Rows row = Database(month).rows(
                 "select distinct Nae_Bun from {ask_head} where Code = ? and Ymd between ? and ?",
                 {stay.Rec_Code.text(), stay.Rec_Inil.text(), last});
             row.next();)
            if (stay.covers(int(row.number(0)))) return true;
    return false;
}

int billingSetup(const Admission &stay)
{
    if (stay.Rec_Department) return Department(stay.Rec_Department).setup();
    const Reading reading;
    int first = 0;
    for (int k = 1; k <= Settings::count(); ++k) {
        const Class_Setup &department = Settings::at(k);
        if (department.Path_IpInf.compare(Settings::current().Path_IpInf, Qt::CaseInsensitive)) continue;
        if (hasCharted(department, stay)) return k;
        if (!first) first = k;
    }
    return first;
}

// Those of the same kind that began on the same day, but for one that also ended on it: the patient came
// back.
static QList<int> admissionsOf(const Admission &stay)
{
    const auto isOneDay = [](const Admission &each) { return each.Rec_Outil.text() == each.Rec_Inil.text(); };
    QList<int> numbers{stay.number()};
    if (stay.Rec_Inil->isEmpty() || isOneDay(stay)) return numbers;
    for (const Admission &other :
         admissionsWhere(Database(Settings::current().Path_IpInf), "Code = ? and inil = ? and Bun = ?",
                         {stay.Rec_Code.text(), stay.Rec_Inil.text(), int(stay.Rec_Bun)}))
        if (!isOneDay(other)) numbers += other.number();
    return numbers;
}

DepositLedger::DepositLedger()
    : sheet({{"진료일자", 88, Sheet::Latin, true},
             {"중간수납", 80, Sheet::Amount, true, true},
             {"DC", 70, Sheet::Amount, true}})
{
}

void DepositLedger::clear()
{
    admissions_.clear();
    entries_.clear();
    sheet.clear();
}

void DepositLedger::load(const WardPatient &patient, const Admission &stay)
{
    clear();
    const QList<int> admissions = admissionsOf(stay);
    QList<Entry> entries;
    for (const QString &path : ledgersOf(Settings::current()))
        for (Rows row = Database(path).rows("select * from {misu} where Code = ?", {patient.chtNo});
             row.next();)
            if (admissions.contains(int(row.number("tn1"))))
                entries.emplace_back(Entry{{}, path}).deposit.load(row);
    std::stable_sort(entries.begin(), entries.end(), [](const Entry &a, const Entry &b) {
        return a.deposit.Rec_Ymd.text() < b.deposit.Rec_Ymd.text();
    });
    patient_ = patient;
    stay_ = stay;
    admissions_ = admissions;
    entries_ = entries;
    sheet.setRows(int(entries.size()) + emptyLines);
    for (int row = 1; row <= entries.size(); ++row)
        for (const int column : {Day, Paid, Discount}) show(row, column);
}

void DepositLedger::show(int row, int column)
{
    const Deposit entry = row <= entries_.size() ? entries_[row - 1].deposit : Deposit();
    if (row > entries_.size() || column == Day)
        sheet.setText(row, column, dashedYmd(entry.Rec_Ymd));
    else
        sheet.setNumber(row, column, column == Paid ? entry.Rec_SPrice : entry.Rec_Dc);
}

// What stands in a new line, which has no day yet, or met a lock, stays there.
void DepositLedger::loadAgain(int storedRow)
{
    QList<QStringList> typed;
    for (const int row : typedRows())
        if (row != storedRow)
            typed += {sheet.text(row, Day), sheet.text(row, Paid), sheet.text(row, Discount)};
    load(patient_, stay_);
    int row = int(entries_.size());
    for (const QStringList &line : std::as_const(typed)) {
        ++row;
        for (int column = Day; column <= Discount; ++column) sheet.setText(row, column, line[column - 1]);
    }
}

QList<int> DepositLedger::typedRows() const
{
    QList<int> rows;
    for (int row = int(entries_.size()) + 1; row <= sheet.rows(); ++row)
        if (!sheet.text(row, Paid).isEmpty() || !sheet.text(row, Discount).isEmpty()) rows += row;
    return rows;
}

Payments DepositLedger::payments() const
{
    Payments sums;
    for (const Entry &entry : entries_) {
        sums.paid += entry.deposit.Rec_SPrice;
        sums.discount += entry.deposit.Rec_Dc;
    }
    return sums;
}

int DepositLedger::rowOf(const QString &ymd) const
{
    for (int row = 1; row <= entries_.size(); ++row)
        if (entries_[row - 1].deposit.Rec_Ymd == ymd) return row;
    return 0;
}

DepositLedger::Line DepositLedger::typedLine(int row) const
{
    const auto amount = [&](int column) {
        const std::optional<qint64> won = typedAmount(sheet.text(row, column));
        if (!won) throw Failure(noAmount);
        return int(*won);
    };
    return {typedYmd(sheet.text(row, Day)), amount(Paid), amount(Discount)};
}

// Each day has one entry, so its second payment goes where the first is. Others go where the stay is billed.
QString DepositLedger::ledgerFor(const QString &ymd) const
{
    if (const int row = rowOf(ymd)) return entries_[row - 1].ledger;
    return Settings::at(billingSetup(stay_)).Path_Misu;
}

// In place of the entry that was shown, if any. False, with nothing changed, when its day has another entry
// that it may not join.
bool DepositLedger::write(const Line &line, const Entry *entryShown, bool mayJoin) const
{
    const Deposit *shown = entryShown ? &entryShown->deposit : nullptr;
    const Database ledger(entryShown ? entryShown->ledger : ledgerFor(line.ymd), Database::Shared);
    Transaction step(ledger);
    Deposit entry;
    entry.Rec_Tn(Deposit::Admission) = stay_.number();
    if (shown) {
        if (!entry.load(ledger, {shown->Rec_Key.text()}) ||
            entry.Rec_Tn(Deposit::Admission) != shown->Rec_Tn(Deposit::Admission) ||
            entry.Rec_SPrice != shown->Rec_SPrice || entry.Rec_Dc != shown->Rec_Dc)
            throw ChangedElsewhere("다른 곳에서 이 중간수납을 고쳤습니다. 확인하고 다시 입력하세요.");
        ledger.run("delete from {misu} where Key = ?", {shown->Rec_Key.text()});
        entry.Rec_SPrice = entry.Rec_Dc = 0;
    }
    if (!line.ymd.isEmpty()) {
        const QString key = line.ymd + patient_.chtNo;
        if (Deposit there; there.load(ledger, {key})) {
            if (const int other = there.Rec_Tn(Deposit::Admission); !admissions_.contains(other))
                throw Failure(QString("%1 에는 입원정보번호 %2 의 중간수납이 있습니다.")
                                  .arg(dashedYmd(line.ymd))
                                  .arg(other));
            if (!mayJoin) return false;
            entry = there;
        }
        entry.Rec_Key = key;
        entry.Rec_Code = patient_.chtNo;
        entry.Rec_Ymd = line.ymd;
        entry.Rec_Tme = Clock::time();
        entry.Rec_SPrice += line.paid;
        entry.Rec_Dc += line.discount;
        entry.Rec_Tt(Deposit::PatientName) = patient_.name;
        entry.store(ledger);
    }
    step.commit();
    return true;
}

int DepositLedger::store(int row, int column)
{
    const Entry *shown = row <= entries_.size() ? &entries_.at(row - 1) : nullptr;
    Line line;
    try {
        line = typedLine(row);
        if (!shown && line.ymd.isEmpty()) return row;
        if (!write(line, shown, false)) {
            if (!shown && !line.paid && !line.discount) { // the day's second payment: its amount comes next
                sheet.setText(row, Day, dashedYmd(line.ymd));
                return row;
            }
            if (ask(dashedYmd(line.ymd) + " 의 중간수납이 이미 있습니다. 그 날의 금액에 더할까요?",
                    "중간수납", Answer::Yes))
                write(line, shown, true);
        }
    } catch (const ChangedElsewhere &) {
        loadAgain();
        throw;
    } catch (const Failure &) {
        show(row, column);
        throw;
    }
    try {
        loadAgain(row);
    } catch (const DbError &error) {
        tell("중간수납을 저장했습니다. 그러나 다시 읽지 못하여 보여 드릴 수 없습니다.\n\n" + error.text,
             "중간수납", Sign::Warning);
    }
    return std::max(1, line.ymd.isEmpty() ? row : rowOf(line.ymd));
}
