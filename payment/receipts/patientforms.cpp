#include "payment/receipts/patientforms.h"

#include "fee/claimcodes.h"
#include "fee/schedule.h"
#include "foundation/codes.h"
#include "foundation/printoptions.h"
#include "foundation/records/admission.h"
#include "foundation/records/person.h"
#include "foundation/records/roll.h"
#include "foundation/texts.h"
#include "payment/deposit.h"
#include "payment/receipts/billeddays.h"
#include "payment/receipts/receiptform.h"
#include "payment/receipts/receiptstore.h"
#include "payment/receipts/textreceipt.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/devices/printers.h"
#include "platform/printing/sheetprint.h"
#include "platform/rounding.h"

#include <algorithm>
#include <map>

PatientForms::PatientForms(const QString &chtNo, const QString &name)
    : certificate{chtNo, name}, simple{chtNo, name}, receipt(Receipt::blank(Receipt::Outpatient, chtNo, name))
{
}

// ---- the simple receipt

static SimpleReceipt simpleReceiptOf(const QList<PaymentRow> &visits)
{
    const PaymentRow &last = visits.last();
    SimpleReceipt receipt{last.chtNo, last.name, dashedYmd(last.ymd), nightMarks(last.visitKind)};
    for (const PaymentRow &visit : visits) {
        const qint64 paid = certificateLine(visit).patient, debts = visit.takings.debts();
        receipt.received += paid;
        receipt.debts += debts;
        if (visit.isGeneral()) continue;
        receipt.patientShare += std::min(visit.takings.share, paid - debts);
        receipt.insurerShare += visit.takings.claim();
    }
    receipt.uncovered = std::max<qint64>(0, receipt.received - receipt.debts - receipt.patientShare);
    return receipt;
}

static QString periodOf(const QList<PaymentRow> &visits)
{
    return dashedYmd(visits.first().ymd) + '~' + dashedYmd(visits.last().ymd);
}

// ---- the receipt

// Under the class of the visit's row: after a refund the statement is still the uninsured one.
static Charges chargesOf(const BilledDay &day, const PaymentRow &visit)
{
    Charges charges{.surcharge = day.surcharge};
    if (!visit.isGeneral()) {
        const int item = visit.insuranceClass == InsuranceClass::InsuredOut ? Surcharge : AidSurcharge;
        const double rate = Settings::at(visit.setup).SetupZx1(item, visit.ymd.toInt());
        charges.surcharge = day.specialCase == SpecialCase::Sterilisation ? 0 : int(roundHalfEven(rate));
    }
    for (const AskLine &line : day.lines)
        charges.add(HangMokToRow(line.Rec_NaeHang, line.Rec_NaeMok, 0), line.Rec_NaeIII == 1,
                    roundHalfUp(double(line.Rec_NaeTot) * line.Rec_NaeDay * line.Rec_NaeDanGa));
    return charges;
}

static void OutpatientBillCalc(Receipt &receipt, const QList<PaymentRow> &visits)
{
    std::map<int, QList<BilledDay>> ofDepartment;
    for (const PaymentRow &visit : visits) {
        if (visit.insuranceClass > InsuranceClass::Aid2DisabledSecondOut) continue;
        if (!ofDepartment.contains(visit.setup))
            ofDepartment[visit.setup] =
                billedDays(Settings::at(visit.setup), visit.chtNo, visit.ymd, visits.last().ymd);
        for (const BilledDay &day : ofDepartment[visit.setup])
            if (day.ymd == visit.ymd) receipt.add(chargesOf(day, visit), visit.insuranceClass);
    }
}

static Receipt filled(Receipt receipt, const QList<PaymentRow> &visits, const SimpleReceipt &simple)
{
    OutpatientBillCalc(receipt, visits);
    receipt.debts = simple.debts;
    receipt.settle(simple.patientShare, simple.insurerShare, simple.received);
    receipt.period = periodOf(visits);
    receipt.marks = simple.marks;
    receipt.department = Department::texts(QString()).value(visits.first().department.place()).mid(3);
    receipt.patientClass = patientClassText(visits.first().insuranceClass);
    return receipt;
}

// ---- all four

static QString residentNumberOf(const QString &chtNo)
{
    Class_Person patient;
    patient.load(Database(Settings::current().Path_Person), {chtNo});
    return dashedId(patient.Rec_Id);
}

