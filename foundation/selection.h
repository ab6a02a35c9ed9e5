#pragma once
#include <QString>
#include <array>

// The patient whom the payment window and the capture station open with, and the department at work.
struct Selection {
    enum Program { Chart, Reception, Claims };

    QString ChtNo;
    QString JuMin; // resident number
    QString Name;
    QString Ymd; // YYYYMMDD, or with dashes
    int SetupIdx = 1;
    float Age = 0;                 // years.months
    std::array<int, 6> ComboIdx{}; // 1 insurance class, 2 special category, 3 exam kind, 4 department, 5 room
    QString JoHap, BoHo_Sung, Pnm;
    int KwanGe = 0, JoHap_Bun = 0;
};
extern Selection SelectionContext;

void ClearSelection(); // all but the settings in use
