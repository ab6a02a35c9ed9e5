#pragma once
#include <QImage>
#include <QList>
#include <QRectF>
#include <QString>

class QFontMetrics;
class QPainter;

struct TextStyle {
    double size = 10; // points
    bool bold = false;
    bool italic = false;
    int place = Qt::AlignLeft | Qt::AlignVCenter; // with Qt::TextWordWrap the text goes on in the next line
    bool fixed = false; // an ASCII character is half as wide as a syllable, so that columns of bytes line up
    QString font = {};  // where the clinic chose one
    QRgb colour = qRgb(0, 0, 0);
};

// How narrow a text must be set to fit into so much room. One that is too wide even at 0.6 ends in "…", one
// as short as a name at 0.45, since two names may differ in their last letter. A number never does: the rest
// of it is another number.
double narrowed(QString &text, const QFontMetrics &metrics, double room);

// What a print puts on paper: pages with texts, lines and pictures, at places measured in millimetres from
// the paper's upper left corner. Code that prints fills one and hands it to print() of
// platform/devices/printers.h; a preview paints it, and a test reads it.
//
//     Printout receipt("영수증");
//     receipt.text({20, 15, 170, 10}, "진료비 계산서", {.size = 18, .bold = true, .place = Qt::AlignCenter});
//     receipt.line({20, 26}, {190, 26});
//     print(receipt);
class Printout
{
public:
    struct PlacedText {
        QRectF box;
        QString text;
        TextStyle style;
    };
    struct PlacedLine {
        QPointF from, to;
        double width;
    };
    struct PlacedPicture {
        QRectF box;
        QImage picture;
    };
    struct Page {
        QList<PlacedPicture> pictures;
        QList<PlacedLine> lines;
        QList<PlacedText> texts;
    };

    explicit Printout(const QString &title, bool landscape = false, const QSizeF &paper = {210, 297});

    const QString &title() const { return title_; } // the print job's name
    bool landscape() const { return landscape_; }
    const QSizeF &paper() const { return paper_; } // upright
    double width() const { return landscape_ ? paper_.height() : paper_.width(); }
    double height() const { return landscape_ ? paper_.width() : paper_.height(); }

    // These draw on the last page; there is always one. A text that is too wide for its box is set narrower,
    // as on any form.
    void text(const QRectF &box, const QString &text, const TextStyle &style = {});
    void line(const QPointF &from, const QPointF &to, double width = 0.2);
    void box(const QRectF &box, double width = 0.2);
    void picture(const QRectF &box, const QImage &picture); // as large as the box allows, in its middle
    void newPage() { pages_ += Page(); }

    // Pages laid out in characters, as on pre-printed forms: 12 columns and 6 lines an inch, from 0.
    static QPointF cell(double column, double line) { return {column * 25.4 / 12, line * 25.4 / 6}; }
    void write(double column, double line, const QString &text, double size = 10);

    int pages() const { return int(pages_.size()); }
    const Page &page(int number) const { return pages_.at(number - 1); } // from 1
    QStringList texts(int number) const;                                 // in the order they were drawn

    // Paints a page at the painter's origin, so many dots to the millimetre.
    void paint(QPainter &painter, int number, double dotsPerMm) const;

private:
    QString title_;
    bool landscape_;
    QSizeF paper_;
    QList<Page> pages_{Page()};
};
