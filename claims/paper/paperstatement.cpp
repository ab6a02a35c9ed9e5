#include "claims/paper/paperstatement.h"

#include "claims/files/claimfolder.h"
#include "claims/paper/formpage.h"
#include "fee/month/claimrecord.h"
#include "fee/month/workingcopies.h"
#include "foundation/records/masters.h"
#include "foundation/records/roll.h"
#include "platform/bytetext.h"
#include "platform/devices/printers.h"

#include <QHash>

// ---- the two forms

namespace
{
struct PaperForm {
    int aidShift;     // medical aid has a form of its own, whose lines stand so much higher
    int head;         // the line of the insurer's code
    int clinicName;   // line
    int body;         // the first of the 33 places
    int continued;    // the same on further pages
    int aidContinued; // and on those of medical aid
    int unfilled;     // a box for which the clinic has no figure; the totals follow, a line apart
    int subtotalI;    // column
    QString ward;     // as the form spells it
    int gaps[3];      // in a diagnosis line before special code, date and days
    int outcomes[5];  // blanks before the mark: 1 to 3 stand in the second line, 4 and the rest in the fourth
    QList<std::pair<int, int>> categories; // line and category
};

// clang-format off
const PaperForm inpatientForm{
    .aidShift = 0, .head = 9, .clinicName = 15, .body = 27, .continued = 29, .aidContinued = 27, .unfilled = 61,
    .subtotalI = 16, .ward = "2. 입원료", .gaps = {2, 3, 2}, .outcomes = {3, 8, 13, 3, 8},
    .categories = {{28, 2}, {30, 3}, {31, 5}, {32, 7}, {34, 8}, {35, 9}, {36, 10}, {37, 11}, {38, 13}, {41, 14},
                   {42, 15}, {43, 16}, {44, 17}, {45, 18}, {46, 19}, {47, 20}, {48, 21}, {49, 22}, {50, 23},
                   {51, 24}, {52, 25}, {53, 27}, {54, 28}, {55, 29}, {56, 31}, {57, 32}, {58, 33}, {59, 34}}};
const PaperForm outpatientForm{
    .aidShift = 2, .head = 11, .clinicName = 15, .body = 31, .continued = 31, .aidContinued = 29, .unfilled = 63,
    .subtotalI = 15, .ward = "2. 임원료", .gaps = {1, 2, 5}, .outcomes = {7, 12, 16, 7, 12},
    .categories = {{31, 2}, {33, 3}, {35, 4}, {37, 14}, {39, 15}, {40, 16}, {42, 17}, {44, 18}, {45, 19},
                   {47, 20}, {48, 21}, {49, 22}, {51, 23}, {53, 24}, {54, 25}, {55, 27}, {56, 28}, {57, 29},
                   {58, 31}, {59, 32}, {60, 33}, {61, 34}}};
// clang-format on

constexpr int places = 33;
} // namespace

static QString blanks(int count) { return QString(count, ' '); }
static QString lastIn(const QString &text, int width) { return rightIn(text, width).right(width); }

// ---- the lines

static QString lineText(const LoadedLine &line)
{
    if (line.hang == "MO") return cutBytes(line.name, 60);
    const QString &code = line.claimCode;
    return leftIn(code.size() == 8 && code.endsWith("000") ? code.left(5) : code, 10) +
           leftIn(line.name, 22) + ' ' + lastIn(decimalText(line.unitPrice), 7) + ' ' +
           lastIn(decimalText(line.dose), 5) + ' ' + lastIn(decimalText(line.days), 5) + ' ' +
           lastIn(decimalText(line.amount), 7);
}

// Each section with its heading, its lines and its subtotal.
static QStringList elementsOf(const QList<LoadedLine> &lines, const PaperForm &form)
{
    static const QHash<QString, QString> headings{{"03", "3. 투약및 처방전료"},
                                                  {"10", "10. 방사선진단및 치료료"},
                                                  {"C", "C. CT."},
                                                  {"M", "M. MRI."},
                                                  {"MO", "11. < 추가메모 >"}};
    QStringList elements;
    double sum = 0;
    for (qsizetype i = 0; i < lines.size(); ++i) {
        const QString &hang = lines[i].hang;
        const QString heading = hang == "02" ? form.ward : headings.value(hang, usualHeading(hang));
        if ((i == 0 || lines[i - 1].hang != hang) && !heading.isEmpty()) elements += heading;
        elements += lineText(lines[i]);
        if (hang != "MO") sum += lines[i].amount;
        if (i + 1 < lines.size() ? lines[i + 1].hang != hang : sum != 0)
            elements += blanks(3) + leftIn("---------------------소계", 47) +
                        lastIn(decimalText(std::exchange(sum, 0)), 8);
    }
    return elements;
}

