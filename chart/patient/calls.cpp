#include "chart/patient/calls.h"

#include "foundation/messages/station.h"
#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "reception/registration/registration.h"
#include "waiting/waitinglist.h"

void callOnDisplays(const QString &ymd, const QString &chtNo, const QString &name)
{
    Station::current().SndCall(2, 0, ymd, Clock::now().toString("HHmmss"), chtNo, name);
}

// The clinic says how many, 1 to 4.
static QString nextAfter(const WaitingList &list, int row)
{
    const int wanted = qBound(1, int(leadingNumber(Setup(Setting::NamesCalledAhead))), 4);
    QStringList names;
    while (++row <= list.sheet.rows() && names.size() < wanted)
        if (list.find(list.row(row).chartNo) == row) // not the appointment of somebody who has come
            names += list.row(row).name.section('(', 0, 0);
    return names.join(',');
}

void callFromList(const WaitingList &list, int row)
{
    if (row < 1) return; // another workstation took the patient off meanwhile
    const auto text = [&](int column) { return list.sheet.text(row, column).trimmed(); };
    const QString chtNo = text(WaitingList::ChartNo), name = text(WaitingList::Name);
    // Whoever sees one room's patients calls the colleague's, too, into the own one.
    const Class_Setup &own = Settings::at(1);
    const int room = own.isOn(Setting::ListsOwnRoom) ? own.optionNumber(Setting::Room) : 0;
    Station &station = Station::current();
    callOnDisplays(list.day, chtNo, name);
    station.BoardMessage(name, nextAfter(list, row));
    station.BoardComputer_Send(chtNo, name, text(WaitingList::DepartmentNo),
                               room ? zeroPadded(room, 2) : text(WaitingList::RoomNo),
                               text(WaitingList::Kind), Clock::ymd(), text(WaitingList::Time));
    station.SpeakName(name);
}

void callPatient(const Registration &registration)
{
    const Class_Person &patient = registration.patient;
    const QString chtNo = patient.Rec_ChtNo, name = patient.Rec_Name;
    if (name.isEmpty()) return;
    // This workstation's own room, whichever department is at work.
    const auto own = [](Setting setting) {
        return QString::number(leadingNumber(Settings::at(1).Setup(setting)));
    };
    Station &station = Station::current();
    station.BoardMessage(name);
    station.BoardComputer_Send(chtNo, name, own(Setting::Department), own(Setting::Room),
                               QString::number(patient.Rec_Gb(Class_Person::Exam)), Clock::ymd(),
                               Clock::now().toString("HH:mm"));
    callOnDisplays(registration.day.toString("yyyyMMdd"), chtNo, name);
    station.SpeakName(name);
}
