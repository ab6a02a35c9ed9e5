#include "inpatient/billsheet.h"

#include "foundation/texts.h"
#include "platform/clock.h"

using namespace BillRow;

static const QString billTitle = "입원(퇴원,중간)진료비계산서";

// ---- its values

void BillSheet::put(const InpatientBill &bill)
{
    static const char *const groups[Charges::Groups] = {
        "진찰및입원료", "일반약제",     "재활및신경",   "처치및수술료", "일반검사",   "방사선.MRI.CT",
        "식    대",     "안 치 료",     "보조기장착료", "병실차액",     "지정진료료", "보철교정료",
        "전 화 료",     "제증명확인료", "초 음 파",     "일반재료대",   "기    타"};
    covered = bill.covered;
    if (bill.hasMeals()) mealsLabel = bill.isAccident() ? "식    대" : "급여식대";
    if (bill.isAccident() || covered[Other]) otherLabel = "기    타";
    int row = First;
    for (int group = 1; group <= Charges::Groups; ++group) {
        const qint64 amount = bill.uncovered[group];
        if (!amount || group == InpatientBill::ChosenDoctor) continue;
        if (row <= Last)
            uncovered[row++] = {groups[group - 1], amount};
        else
            uncovered[Last].amount += amount;
        uncoveredTotal += amount;
    }
    total = bill.total;
    patientShare = bill.patientShare;
    insurerShare = bill.insurerShare;
    chosenDoctor = bill.uncovered[InpatientBill::ChosenDoctor];
    toCollect = bill.toCollect;
}

void BillSheet::put(const Payments &payments)
{
    paid = payments.paid;
    discount = payments.discount;
    rest = received = toCollect - payments.both();
}

BillSheet BillSheet::ofStored(const StoredReceipt &stored)
{
    const ReceiptHead &head = stored.head;
    BillSheet sheet;
    sheet.number = head.Rec_No;
    sheet.businessNumber = head.Rec_BusinessNumber;
    sheet.clinic = head.Rec_Clinic;
    sheet.address = head.Rec_Address;
    sheet.director = head.Rec_Director;
    sheet.chtNo = head.Rec_ChtNo;
    sheet.name = head.Rec_Name;
    sheet.department = head.Rec_Department;
    sheet.period = head.Rec_Period;
    sheet.room = head.Rec_Class;
    sheet.issued = head.Rec_Written;

    enum { FirstCovered = 1, FirstUncovered = 19, Items = Last - First + 1 };
    const QHash<int, qint64 *> sums{
        {16, &sheet.total},     {17, &sheet.patientShare},   {18, &sheet.insurerShare},
        {34, &sheet.discount},  {35, &sheet.uncoveredTotal}, {36, &sheet.chosenDoctor},
        {37, &sheet.toCollect}, {38, &sheet.insurerShare},   {39, &sheet.paid},
        {40, &sheet.rest},      {41, &sheet.received}};
    for (const ReceiptLine &line : stored.lines) {
        const int code = line.Rec_Code;
        if (sums.contains(code))
            *sums[code] = line.Rec_Amount;
        else if (code >= FirstCovered && code < FirstCovered + Items)
            sheet.covered[First + code - FirstCovered] = line.Rec_Amount;
        else if (code >= FirstUncovered && code < FirstUncovered + Items)
            sheet.uncovered[First + code - FirstUncovered] = {line.Rec_Text, line.Rec_Amount};
    }
    return sheet;
}

bool BillSheet::isEmpty() const { return chtNo.isEmpty() || (!total && !toCollect && !uncoveredTotal); }

// ---- as a form

static void addHead(PaperForm &form, const BillSheet &sheet)
{
    const auto pair = [&form](int row, int column, const char *label, const QString &text, int rows = 1) {
        form.label({row, column, 1, rows}, label);
        form.text({row, column + 1, 1, rows}, text);
    };
    form.label({4, 2}, "영수증번호");
    form.text({4, 3, 3}, sheet.number, Qt::AlignLeft);
    pair(5, 2, "사업자등록번호", sheet.businessNumber);
    pair(5, 4, "상    호", sheet.clinic);
    form.label({6, 2, 1, 2}, "사업장소재지");
    form.box({6, 3, 1, 2});
    form.text({6, 3}, sheet.address.section('\n', 0, 0).trimmed());
    form.text({7, 3}, sheet.address.section('\n', 1).trimmed());
    pair(6, 4, "성    명", sheet.director, 2);
    pair(8, 2, "환자등록번호", sheet.chtNo);
    pair(8, 4, "진료과목", sheet.department);
    pair(9, 2, "환자성명", sheet.name);
    pair(9, 4, "진료기간", sheet.period);
    pair(10, 2, "병    실", sheet.room);
    pair(10, 4, "발 행 일", sheet.issued);
}

static void addItems(PaperForm &form, const BillSheet &sheet)
{
    const QStringList labels{"진 찰 료", "입 원 료", "검 사 료",   "방사선료",       "투 약 료",
                             "주 사 료", "마 취 료", "이학요법료", "정신요법료",     "처치 및 수술료",
                             "재 료 대", "수 혈 료", "CT 진단료",  sheet.mealsLabel, sheet.otherLabel};
    form.label({12, 2, 2}, "보    험    급    여");
    form.label({12, 4, 2}, "비     급     여");
    for (const int column : {2, 4}) {
        form.label({13, column}, "항    목");
        form.label({13, column + 1}, "금    액");
    }
    for (int row = First; row <= Last; ++row) {
        form.label({row, 2}, labels[row - First]);
        form.amount({row, 3}, sheet.covered[row]);
        form.text({row, 4}, sheet.uncovered[row].name);
        form.amount({row, 5}, sheet.uncovered[row].amount);
    }
}

