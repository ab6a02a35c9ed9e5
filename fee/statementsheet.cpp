#include "fee/statementsheet.h"

#include "foundation/codes.h"
#include "platform/rounding.h"

#include <algorithm>
#include <numeric>
#include <tuple>

StatementSheet::StatementSheet()
    : lines({{"항", 38},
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
             {"Sw", 30, Sheet::Number}})
{
}

void StatementSheet::show(const PricedStatement &priced, int insuranceClass)
{
    const bool accident =
        insuranceClass == InsuranceClass::AccidentOut || insuranceClass == InsuranceClass::AccidentIn;
    sums.beginFill();
    sums.clear();
    if (accident)
        showAccidentSums(priced);
    else
        showSums(priced);
    sums.endFill();
    lines.beginFill();
    showLines(priced);
    lines.endFill();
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
void StatementSheet::showSums(const PricedStatement &priced)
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
            const CategoryTotal &total = priced.Categories[category];
            const float procedures = category > 6 ? total.II : 0; // before that it counts visits at night
            if (total.I == 0 && procedures == 0) continue;
            const int row = addRow(sums, title, group.names[i], total.I, procedures);
            if (total.He > 0) sums.setNumber(row, 3, total.He);
            title.clear();
        }
    }
    QString title = "비급여";
    for (int i = 1; i <= 17; ++i) {
        if (priced.Rec_NaeBiKubYou[i] == 0) continue;
        sums.setTone(addRow(sums, title, uncovered[i - 1], priced.Rec_NaeBiKubYou[i], 0), Tone::Warning);
        title.clear();
    }

    const FeeTotals &totals = priced.Totals;
    const int first = addRow(sums, "소    계", "", totals.So1, totals.So2);
    addRow(sums, "가 산 율", QString("%1%").arg(totals.Ga * 100.0, 0, 'g', 4), 0, totals.PGa);
    const int total = addRow(sums, "총 진 료 비", "", 0, totals.Tot);
    addRow(sums, "본인 일부 부담금", "", 0, totals.Bu);
    if (totals.Jang > 0) addRow(sums, "장애인기금", "", 0, totals.Jang);
    const int last = addRow(sums, "청 구 액", "", 0, totals.Cho);
    for (int row = first; row <= last; ++row) sums.setFill(row, Fill::Head);
    sums.setBold(total, true);
}

// ---- the claim form for industrial accidents

// Two columns of amounts in whole won, with subtotals between them.
void StatementSheet::showAccidentSums(const PricedStatement &priced)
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
            const CategoryTotal &total = priced.Categories[i];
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
    const double procedures = sum(right, 0), surcharge = priced.Totals.accidentSurcharge();
    right += {procedures, surcharge, procedures + surcharge, priced.Totals.Tot};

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

// What the pharmacy supplies first, then by their place in the statement.
void StatementSheet::showLines(const PricedStatement &priced)
{
    std::vector<const AskLine *> sorted;
    for (const AskLine &line : priced.Lines) sorted.push_back(&line);
    const auto place = [](const AskLine *line) {
        return std::make_tuple(line->Rec_NaeTt1.text(), line->Rec_NaeHang.text(), line->Rec_NaeMok.text(),
                               int(line->Rec_NaeIII), line->Rec_NaeYCode.text());
    };
    std::stable_sort(sorted.begin(), sorted.end(),
                     [&](const AskLine *a, const AskLine *b) { return place(a) < place(b); });

    lines.clear();
    lines.setRows(int(sorted.size()));
    for (int row = 1; row <= lines.rows(); ++row) {
        const AskLine &line = *sorted[row - 1];
        const bool uncovered = line.Rec_NaeHang == "NO", prescribed = line.Rec_NaeTt1 == "1";
        lines.setRowMark(row, uncovered ? "비급" : prescribed ? "원외" : "");
        if (uncovered) lines.setTone(row, Tone::Warning);
        lines.setText(row, 1, line.Rec_NaeHang);
        lines.setText(row, 2, line.Rec_NaeMok);
        lines.setText(row, 5, line.Rec_NaeYCode);
        lines.setText(row, 6, line.Rec_NaeMCode);
        lines.setText(row, 7, line.Rec_NaeMem);
        if (line.Rec_NaeHang == "MO") continue;
        lines.setNumber(row, 3, line.Rec_NaeGu);
        lines.setNumber(row, 4, line.Rec_NaeIII);
        lines.setNumber(row, 8, line.Rec_NaeDanGa);
        lines.setNumber(row, 9, line.Rec_NaeTot);
        lines.setNumber(row, 10, line.Rec_NaeDay);
        lines.setNumber(row, 11, line.Rec_NaePrice);
        if (line.Rec_NaeSuTak != 0) lines.setNumber(row, 12, line.Rec_NaeSuTak);
        if (line.Rec_NaeTn2 != 0) lines.setNumber(row, 13, line.Rec_NaeTn2);
    }
}
