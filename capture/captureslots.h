#pragma once
#include "capture/drawing.h"
#include "capture/store.h"

#include <QObject>
#include <array>

// The pictures that are selected, among slots and bookmarks alike. A fifth takes the place of the oldest.
class SelectedRing
{
public:
    static int ofBookmark(int box) { return 50 + box; } // a slot goes by its number

    bool has(int place) const { return places_.contains(place); }
    void toggle(int place);
    void remove(int place) { places_.removeOne(place); }

private:
    QList<int> places_;
};

// What the capture station holds. Slots 1 to 8 are the pictures of its patient, and only they are saved; 9 to
// 20 are there to compare with.
class CaptureSlots : public QObject
{
    Q_OBJECT
public:
    static constexpr int lastCapture = 8, firstReference = 9, last = 20;

    CaptureSlots();

    const PictureOwner &owner() const { return owner_; }
    // Pictures that are held become this owner's: one that showed another's stored picture is a new one now.
    void setOwner(const PictureOwner &owner);
    const Picture &at(int slot) const { return pictures_[slot]; }
    QList<Picture> held(int to = last) const; // the slots up to this one that hold a picture
    // The slots to store for this owner. Asks about pictures that are stored for another patient or day.
    QList<int> slotsToStore(const PictureOwner &owner) const;
    void setStored(const QList<int> &stored, const PictureOwner &owner);
    void keep(const QList<Picture> &stored); // they are on the disk as they are here
    bool mayLeave() const;                   // asks when one of the patient's isn't, or something is drawn

    // Whether the view shows something drawn that no slot has taken over. Its window says so.
    std::function<bool()> holdsDrawing = [] { return false; };
    bool mayLeaveOutDrawing() const; // asks when it does

    SelectedRing ring;
    void toggle(int slot);
    QList<int> selectedSlots() const;
    QList<Picture> selected() const; // those that hold a picture, in the order of their slots

    // A new picture into the first free slot; as a series, others into every slot after it, used or not.
    // Answers the last one taken, which is null when no slot was free.
    QImage take(const std::function<QImage()> &next, bool series = false);
    void edit(int slot, const QImage &image); // the same picture, changed
    void setFindings(int slot, const QString &memo, const QString &title);
    void apply(Effect effect); // to the selected ones

    void loadForEditing(const PictureOwner &owner);
    void loadReferences(const QStringList &paths); // from slot 9 on; what is no picture is passed over
    void clearReferences();

    void Form_Clear() { clearUpTo(last); } // and the patient
    void Form_Clear2() { clearUpTo(lastCapture); }
    void deleteSelected();                         // asks whether the stored ones among them go too
    void forget(const QList<Class_Capture> &rows); // deleted elsewhere: what shows them is a new picture now

signals:
    void changed();
    void ownerChanged();

private:
    void put(int slot, const Picture &picture);
    void clearUpTo(int slot);

    PictureOwner owner_;
    std::array<Picture, last + 1> pictures_; // from 1
    QSet<qint64> kept_;                      // the images of those that are stored
};

// Pictures to compare with, ten at a time. They are files, or copies of slots that exist nowhere else.
class Bookmarks
{
public:
    static constexpr int boxes = 10;

    explicit Bookmarks(CaptureSlots &station) : station_(station) {}

    void BookMark_Search(const QString &chtNo, const QString &ymd); // no day: all of the patient's pictures
    void setFiles(const QStringList &paths);
    void add(const QList<Picture> &pictures);

    struct Entry {
        QString path = {}; // empty for a copy
        QString label = {};
        QImage image = {};
    };
    const Entry &at(int box) const { return page_[box]; } // from 0
    int count() const { return int(list_.size()); }
    int first() const { return first_; } // the place in the list of box 0
    bool hasNext() const { return first_ + boxes < count(); }
    void turn(int pages);

    bool isSelected(int box) const { return station_.ring.has(SelectedRing::ofBookmark(box)); }
    void toggle(int box);
    void removeSelected();          // from their boxes; the list keeps them
    QList<QImage> compared() const; // the selected slots, then the selected bookmarks

private:
    void showPage(int first);

    CaptureSlots &station_; // whose changed() speaks for both
    QList<Entry> list_;
    std::array<Entry, boxes> page_;
    int first_ = 0;
};
