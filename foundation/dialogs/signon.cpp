#include "foundation/dialogs/signon.h"

#include "foundation/datafolders.h"
#include "foundation/dialogs/frmPassword.h"
#include "foundation/password.h"
#include "foundation/printoptions.h"
#include "foundation/records/holidays.h"
#include "foundation/records/usage.h"
#include "foundation/settings.h"
#include "foundation/telling.h"
#include "look/theme.h"
#include "platform/devices/workstation.h"
#include "platform/paths.h"

namespace
{
struct Kind {
    Selection::Program program;
    Station::Program station;
    const char *file;
    const char *name;
    std::optional<Setting> password = {}; // none: the program has no login
    Qt::Edge side = Qt::LeftEdge;         // of its login
};
} // namespace
static const Kind kinds[] = {
    {Selection::Chart, Station::Chart, "Qelo_Chart", "챠트", Setting::ChartPassword, Qt::RightEdge},
    {Selection::Reception, Station::Reception, "Qelo_Person", "접수", Setting::ReceptionPassword},
    {Selection::Claims, Station::Claims, "Qelo_Ask", "청구"},
};

bool Application::notify(QObject *receiver, QEvent *event)
{
    bool isHandled = true;
    telling([&] { isHandled = QApplication::notify(receiver, event); });
    return isHandled;
}

SignOn::SignOn()
{
    Theme::apply(*qApp);
    Workstation::load();
}

bool SignOn::as(Selection::Program program)
{
    const Kind &kind = *std::find_if(std::begin(kinds), std::end(kinds),
                                     [=](const Kind &k) { return k.program == program; });

    // Every computer has a program folder of its own, so a lock there counts for this computer alone.
    onlyCopy_ = std::make_unique<QLockFile>(Paths::inProgram(QString(kind.file) + ".lock"));
    onlyCopy_->setStaleLockTime(0);
    if (!onlyCopy_->tryLock() && onlyCopy_->error() == QLockFile::LockFailedError) {
        tell(QString("실행중인 %1가 있습니다.").arg(kind.name), {}, Sign::None);
        return false;
    }

    if (!Settings::load() || !checkDataFolders() || !LoadHolidays()) return false;
    if (program != Selection::Reception && !LoadUsageTables()) return false;
    UseNormalPrinter();
    station_.emplace(kind.station);
    messenger_.emplace(*station_);

    if (kind.password) {
        frmPassword login(kind.name);
        login.setWindowTitle(QString("%1 - %2").arg(kind.name, messenger_->windowTitle()));
        login.standBeside(kind.side);
        if (login.exec() == QDialog::Rejected) return false;
        if (!isPassword(login.password(), Setup(*kind.password))) {
            tell("PassWord가 틀립니다. 다시 확인하시고 실행하세요.", {}, Sign::Warning);
            return false;
        }
    }
    return true;
}

// Qt doesn't end by itself while a dialog is on its way out. The program would go on unseen, and its lock
// would keep the next one from starting.
int SignOn::run()
{
    QObject::connect(
        qApp, &QGuiApplication::lastWindowClosed, qApp, [] { QCoreApplication::exit(); },
        Qt::QueuedConnection);
    return QApplication::exec();
}
