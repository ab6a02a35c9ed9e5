#pragma once
#include "platform/printing/formgrid.h"
#include "platform/sheet.h"

#include <optional>

// A receipt or certificate as a grid of labels and values, described once for the screen and for paper. An
// entry refers to the text or amount that it shows, which must outlive the form; what the user types into it
// goes there. Column 1 is the margin, and a row without anything in it takes no room.
class PaperForm
{
public:
    using Place = FormGrid::Span;

    explicit PaperForm(const QList<double> &widths = {}) : widths_(widths) {} // millimetres, from column 2

    // ---- describing it. Notes and the title stand free; all else has lines around it.
    void title(const Place &place, const QString &text);
    void note(const Place &place, const QString &text, Qt::Alignment align = Qt::AlignLeft);
    void label(const Place &place, const QString &text);
    void text(const Place &place, const QString &text, Qt::Alignment align = Qt::AlignHCenter);
    void entry(const Place &place, QString &text, Qt::Alignment align = Qt::AlignHCenter,
               const QStringList &choices = {});
    void amount(const Place &place, qint64 won, const QString &zero = {}); // what 0 shows as
    void entry(const Place &place, qint64 &won, const QString &zero = {});
    void box(const Place &place) { boxes_ += place; }        // what stands in it has no lines of its own
    void setTone(int row, Tone tone) { tones_[row] = tone; } // on screen

    // ---- on screen
    void layOut(Sheet &sheet) const;
    void write(Sheet &sheet) const; // only the texts, into a sheet that is laid out
    bool isBlank(int row) const;
    bool enter(int row, int column, const QString &typed) const; // false: that is no amount
    QString textAt(int row, int column) const;

    // ---- on paper: from the top of the room, and smaller where it must be
    void draw(Printout &printout, const QRectF &room) const;

private:
    enum Look { Title, Note, Label, Text, Amount };
    struct Field {
        Place place;
        Look look;
        QString text;
        Qt::Alignment align = Qt::AlignHCenter;
        QString *typedText = nullptr;
        qint64 *typedAmount = nullptr;
        QStringList choices = {};
    };
    const Field *fieldAt(int row, int column) const;
    int rows() const;
    FormGrid gridIn(const QRectF &room) const;

    QList<double> widths_;
    QList<Field> fields_;
    QList<Place> boxes_;
    QHash<int, Tone> tones_;
};

// One form on upright paper, or beside it the copy that the clinic keeps.
enum class Copies { Patient, WithSupplier };
Printout formPrintout(const QString &title, Copies copies);
// On the printout's last page. The form gets the words that follow its title.
void drawCopies(Printout &printout, Copies copies,
                const std::function<PaperForm(const QString &whose)> &form);

// Whole won as typed, with or without commas; nothing at all is 0.
std::optional<qint64> typedAmount(const QString &typed);
inline constexpr char noAmount[] = "금액은 숫자로 입력하세요.";
