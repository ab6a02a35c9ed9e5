#pragma once
#include "platform/sheet.h"

#include <QColor>
#include <QFont>

class QApplication;
class QPainter;
class QWidget;

// The look of all three programs. A program calls Theme::apply once; after that a window never styles itself.
// It says what a thing is by a property, and the style sheet (look.qss) knows the rest:
//
//     role    "main", "danger" on a button; "quiet", "strong", "large", "amount" on a label
//     wrong   on a field whose content can't stay as it is
//     large   on the field that matters most
//     tall    on the few fields of a dialog that has nothing else
//     framed  on a grid in a dialog
namespace Theme
{
enum class Hue {
    Ground,
    Surface,
    Head,
    Line,
    Rule,
    Edge,
    Frame,
    Ink,
    Quiet,
    Faint,
    Accent,
    Selected,
    Error,
    VisitFrame
};

QColor colour(Hue hue);
QColor colour(Tone tone);
QColor colour(Fill fill); // no colour for Fill::None

// Inside the rectangle, and sharp at every device pixel ratio.
void drawFrame(QPainter &painter, const QRect &rect, int width, const QColor &colour);

QFont font(int pixels, bool bold = false); // 13 text, 12 titles and labels, 18 and 24 what matters most

void apply(QApplication &app);

// Sets a property of the list above on a widget that is already on screen.
void mark(QWidget *widget, const char *property, const QVariant &value);
} // namespace Theme
