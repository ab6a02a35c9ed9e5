#include "claims/review/daystrip.h"

#include "fee/visitfacts.h"
#include "foundation/codes.h"

#include <QHeaderView>

static const int days = 31;

static Fill fillOf(int kind)
{
    using namespace VisitKind;
    if (isOneOf(kind, {First, FirstNight, FirstHoliday, AdmittedFirstNight})) return Fill::NoteRed;
    if (isOneOf(kind, {Return, ReturnNight, ReturnHoliday, AdmittedReturnNight})) return Fill::NoteBlue;
    if (kind == None) return Fill::NoteYellow;
    if (kind == VisitKind::Family) return Fill::NoteGreen;
    return kind == TreatmentOnly ? Fill::Fixed : Fill::Open; // the rest are two visits on one day
}

DayStrip::DayStrip()
{
    QList<Sheet::Column> columns;
    for (int day = 1; day <= days; ++day) columns += {QString::number(day), 28, Sheet::Number};
    sheet_.setColumns(columns);
    sheet_.setRows(1);
    setSheet(&sheet_);
    horizontalHeader()->setSectionResizeMode(QHeaderView::Stretch);
    setSelectionMode(NoSelection);
    setFixedHeight(2 * 24 + 1);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    connect(this, &SheetView::cellClicked, this, [this](int, int day) { choose(day); });
    connect(this, &SheetView::cellChosen, this, [this](int, int day) { choose(day); });
    connect(horizontalHeader(), &QHeaderView::sectionClicked, this,
            [this](int section) { choose(section + 1); });
}

void DayStrip::setVisits(const std::vector<Class_Asks> &visits)
{
    visits_.clear();
    sheet_.clear();
    sheet_.setRows(1);
    const QStringList kinds = VisitKind::texts(Screen::Claims);
    for (const Class_Asks &visit : visits) {
        const QDate date = QDate::fromString(visit.Rec_Ymd, "yyyyMMdd");
        const int day = date.day(), kind = visit.Rec_ChoJe_Bun;
        visits_[day] = date;
        sheet_.setNumber(1, day, kind);
        sheet_.setFill(1, day, fillOf(kind));
        sheet_.setTip(1, day, QString("%1일 %2").arg(day).arg(kinds.value(kind)));
    }
}

void DayStrip::choose(int day)
{
    if (visits_.contains(day))
        emit visitChosen(visits_[day]);
    else if (day >= 1)
        emit dayChosen(day);
}
