#include "chart/close/visitreceipt.h"

#include "fee/claimcodes.h"
#include "foundation/codes.h"
#include "payment/receipts/billeddays.h"
#include "platform/rounding.h"

// An industrial accident numbers its categories otherwise, and its patient pays none of them.
static Charges chargesOf(const PricedStatement &price, bool isAccident, bool isCar)
{
    Charges charges{.surcharge = int(roundHalfEven(price.Totals.Ga * 100.))};
    for (int category = 1; category <= Charges::Categories && !isAccident; ++category) {
        if (category > Charges::LastCovered && !(isCar && category == Charges::CarOthers)) continue;
        charges.I[category] = price.Categories[category].I;
        charges.II[category] = price.Categories[category].II;
    }
    for (const AskLine &line : price.Lines)
        if (line.Rec_NaeHang == "NO" && isCharged(line))
            charges.add(HangMokToRow(line.Rec_NaeHang, line.Rec_NaeMok, 0), true,
                        roundHalfUp(line.Rec_NaePrice));
    return charges;
}

Receipt receiptOf(const ClosingVisit &closing, const Class_List &paid)
{
    using namespace InsuranceClass;
    const Visit &visit = closing.visit;
    const FeeTotals &totals = closing.price.Totals;
    const int insurance = visit.insuranceClass;
    const bool isAccident = insurance == AccidentOut || insurance == AccidentIn;
    const bool hasShares = !isAccident && insurance != GeneralOut && insurance != GeneralIn;

    Receipt receipt = Receipt::blank(Receipt::Outpatient, visit.chtNo(), visit.patient.Rec_Name);
    receipt.period = QDate::fromString(visit.ymd, "yyyyMMdd").toString("yyyy년 MM월 dd일");
    receipt.marks = nightMarks(visit.kind);
    receipt.department = Setup(Setting::Department).mid(3);
    receipt.patientClass = patientClassText(insurance);
    receipt.add(chargesOf(closing.price, isAccident, insurance == CarOut || insurance == CarIn), insurance);
    receipt.debts = paid.Rec_IPrice - paid.Rec_MPrice;
    qint64 received = paid.received();
    // The bill of a refunded visit still holds the money that he got back.
    if (paid.isRefunded()) received += qint64(cutTo(totals.BuWon, 10)) + totals.GrandTot - paid.Rec_SPrice;
    receipt.settle(hasShares ? totals.BuWon : 0, hasShares ? qint64(roundHalfEven(totals.Cho)) : 0, received);
    return receipt;
}
