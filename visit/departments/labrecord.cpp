#include "visit/departments/labrecord.h"

#include "foundation/settings.h"
#include "foundation/texts.h"
#include "visit/visit.h"

static const Table labTable{"lab_list",
                            {{"key", {"key"}}, {"chtno", {"chtno"}, false}, {"ymd", {"ymd"}, false}}};

LabRecord::LabRecord() : TableRow(labTable) {}

static bool isRetake(const QString &usage) { return usage.left(1) >= "4"; }

static void fillXray(LabRecord &record, const QString &usage, const std::optional<XrayUse> &taken)
{
    record.Rec_Key = record.Rec_Key.text() + '^' + usage + (isRetake(usage) ? "~" : "");
    record.Rec_Tt(LabRecord::XrayUsage) = usage;
    record.Rec_Tn(LabRecord::Exposures) = taken ? taken->exposures : 1;
    if (!taken || taken->films.isEmpty()) return;
    const XrayUse::Film &film = taken->films.first();
    record.Rec_Tt(LabRecord::Films) =
        QString("%1[%2%3]").arg(film.fee, QString::number(film.count), taken->retake ? "^2" : "");
}

QList<LabRecord> LabRecord::askedBy(const OrderLine &order, const Visit &visit)
{
    const BoardItems &offered = BoardItems::current();
    QList<LabRecord> records;
    for (const BoardItem *item : offered.billed(order.code)) {
        LabRecord &record = records.emplaceBack();
        record.board = item->board;
        record.Rec_Key = visit.ymd + visit.chtNo() + '^' + item->group + '^' + item->no;
        record.Rec_ChtNo = visit.chtNo();
        record.Rec_Ymd = visit.ymd;
        record.Rec_No = item->no;
        record.Rec_Fee = item->fee;
        record.Rec_Group = item->group;
        record.Rec_IsHead = item->isHead;
        record.Rec_Nm = item->name;
        record.Rec_Tn(State) = Ordered;
        if (item->board == Board::Xray)
            fillXray(record, order.usage, offered.xrayUse(*item, order.usage, visit.age()));
        if (item->board == Board::Physiotherapy) {
            record.Rec_Tt(PhysioDose) = order.dose > 0 ? QString::number(order.dose) : item->unit;
            record.Rec_Tt(PhysioUsage) = order.usage;
            record.Rec_Tt(PhysioTime) = item->limit;
        }
    }
    return records;
}

QList<LabRecord> LabRecord::ofPatient(Board board, const QString &chtNo)
{
    QList<LabRecord> records;
    if (boardPath(board).isEmpty()) return records;
    const Database database(boardPath(board));
    // The "+" keeps SQLite from walking all patients' days for the sake of their order.
    for (Rows row = database.rows("select * from {lab_list} where chtno = ? and +ymd >= ? and tn1 <> 0"
                                  " order by +ymd desc, g, h desc, no, key",
                                  {chtNo, withoutDashes(Setup(Setting::FirstDayOfUse))});
         row.next();) {
        records.emplaceBack().load(row);
        records.last().board = board;
    }
    return records;
}

QList<LabRecord> LabRecord::ofVisit(const Database &database, const QString &chtNo, const QString &ymd)
{
    QList<LabRecord> records;
    // By the key, so that neither the patient's other days nor the day's other patients cross the network.
    for (Rows row = database.rows("select * from {lab_list} where key > ? and key < ? order by key",
                                  {ymd + chtNo + '^', ymd + chtNo + '_'});
         row.next();)
        records.emplaceBack().load(row);
    return records;
}

QString LabRecord::resultText() const
{
    const bool isWithdrawn = Rec_Tn(State) == Withdrawn && !Rec_Result->isEmpty();
    return (isWithdrawn ? "(취소) " : "") + Rec_Result.text();
}

QString LabRecord::exposuresText() const
{
    if (Rec_Tn(Exposures) == 0) return {};
    return QString::number(Rec_Tn(Exposures)) + (isRetake(Rec_Tt(XrayUsage)) ? "^2" : "");
}
