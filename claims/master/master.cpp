#include "claims/master/master.h"

#include "fee/month/workingcopies.h"
#include "foundation/codes.h"
#include "platform/bytetext.h"

#include <QCryptographicHash>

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

int claimSource(const Class_Setup &setup, const QString &month, const QString &visitsStem)
{
    QString source = QString::number(databaseTime(monthPath(visitsStem, month)).toMSecsSinceEpoch());
    // The ward writes into its table all day, so that one's time tells nothing.
    for (Rows stay = Database(setup.Path_IpInf)
                         .rows("select Key || '^' || Bun || inil || outil || '^' || ChoStartil || ChoEndil "
                               "from {ipinf} where ascode = ? order by Key",
                               {month});
         stay.next();)
        source += '^' + stay.text(0);
    const QByteArray digits = QCryptographicHash::hash(source.toUtf8(), QCryptographicHash::Sha1).toHex();
    return digits.left(7).toInt(nullptr, 16); // the header of a master has room for 31 bits
}

void noteSource(const Database &master, int source)
{
    master.run(QString("pragma application_id = %1").arg(source));
}

bool isBuiltFrom(const Database &master, int source)
{
    Rows row = master.rows("pragma application_id");
    const int noted = row.next() ? int(row.number(0)) : 0;
    return !noted || noted == source;
}

static const Table headTable{"ask_head", {{"key", {"Key"}}}};
static const Table linesTable{"ask_nae", {{"key", {"Key"}}}};

MasterHead::MasterHead() : TableRow(headTable) {}
MasterLines::MasterLines() : TableRow(linesTable) {}

QString MasterLines::key(const QString &headKey, int row) { return headKey + '^' + zeroPadded(row, 2); }
