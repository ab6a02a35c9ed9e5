#pragma once
#include <QString>
#include <array>

// What one screen hands to the next: the patient on screen, and what a pick dialog brought back.
struct Selection {
    enum Program { Chart = 31, Reception = 21, Claims = 0 };

    QString ChtNo;
    QString Code;  // picked code; before a pick dialog opens, its first search text
    QString JuMin; // resident number
    QString Name;
    int CallKind = Claims;
    QString Ymd;  // YYYYMMDD, or with dashes
    int Kind = 0; // a mode for the next dialog
    int SetupIdx = 1;
    float Age = 0;                 // years.months
    std::array<int, 6> ComboIdx{}; // 1 insurance class, 2 special category, 3 exam kind, 4 department, 5 room
    QString JoHap, BoHo_Sung, Pnm, Pid;
    int KwanGe = 0, JoHap_Bun = 0;
    QString Tt2, Tt3;
    bool PriceDone = false;
};
extern Selection SelectionContext;

void ClearSelection(); // all but the settings in use and PriceDone
