#include "chart/close/listcopy.h"

#include "foundation/settings.h"
#include "platform/dbase.h"
#include "platform/sharedfiles.h"

static QVariantHash columnsOf(const Class_List &row)
{
    QVariantHash columns{{"Key", row.Rec_Key.text()},         {"Code", row.Rec_Code.text()},
                         {"Ymd", row.Rec_Ymd.text()},         {"Id", row.Rec_Id.text()},
                         {"Nm", row.Rec_Name.text()},         {"nw", int(row.Rec_Nw)},
                         {"Tme", row.Rec_Tme.text()},         {"tprice", int(row.Rec_TPrice)},
                         {"TotPrice", int(row.Rec_TotPrice)}, {"BPrice", int(row.Rec_BPrice)},
                         {"CPrice", int(row.Rec_CPrice)},     {"BiPrice", int(row.Rec_BiPrice)},
                         {"sprice", int(row.Rec_SPrice)},     {"ascode", row.Rec_AsCode.text()},
                         {"shprice", int(row.Rec_SHPrice)},   {"Dc", int(row.Rec_Dc)},
                         {"MPrice", int(row.Rec_MPrice)},     {"HPrice", int(row.Rec_HPrice)},
                         {"IPrice", int(row.Rec_IPrice)}};
    for (int n = 1; n <= 5; ++n) {
        columns[QString("gb%1").arg(n)] = int(row.Rec_Gb(n));
        columns[QString("sw%1").arg(n)] = int(row.Rec_Sw(n));
        columns[QString("tn%1").arg(n)] = int(row.Rec_Tn(n));
        columns[QString("tt%1").arg(n)] = row.Rec_Tt(n).text();
    }
    return columns;
}

void copyToArchiveList(const Class_List &row)
{
    const QString &folder = Setup(Setting::ArchiveFolder);
    const QString table = folder + "\\list.dbf";
    if (folder.isEmpty() || !freshLook(table).isFile()) return;
    Class_List copy = row; // without the two marks that only our payment desk knows
    copy.Rec_Sw(Class_List::TakenEarlier) = 0;
    copy.Rec_Tt(Class_List::RefundMark) = QString();
    try {
        DbaseTable::store(table, "Key", columnsOf(copy));
    } catch (const Failure &) {
    }
}
