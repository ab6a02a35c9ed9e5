#include "chart/shell/panecolours.h"

#include "chart/patient/agecolours.h"
#include "look/pane.h"
#include "look/panearea.h"
#include "platform/linefile.h"

#include <QApplication>
#include <QColorDialog>
#include <QEvent>

static const char file[] = "ChartForm_Color.ini";

// As the file and the pane call them.
static const struct {
    const char *name, *pane;
} colourable[] = {{"History", "History"},
                  {"Disease", "Disease"},
                  {"Slip", "Slip"},
                  {"DayCalender", "내원달력"},
                  {"Select_All", "모음장"}};
static const QString designed = "-1";

PaneColours::PaneColours(PaneArea *area) : QObject(area), area_(area) {}

void PaneColours::load()
{
    for (const QString &line : readLines(file))
        for (const auto &[name, title] : colourable) {
            Pane *pane = area_->pane(title);
            const QString number = line.section('^', 1).trimmed();
            const bool isColour = !number.isEmpty() && number[0].isDigit();
            if (pane && line.section('^', 0, 0) == name && isColour) pane->setColour(colourOfNumber(number));
        }
}

bool PaneColours::save() const
{
    QStringList lines;
    for (const auto &[name, title] : colourable) {
        const Pane *pane = area_->pane(title);
        const QColor colour = pane ? pane->colour() : QColor();
        lines += QString(name) + '^' + (colour.isValid() ? colourNumber(colour) : designed);
    }
    return writeLines(file, lines);
}

void PaneColours::setPicking(bool on)
{
    if (on != picking_) on ? qApp->installEventFilter(this) : qApp->removeEventFilter(this);
    picking_ = on;
}

bool PaneColours::eventFilter(QObject *watched, QEvent *event)
{
    const auto *widget = qobject_cast<QWidget *>(watched);
    if (event->type() != QEvent::ContextMenu || !widget) return false;
    for (const auto &[name, title] : colourable) {
        Pane *pane = area_->pane(title);
        if (!pane || !(pane == widget || pane->isAncestorOf(widget))) continue;
        const QColor chosen =
            QColorDialog::getColor(pane->colour().isValid() ? pane->colour() : Qt::white, area_);
        if (chosen.isValid()) pane->setColour(chosen);
        return true;
    }
    return false;
}
