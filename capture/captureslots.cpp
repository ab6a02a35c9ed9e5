#include "capture/captureslots.h"

#include "foundation/texts.h"
#include "platform/clock.h"
#include "platform/pictures.h"
#include "platform/prompts.h"

#include <QFileInfo>

void SelectedRing::toggle(int place)
{
    if (places_.removeOne(place)) return;
    if (places_.size() == 4) places_.removeFirst();
    places_ += place;
}

// ---- slots

CaptureSlots::CaptureSlots() { setOwner({}); }

void CaptureSlots::setOwner(const PictureOwner &owner)
{
    owner_ = owner;
    if (!owner_.day.isValid()) owner_.day = Clock::today();
    const QString ymd = owner_.day.toString("yyyyMMdd");
    for (int slot = 1; slot <= lastCapture; ++slot) {
        const Picture &held = at(slot);
        if (held.row &&
            (held.row->Rec_Code->compare(owner_.chtNo, Qt::CaseInsensitive) || held.row->Rec_Ymd != ymd))
            put(slot, {held.image, held.memo, held.title, {}, {}, held.storedFor});
    }
    emit ownerChanged();
}

void CaptureSlots::put(int slot, const Picture &picture)
{
    pictures_[slot] = picture;
    if (!picture.isUsed()) ring.remove(slot);
    emit changed();
}

QList<Picture> CaptureSlots::held(int to) const
{
    QList<Picture> pictures;
    for (int slot = 1; slot <= to; ++slot)
        if (!at(slot).image.isNull()) pictures += at(slot);
    return pictures;
}

QList<int> CaptureSlots::slotsToStore(const PictureOwner &owner) const
{
    QList<int> all, own;
    QStringList others;
    for (int slot = 1; slot <= lastCapture; ++slot) {
        if (at(slot).image.isNull()) continue;
        all += slot;
        const PictureOwner &before = at(slot).storedFor;
        const bool isOwn = !before.chtNo.compare(owner.chtNo, Qt::CaseInsensitive) && before.day == owner.day;
        if (before.chtNo.isEmpty() || isOwn)
            own += slot;
        else
            others += QString("%1 %2 (%3)").arg(before.chtNo, before.name, before.day.toString(Qt::ISODate));
    }
    others.removeDuplicates();
    const bool storesAll =
        others.isEmpty() ||
        ask(QString("이미 다른 환자나 날짜로 저장한 그림이 있습니다.\n\n%1\n\n"
                    "이 그림도 '%2 %3 (%4)'(으)로 저장할까요?\n\n"
                    "아니오(No) : 나머지 그림만 저장")
                .arg(others.join('\n'), owner.chtNo, owner.name, owner.day.toString(Qt::ISODate)),
            "화상저장", Answer::No, Sign::Warning);
    return storesAll ? all : own;
}

void CaptureSlots::setStored(const QList<int> &stored, const PictureOwner &owner)
{
    for (const int slot : stored) {
        pictures_[slot].storedFor = owner;
        keep({at(slot)});
    }
}

void CaptureSlots::keep(const QList<Picture> &stored)
{
    for (const Picture &picture : stored) kept_ += picture.image.cacheKey();
}

bool CaptureSlots::mayLeave() const
{
    const auto isKept = [this](const Picture &picture) { return kept_.contains(picture.image.cacheKey()); };
    return (std::ranges::all_of(held(lastCapture), isKept) && !holdsDrawing()) ||
           ask("저장하지 않은 그림이 있습니다.\n\n저장하지 않고 넘어갈까요?", "화상저장", Answer::No,
               Sign::Warning);
}

bool CaptureSlots::mayLeaveOutDrawing() const
{
    return !holdsDrawing() || ask("그림에 그린 것이 아직 '켑쳐 그림'에 없습니다.\n"
                                  "'일반 포인트'로 끌어다 놓으면 들어갑니다.\n\n그린 것은 빼고 계속할까요?",
                                  "화상저장", Answer::No, Sign::Warning);
}

void CaptureSlots::toggle(int slot)
{
    if (at(slot).isUsed()) ring.toggle(slot);
    emit changed();
}

QList<int> CaptureSlots::selectedSlots() const
{
    QList<int> numbers;
    for (int slot = 1; slot <= last; ++slot)
        if (ring.has(slot)) numbers += slot;
    return numbers;
}

QList<Picture> CaptureSlots::selected() const
{
    QList<Picture> pictures;
    for (int slot : selectedSlots())
        if (!at(slot).image.isNull()) pictures += at(slot);
    return pictures;
}

QImage CaptureSlots::take(const std::function<QImage()> &next, bool series)
{
    int slot = 1;
    while (slot <= lastCapture && at(slot).isUsed()) ++slot;
    QImage taken;
    for (; slot <= lastCapture && (series || taken.isNull()); ++slot) {
        const QImage image = next();
        if (image.isNull()) break;
        put(slot, {taken = image});
    }
    return taken;
}

