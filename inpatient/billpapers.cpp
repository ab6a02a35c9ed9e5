#include "inpatient/billpapers.h"

#include "fee/statementsheet.h"
#include "foundation/codes.h"
#include "foundation/selection.h"
#include "payment/receiptform.h"
#include "platform/clock.h"

#include <QScopedValueRollback>

static const QString unmarked = "[   ]", marked = "[ V ]";

// ---- from a calculation

static BillSheet sheetHead(const WardPatient &patient, const Admission &admission, const QString &period)
{
    BillSheet sheet;
    sheet.businessNumber = Setup(Setting::BusinessNumber);
    sheet.clinic = Setup(Setting::ClinicName);
    sheet.address = Setup(Setting::Address1) + '\n' + Setup(Setting::Address2);
    sheet.director = Setup(Setting::DoctorName);
    sheet.chtNo = patient.chtNo;
    sheet.name = patient.name;
    sheet.department =
        admission.Rec_Department ? departmentText(admission.Rec_Department) : Setup(Setting::Department);
    sheet.period = period;
    sheet.room = admission.Rec_Room.text() + '-' + admission.Rec_Bed.text();
    sheet.issued = Clock::today().toString(Qt::ISODate);
    return sheet;
}

static void addCovered(Receipt &receipt, const InpatientBill &bill)
{
    if (!bill.isAccident()) {
        Charges covered = bill.charges;
        for (int category = Charges::LastCovered + 1; category <= Charges::Categories; ++category)
            covered.I[category] = covered.II[category] = 0;
        // Also for the uninsured, whose share is all of it.
        return receipt.add(covered, InsuranceClass::InsuredIn);
    }
    // The categories of an industrial accident are others, so it goes by the items of the sheet.
    using namespace ReceiptRow;
    static const int rows[] = {Consultation,  ReceiptRow::Stay, Tests,     Imaging,     Drugs, Injections, Anaesthesia, Rehabilitation,
                               Psychotherapy, Treatment,        Materials, Transfusion, Ct,    Meals,      Other};
    for (int row = BillRow::First; row <= BillRow::Last; ++row)
        receipt.item(rows[row - BillRow::First]).covered = bill.covered[row];
}

static Receipt receiptOf(const InpatientBill &bill, const BillSheet &sheet, bool isDischarged)
{
    Receipt receipt = Receipt::blank(Receipt::Inpatient, sheet.chtNo, sheet.name);
    const QString occasion = isDischarged ? "퇴원" : "중간";
    receipt.title.replace(occasion + unmarked, occasion + marked);
    receipt.period = sheet.period;
    receipt.marks.clear();
    receipt.department = Setup(Setting::Department).mid(3).trimmed();
    receipt.room = sheet.room;
    if (bill.insuranceClass) receipt.patientClass = patientClassText(bill.insuranceClass);
    addCovered(receipt, bill);
    for (int group = 1; group <= Charges::Groups; ++group) receipt.addUncovered(group, bill.uncovered[group]);
    receipt.patientShare = bill.patientShare;
    receipt.insurerShare = bill.insurerShare;
    receipt.sumUp();
    return receipt;
}

BillPapers BillPapers::ofStay(const WardPatient &patient, const Admission &admission, const QDate &from,
                              const QDate &to, const Payments &payments)
{
    const QScopedValueRollback atWork(SelectionContext.SetupIdx);
    if (admission.Rec_Department) SelectionContext.SetupIdx = FindSetupForDept(admission.Rec_Department);
    const Class_Setup &department = Settings::current();
    const InpatientBill bill = InpatientBillCalc(
        billedDays(department, patient.chtNo, from.toString("yyyyMMdd"), to.toString("yyyyMMdd")), admission,
        department);
    BillSheet sheet =
        sheetHead(patient, admission, from.toString(Qt::ISODate) + '~' + to.toString(Qt::ISODate));
    sheet.put(bill);
    sheet.put(payments);
    return {sheet, receiptOf(bill, sheet, admission.Rec_Discharged == 1), bill};
}

// ---- the store

BillPapers BillPapers::ofStored(const StoredReceipt &stored)
{
    BillPapers papers;
    if (stored.head.kind() == Receipt::Inpatient)
        papers.receipt = stored.receipt();
    else
        papers.sheet = BillSheet::ofStored(stored);
    return papers;
}

void BillPapers::store()
{
    SaveReceipt(receipt);
    if (bill) sheet.number = receipt.number.day.toString("yyyyMMdd-") + QString::number(receipt.number.serial);
}