static bool hasDeposits(const Class_Setup &setup, const Admission &stay)
{
    return std::ranges::any_of(ledgersOf(setup), [&stay](const QString &path) {
        return Database(path)
            .rows("select 1 from {misu} where Code = ? and tn1 = ? and sprice <> 0",
                  {stay.Rec_Code.value(), stay.number()})
            .next();
    });
}

// The deposits are what the patient paid for his days in the ward, on whatever day: with both, a stay would
// be attested twice. A long one has a record for each month that it is claimed in.
static bool isPaidByDeposits(const PaymentRow &day)
{
    const Class_Setup &setup = Settings::at(day.setup);
    QString began;
    bool isPaid = false;
    for (const Admission &stay :
         admissionsWhere(Database(setup.Path_IpInf), "Code = ? order by inil", {day.chtNo})) {
        const QString from = stay.Rec_Inil, to = stay.Rec_Outil;
        if (!stay.holdsBed() || from.isEmpty() || from > day.ymd || (!to.isEmpty() && to < day.ymd)) continue;
        if (from == day.ymd && !began.isEmpty() && began != from) break; // the day is that of the stay before
        isPaid = (isPaid && from == began) || hasDeposits(setup, stay);
        began = from;
    }
    return isPaid;
}

static QList<PaymentRow> withoutPaidDays(const QList<PaymentRow> &rows)
{
    const Reading reading;
    QList<PaymentRow> attested;
    for (const PaymentRow &row : rows)
        if (!row.isInpatient() || !row.isVisit() || !isPaidByDeposits(row)) attested += row;
    return attested;
}

PatientForms BuildOutpatientReceipt(const Listing &listing, const PatientForms::Options &options)
{
    const PaymentRow latest = listing.rows.value(listing.rows.size() - 1);
    PatientForms forms(latest.chtNo, latest.name);
    const auto attempt = [&forms](const std::function<void()> &step) {
        try {
            step();
        } catch (const DbError &error) {
            forms.troubles += error.text;
        }
    };
    attempt([&] { forms.certificate.residentNumber = residentNumberOf(latest.chtNo); });

    QList<PaymentRow> rows;
    attempt([&] { rows = withoutPaidDays(listing.rows); });
    QList<PaymentRow> visits;
    for (const PaymentRow &row : std::as_const(rows)) {
        if (options.withoutGeneral && row.isGeneral() && row.isVisit()) continue;
        forms.payments += row;
        forms.certificate.add(row);
        // What a visit left unpaid may be paid in without another one.
        const bool isPayment =
            options.span == PatientForms::WholePeriod && !visits.isEmpty() && row.takings.paidIn > 0;
        if ((row.isVisit() || isPayment) && !row.isInpatient()) visits += row;
    }
    if (visits.isEmpty()) return forms;

    if (options.span == PatientForms::EachVisit)
        for (const PaymentRow &visit : visits.first(visits.size() - 1))
            forms.earlier += simpleReceiptOf({visit});
    if (options.span != PatientForms::WholePeriod) visits = {visits.last()};
    forms.simple = simpleReceiptOf(visits);
    if (options.span == PatientForms::WholePeriod) {
        forms.simple.period = periodOf(visits);
        forms.simple.marks = nightMarks(VisitKind::None);
    }
    attempt([&] {
        forms.receipt = filled(forms.receipt, visits, forms.simple);
        forms.receipt.number = {Clock::today(), NextDailySerial(Clock::today())};
    });
    return forms;
}

// ---- the list of payments

void fillPayments(Sheet &sheet, const QList<PaymentRow> &payments)
{
    sheet.clear();
    sheet.setColumns({{"일  자", 120},
                      {"수납금액", 110, Sheet::Amount},
                      {"미 수 금", 110, Sheet::Amount},
                      {"환 불 액", 110, Sheet::Amount},
                      {"미수입금", 110, Sheet::Amount}});
    if (payments.isEmpty()) return;
    const auto add = [&sheet](const QString &label, const QList<qint64> &amounts) {
        sheet.setRows(sheet.rows() + 1);
        int column = 1;
        sheet.setText(sheet.rows(), column, label);
        for (const qint64 won : amounts) sheet.setNumber(sheet.rows(), ++column, double(won));
    };
    const auto amountsOf = [](const Takings &t) { return QList{t.received, t.unpaid, t.refunded, t.paidIn}; };
    Takings sums;
    for (const PaymentRow &row : payments) {
        add(dashedYmd(row.ymd), amountsOf(row.takings));
        sums += row.takings;
    }
    add(" 합    계 ", amountsOf(sums));
    add(" 실수납금 ", {sums.income()});
    for (const int row : {sheet.rows() - 1, sheet.rows()}) sheet.setFill(row, Fill::Head);
}

