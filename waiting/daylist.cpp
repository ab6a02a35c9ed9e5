#include "waiting/daylist.h"

#include "foundation/codes.h"
#include "foundation/messages/waitmessage.h"
#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/clock.h"

#include <algorithm>

static const int secondsBetweenReadings = 5 * 60, secondsBetweenTries = 5, secondsOfRest = 3;

DayList::DayList(const QList<Sheet::Column> &columns) : sheet(columns)
{
    retry_.setSingleShot(true);
    connect(&retry_, &QTimer::timeout, this, [this] { refresh(missed_.value(0)); });
    connect(&clock_, &QTimer::timeout, this, &DayList::readWhenDue);
    clock_.start(1000);
    hand_.setSingleShot(true);
    connect(&hand_, &QTimer::timeout, this, &DayList::moveOn);
}

// ---- which databases

bool DayList::hasTabs() { return Settings::count() > 1 && Settings::at(1).isOn(Setting::DepartmentTabs); }

QStringList DayList::tabTexts()
{
    QStringList texts;
    for (int k = 1; hasTabs() && k <= Settings::count(); ++k)
        texts += Settings::at(k).Setup(Setting::Department).mid(3);
    return texts;
}

QList<Department> DayList::departments()
{
    QList<Department> departments{Department()};
    for (int k = 1; k <= Settings::count(); ++k)
        if (const Department own = Settings::at(k).Dept(); !departments.contains(own)) departments += own;
    return departments;
}

void DayList::startFilters()
{
    department =
        Settings::count() > 1 && isOn(Setting::ListsOwnDepartment) ? Settings::at(1).Dept() : Department();
    room = isOn(Setting::ListsOwnRoom) ? optionNumber(Setting::Room) : 0;
}

QStringList DayList::databases() const
{
    if (hasTabs()) return {Settings::at(tab).Path_List + day.left(4) + ".mdb"};
    return filteredDatabases();
}

QStringList DayList::filteredDatabases() const
{
    const int year = day.left(4).toInt();
    return department ? QStringList{YearListPath(year, department)} : YearListPaths(year);
}

// ---- reading

QString DayList::select(const QString &chartNo, Values &values) const
{
    QString sql = "select * from {list} where Ymd = ?";
    values += day;
    if (!chartNo.isEmpty()) {
        sql += " and Code = ?";
        values += chartNo;
    }
    // Who was received for no room or department in particular is on the list of each of them.
    if (room) {
        sql += " and gb5 in (0, ?)";
        values += room;
    }
    // With more settings each department has its own database.
    if (department && Settings::count() == 1) sql += QString(" and gb2 in (0, %1)").arg(department.numbers());
    return sql;
}

DayRow DayList::visit(const Rows &row) const
{
    DayRow line;
    line.chartNo = row.trimmed("Code");
    line.name = row.trimmed("Nm");
    line.residentNumber = row.trimmed("Id");
    line.time = row.trimmed("Tme");
    line.department = Department(int(row.number("gb2")));
    line.room = int(row.number("gb5"));
    line.examKind = int(row.number("gb4"));
    line.state = int(row.number("sw1"));
    line.firstVisit = row.number("nw") == -1;
    line.paid = row.number("sw2") != 0;
    return line;
}

QList<DayRow> DayList::linesOf(const QString &chartNo, QStringList &failures) const
{
    const Reading reading;
    QList<DayRow> lines;
    const auto add = [&](const QString &path, int source, auto read) {
        try {
            for (DayRow &line : read()) {
                line.database = path;
                line.source = source;
                lines += line;
            }
        } catch (const DbError &error) {
            failures += error.text;
            for (const DayRow &line : rows_)
                if (line.source == source && (chartNo.isEmpty() || line.chartNo == chartNo))
                    lines += line; // as it stands
        }
    };
    const QStringList paths = databases();
    for (qsizetype i = 0; i < paths.size(); ++i)
        add(paths[i], int(i), [&] { return query(Database(paths[i]), chartNo); });
    add(Settings::current().Path_Reserve, int(paths.size()), [&] { return further(chartNo); });
    std::sort(lines.begin(), lines.end(), [this](const DayRow &a, const DayRow &b) { return before(a, b); });
    return lines;
}

QStringList DayList::read()
{
    emit changing();
    rows_.clear(); // they may be another day's
    late_.clear();
    QStringList failures;
    const QList<DayRow> lines = linesOf({}, failures);
    // Whoever was closed before this program looked may have been seen with his results, too.
    for (const DayRow &line : lines)
        if (line.state == ListState::Finished && !known_.contains(line.database + day))
            passed_[line.database + day + line.chartNo] = {line, Last};
    for (const QString &path : databases()) known_ += path + day;
    fill(lines);
    due_ = Clock::now().addSecs(secondsBetweenReadings);
    return failures;
}

void DayList::readWhenDue()
{
    if (isHeld_ || !due_.isValid() || Clock::now() < due_) return;
    QStringList failures;
    const QList<DayRow> lines = linesOf({}, failures);
    due_ = Clock::now().addSecs(failures.isEmpty() ? secondsBetweenReadings : secondsBetweenTries);
    if (lines != rows_) {
        emit changing();
        fill(lines);
    }
    emit readAgain();
}

void DayList::fill(const QList<DayRow> &lines)
{
    rows_ = lines;
    sheet.beginFill();
    sheet.setRows(0);
    sheet.setRows(int(rows_.size()));
    for (int i = 0; i < rows_.size(); ++i) show(i + 1, rows_[i]);
    sheet.endFill();
    emit reported();
}

