#pragma once
#include <QString>
#include <optional>

// Numbers for new patients. AutoChartNumbers has the program propose them, ChartNumbering says how: "YES" the
// number after the largest; "YES1" and "YES2" give two desks odd and even ones, each after the last that its
// own file remembers, so that they never propose the same.
namespace ChartNumbers
{
bool areProposed();
// Whether anything is kept under it: a deleted patient leaves his visits, notes, pictures and debts under his
// number. Throws DbError.
bool isKnown(const QString &number);
bool isBooked(const QString &number); // from today on, in the department at work; throws DbError
QString next(const QString &number);  // this desk's next free one; throws DbError

struct Proposal {
    QString number;
    QString last; // after which it comes
};
std::optional<Proposal> propose(); // throws DbError

void remember(const QString &number); // after a patient was stored under it
} // namespace ChartNumbers
