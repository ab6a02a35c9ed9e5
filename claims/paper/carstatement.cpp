#include "claims/paper/carstatement.h"

#include "claims/paper/formpage.h"
#include "foundation/texts.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/devices/printers.h"
#include "platform/failure.h"
#include "platform/prompts.h"

#include <QHash>

// ---- the two forms

namespace
{
// The lines on which the head's fields stand. Their columns are the same on both forms.
struct CarForm {
    int patient, residentNumber, address;
    int diagnoses; // the first of four
    int director, period, unfilled;
    QString periodJoint;
};
const CarForm inpatientForm{11, 12, 14, 15, 17, 18, 18, "    "};
const CarForm outpatientForm{9, 11, 12, 14, 15, 16, 17, " ~ "};

constexpr int firstLine = 23, lastLine = 80, places = lastLine - firstLine + 1;

// Category and line. Deliveries have none of their own, and are added to the isolation room.
// clang-format off
const std::pair<int, int> categoryLines[] = {
    {2, 23}, {3, 24}, {4, 26}, {5, 27}, {6, 29}, {7, 30}, {8, 32}, {9, 33}, {10, 35}, {11, 35}, {12, 36}, {13, 38},
    {14, 39}, {15, 41}, {16, 42}, {17, 44}, {18, 45}, {19, 47}, {20, 48}, {21, 51}, {22, 53}, {23, 54}, {24, 56},
    {25, 57}, {26, 59}, {27, 60}, {28, 62}, {29, 63}, {30, 65}, {31, 66}, {32, 68}, {33, 74}, {34, 69}, {35, 71}};
// clang-format on

struct CarItem {
    QString text;
    QString unitPrice = {}, dose = {}, days = {}, amount = {};
};
} // namespace

static bool isInpatient(const StoredStatement &statement)
{
    return ClaimClass::isInpatient(statement.row.ClaimClassCode);
}

// ---- the head

static void putDiagnoses(FormPage &page, const StoredStatement &statement, const CarForm &form)
{
    const Class_ChtDisease &diagnoses = statement.diagnoses;
    for (int n = 1; n <= 4; ++n) {
        page.left(form.diagnoses + n - 1, 1, 19,
                  diagnoses.Rec_Codes(n)->isEmpty() ? QString() : diagnoses.Rec_Nm(n).text());
        page.left(form.diagnoses + n - 1, 21, 8, diagnoses.Rec_Codes(n));
    }
    for (int n = 1; n <= 4; ++n) {
        if (diagnoses.Rec_Codes(n)->isEmpty()) continue;
        const Department own(diagnoses.Rec_Kwa(n));
        page.left(n <= 2 ? form.address : form.diagnoses, n % 2 ? 45 : 57, 7,
                  own ? QString::asprintf("%02d", own.code()) : statement.setup->Setup(Setting::Department));
    }
}

static void putVisits(FormPage &page, const QStringList &visits)
{
    page.right(18, 1, 10, QString::number(visits.size()));
    for (int day = 1; day <= 31; ++day)
        if (std::ranges::any_of(visits, [day](const QString &ymd) { return ymd.right(2).toInt() == day; }))
            page.put(18, dayColumn(22, day), "0");
}

static void putHead(FormPage &page, const StoredStatement &statement)
{
    const CarForm &form = isInpatient(statement) ? inpatientForm : outpatientForm;
    const Class_Setup &setup = *statement.setup;
    const ClaimStay stay = statement.row.stay.value_or(ClaimStay());
    page.left(8, 6, 23, stay.Officenm);
    page.left(form.patient, 6, 23, statement.row.name);
    page.left(form.patient, 75, 22, setup.Setup(Setting::ClinicName));
    page.left(form.residentNumber, 6, 23, statement.row.residentNumber);
    page.left(form.residentNumber, 75, 22, setup.Setup(Setting::SecondClinicLine));
    putDiagnoses(page, statement, form);
    if (isInpatient(statement)) {
        const auto date = [](const QString &ymd) { return QDate::fromString(ymd, "yyyyMMdd"); };
        page.put(17, stay.outil == stay.ChoEndil ? 54 : 40, "0"); // discharged, or staying on
        page.right(20, 3, 3, QString::number(date(stay.ChoStartil).daysTo(date(stay.ChoEndil)) + 1));
    } else {
        putVisits(page, statement.row.visits);
    }
    page.left(form.address, 72, 25, setup.Setup(Setting::Address1));
    page.left(form.director, 72, 25, setup.Setup(Setting::DoctorName));
    page.left(form.period, 39, 25, dashedYmd(stay.ChoStartil) + form.periodJoint + dashedYmd(stay.ChoEndil));
    page.put(form.unfilled, 94, "0");
    page.put(82, 3, dashedYmd(Clock::ymd()));
}

