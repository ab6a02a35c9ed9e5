#include "visit/panes/frmPersonSelect.h"

#include "look/pane.h"
#include "visit/panes/pastvisitlist.h"

#include <QKeyEvent>
#include <QMenuBar>
#include <QPointer>
#include <QVBoxLayout>

static QPointer<frmPersonSelect> shown;

frmPersonSelect::frmPersonSelect(QWidget *over)
    : QWidget(over, Qt::Window), pane_(new Pane("진료기록")), list_(new PastVisitList)
{
    setWindowTitle("진료기록");
    setAttribute(Qt::WA_DeleteOnClose);
    list_->menusShowAll = true;
    list_->furtherMenu = [this](QMenu &menu) {
        menu.addSeparator();
        menu.addAction("종    료(Esc)", this, &QWidget::close);
    };
    list_->addMenus(pane_);
    pane_->setContent(list_);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(pane_);
    auto *bar = new QMenuBar;
    QMenu *menu = bar->addMenu("&SlipMenu");
    connect(menu, &QMenu::aboutToShow, this, [this, menu] {
        menu->clear();
        qDeleteAll(menu->findChildren<QMenu *>(Qt::FindDirectChildrenOnly));
        list_->fillMenu(*menu);
    });
    layout->setMenuBar(bar);
    resize(480, 720);
    if (over) move(over->window()->frameGeometry().topRight() - QPoint(width(), 0));
}

frmPersonSelect *frmPersonSelect::open(QWidget *over, const Patient &patient, First first,
                                       const std::function<bool()> &isProtected)
{
    // Under a modal window it would take no keys.
    if (shown && shown->parentWidget() != over) delete shown;
    if (!shown) shown = new frmPersonSelect(over);
    shown->list_->isProtected = [first] { return first == WhatPatientsMaySee; };
    shown->pane_->setReport(patient.name + "  " + patient.chtNo);
    shown->list_->open(patient.chtNo, patient.ymd);
    shown->list_->isProtected = isProtected;
    shown->showNormal();
    shown->activateWindow();
    shown->list_->setFocus();
    return shown;
}

void frmPersonSelect::closeOpen()
{
    if (shown) std::exchange(shown, nullptr)->close();
}

void frmPersonSelect::keyPressEvent(QKeyEvent *key)
{
    if (key->key() == Qt::Key_Escape) close();
}
