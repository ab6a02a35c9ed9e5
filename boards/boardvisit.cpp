#include "boards/boardvisit.h"

#include "foundation/codes.h"
#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "visit/saving/visitrow.h"

QStringList visitListsOf(Board board, const QString &ymd)
{
    QStringList paths;
    for (int k = 1; k <= Settings::count(); ++k)
        if (boardPath(board, Settings::at(k)) == boardPath(board))
            paths += Settings::at(k).Path_List + ymd.left(4) + ".mdb";
    paths.removeDuplicates();
    return paths;
}

static QList<Sheet::Column> columnsOf(Board board)
{
    const QList<Sheet::Column> first{{"항목", 180}, {"결과", 120, Sheet::Text, true, true}};
    if (board == Board::Lab) return first + QList<Sheet::Column>{{"단위", 70}, {"정상치", 100}};
    if (board == Board::Xray)
        return first + QList<Sheet::Column>{{"촬영방법", 130}, {"횟수", 42}, {"필름", 90}};
    return first + QList<Sheet::Column>{{"투여량", 56}, {"용법", 60}, {"시간", 50}};
}

static bool isOrdered(const LabRecord &record)
{
    return record.Rec_Tn(LabRecord::State) == LabRecord::Ordered;
}

BoardVisit::BoardVisit(Board board) : Sheet(columnsOf(board)), board_(board) {}

// ---- showing

void BoardVisit::read(const QString &chtNo, const QString &ymd)
{
    chtNo_ = chtNo;
    ymd_ = ymd;
    show({});
    follow();
    noteOrders();
}

void BoardVisit::noteOrders()
{
    known_.clear();
    for (const LabRecord &record : std::as_const(records_))
        if (isOrdered(record)) known_ += record.Rec_Key;
}

void BoardVisit::follow()
{
    if (!chtNo_.isEmpty()) follow(LabRecord::ofVisit(Database(boardPath(board_)), chtNo_, ymd_));
}

// Each keeps its row while the patient is open, since the next result is typed where the mark stands: one
// that was withdrawn stays there, and new ones come below.
void BoardVisit::follow(QList<LabRecord> now)
{
    QMap<int, QString> typed;
    QList<LabRecord> records = records_;
    for (int row = 1; row <= rows(); ++row) {
        LabRecord &record = records[row - 1];
        const QString shown = record.Rec_Result;
        if (shown != text(row, Result).trimmed()) typed[row] = text(row, Result);
        const auto found = std::ranges::find_if(
            now, [&](const LabRecord &other) { return other.Rec_Key == record.Rec_Key; });
        if (found != now.end()) {
            record = *found;
            now.erase(found);
        } else {
            record.Rec_Tn(LabRecord::State) = LabRecord::Withdrawn;
            record.Rec_Result.clear();
        }
        if (typed.contains(row)) record.Rec_Result = shown;
    }
    show(records + now);
    for (const auto &[row, text] : typed.asKeyValueRange()) setText(row, Result, text);
}

void BoardVisit::show(const QList<LabRecord> &records)
{
    records_ = records;
    setRows(int(records.size()));
    for (int row = 1; row <= rows(); ++row) {
        const LabRecord &record = records[row - 1];
        const bool isWithdrawn = !isOrdered(record);
        setText(row, Name, (isWithdrawn ? "(취소) " : "") + record.Rec_Nm.text());
        setText(row, Result, record.Rec_Result);
        int column = FirstDetail;
        for (const QString &detail : detailsOf(record)) setText(row, column++, detail);
        setTone(row, isWithdrawn ? Tone::Quiet : Tone::Plain);
    }
}

// "Left AP, Lateral"
static QString methodOf(const LabRecord &record)
{
    static const char *const sides[] = {"", "Left ", "Right ", "Both "};
    const QString usage = record.Rec_Tt(LabRecord::XrayUsage);
    const XrayMethod *method = BoardItems::current().method(record.Rec_Group, record.Rec_No, usage);
    return sides[usage.left(1).toInt() & 3] + (method ? method->name : usage.mid(1));
}

QStringList BoardVisit::detailsOf(const LabRecord &record) const
{
    if (board_ == Board::Xray)
        return {methodOf(record), record.exposuresText(), record.Rec_Tt(LabRecord::Films)};
    if (board_ == Board::Physiotherapy)
        return {record.Rec_Tt(LabRecord::PhysioDose), record.Rec_Tt(LabRecord::PhysioUsage),
                record.Rec_Tt(LabRecord::PhysioTime)};
    const BoardItem *item =
        BoardItems::current().find(BoardItem::codeOf(board_, record.Rec_Group, record.Rec_No));
    if (!item) return {{}, {}};
    return {item->unit,
            item->usage.isEmpty() && item->limit.isEmpty() ? QString() : item->usage + " ~ " + item->limit};
}

// ---- storing

QList<LabRecord> BoardVisit::typed() const
{
    QList<LabRecord> records;
    for (int row = 1; row <= rows(); ++row)
        if (records_[row - 1].Rec_Result != text(row, Result).trimmed())
            records.emplaceBack(records_[row - 1]).Rec_Result = text(row, Result);
    return records;
}

bool BoardVisit::awaitsResults() const
{
    QStringList results;
    for (int row = 1; row <= rows(); ++row)
        if (isOrdered(records_[row - 1])) results += text(row, Result).trimmed();
    return !results.isEmpty() && results.join(QString()).isEmpty();
}

bool BoardVisit::isAwaited(int row) const
{
    return row >= 1 && row <= rows() && isOrdered(records_[row - 1]) && text(row, Result).trimmed().isEmpty();
}

