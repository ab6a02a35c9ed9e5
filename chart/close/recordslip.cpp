#include "chart/close/recordslip.h"

#include "chart/close/sliptext.h"
#include "foundation/codes.h"
#include "foundation/records/roll.h"
#include "foundation/records/usage.h"
#include "platform/bytetext.h"
#include "visit/prints/prescriptionpaper.h"

namespace
{
// What all layouts say.
struct SlipContent {
    SlipContent(const IssuedVisit &issued, SlipKind kind)
        : visit(issued.closing.visit), claim(issued.closing.claim),
          usageFirst(issued.choices.usageBeforeDays),
          dailyNumber(QString::number(issued.closing.row.Rec_Tn(Class_List::DailyNumber))),
          toTake(issued.closing.row.toTake()), owed(issued.owed)
    {
        for (const OrderLine &line : visit.orders.lines())
            if (line.isText()) symptoms += line.name.trimmed();
        for (int row = 1; row <= Diagnoses::most; ++row)
            if (const DiagnosisLine &line = visit.diagnoses.at(row); !line.code.isEmpty())
                diagnoses += ' ' + line.code + (namesDiagnoses ? ' ' + line.name : QString());
        for (const OrderLine &order : issued.orders.lines) {
            const bool leftOut =
                order.item.itemClass == ItemClass::Caution && isOn(Setting::SlipWithoutClass56);
            if (belongsOn(kind, order) && !leftOut) orders += order;
        }
        if (issued.prescription)
            prescriptionNumber =
                PrescriptionPaper::of(*issued.prescription, claim, visit.patient).displayNumber();
    }

    const Visit &visit;
    const Class_Asks &claim;
    const bool usageFirst;
    const QString dailyNumber;
    const qint64 toTake, owed;
    const bool namesDiagnoses = Setup(Setting::SlipDiagnosisNames).toUpper() == "YES",
               showsAmount = Setup(Setting::SlipAmount).toUpper() == "YES",
               showsSymptoms = !isOn(Setting::SlipWithoutSymptoms),
               showsDepartment = isOn(Setting::SlipDepartment);
    QStringList symptoms, diagnoses;
    QList<OrderLine> orders;
    QString prescriptionNumber;

    QString name() const { return nameOnPaper(visit.patient, claim.Rec_Nm); }
    QString patient() const { return claim.Rec_Code.text() + ' ' + name(); }
    QString insurer() const { return " 조합:" + claim.Rec_JoHap_Code.text(); }
    QString card() const { return " 증번:" + claim.Rec_BoHo_Sung.text(); }
    QString insured() const { return "피보:" + claim.Rec_Pnm.text(); }
    QString telephone() const { return " Tel:" + visit.patient.Rec_Tel.text(); }
    QString numberLine() const { return "원외처방전 교부번호 : " + prescriptionNumber; }
    QString symptomLines(const QString &end) const { return symptoms.join(end + QString(6, ' ')); }
    QString orderHeader(int blanks) const
    {
        return "처방 명칭" + QString(blanks, ' ') + (usageFirst ? "투여량 용법 일수" : "투여량 일수 용법");
    }
    QString amount(QChar won) const
    {
        return won + QString::number(toTake) +
               (owed > 0 ? QString("  미수금 : %1%2").arg(won).arg(owed) : QString());
    }

    // Of the two narrow layouts.
    QStringList narrowHead() const
    {
        return {patient(), "OrNo." + dailyNumber + " 주민번호:" + claim.Rec_JuMin.text(), insurer() + card(),
                insured() + telephone(), slipAgeLine(visit)};
    }
    SlipColumns narrowNumbers(const OrderLine &order, SlipColumns numbers = {}) const
    {
        numbers.add(QString::number(order.dose), 4).gap();
        return usageFirst ? numbers.add(leftIn(order.usage, 5)).gap().add(QString::number(order.days))
                          : numbers.add(QString::number(order.days), 2).gap().add(order.usage);
    }
};
} // namespace

static QString modifierOf(const OrderLine &order)
{
    return isOn(Setting::SlipModifiers)
               ? ExpandOrderModifier(order.usage, order.item.itemClass, order.item.receiptGroup)
               : QString();
}

