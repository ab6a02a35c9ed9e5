#include "foundation/datafolders.h"

#include "foundation/settings.h"
#include "platform/datafolder.h"
#include "platform/prompts.h"

#include <QFileInfo>

// Backups, pictures and other programs' databases may lie anywhere.
static QStringList dataFolders()
{
    using enum Setting;
    static const Setting databases[] = {
        PostDb,   JoHapDb, DisDb,     MediDb,     HolidayDb,   SelectDb,  PersonDb,  ReserveDb,  ListDb,
        IpInfDb,  ChartDb, HistoryDb, ChartGrpDb, AskMasterDb, RoutineDb, ErrDb,     LabDb,      LabEtcDb,
        BangDb,   VacDb,   PicDb,     MisuDb,     XrayDb,      PhysicDb,  ReceiptDb, DeliveryDb, PsDb,
        DayAskDb, MonthDb, TotMediDb, XRayYbDb,   PLabDb,      DrugInfoDb};
    QStringList folders;
    for (int k = 1; k <= Settings::count(); ++k)
        for (const Setting database : databases)
            if (QString path = Settings::at(k).Setup(database); !path.isEmpty())
                folders += QFileInfo(path.replace('\\', '/')).path();
    folders.removeDuplicates();
    return folders;
}

bool checkDataFolders()
{
    const QStringList folders = dataFolders();
    for (const QString &folder : folders)
        if (const QString why = whyUnfit(folder); !why.isEmpty()) {
            tell(why, {}, Sign::Warning);
            return false;
        }
    for (const QString &folder : folders) removeSpentJournalLists(folder);
    return true;
}
