#include "waiting/waitinglist.h"

#include "foundation/codes.h"
#include "foundation/messages/waitmessage.h"
#include "foundation/records/list.h"
#include "foundation/records/masters.h"
#include "foundation/settings.h"
#include "foundation/texts.h"
#include "platform/bytetext.h"
#include "platform/prompts.h"
#include "waiting/paymentlist.h"

const WaitingRules WaitingRules::reception{
    {"sw1 in (1, 2)", "sw1 = 1", "sw1 = 2", "sw1 = 3", "sw1 = 4"},
    "CLPX",
    false,
    false,
};

// The doctor also waits for whoever comes back from an examination, unless he was taken off the list.
const WaitingRules WaitingRules::chart{
    {"1", "(sw1 in (1, 2, 4) or (sw1 <> 0 and '2' in (trim(tt1), trim(tt2), trim(tt3))))", "sw1 = 2",
     "sw1 = 3", "sw1 = 4"},
    "LXP",
    true,
    true,
};

WaitingList::WaitingList(const WaitingRules &rules)
    : DayList({{"대기자성명", 74, Sheet::Text, false, true},
               {"대기분류", 76},
               {"진료과", 48},
               {"진료실", 48},
               {"접수분류", 60},
               {"접수시간", 68},
               {"주민번호", 116},
               {"챠트번호", 64}}),
      state(ListState::Waiting), rules_(rules)
{
}

void WaitingList::startFilters()
{
    DayList::startFilters();
    if (rules_.alwaysOwnDepartment && isOn(Setting::ListsOwnDepartment)) department = Settings::at(1).Dept();
}

QString WaitingList::report() const
{
    const auto visits =
        std::count_if(all().begin(), all().end(), [](const DayRow &row) { return !row.appointment; });
    return QString("대기 %1 명").arg(visits, 3);
}

// ---- marks: the list is sorted by them, so they decide whether those on hold come first

static QString waitingMark() { return isOn(Setting::HeldBeforeWaiting) ? "2_P" : "1_P"; }
static QString heldMark() { return isOn(Setting::HeldBeforeWaiting) ? "1_W" : "2_W"; }

QString WaitingList::markOf(const Rows &visit) const
{
    QString mark;
    const int kind = int(visit.number("gb4")), state = int(visit.number("sw1"));
    if (state == ListState::Waiting)
        mark = kind ? "0" + ExamKind::name(kind).trimmed().left(4) : waitingMark();
    if (state == ListState::Held) mark = heldMark();
    for (int i = 0; rules_.orders[i]; ++i) {
        const QString order = visit.text("tt" + QByteArray::number(i + 1)).trimmed();
        if (order == OrderState::Ordered) mark = rules_.orders[i] + QString("->");
        if (order == OrderState::Done) mark = rules_.orders[i] + QString("<-");
    }
    return mark;
}

// ---- turns

// What was done is talked over first, with whoever surely sits there for it. Who has paid may be at home.
DayList::Turn WaitingList::turnOf(const DayRow &line) const
{
    if (!rules_.callsBack) return DayList::turnOf(line);
    // Who was received again is here, wherever he was sent before.
    const bool isReceived = line.state == ListState::Waiting, isHeld = line.state == ListState::Held;
    if (line.exams[1] == OrderState::Ordered && !isReceived) return Never;
    // Where nobody ticks payments, who has closed looks the same at the desk and at home.
    const bool isHere = isReceived || isHeld || (line.hasToPay && tickedDay_ == day);
    if (std::ranges::count(line.exams, OrderState::Done)) return isHere ? First : Last;
    return isReceived || (isHeld && !line.mark.endsWith("->")) ? InOrder : Never;
}

bool WaitingList::before(const DayRow &a, const DayRow &b) const
{
    // Whoever waits for nothing any more stands last.
    const auto key = [](const DayRow &row) {
        return std::tuple(row.mark.isEmpty(), row.mark, row.time, row.chartNo);
    };
    return key(a) < key(b);
}

// ---- reading

QList<DayRow> WaitingList::query(const Database &visits, const QString &chartNo) const
{
    QList<DayRow> lines;
    Values values;
    const QString sql = select(chartNo, values) + " and " + rules_.states[state];
    if (tickedDay_ != day && hasTicks(visits, day)) tickedDay_ = day;
    Class_List stored;
    for (Rows row = visits.rows(sql, values); row.next();) {
        stored.load(row);
        DayRow &line = lines.emplace_back(visit(row));
        line.mark = markOf(row);
        if (!InsuranceClass::isInpatient(stored.Rec_Gb(Class_List::Insurance)))
            line.exams = {stored.Rec_Tt(Class_List::LabState), stored.Rec_Tt(Class_List::XrayState)};
        if (line.state == ListState::Waiting || line.state == ListState::Held)
            line.exams[2] = stored.Rec_Tt(Class_List::PhysioState);
        line.hasToPay = !line.paid && isAtPaymentDesk(stored);
    }
    return lines;
}

// Appointments hold HHMMSS, some HH:MM:SS.
static QString withColons(const QString &time)
{
    return time.contains(':') ? time : time.left(2) + ':' + time.mid(2, 2) + ':' + time.mid(4);
}

