#include "fee/month/claimlistview.h"

#include "foundation/dialogs/frmPersonSearch.h"
#include "foundation/settings.h"
#include "look/fields.h"
#include "platform/bytetext.h"
#include "platform/prompts.h"

#include <QHelpEvent>
#include <QKeyEvent>
#include <QToolTip>

CodeCombo *departmentCombo()
{
    auto *combo = new CodeCombo(Settings::departments());
    combo->setObjectName("KwaCombo");
    if (Settings::count() < 2) combo->hide();
    return combo;
}

static QList<Sheet::Column> claimColumns(ClaimListView::Source source)
{
    const int master = source == ClaimListView::Master;
    return {
        {"Start", 40 * master, Sheet::Check},
        {"End", 40 * master, Sheet::Check},
        {"조합구분", 60, Sheet::Latin},
        {"챠트번호", 60, Sheet::Latin},
        {"성명", 74},
        {"율액", 38, Sheet::Number},
        {"총진료비", 84, Sheet::Amount},
        {"조합기호", 72, Sheet::Latin},
        {"본인액", 76, Sheet::Amount},
        {"진료과", 52 * master, Sheet::Latin},
        {"내원일자", master ? 130 : 60, Sheet::Latin, false, true},
        {"소계1", 84 * master, Sheet::Amount},
        {"소계2", 84 * master, Sheet::Amount},
        {"가산율", 52 * master, Sheet::Number},
        {"가산금", 76 * master, Sheet::Amount},
        {"청구액", 84, Sheet::Amount},
        {"내원횟수", 60 * master, Sheet::Number},
        {"장애인기금", 74 * master, Sheet::Amount},
        {"대불신청금", 74 * master, Sheet::Amount},
    };
}

ClaimListView::ClaimListView(Source source, QWidget *parent)
    : SheetView(nullptr, parent), sheet_(claimColumns(source))
{
    setSheet(&sheet_);
    setRowHeads(true);
    setSelectionMode(ExtendedSelection);
}

void ClaimListView::setClaims(const QList<ClaimRow> &claims)
{
    claims_ = claims;
    number_.clear();
    sheet_.beginFill();
    sheet_.setRows(0);
    sheet_.setRows(int(claims.size()));
    int row = 0;
    for (const ClaimRow &claim : claims) {
        sheet_.setRowMark(++row, QString::number(claim.number));
        const std::pair<Column, QString> texts[] = {
            {Class, zeroPadded(claim.ClaimClassCode, 2)},
            {ChtNo, claim.chtNo},
            {Name, claim.name},
            {Insurer, claim.insurer},
            {Department, claim.department},
            {Days, claim.days},
        };
        const ClaimAmounts &won = claim.amounts;
        const std::pair<Column, double> numbers[] = {
            {Share, claim.YulYek}, {Total, won.Tot},      {Patient, won.Bu},
            {So1, claim.So1},      {So2, claim.So2},      {Ga, claim.Ga},
            {PGa, claim.PGa},      {Claimed, won.Cho},    {VisitCount, claim.visitCount},
            {Fund, won.Jang},      {Substitute, won.Dae},
        };
        for (const auto &[column, text] : texts) sheet_.setText(row, column, text);
        for (const auto &[column, number] : numbers) sheet_.setNumber(row, column, std::round(number));
    }
    sheet_.endFill();
}

QList<int> ClaimListView::markedRows() const
{
    QSet<int> marked;
    for (const QItemSelectionRange &range : selectionModel()->selection())
        for (int row = range.top(); row <= range.bottom(); ++row) marked += row + 1;
    QList<int> rows = marked.values();
    std::sort(rows.begin(), rows.end());
    return rows;
}

QList<ClaimRow> ClaimListView::markedClaims() const
{
    QList<ClaimRow> marked;
    for (int row : markedRows()) marked += claims_[row - 1];
    return marked;
}

QString ClaimListView::tipAt(int row, int column) const
{
    const ClaimRow &claim = claims_[row - 1];
    if (tip) return tip(claim, column);
    if (column == Days) return sheet_.column(column).title + '\n' + QString(claim.days).replace(',', ", ");
    if (column != Class) return sheet_.column(column).title;
    const QString label = ClaimClass::label(claim.ClaimClassCode);
    return label.isEmpty() ? label : sheet_.text(row, Class) + label;
}