static QList<ReceiptHead> ofTheWard(QList<ReceiptHead> heads)
{
    heads.removeIf([](const ReceiptHead &head) { return head.kind() && head.kind() != Receipt::Inpatient; });
    return heads;
}

QList<ReceiptHead> ListInpatientReceipts(const QDate &from, const QDate &to)
{
    QList<ReceiptHead> heads = ofTheWard(issuedReceipts(from, to));
    heads.removeIf([](const ReceiptHead &head) { return head.Rec_Written->isEmpty(); });
    std::stable_sort(heads.begin(), heads.end(), [](const ReceiptHead &a, const ReceiptHead &b) {
        return a.Rec_Date.text() < b.Rec_Date.text();
    });
    return heads;
}

QList<ReceiptHead> ListInpatientReceipts(const QString &chtNo) { return ofTheWard(issuedReceipts(chtNo)); }

// ---- on paper

std::optional<Printout> BillPapers::printout(Form form) const
{
    const bool isPrePrinted = Setup(Setting::InpatientBillForm) == "YES-DS";
    if (isPrePrinted || form == WardSheet) {
        if (sheet.isEmpty()) return {};
        return isPrePrinted ? sheet.onPrintedForm() : sheet.bothCopies();
    }
    if (receipt.isEmpty()) return {};
    if (form == OneReceipt) return receiptPage(receipt, Copies::Patient);
    Receipt twice = receipt;
    twice.title.replace(marked, unmarked);
    return receiptPage(twice, Copies::WithSupplier);
}

// ---- the statement

namespace StatementColumn
{
enum { Group = 1, Name, Count, Materials, Procedures, Hang, Mok, Gu, Kind, ClaimCode, Code, Item, Price, Days, Quantity, Amount, Outsourced };
} // namespace StatementColumn

void showStatement(Sheet &statement, const InpatientBill &bill)
{
    using namespace StatementColumn;
    statement.setColumns({{"구", 150},
                          {"분", 90, Sheet::Text, false, true},
                          {"횟수", 50, Sheet::Number},
                          {"재료대", 90, Sheet::Amount},
                          {"행위대", 90, Sheet::Amount},
                          {"항", 38},
                          {"목", 32},
                          {"구분", 40, Sheet::Number},
                          {"I,II", 34, Sheet::Number},
                          {"연합코드", 96},
                          {"코드", 80},
                          {"명칭", 200, Sheet::Text, false, true},
                          {"단가", 74, Sheet::Amount},
                          {"일수", 44, Sheet::Number},
                          {"총량", 50, Sheet::Number},
                          {"금액", 90, Sheet::Amount},
                          {"수탁", 40, Sheet::Number}});
    const auto put = [&statement](int row, int column, double number) {
        if (number != 0) statement.setNumber(row, column, number);
    };
    const int first = bill.isAccident() ? 1 : 2, last = bill.isAccident() ? 31 : int(Charges::LastCovered);
    statement.beginFill();
    statement.clear();
    statement.setRows(std::max(last - first + 1, int(bill.lines.size())));
    for (int category = first, row = 1; category <= last; ++category, ++row) {
        const CategoryName name = bill.isAccident() ? accidentCategoryName(category) : categoryName(category);
        const bool countsNights = !bill.isAccident() && category <= 3;
        statement.setText(row, Group, name.group);
        statement.setText(row, Name, name.name);
        put(row, Count, std::round(bill.counts[category]));
        put(row, Materials, bill.charges.I[category]);
        put(row, Procedures, countsNights ? bill.nightVisits[category - 2] : bill.charges.II[category]);
    }
    int row = 0;
    for (const BillLine &line : bill.lines) {
        statement.setText(++row, Hang, line.first.Rec_NaeHang);
        statement.setText(row, Mok, line.first.Rec_NaeMok);
        put(row, Gu, line.first.Rec_NaeGu);
        put(row, Kind, line.first.Rec_NaeIII);
        statement.setText(row, ClaimCode, line.first.Rec_NaeYCode->toUpper());
        statement.setText(row, Code, line.first.Rec_NaeMCode->toUpper());
        statement.setText(row, Item, line.first.Rec_NaeMem);
        put(row, Price, double(line.unitPrice));
        put(row, Days, line.first.Rec_NaeDay);
        put(row, Quantity, line.quantity);
        put(row, Amount, double(line.amount));
        put(row, Outsourced, line.first.Rec_NaeSuTak);
    }
    statement.endFill();
}