// ---- a statement

// One letter into each box.
static QString spread(const QString &text)
{
    QString boxes;
    for (const QChar letter : text) boxes.append(' ').append(letter);
    return boxes;
}

// The form has the code's point printed on it.
static QString spreadCode(QString code)
{
    code.remove('.');
    return blanks(1) + leftIn(spread(code.left(3)).mid(1) + "  " + code.mid(3), 9);
}

namespace
{
class PaperStatement
{
public:
    PaperStatement(const LoadedStatement &statement, const QString &insurerName, const PaperClaim &claim)
        : statement_(statement), head_(statement.head), insurerName_(insurerName), claim_(claim),
          form_(statement.isInpatient() ? inpatientForm : outpatientForm),
          shift_(statement.isAid() ? form_.aidShift : 0)
    {
    }

    QByteArray pages() const
    {
        const QStringList elements = elementsOf(statement_.lines, form_);
        const int count = qMax(1, int(elements.size() + places - 1) / places);
        QByteArray pages;
        for (int number = 1; number <= count; ++number) {
            FormPage page;
            putHead(page);
            int line = statement_.isAid() ? form_.aidContinued : form_.continued;
            if (number == 1) {
                statement_.isInpatient() ? putStay(page) : putVisits(page);
                putCategories(page);
                putTotals(page);
                line = form_.body - shift_;
            }
            for (const QString &element : elements.mid((number - 1) * places, places))
                page.put(line++, 35, element);
            const int foot = statement_.isAid() ? 79 : form_.unfilled + 14;
            page.put(foot, 5, pageLabel(statement_.serial, number, count));
            page.put(foot + 2, 20, head_.Rec_Code.text() + insurerLabel());
            pages += page.bytes();
        }
        return pages;
    }

private:
    int stayDays() const { return int(leadingNumber(head_.Rec_StayDays)); }

    int careDays() const
    {
        if (statement_.isInpatient()) return qMax(stayDays(), statement_.medicationDays(true));
        return statement_.treatmentDays(claim_.setup);
    }

    void putHead(FormPage &page) const
    {
        const Class_Setup &setup = claim_.setup;
        const bool isDeduction = claim_.isDeduction && !statement_.isInpatient();
        const auto insured = [&](const QString &text) { return isDeduction ? QString() : text; };
        const int top = form_.head - shift_;
        page.put(top, 13, insured(head_.Rec_Johap));
        page.wide(top, 75,
                  setup.Setup(isDeduction ? Setting::DeductionCode : Setting::InstitutionCode).left(10));
        page.left(top + 2, 13, 32, insured(insurerName_));
        page.put(top + 2, 45, statement_.isAid() ? QString::number(head_.Rec_Jong) : " ");
        page.put(top + 4, 13, head_.Rec_Pnm);
        page.put(top + 4, 45, insured(head_.Rec_Boho_Sung));
        page.wide(top + 5, 30, head_.Rec_Jumin->left(6) + " - " + head_.Rec_Jumin->mid(6));
        page.put(top + 6, 13, head_.Rec_Nm);
        page.put(form_.clinicName - shift_, 72, cutBytes(setup.Setup(Setting::ClinicName), 30));
        for (int n = 1; n <= 6; ++n) page.put(top + 8 + n, 1, diagnosisText(n) + outcomeMark(n));
    }

    QString diagnosisText(int n) const
    {
        const DiagnosisLine diagnosis = statement_.diagnoses.value(n - 1);
        const bool operated = diagnosis.surgery == 1 || (n == 1 && head_.Rec_ChoJe == 9);
        const QString department =
            diagnosis.department ? QString::asprintf("%02d", diagnosis.department.code()) : "";
        const QString text = leftIn(diagnosis.name, 50) + spreadCode(diagnosis.code) +
                             (operated ? " 9  " : "    ") + blanks(3) + leftIn(department, 2) + blanks(2) +
                             leftIn(diagnosis.cause, 4) + blanks(form_.gaps[0]) +
                             leftIn(diagnosis.specialCode, 4) + blanks(form_.gaps[1]);
        if (n > 1) return text + spread(leftIn(diagnosis.started.mid(2), 8));
        return text + spread(statement_.startDate(claim_.month).mid(2)) + blanks(form_.gaps[2]) +
               lastIn(QString::number(careDays()), 3);
    }

    // How the treatment of the main diagnosis ended is marked at the end of two of the diagnosis lines.
    QString outcomeMark(int n) const
    {
        const int given = statement_.diagnoses.value(0).outcome,
                  outcome = given >= 1 && given <= 4 ? given : 5;
        return n == (outcome <= 3 ? 2 : 4) ? blanks(form_.outcomes[outcome - 1]) + 'O' : QString();
    }

