#include "exams/pictureshelf.h"

#include "capture/store.h"
#include "foundation/dialogs/frmPicShow.h"
#include "look/picturebox.h"
#include "look/sheetview.h"
#include "platform/pictures.h"

#include <QFileDialog>
#include <QHBoxLayout>

PictureShelf::PictureShelf(int listWidth)
    : sheet_({{"", 60, Sheet::Text, false, true}}), list_(new SheetView(&sheet_)), box_(new PictureBox)
{
    list_->setTitles(false);
    list_->setFixedWidth(listWidth);
    box_->setEmptyText("그림이 없습니다.");
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(4);
    layout->addWidget(list_);
    layout->addWidget(box_, 1);
    setFocusProxy(list_);
    connect(list_, &SheetView::cellEntered, this, &PictureShelf::showChosen);
    connect(list_, &SheetView::cellChosen, this, &PictureShelf::enlarge);
    connect(box_, &PictureBox::doubleClicked, this, &PictureShelf::enlarge);
}

void PictureShelf::setEntries(const QList<Entry> &entries, int chosen)
{
    entries_ = entries;
    QList<QStringList> rows;
    for (const Entry &entry : entries) rows += QStringList{entry.caption};
    sheet_.setTexts(rows);
    box_->setPicture({});
    if (!entries.isEmpty()) list_->goTo(std::clamp(chosen + 1, 1, sheet_.rows()), 1);
}

int PictureShelf::chosen() const { return list_->row() - 1; }

void PictureShelf::showChosen() { box_->setPicture(storedPicture(entries_.value(chosen()).fileName)); }

void PictureShelf::enlarge()
{
    if (!box_->picture().isNull())
        frmPicShow({box_->picture()}, this, {entries_.value(chosen()).caption}).exec();
}

QString PictureShelf::askForFile()
{
    return QFileDialog::getOpenFileName(this, "그림 파일", {},
                                        "그림 (*.jpg *.jpeg *.png *.bmp *.gif);;모든 파일 (*)");
}

QImage PictureShelf::pictureIn(const QString &path)
{
    const QImage image = readPicture(path);
    if (image.isNull()) throw Failure(QString("'%1' 파일은 그림이 아닙니다.").arg(path));
    return image;
}
