#include "payment/receipts/paperform.h"

#include "foundation/texts.h"

#include <algorithm>

static QString amountOr(qint64 won, const QString &zero) { return won ? amountText(won) : zero; }

void PaperForm::title(const Place &place, const QString &text) { fields_ += {place, Title, text}; }
void PaperForm::label(const Place &place, const QString &text) { fields_ += {place, Label, text}; }

void PaperForm::note(const Place &place, const QString &text, Qt::Alignment align)
{
    fields_ += {place, Note, text, align};
}

void PaperForm::text(const Place &place, const QString &text, Qt::Alignment align)
{
    fields_ += {place, Text, text, align};
}

void PaperForm::entry(const Place &place, QString &text, Qt::Alignment align, const QStringList &choices)
{
    fields_ += {place, Text, text, align, &text, nullptr, choices};
}

void PaperForm::amount(const Place &place, qint64 won, const QString &zero)
{
    fields_ += {place, Amount, amountOr(won, zero), Qt::AlignRight};
}

void PaperForm::entry(const Place &place, qint64 &won, const QString &zero)
{
    fields_ += {place, Amount, amountOr(won, zero), Qt::AlignRight, nullptr, &won};
}

const PaperForm::Field *PaperForm::fieldAt(int row, int column) const
{
    for (const Field &field : fields_)
        if (field.place.row == row && field.place.column == column) return &field;
    return nullptr;
}

int PaperForm::rows() const
{
    int rows = 0;
    for (const Field &field : fields_) rows = std::max(rows, field.place.row + field.place.rows - 1);
    return rows;
}

// ---- on screen

void PaperForm::layOut(Sheet &sheet) const
{
    const double pixels = 4.4; // to the millimetre: the screen's letters are larger than the paper's
    QList<Sheet::Column> columns{{{}, 0}};
    for (const double width : widths_) columns += {{}, int(width * pixels)};
    sheet.clear();
    sheet.setColumns(columns);
    sheet.beginFill();
    sheet.setRows(rows());
    for (const Field &field : fields_) {
        const auto [row, column, wide, high] = field.place;
        if (wide > 1 || high > 1) sheet.join(row, column, wide, high);
        if (field.look == Title) sheet.setBold(row, true);
        if (field.look == Label) sheet.setFill(row, column, Fill::Head);
        if (field.look == Amount) sheet.setKind(row, column, Sheet::Amount);
        if (!field.choices.isEmpty()) sheet.setChoices(row, column, field.choices);
        sheet.setTone(row, column, field.look == Note ? Tone::Quiet : tones_.value(row, Tone::Plain));
        sheet.setEditable(row, column, field.typedText || field.typedAmount);
    }
    write(sheet);
    sheet.endFill();
}

void PaperForm::write(Sheet &sheet) const
{
    for (const Field &field : fields_) sheet.setText(field.place.row, field.place.column, field.text);
}

bool PaperForm::isBlank(int row) const
{
    return std::none_of(fields_.begin(), fields_.end(), [row](const Field &field) {
        return field.place.row == row && (field.look != Note || !field.text.isEmpty());
    });
}

QString PaperForm::textAt(int row, int column) const
{
    const Field *field = fieldAt(row, column);
    return field ? field->text : QString();
}

std::optional<qint64> typedAmount(const QString &typed)
{
    const QString digits = typed.trimmed().remove(',');
    bool isNumber = true;
    const qint64 won = digits.isEmpty() ? 0 : digits.toLongLong(&isNumber);
    return isNumber && won >= -999'999'999 && won <= 999'999'999 ? std::optional(won) : std::nullopt;
}

bool PaperForm::enter(int row, int column, const QString &typed) const
{
    const Field *field = fieldAt(row, column);
    if (field && field->typedText) *field->typedText = typed.trimmed();
    if (!field || !field->typedAmount) return true;
    const std::optional<qint64> won = typedAmount(typed);
    if (won) *field->typedAmount = *won;
    return won.has_value();
}

// ---- on paper

FormGrid PaperForm::gridIn(const QRectF &room) const
{
    FormGrid grid;
    grid.widths = QList<double>{0} + widths_;
    grid.heights.resize(rows());
    for (const Field &field : fields_) {
        double &height = grid.heights[field.place.row - 1];
        height = std::max(height, field.look == Title ? 16 : field.look == Note ? 5 : 6.2);
    }

    const QSizeF size = grid.rectOf({1, 1, int(grid.widths.size()), rows()}).size();
    const double wide = std::min(1.0, room.width() / size.width());
    const double high = std::min(1.0, room.height() / size.height()), scale = std::min(wide, high);
    for (double &width : grid.widths) width *= wide;
    for (double &height : grid.heights) height *= high;
    grid.origin = {room.center().x() - wide * size.width() / 2, room.top()};
    grid.padding = 1.5 * scale;

    for (const Field &field : fields_)
        if (!field.text.isEmpty())
            grid.put(field.place, field.text,
                     {.size = scale * (field.look == Title  ? 17
                                       : field.look == Note ? 8.5
                                                            : 9.5),
                      .bold = field.look == Title,
                      .place = int(field.align | Qt::AlignVCenter)});
    return grid;
}

void PaperForm::draw(Printout &printout, const QRectF &room) const
{
    const double hairline = 0.1, frameLine = 0.4;
    const FormGrid grid = gridIn(room);
    grid.draw(printout);

    QList<Place> lined = boxes_;
    for (const Field &field : fields_) {
        const QPointF middle = grid.rectOf(field.place).center();
        const auto holdsIt = [&](const Place &box) { return grid.rectOf(box).contains(middle); };
        if (field.look != Title && field.look != Note && std::ranges::none_of(boxes_, holdsIt))
            lined += field.place;
    }
    QRectF frame;
    for (const Place &place : std::as_const(lined)) {
        printout.box(grid.rectOf(place), hairline);
        frame |= grid.rectOf(place);
    }
    printout.box(frame, frameLine);
}

Printout formPrintout(const QString &title, Copies copies)
{
    return Printout(title, copies == Copies::WithSupplier);
}

void drawCopies(Printout &printout, Copies copies, const std::function<PaperForm(const QString &)> &form)
{
    const double margin = 10;
    QRectF room(margin, margin, printout.width() - 2 * margin, printout.height() - 2 * margin);
    if (copies == Copies::Patient) return form({}).draw(printout, room);
    room.setWidth(printout.width() / 2 - 1.5 * margin);
    form("(공급받는자용)").draw(printout, room);
    form("(공급자용)").draw(printout, room.translated(room.width() + margin, 0));
}
