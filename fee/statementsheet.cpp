#include "fee/statementsheet.h"

#include "foundation/codes.h"
#include "foundation/texts.h"
#include "platform/rounding.h"

#include <algorithm>
#include <numeric>
#include <tuple>

ShownStatement::ShownStatement(const PricedStatement &priced, int insuranceClass)
    : isAccident(insuranceClass == InsuranceClass::AccidentOut ||
                 insuranceClass == InsuranceClass::AccidentIn)
{
    for (int i = 1; i <= Class_Asks::categories; ++i)
        categories[i] = {priced.Categories[i].He, priced.Categories[i].I, priced.Categories[i].II};
    std::ranges::copy(priced.Rec_NaeBiKubYou, uncovered.begin());
    const FeeTotals &sum = priced.Totals;
    const double surcharge = isAccident ? sum.accidentSurcharge() : sum.PGa;
    totals = {sum.So1, sum.So2, sum.Ga * 100.0, surcharge, sum.Tot, sum.Bu, sum.Jang, sum.Cho};

    for (const AskLine &line : priced.Lines)
        lines +=
            {line.Rec_NaeHang,  line.Rec_NaeMok,   line.Rec_NaeGu,         line.Rec_NaeIII, line.Rec_NaeYCode,
             line.Rec_NaeMCode, line.Rec_NaeMem,   line.Rec_NaeDanGa,      line.Rec_NaeTot, line.Rec_NaeDay,
             line.Rec_NaePrice, line.Rec_NaeSuTak, line.Rec_NaeTt1 == "1", line.Rec_NaeTn2};
    // What the pharmacy supplies first, then by their place in the statement.
    std::ranges::stable_sort(lines, {}, [](const Line &line) {
        return std::tuple(line.hang != "MO", !line.isPrescribed, line.hang, line.mok, line.iii,
                          line.claimCode);
    });
}

void StatementSheet::show(const ShownStatement &shown)
{
    for (Sheet *sheet : {&head, &sums, &lines}) {
        sheet->beginFill();
        sheet->clear();
    }
    showHead(shown);
    shown.isAccident ? showAccidentSums(shown) : showSums(shown);
    shown.accidentHead ? showAccidentLines(shown) : showLines(shown);
    for (Sheet *sheet : {&head, &sums, &lines}) sheet->endFill();
}

// Amounts of categories, in two columns; the label only once for rows of one group.
static int addRow(Sheet &sheet, const QString &group, const QString &name, double first, double second)
{
    const int row = sheet.rows() + 1;
    sheet.setRows(row);
    sheet.setText(row, 1, group);
    sheet.setText(row, 2, name);
    if (first != 0) sheet.setNumber(row, 4, roundHalfUp(first));
    if (second != 0) sheet.setNumber(row, 5, roundHalfUp(second));
    return row;
}

// ---- the ordinary claim form

