#pragma once
#include "foundation/selection.h"
#include "payment/listing.h"

// A patient who paid as uninsured brings his card: his visits are shared anew under his insurance class, by
// the rates of their days, and he gets back what he paid too much.
//
// A refunded visit's bill is what he paid, so that its day's takings stay what they were; the money goes out
// on the day of the refund. What he hadn't paid isn't paid back: there the bill falls to his share. Slip and
// row get the new class and shares at once. The claim statement follows when the visit is saved again, which
// a row in the month's log asks for.

struct RefundShares {
    int patient = 0, fund = 0, claim = 0;
};

struct Refund {
    struct Visit {
        PaymentRow row;
        RefundShares shares;
        int paidLater = 0;      // of what it had left unpaid
        int taken = 0;          // by the desk, for its bill, then and later
        bool lacksTick = false; // the desk still asks for money

        int owed() const; // his new share and what is not covered
        bool isPaidBack() const { return taken > owed(); }
    };

    Selection patient;    // as the patient form has him now
    ListingFilter listed; // its last day takes the refund, in its department and room
    QList<Visit> visits = {};
    QList<PaymentRow> later = {}; // insured visits after the last of them

    qint64 paid() const;
    qint64 owed() const; // the new shares in tens of won, and what is not covered
    qint64 due() const;
};

bool isRefundable(const PaymentRow &row);
bool isRefundClass(int insuranceClass);
QString refundDay(const ListingFilter &listed); // the period's last, but none to come

// Of the rows that the user marked, by their places in the listing. Throws DbError.
Refund RefundCalc(const Listing &listing, const QList<int> &marked, const Selection &patient);

struct RefundPosting {
    QStringList posted, skipped; // days; skipped ones were refunded or changed since they were listed
    qint64 amount = 0;           // of the posted ones
    QString trouble;             // what stopped it
};
// Each visit is posted whole, with its part of the amount, or not at all. A first visit within 30 days after
// them then becomes a return visit.
RefundPosting PostRefund(const Refund &refund, qint64 amount);
