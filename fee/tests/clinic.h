#pragma once
#include "fee/price.h"

#include <QMap>
#include <QMetaType>

// A clinic with few rates, its visits, and what they come to as text.

struct RatePrices {
    float price1, price2 = 0, price3 = 0;
};

inline QMap<int, RatePrices> clinicRates()
{
    return {{22, {2.5}},
            {30, {55.4}},
            {40, {15}},
            {41, {15000}},
            {42, {3200, 3000}},
            {43, {30}},
            {46, {20}},
            {50, {1200, 1500}},
            {51, {150, 148.5, 140.2}},
            {52, {190, 188, 180}},
            {53, {110, 107.35, 99}},
            {54, {140, 138.4, 130}},
            {58, {9}},
            {61, {8.1}},
            {62, {90}},
            {84, {9.1}},
            {85, {11.95}},
            {87, {21.35}},
            {93, {50}},
            {96, {50}},
            {101, {2.63}}};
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

// A visit to internal medicine of a clinic, by an insured patient of 35 on a Monday, and without a
// consultation unless a kind is given.
struct Visit {
    std::vector<AskLine> orders = {};
    QString ymd = "20030512";
    int insurance = 1;
    int kind = 0;
    int special = 0;
    float age = 35;
    int department = 1;
    QString disease = {};
    QMap<int, QString> options = {};
    QMap<int, RatePrices> rates = {};
    Stay stay = {};
    QList<SupplyDay> supplied = {};
    int days = 1;

    PricedStatement priced() const
    {
        Class_Setup setup;
        setup.setSetup(13, "04.의원");
        setup.setSetup(369, "20000701");
        for (auto option = options.begin(); option != options.end(); ++option)
            setup.setSetup(option.key(), option.value());
        QMap<int, RatePrices> all = clinicRates();
        all.insert(rates);
        for (auto rate = all.begin(); rate != all.end(); ++rate)
            setup.setRate(rate.key(), 5, 19900101, rate->price1, rate->price2, rate->price3);

        Class_Asks asks;
        asks.Rec_Code = "1234";
        asks.Rec_Ymd = ymd;
        asks.Rec_NaeWon_Bun = insurance;
        asks.Rec_ChoJe_Bun = kind;
        asks.Rec_TukYe_Bun = special;
        asks.Rec_Kwa_Bun = department;
        asks.Rec_DefMemo = "야간";
        asks.Age = age;
        asks.Lines = orders;
        if (!disease.isEmpty()) asks.Diseases.emplace_back().Rec_DisCode = disease;
        return price(asks,
                     {setup, stay, days, [&](const Class_Asks &, const QString &from, const QString &until) {
                          QList<SupplyDay> found;
                          for (const SupplyDay &day : supplied)
                              if (day.ymd >= from && day.ymd <= until) found += day;
                          return found;
                      }});
    }
};
Q_DECLARE_METATYPE(Visit)

// "04/02 KK020000 정맥내주사 660 x1 x1 2": place, claim code, name, unit price, quantity, days, 2 supplied in
// house.
inline QStringList linesOf(const PricedStatement &priced)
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

// "18: 1 845+660": category, count, amounts I and II.
inline QStringList categoriesOf(const PricedStatement &priced)
{
    QStringList categories;
    for (int i = 1; i <= Class_Asks::categories; ++i) {
        const CategoryTotal &category = priced.Categories[i];
        if (category.He || category.I || category.II)
            categories += QString("%1: %2 %3+%4")
                              .arg(i)
                              .arg(category.He)
                              .arg(category.I, 0, 'g', 7)
                              .arg(category.II, 0, 'g', 7);
    }
    return categories;
}
