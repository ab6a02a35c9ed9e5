#include "foundation/records/unpaid.h"

#include "foundation/settings.h"
#include "foundation/texts.h"
#include "platform/clock.h"
#include "platform/database.h"
#include "platform/prompts.h"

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

bool meansPaidIn(qint64 paidIn, qint64 owed)
{
    owed = std::max<qint64>(0, owed);
    return paidIn <= owed ||
           ask(QString("미수입금 %1원이 지금까지의 미수금 %2원보다 많습니다. 그대로 저장할까요?")
                   .arg(amountText(paidIn), amountText(owed)),
               "미수입금", Answer::No, Sign::Warning);
}

qint64 debtOf(const QString &chtNo) { return std::max<qint64>(0, unpaidAmounts({chtNo}).value(chtNo)); }
