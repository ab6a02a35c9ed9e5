#pragma once
#include "foundation/record.h"

#include <algorithm>
#include <array>

class Class_Setup;

// A visit: one row for each patient and day in the visit list of a year and department. Reception opens it,
// every department moves its state, the close of the visit puts in the amounts.
class Class_List : public Record
{
public:
    Class_List();

    Text Rec_Key{this, "Key", 25}; // date and chart number: 200103151234
    Text Rec_Code{this, "Code", 15};
    Text Rec_Ymd{this, "Ymd", 8};
    Text Rec_Name{this, "Nm", 12};
    Text Rec_Id{this, "Id", 15};
    Number Rec_Nw{this, "nw"}; // medication days
    Text Rec_Tme{this, "Tme", 8};
    // What the visit costs, in won.
    Number Rec_TPrice{this, "tprice"};     // all of it: TotPrice and BiPrice
    Number Rec_TotPrice{this, "TotPrice"}; // what is covered
    Number Rec_BPrice{this, "BPrice"};     // the patient's share of that
    Number Rec_CPrice{this, "CPrice"};     // the insurer's
    Number Rec_BiPrice{this, "BiPrice"};   // what isn't covered: the patient pays it alone
    Number Rec_SPrice{this, "sprice"};     // the bill: BPrice and BiPrice, rounded or as typed at the close
    Text Rec_AsCode{this, "ascode", 15};
    // What the patient pays on that day; see payable().
    Number Rec_SHPrice{this, "shprice"}; // received, or to be received
    Number Rec_Dc{this, "Dc"};           // let off; a discount at the close is only in shprice
    Number Rec_MPrice{this, "MPrice"};   // left unpaid of this bill
    Number Rec_HPrice{this, "HPrice"};   // paid back, for whichever visits
    Number Rec_IPrice{this, "IPrice"};   // paid in on older debts

    enum Gb { Insurance = 1, Dept, Special, Exam, Room }; // as the patient's
    enum Sw {
        State = 1,  // ListState
        Paid,       // the desk's tick
        Prescribed, // the patient goes to a pharmacy
        InsurerKind,
        TakenEarlier, // won of shprice that the desk took before the latest close, or without a tick
    };
    enum Tn {
        Kind = 1,  // VisitKind
        CoPayment, // 1 a percentage, 2 flat
        DailyNumber,
        Protected,
        Outstanding, // in hundreds of won; only passed on, debts are summed from the rows
    };
    enum Tt {
        LabState = 1, // these three hold an OrderState
        XrayState,
        PhysioState,
        RefundMark,  // refundedMark once a part of this visit's bill was paid back
        FirstClosed, // the time
    };
    Family<Number, 5, Gb> Rec_Gb{this, "gb"};
    Family<Number, 5, Sw> Rec_Sw{this, "sw"};
    Family<Number, 5, Tn> Rec_Tn{this, "tn"};
    Family<Text, 5, Tt> Rec_Tt{this, "tt", 10};

    static constexpr const char *refundedMark = "R";
    bool isRefunded() const { return Rec_Tt(RefundMark) == refundedMark; }

    // The money of the day, from the row alone: close, message and desk all ask here. With a bill (sprice) of
    // 45,600, of which 2,600 stay unpaid, and 12,000 paid in on an old debt, 55,000 are payable. That is the
    // amount received (shprice) unless another was typed. When the desk took 5,600 of it in the morning it is
    // now to take 49,400.
    int payable() const { return payable(Rec_SPrice, Rec_MPrice, Rec_IPrice); }
    static int payable(int bill, int unpaid, int paidIn) { return std::max(0, bill - unpaid) + paidIn; }
    // What the tick is for. Below 0 the patient gets it back.
    int toTake() const { return Rec_SHPrice - Rec_Sw(TakenEarlier); }
    int taken() const { return Rec_Sw(Paid) ? Rec_SHPrice : Rec_Sw(TakenEarlier); }
    // What papers attest, ticked or not. More may have been typed, as it was handed over.
    int received() const { return std::min<int>(Rec_SHPrice, payable()); }
    // What the desk has taken for the bill itself, and may be paid back.
    int takenForBill() const { return std::max(0, std::min(taken(), payable()) - Rec_IPrice); }
    void setDebts(int leftUnpaid, int paidIn); // after the close: the amount received moves with them

    // What a calendar shows of a day: a patient's visit that was priced. -1: none that day.
    struct Day {
        int ChoJeJin = -1;   // visit kind
        int NeWonGb = -1;    // insurance class
        int TuYakil = -1;    // medication days
        int YulYek = -1;     // co-payment kind
        int NotVisible = -1; // protected
        int TotPrice = 0;
    };
    using Month = std::array<Day, 32>; // by the day of the month
    static Month pricedVisits(const Database &year, const QString &chtNo, const QString &yyyymm);

    // The month of Rec_Ymd and the one before, for Rec_Code. Also loads the visit of that day itself.
    Month Calender, CalenderOld;
    QString Calender_YM, Calender_YM_Old;
    bool Find_Calender(bool TwoMonthFind); // in January also December, which stands in last year's database

    void Clear() override;
    [[nodiscard]] bool Find() override;

protected:
    Values writeKey() const override;
};

// Beside its visit lists a department keeps one more database of their layout: the numbers of its claim
// files, and the visits in them.
QString ClaimNumbersPath(const Class_Setup &setup);
