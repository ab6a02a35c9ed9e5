#include "platform/printing/printout.h"

#include "platform/bytetext.h"

#include <QPainter>

// Fonts are set in whole dots. A hundred to the millimetre make every size exact enough, and the same on
// screen and on paper.
static const double unit = 100;
static const double point = 25.4 / 72; // in millimetres

double narrowed(QString &text, const QFontMetrics &metrics, double room)
{
    static const int longestName = 12;
    static const int longestNumber = 16; // what is longer lists several, as the days of a stay
    const double narrowest = text.size() <= longestName ? 0.45 : 0.6;
    const double width = metrics.size(0, text).width();
    if (width <= room) return 1;
    const bool isNumber =
        text.size() <= longestNumber && std::ranges::none_of(text, [](QChar c) { return c.isLetter(); });
    if (isNumber || width * narrowest <= room) return room / width;
    text = metrics.elidedText(text, Qt::ElideRight, int(room / narrowest));
    return narrowest;
}

Printout::Printout(const QString &title, bool landscape, const QSizeF &paper)
    : title_(title), landscape_(landscape), paper_(paper)
{
}

void Printout::text(const QRectF &box, const QString &text, const TextStyle &style)
{
    pages_.last().texts += {box, text, style};
}

void Printout::line(const QPointF &from, const QPointF &to, double width)
{
    pages_.last().lines += {from, to, width};
}

void Printout::box(const QRectF &box, double width)
{
    line(box.topLeft(), box.topRight(), width);
    line(box.bottomLeft(), box.bottomRight(), width);
    line(box.topLeft(), box.bottomLeft(), width);
    line(box.topRight(), box.bottomRight(), width);
}

void Printout::picture(const QRectF &box, const QImage &picture) { pages_.last().pictures += {box, picture}; }

void Printout::write(double column, double line, const QString &text, double size)
{
    const QSizeF room(ByteLen(text) * size / 2 * point, size * 1.2 * point);
    this->text({cell(column, line), room}, text,
               {.size = size, .place = Qt::AlignLeft | Qt::AlignTop, .fixed = true});
}

QStringList Printout::texts(int number) const
{
    QStringList texts;
    for (const PlacedText &placed : page(number).texts) texts += placed.text;
    return texts;
}

static QRectF scaled(const QRectF &box)
{
    return {box.x() * unit, box.y() * unit, box.width() * unit, box.height() * unit};
}

static QFont fontOf(const TextStyle &style)
{
    QFont font;
    QStringList families = style.fixed ? QStringList{"굴림체", "GulimChe", "Noto Sans Mono CJK KR"}
                                       : QStringList{"맑은 고딕", "Malgun Gothic", "Noto Sans CJK KR"};
    if (!style.font.isEmpty()) families.prepend(style.font);
    font.setFamilies(families);
    font.setPixelSize(qMax(1, qRound(style.size * point * unit)));
    font.setBold(style.bold);
    font.setItalic(style.italic);
    return font;
}

// Each character at the column of its first byte, whatever font the computer has.
static void paintFixed(QPainter &painter, const QRectF &box, const Printout::PlacedText &placed,
                       double column)
{
    double x = 0;
    for (const QChar &character : placed.text) {
        const double width = ByteLen(QStringView(&character, 1)) * column;
        painter.drawText(QRectF(box.x() + x, box.y(), width, box.height()),
                         (placed.style.place & Qt::AlignVertical_Mask) | Qt::AlignHCenter | Qt::TextDontClip,
                         character);
        x += width;
    }
}

static void paintText(QPainter &painter, const Printout::PlacedText &placed)
{
    const QRectF box = scaled(placed.box);
    const int place = placed.style.place;
    painter.setFont(fontOf(placed.style));
    painter.setPen(QColor(placed.style.colour));
    if (place & Qt::TextWordWrap) {
        painter.drawText(box, place, placed.text);
        return;
    }
    const double column = placed.style.size / 2 * point * unit;
    const double columns = ByteLen(placed.text) * column;
    QString text = placed.text;
    const double narrow = !placed.style.fixed     ? narrowed(text, painter.fontMetrics(), box.width())
                          : columns > box.width() ? box.width() / columns
                                                  : 1;

    painter.save();
    painter.translate(box.topLeft());
    painter.scale(narrow, 1);
    QRectF room(0, 0, box.width() / narrow, box.height());
    if (placed.style.fixed) {
        if (place & Qt::AlignRight) room.setLeft(room.width() - columns);
        if (place & Qt::AlignHCenter) room.setLeft((room.width() - columns) / 2);
        paintFixed(painter, room, placed, column);
    } else {
        painter.drawText(room, place | Qt::TextDontClip, text);
    }
    painter.restore();
}

void Printout::paint(QPainter &painter, int number, double dotsPerMm) const
{
    painter.save();
    painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing |
                           QPainter::SmoothPixmapTransform);
    painter.scale(dotsPerMm / unit, dotsPerMm / unit);
    for (const PlacedPicture &placed : page(number).pictures) {
        const QRectF box = scaled(placed.box);
        QRectF place({}, QSizeF(placed.picture.size()).scaled(box.size(), Qt::KeepAspectRatio));
        place.moveCenter(box.center());
        painter.drawImage(place, placed.picture);
    }
    for (const PlacedLine &line : page(number).lines) {
        painter.setPen(QPen(Qt::black, line.width * unit, Qt::SolidLine, Qt::FlatCap));
        painter.drawLine(line.from * unit, line.to * unit);
    }
    for (const PlacedText &text : page(number).texts) paintText(painter, text);
    painter.restore();
}
