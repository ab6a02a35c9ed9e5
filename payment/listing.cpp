#include "payment/listing.h"

#include "foundation/codes.h"
#include "foundation/records/list.h"
#include "foundation/settings.h"
#include "payment/deposit.h"
#include "platform/sametext.h"

#include <algorithm>

Takings &Takings::operator+=(const Takings &other)
{
    for (const auto sum : {&Takings::received, &Takings::discount, &Takings::unpaid, &Takings::refunded,
                           &Takings::paidIn, &Takings::total, &Takings::share, &Takings::uncovered})
        this->*sum += other.*sum;
    return *this;
}

bool PaymentRow::isInpatient() const { return isDeposit || InsuranceClass::isInpatient(insuranceClass); }

QString Listing::onlyPatient() const
{
    const QString first = rows.value(0).chtNo;
    const auto isHis = [&](const PaymentRow &row) { return sameText(row.chtNo, first); };
    return std::all_of(rows.begin(), rows.end(), isHis) ? first : QString();
}

// ---- which rows

namespace
{
struct Query {
    QString sql;
    Values values = {};

    void where(const char *column, const Value &value)
    {
        sql += QString(" and %1 = ?").arg(column);
        values += value;
    }
};

enum VisitColumn {
    Ymd,
    Code,
    Name,
    Time,
    Insurer,
    Mark,
    Insurance,
    Dept,
    Special,
    RoomNo,
    Kind,
    DailyNumber,
    Days,
    Prescribed,
    Billed,
    Total,
    Share,
    Uncovered,
    Discount,
    Unpaid,
    Refunded,
    PaidIn,
    Received,
};
} // namespace

static Query inPeriod(const QString &select, const ListingFilter &filter, const char *nameColumn)
{
    Query query{select + " where Ymd between ? and ?", {filter.from, filter.to}};
    if (!filter.chtNo.isEmpty()) query.where("Code", filter.chtNo);
    if (!filter.name.isEmpty()) query.where(nameColumn, filter.name);
    return query;
}

static Query visitQuery(const ListingFilter &filter)
{
    Query query =
        inPeriod("select Ymd, Code, Nm, tt5, ascode, tt4, gb1, gb2, gb3, gb5, tn1, tn3, nw, sw3, sprice,"
                 " TotPrice, BPrice, BiPrice, Dc, MPrice, HPrice, IPrice, shprice from {list}",
                 filter, "Nm");
    // With more settings each department has its own database.
    if (filter.department && Settings::count() == 1)
        query.sql += QString(" and gb2 in (%1)").arg(filter.department.numbers());
    if (filter.room) query.where("gb5", filter.room);
    if (filter.insuranceClass) query.where("gb1", *filter.insuranceClass);
    if (filter.examKind) query.where("gb4", *filter.examKind);
    if (filter.outpatientsOnly) query.sql += " and gb1 between 0 and 5";
    if (!filter.isFull && Settings::at(1).isOn(Setting::LedgerWithoutUninsured))
        query.sql += " and (gb1 <> 0 or sprice + TotPrice = 0)";
    query.sql += " and (sprice > 0 or TotPrice > 0 or MPrice > 0 or HPrice <> 0 or IPrice > 0)"
                 " order by Ymd, trim(tt5), gb1 desc, tn3, Tme desc";
    return query;
}

using Path = QString Class_Setup::*;

static bool shareFile(int setup, int other, Path path)
{
    return sameText(Settings::at(setup).*path, Settings::at(other).*path);
}

// A database that several departments share is read once, for the first of them.
static QList<int> setupsToRead(Department department, Path path)
{
    if (department) return {department.setup()};
    QList<int> setups;
    for (int setup = 1; setup <= Settings::count(); ++setup)
        if (std::none_of(setups.begin(), setups.end(),
                         [&](int read) { return shareFile(setup, read, path); }))
            setups += setup;
    return setups;
}

// ---- reading them