static Printout paymentsPages(const PatientForms &forms)
{
    Sheet sheet;
    fillPayments(sheet, forms.payments);
    const QString head = QString("챠트번호: %1   수 진 자: %2 작성일자 :%3")
                             .arg(forms.certificate.chtNo, forms.certificate.name, dashedYmd(Clock::ymd()));
    return SheetPrint{.sheet = &sheet, .title = "수납리스트", .header = {{}, head}}.printout();
}

static QByteArray paymentsText(const PatientForms &forms)
{
    Sheet sheet;
    fillPayments(sheet, forms.payments);
    Roll roll;
    for (const QString &head :
         {"챠트번호: " + forms.certificate.chtNo, "수 진 자: " + forms.certificate.name})
        roll.red("\x1bW1" + head + "\x1bW0"); // twice as wide
    roll.rule();
    roll.line(" 진료일자  수납금액 미수금 환불액 미수입");
    roll.rule();
    for (int row = 1; row <= sheet.rows(); ++row) {
        QString line = sheet.text(row, 1);
        for (int column = 2; column <= sheet.columns(); ++column) {
            const qint64 won = qint64(sheet.number(row, column));
            line += rightIn(won ? QString::number(won) : QString(), column == 2 ? 9 : 7);
        }
        if (row == sheet.rows()) roll.rule();
        row == sheet.rows() ? roll.red(line) : roll.line(line);
    }
    if (leadingNumber(Setup(Setting::FeedLines)) != 0) return roll.cutOff();
    roll.feed(10);
    return roll.text();
}

// ---- printing

static const struct {
    const char *text;
    const char *port = nullptr; // of the receipt printer; none: the ordinary printer
} routes[] = {{"0.LPT1:Pos Printer", "LPT1."},   {"1.LPT1:일반 Printer"},
              {"2.LPT2:Pos Printer", "LPT2."},   {"3.LPT2:일반 Printer"},
              {"4.LPT1:Pos LPT2:일반", "LPT1."}, {"5.LPT1:일반 LPT2:Pos"},
              {"6.LPT1:Pos LPT2:Pos", "LPT1."},  {"7.LPT1:일반 LPT2:일반"}};

QStringList printerRoutes()
{
    QStringList texts;
    for (const auto &route : routes) texts += route.text;
    return texts;
}

static void printOnRoll(const PatientForms &forms, PatientForms::Form form, Amounts amounts,
                        const QString &port)
{
    switch (form) {
    case PatientForms::OfCertificate: return printRaw(port, certificateText(forms.certificate));
    case PatientForms::OfSimpleReceipt: return printRaw(port, simpleReceiptText(forms.simple, amounts));
    case PatientForms::OfReceipt: return printRaw(port, textReceipt(forms.receipt));
    case PatientForms::OfPayments:
        if (!forms.payments.isEmpty()) printRaw(port, paymentsText(forms));
    }
}

void printPatientForm(const PatientForms &forms, PatientForms::Form form, const FormPrinting &how)
{
    if (how.route < 0 || how.route >= int(std::size(routes))) return;
    if (const char *port = routes[how.route].port)
        return printOnRoll(forms, form, how.amounts, PrinterPortName(port));
    switch (form) {
    case PatientForms::OfCertificate: return printForm(certificatePages(forms.certificate));
    case PatientForms::OfSimpleReceipt:
        return printForm(simpleReceiptPages(forms.earlier + QList{forms.simple}, how.copies, how.amounts));
    case PatientForms::OfPayments: return print(paymentsPages(forms));
    case PatientForms::OfReceipt: return printForm(receiptPage(forms.receipt, how.copies));
    }
}