int BoardVisit::firstAwaited() const
{
    for (int row = 1; row <= rows(); ++row)
        if (isAwaited(row)) return row;
    return 1;
}

bool BoardVisit::replacesPastResult() const
{
    bool replaces = false;
    for (int row = 1; row <= rows(); ++row) {
        const QString shown = records_[row - 1].Rec_Result, typed = text(row, Result).trimmed();
        replaces |= !shown.isEmpty() && !typed.isEmpty() && typed != shown;
    }
    if (!replaces || ymd_ == Clock::ymd()) return false;
    const auto today = LabRecord::ofVisit(Database(boardPath(board_)), chtNo_, Clock::ymd());
    return std::ranges::any_of(
        today, [](const LabRecord &record) { return isOrdered(record) && record.Rec_Result->isEmpty(); });
}

// The doctor may order more while a result is being typed. Refuses once: what nobody has seen isn't done.
void BoardVisit::tellOfNewOrders()
{
    QMap<int, QString> names;
    for (int row = 1; row <= rows(); ++row)
        if (isAwaited(row) && !known_.contains(records_[row - 1].Rec_Key))
            names[row] = records_[row - 1].Rec_Nm.text();
    noteOrders();
    if (names.isEmpty()) return;
    throw Meanwhile(names.firstKey(),
                    QString("그 사이에 지시가 추가되었습니다.\n\n%1\n\n이대로 마치려면 다시 저장하세요.")
                        .arg(names.values().join('\n')));
}

// Refuses once: the next try replaces what a colleague has entered meanwhile.
void BoardVisit::tellOfColleague(const Database &department)
{
    for (int row = 1; row <= rows(); ++row) {
        auto &shown = records_[row - 1].Rec_Result;
        const QString typed = text(row, Result).trimmed();
        LabRecord now;
        if (shown == typed || !now.load(department, {records_[row - 1].Rec_Key.text()}) ||
            now.Rec_Result == shown || now.Rec_Result == typed)
            continue;
        shown = now.Rec_Result;
        throw Meanwhile(row, QString("%1: 그 사이에 다른 컴퓨터에서 '%2'(으)로 저장하였습니다.\n\n"
                                     "'%3'(으)로 바꾸려면 다시 저장하세요.")
                                 .arg(text(row, Name), shown, typed));
    }
}

// Of an order that was withdrawn only its result was left.
static void storeResult(const Database &department, LabRecord record)
{
    const Value key = record.Rec_Key.value();
    const bool isEmptied = record.Rec_Result->isEmpty();
    if (isEmptied)
        department.run("delete from {lab_list} where key = ? and tn1 = ?", {key, int(LabRecord::Withdrawn)});
    if (department.run("update {lab_list} set kulga = ? where key = ?", {record.Rec_Result.value(), key}) ||
        isEmptied)
        return;
    record.Rec_Tn(LabRecord::State) = LabRecord::Withdrawn; // by the doctor, while it was being done
    record.add(department);
}

QList<WaitPayMessage> BoardVisit::finish(Step step)
{
    const int most = LabRecord().Rec_Result.width();
    for (int row = 1; row <= rows(); ++row)
        if (ByteLen(text(row, Result).trimmed()) > most)
            throw DbError(
                DbError::TooLong,
                QString("%1: 결과는 한글 %2자까지 쓸 수 있습니다.").arg(text(row, Name)).arg(most / 2));

    QList<Database> databases = Database::together(visitListsOf(board_, ymd_) << boardPath(board_));
    const Database department = databases.takeLast();
    Transaction both(department);
    follow(LabRecord::ofVisit(department, chtNo_, ymd_));
    tellOfNewOrders();
    tellOfColleague(department);
    const QList<LabRecord> results = typed();
    for (const LabRecord &record : results) storeResult(department, record);
    // A result that was typed for the wrong patient is taken back, and this one's is still to be found.
    const bool isTakenBack = std::ranges::any_of(
        results, [](const LabRecord &record) { return isOrdered(record) && record.Rec_Result->isEmpty(); });
    const QList<WaitPayMessage> messages = moveOn(databases, step == Done && isTakenBack ? Ordered : step);
    const QList<LabRecord> stored = LabRecord::ofVisit(department, chtNo_, ymd_);
    both.commit();
    for (int row = 1; row <= rows(); ++row) records_[row - 1].Rec_Result = text(row, Result);
    follow(stored);
    return messages;
}

// Of a patient who sees two departments, a visit that was confirmed stays so while the other is at work.
QList<WaitPayMessage> BoardVisit::moveOn(const QList<Database> &lists, Step step) const
{
    const BoardDesk &desk = deskOf(board_);
    const auto [state, told] = step == Done        ? std::pair(OrderState::Done, desk.done)
                               : step == Confirmed ? std::pair(OrderState::Confirmed, desk.confirmed)
                                                   : std::pair(OrderState::Ordered, desk.ordered);
    QList<std::pair<Database, Class_List>> atWork, confirmed;
    for (const Database &list : lists)
        if (Class_List row; row.load(list, {ymd_ + chtNo_}) && !row.Rec_Tt(desk.state)->isEmpty())
            (row.Rec_Tt(desk.state) == OrderState::Confirmed ? confirmed : atWork).emplaceBack(list, row);

    QList<WaitPayMessage> messages;
    for (const auto &[list, row] : atWork.isEmpty() ? confirmed : atWork) {
        list.run(QString("update {list} set tt%1 = ? where Key = ?").arg(desk.state),
                 {state, row.Rec_Key.value()});
        messages += messageAbout(row);
        messages.last().ListDbPath = list.path();
        messages.last().State = told;
    }
    return messages;
}
