#include "waiting/paymentlist.h"

#include "foundation/codes.h"
#include "foundation/messages/waitmessage.h"
#include "foundation/records/list.h"
#include "foundation/records/unpaid.h"
#include "foundation/settings.h"
#include "foundation/texts.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/prompts.h"

PaymentList::PaymentList()
    : DayList({{"환자성명", 88, Sheet::Text, false, true},
               {"진료과", 48},
               {"진료실", 48},
               {"수납확인", 60, Sheet::Check, true},
               {"수납금액", 68, Sheet::Amount},
               {"현미수금", 68, Sheet::Amount},
               {"챠트번호", 64},
               {"주민번호", 116}})
{
}

QString PaymentList::report() const { return QString("수납 %1 명").arg(sheet.rows(), 3); }

static QList<DayRow> withDebts(QList<DayRow> lines)
{
    if (lines.isEmpty()) return lines;
    QStringList chartNos;
    for (const DayRow &line : std::as_const(lines)) chartNos += line.chartNo;
    try {
        const QMap<QString, qint64> unpaid = unpaidAmounts(chartNos);
        for (DayRow &line : lines) line.debt = std::max<qint64>(0, unpaid.value(line.chartNo));
    } catch (const DbError &) { // today's money can be taken all the same
    }
    return lines;
}

bool isAtPaymentDesk(const Class_List &visit)
{
    const Class_Setup &first = Settings::at(1);
    const int state = visit.Rec_Sw(Class_List::State);
    const bool waitsAgain = state == ListState::Waiting && visit.Rec_TPrice > 0; // his bill stays
    const bool isListed = state == ListState::Finished || waitsAgain ||
                          (state == ListState::Held && first.isOn(Setting::PaymentListWithHeld)) ||
                          ((state == ListState::ExamOrdered || state == ListState::ExamDone) &&
                           first.isOn(Setting::PaymentListAllStates));
    if (!isListed) return false;
    if (isOn(Setting::InpatientsSkipDesk) && InsuranceClass::isInpatient(visit.Rec_Gb(Class_List::Insurance)))
        return false;
    // Also when the visit itself costs nothing, an old debt is paid in at the desk, or what the patient paid
    // for orders that were taken back goes out.
    return visit.Rec_IPrice > 0 || visit.toTake() != 0 ||
           (visit.Rec_TPrice > 0 && (visit.Rec_SPrice != 0 || !isOn(Setting::FreeVisitsSkipDesk)));
}

static QList<Class_List> openBills(int year, const QString &condition, const Values &values)
{
    QList<Class_List> open;
    Class_List visit;
    for (const QString &path : YearListPaths(year)) {
        const Database visits(path);
        for (Rows row = visits.rows("select * from {list} where " + condition, values); row.next();) {
            visit.load(row);
            if (!visit.Rec_Sw(Class_List::Paid) && visit.toTake() > 0 && isAtPaymentDesk(visit) &&
                !InsuranceClass::isInpatient(visit.Rec_Gb(Class_List::Insurance)))
                open += visit;
        }
    }
    return open;
}

QList<Class_List> openBills(const QString &ymd)
{
    const Reading reading;
    return openBills(ymd.left(4).toInt(), "Ymd = ? order by Tme desc", {ymd});
}

bool hasTicks(const Database &visits, const QString &ymd)
{
    return visits.rows("select 1 from {list} where Ymd = ? and sw2 <> 0 limit 1", {ymd}).next();
}

static bool hasTicks(const QString &ymd)
{
    const QStringList paths = YearListPaths(ymd.left(4).toInt());
    return std::ranges::any_of(paths, [&](const QString &path) { return hasTicks(Database(path), ymd); });
}

QList<Class_List> forgottenBills(const QString &chtNo)
{
    const Reading reading;
    QList<Class_List> forgotten;
    const int thisYear = Clock::today().year();
    for (const int year : {thisYear - 1, thisYear})
        forgotten += openBills(year, "Code = ? and Ymd < ? order by Ymd", {chtNo, Clock::ymd()});
    forgotten.removeIf([](const Class_List &visit) { return !hasTicks(visit.Rec_Ymd); });
    return forgotten;
}

