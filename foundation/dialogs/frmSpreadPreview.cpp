#include "foundation/dialogs/frmSpreadPreview.h"

#include "foundation/dialogs/pagesetup.h"
#include "foundation/telling.h"
#include "look/theme.h"
#include "platform/devices/printers.h"
#include "platform/failure.h"
#include "platform/prompts.h"

#include <QAbstractScrollArea>
#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QScrollBar>

static const int gap = 12; // around each page

// The pages side by side, as large as the zoom makes them.
class frmSpreadPreview::Pages : public QAbstractScrollArea
{
public:
    explicit Pages(const frmSpreadPreview &preview) : preview_(preview) { setFrameShape(QFrame::NoFrame); }

    void fit()
    {
        const PreviewZoom &zoom = previewZooms[preview_.shownZoom_];
        const QSizeF paper(preview_.printout_.width(), preview_.printout_.height());
        const QSize room = maximumViewportSize();
        scale_ = zoom.scale(paper, room, gap, logicalDpiX() / 25.4);
        page_ = QSize(int(paper.width() * scale_), int(paper.height() * scale_));
        all_ = QSize(zoom.across * (page_.width() + gap) + gap, zoom.down * (page_.height() + gap) + gap);
        setRange(horizontalScrollBar(), all_.width(), room.width());
        setRange(verticalScrollBar(), all_.height(), room.height());
        viewport()->update();
    }

protected:
    void resizeEvent(QResizeEvent *) override { fit(); }

    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(viewport());
        painter.fillRect(viewport()->rect(), Theme::colour(Theme::Hue::Ground));
        const PreviewZoom &zoom = previewZooms[preview_.shownZoom_];
        const QSize free = (viewport()->size() - all_).expandedTo({0, 0}) / 2;
        const QPoint corner(gap + free.width() - horizontalScrollBar()->value(),
                            gap + free.height() - verticalScrollBar()->value());
        for (int i = 0; i < zoom.shown(); ++i) {
            const int page = preview_.pages_.current + i;
            if (page > preview_.pages_.count) break;
            const QRect place(corner + QPoint(i % zoom.across * (page_.width() + gap),
                                              i / zoom.across * (page_.height() + gap)),
                              page_);
            painter.fillRect(place, Theme::colour(Theme::Hue::Surface));
            painter.save();
            painter.translate(place.topLeft());
            preview_.printout_.paint(painter, page, scale_);
            painter.restore();
            Theme::drawFrame(painter, place, 1, Theme::colour(Theme::Hue::Edge));
        }
    }

private:
    static void setRange(QScrollBar *bar, int all, int room)
    {
        bar->setRange(0, qMax(0, all - room));
        bar->setPageStep(room);
        bar->setSingleStep(24);
    }

    const frmSpreadPreview &preview_;
    double scale_ = 1;
    QSize page_, all_;
};

frmSpreadPreview::frmSpreadPreview(SheetPrint &print, QWidget *parent)
    : frmSpreadPreview(print.printout(), &print, parent)
{
}

frmSpreadPreview::frmSpreadPreview(const Printout &printout, QWidget *parent)
    : frmSpreadPreview(printout, nullptr, parent)
{
}

frmSpreadPreview::frmSpreadPreview(const Printout &printout, SheetPrint *print, QWidget *parent)
    : Dialog("Sample Picture 미리보기 출력", parent), print_(print), printout_(printout),
      view_(new Pages(*this)), pageText_(new QLabel)
{
    Theme::mark(pageText_, "role", "strong");
    body()->addWidget(pageText_);
    body()->addWidget(view_, 1);
    addMain("Print", [this] { printAndClose(); });
    if (print_) addButton("Setup", [this] { setUp(); });
    addButton("Zoom", [this] { switchZoom(); });
    previous_ = addButton("Previous (PgUp)", [this] { turn(&PreviewPages::previous); });
    next_ = addButton("Next (PgDown)", [this] { turn(&PreviewPages::next); });
    addWayOut("Close (Esc)");
    resize(900, 700);
    setZoom(firstPreviewZoom);
}

void frmSpreadPreview::setZoom(int zoom)
{
    shownZoom_ = zoom;
    showPages();
}

// Between the zoom that was chosen and the whole page; where that shows whole pages, their real size.
void frmSpreadPreview::switchZoom()
{
    const bool isWhole = previewZooms[zoom_].fit == PreviewZoom::WholePages;
    setZoom(shownZoom_ != zoom_ ? zoom_ : isWhole ? 2 : wholePageZoom);
}

void frmSpreadPreview::turn(void (PreviewPages::*turn)())
{
    (pages_.*turn)();
    showPages();
    view_->verticalScrollBar()->setValue(0);
}

void frmSpreadPreview::showPages()
{
    pages_.count = printout_.pages();
    pages_.shown = previewZooms[shownZoom_].shown();
    pages_.current = qMin(pages_.current, pages_.count);
    pageText_->setText(pages_.text());
    previous_->setEnabled(pages_.hasPrevious());
    next_->setEnabled(pages_.hasNext());
    view_->fit();
}

void frmSpreadPreview::printAndClose()
{
    telling([&] {
        ::print(printout_);
        accept();
    });
}

void frmSpreadPreview::setUp()
{
    pagesetup setup(*print_, zoom_, this);
    if (setup.exec() != Accepted) return;
    zoom_ = setup.zoom();
    printout_ = print_->printout();
    setZoom(zoom_);
}
