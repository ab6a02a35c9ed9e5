#pragma once
#include "fee/asks.h"
#include "fee/slip.h"
#include "foundation/department.h"

// A diagnosis of the visit, as the diagnosis pane shows it.
struct DiagnosisLine {
    QString code;    // "+" right, "-" left or "*" both sides may follow
    QString name;    // "(우측)..." tells the side or site
    QString started; // YYYYMMDD
    int surgery = 0;
    Department department;
    int outcome = 0;
    QString specialCode; // of a patient with a reduced share
    QString cause;       // of an injury
    int kind = 0, arrival = 0, admission = 0;
    bool fixedAmount = false;

    bool isBlank() const { return code.isEmpty(); }
    bool operator==(const DiagnosisLine &) const = default;
};

// The diagnoses of the visit on screen, in rows from 1 to 12 of which some may be empty. The
// first one is the main diagnosis. Stored they belong to the patient's month and claim class,
// and every save writes them anew.
class Diagnoses
{
public:
    static constexpr int most = 12;
    static constexpr int withMarks =
        6; // only the first are stored with the cause of an injury and the fixed amount

    int rows() const; // to show: an empty one after the last, while there is room
    const DiagnosisLine &at(int row) const;
    const DiagnosisLine &of(const QString &code) const; // a blank one when it isn't there
    DiagnosisLine &operator[](int row);
    int mainRow() const;
    int firstFree() const;              // 0 when there are 12
    QList<DiagnosisLine> lines() const; // without the empty rows
    bool contains(const QString &code) const;
    bool hasRoomForMarks(int row) const;

    // Looks a typed code up (the clinic's own or the classification's, with or without its dot, a side
    // mark behind it) and fills the row. False when there is none: the row is empty then. Throws DbError,
    // and the row stays as it was.
    bool enter(int row, const QString &typed, const QString &ymd);
    // The same in the first free row, unless the code is there already. False when nothing was added.
    bool add(const QString &typed, const QString &ymd);

    void makeMain(int row);
    static QStringList sites();                 // the three sides and the clinic's own
    void setSite(int row, const QString &site); // one of them before the name; empty takes it away
    void markSurgery();                         // the main diagnosis was operated on
    void clear(int row);
    void clear() { rows_.clear(); }

    // The stored row of a month and claim class, and the same diagnoses in the claim, whose
    // head is filled.
    void load(const Class_ChtDisease &stored);
    void store(Class_ChtDisease &stored, Class_Asks &claim) const;

    bool operator==(const Diagnoses &other) const { return lines() == other.lines(); }

private:
    QList<DiagnosisLine> rows_;
};
