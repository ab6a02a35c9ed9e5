#pragma once
#include "foundation/record.h"

#include <array>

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
    Number Rec_TPrice{this, "tprice"};
    Number Rec_TotPrice{this, "TotPrice"}; // total charge
    Number Rec_BPrice{this, "BPrice"};
    Number Rec_CPrice{this, "CPrice"};
    Number Rec_BiPrice{this, "BiPrice"};
    Number Rec_SPrice{this, "sprice"}; // fixed for collection when the visit closed
    Text Rec_AsCode{this, "ascode", 15};
    Number Rec_SHPrice{this, "shprice"};
    Number Rec_Dc{this, "Dc"};
    Number Rec_MPrice{this, "MPrice"}; // left unpaid
    Number Rec_HPrice{this, "HPrice"};
    Number Rec_IPrice{this, "IPrice"};      // unpaid amount that was paid in later
    Family<Number, 5> Rec_Gb{this, "gb"};   // insurance class, department, special category, exam kind, room
    Family<Number, 5> Rec_Sw{this, "sw"};   // 1 ListState, 2 paid tick, 5 won of shprice taken earlier
    Family<Number, 5> Rec_Tn{this, "tn"};   // 1 VisitKind, 2 co-payment kind, 4 protected
    Family<Text, 5> Rec_Tt{this, "tt", 10}; // 1 lab, 2 X-ray, 3 physiotherapy OrderState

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
