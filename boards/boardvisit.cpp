#include "boards/boardvisit.h"

#include "foundation/codes.h"
#include "foundation/settings.h"
#include "platform/bytetext.h"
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

BoardVisit::BoardVisit(Board board) : Sheet(columnsOf(board)), board_(board) {}

// ---- showing

void BoardVisit::read(const QString &chtNo, const QString &ymd)
{
    chtNo_ = chtNo;
    ymd_ = ymd;
    show({});
    follow();
}

void BoardVisit::follow()
{
    if (!chtNo_.isEmpty()) follow(LabRecord::ofVisit(Database(boardPath(board_)), chtNo_, ymd_));
}

void BoardVisit::follow(QList<LabRecord> records)
{
    const QList<LabRecord> mine = typed();
    QMap<QString, std::pair<QString, QString>> results; // as it was shown, and as it is typed
    for (int row = 1; row <= rows(); ++row)
        results[records_[row - 1].Rec_Key] = {records_[row - 1].Rec_Result, text(row, Result)};
    for (const LabRecord &record : mine)
        if (std::ranges::none_of(records,
                                 [&](const LabRecord &other) { return other.Rec_Key == record.Rec_Key; })) {
            records += record;
            records.last().Rec_Tn(LabRecord::State) = LabRecord::Withdrawn;
        }
    show(records);
    for (int row = 1; row <= rows(); ++row)
        for (const LabRecord &record : mine)
            if (record.Rec_Key == records_[row - 1].Rec_Key) {
                records_[row - 1].Rec_Result = results[record.Rec_Key].first;
                setText(row, Result, results[record.Rec_Key].second);
            }
}

static bool isOrdered(const LabRecord &record)
{
    return record.Rec_Tn(LabRecord::State) == LabRecord::Ordered;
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

bool BoardVisit::hasTyped() const { return !typed().isEmpty(); }

bool BoardVisit::awaitsResults() const
{
    QStringList results;
    for (int row = 1; row <= rows(); ++row)
        if (isOrdered(records_[row - 1])) results += text(row, Result).trimmed();
    return !results.isEmpty() && results.join(QString()).isEmpty();
}

// The doctor may order more while a result is being typed. Refuses once, and shows it: what nobody has seen
// isn't done.
void BoardVisit::tellOfNewOrders(const QList<LabRecord> &now)
{
    QStringList names;
    for (const LabRecord &record : now) {
        const auto isShown = [&](const LabRecord &shown) {
            return shown.Rec_Key == record.Rec_Key && isOrdered(shown);
        };
        if (isOrdered(record) && std::ranges::none_of(records_, isShown)) names += record.Rec_Nm.text();
    }
    if (names.isEmpty()) return;
    follow(now);
    throw Failure(QString("그 사이에 지시가 추가되었습니다.\n\n%1\n\n이대로 마치려면 다시 저장하세요.")
                      .arg(names.join('\n')));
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
        throw Failure(QString("%1: 그 사이에 다른 컴퓨터에서 '%2'(으)로 저장하였습니다.\n\n"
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
    tellOfNewOrders(LabRecord::ofVisit(department, chtNo_, ymd_));
    tellOfColleague(department);
    for (const LabRecord &record : typed()) storeResult(department, record);
    const QList<WaitPayMessage> messages = moveOn(databases, step);
    const QList<LabRecord> stored = LabRecord::ofVisit(department, chtNo_, ymd_);
    both.commit();
    show(stored);
    return messages;
}

// Of a patient who sees two departments, a visit that was confirmed stays so while the other is at work.
QList<WaitPayMessage> BoardVisit::moveOn(const QList<Database> &lists, Step step) const
{
    const BoardDesk &desk = deskOf(board_);
    QList<std::pair<Database, Class_List>> atWork, confirmed;
    for (const Database &list : lists)
        if (Class_List row; row.load(list, {ymd_ + chtNo_}) && !row.Rec_Tt(desk.state)->isEmpty())
            (row.Rec_Tt(desk.state) == OrderState::Confirmed ? confirmed : atWork).emplaceBack(list, row);

    QList<WaitPayMessage> messages;
    for (const auto &[list, row] : atWork.isEmpty() ? confirmed : atWork) {
        list.run(QString("update {list} set tt%1 = ? where Key = ?").arg(desk.state),
                 {step == Done ? OrderState::Done : OrderState::Confirmed, row.Rec_Key.value()});
        messages += messageAbout(row);
        messages.last().ListDbPath = list.path();
        messages.last().State = step == Done ? desk.done : desk.confirmed;
    }
    return messages;
}