// What the visit has, and the totals below it.
void StatementSheet::showSums(const ShownStatement &shown)
{
    static const struct {
        const char *group;
        int first; // category
        QStringList names;
    } groups[] = {
        {"01.진찰료", 2, {"초진", "재진", "응급의료", "회송료", "기타"}},
        {"02.입원료", 7, {"일반", "내,소,정", "집중치료", "격리병실", "분만관련", "무균치료", "기타"}},
        {"03.투약 및 처방전료", 14, {"내복", "외용", "처방전"}},
        {"04.주사료", 17, {"피하근육", "정맥내", "수액제", "기타", "특정재료"}},
        {"05.마    취    료", 22, {""}},
        {"06.이  학  요  법", 23, {""}},
        {"07.정  신  요  법", 24, {""}},
        {"08.처치 및 수술료", 25, {"처치", "수술", "수혈", "캐스트"}},
        {"09.검사료", 29, {"기능내시", "기타검사"}},
        {"10.방사선진단및 치료료", 31, {"진단", "치료"}},
        {"11.급  여  식  대", 33, {""}},
        {"C .CT", 34, {""}},
        {"M .MRI", 35, {""}},
        {"22.지정진료료", 44, {""}},
        {"23.보조기장착", 37, {""}},
        {"24.확인수수료", 39, {""}},
        {"25.안치료", 43, {""}},
        {"26.이송료", 45, {""}},
        {"27.보열교정료", 42, {""}},
        {"기타", 60, {""}},
        {"비급여", 36, {""}},
    };
    static const char *const uncovered[] = {
        "진찰,입원", "투약,주사,마취", "재활,신경요법", "처치,수술,수혈", "검사",       "방사선,CT,MRI",
        "식대",      "안치료",         "보조기장착",    "병실차액",       "지정진료료", "보철,교정료",
        "전화료",    "제증명료",       "초음파",        "재료대",         "기타"};

    sums.setColumns({{"구", 150},
                     {"분", 110, Sheet::Text, false, true},
                     {"횟수", 44, Sheet::Number},
                     {"재료대", 80, Sheet::Amount},
                     {"행위대", 80, Sheet::Amount}});
    for (const auto &group : groups) {
        QString title = group.group;
        for (int i = 0; i < group.names.size(); ++i) {
            const int category = group.first + i;
            const auto &total = shown.categories[category];
            const double procedures = category > StatementCategory::OtherConsultation ? total.II : 0;
            if (total.I == 0 && procedures == 0) continue;
            const int row = addRow(sums, title, group.names[i], total.I, procedures);
            if (total.He > 0) sums.setNumber(row, 3, total.He);
            if (total.atNight) sums.setText(row, 5, QString("야간 %1회").arg(total.atNight));
            title.clear();
        }
    }
    QString title = "비급여";
    for (int i = 1; i <= 17; ++i) {
        if (shown.uncovered[i] == 0) continue;
        sums.setTone(addRow(sums, title, uncovered[i - 1], shown.uncovered[i], 0), Tone::Warning);
        title.clear();
    }

    const auto &totals = shown.totals;
    const int first = addRow(sums, "소    계", "", totals.So1, totals.So2);
    addRow(sums, "가 산 율", QString("%1%").arg(totals.Ga, 0, 'g', 4), 0, totals.PGa);
    const int total = addRow(sums, "총 진 료 비", "", 0, totals.Tot);
    addRow(sums, "본인 일부 부담금", "", 0, totals.Bu);
    if (totals.Jang > 0) addRow(sums, "장애인기금", "", 0, totals.Jang);
    const int last = addRow(sums, "청 구 액", "", 0, totals.Cho);
    for (int row = first; row <= last; ++row) sums.setFill(row, Fill::Head);
    sums.setBold(total, true);
}

// ---- the claim form for industrial accidents

static QString formDate(const QString &ymd)
{
    if (ymd.size() != 8) return "    년   월   일";
    return QString("%1년 %2월 %3일").arg(ymd.left(4), ymd.mid(4, 2), ymd.right(2));
}

// Labels with their values, one or two in a row.
static QList<QStringList> accidentHeadRows(const AccidentHead &form)
{
    const QString days = QString::number(form.days) + "일";
    QList<QStringList> rows{
        {"1)의료기관명칭", form.clinic, "2)의료기관분류기호", form.clinicCode},
        {"3)소 재 지", form.address},
        {"4)성       명", form.name, "5)사업체명", form.employer},
        {"6)주민등록번호", dashedId(form.residentNumber), "7)요양승인일자", formDate(form.approved)},
        {"8)재해발생일자", formDate(form.injured), "10)진료개시일자", formDate(form.firstTreated)},
        {"9)진 료 기 간", formDate(form.from) + " ~ " + formDate(form.to) + "   " + days + "간",
         "11)실진료 일수", (form.isInpatient ? "입원 " : "통원 ") + days},
        {"12)치료구분", QString::number(form.outcome) + "   [1)치유 2)사망 3)전원 4)중지 5)계속]"},
        {"13)상 병 부 위", form.injuredPart + "   [  1)두부  2)상지부  3)체간부  4)수족부  5)하지부  ]"},
    };
    const QStringList labels{"14)상 병 명 및", "    상 병 분 류", "    기      호"};
    for (int i = 0; i < labels.size(); ++i)
        rows += {labels[i], form.diagnoses.value(i, "-"), form.diagnoses.value(i + 3, "-")};
    return rows;
}

