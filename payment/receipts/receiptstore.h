#pragma once
#include "foundation/record.h"
#include "payment/receipts/receipt.h"

#include <optional>

// The clinic's issued receipts, in one database for all workstations. Outpatients and the ward draw their
// numbers from one series a day. What fails is a DbError, and then nothing was changed.

class ReceiptHead : public TableRow
{
public:
    ReceiptHead();

    Text Rec_Date{this, "hdate", 10}; // YYYY-MM-DD
    Number Rec_Serial{this, "hcount"};
    Text Rec_No{this, "HNo", 20}; // kind, "^" and number; the ward's older form has the number alone
    Text Rec_ChtNo{this, "hpno", 15};
    Text Rec_Name{this, "hpnm", 20};
    Text Rec_Period{this, "hseday", 40};
    Text Rec_Class{this, "hprm", 20};
    Text Rec_Department{this, "hpart", 30};
    Text Rec_BusinessNumber{this, "hbno", 20};
    Text Rec_Clinic{this, "hbnm", 40};
    Text Rec_Address{this, "hbaddr", 100}; // "^^" between its lines
    Text Rec_Director{this, "hdnm", 20};
    Text Rec_Written{this, "hday", 10}; // the day of the last save

    ReceiptNumber number() const;
    int kind() const; // Receipt::Kind; 0 for the older form
};

// An amount or a text of a receipt, under the code of its place on the form. Empty ones have no row.
class ReceiptLine : public TableRow
{
public:
    ReceiptLine();

    Text Rec_Date{this, "bdate", 10};
    Number Rec_Serial{this, "bcount"};
    Number Rec_Code{this, "bno"};
    Text Rec_Text{this, "btext", 100};
    Number Rec_Amount{this, "bval"};
};

void createReceiptStore(const Database &database);

// To be shown before a receipt is stored; it reserves nothing.
int NextDailySerial(const QDate &day);

// Gives the receipt its number: the one that it shows while that is free, else the day's next. Only a receipt
// that was saved or reopened here replaces a stored one.
void SaveReceipt(Receipt &receipt);
// Not when the number has gone to another patient since it was listed.
void DeleteReceipt(const ReceiptNumber &number, const QString &chtNo);

// Of every kind, newest first.
QList<ReceiptHead> issuedReceipts(const QDate &from, const QDate &to);
QList<ReceiptHead> issuedReceipts(const QString &chtNo);

struct StoredReceipt {
    ReceiptHead head;
    QList<ReceiptLine> lines;

    // With its totals as they were stored; labels of empty items and free lines are today's.
    Receipt receipt() const;
};
std::optional<StoredReceipt> storedReceipt(const ReceiptNumber &number);
