#include "chart/patient/frmChtHistory.h"

#include "chart/patient/visitonscreen.h"
#include "foundation/settings.h"
#include "foundation/texts.h"
#include "look/sheetview.h"

frmChtHistory::frmChtHistory(VisitOnScreen &screen)
    : Pane("History"), screen_(screen), sheet_({{"", 200, Sheet::Text, true, true}}),
      view_(new SheetView(&sheet_))
{
    view_->setTitles(false);
    view_->setEmptyText("환자를 찾으면 기록이 나옵니다.");
    setContent(view_);
    connect(&screen, &VisitOnScreen::opened, this, [this] {
        fill();
        view_->scrollToTop();
    });
    connect(this, &Pane::activated, this, [this] { view_->goTo(sheet_.rows(), 1); }); // to go on writing
    connect(&screen, &VisitOnScreen::notesChanged, this, &frmChtHistory::fill);
    connect(&sheet_, &Sheet::edited, this, &frmChtHistory::store);
}

// What a note begins with says how much it matters.
static Fill fillOf(const QString &note)
{
    static const QMap<QChar, Fill> fills{
        {'*', Fill::NoteRed}, {'+', Fill::NoteBlue}, {'-', Fill::NoteYellow}, {'/', Fill::NoteGreen}};
    return fills.value(note.isEmpty() ? QChar() : note[0], Fill::None);
}

static QString dateBefore(const HistoryNote &note) { return dashedYmd(note.ymd) + ':'; }

void frmChtHistory::fill()
{
    const Visit &visit = screen_.visit;
    sheet_.setRows(visit.isOpen() ? int(visit.notes.size()) + 1 : 0);
    for (int row = 1; row <= sheet_.rows(); ++row) show(row);
}

void frmChtHistory::show(int row)
{
    const HistoryNote note = screen_.visit.notes.value(row - 1);
    const bool isDated = isOn(233) && !note.text.isEmpty();
    sheet_.setText(row, 1, (isDated ? dateBefore(note) : QString()) + note.text);
    sheet_.setFill(row, 1, fillOf(note.text));
    sheet_.setTone(row, 1, Tone::Plain);
}

void frmChtHistory::store(int row)
{
    HistoryNote note = screen_.visit.notes.value(row - 1);
    QString typed = sheet_.text(row, 1).trimmed();
    if (typed.startsWith(dateBefore(note))) typed.remove(0, dateBefore(note).size());
    note.text = typed;
    const bool isStored = note.no ? screen_.store(note) : screen_.addNote(typed);
    if (!isStored && !typed.isEmpty()) sheet_.setTone(row, 1, Tone::Warning); // red: still only on screen
}
