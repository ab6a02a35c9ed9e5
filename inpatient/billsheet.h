#pragma once
#include "inpatient/bill.h"
#include "inpatient/depositledger.h"
#include "payment/receipts/paperform.h"
#include "payment/receipts/receiptstore.h"

// The ward's own form, "입원(퇴원,중간)진료비계산서". Receipts of the older kind were stored as this.
struct BillSheet {
    struct Line {
        QString name = {};
        qint64 amount = 0;
    };

    QString number, businessNumber, clinic, address, director;
    QString chtNo, name, department, period, room, issued;

    std::array<qint64, BillRow::Last + 1> covered{};
    QString mealsLabel, otherLabel; // where the insurance has these items
    std::array<Line, BillRow::Last + 1> uncovered{};
    qint64 total = 0, patientShare = 0, insurerShare = 0;
    qint64 uncoveredTotal = 0, chosenDoctor = 0, toCollect = 0;
    qint64 paid = 0, discount = 0, rest = 0, received = 0;

    void put(const InpatientBill &bill);
    void put(const Payments &payments);
    static BillSheet ofStored(const StoredReceipt &stored);
    bool isEmpty() const; // of nobody, or without any amount

    PaperForm form(const QString &whose = {}) const;
    Printout bothCopies() const;
    Printout onPrintedForm() const; // the values alone, twice side by side
};

PaperForm simpleReceiptForm(); // "간이", which is filled in by hand