// ---- the categories

// Only the consultations at the top of the statement count. First visits are AA1, return visits AA2.
static qint64 consultations(const QList<ClaimLine> &lines, const QString &kind)
{
    static const QStringList fees{"00010", "00050", "04010", "04050"};
    double count = 0;
    for (const ClaimLine &line : lines.mid(0, 9))
        if (line.claimCode.startsWith(kind, Qt::CaseInsensitive) && fees.contains(line.claimCode.mid(3)))
            count += line.days;
    return qRound64(count);
}

static QHash<int, ClaimRecord::Category> categoriesByLine(const ClaimRecord &claim)
{
    QHash<int, ClaimRecord::Category> lines;
    for (const auto &[category, line] : categoryLines) {
        lines[line].He += claim.categories[category].He;
        lines[line].I += claim.categories[category].I;
        lines[line].II += claim.categories[category].II;
    }
    lines[23].II = consultations(claim.lines, "AA1");
    lines[24].II = consultations(claim.lines, "AA2");
    lines[72] = {0, claim.categories[60].I, claim.categories[60].II};
    lines[75] = {0, claim.So1, claim.So2};
    lines[77] = {0, claim.Ga, claim.PGa};
    lines[78] = {0, 0, qRound64(claim.amounts.Tot)};
    return lines;
}

// ---- the lines

static QList<CarItem> itemsOf(const StoredStatement &statement)
{
    static const QHash<QString, QString> headings{{"02", "2. 입원료"},
                                                  {"03", "3. 투약 및 처방전료"},
                                                  {"10", "10. 방사선진단 및 치료료"},
                                                  {"C", "10. 방사선진단 및 치료료"},
                                                  {"11", "11. 기  타"},
                                                  {"M", "11. 기  타"},
                                                  {"12", "12. 식  대"},
                                                  {"MO", "13. < 추가메모 >"},
                                                  {"MA", "13. < 추가메모 >"}};
    const auto decimals = [](double number) { return number ? decimalText(number) : QString(); };
    QList<ClaimLine> lines = statement.claim.lines;
    if (!isInpatient(statement)) // what the pharmacy gave out
        lines.removeIf(
            [](const ClaimLine &line) { return line.hang == "03" && line.mok == "03" && !line.unitPrice; });

    QList<CarItem> items;
    qint64 sum = 0;
    for (qsizetype i = 0; i < lines.size(); ++i) {
        const ClaimLine &line = lines[i];
        if (i == 0 || lines[i - 1].hang != line.hang) {
            items += {headings.value(line.hang.trimmed(), usualHeading(line.hang))};
            sum = 0;
        }
        items += {line.name, wholeOrBlank(line.unitPrice), decimals(leadingNumber(line.dose)),
                  decimals(line.days), wholeOrBlank(line.amount)};
        sum += line.amount;
        if (sum > 0 && (i + 1 == lines.size() || lines[i + 1].hang != line.hang))
            items += {.text = QString(30, '-') + "소계", .amount = wholeOrBlank(sum)};
    }
    return items;
}

QByteArray composeCarStatement(const StoredStatement &statement, int serial)
{
    const QList<CarItem> items = itemsOf(statement);
    const auto categories = categoriesByLine(statement.claim);
    const int count = qMax(1, int(items.size() + places - 1) / places);
    QByteArray pages;
    for (int number = 1; number <= count; ++number) {
        FormPage page;
        putHead(page, statement);
        for (int line = firstLine; line <= lastLine; ++line) {
            const ClaimRecord::Category category =
                number == 1 ? categories.value(line) : ClaimRecord::Category();
            const CarItem item = items.value((number - 1) * places + line - firstLine);
            page.right(line, 1, 5, wholeOrBlank(category.He));
            page.right(line, 8, 8,
                       line == lastLine ? pageLabel(serial, number, count) : wholeOrBlank(category.I));
            page.right(line, 18, 9, wholeOrBlank(category.II));
            page.left(line, 30, 36, item.text);
            page.right(line, 67, 7, item.unitPrice);
            page.right(line, 74, 7, item.dose);
            page.right(line, 81, 8, item.days);
            page.right(line, 89, 8, item.amount);
        }
        pages += page.bytes(int(leadingNumber(statement.setup->Setup(Setting::StatementMargin))));
    }
    return pages;
}

void PrintStatementText(const StoredStatement &statement, int serial)
{
    try {
        printRaw(statementPort, composeCarStatement(statement, serial));
    } catch (const Failure &) {
        tell(printerCheck, {}, Sign::Warning);
    }
}
