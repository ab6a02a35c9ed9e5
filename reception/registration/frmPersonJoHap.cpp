#include "reception/registration/frmPersonJoHap.h"

#include "foundation/codes.h"
#include "foundation/texts.h"
#include "look/sheetview.h"

#include <QKeyEvent>
#include <QMenu>
#include <QVBoxLayout>

frmPersonJoHap::frmPersonJoHap(InsuranceSlots &history, QWidget *parent)
    : QWidget(parent, Qt::Tool), sheet_({{"증 발행일", 84},
                                         {"조합 기호", 72},
                                         {"조합 명칭", 120, Sheet::Text, false, true},
                                         {"보험증번호", 112},
                                         {"피보험자명", 74},
                                         {"관계", 68},
                                         {"조합 분류", 68}}),
      view_(new SheetView(&sheet_)), history_(history)
{
    setWindowTitle("조합관련정보");
    setAttribute(Qt::WA_ShowWithoutActivating);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(view_);
    view_->setFramed(true);
    resize(604, 26 + 5 * 24 + 2);
    connect(view_, &SheetView::menuWanted, this,
            [this](int row, int, const QPoint &at) { showMenu(row, at); });
}

void frmPersonJoHap::fill()
{
    sheet_.beginFill();
    sheet_.setRows(0);
    sheet_.setRows(InsuranceSlots::count);
    for (int slot = 1; slot <= InsuranceSlots::count; ++slot) {
        const Entitlement &entry = history_(slot);
        if (entry.from.isEmpty()) continue;
        const QStringList texts{dashedYmd(entry.from),
                                entry.insurer,
                                entry.insurerName,
                                entry.card,
                                entry.insured,
                                Relationship::texts().value(entry.relation),
                                InsurerKind::texts().value(entry.kind)};
        for (int i = 0; i < texts.size(); ++i) sheet_.setText(slot, i + 1, texts[i]);
    }
    sheet_.endFill();
}

void frmPersonJoHap::toggle(const QPoint &corner)
{
    const int right = parentWidget()->window()->frameGeometry().right();
    move(qMin(corner.x(), right - width()), corner.y());
    setVisible(!isVisible());
}

bool frmPersonJoHap::dismiss()
{
    const bool wasShown = isVisible();
    hide();
    return wasShown;
}

void frmPersonJoHap::showMenu(int row, const QPoint &at)
{
    if (row < 1 || sheet_.text(row, 1).isEmpty()) return;
    QMenu menu;
    menu.addAction("보험정보삭제", this, [this, row] {
        history_.remove(row);
        fill();
    });
    menu.exec(at);
}

void frmPersonJoHap::keyPressEvent(QKeyEvent *key)
{
    if (key->key() == Qt::Key_Escape)
        hide();
    else
        QWidget::keyPressEvent(key);
}
