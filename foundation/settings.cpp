#include "foundation/settings.h"

#include "platform/bytetext.h"
#include "platform/database.h"
#include "platform/paths.h"
#include "platform/prompts.h"

#include <QDate>
#include <algorithm>

static std::vector<Class_Setup> setups; // entry 0 is settings 1
static int setupAtWork = 1;

// ---- one settings database

static const struct {
    Setting setting;
    QString Class_Setup::*path;
} pathSettings[] = {
    {Setting::PostDb, &Class_Setup::Path_Post},         {Setting::JoHapDb, &Class_Setup::Path_JoHap},
    {Setting::DisDb, &Class_Setup::Path_Dis},           {Setting::MediDb, &Class_Setup::Path_Medi},
    {Setting::HolidayDb, &Class_Setup::Path_Holiday},   {Setting::SelectDb, &Class_Setup::Path_Select},
    {Setting::PersonDb, &Class_Setup::Path_Person},     {Setting::ReserveDb, &Class_Setup::Path_Reserve},
    {Setting::ListDb, &Class_Setup::Path_List},         {Setting::IpInfDb, &Class_Setup::Path_IpInf},
    {Setting::ChartDb, &Class_Setup::Path_Chart},       {Setting::HistoryDb, &Class_Setup::Path_History},
    {Setting::ChartGrpDb, &Class_Setup::Path_ChartGrp}, {Setting::AskMasterDb, &Class_Setup::Path_Mast},
    {Setting::RoutineDb, &Class_Setup::Path_Routine},   {Setting::ErrDb, &Class_Setup::Path_Err},
    {Setting::LabDb, &Class_Setup::Path_Lab},           {Setting::LabEtcDb, &Class_Setup::Path_LabEtc},
    {Setting::BangDb, &Class_Setup::Path_Bang},         {Setting::VacDb, &Class_Setup::Path_Vac},
    {Setting::PicDb, &Class_Setup::Path_Pic},           {Setting::MisuDb, &Class_Setup::Path_Misu},
    {Setting::XrayDb, &Class_Setup::Path_XRAY},         {Setting::PhysicDb, &Class_Setup::Path_Physic},
    {Setting::DeliveryDb, &Class_Setup::Path_Delivery}, {Setting::DayAskDb, &Class_Setup::Path_DayAsk},
    {Setting::MonthDb, &Class_Setup::Path_Month},       {Setting::TotMediDb, &Class_Setup::Path_TotMedi},
    {Setting::XRayYbDb, &Class_Setup::Path_XRayYb},     {Setting::PLabDb, &Class_Setup::Path_PLab},
};

void Class_Setup::setSetup(int n, const QString &value)
{
    const Setting setting{n};
    QString text = value.trimmed();
    if (setting == Setting::SettingsCount) Setup_TotCount = std::max(1, int(leadingNumber(text)));
    if (setting == Setting::FirstDayOfUse && text.size() == 10) text.remove('-');
    texts_.at(n) = text;
    for (const auto &entry : pathSettings)
        if (entry.setting == setting) this->*entry.path = text;
}

int Class_Setup::optionNumber(Setting setting) const { return int(leadingNumber(Setup(setting).left(2))); }

bool Class_Setup::Load_In()
{
    try {
        const Database database(DbPath);
        for (Rows row =
                 database.rows("select Code, Nm from {setup} where Code between 1 and 500 order by Code");
             row.next();)
            if (!row.isNull(1)) setSetup(int(row.number(0)), row.text(1));
        Loaded = true;
    } catch (const DbError &) {
        tell(QString("'%1'를 확인 하세요.").arg(DbPath), {}, Sign::None);
        return false;
    }
    if (Path_Medi.isEmpty()) {
        tell("'수가자료'를 확인 하세요.", {}, Sign::None);
        return true;
    }
    return loadRates();
}

