#include "visit/prints/prescriptionpaper.h"

#include "foundation/codes.h"
#include "foundation/records/person.h"
#include "foundation/records/roll.h"
#include "foundation/settings.h"
#include "foundation/texts.h"
#include "platform/devices/printers.h"
#include "visit/prints/prescriptionform.h"
#include "visit/saving/prescription.h"

using Line = PrescriptionPaper::Line;

QString diagnosisCode(const Class_Asks &claim, int number)
{
    return number <= int(claim.Diseases.size()) ? classifiedCode(claim.Diseases[number - 1].Rec_DisCode)
                                                : QString();
}

PrescriptionPaper PrescriptionPaper::ofClinic(const Class_Setup &clinic)
{
    PrescriptionPaper paper;
    paper.institutionCode = clinic.Setup(Setting::InstitutionCode);
    paper.institution = clinic.Setup(Setting::ClinicName);
    paper.telephone = clinic.Setup(Setting::Telephone);
    paper.fax = clinic.Setup(Setting::Fax);
    paper.email = clinic.Setup(Setting::Email);
    paper.doctor = clinic.Setup(Setting::DoctorName);
    paper.licence = clinic.Setup(Setting::LicenceNumber);
    return paper;
}

PrescriptionPaper PrescriptionPaper::of(const Prescription &prescription, const Class_Asks &claim,
                                        const Class_Person &patient)
{
    PrescriptionPaper paper = ofClinic(Settings::current());
    paper.ymd = prescription.ymd;
    paper.visitYmd = claim.Rec_Ymd;
    paper.number = prescriptionNumberText(prescription.number);
    paper.insuranceKind = ::insuranceKind(claim.Rec_NaeWon_Bun);
    if (isOn(Setting::SlipDepartment))
        paper.department = Setup(Setting::Department).mid(3) + ' ' + Room::name(optionNumber(Setting::Room));
    paper.patient = nameOnPaper(patient, claim.Rec_Nm);
    paper.residentNumber = claim.Rec_JuMin;
    if (prescription.showsDiagnoses) paper.diagnoses = {diagnosisCode(claim, 1), diagnosisCode(claim, 2)};
    paper.validDays = prescription.validDays;
    paper.notes = prescription.pharmacyNote;
    for (const PrescriptionItem &item : prescription.items)
        if (item.outside || !isOn(Setting::PrescribeOutsideShotsOnly))
            paper.lines += {item.claimCode, item.name,      item.dose,    item.times,        item.order.days,
                            item.usage,     item.injection, item.outside, item.maySubstitute};
    paper.showsSubstitution = !isOn(Setting::NoSubstitutionColumn);
    return paper;
}

QString PrescriptionPaper::issueDate() const
{
    return wording == Chart ? dashedYmd(ymd).replace('-', '/') : ymd;
}

QString PrescriptionPaper::insuranceText() const
{
    static const QStringList kinds{"(1)의료보험   ", "(2)의료보호   ", "(3)산재보험   ", "(4)자동차보험 "};
    return kinds.value(insuranceKind - 1, "(5)기타       ");
}

QString PrescriptionPaper::note() const
{
    return notes.trimmed() == "조제시 참고사항" ? QString() : notes.trimmed().remove('\r');
}

static QList<Line> those(QList<Line> lines, const std::function<bool(const Line &)> &which)
{
    lines.removeIf(std::not_fn(which));
    return lines;
}

QList<Line> PrescriptionPaper::drugs() const
{
    return those(lines, [](const Line &line) { return line.outside && !line.injection; });
}

QList<Line> PrescriptionPaper::injections() const { return those(lines, &Line::injection); }

QString nameOnPaper(const Class_Person &patient, const QString &stored)
{
    return patient.Rec_Name->startsWith(stored) ? patient.Rec_Name.text() : stored;
}

// ---- as text

QStringList inCells(const QString &text, int cellBytes)
{
    QStringList cells;
    for (QString rest : text.split('\n', Qt::SkipEmptyParts))
        while (!rest.isEmpty()) {
            QString part = wholeLeft(rest, cellBytes);
            if (part != rest && part.lastIndexOf(' ') > 0) part.truncate(part.lastIndexOf(' '));
            cells += part;
            rest = rest.mid(part.size()).trimmed();
        }
    return cells;
}

