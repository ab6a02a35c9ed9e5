#include "platform/printing/formgrid.h"

#include "platform/failure.h"
#include "platform/linefile.h"
#include "platform/sharedfiles.h"

#include <numeric>

// ---- on paper

static double sum(const QList<double> &sizes, int first, int count)
{
    const QList<double> part = sizes.mid(first - 1, count);
    return std::accumulate(part.begin(), part.end(), 0.);
}

FormGrid::Cell &FormGrid::put(const Span &span, const QString &text, const TextStyle &style)
{
    return at(span.row, span.column) = {text, style, span.columns, span.rows};
}

QRectF FormGrid::rectOf(const Span &span) const
{
    return {origin.x() + sum(widths, 1, span.column - 1), origin.y() + sum(heights, 1, span.row - 1),
            sum(widths, span.column, span.columns), sum(heights, span.row, span.rows)};
}

QRectF FormGrid::rectOf(int row, int column) const
{
    const Cell cell = cells.value({row, column});
    return rectOf({row, column, cell.columns, cell.rows});
}

void FormGrid::draw(Printout &printout) const
{
    for (const auto &[place, cell] : cells.asKeyValueRange()) {
        const QRectF rect = rectOf(place.first, place.second);
        if (rect.isEmpty()) continue;
        if (cell.borders & Left) printout.line(rect.topLeft(), rect.bottomLeft());
        if (cell.borders & Top) printout.line(rect.topLeft(), rect.topRight());
        if (cell.borders & Right) printout.line(rect.topRight(), rect.bottomRight());
        if (cell.borders & Bottom) printout.line(rect.bottomLeft(), rect.bottomRight());
        const QRectF own(rect.topLeft(), QSizeF(cell.pictureSize, cell.pictureSize));
        if (!cell.picture.isNull()) printout.picture(own.isEmpty() ? rect : own, cell.picture);
        if (!cell.text.isEmpty())
            printout.text(rect.adjusted(padding, 0, -padding, 0), cell.text, cell.style);
    }
}

Printout FormGrid::printout(const QString &title) const
{
    Printout page(title, false, paper);
    draw(page);
    return page;
}

// ---- as lines

static const QString borderLetters = "LTRB"; // in the order of their bits

// Each takes the place of the flags in its mask.
static const struct {
    const char *word;
    int flag, mask;
} placings[] = {{"center", Qt::AlignHCenter, Qt::AlignHorizontal_Mask},
                {"right", Qt::AlignRight, Qt::AlignHorizontal_Mask},
                {"top", Qt::AlignTop, Qt::AlignVertical_Mask},
                {"wrap", Qt::TextWordWrap, Qt::TextWordWrap}};
static const std::pair<const char *, bool TextStyle::*> switches[] = {
    {"bold", &TextStyle::bold}, {"italic", &TextStyle::italic}, {"fixed", &TextStyle::fixed}};

static QString phrase(const char *word, const QList<double> &numbers)
{
    QString text = word;
    for (const double number : numbers) text += ' ' + QString::number(number);
    return text;
}

static QString lineOf(const FormGrid::Place &place, const FormGrid::Cell &cell)
{
    QStringList phrases{phrase("cell", {double(place.first), double(place.second)})};
    if (cell.columns > 1 || cell.rows > 1)
        phrases += phrase("join", {double(cell.columns), double(cell.rows)});
    if (cell.style.size != TextStyle().size) phrases += phrase("size", {cell.style.size});
    for (const auto &[word, member] : switches)
        if (cell.style.*member) phrases += word;
    for (const auto &placing : placings)
        if (cell.style.place & placing.flag) phrases += placing.word;
    if (cell.borders) phrases += "border ";
    for (int bit = 0; bit < borderLetters.size(); ++bit)
        if (cell.borders & 1 << bit) phrases.last() += borderLetters[bit];
    if (cell.pictureSize > 0) phrases += phrase("picture", {cell.pictureSize});
    if (!cell.style.font.isEmpty()) phrases += "font " + QString(cell.style.font).remove(',').remove('|');
    return phrases.join(", ") + " |" + QString(cell.text).replace('\\', "\\\\").replace('\n', "\\n");
}

