#include "reception/registration/visitdays.h"

#include "foundation/codes.h"
#include "foundation/records/list.h"
#include "foundation/settings.h"

static Fill fillOf(int insuranceClass)
{
    if (InsuranceClass::isInpatient(insuranceClass)) return Fill::VisitInpatient;
    if (insuranceClass == InsuranceClass::GeneralOut) return Fill::VisitGeneral;
    if (insuranceClass == InsuranceClass::InsuredOut) return Fill::VisitInsured;
    return insuranceClass < InsuranceClass::GeneralIn ? Fill::VisitAid : Fill::VisitAccident;
}

static VisitDay dayOf(const Class_List::Day &visit, const QString &className)
{
    VisitDay day;
    // Who pays a flat amount is framed only, who pays by percentage fills the day.
    day.framed = visit.NeWonGb == InsuranceClass::InsuredOut && visit.YulYek != 1;
    if (!day.framed) day.fill = fillOf(visit.NeWonGb);
    if (visit.ChoJeJin >= VisitKind::First && visit.ChoJeJin <= VisitKind::FirstHoliday) day.mark = "초";
    if (visit.NotVisible == 1) day.mark += "/";
    day.tip = className;
    return day;
}

QMap<QDate, VisitDay> visitDays(const QString &chtNo, const QDate &month)
{
    Class_List visits;
    visits.DbPath = Settings::current().Path_List + month.toString("yyyy") + ".mdb";
    visits.Rec_Code = chtNo;
    visits.Rec_Ymd = month.toString("yyyyMMdd");
    visits.Find_Calender(false);

    const QStringList classes = InsuranceClass::texts(Screen::Reception);
    QMap<QDate, VisitDay> days;
    for (int d = 1; d <= month.daysInMonth(); ++d) {
        const Class_List::Day &visit = visits.Calender[d];
        if (visit.NeWonGb >= 0 && visit.NeWonGb < classes.size())
            days[QDate(month.year(), month.month(), d)] = dayOf(visit, classes[visit.NeWonGb]);
    }
    return days;
}
