#include "reception/registration/chartnumbers.h"

#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/database.h"
#include "platform/linefile.h"

static int desk()
{
    return Setup(Setting::ChartNumbering) == "YES1" ? 1 : Setup(Setting::ChartNumbering) == "YES2" ? 2 : 0;
}
static QString deskFile() { return QString("%1_%2.ini").arg(Settings::current().Path_Person).arg(desk()); }
static qint64 numberOf(const QString &text) { return qint64(leadingNumber(text)); }

static QString lastOfDesk() { return readLines(deskFile()).value(0).trimmed(); }

// Without the file the desk begins after the largest number again, and no number is given twice: so a folder
// that can't be written stops nobody.
static void setLastOfDesk(const QString &number) { writeLines(deskFile(), {number}); }

bool ChartNumbers::areProposed()
{
    return isOn(Setting::AutoChartNumbers) && (isOn(Setting::ChartNumbering) || desk());
}

// In any department: a visit that was saved, one that he was received for this year, or a note.
static bool hasPast(const QString &number)
{
    QList<std::pair<QString, QString>> asked;
    for (int k = 1; k <= Settings::count(); ++k) {
        const Class_Setup &setup = Settings::at(k);
        const std::pair<QString, QString> tables[] = {{setup.Path_Month, "NaeWonMonth"},
                                                      {setup.Path_List + Clock::ymd().left(4), "list"},
                                                      {setup.Path_History, "history"}};
        for (const auto &[path, table] : tables) {
            if (path.isEmpty() || asked.contains(std::pair(path, table))) continue;
            asked.emplace_back(path, table);
            if (Database(path).rows(QString("select 1 from {%1} where Code = ?").arg(table), {number}).next())
                return true;
        }
    }
    return false;
}

QString ChartNumbers::next(const QString &number)
{
    const Reading reading;
    qint64 next = numberOf(number) + 1;
    while ((desk() && next % 2 != desk() % 2) || hasPast(QString::number(next))) ++next;
    return QString::number(next);
}

std::optional<ChartNumbers::Proposal> ChartNumbers::propose()
{
    if (!areProposed()) return {};
    QString last;
    if (desk()) last = lastOfDesk();
    if (last.isEmpty()) {
        const Database people(Settings::current().Path_Person);
        Rows row = people.rows("select max(cast(Code as integer)) from {person}");
        last = QString::number(row.next() ? row.number(0) : 0);
        if (desk()) setLastOfDesk(last);
    }
    return Proposal{next(last), last};
}

void ChartNumbers::remember(const QString &number)
{
    if (isOn(Setting::AutoChartNumbers) && desk() && numberOf(number) > numberOf(lastOfDesk()))
        setLastOfDesk(number);
}
