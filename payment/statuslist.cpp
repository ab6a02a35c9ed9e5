#include "payment/statuslist.h"

#include "foundation/codes.h"
#include "foundation/settings.h"
#include "foundation/texts.h"

QStringList roomChoices()
{
    QStringList rooms = Room::texts();
    rooms.first() = "00.구분 없음.";
    return rooms;
}

// Amounts are as wide as their sum needs, which over a year has ten digits.
static QList<Sheet::Column> columnsOf(const Listing &listing)
{
    const auto amount = [](const char *title, qint64 sum, bool isShown = true) {
        const int width = std::max(66, 16 + 8 * int(amountText(sum).size()));
        return Sheet::Column{title, isShown ? width : 0, Sheet::Amount};
    };
    const Takings &sums = listing.sums;
    const bool withShares = !isOn(Setting::FullLedger);
    return {{"일련", 50, Sheet::Number},
            {"일자", 82},
            {"챠트번호", 96},
            {"수진자명", 74},
            {"진료과", 72},
            {"진료실", 86},
            {"보험구분", 84, Sheet::Text, false, true},
            amount("수납금액", sums.received + sums.paidIn),
            amount("환불대체", sums.discount),
            amount("미수금", sums.unpaid),
            amount("환불금", sums.refunded),
            amount("미수입금", sums.paidIn, withShares),
            amount("총진료비", sums.total, withShares),
            amount("본인부담", sums.share, withShares),
            amount("청구액", sums.claim(), withShares),
            amount("비급여", sums.uncovered, listing.filter.isFull),
            {"진료시간", 66},
            {"", 40, Sheet::Number},
            {"초재진", 50, Sheet::Number},
            {"", 0, Sheet::Number}};
}

void StatusList::show(Listing listing)
{
    listing_ = std::move(listing);
    const int count = int(listing_.rows.size());
    sheet.clear();
    sheet.setColumns(columnsOf(listing_));
    sheet.beginFill();
    sheet.setRows(firstRow - 1 + count + 3 * int(listing_.departments.size()));
    writeSums(1, {}, count, listing_.sums);
    writeRows();
    numberRows();
    int row = firstRow + count + 1, setup = 1;
    for (const Listing::Subtotal &department : listing_.departments) {
        writeSums(row, Settings::at(setup++).Setup(Setting::Department).mid(3) + ' ', department.visits,
                  department.sums);
        row += 3;
    }
    sheet.endFill();
}

void StatusList::writeRows()
{
    QStringList departments = Department::texts();
    departments.first() = QString();
    QMap<Department, QStringList> rooms; // each department names its own
    const QStringList classes = InsuranceClass::texts(Screen::Claims);
    int row = firstRow;
    for (const PaymentRow &payment : std::as_const(listing_.rows)) {
        sheet.setText(row, Day, dashedYmd(payment.ymd));
        sheet.setText(row, ChartNo, payment.chtNo);
        sheet.setText(row, Name, payment.name);
        sheet.setText(row, Time, payment.time);
        sheet.setText(row, Place, QString::number(row - firstRow + 1));
        if (payment.isDeposit) {
            sheet.setText(row, Dept, "입원");
            sheet.setText(row, RoomName, "중간수납");
            sheet.setNumber(row, Received, double(payment.takings.received));
            sheet.setNumber(row, Discount, double(payment.takings.discount));
        } else {
            sheet.setText(row, Dept, departments.value(payment.department.place()));
            if (!rooms.contains(payment.department))
                rooms[payment.department] = Room::texts(payment.department);
            sheet.setText(row, RoomName, payment.room ? rooms[payment.department].value(payment.room) : "");
            sheet.setText(row, Insurance, classes.value(payment.insuranceClass));
            sheet.setText(row, DailyNumber, QString::number(payment.dailyNumber));
            sheet.setText(row, Kind, QString::number(payment.visitKind));
            writeAmounts(row, payment.takings);
        }
        ++row;
    }
}

void StatusList::writeAmounts(int row, const Takings &takings)
{
    static const QString zero = "0"; // most of them are
    int column = Received;
    for (const qint64 won : {takings.received, takings.discount, takings.unpaid, takings.refunded,
                             takings.paidIn, takings.total, takings.share, takings.claim()})
        sheet.setText(row, column++, won ? amountText(won) : zero);
    if (listing_.filter.isFull) sheet.setText(row, Uncovered, amountText(takings.uncovered));
}

void StatusList::writeSums(int row, const QString &whose, int count, const Takings &sums)
{
    sheet.setText(row, ChartNo, whose + "총인원수 :");
    sheet.setText(row, Name, QString::number(count));
    sheet.setText(row, RoomName, "합계 :");
    writeAmounts(row, sums);
    sheet.setText(row + 1, RoomName, "수입금 :");
    sheet.setText(row + 1, Received, amountText(sums.income()));
    for (const int each : {row, row + 1}) sheet.setFill(each, Fill::Head);
}

void StatusList::numberRows()
{
    for (int serial = 1; serial <= listing_.rows.size(); ++serial)
        sheet.setText(firstRow + serial - 1, Serial, QString::number(serial));
}

const PaymentRow *StatusList::rowAt(int row) const
{
    const int place = int(sheet.number(row, Place));
    return place ? &listing_.rows[place - 1] : nullptr;
}

void StatusList::sortBy(int column)
{
    if (listing_.rows.size() < 2) return;
    sheet.sortRows({{column == Serial ? Place : column}}, firstRow, firstRow + int(listing_.rows.size()) - 1);
    sheet.beginFill();
    numberRows();
    sheet.endFill();
}

SheetPrint StatusList::printed(Sheet &copy, Column last, const QString &departmentName) const
{
    QList<Sheet::Column> columns;
    for (int column = Serial; column <= last; ++column) columns += sheet.column(column);
    columns[Day - 1].title = "일 자";
    copy.setColumns(columns);
    copy.beginFill();
    copy.setRows(sheet.rows());
    for (int row = 1; row <= sheet.rows(); ++row) {
        copy.setBold(row, !rowAt(row));
        for (int column = Serial; column <= last; ++column)
            copy.setText(row, column, sheet.text(row, column));
    }
    copy.endFill();

    const ListingFilter &filter = listing_.filter;
    const QString days =
        dashedYmd(filter.from) + (filter.from == filter.to ? "" : " ~ " + dashedYmd(filter.to));
    return {.sheet = &copy,
            .title = QString("수납 현황 ( 수납일자 : %1 )").arg(days) +
                     (filter.department ? " - " + departmentName : QString()),
            .footer = {Setup(Setting::ClinicName), "{page}", "Tel:" + Setup(Setting::Telephone)},
            .landscape = last > Received};
}