void CaptureSlots::edit(int slot, const QImage &image)
{
    pictures_[slot].image = image;
    emit changed();
}

void CaptureSlots::setFindings(int slot, const QString &memo, const QString &title)
{
    if (at(slot).memo != memo || at(slot).title != title.trimmed()) kept_.remove(at(slot).image.cacheKey());
    pictures_[slot].memo = memo;
    pictures_[slot].title = title.trimmed();
    emit changed();
}

void CaptureSlots::apply(Effect effect)
{
    for (int slot : selectedSlots()) edit(slot, withEffect(at(slot).image, effect));
}

void CaptureSlots::loadForEditing(const PictureOwner &owner)
{
    Form_Clear2();
    setOwner(owner);
    if (!owner.day.isValid()) return;
    QList<int> loaded;
    for (const Picture &picture : picturesToEdit(owner.chtNo, owner.day.toString("yyyyMMdd"), last)) {
        loaded += int(loaded.size()) + 1;
        put(loaded.last(), picture);
    }
    setStored(loaded, owner);
}

void CaptureSlots::loadReferences(const QStringList &paths)
{
    int slot = firstReference;
    for (qsizetype i = 0; i < paths.size() && slot <= last; ++i)
        if (const QImage image = readPicture(paths[i]); !image.isNull()) put(slot++, {image});
}

void CaptureSlots::clearReferences()
{
    for (int slot = firstReference; slot <= last; ++slot) put(slot, {});
}

void CaptureSlots::clearUpTo(int to)
{
    for (int slot = 1; slot <= to; ++slot) put(slot, {});
    setOwner({});
}

void CaptureSlots::deleteSelected()
{
    const QList<int> chosen = selectedSlots();
    const auto isStored = [this](int slot) { return slot <= lastCapture && at(slot).showsStored(); };
    const bool storedToo =
        std::any_of(chosen.begin(), chosen.end(), isStored) && ask("Database도 삭제를 할까요?", "Delete");
    for (int slot : chosen)
        if (!storedToo || !isStored(slot) || deletePicture(*at(slot).row)) put(slot, {});
}

void CaptureSlots::forget(const QList<Class_Capture> &rows)
{
    for (int slot = 1; slot <= last; ++slot)
        for (const Class_Capture &row : rows)
            if (const Picture &shown = at(slot); shown.row && shown.row->Rec_Key == row.Rec_Key)
                put(slot, {shown.image, shown.memo, shown.title});
}

// ---- bookmarks

void Bookmarks::BookMark_Search(const QString &chtNo, const QString &ymd)
{
    if (chtNo.isEmpty()) return;
    QList<Class_Capture> rows = pictureRows(chtNo, ymd);
    std::stable_sort(rows.begin(), rows.end(), [](const Class_Capture &a, const Class_Capture &b) {
        return a.Rec_Ymd == b.Rec_Ymd ? a.Rec_PicNm.text() < b.Rec_PicNm.text()
                                      : a.Rec_Ymd.text() > b.Rec_Ymd.text();
    });
    list_.clear();
    for (const Class_Capture &row : rows)
        if (!row.Rec_PicNm->isEmpty()) list_ += Entry{findPicture(row.fileName()), dashedYmd(row.Rec_Ymd)};
    showPage(0);
}

void Bookmarks::setFiles(const QStringList &paths)
{
    list_.clear();
    for (const QString &path : paths) list_ += Entry{path, QFileInfo(path).fileName()};
    showPage(0);
}

void Bookmarks::add(const QList<Picture> &pictures)
{
    for (const Picture &picture : pictures) {
        list_ += Entry{{}, picture.title, picture.image};
        const auto free =
            std::find_if(page_.begin(), page_.end(), [](const Entry &box) { return box.image.isNull(); });
        if (free != page_.end()) *free = list_.last();
    }
    emit station_.changed();
}

void Bookmarks::turn(int pages)
{
    if (const int first = first_ + pages * boxes; first >= 0 && first < count()) showPage(first);
}

void Bookmarks::showPage(int first)
{
    first_ = first;
    for (int box = 0; box < boxes; ++box) {
        station_.ring.remove(SelectedRing::ofBookmark(box));
        page_[box] = list_.value(first + box);
        if (page_[box].image.isNull()) page_[box].image = readPicture(page_[box].path);
    }
    emit station_.changed();
}

void Bookmarks::toggle(int box)
{
    if (!at(box).image.isNull()) station_.ring.toggle(SelectedRing::ofBookmark(box));
    emit station_.changed();
}

void Bookmarks::removeSelected()
{
    for (int box = 0; box < boxes; ++box) {
        if (isSelected(box)) page_[box] = {};
        station_.ring.remove(SelectedRing::ofBookmark(box));
    }
    emit station_.changed();
}

QList<QImage> Bookmarks::compared() const
{
    QList<QImage> images;
    for (const Picture &picture : station_.selected()) images += picture.image;
    for (int box = 0; box < boxes; ++box)
        if (isSelected(box)) images += at(box).image;
    return images;
}
