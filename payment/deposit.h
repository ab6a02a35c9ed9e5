#pragma once
#include "foundation/record.h"
#include "foundation/settings.h"

// What an inpatient paid in advance or was let off on one day: a row of the ward's ledger (Path_Misu).
class Deposit : public Record
{
public:
    Deposit();

    Text Rec_Key{this, "Key", 25}; // date and chart number
    Text Rec_Code{this, "Code", 15};
    Text Rec_Ymd{this, "Ymd", 8};
    Text Rec_Tme{this, "Tme", 8}; // of the last write
    Number Rec_BPrice{this, "BPrice"};
    Number Rec_SPrice{this, "sprice"}; // paid
    Number Rec_Dc{this, "Dc"};         // let off
    Number Rec_MPrice{this, "MPrice"};
    Number Rec_HPrice{this, "HPrice"};
    Number Rec_IPrice{this, "IPrice"};
    enum Tn { Admission = 1 }; // its number among the patient's
    enum Tt { PatientName = 1 };
    Family<Number, 5, Tn> Rec_Tn{this, "tn"};
    Family<Text, 5, Tt> Rec_Tt{this, "tt", 12};
};

// The databases with the deposits of a department's inpatients: departments that share the admissions see
// each other's.
QStringList ledgersOf(const Class_Setup &department);
