#include "chart/close/issue.h"

#include "chart/close/orderslips.h"
#include "chart/close/recordslip.h"
#include "chart/close/sliptext.h"
#include "chart/close/visitreceipt.h"
#include "foundation/printoptions.h"
#include "payment/receipts/receiptform.h"
#include "payment/receipts/receiptstore.h"
#include "payment/receipts/textreceipt.h"
#include "platform/bytetext.h"
#include "platform/devices/printers.h"
#include "platform/sharedfiles.h"
#include "visit/prints/prescriptionbarcode.h"
#include "visit/prints/prescriptionpaper.h"

#include <algorithm>

// An outside program learns from this file who got a prescription.
static void addToDailyList(const Prescription &prescription, const QString &chtNo)
{
    const QString &folder = Setup(Setting::PrescriptionListFolder);
    if (folder.isEmpty() || std::ranges::none_of(prescription.items, &PrescriptionItem::outside)) return;
    QFile file(freshLook(folder + "\\krd" + prescription.ymd.mid(4) + ".txt").filePath());
    if (!file.open(QFile::Append) || file.write(toKorean(Setup(Setting::PsDb) + ',' + chtNo + "\r\n")) < 0 ||
        !file.flush())
        throw Failure(QString("'%1' 파일에 쓸 수 없습니다.").arg(file.fileName()));
}

namespace
{
class PrintRun
{
public:
    QStringList troubles;

    void run(const IssuedVisit &visit, const PrintJob &job)
    {
        const char *const record = job.kind == SlipKind::Injections ? "진료기록(주사)" : "진료기록";
        switch (job.what) {
        case PrintJob::XraySlip: return send("방사선지시", job.printer, [&] { return xraySlip(visit); });
        case PrintJob::LabSlip: return send("검사지시", job.printer, [&] { return labSlip(visit); });
        case PrintJob::Prescription: return prescription(visit, job.printer);
        case PrintJob::RollSlip:
            if (Setup(Setting::ReceiptPrinterModel).startsWith('2'))
                return void(attempt(record, [&] { print(driverRecordSlip(visit, job.kind)); }));
            return send(record, job.printer, [&] { return rollRecordSlip(visit, job.kind); });
        case PrintJob::PlainSlip:
            return send(record, job.printer, [&] { return plainRecordSlip(visit, job.kind); });
        case PrintJob::PageSlip: return void(attempt(record, [&] { print(recordPage(visit)); }));
        case PrintJob::TextReceipt:
            return receiptText(receiptOf(visit.closing, visit.closing.row), job.printer);
        case PrintJob::ReceiptSheet:
            return receiptSheet(receiptOf(visit.closing, visit.closing.row), visit.choices.supplierCopy);
        }
    }

    // Stored first, since that gives it its number. Without one it is a receipt all the same.
    void receiptSheet(Receipt receipt, bool supplierCopy)
    {
        if (!attempt("영수증 번호", [&] { SaveReceipt(receipt); })) receipt.number = {};
        attempt("영수증", [&] {
            printForm(receiptPage(receipt, supplierCopy ? Copies::WithSupplier : Copies::Patient));
        });
    }

private:
    void receiptText(Receipt receipt, PortChoice printer)
    {
        attempt("영수증 번호", [&] { receipt.number = {receipt.issued, NextDailySerial(receipt.issued)}; });
        send("영수증", printer, [&] { return textReceipt(receipt); });
    }

    void prescription(const IssuedVisit &visit, PortChoice printer)
    {
        if (!visit.prescription) return;
        const Prescription &issued = *visit.prescription;
        const ClosingVisit &closing = visit.closing;
        PrescriptionPaper paper;
        const bool isWhole = attempt("처방전", [&] {
            paper = PrescriptionPaper::of(issued, closing.claim, closing.visit.patient);
            if (isOn(Setting::PrescriptionBarcode))
                paper.barcodes = buildPrescriptionBarcodes(
                    prescriptionBarcodeTexts(issued, closing.claim, closing.visit.patient));
        });
        if (printer.isNone()) return;
        if (isWhole)
            attempt(
                "처방전",
                [&] { printPrescription(paper, printer, issued.copies, feedAfterCut(visit.choices)); },
                printer.isPos() ? printer.port() : QString());
        attempt("처방전 목록", [&] { addToDailyList(issued, closing.visit.chtNo()); });
    }

    void send(const char *name, PortChoice printer, const std::function<QByteArray()> &make)
    {
        QByteArray text;
        attempt(name, [&] { text = make(); });
        if (!text.isEmpty())
            attempt(
                name, [&] { printRaw(printer.port(), text); }, printer.port());
    }

    // A printer that is off keeps the doctor waiting for seconds.
    bool attempt(const char *name, const std::function<void()> &step, const QString &port = {})
    {
        try {
            if (deadPorts_.contains(port)) throw Failure(deadPorts_[port]);
            step();
            return true;
        } catch (const Failure &failure) {
            if (!port.isEmpty()) deadPorts_[port] = failure.text;
            troubles += QString(name) + ": " + failure.text;
            troubles.removeDuplicates();
            return false;
        }
    }

    QHash<QString, QString> deadPorts_; // and why
};
} // namespace

QStringList printAll(const IssuedVisit &visit, const QList<PrintJob> &jobs)
{
    PrintRun prints;
    for (const PrintJob &job : jobs) prints.run(visit, job);
    return prints.troubles;
}

QStringList printReceiptSheet(const ClosingVisit &visit, const Class_List &paid, bool supplierCopy)
{
    PrintRun prints;
    prints.receiptSheet(receiptOf(visit, paid), supplierCopy);
    return prints.troubles;
}