static PaymentRow visitOf(const Rows &found, int listSetup, bool isFull)
{
    const auto number = [&found](int column) { return int(found.number(column)); };
    PaymentRow row;
    row.ymd = found.text(Ymd);
    row.chtNo = found.trimmed(Code);
    row.name = found.trimmed(Name);
    row.time = found.trimmed(Time);
    row.insurer = found.trimmed(Insurer);
    row.isRefunded = found.text(Mark) == QLatin1String(Class_List::refundedMark);
    row.insuranceClass = number(Insurance);
    row.department = Department(number(Dept));
    row.specialCase = number(Special);
    row.room = number(RoomNo);
    row.visitKind = number(Kind);
    row.dailyNumber = number(DailyNumber);
    row.medicationDays = number(Days);
    row.isPrescribed = number(Prescribed) == 1;
    row.billed = number(Billed);
    row.totalFee = number(Total);
    row.uncovered = number(Uncovered);
    row.paid = std::min(number(Received), Class_List::payable(row.billed, number(Unpaid), number(PaidIn)));
    const int own = row.department.setup();
    row.setup = own == listSetup || shareFile(own, listSetup, &Class_Setup::Path_List) ? own : listSetup;

    const int total = row.totalFee / 10 * 10, share = number(Share) / 10 * 10;
    // Of a refunded visit what was taken on its day: the refund stands on its own.
    row.takings = {.received = isFull            ? row.billed
                               : row.isRefunded  ? row.billed - row.uncovered
                               : row.isGeneral() ? total
                                                 : share,
                   .discount = number(Discount),
                   .unpaid = number(Unpaid),
                   .refunded = number(Refunded),
                   .paidIn = number(PaidIn),
                   .total = total,
                   .share = share,
                   .uncovered = isFull ? row.uncovered : 0};
    return row;
}

static PaymentRow depositOf(const Rows &found, int setup)
{
    Deposit deposit;
    deposit.load(found);
    PaymentRow row;
    row.ymd = deposit.Rec_Ymd;
    row.chtNo = deposit.Rec_Code;
    row.name = deposit.Rec_Tt(Deposit::PatientName);
    row.time = "IP"; // after the visits of its day
    row.isDeposit = true;
    row.setup = setup;
    row.takings = {.received = deposit.Rec_SPrice, .discount = deposit.Rec_Dc};
    return row;
}

static bool standsBefore(const PaymentRow &a, const PaymentRow &b)
{
    return std::tie(a.ymd, a.time, b.insuranceClass) < std::tie(b.ymd, b.time, a.insuranceClass);
}

// A database is listed whole or not at all, and the others without it.
template <class RowOf>
static void addRows(Listing &listing, int setup, const QString &path, const Query &query, RowOf rowOf)
{
    QList<PaymentRow> &rows = listing.rows;
    const qsizetype earlier = rows.size();
    try {
        for (Rows found = Database(path).rows(query.sql, query.values); found.next();) rows += rowOf(found);
    } catch (const DbError &error) {
        rows.resize(earlier);
        listing.troubles += error.text;
        return;
    }
    const auto added = rows.begin() + earlier;
    for (auto row = added; row != rows.end(); ++row) {
        listing.sums += row->takings;
        if (listing.departments.isEmpty()) continue;
        listing.departments[setup - 1].sums += row->takings;
        listing.departments[setup - 1].visits += !row->isDeposit;
    }
    // The query has put the visits in order, where it costs least.
    if (!std::is_sorted(added, rows.end(), standsBefore)) std::stable_sort(added, rows.end(), standsBefore);
    std::inplace_merge(rows.begin(), added, rows.end(), standsBefore);
}

Listing PaymentStatusList(const ListingFilter &filter)
{
    Listing listing{filter};
    if (Settings::count() > 1 && !filter.department) listing.departments.resize(Settings::count());

    const Query visits = visitQuery(filter), deposits = inPeriod("select * from {misu}", filter, "tt1");
    for (int year = filter.from.left(4).toInt(); year <= filter.to.left(4).toInt(); ++year)
        for (const int setup : setupsToRead(filter.department, &Class_Setup::Path_List))
            addRows(listing, setup, Settings::at(setup).Path_List + QString::number(year), visits,
                    [&](const Rows &found) { return visitOf(found, setup, filter.isFull); });
    for (const int setup : setupsToRead(filter.department, &Class_Setup::Path_Misu))
        if (const QString &path = Settings::at(setup).Path_Misu; !path.isEmpty())
            addRows(listing, setup, path, deposits,
                    [&](const Rows &found) { return depositOf(found, setup); });
    listing.troubles.removeDuplicates();
    return listing;
}
