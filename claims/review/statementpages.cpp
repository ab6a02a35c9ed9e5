#include "claims/review/statementpages.h"

#include "claims/review/statementforms.h"
#include "look/fields.h"
#include "look/sheetview.h"
#include "look/theme.h"

#include <QBoxLayout>
#include <QHeaderView>
#include <QLabel>
#include <QPaintEvent>
#include <QPainter>
#include <QScrollArea>

StatementPage::StatementPage()
    : head_(new SheetView(&sheets_.head)), sums_(new SheetView(&sheets_.sums)),
      lines_(new SheetView(&sheets_.lines))
{
    head_->setObjectName("Sp_SanHead");
    sums_->setObjectName("sums");
    lines_->setObjectName("lines");
    head_->setTitles(false);
    lines_->setRowHeads(true);
    lines_->setEmptyText("열린 청구가 없습니다.");
    auto *tables = new QHBoxLayout;
    tables->addWidget(sums_);
    tables->addWidget(lines_, 1);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->setSpacing(4);
    layout->addWidget(head_);
    layout->addLayout(tables, 1);
    setFocusProxy(lines_);
    setStatement({});
}

// Sums and lines have to share what the claim list leaves of the screen. Answers their total.
static int setWidths(Sheet &sheet, const QList<int> &widths)
{
    QList<Sheet::Column> columns;
    for (int column = 1; column <= sheet.columns(); ++column) {
        columns += sheet.column(column);
        columns.last().width = widths.value(column - 1, columns.last().width);
    }
    sheet.setColumns(columns);
    return std::accumulate(widths.begin(), widths.end(), 0);
}

void StatementPage::setStatement(const std::optional<StoredStatement> &stored)
{
    const ShownStatement shown = stored ? stored->shown() : ShownStatement();
    sheets_.show(shown);
    if (!stored) sheets_.sums.clear();

    const int scrollBar = 10, rowHeight = 24, mostHeadRows = 5;
    const int sums =
        setWidths(sheets_.sums, shown.isAccident ? QList{128, 76, 144, 76} : QList{146, 62, 36, 76, 76});
    setWidths(sheets_.lines, shown.isAccident ? QList{80, 100, 108, 38, 36, 38, 56, 68}
                                              : QList{34, 28, 30, 24, 82, 80, 150, 62, 38, 38, 72, 36, 30});
    // What the clerk needs least goes to the right, out of view on a small screen.
    QHeaderView *titles = lines_->horizontalHeader();
    for (int column = 0; column < titles->count(); ++column)
        titles->moveSection(titles->visualIndex(column), column);
    for (int column = 0; column < titles->count(); ++column)
        if (QStringList{"분", "I", "코드", "수탁"}.contains(sheets_.lines.column(column + 1).title))
            titles->moveSection(titles->visualIndex(column), titles->count() - 1);
    sums_->setFixedWidth(sums + scrollBar);
    head_->setFixedHeight(std::min(sheets_.head.rows(), mostHeadRows) * rowHeight + 1);
    head_->setVisible(sheets_.head.rows() > 0);
}

// ---- the form

class FormPreview::Pages : public QWidget
{
public:
    void setPrintout(const std::optional<Printout> &printout)
    {
        printout_ = printout;
        setMinimumSize(printout ? QSize(page().width(), printout->pages() * (page().height() + gap))
                                : QSize(0, 0));
        update();
    }

protected:
    void paintEvent(QPaintEvent *event) override
    {
        QPainter painter(this);
        painter.fillRect(event->rect(), Theme::colour(Theme::Hue::Ground));
        for (int i = 0; printout_ && i < printout_->pages(); ++i) {
            const QRect place({(width() - page().width()) / 2, i * (page().height() + gap)}, page());
            if (!place.intersects(event->rect())) continue;
            painter.fillRect(place, Theme::colour(Theme::Hue::Surface));
            painter.translate(place.topLeft());
            printout_->paint(painter, i + 1, dotsPerMm);
            painter.resetTransform();
        }
    }

private:
    static constexpr int gap = 8;
    static constexpr double dotsPerMm = 4.5;
    QSize page() const { return (printout_->paper() * dotsPerMm).toSize(); }

    std::optional<Printout> printout_;
};

FormPreview::FormPreview() : number_(latin(new QLineEdit)), pages_(new Pages)
{
    number_->setObjectName("TxtMyuno");
    number_->setFixedWidth(100);
    auto *line = new QHBoxLayout;
    line->setContentsMargins(6, 4, 6, 4);
    line->addWidget(new QLabel("명세서번호"));
    line->addSpacing(8);
    line->addWidget(number_);
    line->addStretch();
    auto *area = new QScrollArea;
    area->setWidgetResizable(true);
    area->setWidget(pages_);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    layout->addLayout(line);
    layout->addWidget(area, 1);
    setFocusProxy(number_);
    connect(number_, &QLineEdit::textChanged, this, &FormPreview::layOut);
}

QString FormPreview::number() const { return number_->text().trimmed(); }

// A form would not show that a month is missing in it.
void FormPreview::setStatement(const std::optional<StoredStatement> &stored)
{
    stored_.reset();
    if (stored && stored->missing.isEmpty() && !stored->claim.visits.empty()) stored_.emplace(*stored);
    layOut();
}

void FormPreview::layOut()
{
    if (!stored_) return pages_->setPrintout({});
    const bool isAccident = ClaimClass::insurer(stored_->row.ClaimClassCode) == ClaimClass::Accident;
    pages_->setPrintout(isAccident ? accidentForm(*stored_) : statementForm(*stored_, number()));
}
