#pragma once
#include <QString>

// The patient on the form, as the payment window is opened with him.
struct Selection {
    enum Program { Chart, Reception, Claims };

    QString ChtNo;
    QString JuMin; // resident number
    QString Name;
    float Age = 0; // years.months
    int Insurance = 0;
    QString JoHap, BoHo_Sung, Pnm;
    int KwanGe = 0, JoHap_Bun = 0;
};
