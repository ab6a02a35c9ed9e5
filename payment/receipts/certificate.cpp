#include "payment/receipts/certificate.h"

#include "foundation/records/roll.h"
#include "foundation/settings.h"
#include "foundation/texts.h"
#include "payment/receipts/receipt.h"
#include "platform/bytetext.h"
#include "platform/clock.h"

// A visit that was billed in full although it is insured got the insurer's part back.
static bool wasPaidBack(const PaymentRow &row)
{
    if (row.isRefunded) return true;
    if (row.isGeneral() || row.isDeposit || !row.billed) return false;
    const Takings &takings = row.takings;
    const auto isAbout = [&](double won) { return std::abs(double(takings.received) - won) < 99; };
    const double whole = double(takings.total + takings.uncovered);
    const double uninsured = whole * leadingNumber(Setup(Setting::UninsuredPercent)) / 100;
    return isAbout(whole) || isAbout(uninsured);
}

// Of a deposit, what was paid back too.
static bool isAttested(const PaymentRow &row)
{
    return row.isDeposit ? row.takings.received != 0 : row.paid > 0;
}

Certificate::Line certificateLine(const PaymentRow &row)
{
    const Takings &takings = row.takings;
    Certificate::Line line{dashedYmd(row.ymd), row.isInpatient() ? "입원" : "외래"};
    if (!isAttested(row)) return line;
    const bool paidBack = wasPaidBack(row);
    line.insurer = row.isGeneral() ? 0 : takings.claim();
    line.total = paidBack        ? takings.total + takings.uncovered + row.paid - row.billed
                 : row.isDeposit ? takings.received
                                 : line.insurer + row.paid;
    line.patient = line.deductible = line.total - line.insurer;
    line.tone = row.isGeneral()     ? Tone::Warning
                : paidBack          ? Tone::Hold
                : row.isInpatient() ? Tone::Past
                                    : Tone::Plain;
    return line;
}

void Certificate::add(const PaymentRow &row)
{
    if (!isAttested(row)) return;
    lines += certificateLine(row);
    sums.total += lines.last().total;
    sums.insurer += lines.last().insurer;
    sums.patient += lines.last().patient;
    sums.deductible += lines.last().deductible;
}

void Certificate::sumDeductible()
{
    sums.deductible = 0;
    for (const Line &line : lines) sums.deductible += line.deductible;
}

// ---- the form

static void addHead(PaperForm &form, Certificate &certificate, const QString &corner)
{
    form.note({2, 6, 2}, corner, Qt::AlignRight);
    form.title({4, 2, 6}, "진료비 납입 확인서");
    form.label({6, 2}, "환자성명");
    form.entry({6, 3, 2}, certificate.name);
    form.label({6, 5}, "주민등록번호");
    form.entry({6, 6, 2}, certificate.residentNumber);
    static const char *const titles[][2] = {
        {"진료일자", "(진료기간)"}, {"구분", "(입원,외래)"}, {"총액", ""},
        {"보험자 부담액", ""},      {"환자 부담액", ""},     {"소득공제", "대상액"}};
    int column = 2;
    for (const auto &[upper, lower] : titles) {
        form.box({7, column, 1, 2});
        form.label({7, column, 1, *lower ? 1 : 2}, upper);
        if (*lower) form.label({8, column}, lower);
        ++column;
    }
}

static void addFoot(PaperForm &form, int row, const Certificate::Line &sums)
{
    form.label({row, 2, 2}, "계");
    int column = 4;
    for (const qint64 won : {sums.total, sums.insurer, sums.patient, sums.deductible})
        form.amount({row, column++}, won);

    const Issuer issuer = Issuer::ofSettings(56);
    form.label({row + 1, 2}, "사업자등록번호");
    form.text({row + 1, 3, 2}, issuer.businessNumber, Qt::AlignLeft);
    form.label({row + 1, 5}, "상   호");
    form.text({row + 1, 6, 2}, issuer.name, Qt::AlignLeft);
    form.label({row + 2, 2, 1, 2}, "사업장소재지");
    form.box({row + 2, 3, 3, 2});
    form.text({row + 2, 3, 3}, issuer.address, Qt::AlignLeft);
    form.text({row + 3, 3, 3}, issuer.addressRest, Qt::AlignLeft);
    form.label({row + 2, 6, 1, 2}, "성   명");
    form.text({row + 2, 7, 1, 2}, issuer.director, Qt::AlignLeft);
    form.text({row + 4, 2, 6}, Clock::today().toString("yyyy 년    MM 월    dd 일"));
    row += 5;
    for (const char *note :
         {"", "※ 이 납입확인서는 소득세법상 의료비 공제신청에 사용할 수  있습니다.",
          "주 : 소득세법시행령 제110조 제2항에 따라 환자부담액중 미용ㆍ성형수술을 위한 비용 및",
          "      건강증진을 위한 의약품 구입비용은 소득공제 대상액에 포함되지 않습니다."})
        form.note({row++, 2, 6}, note);
}

