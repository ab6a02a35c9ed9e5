#include "fee/supplies.h"

std::function<QList<SupplyDay>(const Class_Asks &, const QString &, const QString &)>
storedSupplies(const Class_Setup &settings)
{
    return [&settings](const Class_Asks &patient, const QString &from, const QString &until) {
        const bool accident = patient.Rec_NaeWon_Bun == 14 || patient.Rec_NaeWon_Bun == 15;
        const QString sql =
            QString("select Ymd, max(Day) as days from {ask_nae} where Code = ? and Ymd between ? and ? "
                    "and Gu = 3 and Hang in (%1) group by Ymd")
                .arg(accident ? "'19'" : "'03', '04'");
        QList<SupplyDay> days;
        for (const QString &month : monthPaths(settings.Path_DayAsk, from, until)) {
            const Database claims(month);
            for (Rows row = claims.rows(sql, {QString(patient.Rec_Code), from, until}); row.next();)
                days += {row.text(0), int(row.real(1))};
        }
        return days;
    };
}
