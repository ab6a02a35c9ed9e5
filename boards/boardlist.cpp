#include "boards/boardlist.h"

#include "boards/boardvisit.h"
#include "foundation/codes.h"
#include "visit/saving/visitrow.h"

BoardList::BoardList(Board board)
    : DayList({{"이름", 74, Sheet::Text, false, true}, {"상태", 42}, {"시간", 48}, {"챠트번호", 66}}),
      board_(board)
{
}

QString BoardList::report() const
{
    const auto done = std::ranges::count(all(), OrderState::Done, &DayRow::mark);
    return QString("대기 %1 명, 완료 %2 명").arg(all().size() - done).arg(done);
}

bool BoardList::waits(int row) const
{
    return sheet.rows() >= row && this->row(row).mark != OrderState::Done;
}

QStringList BoardList::databases() const { return visitListsOf(board_, day); }

QList<DayRow> BoardList::query(const Database &visits, const QString &chartNo) const
{
    const QByteArray state = "tt" + QByteArray::number(deskOf(board_).state);
    Values values;
    const QString sql = select(chartNo, values) + QString(" and trim(%1) in (?, ?)").arg(state);
    QList<DayRow> lines;
    for (Rows row = visits.rows(sql, values << OrderState::Ordered << OrderState::Done); row.next();) {
        lines += visit(row);
        lines.last().mark = row.trimmed(state.constData());
    }
    return lines;
}

bool BoardList::before(const DayRow &a, const DayRow &b) const
{
    return std::tie(a.mark, a.time, a.chartNo, a.source) < std::tie(b.mark, b.time, b.chartNo, b.source);
}

void BoardList::show(int row, const DayRow &line)
{
    const bool isDone = line.mark == OrderState::Done;
    sheet.setText(row, Name, line.name);
    sheet.setText(row, State, isDone ? "완료" : "대기");
    sheet.setText(row, Time, line.time.left(5));
    sheet.setText(row, ChartNo, line.chartNo);
    sheet.setTone(row, isDone ? Tone::Quiet : Tone::Plain);
}