// Without its rates a department would charge nothing all day.
bool Class_Setup::loadRates()
{
    try {
        const Database database(Path_Medi);
        for (Rows row = database.rows("select * from {medi} where Code like 'zx%'"); row.next();) {
            const int item = int(leadingNumber(row.text("Code").mid(2)));
            if (item < 1 || item > 120) continue;
            for (int n = 1; n <= 5; ++n) {
                const auto column = [n](const char *stem) { return QByteArray(stem) + char('0' + n); };
                setRate(item, n, int(leadingNumber(row.text(column("jk").constData()))),
                        float(row.real(column("price1").constData())),
                        float(row.real(column("price2").constData())),
                        float(row.real(column("price3").constData())));
            }
        }
        return true;
    } catch (const DbError &error) {
        tell("'수가자료'를 확인 하세요.\n\n" + error.text, {}, Sign::None);
        return false;
    }
}

void Class_Setup::setRate(int item, int revision, int from, float price1, float price2, float price3)
{
    rates_.at(item).from.at(revision - 1) = from;
    rates_.at(item).prices.at(revision - 1) = {price1, price2, price3};
}

int revisionOn(int ymd, const std::array<int, 5> &from)
{
    for (int n = 5; n >= 1; --n)
        if (from[n - 1] > 0 && from[n - 1] <= ymd) return n;
    return 0;
}

float Class_Setup::SetupZx(int item, int ymd, int price) const
{
    const Rate &rate = rates_.at(item);
    int revision = revisionOn(ymd, rate.from);
    // With all five in use the rates before them are no longer known, and the newest stands in.
    if (revision == 0 && std::find(rate.from.begin(), rate.from.end(), 0) == rate.from.end()) revision = 5;
    return revision ? rate.prices[revision - 1][price == 2 || price == 3 ? price - 1 : 0] : 0;
}

// ---- all of them

bool Settings::load()
{
    turnTo(1);
    setups.clear();
    setups.emplace_back().DbPath = Paths::inProgram("setup.mdb");
    if (!setups.front().Load_In()) return false;
    const int count = std::min(setups.front().Setup_TotCount, 10);
    for (int k = 2; k <= count; ++k) {
        setups.emplace_back().DbPath = Paths::inProgram(QString("setup%1.mdb").arg(k));
        if (!setups.back().Load_In()) return false;
    }
    return true;
}

int Settings::count() { return int(setups.size()); }
Class_Setup &Settings::at(int index) { return setups.at(index - 1); }
int Settings::atWork() { return setupAtWork; }
void Settings::turnTo(int setup) { setupAtWork = setup; }
Class_Setup &Settings::current() { return at(setupAtWork); }

QStringList Settings::departments()
{
    QStringList texts;
    for (const Class_Setup &setup : setups) texts += setup.Setup(Setting::Department);
    return texts;
}

void Settings::set(std::vector<Class_Setup> chosen)
{
    setups = std::move(chosen);
    turnTo(1);
}

// ---- by department

Department Class_Setup::Dept() const { return Department(optionNumber(Setting::Department)); }

static QString yearList(const Class_Setup &setup, int year)
{
    return QString("%1%2.mdb").arg(setup.Path_List).arg(year);
}

QString YearListPath(int year, Department department)
{
    return yearList(Settings::at(department.setup()), year);
}

QStringList YearListPaths(int year)
{
    QStringList paths;
    for (const Class_Setup &setup : setups)
        if (!paths.contains(yearList(setup, year), Qt::CaseInsensitive)) paths += yearList(setup, year);
    return paths;
}

QString monthPath(const QString &stem, const QString &ymd) { return stem + ymd.mid(2, 4); }

QStringList monthPaths(const QString &stem, const QString &from, const QString &to)
{
    const int most = 100 * 12; // the name has two digits of the year, so then the first would come again
    QStringList paths;
    for (QDate month = QDate::fromString(from.left(6) + "01", "yyyyMMdd");
         month.isValid() && month.toString("yyyyMM") <= to.left(6) && paths.size() < most;
         month = month.addMonths(1))
        paths += monthPath(stem, month.toString("yyyyMMdd"));
    return paths;
}

QString PrinterPortName(const QString &port)
{
    const int number = port.mid(3, 1).toInt();
    const QString printer = number ? Setup(Setting::FirstPortPrinter + (number - 1)) : QString();
    return printer.isEmpty() ? port : printer;
}
