#include "foundation/previewpages.h"

#include <algorithm>

const QList<PreviewZoom> previewZooms{
    {"200%", PreviewZoom::Percent, 200},
    {"150%", PreviewZoom::Percent, 150},
    {"100%", PreviewZoom::Percent, 100},
    {"75%", PreviewZoom::Percent, 75},
    {"50%", PreviewZoom::Percent, 50},
    {"25%", PreviewZoom::Percent, 25},
    {"10%", PreviewZoom::Percent, 10},
    {"Page Width", PreviewZoom::PageWidth},
    {"Page Height", PreviewZoom::PageHeight},
    {"Whole Page", PreviewZoom::WholePages},
    {"Two Pages", PreviewZoom::WholePages, 100, 2, 1},
    {"Three Pages", PreviewZoom::WholePages, 100, 3, 1},
    {"Four Pages", PreviewZoom::WholePages, 100, 2, 2},
    {"Six Pages", PreviewZoom::WholePages, 100, 3, 2},
};

double PreviewZoom::scale(const QSizeF &paper, const QSizeF &room, double gap, double dotsPerMm) const
{
    const double width = (room.width() - gap * (across + 1)) / (paper.width() * across);
    const double height = (room.height() - gap * (down + 1)) / (paper.height() * down);
    switch (fit) {
    case Percent: return dotsPerMm * percent / 100;
    case PageWidth: return std::max(width, 0.1);
    case PageHeight: return std::max(height, 0.1);
    case WholePages: return std::max(std::min(width, height), 0.1);
    }
    return dotsPerMm;
}

void PreviewPages::next()
{
    if (hasNext()) current += shown;
}

void PreviewPages::previous() { current = std::max(1, current - shown); }

QString PreviewPages::text() const { return QString("Page %1 of %2").arg(current).arg(count); }
