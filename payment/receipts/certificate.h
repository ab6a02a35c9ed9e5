#pragma once
#include "payment/listing.h"
#include "payment/receipts/paperform.h"

// What a patient paid over a period, for his tax return (진료비 납입 확인서).
struct Certificate {
    struct Line {
        QString day = {}, kind = {};
        qint64 total = 0, insurer = 0, patient = 0;
        qint64 deductible = 0; // the desk takes off what was cosmetic
        Tone tone = Tone::Plain;
    };

    QString chtNo = {}, name = {}, residentNumber = {}; // the last with its dash
    QList<Line> lines = {};
    Line sums = {};

    void add(const PaymentRow &row); // a line, when something was paid
    void sumDeductible();
};

// Of a row of a full listing; all 0 when nothing was paid.
Certificate::Line certificateLine(const PaymentRow &row);

PaperForm certificateForm(Certificate &certificate); // with empty lines to write into
Printout certificatePages(Certificate certificate);
QByteArray certificateText(const Certificate &certificate);
