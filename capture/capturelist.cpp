#include "capture/capturelist.h"

#include "foundation/texts.h"

CaptureList::CaptureList()
    : DayList({{"성명", 100, Sheet::Text, false, true},
               {"진료과", 52, Sheet::Number},
               {"진료실", 52, Sheet::Number},
               {"접수구분", 64, Sheet::Number},
               {"접수시간", 72},
               {"주민번호", 120},
               {"챠트번호", 80}})
{
}

QString CaptureList::report() const { return QString("대기자 : %1 명").arg(sheet.rows()); }

QStringList CaptureList::databases() const { return filteredDatabases(); } // this list has no tabs

QList<DayRow> CaptureList::query(const Database &visits, const QString &chartNo) const
{
    Values values;
    QList<DayRow> lines;
    for (Rows row = visits.rows(select(chartNo, values), values); row.next();)
        if (const DayRow line = visit(row); !state || line.state == state) lines += line;
    return lines;
}

bool CaptureList::before(const DayRow &a, const DayRow &b) const
{
    return std::tie(a.source, b.department, a.time, a.chartNo) <
           std::tie(b.source, a.department, b.time, b.chartNo);
}

void CaptureList::show(int row, const DayRow &line)
{
    sheet.setText(row, Name, line.firstVisit ? line.name + "(신)" : line.name);
    sheet.setNumber(row, DepartmentNo, line.department.code());
    sheet.setNumber(row, RoomNo, line.room);
    sheet.setNumber(row, ExamKindNo, line.examKind);
    sheet.setText(row, Time, line.time);
    sheet.setText(row, ResidentNumber, dashedId(line.residentNumber));
    sheet.setText(row, ChartNo, line.chartNo);
}
