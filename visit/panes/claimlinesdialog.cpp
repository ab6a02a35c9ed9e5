#include "visit/panes/claimlinesdialog.h"

#include "look/dialog.h"
#include "look/sheetview.h"
#include "platform/prompts.h"
#include "visit/claimlines.h"

static const int ClaimCode = OrderColumn::NotClaimed + 1;

static void fill(Sheet &sheet, const QList<OrderLine> &lines)
{
    sheet.setRows(int(lines.size()));
    for (int row = 1; row <= sheet.rows(); ++row) {
        const OrderLine &line = lines[row - 1];
        sheet.setText(row, OrderColumn::Code, line.code);
        sheet.setText(row, OrderColumn::Name, line.name);
        sheet.setNumber(row, OrderColumn::Dose, line.dose);
        sheet.setNumber(row, OrderColumn::Days, line.days);
        sheet.setText(row, OrderColumn::Usage, line.usage);
        sheet.setChecked(row, OrderColumn::NotClaimed, line.notClaimed);
        sheet.setText(row, ClaimCode, line.item.claimCode);
        sheet.setTone(row, line.tone());
        sheet.setRowMark(row, line.word());
    }
}

void showClaimLines(const Visit &visit, QWidget *parent)
{
    if (!SheetView::finishEditingAnywhere(parent) || !visit.isOpen() || visit.isHidden) return;
    Sheet sheet({{"수가,약품 코드", 84},
                 {"처치명", 220, Sheet::Text, false, true},
                 {"하루 총 용량", 52, Sheet::Number},
                 {"처방 일수", 40, Sheet::Number},
                 {"용법", 54},
                 {"청구에서 빼기", 60, Sheet::Check},
                 {"연합코드", 88}});
    try {
        fill(sheet, expandOrders(visit).lines);
    } catch (const DbError &error) {
        return tell(error.text, "풀어보기", Sign::Warning);
    }

    Dialog dialog("풀어보기 " + visit.headText, parent);
    auto *view = new SheetView(&sheet);
    view->setRowHeads(true);
    view->setFramed(true);
    view->setEmptyText("처방이 없습니다.");
    dialog.body()->addWidget(view, 1);
    dialog.addWayOut("닫 기 (Esc)");
    dialog.resize(760, 500);
    view->setFocus();
    dialog.exec();
}