QStringList FormGrid::lines() const
{
    QStringList lines{phrase("paper", {paper.width(), paper.height()}),
                      phrase("origin", {origin.x(), origin.y()}), phrase("columns", widths),
                      phrase("rows", heights)};
    for (const auto &[place, cell] : cells.asKeyValueRange()) lines += lineOf(place, cell);
    return lines;
}

namespace
{
// A word and what follows it.
struct Phrase {
    QString word, rest;
    QList<double> numbers; // none when there is anything else among them

    explicit Phrase(const QString &text)
        : word(text.simplified().section(' ', 0, 0)), rest(text.simplified().section(' ', 1))
    {
        bool all = true;
        for (const QString &part : rest.split(' ', Qt::SkipEmptyParts)) {
            bool isNumber = false;
            numbers += part.toDouble(&isNumber);
            all &= isNumber && qAbs(numbers.last()) < 10000;
        }
        if (!all) numbers.clear();
    }
    bool is(const char *name, int count) const { return word == name && numbers.size() == count; }
    bool isPositive(const char *name, int count) const
    {
        return is(name, count) && std::ranges::min(numbers) >= 1;
    }
};
} // namespace

static bool readOption(const Phrase &option, FormGrid::Cell &cell)
{
    for (const auto &[word, member] : switches)
        if (option.word == word) return cell.style.*member = true;
    for (const auto &placing : placings)
        if (option.word == placing.word) {
            cell.style.place = (cell.style.place & ~placing.mask) | placing.flag;
            return true;
        }
    if (option.isPositive("join", 2)) {
        cell.columns = int(option.numbers[0]);
        cell.rows = int(option.numbers[1]);
    } else if (option.isPositive("size", 1)) {
        cell.style.size = option.numbers[0];
    } else if (option.isPositive("picture", 1)) {
        cell.pictureSize = option.numbers[0];
    } else if (option.word == "font") {
        cell.style.font = option.rest;
    } else if (option.word == "border") {
        for (int bit = 0; bit < borderLetters.size(); ++bit)
            if (option.rest.contains(borderLetters[bit], Qt::CaseInsensitive)) cell.borders |= 1 << bit;
    } else {
        return false;
    }
    return true;
}

static bool readLine(const QString &line, FormGrid &form)
{
    const QStringList phrases = line.section('|', 0, 0).split(',');
    const Phrase first(phrases[0]);
    if (first.isPositive("paper", 2)) {
        form.paper = {first.numbers[0], first.numbers[1]};
    } else if (first.is("origin", 2)) {
        form.origin = {first.numbers[0], first.numbers[1]};
    } else if ((first.word == "columns" || first.word == "rows") && !first.numbers.isEmpty()) {
        (first.word == "rows" ? form.heights : form.widths) = first.numbers;
    } else if (first.isPositive("cell", 2)) {
        FormGrid::Cell &cell = form.at(int(first.numbers[0]), int(first.numbers[1])) = {};
        cell.text = line.section('|', 1).split("\\\\").replaceInStrings("\\n", "\n").join('\\');
        return std::ranges::all_of(phrases.mid(1),
                                   [&](const QString &text) { return readOption(Phrase(text), cell); });
    } else {
        return line.trimmed().isEmpty();
    }
    return phrases.size() == 1;
}

FormGrid FormGrid::fromLines(const QStringList &lines)
{
    FormGrid form;
    for (int i = 0; i < lines.size(); ++i)
        if (!readLine(lines[i], form))
            throw Failure(QString("양식의 %1번째 줄을 읽을 수 없습니다.").arg(i + 1));
    if (form.widths.isEmpty() || form.heights.isEmpty()) throw Failure("양식을 읽을 수 없습니다.");
    return form;
}

// ---- in a file

FormGrid FormGrid::load(const QString &name)
{
    try {
        return fromLines(readLines(name));
    } catch (const Failure &failure) {
        throw Failure(QString("'%1' %2").arg(name, failure.text));
    }
}

FormGrid FormGrid::load(const QString &name, const FormGrid &whenMissing)
{
    return freshLook(name).exists() ? load(name) : whenMissing;
}

void FormGrid::save(const QString &name) const
{
    if (!writeLines(name, lines())) throw Failure(QString("'%1' 양식을 저장하지 못하였습니다.").arg(name));
}