void StatementSheet::showHead(const ShownStatement &shown)
{
    // A visit's own window is too narrow for the form.
    head.setColumns(
        shown.accidentHead
            ? QList<Sheet::Column>{{"", 116}, {"", 220, Sheet::Text, false, true}, {"", 136}, {"", 130}}
            : QList<Sheet::Column>{{"", 200, Sheet::Text, false, true}});
    // The last text of a row takes the rest of it.
    const auto add = [this](const QStringList &texts) {
        const int row = head.rows() + 1, last = int(texts.size());
        head.setRows(row);
        for (int column = 1; column <= last; ++column) head.setText(row, column, texts[column - 1]);
        if (last < head.columns()) head.join(row, last, head.columns() - last + 1);
        return row;
    };
    for (const QString &note : shown.missing) head.setTone(add({note}), Tone::Warning);
    if (!shown.accidentHead) return;

    head.setBold(add({"(별지 제8호 서식)", "진  료  비  내  역  서"}), true);
    for (const QStringList &texts : accidentHeadRows(*shown.accidentHead)) {
        const int row = add(texts);
        head.setFill(row, 1, Fill::Head);
        if (texts.size() == head.columns()) head.setFill(row, 3, Fill::Head);
    }
}

// Two columns of amounts in whole won, with subtotals between them.
void StatementSheet::showAccidentSums(const ShownStatement &shown)
{
    static const char *const leftLabels[] = {
        "15)초 진 료",       "16)재 진 료",     "17)입 원 료", "18)소    계", "19)약    가",
        "20)식    대",       "21)보조기장착료", "22)재 료 대", "23)이 송 료", "24)혈액및혈액성분",
        "25)컴퓨터단층촬영", "26)확인수수료",   "27)기    타", "28)소    계", "29)=18)+19)+28)계"};
    static const char *const rightLabels[] = {"30)검 사 료",    "31)방사선진단및치료료",
                                              "32)처방,조제료", "33)주 사 료",
                                              "34)마 취 료",    "35)재활및물리치료료",
                                              "36)정신요법료",  "37)처치및수술료",
                                              "38)치  과",      "39)치과보철료",
                                              "40)기  타",      "41)소  계",
                                              "42)가산금액",    "43) 계",
                                              "44)총    계"};
    const auto categories = [&](int first, int last) {
        double won = 0;
        for (int i = first; i <= last; ++i) {
            const auto &total = shown.categories[i];
            won = roundHalfEven(won + total.I + (i > 3 ? total.II : 0));
        }
        return won;
    };
    QList<double> left, right;
    const auto sum = [](const QList<double> &amounts, int from) {
        return std::accumulate(amounts.begin() + from, amounts.end(), 0.);
    };
    for (int i = 1; i <= 3; ++i) left += categories(i, i);
    left += sum(left, 0);
    left += categories(4, 12);
    for (int i = 13; i <= 20; ++i) left += categories(i, i);
    left += sum(left, 5);
    left += left[3] + left[4] + left[13];

    for (int i = 21; i <= 31; ++i) right += categories(i, i);
    const double procedures = sum(right, 0), surcharge = shown.totals.PGa;
    right += {procedures, surcharge, procedures + surcharge, shown.totals.Tot};

    sums.setColumns({{"", 150, Sheet::Text, false, true},
                     {"청  구  액", 80, Sheet::Amount},
                     {"", 160},
                     {"청  구  액", 80, Sheet::Amount}});
    sums.setRows(15);
    for (int row = 1; row <= 15; ++row) {
        sums.setText(row, 1, leftLabels[row - 1]);
        sums.setText(row, 3, rightLabels[row - 1]);
        if (left[row - 1] != 0) sums.setNumber(row, 2, left[row - 1]);
        if (right[row - 1] != 0) sums.setNumber(row, 4, right[row - 1]);
    }
    sums.setBold(15, true);
}

