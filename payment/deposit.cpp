#include "payment/deposit.h"

static const Table depositTable{"misu",
                                {{"key", {"Key"}}, {"code", {"Code"}, false}, {"ymd", {"Ymd"}, false}},
                                " 중간수납자료를 저장하지 못하였습니다. 다시 저장 할까요?",
                                " 중간수납자료를 삭제하지 못하였습니다. 다시 삭제할까요?"};

Deposit::Deposit() : Record(depositTable) {}

QStringList ledgersOf(const Class_Setup &department)
{
    QStringList paths;
    for (int k = 1; k <= Settings::count(); ++k) {
        const Class_Setup &other = Settings::at(k);
        if (other.Path_IpInf.compare(department.Path_IpInf, Qt::CaseInsensitive) == 0 &&
            !other.Path_Misu.isEmpty() && !paths.contains(other.Path_Misu, Qt::CaseInsensitive))
            paths += other.Path_Misu;
    }
    return paths;
}