// How many of the clinic's reasons to print it in red apply.
static int redMarks(const OrderLine &order)
{
    static const struct {
        Setting setting;
        int first, last;
    } marks[] = {{Setting::SlipMarksInjections, ItemClass::Injection, ItemClass::OtherInjection},
                 {Setting::SlipMarksLab, ItemClass::FunctionTest, ItemClass::OtherTest},
                 {Setting::SlipMarksXrays, ItemClass::XrayWithReading, ItemClass::Mri},
                 {Setting::SlipMarksProcedures, ItemClass::Physiotherapy, INT_MAX}};
    return int(std::ranges::count_if(marks, [&](const auto &mark) {
        return isOn(mark.setting) && order.item.itemClass >= mark.first && order.item.itemClass <= mark.last;
    }));
}

static int narrowFeed(const PrintChoices &choices) { return slipFeed() ? 5 + feedAfterCut(choices) : 10; }
static const int narrowWidth = 32, mostBytes = 72;
static const QString narrowRule(narrowWidth, '-'), narrowSignatureLine = "    " + QString(19, '-');

// ---- ESC/POS

static QByteArray escPosSlip(const IssuedVisit &issued, SlipKind kind)
{
    const auto command = [](char letter, int value) { return QString('\x1b') + letter + QChar(value); };
    const QString reset = "\x1b@", red = command('r', 1), black = command('r', 0),
                  tabTo21 = command('D', 21) + QChar(0) + '\t';
    const auto title = [&](const QString &words) {
        return red + command('!', 32) + words + black + '\n' + command('!', 0);
    };
    const SlipContent slip(issued, kind);

    QString text = reset + reset;
    if (slip.showsDepartment) text += title(slipDepartmentLine());
    text += title("진료기록" + slipDate(slip.visit)) + slip.narrowHead().join('\n') + '\n';
    if (slip.showsSymptoms) text += red + "증상) " + black + slip.symptomLines("\n") + '\n';
    text += red + "병명)" + black;
    for (const QString &diagnosis : slip.diagnoses) text += diagnosis + '\n';
    text += '\n' + red + slip.orderHeader(10) + black + '\n';
    for (const OrderLine &order : slip.orders) {
        const QStringList note = slipNote(order, narrowWidth);
        text += black + red.repeated(redMarks(order)) +
                (note.isEmpty() ? SlipColumns().after(order, 14) + tabTo21 + slip.narrowNumbers(order).text()
                                : note.join('\n')) +
                '\n' + black.repeated(redMarks(order));
        if (const QString modifier = modifierOf(order); !modifier.isEmpty()) text += modifier + '\n';
    }
    text += red + narrowRule + black + '\n' + reset;
    if (slip.showsAmount) text += slip.amount('#') + '\n';
    text += slipDoctor() + '\n' + (isOn(Setting::SlipTime) ? slipTime() : QString()) + '\n' +
            narrowSignatureLine + '\n';
    if (issued.prescription) text += slip.numberLine() + '\n';
    return toKorean(text + QString(narrowFeed(issued.choices), '\n'));
}

// ---- through the driver

