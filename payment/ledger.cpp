#include "payment/ledger.h"

#include "foundation/codes.h"
#include "foundation/messages/station.h"
#include "foundation/records/list.h"
#include "foundation/settings.h"
#include "foundation/texts.h"
#include "platform/clock.h"
#include "platform/prompts.h"
#include "waiting/paymentlist.h"

Ledger::Ledger()
{
    const auto amount = [](const char *title) { return Sheet::Column{title, 76, Sheet::Amount}; };
    sheet.setColumns({{"증 발행일", 88},
                      {"C", 30, Sheet::Check},
                      amount("진료비"),
                      amount("DC"),
                      amount("미수금"),
                      amount("환불액"),
                      amount("미수입금"),
                      {"보험구분", 110, Sheet::Text, false, true},
                      {"조합기호", 90},
                      amount("총진료비"),
                      amount("비급여"),
                      {"확장분류", 62, Sheet::Number},
                      {"초재진", 52, Sheet::Number},
                      amount("청구액"),
                      amount("부담금"),
                      amount("장애인기금"),
                      amount("대불신청금")});
}

void Ledger::show(const Listing &listing)
{
    listing_ = {listing.filter};
    if (!listing.filter.chtNo.isEmpty())
        std::copy_if(listing.rows.begin(), listing.rows.end(), std::back_inserter(listing_.rows),
                     [](const PaymentRow &row) { return !row.isDeposit; });
    const QStringList classes = InsuranceClass::texts(Screen::Claims);
    const QString lastDay = refundDay(listing.filter);
    refundRow_ = 0;
    sheet.beginFill();
    sheet.clear();
    for (const PaymentRow &visit : std::as_const(listing_.rows)) {
        const int row = sheet.rows() + 1;
        sheet.setRows(row);
        sheet.setText(row, Day, dashedYmd(visit.ymd));
        sheet.setText(row, Insurance, classes.value(visit.insuranceClass));
        sheet.setText(row, Insurer, visit.insurer);
        const std::pair<Column, qint64> numbers[] = {
            {Billed, visit.billed},         {Discount, visit.takings.discount},
            {Unpaid, visit.takings.unpaid}, {Refunded, visit.takings.refunded},
            {PaidIn, visit.takings.paidIn}, {TotalFee, visit.totalFee},
            {Uncovered, visit.uncovered},   {Special, visit.specialCase},
            {Kind, visit.visitKind}};
        for (const auto &[column, number] : numbers) sheet.setNumber(row, column, double(number));
        if (isRefundable(visit)) {
            sheet.setFill(row, Day, Fill::Fixed);
            sheet.setEditable(row, Marked, true);
        } else {
            sheet.setKind(row, Marked, Sheet::Text);
        }
        if (visit.ymd == lastDay) refundRow_ = row;
    }
    if (!refundRow_ && !listing.filter.chtNo.isEmpty()) {
        sheet.setRows(refundRow_ = sheet.rows() + 1);
        sheet.setText(refundRow_, Day, dashedYmd(lastDay));
        sheet.setKind(refundRow_, Marked, Sheet::Text);
    }
    sheet.endFill();
}

QList<int> Ledger::marked() const
{
    QList<int> places;
    for (int row = 1; row <= sheet.rows(); ++row)
        if (sheet.checked(row, Marked)) places += row - 1;
    return places;
}

void Ledger::showShares(const Refund *refund)
{
    for (int row = 1; row <= sheet.rows(); ++row)
        for (int column = Claim; column <= Loan; ++column) sheet.setText(row, column, {});
    const qint64 earlier = listing_.rows.value(refundRow_ - 1).takings.refunded;
    sheet.setNumber(refundRow_, Refunded, double(earlier + (refund ? refund->due() : 0)));
    if (!refund) return;
    const QList<int> places = marked();
    for (qsizetype i = 0; i < refund->visits.size(); ++i) {
        const RefundShares &shares = refund->visits[i].shares;
        int column = Claim;
        for (const int won : {shares.claim, shares.patient, shares.fund, 0})
            sheet.setNumber(places[i] + 1, column++, won);
    }
}

// ---- today's debts

DayDebts debtsOfToday(const QString &chtNo, Department department)
{
    Class_List row;
    row.load(Database(YearListPath(Clock::today().year(), department)), {Clock::ymd() + chtNo});
    return {row.Rec_MPrice, row.Rec_IPrice};
}

bool RecordVisitPayment(const QString &chtNo, Department department, const DayDebts &shown,
                        const DayDebts &typed)
{
    const bool changesUnpaid = typed.unpaid != shown.unpaid, changesPaidIn = typed.paidIn != shown.paidIn;
    Class_List row;
    row.DbPath = YearListPath(Clock::today().year(), department);
    QString refusal;
    const bool isSaved = row.Save([&](const Database &list) {
        refusal.clear();
        if (!row.load(list, {Clock::ymd() + chtNo})) {
            refusal = "당일 진료 본 자료가 없습니다. 다시 확인해 주세요";
        } else if ((changesUnpaid && row.Rec_MPrice != shown.unpaid) ||
                   (changesPaidIn && row.Rec_IPrice != shown.paidIn)) { // the money would move twice
            refusal = "다른 곳에서 미수금을 고쳤습니다. 확인하고 다시 입력하세요.";
        } else if (changesUnpaid && typed.unpaid > row.Rec_SPrice) {
            refusal = "미수금이 수납금액보다 많습니다.";
        } else {
            const int before = row.Rec_IPrice;
            row.setDebts(changesUnpaid ? typed.unpaid : int(row.Rec_MPrice),
                         changesPaidIn ? typed.paidIn : int(row.Rec_IPrice));
            // The patient pays in on arrival, and no tick will tell of it.
            if (!isAtPaymentDesk(row))
                row.Rec_Sw(Class_List::TakenEarlier) =
                    std::max(0, row.Rec_Sw(Class_List::TakenEarlier) + row.Rec_IPrice - before);
            row.store(list);
        }
    });
    if (!isSaved) return false;
    if (refusal.isEmpty())
        Station::current().send(deskMessage(row));
    else
        tell(refusal, row.Finded ? "" : "진료사실 부재 오류", Sign::Warning);
    return refusal.isEmpty();
}