// So many of its lines; it gets empty ones where it has too few.
static PaperForm formOf(Certificate &certificate, qsizetype first, qsizetype count, const QString &corner)
{
    certificate.lines.resize(std::max(certificate.lines.size(), first + count));
    PaperForm form({28, 22, 26, 27, 26, 26});
    addHead(form, certificate, corner);
    int row = 9;
    for (qsizetype i = first; i < first + count; ++i, ++row) {
        Certificate::Line &line = certificate.lines[i];
        form.entry({row, 2}, line.day);
        form.entry({row, 3}, line.kind);
        form.entry({row, 4}, line.total);
        form.entry({row, 5}, line.insurer, line.day.isEmpty() ? "" : "0");
        form.entry({row, 6}, line.patient);
        form.entry({row, 7}, line.deductible);
        form.setTone(row, line.tone);
    }
    addFoot(form, row, certificate.sums);
    return form;
}

PaperForm certificateForm(Certificate &certificate)
{
    return formOf(certificate, 0, std::max<qsizetype>(14, certificate.lines.size()),
                  "ChtNo:" + certificate.chtNo);
}

Printout certificatePages(Certificate certificate)
{
    const qsizetype linesOnPage = 31;
    const qsizetype pages =
        std::max<qsizetype>(1, (certificate.lines.size() + linesOnPage - 1) / linesOnPage);
    Printout printout = formPrintout("진료비 납입 확인서", Copies::Patient);
    for (qsizetype page = 0; page < pages; ++page) {
        if (page) printout.newPage();
        const QString corner = pages > 1 ? QString("%1/%2").arg(page + 1).arg(pages) : QString();
        drawCopies(printout, Copies::Patient, [&](const QString &) {
            return formOf(certificate, page * linesOnPage, linesOnPage, corner);
        });
    }
    return printout;
}

// ---- for the receipt printer

static QString amountsText(const Certificate::Line &line)
{
    QString text;
    for (const qint64 won : {line.total, line.insurer, line.patient, line.deductible})
        text += rightIn(won ? QString::number(won) : QString(), 10);
    return text;
}

static void addFoot(Roll &roll, const Certificate::Line &sums)
{
    const Issuer issuer = Issuer::ofSettings(Roll::width);
    const QString address = "[소재지 : " + Issuer::addressOfSettings() + ']';
    roll.rule();
    roll.line("소계 [총액] [보험자][환자부담][소득공제]");
    roll.rule();
    roll.line(amountsText(sums));
    roll.doubleRule();
    roll.line("[사업자등록번호 : " + issuer.businessNumber + ']');
    roll.line("[사 업 자 상 호 : " + issuer.name + ']');
    roll.line(LeftBytes(address, Roll::width));
    roll.line(MidBytesPad(address, Roll::width + 1, 0));
    roll.line("[대표자명 : " + issuer.director + " (인)]");
    roll.line("[발행일자 : " + Clock::today().toString(Qt::ISODate) + ']');
    roll.doubleRule();
    roll.line("※이 납압확인서는 소득세법상 의료비 공제");
    roll.line("신청에 사용할 수 있습니다.");
    roll.rule();
    for (const char *note :
         {"주:소득세법시행령 제110조제2항에 따라 환", "자부담액중 미용.성형수술을 위한 비용 및",
          "건강증진을 위한 의약품 구입비용은 소득공", "제 대상액에 포함되지 않습니다."})
        roll.line(note);
    roll.doubleRule();
}

QByteArray certificateText(const Certificate &certificate)
{
    Roll roll;
    roll.doubleRule();
    roll.line("           진료비 납입 확인서");
    roll.rule();
    roll.line(QString("[성명:%1][주민번호:%2]").arg(certificate.name, certificate.residentNumber));
    roll.doubleRule();
    roll.line("[진료일자/진료기간]     [구분/입원,외래]");
    roll.line("[총    액]  [보험자][환자부담][소득공제]");
    roll.rule();
    for (const Certificate::Line &line : certificate.lines) {
        if (line.day.isEmpty()) break;
        roll.line(QString("[%1]            [%2]").arg(line.day, line.kind));
        roll.line(amountsText(line));
    }
    if (!certificate.lines.value(0).day.isEmpty()) addFoot(roll, certificate.sums);
    return roll.cutOff();
}
