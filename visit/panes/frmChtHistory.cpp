#include "visit/panes/frmChtHistory.h"

#include "foundation/settings.h"
#include "foundation/texts.h"
#include "look/sheetview.h"
#include "platform/prompts.h"
#include "visit/panes/visitonscreen.h"

#include <QApplication>
#include <QKeyEvent>

frmChtHistory::frmChtHistory(VisitOnScreen &screen)
    : Pane("History"), screen_(screen), sheet_({{"", 200, Sheet::Text, true, true}}),
      view_(new SheetView(&sheet_))
{
    view_->setTitles(false);
    view_->setEmptyText("환자를 찾으면 기록이 나옵니다.");
    view_->setContinued(1); // a stray key adds to a note and doesn't replace it
    setContent(view_);
    connect(&screen, &VisitOnScreen::opened, this, [this] {
        refused_.clear();
        fill();
        view_->scrollToTop();
    });
    connect(&screen, &VisitOnScreen::notesChanged, this, &frmChtHistory::fill);
    connect(&screen, &VisitOnScreen::unsavedWanted, this, [this](QStringList &what) {
        view_->finishEditing();
        if (!refused_.isEmpty()) what += "기록";
    });
    // Who comes by key goes on writing; under the mouse the list stays where it is.
    connect(this, &Pane::activated, this, [this] {
        if (!QApplication::mouseButtons()) view_->goTo(sheet_.rows(), 1);
    });
    connect(&sheet_, &Sheet::edited, this, &frmChtHistory::store);
    connect(view_, &SheetView::keyPressed, this, [this](int row, int, QKeyEvent *key) {
        if (key->key() != Qt::Key_Delete || view_->isEditing()) return;
        key->accept();
        remove(row);
    });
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
    for (int row = 1; row <= sheet_.rows(); ++row) {
        const HistoryNote note = visit.notes.value(row - 1);
        const QString text = refused_.value({note.ymd, note.no}, note.text);
        sheet_.setText(row, 1,
                       (isOn(Setting::NotesWithDates) && note.no ? dateBefore(note) : QString()) + text);
        sheet_.setFill(row, 1, fillOf(text));
        sheet_.setTone(row, 1, text == note.text ? Tone::Plain : Tone::Warning);
    }
}

void frmChtHistory::store(int row)
{
    HistoryNote note = screen_.visit.notes.value(row - 1);
    note.text = sheet_.text(row, 1).trimmed();
    if (note.no && note.text.startsWith(dateBefore(note))) note.text.remove(0, dateBefore(note).size());
    refused_.remove({note.ymd, note.no});
    if (note.no ? screen_.store(note) : screen_.addNote(note.text)) return;
    if (!note.text.isEmpty()) refused_[{note.ymd, note.no}] = note.text;
    fill();
}

// One key is pressed too easily for what can't be brought back.
void frmChtHistory::remove(int row)
{
    const QString text = sheet_.text(row, 1);
    if (text.isEmpty() || !ask(text + "\n\n이 기록을 삭제합니다.", "삭제")) return;
    sheet_.setText(row, 1, {});
    store(row);
}
