#include "capture/station/frmBookMark.h"

#include "look/picturebox.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QKeyEvent>
#include <QPushButton>

frmBookMark::frmBookMark(const CaptureSlots &station, Bookmarks &bookmarks, QWidget *parent)
    : Dialog("북마크 그림", parent), bookmarks_(bookmarks)
{
    auto *grid = new QGridLayout;
    grid->setSpacing(4);
    for (int n = 0; n < Bookmarks::boxes; ++n) {
        PictureBox *box = boxes_[n] = new PictureBox;
        connect(box, &PictureBox::pressed, this, [this, box, n] {
            if (!box->picture().isNull()) emit picked(box->picture());
            bookmarks_.toggle(n);
        });
        connect(box, &PictureBox::rightClicked, this, &frmBookMark::comparisonWanted);
        grid->addWidget(box, n / 5, n % 5);
    }
    body()->addLayout(grid);
    previous_ = addButton("이전 (PgUp)", [this] { bookmarks_.turn(-1); });
    next_ = addButton("다음 (PgDown)", [this] { bookmarks_.turn(1); });
    addButton("빼기 (Del)", [this] { bookmarks_.removeSelected(); });
    addWayOut("닫기 (Esc)");
    for (QPushButton *button : findChildren<QPushButton *>()) {
        button->setAutoDefault(false); // the pedal's Enter and Space press none of them
        button->setFocusPolicy(Qt::NoFocus);
    }
    connect(&station, &CaptureSlots::changed, this, &frmBookMark::showPage);
    connect(this, &QDialog::finished, this, [this] { bookmarks_.setFiles({}); });
}

// Whoever holds the probe has no hand free to click on the station: the pedal works from here too.
void frmBookMark::keyPressEvent(QKeyEvent *key)
{
    if (key->key() == Qt::Key_Escape) return Dialog::keyPressEvent(key);
    QKeyEvent passed(key->type(), key->key(), key->modifiers(), key->text(), key->isAutoRepeat());
    QCoreApplication::sendEvent(parentWidget(), &passed);
}

void frmBookMark::showPage()
{
    for (int n = 0; n < Bookmarks::boxes; ++n) {
        boxes_[n]->setPicture(bookmarks_.at(n).image);
        boxes_[n]->setLabel(bookmarks_.at(n).label);
        boxes_[n]->setToolTip(QFileInfo(bookmarks_.at(n).path).fileName());
        boxes_[n]->setSelected(bookmarks_.isSelected(n));
    }
    previous_->setEnabled(bookmarks_.first() > 0);
    next_->setEnabled(bookmarks_.hasNext());
}
