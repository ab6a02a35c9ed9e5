#pragma once
#include <QString>
#include <optional>

// Numbers for new patients. AutoChartNumbers has the program propose them, ChartNumbering says how: "YES" the
// number after the largest; "YES1" and "YES2" give two desks odd and even ones, each after the last that its
// own file remembers, so that they never propose the same.
namespace ChartNumbers
{
bool areProposed();
// This desk's next one. A deleted patient leaves his visits, notes and debts under his number, so such a one
// is passed over. Throws DbError.
QString next(const QString &number);

struct Proposal {
    QString number;
    QString last; // after which it comes
};
std::optional<Proposal> propose(); // throws DbError

void remember(const QString &number); // after a patient was stored under it
} // namespace ChartNumbers
