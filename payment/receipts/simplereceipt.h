#pragma once
#include "payment/receipts/paperform.h"

// The shares of a visit or a period without its items (간이 외래 진료비 계산서ㆍ영수증).
struct SimpleReceipt {
    QString chtNo = {}, name = {}, period = {};
    QString marks = "ㅁ야간  ㅁ공휴일";
    qint64 patientShare = 0, uncovered = 0, insurerShare = 0, received = 0;
    qint64 debts = 0; // in what was received, as in debtTerm

    void sumUp() { received = patientShare + uncovered + debts; }
};

enum class Amounts { Printed, ByHand };

PaperForm simpleReceiptForm(SimpleReceipt &receipt);
Printout simpleReceiptPages(const QList<SimpleReceipt> &receipts, Copies copies, Amounts amounts); // one each
QByteArray simpleReceiptText(const SimpleReceipt &receipt, Amounts amounts);
