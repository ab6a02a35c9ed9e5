#include "claims/master/filedvisits.h"

#include "fee/month/workingcopies.h"
#include "foundation/codes.h"
#include "foundation/records/list.h"
#include "platform/bytetext.h"

#include <QSet>

QString filedVisit(const QString &month, int day, const QString &chtNo)
{
    return month + zeroPadded(day, 2) + chtNo;
}

int claimFile(int kind, int insurer, int number) { return (10 * kind + insurer) * 10'000 + number; }
int kindOfFile(int file) { return file / 100'000; }

static FiledVisits visitsIn(const Database &numbers, const QString &month)
{
    FiledVisits visits;
    for (Rows row =
             numbers.rows("select Key, tn1 from {list} where Ymd between ? and ?", {month, month + "99"});
         row.next();)
        visits[row.text(0)] = int(row.number(1));
    return visits;
}

FiledVisits filedVisits(const Class_Setup &setup, const QString &month)
{
    const QString path = ClaimNumbersPath(setup);
    return databaseExists(path) ? visitsIn(Database(path), month) : FiledVisits();
}

// Files of one insurer and kind that share a visit are the same claim, written anew: whoever was taken out of
// it meanwhile is in no file. What is returned or claimed in addition was in a regular one all the same.
static bool replaces(int file, int earlier)
{
    const int kind = kindOfFile(file);
    return file / 10'000 == earlier / 10'000 && (kind == ClaimKind::Regular || kind == ClaimKind::Omitted);
}

void noteFiledVisits(const Database &numbers, const QString &month, const FiledVisits &visits)
{
    const FiledVisits before = visitsIn(numbers, month);
    QSet<int> replaced;
    for (const auto &[visit, file] : visits.asKeyValueRange())
        if (const int earlier = before.value(visit); replaces(file, earlier)) replaced += earlier;
    for (const int file : std::as_const(replaced))
        numbers.run("delete from {list} where Ymd between ? and ? and tn1 = ?", {month, month + "99", file});
    for (const auto &[visit, file] : visits.asKeyValueRange())
        numbers.run("insert or replace into {list} (Key, Ymd, Code, tn1) values (?, ?, ?, ?)",
                    {visit, visit.left(8), visit.mid(8), file});
}
