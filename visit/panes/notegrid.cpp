#include "visit/panes/notegrid.h"

#include "foundation/texts.h"
#include "platform/database.h"
#include "platform/prompts.h"

#include <QApplication>
#include <QKeyEvent>

NoteGrid::NoteGrid(const NoteTable &table)
    : table_(table), rows_(*new Sheet({{"", 100, Sheet::Text, true, true}}, this))
{
    setSheet(&rows_);
    setTitles(false);
    setEmptyText("환자를 찾으면 기록이 나옵니다.");
    setContinued(1); // a stray key adds to a note and doesn't replace it
    typingBegins = [this](const QString &) {
        if (!isChosen()) goTo(rows_.rows(), 1); // the next note isn't a part of the one below
        return true;
    };
    connect(&rows_, &Sheet::edited, this, &NoteGrid::store);
    connect(this, &SheetView::keyPressed, this, [this](int row, int, QKeyEvent *key) {
        if (key->key() != Qt::Key_Delete || isEditing()) return;
        key->accept();
        remove(row);
    });
}

void NoteGrid::open(const QString &chtNo, const QString &ymd, const QList<HistoryNote> &notes)
{
    chtNo_ = chtNo;
    ymd_ = ymd;
    refused_.clear();
    setNotes(notes);
    scrollToTop();
}

void NoteGrid::read(const QString &chtNo, const QString &ymd)
{
    finishEditing(); // it is still the former patient's
    try {
        QList<HistoryNote> notes = chtNo.isEmpty() ? QList<HistoryNote>() : HistoryNote::all(chtNo, table_);
        if (table_.hidesLaterDays) notes.removeIf([&](const HistoryNote &note) { return note.ymd > ymd; });
        open(chtNo, ymd, notes);
        scrollToBottom();
    } catch (const DbError &error) {
        open({}, {}, {});
        tell(error.text, table_.title, Sign::Warning);
    }
}

void NoteGrid::setNotes(const QList<HistoryNote> &notes)
{
    dropEditing(); // its row may now be another note's
    notes_ = notes;
    fill();
}

bool NoteGrid::hasUnsaved() { return holdsRefused() || !refused_.isEmpty(); }

// Who comes by key goes on writing; under the mouse the list stays where it is.
void NoteGrid::goToFreeRow()
{
    if (!QApplication::mouseButtons() && !isEditing()) goTo(rows_.rows(), 1);
}

// A click under the notes is one into the free row: else the keys that follow would be lost.
void NoteGrid::mousePressEvent(QMouseEvent *event)
{
    SheetView::mousePressEvent(event);
    if (rows_.rows() && !indexAt(event->position().toPoint()).isValid()) goTo(rows_.rows(), 1);
}

// A refused text can be read on without its editor.
void NoteGrid::closeEditor(QWidget *editor, QAbstractItemDelegate::EndEditHint hint)
{
    SheetView::closeEditor(editor, hint);
    fill();
}

// What a note begins with says how much it matters.
static Fill fillOf(const QString &note)
{
    static const QMap<QChar, Fill> fills{
        {'*', Fill::NoteRed}, {'+', Fill::NoteBlue}, {'-', Fill::NoteYellow}, {'/', Fill::NoteGreen}};
    return fills.value(note.isEmpty() ? QChar() : note[0], Fill::None);
}

static QString dateBefore(const HistoryNote &note) { return dashedYmd(note.ymd) + ':'; }

void NoteGrid::fill()
{
    const bool withDates = &table_ != &historyNotes || isOn(Setting::NotesWithDates);
    rows_.setRows(chtNo_.isEmpty() ? 0 : int(notes_.size()) + 1);
    for (int row = 1; row <= rows_.rows(); ++row) {
        const HistoryNote note = notes_.value(row - 1);
        const QString text = refused_.value({note.ymd, note.no}, note.text);
        rows_.setText(row, 1, (withDates && note.no ? dateBefore(note) : QString()) + text);
        rows_.setFill(row, 1, fillOf(text));
        rows_.setTone(row, 1, text == note.text ? Tone::Plain : Tone::Warning);
    }
}

void NoteGrid::store(int row)
{
    HistoryNote note = notes_.value(row - 1, {chtNo_, ymd_, 0, {}, {}, &table_});
    const std::pair place{note.no ? note.ymd : QString(), note.no};
    const QString before = note.text;
    note.text = rows_.text(row, 1).trimmed();
    if (note.no && note.text.startsWith(dateBefore(note))) note.text.remove(0, dateBefore(note).size());
    const QString typed = note.text.startsWith(before) ? note.text.mid(before.size()) : QString();
    const bool isCorrection = !before.isEmpty() && typed.size() < 3; // "T1" was meant as "T12"
    if (isNote && !typed.isEmpty() && !isCorrection && !isNote(typed)) {
        fill();
        return refuse(GivenUp);
    }
    refused_.remove(place);
    const bool isStored = keepNoteIn(notes_, note);
    if (!isStored && !note.text.isEmpty()) {
        refused_[place] = note.text;
        refuse();
    }
    fill();
    if (isStored) emit stored();
}

// One key is pressed too easily for what can't be brought back.
void NoteGrid::remove(int row)
{
    const QString text = rows_.text(row, 1);
    if (text.isEmpty() || !ask(text + "\n\n이 기록을 삭제합니다.", "삭제")) return;
    rows_.setText(row, 1, {});
    store(row);
}
