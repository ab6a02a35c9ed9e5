#include "fee/sumprice.h"

// Treatments, surgery, casts and anaesthesia cost more at night and on holidays, and the claim code says so.

// Second digit of the code's last three.
static QChar digit(Class_SumPrice::Mark mark) { return "015"[mark]; }

static Class_SumPrice::Mark orderedMark(const CurrentLine &line)
{
    const QChar mark = line.usageCode()[0];
    return mark == '1' ? Class_SumPrice::Night : mark == '2' ? Class_SumPrice::Holiday : Class_SumPrice::Day;
}

// What an outpatient's anaesthesia goes by: every kind of visit that isn't by day.
Class_SumPrice::Mark Class_SumPrice::visitMark(const CurrentLine &line) const
{
    using namespace VisitKind;
    if (line.FeeModifier == FeeModifier::NoNightOrHolidayFee || noNight) return Day;
    if (isOneOf(VisitKind,
                {None, First, Return, FirstAndReturn, ReturnAndReturn, VisitKind::Family, TreatmentOnly}))
        return Day;
    const bool holiday = isOneOf(VisitKind, {FirstHoliday, ReturnHoliday, FirstHolidayAndReturnHoliday,
                                             ReturnHolidayAndReturnHoliday});
    return holiday ? Holiday : Night;
}

// By the order's own mark, else by the kind of visit.
Class_SumPrice::Mark Class_SumPrice::markOf(const CurrentLine &line) const
{
    const bool marked = line.usageCode()[0].digitValue() > 0; // from 3 on it says "by day"
    if (marked || line.FeeModifier == FeeModifier::NoNightOrHolidayFee || !outpatient())
        return orderedMark(line);
    if (isOneOf(VisitKind, {VisitKind::FirstNight, VisitKind::ReturnNight}) && !noNight) return Night;
    return isOneOf(VisitKind, {VisitKind::FirstHoliday, VisitKind::ReturnHoliday}) ? Holiday : Day;
}

void Class_SumPrice::PriceProcedure(CurrentLine &line)
{
    line.UnitPrice = line.MaterialPrice;
    if (line.ProcedurePrice <= 0) return;
    add(He(line), line.amount());
    const QChar seventh = line.ClaimCode.size() > 6 ? line.ClaimCode[6] : QChar('0');
    if (seventh >= '1' && seventh <= '9') return; // a surcharge that was ordered as an item of its own

    const Mark mark = markOf(line);
    const QString suffix = line.suffix();
    line.UnitPrice = float(line.ProcedurePrice * (mark == Day ? 1 : 1 + percent(NightProcedure)));
    line.ClaimCode = line.stem() + (mark == Day ? suffix : QString("0") + digit(mark) + suffix[2]);

    // A further surgery of the same session stands in one of the order's two modifiers.
    for (const int place : {3, 1}) {
        const int modifier = line.usageCode().mid(place, 2).toInt();
        if (modifier < 18 || modifier > 20) continue;
        line.UnitPrice = float(line.UnitPrice * (1 + percent(FurtherSurgery + modifier - 18)));
        line.ClaimCode = line.ClaimCode.left(7) + QString::number(modifier - 17);
        break;
    }
}

void Class_SumPrice::PriceAnaesthesia(CurrentLine &line)
{
    if (line.ProcedurePrice <= 0) return raise(He(line), 1);
    raise(He(line), line.amount());
    if (line.FeeModifier == FeeModifier::NoProcedureFee) {
        line.UnitPrice = line.ProcedurePrice;
        line.ClaimCode = line.stem() + "000";
        return;
    }

    const Mark mark = outpatient() ? visitMark(line) : orderedMark(line);
    const char age = Age < 1 ? '1' : Age < 8 ? '3' : Age < 70 ? '0' : '4';
    const double surcharge = (age == '0' ? 0 : percent(age == '1' ? AnaesthesiaInfant : AnaesthesiaAge)) +
                             (mark == Day ? 0 : percent(NightProcedure));
    line.UnitPrice = float(line.ProcedurePrice * (1 + surcharge));
    line.ClaimCode = line.stem() + age + digit(mark) + '0';
}

void Class_SumPrice::PriceCast(CurrentLine &line)
{
    if (line.ProcedurePrice == 0) return;
    add(He(line), line.amount());
    const bool child = Age < 8;
    const Mark mark = child ? markOf(line) : orderedMark(line);
    const double surcharge = (child ? percent(ChildCast) : 0) + (mark == Day ? 0 : percent(NightProcedure));
    const bool special =
        line.FeeModifier >= FeeModifier::SplintCast && line.FeeModifier <= FeeModifier::CastRemoval;
    line.UnitPrice = float(line.ProcedurePrice * (1 + surcharge));
    line.ClaimCode = line.stem() + (child ? '3' : '0') + digit(mark) +
                     QString::number(special ? line.FeeModifier - FeeModifier::SplintCast + 1 : 0);
}

// Physiotherapy and psychotherapy are counted by days.
void Class_SumPrice::CountTherapyDays(CurrentLine &line)
{
    add(He(line), line.Days);
    line.UnitPrice = line.ProcedurePrice > 0 ? line.ProcedurePrice : line.MaterialPrice;
}
