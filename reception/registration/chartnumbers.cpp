#include "reception/registration/chartnumbers.h"

#include "foundation/records/capture.h"
#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/database.h"
#include "platform/linefile.h"
#include "reception/registration/appointments.h"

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

// Where the department at work keeps something under chart numbers.
static QList<std::pair<QString, QString>> patientTables()
{
    const Class_Setup &setup = Settings::current();
    const QString today = Clock::ymd();
    return {{setup.Path_Month, "NaeWonMonth"},         // visits that were saved,
            {setup.Path_List + today.left(4), "list"}, // and this year's that the desk opened
            {monthPath(setup.Path_Chart, today), "present"},
            {setup.Path_IpInf, "ipinf"},
            {setup.Path_Misu, "misu"},
            {setup.Path_ChartGrp, "capture"},
            {setup.Path_LabEtc, "labetc"},
            {setup.Path_History, "history"}, // and the other dated notes
            {setup.Path_Bang, "history"},
            {setup.Path_LabEtc, "entlab"},
            {setup.Path_LabEtc, "eyelab"},
            {setup.Path_LabEtc, "ob"},
            {setup.Path_LabEtc, "sanlab"},
            {setup.Path_Delivery, "prgdata"},
            {setup.Path_Delivery, "dvnote"},
            {setup.Path_Vac, "vac_list"}};
}

bool ChartNumbers::isBooked(const QString &number)
{
    const QString yesterday = Clock::today().addDays(-1).toString("yyyyMMdd");
    return !Settings::current().Path_Reserve.isEmpty() && Appointment::firstAfter(yesterday, number);
}

bool ChartNumbers::isKnown(const QString &number)
{
    const Reading reading;
    QSet<std::pair<QString, QString>> asked;
    for (int k = 1; k <= Settings::count(); ++k) {
        const AtWork atWork(k);
        for (const auto &[path, table] : patientTables()) {
            if (path.isEmpty() || asked.contains({path, table})) continue;
            asked.insert({path, table});
            if (Database(path).rows(QString("select 1 from {%1} where Code = ?").arg(table), {number}).next())
                return true;
        }
        const QString photo = number + ".000";
        if (isBooked(number) || QFile::exists(findPicture(photo))) return true;
    }
    return false;
}

QString ChartNumbers::next(const QString &number)
{
    const Reading reading;
    qint64 next = numberOf(number) + 1;
    while ((desk() && next % 2 != desk() % 2) || isKnown(QString::number(next))) ++next;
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