int DayList::find(const QString &chartNo) const
{
    int found = 0;
    for (int i = 0; i < rows_.size(); ++i)
        if (rows_[i].chartNo == chartNo && (!found || row(found).appointment)) found = i + 1;
    return found;
}

// ---- whose turn it is

int DayList::firstWaiting() const
{
    int first = 0;
    for (int row = 1; row <= rows_.size(); ++row)
        if (turn(row) < (first ? turn(first) : Never)) first = row;
    return first;
}

DayList::Turn DayList::turn(int row) const
{
    const DayRow &line = this->row(row);
    const Passed *seen = passed(line);
    if (!seen) return turnOf(line);
    // Where no board tells that he is back, whoever is on hold comes when nobody else waits.
    const bool isHeld = line.state == ListState::Held && line.chartNo != lastPassed_;
    return std::max(turnOf(line), isHeld ? Last : seen->turn);
}

// Who has an appointment may still be at home.
DayList::Turn DayList::turnOf(const DayRow &line) const
{
    return line.appointment || line.mark.isEmpty() ? Never : InOrder;
}

const DayList::Passed *DayList::passed(const DayRow &line) const
{
    const auto then = passed_.constFind(line.database + day + line.chartNo);
    const auto isReceivedAgain = [&] {
        return line.state == ListState::Waiting &&
               (then->line.state != ListState::Waiting || line.time != then->line.time);
    };
    const bool isNews = then == passed_.constEnd() || then->line.exams != line.exams || isReceivedAgain();
    return isNews ? nullptr : &*then;
}

// He may still wait for another department, on its list. The visit is stored, and what changed with it is no
// news: results were confirmed, or a hold has ended.
void DayList::pass(const QString &chartNo, QString database)
{
    const bool isByColleague = !database.isEmpty();
    if (!isByColleague) {
        database = YearListPath(day.left(4).toInt(), Settings::current().Dept());
        lastPassed_ = chartNo;
    }
    QStringList failures; // then as he stands in the list
    for (DayRow line : linesOf(chartNo, failures)) {
        if (line.database.compare(database, Qt::CaseInsensitive)) continue;
        if (isByColleague && passed(line)) continue;         // the own message may come back
        if (isByColleague) line.state = ListState::Finished; // or was received again since
        passed_[line.database + day + chartNo] = {line, Never};
    }
}

// ---- messages

void DayList::apply(const WaitPayMessage &message)
{
    if (message.Ymd != day) return;
    // What is shown stays as it was seen, so that a tick that a colleague has stored meanwhile is refused.
    isHeld_ ? late_.append(message.ChtNo) : refresh(message.ChtNo);
}

void DayList::refresh(const QString &chartNo)
{
    if (chartNo.isEmpty()) return;
    QStringList failures;
    const QList<DayRow> lines = linesOf(chartNo, failures);
    // Also a result that is taken back and comes again is news.
    for (const QString &path : databases())
        if (std::ranges::none_of(lines,
                                 [&](const DayRow &line) { return line.database == path && passed(line); }))
            passed_.remove(path + day + chartNo);
    emit changing();
    isHeld_ ? renew(chartNo, lines) : replace(chartNo, lines);
    emit reported();
    missed_.removeAll(chartNo);
    if (!failures.isEmpty()) missed_ += chartNo;
    if (!missed_.isEmpty()) retry_.start(failures.isEmpty() ? 0 : secondsBetweenTries * 1000);
}

// Touches no other line, so that the user's place in the list stays.
void DayList::replace(const QString &chartNo, const QList<DayRow> &lines)
{
    const int old = find(chartNo);
    const auto fits = [&](const DayRow &line) {
        return (old == 1 || before(rows_[old - 2], line)) &&
               (old == rows_.size() || before(line, rows_[old]));
    };
    const bool once = old && std::count_if(rows_.begin(), rows_.end(),
                                           [&](const DayRow &line) { return line.chartNo == chartNo; }) == 1;
    if (once && lines.size() == 1 && fits(lines.first())) {
        rows_[old - 1] = lines.first();
        show(old, lines.first());
    } else {
        for (int row = int(rows_.size()); row >= 1; --row)
            if (rows_[row - 1].chartNo == chartNo) {
                rows_.removeAt(row - 1);
                sheet.removeRow(row);
            }
        for (const DayRow &line : lines) {
            const auto place =
                std::upper_bound(rows_.begin(), rows_.end(), line,
                                 [this](const DayRow &a, const DayRow &b) { return before(a, b); });
            const int row = int(place - rows_.begin()) + 1;
            rows_.insert(row - 1, line);
            sheet.insertRow(row);
            show(row, line);
        }
    }
}

// ---- while the hand is on the list

void DayList::holdStill()
{
    isHeld_ = true;
    hand_.start(secondsOfRest * 1000);
}

void DayList::moveOn()
{
    isHeld_ = false;
    const auto order = [this](const DayRow &a, const DayRow &b) { return before(a, b); };
    if (!std::is_sorted(rows_.begin(), rows_.end(), order)) {
        QList<DayRow> lines = rows_;
        std::sort(lines.begin(), lines.end(), order);
        emit changing();
        fill(lines);
    }
    late_.removeDuplicates();
    for (const QString &chartNo : std::exchange(late_, {})) refresh(chartNo);
}

// He is shown where he stands. Whoever comes, goes or changes his place waits.
void DayList::renew(const QString &chartNo, const QList<DayRow> &lines)
{
    for (int row = 1; row <= rows_.size(); ++row)
        for (const DayRow &line : lines) {
            if (rows_[row - 1].chartNo != chartNo || rows_[row - 1].source != line.source) continue;
            rows_[row - 1] = line;
            show(row, line);
        }
    late_ += chartNo;
}