// ---- lines

void StatementSheet::showLines(const ShownStatement &shown)
{
    enum { Hang = 1, Mok, Gu, Kind, ClaimCode, OrderCode, Name, Price, Dose, Days, Amount, SuTak, Uncovered };
    lines.setColumns({{"항", 38},
                      {"목", 30},
                      {"분", 30},
                      {"I", 24},
                      {"연합코드", 90},
                      {"코드", 80},
                      {"명칭", 220, Sheet::Text, false, true},
                      {"단가", 70, Sheet::Amount},
                      {"일투", 44, Sheet::Number},
                      {"총투", 44, Sheet::Number},
                      {"금액", 80, Sheet::Amount},
                      {"수탁", 40, Sheet::Number},
                      {"Sw", 30, Sheet::Number}});
    lines.setRows(int(shown.lines.size()));
    for (int row = 1; row <= lines.rows(); ++row) {
        const ShownStatement::Line &line = shown.lines[row - 1];
        const bool uncovered = line.hang == "NO";
        lines.setRowMark(row, uncovered ? "비급" : line.isPrescribed ? "원외" : "");
        if (uncovered) lines.setTone(row, Tone::Warning);
        lines.setText(row, Hang, line.hang);
        lines.setText(row, Mok, line.mok);
        lines.setText(row, ClaimCode, line.claimCode);
        lines.setText(row, OrderCode, line.orderCode);
        lines.setText(row, Name, line.name);
        if (line.hang == "MO") continue;
        lines.setNumber(row, Gu, line.gu);
        lines.setNumber(row, Kind, line.iii);
        lines.setNumber(row, Price, line.unitPrice);
        lines.setNumber(row, Dose, line.dose);
        lines.setNumber(row, Days, line.days);
        lines.setNumber(row, Amount, line.amount);
        if (line.suTak != 0) lines.setNumber(row, SuTak, line.suTak);
        lines.setText(row, Uncovered, line.mark);
        if (line.uncoveredMark != 0) lines.setNumber(row, Uncovered, line.uncoveredMark);
    }
}

void StatementSheet::showAccidentLines(const ShownStatement &shown)
{
    enum { ClaimCode = 1, Name, Period, Days, Unit, Dose, Price, Amount };
    lines.setColumns({{"분류번호", 90},
                      {"품명", 160, Sheet::Text, false, true},
                      {"기간", 116},
                      {"일수", 44, Sheet::Number},
                      {"단위", 40},
                      {"수량", 44, Sheet::Number},
                      {"단가", 70, Sheet::Amount},
                      {"금액", 84, Sheet::Amount}});
    lines.setRows(int(shown.lines.size()));
    for (int row = 1; row <= lines.rows(); ++row) {
        const ShownStatement::Line &line = shown.lines[row - 1];
        const bool fromPharmacy = line.hang == "19" && line.unitPrice == 0;
        lines.setRowMark(row, line.isPrescribed ? "원외" : "");
        lines.setText(row, ClaimCode, line.claimCode);
        lines.setText(row, Name, fromPharmacy ? "처방전-" + line.name : line.name);
        lines.setText(row, Period, line.period);
        if (line.hang == "MO") continue;
        lines.setNumber(row, Days, line.days);
        lines.setNumber(row, Dose, line.dose);
        lines.setNumber(row, Price, line.unitPrice);
        lines.setNumber(row, Amount, line.amount);
    }
}