static void addSums(PaperForm &form, const BillSheet &sheet)
{
    const auto sum = [&](const PaperForm::Place &label, const PaperForm::Place &place, const char *name,
                         qint64 won) {
        form.label(label, name);
        form.amount(place, won, sheet.chtNo.isEmpty() ? "" : "0");
    };
    sum({29, 2}, {29, 3}, "소  계①+②", sheet.total);
    sum({30, 2}, {30, 3}, "본인부담금①", sheet.patientShare);
    sum({31, 2}, {31, 3}, "보험자부담금②", sheet.insurerShare);
    sum({29, 4}, {29, 5}, "감면액⑥", sheet.discount);
    sum({30, 4}, {30, 5}, "소  계③", sheet.uncoveredTotal);
    sum({31, 4}, {31, 5}, "지정진료료④", sheet.chosenDoctor);
    sum({32, 2}, {33, 2}, "본인부담총액(1+3+4)", sheet.toCollect);
    sum({32, 3}, {33, 3}, "보험자부담액②", sheet.insurerShare);
    sum({32, 4}, {33, 4}, "중간납부액⑤", sheet.paid);
    sum({32, 5}, {33, 5}, "수납금액(1+3+4+5-6)", sheet.rest);
    sum({35, 2}, {35, 3}, "영 수 액", sheet.received);
    form.label({35, 4}, "납부확인");
    form.text({35, 5}, {});
}

PaperForm BillSheet::form(const QString &whose) const
{
    PaperForm form({36, 42, 32, 42});
    form.title({2, 2, 4}, billTitle + whose);
    addHead(form, *this);
    addItems(form, *this);
    addSums(form, *this);
    return form;
}

Printout BillSheet::bothCopies() const
{
    Printout page = formPrintout(billTitle, Copies::WithSupplier);
    QStringList whose{"(공급자용)", "(공급받는자용)"}; // on this form the clinic's comes first
    drawCopies(page, Copies::WithSupplier, [&](const QString &) { return form(whose.takeFirst()); });
    return page;
}

PaperForm simpleReceiptForm()
{
    PaperForm form({120});
    form.title({1, 2}, "영수증");
    form.note({2, 2}, "(공급받는자용)", Qt::AlignHCenter);
    return form;
}

// ---- on the pre-printed form

// Into the gaps between 년, 월 and 일, and then the number of days.
static QString spacedPeriod(const QString &period)
{
    const QDate from = QDate::fromString(period.section('~', 0, 0), Qt::ISODate),
                to = QDate::fromString(period.section('~', 1), Qt::ISODate);
    const QString spaced = "yy    MM    dd";
    return from.toString(spaced) + QString(7, ' ') + to.toString(spaced) + QString(8, ' ') +
           QString::number(from.isValid() && to.isValid() ? from.daysTo(to) + 1 : 0);
}

Printout BillSheet::onPrintedForm() const
{
    const int secondCopy = 84;
    const double size = 11;
    Printout page(billTitle, true, {279.4, 381}); // continuous paper, 15 inches wide
    const auto write = [&](int line, int column, const QString &text, double points) {
        if (text.isEmpty()) return;
        for (const int copy : {0, secondCopy}) page.write(column + copy, line, text, points);
    };
    const auto text = [&](int line, int column, const QString &words) { write(line, column, words, size); };
    const auto amount = [&](int line, int column, qint64 won) {
        if (won) text(line, column, amountText(won).rightJustified(11));
    };

    write(0, 23, "퇴  원", 18);
    text(3, 3, department);
    text(3, 29, chtNo);
    text(3, 51, name);
    text(4, 3, room);
    text(4, 30, spacedPeriod(period));

    static const std::pair<int, int> items[] = {{7, Consultation},   {8, BillRow::Stay}, {10, Drugs},
                                                {11, Injections},    {12, Materials},    {13, Anaesthesia},
                                                {14, Physiotherapy}, {16, Treatment},    {17, Transfusion},
                                                {19, Tests},         {20, Imaging}};
    for (const auto &[line, row] : items) amount(line, 5, covered[row]);
    amount(23, 5, total);

    for (int i = 0; i < 12; ++i) {
        text(7 + i, 18, uncovered[First + i].name);
        amount(7 + i, 27, uncovered[First + i].amount);
    }
    if (discount > 0) {
        text(19, 18, "감면액");
        amount(19, 27, discount);
    }
    amount(21, 27, uncoveredTotal);
    amount(23, 27, total + uncoveredTotal);

    amount(8, 57, insurerShare);
    amount(10, 57, patientShare);
    amount(12, 57, uncoveredTotal);
    amount(14, 57, toCollect);
    amount(16, 57, paid);
    amount(18, 57, (rest + (rest > 0 ? 50 : 0)) / 100 * 100);

    const QString today = Clock::today().toString("yyyy        MM        dd");
    text(21, 45, today);
    text(22, 49, clinic);
    page.write(83, 28, today, size);
    return page;
}
