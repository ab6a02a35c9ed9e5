#pragma once
#include <QStringList>

// An entry of the lists from which a printout gets its printer: 0 none, 1 the receipt printer on LPT1, 2 the
// ordinary one on LPT1, and so on to 14. What the list doesn't have is none.
struct PortChoice {
    int index = 0;

    static constexpr int ports = 7;
    static QStringList texts(int offered = ports); // "0.사용 않함", "1.LPT1:Pos Printer", ...
    bool isNone() const { return index < 1 || index > 2 * ports; }
    bool isPos() const { return index % 2 == 1; }
    QString port() const; // for printRaw, or the printer that the clinic has put in its place
};
