#include "reception/registration/appointments.h"

#include "foundation/codes.h"
#include "foundation/records/masters.h"
#include "foundation/settings.h"
#include "foundation/telling.h"
#include "foundation/texts.h"

QStringList Appointment::purposes()
{
    QStringList texts{""};
    for (int i = 0; i < 10 && !Setup(Setting::FirstAppointmentName + i).trimmed().isEmpty(); ++i)
        texts += Setup(Setting::FirstAppointmentName + i).trimmed();
    return texts;
}

QStringList Appointment::supportRooms()
{
    return {"00.구분없음", "01.검사실", "02.방사선실", "03.특수방사선실", "04.물리치료실", "05.수술실"};
}

QString Appointment::timeOf(const QString &typed)
{
    const QString time = typed.size() == 4 ? typed + "00" : typed;
    return QTime::fromString(time, "HHmmss").isValid() ? time : QString();
}

static QList<Appointment> appointmentsWhere(const QString &condition, const Values &values)
{
    // Older rows have colons in their time.
    const QString sql = "select Ymd, Code, Nm, tt1, tt2, replace(Tme, ':', '') as time, Mem, gb1, gb2, gb3 "
                        "from {reserve} where " +
                        condition + " order by Ymd, time";
    QList<Appointment> found;
    for (Rows row = Database(Settings::current().Path_Reserve).rows(sql, values); row.next();) {
        const auto text = [&](int column) { return row.trimmed(column); };
        const auto place = [&](int column) { return int(row.number(column)); };
        found += {text(0),  text(1), text(2), text(3) + text(4), text(5), text(6), Department(place(7)),
                  place(8), place(9)};
    }
    return found;
}

static std::optional<Appointment> firstOf(const QList<Appointment> &found)
{
    return found.isEmpty() ? std::nullopt : std::optional(found.first());
}

std::optional<Appointment> Appointment::find(const QString &ymd, const QString &chtNo)
{
    return firstOf(appointmentsWhere("Key = ?", {ymd + chtNo}));
}

std::optional<Appointment> Appointment::firstAfter(const QString &ymd, const QString &chtNo)
{
    return firstOf(appointmentsWhere("Ymd > ? and Code = ?", {ymd, chtNo}));
}

QList<Appointment> Appointment::alike(const QString &from, const QString &to) const
{
    return appointmentsWhere("Ymd between ?1 and ?2 and ?3 in (0, gb1) and ?4 in (0, gb2) and ?5 in (0, gb3) "
                             "and instr(lower(ifnull(Mem, '')), lower(ifnull(?6, '')))",
                             {from, to, department.place(), room, supportRoom, purpose});
}

// He has one a day: with another department that has a list of its own, he would no longer be expected on the
// first one's.
bool Appointment::mayReplace() const
{
    if (Settings::count() == 1) return true;
    Class_Reserve other;
    const auto find = [&] { other.load(Database(Settings::current().Path_Reserve), {ymd + chtNo}); };
    if (!telling(find)) return false;
    const Department before(other.Rec_Gb(Class_Reserve::Dept));
    if (other.Rec_Tn(Class_Reserve::State) != 1 || !before || !department ||
        before.setup() == department.setup())
        return true;
    const auto nameOf = [](Department each) { return Department::texts().value(each.place()); };
    return ask(QString("%1 %2 (%3)\n'%4' 예약이 있습니다. '%5' 예약으로 바꿀까요?")
                   .arg(chtNo, name, dashedYmd(ymd), nameOf(before), nameOf(department)),
               "예약확인");
}

bool Appointment::book(Places places) const
{
    if (places == AsGiven && !mayReplace()) return false;
    Class_Reserve row;
    row.DbPath = Settings::current().Path_Reserve;
    return row.Save([&](const Database &appointments) {
        row.Clear();
        if (places == AsGiven || !row.load(appointments, {ymd + chtNo})) {
            row.Rec_Gb(Class_Reserve::Dept) = department.place();
            row.Rec_Gb(Class_Reserve::Room) = room;
            row.Rec_Gb(Class_Reserve::SupportRoom) = supportRoom;
        }
        row.Rec_Key = ymd + chtNo;
        row.Rec_Code = chtNo;
        row.Rec_Ymd = ymd;
        row.Rec_Nm = name;
        row.Rec_Mem = purpose;
        row.Rec_Tme = time;
        row.Rec_Tn(Class_Reserve::State) = 1;
        row.Rec_Tt(Class_Reserve::IdBirthDate) = residentNumber.left(6);
        row.Rec_Tt(Class_Reserve::IdSerial) = residentNumber.mid(6);
        row.store(appointments);
    });
}

bool Appointment::cancel() const
{
    Class_Reserve row;
    row.DbPath = Settings::current().Path_Reserve;
    row.FindItem = ymd + chtNo;
    return row.Delete();
}
