#include "foundation/printoptions.h"

#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/devices/printers.h"
#include "platform/inifile.h"
#include "platform/paths.h"

#include <QDir>
#include <QScopeGuard>

static const char *folder = "C:\\Qelo\\db\\ini\\";
static const int longest = 99; // bytes of a value

static QString fileOf(const QString &section) { return section == "처방전" ? "Ps.ini" : "QeloChart.ini"; }

static IniFile iniFile(const QString &file)
{
    if (file.contains('\\') || file.contains('/')) return IniFile(Paths::real(file));
    QDir().mkpath(Paths::real(folder));
    return IniFile(Paths::real(folder + file));
}

QString IniReadFrom(const QString &file, const QString &section, const QString &key, const QString &missing)
{
    const QString value = cutBytes(iniFile(file).value(section, key), longest);
    return value.isEmpty() ? missing : value;
}

bool IniWriteTo(const QString &file, const QString &section, const QString &key, const QString &value)
{
    return iniFile(file).setValue(section, key, value);
}

QString IniRead(const QString &section, const QString &key, const QString &missing)
{
    const QString value = IniReadFrom(fileOf(section), section, key);
    return value.isEmpty() ? missing : value.toUpper();
}

bool IniWrite(const QString &section, const QString &key, const QString &value)
{
    return IniWriteTo(fileOf(section), section, key, value);
}

void UseNormalPrinter() { Printers::choose(Setup(Setting::NormalPrinter)); }

void UsePrescriptionPrinter()
{
    if (!Setup(Setting::PrescriptionPrinter).isEmpty()) Printers::choose(Setup(Setting::PrescriptionPrinter));
}

void printForm(const Printout &form)
{
    UsePrescriptionPrinter();
    const auto back = qScopeGuard(UseNormalPrinter);
    print(form);
}
