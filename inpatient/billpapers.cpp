#include "inpatient/billpapers.h"

#include "foundation/codes.h"
#include "foundation/records/list.h"
#include "foundation/settings.h"
#include "payment/receipts/receiptform.h"
#include "platform/clock.h"
#include "visit/gather.h"

#include <algorithm>
#include <cmath>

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
    sheet.department = admission.Rec_Department ? departmentText(Department(admission.Rec_Department))
                                                : Setup(Setting::Department);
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

// The day on which one stay ends and the next of its kind begins is the earlier one's, as in the claims.
static bool beginsOnDischarge(const Admission &stay)
{
    if (stay.Rec_Inil->isEmpty()) return false;
    const auto order = [](const Admission &admission) {
        return std::pair(admission.Rec_Inil.text(), admission.number());
    };
    return std::ranges::any_of(
        admissionsWhere(Database(Settings::current().Path_IpInf), "Code = ? and outil = ? and Bun = ?",
                        {stay.Rec_Code.text(), stay.Rec_Inil.text(), int(stay.Rec_Bun)}),
        [&](const Admission &other) {
            return order(other) < order(stay) && billingSetup(other) == billingSetup(stay);
        });
}

// Whose insurance changed in mid-stay has two admissions with a bill each.
static int stayBefore(const Admission &stay)
{
    const QDate begin = QDate::fromString(stay.Rec_Inil, "yyyyMMdd");
    int number = 0;
    if (!begin.isValid()) return number;
    for (const Admission &other : admissionsWhere(
             Database(Settings::current().Path_IpInf), "Code = ? and Bun <> ? and outil in (?, ?)",
             {stay.Rec_Code.text(), int(stay.Rec_Bun), stay.Rec_Inil.text(),
              begin.addDays(-1).toString("yyyyMMdd")}))
        if (other.holdsBed()) number = other.number();
    return number;
}

static qint64 takenAtDesk(const Class_Setup &department, const Admission &stay, const QDate &from,
                          const QDate &to)
{
    qint64 taken = 0;
    for (int year = from.year(); year <= to.year(); ++year)
        for (Rows row = Database(department.Path_List + QString::number(year))
                            .rows("select * from {list} where Code = ? and Ymd between ? and ?",
                                  {stay.Rec_Code.text(), from.toString("yyyyMMdd"), to.toString("yyyyMMdd")});
             row.next();) {
            Class_List visit;
            visit.load(row);
            if (stay.covers(visit.Rec_Gb(Class_List::Insurance))) taken += visit.takenForBill();
        }
    return taken;
}

static qint64 amountOf(const std::vector<AskLine> &lines)
{
    double won = 0;
    for (const AskLine &line : lines)
        if (isCharged(line)) won += double(line.Rec_NaeDanGa) * line.Rec_NaeDay * line.Rec_NaeTot;
    return std::llround(won);
}

// Some fees of a ward day depend on whether the patient leaves on it, and the discharge is often entered
// after the day was charted. Where the price differs for another reason, it is what the doctor stored.
static bool isOutdated(const BilledDay &day, const QString &chtNo)
{
    const Visit visit = Visit::open(chtNo, day.ymd, Visit::Screens::Open, VisitPolicy::batch());
    if (!visit.isStored) return false;
    Stay stay = wardStay(visit);
    if (stay.AdmitYmd.isEmpty()) return false;
    const GatheredVisit gathered = gather(visit);
    const qint64 stored = amountOf(day.lines);
    if (stored == amountOf(priceOf(gathered, stay).Lines)) return false;
    stay.DischargeYmd = stay.DischargeYmd == day.ymd ? QString() : day.ymd;
    return stored == amountOf(priceOf(gathered, stay).Lines);
}

// Before the last day, on which the patient leaves. A fee may be written for several days at once.
static int daysWithoutFee(const QList<BilledDay> &days, const QStringList &named, QDate from, QDate to)
{
    int count = 0;
    double paid = 0;
    for (QDate day = from; day < to; day = day.addDays(1)) {
        const QString ymd = day.toString("yyyyMMdd");
        const auto charted = std::ranges::find(days, ymd, &BilledDay::ymd);
        paid = std::max(0., paid - 1) + (charted == days.end() ? 0 : stayDays(*charted));
        if (paid <= 0 && !named.contains(ymd)) ++count;
    }
    return count;
}

static InpatientBill billOf(const Admission &stay, const QDate &from, const QDate &to,
                            const Class_Setup &department)
{
    const Reading reading;
    const QString &chtNo = stay.Rec_Code;
    QList<BilledDay> days = billedDays(department, chtNo, from.toString("yyyyMMdd"), to.toString("yyyyMMdd"));
    const auto isShared = [&stay](const BilledDay &day) {
        return day.ymd == stay.Rec_Inil && stay.covers(day.insuranceClass);
    };
    const bool sharesDay = beginsOnDischarge(stay) && days.removeIf(isShared);
    InpatientBill bill = InpatientBillCalc(days, stay, department);
    if (sharesDay) bill.sharedDay = stay.Rec_Inil;
    if (!stay.holdsBed()) return bill;
    bill.stayBefore = stayBefore(stay);
    bill.takenAtDesk = takenAtDesk(department, stay, from, to);

    for (const BilledDay &day : std::as_const(days))
        if (stay.covers(day.insuranceClass) && isOutdated(day, chtNo)) bill.outdatedDays += day.ymd;
    const QDate admitted = QDate::fromString(stay.Rec_Inil, "yyyyMMdd"),
                left = QDate::fromString(stay.Rec_Outil, "yyyyMMdd");
    bill.daysWithoutFee =
        daysWithoutFee(days, bill.otherDays + bill.outdatedDays + QStringList{bill.sharedDay},
                       std::max(from, admitted), std::min({to, Clock::today(), left.isValid() ? left : to}));
    return bill;
}

BillPapers BillPapers::ofStay(const WardPatient &patient, const Admission &admission, const QDate &from,
                              const QDate &to, const Payments &payments)
{
    const AtWork atWork(billingSetup(admission));
    const InpatientBill bill = billOf(admission, from, to, Settings::current());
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
