#include "claims/review/statementforms.h"

#include "fee/visitfacts.h"
#include "foundation/texts.h"
#include "platform/printing/formgrid.h"

#include <numeric>

namespace
{
// A page of a form, filled box by box.
class BoxedPage
{
public:
    using Box = FormGrid::Span;

    BoxedPage(const QList<double> &widths, const QList<double> &heights, double textSize)
        : textSize_(textSize)
    {
        grid_.widths = widths;
        grid_.heights = heights;
    }

    FormGrid::Cell &text(const Box &box, const QString &text, int place = Qt::AlignLeft)
    {
        FormGrid::Cell &cell = grid_.put(box, text, {.size = textSize_, .place = place | Qt::AlignVCenter});
        cell.borders = FormGrid::Box;
        return cell;
    }
    void label(const Box &box, const QString &words) { text(box, words, Qt::AlignHCenter); }
    void number(const Box &box, const QString &digits) { text(box, digits, Qt::AlignRight); }
    void title(const Box &box, const QString &words, double size)
    {
        FormGrid::Cell &cell = text(box, words, Qt::AlignHCenter);
        cell.style.size = size;
        cell.style.bold = true;
        cell.borders = 0;
    }

    // On the printout's last page, with a stronger line around these rows and the page's number below.
    void draw(Printout &printout, int firstRow, int lastRow) const
    {
        grid_.draw(printout);
        printout.box(grid_.rectOf(firstRow, 1) | grid_.rectOf(lastRow, int(grid_.widths.size())), 0.5);
        printout.text({0, printout.height() - 15, printout.width(), 5}, QString::number(printout.pages()),
                      {.size = 8, .place = Qt::AlignCenter});
    }

private:
    FormGrid grid_;
    const double textSize_;
};

QString unlessZero(qint64 amount) { return amount > 0 ? amountText(amount) : QString(); }

// ---- health insurance and medical aid

class StatementForm
{
public:
    explicit StatementForm(const StoredStatement &stored)
        : stored(stored), claim(stored.claim), last(claim.visits.back())
    {
    }
    Printout printout(const QString &number) const;

private:
    enum Column {
        Group = 1,
        Category = 3,
        Count = 5,
        AmountI,
        AmountII,
        Code,
        Name = 10,
        Price = 13,
        Dose,
        Days,
        Amount,
    };
    enum Row { Diagnoses = 8, Visits = 14, Titles, FirstLine, Totals = 50, SerialNumber = 59 };
    static constexpr int rowsOfLines = SerialNumber - FirstLine + 1;

    static BoxedPage emptyPage();
    QList<const ClaimLine *> lineRows() const;
    QList<int> medicationDays() const;
    qint64 scanTotal() const;
    void putPatient(BoxedPage &page) const;
    void putDiagnoses(BoxedPage &page) const;
    void putOutcome(BoxedPage &page) const;
    void putVisits(BoxedPage &page) const;
    void putCategories(BoxedPage &page, bool withAmounts) const;
    void putTotals(BoxedPage &page, bool withAmounts) const;
    static void putLines(BoxedPage &page, const QList<const ClaimLine *> &lines);

