#pragma once
#include "foundation/record.h"
#include "foundation/settings.h"

// The claim master holds a month's claims of one ClaimKind, each merged over its visits. The claim files are
// written from it. A month is YYYYMM.

QString workingMasterPath(const Class_Setup &setup, const QString &month, int kind);  // in the claims folder
QString finishedMasterPath(const Class_Setup &setup, const QString &month, int kind); // of a complete build

// The master of a stopped build knows how many of the chosen claims it lacks: whoever claims from it may be
// another clerk, on another day.
void noteUnbuiltClaims(const Database &master, int count);
int unbuiltClaims(const Database &master);

// A number for what a month's claims are made from: its visits, as Path_DayAsk or a copy has them, and the
// stays that are claimed in it. It is another one when they have changed.
int claimSource(const Class_Setup &setup, const QString &month, const QString &visitsStem);

// Every master knows its own. What was corrected or deleted since is claimed from it as it was.
void noteSource(const Database &master, int source);
bool isBuiltFrom(const Database &master, int source); // an older one may not know

// A claim with its sums and shares. What differs between its visits is the last one's.
class MasterHead : public TableRow
{
public:
    MasterHead();
    static constexpr int categories = 60;

    Text Rec_Key{this, "Key", 40}; // ClaimRow::key
    Text Rec_Code{this, "Code", 15};
    Text Rec_Ymd{this, "Ymd", 8};
    Number Rec_JoHap_Bun{this, "JoHap_Bun"}; // ClaimClassCode
    Number Rec_Nae_Bun{this, "Nae_Bun"};     // InsuranceClass
    Text Rec_Johap{this, "Johap", 15};
    Number Rec_Jong{this, "Jong"};
    Number Rec_ChoJe{this, "ChoJe"}; // 9 with surgery
    Number Rec_TukYe{this, "TukYe"}; // SpecialCase
    Text Rec_Boho_Sung{this, "Boho_Sung", 15};
    Text Rec_Jumin{this, "Jumin", 15};
    Number Rec_YulYek{this, "YulYek"}; // ShareKind
    Number Rec_He0{this, "he0"};       // there is no category 0
    Family<Number, categories> Rec_He{this, "he"};
    Double Rec_I0{this, "i0"};
    Family<Double, categories> Rec_I{this, "i"};
    Double Rec_II0{this, "ii0"};
    Family<Double, categories> Rec_II{this, "ii"};
    Family<Double, 2> Rec_So{this, "So"};
    Number Rec_Ga{this, "Ga"};
    Double Rec_PGa{this, "PGa"};
    Double Rec_Tot{this, "Tot"};
    Double Rec_Bu{this, "bu"};
    Double Rec_Jang{this, "Jang"};
    Double Rec_Dae{this, "Dae"};
    Double Rec_Cho{this, "Cho"};
    Number Rec_LineRows{this, "tn1"};
    Number Rec_Department{this, "tn2"};
    Number Rec_Room{this, "tn3"};
    Number Rec_CareDays{this, "tn4"};
    Number Rec_Visits{this, "tn5"};
    Text Rec_MainDiagnosis{this, "tt1", 10}; // of an outpatient
    Text Rec_Relationship{this, "tt2", 10};
    Text Rec_FirstVisit{this, "tt3", 10};
    Text Rec_Outsourced{this, "tt4", 10}; // "9" with an outsourced test, else "0"
    Text Rec_StayDays{this, "tt5", 10};
    Text Rec_Nm{this, "Nm", 10};
    Text Rec_Pnm{this, "Pnm", 10};
    Text Rec_NaeWon{this, "NaeWon", 100}; // "03,10,17"; of an inpatient the period, "20030420,20030510"
    Text Rec_TuYak{this, "TuYak", 100};   // medication days given on days 1 to 31: "0,0,3,0,..."
};

// Ten lines of a claim.
class MasterLines : public TableRow
{
public:
    MasterLines();
    static constexpr int lines = 10;

    Text Rec_Key{this, "Key", 45}; // the head's, "^" and Rec_No
    Text Rec_Code{this, "Code", 15};
    Text Rec_Ymd{this, "Ymd", 8};
    Text Rec_No{this, "no", 2}; // from "01"
    Number Rec_JoHap_Bun{this, "JoHap_Bun"};
    Number Rec_Nae_Bun{this, "Nae_Bun"};
    Text Rec_Johap{this, "Johap", 15};
    Family<Text, lines> Rec_Hang{this, "hang", 2}; // empty after the last line
    Family<Text, lines> Rec_Mok{this, "mok", 2};
    Family<Text, lines> Rec_Gu{this, "gu", 2};
    Family<Text, lines> Rec_III{this, "iii", 1};
    Family<Text, lines> Rec_YCode{this, "ycode", 10};
    Family<Text, lines> Rec_MCode{this, "code", 8};
    Family<Text, lines> Rec_Mem{this, "mem", 30};
    Family<Text, lines> Rec_DanGa{this, "dan", 10};
    Family<Text, lines> Rec_Dose{this, "day", 5}; // these two columns are named the other way round
    Family<Text, lines> Rec_Days{this, "tot", 8};
    Family<Text, lines> Rec_Price{this, "price", 10};
    Family<Text, lines> Rec_Date{this, "ymd", 8}; // "20030517", "L/030517" when outsourced, mostly empty
    Family<Text, lines> Rec_SuTak{this, "sutak", 1};
    Family<Text, lines> Rec_Mark{this, "bun", 1};
    Family<Number, 2> Rec_Tn{this, "tn"};
    Family<Text, 2> Rec_Tt{this, "tt", 10};

    static QString key(const QString &headKey, int row); // rows 1 to MasterHead::Rec_LineRows
};