static void writeHead(Roll &roll, const PrescriptionPaper &paper)
{
    roll.redAndLarge("처방전 " + dashedYmd(paper.visitYmd).replace('-', '.'));
    roll.rule();
    roll.line((paper.wording == PrescriptionPaper::Chart ? paper.insuranceText() : " ") +
              "요양기관번호:" + paper.institutionCode);
    roll.line("교부연월일 및 번호: " + paper.displayNumber());
    roll.rule();
    roll.line("환자의   성    명: " + paper.patient);
    roll.line("         주민번호: " + dashedId(paper.residentNumber));
    roll.line("의료기관 명    칭: " + paper.institution);
    if (!paper.department.isEmpty()) roll.line(QString(19, ' ') + paper.department);
    roll.line("         전화번호: " + paper.telephone);
    roll.line("         팩스번호: " + paper.fax);
    roll.line("         E-Mail  : " + paper.email);
    roll.rule();
    if (!paper.diagnoses.isEmpty())
        roll.line("질 병 분 류 기 호: " + paper.diagnoses[0] + " , " + paper.diagnoses.value(1));
    roll.line("처방의료인의 성명: " + paper.doctor);
    roll.line("면   허   종   별: 의사  면허번호: " + paper.licence);
}

static void writeLines(Roll &roll, const QString &title, const QList<Line> &lines)
{
    roll.rule();
    roll.line(title);
    roll.rule();
    for (const Line &line : lines) {
        const QString numbers = rightIn(' ' + QString::number(line.dose), 6) + ' ' +
                                rightIn(QString::number(line.times), 4) + ' ' +
                                rightIn(QString::number(line.days), 4);
        const int nameBytes = Roll::width - int(numbers.size());
        const QStringList name = inCells(line.name, nameBytes);
        roll.line(leftIn(name.value(0), nameBytes) + numbers);
        for (const QString &rest : name.mid(1)) roll.line(rest);
        if (!line.usage.isEmpty()) roll.line(" -> " + line.usage);
    }
}

static void writeFoot(Roll &roll, const PrescriptionPaper &paper)
{
    if (!paper.note().isEmpty()) {
        roll.line("    " + QString(27, '-'));
        roll.line("[조제시 참고사항] " + paper.note().replace('\n', "\r\n"));
    }
    roll.rule();
    roll.line(QString("사용기간: 교부일부터 (%1)일간").arg(paper.validDays));
    roll.redAndLarge("사용기간내에 약국에");
    roll.redAndLarge("제출하여야 합니다.");
    roll.rule();
    roll.large("   의약품 조제내역");
    roll.rule();
    for (const char *text :
         {"조제기관 명    칭:", "         약사성명:", " 조제량(조제일수):      ", " 조  제  년 월 일:"})
        roll.line(text);
    roll.rule();
    roll.line(" 처방의 변경,수정,확인,대체시 그내용 등");
    roll.rule();
    roll.feed(6);
    roll.rule();
}

QByteArray prescriptionText(const PrescriptionPaper &paper, int copies, int feed)
{
    const QList<Line> outside = those(paper.injections(), &Line::outside),
                      inHouse = those(paper.injections(), std::not_fn(&Line::outside));
    Roll roll;
    for (int copy = 1; copy <= copies; ++copy) {
        writeHead(roll, paper);
        writeLines(roll, "처방의약품의 명칭       투약량 횟수 일수", paper.drugs());
        if (!outside.isEmpty()) writeLines(roll, "     주사제 처방내역 (원외조제)", outside);
        if (!inHouse.isEmpty()) writeLines(roll, "     주사제 처방내역 (원내조제)", inHouse);
        writeFoot(roll, paper);
        roll.cut();
    }
    roll.feed(feed);
    return roll.text();
}

void printPrescription(const PrescriptionPaper &paper, PortChoice printer, int copies, int feed)
{
    if (printer.isNone()) return;
    const bool isEmpty = paper.drugs().isEmpty() && paper.injections().isEmpty();
    if (isEmpty && paper.wording == PrescriptionPaper::Chart) return;
    if (printer.isPos()) return printRaw(printer.port(), prescriptionText(paper, copies, feed));
    if (const auto form = clinicsPrescriptionForm()) print(prescriptionPages(paper, *form, copies));
}
