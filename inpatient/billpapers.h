#pragma once
#include "fee/statementsheet.h"
#include "inpatient/billsheet.h"

// What the desk has in hand of one bill: the ward's sheet and the official receipt, fresh from a calculation
// or, one of the two, from the store. They have no number until the receipt is stored.
struct BillPapers {
    BillSheet sheet;
    Receipt receipt = Receipt::blank(Receipt::Inpatient);
    std::optional<InpatientBill> bill; // none when they are empty or reopened

    // By the statements, rates and names of the admission's department. A month that can't be read is a
    // DbError.
    static BillPapers ofStay(const WardPatient &patient, const Admission &admission, const QDate &from,
                             const QDate &to, const Payments &payments);
    static BillPapers ofStored(const StoredReceipt &stored);

    void store();
    enum Form { WardSheet, OneReceipt, TwoReceipts };
    // A clinic with pre-printed forms prints on these, whatever is on screen. Nothing from an empty one.
    std::optional<Printout> printout(Form form) const;
};

// The ward's receipts, of both forms: a period's by day, a patient's by number, the highest first.
QList<ReceiptHead> ListInpatientReceipts(const QDate &from, const QDate &to);
QList<ReceiptHead> ListInpatientReceipts(const QString &chtNo);

ShownStatement statementOf(const InpatientBill &bill);
