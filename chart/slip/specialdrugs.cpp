#include "chart/slip/specialdrugs.h"

#include "fee/asks.h"
#include "foundation/settings.h"
#include "visit/orders.h"

QString SpecialDrug::Day::text() const
{
    return QString("Dos( %1) Day( %2) - %3").arg(dose).arg(days).arg(usage);
}

QList<SpecialDrug> SpecialDrug::ofMonth(const QString &chtNo, const QString &ymd)
{
    const Reading reading;
    QList<SpecialDrug> drugs;
    const Database master(Settings::current().Path_Medi);
    for (Rows row = master.rows("select Code, nmk5 from {medi} where Unit = 'chk' order by Code");
         row.next();)
        drugs += {row.text(0).trimmed(), row.text(1).trimmed()};
    if (drugs.isEmpty()) return drugs;

    const Database claims(monthPath(Settings::current().Path_DayAsk, ymd));
    for (Rows row = claims.rows("select * from {ask_nae} where Code = ? order by Ymd, no", {chtNo});
         row.next();) {
        AskLine line;
        line.load(row);
        for (SpecialDrug &drug : drugs) {
            if (masterCode(line.Rec_NaeMCode).compare(drug.code, Qt::CaseInsensitive) != 0) continue;
            // Equal orders become one line of the claim, and only its quantity tells.
            Day &day = drug.days[line.Rec_Ymd->right(2).toInt()];
            day.dose += line.Rec_NaeTot;
            day.days += line.Rec_NaeDay;
            day.usage = line.Rec_NaeYb;
            drug.total += double(line.Rec_NaeTot) * line.Rec_NaeDay;
        }
    }
    return drugs;
}