QList<DayRow> PaymentList::query(const Database &visits, const QString &chartNo) const
{
    QList<DayRow> lines;
    Values values;
    const QString sql = select(chartNo, values);
    Class_List stored;
    for (Rows row = visits.rows(sql, values); row.next();) {
        stored.load(row);
        if (isAtPaymentDesk(stored)) lines.emplace_back(visit(row)).amount = stored.toTake();
    }
    return withDebts(lines);
}

bool PaymentList::before(const DayRow &a, const DayRow &b) const
{
    // Tabs show one department, and there whoever has paid goes to the end, unless the list goes by time.
    if (hasTabs()) {
        const auto isDone = [this](const DayRow &row) { return row.paid && day + row.chartNo != ticked_; };
        if (isDone(a) != isDone(b) && !Settings::at(1).isOn(Setting::PaymentListByTime)) return isDone(b);
    } else if (a.source != b.source || a.department != b.department) {
        return std::pair(a.source, a.department) < std::pair(b.source, b.department);
    }
    return a.time != b.time ? a.time > b.time : a.chartNo < b.chartNo;
}

void PaymentList::show(int row, const DayRow &line)
{
    const bool held = line.state == ListState::Held;
    sheet.setText(row, Name, line.name);
    sheet.setText(row, DepartmentNo, zeroPadded(line.department.code(), 2));
    sheet.setText(row, RoomNo, zeroPadded(line.room, 2));
    sheet.setChecked(row, Paid, line.paid);
    sheet.setNumber(row, Amount, line.amount);
    sheet.setText(row, Outstanding, line.debt ? amountText(*line.debt) : "?");
    sheet.setText(row, ChartNo, line.chartNo);
    sheet.setText(row, ResidentNumber, dashedId(line.residentNumber));
    sheet.setRowMark(row, held ? "보류" : "");
    sheet.setTone(row, Name, held ? Tone::Notice : Tone::Plain);
}

std::optional<WaitPayMessage> PaymentList::storeTick(int row)
{
    const DayRow line = this->row(row);
    ticked_ = day + line.chartNo;
    const bool paid = sheet.checked(row, Paid);
    sheet.setChecked(row, Paid, line.paid); // until it is stored
    Class_List visit;
    visit.DbPath = line.database;
    QString refusal;
    const bool stored = visit.Save([&](const Database &visits) {
        refusal.clear();
        if (!visit.load(visits, {day + line.chartNo})) {
            refusal = "접수 기록이 없어";
        } else if (visit.toTake() != line.amount) { // closed again, and the message is still on its way
            refusal = QString("수납금액이 %1원으로 바뀌어").arg(amountText(visit.toTake()));
        } else if ((visit.Rec_Sw(Class_List::Paid) != 0) != line.paid) { // the money would move twice
            refusal = paid ? "수납이 다른 곳에서 이미 확인되어" : "수납확인이 다른 곳에서 이미 취소되어";
        } else {
            visit.Rec_Sw(Class_List::Paid) = paid;
            visit.store(visits);
        }
    });
    refresh(line.chartNo);
    if (!refusal.isEmpty())
        tell(QString("환자: %1씨의 %2 수납확인을 저장하지 못하였습니다.").arg(line.name, refusal));
    if (!stored || !refusal.isEmpty()) return {};
    return deskMessage(visit);
}

WaitPayMessage deskMessage(const Class_List &visit)
{
    return {.Dept = visit.Rec_Gb(Class_List::Dept),
            .Room = visit.Rec_Gb(Class_List::Room),
            .Kind = visit.Rec_Sw(Class_List::Paid),
            .Tme = visit.Rec_Tme,
            .Id = QString::number(visit.toTake()),
            .ChtNo = visit.Rec_Code,
            .Ymd = visit.Rec_Ymd,
            .ListDbPath = visit.DbPath,
            .State = WaitState::Paid,
            .Name = visit.Rec_Name};
}
