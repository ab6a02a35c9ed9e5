#pragma once
#include "fee/price.h"

// A clinic with round rates, and orders in one line.

inline Class_Setup clinicSettings()
{
    Class_Setup setup;
    setup.setSetup(13, "04.의원");
    setup.setSetup(369, "20000701");
    const struct {
        int item;
        float price1, price2 = 0, price3 = 0;
    } rates[] = {
        {22, 2.5},
        {30, 55.4},
        {40, 15},
        {41, 15000},
        {42, 3200, 3000},
        {43, 30},
        {46, 20},
        {50, 1200, 1500},
        {51, 150, 148.5, 140.2},
        {52, 190, 188, 180},
        {53, 110, 107.35, 99},
        {54, 140, 138.4, 130},
        {58, 9},
        {61, 8.1},
        {62, 90},
        {84, 9.1},
        {85, 11.95},
        {87, 21.35},
        {93, 50},
        {96, 50},
        {101, 2.63},
    };
    for (const auto &rate : rates)
        setup.setRate(rate.item, 5, 19900101, rate.price1, rate.price2, rate.price3);
    return setup;
}

struct Prices {
    float material = 0, procedure = 0, general = 0, accident = 0, car = 0;
};

// classes: item class, fee modifier, receipt group, price type
inline AskLine order(const QString &code, const QString &claimCode, std::array<int, 4> classes,
                     const Prices &prices, float dose = 1, float days = 1, const QString &usage = {})
{
    AskLine line;
    line.Rec_NaeMCode = line.Rec_NaeMem = code;
    line.Rec_NaeYCode = claimCode;
    line.Rec_NaeBun1 = classes[0];
    line.Rec_NaeBun2 = classes[1];
    line.Rec_NaeBun3 = classes[2];
    line.Rec_NaeBun4 = classes[3];
    line.Rec_NaeDos = dose;
    line.Rec_NaeDay = days;
    line.Rec_NaeYb = usage;
    line.Calc_JeRouGa = prices.material;
    line.Calc_HengYeeGa = prices.procedure;
    line.Calc_ilBanGa = prices.general;
    line.Calc_SanJeGa = prices.accident;
    line.Calc_JaBoGa = prices.car;
    return line;
}

// A patient of 35, insured, on a return visit to internal medicine on a Monday.
inline Class_Asks visit(const std::vector<AskLine> &orders = {})
{
    Class_Asks asks;
    asks.Rec_Code = "1234";
    asks.Rec_Ymd = "20030512";
    asks.Rec_NaeWon_Bun = 1;
    asks.Rec_ChoJe_Bun = 4;
    asks.Rec_Kwa_Bun = 1;
    asks.Rec_DefMemo = "2003-05-12";
    asks.Age = 35;
    asks.Lines = orders;
    return asks;
}

// The statement as text: item, sub-item, claim code, name, unit price, quantity, days and who supplies it.
inline QStringList linesOf(const PricedVisit &priced)
{
    QStringList lines;
    for (const AskLine &line : priced.Lines)
        lines += QString("%1/%2 %3 %4 %5 x%6 x%7 %8")
                     .arg(line.Rec_NaeHang, line.Rec_NaeMok, line.Rec_NaeYCode, line.Rec_NaeMem)
                     .arg(line.Rec_NaeDanGa)
                     .arg(line.Rec_NaeTot)
                     .arg(line.Rec_NaeDay)
                     .arg(line.Rec_NaeTt1);
    return lines;
}
