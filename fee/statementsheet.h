#pragma once
#include "fee/price.h"
#include "platform/sheet.h"

// Who was treated where and for what, above the amounts of an industrial accident's claim. Dates YYYYMMDD.
struct AccidentHead {
    QString clinic, clinicCode, address;
    QString name, residentNumber, employer;
    QString approved, injured, firstTreated, from, to;
    bool isInpatient = false;
    int days = 0, outcome = 0;
    QString injuredPart;
    QStringList diagnoses = {}; // "S60.0-손가락의 타박상"; the form has room for six
};

// What a statement shows, be it of the visit on screen or of a claim over many visits.
struct ShownStatement {
    struct Line {
        QString hang, mok;
        int gu = 0, iii = 0;
        QString claimCode, orderCode, name;
        double unitPrice = 0, dose = 0, days = 0, amount = 0;
        int suTak = 0;
        bool isPrescribed = false;
        int uncoveredMark = 0;
        QString period = {}; // "030503~030517"
        QString mark = {};   // why the clinic dispensed it
    };
    struct Category {
        int He = 0;
        double I = 0, II = 0;
        int atNight = 0; // of its consultations, also on holidays; only a ward's bill tells
    };
    struct Totals {
        double So1 = 0, So2 = 0, Ga = 0, PGa = 0; // Ga in percent
        double Tot = 0, Bu = 0, Jang = 0, Cho = 0;
    };

    ShownStatement() = default;
    ShownStatement(const PricedStatement &priced, int insuranceClass);

    bool isAccident = false;
    std::optional<AccidentHead> accidentHead; // of a claim, whose lines are then the form's too
    QStringList missing;                      // what it lacks, in words
    QList<Line> lines;
    std::array<Category, Class_Asks::categories + 1> categories{}; // from 1
    std::array<double, 18> uncovered{};                            // by group, from 1
    Totals totals;
};

// A statement as tables to show and print: its sums as the claim form has them, and its lines.
class StatementSheet
{
public:
    void show(const ShownStatement &shown);

    Sheet head; // what is missing, and the head of an accident's form; mostly without rows
    Sheet sums;
    Sheet lines; // row n is the statement's line n - 1

private:
    void showHead(const ShownStatement &shown);
    void showSums(const ShownStatement &shown);
    void showAccidentSums(const ShownStatement &shown);
    void showLines(const ShownStatement &shown);
    void showAccidentLines(const ShownStatement &shown);
};
