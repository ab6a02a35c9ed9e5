#include "visit/prints/prescriptionform.h"

#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/paths.h"

using Line = PrescriptionPaper::Line;

namespace Row
{
enum {
    Top = 1,
    FirstDiagnosis = 8,
    FirstDrug = 13,
    InjectionTitle = 27,
    FirstInjection,
    LastInjection = 32,
    Period
};
}
namespace Column
{
enum { Name = 2, FirstOfDiagnosis, Dose = 10, Times, Days, Mark, Usage, Barcode = Mark, Copy = Usage };
}

// ---- the built-in forms

static const char *const bothForms = R"(origin 10 12
columns 0 13 6 6 6 6 6 19 20 13 14 13 15 53
rows 14 24 7 6 6 6 6 7 7 5 5 5 6.2 6.2 6.2 6.2 6.2 6.2 6.2 6.2 6.2 6.2 6.2 6.2 6.2 6.2 6.2 6.2 6.2 6.2 6.2 6.2 6.2 7 7 7 7 7
cell 1 13, picture 38 |
cell 1 14, size 8, right |
cell 3 2, join 12 1 |
cell 3 14, size 9 |
cell 4 6, join 4 1, border LTRB |
cell 4 13, join 2 1, border LTRB |
cell 5 13, join 2 1, border LTRB |
cell 6 13, join 2 1, border LTRB |
cell 7 13, join 2 1, border LTRB |
cell 5 7, join 3 1, border LTRB |
cell 6 7, join 3 1, border LTR |
cell 7 7, join 3 1, border LRB |
cell 9 14, border LTRB |
cell 33 14, size 8, border LTRB |)";

static const char *const blankForm = R"(cell 2 8, join 5 1, size 22, bold, center |     처     방     전
cell 3 2, join 12 1 |(1)의료보험 (2)의료보호 (3)산재보험 (4)자동차보험 (5)기타( )
cell 4 2, join 4 1, size 9, center, border LTRB |교부연월일 및 번호
cell 4 10, size 9, center, border LTR |의
cell 5 10, size 9, center, border LR |료
cell 6 10, size 9, center, border LR |기
cell 7 10, size 9, center, border LRB |관
cell 4 11, join 2 1, size 9, border LTRB |  명    칭
cell 5 11, join 2 1, size 9, border LTRB |  전화번호
cell 6 11, join 2 1, size 9, border LTRB |  팩스번호
cell 7 11, join 2 1, size 9, border LTRB | e-mail주소
cell 5 2, border L |
cell 6 2, size 9, center, border L |환 자
cell 7 2, border L |
cell 5 3, join 4 1, size 9, border LTRB | 성    명
cell 6 3, join 4 1, size 9, border LTR | 주민등록
cell 7 3, join 4 1, size 9, border LRB | 번    호
cell 8 2, size 9, center, border LTR |질병분
cell 9 2, size 9, center, border LRB |류기호
cell 8 8, size 9, center, border LTR |처방의료인
cell 9 8, size 9, center, border LRB |의 성명
cell 8 9, join 4 1, border T |
cell 9 9, border B |
cell 9 10, join 3 1, size 8, right, border B |(서명 또는 날인)
cell 8 13, size 9, center, border LTRB |면허종별
cell 8 14, border LTRB | 의사
cell 9 13, size 9, center, border LTRB |면허번호
cell 10 2, join 13 1, size 8, border LTRB | ※ 환자의 요구가 있는때에는 질병분류기호를 기재하지 아니합니다.
cell 11 2, join 1 2, border L |
cell 11 3, join 7 2, size 9 |    처방의약품의 명칭
cell 11 10, size 8, center, border L |1회
cell 12 10, size 8, center, border L |투약량
cell 11 11, size 8, center, border L |1일
cell 12 11, size 8, center, border L |투여횟수
cell 11 12, size 8, center, border L |총 투약
cell 12 12, size 8, center, border L |일수
cell 11 13, size 8, center, border L |대체
cell 12 13, size 8, center, border L |가부
cell 11 14, size 8, center, border LR |  용      법
cell 12 14, size 8, center, border LR | 매식 (전,간,후)    시  분  복용
cell 27 2, join 4 1, border L |
cell 27 6, join 7 1, size 9 |주사제 처방내역  (원내조제□, 원외조제□)
cell 27 13, size 9, center, border L |구 분
cell 27 14, size 9, center, border LR |조제시 참고사항
cell 33 2, size 8, center, border LTRB |사용기간
cell 33 3, join 7 1, size 9, border LTRB | 교부일부터(  )일간
cell 33 10, join 4 1, size 8, border LTRB | 사용기간내에 약국에 제출하여야 합니다.
cell 34 2, join 6 1, border LB |
cell 34 8, join 6 1, bold, center, border B |     의 약 품  조 제 내 역
cell 34 14, border RB |
cell 35 2, border L |
cell 36 2, size 9, center, border L |조 제
cell 37 2, size 9, center, border L |내 역
cell 38 2, border LB |
cell 35 3, join 5 1, size 9, border LTRB | 조제기관의 명칭
cell 36 3, join 5 1, size 9, border LTRB | 조  제  약  사
cell 37 3, join 5 1, size 9, border LTRB | 조제량(조제일수)
cell 38 3, join 5 1, size 9, border LTRB | 조 제 년 월 일
cell 35 8, join 5 1, border B |
cell 36 8, join 5 1, size 9, border B |  성  명
cell 37 8, join 5 1, border B |
cell 38 8, join 5 1, border B |
cell 35 13, join 2 1, size 9, border LTRB |  처방의 변경.수정.확인.대체시 그 내용 등
cell 36 13, join 2 3, border LTRB |)";

