#include "claims/master/master.h"

#include "fee/month/workingcopies.h"
#include "foundation/codes.h"
#include "platform/bytetext.h"

static QString kindAndMonth(const QString &month, int kind)
{
    return monthPath(ClaimKind::filePrefix(kind).toUpper(), month);
}

QString workingMasterPath(const Class_Setup &setup, const QString &month, int kind)
{
    return workingPath(setup, "ask" + kindAndMonth(month, kind));
}

QString finishedMasterPath(const Class_Setup &setup, const QString &month, int kind)
{
    return setup.Path_Mast + kindAndMonth(month, kind);
}

// In the file's own header, so that the tables stay as their other readers know them.
void noteUnbuiltClaims(const Database &master, int count)
{
    master.run(QString("pragma user_version = %1").arg(count));
}

int unbuiltClaims(const Database &master)
{
    Rows row = master.rows("pragma user_version");
    return row.next() ? int(row.number(0)) : 0;
}

// The header has room for 31 bits of the milliseconds.
static int headerNumber(const QDateTime &time) { return int(time.toMSecsSinceEpoch() & 0x7fff'ffff); }

void noteVisitsTime(const Database &master, const QDateTime &time)
{
    master.run(QString("pragma application_id = %1").arg(headerNumber(time)));
}

bool isBuiltFrom(const Database &master, const QDateTime &time)
{
    Rows row = master.rows("pragma application_id");
    const int noted = row.next() ? int(row.number(0)) : 0;
    return !noted || noted == headerNumber(time);
}

static const Table headTable{"ask_head", {{"key", {"Key"}}}};
static const Table linesTable{"ask_nae", {{"key", {"Key"}}}};

MasterHead::MasterHead() : TableRow(headTable) {}
MasterLines::MasterLines() : TableRow(linesTable) {}

QString MasterLines::key(const QString &headKey, int row) { return headKey + '^' + zeroPadded(row, 2); }
