#pragma once
#include <QList>
#include <QSizeF>
#include <QString>

// How large a preview shows its pages: at a percentage, or as many as it has room for.
struct PreviewZoom {
    enum Fit { Percent, PageWidth, PageHeight, WholePages };

    const char *label;
    Fit fit;
    int percent = 100;
    int across = 1, down = 1; // pages shown at once

    int shown() const { return across * down; }
    // Dots to the millimetre for pages of this size with a gap around each.
    double scale(const QSizeF &paper, const QSizeF &room, double gap, double dotsPerMm) const;
};
extern const QList<PreviewZoom> previewZooms; // in the order of the page setup's list
static constexpr int firstPreviewZoom = 3;    // 75%
static constexpr int wholePageZoom = 9;

// Which pages a preview shows: from `current` on, so many at once.
class PreviewPages
{
public:
    int count = 1;
    int shown = 1;
    int current = 1;

    bool hasNext() const { return current + shown <= count; }
    bool hasPrevious() const { return current > 1; }
    void next();
    void previous();
    QString text() const; // "Page 2 of 5"
};
