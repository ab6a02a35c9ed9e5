#include "chart/close/printplan.h"

#include "foundation/codes.h"
#include "foundation/printoptions.h"
#include "foundation/settings.h"

#include <algorithm>

namespace
{
struct Arrangement {
    const char *text;
    QList<PrintJob> slips; // a text receipt follows each on a receipt printer
};
const PrintJob roll1{PrintJob::RollSlip, {1}}, roll2{PrintJob::RollSlip, {3}}, page{PrintJob::PageSlip};
const Arrangement arrangementTable[] = {
    {"0.LPT1:Pos Printer", {roll1}},
    {"1.LPT1:일반 Printer", {page}},
    {"2.LPT2:Pos Printer", {roll2}},
    {"3.LPT2:일반 Printer", {}},
    {"4.LPT1:Pos LPT2:일반", {roll1, page}},
    {"5.LPT1:일반 LPT2:Pos", {page, roll2}},
    {"6.LPT1:Pos LPT2:Pos", {roll1, roll2}},
    {"7.LPT1:일반 LPT2:일반", {}},
    {"8.LTP1:일반 Direct", {{PrintJob::PlainSlip, {2}}}},
};
const char supplierSection[] = "영수증", supplierKey[] = "진료실공급자용출력";
} // namespace

QStringList PrintChoices::arrangements()
{
    QStringList texts;
    for (const Arrangement &arrangement : arrangementTable) texts += arrangement.text;
    return texts;
}

PrintChoices PrintChoices::ofSettings()
{
    const auto printer = [](Setting setting, int ports = PortChoice::ports) {
        return PortChoice{optionNumber(setting) <= 2 * ports ? optionNumber(setting) : 0};
    };
    const int receipts = optionNumber(Setting::Receipts);
    return {.oneForEach = isOn(Setting::PrinterForEachSlip),
            .arrangement = optionNumber(Setting::SlipPrinter),
            .textReceipt = receipts == 1 || receipts == 3,
            .receiptSheet = receipts == 2 || receipts == 3,
            .pharmacy = printer(Setting::PharmacySlipPrinter, pharmacyPorts),
            .injection = printer(Setting::InjectionSlipPrinter, injectionPorts),
            .receipt = printer(Setting::ReceiptPrinter, receiptPorts),
            .prescription = printer(Setting::PrescriptionPrinterChoice),
            .lab = printer(Setting::LabSlipPrinter),
            .xray = printer(Setting::XraySlipPrinter),
            .supplierCopy = IniRead(supplierSection, supplierKey, "0").toInt() != 0,
            .usageBeforeDays = isOn(Setting::SlipUsageBeforeDays),
            .smartCard = isOn(Setting::SmartCard)};
}

void PrintChoices::keepSupplierCopy(bool wanted)
{
    IniWrite(supplierSection, supplierKey, wanted ? "1" : "0");
}

bool belongsOn(SlipKind kind, const OrderLine &order)
{
    const int itemClass = order.item.itemClass, group = order.item.receiptGroup;
    if (kind == SlipKind::Drugs)
        return (itemClass >= ItemClass::OralDrug && itemClass <= ItemClass::PrescribedExternalDrug) ||
               group == ReceiptGroup::OralDrug || group == ReceiptGroup::ExternalDrug;
    if (kind == SlipKind::Injections)
        return (itemClass >= ItemClass::Injection && itemClass <= ItemClass::InjectionMaterial) ||
               group == ReceiptGroup::Injection;
    return true;
}

QList<PrintJob> orderSlipJobs(const PrintChoices &choices, const QList<BoardNews> &boards)
{
    QList<PrintJob> jobs;
    if (boards.contains(BoardNews{Board::Xray}) && !choices.xray.isNone())
        jobs += PrintJob{PrintJob::XraySlip, choices.xray};
    if (boards.contains(BoardNews{Board::Lab}) && !choices.lab.isNone())
        jobs += PrintJob{PrintJob::LabSlip, choices.lab};
    return jobs;
}

static QList<PrintJob> arrangedJobs(const PrintChoices &choices)
{
    QList<PrintJob> jobs;
    if (choices.arrangement >= 0 && choices.arrangement < int(std::size(arrangementTable)))
        for (const PrintJob &slip : arrangementTable[choices.arrangement].slips) {
            jobs += slip;
            if (choices.textReceipt && slip.what == PrintJob::RollSlip)
                jobs += PrintJob{PrintJob::TextReceipt, slip.printer};
        }
    if (choices.receiptSheet) jobs += PrintJob{PrintJob::ReceiptSheet};
    return jobs;
}

static QList<PrintJob> singleJobs(const PrintChoices &choices, const QList<OrderLine> &orders)
{
    QList<PrintJob> jobs;
    const auto addSlip = [&](PortChoice printer, SlipKind needed, SlipKind listed) {
        if (!printer.isNone() && std::ranges::any_of(orders, std::bind_front(belongsOn, needed)))
            jobs += {printer.isPos() ? PrintJob::RollSlip : PrintJob::PlainSlip, printer, listed};
    };
    addSlip(choices.pharmacy, SlipKind::Drugs,
            isOn(Setting::PharmacySlipWhole) ? SlipKind::All : SlipKind::Drugs);
    addSlip(choices.injection, SlipKind::Injections, SlipKind::Injections);
    if (choices.receipt.isNone()) return jobs;
    const bool ordinaryPrinter = choices.receipt.index == 2;
    const PrintJob receipt =
        ordinaryPrinter ? PrintJob{PrintJob::ReceiptSheet} : PrintJob{PrintJob::TextReceipt, choices.receipt};
    return jobs + QList<PrintJob>(std::max(1, optionNumber(Setting::ReceiptCopies)), receipt);
}

QList<PrintJob> issueJobs(const PrintChoices &choices, const QList<OrderLine> &orders)
{
    QList<PrintJob> jobs = choices.oneForEach ? singleJobs(choices, orders) : arrangedJobs(choices);
    const int noSlips = 5;
    if (optionNumber(Setting::Receipts) == noSlips)
        jobs.removeIf([](const PrintJob &job) {
            return job.what != PrintJob::TextReceipt && job.what != PrintJob::ReceiptSheet;
        });
    jobs.prepend({PrintJob::Prescription, choices.prescription});
    return jobs;
}
