#include "payment/receipts/billeddays.h"

bool isCharged(const AskLine &line) { return line.Rec_NaeTt1 != "1" && line.Rec_NaeTn2 < 2; }

QList<BilledDay> billedDays(const Class_Setup &department, const QString &chtNo, const QString &from,
                            const QString &to)
{
    QList<BilledDay> days;
    for (const QString &month : monthPaths(department.Path_DayAsk, from, to)) {
        const Reading reading;
        // One query, so that no save comes between a head and its lines.
        Rows row = Database(month).rows(
            "select line.*, head.Nae_Bun, head.tukye_bun, head.choje_bun, head.Ga from {ask_head} head"
            " join {ask_nae} line on line.Code = head.Code and line.Ymd = head.Ymd"
            " where head.Code = ? and head.Ymd between ? and ? order by head.Ymd, line.no",
            {chtNo, from, to});
        while (row.next()) {
            AskLine line = blankRow<AskLine>();
            line.load(row);
            if (days.isEmpty() || line.Rec_Ymd != days.last().ymd) {
                const auto head = [&row](const char *column) { return int(row.number(column)); };
                days += {line.Rec_Ymd, head("Nae_Bun"), head("tukye_bun"), head("choje_bun"), head("Ga")};
            }
            if (isCharged(line)) days.last().lines.push_back(line);
        }
    }
    return days;
}