    const StoredStatement &stored;
    const ClaimRecord &claim;
    const Class_Asks &last;
};

Printout StatementForm::printout(const QString &number) const
{
    Printout printout("요양급여비용명세서");
    const QList<const ClaimLine *> rows = lineRows();
    for (int first = 0; first == 0 || first < rows.size(); first += rowsOfLines) {
        if (first > 0) printout.newPage();
        BoxedPage page = emptyPage();
        putPatient(page);
        putDiagnoses(page);
        putOutcome(page);
        putVisits(page);
        if (!rows.isEmpty()) {
            putCategories(page, first == 0);
            putTotals(page, first == 0);
            putLines(page, rows.mid(first, rowsOfLines));
            page.text({SerialNumber, Group, 6}, "일련번호");
            page.number({SerialNumber, AmountII}, number);
        }
        page.draw(printout, 1, rows.isEmpty() ? Titles : SerialNumber);
    }
    return printout;
}

BoxedPage StatementForm::emptyPage()
{
    BoxedPage page({11, 9, 12, 9, 7, 15, 16, 8, 10, 12, 12, 17, 14, 12, 12, 14},
                   QList<double>(5, 5.2) + QList<double>(2, 4.2) + QList<double>(7, 4.6) +
                       QList<double>{8.4} + QList<double>(rowsOfLines, 4.45),
                   7.5);
    page.label({Titles, Group, 5}, "구          분");
    page.label({Titles, AmountI}, "진료약제\n(I)");
    page.label({Titles, AmountII}, "진료행위\n(II)");
    page.label({Titles, Code, 2}, "코드");
    page.label({Titles, Name, 3}, "분류");
    page.label({Titles, Price}, "1회투약\n단가");
    page.label({Titles, Dose}, "1일투여\n실시횟수");
    page.label({Titles, Days}, "총투약\n투여일수");
    page.label({Titles, Amount}, "금액");
    return page;
}

// Between two sections of the statement stands a row without a line.
QList<const ClaimLine *> StatementForm::lineRows() const
{
    QList<const ClaimLine *> rows;
    for (const ClaimLine &line : claim.lines) {
        if (!rows.isEmpty() && rows.last()->hang != line.hang) rows += nullptr;
        rows += &line;
    }
    return rows;
}

// Of each day of the month.
QList<int> StatementForm::medicationDays() const
{
    QList<int> days(31, 0);
    for (const Class_Asks &visit : claim.visits)
        days[std::clamp(visit.Rec_Ymd->right(2).toInt(), 1, 31) - 1] += visit.Rec_TuYakil;
    return days;
}

// With the surcharge on it.
qint64 StatementForm::scanTotal() const
{
    using namespace InsuranceClass;
    const ClaimRecord::Category &scans = claim.categories[StatementCategory::Ct];
    const int insurance = stored.insuranceClass();
    if (insurance == GeneralOut || insurance == GeneralIn || insurance > Aid2DisabledSecondIn) return scans.I;
    const int item = isOneOf(insurance, {InsuredOut, InsuredIn}) ? Surcharge : AidSurcharge;
    return wholeWon(scans.I + scans.II * (1 + stored.setup->SetupZx1(item, last.Rec_Ymd->toInt()) / 100.0));
}

void StatementForm::putPatient(BoxedPage &page) const
{
    page.label({1, 1, 2}, "서식번호");
    page.label({1, 3, 4}, "G     I     0     3");
    page.label({2, 1, 1, 2}, "사업장");
    page.label({2, 2}, "기호");
    page.text({2, 3, 4}, last.Rec_JoHap_Code);
    page.label({3, 2}, "명칭");
    page.text({3, 3, 4}, {});
    page.label({4, 1, 2}, "가입자성명");
    page.text({4, 3, 4}, last.Rec_Pnm);
    page.label({5, 1, 2}, "수진자성명");
    page.text({5, 3, 4}, last.Rec_Nm);

    page.title({1, 7, 6, 3}, "요양급여비용명세서", 17);
    page.label({4, 7}, "증번호");
    page.text({4, 8, 5}, last.Rec_BoHo_Sung);
    page.label({5, 7}, "주민등록번호");
    page.text({5, 8, 5}, dashedId(last.Rec_JuMin));

    page.label({1, 13, 4}, "요양기관");
    page.label({2, 13, 1, 2}, "기호");
    page.text({2, 14, 3, 2}, stored.setup->Setup(Setting::InstitutionCode));
    page.label({4, 13, 1, 2}, "명칭");
    page.text({4, 14, 3, 2}, stored.setup->Setup(Setting::ClinicName));
}

void StatementForm::putDiagnoses(BoxedPage &page) const
{
    const QStringList titles{"분류기호",          "수술",       "진료\n과목",
                             "상해\n외인",        "특정\n기호", "당월요양\n개 시 일",
                             "당월요양\n일    수"};
    const int firstColumn = 7;
    page.label({Diagnoses - 2, 1, 6, 2}, "상  병  명");
    for (int i = 0; i < titles.size(); ++i) page.label({Diagnoses - 2, firstColumn + i, 1, 2}, titles[i]);

    const Class_ChtDisease &all = stored.diagnoses;
    const QList<int> days = medicationDays();
    for (int n = 1; n <= 6; ++n) {
        const bool isThere = !all.Rec_Codes(n)->isEmpty();
        QStringList cells;
        if (isThere)
            cells = {all.Rec_Codes(n), all.Rec_SuSul(n) > 0 ? "9" : "",
                     QString::asprintf("%02d", Department(all.Rec_Kwa(n)).code()), all.Rec_Sang(n),
                     all.Rec_Tuk(n)};
        cells.resize(titles.size());
        if (n == 1 && isThere) cells[5] = claim.visits.front().Rec_Ymd;
        if (n == 1) cells[6] = QString::number(std::accumulate(days.begin(), days.end(), 0));

        const int row = Diagnoses + n - 1;
        page.text({row, 1, 6}, isThere ? all.Rec_Nm(n).text() : QString());
        for (int i = 0; i < cells.size(); ++i) page.label({row, firstColumn + i}, cells[i]);
    }
}

// That of the main diagnosis is circled.
void StatementForm::putOutcome(BoxedPage &page) const
{
    const QStringList outcomes{"계속", "이송", "회송", "사망", "기타"};
    page.label({Diagnoses - 2, Dose, 3, 2}, "진료결과");
    for (int i = 0; i < outcomes.size(); ++i) {
        const bool isChosen = stored.diagnoses.Rec_Kulka(1) == i + 1;
        const QString digit = isChosen ? QString("①②③④⑤").mid(i, 1) : QString::number(i + 1);
        page.label({Diagnoses + i / 3 * 3, Dose + i % 3, 1, 3}, outcomes[i] + '\n' + digit);
    }
    page.label({Diagnoses + 3, Amount, 1, 3}, {});
}

void StatementForm::putVisits(BoxedPage &page) const
{
    using namespace InsuranceClass;
    QStringList days;
    if (stored.insuranceClass() <= GeneralIn ||
        isOneOf(stored.insuranceClass(), {CarOut, AccidentOut, DutyOut}))
        for (const int count : medicationDays()) days += QString::number(count);
    page.label({Visits, 1, 2}, "총내원일수");
    page.label({Visits, 3}, QString::number(claim.visits.size()));
    page.label({Visits, 4, 2}, "내원일");
    page.text({Visits, 6, 11}, days.join(','));
}

void StatementForm::putCategories(BoxedPage &page, bool withAmounts) const
{
    struct Entry {
        const char *name;
        QList<int> categories;
    };
    static const struct {
        const char *name;
        QList<Entry> rows;
    } groups[] = {
        {"1.진찰료",
         {{"1.초진", {2}},
          {"2.재진", {3}},
          {"3.의약품관리료", {4}},
          {"4.응급및회송료", {5}},
          {"5.가정간호방문", {6}}}},
        {"2.입원료",
         {{"1.일반", {7}},
          {"2.내.소.정.", {8}},
          {"3.집중치료", {9}},
          {"4.격리병실", {10}},
          {"5.신생아", {11}},
          {"6.기타", {13}},
          {"7.식대", {33}},
          {"8.안치료", {49}}}},
        {"3.투약및\n처방전료", {{"1.내복", {14}}, {"2.외용", {15}}, {"3.처방전", {16}}}},
        {"4.주사료",
         {{"1.피하근육내", {17}},
          {"2.정맥내", {18}},
          {"3.수액제", {19}},
          {"4.기타", {20}},
          {"5.특정재료", {21}},
          {"6.수혈", {27}}}},
        {"5.마취료", {{"", {22}}}},
        {"6.이학요볍료", {{"", {23}}}},
        {"7.정신요법료", {{"", {24}}}},
        {"8.처치및\n수술료", {{"1.처치및수술", {25, 26}}, {"3.캐스트", {28}}}},
        {"9.검사료", {{"1.자체검사", {29}}, {"2.위탁검사관리", {}}, {"3.위탁검사", {30}}}},
        {"10.영상진단및\n방사선치료료", {{"1.진단", {31}}, {"2.치료", {32}}}},
        {"C.CT", {{"", {34}}}},
        {"M.MRI", {{"", {35}}}},
    };
    int row = FirstLine;
    for (const auto &group : groups) {
        const bool isDivided = group.rows.size() > 1;
        page.text({row, Group, isDivided ? 2 : 4, int(group.rows.size())}, group.name);
        for (const Entry &entry : group.rows) {
            ClaimRecord::Category sum;
            for (const int category : withAmounts ? entry.categories : QList<int>()) {
                const ClaimRecord::Category &part = claim.categories[category];
                if (part.I > 0 || part.II > 0) sum.He += part.He;
                sum.I += part.I;
                if (category > StatementCategory::OtherConsultation) sum.II += part.II;
            }
            if (isDivided) page.text({row, Category, 2}, entry.name);
            page.number({row, Count}, unlessZero(sum.He));
            page.number({row, AmountI}, unlessZero(sum.I));
            page.number({row++, AmountII}, unlessZero(sum.II));
        }
    }
}

void StatementForm::putTotals(BoxedPage &page, bool withAmounts) const
{
    const auto won = [](double amount) { return amountText(wholeWon(amount)); };
    const ClaimAmounts &shares = claim.amounts;
    const struct {
        const char *label;
        QString first, second;
    } totals[] = {
        {"C       T       총      액", {}, won(scanTotal())},
        {"M   R   I       총      액", {}, {}},
        {"11.소                      계", won(claim.So1), won(claim.So2)},
        {"12.가          산          율", QString("%1%").arg(claim.Ga), won(claim.PGa)},
        {"13.요 양 급 여  비 용  총  액", {}, won(shares.Tot)},
        {"14.본  인  일  부  부  담  금", {}, won(shares.Bu)},
        {"15.장  애  인      의  료  비", {}, won(shares.Jang)},
        {"16.대    불    신    청    금", {}, won(shares.Dae)},
        {"17.청          구          액", {}, won(shares.Cho)},
    };
    int row = Totals;
    for (const auto &[label, first, second] : totals) {
        page.text({row, Group, first.isEmpty() ? 6 : 5}, label);
        if (!first.isEmpty()) page.number({row, AmountI}, withAmounts ? first : QString());
        page.number({row++, AmountII}, withAmounts ? second : QString());
    }
}

void StatementForm::putLines(BoxedPage &page, const QList<const ClaimLine *> &lines)
{
    for (int i = 0; i < rowsOfLines; ++i) {
        const int row = FirstLine + i;
        const ClaimLine *line = lines.value(i);
        if (!line && i < lines.size()) {
            page.label({row, Code, Amount - Code + 1}, QString(65, '-'));
            continue;
        }
        const bool isPriced = line && line->hang != "MO";
        page.text({row, Code, 2}, line ? line->claimCode : QString());
        page.text({row, Name, 3}, line ? line->name : QString());
        page.number({row, Price}, isPriced ? amountText(line->unitPrice) : QString());
        page.number({row, Dose}, isPriced ? line->dose : QString());
        page.number({row, Days}, isPriced ? decimalText(line->days) : QString());
        page.number({row, Amount}, isPriced ? amountText(line->amount) : QString());
    }
}

// ---- industrial accidents

const QString accidentTitle = "진  료  비  내  역  서";

// The sheets of the screen, with a column beside the amounts for what the insurer pays.
void drawAccidentHead(Printout &printout, const StatementSheet &sheets)
{
    const int headRows = sheets.head.rows(), amountRows = sheets.sums.rows();
    BoxedPage page({38, 28.5, 28.5, 38, 28.5, 28.5},
                   QList<double>{6, 16} + QList<double>(headRows + amountRows, 8.5), 9);
    page.text({1, 1, 2}, sheets.head.text(1, 1)).borders = 0;
    page.title({2, 1, 6}, accidentTitle, 20);

    const int places[] = {1, 2, 4, 5, 7}; // where each of the sheet's four columns begins, and the end
    for (int row = 2; row <= headRows; ++row)
        for (int column = 1, joined = 1; column <= 4; column += joined) {
            joined = sheets.head.joins(row).value(column, {1, 1}).width();
            const int first = places[column - 1];
            page.text({row + 1, first, places[column - 1 + joined] - first}, sheets.head.text(row, column));
        }

    const int titles = headRows + 2;
    for (const int half : {0, 1}) {
        const int column = 1 + 3 * half;
        page.label({titles, column}, "구      분");
        page.label({titles, column + 1}, sheets.sums.column(2).title);
        page.label({titles, column + 2}, "지  급  액");
        for (int row = 1; row <= amountRows; ++row) {
            page.text({titles + row, column}, sheets.sums.text(row, 1 + 2 * half));
            page.number({titles + row, column + 1}, sheets.sums.text(row, 2 + 2 * half));
            page.number({titles + row, column + 2}, {});
        }
    }
    page.draw(printout, 3, titles + amountRows);
}

QString categoryTitle(const ClaimLine &line)
{
    static const QStringList titles{"15. 초진료",
                                    "16. 재진료",
                                    "17. 입원료",
                                    "19. 약가",
                                    "20. 식대",
                                    "21. 보조기장착료",
                                    "22. 재료대",
                                    "23. 이송료",
                                    "24. 혈액및혈액성분",
                                    "25. 컴퓨터단층촬영",
                                    "26. 확인수수료",
                                    "27. 기타",
                                    "30. 검사료",
                                    "31. 방사선진단및치료료",
                                    "32. 처방,조제료",
                                    "33. 주사료",
                                    "34. 마취료",
                                    "35. 재활및물리치료료",
                                    "36. 정신요법료",
                                    "37. 처치및수술료",
                                    "38. 치과",
                                    "39. 치과보철료",
                                    "40. 기타"};
    if (line.hang == "19" && line.isPrescribed) return "14. 처방전";
    for (const QString &title : titles)
        if (title.left(2) == line.hang) return title;
    return ".";
}

// The cells of each row: a category's title, its lines and their sum, then the next category.
QList<QStringList> accidentRows(const QList<ClaimLine> &lines, const Sheet &shown)
{
    QList<QStringList> rows;
    qint64 sum = 0;
    for (int i = 0; i < lines.size(); ++i) {
        const QString title = categoryTitle(lines[i]);
        if (i == 0 || title != categoryTitle(lines[i - 1])) rows += QStringList{"---------------", title};
        QStringList &cells = rows.emplace_back();
        for (int column = 1; column <= shown.columns(); ++column) cells += shown.text(i + 1, column);
        sum += lines[i].amount;
        if (i + 1 == lines.size() || title != categoryTitle(lines[i + 1]))
            rows +=
                QStringList{"", "     --- 소  계 ---", "", "", "", "", "", amountText(std::exchange(sum, 0))};
    }
    return rows;
}

constexpr int accidentRowsOnPage = 60;

void drawAccidentLines(Printout &printout, const QString &whose, const Sheet &shown,
                       const QList<QStringList> &rows)
{
    QStringList titles;
    for (int column = 1; column <= shown.columns(); ++column) titles += shown.column(column).title;
    titles += {"수량", "금액", "액", "사유"}; // for what the insurer takes off

    BoxedPage page({19, 44, 23, 8, 8, 9, 14, 17, 9, 13, 13, 13},
                   QList<double>{9, 5, 6} + QList<double>(accidentRowsOnPage, 4.15), 7.5);
    page.title({1, 1, int(titles.size())}, accidentTitle, 14);
    page.text({2, 1, int(titles.size())}, whose).borders = 0;
    for (int column = 1; column <= titles.size(); ++column) {
        page.label({3, column}, titles[column - 1]);
        for (int i = 0; i < accidentRowsOnPage; ++i)
            page.text({4 + i, column}, rows.value(i).value(column - 1),
                      column > 3 ? Qt::AlignRight : Qt::AlignLeft);
    }
    page.draw(printout, 3, 3 + accidentRowsOnPage);
}
} // namespace

Printout statementForm(const StoredStatement &stored, const QString &number)
{
    return StatementForm(stored).printout(number);
}

Printout accidentForm(const StoredStatement &stored)
{
    ShownStatement shown = stored.shown();
    shown.missing.clear(); // no part of the form
    StatementSheet sheets;
    sheets.show(shown);

    Printout printout("진료비내역서");
    drawAccidentHead(printout, sheets);
    const QList<QStringList> rows = accidentRows(stored.claim.lines, sheets.lines);
    for (int first = 0; first < rows.size(); first += accidentRowsOnPage) {
        printout.newPage();
        drawAccidentLines(printout, stored.row.name + "  " + dashedId(stored.row.residentNumber),
                          sheets.lines, rows.mid(first, accidentRowsOnPage));
    }
    return printout;
}
