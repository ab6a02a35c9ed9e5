#pragma once
#include "foundation/record.h"

#include <array>

// An order as the slip keeps it. Free text has a name and no code.
struct SlipLine {
    QString Rec_Codes; // with its markers
    QString Rec_Nms;
    float Rec_Dos = 0;
    float Rec_Day = 0;
    QString Rec_Yb; // usage
    int Rec_Sw = 0;
    int Rec_Bun = 0; // ItemClass

    bool isText() const { return Rec_Codes.isEmpty() && !Rec_Nms.isEmpty(); }
    bool isBlank() const { return Rec_Codes.isEmpty() && Rec_Nms.isEmpty(); }
    bool operator==(const SlipLine &) const = default;
};

// A row of table slip: 30 orders of a visit, with the visit's head repeated in each row.
class SlipRow : public TableRow
{
public:
    SlipRow();
    static constexpr int lines = 30;

    Text Rec_Key{this, "key", 26}; // date, chart number, "^" and the row's number; a routine's name
    Text Rec_Code{this, "Code", 15};
    Text Rec_Ymd{this, "Ymd", 8};
    Text Rec_No{this, "no", 2};
    Text Rec_DefDay{this, "DefDay", 30}; // the date and its night or holiday mark
    Number Rec_JoHap_Bun{this, "JoHap_Bun"};
    Text Rec_JoHap{this, "Johap", 15};
    Number Rec_KwanGe{this, "KwanGe"};
    Text Rec_BoHo_Sung{this, "Boho_Sung", 15};
    Text Rec_JuMin{this, "Jumin", 15};
    Number Rec_YulYek{this, "YulYek"};
    Text Rec_Nm{this, "Nm", 10};
    Text Rec_Pnm{this, "Pnm", 10};
    Number Rec_Ga{this, "Ga"};
    Single Rec_PGa{this, "PGa"};
    Single Rec_Tot{this, "Tot"};
    Single Rec_Bu{this, "bu"};
    Single Rec_Cho{this, "Cho"};
    Single Rec_Jang{this, "Jang"};
    Single Rec_Dae{this, "Dae"};
    Single Rec_Catolic{this, "Catolic"};
    Family<Text, lines> Rec_Codes{this, "code", 10};
    Family<Text, lines> Rec_Nms{this, "nm", 26};
    Family<Single, lines> Rec_Dos{this, "dos"};
    Family<Single, lines> Rec_Day{this, "day"};
    Family<Text, lines> Rec_Yb{this, "yb", 5};
    Family<Number, lines> Rec_Sw{this, "sw"};
    Family<Number, lines> Rec_Bun{this, "bun"};
    enum Tn { RowCount = 1, Protected };
    enum Tt {
        Surgery = 1,   // "9" or "0"
        Physiotherapy, // "1" or "0"
        RoutineGroup = 1,
        RoutineTotal, // in won, when the routine was saved
    };
    enum Gb {
        Insurance = 1, // InsuranceClass
        Kind,          // VisitKind
        Special,       // SpecialCase
        Dept,          // its place in the list of departments
        Room,
    };
    Family<Number, 2, Tn> Rec_Tn{this, "tn"};
    Family<Text, 2, Tt> Rec_Tt{this, "tt", 10};
    Family<Single, 2> Rec_So{this, "so"}; // covered amounts I and II
    Family<Number, 5, Gb> Rec_Gb{this, "gb"};

    SlipLine line(int i) const; // 1 to 30
};

// The orders of one visit, or of one routine. Head holds what every row of it repeats.
class Class_Slip
{
public:
    static constexpr int most = 260;

    SlipRow Head;
    QList<SlipLine> Lines;  // compact: no blank line between two others
    bool Rt_Insert = false; // a routine: one row under Head.Rec_Key

    void Clear();
    void PreSlipSort(); // free text first
    void SlipBunSort(); // and the orders by their class

    // Inside a save: replaces the visit's rows.
    void store(const Database &chart) const;
    bool isStoredIn(const Database &chart) const; // storing it would change nothing
    // False when the visit has no slip.
    bool load(const Database &chart, const QString &ymd, const QString &chtNo);
    static void remove(const Database &chart, const QString &ymd, const QString &chtNo);
    static QString key(const QString &ymd, const QString &chtNo, int row);

private:
    QList<SlipRow> tableRows() const;
};

// A patient's diagnoses of one month and claim class, up to 12 in one row. A routine has 6.
class Class_ChtDisease : public Record
{
public:
    Class_ChtDisease();
    static constexpr int most = 12;

    Text Rec_Key{this, "key", 20}; // chart number, "^" and Sw; a routine's name
    Text Rec_Code{this, "Code", 15};
    Text Rec_Sw{this, "Sw", 2}; // AskClassCode
    Family<Text, most> Rec_Codes{this, "code", 10};
    Family<Text, most> Rec_Nm{this, "nm", 50};
    Family<Text, most> Rec_Tuk{this, "tuk", 8};
    Family<Number, most> Rec_Gb{this, "gb"};
    Family<Number, most> Rec_SuSul{this, "susul"};
    Family<Number, most> Rec_Kwa{this, "kwa"};
    Family<Text, most> Rec_DayS{this, "day", 8};
    Family<Number, most> Rec_Way{this, "way"};
    Family<Number, most> Rec_Wayy{this, "wayy"};
    Family<Number, most> Rec_Kulka{this, "kulka"};
    Family<Text, 6> Rec_Sang{this, "sang", 2};
    Family<Text, 6> Rec_TempText{this, "temptext", 10};
    Family<Number, 2> Rec_Tn{this, "tn"};
    Family<Text, 2> Rec_Tt{this, "tt", 10};
};
