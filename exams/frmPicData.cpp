#include "exams/frmPicData.h"

#include "exams/pictureshelf.h"
#include "look/sheetview.h"
#include "platform/prompts.h"

#include <QFileInfo>

frmPicData::frmPicData(QWidget *parent) : Dialog("화상자료", parent), shelf_(new PictureShelf(260))
{
    shelf_->list()->setFramed(true);
    body()->addWidget(shelf_, 1);
    addMain("크게 보기", [this] { shelf_->enlarge(); });
    addButton("추가 (Insert)", [this] { addFile(shelf_->askForFile()); });
    addButton("삭제 (F12)", [this] { removeChosen(); });
    addWayOut("닫기 (Esc)");
    resize(1000, 640);
    change([] {});
    shelf_->setFocus();
}

void frmPicData::change(const std::function<void()> &step, const QString &titleToShow)
{
    try {
        step();
        pictures_ = LibraryPicture::all();
    } catch (const Failure &failure) {
        return tell(failure.text, windowTitle(), Sign::Warning);
    }
    QList<PictureShelf::Entry> entries;
    int chosen = shelf_->chosen();
    for (const LibraryPicture &picture : std::as_const(pictures_)) {
        if (picture.Rec_Title == titleToShow) chosen = int(entries.size());
        entries += {picture.Rec_Title, picture.fileName()};
    }
    shelf_->setEntries(entries, chosen);
}

void frmPicData::addFile(const QString &path)
{
    if (path.isEmpty()) return;
    const QString title =
        askText("그림의 제목을 입력하세요", windowTitle(), QFileInfo(path).completeBaseName())
            .value_or(QString())
            .trimmed();
    if (!title.isEmpty()) change([&] { LibraryPicture::file(PictureShelf::pictureIn(path), title); }, title);
}

void frmPicData::removeChosen()
{
    if (shelf_->chosen() < 0) return;
    const LibraryPicture picture = pictures_[shelf_->chosen()];
    if (ask(picture.Rec_Title.text() + "\n\n이 그림을 삭제합니다.", "삭제"))
        change([&] { picture.remove(); });
}
