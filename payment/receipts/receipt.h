#pragma once
#include <QDate>
#include <QStringList>
#include <array>

// A receipt (진료비 계산서ㆍ영수증), as the payment desk, the close of a visit and the ward issue it. The
// sheet on screen and on paper (receiptform.h), the text of the receipt printer (textreceipt.h) and the
// stored rows (receiptstore.h) are views of this one record. A receipt changes no money.
//
//     Receipt receipt = Receipt::blank(Receipt::Outpatient, chtNo, name);
//     receipt.add(charges, InsuranceClass::InsuredOut);
//     receipt.settle(4500, 10825, 6500);
//     SaveReceipt(receipt);
//     printForm(receiptPage(receipt, Copies::Patient));

// The items, numbered by their rows on the form.
namespace ReceiptRow
{
enum {
    Consultation = 11,
    Stay,
    Meals,
    Drugs,
    Injections,
    Anaesthesia,
    Treatment,
    Tests,
    Imaging,
    Materials,
    PaidWholly,
    Rehabilitation, // from here on the optional items
    Psychotherapy,
    Ct,
    Mri,
    Ultrasound,
    Prostheses,
    Transfusion,
    ChosenDoctor,
    Free1, // the clinic names these two
    Free2,
    Other,
    First = Consultation,
    Last = Other,
};
} // namespace ReceiptRow

// What was billed, in the categories of the ordinary claim statement. Categories 36 to 52 are the 17 groups
// that the patient pays alone.
struct Charges {
    enum { Categories = 60, LastCovered = 35, Groups = 17 };
    static constexpr int CarOthers = 60; // braces, prostheses and fees that a car's insurer pays
    static bool isCovered(int category) { return category <= LastCovered || category == CarOthers; }

    std::array<double, Categories + 1> I{};  // materials and consultations, from 1
    std::array<double, Categories + 1> II{}; // procedures, which bear the surcharge
    int surcharge = 0;                       // of the institution, in percent

    void add(int category, bool isMaterial, double amount);
};

struct ReceiptNumber {
    QDate day = {};
    int serial = 0; // begins at 1 every day

    bool isValid() const { return day.isValid() && serial > 0; }
    QString text() const; // "20030315-008"; empty when it is none
    bool operator==(const ReceiptNumber &) const = default;
};

// The clinic as its receipts and certificates name it.
struct Issuer {
    QString businessNumber, name, director;
    QString address, addressRest; // its two lines

    static Issuer ofSettings(int lineBytes);
    static QString addressOfSettings();
};

struct Receipt {
    enum Kind { Outpatient = 1, Inpatient };
    struct Item {
        QString label;
        qint64 covered = 0, uncovered = 0;
    };
    static constexpr int freeLineCount = 16;

    Kind kind = Outpatient;
    QString title;
    ReceiptNumber number;  // only a proposal until it is stored
    bool isStored = false; // saved or reopened here: the next save replaces that receipt
    QDate issued;
    Issuer issuer;

    QString chtNo, name, period, marks, department, drg, room, patientClass;

    qint64 coveredTotal = 0, uncoveredTotal = 0;  // ③ is the second
    qint64 patientShare = 0, insurerShare = 0;    // ① and ②, of what is covered
    qint64 total = 0, patientTotal = 0;           // ④ and ⑤
    qint64 paidBefore = 0, toPay = 0;             // ⑥ and ⑦
    qint64 debts = 0;                             // in ⑦, as in debtTerm
    std::array<QString, freeLineCount> freeLines; // the clinic's own words

    Item &item(int row) { return items_.at(row - ReceiptRow::First); }
    const Item &item(int row) const { return items_.at(row - ReceiptRow::First); }
    bool isEmpty() const; // of nobody, or without any amount

    // Of today, without amounts or number: the clinic of the department at work, and this workstation's
    // labels and free lines.
    static Receipt blank(Kind kind, const QString &chtNo = {}, const QString &name = {});
    // For every later receipt of this workstation.
    void keepLabel(int row) const;
    void keepFreeLines() const;

    // Adds a statement to the items. Nothing is covered for an uninsured patient.
    void add(const Charges &charges, int insuranceClass);
    void addUncovered(int group, qint64 amount); // 1 to 17
    // The totals from the items, the shares and what was paid before, cut to tens of won.
    void sumUp();
    // The same for a bill that the desk has fixed: what its rounding changed stands under "기타". What was
    // received holds the debts, which are no part of the bill.
    void settle(qint64 patient, qint64 insurer, qint64 received);

private:
    std::array<Item, ReceiptRow::Last - ReceiptRow::First + 1> items_;
};

// Why more or less was received than the bill: " + 미수입금" for what was paid in on older debts, " - 미수금"
// for what stays unpaid of this one.
QString debtTerm(qint64 debts);

// ---- the words of its head

QString patientClassText(int insuranceClass); // "보험외래"
QString nightMarks(int visitKind);            // "■야간  ㅁ공휴일"
bool marksNight(const QString &marks);
bool marksHoliday(const QString &marks);