static const char *const prePrintedForm = R"(cell 3 2, join 12 1, fixed |
cell 8 10, join 3 1 |
cell 33 8, center |)";

// The pre-printed form has no title over its injections, and so a row more.
static int lastDrugRow(PrescriptionForm form)
{
    return Row::InjectionTitle - (form == PrescriptionForm::Blank ? 1 : 0);
}

static FormGrid builtIn(PrescriptionForm form)
{
    const bool blank = form == PrescriptionForm::Blank;
    FormGrid grid = FormGrid::fromLines(QString(bothForms).split('\n') +
                                        QString(blank ? blankForm : prePrintedForm).split('\n'));
    const FormGrid::Cell box{.style = {.size = 9, .place = Qt::AlignCenter}, .borders = FormGrid::Box};
    for (int row = Row::FirstDiagnosis; row <= Row::FirstDiagnosis + 1; ++row)
        for (int place = 0; place < 5; ++place) grid.at(row, Column::FirstOfDiagnosis + place) = box;
    for (int row = Row::FirstDrug; row <= Row::LastInjection; ++row) {
        if (row > lastDrugRow(form) && row < Row::FirstInjection) continue;
        grid.at(row, Column::Name) = {
            .style = {.size = 9}, .columns = Column::Dose - Column::Name, .borders = FormGrid::Box};
        for (int column = Column::Dose; column <= Column::Mark; ++column) grid.at(row, column) = box;
        grid.at(row, Column::Usage) = {.style = {.size = 8}, .borders = FormGrid::Box};
    }
    if (!blank)
        for (FormGrid::Cell &cell : grid.cells) cell.borders = 0;
    return grid;
}

// ---- the clinic's

std::optional<PrescriptionForm> clinicsPrescriptionForm()
{
    const QString &choice = Setup(Setting::PrescriptionForm);
    if (choice.startsWith('2')) return {};
    return choice.startsWith('1') ? PrescriptionForm::PrePrinted : PrescriptionForm::Blank;
}

static QString fileOf(PrescriptionForm form)
{
    return Paths::inProgram(form == PrescriptionForm::Blank ? "ss_tab\\처방전백지.ss3"
                                                            : "ss_tab\\처방전.ss3");
}

FormGrid emptyPrescriptionForm(PrescriptionForm form) { return FormGrid::load(fileOf(form), builtIn(form)); }

QString savePrescriptionForm(PrescriptionForm form)
{
    emptyPrescriptionForm(form).save(fileOf(form));
    return fileOf(form);
}

// ---- filling it

static const int noteBytes = 48, usageBytes = 54; // that a cell holds

static void fillBlankHead(FormGrid &grid, const PrescriptionPaper &paper)
{
    grid.at(3, 2).text = ' ' + paper.insuranceText();
    grid.at(3, 14).text = "요양기관번호: " + paper.institutionCode;
    grid.at(4, 6).text = ' ' + paper.displayNumber();
    grid.at(5, 7).text = ' ' + paper.patient;
    grid.at(6, 7).text = ' ' + paper.residentNumber.left(6) + " -";
    grid.at(7, 7).text = ' ' + paper.residentNumber.mid(6);
    grid.at(8, 9).text = ' ' + paper.doctor;
    grid.at(9, 14).text = " 제 " + paper.licence + " 호";
    grid.at(Row::Period, 3).text = QString(" 교부일부터 (%1)일간").arg(paper.validDays);
}

