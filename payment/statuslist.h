#pragma once
#include "payment/listing.h"
#include "platform/printing/sheetprint.h"

// A listing as a table: the sums in two rows on top, then its rows, then each department's sums.
class StatusList
{
public:
    enum Column {
        Serial = 1,
        Day,
        ChartNo,
        Name,
        Dept,
        RoomName,
        Insurance,
        Received,
        Discount,
        Unpaid,
        Refunded,
        PaidIn,
        Total,
        Share,
        Claim,
        Uncovered,
        Time,
        DailyNumber,
        Kind,
        Place, // in the listing, from 1; hidden
    };
    static constexpr int firstRow = 3;

    void show(Listing listing);
    const Listing &listing() const { return listing_; }
    const PaymentRow *rowAt(int row) const; // none among the sums
    void sortBy(int column);

    // Its columns up to this one, copied into the sheet from which they are printed.
    SheetPrint printed(Sheet &copy, Column last, const QString &departmentName) const;

    Sheet sheet;

private:
    void writeRows();
    void writeAmounts(int row, const Takings &takings);
    void writeSums(int row, const QString &whose, int count, const Takings &sums);
    void numberRows();

    Listing listing_;
};

QStringList roomChoices(); // by their numbers, from "00.구분 없음."