bool ClaimListView::viewportEvent(QEvent *event)
{
    if (event->type() != QEvent::ToolTip) return SheetView::viewportEvent(event);
    const auto *help = static_cast<QHelpEvent *>(event);
    const QModelIndex cell = indexAt(help->pos());
    QToolTip::showText(help->globalPos(),
                       cell.isValid() ? tipAt(cell.row() + 1, cell.column() + 1) : QString(), this);
    return true;
}

bool ClaimListView::goToPatient(const QString &chtNo)
{
    const auto his = std::ranges::find(claims_, chtNo, &ClaimRow::chtNo);
    if (his != claims_.end()) goTo(int(his - claims_.begin()) + 1, ChtNo);
    return his != claims_.end();
}

static void tellMissing(const QString &chtNo)
{
    tell(chtNo + ": 리스트에 없는 챠트번호입니다.", {}, Sign::Warning);
}

void ClaimListView::FindCodeInList()
{
    const auto patient = pick<frmPersonSearch>(window());
    if (!patient) return;
    goToPatient(patient->chtNo) ? setFocus() : tellMissing(patient->chtNo);
}

void ClaimListView::keyPressEvent(QKeyEvent *key)
{
    if (!claims_.isEmpty() && key->text().size() == 1 && key->text()[0].isDigit()) {
        if (row() && sinceDigit_.hasExpired(1000)) number_.clear(); // it was found: this is another number
        number_ += key->text();
        sinceDigit_.start();
        setCurrentIndex({});
        goToPatient(number_);
        return;
    }
    const QString typed = isEnter(key) ? std::exchange(number_, {}) : QString();
    typed.isEmpty() || row() ? SheetView::keyPressEvent(key) : tellMissing(typed);
}

// ---- totals

ClaimTotalsView::ClaimTotalsView(Shape shape, QWidget *parent) : SheetView(nullptr, parent), shape_(shape)
{
    QList<Sheet::Column> across{{"명세서 건수", 76}, {"인원수", 56},     {"건당진료비", 76},
                                {"인당진료비", 76},  {"총 진료비", 96},  {"본인부담금", 90},
                                {"청 구 액", 96},    {"장애인기금", 80}, {"대불신청금", 76}};
    QList<Sheet::Column> down{{"입원 + 외래", 90}, {"입원", 90}, {"외래", 90}};
    if (shape == Tall) std::swap(across, down);
    for (Sheet::Column &column : across) column.kind = Sheet::Amount;
    sheet_.setColumns(QList<Sheet::Column>{{"", 80, Sheet::Text, false, true}} + across);
    sheet_.setRows(int(down.size()));
    for (int row = 1; row <= sheet_.rows(); ++row) {
        sheet_.setText(row, 1, down[row - 1].title);
        sheet_.setFill(row, 1, Fill::Head);
    }
    setSheet(&sheet_);
    setSelectionMode(NoSelection);
    setFocusPolicy(Qt::NoFocus);
    showGroup(group_);
}

QStringList ClaimTotalsView::groupNames()
{
    return {"보험 총 합계", "연합 총 합계", "공단 총 합계", "보호 총 합계",
            "자보 총 합계", "산재 총 합계", "공상 총 합계"};
}

void ClaimTotalsView::setTotals(const ClaimTotals &totals)
{
    totals_ = totals;
    showGroup(group_);
}

void ClaimTotalsView::showGroup(int group)
{
    group_ = group;
    sheet_.setTitle(1, groupNames()[group].left(2));
    for (const auto part : {ClaimTotals::Both, ClaimTotals::Inpatients, ClaimTotals::Outpatients}) {
        const auto &[claims, persons, won] = totals_.of(ClaimTotals::Group(group), part);
        int figure = 0;
        for (const double number :
             {double(claims), double(persons), claims ? won.Tot / claims : 0, persons ? won.Tot / persons : 0,
              won.Tot, won.Bu, won.Cho, won.Jang, won.Dae}) {
            const auto [row, column] =
                shape_ == Tall ? std::pair<int, int>(figure, part) : std::pair<int, int>(part, figure);
            sheet_.setNumber(row + 1, column + 2, std::round(number));
            ++figure;
        }
    }
}
