#include "look/openrow.h"

#include "look/sheetview.h"

#include <QApplication>

void keepOpenRowMarked(SheetView *list, const std::function<int()> &openRow)
{
    QObject::connect(qApp, &QApplication::focusChanged, list, [=](const QWidget *before, const QWidget *now) {
        if (before == list && now && list->isVisible() && now->window() == list->window())
            list->goTo(openRow(), 1);
    });
}
