#include "exams/frmChtSmallPic.h"

#include "capture/store.h"
#include "exams/pictures.h"
#include "exams/pictureshelf.h"
#include "foundation/texts.h"
#include "platform/prompts.h"

#include <QFile>
#include <QPushButton>

frmChtSmallPic::frmChtSmallPic()
    : ExamPane("작은그림"), shelf_(new PictureShelf(104)), add_(addCommand("추가"))
{
    setContent(shelf_);
    connect(add_, &QPushButton::clicked, this, [this] { addFile(shelf_->askForFile()); });
}

void frmChtSmallPic::read()
{
    QList<PictureShelf::Entry> entries;
    add_->setEnabled(!patient().isNobody());
    if (!patient().isNobody()) {
        for (const Class_Capture &row : pictureRows(patient().chtNo, {}))
            if (row.Rec_Kind == Class_Capture::SmallPicture)
                entries += {QString("%1 %2").arg(dashedYmd(row.Rec_Ymd)).arg(row.Rec_PicNo), row.fileName()};
        const QString photo = photoName(patient().chtNo);
        if (QFile::exists(findPicture(photo))) entries += {"환자사진", photo};
    }
    shelf_->setEntries(entries);
}

void frmChtSmallPic::addFile(const QString &path)
{
    if (path.isEmpty() || patient().isNobody()) return;
    try {
        addSmallPicture(patient(), PictureShelf::pictureIn(path));
        read();
    } catch (const Failure &failure) {
        tell(failure.text, name(), Sign::Warning);
    }
}