Printout driverRecordSlip(const IssuedVisit &issued, SlipKind kind)
{
    const SlipContent slip(issued, kind);
    QStringList titles{"진료기록 " + slipDate(slip.visit)}, lines = slip.narrowHead();
    if (slip.showsDepartment) titles.prepend(slipDepartmentLine());
    if (slip.showsSymptoms)
        lines += slip.symptoms.isEmpty() ? QStringList{""} : ("증상) " + slip.symptomLines("\n")).split('\n');
    for (const QString &diagnosis : slip.diagnoses) lines += "병명)" + diagnosis;
    lines << QString() << slip.orderHeader(10);
    for (const OrderLine &order : slip.orders) {
        const QStringList note = slipNote(order, narrowWidth);
        lines += note.isEmpty() ? QStringList{slip.narrowNumbers(order, SlipColumns().gap()).after(order, 14)}
                                : note;
        if (const QString modifier = modifierOf(order); !modifier.isEmpty()) lines += modifier;
    }
    lines += narrowRule;
    if (slip.showsAmount) lines += slip.amount('#');
    lines << slipDoctor() + slipTime() << narrowSignatureLine << slip.numberLine();

    // What even narrow letters can't hold goes on below. The page is as long as the slip.
    QStringList fitting;
    for (const QString &line : lines)
        fitting += ByteLen(line) > mostBytes ? inCells(line, mostBytes) : QStringList{line};
    lines = fitting;
    const double width = 80, margin = 4, titleHeight = 6, lineHeight = 4;
    const double length =
        margin + titles.size() * titleHeight + (lines.size() + narrowFeed(issued.choices)) * lineHeight;
    Printout roll("진료기록", false, {width, length});
    double top = margin;
    const auto write = [&](const QString &text, double height, const TextStyle &style) {
        roll.text({margin, top, width - 2 * margin, height}, text, style);
        top += height;
    };
    if (slip.showsDepartment) write(titles.first(), titleHeight, {.size = 12, .fixed = true});
    write(titles.last(), titleHeight, {.size = 12, .fixed = true, .colour = qRgb(192, 0, 0)});
    for (const QString &line : lines) write(line, lineHeight, {.size = 9.25, .fixed = true});
    return roll;
}

// ---- with the codes of other receipt printers, or with none

static QByteArray wideSlip(const IssuedVisit &issued, SlipKind kind, bool withCodes)
{
    const SlipContent slip(issued, kind);
    const QString red = withCodes ? "\x13" : "", large = withCodes ? "\x0e" : "";
    Roll roll;
    if (slip.showsDepartment) roll.line(large + slipDepartmentLine());
    roll.line(red + large + "진료기록부 " + slipDate(slip.visit));
    roll.line(large + slip.patient());
    roll.line("OrNo." + slip.dailyNumber + (withCodes ? " 주민:" : " 주민번호:") +
              slip.claim.Rec_JuMin.text() + slip.insurer());
    roll.line(slip.insured() + slip.card() + slip.telephone());
    roll.line(slipAgeLine(slip.visit));
    if (slip.showsSymptoms) roll.write(red + "증상) ");
    if (slip.showsSymptoms && !slip.symptoms.isEmpty()) roll.line(slip.symptomLines("\r\n"));
    roll.line(red + "병명)" + slip.diagnoses.join(slip.namesDiagnoses ? "\r\n" : ""));
    roll.line(red + slip.orderHeader(15));
    for (const OrderLine &order : slip.orders) {
        SlipColumns numbers;
        numbers.gap().add(QString::number(order.dose), 5).gap();
        if (slip.usageFirst)
            numbers.add(leftIn(order.usage, withCodes ? 6 : 5), 6).add(QString::number(order.days));
        else
            numbers.add(QString::number(order.days), 3).gap().add(order.usage);
        const QStringList note = slipNote(order, Roll::width);
        roll.line(red.repeated(redMarks(order)) +
                  (note.isEmpty() ? numbers.after(order, 18) : note.join("\r\n")));
        if (const QString modifier = modifierOf(order); withCodes && !modifier.isEmpty())
            roll.line("    -> " + modifier);
    }
    roll.line(red + QString(Roll::width, '-'));
    if (slip.showsAmount) roll.line(slip.amount('\\'));
    roll.line(slipDoctor() + slipTime());
    roll.line(signatureLine);
    if (withCodes && issued.prescription) roll.line(slip.numberLine());
    withCodes ? endSlip(roll, issued.choices) : roll.feed(slipFeed() ? slipFeed() + 5 : 10);
    return roll.text();
}

QByteArray rollRecordSlip(const IssuedVisit &visit, SlipKind kind)
{
    return Setup(Setting::ReceiptPrinterModel).startsWith('1') ? escPosSlip(visit, kind)
                                                               : wideSlip(visit, kind, true);
}

QByteArray plainRecordSlip(const IssuedVisit &visit, SlipKind kind) { return wideSlip(visit, kind, false); }

// ---- as a page

namespace
{
// A text between two columns of characters.
struct Span {
    int from, to;
    QString text;
};
using PageLines = QList<QList<Span>>;
enum PageColumn {
    Margin = 2,
    Indent = 7,
    LeftEnd = 39,
    Code,
    Name = 47,
    Time = 60,
    Dose = 80,
    Second = 86,
    End = 97
};
} // namespace

