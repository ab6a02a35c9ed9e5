#include "chart/slip/frmTukJungList.h"

#include "chart/slip/specialdrugs.h"
#include "foundation/texts.h"
#include "look/sheetview.h"
#include "platform/database.h"

#include <QEvent>
#include <QLabel>

static const int totalRow = 32;

frmTukJungList::frmTukJungList(const QString &chtNo, const QString &ymd, QWidget *parent)
    : Dialog("특정 약/수가 리스트 ['ESC' or 마우스오른쪽 클릭 - 종료]", parent), chtNo_(chtNo), ymd_(ymd),
      summary_(new QLabel), view_(new SheetView(&sheet_))
{
    summary_->setTextFormat(Qt::PlainText);
    summary_->setWordWrap(true);
    view_->setRowHeads(true);
    view_->setFramed(true);
    connect(view_, &SheetView::menuWanted, this, &QDialog::reject);
    body()->addWidget(summary_);
    body()->addWidget(view_, 1);
    addWayOut("종료(Esc)");
    resize(1300, 700);
    view_->setFocus();
    TukJung_List_Search();
}

// Another workstation may have saved meanwhile.
void frmTukJungList::changeEvent(QEvent *event)
{
    if (event->type() == QEvent::ActivationChange && isActiveWindow()) TukJung_List_Search();
    Dialog::changeEvent(event);
}

void frmTukJungList::TukJung_List_Search()
{
    QList<SpecialDrug> drugs;
    try {
        drugs = SpecialDrug::ofMonth(chtNo_, ymd_);
        view_->setEmptyText("특정 약/수가로 등록된 자료가 없습니다.");
    } catch (const DbError &error) {
        // In the list's place: after a message this window would be active again, and read again.
        view_->setEmptyText("읽지 못했습니다. " + error.text);
    }
    QList<Sheet::Column> columns;
    for (const SpecialDrug &drug : drugs) columns += {drug.code.leftJustified(9) + drug.name, 200};
    sheet_.clear();
    sheet_.setColumns(columns);
    summary_->clear();
    if (drugs.isEmpty()) return;

    sheet_.setRows(totalRow);
    for (int day = 1; day < totalRow; ++day) sheet_.setRowMark(day, QString::number(day));
    sheet_.setRowMark(totalRow, "합계");
    sheet_.setFill(totalRow, Fill::Head);
    sheet_.setBold(totalRow, true);
    QStringList totals; // a month is longer than a small screen
    for (int column = 1; const SpecialDrug &drug : drugs) {
        for (const auto &[day, given] : drug.days.asKeyValueRange())
            sheet_.setText(day, column, given.text());
        sheet_.setText(totalRow, column++, QString::number(drug.total));
        if (!drug.days.isEmpty()) totals += QString("%1 [%2]").arg(drug.name).arg(drug.total);
    }
    summary_->setText(
        QString("%1 합계:  %2").arg(dashedYmd(ymd_).left(7), totals.isEmpty() ? "없음" : totals.join(",  ")));
    view_->goTo(ymd_.right(2).toInt(), 1);
    view_->doItemsLayout();
    view_->scrollTo(view_->currentIndex(), QAbstractItemView::PositionAtCenter);
}
