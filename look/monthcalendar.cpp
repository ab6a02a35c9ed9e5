#include "look/monthcalendar.h"

#include "look/fields.h"
#include "look/theme.h"
#include "platform/clock.h"

#include <QHelpEvent>
#include <QKeyEvent>
#include <QPainter>
#include <QToolTip>

using Theme::Hue;

// Line 0 holds the month and its arrows, line 1 the weekdays, lines 2 to 7 the weeks.
static const int lines = 8, highestLine = 26;

MonthCalendar::MonthCalendar(QWidget *parent) : QWidget(parent), date_(Clock::today())
{
    setFocusPolicy(Qt::StrongFocus);
    refuseInputMethod(this);
}

void MonthCalendar::setDate(const QDate &date)
{
    if (!date.isValid() || date == date_) return;
    const bool otherMonth = date.year() != date_.year() || date.month() != date_.month();
    date_ = date;
    if (otherMonth) {
        days_.clear();
        emit monthShown(first());
    }
    emit dateShown(date);
    update();
}

void MonthCalendar::setDays(const QMap<QDate, Day> &days)
{
    days_ = days;
    update();
}

void MonthCalendar::setWithLines(bool on)
{
    withLines_ = on;
    update();
}

QRect MonthCalendar::cell(int line, int weekday) const
{
    const int high = qMin(height(), lines * highestLine);
    const auto topOf = [&](int line) {
        if (!withLines_) return line * high / lines;
        return line <= 2 ? line * highestLine
                         : 2 * highestLine + (line - 2) * (height() - 2 * highestLine) / (lines - 2);
    };
    const int left = weekday * width() / 7, top = topOf(line);
    return {left, top, (weekday + 1) * width() / 7 - left, topOf(line + 1) - top};
}

QRect MonthCalendar::cell(const QDate &day) const
{
    const int before = first().dayOfWeek() % 7; // Sunday stands first
    const int place = before + day.day() - 1;
    return cell(2 + place / 7, place % 7);
}

QRect MonthCalendar::arrow(bool next) const { return cell(0, next ? 6 : 0); }

QDate MonthCalendar::dayAt(const QPoint &point) const
{
    for (QDate day = first(); day.month() == date_.month(); day = day.addDays(1))
        if (cell(day).contains(point)) return day;
    return {};
}

static void drawArrow(QPainter &painter, const QRect &cell, bool next)
{
    const QPointF centre = QRectF(cell).center();
    const qreal tip = next ? 5.5 : -5.5;
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(Theme::colour(Hue::Ink));
    painter.drawPolygon(
        QPolygonF{centre + QPointF(tip, 0), centre + QPointF(-tip, -6), centre + QPointF(-tip, 6)});
    painter.setRenderHint(QPainter::Antialiasing, false);
}

void MonthCalendar::drawDay(QPainter &painter, const QDate &day) const
{
    const Day about = days_.value(day);
    const QRect box = cell(day).adjusted(1, 1, -1, -1);
    const bool current = day == date_;
    if (about.fill != Fill::None)
        painter.fillRect(box, Theme::colour(about.fill));
    else if (current)
        painter.fillRect(box, Theme::colour(Hue::Selected));
    if (current) {
        Theme::drawFrame(painter, box, 2, Theme::colour(Hue::Accent));
    } else if (about.framed || about.fill != Fill::None) {
        Theme::drawFrame(painter, box, 1, Theme::colour(Hue::VisitFrame));
    }
    const bool red = about.holiday || day.dayOfWeek() == Qt::Sunday;
    painter.setPen(Theme::colour(red ? Tone::Warning : Tone::Plain));
    const QString number = QString::number(day.day()) + about.mark;
    if (!withLines_) return painter.drawText(box, Qt::AlignCenter, number);
    if (!current) Theme::drawFrame(painter, box, 1, Theme::colour(Hue::Line));
    const QRect inside = box.adjusted(5, 3, -5, -3);
    painter.drawText(inside, Qt::AlignLeft | Qt::AlignTop, number);
    drawLines(painter, inside.adjusted(0, 18, 0, 0), about.lines);
}

void MonthCalendar::drawLines(QPainter &painter, const QRect &box, const QStringList &texts) const
{
    const int high = 17, room = box.height() / high;
    painter.save();
    painter.setFont(Theme::font(12));
    painter.setPen(Theme::colour(Hue::Ink));
    for (int i = 0; i < qMin(room, int(texts.size())); ++i) {
        const bool isCut = i == room - 1 && texts.size() > room;
        const QString text =
            painter.fontMetrics().elidedText(isCut ? "…" : texts[i], Qt::ElideRight, box.width());
        painter.drawText(QRect(box.left(), box.top() + i * high, box.width(), high), Qt::AlignVCenter, text);
    }
    painter.restore();
}

void MonthCalendar::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), palette().color(QPalette::Base));
    drawArrow(painter, arrow(false), false);
    drawArrow(painter, arrow(true), true);

    painter.setFont(Theme::font(13, true));
    painter.setPen(Theme::colour(Hue::Ink));
    painter.drawText(cell(0, 2).united(cell(0, 4)), Qt::AlignCenter, date_.toString("yyyy      M월"));

    painter.setFont(Theme::font(13));
    painter.fillRect(cell(1, 0).united(cell(1, 6)), Theme::colour(Hue::Head));
    for (int weekday = 0; weekday < 7; ++weekday) {
        painter.setPen(Theme::colour(weekday == 0 ? Tone::Warning : Tone::Plain));
        painter.drawText(cell(1, weekday), Qt::AlignCenter, QString("일월화수목금토").mid(weekday, 1));
    }
    for (QDate day = first(); day.month() == date_.month(); day = day.addDays(1)) drawDay(painter, day);
}

void MonthCalendar::mousePressEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton) return event->ignore();
    if (arrow(false).contains(event->pos())) return setDate(date_.addMonths(-1));
    if (arrow(true).contains(event->pos())) return setDate(date_.addMonths(1));
    setDate(dayAt(event->pos()));
}

void MonthCalendar::mouseDoubleClickEvent(QMouseEvent *event)
{
    const QDate day = dayAt(event->pos());
    if (day.isValid())
        emit chosen(day);
    else
        mousePressEvent(event); // two quick clicks on an arrow are two months
}

void MonthCalendar::keyPressEvent(QKeyEvent *key)
{
    switch (key->key()) {
    case Qt::Key_Left: return setDate(date_.addDays(-1));
    case Qt::Key_Right: return setDate(date_.addDays(1));
    case Qt::Key_Up: return setDate(date_.addDays(-7));
    case Qt::Key_Down: return setDate(date_.addDays(7));
    case Qt::Key_PageUp: return setDate(date_.addMonths(-1));
    case Qt::Key_PageDown: return setDate(date_.addMonths(1));
    case Qt::Key_Return:
    case Qt::Key_Enter: emit chosen(date_); return;
    default: QWidget::keyPressEvent(key);
    }
}

bool MonthCalendar::event(QEvent *event)
{
    if (event->type() != QEvent::ToolTip) return QWidget::event(event);
    auto *help = static_cast<QHelpEvent *>(event);
    QToolTip::showText(help->globalPos(), days_.value(dayAt(help->pos())).tip, this);
    return true;
}