static PageLines pageHead(const SlipContent &slip)
{
    const Class_Asks &claim = slip.claim;
    const int insurance = claim.Rec_NaeWon_Bun;
    QStringList lines{QString()};
    if (slip.showsDepartment) lines += slipDepartmentLine();
    lines += QString("No.%1  %2 %3%4 %5 %6 나이:%7")
                 .arg(claim.Rec_Code.text(), slip.name(), claim.Rec_JuMin.text(), slip.insurer(),
                      claim.Rec_Pnm.text(), claim.Rec_BoHo_Sung.text(), slipAge(slip.visit));
    lines += QString("진료일자: %1/  OrNo. %2 %3 %4 %5")
                 .arg(slipDate(slip.visit), slip.dailyNumber,
                      insurance == InsuranceClass::GeneralOut ? uninsuredOnSlips : QString::number(insurance))
                 .arg(int(claim.Rec_ChoJe_Bun))
                 .arg(int(claim.Rec_TukYe_Bun)) +
             slip.telephone();
    lines += QString(92, '=');
    PageLines head;
    for (const QString &line : lines) head += QList<Span>{{Margin, End, line}};
    return head;
}

static PageLines findingsColumn(const SlipContent &slip)
{
    PageLines lines;
    const auto add = [&](const QString &title, const QStringList &texts) {
        QStringList cells;
        for (const QString &text : texts) cells += inCells(text, LeftEnd - Indent);
        lines += QList<Span>{{Margin, Indent, title}, {Indent, LeftEnd, cells.value(0)}};
        for (const QString &text : cells.mid(1)) lines += QList<Span>{{Indent, LeftEnd, text}};
    };
    add("병명)", slip.diagnoses);
    if (slip.showsSymptoms) add("증상) ", slip.symptoms);
    return lines;
}

static PageLines ordersColumn(const SlipContent &slip)
{
    PageLines lines;
    const auto add = [&](const QString &code, const QString &name, const QString &dose, const QString &days,
                         const QString &usage) {
        const int third = slip.usageFirst ? 92 : 91;
        lines += QList<Span>{{Code, Name - 1, code},
                             {Name, Dose - 1, name},
                             {Dose, Second - 1, dose},
                             {Second, third - 1, slip.usageFirst ? usage : days},
                             {third, End, slip.usageFirst ? days : usage}};
    };
    add("처방)", {}, "수량", "일수", "용법");
    for (const OrderLine &order : slip.orders) {
        const QStringList note = slipNote(order, End - Code, Name - Code);
        for (const QString &line : note) lines += QList<Span>{{Code, End, line}};
        if (note.isEmpty())
            add(order.code, order.name, QString::number(order.dose), QString::number(order.days),
                order.usage);
        if (const QString modifier = modifierOf(order); !modifier.isEmpty())
            lines += QList<Span>{{Name, End, modifier}};
    }
    if (slip.showsAmount) lines += QList<Span>{{Code, End, slip.amount('#')}};
    lines += QList<Span>{{Code, Time, slipDoctor()}, {Time, End, slipTime()}};
    lines += QList<Span>{{Code, End, QString(27, '-')}};
    return lines;
}

Printout recordPage(const IssuedVisit &issued)
{
    const SlipContent slip(issued, SlipKind::All);
    const PageLines left = findingsColumn(slip), right = ordersColumn(slip);
    PageLines lines = pageHead(slip);
    for (int i = 0; i < std::max(left.size(), right.size()); ++i) lines += left.value(i) + right.value(i);
    if (issued.prescription) lines += QList<Span>{{Margin, End, slip.numberLine()}};

    const double margin = 6, pitch = 2, height = 5;
    const int linesOfPage = 56;
    Printout page("진료기록");
    for (int i = 0; i < lines.size(); ++i) {
        if (i > 0 && i % linesOfPage == 0) page.newPage();
        for (const Span &span : lines[i])
            page.text({margin + pitch * span.from, margin + height * (i % linesOfPage),
                       pitch * (span.to - span.from) - 0.3, height},
                      span.text, {.size = 11, .fixed = span.to != LeftEnd});
    }
    return page;
}
