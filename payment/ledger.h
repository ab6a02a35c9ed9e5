#pragma once
#include "payment/refund.h"
#include "platform/sheet.h"

// A patient's own visits of a listing, in which the desk marks those to be refunded. Its last row is the day
// that takes a refund.
class Ledger
{
public:
    enum Column {
        Day = 1,
        Marked,
        Billed,
        Discount,
        Unpaid,
        Refunded,
        PaidIn,
        Insurance,
        Insurer,
        TotalFee,
        Uncovered,
        Special,
        Kind,
        Claim,
        Share,
        Fund,
        Loan,
    };

    Ledger();
    void show(const Listing &listing); // empty unless it was asked for one chart number
    const Listing &listing() const { return listing_; }
    QList<int> marked() const;             // places in the listing
    void showShares(const Refund *refund); // or none any more
    int refundRow() const { return refundRow_; }

    Sheet sheet;

private:
    Listing listing_;
    int refundRow_ = 0;
};

// What a patient left unpaid today, and what he paid in on older debts.
struct DayDebts {
    int unpaid = 0, paidIn = 0;
};
DayDebts debtsOfToday(const QString &chtNo, Department department); // throws DbError

// Writes what differs from what was shown, unless another desk has written it meanwhile; the doctor may have
// entered the other. What is paid in before the visit comes to the payment desk counts as taken. The desks
// hear of their new amount. False when it is not stored; the user knows why.
bool RecordVisitPayment(const QString &chtNo, Department department, const DayDebts &shown,
                        const DayDebts &typed);
