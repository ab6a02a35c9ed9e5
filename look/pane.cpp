#include "look/pane.h"

#include "look/fields.h"
#include "look/monthcalendar.h"
#include "look/sheetview.h"
#include "look/theme.h"

#include <QApplication>
#include <QHBoxLayout>
#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QShortcut>

using Theme::Hue;

static const int headHeight = 26; // with the line below it

Pane::Pane(const QString &name, QWidget *parent)
    : QWidget(parent), head_(new PaneHead(this)), headLine_(new QHBoxLayout(head_)),
      name_(new QLabel(name, head_)), report_(new QLabel(head_))
{
    name_->setTextFormat(Qt::PlainText);
    name_->setProperty("role", "strong");
    headLine_->setContentsMargins(6, 0, 4, 0);
    headLine_->setSpacing(8);
    headLine_->addWidget(name_);
    headLine_->addWidget(report_, 1);
    report_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred); // cut, rather than widen the pane
    head_->setFixedHeight(headHeight);

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(1, 1, 1, 1); // the frame
    layout->setSpacing(0);
    layout->addWidget(head_);
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget *, QWidget *now) { follow(now); });
}

// The focus leaves while the widget beneath is taken apart, when this is no pane any more.
Pane::~Pane() { disconnect(qApp, nullptr, this, nullptr); }

QString Pane::name() const { return name_->text(); }
void Pane::setName(const QString &name) { name_->setText(name); }
void Pane::setReport(const QString &text) { report_->setText(text); }

QPushButton *Pane::addCommand(const QString &text, const QKeySequence &key)
{
    auto *button = new QPushButton(text, head_);
    button->setFocusPolicy(Qt::NoFocus); // the keys stay in the content
    headLine_->addWidget(button);
    if (key.isEmpty()) return button;
    button->setToolTip(key.toString());
    (new QShortcut(key, button, button, &QPushButton::click))->setAutoRepeat(false);
    return button;
}

void Pane::setContent(QWidget *content)
{
    delete content_;
    content_ = content;
    static_cast<QVBoxLayout *>(layout())->addWidget(content, 1);
}

namespace
{
// Shows what stands first, and whatever size it gets, the field that is typed in.
class ScrollingFields : public QScrollArea
{
public:
    using QScrollArea::QScrollArea;

protected:
    void resizeEvent(QResizeEvent *event) override
    {
        QScrollArea::resizeEvent(event);
        verticalScrollBar()->setValue(0);
        if (QWidget *field = widget()->focusWidget()) ensureWidgetVisible(field, 0, 8);
    }
};
} // namespace

void Pane::setScrollingContent(QWidget *content, QWidget *beside)
{
    auto *area = new ScrollingFields(this);
    auto *inside = new QWidget;
    auto *layout = new QVBoxLayout(inside);
    layout->setContentsMargins(6, 6, 6, 6);
    layout->addWidget(content);
    layout->addStretch();
    area->setWidgetResizable(true);
    area->setFocusPolicy(Qt::NoFocus);
    area->setWidget(inside);
    connect(this, &Pane::deactivated, area, [area] { area->verticalScrollBar()->setValue(0); });
    if (!beside) return setContent(area);
    auto *both = new QWidget;
    auto *columns = new QHBoxLayout(both);
    columns->setContentsMargins(0, 0, 0, 0);
    columns->setSpacing(0);
    columns->addWidget(area, 1);
    columns->addWidget(beside);
    setContent(both);
}

void Pane::setColour(const QColor &background)
{
    colour_ = background;
    QPalette palette;
    if (background.isValid()) palette.setColor(QPalette::Base, background);
    // Under a style sheet a grid hands its palette down only once, when it is first shown.
    for (auto *grid : findChildren<SheetView *>()) {
        grid->setPalette(palette);
        grid->viewport()->setPalette(palette);
    }
    for (auto *calendar : findChildren<MonthCalendar *>()) calendar->setPalette(palette);
}

void Pane::activate()
{
    show();
    raise();
    if (lastFocus_ && !lastFocus_->isVisibleTo(this)) lastFocus_ = nullptr; // on a page that was turned since
    if (!lastFocus_ && content_) lastFocus_ = content_->focusProxy();
    if (lastFocus_) return typeOn(lastFocus_);
    for (QWidget *child : findChildren<QWidget *>())
        if (child->focusPolicy() & Qt::TabFocus && child->isEnabled()) return typeOn(child);
}

// A dialog or another program takes the keys for a while, but the pane stays the one that is worked in.
void Pane::follow(QWidget *focus)
{
    if (!focus || focus->window() != window()) return;
    const bool inside = isAncestorOf(focus);
    if (inside) lastFocus_ = focus;
    for (QWidget *above = focus; inside && above != this; above = above->parentWidget())
        if (auto *area = qobject_cast<QScrollArea *>(above)) area->ensureWidgetVisible(focus, 0, 8);
    if (inside == active_) return;
    active_ = inside;
    update();
    inside ? emit activated() : emit deactivated();
}

void Pane::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), Theme::colour(Hue::Surface));
    Theme::drawFrame(painter, rect(), 1, Theme::colour(Hue::Edge));
    const int below = 1 + headHeight, line = active_ ? 2 : 1;
    painter.fillRect(1, below - line, width() - 2, line, Theme::colour(active_ ? Hue::Accent : Hue::Edge));
}

Pane *paneOf(const QString &name, QWidget *content)
{
    auto *pane = new Pane(name);
    pane->setContent(content);
    return pane;
}
