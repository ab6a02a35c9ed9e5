#include "platform/printing/sheetprint.h"

#include <algorithm>

static const double inch = 25.4;
static const double pixel = inch / 96;
static const double titleHeight = 12, edgeHeight = 6, rowHeight = 5.5; // millimetres
static const double textSize = 9;

namespace
{
namespace
{
struct Layout {
    struct Column {
        int number;
        double x, width;
    };
    QList<Column> columns;
    double scale = 1; // of the rows and their text

    Layout(const Sheet &sheet, double left, double room)
    {
        double total = 0;
        int stretching = 0;
        for (int column = 1; column <= sheet.columns(); ++column) {
            total += sheet.column(column).width * pixel;
            stretching += sheet.column(column).stretch;
        }
        scale = total > room ? room / total : 1;
        const double free = stretching ? std::max(0.0, room - total) / stretching : 0;
        if (!stretching) left += std::max(0.0, room - total) / 2; // a narrow table stands in the middle
        for (int column = 1; column <= sheet.columns(); ++column) {
            const Sheet::Column &wanted = sheet.column(column);
            const double width = wanted.width * pixel * scale + (wanted.stretch ? free : 0);
            if (width > 0) columns += {column, left, width};
            left += width;
        }
    }
};
} // namespace
} // namespace

static void drawEdge(Printout &printout, const QRectF &box, SheetPrint::Edge edge, int page, int pages)
{
    const auto draw = [&](QString text, int place) {
        text.replace("{page}", QString::number(page)).replace("{pages}", QString::number(pages));
        if (!text.isEmpty()) printout.text(box, text, {.size = textSize, .place = place | Qt::AlignVCenter});
    };
    draw(edge.left, Qt::AlignLeft);
    draw(edge.centre, Qt::AlignHCenter);
    draw(edge.right, Qt::AlignRight);
}

// The column whose cell reaches over this one in that row: its own, unless it is joined to one at its left.
static int ownerOf(const Sheet &sheet, int row, int column)
{
    const QHash<int, QSize> joins = sheet.joins(row);
    for (const auto &[first, size] : joins.asKeyValueRange())
        if (first < column && column < first + size.width()) return first;
    return column;
}

static double widthOfCell(const Sheet &sheet, const Layout &layout, int row, int column)
{
    double width = 0;
    for (const Layout::Column &part : layout.columns)
        if (ownerOf(sheet, row, part.number) == column) width += part.width;
    return width;
}

// The columns' titles over the rows first to last.
static void drawTable(Printout &printout, const Sheet &sheet, const Layout &layout, double top, int first,
                      int last)
{
    if (layout.columns.isEmpty()) return;
    const double height = rowHeight * layout.scale;
    const double padding = layout.scale;
    const double left = layout.columns.first().x;
    const double right = layout.columns.last().x + layout.columns.last().width;
    const double bottom = top + height * (last - first + 2);

    for (const Layout::Column &column : layout.columns) {
        QRectF cell(column.x + padding, top, column.width - 2 * padding, height);
        printout.text(cell, sheet.column(column.number).title,
                      {.size = textSize * layout.scale, .bold = true, .place = Qt::AlignCenter});
        double lineTop = top;
        for (int row = first; row <= last; ++row) {
            cell.translate(0, height);
            if (ownerOf(sheet, row, column.number) != column.number) {
                if (row == first || ownerOf(sheet, row - 1, column.number) == column.number)
                    printout.line({column.x, lineTop}, {column.x, cell.top()}, 0.1);
                lineTop = cell.bottom();
                continue;
            }
            cell.setWidth(widthOfCell(sheet, layout, row, column.number) - 2 * padding);
            const QModelIndex index = sheet.index(row - 1, column.number - 1);
            const bool check = sheet.column(column.number).kind == Sheet::Check;
            const QString text = !check                              ? index.data().toString()
                                 : sheet.checked(row, column.number) ? "✓"
                                                                     : "";
            if (text.isEmpty()) continue;
            printout.text(
                cell, text,
                {.size = textSize * layout.scale,
                 .bold = sheet.data(index, Sheet::BoldRole).toBool(),
                 .place = check ? int(Qt::AlignCenter) : sheet.data(index, Qt::TextAlignmentRole).toInt()});
        }
        printout.line({column.x, lineTop}, {column.x, bottom}, 0.1);
    }
    printout.line({right, top}, {right, bottom}, 0.1);
    for (int line = 0; line <= last - first + 2; ++line)
        printout.line({left, top + line * height}, {right, top + line * height}, line < 2 ? 0.3 : 0.1);
}

QSizeF SheetPrint::room() const
{
    const Printout paper(title, landscape);
    return {paper.width() / inch - left - right, paper.height() / inch - top - bottom};
}

Printout SheetPrint::printout() const
{
    Printout printout(title, landscape);
    const double width = room().width() * inch;
    const double y = top * inch;
    const double foot = printout.height() - bottom * inch - edgeHeight;
    const double tableTop = y + edgeHeight + (title.isEmpty() ? 0 : titleHeight);
    const Layout layout(*sheet, left * inch, width);

    const int fitting = int((foot - tableTop) / (rowHeight * layout.scale)) - 1; // below the columns' titles
    const int rowsOnPage = std::max(1, fitting);
    const int pages = std::max(1, (sheet->rows() + rowsOnPage - 1) / rowsOnPage);
    for (int page = 1; page <= pages; ++page) {
        if (page > 1) printout.newPage();
        drawEdge(printout, {left * inch, y, width, edgeHeight}, header, page, pages);
        if (!title.isEmpty())
            printout.text({left * inch, y + edgeHeight, width, titleHeight}, title,
                          {.size = 15, .bold = true, .place = Qt::AlignCenter});
        drawTable(printout, *sheet, layout, tableTop, (page - 1) * rowsOnPage + 1,
                  std::min(page * rowsOnPage, sheet->rows()));
        drawEdge(printout, {left * inch, foot, width, edgeHeight}, footer, page, pages);
    }
    return printout;
}
