#include "foundation/search/patientsearch.h"

#include "foundation/settings.h"

static const QString lastSign = QString::fromUcs4(U"\U0010FFFF");

PatientSearch::PatientSearch() : persons_(Settings::current().Path_Person) {}

QList<PatientSearch::Patient> PatientSearch::find(By by, const QString &text, bool similarNames) const
{
    static const char *const columns[] = {"Nm", "Code", "Id", "pnm5", "Pid"};
    const bool isName = by == Name || by == InsuredName;
    const bool beginning = isName ? similarNames : by == ResidentNumber || text.size() > 1;
    const QString last = beginning ? text + lastSign : text;
    const QString order = !isName ? columns[by] : similarNames ? "Nm, Code" : "Code";
    return between(columns[by], text, last, order);
}

QList<PatientSearch::Patient> PatientSearch::fromResidentNumber(const QString &first) const
{
    return between("Id", first, lastSign, "Id");
}

QList<PatientSearch::Patient> PatientSearch::between(const char *column, const QString &first,
                                                     const QString &last, const QString &order) const
{
    // A range and not "like": every character means itself, and the column's index finds the first rows.
    const QString sql = QString("select Code, Nm, Id, pnm5, Pid, Tel from {person} "
                                "where %1 between ? and ? order by %2 limit %3")
                            .arg(column, order)
                            .arg(most);
    QList<Patient> found;
    for (Rows row = persons_.rows(sql, {first, last}); row.next();)
        found +=
            {row.trimmed(0), row.trimmed(1), row.trimmed(2), row.trimmed(3), row.trimmed(4), row.trimmed(5)};
    return found;
}
