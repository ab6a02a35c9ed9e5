#include "foundation/records/unpaid.h"

#include "foundation/settings.h"
#include "platform/clock.h"
#include "platform/database.h"

#include <algorithm>

QMap<QString, qint64> unpaidAmounts(const QStringList &chtNos)
{
    const Reading reading;
    QMap<QString, qint64> unpaid;
    const int thisYear = Clock::today().year();
    QStringList read;
    for (int k = 1; k <= Settings::count(); ++k) {
        const Class_Setup &setup = Settings::at(k);
        if (read.contains(setup.Path_List, Qt::CaseInsensitive)) continue;
        read += setup.Path_List;
        const QString began = setup.Setup(Setting::FirstDayOfUse);
        for (int year = began.size() > 7 ? began.left(4).toInt() : thisYear; year <= thisYear; ++year) {
            const Database visits(QString("%1%2.mdb").arg(setup.Path_List).arg(year));
            for (const QString &chtNo : chtNos) {
                Rows sum = visits.rows(
                    "select sum(MPrice) - sum(IPrice) - sum(Dc) from {list} where Code = ?", {chtNo});
                if (sum.next()) unpaid[chtNo] += sum.number(0);
            }
        }
    }
    return unpaid;
}

qint64 debtOf(const QString &chtNo) { return std::max<qint64>(0, unpaidAmounts({chtNo}).value(chtNo)); }