    void putStay(FormPage &page) const
    {
        page.put(24, 5, QString(" %1 ").arg(stayDays()));
        page.put(24, 38, "최초입원일:" + statement_.startDate(claim_.month));
    }

    void putVisits(FormPage &page) const
    {
        const QStringList given = head_.Rec_TuYak->split(',');
        page.put(27 - shift_, 5, QString(" %1 ").arg(statement_.visitDays.size()));
        for (int day = 1; day <= 31; ++day) {
            page.put(26 - shift_, dayColumn(18, day), wholeOrBlank(qMax(0, given.value(day - 1).toInt())));
            if (statement_.visitDays.contains(day)) page.put(27 - shift_, dayColumn(18, day), "O");
        }
    }

    void putCategories(FormPage &page) const
    {
        const auto above0 = [](double number) { return wholeOrBlank(qMax(0.0, number)); };
        for (const auto &[line, category] : form_.categories) {
            page.right(line - shift_, 9, 5, above0(head_.Rec_He(category)));
            page.right(line - shift_, 15, 8, above0(head_.Rec_I(category)));
            page.right(line - shift_, 24, 9, above0(head_.Rec_II(category)));
        }
    }

    void putTotals(FormPage &page) const
    {
        int line = form_.unfilled - shift_;
        page.right(line, 16, 10, "0");
        page.right(line += 2, 16, 10,
                   decimalText(head_.Rec_I(StatementCategory::Ct) + head_.Rec_II(StatementCategory::Ct)));
        page.right(line += 2, form_.subtotalI, 8, wholeOrBlank(head_.Rec_So(1)));
        page.right(line, 25, 8, wholeOrBlank(head_.Rec_So(2)));
        page.right(line += 2, 13, 8, QString::number(head_.Rec_Ga));
        page.right(line, 25, 8, wholeOrBlank(head_.Rec_PGa));
        const ClaimAmounts won = statement_.amounts();
        const QList<double> funds = statement_.isAid() ? QList{won.Jang, won.Dae} : QList<double>();
        for (const double amount : QList{won.Tot, won.Bu} + funds + QList{won.Cho})
            page.right(line += 2, 23, 10, wholeOrBlank(amount));
    }

    QString insurerLabel() const
    {
        static const QHash<int, QString> shares{{ShareKind::Percentage, "정율"},
                                                {ShareKind::PercentagePart, "율&액-율"},
                                                {ShareKind::FlatPart, "율&액-액"}};
        const QString label = ' ' + insurerKindName(ClaimClass::insurer(head_.Rec_JoHap_Bun)) + ' ';
        return statement_.isAid() || statement_.isInpatient()
                   ? label
                   : label + shares.value(head_.Rec_YulYek, "정액");
    }

    const LoadedStatement &statement_;
    const MasterHead &head_;
    const QString &insurerName_;
    const PaperClaim &claim_;
    const PaperForm &form_;
    const int shift_;
};
} // namespace

QByteArray composePaperStatement(const LoadedStatement &statement, const QString &insurerName,
                                 const PaperClaim &claim)
{
    return PaperStatement(statement, insurerName, claim).pages();
}

// ---- the run

static bool PrintPaperStatement(const QByteArray &pages)
{
    try {
        printRaw(statementPort, pages);
        return true;
    } catch (const Failure &) {
        return false;
    }
}

int RunPaperClaims(const PaperClaim &claim, int kind, const QList<ClaimRow> &claims, LongRun &run)
{
    const Database insurers(workingPath(claim.setup, "johap"));
    QByteArray outpatients;
    bool printerWorks = true; // once it failed it is left alone: each try may keep the clerk waiting
    int count = 0;
    forEachStatement(claim.setup, claim.month, kind, claims, run, [&](const LoadedStatement &statement) {
        const MasterHead &head = statement.head;
        const auto leaveOut = [&](const char *reason) {
            run.skip(unclaimedNote(statement.title(), reason, head.Rec_Cho));
        };
        if (head.Rec_JoHap_Bun == 18 || head.Rec_JoHap_Bun == 19) return leaveOut("서식이 없는 청구");
        Class_JoHap insurer;
        insurer.load(insurers, {head.Rec_Johap.text()});
        const QByteArray pages = composePaperStatement(statement, insurer.Rec_Name, claim);
        ++count;
        if (!statement.isInpatient())
            outpatients += pages;
        else if (!(printerWorks = printerWorks && PrintPaperStatement(pages)))
            leaveOut("출력되지 않음");
    });
    if (!outpatients.isEmpty()) writeClaimFile("c:", "we_prt.txt", outpatients);
    if (!printerWorks) throw Failure(printerCheck);
    return count;
}
