#pragma once
#include "payment/receipts/certificate.h"
#include "payment/receipts/receipt.h"
#include "payment/receipts/simplereceipt.h"

// The four forms that the desk issues to one patient for a period. The simple receipt and the receipt show
// the same outpatient visits.
struct PatientForms {
    enum Form { OfCertificate, OfSimpleReceipt, OfPayments, OfReceipt };
    enum Span { LatestVisit, WholePeriod, EachVisit }; // the last shows the latest too, and prints them all
    struct Options {
        Span span = LatestVisit;
        bool withoutGeneral = false;
    };

    explicit PatientForms(const QString &chtNo = {}, const QString &name = {}); // all empty

    Certificate certificate;
    SimpleReceipt simple;
    QList<SimpleReceipt> earlier; // printed before it, a page for each visit
    QList<PaymentRow> payments;
    Receipt receipt;
    QStringList troubles; // why one of them is empty, or the receipt has no number
};

// From a full listing of one patient.
PatientForms BuildOutpatientReceipt(const Listing &listing, const PatientForms::Options &options);

// The third form, day by day and summed up.
void fillPayments(Sheet &sheet, const QList<PaymentRow> &payments);

struct FormPrinting {
    int route = 1; // place in printerRoutes
    Copies copies = Copies::Patient;
    Amounts amounts = Amounts::Printed; // of the simple receipt
};
QStringList printerRoutes(); // what hangs on the two ports
// As the form stands. Stores nothing; throws Failure.
void printPatientForm(const PatientForms &forms, PatientForms::Form form, const FormPrinting &how);
