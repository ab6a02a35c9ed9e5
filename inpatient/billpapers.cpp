#include "inpatient/billpapers.h"

#include "foundation/codes.h"
#include "foundation/selection.h"
#include "payment/receipts/receiptform.h"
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
        receipt.item(ReceiptRow::Other).covered = bill.covered[BillRow::Other];
        // Also for the uninsured, whose share is all of it.
        return receipt.add(covered, InsuranceClass::InsuredIn);
    }
    // The categories of an industrial accident are others, so it goes by the items of the sheet.
    using namespace ReceiptRow;
    static const int rows[] = {
        Consultation,   ReceiptRow::Stay, Tests,     Imaging,   Drugs,       Injections, Anaesthesia,
        Rehabilitation, Psychotherapy,    Treatment, Materials, Transfusion, Ct,         Meals,
        Other};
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
    if (bill)
        sheet.number = receipt.number.day.toString("yyyyMMdd-") + QString::number(receipt.number.serial);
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

ShownStatement statementOf(const InpatientBill &bill)
{
    ShownStatement shown;
    shown.isAccident = bill.isAccident();
    for (const auto &[line, category, unitPrice, quantity, amount] : bill.lines)
        shown.lines += {line.Rec_NaeHang,
                        line.Rec_NaeMok,
                        line.Rec_NaeGu,
                        line.Rec_NaeIII,
                        line.Rec_NaeYCode->toUpper(),
                        line.Rec_NaeMCode->toUpper(),
                        line.Rec_NaeMem,
                        double(unitPrice),
                        quantity,
                        line.Rec_NaeDay,
                        double(amount),
                        line.Rec_NaeSuTak};
    const Charges &charges = bill.charges;
    for (int category = 1; category <= Charges::Categories; ++category)
        if (Charges::isCovered(category))
            shown.categories[category] = {qRound(bill.counts[category]), charges.I[category],
                                          charges.II[category]};
    shown.categories[StatementCategory::FirstVisit].atNight = bill.firstAtNight;
    shown.categories[StatementCategory::ReturnVisit].atNight = bill.returnsAtNight;
    std::ranges::copy(bill.uncovered, shown.uncovered.begin());
    shown.totals = {.So1 = double(bill.materials),
                    .So2 = double(bill.procedures),
                    .Ga = double(charges.surcharge),
                    .PGa = double(bill.surcharge),
                    .Tot = double(bill.total),
                    .Bu = double(bill.patientShare),
                    .Cho = double(bill.insurerShare)};
    return shown;
}
