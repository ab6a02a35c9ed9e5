#pragma once
#include "platform/printing/printout.h"

#include <QMap>

// A paper form as a grid of cells, rows and columns from 1. A program fills a copy of the empty form and
// draws it. A clinic fits the form to its paper in a file of lines in the Korean code page, measured in
// millimetres:
//
//     paper 210 297
//     origin 10 12                 the first cell's corner, from the paper's left and upper edge
//     columns 30 60 40
//     rows 14 7 7
//     cell 1 1, join 3 1, size 18, bold, center |진료기록부
//     cell 2 1, border LTRB, font 굴림체 |성명
//
// A cell is named by row and column, and joined over so many columns and rows. It may also be "italic",
// "right", "top", "wrap" or "fixed" (in columns of bytes), and "picture 38" draws its picture 38 mm wide and
// high from its corner on, whatever the cell's own size. Its text is all after the bar, with \n for a new
// line.
class FormGrid
{
public:
    enum Border { Left = 1, Top = 2, Right = 4, Bottom = 8, Box = 15 };
    struct Cell {
        QString text = {};
        TextStyle style = {};
        int columns = 1, rows = 1;
        int borders = 0;
        double pictureSize = 0; // 0: as large as the cell allows
        QImage picture = {};    // not kept in the file
    };
    using Place = std::pair<int, int>; // row and column
    struct Span {
        int row, column, columns = 1, rows = 1;
    };

    QSizeF paper{210, 297};
    QPointF origin{10, 10};
    QList<double> widths, heights;
    double padding = 0.6;    // to either side of a text; not kept in the file
    QMap<Place, Cell> cells; // one that lies outside the grid isn't drawn

    Cell &at(int row, int column) { return cells[{row, column}]; }
    Cell &put(const Span &span, const QString &text, const TextStyle &style);
    QString text(int row, int column) const { return cells.value({row, column}).text; }
    QRectF rectOf(const Span &span) const;
    QRectF rectOf(int row, int column) const; // on the paper, with the cells that are joined to it

    void draw(Printout &printout) const; // on its last page
    Printout printout(const QString &title) const;

    // A Failure names the line that isn't understood, or the file that can't be read or written.
    static FormGrid fromLines(const QStringList &lines);
    QStringList lines() const;
    static FormGrid load(const QString &name); // any name that Paths::real takes
    static FormGrid load(const QString &name, const FormGrid &whenMissing);
    void save(const QString &name) const;
};
