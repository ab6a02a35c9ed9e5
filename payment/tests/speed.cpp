#include "payment/receipts/patientforms.h"
#include "payment/receipts/receiptform.h"
#include "payment/statuslist.h"
#include "payment/tests/paymentclinic.h"
#include "platform/paths.h"

#include <QElapsedTimer>
#include <cstdio>
#include <sqlite3.h>

// What the desk waits for in a clinic of 40,000 visits a year.

static double milliseconds(int rounds, const std::function<void()> &step)
{
    QElapsedTimer timer;
    timer.start();
    for (int i = 0; i < rounds; ++i) step();
    return double(timer.nsecsElapsed()) / rounds / 1e6;
}

static void readPlainly(const ListingFilter &filter)
{
    sqlite3 *file = nullptr;
    sqlite3_stmt *query = nullptr;
    sqlite3_open(qPrintable(Paths::database(Settings::current().Path_List + "2025")), &file);
    const QString sql =
        "select Ymd, Code, Nm, tt5, ascode, tt4, gb1, gb2, gb3, gb5, tn1, tn3, nw, sw3, sprice,"
        " TotPrice, BPrice, BiPrice, Dc, MPrice, HPrice, IPrice from list"
        " where Ymd between '%1' and '%2' order by Ymd, tn3, Tme desc";
    sqlite3_prepare_v2(file, qPrintable(sql.arg(filter.from, filter.to)), -1, &query, nullptr);
    while (sqlite3_step(query) == SQLITE_ROW)
        for (int column = 0; column < sqlite3_column_count(query); ++column)
            column < 6 ? void(sqlite3_column_text(query, column)) : void(sqlite3_column_int64(query, column));
    sqlite3_finalize(query);
    sqlite3_close(file);
}

static void timeListing(const char *what, const ListingFilter &filter, int rounds)
{
    StatusList list;
    const double plain = milliseconds(rounds, [&] { readPlainly(filter); });
    const double read = milliseconds(rounds, [&] { PaymentStatusList(filter); });
    const double shown = milliseconds(rounds, [&] { list.show(PaymentStatusList(filter)); });
    std::printf(
        "%-7s %5d rows: plain %7.2f ms, listing %7.2f ms (x %.1f), with its table %7.2f ms (x %.1f)\n", what,
        int(list.listing().rows.size()), plain, read, read / plain, shown, shown / plain);
}

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    PaymentClinic clinic;
    const auto day = [](int days) { return QDate(2025, 1, 1).addDays(days).toString("yyyyMMdd"); };
    {
        const Database list(Settings::current().Path_List + "2025", Database::Shared);
        Transaction step(list);
        for (int i = 0; i < 40'000; ++i)
            clinic
                .listRow({.ymd = day(i < 300 ? 0 : 1 + i % 364),
                          .total = 12345 + i,
                          .share = 3709,
                          .billed = 4700,
                          .chtNo = QString::number(1000 + i)})
                .add(list);
        step.commit();
    }
    timeListing("a day", {day(0), day(0), 1}, 30);
    timeListing("a year", {day(0), day(364), 1}, 2);

    for (int visit = 0; visit < 40; ++visit) clinic.close({day(9 * visit), 1, 12340, 3700, 4700, 1000});
    std::printf("four forms of 40 visits in 12 months, from the listing to their pages: %.2f ms\n",
                milliseconds(10, [&] {
                    const PatientForms forms = BuildOutpatientReceipt(
                        PaymentStatusList({.from = day(0), .to = day(364), .chtNo = "77", .isFull = true}),
                        {PatientForms::WholePeriod});
                    Sheet payments;
                    fillPayments(payments, forms.payments);
                    certificatePages(forms.certificate);
                    simpleReceiptPages({forms.simple}, Copies::Patient, Amounts::Printed);
                    receiptPage(forms.receipt, Copies::Patient);
                }));
}
