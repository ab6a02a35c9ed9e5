#include "look/sheethead.h"

#include "look/celldelegate.h"
#include "look/theme.h"

#include <QPaintEvent>
#include <QPainter>

using Theme::Hue;

static const int rowHeadWidth = 34, oneLine = 24, twoLines = 38;

SheetHead::SheetHead(Qt::Orientation orientation, QWidget *parent) : QHeaderView(orientation, parent)
{
    setHighlightSections(false);
    setSectionsClickable(true);
    setMinimumSectionSize(0);
    setFont(Theme::font(12));
}

QSize SheetHead::sizeHint() const
{
    if (orientation() == Qt::Vertical) return {rowHeadWidth, 0};
    return {0, needsTwoLines() ? twoLines : oneLine};
}

void SheetHead::paintEvent(QPaintEvent *event)
{
    QPainter(viewport()).fillRect(event->rect(), Theme::colour(Hue::Head));
    QHeaderView::paintEvent(event);
}

void SheetHead::paintSection(QPainter *painter, const QRect &rect, int section) const
{
    const bool titles = orientation() == Qt::Horizontal;
    painter->fillRect(rect, Theme::colour(Hue::Head));
    drawCellLines(painter, rect, Hue::Line, Hue::Rule);
    const Tone tone = titles ? Tone::Quiet : Tone(value(section, Sheet::ToneRole).toInt());
    const int alignment = titles ? value(section, Qt::TextAlignmentRole).toInt() : int(Qt::AlignCenter);
    painter->setPen(Theme::colour(tone));
    painter->setFont(font());
    painter->drawText(textRect(rect), alignment | Qt::TextWordWrap,
                      value(section, Qt::DisplayRole).toString());
}

QVariant SheetHead::value(int section, int role) const
{
    return model() ? model()->headerData(section, orientation(), role) : QVariant();
}
QRect SheetHead::textRect(const QRect &rect) const
{
    return orientation() == Qt::Horizontal ? rect.adjusted(cellPadding, 0, -cellPadding - 1, -1)
                                           : rect.adjusted(0, 0, -1, -1);
}

bool SheetHead::needsTwoLines() const
{
    for (int i = 0; i < count(); ++i) {
        const QString title = value(i, Qt::DisplayRole).toString();
        const int free = textRect({0, 0, sectionSize(i), oneLine}).width();
        if (!isSectionHidden(i) && (title.contains('\n') || fontMetrics().horizontalAdvance(title) > free))
            return true;
    }
    return false;
}
