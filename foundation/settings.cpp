#include "foundation/settings.h"

#include "foundation/codes.h"
#include "foundation/selection.h"
#include "platform/bytetext.h"
#include "platform/database.h"
#include "platform/paths.h"
#include "platform/prompts.h"

#include <QDate>
#include <algorithm>

static std::vector<Class_Setup> setups; // entry 0 is settings 1

// ---- one settings database

static const struct {
    int setting;
    QString Class_Setup::*path;
} pathSettings[] = {
    {20, &Class_Setup::Path_Post},      {21, &Class_Setup::Path_JoHap},   {22, &Class_Setup::Path_Dis},
    {23, &Class_Setup::Path_Medi},      {24, &Class_Setup::Path_Holiday}, {25, &Class_Setup::Path_Select},
    {26, &Class_Setup::Path_Person},    {27, &Class_Setup::Path_Reserve}, {28, &Class_Setup::Path_List},
    {29, &Class_Setup::Path_IpInf},     {30, &Class_Setup::Path_Chart},   {31, &Class_Setup::Path_History},
    {32, &Class_Setup::Path_ChartGrp},  {33, &Class_Setup::Path_Mast},    {34, &Class_Setup::Path_Routine},
    {36, &Class_Setup::Path_Err},       {37, &Class_Setup::Path_Lab},     {38, &Class_Setup::Path_LabEtc},
    {39, &Class_Setup::Path_Bang},      {44, &Class_Setup::Path_Vac},     {45, &Class_Setup::Path_Pic},
    {46, &Class_Setup::Path_Misu},      {73, &Class_Setup::Path_XRAY},    {74, &Class_Setup::Path_Physic},
    {271, &Class_Setup::Path_Delivery}, {351, &Class_Setup::Path_DayAsk}, {352, &Class_Setup::Path_Month},
    {353, &Class_Setup::Path_TotMedi},  {355, &Class_Setup::Path_XRayYb}, {356, &Class_Setup::Path_PLab},
};

void Class_Setup::setSetup(int n, const QString &value)
{
    QString text = value.trimmed();
    if (n == 18) Setup_TotCount = std::max(1, int(leadingNumber(text)));
    if (n == 19 && text.size() == 10) text.remove('-');
    texts_.at(n) = text;
    for (const auto &entry : pathSettings)
        if (entry.setting == n) this->*entry.path = text;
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
    if (!loadRates()) tell("'수가자료'를 확인 하세요.", {}, Sign::None);
    return true;
}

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
    } catch (const DbError &) {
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
    SelectionContext.SetupIdx = 1;
    setups.clear();
    setups.emplace_back().DbPath = Paths::inProgram("setup.mdb");
    if (!setups.front().Load_In()) return false;
    const int count = std::min(setups.front().Setup_TotCount, 10);
    for (int k = 2; k <= count; ++k) {
        setups.emplace_back().DbPath = Paths::inProgram(QString("setup%1.mdb").arg(k));
        setups.back().Load_In();
    }
    return true;
}

int Settings::count() { return int(setups.size()); }
Class_Setup &Settings::at(int index) { return setups.at(index - 1); }
Class_Setup &Settings::current() { return at(SelectionContext.SetupIdx); }

QStringList Settings::departments()
{
    QStringList texts;
    for (const Class_Setup &setup : setups) texts += setup.Setup(12);
    return texts;
}

void Settings::set(std::vector<Class_Setup> chosen)
{
    setups = std::move(chosen);
    SelectionContext.SetupIdx = 1;
}

// ---- by department

int Class_Setup::Dept() const { return int(leadingNumber(Setup(12).left(2))); }

static int setupOfCode(int code) // the first when none has this department
{
    if (code > 0)
        for (int k = 1; k <= Settings::count(); ++k)
            if (Settings::at(k).Dept() == code) return k;
    return 1;
}

int FindSetupForDept(int dept) { return setupOfCode(Department::codeOfPlace(dept)); }

static QString yearList(const Class_Setup &setup, int year)
{
    return QString("%1%2.mdb").arg(setup.Path_List).arg(year);
}

QString YearListPath(int year, int dept) { return yearList(Settings::at(FindSetupForDept(dept)), year); }

QStringList YearListPaths(int year)
{
    QStringList paths;
    for (const Class_Setup &setup : setups)
        if (!paths.contains(yearList(setup, year), Qt::CaseInsensitive)) paths += yearList(setup, year);
    return paths;
}

QString MisuPathForDept(int dept) { return Settings::at(setupOfCode(dept)).Path_Misu; }

QString monthPath(const QString &stem, const QString &ymd) { return stem + ymd.mid(2, 4); }

QStringList monthPaths(const QString &stem, const QString &from, const QString &to)
{
    QStringList paths;
    for (QDate month = QDate::fromString(from.left(6) + "01", "yyyyMMdd");
         month.isValid() && month.toString("yyyyMM") <= to.left(6); month = month.addMonths(1))
        paths += monthPath(stem, month.toString("yyyyMMdd"));
    return paths;
}

QString PrinterPortName(const QString &port)
{
    const int number = port.mid(3, 1).toInt();
    return number == 0 || Setup(430 + number).isEmpty() ? port : Setup(430 + number);
}
