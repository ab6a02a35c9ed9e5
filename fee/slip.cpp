#include "fee/slip.h"

#include "foundation/codes.h"
#include "platform/bytetext.h"

#include <algorithm>
#include <ranges>

static const Table slipTable{"slip",
                             {{"key", {"key"}}, {"code", {"Code", "Ymd"}, false}},
                             " Slip자료를 저장하지 못하였습니다. 다시 저장 할까요?",
                             " 처방자료를 삭제하지 못하였습니다. 다시 삭제할까요?"};
SlipRow::SlipRow() : TableRow(slipTable) {}

SlipLine SlipRow::line(int i) const
{
    return {Rec_Codes(i), Rec_Nms(i), Rec_Dos(i), Rec_Day(i), Rec_Yb(i), Rec_Sw(i), Rec_Bun(i)};
}

static const Table chtDiseaseTable{"dis",
                                   {{"key", {"key"}}},
                                   " 챠트병명를 저장하지 못하였습니다. 다시 저장 할까요?",
                                   " 병명자료를 삭제하지 못하였습니다. 다시 삭제할까요?"};
Class_ChtDisease::Class_ChtDisease() : Record(chtDiseaseTable) {}

// ---- the orders of a visit

void Class_Slip::Clear()
{
    Head.Clear();
    Lines.clear();
    Rt_Insert = false;
}

void Class_Slip::PreSlipSort()
{
    std::stable_partition(Lines.begin(), Lines.end(), [](const SlipLine &line) { return line.isText(); });
}

void Class_Slip::SlipBunSort()
{
    PreSlipSort();
    const auto orders =
        std::find_if_not(Lines.begin(), Lines.end(), [](const SlipLine &line) { return line.isText(); });
    // A note on usage says how to take the order above it, and moves with that. What a routine or an earlier
    // visit stands for depends on the orders above its row, so none crosses it.
    using Place = std::pair<int, int>; // stretch, class
    QList<std::pair<Place, SlipLine>> byClass;
    int stretch = 0;
    for (auto line = orders; line != Lines.end(); ++line) {
        if (line->Rec_Codes.startsWith("**") || line->Rec_Codes.startsWith("++")) ++stretch;
        const bool belongsAbove = line->Rec_Bun == ItemClass::UsageNote && !byClass.isEmpty();
        byClass.emplaceBack(belongsAbove ? byClass.last().first : Place(stretch, line->Rec_Bun), *line);
    }
    std::ranges::stable_sort(byClass, {}, &std::pair<Place, SlipLine>::first);
    std::ranges::copy(byClass | std::views::values, orders);
}

QString Class_Slip::key(const QString &ymd, const QString &chtNo, int row)
{
    return QString("%1%2^%3").arg(ymd.trimmed(), chtNo.trimmed()).arg(row, 2, 10, QChar('0'));
}

void Class_Slip::remove(const Database &chart, const QString &ymd, const QString &chtNo)
{
    chart.run("delete from {slip} where Code = ? and Ymd = ?", {chtNo, ymd});
}

QList<SlipRow> Class_Slip::tableRows() const
{
    const int used = int(std::clamp<qsizetype>(Lines.size(), 1, most));
    const int rows = Rt_Insert ? 1 : used / SlipRow::lines + 1;
    QList<SlipRow> all(rows, Head);
    for (int r = 1; r <= rows; ++r) {
        SlipRow &row = all[r - 1];
        if (!Rt_Insert) row.Rec_Key = key(Head.Rec_Ymd, Head.Rec_Code, r);
        row.Rec_No = zeroPadded(r, 2);
        row.Rec_Tn(SlipRow::RowCount) = rows;
        for (int l = 1; l <= SlipRow::lines; ++l) {
            const SlipLine line = Lines.value((r - 1) * SlipRow::lines + l - 1);
            row.Rec_Codes(l) = line.Rec_Codes;
            row.Rec_Nms(l) = line.Rec_Nms;
            row.Rec_Dos(l) = line.Rec_Dos;
            row.Rec_Day(l) = line.Rec_Day;
            row.Rec_Yb(l) = line.Rec_Yb;
            row.Rec_Sw(l) = line.Rec_Sw;
            row.Rec_Bun(l) = line.Rec_Bun;
        }
    }
    return all;
}

void Class_Slip::store(const Database &chart) const
{
    Transaction step(chart);
    if (!Rt_Insert) remove(chart, Head.Rec_Ymd, Head.Rec_Code);
    for (const SlipRow &row : tableRows()) row.store(chart);
    step.commit();
}

bool Class_Slip::isStoredIn(const Database &chart) const
{
    return findsJust(chart.rows("select * from {slip} where Code = ? and Ymd = ? order by no",
                                {Head.Rec_Code.text(), Head.Rec_Ymd.text()}),
                     tableRows());
}

bool Class_Slip::load(const Database &chart, const QString &ymd, const QString &chtNo)
{
    Clear();
    const auto takeLines = [this](const SlipRow &row) {
        for (int l = 1; l <= SlipRow::lines; ++l)
            if (const SlipLine line = row.line(l); !line.isBlank()) Lines += line;
    };
    if (!Head.load(chart, {key(ymd, chtNo, 1)})) return false;
    takeLines(Head);
    for (int r = 2, rows = Head.Rec_Tn(SlipRow::RowCount); r <= rows; ++r) {
        SlipRow row;
        if (!row.load(chart, {key(ymd, chtNo, r)})) break;
        rows = row.Rec_Tn(SlipRow::RowCount);
        takeLines(row);
    }
    return true;
}
