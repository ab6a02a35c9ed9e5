#include "inpatient/depositledger.h"

#include "foundation/settings.h"
#include "foundation/texts.h"
#include "inpatient/typeddate.h"
#include "payment/receipts/paperform.h"
#include "platform/clock.h"
#include "platform/prompts.h"

DepositLedger::DepositLedger()
    : sheet({{"진료일자", 88, Sheet::Latin, true},
             {"중간수납", 80, Sheet::Amount, true, true},
             {"DC", 70, Sheet::Amount, true}})
{
}

void DepositLedger::clear()
{
    admission_ = 0;
    entries_.clear();
    sheet.clear();
}

void DepositLedger::load(const WardPatient &patient, int admission)
{
    const int emptyLines = 10;
    clear();
    QList<Deposit> entries;
    for (Rows row = Database(Settings::current().Path_Misu)
                        .rows("select * from {misu} where Code = ? and tn1 = ? order by Ymd",
                              {patient.chtNo, admission});
         row.next();)
        entries.emplace_back().load(row);
    patient_ = patient;
    admission_ = admission;
    entries_ = entries;
    sheet.setRows(int(entries.size()) + emptyLines);
    for (int row = 1; row <= entries.size(); ++row) {
        sheet.setText(row, Day, dashedYmd(entries[row - 1].Rec_Ymd));
        sheet.setNumber(row, Paid, entries[row - 1].Rec_SPrice);
        sheet.setNumber(row, Discount, entries[row - 1].Rec_Dc);
    }
}

Payments DepositLedger::payments() const
{
    Payments sums;
    for (const Deposit &entry : entries_) {
        sums.paid += entry.Rec_SPrice;
        sums.discount += entry.Rec_Dc;
    }
    return sums;
}

int DepositLedger::rowOf(const QString &ymd) const
{
    for (int row = 1; row <= entries_.size(); ++row)
        if (entries_[row - 1].Rec_Ymd == ymd) return row;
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

// In place of the entry that was shown, if any. False, with nothing changed, when its day has another entry
// that it may not join.
bool DepositLedger::write(const Line &line, const Deposit *shown, bool mayJoin) const
{
    const Database ledger(Settings::current().Path_Misu, Database::Shared);
    Transaction step(ledger);
    Deposit entry;
    if (shown) {
        if (!entry.load(ledger, {shown->Rec_Key.text()}) || entry.Rec_Tn(Deposit::Admission) != admission_ ||
            entry.Rec_SPrice != shown->Rec_SPrice || entry.Rec_Dc != shown->Rec_Dc)
            throw Failure("다른 곳에서 이 중간수납을 고쳤습니다. 확인하고 다시 입력하세요.");
        ledger.run("delete from {misu} where Key = ?", {shown->Rec_Key.text()});
        entry.Rec_SPrice = entry.Rec_Dc = 0;
    }
    if (!line.ymd.isEmpty()) {
        const QString key = line.ymd + patient_.chtNo;
        if (Deposit there; there.load(ledger, {key})) {
            if (const int other = there.Rec_Tn(Deposit::Admission); other != admission_)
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
        entry.Rec_Tn(Deposit::Admission) = admission_;
        entry.Rec_Tt(Deposit::PatientName) = patient_.name;
        entry.store(ledger);
    }
    step.commit();
    return true;
}

int DepositLedger::store(int row, int column)
{
    const Deposit *shown = row <= entries_.size() ? &entries_.at(row - 1) : nullptr;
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
    } catch (const Failure &) {
        // A slip of the finger doesn't cost what else stands in a new line.
        if (!shown && line.ymd.isEmpty())
            sheet.setText(row, column, {});
        else
            load(patient_, admission_);
        throw;
    }
    load(patient_, admission_);
    return std::max(1, line.ymd.isEmpty() ? row : rowOf(line.ymd));
}
