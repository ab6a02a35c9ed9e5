#include "look/progress.h"

#include "look/theme.h"

#include <QApplication>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPainter>
#include <QPushButton>

using Theme::Hue;

static const int namesInView = 20; // all of them are in the tooltip and in skipped()

class Progress::Bar : public QWidget
{
public:
    Bar() { setFixedHeight(26); }
    int done = 0, total = 0;
    QString text; // in place of the two numbers

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.fillRect(rect(), Theme::colour(Hue::Head));
        Theme::drawFrame(painter, rect(), 1, Theme::colour(Hue::Edge));
        const QRect inside = rect().adjusted(1, 1, -1, -1);
        const int reached = total > 0 ? int(qint64(inside.width()) * done / total) : 0;
        if (reached > 0) {
            painter.fillRect(inside.left(), inside.top(), reached, inside.height(),
                             Theme::colour(Hue::Selected));
            painter.fillRect(inside.left() + reached - 2, inside.top(), 2, inside.height(),
                             Theme::colour(Hue::Accent));
        }
        painter.setPen(Theme::colour(Hue::Ink));
        if (!text.isEmpty())
            painter.drawText(rect(), Qt::AlignCenter,
                             fontMetrics().elidedText(text, Qt::ElideMiddle, width() - 12));
        else if (total > 0)
            painter.drawText(rect(), Qt::AlignCenter, QString("%1 / %2").arg(done).arg(total));
    }
};

Progress::Progress(QWidget *parent)
    : QWidget(parent), bar_(new Bar), stop_(new QPushButton("중 지")), skippedText_(new QLabel)
{
    skippedText_->setProperty("role", "quiet");
    skippedText_->setWordWrap(true);
    auto *grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setHorizontalSpacing(6);
    grid->setVerticalSpacing(6);
    grid->setColumnStretch(0, 1);
    grid->addWidget(bar_, 0, 0);
    grid->addWidget(stop_, 0, 1);
    grid->addWidget(skippedText_, 1, 0, 1, 2);
    skippedText_->hide();
    stop_->setEnabled(false);
    connect(stop_, &QPushButton::clicked, this, [this] { stopped_ = true; });
}

void Progress::setStopText(const QString &text) { stop_->setText(text); }

// Shown at once: what follows may take long without a step.
void Progress::Run::say(const QString &text)
{
    progress_->bar_->text = text;
    progress_->lastLook_.invalidate();
    at(progress_->bar_->done);
}

bool Progress::Run::step(qsizetype done, qsizetype total, const QString &text)
{
    progress_->bar_->total = int(total);
    progress_->bar_->text = text;
    return at(int(done));
}

void Progress::Run::skip(const QString &what)
{
    LongRun::skip(what);
    progress_->skip(what);
}

void Progress::start(int total)
{
    bar_->text.clear();
    bar_->total = total;
    skipped_.clear();
    skippedText_->hide();
    stopped_ = false;
    stop_->setEnabled(true);
    before_ = window()->focusWidget();
    stop_->setFocus();
    qApp->installEventFilter(this);
    lastLook_.invalidate();
    at(0);
}

// The window looks up about thirty times a second, however short the steps are.
bool Progress::at(int done)
{
    bar_->done = done;
    bar_->update(); // also for a message that comes before the next look
    if (lastLook_.isValid() && lastLook_.elapsed() < 30) return !stopped_;
    QApplication::processEvents();
    lastLook_.start();
    return !stopped_;
}

void Progress::skip(const QString &what)
{
    skipped_ += what;
    const QString names = QStringList(skipped_.mid(0, namesInView)).join(", ");
    skippedText_->setText(QString("건너뜀 %1건: %2").arg(skipped_.size()).arg(names));
    if (skipped_.size() > namesInView) skippedText_->setText(skippedText_->text() + " …");
    skippedText_->show();
}

void Progress::finish()
{
    qApp->removeEventFilter(this);
    // Or the keys would go on to the next field.
    if (window()->focusWidget() == stop_) (before_ ? before_.data() : window())->setFocus();
    stop_->setEnabled(false);
    skippedText_->setToolTip(skipped_.join('\n'));
    bar_->text.clear();
    if (bar_->done == bar_->total - 1) bar_->done = bar_->total;
    bar_->update();
}

// A second command in the middle of a run would work on half of its result.
bool Progress::eventFilter(QObject *watched, QEvent *event)
{
    const QWidget *modal = QApplication::activeModalWidget();
    if (modal && modal != window()) return false; // a question of the run itself
    const auto *widget = qobject_cast<QWidget *>(watched);
    switch (event->type()) {
    case QEvent::KeyPress:
        if (widget && static_cast<QKeyEvent *>(event)->key() == Qt::Key_Escape) stopped_ = true;
        [[fallthrough]];
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::ContextMenu: return widget && widget != this && !isAncestorOf(widget);
    case QEvent::Shortcut: return true;
    case QEvent::Close: event->ignore(); return widget;
    default: return false;
    }
}
