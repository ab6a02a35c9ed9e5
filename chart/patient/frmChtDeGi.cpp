#include "chart/patient/frmChtDeGi.h"

#include "look/dialog.h"
#include "look/fields.h"
#include "look/sheetview.h"
#include "platform/prompts.h"

#include <QColorDialog>
#include <QHeaderView>
#include <QKeyEvent>
#include <QMenu>

frmChtDeGi::frmChtDeGi(WaitingList &list) : WaitingListPane(list, Narrow), list_(list)
{
    allDepartments_ = "00. All";
    // Who, why and since when stand in view also where the list is narrow.
    QHeaderView *titles = view()->horizontalHeader();
    titles->moveSection(titles->visualIndex(WaitingList::Time - 1), 2);
    titles->moveSection(titles->visualIndex(WaitingList::Kind - 1), 3);
    connect(view(), &SheetView::keyPressed, this, [this](int row, int, QKeyEvent *key) {
        if (isEnter(key) && !row) emit nobodyCalled();
        if (key->key() != Qt::Key_Space) return;
        key->accept();
        choose(row);
    });
    connect(&list, &DayList::reported, this, &frmChtDeGi::colour);
}

void frmChtDeGi::colour()
{
    for (int row = 1; row <= list_.sheet.rows(); ++row) {
        const DayRow &line = list_.row(row);
        list_.sheet.setColour(row, WaitingList::Name,
                              line.appointment ? QColor() : colours_.of(line.residentNumber));
    }
}

void frmChtDeGi::fillMenu(QMenu &menu, int row)
{
    WaitingListPane::fillMenu(menu, row);
    menu.addSeparator();
    menu.addAction("나이 색 지정", this, &frmChtDeGi::editColours);
}

void frmChtDeGi::editColours()
{
    enum { Months = 1, Colour };
    Sheet sheet({{"개월(까지)", 90, Sheet::Number, true}, {"Color", 140, Sheet::Button, false, true}});
    const auto hasMonths = [&](int row) { return !sheet.text(row, Months).trimmed().isEmpty(); };
    const auto colourOf = [&](int row) {
        return sheet.index(row - 1, Colour - 1).data(Qt::ForegroundRole).value<QColor>();
    };
    const auto add = [&](const QString &months, const QColor &colour) {
        const int row = sheet.rows() + 1;
        sheet.setRows(row);
        sheet.setText(row, Months, months);
        sheet.setText(row, Colour, "대기자성명");
        sheet.setColour(row, Colour, colour);
    };
    for (const auto &[months, colour] : colours_.upTo.asKeyValueRange()) add(QString::number(months), colour);
    add({}, {});

    Dialog dialog("나이 색 지정", this);
    auto *view = new SheetView(&sheet);
    view->setFramed(true);
    view->setMinimumSize(250, 240);
    dialog.body()->addWidget(view);
    const auto pickColour = [&](int row) {
        const QColor before = colourOf(row).isValid() ? colourOf(row) : Qt::black;
        const QColor chosen = QColorDialog::getColor(before, &dialog);
        if (chosen.isValid()) sheet.setColour(row, Colour, chosen);
    };
    connect(view, &SheetView::cellClicked, &dialog, [&](int row, int column) {
        if (column == Colour) pickColour(row);
    });
    connect(&sheet, &Sheet::edited, &dialog, [&](int row) {
        if (row == sheet.rows() && hasMonths(row)) add({}, {});
    });
    // An age says nothing without its colour, so Enter asks for it.
    view->walk = [&](int row, int column, bool back) {
        if (!back && hasMonths(row) && (column == Colour || !colourOf(row).isValid())) pickColour(row);
        view->goTo(qBound(1, row + (back ? -1 : 1), sheet.rows()), Months);
    };
    dialog.addMain("저  장 (Insert)");
    dialog.addWayOut("종  료 (Esc)");
    if (!dialog.exec()) return;

    colours_.upTo.clear();
    for (int row = 1; row <= sheet.rows(); ++row)
        if (hasMonths(row) && colourOf(row).isValid())
            colours_.upTo[int(sheet.number(row, Months))] = colourOf(row);
    if (!colours_.save()) tell("나이 색을 저장하지 못하였습니다.", {}, Sign::Warning);
    colour();
}
