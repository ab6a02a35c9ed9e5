#pragma once
#include "fee/asks.h"
#include "look/sheetview.h"

// The days of a month in one row, with the kind of visit under those of the claim on screen. Of a stay over
// two months the later visit marks a day that both have.
class DayStrip : public SheetView
{
    Q_OBJECT
public:
    DayStrip();
    void setVisits(const std::vector<Class_Asks> &visits);

signals:
    void visitChosen(const QDate &day); // a marked day, in its own month
    void dayChosen(int day);            // any other

private:
    void choose(int day);

    Sheet sheet_;
    QMap<int, QDate> visits_;
};