static void fillPrePrintedHead(FormGrid &grid, const PrescriptionPaper &paper)
{
    static const QList<int> underItsLabel{0, 12, 24, 35};
    grid.at(3, 2).text =
        QString(underItsLabel.value(paper.insuranceKind - 1, 49), ' ') + paper.insuranceText();
    grid.at(3, 14).text = QString(12, ' ') + paper.institutionCode;
    grid.at(4, 6).text = ' ' + paper.issueDate();
    grid.at(5, 7).text = ' ' + paper.number + " 호";
    grid.at(6, 7).text = ' ' + paper.patient;
    grid.at(7, 7).text = ' ' + paper.residentNumber.left(6) + " -" + paper.residentNumber.mid(6);
    grid.at(8, 10).text = ' ' + paper.doctor;
    grid.at(9, 14).text = QString(8, ' ') + paper.licence;
    grid.at(Row::Period, 8).text = QString::number(paper.validDays);
}

static FormGrid withHead(const PrescriptionPaper &paper, PrescriptionForm form)
{
    FormGrid grid = emptyPrescriptionForm(form);
    (form == PrescriptionForm::Blank ? fillBlankHead : fillPrePrintedHead)(grid, paper);
    grid.at(4, 13).text =
        ' ' + paper.institution + (paper.department.isEmpty() ? "" : "-") + paper.department;
    grid.at(5, 13).text = ' ' + paper.telephone;
    grid.at(6, 13).text = ' ' + paper.fax;
    grid.at(7, 13).text = ' ' + paper.email;
    for (int i = 0; i < 2; ++i) {
        const QString code = paper.diagnoses.value(i).remove('.');
        for (int place = 0; place < 4; ++place)
            grid.at(Row::FirstDiagnosis + i, Column::FirstOfDiagnosis + place).text = code.mid(place, 1);
    }
    return grid;
}

static QString markOf(const Line &line, const PrescriptionPaper &paper)
{
    if (line.injection) return line.outside ? "원외" : "원내";
    if (!paper.showsSubstitution) return {};
    return line.maySubstitute ? "가능" : paper.wording == PrescriptionPaper::Chart ? "불가" : "";
}

// Takes as many of the lines as the rows hold. A long usage fills further rows, on the page of its drug.
static void fillRows(FormGrid &grid, int first, int last, QList<Line> &lines, const PrescriptionPaper &paper)
{
    const bool chart = paper.wording == PrescriptionPaper::Chart;
    const QString before = chart ? " " : "";
    for (int row = first; row <= last && !lines.isEmpty(); ++row) {
        QStringList usage = inCells(lines.first().usage, usageBytes);
        if (row > first && row + usage.size() - 1 > last) return;
        const Line line = lines.takeFirst();
        grid.at(row, Column::Name).text =
            before + (line.code + ' ').leftJustified(chart ? 10 : 0) + line.name;
        grid.at(row, Column::Dose).text = before + QString::number(line.dose);
        grid.at(row, Column::Times).text = before + QString::number(line.times);
        grid.at(row, Column::Days).text = before + QString::number(line.days);
        if (const QString mark = markOf(line, paper); !mark.isEmpty())
            grid.at(row, Column::Mark).text = before + mark;
        if (!usage.isEmpty()) grid.at(row, Column::Usage).text = " -> " + usage.takeFirst();
        while (!usage.isEmpty() && row < last)
            grid.at(++row, Column::Usage).text = "    " + usage.takeFirst();
    }
}

static QList<FormGrid> filledPages(const PrescriptionPaper &paper, PrescriptionForm form)
{
    const FormGrid head = withHead(paper, form);
    QList<Line> drugs = paper.drugs(), injections = paper.injections();
    QStringList notes = inCells(paper.note(), noteBytes);
    QList<QImage> barcodes = paper.barcodes;
    QList<FormGrid> pages;
    do {
        FormGrid &page = pages.emplace_back(head);
        fillRows(page, Row::FirstDrug, lastDrugRow(form), drugs, paper);
        fillRows(page, Row::FirstInjection, Row::LastInjection, injections, paper);
        for (int row = Row::FirstInjection; row <= Row::Period && !notes.isEmpty(); ++row)
            if (page.text(row, Column::Usage) == head.text(row, Column::Usage))
                page.at(row, Column::Usage).text = notes.takeFirst();
        if (!barcodes.isEmpty()) page.at(Row::Top, Column::Barcode).picture = barcodes.takeFirst();
    } while (!drugs.isEmpty() || !injections.isEmpty() || !notes.isEmpty() || !barcodes.isEmpty());
    return pages;
}

Printout prescriptionPages(const PrescriptionPaper &paper, PrescriptionForm form, std::optional<int> copies)
{
    static const QStringList whose{"(약국제출용)", "(환자보관용)", "(병원보관용)"};
    QList<FormGrid> pages = filledPages(paper, form);
    Printout printout("처방전", false, pages[0].paper);
    for (int i = 0; i < copies.value_or(1) * pages.size(); ++i) {
        if (i > 0) printout.newPage();
        FormGrid &page = pages[i % pages.size()];
        if (copies) page.at(Row::Top, Column::Copy).text = whose.value(i / pages.size());
        page.draw(printout);
    }
    return printout;
}
