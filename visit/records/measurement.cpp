#include "visit/records/measurement.h"

#include "foundation/settings.h"

#include <QRegularExpression>

static const Table measurementTable{"labetc", {{"key", {"Key"}}, {"code", {"Code"}, false}}};

Measurement::Measurement() : TableRow(measurementTable) {}

QList<Measurement> Measurement::all(const QString &chtNo)
{
    QList<Measurement> days;
    const Database exams(Settings::current().Path_LabEtc);
    for (Rows row = exams.rows("select * from {labetc} where Code = ? order by Ymd desc", {chtNo});
         row.next();)
        days.emplaceBack().load(row);
    return days;
}

void Measurement::set(const QString &chtNo, const QString &ymd, What what, float value)
{
    const Database exams(Settings::current().Path_LabEtc, Database::Shared);
    Transaction step(exams);
    Measurement day;
    day.load(exams, {ymd + chtNo});
    day.Rec_Key = ymd + chtNo;
    day.Rec_Code = chtNo;
    day.Rec_Ymd = ymd;
    day.*what = value;
    if (day.Rec_Height > 0 || day.Rec_Weight > 0)
        day.store(exams);
    else
        exams.run("delete from {labetc} where Key = ?", {ymd + chtNo});
    step.commit();
}

std::optional<float> Measurement::parse(const QString &typed)
{
    static const QRegularExpression number("^[0-9]{1,3}(\\.[0-9]{0,3})?$");
    const QString text = typed.trimmed();
    if (text.isEmpty()) return 0;
    if (!text.contains(number) || text.toFloat() <= 0) return {};
    return text.toFloat();
}
