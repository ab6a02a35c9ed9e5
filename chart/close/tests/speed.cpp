#include "chart/close/chartclose.h"
#include "chart/close/listcopy.h"
#include "foundation/messages/tests/stationlog.h"
#include "payment/receipts/receiptstore.h"
#include "platform/paths.h"
#include "platform/tests/dbasefile.h"
#include "visit/tests/orderclinic.h"

#include <QApplication>
#include <QElapsedTimer>
#include <cstdio>
#include <sqlite3.h>

// What the patient waits for once the doctor has issued his visit. Prints become PDF files.

static double milliseconds(int rounds, const std::function<void()> &step)
{
    step(); // fonts are loaded once a day
    QElapsedTimer timer;
    timer.start();
    for (int i = 0; i < rounds; ++i) step();
    return double(timer.nsecsElapsed()) / rounds / 1e6;
}

static void timeIssue(OrderClinic &clinic)
{
    clinic.set(Setting::PrescriptionBarcode, "YES"), clinic.set(Setting::PrescriptionCopies, "3");
    clinic.set(Setting::PrescriptionPrinterChoice, "02"), clinic.set(Setting::SlipPrinter, "01");
    clinic.set(Setting::Receipts, "02");
    clinic.patient("1234");
    Visit visit = Visit::open("1234", "20260316");
    const QStringList codes{"TAMX", "TIBU", "TCLO", "TKET", "TDRS", "TCBC"};
    for (int i = 0; i < 30; ++i)
        OrderEntry(visit).enter(visit.orders.nextFree(), OrderColumn::Code, codes[i % codes.size()]);
    ChartClose close(nullptr);
    std::printf("30 orders, priced, stored and printed: %.1f ms\n",
                milliseconds(5, [&] { saveVisit(visit, close, {SaveRequest::Quick}); }));
}

static void timeReceipt()
{
    const QString path = Paths::database(Setup(Setting::ReceiptDb));
    const char *const days =
        "with recursive n(i) as (select 0 union all select i + 1 from n where i < 199999) ";
    Database(path, Database::Shared)
        .run(days +
             QString(
                 "insert into {incmnh} (hdate, hcount, hpno) select date('2020-01-01', (i / 100) || ' days'),"
                 " i % 100 + 1, i % 9000 from n"));
    Receipt receipt = Receipt::blank(Receipt::Outpatient, "1234", "홍길동");
    receipt.item(ReceiptRow::Consultation).covered = 10000;
    receipt.settle(3000, 7000, 3000);
    const double ours = milliseconds(20, [&] { SaveReceipt(*std::make_unique<Receipt>(receipt)); });
    const QString plainSave =
        "begin immediate; insert into incmnh (hdate, hcount, hpno) select '2026-03-16', max(hcount) + 1, "
        "'1234'"
        " from incmnh where hdate = '2026-03-16'; insert into %1 (bdate, bcount, bno, btext, bval) select "
        "bdate,"
        " (select max(hcount) from incmnh where hdate = bdate), bno, btext, bval from %1"
        " where bdate = '2026-03-16' and bcount = 1; commit";
    const double plain = milliseconds(20, [&] {
        sqlite3 *file = nullptr;
        sqlite3_open(qPrintable(path), &file);
        if (sqlite3_exec(file, qPrintable(plainSave.arg(ReceiptLine().table().name)), nullptr, nullptr,
                         nullptr))
            qFatal("%s", sqlite3_errmsg(file));
        sqlite3_close(file);
    });
    std::printf("a receipt among 200,000: %.2f ms, plain %.2f ms (x %.1f)\n", ours, plain, ours / plain);
}

static void timeListCopy(OrderClinic &clinic)
{
    QList<QStringList> rows;
    for (int i = 0; i < 50'000; ++i) rows += {"20260316" + QString::number(i)};
    layDbase(clinic.folder.filePath("list.dbf"),
             {{"KEY", 'C', 25}, {"NM", 'C', 12}, {"SPRICE", 'N', 10}, {"OTHERS", 'C', 250}}, rows);
    clinic.set(Setting::ArchiveFolder, clinic.folder.path());
    Class_List row;
    row.Rec_Key = rows.last()[0];
    std::printf("list.dbf of 50,000 rows: %.1f ms\n", milliseconds(5, [&] { copyToArchiveList(row); }));
}

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    OrderClinic clinic;
    StationLog station;
    timeReceipt();
    timeIssue(clinic);
    timeListCopy(clinic);
}
