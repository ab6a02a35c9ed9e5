#include "visit/panes/yearbar.h"

#include "look/celldelegate.h"
#include "look/fields.h"
#include "look/theme.h"

#include <QKeyEvent>
#include <QPainter>
#include <algorithm>

using Theme::Hue;

static const int yearWidth = 52;

YearBar::YearBar(QWidget *parent) : QWidget(parent)
{
    setFocusPolicy(Qt::StrongFocus);
    refuseInputMethod(this);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    if (parent) parent->installEventFilter(this);
}

void YearBar::setMonths(int newestYear, const QStringList &months)
{
    months_.clear();
    years_ = {newestYear};
    for (const QString &month : months) {
        const int year = month.left(4).toInt();
        if (year <= newestYear - years) break;
        if (year < years_.last()) years_ += year;
        months_ += month;
    }
    current_ = months_.value(0);
    first_ = 0;
    updateGeometry();
    update();
}

void YearBar::setChosen(const QString &month)
{
    chosen_ = month;
    update();
}

void YearBar::setProtected(std::optional<bool> isProtected)
{
    protected_ = isProtected;
    update();
}

// ---- places

// A low pane needs its room for the visits themselves.
int YearBar::lines() const
{
    const int room = parentWidget() ? parentWidget()->height() / 120 : years;
    return std::min(std::max(room, 2), std::max(1, int(years_.size())));
}

bool YearBar::hasOlder() const { return first_ + lines() < years_.size(); }

QSize YearBar::sizeHint() const { return {200, lines() * cellHeight}; }

bool YearBar::eventFilter(QObject *parent, QEvent *event)
{
    if (event->type() == QEvent::Resize) {
        scrollTo(first_);
        updateGeometry();
    }
    return QWidget::eventFilter(parent, event);
}

QRect YearBar::yearCell(int line) const { return {0, line * cellHeight, yearWidth, cellHeight}; }

QRect YearBar::monthCell(int line, int month) const
{
    const int room = width() - yearWidth, left = yearWidth + room * (month - 1) / 12;
    return {left, line * cellHeight, yearWidth + room * month / 12 - left, cellHeight};
}

QString YearBar::monthAt(const QPoint &point) const
{
    for (int line = 0; line < lines(); ++line)
        for (int month = 1; month <= 12; ++month) {
            const QString found =
                QString("%1%2").arg(years_.value(first_ + line)).arg(month, 2, 10, QChar('0'));
            if (monthCell(line, month).contains(point) && months_.contains(found)) return found;
        }
    return {};
}

// ---- drawing

void YearBar::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setFont(Theme::font(13));
    painter.fillRect(rect(), Theme::colour(Hue::Surface));
    if (protected_ && first_ == 0)
        painter.fillRect(yearCell(0), Theme::colour(*protected_ ? Fill::Fixed : Fill::Open));

    const auto text = [&](const QRect &cell, Qt::Alignment alignment, int number, Tone tone) {
        painter.setPen(Theme::colour(tone));
        painter.drawText(cell.adjusted(cellPadding, 0, -cellPadding, 0), int(alignment | Qt::AlignVCenter),
                         QString::number(number));
    };
    for (int line = 0; line < lines() && !years_.isEmpty(); ++line) {
        const int year = years_[first_ + line];
        const bool isMarked = line + first_ == 0 && protected_;
        const bool visited = std::any_of(months_.begin(), months_.end(), [year](const QString &month) {
            return month.startsWith(QString::number(year));
        });
        text(yearCell(line), Qt::AlignLeft, year, visited && !isMarked ? Tone::Warning : Tone::Plain);
        for (int month = 1; month <= 12; ++month) {
            const QString key = QString("%1%2").arg(year).arg(month, 2, 10, QChar('0'));
            const QRect cell = monthCell(line, month);
            if (!months_.contains(key)) continue;
            if (key == chosen_) painter.fillRect(cell, Theme::colour(Hue::Selected));
            text(cell, Qt::AlignRight, month, Tone::Warning);
            if (key == current_ && hasFocus()) Theme::drawFrame(painter, cell, 2, Theme::colour(Hue::Accent));
        }
    }
    if (lines() < years_.size()) {
        const QRect last = yearCell(lines() - 1);
        QIcon(hasOlder() ? ":/look/images/down.png" : ":/look/images/up.png")
            .paint(&painter, QRect(last.right() - 11, last.center().y() - 1, 7, 4));
    }
}

// ---- mouse and keys

void YearBar::mousePressEvent(QMouseEvent *event)
{
    const QPoint point = event->position().toPoint();
    if (event->button() == Qt::RightButton) {
        if (protected_ && first_ == 0 && yearCell(0).contains(point)) emit protectionWanted(!*protected_);
        return;
    }
    if (yearCell(lines() - 1).contains(point)) return scrollTo(hasOlder() ? first_ + 1 : 0);
    const QString month = monthAt(point);
    if (month.isEmpty()) return;
    current_ = month;
    emit monthChosen(month);
}

void YearBar::wheelEvent(QWheelEvent *event) { scrollTo(first_ + (event->angleDelta().y() < 0 ? 1 : -1)); }

void YearBar::scrollTo(int first)
{
    first_ = std::clamp(first, 0, std::max(0, int(years_.size()) - lines()));
    update();
}

void YearBar::walkTo(const QString &month)
{
    current_ = month;
    const int line = int(years_.indexOf(month.left(4).toInt()));
    scrollTo(std::clamp(first_, line - lines() + 1, line));
}

void YearBar::keyPressEvent(QKeyEvent *key)
{
    const int at = int(months_.indexOf(current_)), last = int(months_.size()) - 1;
    if (at < 0) return QWidget::keyPressEvent(key);
    switch (key->key()) {
    case Qt::Key_Left:
    case Qt::Key_Down: return walkTo(months_[std::min(at + 1, last)]);
    case Qt::Key_Right:
    case Qt::Key_Up: return walkTo(months_[std::max(at - 1, 0)]);
    case Qt::Key_Return:
    case Qt::Key_Enter: emit monthChosen(current_); return;
    }
    QWidget::keyPressEvent(key);
}