QList<DayRow> WaitingList::further(const QString &chartNo) const
{
    if (!isOn(Setting::WaitingListAppointments)) return {};
    QString sql = "select * from {reserve} where Ymd = ? and tn1 = 1";
    Values values{day};
    if (!chartNo.isEmpty()) {
        sql += " and Code = ?";
        values += chartNo;
    }
    // One that names no department or room is expected in all of them.
    int ownRoom = isOn(Setting::ListsOwnRoom) ? room : 0;
    Department ownDepartment;
    if (Settings::count() > 1) {
        const Class_Setup &own = Settings::at(tab);
        ownDepartment = own.Dept();
        ownRoom = own.optionNumber(Setting::Room);
    }
    if (ownRoom) {
        sql += " and gb2 in (0, ?)";
        values += ownRoom;
    }
    QList<DayRow> lines;
    for (Rows row = Database(Settings::current().Path_Reserve).rows(sql, values); row.next();) {
        const Department department(int(row.number("gb1")));
        // Without settings of its own it has its visits on the first one's list, and is expected there.
        if (ownDepartment && department && department.setup() != ownDepartment.setup()) continue;
        DayRow line;
        line.appointment = true;
        line.chartNo = row.trimmed("Code");
        line.name = row.trimmed("Nm");
        line.residentNumber = row.trimmed("tt1") + row.trimmed("tt2");
        line.time = withColons(row.trimmed("Tme"));
        line.department = department;
        line.room = int(row.number("gb2"));
        line.mark = waitingMark();
        lines += line;
    }
    return lines;
}

void WaitingList::show(int row, const DayRow &line)
{
    sheet.setText(row, Name, line.name + (line.firstVisit ? "(신)" : ""));
    sheet.setText(row, Mark, line.mark);
    sheet.setText(row, DepartmentNo, zeroPadded(line.department.code(), 2));
    sheet.setText(row, RoomNo, zeroPadded(line.room, 2));
    sheet.setText(row, Kind, line.appointment ? "예약" : zeroPadded(line.examKind, 2));
    sheet.setText(row, Time, line.time);
    sheet.setText(row, ResidentNumber, dashedId(line.residentNumber));
    sheet.setText(row, ChartNo, line.chartNo);
    sheet.setTone(row, line.state == ListState::Finished ? Tone::Quiet : Tone::Plain);
    if (line.appointment) sheet.setTone(row, Name, Tone::Past);
    if (line.state == ListState::Held) sheet.setTone(row, Name, Tone::Hold);
}

// ---- taking off

static bool takeOffAppointment(const DayRow &line, const QString &key)
{
    Class_Reserve appointment;
    appointment.DbPath = line.database;
    appointment.FindItem = key;
    if (!appointment.Find()) return false;
    appointment.Rec_Tn(Class_Reserve::State) = 0;
    return !appointment.Finded || appointment.Insert();
}

// The patient was received again, or has his results, and the bill of his first visit is still to be paid.
// Nobody waits for him with those results any more.
static void goBackToDesk(Class_List &visit)
{
    visit.Rec_Sw(Class_List::State) = ListState::Finished;
    for (const auto state : {Class_List::LabState, Class_List::XrayState, Class_List::PhysioState})
        if (visit.Rec_Tt(state) == OrderState::Done) visit.Rec_Tt(state) = OrderState::Confirmed;
}

// Not one that has moved on while the question waited: a closed visit would leave the payment list unpaid.
static bool takeOffVisit(const DayRow &line, const QString &key)
{
    Class_List visit;
    visit.DbPath = line.database;
    bool hasMoved = false;
    const bool stored = visit.Save([&](const Database &visits) {
        const int state =
            visit.load(visits, {key}) ? int(visit.Rec_Sw(Class_List::State)) : int(ListState::Removed);
        hasMoved = state != line.state && state != ListState::Removed;
        if (state != line.state || !visit.Finded) return;
        visit.Rec_Sw(Class_List::State) = ListState::Removed;
        if (visit.Rec_TPrice > 0 || visit.toTake() != 0) goBackToDesk(visit);
        visit.store(visits);
    });
    if (hasMoved)
        tell(QString("환자: %1씨의 진료 상태가 그 사이에 바뀌어 삭제하지 않았습니다.").arg(line.name));
    return stored && !hasMoved;
}

std::optional<WaitPayMessage> WaitingList::takeOff(DayRow line)
{
    const bool agreed =
        line.appointment
            ? ask(QString("환자: %1씨의 예약을 대기자에서 삭제합니다.").arg(line.name), "예약삭제")
            : ask(QString("환자: %1씨를 대기자에서 삭제합니다.?").arg(line.name),
                  QString("환자: %1씨 대기자 삭제").arg(line.name));
    if (!agreed) return {};
    const QString key = day + line.chartNo;
    const bool isOff = line.appointment ? takeOffAppointment(line, key) : takeOffVisit(line, key);
    refresh(line.chartNo);
    if (!isOff) return {};
    return WaitPayMessage{.Dept = line.department.place(),
                          .Room = line.room,
                          .Kind = line.examKind,
                          .Tme = line.time,
                          .Id = line.residentNumber,
                          .ChtNo = line.chartNo,
                          .Ymd = day,
                          .ListDbPath = line.database,
                          .State = WaitState::Removed,
                          .Name = line.name};
}
