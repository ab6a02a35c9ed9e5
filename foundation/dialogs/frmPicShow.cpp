#include "foundation/dialogs/frmPicShow.h"

#include "look/fields.h"
#include "look/picturebox.h"

#include <QGridLayout>
#include <QKeyEvent>
#include <QScreen>

// So many in a row that the pictures cover most of the screen: upright scans stand otherwise than video.
static int bestColumns(const QList<QImage> &pictures, const QSizeF &screen)
{
    const int count = int(pictures.size());
    int best = 1;
    double most = 0;
    for (int columns = 1; columns <= count; ++columns) {
        const int rows = (count + columns - 1) / columns;
        double covered = 0;
        for (const QImage &picture : pictures) {
            const QSizeF size =
                QSizeF(picture.size())
                    .scaled(screen.width() / columns, screen.height() / rows, Qt::KeepAspectRatio);
            covered += size.width() * size.height();
        }
        if (covered > most + 1) most = covered, best = columns;
    }
    return best;
}

frmPicShow::frmPicShow(const QList<QImage> &pictures, QWidget *parent, const QStringList &captions)
    : QDialog(parent)
{
    setWindowTitle("그림 보기");
    const QRect whole = (parent ? parent->screen() : screen())->geometry();
    const QList<QImage> shown = pictures.mid(0, 8);
    const int columns = bestColumns(shown, whole.size());
    auto *grid = new QGridLayout(this);
    grid->setContentsMargins(4, 4, 4, 4);
    grid->setSpacing(4);
    for (int i = 0; i < shown.size(); ++i) {
        auto *box = new PictureBox;
        box->setPicture(shown[i]);
        box->setLabel(captions.value(i));
        box->setToolTip("닫기 (Esc)");
        connect(box, &PictureBox::pressed, this, &QDialog::accept);
        connect(box, &PictureBox::rightClicked, this, &QDialog::accept);
        grid->addWidget(box, i / columns, i % columns);
    }
    setGeometry(whole); // also where nothing manages windows
    setWindowState(Qt::WindowFullScreen);
}

void frmPicShow::keyPressEvent(QKeyEvent *key)
{
    if (isEnter(key)) return accept();
    QDialog::keyPressEvent(key);
}
