#pragma once
#include "visit/prints/portchoice.h"
#include "visit/saving/save.h"

// What is printed when a visit is issued, and where: the clinic's settings, as the doctor left them in the
// dialog.
struct PrintChoices {
    bool oneForEach = false; // each printout has its own printer, in place of an arrangement
    int arrangement = 0;     // its place in arrangements()
    bool textReceipt = false, receiptSheet = false;         // with an arrangement
    PortChoice pharmacy = {}, injection = {}, receipt = {}; // with one for each
    PortChoice prescription = {}, lab = {}, xray = {};
    bool supplierCopy = false, usageBeforeDays = false, smartCard = false;

    static constexpr int pharmacyPorts = 5, injectionPorts = 3, receiptPorts = 5; // that their lists offer
    static QStringList arrangements();
    static PrintChoices ofSettings();
    static void keepSupplierCopy(bool wanted); // for every later visit
};

enum class SlipKind { All, Drugs, Injections };
bool belongsOn(SlipKind kind, const OrderLine &order);

struct PrintJob {
    enum What {
        XraySlip,
        LabSlip,
        Prescription,
        RollSlip,  // the visit's record for a receipt printer,
        PlainSlip, // for a plain one on a port,
        PageSlip,  // and as a page
        TextReceipt,
        ReceiptSheet,
    };
    What what;
    PortChoice printer = {}; // none for a page
    SlipKind kind = SlipKind::All;
};

// However the visit was closed: for the departments that were just told of their orders.
QList<PrintJob> orderSlipJobs(const PrintChoices &choices, const QList<BoardNews> &boards);
// Prescription, record slips and receipts, in the order in which they are printed.
QList<PrintJob> issueJobs(const PrintChoices &choices, const QList<OrderLine> &orders);
